#include "host/linkSocket.h"

#include <array>
#include <asio/buffer.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ssl.hpp>
#include <asio/write.hpp>
#include <optional>

#include "host/app.h"

namespace {

using asio::ip::tcp;
using Error = asio::error_code;

constexpr std::size_t kMostAtOnce = 4 << 20;  // a flood must not hold the frame for ever

// What the connections of one link share.
struct Network {
  explicit Network(App& owner) : app(owner) {}

  App& app;
  asio::io_context context;
  tcp::resolver resolver{context};
  std::optional<asio::ssl::context> tls;
};

// A socket that never waits. It takes all that is written at once and keeps what the system has no
// room for yet, so that the encryption above it never stops half-way through a write.
class Pipe {
 public:
  using lowest_layer_type = tcp::socket::lowest_layer_type;

  explicit Pipe(asio::io_context& context) : socket(context) {}

  lowest_layer_type& lowest_layer() { return socket.lowest_layer(); }

  template <class Buffers>
  std::size_t read_some(const Buffers& buffers, Error& error) {
    return socket.read_some(buffers, error);
  }

  template <class Buffers>
  std::size_t write_some(const Buffers& buffers, Error&) {
    const std::size_t before = unsent.size();
    unsent.resize(before + asio::buffer_size(buffers));
    asio::buffer_copy(asio::buffer(unsent) + before, buffers);
    Flush();
    return asio::buffer_size(buffers);
  }

  // Errors show at the next read, after all that has arrived.
  void Flush() {
    Error error;
    while (!unsent.empty() && !error) {
      unsent.erase(0, socket.write_some(asio::buffer(unsent), error));
    }
  }

  tcp::socket socket;
  std::string unsent;
};

class SocketWire : public Wire, public std::enable_shared_from_this<SocketWire> {
 public:
  explicit SocketWire(std::shared_ptr<Network> network)
      : m_Network(std::move(network)), m_Pipe(m_Network->context) {}

  void Take(tcp::socket connected) {
    m_Pipe.socket = std::move(connected);
    Begin();
  }

  void Connect(const std::string& address, int port, bool encrypted) {
    m_Address = address;
    m_Encrypted = encrypted;
    const std::string service = std::to_string(port);
    Error isName;
    const asio::ip::address number = asio::ip::make_address(address, isName);
    if (!isName) {
      const tcp::endpoint endpoint(number, static_cast<std::uint16_t>(port));
      return Try(Found::create(endpoint, address, service).begin());
    }
    m_Network->resolver.async_resolve(address, service,
                                      [weak = weak_from_this()](Error error, Found found) {
                                        const auto self = weak.lock();
                                        if (!self) return;
                                        self->m_Error = error;
                                        if (!error) self->Try(found.begin());
                                      });
  }

  bool IsOpen() const override { return m_Open; }

  bool Poll(std::string& arrived) override {
    if (!m_Open) GoOnConnecting();
    if (m_Open) {
      m_Pipe.Flush();
      Read(arrived);
    }
    return !m_Error;
  }

  void Write(std::string_view bytes) override {
    Error ignored;  // as in Pipe::Flush
    if (m_Tls) {
      asio::write(*m_Tls, asio::buffer(bytes), ignored);
    } else {
      m_Pipe.write_some(asio::buffer(bytes), ignored);
    }
  }

  std::size_t Unsent() const override { return m_Pipe.unsent.size(); }

 private:
  using Found = tcp::resolver::results_type;

  void GoOnConnecting() {
    m_Network->context.restart();
    m_Network->context.poll();
    if (m_Tls && !m_Error) {
      Error error;
      m_Tls->handshake(asio::ssl::stream_base::client, error);
      m_Open = !error;
      Note(error);
    }
    if (m_Error) m_Network->app.Log("no link to " + m_Address + ": " + m_Error.message());
  }

  // One address after the other.
  void Try(Found::iterator next) {
    Error ignored;
    m_Pipe.socket.close(ignored);
    m_Pipe.socket.async_connect(next->endpoint(), [weak = weak_from_this(), next](Error error) {
      const auto self = weak.lock();
      if (!self) return;
      const Found::iterator another = std::next(next);
      if (!error) {
        self->Begin();
      } else if (another != Found::iterator()) {
        self->Try(another);
      } else {
        self->m_Error = error;
      }
    });
  }

  void Begin() {
    Error ignored;
    m_Pipe.socket.set_option(tcp::no_delay(true), ignored);
    m_Pipe.socket.non_blocking(true, m_Error);
    if (m_Encrypted) {
      PrepareTls();
    } else {
      m_Open = true;
    }
  }

  void PrepareTls() {
    std::optional<asio::ssl::context>& context = m_Network->tls;
    if (!context) {
      context.emplace(asio::ssl::context::tls_client);
      context->set_default_verify_paths();
      context->set_verify_mode(asio::ssl::verify_peer);
      context->set_options(SSL_OP_NO_RENEGOTIATION);  // or a write might have to wait for a read
    }
    m_Tls.emplace(m_Pipe, *context);
    m_Tls->set_verify_callback(asio::ssl::host_name_verification(m_Address));
    Error isName;
    asio::ip::make_address(m_Address, isName);
    if (isName) SSL_set_tlsext_host_name(m_Tls->native_handle(), m_Address.c_str());
  }

  void Read(std::string& arrived) {
    const std::size_t enough = arrived.size() + kMostAtOnce;
    Error error;
    while (!error && arrived.size() < enough) {
      const auto room = asio::buffer(m_Room);
      const std::size_t count =
          m_Tls ? m_Tls->read_some(room, error) : m_Pipe.read_some(room, error);
      arrived.append(m_Room.data(), count);
    }
    Note(error);
  }

  void Note(Error error) {
    if (error != asio::error::would_block) m_Error = error;
  }

  std::shared_ptr<Network> m_Network;
  std::string m_Address;
  bool m_Encrypted = false;
  bool m_Open = false;
  Error m_Error;  // the end
  Pipe m_Pipe;
  std::optional<asio::ssl::stream<Pipe&>> m_Tls;
  std::array<char, 16 << 10> m_Room;
};

}  // namespace

bool IsThisMachine(const std::string& address) {
  Error error;
  return address == "localhost" || asio::ip::make_address(address, error).is_loopback();
}

Dial DialSockets(App& app, bool allowPlain) {
  return
      [network = std::make_shared<Network>(app), allowPlain](const std::string& address, int port) {
        const auto wire = std::make_shared<SocketWire>(network);
        wire->Connect(address, port, !allowPlain && !IsThisMachine(address));
        return wire;
      };
}

struct WireListener::Socket {
  std::shared_ptr<Network> network;
  tcp::acceptor acceptor;
};

WireListener::WireListener(App& app, int port) {
  const auto network = std::make_shared<Network>(app);
  const tcp::endpoint here(asio::ip::address_v4::loopback(), static_cast<std::uint16_t>(port));
  m_Socket = std::make_unique<Socket>(Socket{network, tcp::acceptor(network->context, here)});
  m_Socket->acceptor.non_blocking(true);
}

WireListener::~WireListener() = default;

int WireListener::Port() const { return m_Socket->acceptor.local_endpoint().port(); }

std::shared_ptr<Wire> WireListener::Accept() {
  Error error;
  tcp::socket socket = m_Socket->acceptor.accept(error);
  if (error) return nullptr;
  const auto wire = std::make_shared<SocketWire>(m_Socket->network);
  wire->Take(std::move(socket));
  return wire;
}
