// What the practice server keeps from one run to the next.

#include <filesystem>
#include <fstream>
#include <random>
#include <regex>
#include <set>

#include "combat/battle/combatScene.h"
#include "combat/battle/stage/leave.h"
#include "combat/simulation.h"
#include "core/literal.h"
#include "core/tableTools.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/faction.h"
#include "feature/guild/buildingRow.h"
#include "feature/guild/dungeonRow.h"
#include "feature/guild/wishes.h"
#include "feature/home/missionRows.h"
#include "feature/quest/questRow.h"
#include "feature/team/team.h"
#include "link/loginEnterView.h"
#include "link/wildFields.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/bag.h"
#include "sim/practice/battlefield.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practice/titles.h"
#include "sim/practice/unlock.h"
#include "sim/practiceFixture.h"
#include "sim/sharedWin.h"
#include "support/tuned.h"

namespace {

constexpr int kMorning = 1'800'000'000, kDay = 86400;  // a Friday, the 15th of January

// A program on some data folder, of which only the practice server is used.
struct Program : WholeClient {
  explicit Program(const std::string& data, std::int64_t time = kMorning)
      : WholeClient(Platform::Desktop, {1280, 720}, data) {
    client.host.time.SetWall(time);
    practiceServer().Keep();
  }
  Client::Scope scope{client};
  const Tuned quick{PracticeServer::Cfg(), "PasswordRounds"_n, 1};
};

struct TimeZone {
  explicit TimeZone(const char* name) {
    setenv("TZ", name, 1);
    tzset();
  }
  ~TimeZone() {
    unsetenv("TZ");
    tzset();
  }
};

// Somebody who speaks to the server of a run, without any screens.
class Guest {
 public:
  Guest(Program& run, const std::string& account, const std::string& password = "") : m_Run(run) {
    RegisterProtocol(m_Link, ALLSETTING("ALLPTO"), [this](Name message) -> Link::Hook {
      if (message.Text().starts_with("s_")) return {};
      return [this, message](const Args& fields) {
        constexpr int kUid = 3;
        if (message == "c_login_account_info"_n) uid = fields[kUid];
        if (message == "c_mercenary_mission_open"_n) missions = fields[0];
        if (message != "c_login_checkstr"_n) said.push_back(Line(message, fields));
      };
    });
    const auto [here, there] = MakeWirePair();
    practiceServer().Take(there);
    m_Link.Open(here);
    m_Link.Pump();
    Ask("s_login_version", {0, m_Link.CheckNumber(), ""});
    Ask("s_login_account_enter", {account, password, 0});
    for (int i = 0; !uid && i < 20; ++i) Ask("s_ping");
    Ask("s_login_player_enter", {uid});
  }

  void Ask(Name request, const std::vector<Value>& fields = {}) {
    m_Link.Send(request, Args(fields));
    m_Run.Frames(2);
    m_Link.Pump();
  }

  Value uid;
  Value missions;  // on offer
  Lines said;      // by the server

 private:
  Program& m_Run;
  Link m_Link{host().app};
};

class LastingAccountsTest : public testing::Test {
 protected:
  static constexpr const char* kFile = "practice_server.cfg";

  // All that the server tells somebody who comes at some hour, and looks at his page, his duels,
  // what is said of a companion, and a friend's home.
  static Lines LoginOf(Program& run, const std::string& account) {
    // The server sees that before anybody plays. It would tell the time once more as soon as the
    // frames are some seconds away from the clock.
    for (const int ahead : {10, 0}) {
      run.client.host.time.SetWall(kMorning + kDay / 2 + ahead);
      run.Frames(2);
    }
    Guest guest(run, account);
    guest.Ask("s_friend_get_zone", {guest.uid});
    guest.Ask("s_battlefield_open");
    guest.Ask("s_zhenying_week_record");
    guest.Ask("s_get_mercenary_comment", {35012});
    guest.Ask("s_visit_friend_home_town", {practiceServer().Accounts().at("level30").Uid()});
    return guest.said;
  }

  // In the event of a new server's first week. Its first goal is the first of all.
  static bool HasFirstEvent(const Guest& who) {
    return std::ranges::any_of(who.said, [](const std::string& line) {
      return line.starts_with("c_seven_act_achieve_info") &&
             std::regex_search(line, std::regex(R"(\bid\W+1\b)"));
    });
  }

  // On the first mission that somebody of these can do.
  static void Send(Guest& who, const std::vector<MissionRow::Candidate>& companions) {
    who.Ask("s_mercenary_mission_open");
    for (const auto& [place, mission] : who.missions) {
      Table own, hired;
      for (const auto& each : MissionRow::kTable.At(mission).Choose(companions)) {
        each.owner ? hired.Push(Table{{"Uid", each.owner}, {"Id", each.id}}) : own.Push(each.id);
      }
      if (own.Empty() && hired.Empty()) continue;
      return who.Ask("s_mercenary_mission_accept", {mission, own, hired});
    }
    ADD_FAILURE() << "nobody can go";
  }
  static void SendSomebody(Guest& veteran) {
    std::vector<MissionRow::Candidate> reserve;
    for (const int id : {35001, 35002, 35003, 35008, 35009, 35011, 35016, 35019}) {
      reserve.emplace_back(id, 50, 7, 4);
    }
    Send(veteran, reserve);
  }
  static void SendSomebodyOf(Guest& owner, Guest& veteran) {
    std::vector<MissionRow::Candidate> forHire;
    for (const auto& [id, place] : {std::pair(35011, 2), {35001, 3}, {35005, 4}}) {
      owner.Ask("s_mercenary_recycle", {id, place});
      owner.Ask("s_mercenary_rent_out", {id});
      forHire.emplace_back(id, 30, 4, 2, owner.uid.Number());
    }
    Send(veteran, forHire);
  }

