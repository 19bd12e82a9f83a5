#include "combat/battle/statistics/moveTips.h"

#include <algorithm>

#include "base/combatConst.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/skillInfo.h"
#include "screen/render/effectRow.h"

namespace {

constexpr std::size_t kMostMoveIcons = 6;
constexpr double kMoveIconSeconds = 0.3;

Vec2 MoveIconPlace(std::size_t slot) { return {-151 + 60.0 * slot, 0}; }

Name IconOfCommand(Name Cmd) {
  const std::pair<Name, Name> icons[] = {{"A"_n, "战斗_招式1"_n},
                                         {"B"_n, "战斗_招式2"_n},
                                         {"jump"_n, "战斗_招式3"_n},
                                         {"Parry"_n, "战斗_招式4"_n},
                                         {"rush"_n, "战斗_招式5"_n}};
  const auto* const found = std::ranges::find(icons, Cmd, &std::pair<Name, Name>::first);
  return found == std::end(icons) ? Name() : found->second;
}

void Swell(Node& icon, double over, double to) {
  icon.RunAction(
      action::Sequence({action::ScaleTo(0.2, over, over), action::ScaleTo(0.1, to, to)}));
}

void ReplaceFlash(Ref<Flash>& flash, const Ref<Node>& parent, int EffectId, Vec2 at = {}) {
  RemoveFlash(flash);
  flash = AddPassingFlash(parent, EffectId, at);
}

}  // namespace

const RowTable<MoveTipRow> MoveTipRow::kTable("setting/skill_name_cfg", "Content");

void MoveTipRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, TypeId, ActionName, ResName);
  FIELDS(in, CmdList, NewRes, IsOneKey, OneRes);
  if (!CmdList.empty() && NewRes.Empty()) in.Complain("a CmdList needs a NewRes");
}

const MoveTipRow* MoveTipRow::Find(int captain, Name clip) {
  for (const MoveTipRow& row : kTable) {
    const bool isPlayed = clip.Empty() || std::ranges::count(row.ActionName, clip) > 0;
    if (row.TypeId == captain && isPlayed) return &row;
  }
  return nullptr;
}

void MoveTips::CheckSkillActionTips(Name ActionName, Name CurCmd) {
  if (const Name icon = IconOfCommand(CurCmd); !icon.Empty()) AddCmdTips({CurCmd, icon});
  const MoveTipRow* const move = MoveTipRow::Find(m_Owner.GetUseMid(), ActionName);
  const clsCombatScene* const battle = BattleOf(m_Owner);
  if (!move || !battle) return;
  ReplaceFlash(m_SkillTips, battle->GetUiLayer("CTRL3D"_n), move->ResName.Int(), {640, 250});
  if (const SkillInfo* const cast = m_Owner.casting.m_CurSkillInfo) {
    overhead::CreateLabel(  // over the count of hits, where no damage shows
        m_SkillTips, {.fontSize = 28, .box = {400, 48}, .fontStyle = "m5"_n, .at = {275, 24}},
        SkillInfo::kTable.At(cast->LearntId()).name);
  }
  AddCmdTips({"clean"_n, {}, move});
  if (move->IsOneKey) OfferOneKey(*move);
}

void MoveTips::Remove() {
  m_Timers.ClearAll();
  m_CmdTipsQueue.clear();
  for (const Icon& icon : std::exchange(m_CurCmdTips, {})) icon.Img->RemoveFromParent();
  for (Ref<Flash>* const flash : {&m_SkillTips, &m_AddTipsEff, &m_DelTipsEff}) RemoveFlash(*flash);
}

void MoveTips::OfferOneKey(const MoveTipRow& move) {
  const SkillInfo* const cast = m_Owner.casting.m_CurSkillInfo;
  const std::string picture = cast == m_CurSkill ? "" : PicturePath(move.OneRes);
  if (picture.empty()) return;
  const bool isFirst = !std::exchange(m_CurSkill, cast);
  BattleOf(m_Owner)->hud().numbered.UpdateZhaoShiBtn(isFirst ? std::optional(0) : std::nullopt,
                                                     picture);
}

