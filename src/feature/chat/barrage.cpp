/*
 * Sends short lines of text across the screen while a cut-scene plays. Showing the view clears
 * what was there, loads a shuffled choice of canned lines and asks the server for more. A
 * repeating timer then lets Fly take one line at a time, from the waiting queue first and from the
 * canned one when that is empty. Whether m_View exists decides whether lines from the server are
 * kept or dropped.
 */
#include "feature/chat/barrage.h"

#include "base/client.h"
#include "base/messages.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr const char* kNormal = "normal";

// A style that somebody has chosen, if there is such a one.
Name KnownStyle(const Value& style) {
  // A style missing from the font settings falls back to m12.
  return setting().Get("setting/font_style_cfg"_n)[style] ? style.AsName() : "m12"_n;
}

}  // namespace

clsBarrageMgr& BarrageMgr() { return Client::Current().Get<clsBarrageMgr>(); }

void AddBarrage(Client& client) { client.Add<clsBarrageMgr>(); }

clsBarrageMgr::clsBarrageMgr() {
  for_maker().Install("c_get_barrage",
                      [this](const Table& barrageList) { AddBarrageMsg(barrageList); });
  for_maker().Install("c_update_barrage", [this](int /*PlotID*/, const Value& Msg,
                                                 const Value& Type, const Value& LabTextColor) {
    AddPriorityBarrageMsg({{"Msg", Msg}, {"Type", Type}, {"LabTextColor", LabTextColor}});
  });
}

// Defined here because the header only declares clsCompBaseUI, and unique_ptr needs the full type
// to delete it.
clsBarrageMgr::~clsBarrageMgr() = default;

void clsBarrageMgr::ShowBarrageView(int DramaId) {
  constexpr double kBetween = 0.7;
  const Value cfg = ALLSETTING("BARRAGE_CFG"_n);
  // Comes before the test below, so an old view goes even when the new cut-scene has none.
  HideBarrageView();
  if (!cfg["SpecialPolts"_n][DramaId]) return;

  // Shuffling works in place; the copy keeps the setting's own order.
  const Table canned = table::clone(cfg[0]);
  table::shuffle(canned, host().time);
  for (const auto& [place, line] : canned) {
    // The place is counted after shuffling, so ClientMax cuts a random choice and not always the
    // same first lines.
    if (place.Int() <= cfg["ClientMax"_n].Int()) m_Canned.push_back(line);
  }
  for_caller().Send("s_get_barrage"_n, {DramaId});

  m_View = std::make_unique<clsCompBaseUI>();
  m_View->OnCreate("chat/barrage", false, true);
  sceneMgr().AddView(*m_View, "NOTICE"_n);
  m_View->CreateTimer("Fly"_n, kBetween, true, [this] { Fly(); });
  m_View->OnClick("SendBtn"_n, [this, DramaId] {
    Edit& edit = m_View->Comp<Edit>("WordsEdit"_n);
    const std::string words = text::trim_typed(edit.GetText());
    edit.SetText("");
    if (!words.empty()) for_caller().Send("s_update_barrage"_n, {DramaId, words, kNormal, "m5"});
  });
}

void clsBarrageMgr::HideBarrageView() {
  Destroy(m_View);
  m_Waiting.clear();
  m_Canned.clear();
}

void clsBarrageMgr::AddBarrageMsg(const Table& barrageList) {
  const int most = ALLSETTING("BARRAGE_CFG"_n)["ServerMax"_n].Int();
  for (const auto& [place, line] : barrageList) {
    // Lines placed beyond ServerMax are dropped.
    if (m_View && place.Int() <= most) m_Waiting.push_back(line);
  }
}

void clsBarrageMgr::AddPriorityBarrageMsg(const Table& BarrageMsg) {
  // It flies next, ahead of the list; of several waiting, the latest goes first.
  if (m_View) m_Waiting.push_front(BarrageMsg);
}

void clsBarrageMgr::Fly() {
  constexpr int kLanes = 3;  // above the heads of who speaks
  constexpr double kTop = 92, kLaneHeight = 34, kWidth = 1280, kSpeed = 150;
  std::deque<Value>& from = m_Waiting.empty() ? m_Canned : m_Waiting;
  if (from.empty()) return;
  const Value line = from.front();
  // Taken lines do not come back, so the canned ones run out too.
  from.pop_front();

  const Hold<Label> label = resMgr().CreateLabel();
  SetFontStyle(label, KnownStyle(line["LabTextColor"_n]));
  label->SetFontSize(24);
  label->SetText(PlainText(line["Msg"_n].Text()));
  // Measured only after style, size and text are set, as each changes the width.
  const double width = label->TextSize().w;
  // The lanes take turns at 92, 126 and 160.
  const double y = kTop + kLaneHeight * m_Lane;
  label->SetPosition(kWidth, y);
  m_Lane = (m_Lane + 1) % kLanes;
  m_View->Comp("Lines"_n).AddChild(label);
  // Time grows with length, so speed stays the same: a label 220 wide travels 1500 in 10 s and
  // ends just off the left edge.
  label->RunAction(
      action::Sequence({action::MoveTo((kWidth + width) / kSpeed, -width, y),
                        action::Call([gone = Ref<Label>(label)] { gone->RemoveFromParent(); })}));
}
