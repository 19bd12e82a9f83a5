#pragma once

// The bounty hunter's window: what is on offer, whom that would take, and who is out.
void OfferMissionView();