Ref<Node> MoveTips::Row() const {
  const clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle || battle->GetSceneCfg()["SceneType"_n] == "异步竞技场"_n) return {};
  return battle->hud().Find("ZhaoShiImg"_n);
}

// ---- The queue

void MoveTips::AddCmdTips(const Entry& entry) {
  const Ref<Node> row = Row();
  const bool isMelee = m_Owner.GetWeaponType() == WEAPON_TYPE::MELEE;
  row->SetVisible(isMelee && DEBUG_FLAG().ZHAOSHI);
  if (!row || !isMelee) return;
  m_CmdTipsQueue.push_back(entry);
  DoCmdTips();
}

void MoveTips::DoCmdTips() {
  if (m_Timers.Has("Acting"_n) || m_CmdTipsQueue.empty() || !Row()) return;
  const Entry entry = m_CmdTipsQueue.front();
  m_CmdTipsQueue.erase(m_CmdTipsQueue.begin());
  entry.folds ? CleanCmdTips(*entry.folds) : ShowIcon(entry);
}

void MoveTips::ShowIcon(const Entry& entry) {
  constexpr int kAddFlash = 30015;
  if (m_CurCmdTips.size() == kMostMoveIcons) {
    m_CurCmdTips.front().Img->RemoveFromParent();
    m_CurCmdTips.erase(m_CurCmdTips.begin());
    for (std::size_t slot = 0; slot < m_CurCmdTips.size(); ++slot) {
      m_CurCmdTips[slot].Img->RunAction(action::MoveTo(0.2, MoveIconPlace(slot).x, 0));
    }
  }
  const Vec2 place = MoveIconPlace(m_CurCmdTips.size());
  ReplaceFlash(m_AddTipsEff, Row(), kAddFlash, place);
  const Ref<Sprite> icon = AddSprite(Row(), entry.icon);
  icon->SetPosition(place.x, place.y);
  icon->SetScale(0.3);
  Swell(*icon, 1.2, 1);
  m_CurCmdTips.push_back({icon, entry.Cmd});
  m_Timers.Create("Acting"_n, kMoveIconSeconds, false, [this] { DoCmdTips(); });
}

// ---- Folding

// From the newest icon back, as far as they fit the end of its commands. A move without any takes
// them all.
std::size_t MoveTips::CountMatches(const MoveTipRow& move) const {
  if (move.CmdList.empty()) return m_CurCmdTips.size();
  const auto end = std::mismatch(m_CurCmdTips.rbegin(), m_CurCmdTips.rend(), move.CmdList.rbegin(),
                                 move.CmdList.rend(),
                                 [](const Icon& icon, Name Cmd) { return icon.Cmd == Cmd; });
  return end.first - m_CurCmdTips.rbegin();
}

void MoveTips::CleanCmdTips(const MoveTipRow& move) {
  constexpr int kFoldFlash = 30016;
  ReplaceFlash(m_DelTipsEff, Row(), kFoldFlash);
  const std::size_t matches = CountMatches(move);
  if (matches == 0) return CleanCmdTipsEnd(move);
  std::for_each_n(m_CurCmdTips.rbegin(), matches,
                  [](const Icon& icon) { Swell(*icon.Img, 1.5, 0.5); });
  m_Timers.Create("Acting"_n, kMoveIconSeconds, false, [this, &move] { CleanCmdTipsEnd(move); });
}

void MoveTips::CleanCmdTipsEnd(const MoveTipRow& move) {
  for (std::size_t left = CountMatches(move); left > 0; --left) {
    m_CurCmdTips.back().Img->RemoveFromParent();
    m_CurCmdTips.pop_back();
  }
  std::string folded;
  for (const Name Cmd : move.CmdList) folded += Cmd.Str();
  if (!folded.empty()) m_CmdTipsQueue.insert(m_CmdTipsQueue.begin(), {folded, move.NewRes});
  DoCmdTips();
}
