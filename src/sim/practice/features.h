#pragma once

class PracticeServer;

// What the practice server answers: a line for each file below this folder that has
// `void AnswerNAME(PracticeServer& server)`, below the heading of its theme.
inline void AnswerFeatures(PracticeServer& server) {
#define FEATURE(name)                 \
  void Answer##name(PracticeServer&); \
  Answer##name(server)

  // ---- What stands for itself
  FEATURE(Arena);
  FEATURE(Bag);
  FEATURE(Battlefield);
  FEATURE(Chat);
  FEATURE(City);
  FEATURE(DuelBoxes);
  FEATURE(Duels);
  FEATURE(Guides);
  FEATURE(Faction);
  FEATURE(FactionBattle);
  FEATURE(Companions);  // changes who there is, which the hero tells
  FEATURE(Fashions);
  FEATURE(Hero);
  FEATURE(Mail);
  FEATURE(Manual);
  FEATURE(PartyBoxes);
  FEATURE(Operator);
  FEATURE(Quests);
  FEATURE(Ranking);
  FEATURE(Rooms);
  FEATURE(Stages);  // counts the stars that the rewards ask for
  FEATURE(Chests);
  FEATURE(StageLines);
  FEATURE(StageMeans);
  FEATURE(Story);
  FEATURE(Unlock);
  FEATURE(WeekTitles);
  FEATURE(Wizard);

  // ---- friend
  FEATURE(Friends);
  FEATURE(Neighbours);
  FEATURE(Pages);

  // ---- growth
  FEATURE(Archive);
  FEATURE(Force);
  FEATURE(Forging);
  FEATURE(GodBodies);
  FEATURE(Gear);  // changes companions that the hero brings
  FEATURE(Guns);
  FEATURE(Bullets);  // for the gun that he has got
  FEATURE(LineUp);
  FEATURE(Machine);
  FEATURE(Ornaments);
  FEATURE(Potential);
  FEATURE(Relics);
  FEATURE(Skills);
  FEATURE(SoulStones);
  FEATURE(Strong);
  FEATURE(Weapons);

  // ---- guild
  FEATURE(Guild);
  FEATURE(GuildBoss);
  FEATURE(GuildBuildings);
  FEATURE(GuildInvitations);
  FEATURE(GuildWishes);
  FEATURE(RuneLab);
  FEATURE(GuildDungeon);  // counts the difficulties that the rewards ask for
  FEATURE(GuildSpying);

  // ---- home
  FEATURE(Visits);
  FEATURE(EnergyTower);
  FEATURE(Exploration);
  FEATURE(Home);
  FEATURE(Missions);
  FEATURE(Rent);

  // ---- play
  FEATURE(Adventures);
  FEATURE(Expedition);
  FEATURE(GoldTasks);
  FEATURE(Nest);
  FEATURE(OnHook);
  FEATURE(Realm);  // counts the keys that the rewards ask for
  FEATURE(TrialCards);

  // ---- shop
  FEATURE(Shop);
  FEATURE(Mystery);
  FEATURE(Trading);

  // ---- activity, after all that the rewards ask for
  FEATURE(Schedule);
  FEATURE(Signing);  // counts the day, which the others ask for
  FEATURE(Deals);
  FEATURE(Achievements);
  FEATURE(SevenDays);
  FEATURE(Targets);
  FEATURE(Festivals);
  FEATURE(MergedServers);
  FEATURE(Christmas);
  FEATURE(Introductions);
  FEATURE(Celebration);
  FEATURE(Returning);
  FEATURE(Goals);  // a new day is told first
  FEATURE(Lottery);
  FEATURE(EquipDraws);
  FEATURE(Origin);

  // ---- pay
  FEATURE(Orders);
  FEATURE(Cards);
  FEATURE(PaySums);

  // ---- After those that rewards bring
  FEATURE(Titles);
#undef FEATURE
}
