/*
 * Joins two Links, a client and a server, and checks what their message hooks and connection
 * callbacks see. In the plain tests a pair of wires in memory connects them, and nothing arrives
 * until an end is pumped. Hooks also run on the sending side, and both ends note into the same
 * events, so many tests clear events between sending and pumping. Broken frames are put together
 * by hand with Bytes, Text and Frame. The socket tests repeat the essentials over real
 * connections, plain and encrypted.
 */
#include "host/link.h"

#include <gmock/gmock.h>
#include <openssl/x509v3.h>

#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/ssl.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <cstring>
#include <thread>

#include "core/error.h"
#include "host/app.h"
#include "host/linkSocket.h"
#include "support/testFolder.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The number that stands for a message in a frame. It follows the order of the RegisterMessage
// calls in Describe, so a message added there in between shifts these.
enum Place : std::uint16_t { kLogin, kText, kHero, kChain, kMerged };

// A client, a server and all that happens to them.
class LinkTest : public testing::Test {
 protected:
  LinkTest() {
    app.SetQuiet(true);
    app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    app.hooks.Error = [this](const std::exception& error) { log.emplace_back(error.what()); };
    for (Link* link : {&client, &server}) Describe(*link);
    client.SetCallbacks(
        [this](const std::string& address, int port) {
          events.push_back("up " + address + " " + std::to_string(port));
        },
        [this] { events.push_back("lost"); });
    // Takes the place of real dialling: the server is opened on the far wire within Connect, and
    // the client gets the near one.
    client.SetDial([this](const std::string&, int) {
      auto [near, far] = MakeWirePair();
      server.Open(far);
      return near;
    });
  }

  // Both ends get the same description, since frames carry a message's number and not its name.
  // The hooks note the name and the first argument, as in "c_text 1", and keep a copy of all
  // arguments for the test to look at later.
  void Describe(Link& link) {
    const auto hook = [this](const std::string& name) {
      return [this, name](const Args& args) {
        events.push_back(name + " " + args[0].ToText());
        last.assign(args.begin(), args.end());
        if (then) then();
      };
    };
    link.RegisterMessage("s_login", Fields({{"Account", "string"}, {"Flag", "byte"}}),
                         hook("s_login"));
    link.RegisterMessage("c_text", Fields({{"Text", "string"}}), hook("c_text"));
    // The third value makes a field a list. A 2 there limits the list to two entries, as a later
    // test shows, while 0 lets more than none through.
    link.RegisterMessage("c_hero",
                         Fields({{"Uid", "number"},
                                 {"Flag", "byte"},
                                 {"Weapon", "item"},
                                 {"Items", "item", 0},
                                 {"Tags", "string", 0}}),
                         hook("c_hero"));
    link.RegisterMessage("c_chain", Fields({{"First", "chain"}}), hook("c_chain"));
    // true marks a message whose text holds further frames, which are delivered in its place.
    link.RegisterMessage("c_merged", Fields({{"Frames", "string"}}), hook("c_merged"), true);
    link.RegisterRecord("item", Fields({{"Id", "number"}, {"Name", "string"}}));
    // A record that contains a list of itself. An empty list ends the nesting.
    link.RegisterRecord("chain", Fields({{"Next", "chain", 0}}));
  }

  static Table Fields(std::initializer_list<std::initializer_list<Value>> rows) {
    Table fields;
    for (const auto& row : rows) fields.Push(Table::List(row));
    return fields;
  }

  // The client needs a pump before it counts as connected. Clearing events drops the "up" it
  // reports, so tests begin with an empty list.
  void Connect() {
    client.Connect("game", 7);
    client.Pump();
    server.Pump();
    events.clear();
  }

  App app{{1280, 720}, Platform::Desktop};
  Link client{app};
  Link server{app, Link::Side::Server};
  std::vector<std::string> events;
  std::vector<std::string> log;
  std::vector<Value> last;     // arguments
  std::function<void()> then;  // in each message hook
};

std::string Bytes(std::uint32_t number) { return {reinterpret_cast<const char*>(&number), 4}; }

// The length counts the two bytes of the place and the fields, but not itself. Frame(kText,
// Text("1")) has 4 + 1 bytes of fields, so its length says 7 and it takes 11 bytes.
std::string Frame(std::uint16_t place, const std::string& fields) {
  return Bytes(static_cast<std::uint32_t>(2 + fields.size())) + Bytes(place).substr(0, 2) + fields;
}