  // In the factions' battle, and a duel of the season.
  static void WinFights(Program& program, Guest& who, const Guest& other) {
    Account& winner = *practiceServer().Find(who.uid);
    who.Ask("s_zhenying_fight_sign_up");
    who.Ask("s_zhenying_enter_stage");
    program.Seconds(11);  // until it begins
    for (const auto& [uid, object] : winner.Town()->AllSceneObjs()) {
      if (object["Kind"_n] != "Monster"_n) continue;
      who.Ask("s_challenge_monster", {uid});
      break;
    }
    who.Ask("s_zhenying_fight_fight_monser_end", {1, 100});
    who.Ask("s_leave_stage", {winner.run->stage->id});
    who.Ask("s_leave_zhenying_fight_stage");
    program.Seconds(601);  // until it ends
    EXPECT_THAT(who.said, Contains(HasSubstr("c_zhenying_fight_pve_end 1")));
    const DuelStage::Side lost{.role = practiceServer().Find(other.uid)->role};
    SettleDuel(winner, StageRow::kTable.At(111), {.role = winner.role, .hasWon = true}, lost);
  }

  // A feature that keeps something has a request here, or its loss would go unseen.
  static void PlayAnEvening(Program& program) {
    Guest anna(program, "anna"), veteran(program, "veteran"), owner(program, "level30");
    for (const auto& [request, fields] : std::initializer_list<std::pair<Name, std::vector<Value>>>{
             {"s_change_role_name", {"远行客"}},
             {"s_wizcmd", {"$item 1008,50"}},
             {"s_weapon_hight_wash", {1014}},
             {"s_get_mail_reward", {1}},
             {"s_delete_mails", {Table::List({4})}},
             {"s_item_use", {1001, 2, Table()}},
             {"s_sign", {}},
             {"s_sign_replenish", {}},
             {"s_get_tips_packet", {}},
             {"s_total_login_get_reward", {2}},
             {"s_excavate_money", {}},
             {"s_chapterstage_sweep", {99, 2, 0, 0}},
             {"s_weapon_enhance", {35012}},
             {"s_rune_oper", {1004, 1, 35012, 1}},
             {"s_start_chapterstage", {101, 0}},
             {"s_finish_stage", {101, 60, 3}},
             {"s_leave_chapterstage", {101}},
             {"s_start_chapterstage", {40101, 0}},
             {"s_end_trialstage", {40101, 150, 3, 100, 46}},
             {"s_leave_trialstage", {40101}},
             {"s_start_chapterstage", {50001, 0}},
             {"s_finish_stage", {50001, 60, 3}},
             {"s_leave_neststage", {}},
             {"s_get_arena_data", {}},
             {"s_arena_fight", {1, 18}},
             {"s_arena_fight_end", {109, 0, 1}},
             {"s_leave_arena", {}},
             {"s_enter_explore_scence", {1}},
             {"s_explore_map_point", {1, 1}},
             {"s_leave_explore_scence", {}},
             {"s_reset_explore", {}},
             {"s_channel_set", {1, 2}},
             {"s_public_chat", {1, "大家好", ""}},
             {"s_secret_stage_use_double_ticket", {2}},
             {"s_zhenying_join", {1}},
             {"s_create_guild", {"夜行", ""}},
             {"s_guild_donate", {1}},
             {"s_guild_do_wish_request", {53012}},
             {"s_guild_buy_subline_count", {}},
             {"s_guild_boss_fight", {}},
             {"s_guild_boss_fight_end", {1000, Table()}},
             {"s_leave_chapterstage", {90031}},
             {"s_guild_pvp_fight", {-1}},
             {"s_guild_pvp_fight_end",
              {90041, 0, 1, Table::List({Table{{"LeftHp", 40}, {"MerId", 35012}}})}},
             {"s_leave_chapterstage", {90041}},
             {"s_enter_main_city", {10002}},
             {"s_store_buy", {101, 1}},
             {"s_honor_active", {2}},
             {"s_chapterstage_Reward", {101, 1}},
             {"s_funcmanual_getreward", {1}},
             {"s_equip_enhance", {1015}},
             {"s_equip_enhance", {1016}},
             {"s_equip_enhance", {1017}},
             {"s_equip_enhance", {1018}},
             {"s_galaxy_enhance", {1}},
             {"s_wizcmd", {"$item 48221,1"}},
             {"s_soul_stone_wield", {2, 1, 1, 48221, 1}},
             {"s_shenti_quick_wield", {1}},
             {"s_base_equip_enchance", {1023}},
             {"s_ornament_wash", {1023, 1}},
             {"s_ornament_change_status", {1023}},
             {"s_ornament_engrave", {1023, "北望"}},
             {"s_wizcmd", {"$item 1020,300"}},
             {"s_force_open", {101}},
             {"s_scroll_make", {40011}},
             {"s_wizcmd", {"$item 20003,1"}},
             {"s_home_talent", {3}},
             {"s_lottery_mercenary_and_chip", {1, 1}},
             {"s_lottery_equip", {1}},
             {"s_lottery_equip_refresh", {}},
             {"s_mercenary_skill_upgrade", {35012, 1205}},
             {"s_skill_spt_buy", {}},
             {"s_wizcmd", {"$item 47001,5"}},
             {"s_mercenary_refine", {35012}},
             {"s_mercenary_magic_open", {35012}},
             {"s_mercenary_comment", {35012, "手很稳"}},
             {"s_mercenary_comment_like", {35012, 1017}},
             {"s_mercenary_squad_reward", {1}},
             {"s_gift_upgrade", {45}},
             {"s_expedition_stage_open", {1}},
             {"s_onhookstage_refresh", {0}},
             {"s_goldtask_refresh", {}},
             {"s_chapterstage_sweep", {50001, 9, 0, 0}},
             {"s_nest_return_refresh_time", {}},
             {"s_pay_done", {"an order", 5}},
             {"s_month_card_get_reward", {1}},
             {"s_put_away_item", {49013, 1, 200000}},
         }) {
      veteran.Ask(request, fields);
    }
    Account& winner = *practiceServer().Find(veteran.uid);
    WinShared(winner, 1101, {.key = SecretKeyRow::kTable.Find(3)});
    WinShared(winner, 1201, {.adventure = 35001});
    WinShared(winner, 17001, {});
    WinFights(program, veteran, anna);
    anna.Ask("s_task_accept", {10000});
    anna.Ask("s_guide_finish", {Table(), Table::List({1001})});
    anna.Ask("s_finish_drama", {1, 10101});
    anna.Ask("s_join_guild", {2});
    anna.Ask("s_friend_apply", {veteran.uid});
    veteran.Ask("s_friend_accept", {anna.uid});
    veteran.Ask("s_friend_favour", {anna.uid});
    anna.Ask("s_friend_favour", {veteran.uid});
    veteran.Ask("s_friend_gift", {1});
    veteran.Ask("s_friend_word", {anna.uid, "有空来坐坐"});
    veteran.Ask("s_friend_sign", {"路还长"});
    veteran.Ask("s_guild_recruit", {anna.uid});
    veteran.Ask("s_friend_gift_friship", {anna.uid});
    owner.Ask("s_friend_apply", {veteran.uid});
    veteran.Ask("s_friend_accept", {owner.uid});
    SendSomebodyOf(owner, veteran);
    veteran.Ask("s_visit_friend_home_town", {owner.uid});
    veteran.Ask("s_take_visit_event", {owner.uid});
    owner.Ask("s_ping");
    EXPECT_THAT(owner.said, Contains(HasSubstr("远行客雇佣了你的")));
    for (const Lines& said : {anna.said, veteran.said, owner.said}) {
      EXPECT_THAT(said, Not(Contains(HasSubstr("c_feedback_message 4 "))));  // nothing is refused
    }
  }

