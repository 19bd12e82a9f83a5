#include "sim/duelStage.h"

#include <algorithm>

#include "base/const.h"
#include "base/row/neededRows.h"
#include "base/setting.h"
#include "combat/wire.h"
#include "core/math.h"
#include "core/tableTools.h"

void DuelStage::Expect(const Table& role, const std::vector<int>& lineUp, int rank, int tier) {
  Side& side = m_Sides[m_Sides[0].lineUp.empty() ? 0 : 1];
  side.role = table::clone(role);
  side.lineUp = lineUp;
  side.rank = rank;
  side.tier = tier;
}

void DuelStage::Enter(Phase phase) {
  m_Phase = phase;
  m_Since = Seconds();
}

// ---- Players

// On opposite sides, and with nothing that their companions have grown.
void DuelStage::Join(const Table& role, const Viewer& viewer) {
  Side& side = Of(ToObjUid(role["Uid"_n]));
  Table levelled = table::clone(role);
  levelled.Set("Camp"_n, CONST()["CAMP"_n][&side == &m_Sides[0] ? "USER1"_n : "USER2"_n]);
  levelled.Set("Counts"_n, Value());
  side.showsRing = side.isReady = side.knowsReport = false;
  SharedStage::Join(levelled, viewer);
  TellPlayers();
}

void DuelStage::ShowRing(ObjUid player) { Of(player).showsRing = true; }

void DuelStage::Leave(ObjUid player) {
  if (!IsOver()) GiveUp(Of(player));
  if (m_Phase == Phase::Reporting && m_Members.size() == 1) Finish();
  SharedStage::Leave(player);
}

bool DuelStage::Answer(ObjUid sender, Name request, const Args& fields) {
  // Still under way when the fighters were brought to their places, where they stay.
  static const Name kMoves[] = {"s_move_to_pos", "s_force_move", "s_cast_skill",
                                "s_hit_back",    "s_hit_fly",    "s_catch_back"};
  if (m_Phase == Phase::Announced && std::ranges::count(kMoves, request) > 0) return true;
  Side& side = Of(sender);
  if (request == "s_pvp_user_load_ready"_n) {
    side.isReady = side.showsRing;
    ShowRing(sender);
    return true;
  }
  if (request == "s_send_pvp_report_data"_n) {
    side.highestCombo = std::clamp(fields[1].Int(), side.highestCombo, 9999);
    return true;
  }
  return SharedStage::Answer(sender, request, fields);
}

void DuelStage::TellSide(const Side& side, Name message, const Args& fields) const {
  m_Scene.TellOne(side.role["Uid"_n], message, fields);
}

// Each client works out the blows that its hero takes, and with them what they bring the other.
bool DuelStage::MayActFor(ObjUid /*sender*/, const Value& /*Uid*/) const { return IsFighting(); }

// A few skills strike where their caster is run. Beyond their measure nobody is believed, or
// whoever says that he has struck hard would have won.
bool DuelStage::MayTellLoss(ObjUid sender, const Value& target, const Value& attacker,
                            double amount) {
  constexpr double kShare = 0.3;
  if (Runs(sender, target)) return true;
  Side& side = Of(sender);
  const SimFighter* const rival = FighterOf(Against(side).Player());
  const bool isLikely = rival && side.claimed + amount <= rival->GetMaxHp() * kShare;
  if (!Runs(sender, attacker) || !isLikely) return false;
  side.claimed += amount;
  return true;
}

// Only the first to fall has lost the bout.
bool DuelStage::IsFighting() const {
  return m_Phase == Phase::Fighting && std::ranges::all_of(m_Members, [this](const auto& seat) {
           return m_Fighters.at(seat.first).IsAlive();
         });
}

// ---- The course

void DuelStage::Judge() {
  constexpr double kRest = 3, kReports = 2;
  if (!IsOver()) {
    if (Side* const deserter = FindDeserter()) return GiveUp(*deserter);
  }
  switch (m_Phase) {
    case Phase::Loading:
    case Phase::Between:
      if (Both(&Side::showsRing) && (m_Bout == 1 || Waited() >= kRest)) Prepare();
      return;
    case Phase::Announced:
      if (!Both(&Side::showsRing)) return Enter(Phase::Between);  // it is announced anew
      if (!Both(&Side::isReady) && Waited() < LongestNotice()) return;
      Enter(Phase::Fighting);
      return TellBout();
    case Phase::Fighting: return JudgeBout();
    case Phase::Reporting:
      if (Waited() >= kReports) Finish();
      return;
    case Phase::Over:
      for (Side& side : m_Sides) {
        if (side.showsRing && !std::exchange(side.knowsReport, true)) TellReport(side);
      }
  }
}

