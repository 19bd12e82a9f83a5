#include "sim/practice/account.h"

#include <algorithm>
#include <set>

#include "base/client.h"
#include "base/guarded.h"
#include "base/setting.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "feature/growth/companionRows.h"
#include "host/link.h"
#include "record/feedbackRow.h"
#include "record/item/itemRow.h"
#include "record/objdata.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/rewards.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

Account::Account() : server(practiceServer()) {}

void ReadInto(RowReader& in, Account*& target) {
  target = practiceServer().Find(in.Here());
  in.Expect(target, "the uid of an account");
}

// ---- Deeds

namespace {

std::set<std::string_view>& Deeds() {
  static std::set<std::string_view> deeds;
  return deeds;
}

}  // namespace

bool NoteDeed(std::string_view word) { return Deeds().insert(word).second; }

bool IsDeed(std::string_view word) { return Deeds().contains(word); }

// ---- Its client

void Account::Send(Name message, const Args& fields) {
  if (m_Link) m_Link->Send(message, fields);
}

void Account::Refuse() {
  constexpr int kNotNow = 4;
  Refuse(kNotNow);
}

void Account::Inform(int MsgId, const Table& texts) {
  Assert(FeedbackRow::kTable.Find(MsgId), "no feedback " + std::to_string(MsgId));
  Send("c_feedback_message"_n, {MsgId, texts});
}

void Account::Inform(std::string_view text) {
  constexpr int kAnyText = 1;
  Inform(kAnyText, Table::List({text}));
}

// ---- Its hero

Value Account::Vip() const { return ALLSETTING("VIP_CFG"_n)["VipInfo"_n][role["VipLevel"_n]]; }

void Account::Set(Name attribute, double value) {
  if (role[attribute] == value) return;
  Tell(attribute, value);
  role.Set(attribute, value);
}

void Account::Tell(Name attribute, double value) {
  const Value id = table::index(CONST()["ATT_ID2NAME"_n], attribute);
  Assert(!id.IsNothing(), "clients know no attribute " + attribute.Str());
  Send("c_hero_change_int"_n, {id, value});
}

void Account::TellRole() {
  m_ToldVersion = Get("Version"_n);
  const Table look = PracticeServer::LookOf(role["ShapeVer"_n].Int());
  Send("c_hero_create"_n,
       {role, look["ShapeId"_n], look["Attach"_n], role["ShapeVer"_n], role["Version"_n]});
}

// Who is elsewhere reads its record anew when they meet, as that has another version.
void Account::SetPlate(Name attribute, const Value& value) {
  role.Set(attribute, value);
  role.Set("Version"_n, Get("Version"_n) + 1);
  server.Raise(*this, SeenAnew{});
  if (!m_Town) return;
  const Value index = table::index(CONST()["ATT_ID2NAME"_n], attribute);
  if (!index) {  // no word over its head, but its form
    m_Town->TellOthers(Uid(), "c_nobj_del"_n, {Uid(), 1});
    return m_Town->Announce(role);
  }
  if (value.IsNumber()) return m_Town->Tell("c_sync_int"_n, {Uid(), Table::List({index, value})});
  m_Town->Tell("c_sync_str"_n, {Uid(), Table::List({index}), Table::List({value})});
}

// The last level keeps what it needs for a next one.
void Account::AddExp(double amount) {
  const int from = role["Level"_n].Int();
  int level = from;
  double exp = Get("Exp"_n) + amount;
  const auto needed = [&] { return objdata::GetLevelCfg(level)["LevelExp"_n].Number(); };
  for (; exp >= needed() && objdata::GetLevelCfg(level + 1); ++level) exp -= needed();
  Set("Level"_n, level);
  Set("LevelExp"_n, needed());
  Set("Exp"_n, std::min(exp, needed()));
  if (level == from) return;
  if (!m_Rise) m_Rise = {from, Get("Strength"_n)};
  role.Set("LevelUpTime"_n, PracticeServer::Now());
  Send("c_level_up"_n, {from, level, role["LevelUpTime"_n]});
  server.Raise(*this, LevelRose{from, level});
  SetPlate("Level"_n, level);
}

// The link may have broken before its client heard of it. That one shows what was before, too, so
// it must not have the new record yet.
void Account::TellLostRise() {
  if (!m_Rise) return;
  Tell("Strength"_n, m_Rise->strength);
  Tell("Level"_n, Get("Level"_n));
  Send("c_level_up"_n, {m_Rise->from, role["Level"_n], role["LevelUpTime"_n]});
}

