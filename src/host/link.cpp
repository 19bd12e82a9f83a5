#include "host/link.h"

#include <zlib.h>

#include <cstring>
#include <utility>

#include "core/error.h"
#include "host/app.h"
#include "host/linkSocket.h"

namespace {

// What stands before the fields of a message.
struct Head {
  std::uint32_t rest;   // length of all that follows this number
  std::uint16_t place;  // in the list of messages
};
constexpr std::size_t kHeadSize = 6;  // without padding

constexpr std::size_t kMaxFrame = 1 << 20;
constexpr std::size_t kMaxUnsent = 4 << 20;

}  // namespace

struct Link::Message {
  std::uint16_t place;
  bool goesOut;
  bool merged;
  LinkFormat format;
  Hook hook;
};

Link::Link(App& app, Side side) : m_App(app), m_Side(side), m_Dial(DialSockets(app)) {}

void Link::RegisterRecord(Name name, const Table& fields) {
  LinkFormat::Record(m_Records, name).SetFields(fields, m_Records);
}

Link::Hook Link::RegisterMessage(Name name, const Table& fields, Hook hook, bool merged) {
  Assert(m_Messages.Size() <= UINT16_MAX, "too many messages");
  const bool toServer = name.Text().starts_with("s_");
  const bool goesOut = toServer == (m_Side == Side::Client);
  LinkFormat format;
  format.SetFields(fields, m_Records);

  std::shared_ptr<const Message>& message = m_Messages[name];
  const std::size_t place = message ? message->place : m_Messages.Size() - 1;
  message = std::make_shared<Message>(Message{static_cast<std::uint16_t>(place), goesOut, merged,
                                              std::move(format), std::move(hook)});
  if (!goesOut) return {};
  return [this, name](const Args& args) { Send(name, args); };
}

std::uint32_t Link::CheckNumber() const {
  std::string text;
  for (const auto& [name, record] : m_Records) record->Describe(name, text);
  for (const auto& [name, message] : m_Messages) message->format.Describe(name, text);
  return static_cast<std::uint32_t>(
      crc32_z(0, reinterpret_cast<const Bytef*>(text.data()), text.size()));
}

void Link::SetCallbacks(OnConnect onConnect, OnLost onLost) {
  m_OnConnect = std::move(onConnect);
  m_OnLost = std::move(onLost);
}

void Link::Connect(const std::string& address, int port) {
  m_Address = address;
  m_Port = port;
  Open(m_Dial(address, port));
}

void Link::Open(std::shared_ptr<Wire> wire) {
  m_Wire = std::move(wire);
  m_Up = false;
  m_LossDue = !m_Wire;
  m_Arrived.clear();
}

void Link::Close() {
  if (m_Up) m_LossDue = true;
  m_Up = false;
  m_Wire.reset();
}

bool Link::CanSend(Name name) const {
  const std::shared_ptr<const Message>* found = m_Messages.Find(name);
  return found && (*found)->goesOut;
}

void Link::Send(Name name, const Args& args) {
  if (!m_Up) return;
  const std::shared_ptr<const Message>* found = m_Messages.Find(name);
  if (!found || !(*found)->goesOut) Fail("no message to send: " + name.Str());
  const std::shared_ptr<const Message> message = *found;

  m_Frame.assign(kHeadSize, '\0');
  message->format.Write(args, m_Frame);
  if (m_Frame.size() > kMaxFrame) Fail("message too long: " + name.Str());
  const Head head{static_cast<std::uint32_t>(m_Frame.size() - sizeof head.rest), message->place};
  std::memcpy(m_Frame.data(), &head, kHeadSize);

  if (m_Wire->Unsent() + m_Frame.size() > kMaxUnsent) {
    Close();
    return m_App.Log("link closed: the other side takes nothing any more");
  }
  m_Wire->Write(m_Frame);
  if (message->hook) m_App.Guard([&] { message->hook(args); });
}

void Link::ExpectAllFields(Name name, const Args& args) const {
  const std::shared_ptr<const Message>* found = m_Messages.Find(name);
  if (!found || args.Count() == (*found)->format.FieldCount()) return;
  Fail(name.Str() + " has " + std::to_string((*found)->format.FieldCount()) + " fields, not " +
       std::to_string(args.Count()));
}

std::vector<Value> Link::AsArrived(Name name, const Args& args) const {
  const std::shared_ptr<const Message>* found = m_Messages.Find(name);
  if (!found) return {args.begin(), args.end()};
  std::string bytes;
  (*found)->format.Write(args, bytes);
  std::vector<Value> arrived;
  (*found)->format.Read(bytes, arrived);
  return arrived;
}

void Link::Pump() {
  if (m_Pumping) return;
  m_Pumping = true;
  m_App.Guard([this] { std::exchange(m_LossDue, false) ? TellLost() : Receive(); });
  m_Pumping = false;
}

// Every callback may close or replace the connection. Then the rest of the old one is nobody's.
void Link::Receive() {
  const std::shared_ptr<Wire> wire = m_Wire;
  if (!wire) return;
  const bool goesOn = wire->Poll(m_Arrived);
  if (!m_Up && wire->IsOpen()) {
    m_Up = true;
    m_App.Guard([call = m_OnConnect, address = m_Address, port = m_Port] {
      if (call) call(address, port);
    });
    if (m_Wire != wire) return;
  }
  std::string_view rest = m_Arrived;
  if (!Deliver(rest, false)) return;
  m_Arrived.erase(0, m_Arrived.size() - rest.size());
  if (goesOn) return;
  m_Wire.reset();
  m_Up = false;
  TellLost();
}

// Takes the whole frames off the head of `bytes`. False when the connection has ended on the way.
bool Link::Deliver(std::string_view& bytes, bool insideMerged) {
  const Wire* wire = m_Wire.get();
  while (bytes.size() >= kHeadSize) {
    Head head;
    std::memcpy(&head, bytes.data(), kHeadSize);
    if (head.place >= m_Messages.Size()) return Break(std::to_string(head.place), "unknown");
    const auto [name, message] = m_Messages.begin()[head.place];
    const bool expected = !message->goesOut && !(insideMerged && message->merged);
    if (!expected) return Break(name.Text(), "out of place");
    const std::size_t size = sizeof head.rest + head.rest;
    if (size < kHeadSize || size > kMaxFrame) return Break(name.Text(), "wrong length");
    if (bytes.size() < size) return true;

    const std::string_view fields = bytes.substr(kHeadSize, size - kHeadSize);
    bytes.remove_prefix(size);
    try {
      message->format.Read(fields, m_Args);
    } catch (const std::exception& error) {
      return Break(name.Text(), error.what());
    }
    if (message->merged) {
      const Value text = Args(m_Args)[0];
      std::string_view frames = text.Text();
      if (!Deliver(frames, true)) return false;
      if (!frames.empty()) return Break(name.Text(), "cut short");
    } else if (message->hook) {
      m_App.Guard([&] { message->hook(Args(m_Args)); });
      if (m_Wire.get() != wire) return false;
    }
  }
  return true;
}

// For Deliver, whose answer it gives.
bool Link::Break(std::string_view message, std::string_view reason) {
  Close();
  m_App.Log("link closed, broken message " + std::string(message) + ": " + std::string(reason));
  return false;
}

void Link::TellLost() {
  m_App.Guard([call = m_OnLost] {
    if (call) call();
  });
}
