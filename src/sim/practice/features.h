#pragma once

class PracticeServer;

// What the practice server answers: a line for each file below this folder that has
// `void AnswerNAME(PracticeServer& server)`.
inline void AnswerFeatures(PracticeServer& server) {
#define FEATURE(name)                 \
  void Answer##name(PracticeServer&); \
  Answer##name(server)
  FEATURE(Adventures);
  FEATURE(Arena);
  FEATURE(Bag);
  FEATURE(Battlefield);
  FEATURE(Chat);
  FEATURE(City);
  FEATURE(Companions);
  FEATURE(DuelBoxes);
  FEATURE(Duels);
  FEATURE(Guides);
  FEATURE(Fashions);
  FEATURE(Friends);
  FEATURE(Guild);
  FEATURE(EnergyTower);
  FEATURE(GuildBoss);
  FEATURE(GuildInvitations);
  FEATURE(GuildDungeon);  // counts the difficulties that the rewards ask for
  FEATURE(Exploration);
  FEATURE(Faction);
  FEATURE(GodBodies);
  FEATURE(Hero);
  FEATURE(Gear);  // changes companions that the hero brings
  FEATURE(Home);
  FEATURE(LineUp);
  FEATURE(Lottery);
  FEATURE(Mail);
  FEATURE(Manual);
  FEATURE(Missions);
  FEATURE(Nest);
  FEATURE(Pages);
  FEATURE(Quests);
  FEATURE(Ranking);
  FEATURE(Realm);  // counts the keys that the rewards ask for
  FEATURE(Relics);
  FEATURE(Rent);
  FEATURE(Stages);  // counts the stars that the rewards ask for
  FEATURE(Chests);
  FEATURE(StageLines);
  FEATURE(Expedition);
  FEATURE(Schedule);
  FEATURE(Signing);  // counts the day, which the others ask for
  FEATURE(Achievements);
  FEATURE(SevenDays);
  FEATURE(Targets);
  FEATURE(Festivals);
  FEATURE(Goals);  // a new day is told first
  FEATURE(PaidSums);
  FEATURE(Rooms);
  FEATURE(Shop);
  FEATURE(Skills);
  FEATURE(Story);
  FEATURE(Strong);
  FEATURE(Titles);  // after those that rewards bring
  FEATURE(Unlock);
  FEATURE(Weapons);
  FEATURE(Wizard);
#undef FEATURE
}
