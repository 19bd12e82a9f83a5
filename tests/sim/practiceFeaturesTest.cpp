#include <filesystem>
#include <fstream>
#include <regex>

#include "base/timeMgr.h"
#include "record/mercenaryData.h"
#include "sim/ownStageFixture.h"

namespace {

class PracticeFeaturesTest : public StageRulesTest {
 protected:
  // New accounts go straight to the city.
  PracticeFeaturesTest() {
    std::string table = *client.host.files.Read("script/setting/practice.cfg");
    Write("practice", table.replace(table.find("FinishDrama = 0"), 15, "FinishDrama = 4"));
  }
};

TEST_F(PracticeFeaturesTest, WonStagesRaiseTheLevelAndWhatFollowsFromIt) {
  WriteStages("[900] = own + { RewardExp = 11 }",
              "MonsterInfo = { { Id = 1, AreaX = 2048, AreaY = 2600 } }");
  LogIn("newcomer");
  const clsUserData& hero = *UserMgr().Hero();
  const std::string before = Line("", {hero.GetLevel(), hero.GetExp(), hero.GetLevelExp()});
  EXPECT_EQ(before, " 1 0 6");
  const double stamina = hero.GetStrength();
  for (const char* const after : {" 2 5 12", " 3 4 12"}) {
    EnterStage(kOwnStage);
    BeatAll();
    EXPECT_TRUE(StateHas("result=won"));
    Frames(5);
    EXPECT_EQ(Line("", {hero.GetLevel(), hero.GetExp(), hero.GetLevelExp()}), after);
  }
  EXPECT_EQ(hero.GetStrength(), stamina + 40);
  EXPECT_EQ(hero.FindMercenary(hero.GetUseMid())->GetMLevel(), 3);
}

TEST_F(PracticeFeaturesTest, TheServerHasBeenOpenForThreeDays) {
  LogIn();
  EXPECT_EQ(TimeMgr().GetPassOpenSerTime(), 3);
}

// All that the client's code sends and waits for in play.
TEST_F(PracticeFeaturesTest, NoRequestWaitsForEver) {
  struct Waiting {
    Name request;
    std::vector<Name> replies;
  };
  std::vector<Waiting> all;
  const std::regex call("(SendPto|AskToLeave)\\(([^;]*);"), message("\"(c_\\w+|s_(?!login)\\w+)\"");
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/src")) {
    if (entry.path().extension() != ".cpp") continue;
    std::stringstream text;
    text << std::ifstream(entry.path()).rdbuf();
    const std::string code = text.str();
    for (std::sregex_iterator at(code.begin(), code.end(), call), end; at != end; ++at) {
      const std::string given = (*at)[2];
      std::vector<Name> requests, replies;
      for (std::sregex_iterator in(given.begin(), given.end(), message); in != end; ++in) {
        const std::string name = (*in)[1];
        (name[0] == 's' ? requests : replies).push_back(name);
      }
      if (replies.empty()) replies = {"c_enter_place"};
      for (const Name request : requests) all.push_back({request, replies});
    }
  }
  EXPECT_GT(all.size(), 20u);

  LogIn();
  const Value rows = ALLSETTING("ALLPTO")["ProtoList"];
  for (const auto& [request, replies] : all) {
    const std::vector<Value> fields(ParseFields(rows[request]).Count());
    bool isOver = false;
    const auto end = [&] { isOver = true; };
    networkMgr().SendPto(request, replies, {end, end}, fields);
    EXPECT_TRUE(FramesUntil([&] { return isOver; }, 90)) << request.Text();
    networkMgr().ResetPtoQueue();
  }
}

TEST_F(PracticeFeaturesTest, TheTableCheckHoldsAnswersAgainstTheirRows) {
  practiceServer().Answer(
      "s_ping", +[](Caller&, double) {});
  practiceServer().Answer(
      "s_lua_error", +[](Caller&, double) {});
  practiceServer().Answer(
      "s_nothing", +[](Caller&) {});
  EXPECT_THAT(setting().CheckTables(),
              testing::UnorderedElementsAre(
                  HasSubstr("the handler of s_ping (tests/sim/practiceFeaturesTest.cpp:"),
                  HasSubstr("takes another kind for Text"), HasSubstr("s_nothing")));
  EXPECT_THROW(practiceServer().Answer(
                   "s_ping", +[](Caller&) {}),
               AssertError);
}

}  // namespace
