#include "feature/arena/arena.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/extension/share.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/fighter/fighter.h"
#include "combat/simulation.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/figure.h"
#include "feature/guild/guild.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/arenaUserMgr.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "record/rpc/rpc.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

namespace {

// As Simulation::opponent has it.
Table OpponentOf(const Args& fields) {
  static const Name kFields[] = {"HeroInfo",     "ShapeCacheId", "Version",   "MercenaryInfo",
                                 "Grooves",      "Skills",       "TempAttrs", "Attach",
                                 "AutoFight",    "Attrs",        "Embattle",  "SkillLevelList",
                                 "GiftLevelList"};
  Table opponent;
  for (std::size_t i = 0; i < std::size(kFields); ++i) opponent.Set(kFields[i], fields[i + 2]);
  return opponent;
}

// ---- The opponent of a fight that the server runs

void SetOnOpponent(const Value& Uid, const Value& key, const Value& value) {
  const Name name = VarName(key);
  if (name.Empty()) return;
  ArenaUserMgr().GetUserDataByUid(Uid)->SetByName(name, value);
  if (clsBaseFighter* const fighter = FindFighter(ToObjUid(Uid))) fighter->SetByName(name, value);
}

void c_arena_player_mercenary(const Value& Uid, const Table& Mercenary) {
  if (const Ref<clsArenaUserData> record = ArenaUserMgr().GetUserDataByUid(Uid)) {
    record->AddToRoster(Mercenary);
  }
}

void c_arena_player_change_string(const Table& infos, const Value& Uid) {
  if (!ArenaUserMgr().GetUserDataByUid(Uid)) return;
  for (const auto& [place, info] : infos) {
    const Value number = text::ToNumber(info["value"_n].Text());
    SetOnOpponent(Uid, info["key"_n], number ? number : info["value"_n]);
  }
  if (clsBaseFighter* const fighter = FindFighter(ToObjUid(Uid))) {
    fighter->SetHp(fighter->GetMaxHp());
  }
}

void c_arena_player_attribute_all(const Table& HeroInfo) {
  const Value& Uid = HeroInfo["Uid"_n];
  if (!ArenaUserMgr().GetUserDataByUid(Uid)) return;
  for (const auto& [key, value] : HeroInfo) SetOnOpponent(Uid, key, value);
}

std::string TextOf(const ArenaTable::Prize& prize, bool isForRank) {
  if (!isForRank) return text::Format("今日挑战%d次", {prize.Need});
  const bool isUpper = prize.Section == ArenaTable::Rung::kUpper;
  return text::Format(isUpper ? "第二赛区达到第%d名" : "最高排名达到第%d名", {prize.Need});
}

std::string InWords(const ArenaTable::Rung& rung) {
  if (!rung.IsRanked()) return "未进排名";
  return (rung.section == rung.kUpper ? "第二赛区" : "") + std::to_string(rung.rank);
}

// Shows which of the list's pages is open.
void MarkPage(clsCompBaseUI& view, Name open) {
  for (const Name page : {"PrizeBtn"_n, "ReportBtn"_n, "RaiseBtn"_n}) {
    view.Comp<CheckButton>(page).SetCheck(page == open);
  }
  view.TurnList("List"_n, open.Str());
}

}  // namespace

clsAthleticsDataMgr& AthleticsDataMgr() { return Client::Current().Get<clsAthleticsDataMgr>(); }

void AddArena(Client& client) { client.Add<clsAthleticsDataMgr>(); }