// A new link alone is not enough, or who connects again and again would never lose.
DuelStage::Side* DuelStage::FindDeserter() {
  constexpr double kToLoad = 30, kToComeBack = 15;
  constexpr int kRivalIsGone = 917;  // of feedback_cfg
  const double most = m_Phase == Phase::Loading ? kToLoad : kToComeBack;
  for (Side& side : m_Sides) {
    const auto member = m_Members.find(side.Player());
    const bool isHere = side.showsRing && member != m_Members.end() && member->second.viewer;
    if (isHere) {
      side.awaySince.reset();
    } else if (!side.awaySince) {
      side.awaySince = Seconds();
      TellSide(Against(side), "c_feedback_message"_n,
               {kRivalIsGone, Table::List({Value(most).ToText()})});
    }
    if (side.awaySince && Seconds() > *side.awaySince + most) return &side;
  }
  return nullptr;
}

bool DuelStage::IsAway(const Side& side) const {
  const auto member = m_Members.find(side.Player());
  return member == m_Members.end() || !member->second.viewer;
}

// If both are away, nobody has lost by coming back first: what is left of their health decides.
void DuelStage::GiveUp(Side& side) {
  Side& other = Against(side);
  const auto rest = [this](const Side& of) {
    const auto fighter = m_Fighters.find(of.Player());
    const bool isThere = fighter != m_Fighters.end();
    return std::pair(of.lineUp.size() - of.fallen,
                     isThere ? fighter->second.GetHp() / fighter->second.GetMaxHp() : 1);
  };
  const bool areBothAway = IsAway(side) && IsAway(other);
  const bool isBehind = !areBothAway || rest(side) <= rest(other);
  const bool isOtherBehind = areBothAway && rest(other) <= rest(side);
  for (const auto& [loser, hasLost] : {std::pair(&side, isBehind), {&other, isOtherBehind}}) {
    if (!hasLost) continue;
    loser->fallen = loser->lineUp.size();
    loser->hp = 0;
  }
  EndBout(nullptr);
}

void DuelStage::Prepare() {
  for (const Side& side : m_Sides) {
    const bool isNext = !m_Fighters.at(side.Player()).IsAlive();
    if (isNext || m_Bout == 1) Equip(side);  // first: with its revival its passive skill begins
    if (isNext) m_Scene.Tell("c_hero_reborn"_n, {1, m_Row.id, side.Player(), 0});
  }
  for (Side& side : m_Sides) {
    side.isReady = false;
    side.claimed = 0;
    side.hp = m_Fighters.at(side.Player()).GetHp();
  }
  Enter(Phase::Announced);
  AnnounceBout();
  for (const std::size_t place : {0, 1}) {
    const MapSpot& entry = m_File.PlayerAppearInfo.at(place);
    m_Scene.Tell("c_set_pos"_n,
                 {m_Sides[place].Player(), wire::Milli(entry.centre.x), wire::Milli(entry.centre.y),
                  wire::Milli(math::Radians(entry.Face))});
  }
}

void DuelStage::Equip(const Side& side) {
  constexpr int kStandsFirm = 73100;  // once it has been struck for a moment
  SimFighter& fighter = m_Fighters.at(side.Player());
  fighter.TakePeak(PeakAttrRow::kTable.At(side.Companion()));
  fighter.buffs.Add(NeededRow<BuffRow, kStandsFirm>(), {.CasterFid = side.Player()});
}

