/*
 * Tests the message descriptions and what is built from them: the table check, the hooks for
 * sending and handling, the check number and the log. Most tests write an extra table first and
 * connect afterwards, since the hooks and the number are made from the tables when the link is
 * started. One long test feeds invented messages to the whole client to see that it survives them.
 */
#include "link/protocol.h"

#include "link/gameFixture.h"
#include "support/errorOf.h"

namespace {

using ProtocolTest = GameTest;

TEST_F(ProtocolTest, TheTableCheckKnowsTheDescription) {
  Write("allpto/bazaar", R"(TblList = {
      price = "ItemId Cost:nubmer",
    },
    ProtoList = {
      s_buy = "Prices:price[] Later:offer Prices",
      buy = "",
      c_buy = "Count:byte[x]",
    })");
  // The type offer is used in the other file and is not reported there, so record types are shared
  // by all tables.
  Write("allpto/vip", R"(TblList = { offer = "Id" })");
  const std::string file = "script/setting/allpto/bazaar.cfg:";
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre(file + "2: unknown type nubmer", file + "5: field Prices is given twice",
                          file + "6: the name of a message begins with s_ or c_",
                          file + "7: unknown type byte[x]"));

  // A faulty description stops the start before a hook is registered or a dial is made.
  EXPECT_THAT(ErrorOf([] { networkMgr().Start(); }), HasSubstr("can not open  ptoconf...... "));
  EXPECT_FALSE(for_caller().Has("s_login_version"));
  EXPECT_EQ(attempts, 0);
}

TEST_F(ProtocolTest, ANewRowIsANewMessageAndAnotherDescription) {
  Write("allpto/zz", R"(ProtoList = { s_wish = "Table:sweep_table" })");
  networkMgr().StartWithoutSocket();
  EXPECT_TRUE(for_caller().Has("s_wish"));
  // Only messages the client sends get a hook here, not those it receives.
  EXPECT_FALSE(for_caller().Has("c_login_ok"));
  // The number follows from the description, so a row that the server lacks makes the two differ.
  EXPECT_NE(client.host.link.CheckNumber(), server.CheckNumber());
  EXPECT_EQ(attempts, 0);
}

TEST_F(ProtocolTest, WhetherAMessageHasAHandlerIsSettledAtTheFirstConnect) {
  Lines handled;
  const auto note = [&](const char* text) {
    return [&, text](const Args&) { handled.push_back(text); };
  };
  Write("allpto/zz", R"(ProtoList = { c_more = "Id" })");
  // The server learns the added row too, since both ends must agree on c_more for it to arrive.
  RegisterProtocol(server, ALLSETTING("ALLPTO"), [](Name) { return Link::Hook(); });
  for_maker().Replace("c_stage_leave", note("first"));
  Connect();
  for_maker().Replace("c_stage_leave", note("replaced"));
  // At the connect c_more had no handler, and that stays so. c_stage_leave had one, so it can
  // still be exchanged. The log shows the difference: square brackets for a handled message,
  // braces for one without a handler.
  for_maker().Install("c_more", note("too late"));
  Say("c_stage_leave", {4});
  Say("c_more", {5});
  EXPECT_THAT(handled, ElementsAre("replaced"));
  EXPECT_THAT(log, testing::IsSupersetOf({"[c_stage_leave]\t4", "{c_more}\t5"}));
}

TEST_F(ProtocolTest, FrequentMessagesStayOutOfTheLog) {
  Connect();
  log.clear();
  for_caller().Send("s_sync_pos", {1, 0, 0, 0, 0});
  for_caller().Send("s_get_npc_info", {2});
  Say("c_move_to_pos", {3});
  Say("c_sync_fightercmd");
  // Of the four messages only this one leaves a line, though all of them go through.
  EXPECT_THAT(log, ElementsAre("[s_get_npc_info]\t2"));
}

TEST_F(ProtocolTest, TheLogShowsHowAListBegins) {
  Table many;
  for (int i = 1; i <= 1000; ++i) many.Push(i);
  log.clear();
  LogMessage("s_item", {Table::List({7, Table{{"Id", 8}}}), 9, many});
  ASSERT_EQ(log.size(), 1u);
  EXPECT_THAT(log[0], testing::StartsWith("[s_item]\t{7, {Id = 8}}\t9\t{1, 2, 3, "));
  EXPECT_THAT(log[0], testing::EndsWith("...}"));
  // The list of 1000 numbers is cut short, so that a large message cannot flood the log.
  EXPECT_LT(log[0].size(), 300u);
}

