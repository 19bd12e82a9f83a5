/*
 * Builds the small widgets that lie over a scene and fills them with the values their callers pass
 * in. Each is created from its layout first, because the update methods look up components by
 * name. Widgets that pass by themselves get a callback and hand it to their closing action, so the
 * owner learns when to drop them. The buff strip keeps a map from buff id to icon, and works out
 * places, tips and remaining times from that map whenever something changes.
 */
#include "screen/view/hudUnits.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/messages.h"
#include "base/setting.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/gui/label.h"
#include "screen/scene/sceneObj.h"
#include "screen/view/views.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

using namespace action;

namespace {

// Two names give "A、B"; an empty list gives "无", so the label is not left blank.
std::string Join(const std::vector<std::string>& names) {
  std::string line;
  for (const std::string& name : names) line += (line.empty() ? "" : "、") + name;
  return line.empty() ? "无" : line;
}

// Empties the place first, so that repeated updates do not pile up pictures, and stretches the new
// one to the size of the place.
void PutIcon(const clsCompBaseUI& unit, Name icon) {
  Node& place = unit.Comp("Icon"_n);
  place.RemoveAllChild();
  const Hold<Sprite> picture = resMgr().CreateSprite(icon);
  picture->SetSize(place.GetSize().w, place.GetSize().h);
  place.AddChild(picture);
}

}  // namespace

// ---- clsFightChangeUnit

void clsFightChangeUnit::OnCreate() {
  clsCompBaseUI::OnCreate("unit/fightChange", false, true);
  m_Fight.OnCreate("战斗力"_n, 5);
  // FightNode comes from the layout, which therefore has to be loaded before this.
  m_Fight.JoinIn(&Comp("FightNode"_n));
}

void clsFightChangeUnit::OnDestroy() {
  m_Fight.OnDestroy();
  clsCompBaseUI::OnDestroy();
}

void clsFightChangeUnit::AppearHandle(Closure<void()> OnEnd) {
  SetAlpha(0);
  // The unit fades in for 0.2 seconds and stays for 2. OnEnd goes to the board's action, not to
  // the fade of 0.4 seconds beside it, so it must not count on that fade being over.
  RunAction(Sequence({FadeTo(0.2, 255), Delay(2), Call([this, OnEnd] {
                        Comp2DActionDataMgr::GeneralScaleDisappear(&Comp("Board"_n), OnEnd);
                        RunAction(FadeTo(0.4, 0));
                      })}));
}

void clsFightChangeUnit::ChangeFight(double PreValue, double NewValue, bool IsMercenary) {
  const double change = NewValue - PreValue;
  const Name shown = change > 0 ? "LabRise"_n : "LabFall"_n;
  Fill("LabFight"_n, {IsMercenary ? "伙伴" : ""});
  m_Fight.ChangeNum(PreValue, NewValue);
  // The sign is dropped, as the choice of label already tells the direction: 1200 to 1150 is a
  // change of -50, so LabFall gets 50 and LabRise is hidden.
  Fill(shown, {std::abs(change)});
  Comp("LabRise"_n).SetVisible(change > 0);
  Comp("LabFall"_n).SetVisible(change <= 0);
  Comp2DActionDataMgr::GeneralScaleChange(&Comp(shown), 0.5, 1.4, 1, {}, 1);
}

// ---- clsTeamLvUpPanel

void clsTeamLvUpPanel::OnCreate(Closure<void()> OnClose) {
  clsCompBaseUI::OnCreate("unit/teamLvUp", true, true);
  Comp("BtnClose"_n).On(UiEvent::OnLButtonUp, std::move(OnClose));
}

void clsTeamLvUpPanel::UpdateView(const TeamLvUp& LvUp) {
  const auto fill = [this](Name label, const TeamLvUp::Change& change) {
    Fill(label, {change.from, change.to});
  };
  fill("LabLevel"_n, LvUp.Level);
  fill("LabStrength"_n, LvUp.Strength);
  fill("LabMaxLv"_n, LvUp.MaxLv);
  Fill("LabOpen"_n, {Join(LvUp.OpenFuncs)});
  Fill("LabSoon"_n, {Join(LvUp.SoonFuncs)});
  // Measures the text of LabOpen, so it has to follow the Fill calls. It also gives the lines
  // their final places before the action below gets them.
  MakeRoom();
  std::vector<Ref<Node>> lines;
  for (const Name line : {"LabLevel"_n, "LabStrength"_n, "LabMaxLv"_n, "LabOpen"_n, "LabSoon"_n}) {
    lines.emplace_back(&Comp(line));
  }
  Comp2DActionDataMgr::GeneralLeftPageAction(lines);
}

