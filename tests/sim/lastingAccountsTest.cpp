// What the practice server keeps from one run to the next.

#include <filesystem>
#include <fstream>
#include <random>

#include "core/literal.h"
#include "core/tableTools.h"
#include "feature/guild/buildingRow.h"
#include "feature/guild/wishes.h"
#include "link/loginEnterView.h"
#include "link/wildFields.h"
#include "sim/lastingFixture.h"
#include "sim/practice/bag.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/guild/guild.h"

namespace {

TEST_F(LastingAccountsTest, WhatTwoPlayersHaveDoneIsThereTheNextTime) {
  Program program(data);
  PlayAnEvening(program);
  const std::string letter = "等你一起出发";
  Guest(program, "anna")
      .Ask("s_friend_msg_send", {practiceServer().Find("远行客")->Uid(), letter, ""});
  std::string kept;
  for (int i = 0; i < 500 && kept.find(letter) == kept.npos; ++i) {
    program.Seconds(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // it is written beside the frames
    kept = program.client.host.files.Read(kFile).value_or("");
  }
  std::filesystem::create_directory(folder / "later");
  std::ofstream(folder / "later/" + kFile) << kept;

  Program later(folder / "later", kMorning + kDay / 2);
  for (const char* const account : {"anna", "veteran", "level30"}) {
    const Lines before = [&] {
      const Client::Scope there(program.client);
      return LoginOf(program, account);
    }();
    const Lines now = LoginOf(later, account);
    EXPECT_GT(now.size(), 40u);
    for (std::size_t i = 0; i < std::max(now.size(), before.size()); ++i) {
      ASSERT_EQ(i < now.size() ? now[i] : "", i < before.size() ? before[i] : "");
    }
  }
  EXPECT_THAT(later.errors, IsEmpty());
}

TEST_F(LastingAccountsTest, WhoHasStoodInForACaptainDoesSoUntilTheGameEnds) {
  const auto captainOf = [](const Guest& guest) {
    return practiceServer().Find(guest.uid)->role["UseMid"].Int();
  };
  int captain = 0;
  {
    Program program(data);
    Guest veteran(program, "veteran");
    captain = captainOf(veteran);
    veteran.Ask("s_zhenying_join", {1});
    veteran.Ask("s_zhenying_fight_sign_up");
    veteran.Ask("s_zhenying_enter_stage");
    veteran.Ask("s_change_shape_id", {35001});
    EXPECT_EQ(captainOf(veteran), 35001);
  }
  Program program(data);
  EXPECT_EQ(captainOf(Guest(program, "veteran")), captain);
}

TEST_F(LastingAccountsTest, NeighboursKeepCompanyToWhoPlaysAlone) {
  constexpr int kFragment = 53012;
  Program program(data);
  Guest alone(program, "veteran");
  Account& me = *practiceServer().Find(alone.uid);
  const auto& accounts = practiceServer().Accounts();
  const Value neighbour = accounts.at("level30").Uid(), lent = accounts.at("level40").Uid();
  const auto friendsAndMates = [&] {
    return std::pair(std::ssize(FriendsOf(me)),
                     std::ssize(MembersOf(practiceServer(), *GuildOf(me))));
  };
  const auto setDay = [&](int day) {
    program.client.host.time.SetWall(kMorning + day * kDay);
    alone.Ask("s_ping");
  };
  EXPECT_THAT(alone.said, Contains(HasSubstr("希望成为你的好友")));  // so he hears of them
  alone.Ask("s_create_guild", {"夜行", ""});
  alone.Ask("s_friend_accept", {neighbour});
  EXPECT_THAT(alone.said, Contains(Line("c_npc_close_menu", {0})));  // the news of them is old
  alone.Ask("s_guild_recruit", {neighbour});
  alone.Ask("s_guild_do_wish_request", {kFragment});
  EXPECT_EQ(friendsAndMates(), std::pair(1L, 2L));
  for (const int likes : {1, 2}) {
    EXPECT_THAT(alone.said, Contains(Line("c_friend_friship", {1, neighbour})));
    EXPECT_THAT(alone.said, Contains(Line("c_friend_favour", {alone.uid, likes})));
    EXPECT_EQ(GuildOf(me)->GuildCoin, 95 * likes);
    alone.said.clear();
    setDay(likes);
  }
  EXPECT_EQ(CountItem(me, kFragment), GuildWishRules::kTable->Num);

  // Somebody plays that one, who answers for himself.
  Guest(program, "level40");
  alone.Ask("s_friend_apply", {lent});
  alone.Ask("s_guild_recruit", {lent});
  EXPECT_EQ(friendsAndMates(), std::pair(1L, 2L));

  // What he has left to them is his again.
  alone.Ask("s_quit_guild");
  alone.Ask("s_join_guild", {2});
  EXPECT_EQ(GuildOf(me), nullptr);  // so soon
  setDay(3);
  alone.Ask("s_join_guild", {2});
  EXPECT_EQ(friendsAndMates(), std::pair(1L, 2L));
  EXPECT_EQ(GuildOf(me)->info.ChairmanUid, alone.uid);
  EXPECT_THAT(program.errors, IsEmpty());
}

TEST_F(LastingAccountsTest, SomeTimeAfterAWonFightANeighboursLuckIsTold) {
  Program program(data);
  Guest alone(program, "veteran");
  const auto winOne = [&] {
    alone.said.clear();
    alone.Ask("s_start_chapterstage", {101, 0});
    alone.Ask("s_finish_stage", {101, 60, 3});
    alone.Ask("s_leave_chapterstage", {101});
    program.Seconds(16);
    alone.Ask("s_ping");
    return std::ranges::count_if(
        alone.said, [](const std::string& line) { return line.find("招募到") != line.npos; });
  };
  const int neighbours = PracticeServer::Cfg()["Neighbours"_n].AsTable().Count();
  for (int i = 0; i < neighbours; ++i) EXPECT_GT(winOne(), 0);
  EXPECT_EQ(winOne(), 0) << "each is lucky once a day";
}

TEST_F(LastingAccountsTest, WhatAGuildBuildsIsPaidOnceAndReadyTheNextTime) {
  constexpr int kTree = GuildBuildingRow::kWishTree;
  const auto guild = [] { return FindGuild(practiceServer(), 1); };
  double rune = 0;
  Lines offered;  // by its lab
  const auto offerOf = [](const Guest& who) {
    Lines lines = who.said;
    std::erase_if(lines,
                  [](const std::string& line) { return !line.starts_with("c_guild_rune_model"); });
    return lines;
  };
  {
    Program program(data);
    Guest head(program, "guest"), member(program, "veteran");
    member.Ask("s_join_guild", {1});
    head.Ask("s_guild_applicant_oper", {member.uid, 1});
    guild()->GuildCoin = 500;
    member.Ask("s_guild_open_building", {kTree});
    EXPECT_EQ(guild()->GuildCoin, 500);
    for (int i = 0; i < 2; ++i) head.Ask("s_guild_open_building", {kTree});
    EXPECT_EQ(guild()->GuildCoin, 300);
    EXPECT_EQ(GuildBuildingLevel(*guild(), kTree), 0);

    Account& me = *practiceServer().Find(head.uid);
    guild()->buildings[GuildBuildingRow::kRuneLab].Level = 1;
    me.Give(1014, 1000);
    me.Give(49102, 1);
    rune = StacksOf(me).back().Uid;
    head.Ask("s_guild_rune_model", {rune});
    offered = offerOf(head);
    EXPECT_EQ(offered.size(), 1u);
  }
  Program program(data, kMorning + kDay);
  EXPECT_EQ(GuildBuildingLevel(*guild(), kTree), 1);
  EXPECT_EQ(guild()->GuildCoin, 300);
  Guest head(program, "guest");
  head.Ask("s_guild_rune_get_attr_pos", {rune});
  EXPECT_EQ(offerOf(head), offered);
}

// Whoever has lost the link before the win would be paid at the next login.
TEST_F(LastingAccountsTest, AWinTogetherIsPaidThoughTheProgramEnds) {
  struct WonStage : SharedStage {
    WonStage(const StageRow& row, const Account& winner)
        : SharedStage(row, row.SrcIds.front(), 100'000, true) {
      Join(winner.role, [](Name, const Args&) {});
      m_Verdict = {true, 1};
    }
  };
  double money = 0;
  {
    Program program(data);
    const Value uid = Guest(program, "veteran").uid;
    program.Frames(2);
    Account& me = *practiceServer().Find(uid);
    ASSERT_FALSE(me.IsOnline());
    money = me.Get("Money");
    const StageRow& row = StageRow::kTable.At(1101);
    me.run = Account::Run{.stage = &row, .shared = std::make_shared<WonStage>(row, me)};
  }
  Program program(data);
  const Guest veteran(program, "veteran");
  EXPECT_GT(practiceServer().Find(veteran.uid)->Get("Money"), money);
}

// It would stand over the first scenes of the story.
TEST_F(LastingAccountsTest, WhatIsNewInAVersionWaitsForTheCity) {
  Program program(data);
  const Tuned news(PracticeServer::Cfg()["Bulletin"_n], "Version"_n, 20991231);
  const auto isTold = Contains(HasSubstr("c_get_announcement"));
  Guest anna(program, "anna");
  EXPECT_THAT(anna.said, AllOf(Contains(HasSubstr("c_enter_mini_city")), Not(isTold)));
  Account& me = *practiceServer().Find(anna.uid);
  me.Set("CreateTime"_n, 0);
  me.ReturnToCity("c_ping"_n);
  anna.Ask("s_ping");
  EXPECT_THAT(anna.said, isTold);
}

// Neither that of a visitor of the city, nor that of somebody who has yet to come.
TEST_F(LastingAccountsTest, NobodyGetsTheNameOfAnother) {
  Program program(data);
  Guest first(program, "旅人");
  const Guest second(program, "白露"), guest(program, "guest");
  const auto nameOf = [](const Guest& who) {
    return practiceServer().Find(who.uid)->role["Name"_n].ToText();
  };
  EXPECT_THAT((Lines{nameOf(first), nameOf(second), nameOf(guest)}),
              ElementsAre("旅人2", "白露2", "旅人"));
  first.Ask("s_change_role_name", {"老兵"});
  EXPECT_EQ(nameOf(first), "旅人2");
}

TEST_F(LastingAccountsTest, APasswordHoldsAndIsNotInTheFile) {
  const std::string password = "hush-hush";
  { Guest(*std::make_unique<Program>(data), "anna", password); }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  EXPECT_THAT(kept.str(), testing::AllOf(HasSubstr("anna"), Not(HasSubstr(password))));
  Program program(data);
  EXPECT_THAT(Guest(program, "anna", "guess").said, Contains("c_login_error 7 账号或密码错误"));
  EXPECT_THAT(Guest(program, "anna", password).said, Contains("c_login_ok"));
}

// Or who plays on when this program ends would have less than he has seen.
TEST_F(LastingAccountsTest, WhatOthersHaveBeenToldIsWrittenAtOnce) {
  Program program(data);
  Guest host(program, "anna"), other(program, "veteran");
  program.Seconds(1.2);
  other.Ask("s_store_buy", {101, 1});
  ASSERT_THAT(other.said, Contains(HasSubstr("c_store_buy 101")));
  const auto isKept = [this] {
    std::stringstream text;
    text << std::ifstream(data + kFile).rdbuf();
    return text.str().find(R"(["goods"]={[101]=1,})") != std::string::npos;
  };
  constexpr int kFrames = 10;  // for an earlier write to end, and none for that of each second
  for (int wait = 0; wait < 200 && !isKept(); ++wait) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    if (wait < kFrames * 10 && wait % 10 == 9) program.Seconds(0.03);
  }
  EXPECT_TRUE(isKept());
}

TEST_F(LastingAccountsTest, WhoPlaysIsToldThatNothingCanBeWritten) {
  Program program(data);
  std::filesystem::create_directory(data + kFile + ".new");  // in its way
  Guest anna(program, "anna");
  const auto isTold = [&] {
    return std::ranges::count_if(
        anna.said, [](const std::string& line) { return line.find("存档无法写入") != line.npos; });
  };
  for (int i = 0; i < 100 && !isTold(); ++i) {
    program.Seconds(5);
    anna.Ask("s_sign");                                          // something is new
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // it is written beside the frames
  }
  program.Seconds(30);
  anna.Ask("s_ping");
  EXPECT_EQ(isTold(), 1);
}

// Or the file would grow with whatever a client asks for.
TEST_F(LastingAccountsTest, WhatDoesNotExistLeavesNothingInTheFile) {
  constexpr int kNothing = 7'654'321;
  {
    Program program(data);
    Guest veteran(program, "veteran");
    WildFields wild{veteran.uid.Number(), kNothing};
    for (const auto& [request, row] : ALLSETTING("ALLPTO")["ProtoList"]) {
      const std::string_view name = request.Text();
      if (name.starts_with("s_") && !name.starts_with("s_login")) {
        veteran.Ask(request.AsName(), wild.Of(row));
      }
    }
  }
  std::stringstream text;
  text << std::ifstream(data + kFile).rdbuf();
  const Table kept = ReadLiteralFile(text.str(), kFile);
  EXPECT_FALSE(kept.Empty());
  for (const int number : {kNothing, -kNothing}) {
    EXPECT_THAT(PathsTo(number, kept), testing::IsEmpty());
  }
}

// A bit has flipped, a field has another name by now, a number is none that a program has written.
class Damage {
 public:
  explicit Damage(unsigned seed) : m_Random(seed) {}

