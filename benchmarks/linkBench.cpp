#include <string>
#include <vector>

#include "figures.h"
#include "link/networkMgr.h"
#include "link/protocol.h"
#include "running.h"
#include "sim/practiceServer.h"

namespace {

// Passes everything on, and keeps what has come in.
struct Recorder : Wire {
  bool Poll(std::string& arrived) override {
    const std::size_t before = arrived.size();
    const bool goesOn = wire->Poll(arrived);
    bytes += arrived.substr(before);
    return goesOn;
  }
  void Write(std::string_view sent) override { wire->Write(sent); }
  std::size_t Unsent() const override { return 0; }

  std::shared_ptr<Wire> wire;
  std::string bytes;
};

// All that the practice server says in a login.
std::string RecordLogin(Client& client) {
  const auto recorder = std::make_shared<Recorder>();
  client.host.link.SetDial([=](const std::string&, int) {
    const auto [here, there] = MakeWirePair();
    practiceServer().Take(there);
    recorder->wire = here;
    return recorder;
  });
  networkMgr().Start();
  client.Advance(6000);
  return recorder->bytes;
}

}  // namespace

Coding MeasureCoding() {
  constexpr int kLogins = 200;
  Running running;
  const std::string login = RecordLogin(running.client);

  std::vector<std::pair<Name, std::vector<Value>>> messages;
  bool isNoting = true;
  Link reader(host().app), writer(host().app, Link::Side::Server);
  RegisterProtocol(writer, ALLSETTING("ALLPTO"), [](Name) { return Link::Hook(); });
  RegisterProtocol(reader, ALLSETTING("ALLPTO"), [&](Name message) -> Link::Hook {
    return [&, message](const Args& fields) {
      if (isNoting) messages.push_back({message, {fields.begin(), fields.end()}});
    };
  });
  const auto [in, readersEnd] = MakeWirePair();
  const auto [out, writersEnd] = MakeWirePair();
  reader.Open(readersEnd);
  writer.Open(writersEnd);
  writer.Pump();
  const auto decode = [&, in = in] {
    in->Write(login);
    reader.Pump();
  };
  decode();
  isNoting = false;

  std::string written;
  const auto encode = [&, out = out] {
    for (const auto& [name, fields] : messages) writer.Send(name, Args(fields));
    written.clear();
    out->Poll(written);
  };
  const auto rateOf = [&](const auto& work) {
    const double seconds = MedianSeconds(21, [&] {
      for (int i = 0; i < kLogins; ++i) work();
    });
    return Coding::Rate{kLogins * messages.size() / seconds,
                        kLogins * login.size() / seconds / 1e6};
  };
  const Coding coding{rateOf(encode), rateOf(decode)};
  Assert(!login.empty() && written == login, "the messages have not come out as they went in");
  return coding;
}