// Several levels at once may open so much that its names need more lines. What is above and below
// them moves apart, and the board grows as far as that, above the edge of the screen.
void clsTeamLvUpPanel::MakeRoom() {
  constexpr double kLowest = 710;
  Label& names = Comp<Label>("LabOpen"_n);
  const double more = names.TextSize().h - names.GetSize().h;
  // Text that fits leaves the layout as it is. A box that has grown stays so, and only what is
  // still lacking is added.
  if (more <= 0) return;
  names.SetSize(names.GetSize().w, names.GetSize().h + more);
  Node& board = Comp("Board"_n);
  const double middle = names.GetPosition().y;
  for (Node* child : board.ChildNodes()) {
    const Vec2 at = child->GetPosition();
    // With more = 40, a child whose y is smaller than that of the names loses 20 and one whose y
    // is larger gains 20. Those level with the names are left out, since copysign would give even
    // a difference of zero a direction.
    if (at.y != middle) child->SetPosition(at.x, at.y + std::copysign(more / 2, at.y - middle));
  }
  const double height = board.GetSize().h + more;
  board.SetSize(board.GetSize().w, height);
  const Vec2 at = board.GetPosition();
  // Moves the board up only if its lower end would pass 710: at y 400, a height of 700 gives
  // min(400, 360) = 360, while a height of 500 leaves it at 400.
  board.SetPosition(at.x, std::min(at.y, kLowest - height / 2));
}

// ---- clsPlayerAttrUnit

void clsPlayerAttrUnit::OnCreate(Closure<void()> OnClose) {
  constexpr double kSeconds = 2.5;
  clsCompBaseUI::OnCreate("unit/playerAttr", false, true);
  const Ref<Node> board = &Comp("Board"_n);
  Comp2DActionDataMgr::GeneralScaleYFrame(board);
  // Runs once. OnClose is passed on to the closing action instead of being called here.
  CreateTimer("Close"_n, kSeconds, false, [board, OnClose] {
    Comp2DActionDataMgr::GeneralScaleYFrameShirink(board, OnClose, 1);
  });
}

void clsPlayerAttrUnit::UpdateView(const std::vector<AttrChange>& Changes) {
  std::string lines;
  for (const AttrChange& change : Changes) {
    if (!lines.empty()) lines += "#r";
    // A gain needs its plus sign written out, as in +30; a loss brings its own minus with the
    // number.
    lines += text::Format(change.ChangeVal > 0 ? "%s  %s  [t9]+%s#n" : "%s  %s  [t8]%s#n",
                          {change.ShowName, change.CurVal, change.ChangeVal});
  }
  SetText("LabAttrs"_n, lines);

  constexpr double kMargin = 18;
  Label& label = Comp<Label>("LabAttrs"_n);
  Node& board = Comp("Board"_n);
  // The height is known only once the text is set. The board follows it: 100 of text makes a board
  // of 136.
  const double height = label.TextSize().h;
  label.SetSize(label.GetSize().w, height);
  board.SetSize(board.GetSize().w, height + 2 * kMargin);
}

// ---- clsPlayerHeadUnit

void clsPlayerHeadUnit::UpdateView(const clsBaseSceneObj& Player) {
  Fill("LabName"_n, {Player.GetByName("Name"_n)});
  Fill("LabLevel"_n, {Player.GetByName("Level"_n)});
  // Keeps the uid and not Player, which is a reference that may no longer hold when the tap comes.
  OnClick("BtnCard"_n, [uid = Player.GetUid()] { ShowPlayerInfoView({uid}); });
}

// ---- clsSwitchSceneUnit

void clsSwitchSceneUnit::UpdateView(const Value& SceneId, const Value& NpcId,
                                    const Value& StageId) {
  // A stage takes precedence over an NPC; NpcId is looked up only without a StageId. If the row
  // has no name, "目标" stands in for it.
  const Value row = StageId ? ALLSETTING("STAGE_CFG"_n)["BaseStageCfg"_n][StageId]
                            : AttrSheet("NPC_CFG"_n, "NPC_配置表"_n)[NpcId];
  const Value sought = row["Name"_n];
  Fill("LabScene"_n, {sought ? sought : Value("目标"), ALLSETTING("MAP_CFG"_n)[SceneId]["Name"_n]});
  Comp("BtnGo"_n).On(UiEvent::OnLButtonUp, [SceneId] {
    // The message goes first, because the next call, which names no scene, makes the manager
    // destroy this unit.
    for_caller().Send("s_enter_main_city"_n, {SceneId});
    SceneUnitMgr().ShowSwitchSceneUnit();
  });
}

// ---- clsCombatBuffUnit

void clsCombatBuffUnit::OnCreate() {
  clsComp2D::OnCreate();
  SetPosition(236, 124);  // below the hero's panel, beside those of the companions
  CreateTimer("UpdateTimes"_n, 1, true, [this] { UpdateTimes(); });
}

void clsCombatBuffUnit::OnDestroy() {
  // The icons hang in this unit, so they go before its own node does.
  for (auto& [id, buff] : m_Buffs) Destroy(buff.icon);
  m_Buffs.clear();
  clsComp2D::OnDestroy();
}