clsAthleticsDataMgr::clsAthleticsDataMgr() {
  Client::Current().Provide<LadderService>(*this);
  Client::Current().Provide<ArenaService>(m_Loading);
  INSTALL_HANDLER(c_arena_player_mercenary);
  INSTALL_HANDLER(c_arena_player_change_string);
  INSTALL_HANDLER(c_arena_player_attribute_all);

  clsForMaker& on = for_maker();
  on.Install("c_init_arena_data", [this](const std::set<int>& PointReward,
                                         const std::set<int>& RankReward, const Table& info) {
    told.taken[kForDuels] = PointReward;
    told.taken[kForRank] = RankReward;
    KeepOwn(info);
  });
  on.Install("c_arena_data_info", [this](const Table& info) { KeepOwn(info); });
  on.Install("c_get_own_rank", [this](const Table& info) {
    if (!info[1]["Rank"_n]) return;
    told.Rank = info[1]["Rank"_n].Int();
    told.Section = info[1]["Section"_n].Int();
  });
  on.Install("c_buy_challenge_times", [this](int /*Flag*/, int BuyTimes, int LeftTimes) {
    told.own.BuyTimes = BuyTimes;
    told.own.LeftTimes = LeftTimes;
    EventMgr().DispatchEvent("ATHLETICS_UPDATE"_n);
  });
  on.Install("c_clear_challenge_cd", [this](int Flag) {
    if (Flag == 1) told.own.ChallengeCD = 0;
  });

  on.Install("c_refresh_rank", [this] { told.opponents.clear(); });
  on.Install("c_get_player_arenainfo", [this](const Args& fields) {
    const int section = fields[0].Int();
    if (section < 0) return GuildDataMgr().SetSpyGuildPvpInfo(OpponentOf(fields));
    told.opponents[{section, fields[1].Int()}] = OpponentOf(fields);
  });
  on.Install("c_get_player_exploreinfo", [this](const Args& fields) {
    told.opponents[{fields[0].Int(), fields[1].Int()}] = OpponentOf(fields);
  });
  on.Install("c_get_player_arena_simple_info",
             [this](int Section, int Rank, const Table& HeroInfo, const Table& LineUp) {
               Table& opponent = told.opponents[{Section, Rank}];
               opponent.Set("HeroInfo"_n, HeroInfo);
               opponent.Set("Embattle"_n, LineUp);
             });
  for (const auto& [message, places] : {std::pair("c_arena_get_opponent", &told.offers),
                                        std::pair("c_arena_get_raise_opponent", &told.raises)}) {
    on.Install(message,
               [places = places](const std::vector<int>& Section, const std::vector<int>& Rank) {
                 places->clear();
                 for (std::size_t i = 0; i < std::min(Section.size(), Rank.size()); ++i) {
                   places->push_back({Section[i], Rank[i]});
                 }
               });
  }
  KEEP(c_mercenary_pos_info, told.Embattle);
  UserHub().AddEvent("arena", {"c_arena_fight_end"}, [](const Raised& event) {
    const bool hasRisen = event[1] == 1;
    if (hasRisen) MessageMgr().ShowMessage("晋级第二赛区", clsMessageMgr::kToast);
  });
  on.Install("c_get_reprot", [this](const std::vector<Table>& RprotList) {
    told.reports = RprotList;
    std::ranges::stable_sort(told.reports, {},
                             [](const Table& report) { return report["Time"_n].Number(); });
  });
  on.Install("c_point_reward", [this](int Idx, int Flag) {
    if (Flag != 1) return;
    TakePrize(kForDuels, Idx);
    EventMgr().DispatchEvent("AthleticsIntegral"_n);
  });
  on.Install("c_rank_reward", [this](int Idx, int Flag) {
    if (Flag != 1) return;
    TakePrize(kForRank, Idx);
    EventMgr().DispatchEvent("AthleticsReward"_n);
  });

  RedDotMgr().Answer(41, [this] { return IsCheckIntegral(); });
  RedDotMgr().Answer(42, [this] { return told.own.LeftTimes > 0; });
  uiMgr().Offer("AthleticsView"_n, "arena/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
}

void clsAthleticsDataMgr::ClearData() { told = {}; }

// ---- What the server tells

void clsAthleticsDataMgr::KeepOwn(const Table& info) {
  told.own = {info["MaxRank"_n].Int(),     info["MaxSection"_n].Int(), info["LeftTimes"_n].Int(),
              info["ChallengeCD"_n].Int(), info["BuyTimes"_n].Int(),   info["Fought"_n].Int()};
  EventMgr().DispatchEvent("AthleticsReward"_n);
  EventMgr().DispatchEvent("ATHLETICS_UPDATE"_n);
}

// ---- Questions

Value clsAthleticsDataMgr::GetAhtleticsDataByRankId(int Section, int Rank) const {
  const auto opponent = told.opponents.find({Section, Rank});
  return opponent == told.opponents.end() ? Value() : Value(opponent->second);
}

std::optional<LadderService::ArenaRanks> clsAthleticsDataMgr::GetArenaRanks() const {
  return simulation().rank.Rank >= 1 ? std::optional(m_Duel) : std::nullopt;
}

void clsAthleticsDataMgr::ShowAthleticsShareUI(int Rank, int /*Section*/) {
  vorn_extools::ShareWith("wx", "txt", "竞技场",
                          text::Format("我在竞技场排到了第%d名，来和我切磋吧！", {Rank}));
  MessageMgr().ShowMessage("已发出分享", clsMessageMgr::kToast);
}

// Without a rank it is somebody met on a board, or whom the stage itself names.
ArenaService::Duel clsAthleticsDataMgr::Loading::GetDuel() const {
  const auto [Rank, Section] = std::pair(simulation().rank.Rank, simulation().rank.Section);
  if (Rank >= 1) return {owner.told.Rank, Rank, owner.GetAhtleticsDataByRankId(Section, Rank), {}};
  if (simulation().opponent) return {owner.told.Rank, {}, simulation().opponent, {}};
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_ARENA_TYPE) return {owner.told.Rank, {}, row.Opponent, {}};
  }
  return {};
}

