#include "combat/battle/frame/merDetailFrame.h"

#include "base/const.h"
#include "base/setting.h"
#include "core/math.h"
#include "core/text.h"
#include "record/userMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// {Name, Factor}; with a factor it is told in percent.
Value GetAtrName(const std::string& attribute) {
  return CONST()["ATTR_CONST"_n]["ATTR_NAME"_n][Name(attribute)];
}

std::string DetailOf(clsMercenaryData& record, const std::vector<std::string>& attributes) {
  std::string detail;
  for (const std::string& attribute : attributes) {
    const Value value = record.GetByName(attribute);
    if (!value.IsNumber()) continue;
    if (&attribute != &attributes.front()) detail += "#c00ffff | #cffffff";
    const Value factor = GetAtrName(attribute)["Factor"_n];
    detail += factor ? Value(math::Round(value.Number() * factor.Number(), 2)).ToText() + "%"
                     : value.ToText();
  }
  return detail;
}

}  // namespace

void clsMerDetailFrame::OnCreate(Closure<void()> CallBack) {
  clsComp2D::OnCreate();
  const Ref<Node> shade = CreateShade();
  if (CallBack) shade->On(UiEvent::OnLButtonUp, std::move(CallBack));

  const Hold<Sprite> board = resMgr().CreateSprite("通用_底框-1"_n, true);
  board->SetSize(720, 450);
  board->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  board->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp});
  for (const UiEvent event : {UiEvent::OnLButtonDown, UiEvent::OnLButtonUp})
    board->On(event, [] {});
  AddChild(board);

  const Hold<List> list = host().gui.CreateList();
  list->SetSize(710, 420);
  board->AddChild(list);
  m_List = list;
  RefreshPanel();
}

void clsMerDetailFrame::RefreshPanel() {
  m_List->RemoveAllItems();
  const Hold<Node> spacer = resMgr().CreatePanel();
  spacer->SetSize(710, 15);
  m_List->AddItem(spacer);

  const clsUserData* const hero = UserMgr().Hero();
  const Ref<clsMercenaryData> record = hero ? hero->FindMercenary(hero->GetUseMid()) : nullptr;
  if (!record) return;
  for (const auto& [place, group] : CONST()["PLAYER_DETAIL"_n]) {
    const std::vector<std::string> attributes = text::split(group.Text(), "|");
    const std::string detail = DetailOf(*record, attributes);
    if (!detail.empty()) CreateDetailPanel(GetAtrName(attributes[0])["Name"_n].ToText(), detail);
  }
}

void clsMerDetailFrame::CreateDetailPanel(const std::string& NameStr, const std::string& ValueStr) {
  constexpr double kHeight = 24;
  const Hold<Sprite> row = resMgr().CreateSprite("通用_底板-3"_n, true);
  row->SetSize(720, kHeight);
  m_List->AddItem(row);
  const auto add = [&](const std::string& text, double x, double width, int align) {
    const Hold<Label> label = resMgr().CreateLabel();
    label->SetFontSize(16);
    label->SetSize(width, kHeight);
    label->SetLineAlign(align);
    label->SetPosition(x, kHeight / 2);
    label->SetText(text);
    row->AddChild(label);
    return label;
  };
  add(NameStr + " : ", 150, 300, 6)->SetColor(0x00FFFF);
  add(ValueStr, 370, 350, 4)->SetAnchorPoint(0, 0.5);
}
