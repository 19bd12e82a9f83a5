// What the practice server keeps from one run to the next.

#include <filesystem>
#include <fstream>

#include "sim/practiceFixture.h"

namespace {

// A program on some data folder, of which only the practice server is used.
struct Program : WholeClient {
  explicit Program(const std::string& data) : WholeClient(Platform::Desktop, {1280, 720}, data) {
    practiceServer().Keep();
  }
  Client::Scope scope{client};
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
        if (message != "c_login_checkstr"_n) said.push_back(Line(message, fields));
      };
    });
    const auto [here, there] = MakeWirePair();
    practiceServer().Take(there);
    m_Link.Open(here);
    m_Link.Pump();
    Ask("s_login_version", {0, m_Link.CheckNumber(), ""});
    Ask("s_login_account_enter", {account, password, 0});
    Ask("s_login_player_enter", {uid});
  }

  void Ask(Name request, const std::vector<Value>& fields = {}) {
    m_Link.Send(request, Args(fields));
    m_Run.Frames(2);
    m_Link.Pump();
  }

  Value uid;
  Lines said;  // by the server

 private:
  Program& m_Run;
  Link m_Link{host().app};
};

class LastingAccountsTest : public testing::Test {
 protected:
  static constexpr int kEvening = 1'800'010'000;
  static constexpr const char* kFile = "/practice_server.cfg";

  // All that the server tells somebody who comes at some hour.
  static Lines LoginOf(Program& run, const std::string& account) {
    run.client.host.time.SetWall(kEvening);
    return Guest(run, account).said;
  }

  // It is written beside the frames.
  void WaitForFile() const {
    for (int i = 0; i < 5000 && !std::filesystem::exists(data + kFile); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  TestFolder folder;
  const std::string data = folder / "data";
};

// A feature that keeps something has a request here, or its loss would go unseen.
TEST_F(LastingAccountsTest, WhatTwoPlayersHaveDoneIsThereTheNextTime) {
  Program program(data);
  {
    Guest anna(program, "anna"), veteran(program, "veteran");
    for (const auto& [request, fields] : std::initializer_list<std::pair<Name, std::vector<Value>>>{
             {"s_change_role_name", {"远行客"}},
             {"s_get_mail_reward", {1}},
             {"s_delete_mails", {Table::List({4})}},
             {"s_item_use", {1001, 2, Table()}},
             {"s_sign", {}},
             {"s_total_login_get_reward", {2}},
             {"s_excavate_money", {}},
             {"s_chapterstage_sweep", {99, 2, 0, 0}},
             {"s_start_chapterstage", {101, 0}},
             {"s_finish_stage", {101, 60, 3}},
             {"s_leave_chapterstage", {101}},
             {"s_get_arena_data", {}},
             {"s_arena_fight", {1, 18}},
             {"s_arena_fight_end", {109, 0, 1}},
             {"s_leave_arena", {}},
             {"s_enter_explore_scence", {1}},
             {"s_explore_map_point", {1, 1}},
             {"s_leave_explore_scence", {}},
             {"s_channel_set", {1, 2}},
             {"s_zhenying_join", {1}},
             {"s_create_guild", {"夜行", ""}},
             {"s_funcmanual_getreward", {1}},
         }) {
      veteran.Ask(request, fields);
    }
    anna.Ask("s_task_accept", {10000});
    anna.Ask("s_guide_finish", {Table(), Table::List({1001})});
    anna.Ask("s_finish_drama", {1, 10101});
    anna.Ask("s_join_guild", {2});
    anna.Ask("s_friend_apply", {veteran.uid});
    veteran.Ask("s_friend_accept", {anna.uid});
    veteran.Ask("s_friend_gift_friship", {anna.uid});
    for (const Lines& said : {anna.said, veteran.said}) {
      EXPECT_THAT(said, Not(Contains(HasSubstr("c_feedback_message 2 "))));  // nothing is refused
    }
  }
  program.Seconds(6);
  WaitForFile();
  std::filesystem::create_directory(folder / "later");
  std::filesystem::copy(data + kFile, folder / "later");

  Program later(folder / "later");
  for (const char* const account : {"anna", "veteran"}) {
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

}  // namespace
