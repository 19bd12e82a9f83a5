#include "record/mercenaryMgr.h"

#include <set>

#include "base/eventMgr.h"
#include "core/tableTools.h"
#include "link/gameFixture.h"
#include "screen/view/services.h"
#include "screen/view/views.h"

namespace {

constexpr int kWhereItLies = 101;  // the fragments of 35010, and so its story

std::string Joined(const Value& list) { return table::join(list, " "); }

class MercenaryMgrTest : public GameTest {
 protected:
  MercenaryMgrTest() {
    Hear(MercenaryMgr(), {"AddMercenary", "DelMercenary", "MERCENARY_EVENT_EQUIP_UPDATE"});
    Hear(EventMgr(), {"MERCENARY_EQUIP_ACTIVATE", "MERCENARY_BIOG_OPEN", "MERCENARY_FASHION_NEW"});
  }
  static void Enrol(int id, int Fight = 0) {
    UserMgr().Hero()->AddToRoster(Table{{"Id", id}, {"Fight", Fight}});
  }

  clsMercenaryMgr& companions = MercenaryMgr();
};

TEST_F(MercenaryMgrTest, ACompanionIsRunHereOnlyInModeOne) {
  Connect();
  companions.AddMercenary({8, 10, 20, 3, 1}, 1);
  EXPECT_THAT(Sent(), ElementsAre("s_get_mercenary_info 8"));
  EXPECT_THAT(Heard(), IsEmpty());
  const Ref<clsMercenaryData> companion = companions.GetMercenaryByUid(8);
  EXPECT_TRUE(companion->GetClientMode());

  for (const Value& mode : {Value(0), Value(1), Value()}) {
    companions.UpdateMercenaryInfo(Table{{"Uid", 8}, {"DataVer", 3}, {"ClientMode", mode}});
    EXPECT_EQ(companion->GetClientMode(), mode == 1);
    companion->SetClientMode(mode != 1);
    companions.AddMercenary({8, 10, 20, 3, 1}, mode);
    EXPECT_EQ(companion->GetClientMode(), mode == 1);
    EXPECT_THAT(Heard(), ElementsAre("AddMercenary object", "AddMercenary object"));
  }
  EXPECT_THAT(Sent(), IsEmpty());

  companions.DelMercenary(8);
  companions.DelMercenary(8);
  companions.UpdateMercenaryInfo(Table{{"Uid", 8}});
  EXPECT_THAT(Heard(), ElementsAre("DelMercenary 8"));
}

TEST_F(MercenaryMgrTest, ARecordNeedsItsIdAndHandsOnItsAttachments) {
  clsMercenaryData companion;
  EXPECT_THROW(companion.GetByName("AtkBase"), AssertError);
  const Table attach;
  companion.UpdateInfo(Table{{"Id", 35011}, {"Star", 2}, {"Attach", attach}});
  for (const Table& told : {companion.GetInfo(), companion.GetOci()}) {
    EXPECT_EQ(told["Id"], 35011);
    EXPECT_EQ(told["Star"], 2);
    EXPECT_EQ(told["MLevel"], 1);
    EXPECT_EQ(told["Oattach"], Value(attach));
  }
}

TEST_F(MercenaryMgrTest, TheTeamIsCountedFromTheRoster) {
  EXPECT_EQ(companions.GetMercenaryFightNum(), 0);
  clsUserData& hero = LogIn();
  Enrol(35010, 1);
  Enrol(35011, 0);
  Enrol(35012, 1);
  Enrol(35012, 1);
  EXPECT_EQ(companions.GetMercenaryFightNum(), 2);
  EXPECT_EQ(hero.GetMercenary()[35012].Object<clsMercenaryData>(), hero.FindMercenary(35012));

  hero.ReplaceRoster(Table::List({Table{{"Id", 35016}, {"Fight", 1}}}));
  EXPECT_EQ(companions.GetMercenaryFightNum(), 1);
  EXPECT_EQ(table::size(hero.GetMercenary()), 1u);
}

TEST_F(MercenaryMgrTest, TheFirstNewPieceOfEquipmentIsTold) {
  const auto equip = [&](std::initializer_list<int> ids) {
    Table items;
    for (const int id : ids) items.Push(Table{{"Itemid", id}});
    companions.UpdateEquip(35010, items);
    return Heard();
  };
  EXPECT_THAT(equip({1}), IsEmpty());
  clsUserData& hero = LogIn();
  EXPECT_THAT(equip({1}), IsEmpty());
  Enrol(35010);
  EXPECT_THAT(equip({1}),
              ElementsAre("MERCENARY_EVENT_EQUIP_UPDATE 1", "MERCENARY_EQUIP_ACTIVATE"));
  EXPECT_THAT(equip({1, 3, 2}), Contains("MERCENARY_EVENT_EQUIP_UPDATE 3"));
  EXPECT_THAT(equip({2, 1}), Contains("MERCENARY_EVENT_EQUIP_UPDATE nil"));
  EXPECT_EQ(hero.FindMercenary(35010)->GetItems().Count(), 2u);
}

TEST_F(MercenaryMgrTest, CompleteFettersOfASkillAddUp) {
  EXPECT_EQ(companions.FetterPercent(1, 50), 0);
  LogIn();
  Write("yongbing_cfg", R"(ConstInfo = {
    佣兵表 = { [1] = { Fetter = { 1, 2, 3, 4, 5, 6 } } },
    羁绊表 = {
      { Object = 1, UniqueSkill = 50, ListId = { 2 },    UniqueSkillDamage = 1 },
      { Object = 1, UniqueSkill = 50, ListId = { 2, 3 }, UniqueSkillDamage = 2 },
      { Object = 2, UniqueSkill = 50, ListId = { 2 },    UniqueSkillDamage = 4 },
      { Object = 1, UniqueSkill = 51, ListId = { 2 },    UniqueSkillDamage = 8 },
      { Object = 1, UniqueSkill = 50,                    UniqueSkillDamage = 16 } } })");
  for (const auto& [joins, percent] : {std::pair(2, 0), {1, 1}, {3, 3}}) {
    Enrol(joins);
    EXPECT_EQ(companions.FetterPercent(1, 50), percent) << joins;
  }
  EXPECT_EQ(companions.FetterPercent(1, 51), 8);
  EXPECT_EQ(companions.FetterPercent(2, 50), 0);
}

