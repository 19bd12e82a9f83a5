// The hero's way through the story, from the prologue on.

#include "base/const.h"
#include "base/global.h"
#include "base/row/neededRows.h"
#include "base/setting.h"
#include "record/item/itemRow.h"
#include "record/objdata.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"

namespace {

bool IsFinished(const clsUserData& hero, const StoryGroup& group, const Id<StoryRow>& drama) {
  return static_cast<bool>(hero.GetDramaData()[group.ChapterId][drama.Key()]);
}

}  // namespace

// ---- The prologue

void clsUserMgr::AddTempUser(int StageId) {
  const Name sceneShows = CONST()["EVENT_CONST"_n]["ADD_TEMP_USER"_n].AsName();
  RegisterEvent(sceneShows);
  RemoveEvent("AddTempUser"_n);
  AddEvent("AddTempUser"_n, {sceneShows}, [this](const Raised&) { CreateTempHero(); });
  sceneVM().Answer("s_start_chapterstage"_n, {StageId});
}

void clsUserMgr::CreateTempHero() {
  constexpr int kMercenary = 35012, kDrama = 10101, kShapeVer = 1;
  const Value role = objdata::GetRoleCfg(Const::PLAYER_TYPE_ID);
  const Value source =
      ALLSETTING("STAGE_CFG"_n)["BaseStageCfg"_n][role["BornStageId"_n]]["SrcIds"_n][1];
  if (!source) return;
  const Value place = GetMapFile(source)["PlayerAppearInfo"_n][1];
  if (!place) return;

  const Value uid = sceneVM().AllocSceneObjUid(), camp = CONST()["CAMP"_n]["USER1"_n];
  const Table simulated = sceneVM().CreatePlayerByTypeId(Const::PLAYER_TYPE_ID, {{"Camp", camp},
                                                                                 {"Uid", uid},
                                                                                 {"SUid", uid},
                                                                                 {"Name", "测试"},
                                                                                 {"Level", 1},
                                                                                 {"VipLevel", 0},
                                                                                 {"Version", 0}});
  sceneVM().AddSceneObj(place["AreaX"_n].Number(), place["AreaY"_n].Number(), simulated);

  // The role has no name yet: its hero goes by that of the character.
  const Value name = NeededRow<MercenarySheetRow, kMercenary>().fields["Name"_n];
  clsUserData& hero = AddUserData(Table{{"TypeId", Const::PLAYER_TYPE_ID},
                                        {"UseMid", kMercenary},
                                        {"Id", kMercenary},
                                        {"Uid", uid},
                                        {"Name", name},
                                        {"Level", 1},
                                        {"X", place["AreaX"_n]},
                                        {"Y", place["AreaY"_n]},
                                        {"ShapeVer", kShapeVer},
                                        {"WeaponType", "近战"},
                                        {"Camp", camp},
                                        {"TempType", true},
                                        {"DramaId", kDrama},
                                        {"Job", role["Job"_n]},
                                        {"Alias", "zhujue"}});
  HEROUID = uid;
  if (const ItemRow* const weapon = ItemRow::Find(hero.GetByName("BornWeaponId"_n))) {
    const Table held{{"key", weapon->AttachList}, {"value", weapon->ShapeId1}};
    sceneObjFactory().UpdateDynShape(kShapeVer, hero.GetShapeId(), Table::List({held}));
  }
  Show(hero);
}

void clsUserMgr::DelTempUser(const Value& Uid) {
  const Ref<clsUserData> user = m_Records.Find(Uid);
  if (!user || !user->GetTempType()) return;
  m_TempPlayerData.Set(Uid, {});
  m_Records.Destroy(Uid);
}

// ---- Cut-scenes

std::optional<clsUserMgr::DramaPlan> clsUserMgr::GetDramaPlanById(const Value& GroupId) const {
  const StoryGroup* const group = StoryGroup::kTable.Find(GroupId);
  if (!group || !Hero()) return {};
  DramaPlan plan{0, static_cast<int>(group->Dramas.size())};
  for (const auto& drama : group->Dramas) plan.finished += IsFinished(*Hero(), *group, drama);
  return plan;
}

bool clsUserMgr::GetIsPassDramaId(const Value& GroupId) const {
  const std::optional<DramaPlan> plan = GetDramaPlanById(GroupId);
  return plan && plan->finished == plan->all;
}

std::optional<clsUserMgr::DramaPlace> clsUserMgr::GetCurDramaId() const {
  if (!Hero()) return {};
  for (const StoryGroup& group : StoryGroup::kTable) {
    for (const auto& drama : group.Dramas) {
      if (!IsFinished(*Hero(), group, drama)) return DramaPlace{group.ChapterId, drama.Int()};
    }
  }
  return {};
}

void clsUserMgr::PlayOverCurDramaId(int ChapterId, int Id) {
  m_NextDrama = {ChapterId, StoryRow::kTable.At(Id).NextId.Int()};
}

int clsUserMgr::GetLastDramaId() const {
  const StoryGroup* const group = StoryGroup::OfChapter(m_NextDrama.ChapterId);
  return group && GetIsPassDramaId(group->GId) ? group->ChapterId : 0;
}
