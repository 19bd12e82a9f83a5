// A shared stage: who is in it, and how it ends.

#include "sim/sharedStage.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "combat/fighter/stageBoost.h"
#include "core/tableTools.h"

SharedStage::SharedStage(const StageRow& row, const Id<SceneFile>& scene, double firstUid,
                         bool isClosed)
    : m_Row(row),
      m_IsClosed(isClosed),
      m_File(*scene),
      m_Scene(scene.Int(), firstUid),
      m_Rules(m_Scene, {row, m_File, true, row.Level, 0, {}, {}}),
      m_StartMs(host().time.NowMs()),
      m_StartTime(static_cast<double>(host().time.Wall())) {}

bool SharedStage::IsOpen() const {
  return !m_IsClosed && !m_Verdict && std::cmp_less(m_Members.size(), m_Row.TeamLimit());
}

void SharedStage::SetDrops(const Table& told, const Rewards& all) {
  m_Rules.SetDrops(told);
  m_Drops = all;
}

double SharedStage::Seconds() const {
  return static_cast<double>(host().time.NowMs() - m_StartMs) / 1000;
}

SimFighter* SharedStage::FighterOf(const Value& Uid) {
  const Value object = m_Scene.AllSceneObjs()[Uid];
  static const Name kFighters[] = {"Monster", "Player", "Mercenary"};
  if (std::ranges::count(kFighters, object["Kind"_n]) == 0) return nullptr;
  const auto known = m_Fighters.find(ToObjUid(Uid));
  if (known != m_Fighters.end()) return &known->second;
  if (object["Kind"_n] == "Monster"_n) Strengthen(object.AsTable());
  return &m_Fighters.try_emplace(ToObjUid(Uid), m_Scene, object.AsTable(), m_Fighters)
              .first->second;
}

// As its clients do with their own record of it. Who serves a player stays as it is.
void SharedStage::Strengthen(Table monster) const {
  monster.Set("SceneStageType"_n, +m_Row.type);
  const ObjUid owner = ToObjUid(monster["Owner"_n]);
  if (m_Members.contains(owner) || IsCompanion(owner)) return;
  Table counters;
  for (const Value& gains :
       {m_Row.MonsterEffect, errand.key ? errand.key->MonsterEffect : Value()}) {
    for (const auto& [place, effect] : gains) {
      counters.Push(Table{{"key", effect[1]}, {"value", effect[2]}});
    }
  }
  if (counters.Empty()) return;
  monster.Set("Counts"_n, Table::List({Table{{"group", "副本加成"}, {"counterList", counters}}}));
}

// ---- Players

void SharedStage::Join(const Table& role, const Viewer& viewer) {
  const ObjUid player = ToObjUid(role["Uid"_n]);
  StepOut(player);
  const auto [seat, isNew] = m_Members.try_emplace(player, Member{table::clone(role), {}});
  Member& member = seat->second;
  Table& object = member.object;
  const MapSpot& entry = m_File.PlayerAppearInfo.at(m_Members.size() - 1);
  const Vec2 place = isNew ? entry.centre : Vec2{object["X"_n].Number(), object["Y"_n].Number()};
  if (isNew) object.Set("Facing"_n, entry.Face + 180);
  Settle();
  for (const auto& [uid, other] : table::clone(m_Scene.AllSceneObjs())) {
    if (other["IsBeaten"_n]) m_Scene.DelSceneObj(uid);  // or it would rise, to fall again
  }
  m_Scene.AddSceneObj(place, object);
  m_Scene.Announce(object);
  m_Fighters.try_emplace(player, m_Scene, object, m_Fighters);

  constexpr int kLongestLoadingMs = 60'000;
  member.sleepsFrom = host().time.NowMs() + kLongestLoadingMs;
  member.viewer = viewer;
  TellScene(player, !isNew);
  if (m_Controller == 0) {
    HandOver(0);
  } else if (!isNew) {
    viewer("c_take_back_sync_control"_n, {});
  }
  if (m_Verdict && m_Verdict->isTold) TellVerdict(player);
}

void SharedStage::BringCompanions(ObjUid player, const std::vector<Table>& lineUp) {
  Member& member = m_Members.at(player);
  if (member.companions.empty()) {
    member.companions = m_Scene.CreateCompanions(lineUp, player);
  }
  std::vector<Table> standing = member.companions;
  std::erase_if(standing, [this](const Table& companion) {
    const auto known = m_Fighters.find(ToObjUid(companion["Uid"_n]));
    return known != m_Fighters.end() && !known->second.IsAlive();
  });
  const Table& owner = member.object;
  m_Scene.BringIn(standing, {.centre = {owner["X"_n].Number(), owner["Y"_n].Number()},
                             .Face = owner["Facing"_n].Number() - 180});
  // Who knows them from before asks for nothing.
  for (const Table& companion : standing) {
    const auto known = m_Fighters.find(ToObjUid(companion["Uid"_n]));
    if (known != m_Fighters.end()) known->second.TellState(member.viewer);
  }
}