// For a buff that is already there only the count and the end change; picture, priority and place
// are settled when its icon is made.
void clsCombatBuffUnit::AddBuff(int BuffId, int Count, double LeftTime) {
  const Value& row = ALLSETTING("BUFF_CFG"_n)["BuffInfo"_n][BuffId];
  Buff& buff = m_Buffs[BuffId];
  if (!buff.icon) {
    buff.icon = std::make_unique<clsCompBaseUI>();
    buff.icon->OnCreate("unit/buff", false, true);
    buff.icon->JoinIn(*this);
    if (const Value& icon = row["BuffIcon"_n]) PutIcon(*buff.icon, icon.AsName());
    buff.priority = row["ViewPriority"_n].Int();
    // Needs the priority set just above, since the places depend on it.
    Layout();
  }
  // A new entry starts at 0, so its first count of 1 or more shows the tip, as does going from 2
  // to 3. An equal or lower count does not. The new count is stored before ShowTip reads it.
  if (Count > std::exchange(buff.count, Count)) ShowTip(buff, row);
  buff.icon->SetText("LabCount"_n, Count > 1 ? std::to_string(Count) : "");
  // Stored as a point on the battle clock: 12 seconds left at 100 gives 112, and the remaining
  // time follows from the clock without counting down.
  buff.end = battleClock().Seconds() + LeftTime;
  UpdateTimes();
}

void clsCombatBuffUnit::DelBuff(int BuffId) {
  const auto buff = m_Buffs.find(BuffId);
  if (buff == m_Buffs.end()) return;
  Destroy(buff->second.icon);
  m_Buffs.erase(buff);
  Layout();
}

// Sorting them would take memory in the midst of a fight.
void clsCombatBuffUnit::Layout() {
  constexpr double kApart = 46;
  for (const auto& [id, buff] : m_Buffs) {
    // A buff's place is the number of buffs ahead of it, by higher priority and then by lower id.
    // With ids 3 and 9 at priority 5 and id 7 at priority 1, they stand at 0, 46 and 92.
    const auto isBefore = [id = id, &buff = buff](const auto& other) {
      return std::pair(-other.second.priority, other.first) < std::pair(-buff.priority, id);
    };
    buff.icon->SetPosition(kApart * static_cast<double>(std::ranges::count_if(m_Buffs, isBefore)),
                           0);
  }
}

// One at a time, or they would lie over each other.
void clsCombatBuffUnit::ShowTip(const Buff& buff, const Value& row) {
  constexpr double kSeconds = 2;
  const Value& tip = row["CombatTipsStr"_n];
  if (!tip) return;
  // With CombatTipsNum 5 and a count of 3 the tip says 15 if ViewOverlay is set, otherwise 5.
  const int times = row["ViewOverlay"_n] ? buff.count : 1;
  const PoolString line = text::FormatInPlay(tip.Text(), {row["CombatTipsNum"_n].Number() * times});
  for (const auto& [id, each] : m_Buffs) {
    // Compares addresses, so buff has to be the entry in m_Buffs itself and not a copy.
    each.icon->SetText("LabTip"_n, &each == &buff ? std::string_view(line) : "");
  }
  clsCompBaseUI& icon = *buff.icon;
  // Without this, the timer of a tip shown 1.5 seconds ago would wipe the new one after half a
  // second.
  icon.RemoveTimer("Tip"_n);
  icon.CreateTimer("Tip"_n, kSeconds, false, [&icon] { icon.SetText("LabTip"_n, ""); });
}

void clsCombatBuffUnit::UpdateTimes() {
  constexpr double kForever = 3600;  // longer ones last as long as the stage
  for (const auto& [id, buff] : m_Buffs) {
    const double left = buff.end - battleClock().Seconds();
    // A buff that has run out loses its time but keeps its icon until DelBuff.
    const bool isTold = left > 0 && left < kForever;
    buff.icon->SetText("LabTime"_n, isTold ? std::to_string(std::lround(left)) : "");
  }
}

// ---- clsNoticeItem

void clsNoticeItem::OnCreate() {
  clsCompBaseUI::OnCreate("unit/notice", false, true);
  Comp2DActionDataMgr::GeneralMoveSpeedAgainToPanel(&Comp("Icon"_n), {}, {0, -24}, {0, -10}, {});
}

void clsNoticeItem::UpdateView(const Notice& notice) {
  PutIcon(*this, notice.IconRes);
  SetText("NameLab"_n, notice.name);
  Comp("Badge"_n).SetVisible(notice.Count > 0);
  Fill("LabCount"_n, {notice.Count});
  // Copied, because the manager may replace or erase the notice while its item still exists. It
  // may be empty, and then a tap does nothing.
  Comp("BtnTap"_n).On(UiEvent::OnLButtonUp, [tap = notice.Callback] {
    if (tap) tap();
  });
}
