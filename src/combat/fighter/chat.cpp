#include "combat/fighter/chat.h"

#include <algorithm>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/fighter/mercenary.h"
#include "combat/fighter/roster.h"
#include "core/pool.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"
#include "world/overhead/hpStrandComp.h"

const RowTable<ChatRow> ChatRow::kOfMonsters("setting/monster_cfg", "ConstInfo.怪物对话");
const RowTable<ChatRow> ChatRow::kOfMercenaries("setting/yongbing_cfg", "ConstInfo.佣兵对话");

void ChatLine::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Tips);
  FIELDS(in, GroupIds, ChatType);
}

void ChatRow::Read(RowReader& in) { in.Convert(in.Here(), byStage); }

namespace {

bool FeelsLikeTalking(const RawRow* speaker, int ConditionType) {
  return speaker &&
         host().time.Random() * 100 < speaker->fields["ChatProbability"_n][ConditionType].Number();
}

bool IsBeingSaid(const ChatLine* line) {
  return roster().FindIf([line](const clsBaseFighter& fighter) {
    const auto* const bar = fighter.GetCompObj<clsHpStrandComp>();
    return bar && bar->Says(line->Tips);
  });
}

// One that nobody is saying: who begins a fight side by side would speak in chorus.
const ChatLine* DrawLine(const ChatRow* row, int Id, bool keepsToItsOwn) {
  if (!row) return nullptr;
  const auto isOwn = [Id](const ChatLine& line) { return std::ranges::count(line.GroupIds, Id); };
  PoolVector<const ChatLine*> fitting;
  for (const auto& [type, lines] : row->byStage) {
    if (type != STAGE_NO_TYPE && type != stage::Type()) continue;
    const bool onlyOwn = keepsToItsOwn && std::ranges::any_of(lines, isOwn);
    for (const ChatLine& line : lines) {
      if (isOwn(line) || (!onlyOwn && line.GroupIds.empty())) fitting.push_back(&line);
    }
  }
  if (fitting.empty()) return nullptr;
  const int drawn = host().time.Random(0, static_cast<int>(fitting.size()) - 1);
  std::ranges::rotate(fitting, fitting.begin() + drawn);
  const auto line = std::ranges::find_if_not(fitting, IsBeingSaid);
  return line == fitting.end() ? nullptr : *line;
}

}  // namespace

const ChatLine* DrawMonsterLine(int Id, int ConditionType) {
  if (!FeelsLikeTalking(MonsterSheetRow::kTable.Find(Id), ConditionType)) return nullptr;
  return DrawLine(ChatRow::kOfMonsters.Find(ConditionType), Id, true);
}

const ChatLine* DrawMercenaryLine(int Id, int ConditionType) {
  if (!FeelsLikeTalking(MercenarySheetRow::kTable.Find(Id), ConditionType)) return nullptr;
  return DrawLine(ChatRow::kOfMercenaries.Find(ConditionType), Id, false);
}

void clsMonster::Chat(int ConditionType) {
  if (const ChatLine* const line = DrawMonsterLine(GetId(), ConditionType)) Say(line->Tips);
}

void clsMonster::Say(std::string_view Tips) {
  if (auto* const bar = GetCompObj<clsHpStrandComp>()) bar->Chat(Tips);
}

void clsMercenary::Chat(int ConditionType) {
  const ChatLine* const line = DrawMercenaryLine(GetId(), ConditionType);
  if (!line) return;
  switch (line->ChatType) {
    case ChatLine::Place::Panel:
      if (BattleOf(*this)) BattleOf(*this)->hud().fighters.ShowMercenaryChat(GetId(), line->Tips);
      return;
    case ChatLine::Place::Bubble: return Say(line->Tips);
    case ChatLine::Place::Report:
      return MessageMgr().ShowMessage(line->Tips, clsMessageMgr::kTeamReport,
                                      GetByName("FightIcon"_n));
  }
}