std::string Text(const std::string& text) {
  return Bytes(static_cast<std::uint32_t>(text.size())) + text;
}

TEST_F(LinkTest, CarriesEveryKindOfValue) {
  Connect();
  const Table sword{{"Id", 4.5e12}, {"Name", "剑"}};
  // The first number has a fraction and 4.5e12 does not fit into 32 bits, so both would suffer in
  // a narrower type. The empty second item must arrive with its fields filled in as 0 and "".
  server.Send("c_hero",
              {1754000000123.25, -1, sword, Table::List({sword, Table()}), Table::List({"a", ""})});
  client.Pump();
  ASSERT_EQ(last.size(), 5u);
  EXPECT_EQ(last[0], Value(1754000000123.25));
  EXPECT_EQ(last[1], Value(-1));
  EXPECT_EQ(last[2]["Name"], Value("剑"));
  EXPECT_EQ(last[3][1]["Id"], Value(4.5e12));
  EXPECT_EQ(last[3][2]["Id"], Value(0));
  EXPECT_EQ(last[3][2]["Name"], Value(""));
  EXPECT_EQ(last[4].AsTable().Count(), 2u);

  // Missing arguments arrive as empty values of their kind, so a handler can count on all five.
  server.Send("c_hero", {});
  client.Pump();
  ASSERT_EQ(last.size(), 5u);
  EXPECT_EQ(last[0], Value(0));
  EXPECT_EQ(last[2]["Id"], Value(0));
  EXPECT_TRUE(last[3].IsTable() && last[3].AsTable().Empty());
}

TEST_F(LinkTest, TakesNoMoreOfListsAndTextsThanTheirLimits) {
  Table name = Table::List({"Name", "string"});
  // Length counts characters and not bytes: three of these take nine bytes in UTF-8. The number
  // behind them shows that reading goes on at the right spot after the cuts.
  name.Set("Length", 3);
  const Table fields =
      Table::List({Table::List({"Ids", "number", 2}), name, Table::List({"Last", "number"})});
  std::vector<Value> got;
  // Registered at both ends, or the receiver would not know the message by its number.
  for (Link* const end : {&client, &server}) {
    end->RegisterMessage("c_bounded", fields,
                         [&](const Args& args) { got.assign(args.begin(), args.end()); });
  }
  Connect();
  server.Send("c_bounded", {Table::List({1, 2, 3}), "一二三四", 7});
  client.Pump();
  ASSERT_EQ(got.size(), 3u);
  EXPECT_EQ(got[0].AsTable().Count(), 2u);
  EXPECT_EQ(got[1], "一二三");
  EXPECT_EQ(got[2], 7);
}

TEST_F(LinkTest, HooksRunInTheSendAndInThePump) {
  const auto login = client.RegisterMessage(
      "s_login", Fields({{"Account", "string"}, {"Flag", "byte"}}),
      [this](const Args& args) { events.push_back("sent " + args[0].ToText()); });
  // Before "up" is reported a message is dropped and its hook does not run. It is not kept for
  // later either, as the server receives just "a".
  login({"too early"});
  client.Connect("game", 7);
  login({"too early"});
  EXPECT_THAT(events, IsEmpty());
  client.Pump();
  login({"a"});
  EXPECT_THAT(events, ElementsAre("up game 7", "sent a"));
  server.Pump();
  EXPECT_THAT(events, ElementsAre("up game 7", "sent a", "s_login a"));
}

