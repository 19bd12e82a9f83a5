// Duels in real time on auto-battle, for tools/fair: two clients, one of which has the server.
//   duels SEED COMPANION:OTHER ...   prints "COMPANION OTHER SEED won|lost SECONDS" of each bout

#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string>

#include "../running.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/player.h"
#include "host/linkWire.h"
#include "link/loginData.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "sim/duelStage.h"
#include "sim/practiceServer.h"

namespace {

class Ring {
 public:
  explicit Ring(int seed) {
    for (Running* const player : {&m_Host, &m_Guest}) {
      const Client::Scope scope(player->client);
      player->client.host.time.FixSeed(player == &m_Host ? seed : seed + 1000);
      player->client.host.time.SetWall(1'800'000'000);
      player->client.host.link.SetDial([this](const std::string&, int) {
        const auto [here, there] = MakeWirePair();
        const Client::Scope server(m_Host.client);
        practiceServer().Take(there);
        return here;
      });
      loginData().Account = player == &m_Host ? "guest" : "veteran";
      loginData().Password.clear();
      networkMgr().Start();
    }
    Step(300);
  }

  // Whether the first has won, and after how many seconds.
  std::pair<bool, double> Fight(int one, int other) {
    const Client::Scope scope(m_Host.client);
    const StageRow& row = StageRow::kTable.At(111);
    Account &host = *practiceServer().Find("旅人"), &guest = *practiceServer().Find("老兵");
    const auto stage = practiceServer().OpenStageOf<DuelStage>(row);
    stage->Expect(host.role, {one});
    stage->Expect(guest.role, {other});
    std::optional<bool> hasWon;
    stage->onOver = [&hasWon](const DuelStage::Side& first, const DuelStage::Side&) {
      hasWon = first.hasWon;
    };
    host.JoinStage(row, stage);
    guest.JoinStage(row, stage);
    int frames = 0;
    while (!hasWon) {
      frames += stage->IsFighting();
      Step(1);
    }
    return {*hasWon, frames / 30.0};
  }

 private:
  void Step(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      for (Running* const player : {&m_Host, &m_Guest}) {
        const Client::Scope scope(player->client);
        player->client.Step(Host::kFrameMs);
        clsPlayer* const hero = CurBattle() ? AsPlayer(HeroFighter()) : nullptr;
        if (hero && !hero->GetAutoFight()) hero->EnableAutoFight(true);
      }
    }
  }

  Running m_Host, m_Guest;
};

}  // namespace

int main(int count, const char* const* words) {
  const int seed = count > 1 ? std::atoi(words[1]) : 1;
  Ring ring(seed);
  for (int i = 2; i < count; ++i) {
    int one = 0, other = 0;
    if (std::sscanf(words[i], "%d:%d", &one, &other) != 2) return 1;
    const auto [hasWon, seconds] = ring.Fight(one, other);
    std::printf("%d %d %d %s %.0f\n", one, other, seed, hasWon ? "won" : "lost", seconds);
    std::fflush(stdout);
  }
}
