#pragma once

#include <string>

#include "core/closure.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"

// The plain desktop look of the cut-scene editor, from the pictures in res/editor. Widgets are
// 150 x 18 unless they are given a size.
namespace dramaEdit {

Hold<Sprite> CreateFrame1();  // of panels and boxes
Hold<Sprite> CreateFrame2();  // behind texts that can be changed
Hold<Label> CreateLabel1(const std::string& Txt = {});
void SetSpecificLabel1(Label& label);  // it stands out
Hold<Button> CreateButton1(const std::string& Txt, Closure<void()> Func);
Hold<CheckButton> CreateCheckBtn2(Closure<void()> Func);  // a switch
Hold<CheckButton> CreateCheckBtn3(Closure<void()> Func);  // looks like a button
Hold<Edit> CreateEdit1(Closure<void()> Func);             // when it loses the focus
Hold<ComboBox> CreateComboBox1(Closure<void()> Func);     // when another entry is chosen

// Notices in the middle of `layer`, the newest below the others. Each goes by itself.
void ShowNotice(Node& layer, const std::string& Txt);
// A question, or news to be confirmed, over all of `layer`, in place of an earlier one.
void ShowOption(Node& layer, const std::string& Notice, Closure<void(bool)> Callback = {});

}  // namespace dramaEdit