TEST_F(LinkTest, RefusesWhatItCannotSend) {
  Connect();
  // In turn: an unknown name, a message that goes the other way, a number where text belongs, and
  // 1,048,576 bytes of text, more than one frame takes. None may reach a hook at either end.
  EXPECT_THROW(client.Send("s_unknown", {}), AssertError);
  EXPECT_THROW(client.Send("c_text", {"wrong way"}), AssertError);
  EXPECT_THROW(client.Send("s_login", {5}), AssertError);
  EXPECT_THROW(client.Send("s_login", {std::string(1 << 20, 'x')}), AssertError);
  server.Pump();
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(LinkTest, DeliversInOrderWhateverHandlersDo) {
  Connect();
  for (const char* text : {"1", "2", "3"}) server.Send("c_text", {text});
  events.clear();
  // Each handler pumps again and then throws. The texts must still come once each and in order,
  // with the three failures counted by app.
  then = [this] {
    client.Pump();
    Fail("handler failed");
  };
  client.Pump();
  EXPECT_THAT(events, ElementsAre("c_text 1", "c_text 2", "c_text 3"));
  EXPECT_EQ(app.ErrorCount(), 3);
}

TEST_F(LinkTest, DeliversWhatCameBeforeTheLoss) {
  client.Connect("game", 7);
  server.Pump();
  server.Send("c_text", {"bye"});
  server.Close();
  events.clear();
  // The extra pumps show that the loss is not reported a second time.
  for (int i = 0; i < 3; ++i) client.Pump();
  EXPECT_THAT(events, ElementsAre("up game 7", "c_text bye", "lost"));
}

TEST_F(LinkTest, CloseDropsTheUnreadAndReportsOnce) {
  Connect();
  server.Send("c_text", {"1"});
  server.Send("c_text", {"2"});
  events.clear();
  // Closes while "2" is still unread. The loss is not reported from within this pump but by a
  // later one.
  then = [this] { client.Close(); };
  client.Pump();
  EXPECT_THAT(events, ElementsAre("c_text 1"));
  for (int i = 0; i < 3; ++i) client.Pump();
  EXPECT_THAT(events, ElementsAre("c_text 1", "lost"));

  events.clear();
  // Closed before any pump reported it as up, so there is no loss to report either.
  client.Connect("game", 7);
  client.Close();
  client.Pump();
  EXPECT_THAT(events, IsEmpty());
}

TEST_F(LinkTest, ANewConnectionHearsNothingOfTheOldOne) {
  Connect();
  server.Send("c_text", {"old"});
  server.Send("c_text", {"old too"});
  events.clear();
  then = [this] {
    // Must run once: the server's hook for "new" would otherwise close the fresh connection.
    then = nullptr;
    client.Close();
    client.Connect("next", 8);
  };
  client.Pump();
  server.Pump();
  server.Send("c_text", {"new"});
  client.Pump();
  client.Pump();
  // The first "c_text new" is noted by the server as it sends, the second by the client after its
  // "up". "old too" went with the old connection.
  EXPECT_THAT(events, ElementsAre("c_text old", "c_text new", "up next 8", "c_text new"));
}

TEST_F(LinkTest, AFailedAttemptIsLostOnce) {
  // No wire means that the attempt failed. The loss waits for a pump and is not reported inside
  // Connect.
  client.SetDial([](const std::string&, int) { return nullptr; });
  client.Connect("game", 7);
  EXPECT_THAT(events, IsEmpty());
  for (int i = 0; i < 3; ++i) client.Pump();
  EXPECT_THAT(events, ElementsAre("lost"));
}

TEST_F(LinkTest, MergedFramesArriveUnderTheirOwnNames) {
  Connect();
  const std::string frames = Frame(kText, Text("1")) + Frame(kText, Text("2"));
  server.Send("c_merged", {frames});
  server.Send("c_text", {"3"});
  events.clear();
  client.Pump();
  EXPECT_THAT(events, ElementsAre("c_text 1", "c_text 2", "c_text 3"));
}

TEST_F(LinkTest, ABrokenFrameClosesTheLink) {
  // Sixteen lists of one entry, one inside the other. The case below adds an empty list, so the
  // bytes are complete and the depth alone is at fault.
  std::string deep;
  for (int i = 0; i < 16; ++i) deep += Bytes(1);
  const std::string merged = Frame(kMerged, Text(Frame(kText, Text("inner"))));
  // Where substr(4) is used, the true length is cut off and a false one put in front: 1 is too
  // short because the place alone takes two bytes. Eight bytes of all ones make a double that is
  // not a number.
  const struct {
    std::string bytes;
    std::string message;
  } cases[] = {
      {Frame(kText, Bytes(~0u)), "c_text"},                           // text longer than the frame
      {Frame(kText, "ab"), "c_text"},                                 // cut short
      {Frame(kText, Text("a") + "b"), "c_text"},                      // more than its fields
      {Bytes(2 + (1 << 20)) + Frame(kText, "").substr(4), "c_text"},  // too long
      {Bytes(1) + Frame(kText, "").substr(4), "c_text"},              // too short
      {Frame(kChain, Bytes(~0u)), "c_chain"},                         // list longer than the frame
      {Frame(kChain, deep + Bytes(0)), "c_chain"},                    // too deep
      {Frame(kLogin, Text("a") + Bytes(0)), "s_login"},               // wrong way
      {Frame(kHero, Bytes(~0u) + Bytes(~0u)), "c_hero: no number"},
      {Frame(99, ""), "99"},                       // unknown
      {Frame(kMerged, Text(merged)), "c_merged"},  // merged twice
      {Frame(kMerged, Text("abc")), "c_merged"},   // half a frame inside
  };
  for (const auto& [bytes, message] : cases) {
    SCOPED_TRACE(testing::PrintToString(bytes));
    auto [near, far] = MakeWirePair();
    // Opened on a wire without Connect, so there is no address or port and "up" is followed by
    // nothing and 0.
    client.Open(std::move(near));
    // The good frame behind the broken one must not be delivered any more.
    far->Write(bytes + Frame(kText, Text("never")));
    log.clear();
    events.clear();
    for (int i = 0; i < 3; ++i) client.Pump();
    EXPECT_THAT(events, ElementsAre("up  0", "lost"));
    EXPECT_THAT(log, ElementsAre(HasSubstr(message)));
    std::string rest;
    EXPECT_FALSE(far->Poll(rest));
  }
}

TEST_F(LinkTest, GivesUpOnAPeerThatTakesNothing) {
  Connect();
  const std::string text((1 << 20) - 100, 'x');
  // The server is not pumped, so the frames pile up. Four of almost 1 MiB are taken and noted by
  // the hook, the fifth is not, and the next pump reports the loss.
  for (int i = 0; i < 5; ++i) client.Send("s_login", {text});
  EXPECT_EQ(events.size(), 4u);
  events.clear();
  client.Pump();
  EXPECT_THAT(events, ElementsAre("lost"));
}

TEST_F(LinkTest, TheCheckNumberTellsDescriptionsApart) {
  const std::uint32_t before = client.CheckNumber();
  EXPECT_EQ(before, server.CheckNumber());
  Describe(client);  // registering again changes nothing
  EXPECT_EQ(before, client.CheckNumber());
  // Same names, but one field has another type, which is enough to change the number.
  client.RegisterRecord("item", Fields({{"Id", "number"}, {"Name", "byte"}}));
  EXPECT_NE(before, client.CheckNumber());
}

// Over real sockets things take their time.
class LinkSocketTest : public LinkTest {
 protected:
  template <class Done>
  bool PumpUntil(Done done) {
    // After ten seconds the wait fails instead of hanging. Both ends are pumped, as either may
    // have to move for done to come true.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!done()) {
      if (std::chrono::steady_clock::now() > end) return false;
      client.Pump();
      server.Pump();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
  }
  // Looks at the last event alone, so one that is followed by another within the same round goes
  // unnoticed.
  bool PumpUntilEvent(const std::string& event) {
    return PumpUntil([&] { return !events.empty() && events.back() == event; });
  }
};

TEST_F(LinkSocketTest, ReachesAServerOnThisMachine) {
  WireListener listener(app);
  // Accept does not wait: with no client there it returns null.
  EXPECT_EQ(listener.Accept(), nullptr);
  for (const std::string address : {"127.0.0.1", "localhost", "0.0.0.0"}) {
    const bool allowPlain = address == "0.0.0.0";  // no loopback address, though it leads here
    client.SetDial(DialSockets(app, allowPlain));
    client.Connect(address, listener.Port());
    ASSERT_TRUE(PumpUntilEvent("up " + address + " " + std::to_string(listener.Port())));
    server.Open(listener.Accept());
    server.Pump();

    // More than the system takes at once.
    const std::string text(900'000, 'x');
    for (int i = 0; i < 4; ++i) client.Send("s_login", {text, i});
    ASSERT_TRUE(PumpUntil([&] { return last.size() == 2 && last[1] == Value(3); }));
    EXPECT_EQ(last[0], Value(text));

    server.Send("c_text", {"bye"});
    server.Close();
    events.clear();
    ASSERT_TRUE(PumpUntilEvent("lost"));
    EXPECT_THAT(events, ElementsAre("c_text bye", "lost"));
  }
}

TEST_F(LinkSocketTest, ARefusedAttemptIsLostOnce) {
  // The listener is gone at the end of this statement, which leaves a port where nobody answers.
  const int port = WireListener(app).Port();
  client.SetDial(DialSockets(app));
  client.Connect("127.0.0.1", port);
  ASSERT_TRUE(PumpUntilEvent("lost"));
  client.Pump();
  EXPECT_THAT(events, ElementsAre("lost"));
  EXPECT_THAT(log, ElementsAre(HasSubstr("127.0.0.1")));
}

// Answers one client, encrypted: takes a frame, sends its text back as "c_text" and closes.
class TlsServer {
 public:
  TlsServer(const std::string& name, const std::string& certificateFile) {
    // A certificate made on the spot, signed with its own key and valid for an hour either way.
    // Being its own issuer, the file written below can serve as the list of trusted certificates.
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_EXTENSION* names =
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, name.c_str());
    X509_add_ext(certificate, names, -1);
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(m_Tls.native_handle(), certificate);
    SSL_CTX_use_PrivateKey(m_Tls.native_handle(), key);
    BIO* file = BIO_new_file(certificateFile.c_str(), "w");
    PEM_write_bio_X509(file, certificate);
    BIO_free(file);
    // X509_add_ext stores a copy and the context holds its own references, so everything made here
    // is freed here.
    X509_EXTENSION_free(names);
    X509_free(certificate);
    EVP_PKEY_free(key);
    m_Thread = std::thread([this] { Serve(); });
  }
  // Serve waits in accept, so this hangs unless a client has connected.
  ~TlsServer() { m_Thread.join(); }

  int Port() const { return m_Acceptor.local_endpoint().port(); }

 private:
  void Serve() {
    asio::ssl::stream<asio::ip::tcp::socket> client(m_Acceptor.accept(), m_Tls);
    asio::error_code error;
    // Errors go into a variable because a client that rejects the certificate is expected here,
    // and an exception leaving the thread would end the program. After a failed handshake the read
    // fails too and Serve returns.
    client.handshake(asio::ssl::stream_base::server, error);
    std::string head(10, '\0');  // up to the length of the account
    asio::read(client, asio::buffer(head), error);
    if (error) return;
    std::uint32_t size;
    // Four bytes of frame length and two of place come before the size of the account, so it
    // starts at 6. The four bytes read after the text are the flag.
    std::memcpy(&size, &head[6], sizeof size);
    std::string rest(size + 4, '\0');
    asio::read(client, asio::buffer(rest), error);
    asio::write(client, asio::buffer(Frame(kText, Text(rest.substr(0, size)))), error);
  }

  asio::io_context m_Context;
  asio::ssl::context m_Tls{asio::ssl::context::tls_server};
  // Port 0 lets the system choose a free one, which Port then tells.
  asio::ip::tcp::acceptor m_Acceptor{m_Context, {asio::ip::address_v4::loopback(), 0}};
  std::thread m_Thread;
};

TEST_F(LinkSocketTest, EncryptsAndChecksTheCertificateElsewhere) {
  const std::string address = "0.0.0.0";
  const TestFolder folder;
  const std::string file = folder / "certificate.pem";
  // The right name with the certificate trusted, a wrong name, and the right name with a trust
  // file that does not exist. The first alone may connect.
  const struct {
    std::string name;
    std::string trusted;
    bool accepted;
  } cases[] = {
      {"IP:0.0.0.0", file, true},
      {"IP:0.0.0.1", file, false},
      {"IP:0.0.0.0", folder / "none.pem", false},
  };
  for (const auto& [name, trusted, accepted] : cases) {
    SCOPED_TRACE(name + " " + trusted);
    TlsServer tls(name, file);
    // OpenSSL looks here for its default trusted certificates. TlsServer has already written a
    // fresh one to file, as each round makes a new key.
    setenv("SSL_CERT_FILE", trusted.c_str(), 1);
    client.SetDial(DialSockets(app));
    events.clear();
    log.clear();
    client.Connect(address, tls.Port());
    if (accepted) {
      ASSERT_TRUE(PumpUntilEvent("up " + address + " " + std::to_string(tls.Port())));
      const std::string text(900'000, 'x');
      client.Send("s_login", {text});
      ASSERT_TRUE(PumpUntilEvent("lost"));
      // The whole text came back before the server closed, so the loss must not overtake it.
      EXPECT_EQ(events[events.size() - 2], "c_text " + text);
    } else {
      ASSERT_TRUE(PumpUntilEvent("lost"));
      EXPECT_THAT(events, ElementsAre("lost"));
      EXPECT_THAT(log, ElementsAre(HasSubstr("certificate")));
    }
  }
  unsetenv("SSL_CERT_FILE");
}

}  // namespace
