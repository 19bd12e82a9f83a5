#pragma once

// Offers what the members of a guild fight together, by page: 1 their dungeon, 2 their boss.
void OfferGuildAdventures();