// What his own companion wears.
Value clsAthleticsDataMgr::Loading::GetModelAttachs(const Value& MercenaryId, bool IsRobot) const {
  const Ref<clsMercenaryData> companion =
      IsRobot || !UserMgr().Hero() ? nullptr : UserMgr().Hero()->FindMercenary(MercenaryId);
  return companion ? OutfitOf(companion->GetId(), companion->GetAttach()) : Value();
}

// ---- Prizes

const std::vector<ArenaTable::Prize>& clsAthleticsDataMgr::Prizes(PrizeKind kind) {
  return kind == kForRank ? ArenaTable::kTable->rankPrizes : ArenaTable::kTable->pointPrizes;
}

bool clsAthleticsDataMgr::IsEarned(PrizeKind kind, int index) const {
  const ArenaTable::Prize& prize = Prizes(kind)[index - 1];
  if (kind == kForRank) return prize.IsFor({told.own.MaxSection, told.own.MaxRank});
  return told.own.Fought >= prize.Need;
}

bool clsAthleticsDataMgr::IsCheckIntegral() const {
  for (const PrizeKind kind : {kForDuels, kForRank}) {
    for (int index = 1; std::cmp_less_equal(index, Prizes(kind).size()); ++index) {
      if (IsEarned(kind, index) && !told.taken[kind].contains(index)) return true;
    }
  }
  return false;
}

void clsAthleticsDataMgr::TakePrize(PrizeKind kind, int index) {
  told.taken[kind].insert(index);
  if (index < 1 || std::cmp_greater(index, Prizes(kind).size())) return;
  AddRewardPopup(RewardsFor(kind, index));
}

Rewards clsAthleticsDataMgr::RewardsFor(PrizeKind kind, int index) const {
  const int section = kind == kForDuels ? told.Section : ArenaTable::Rung::kLower;
  return UpdateNumByVip(Prizes(kind)[index - 1].RewardsIn(section));
}

// ---- The window

void clsAthleticsDataMgr::Challenge(int Section, int Rank) {
  m_Duel = {told.Rank, Rank, told.Section, told.Section, Section};
  networkMgr().SendPto("s_arena_fight"_n, {"c_arena_fight"_n}, {}, {Section, Rank});
}