TEST_F(MercenaryMgrTest, EachHealthListOfAnExpeditionReplacesTheLast) {
  const auto health = [](int id, int IsDie) {
    return Table{{"MercenaryId", id}, {"IsDie", IsDie}};
  };
  companions.UpdateExpeditionMercenaryInfos(Table::List({health(11, 1)}));
  companions.UpdateExpeditionMercenaryInfos(Table::List({health(12, 0), health(13, 1)}));
  EXPECT_EQ(Joined(companions.GetDieMercenaryDatas()), "13");
}

TEST_F(MercenaryMgrTest, EveryFirstPassRemindsOfAnOpenBiography) {
  const auto pass = [&](int stage) {
    EventMgr().DispatchEvent("STAGE_PASS_FIRST", {stage});
    return Heard();
  };
  EXPECT_THAT(pass(999), IsEmpty());
  EXPECT_THAT(pass(kWhereItLies), ElementsAre("MERCENARY_BIOG_OPEN"));
  EXPECT_EQ(companions.GetNewStorys()[35010], 10);
  EXPECT_THAT(pass(999), ElementsAre("MERCENARY_BIOG_OPEN"));
}

TEST_F(MercenaryMgrTest, LogoutLeavesNothingToTheNextAccount) {
  companions.AddMercenary({8, 0, 0, 1, 1}, 1);
  companions.UpdateExpeditionMercenaryInfos(Table::List({Table{{"MercenaryId", 11}}}));
  companions.SetOldFashionUid(5);
  companions.GetOldFateList().Push(5);
  companions.PassStageHandle(kWhereItLies);
  companions.ItemNewHandle(4002);

  ClearClientData();
  EXPECT_FALSE(companions.GetMercenaryByUid(8));
  EXPECT_FALSE(companions.GetOldFashionUid());
  for (const Table& kept : {companions.GetExpeditionMercenaryInfos(), companions.GetNewStorys(),
                            companions.GetNewFashions(), companions.GetOldFateList()}) {
    EXPECT_TRUE(kept.Empty());
  }
}

