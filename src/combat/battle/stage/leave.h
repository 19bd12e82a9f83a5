#pragma once

namespace stage {

enum class LeaveFrom {
  Exit,   // the pause frame: the player gives up
  Stars,  // the frame of a won stage
  Failure,
  Growth,  // the failure frame's buttons that lead on to getting stronger
  Revive,
  Result,  // the end of a duel, or of a fight that is left at once
};

// Asks to leave the running stage, in the way of its type. While that waits for its answer further
// calls do nothing; after a refusal the player may try again.
void Leave(LeaveFrom from);

// Then giving up takes the hero out of their team, too.
bool IsInTeam();

// Tells the server how a duel has ended: as it was decided, or else so. Its answer opens the
// result.
void EndDuel(bool isWon);

// What a guild's boss has lost so far counts also for who does not come to the end of the fight.
void TellBossHurt();
// In the war they stay, also for who wins a layer and closes the window before he has left it.
void TellWounds();

// The stage of a role that has yet to enter the game. However it ends, the login goes on.
bool IsPrologue();
void FinishPrologue();

// What the hero has done in a duel in real time.
void SendPvpReport();

}  // namespace stage
