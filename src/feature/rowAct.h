#pragma once

#include <string>
#include <vector>

#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "screen/widget/compBaseUI.h"

// A button in a row of "common/person": what it asks the server for, and what answers that.
struct RowAct {
  const char* text = "";  // none: there is no such button
  Name request = {}, reply = {};
  std::vector<Value> more = {};  // fields behind the row's uid
  std::string question = {};     // that it asks before
};

// A tap on the row itself, in a list where none of them stays chosen.
inline void OnTap(const clsCompBaseUI& row, Closure<void()> act = {}) {
  row.OnClick("Btn"_n, [&row, act = std::move(act)] {
    row.Comp<CheckButton>("Btn"_n).SetCheck(false);
    if (act) act();
  });
}

inline void OfferAct(const clsCompBaseUI& row, Name button, const RowAct& act, const Value& uid,
                     bool isShown = true) {
  row.Show(button, isShown && *act.text);
  const auto send = [act, uid] {
    std::vector<Value> fields{uid};
    fields.insert(fields.end(), act.more.begin(), act.more.end());
    networkMgr().SendPto(act.request, {act.reply}, {}, fields);
  };
  row.OnClick(button, [send, question = act.question] {
    question.empty() ? send() : MessageMgr().Ask(question, send);
  });
}