// Well-formed messages with any values, in any order. Errors may be reported; nothing may break.
TEST_F(ProtocolTest, NoMessageBringsTheClientDown) {
  const Value allpto = ALLSETTING("ALLPTO");
  Time& time = client.host.time;
  const auto anyOf = [&](const Table& values) {
    return values[time.Random(1, static_cast<int>(values.Count()))];
  };
  const Table numbers =
      Table::List({0, 1, 1, -1, 2, 20, kHero, kHero, kCity, kStage, 35010, 0.5, 1e18, -1e300});
  const Table texts =
      Table::List({"", "Level", "Uid", "Mercenary", "AddMaxHp", "12", "%s%n#c", "\xff", "近战"});
  // Builds values from a row: field[1] is the name, field[2] the type and field[3] tells whether
  // it is a list. A record type calls this again and is keyed by name, while a message is keyed by
  // place. A list gets 0 to 3 entries, a single field exactly one.
  const std::function<Table(const Value&, bool)> invent = [&](const Value& row, bool isRecord) {
    Table made;
    for (const auto& [place, field] : ParseFields(row)) {
      const Value& type = field[2];
      Table values;
      for (int left = field[3] ? time.Random(0, 3) : 1; left > 0; --left) {
        const Value& record = allpto["TblList"][type];
        values.Push(record ? Value(invent(record, true))
                           : anyOf(type == "string" ? texts : numbers));
      }
      made.Set(isRecord ? field[1] : place, field[3] ? Value(values) : values[1]);
    }
    return made;
  };
  for (int round = 0; round < 12; ++round) {
    for (const auto& [name, row] : allpto["ProtoList"]) {
      if (!name.Text().starts_with("c_") || name == "c_data_merge") continue;
      // An earlier message may have ended the link or removed the hero. Later ones would then test
      // little, so the game is entered again, in the city and in the stage by turns.
      if (!networkMgr().IsConnected() || !UserMgr().Hero()) {
        for_maker().Call("c_close_connection", {"已注销"});
        Frames();
        LogIn();
        Enter(round % 2 ? kCity : kStage);
      }
      time.Seed(name.Hash() + round);  // so that a new message leaves the others their values
      std::vector<Value> fields;
      for (const auto& [place, value] : invent(row, false)) fields.push_back(value);
      Say(name.AsName(), Args(fields));
      Sent();
    }
  }
  // Handlers may complain about senseless values, so reported errors do not count here.
  errors.clear();
}

TEST_F(ProtocolTest, TheTableCheckHoldsHandlersAgainstTheirRows) {
  Write("allpto/zz", "ProtoList = {\nc_two = \"Id Name:string\",\nc_list = \"Ids[]\",\n}");
  for_maker().Install(
      "c_two", +[](int) {});
  for_maker().Install(
      "c_list", +[](int) {});
  for_maker().Install(
      "c_twoo", +[](int, const std::string&) {});
  const auto at = [](const char* place, const char* text) {
    return testing::AllOf(HasSubstr(place), HasSubstr("protocolTest.cpp:"), HasSubstr(text));
  };
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre(at("zz.cfg:2", "takes 1 fields, not 2"),
                          at("zz.cfg:3", "another kind for Ids"), at("c_twoo", "has no row")));
}

TEST_F(ProtocolTest, ASendNeedsAllItsFieldsAndNoMore) {
  Connect();
  EXPECT_THAT(ErrorOf([] { for_caller().Send("s_get_npc_info"); }), HasSubstr("1 fields, not 0"));
  EXPECT_THAT(ErrorOf([] { for_caller().Send("s_get_npc_info", {1, 2}); }), HasSubstr("not 2"));
  // The count is checked before anything is written, so a failed call leaves nothing on the wire.
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(ProtocolTest, ALocalAnswerBringsWhatTheWireWould) {
  Connect();
  Lines heard;
  for_maker().Replace("c_get_npc_info",
                      [&](const Args& fields) { heard.push_back(Line("npc", fields)); });
  const Table npc{{"Uid", 5}, {"Secret", 1}};
  Say("c_get_npc_info", {npc, 1, 2});
  // This call bypasses the link that Say uses. The handler must get the same fields either way, or
  // local play would differ from play with a server.
  serverMessages().HandleLocal("c_get_npc_info", {npc, 1, 2});
  ASSERT_EQ(heard.size(), 2);
  EXPECT_EQ(heard[0], heard[1]);
}

}  // namespace