  Value In(const Value& whole) {
    constexpr int kOneIn = 25;
    const Value wrong[] = {Value(), -1, 0, 7, 1e9, 1e308, "", Table()};
    if (!whole.IsTable()) return whole;
    Table rest;
    for (const auto& [key, value] : whole) {
      const bool isHit = m_Random() % kOneIn == 0;
      rest.Set(key, isHit ? wrong[m_Random() % std::size(wrong)] : In(value));
    }
    return rest;
  }

 private:
  std::mt19937 m_Random;
};

TEST_F(LastingAccountsTest, NothingInTheFileEndsTheServer) {
  constexpr int kCopies = 40;
  PlayAnEvening(*std::make_unique<Program>(data));
  std::stringstream text;
  text << std::ifstream(data + kFile).rdbuf();
  Table kept = ReadLiteralFile(text.str(), kFile);
  const Table accounts = kept["m_Accounts"_n].AsTable();
  Table damaged = table::clone(accounts);
  for (int i = 0; i < kCopies; ++i) {
    Table account = table::clone(accounts[i % 2 ? "anna"_n : "veteran"_n].AsTable());
    Table role = Damage(i).In(account["role"_n]).AsTable();
    role.Set("Uid"_n, PracticeServer::kFirstAccount + 100 + i);
    account.Set("m_States"_n, Damage(1000 + i).In(account["m_States"_n]));
    if (i == 0) {  // from before the ledger, which then counts its days from this number
      role.Set("TotalLoginDays"_n, 1e9);
      account.Set("m_States"_n, Table());
    }
    if (i == 2) {  // beyond the end of a board, and on one that is gone
      Table board = table::clone(accounts["veteran"_n]["m_States"_n]["ExploredMaps"_n].AsTable());
      board.Set("progress"_n, Table{{1, 1e9}, {77, 1}});
      account["m_States"_n].AsTable().Set("ExploredMaps"_n, board);
    }
    if (i == 4) {  // cards for more days than there are numbers
      const Table card{{"bought", 1e308}, {"times", 1e308}, {"claims", 1e308}};
      account["m_States"_n].AsTable().Set("MonthCards"_n, Table{{"cards", Table{{1, card}}}});
    }
    account.Set("role"_n, role);
    damaged.Set("damaged" + std::to_string(i), account);
  }
  kept.Set("m_Accounts"_n, damaged);
  kept.Set("m_States"_n, Damage(2000).In(kept["m_States"_n]));
  RowWriter out;
  out.Write(Value(kept));
  std::ofstream(data + kFile) << out.text;

  Program program(data);
  EXPECT_EQ(practiceServer().Accounts().size(), accounts.Size() + kCopies);
  const Value allpto = ALLSETTING("ALLPTO");
  for (int i = 0; i < kCopies; ++i) {
    SCOPED_TRACE(i);
    Guest guest(program, "damaged" + std::to_string(i));
    WildFields wild{guest.uid.Number(), 1};
    for (const auto& [request, row] : allpto["ProtoList"]) {
      const bool isTheWayIn = request.Text().starts_with("s_login");
      if (request.Text().starts_with("s_") && !isTheWayIn) {
        guest.Ask(request.AsName(), wild.Of(row));
      }
    }
  }
}

TEST_F(TwoRunsTest, ADamagedFileIsToldAndMovedAside) {
  std::filesystem::create_directory(data);
  for (const char* const text : {"", "{", "{[\"m_Accounts\"]={[\"anna\"]={}},}", "\xFF"}) {
    std::ofstream(data + kFile) << text;
    const auto player = Start();
    EXPECT_TRUE(player->Shows("存档已损坏")) << text;
    EXPECT_EQ(player->errors.size(), 1u);
    EXPECT_FALSE(std::filesystem::exists(data + kFile));
    player->Tap("确定");
    player->Frames();
    player->TapEnter();
    player->Seconds(6);
    EXPECT_THAT(player->World(), Contains("旅人"));
  }
}

TEST_F(TwoRunsTest, AFileThatCannotBeOpenedStaysAsItIs) {
  std::filesystem::create_directory(data);
  std::filesystem::create_symlink(kFile, data + kFile);
  {
    const auto player = Start();
    EXPECT_TRUE(player->Shows("存档无法打开"));
    player->Tap("确定");
    player->Frames();
    player->TapEnter("newcomer");
    player->Seconds(6);
    const Client::Scope scope(player->client);
    ReturnToLogin();
    player->Seconds(6);
    EXPECT_FALSE(player->Shows("存档无法打开"));
    EXPECT_TRUE(practiceServer().Find("newcomer"));
  }
  EXPECT_TRUE(std::filesystem::is_symlink(data + kFile));
}

}  // namespace