bool SharedStage::IsCompanion(ObjUid uid) const {
  return std::ranges::any_of(m_Members, [uid](const auto& seat) {
    return std::ranges::any_of(seat.second.companions, [uid](const Table& companion) {
      return ToObjUid(companion["Uid"_n]) == uid;
    });
  });
}

SharedStage::Member* SharedStage::PlayerBehind(const Value& Uid) {
  const Value object = m_Scene.AllSceneObjs()[Uid];
  const auto member =
      m_Members.find(ToObjUid(object["Kind"_n] == "Mercenary"_n ? object["Owner"_n] : Uid));
  return member != m_Members.end() ? &member->second : nullptr;
}

// New uids of scene and stage make the client forget all that it may have missed the end of.
void SharedStage::TellScene(ObjUid player, bool isBack) {
  const Member& member = m_Members.at(player);
  const Viewer& viewer = member.viewer;
  viewer("c_enter_place"_n, {m_Scene.AllocSceneObjUid(), member.object["X"_n], member.object["Y"_n],
                             m_Scene.GetId(), 0});
  m_Scene.Watch(player, viewer);
  viewer("c_stage_enter"_n,
         {m_Row.id, m_Scene.AllocSceneObjUid(), m_Row.Level, m_StartTime, 0, isBack ? 1 : 0});
  TellTimeLimit(viewer);
  m_Rules.TellState(viewer);
  for (const auto& [uid, fighter] : m_Fighters) fighter.TellState(viewer);

  Table coolDowns;
  for (const auto& [skill, coolDown] : member.coolDowns) coolDowns.Push(coolDown);
  if (isBack) viewer("c_sync_cool_down_info"_n, {coolDowns});
}

void SharedStage::TellTimeLimit(const Viewer& viewer) const {
  if (m_Row.TimeLimit > 0) viewer("c_stage_count_down"_n, {m_Row.id, m_Row.TimeLimit, m_StartTime});
}

void SharedStage::StepOut(ObjUid player) {
  const auto member = m_Members.find(player);
  if (member == m_Members.end() || !member->second.viewer) return;
  member->second.viewer = {};
  m_Scene.Unwatch(player);
  m_Scene.DelSceneObj(player);
  for (const Table& companion : member->second.companions) m_Scene.DelSceneObj(companion["Uid"_n]);
  HandOver(player);
}

// Pings come every five seconds, but none while a client loads.
void SharedStage::NoteAwake(ObjUid sender, Name request) {
  constexpr int kMostSilentMs = 10'000;
  std::int64_t& from = m_Members.at(sender).sleepsFrom;
  if (request == "s_enter_place_end"_n) from = 0;
  from = std::max(from, host().time.NowMs() + kMostSilentMs);
}

bool SharedStage::Sleeps(ObjUid player) const {
  const auto isThere = [](const auto& seat) { return !!seat.second.viewer; };
  const auto member = m_Members.find(player);
  return member != m_Members.end() && member->second.sleepsFrom < host().time.NowMs() &&
         std::ranges::count_if(m_Members, isThere) > 1;
}

bool SharedStage::IsWorthReturning(ObjUid player) const {
  return !m_Verdict && std::ranges::any_of(m_Members, [player](const auto& seat) {
    return seat.first != player && seat.second.viewer;
  });
}

void SharedStage::Leave(ObjUid player) {
  m_Fighters.at(player).buffs.Clear();
  StepOut(player);
  m_Members.erase(player);
  m_Fighters.erase(player);
}

// The monsters that the leaver has run go to the controller; to a new one, if that was the leaver.
void SharedStage::HandOver(ObjUid leaver) {
  if (m_Controller == leaver) {
    const auto heir =
        std::ranges::find_if(m_Members, [](const auto& seat) { return !!seat.second.viewer; });
    m_Controller = heir != m_Members.end() ? heir->first : 0;
    m_Rules.SetControlUid(m_Controller);
    if (m_Controller != 0) heir->second.viewer("c_acquire_sync_control"_n, {});
  }
  GiveTo(m_Controller, [=](const Value& it) { return it["ControlUid"_n] == Value(leaver); });
}

// Whom he and his companions have called up, and whom these have, who stand behind them in the
// list: they obey nobody else.
void SharedStage::HandBack(ObjUid player) {
  GiveTo(player, [=, this](const Value& it) { return Runs(player, it["Owner"_n]); });
}