void Account::Give(int ItemId, double count) {
  if (ItemId == ItemRow::kExp) return AddExp(count);
  if (ItemId == ItemRow::kStamina) return Add("Strength"_n, count);
  if (const int companion = CompanionOfCard(ItemId)) {
    return Recruit(*this, companion, ItemRow::kTable.At(ItemId).Param2);
  }
  const ItemRow* const item = ItemRow::Find(ItemId);
  if (item && item->Title) return GrantTitles(*this, {item->Title.Int()});
  const Name currency = objdata::CurrencyOf(ItemId);
  currency.Empty() ? GiveItem(*this, ItemId, count) : Add(currency, count);
}

void Account::Give(const Reward& reward, double times) {
  Give(reward.item.Int(), reward.Amount * times);
}

void Account::Give(const Rewards& rewards, double times) {
  for (const Reward& reward : rewards) Give(reward, times);
}

bool Account::Pay(const GrowthStep& step) {
  constexpr int kNoDiamonds = 108;
  if (!step.barrier.empty()) return Refuse(step.barrier), false;
  for (const Reward& part : step.price) {
    const Name currency = objdata::CurrencyOf(part.item.Int());
    const double has = currency.Empty() ? CountItem(*this, part.item.Int()) : Get(currency);
    if (has >= part.Amount) continue;
    part.item.Int() == ItemRow::kDiamonds ? Refuse(kNoDiamonds) : Refuse(part.item->name + "不足");
    return false;
  }
  for (const Reward& part : step.price) {
    const Name currency = objdata::CurrencyOf(part.item.Int());
    currency.Empty() ? TakeItem(*this, part.item.Int(), part.Amount) : Add(currency, -part.Amount);
    if (part.item.Int() != ItemRow::kDiamonds) continue;
    // What they buy comes whatever a listener does.
    Guarded([&] { server.Raise(*this, DeedDone{kDiamondsSpent, static_cast<int>(part.Amount)}); });
  }
  return true;
}

bool Account::Pay(int ItemId, double price) {
  return Pay(GrowthStep{.price = {Reward(ItemId, price)}});
}

bool Account::Pay(const Reward& price, double times) { return Pay(Rewards{price}, times); }

bool Account::Pay(const Rewards& prices, double times) {
  if (!(times >= 1)) return Refuse(), false;
  GrowthStep step{.price = prices};
  for (Reward& part : step.price) part.Amount *= times;
  return Pay(step);
}

// ---- Where it is

void Account::KeptRun::Read(RowReader& in) {
  const Value& kept = in.Here();
  const StageRow* const stage = StageRow::kTable.Find(kept["stage"_n]);
  if (!stage) return;
  *this = Run{.stage = stage,
              .DramaId = kept["DramaId"_n].Int(),
              .level = kept["level"_n].Int(),
              .uid = kept["uid"_n],
              .begin = kept["begin"_n].Number(),
              .revivals = kept["revivals"_n].Int(),
              .isOver = static_cast<bool>(kept["isOver"_n]),
              .isSeen = true,
              .drops = RewardsOf(kept["drops"_n])};
}

void Account::KeptRun::Write(RowWriter& out) const {
  Table kept;
  if (*this) {
    const Run& run = value();
    kept = {{"stage", run.stage->id}, {"DramaId", run.DramaId},
            {"level", run.level},     {"uid", run.uid},
            {"begin", run.begin},     {"revivals", run.revivals},
            {"isOver", run.isOver},   {"drops", ListRewards(run.drops)}};
  }
  out.Write(Value(kept));
}

// Side by side, in rows of five.
void Account::GoToSeat() {
  constexpr double kApart = 140;
  constexpr int kSteps[] = {0, 1, -1, 2, -2};
  const int seat = static_cast<int>(Get("Uid"_n) - PracticeServer::kFirstAccount);
  const Vec2 place = SimScene::EntryOf(HomeCity().GetId()) +
                     Vec2{1.0 * kSteps[seat % 5], 1.0 * (seat / 5 % 4)} * kApart;
  role.Set("X"_n, place.x);
  role.Set("Y"_n, place.y);
}

SimScene& Account::HomeCity() const { return server.City(line, city); }

bool Account::IsInCity() const { return m_Town && m_Town == &HomeCity(); }