void clsAthleticsDataMgr::BuyTry() const {
  const std::vector<double>& prices = ArenaTable::kTable->prices;
  if (std::cmp_greater_equal(told.own.BuyTimes, prices.size())) return;
  AsksFirst({ItemRow::kDiamonds, prices[told.own.BuyTimes]}, "再挑战一次",
            Claims("s_buy_challenge_times"))();
}

void clsAthleticsDataMgr::FillView(clsCompBaseUI& view) {
  const auto ask = [](Name request, Name reply) {
    return [=] { networkMgr().SendPto(request, {reply}); };
  };
  view.OnClick("RefreshBtn"_n, ask("s_arena_get_opponent"_n, "c_arena_get_opponent"_n));
  view.OnClick("ReportBtn"_n, ask("s_get_reprot"_n, "c_get_reprot"_n));
  view.OnClick("RaiseBtn"_n, ask("s_arena_get_raise_opponent"_n, "c_arena_get_raise_opponent"_n));
  view.OnClick("PrizeBtn"_n, [this, &view] { ShowPrizes(view); });
  view.OnClick("BuyBtn"_n, [this] { BuyTry(); });
  view.Follow({"c_init_arena_data"_n, "c_get_own_rank"_n, "c_arena_data_info"_n,
               "c_buy_challenge_times"_n, "c_mercenary_pos_info"_n},
              [this, &view] { ShowOwn(view); });
  view.Follow({"c_get_own_rank"_n}, [&view] {  // somebody may have taken it
    if (view.Comp<CheckButton>("ReportBtn"_n).IsChecked()) for_caller().Send("s_get_reprot"_n);
  });
  view.Follow({"c_arena_get_raise_opponent"_n}, [this, &view] { ShowRaise(view); });
  view.Follow({"c_arena_get_opponent"_n, "c_get_arena_data"_n, "c_init_arena_data"_n},
              [this, &view] { ShowOpponents(view); });
  view.Follow({"c_get_reprot"_n}, [this, &view] { ShowReports(view); });
  view.Follow({"c_get_arena_data"_n, "c_init_arena_data"_n, "c_point_reward"_n, "c_rank_reward"_n},
              [this, &view] { ShowPrizes(view); });
  for_caller().Send("s_mercenary_pos_get"_n);
  networkMgr().SendPto("s_get_arena_data"_n, {"c_get_arena_data"_n});
}

void clsAthleticsDataMgr::ShowOwn(clsCompBaseUI& view) const {
  const auto withGrade = [](const ArenaTable::Rung& rung) {
    const bool hasGrade = rung.IsRanked() && rung.section == rung.kLower;
    return InWords(rung) +
           (hasGrade ? text::Format("（第%d段）", {ArenaTable::kTable->GradeOf(rung.rank)}) : "");
  };
  view.FillTexts(Table{{"Rank", withGrade(OwnRung())},
                       {"MaxRank", withGrade({told.own.MaxSection, told.own.MaxRank})},
                       {"LeftTimes", told.own.LeftTimes}});
  const bool maySpend = std::cmp_less(told.own.BuyTimes, ArenaTable::kTable->prices.size());
  const bool isOver = told.own.LeftTimes == 0 && maySpend;
  view.Show("BuyBtn"_n, isOver);
  view.Show("GrowthLab"_n, !isOver);
  view.Show("RaiseBtn"_n, OwnRung().MayRise());
  Node& lineUp = view.Comp("LineUp"_n);
  lineUp.RemoveAllChild();
  constexpr double kApart = 44, kScale = 0.4;
  for (std::size_t i = 0; i < told.Embattle.size(); ++i) {
    const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(told.Embattle[i]));
    portrait->SetPosition(kApart * static_cast<double>(i), 0);
    portrait->SetScale(kScale);
    lineUp.AddChild(portrait);
  }
}