template <class Fits>
void SharedStage::GiveTo(ObjUid player, Fits fits) {
  Table given;
  for (const auto& [uid, object] : m_Scene.AllSceneObjs()) {
    if (object["ControlUid"_n] == Value(player) || !fits(object)) continue;
    object.AsTable().Set("ControlUid"_n, player);
    given.Push(uid);
  }
  if (!given.Empty()) m_Scene.Tell("c_change_control_list"_n, {player, given});
}

bool SharedStage::MayRevive(ObjUid player) const {
  return !m_Verdict && !m_Fighters.at(player).IsAlive();
}

void SharedStage::Revive(ObjUid player) {
  ++m_Members.at(player).revivals;
  m_Scene.Tell("c_hero_reborn"_n, {1, m_Row.id, player, 1});
  m_Fighters.at(player).Revive();
}

// ---- Its course

void SharedStage::Step() {
  constexpr double kAftermath = 1.5;  // the last one falls and drops what it has
  for (auto& [uid, fighter] : m_Fighters) {
    if (!IsResting()) fighter.buffs.Step();
  }
  Settle();
  StepTraps();
  if (!m_Verdict) {
    m_Rules.Step(Seconds());
    if (std::exchange(m_ToldProgress, m_Rules.Progress()) != m_Rules.Progress()) {
      for (const auto& [player, member] : m_Members) TellProgress(member);
    }
    return Judge();
  }
  if (m_Verdict->isTold || Seconds() < m_Verdict->time + kAftermath) return;
  m_Verdict->isTold = true;
  for (const auto& [player, member] : m_Members) {
    if (member.viewer) TellVerdict(player);
  }
}

// The rules hear what has become of the monsters.
void SharedStage::Settle() {
  const auto isGone = [this](const auto& kept) {
    return !m_Members.contains(kept.first) && !m_Scene.AllSceneObjs().Has(kept.first) &&
           !IsCompanion(kept.first);
  };
  for (auto& kept : m_Fighters) {
    if (isGone(kept)) kept.second.buffs.Clear();  // its halos let go
  }
  std::erase_if(m_Fighters, isGone);
  for (const auto& [uid, fighter] : m_Fighters) {
    if (fighter.IsAlive()) {
      m_Rules.OnHpChange(uid, fighter.GetHp() / fighter.GetMaxHp() * 100);
    } else {
      m_Rules.CreateDropItems(uid);
    }
  }
}

void SharedStage::Judge() {
  constexpr double kTimeToRevive = 20;
  const bool isAnyUp = CountUp() > 0;
  if (isAnyUp) m_LastUp = Seconds();

  const bool isTimeUp = m_Row.TimeLimit > 0 && Seconds() >= m_Row.TimeLimit;
  const auto mayRevive = [this](const auto& seat) {
    return seat.second.revivals < m_Row.RebornTimes.value_or(0);
  };
  const bool isLost = !isAnyUp && (Seconds() >= m_LastUp + kTimeToRevive ||
                                   std::ranges::none_of(m_Members, mayRevive));
  if (!m_Rules.IsDone() && !isTimeUp && !isLost) return;
  m_Verdict = {m_Rules.IsDone() || (isTimeUp && m_Row.TimeType && isAnyUp), Seconds()};
  m_Scene.Tell(m_Verdict->isWon ? "c_clean_monsters"_n : "c_stage_pause"_n, {});
}

Table SharedStage::ConditionsOf(ObjUid player) const {
  Table met;
  if (!m_Verdict || !m_Verdict->isWon) return met;
  met.Push(1);
  if (m_Members.at(player).revivals == 0) met.Push(2);
  if (m_Row.StarTime <= 0 || m_Verdict->time <= m_Row.StarTime) met.Push(3);
  return met;
}

double SharedStage::DealtBy(ObjUid player) const {
  const auto member = m_Members.find(player);
  return member == m_Members.end() ? 0 : member->second.dealt;
}

int SharedStage::StarsOf(ObjUid player) const {
  return m_Verdict ? static_cast<int>(ConditionsOf(player).Count()) : 0;
}

int SharedStage::CountUp() const {
  return static_cast<int>(
      std::ranges::count_if(m_Members, [this](const auto& seat) { return IsUp(seat.first); }));
}

ObjUid SharedStage::Best() const {
  return std::ranges::max_element(m_Members, {}, [](const auto& seat) { return seat.second.dealt; })
      ->first;
}

void SharedStage::TellVerdict(ObjUid player) const {
  const Viewer& viewer = m_Members.at(player).viewer;
  const double time = std::round(m_Verdict->time);
  viewer("c_star_num"_n, {m_Row.id, StarsOf(player), ConditionsOf(player), time});
  viewer("c_result_stage"_n, {m_Row.id, m_Verdict->isWon ? 0 : 1, time, Best()});
}
