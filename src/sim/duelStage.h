#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "sim/sharedStage.h"

// A duel of two players who are there. Each has his companions in a row, and the next one comes
// when one has fallen; who has none left has lost. All are levelled by the row of PeakAttrCfg that
// names the companion.
//
// The server leads both clients through the bouts and decides who has won. It announces nothing
// before both show the ring, so that a link may be lost at any moment. Another kind of duel is a
// class of its own that tells its clients in other words.
class DuelStage : public SharedStage {
 public:
  using SharedStage::SharedStage;

  // Both are named before the first of them joins.
  void Expect(const Table& role, const std::vector<int>& lineUp, int rank = 0, int tier = 0);

  struct Side {
    Table role;
    std::vector<int> lineUp;  // of companions
    int rank = 0, tier = 0;   // 0 = it has none
    std::size_t fallen = 0;
    int highestCombo = 0;  // as its client counts
    double dealt = 0;
    double claimed = 0;   // of that in this bout, by the word of its own client
    bool hasWon = false;  // nobody has if the last two go together

    bool showsRing = false;               // its client
    bool isReady = false;                 // for the bout that is announced
    bool knowsReport = false;             // since it has shown the ring
    std::optional<double> awaySince = 0;  // seconds: without the ring
    double hp = 0;                        // when last looked at

    ObjUid Player() const { return ToObjUid(role["Uid"_n]); }
    bool HasLost() const { return fallen >= lineUp.size(); }
    int Companion() const { return lineUp[std::min(fallen, lineUp.size() - 1)]; }
  };
  // Once, for the whole duel, also if somebody has left.
  Closure<void(const Side& one, const Side& other)> onOver;

  void Join(const Table& role, const Viewer& viewer) override;
  void Leave(ObjUid player) override;
  bool Answer(ObjUid sender, Name request, const Args& fields) override;
  bool IsFighting() const override;  // a bout
  bool IsWorthReturning(ObjUid /*player*/) const override { return false; }  // he has given up

 protected:
  // ---- What the clients are told; each kind of duel has its own words

  virtual void TellPlayers();                          // while they load
  virtual void AnnounceBout();                         // the battle rests until it begins
  virtual void TellBout();                             // it begins
  virtual void TellEnd(const Side* winner);            // of a bout, or of all; there may be none
  virtual void TellReport(const Side& side);           // to that one, at the end
  virtual double LongestNotice() const { return 15; }  // seconds from announcement to beginning

  void TellTimeLimit(const Viewer& viewer) const override;                  // while a bout runs
  void ShowRing(ObjUid player);                                             // its client does
  void TellSide(const Side& side, Name message, const Args& fields) const;  // lost while it is away
  bool IsOver() const { return m_Phase >= Phase::Reporting; }
  Side& Of(ObjUid player) { return m_Sides[m_Sides[0].Player() == player ? 0 : 1]; }
  Side& Against(const Side& side) { return m_Sides[&side == &m_Sides[0] ? 1 : 0]; }

  std::array<Side, 2> m_Sides;
  int m_Bout = 1;

 private:
  enum class Phase : std::uint8_t { Loading, Announced, Fighting, Between, Reporting, Over };

  void Judge() override;
  bool IsResting() const override { return m_Phase != Phase::Fighting; }
  bool MayActFor(ObjUid sender, const Value& Uid) const override;
  bool MayTellLoss(ObjUid sender, const Value& target, const Value& attacker,
                   double amount) override;

  void Enter(Phase phase);
  double Waited() const { return Seconds() - m_Since; }
  bool Both(bool Side::*holds) const { return m_Sides[0].*holds && m_Sides[1].*holds; }
  Side* FindDeserter();  // or none
  bool IsAway(const Side& side) const;
  void GiveUp(Side& side);
  void Prepare();
  void Equip(const Side& side);
  void JudgeBout();
  void EndBout(const Side* winner);
  void Finish();

  Phase m_Phase = Phase::Loading;
  double m_Since = 0;  // seconds
  Side* m_LastStruck = nullptr;
};
