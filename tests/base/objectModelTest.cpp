#include <gmock/gmock.h>

#include "base/clsCoreObj.h"
#include "support/errorOf.h"
#include "support/testClient.h"

using testing::ElementsAre;

namespace {

class clsRecord : public clsCoreObj {
  GAME_CLASS(clsRecord, clsCoreObj)

 public:
  SAVE_VAR(double, Level)
  SAVE_VAR(std::string_view, Title)
  TMP_VAR(bool, Shown)
  GAME_EVENT(Renamed)

  void SetNick(const Value& nick) { SetTitle(std::string(nick.Text()) + "!"); }
  GAME_SETTER(Nick)
  double GetNextLevel() const { return GetLevel() + 1; }
  GAME_GETTER(NextLevel)
};

class clsHeroRecord : public clsRecord {
  GAME_CLASS(clsHeroRecord, clsRecord)

 public:
  SAVE_VAR(int, Gold)
};

class ObjectModel : public testing::Test {
 protected:
  ObjectModel() { client.Add<Classes>(); }

  EventCallback Note() {
    return [this](const Raised& e) { log.push_back(e.name.Str() + "=" + e[0].ToText()); };
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  std::vector<std::string> log;
};

TEST_F(ObjectModel, AVariableCannotBeDeclaredAgainBelow) {
  ClassInfo below("clsBelow", &clsHeroRecord::Class());
  EXPECT_EQ(ErrorOf([&] { below.DeclareVar("Level", SaveVars, nullptr, true); }),
            "clsBelow declares Level again, which it has from clsRecord");
}

TEST_F(ObjectModel, APlainAttributeTellsItsValueAlsoToWhoComesLater) {
  clsRecord record;
  record.RegisterAtr("Mood");
  record.SetAtr("Mood", 3);
  record.AddEvent("test", {"Mood"}, Note(), true);
  record.SetAtr("Mood", 4);
  EXPECT_THAT(log, ElementsAre("Mood=3", "Mood=4"));
}

TEST_F(ObjectModel, OnlyVariablesOfNumbersTakeNumericTextAsANumber) {
  clsRecord record;
  record.SetByName("Level", "7");
  record.SetByName("Title", "7");
  EXPECT_EQ(record.GetLevel(), 7);
  EXPECT_EQ(record.GetTitle(), "7");
}

TEST_F(ObjectModel, ATextThatWasReadOutlivesTheNextSet) {
  clsRecord record;
  record.SetTitle("first");
  const auto title = record.GetTitle();
  record.SetTitle("other");
  record.SetTitle("third");
  EXPECT_EQ(title, "first");
}

TEST_F(ObjectModel, AGetterWrittenByHandIsReadByNameButNotSet) {
  clsHeroRecord record;
  record.SetLevel(3);
  EXPECT_FALSE(record.SetByName("NextLevel", 9));
  EXPECT_EQ(record.GetByName("NextLevel"), 4);
}

TEST_F(ObjectModel, ClassesKnowTheirNameAndAncestors) {
  clsHeroRecord hero;
  EXPECT_EQ(hero.GetType(), "clsHeroRecord"_n);
  for (const char* name :
       {"clsHeroRecord", "clsRecord", "clsCoreObj", "clsListener", "<base class>"}) {
    EXPECT_TRUE(hero.IsSubObj(name)) << name;
  }
  EXPECT_FALSE(clsRecord().IsSubObj("clsHeroRecord"));
  EXPECT_EQ(ErrorOf([] { ClassInfo("clsRecord", nullptr); }),
            "已经存在这个ClassName clsRecord ,不可用");
}

TEST_F(ObjectModel, SetterStoresThenRaises) {
  clsHeroRecord hero;
  double seen = 0;
  hero.AddEvent("test", {"Level"}, [&](const Raised&) { seen = hero.GetLevel(); });
  hero.SetLevel(7);
  EXPECT_EQ(seen, 7);
  hero.SetLevel__Slient(8);
  EXPECT_EQ(seen, 7);
  EXPECT_EQ(hero.GetLevel(), 8);
}

TEST_F(ObjectModel, CreationRecordCallsTheSettersThatExist) {
  clsHeroRecord hero;
  hero.AddEvent("test", {"Gold", "Title"}, Note());
  hero.OnCreate(Table{{"Gold", 5}, {"Foo", 1}, {"Nick", "Ann"}, {"Shown", true}});
  EXPECT_THAT(log, ElementsAre("Gold=5", "Title=Ann!"));
  EXPECT_THAT(hero.VarNames(SaveVars), ElementsAre("Title"_n, "Gold"_n));
  EXPECT_TRUE(hero.GetShown());
}

TEST_F(ObjectModel, OneStatementSubscribesOnceUnderAKey) {
  clsRecord record;
  const auto subscribe = [&] { record.AddEvent("MainScene", {"Level"}, Note()); };
  subscribe();
  record.AddEvent("MainScene", {"Level", "Level"}, Note());  // told once all the same
  EXPECT_EQ(ErrorOf(subscribe), "重复添加事件");
  record.SetLevel(1);
  EXPECT_EQ(log.size(), 2u);

  record.RemoveEvent("MainScene");
  EXPECT_FALSE(record.HasEvent("MainScene"));
  subscribe();
  record.SetLevel(2);
  EXPECT_EQ(log.size(), 3u);
}

TEST_F(ObjectModel, OnlyDeclaredNamesAreAccepted) {
  clsRecord record;
  record.AddEvent("test", {"Gold"}, Note());  // of a class that has no objects yet
  clsHeroRecord sibling;
  const auto subscribe = [&] { sibling.AddEvent("test", {"Renamed", "Bought"}, Note()); };
  EXPECT_EQ(ErrorOf(subscribe), "错误的事件注册，没有该事件：Bought");
  sibling.DispatchEvent("Renamed");
  EXPECT_TRUE(log.empty());
  record.RegisterEvent("Bought");  // one object declares for all that share the set
  subscribe();
  sibling.DispatchEvent("Bought", {3});
  EXPECT_THAT(log, ElementsAre("Bought=3"));
}

TEST_F(ObjectModel, RemovedOnTheWayIsSkippedButClearingStopsNothing) {
  clsRecord record;
  record.AddEvent("a", {"Level"}, [&](const Raised&) { record.RemoveEvent("b"); });
  record.AddEvent("b", {"Level"}, Note());
  record.AddEvent("c", {"Level"}, [&](const Raised&) { record.ClearEvent(); });
  record.AddEvent("d", {"Level"}, Note());
  record.SetLevel(1);
  EXPECT_THAT(log, ElementsAre("Level=1"));
  record.SetLevel(2);
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(ObjectModel, ObjectMayEndInItsOwnEvent) {
  auto record = std::make_unique<clsRecord>();
  record->AddEvent("a", {"Level"}, [&](const Raised&) { record.reset(); });
  record->SetLevel(1);
  EXPECT_EQ(record, nullptr);
}

TEST_F(ObjectModel, ClientsDoNotSeeEachOther) {
  clsRecord record;
  record.RegisterEvent("OnlyHere");
  TestFolder otherFolder;
  Client other(QuietOptions(otherFolder));
  other.Add<Classes>();
  const Client::Scope inOther(other);
  clsRecord stranger;
  EXPECT_EQ(ErrorOf([&] { stranger.AddEvent("k", {"OnlyHere"}, Note()); }),
            "错误的事件注册，没有该事件：OnlyHere");
}

}  // namespace
