#include "feature/features.h"

#include "base/client.h"
#include "screen/view/uiMgr.h"

// A line for each file below this folder that has `void AddNAME(Client& client)`, below the heading
// of its theme.
void AddFeatures(Client& client) {
  const Client::Scope scope(client);
#define FEATURE(name)      \
  void Add##name(Client&); \
  Add##name(client)

  // ---- What the others ask, so it comes first
  FEATURE(Unlock);
  FEATURE(CityServices);
  FEATURE(Badges);

  // ---- item
  FEATURE(ItemFrames);
  FEATURE(RewardFrame);
  FEATURE(ItemView);
  FEATURE(BagView);
  FEATURE(TaskBox);

  // ---- quest, and what leads through the first ones
  FEATURE(Quests);
  FEATURE(QuestViews);
  FEATURE(NpcTalk);
  FEATURE(QuestButtons);
  FEATURE(Guides);

  // ---- chat
  FEATURE(Chat);
  FEATURE(Barrage);
  FEATURE(Voice);

  // ---- friend
  FEATURE(Friends);
  FEATURE(PlayerPage);
  FEATURE(PlayerInfo);

  // ---- guild
  FEATURE(Guild);
  FEATURE(GuildInvitations);
  FEATURE(GuildList);
  FEATURE(GuildWishes);
  FEATURE(RuneLab);
  FEATURE(GuildBoss);
  FEATURE(GuildDungeon);
  FEATURE(GuildSpying);
  FEATURE(GuildAdventures);

  // ---- home
  FEATURE(Exploration);
  FEATURE(HomeVisits);
  FEATURE(HomeTown);
  FEATURE(Missions);

  // ---- growth
  FEATURE(Archive);
  FEATURE(Growth);
  FEATURE(Force);
  FEATURE(Companions);
  FEATURE(Figures);
  FEATURE(HeroGear);
  FEATURE(Introductions);
  FEATURE(Relics);
  FEATURE(GodBodies);
  FEATURE(SoulStones);
  FEATURE(Ornaments);
  FEATURE(Bullets);
  FEATURE(Forging);
  FEATURE(Skills);
  FEATURE(Squads);
  FEATURE(Strong);
  FEATURE(WeaponWindow);
  FEATURE(RuneAtlas);
  FEATURE(LineUp);

  // ---- shop
  FEATURE(Shop);
  FEATURE(FashionHouse);
  FEATURE(Mystery);
  FEATURE(Trading);

  // ---- activity
  FEATURE(Schedule);
  FEATURE(Deals);
  FEATURE(Celebration);
  FEATURE(Achievements);
  FEATURE(SevenDay);
  FEATURE(Welfare);
  FEATURE(FirstCharge);
  FEATURE(Festivals);
  FEATURE(Returning);
  FEATURE(MergedServers);
  FEATURE(Christmas);
  FEATURE(Lottery);
  FEATURE(EquipDraws);
  FEATURE(Origin);
  FEATURE(LoginPush);

  // ---- pay
  FEATURE(Orders);
  FEATURE(Cards);
  FEATURE(PaySums);

  // ---- play
  FEATURE(Adventures);
  FEATURE(Expedition);
  FEATURE(GoldTasks);
  FEATURE(Methods);
  FEATURE(Nest);
  FEATURE(OnHook);
  FEATURE(Realm);
  FEATURE(WorldMap);
  FEATURE(Trials);

  // ---- what stands for itself
  FEATURE(Arena);
  FEATURE(Battlefield);
  FEATURE(Faction);
  FEATURE(Fans);
  FEATURE(Mail);
  FEATURE(Manual);
  FEATURE(Notice);
  FEATURE(Ranking);
  FEATURE(SceneLines);
  FEATURE(Settings);
  FEATURE(Team);
  FEATURE(Titles);
#undef FEATURE

  // ---- Views whose work another window does
  UiMgr& views = uiMgr();
  views.Lead("ArmorPreviewView"_n, "ArmorView"_n);
  views.Lead("DramaStageView"_n, "StageView"_n);
  views.Lead("FBExpeditionLevelView"_n, "FBExpeditionView"_n);
  views.Lead("GodBodyDetailView"_n, "GodBodyView"_n, {Value(), true});  // with its pieces
  views.Lead("GuildSelectMercenaryPanel"_n, "ArmingView"_n);
  views.Lead("SelectFactionView"_n, "FactionMainView"_n);
  views.Lead("SettingChangeFrameView"_n, "XSettingMainView"_n);
  views.Lead("SettlementView"_n, "SettlementView1"_n);
  views.Lead("SkillGiftView"_n, "SkillMainView"_n, {Value(), 2});
  views.Lead("SkillView"_n, "SkillMainView"_n, {Value(), 1});
  views.Lead("TaskResultView"_n, "TaskView"_n);
}