  // The paths to a number, whether it is a key or a value.
  static Lines PathsTo(double number, const Value& whole, const std::string& path = "") {
    Lines paths;
    if (whole == Value(number)) paths.push_back(path);
    if (!whole.IsTable()) return paths;
    for (const auto& [key, value] : whole) {
      if (key == Value(number)) paths.push_back(path);
      std::ranges::copy(PathsTo(number, value, path + '/' + key.ToText()),
                        std::back_inserter(paths));
    }
    return paths;
  }

  TestFolder folder;
  const std::string data = folder / "data/";
};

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

TEST_F(LastingAccountsTest, EachDayBringsWhatIsDue) {
  struct Day {
    int number, logins, signs;
    bool hasEvent;  // that of a new server's first week
    int mails;
  };
  double money = 0;
  for (const auto& [number, logins, signs, hasEvent, mails] :
       {Day{1, 1, 1, true, 4}, Day{2, 2, 2, true, 4}, Day{3, 3, 3, true, 4}, Day{5, 4, 4, true, 4},
        Day{6, 5, 5, true, 4}, Day{8, 6, 6, false, 3}, Day{40, 7, 1, false, 4}}) {
    SCOPED_TRACE(number);
    Program program(data, kMorning + (number - 1) * kDay);
    Guest anna(program, "anna"), veteran(program, "veteran");
    anna.Ask("s_total_login_get_reward", {logins});
    anna.Ask("s_total_login_get_reward", {logins + 1});  // which is refused
    anna.Ask("s_sign");
    anna.Ask("s_sign");
    EXPECT_THAT(anna.said, Contains("c_feedback_message 1303 {} 0"));  // not yet
    EXPECT_THAT(anna.said, Contains("c_feedback_message 1304 {} 0"));  // once a day
    EXPECT_THAT(anna.said, Contains(Line("c_total_login_get_reward", {logins})));
    EXPECT_THAT(anna.said, Contains(testing::ContainsRegex(Line("c_sign [0-9]+", {signs, 3}))));
    EXPECT_EQ(HasFirstEvent(anna), hasEvent);
    EXPECT_THAT(anna.said, Contains(Line("c_new_mail_list", {mails})));

    veteran.Ask("s_excavate_money");
    const double earned = practiceServer().Find(veteran.uid)->Get("Money"_n);
    EXPECT_GT(earned, std::exchange(money, earned));
    EXPECT_THAT(program.errors, IsEmpty());
  }
}

TEST_F(LastingAccountsTest, OfTheNextEditionNothingIsTaken) {
  const std::string schedule = data + "script/setting/activity/activity_control_cfg.cfg";
  std::filesystem::create_directories(std::filesystem::path(schedule).parent_path());
  std::ofstream(schedule) << R"(
make runs(sort, edition, from, to) = {
  Sort = sort, ID = edition, Name = "", Type = "运营", TimeType = 2, BeginTime = { from, 18000 }, EndTime = { to + 1, 0 },
}
[1] = runs(9, 1, 1, 7), [2] = runs(9, 2, 8, 14), [3] = runs(18, 1, 1, 7), [4] = runs(18, 2, 8, 14),)";
  for (const int day : {0, 7}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    Guest veteran(program, "veteran");
    EXPECT_THAT(veteran.said, Contains("c_seven_act_exchange_info {}"));
    EXPECT_THAT(veteran.said, Contains("c_seven_act_buy_info {}"));
    veteran.Ask("s_seven_act_buy", {1, 1});
    EXPECT_THAT(veteran.said, Contains("c_seven_act_buy 1 1"));
    veteran.Ask("s_festival_achieve_get_reward", {2});  // on its first day
    EXPECT_THAT(veteran.said, Contains("c_feedback_message 1303 {} 0"));
    veteran.Ask("s_festival_achieve_get_reward", {1});
    EXPECT_THAT(veteran.said.back(), HasSubstr("c_item_showreward"));
  }
}

