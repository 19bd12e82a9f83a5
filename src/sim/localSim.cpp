#include "sim/localSim.h"

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/tableTools.h"

namespace {

void TellClient(Name message, const Args& fields) { serverMessages().Handle(message, fields); }

}  // namespace

LocalSim::LocalSim() { Client::Current().Provide<SceneVM>(*this); }

SimScene& LocalSim::Scene() {
  Assert(m_Scene.has_value(), "no simulated scene");
  return *m_Scene;
}

// Far above the uids of a server, and not soon the same again: the client's records outlast scenes.
double LocalSim::NextSceneUid() {
  constexpr int kFirst = 1'000'000'000, kStep = 100'000, kScenes = 10'000;
  return kFirst + kStep * (m_Scenes++ % kScenes);
}

void LocalSim::EnterScene(const Value& SceneId) {
  m_Scene.emplace(SceneId, NextSceneUid());
  m_IsReborn = false;
  if (!global().IsLocalMode) return;
  m_Scene->AddMapNpcs();
  m_Scene->Watch("client"_n, TellClient);
}

void LocalSim::LeaveScene() {
  if (!m_Scene) return;
  for (const auto& [uid, object] : table::clone(m_Scene->AllSceneObjs())) {
    if (uid != UserHub().HEROUID) m_Scene->DelSceneObj(uid);
  }
  m_Scene.reset();
}

Table LocalSim::CreatePlayerByTypeId(int TypeId, const Table& Oci) {
  return Scene().CreatePlayerByTypeId(TypeId, Oci);
}

void LocalSim::AddSceneObj(double X, double Y, const Table& object) {
  Scene().AddSceneObj({X, Y}, object);
}

void LocalSim::Answer(Name request, const Args& fields) {
  if (request == "s_start_chapterstage"_n) return StartStage(fields[0]);
  if (request == "s_init_born_pos"_n) return PlaceHeroForDrama(fields[0]);
  if (request == "MonsterMove"_n) return Move(fields[0], Vec2::From(fields[2]));
  if (m_Scene && m_Scene->Answer(TellClient, request, fields)) return;
  LogMessage(request, fields, false);
}

void LocalSim::StartStage(const Value& StageId) {
  const Value SceneId = ALLSETTING("STAGE_CFG"_n)["BaseStageCfg"_n][StageId]["SrcIds"_n][1];
  if (!SceneId) Fail("no stage " + StageId.ToText());
  const Vec2 entry = SimScene::EntryOf(SceneId);
  TellClient("c_enter_place"_n, {NextSceneUid(), entry.x, entry.y, SceneId, 1});
}

void LocalSim::PlaceHeroForDrama(const Value& DramaId) {
  const Value drama = ALLSETTING("STAGE_DRAMA_CFG"_n)["BaseDramaCfg"_n][DramaId];
  if (!drama["X"_n]) return;
  const Vec2 place{drama["X"_n].Number(), drama["Y"_n].Number()};
  Move(UserHub().HEROUID, place);
  TellClient("c_nobj_teleport"_n,
             {UserHub().HEROUID, place.x, place.y, drama["Face"_n].Number(), 0});
}

void LocalSim::Move(const Value& Uid, const Vec2& place) {
  const Value object = Scene().AllSceneObjs()[Uid];
  if (object) m_Scene->AddSceneObj(place, object.AsTable());
}