void clsAthleticsDataMgr::ShowRaise(clsCompBaseUI& view) {
  MarkPage(view, "RaiseBtn"_n);
  Table rows;
  for (const auto& [section, rank] : told.raises) {
    const Value hero = GetAhtleticsDataByRankId(section, rank)["HeroInfo"_n];
    rows.Push(
        Table{{"Text", text::Format("第二赛区%d  %s", {rank, PlainText(hero["Name"_n].ToText())})},
              {"Section", section},
              {"Rank", rank}});
  }
  view.FillList("List"_n, "arena/upper", rows, [this](clsCompBaseUI& item, const Value& row) {
    item.OnClick("Btn"_n, [this, section = row["Section"_n].Int(), rank = row["Rank"_n].Int()] {
      Challenge(section, rank);
    });
  });
}

void clsAthleticsDataMgr::ShowOpponents(clsCompBaseUI& view) {
  Table rows;
  for (const auto& [section, rank] : told.offers) {
    Table row = GetAhtleticsDataByRankId(section, rank)["HeroInfo"_n].AsTable();
    row.Set("Rank"_n, rank);
    rows.Push(row);
  }
  std::size_t place = 0;
  view.FillList("Opponents"_n, "arena/opponent", rows, [&](clsCompBaseUI& item, const Value& row) {
    item.Comp<Sprite>("Portrait"_n).SetTexture(PicturePath(PortraitOf(row["UseMid"_n].Int())));
    item.OnClick("Btn"_n,
                 [this, offer = told.offers[place++]] { Challenge(offer.first, offer.second); });
  });
}

void clsAthleticsDataMgr::ShowPrizes(clsCompBaseUI& view) {
  MarkPage(view, "PrizeBtn"_n);
  Table rows, others;  // what can be taken comes first
  for (const PrizeKind kind : {kForDuels, kForRank}) {
    for (int index = 1; std::cmp_less_equal(index, Prizes(kind).size()); ++index) {
      const bool isEarned = IsEarned(kind, index), isTaken = told.taken[kind].contains(index);
      Table& group = isEarned && !isTaken ? rows : others;
      group.Push(Table{{"Text", TextOf(Prizes(kind)[index - 1], kind == kForRank)},
                       {"Gift", NamesOf(RewardsFor(kind, index), 2)},
                       {"State", isTaken    ? "已领取"
                                 : isEarned ? ""
                                            : "未达成"},
                       {"Request", kind == kForRank ? "s_rank_reward" : "s_point_reward"},
                       {"Index", index}});
    }
  }
  for (const auto& [place, row] : others) rows.Push(row);
  view.FillList("List"_n, "arena/prize", rows, [](clsCompBaseUI& item, const Value& row) {
    item.Show("Btn"_n, row["State"_n] == "");
    item.OnClick("Btn"_n, [request = row["Request"_n].AsName(), index = row["Index"_n]] {
      networkMgr().SendPto(request, {"c_point_reward"_n, "c_rank_reward"_n}, {}, {index});
    });
  });
}

void clsAthleticsDataMgr::ShowReports(clsCompBaseUI& view) {
  MarkPage(view, "ReportBtn"_n);
  Table rows;
  for (auto report = told.reports.rbegin(); report != told.reports.rend(); ++report) {
    const Table& duel = *report;
    const ArenaTable::Rung before{duel["OldSection"_n].Int(), duel["OldRank"_n].Int()},
        now{duel["Section"_n].Int(), duel["Rank"_n].Int()};
    const int result = duel["Result"_n].Int();
    rows.Push(
        Table{{"Name", duel["Name"_n].ToText()},
              {"Time", DayAndTime(duel["Time"_n].Number())},
              {"Result", result == ArenaTable::kWon       ? "胜利"
                         : result == ArenaTable::kMadeWay ? "顺延"
                                                          : "失败"},
              {"Change", before == now ? "排名不变" : InWords(before) + " → " + InWords(now)}});
  }
  view.FillList("List"_n, "arena/report", rows);
}