TEST_F(LastingAccountsTest, PointsOfExplorationsLastAndWhoIsAwayWinsTheRaceToo) {
  const std::string schedule = data + "script/setting/activity/activity_control_cfg.cfg";
  std::filesystem::create_directories(std::filesystem::path(schedule).parent_path());
  std::ofstream(schedule) << R"(
make runs(sort, from, to) = {
  Sort = sort, ID = 1, Name = "", Type = "运营", TimeType = 2, BeginTime = { from, 18000 }, EndTime = { to + 1, 0 },
}
[1] = runs(10, 1, 7), [2] = runs(20, 1, 8),)";
  {
    Program program(data);
    Guest racer(program, "level50");
    racer.Ask("s_lottery_fashion", {1});
    EXPECT_THAT(racer.said.back(), HasSubstr("c_lottery_fashion 10"));
    racer.Ask("s_wizcmd", {"$item 1002,99999"});
    for (int i = 0; i < 40; ++i) racer.Ask("s_lottery_fashion", {5});
  }
  {
    Program program(data, kMorning + 60);
    Guest racer(program, "level50");
    EXPECT_THAT(racer.said,
                Contains(AllOf(HasSubstr("c_lottery_fashion_data"), HasSubstr(R"(["Times"] = 120)"),
                               HasSubstr(R"(["Integral"] = 2010)"))));
    EXPECT_THAT(racer.said, Contains(HasSubstr(R"(c_lottery_fashion_best_list {[1] = {["Name"])")));
  }
  Program program(data, kMorning + 9 * kDay);
  Guest(program, "level55");  // who has not taken part
  for (const auto& [name, mails] : {std::pair("level50", 2), {"level55", 0}}) {
    Guest racer(program, name);
    racer.Ask("s_get_mail_list", {1});
    int won = 0;
    for (const char* const mail : {R"(["TextId"] = 11)", R"(["TextId"] = 12)"}) {
      won += racer.said.back().find(mail) != std::string::npos;
    }
    EXPECT_EQ(won, mails) << racer.said.back();
  }
}

TEST_F(LastingAccountsTest, AClockThatIsSetBackCostsNothing) {
  constexpr int kRegain = 300;
  { Guest(*std::make_unique<Program>(data, kMorning + 365 * kDay), "veteran"); }
  Program program(data);
  Guest veteran(program, "veteran");
  EXPECT_THAT(veteran.said, Contains(Line("c_strength_info", {kMorning + kRegain})));
  veteran.Ask("s_excavate_money");
  EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_excavate_money [1-9]")));
}

