#include <filesystem>
#include <fstream>
#include <regex>

#include "core/literal.h"
#include "core/text.h"
#include "sim/lastingFixture.h"
#include "sim/practice/bag.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"

namespace {

// Accounts that another version has kept, and what a later package changes or drops.
using OtherVersionsTest = TwoRunsTest;

// The file was written by the first version whose accounts have to last, after its first hour and
// an evening.
TEST_F(OtherVersionsTest, TheFirstAccountsStillHaveAllThatTheyHad) {
  std::filesystem::create_directory(data);
  std::filesystem::copy_file("tests/sim/formerAccounts.cfg", data + kFile);
  std::stringstream text;
  text << std::ifstream(data + kFile).rdbuf();
  const Table kept = ReadLiteralFile(text.str(), kFile);
  Program program(data, static_cast<std::int64_t>(kept["m_OpenTime"_n].Number()) + kDay / 4);
  for (const auto& [account, was] : kept["m_Accounts"_n]) {
    SCOPED_TRACE(account.ToText());
    const Guest guest(program, account.ToText());
    Account& me = *practiceServer().Find(guest.uid);
    const Value &role = was["role"_n], &states = was["m_States"_n];
    for (const Name field : {"Name"_n, "Level"_n, "Exp"_n, "Money"_n, "Gold"_n, "VipLevel"_n,
                             "GuildName"_n, "UsedHonorId"_n}) {
      EXPECT_EQ(me.role[field], role[field]) << field.Str();
    }
    for (const auto& [place, companion] : role["Mercenaries"_n]) {
      const Value is = CompanionOf(me, companion["Id"_n]);
      for (const Name field : {"MLevel"_n, "Exp"_n, "Star"_n, "RankLv"_n, "Fight"_n}) {
        EXPECT_EQ(is[field], companion[field]) << field.Str();
      }
      const auto pieces = [](const Value& who) { return who["Items"_n].AsTable().Count(); };
      EXPECT_EQ(pieces(is), pieces(companion));
    }
    std::map<int, double> items;
    for (const auto& [place, stack] : states["Belongings"_n]["stacks"_n]) {
      items[stack["ItemId"_n].Int()] += stack["Amount"_n].Number();
    }
    for (const ItemStack& stack : StacksOf(me)) items[stack.ItemId] -= stack.Amount;
    for (const auto& [item, lacking] : items) EXPECT_LE(lacking, 0) << item;
    for (const auto& [stage, stars] : states["ClearedStages"_n]["stars"_n]) {
      EXPECT_EQ(BestOf(me, stage.Int()), stars) << stage.ToText();
    }
    for (const auto& [place, quest] : states["QuestBook"_n]["finished"_n]) {
      EXPECT_TRUE(HasFinishedQuest(me, quest.Int())) << quest.ToText();
    }
    for (const int stage : {108, 103}) {  // the main line had no order
      EXPECT_TRUE(MayEnter(me, StageRow::kTable.At(stage))) << stage;
    }
  }
  EXPECT_THAT(program.errors, IsEmpty());
}

TEST_F(OtherVersionsTest, WhoIsPastAPlaceInTheChainStillGetsItsNewQuests) {
  constexpr int kPresent = 10036, kNew = 10061;  // which stands before it in the chain
  std::stringstream kept;
  kept << std::ifstream("tests/sim/formerAccounts.cfg").rdbuf();
  std::string text = kept.str(), finished = "11006,11007,";
  for (int quest = 10014; quest < kPresent; ++quest) finished += std::to_string(quest) + ",";
  const std::string open = R"([10014]={["row"]=10014,["status"]=1)", since = "10013,11006,";
  text.replace(text.find(since), since.size(), "10013," + finished);
  text.replace(text.find(open), open.size(), R"([10036]={["row"]=10036,["status"]=3)");
  std::filesystem::create_directory(data);
  std::ofstream(data + kFile) << text;
  Program program(data);
  Guest veteran(program, "veteran");
  veteran.said.clear();
  veteran.Ask("s_task_submit", {kPresent});
  EXPECT_THAT(veteran.said, Contains(HasSubstr("[\"Id\"] = " + std::to_string(kNew))));
}

// Accounts used to keep the running month, week and targets only, and a week's prize could be taken
// before the week was over.
TEST_F(OtherVersionsTest, WhatAFormerVersionHasKeptStays) {
  {
    Program program(data);
    Guest anna(program, "anna"), bert(program, "bert");
    anna.Ask("s_zhenying_join", {1});
    anna.Ask("s_sign");
    bert.Ask("s_zhenying_join", {1});
    Taken(*practiceServer().Find(bert.uid), "week of a faction").insert(1202);
  }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  const std::string former = R"(["signMonth"]=1524,["signDays"]={14,15,},["loginDay"]=8416,)"
                             R"(["targetRun"]={["ActivityID"]=100166,["before"]={[1]=2,},},)";
  std::string text = std::regex_replace(kept.str(), std::regex(R"(\["signs"\].*?\["turns"\]=)"),
                                        former + R"(["later"]=)");
  text = std::regex_replace(text, std::regex(R"(\["weeks"\]=\{\},)"),
                            R"(["week"]=1202,["contri"]=150,)");
  std::ofstream(data + kFile) << text;

  Program program(data, kMorning + 7 * kDay);
  Guest anna(program, "anna"), bert(program, "bert");
  EXPECT_THAT(anna.said, Contains(testing::ContainsRegex("c_sign_info .*14,.*15,.* 3 2 2")));
  EXPECT_THAT(anna.said, Contains(testing::ContainsRegex("c_item_showreward .*53005")));
  EXPECT_THAT(anna.said, Contains(testing::ContainsRegex("c_zhenying_own_info 1 .* 1 2$")));
  EXPECT_THAT(bert.said, Contains(testing::ContainsRegex("c_zhenying_own_info 1 .* 0 1$")));
}

// It used to lie with all else that had been taken.
TEST_F(OtherVersionsTest, WhatAFormerVersionHasKeptOfEventsStays) {
  { Guest(*std::make_unique<Program>(data), "anna"); }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  std::string text = kept.str();
  for (const auto& [now, then] :
       {std::pair(R"(["taken"]={)", R"(["target 100166"]={1,},["festival"]={1,},)"),
        {R"(["reached"]={)", R"(["target 100166"]={2,},["seven days"]={1,},)"}}) {
    text.insert(text.find(now) + std::strlen(now), then);
  }
  const std::string_view turns = R"(["turns"]=)";
  text.replace(text.find(turns), turns.size(),
               R"(["beforeTargets"]={[100166]={},},["sevenDaysEdition"]=1,["later"]=)");
  std::ofstream(data + kFile) << text;
  {
    Program program(data, kMorning + 3 * kDay);
    const Guest anna(program, "anna");
    EXPECT_THAT(anna.said, Contains(HasSubstr("c_TargetReward_List 1 1 {[1] = 2,[2] = 1,[3] = 0")));
    EXPECT_THAT(anna.said, Contains(AllOf(HasSubstr("c_seven_act_achieve_info"),
                                          HasSubstr(R"(["id"] = 1,["status"] = 2,)"))));
  }
  Program program(data, kMorning + 7 * kDay);
  Guest anna(program, "anna");
  EXPECT_THAT(anna.said, Contains(AllOf(HasSubstr("c_festival_achieve_data"),
                                        HasSubstr(R"(["CompCount"] = 1,["Status"] = 2,)"))));
  anna.Ask("s_get_mail_list", {1});
  EXPECT_THAT(anna.said.back(), AllOf(HasSubstr("开服目标"), HasSubstr("开服盛宴")));
}

// Of three in the ruins two were used before the day's tries came back.
TEST_F(OtherVersionsTest, TriesThatAFormerVersionHasSoldAreStillThereAndItFindsThemAgain) {
  int today = 0;
  {
    Program program(data);
    const Guest veteran(program, "veteran");
    today = PracticeServer::Today();
  }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  std::string text = kept.str();
  for (const auto& [state, then] :
       {std::pair(R"(\["Duellist"\]=.*)",
                  R"(["Duellist"]={["day"]=%d,["foughtToday"]=10,["boughtToday"]=2,["kept"]=1,)"
                  R"(["points"]={1,2,3,4,5,},["former"]={["day"]=%d,["fought"]=11,["bought"]=2,)"
                  R"(["kept"]=-1,["points"]={1,2,3,4,5,},},},)"),
        {R"(\["TriesOfToday"\]=.*)",
         R"(["TriesOfToday"]={["day"]=%d,["taken"]={[130001]=5,},["bought"]={[2]=2,},)"
         R"(["kept"]={[2]=1,},["resets"]={[2]=1,},["spent"]={[2]=2,},},)"}}) {
    text = std::regex_replace(text, std::regex(state), text::Format(then, {today, today - 1}));
  }
  std::ofstream(data + kFile) << text;
  struct Day {
    int number, duels, ruins;
  };
  for (const auto& [number, duels, ruins] :
       {Day{0, 3, 1}, Day{-1, 3, 6}, Day{0, 3, 1}, Day{1, 13, 6}, Day{0, 3, 1}, Day{2, 13, 6}}) {
    SCOPED_TRACE(number);
    Program program(data, kMorning + number * kDay);
    const Guest veteran(program, "veteran");
    EXPECT_THAT(veteran.said, Contains(HasSubstr(text::Format(R"(["LeftTimes"] = %d,)", {duels}))));
    EXPECT_EQ(TriesLeft(*practiceServer().Find(veteran.uid), StageRow::kTable.At(130001)), ruins);
  }
  kept.str("");
  kept << std::ifstream(data + kFile).rdbuf();
  EXPECT_THAT(kept.str(), AllOf(HasSubstr(R"(["foughtToday"]=0,["boughtToday"]=0,["kept"]=3,)"),
                                HasSubstr(R"(["bought"]={[2]=0,},["kept"]={[2]=1,},)")));
}

TEST_F(OtherVersionsTest, WhatALaterPackageChangesTakesNothing) {
  constexpr int kUniform = 4003, kRune = 49060, kPiece = 3002, kCaptain = 35010, kCompanions = 5;
  const auto stackOf = [](const Guest& who, int item) {
    return *std::ranges::find(StacksOf(*practiceServer().Find(who.uid)), item, &ItemStack::ItemId);
  };
  {
    Program program(data);
    Guest anna(program, "anna"), guest(program, "guest");
    guest.Ask("s_wizcmd", {"$item 4003,1"});
    guest.Ask("s_fashion_oper", {stackOf(guest, kUniform).Uid, kCaptain, 1});
    guest.Ask("s_rune_oper", {stackOf(guest, kRune).Uid, 1, kCaptain, 1});
  }
  const auto change = [this](const std::string& table, const std::string& was,
                             const std::string& is) {
    const std::string name = "script/setting/" + table + ".cfg";
    std::stringstream text;
    text << std::ifstream("package/" + name).rdbuf();
    std::filesystem::create_directories(std::filesystem::path(data + name).parent_path());
    std::ofstream(data + name) << std::regex_replace(text.str(), std::regex(was), is);
  };
  change("item/item_cfg/companions", R"(\[4003\])", "[400377]");
  change("item/item_cfg/weapons", R"(\[49060\])", "[4906077]");
  change("yongbing_cfg", "EARLY = \\{ 3001, 3002", "EARLY = { 3001, 3004");
  change("openfunc_cfg", R"("伙伴", 1\))", R"("伙伴", 9))");

  Program program(data);
  Guest anna(program, "anna"), guest(program, "guest");
  EXPECT_THAT(program.errors, IsEmpty());
  EXPECT_TRUE(IsFeatureOpen(*practiceServer().Find(anna.uid), kCompanions));
  EXPECT_THAT(guest.said, Contains(testing::ContainsRegex("c_achieve_open .")));
  EXPECT_THAT(guest.said, Not(Contains(testing::ContainsRegex("fashion.*4003"))));
  EXPECT_EQ(stackOf(guest, kPiece).Amount, 1);
  EXPECT_FALSE(stackOf(guest, kRune).IsWorn());
}

TEST_F(OtherVersionsTest, WhatALaterPackageDropsIsLeftOutAndTheRestGoesOn) {
  const auto logIn = [this] {
    const auto player = Start();
    player->TapEnter();
    player->Seconds(6);
    if (player->Shows("新搬来了几位邻居")) player->Tap("知道了");  // the first time
    player->Seconds(0.5);
    EXPECT_THAT(player->errors, IsEmpty());
    return std::pair(player->World(), player->log);
  };
  Lines before = logIn().first;
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  std::string text = kept.str();
  for (const std::string row : {"[\"row\"]=10014", "[\"ItemId\"]=45001"}) {
    const std::size_t place = text.find(row);
    ASSERT_NE(place, text.npos) << row;
    text.insert(place + row.size(), "77");
  }
  text.replace(text.find(R"(["Version"]=)"), 12, R"(["Version"]="?",["later"]=)");
  std::ofstream(data + kFile) << text;
  auto [after, log] = logIn();
  // The former file is there, too, and the player is told so where the chat stood.
  EXPECT_EQ(std::erase_if(after, [](const auto& text) { return text.ends_with("已另存一份"); }),
            1u);
  EXPECT_EQ(std::erase(before, "点击这里与大家聊天"), 1u);
  EXPECT_EQ(after, before);
  int copies = 0;
  for (const auto& entry : std::filesystem::directory_iterator(data)) {
    if (entry.path().string().find(".damaged") == std::string::npos) continue;
    std::stringstream copy;
    copy << std::ifstream(entry.path()).rdbuf();
    EXPECT_EQ(copy.str(), text);
    ++copies;
  }
  EXPECT_EQ(copies, 1);
  EXPECT_THAT(log, Contains(HasSubstr("QuestBook.open[10014].row: expected the id of a row")));
}

}  // namespace