void Account::EnterCity() {
  LeaveScene();
  EnterTown(HomeCity(), {Get("X"_n), Get("Y"_n)});
}

void Account::EnterTown(SimScene& town, Vec2 place) {
  LeaveScene();
  Send("c_enter_place"_n, {town.GetUid(), place.x, place.y, town.GetId(), 0});
  ArriveIn(town, place);
}

void Account::ArriveIn(SimScene& town, Vec2 place) {
  m_Town = &town;
  town.AddSceneObj(place, role);
  town.Announce(role);
  TellWhoIsGone(town);
  town.Watch(Uid(), MakeViewer());
  server.Raise(*this, SceneEntered{});
}

void Account::ReturnToCity(Name answer) {
  LeaveScene();
  SimScene& city = HomeCity();
  const Vec2 place{Get("X"_n), Get("Y"_n)};
  Send(answer, {1, city.GetId(), place.x, place.y});
  ArriveIn(city, place);
}

void Account::EnterPlace(const Value& SceneId, std::optional<Vec2> place) {
  LeaveScene();
  const Vec2 entry = place.value_or(SimScene::EntryOf(SceneId));
  Send("c_enter_place"_n, {server.City().AllocSceneObjUid(), entry.x, entry.y, SceneId, 1});
  Appear(entry);
  server.Raise(*this, SceneEntered{});
}

void Account::Appear(Vec2 place) {
  Send("c_create_player_ver"_n, {Uid(), place.x, place.y, role["Version"_n], role["ShapeVer"_n],
                                 role["WeaponType"_n], role["Camp"_n]});
}

void Account::JoinStage(const StageRow& row, const std::shared_ptr<SharedStage>& stage) {
  LeaveScene();
  run = Run{.stage = &row, .shared = stage ? stage : server.OpenStage(row)};
  run->drops = run->shared->Drops();
  RejoinStage();
  server.Raise(*this, SceneEntered{});
}

void Account::RejoinStage() {
  const Table strength{{"Counts", CountersOf(*this, CompanionOf(*this, role["UseMid"_n]))}};
  run->shared->Join(table::add(strength, role), MakeViewer());
  if (!run->stage->NoMercenary) {
    run->shared->BringCompanions(ToObjUid(Uid()), FollowersOf(*this));
  }
  TellWhoIsGone(run->shared->Scene());
}

void Account::LeaveScene() {
  if (Get("Version"_n) != m_ToldVersion) TellRole();  // or its client would ask before it appears
  if (const auto left = std::exchange(run, {})) {
    if (left->shared) left->shared->Leave(ToObjUid(Uid()));
    Send("c_stage_leave"_n, {left->stage->id});
  }
  SimScene* const town = std::exchange(m_Town, nullptr);
  if (!town) return;
  town->Unwatch(Uid());
  town->DelSceneObj(Uid());
  for (const auto& [other, object] : town->AllSceneObjs()) Send("c_nobj_del"_n, {other, 1});
  m_Told.Clear();
  GoToSeat();  // or it would come back into the portal that it has left by
}

void Account::GoOffline() {
  m_Link = nullptr;
  for (const auto& [other, isKnown] : std::exchange(m_Told, {})) m_Told.Set(other, true);
  server.Raise(*this, LinkLost{});
  server.Raise(*this, SeenAnew{});
  if (SharedStage* const shared = Shared()) shared->StepOut(ToObjUid(Uid()));
  SimScene* const town = std::exchange(m_Town, nullptr);
  if (!town) return;
  town->Unwatch(Uid());
  town->DelSceneObj(Uid());
  if (town != &HomeCity()) GoToSeat();  // it comes back into the city
}

// The news of them may have been lost with the link, or they were of another scene. Who has played
// on since the last time has heard of those.
void Account::TellWhoIsGone(const SimScene& scene) {
  for (const auto& [other, isKnown] : std::exchange(m_Told, {})) {
    const bool isHere = scene.AllSceneObjs().Has(other);
    if (!isHere && isKnown != true) continue;
    if (!isHere) Send("c_nobj_del"_n, {other, 1});
    m_Told.Set(other, isHere);
  }
}

Viewer Account::MakeViewer() {
  return [this](Name message, const Args& fields) {
    if (message.Text().starts_with("c_create_")) m_Told.Set(fields[0], true);
    Send(message, fields);
  };
}
