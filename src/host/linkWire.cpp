#include "host/linkWire.h"

namespace {

class MemoryWire : public Wire {
 public:
  ~MemoryWire() override {
    if (m_Peer) m_Peer->m_Peer = nullptr;
  }

  void Join(MemoryWire& peer) {
    m_Peer = &peer;
    peer.m_Peer = this;
  }

  bool Poll(std::string& arrived) override {
    arrived += m_Waiting;
    m_Waiting.clear();
    return m_Peer != nullptr;
  }
  void Write(std::string_view bytes) override {
    if (m_Peer) m_Peer->m_Waiting += bytes;
  }
  std::size_t Unsent() const override { return m_Peer ? m_Peer->m_Waiting.size() : 0; }

 private:
  MemoryWire* m_Peer = nullptr;  // none once it has closed
  std::string m_Waiting;         // from the peer
};

}  // namespace

std::pair<std::shared_ptr<Wire>, std::shared_ptr<Wire>> MakeWirePair() {
  const auto near = std::make_shared<MemoryWire>();
  const auto far = std::make_shared<MemoryWire>();
  near->Join(*far);
  return {near, far};
}