class FashionTest : public MercenaryMgrTest {
 protected:
  // They know companion 11 only.
  struct Views : MercenaryService {
    Views() { Client::Current().Provide<MercenaryService>(*this); }
    bool HasData(const Value& MercenaryId) const override { return MercenaryId == 11; }
    void ShowNewFashion(const Value& ItemId, const Value& MercenaryId, int OwnedCount,
                        const Value& BestId) override {
      shown.push_back(Line("fashion", {ItemId, MercenaryId, OwnedCount, BestId}));
      popupMgr().EndPopupView();
    }
    Lines shown;
  };

  FashionTest() {
    Write("item/item_cfg", R"(make fashion(quality) = { Sort = "时装", Quality = quality }
      [1] = fashion(1), [2] = fashion(3), [3] = fashion(3), [4] = fashion(5), [5] = fashion(1),
      [6] = { Sort = "武器", Quality = 3 })");
    Write("item/fashion_attribute", R"(角色时装列表 = {
      [11] = { FashionList = { 1, 2, 3, 4, 5, 6 } }, [12] = { FashionList = { 3 } } })");
    LogIn();
  }
  static void Gain(const Value& item) {
    serverMessages().Handle("c_item_new",
                            {Table{{"Uid", 100 + item.Number()}, {"ItemId", item}, {"Amount", 1}}});
  }

  Views& views = client.Add<Views>();
};

TEST_F(FashionTest, AFineFashionIsMarkedForEveryoneWhoCanWearIt) {
  for (const int plain : {1, 6, 99}) Gain(plain);
  EXPECT_TRUE(companions.GetNewFashions().Empty());
  Gain(2);
  Gain(3);
  EXPECT_THAT(Heard(), ElementsAre("MERCENARY_FASHION_NEW 2", "MERCENARY_FASHION_NEW 3",
                                   "MERCENARY_FASHION_NEW 3"));
  EXPECT_EQ(Joined(companions.GetNewFashions()[11]), "2 3");
  EXPECT_EQ(Joined(companions.GetNewFashions()[12]), "3");
}

TEST_F(FashionTest, TheBestIsTheFirstOwnedOfTheHighestQuality) {
  const std::pair<std::set<int>, std::string> cases[] = {
      {{}, "of 0 6 nil"}, {{5}, "of 1 6 5"}, {{1, 2, 3}, "of 3 6 2"}, {{2, 4}, "of 2 6 4"}};
  for (const auto& [owned, expected] : cases) {
    UserMgr().Hero()->SetItemList({});
    for (const int item : owned) Gain(item);
    const clsMercenaryMgr::Fashions fashions = companions.CalcFashionCountAndMaxQuality(11);
    EXPECT_EQ(Line("of", {fashions.owned, fashions.all, fashions.best}), expected);
  }
}

TEST_F(FashionTest, OverAnOpenViewAPopUpShowsWhatIsOwnedByThen) {
  Enter(kCity);
  Gain(2);
  Frames(3);
  EXPECT_THAT(views.shown, IsEmpty());

  ShowLoginEnterView();
  Gain(3);
  Gain(4);
  Frames(3);
  EXPECT_THAT(views.shown, ElementsAre("fashion 3 11 3 4", "fashion 4 11 3 4"));
}

}  // namespace
