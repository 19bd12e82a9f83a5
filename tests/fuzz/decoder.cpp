// Feeds any bytes to either end of a link with the game's description. Nothing may break, and what
// is taken for a message must encode to the very bytes that it came from.

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include "core/literal.h"
#include "core/tableTools.h"
#include "host/app.h"
#include "link/protocol.h"

namespace {

constexpr const char* kDescription = "../../package/script/setting/allpto";  // from build/fuzz

// Without the limits of lists and texts, since what they cut off would not be written again.
Table ReadDescription() {
  std::set<std::filesystem::path> files(std::filesystem::directory_iterator(kDescription), {});
  const Table allpto;
  for (const std::filesystem::path& file : files) {
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    const std::string anyLength = std::regex_replace(text.str(), std::regex(R"(\(\d+\))"), "");
    const std::string open = std::regex_replace(anyLength, std::regex(R"(\[\d+\])"), "[]");
    table::merge_ex(allpto, ReadLiteralFile(open, file.string()));
  }
  return allpto;
}

// One end reads; the other one writes again what that has understood.
class Ends {
 public:
  explicit Ends(Link::Side reader)
      : m_Reader(m_App, reader),
        m_Writer(m_App, reader == Link::Side::Client ? Link::Side::Server : Link::Side::Client) {
    const Table allpto = ReadDescription();
    m_Messages = allpto["ProtoList"].AsTable().Size();
    m_App.SetQuiet(true);
    m_App.hooks.Error = [](const std::exception&) { std::abort(); };
    RegisterProtocol(m_Writer, allpto, [](Name) { return Link::Hook(); });
    RegisterProtocol(m_Reader, allpto, [this](Name message) -> Link::Hook {
      return [this, message](const Args& fields) { m_Writer.Send(message, fields); };
    });
  }

  // Chance seldom finds a fitting head: this makes one from the first byte.
  std::string Framed(std::string_view bytes) const {
    if (bytes.empty()) return {};
    const auto rest = static_cast<std::uint32_t>(bytes.size() + 1);
    const auto place =
        static_cast<std::uint16_t>(static_cast<unsigned char>(bytes[0]) % m_Messages);
    std::string frame(reinterpret_cast<const char*>(&rest), sizeof rest);
    return frame.append(reinterpret_cast<const char*>(&place), sizeof place)
        .append(bytes.substr(1));
  }

  void Feed(std::string_view bytes, std::size_t piece) {
    const auto [in, readersEnd] = MakeWirePair();
    const auto [out, writersEnd] = MakeWirePair();
    m_Reader.Open(readersEnd);
    m_Writer.Open(writersEnd);
    m_Writer.Pump();
    for (std::size_t at = 0; at < bytes.size(); at += piece) {
      in->Write(bytes.substr(at, piece));
      m_Reader.Pump();
    }

    std::string again;
    out->Poll(again);
    for (std::size_t at = 0; at < again.size();) {
      std::uint32_t rest;
      std::memcpy(&rest, &again[at], sizeof rest);
      if (bytes.find(again.substr(at, sizeof rest + rest)) == bytes.npos) std::abort();
      at += sizeof rest + rest;
    }
  }

 private:
  App m_App{{1280, 720}, Platform::Desktop};
  Link m_Reader, m_Writer;
  std::size_t m_Messages;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static Ends client(Link::Side::Client), server(Link::Side::Server);
  if (size == 0) return 0;
  const std::string_view bytes(reinterpret_cast<const char*>(data + 1), size - 1);
  Ends& ends = data[0] & 1 ? client : server;
  ends.Feed(data[0] & 2 ? ends.Framed(bytes) : std::string(bytes), data[0] & 4 ? 7 : 1 << 20);
  return 0;
}