// The file was written by the first version whose accounts have to last, after its first hour and
// an evening.
TEST_F(LastingAccountsTest, TheFirstAccountsStillHaveAllThatTheyHad) {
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

TEST_F(LastingAccountsTest, WhoIsPastAPlaceInTheChainStillGetsItsNewQuests) {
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
TEST_F(LastingAccountsTest, WhatAFormerVersionHasKeptStays) {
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
TEST_F(LastingAccountsTest, WhatAFormerVersionHasKeptOfEventsStays) {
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

TEST_F(LastingAccountsTest, WhatWasDoneBeforeNewTargetsDoesNotCountForThem) {
  Value uid;
  {
    Program program(data);
    Guest veteran(program, "veteran");
    uid = veteran.uid;
    for (int i = 0; i < 5; ++i) veteran.Ask("s_lottery_gene", {1});
  }
  Program program(data, kMorning + 7 * kDay);
  practiceServer().Raise(*practiceServer().Find(uid), DeedDone{"收到点赞", 1});  // while he is away
  const Guest veteran(program, "veteran");
  EXPECT_THAT(veteran.said,
              Contains(testing::ContainsRegex(R"(c_TargetReward_List 1 1 .* \{(\[.\] = 0,)+\}$)")));
}

TEST_F(LastingAccountsTest, WhatTargetsAndFestivalsOweComesByMailOnce) {
  const auto titles = [this](int day, const char* account = "anna") {
    Program program(data, kMorning + day * kDay);
    Guest guest(program, account);
    guest.Ask("s_get_mail_list", {1});
    return guest.said.back();
  };
  for (const int day : {0, 1, 2}) EXPECT_THAT(titles(day), Not(HasSubstr("开服目标"))) << day;
  EXPECT_THAT(titles(9), HasSubstr("开服目标"));
  EXPECT_THAT(titles(15), HasSubstr("开服庆典"));
  EXPECT_THAT(titles(16, "bert"), Not(HasSubstr("开服")));  // who was not there
  const std::string late = titles(60);
  EXPECT_EQ(late.find("开服庆典"), late.rfind("开服庆典"));
  EXPECT_NE(late.find("开服庆典"), late.npos);
}

// Whoever comes each day and takes nothing himself.
TEST_F(LastingAccountsTest, EachTurnOfAnEventOwesWhatWasReadyOnce) {
  constexpr int kDays = 92;
  Program program(data);
  for (int day = 0; day < kDays; ++day) {
    program.client.host.time.SetWall(kMorning + day * kDay);
    const Guest anna(program, "anna");
  }
  std::string mails;
  Guest anna(program, "anna");
  for (int page = 1; page <= 4; ++page) {
    anna.Ask("s_get_mail_list", {page});
    mails += anna.said.back();
  }
  for (const auto& [event, turns] : {std::pair("开服目标", 1),
                                     {"开服庆典", 1},
                                     {"节日庆典", 3},
                                     {"目标有礼", 1},
                                     {"限时目标", 1},
                                     {"消费有礼", 0}}) {
    int count = 0;
    for (auto at = mails.find(event); at != mails.npos; at = mails.find(event, at + 1)) ++count;
    EXPECT_EQ(count, turns) << event;
  }
}

TEST_F(LastingAccountsTest, AReachedTargetStaysSoThoughTheDaysInARowBreakOff) {
  const auto tells = [](const std::string& states) {
    return Contains(AllOf(HasSubstr("c_TargetReward_List"), HasSubstr(" {[1] = 1,[2] = " + states),
                          HasSubstr(" {[1] = 1,[2] = 2,[3] = 1,")));  // days
  };
  for (const int day : {0, 1}) {
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
  }
  {
    Program program(data, kMorning + 4 * kDay);
    Guest anna(program, "anna");
    EXPECT_THAT(anna.said, tells("1,[3] = 0,"));  // ready
    anna.Ask("s_TargetReward_getreward", {1, 2});
    EXPECT_THAT(anna.said, Contains(HasSubstr("c_TargetReward_getreward 1 2 1")));
  }
  Program program(data, kMorning + 6 * kDay);
  EXPECT_THAT(Guest(program, "anna").said, tells("2,[3] = 0,"));  // taken
}

TEST_F(LastingAccountsTest, WhoeverWasAwayForAMonthIsHonouredEachTime) {
  for (const auto& [day, isHonoured] :
       {std::pair(0, false), {40, true}, {41, false}, {80, true}, {81, false}}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
    const auto isHonour = [](const std::string& line) {
      return line.starts_with("c_honor_update");
    };
    EXPECT_EQ(std::ranges::any_of(anna.said, isHonour), isHonoured);
  }
}

// Diamonds have bought them. A day's own tries are used first.
TEST_F(LastingAccountsTest, ABoughtTryWaitsUntilItIsUsed) {
  constexpr int kTrial = 401;
  struct Day {
    int wins, trials, ruins, dungeons;  // the tries that are left at its begin
  };
  int day = 0;
  for (const auto& [wins, trials, ruins, dungeons] :
       {Day{0, 2, 5, 2}, Day{1, 3, 6, 3}, Day{3, 3, 6, 3}, Day{0, 2, 5, 2}}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * kDay);
    Guest veteran(program, "veteran");
    Account& me = *practiceServer().Find(veteran.uid);
    const StageRow &trial = StageRow::kTable.At(40101), &ruin = StageRow::kTable.At(130001);
    const StageRow& dungeon = *GuildDungeonRow::kTable.At(1).Levels.front().Stage;
    EXPECT_EQ(TriesLeft(me, trial), trials);
    EXPECT_EQ(TriesLeft(me, ruin), ruins);
    EXPECT_THAT(veteran.said,
                Contains(testing::StartsWith(Line("c_guild_subline", {dungeons, 0}))));
    if (day++ == 0) {
      veteran.Ask("s_trialstage_buy", {kTrial});
      veteran.Ask("s_buy_hero_story_times");
      veteran.Ask("s_create_guild", {"夜行", ""});
      veteran.Ask("s_guild_buy_subline_count");
    }
    for (int i = 0; i < wins; ++i) {
      TakeTries(me, trial, 1);
      TakeTries(me, ruin, i == 0 ? 4 : 1);
      practiceServer().Raise(me, StageWon{dungeon, 3});
    }
  }
}

// It pays twice as much as the first.
TEST_F(LastingAccountsTest, AStepOfTheSecondRingStaysOneOvernight) {
  constexpr int kSteps = 10;
  const auto fulfil = [](Guest& who) {
    for (const QuestRow& row : QuestRow::kTable) {
      if (row.TaskType != TASK_TYPE_LOOP) continue;
      who.Ask("s_task_accept", {row.id});
      for (const QuestRow::Target& target : row.Cond) {
        CountForQuests(*practiceServer().Find(who.uid), target.Type, target.Id ? target.Id : 98,
                       target.Count);
      }
    }
  };
  const auto submit = [](Guest& who) {
    const double money = practiceServer().Find(who.uid)->Get("Money");
    for (const QuestRow& row : QuestRow::kTable) {
      if (row.TaskType == TASK_TYPE_LOOP) who.Ask("s_task_submit", {row.id});
    }
    return practiceServer().Find(who.uid)->Get("Money") - money;
  };
  {
    Program program(data);
    Guest veteran(program, "veteran");
    practiceServer().Find(veteran.uid)->Give(3001, 10);
    for (int step = 0; step < kSteps; ++step) {
      fulfil(veteran);
      submit(veteran);
    }
    fulfil(veteran);
  }
  Program program(data, kMorning + kDay);
  Guest veteran(program, "veteran");
  EXPECT_EQ(submit(veteran), 600);
  fulfil(veteran);
  EXPECT_EQ(submit(veteran), 300);
}

TEST_F(LastingAccountsTest, ARewardOutlastsItsMail) {
  { Guest(*std::make_unique<Program>(data), "anna"); }
  Program program(data, kMorning + 100 * kDay);
  Guest anna(program, "anna");
  anna.Ask("s_get_mail_reward", {1});
  EXPECT_THAT(anna.said, Contains("c_get_mail_reward 1"));
}

TEST_F(LastingAccountsTest, AGiftOutlastsTheFriendship) {
  Program program(data);
  Guest anna(program, "anna"), bert(program, "bert");
  bert.Ask("s_friend_apply", {anna.uid});
  anna.Ask("s_friend_accept", {bert.uid});
  bert.Ask("s_friend_gift_friship", {anna.uid});
  bert.Ask("s_friend_delfriend", {anna.uid});
  anna.Ask("s_ping");
  EXPECT_THAT(anna.said, Contains("c_get_reward_mail_count 4"));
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

// An evening with a clock that is so many days off, between two with the right one.
using WrongClockTest = LastingAccountsTest;

TEST_F(WrongClockTest, AnEveningTakesNothingForGood) {
  constexpr int kTitle = 58;  // for a week
  for (const int off : {-365, -15, -8, -1, 1, 8, 15, 365}) {
    SCOPED_TRACE(off);
    const TestFolder home;
    const auto evening = [&](int day, const std::function<void(Guest&, Account&)>& play) {
      Program program(home / "data/", kMorning + day * std::int64_t{kDay});
      Guest veteran(program, "veteran");
      play(veteran, *practiceServer().Find(veteran.uid));
      EXPECT_THAT(program.errors, IsEmpty());
    };
    const auto finishMissions = [](Guest& veteran) {
      for (int Pid = 1; Pid <= 3; ++Pid) veteran.Ask("s_mercenary_mission_finish", {Pid});
    };
    double opened = 0;
    evening(0, [&](Guest& veteran, Account& me) {
      opened = practiceServer().OpenTime();
      GrantTitles(me, {kTitle});
      veteran.Ask("s_sign");
      SendSomebody(veteran);
    });
    evening(1 + off, [&](Guest& veteran, Account&) {
      finishMissions(veteran);
      SendSomebody(veteran);
      veteran.Ask("s_sign");
    });
    evening(2, [&](Guest& veteran, Account& me) {
      EXPECT_EQ(practiceServer().OpenTime(), opened);
      EXPECT_THAT(veteran.said, Not(Contains("c_seven_act_achieve_info {}")));
      EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_get_reward_mail_count [3-9]")));
      EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_nest_strength 10 0")));
      veteran.Ask("s_honor_active", {kTitle});
      EXPECT_EQ(me.Get("UsedHonorId"), kTitle);
      veteran.Ask("s_sign");
    });
    evening(3, [&](Guest& veteran, Account& me) {
      finishMissions(veteran);
      for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
        EXPECT_FALSE(IsAway(me, companion["Id"_n]));
      }
    });
  }
}

TEST_F(WrongClockTest, WhatLastsForDaysCountsFromTheRightOne) {
  constexpr int kTitle = 58, kCard = 1;  // for a week, and for a month
  for (const int day : {0, 1 - 7, 2, 28}) {
    SCOPED_TRACE(day);
    Program program(data, kMorning + day * std::int64_t{kDay});
    Guest veteran(program, "veteran");
    Account& me = *practiceServer().Find(veteran.uid);
    if (day < 0) {
      GrantTitles(me, {kTitle});
      veteran.Ask("s_wizcmd", {"$yuan 100"});
      for (const int goods : {+PayGoods::kFirstCard, +PayGoods::kSevenSigns}) {
        veteran.Ask("s_pay_done", {std::to_string(goods), goods});
      }
    }
    veteran.Ask("s_month_card_get_reward", {kCard});
    EXPECT_EQ(std::ranges::count(veteran.said, Line("c_month_card_get_reward", {kCard})), day != 0);
    veteran.Ask("s_honor_active", {kTitle});
    EXPECT_EQ(me.Get("UsedHonorId") == kTitle, day < 0 || day == 2);
    if (day != 2) continue;
    EXPECT_THAT(veteran.said, Contains(testing::ContainsRegex("c_seven_act_sign_info .* 1$")));
  }
}

// Neither his friends nor his guild make him wait for the day to which it led.
TEST_F(WrongClockTest, TheTownGoesOnAfterAnEveningAWeekOff) {
  constexpr int kFragment = 53012, kTree = GuildBuildingRow::kWishTree;
  for (const int off : {-7, 7}) {
    SCOPED_TRACE(off);
    const TestFolder home;
    int level = 0;  // of the tree
    for (const int day : {0, 1 + off, 2}) {
      SCOPED_TRACE(day);
      Program program(home / "data/", kMorning + day * std::int64_t{kDay});
      Guest alone(program, "veteran");
      Account& me = *practiceServer().Find(alone.uid);
      const Value neighbour = practiceServer().Accounts().at("level30").Uid();
      if (!GuildOf(me)) {
        alone.Ask("s_create_guild", {"夜行", ""});
        alone.Ask("s_friend_apply", {neighbour});
        alone.Ask("s_guild_recruit", {neighbour});
      }
      Guild& guild = *GuildOf(me);
      guild.info.Level = 5;
      guild.GuildCoin = 5000;
      alone.said.clear();
      alone.Ask("s_guild_donate", {1});
      EXPECT_GT(guild.GuildCoin, 5000);
      alone.Ask("s_guild_do_wish_request", {kFragment});
      EXPECT_THAT(alone.said, Contains(HasSubstr("c_guild_do_wish_request 0 1")));
      alone.Ask("s_visit_friend_home_town", {neighbour});
      alone.Ask("s_take_visit_event", {neighbour});
      program.client.host.time.SetWall(kMorning + day * std::int64_t{kDay} + 3600);
      EXPECT_EQ(GuildBuildingLevel(guild, kTree), level++);
      alone.Ask("s_guild_open_building", {kTree});  // which goes on without him
      EXPECT_THAT(alone.said, Not(Contains(HasSubstr("c_feedback_message"))));
      EXPECT_THAT(program.errors, IsEmpty());
    }
  }
}

// The server opens anew on each of those evenings, and a long way back somebody seems to return. In
// another time zone its dates are others.
TEST_F(WrongClockTest, EveningsBeforeTheFirstDayPayNoEventAgain) {
  const auto evening = [this](double day, const std::function<void(Guest&)>& look = {},
                              const char* name = "UTC0") {
    const TimeZone zone(name);
    Program program(data, kMorning + static_cast<std::int64_t>(day * kDay));
    Guest guest(program, "level45");
    guest.Ask("s_seven_act_achieve_get_reward", {1});
    if (look) look(guest);
    std::string mails;
    for (int page = 1; page <= 4; ++page) {
      guest.Ask("s_get_mail_list", {page});
      mails += guest.said.back();
    }
    int fromEvent = 0;
    for (auto at = mails.find("开服盛宴"); at != mails.npos; at = mails.find("开服盛宴", at + 1)) {
      ++fromEvent;
    }
    return fromEvent;
  };
  evening(0, [](const Guest& guest) {
    EXPECT_THAT(guest.said, Contains("c_seven_act_achieve_get_reward 1"));
  });
  const std::pair<double, const char*> others[] = {
      {-1.0 / 3, "UTC0"}, {-1, "UTC0"},   {-8, "UTC0"},  {-30, "UTC0"},   {-90, "UTC0"},
      {-200, "UTC0"},     {-400, "UTC0"}, {0.1, "EST5"}, {0.1, "NZST-12"}};
  for (const auto& [off, zone] : others) {
    SCOPED_TRACE(zone + std::to_string(off));
    evening(
        off,
        [](const Guest& guest) {
          EXPECT_THAT(guest.said, Not(Contains("c_seven_act_achieve_get_reward 1")));
        },
        zone);
    EXPECT_EQ(evening(1,
                      [](const Guest& guest) {
                        EXPECT_THAT(guest.said,
                                    Contains(HasSubstr("c_act_palyer_return_base_msg 0 0")));
                      }),
              0);
  }
  const int paid = evening(9);
  EXPECT_GT(paid, 0);
  for (const int off : {-2, -500}) {
    evening(off);
    EXPECT_EQ(evening(10), paid) << off;
  }
}

// Accounts know a time of an activity by the number that its first day once had, in summer or not.
TEST_F(WrongClockTest, AFormerServerGoesOnWithTheEventsThatItKnew) {
  constexpr int kSummer = kMorning - 100 * kDay;
  const TimeZone zone("CET-1CEST,M3.5.0,M10.5.0/3");
  const auto expectKnown = [](Guest& guest, int sort) {
    Account& me = *practiceServer().Find(guest.uid);
    const ActivityRow* const activity = RunningActivity(me, sort);
    ASSERT_TRUE(activity) << sort;
    EXPECT_EQ(TurnNumber(me, *activity), FirstDayOf(me, *activity)) << activity->name;
  };
  {
    Program program(data, kSummer);
    Guest guest(program, "level45");
    expectKnown(guest, Schedule::kSevenDays);
  }
  std::stringstream kept;
  kept << std::ifstream(data + kFile).rdbuf();
  const std::string text =
      std::regex_replace(kept.str(), std::regex(R"(\["m_FirstDay"\]=\d+,)"), "");
  ASSERT_NE(text, kept.str());
  std::ofstream(data + kFile) << text;
  Program program(data);
  Guest guest(program, "level45");
  expectKnown(guest, Schedule::kExploration);
}

TEST_F(WrongClockTest, AFirstStartAYearAheadLeavesTheEventItsSevenDays) {
  { Guest(*std::make_unique<Program>(data, kMorning + 365 * std::int64_t{kDay}), "anna"); }
  for (int day = 1; day <= 8; ++day) {
    Program program(data, kMorning + day * kDay);
    const Guest anna(program, "anna");
    EXPECT_EQ(HasFirstEvent(anna), day < 8) << day;
  }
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

TEST_F(LastingAccountsTest, WhatALaterPackageChangesTakesNothing) {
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

class TwoRunsTest : public LastingAccountsTest {
 protected:
  std::unique_ptr<Player> Start() const {
    return std::make_unique<Player>(std::vector<LoginData::Server>(), Size{1280, 720}, data);
  }
};

TEST_F(TwoRunsTest, WhatALaterPackageDropsIsLeftOutAndTheRestGoesOn) {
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

// Several windows of one player.
class WindowsSideBySideTest : public TwoRunsTest {
 protected:
  template <class Holds>
  bool Until(const std::vector<Player*>& players, const Holds& holds) {
    for (int frame = 0; frame < 30 * 30 && !holds(); ++frame) {
      for (Player* const player : players) player->Frames();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // for the socket
    }
    return holds();
  }
  bool Enter(const std::vector<Player*>& players, const std::string& account) {
    players.back()->TapEnter(account);
    const Client::Scope scope(players.back()->client);
    return Until(players, [] { return sceneMgr().IsMainScene() && !loading().IsLoading(); });
  }
};

TEST_F(WindowsSideBySideTest, TheyJoinTheServerOfTheFirstUnderAccountsOfTheirOwn) {
  auto first = Start();
  first->SkipPrologue();
  const auto second = Start();
  auto third = Start();
  EXPECT_FALSE(first->Shows("另一窗口"));
  EXPECT_TRUE(second->Shows("另一窗口"));
  const auto proposed = [](Player& player) { return player.client.Get<LoginData>().Account; };
  EXPECT_TRUE(Enter({first.get()}, "guest"));
  const std::string account = proposed(*second);
  EXPECT_THAT((std::set{std::string("guest"), account, proposed(*third)}), testing::SizeIs(3));
  EXPECT_TRUE(Enter({first.get(), second.get()}, account));
  first.reset();
  first = Start();
  EXPECT_EQ(proposed(*first), "guest");
  const std::string free = proposed(*third);
  third.reset();
  EXPECT_TRUE(Enter({second.get(), first.get()}, free));  // it has been typed there
  EXPECT_NE(proposed(*Start()), free);
}

TEST_F(WindowsSideBySideTest, WhoLogsInAtTheSameTimeIsNoNeighbour) {
  const auto first = Start(), second = Start();
  first->TapEnter("veteran");
  ASSERT_TRUE(Enter({first.get(), second.get()}, "guest"));
  const Client::Scope scope(first->client);
  ASSERT_TRUE(Until({first.get(), second.get()}, [] { return sceneMgr().IsMainScene(); }));
  for (const Player* const player : {first.get(), second.get()}) {
    EXPECT_THAT(player->log,
                Not(Contains(testing::ContainsRegex("c_friend_(apply|info.\t3).*Name = 旅人"))));
  }
}

TEST_F(WindowsSideBySideTest, WhoStaysCarriesTheServerOn) {
  auto first = Start();
  const auto second = Start(), third = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  ASSERT_TRUE(Enter({first.get(), second.get(), third.get()}, "level20"));
  const auto fight = [&](Player& player, int StageId) {
    const Client::Scope scope(player.client);
    for_caller().Send("s_start_chapterstage", {StageId, 0});
    return Until({first.get(), second.get(), third.get()},
                 [] { return CurBattle() && !loading().IsLoading(); });
  };
  constexpr int kShared = 110;
  ASSERT_TRUE(fight(*third, kShared));
  const auto others = [&] {
    const Client::Scope scope(third->client);
    std::set<ObjUid> uids;
    roster().ForEach([&](const clsBaseFighter& each) {
      if (!each.IsPlayer()) uids.insert(each.GetObjUid());
    });
    return uids;
  };
  ASSERT_TRUE(Until({first.get(), second.get(), third.get()}, [&] { return !others().empty(); }));
  const std::set<ObjUid> known = others();
  const Client::Scope scope(second->client);
  const double money = UserMgr().Hero()->GetMoney();
  const int port = loginData().Servers.at(0).Port;
  ASSERT_TRUE(fight(*second, 101));
  first.reset();
  ASSERT_TRUE(Until({second.get(), third.get()}, [] { return practiceServer().IsListening(); }));
  EXPECT_EQ(loginData().Servers.at(0).Port, port);  // all that a client with --server knows
  simulation().FinishStage();
  EXPECT_TRUE(
      Until({second.get(), third.get()}, [&] { return UserMgr().Hero()->GetMoney() > money; }));
  const Client::Scope there(third->client);
  EXPECT_TRUE(Until({second.get(), third.get()}, [] {
    return sceneMgr().IsMainScene() && networkMgr().IsConnected() && global().Hero;
  }));
  EXPECT_TRUE(Until({second.get(), third.get()}, [&] { return third->Shows("战斗结束"); }));
  EXPECT_FALSE(third->Shows("重新登录"));
  EXPECT_EQ(stage::InstMgr().GetCurrentId(), 0);  // or the next one would seem to be the same
  for_caller().Send("s_start_chapterstage", {kShared, 0});
  ASSERT_TRUE(Until({second.get(), third.get()}, [&] { return !others().empty(); }));
  for (const ObjUid uid : others())
    EXPECT_FALSE(known.contains(uid));  // it would look like that one
}

TEST_F(WindowsSideBySideTest, ATeamOutlastsTheWindowThatHasTheServer) {
  constexpr int kRing = 110;
  auto first = Start();
  const auto second = Start(), third = Start();
  std::vector<Player*> open = {first.get()};
  for (const auto& [player, account] :
       {std::pair(first.get(), "guest"), {second.get(), "veteran"}, {third.get(), "level20"}}) {
    if (player != first.get()) open.push_back(player);
    ASSERT_TRUE(Enter(open, account));
  }
  const auto isTeam = [&] {
    const auto hasBoth = [](Player& player) {
      const Client::Scope scope(player.client);
      return networkMgr().IsConnected() && TeamMgr().GetMemberUids().size() == 2;
    };
    return hasBoth(*second) && hasBoth(*third);
  };
  for (Player* const player : {second.get(), third.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_quick_join_room", {kRing});
  }
  ASSERT_TRUE(Until(open, isTeam));
  open.erase(open.begin());
  first.reset();
  const auto hasServer = [&] {
    return !second->Shows("另一窗口") || !third->Shows("另一窗口");  // the city names it
  };
  ASSERT_TRUE(Until(open, hasServer));
  EXPECT_TRUE(Until(open, isTeam));
  EXPECT_FALSE(second->Shows("你已不在队伍中") || third->Shows("你已不在队伍中"));
}

TEST_F(WindowsSideBySideTest, WhoClosesTheWindowInADuelHasLostIt) {
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  for (Player* const player : {first.get(), second.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_battlefield_stmatch", {Table::List({35010, 35005, 35001})});
  }
  const Client::Scope scope(second->client);
  ASSERT_TRUE(Until({first.get(), second.get()},
                    [] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  first.reset();
  ASSERT_TRUE(Until({second.get()}, [] { return practiceServer().IsListening(); }));
  EXPECT_EQ(DuelsWon(*practiceServer().Find(UserMgr().HEROUID)), 1);
  EXPECT_TRUE(Until({second.get()}, [&] { return second->Shows("决斗场的对决以胜利告终"); }));
}

// He has only closed the one that he was sent out of.
TEST_F(WindowsSideBySideTest, WhoPlaysInAnotherWindowByNowLosesNoDuel) {
  auto first = Start();
  const auto second = Start(), third = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get(), third.get()}, "veteran"));
  for (Player* const player : {second.get(), third.get()}) {
    const Client::Scope scope(player->client);
    for_caller().Send("s_battlefield_stmatch", {Table::List({35010, 35005, 35001})});
  }
  const Client::Scope scope(third->client);
  ASSERT_TRUE(Until({first.get(), second.get(), third.get()},
                    [] { return sceneMgr().IsCombatScene() && !loading().IsLoading(); }));
  first.reset();
  ASSERT_TRUE(Until({third.get()}, [] { return practiceServer().IsListening(); }));
  for (auto& [name, account] : practiceServer().Accounts()) EXPECT_EQ(DuelsWon(account), 0);
}

TEST_F(WindowsSideBySideTest, ABattleOfTheFactionsGoesOnWithItsPoints) {
  using Factions = clsFactionDataMgr;
  auto first = Start();
  const auto second = Start();
  ASSERT_TRUE(Enter({first.get()}, "guest"));
  ASSERT_TRUE(Enter({first.get(), second.get()}, "veteran"));
  const Client::Scope scope(second->client);
  std::vector<Player*> open = {first.get(), second.get()};
  const auto until = [&](const auto& holds) {
    int frames = 30;  // for a second
    return Until(open, [&] { return holds() && !loading().IsLoading() && --frames < 0; });
  };
  const auto isInLobby = [] { return sceneMgr().IsCurScene("CampScene") && global().Hero; };
  const auto fight = [&] {
    ObjUid foe = 0;
    Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& object) {
      if (object.GetByName("Id"_n) == 2) foe = ToObjUid(object.GetUid());
    });
    for_caller().Send("s_challenge_monster", {foe});
    return until([] { return sceneMgr().IsCombatScene() && global().Hero; });
  };
  const auto win = [&] {
    for_caller().Send("s_zhenying_fight_fight_monser_end", {1, 100});
    stage::Leave(stage::LeaveFrom::Exit);
    return until(isInLobby);
  };
  for_caller().Send("s_zhenying_join", {+Factions::AngelFactionID});
  for_caller().Send("s_zhenying_fight_sign_up");
  for_caller().Send("s_zhenying_enter_stage");
  ASSERT_TRUE(until([&] {
    return isInLobby() && FactionDataMgr().GetBattleStatusData().status == Factions::kRunning;
  }));
  const double end = FactionDataMgr().GetBattleStatusData().endtime;
  ASSERT_TRUE(fight() && win() && fight());
  open = {second.get()};
  first.reset();
  ASSERT_TRUE(until([] { return practiceServer().IsListening() && networkMgr().IsConnected(); }));
  ASSERT_TRUE(win());
  EXPECT_EQ(FactionDataMgr().GetIntegralData().angels, 100);
  EXPECT_EQ(FactionDataMgr().GetBattleStatusData().endtime, end);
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

}  // namespace