// When the time is over, the greater rest of health wins. If there is none, whoever was struck last
// has lost; and if nobody was, both have.
void DuelStage::JudgeBout() {
  std::array<double, 2> rest{};
  for (const std::size_t place : {0, 1}) {
    Side& side = m_Sides[place];
    const SimFighter& fighter = m_Fighters.at(side.Player());
    rest[place] = fighter.GetHp() / fighter.GetMaxHp();
    if (fighter.GetHp() < std::exchange(side.hp, fighter.GetHp())) m_LastStruck = &side;
  }
  if (rest[0] > 0 && rest[1] > 0 && Waited() < m_Row.TimeLimit) return;
  const Side* winner = nullptr;
  for (const std::size_t place : {0, 1}) {
    Side& side = m_Sides[place];
    const bool hasLost = rest[place] != rest[1 - place] ? rest[place] < rest[1 - place]
                                                        : !m_LastStruck || m_LastStruck == &side;
    if (!hasLost) {
      winner = &side;
      continue;
    }
    ++side.fallen;
    m_Fighters.at(side.Player()).SubHp(m_Fighters.at(side.Player()).GetHp());
  }
  EndBout(winner);
}

void DuelStage::EndBout(const Side* winner) {
  const bool isAll = m_Sides[0].HasLost() || m_Sides[1].HasLost();
  for (Side& side : m_Sides) {
    const auto member = m_Members.find(side.Player());
    if (member != m_Members.end()) side.dealt = member->second.dealt;
    side.hasWon = isAll && !side.HasLost();
    if (side.hasWon) winner = &side;
  }
  Enter(isAll ? Phase::Reporting : Phase::Between);
  TellEnd(winner);
  ++m_Bout;
  m_LastStruck = nullptr;
}

void DuelStage::Finish() {
  Enter(Phase::Over);
  if (onOver) std::exchange(onOver, {})(m_Sides[0], m_Sides[1]);
}

// ---- What the clients are told

namespace {

Table DuelLineUpOf(const DuelStage::Side& side) {
  Table companions;
  for (const int companion : side.lineUp) companions.Push(companion);
  return companions;
}

}  // namespace

void DuelStage::TellPlayers() {
  for (const Side& side : m_Sides) {
    const Value &uid = side.role["Uid"_n], &name = side.role["Name"_n];
    m_Scene.Tell("c_send_sync_arena_player_load_data"_n,
                 {uid, side.role["Level"_n], name, side.role["Fighting"_n], side.rank});
    if (side.tier == 0) continue;
    m_Scene.Tell("c_receive_battlefield_player_info"_n, {uid, side.tier, name, DuelLineUpOf(side)});
  }
}

void DuelStage::AnnounceBout() {
  const auto statesOf = [](const Side& side) {  // 1 = has fallen
    Table states;
    for (std::size_t i = 0; i < side.lineUp.size(); ++i) states.Push(i < side.fallen ? 1 : 0);
    return states;
  };
  for (const Side& side : m_Sides) {
    const Side& other = Against(side);
    TellSide(side, "c_start_next_fighting"_n,
             {side.Player(), DuelLineUpOf(side), statesOf(side), other.Player(),
              DuelLineUpOf(other), statesOf(other), m_Bout});
  }
}

void DuelStage::TellBout() {
  m_Scene.Tell("c_pvp_start_fighting"_n, {});
  TellTimeLimit([this](Name message, const Args& fields) { m_Scene.Tell(message, fields); });
}

void DuelStage::TellTimeLimit(const Viewer& viewer) const {
  if (m_Phase != Phase::Fighting) return;
  viewer("c_stage_count_down"_n, {m_Row.id, m_Row.TimeLimit, m_StartTime + m_Since});
}

void DuelStage::TellEnd(const Side* winner) {
  m_Scene.Tell("c_pvp_end"_n,
               {winner ? winner->Player() : 0, winner ? winner->Companion() : 0, IsOver() ? 1 : 0});
}

void DuelStage::TellReport(const Side& side) {
  const auto result = [](const Side& of) {
    return Table{
        {"Name", of.role["Name"_n]}, {"HighestCombo", of.highestCombo}, {"HurtSum", of.dealt}};
  };
  const bool isFirst = m_Sides[0].hasWon;
  const Side &winner = m_Sides[isFirst ? 0 : 1], &loser = m_Sides[isFirst ? 1 : 0];
  TellSide(
      side, "c_send_pvp_report"_n,
      {side.hasWon ? 1 : 0, winner.hasWon ? winner.Player() : 0, result(winner), result(loser)});
}
