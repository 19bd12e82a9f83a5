#pragma once

#include <regex>

#include "feature/home/missionRows.h"
#include "sim/practice/battlefield.h"
#include "sim/practiceFixture.h"
#include "sim/sharedWin.h"
#include "support/tuned.h"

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
             {"s_arena_fight", {1, 17}},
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

class TwoRunsTest : public LastingAccountsTest {
 protected:
  std::unique_ptr<Player> Start() const {
    return std::make_unique<Player>(std::vector<LoginData::Server>(), Size{1280, 720}, data);
  }
};
