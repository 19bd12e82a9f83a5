#include "sim/localSim.h"

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffRpc.h"
#include "core/tableTools.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "sim/simBuffHooks.h"
#include "world/kind/triggerRow.h"

namespace {

void TellClient(Name message, const Args& fields) { serverMessages().HandleLocal(message, fields); }

void AnnounceHero(const Vec2& place) {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero || global().Hero) return;
  TellClient("c_create_player_ver"_n,
             {hero->GetUid(), place.x, place.y, hero->GetDataVer(), hero->GetShapeVer(),
              hero->GetWeaponType(), hero->GetCamp()});
}

}  // namespace

LocalSim::LocalSim() {
  Client::Current().Provide<SceneVM>(*this);
  Client::Current().Provide<Simulation>(*this);
}

SimScene& LocalSim::Scene() {
  Assert(m_Scene.has_value(), "no simulated scene");
  return *m_Scene;
}

bool LocalSim::IsPlaying() const { return m_Scene && global().IsLocalMode; }

// Far above the uids of a server, and not soon the same again: the client's records outlast scenes.
double LocalSim::NextSceneUid() {
  constexpr int kFirst = 1'000'000'000, kStep = 100'000, kScenes = 10'000;
  return kFirst + kStep * (m_Scenes++ % kScenes);
}

void LocalSim::EnterScene(const Value& SceneId) {
  m_Scene.emplace(SceneId, NextSceneUid());
  Closure<void()> onArrival = std::exchange(m_OnArrival, {});
  if (!global().IsLocalMode) return;
  m_Scene->AddMapNpcs();
  if (sceneMgr().IsCurScene("MiniScene")) m_Scene->AddMapMonsters(UserMgr().HEROUID);
  m_Scene->Watch("client"_n, TellClient);
  if (onArrival) m_Timers.Create("Arrive"_n, 0, false, std::move(onArrival));
}

void LocalSim::LeaveScene() {
  m_Timers.ClearAll();
  m_Traps.Clear();
  if (m_Stage) m_Stage->EndPart();
  if (!m_Scene) return;
  for (const auto& [uid, object] : table::clone(m_Scene->AllSceneObjs())) {
    if (uid != UserMgr().HEROUID) m_Scene->DelSceneObj(uid);
  }
  m_Scene.reset();
}

void LocalSim::ClearData() {
  ResetStage();
  m_OnArrival = {};
}

void LocalSim::Answer(Name request, const Args& fields) {
  if (request == "s_start_chapterstage"_n) return StartStage(fields[0], fields[1]);
  if (request == "s_init_born_pos"_n) return PlaceHeroForDrama(fields[0]);
  if (request == "s_get_sync_attr"_n) {
    return TellClient("c_peak_attr"_n, {fields[0], stage::InstMgr().GetCurrentId(), Table()});
  }
  if (request == "s_add_buff"_n)
    return AnswerAddBuff(ToObjUid(fields[0]), fields[1].Int(), fields[2]);
  if (m_Scene && m_Scene->Answer(TellClient, request, fields)) return;
  LogMessage(request, fields, false);
}

// ---- Objects

Table LocalSim::CreatePlayerByTypeId(int TypeId, const Table& Oci) {
  return Scene().CreatePlayerByTypeId(TypeId, Oci);
}

void LocalSim::AddSceneObj(double X, double Y, const Table& object) {
  Scene().AddSceneObj({X, Y}, object);
}

ObjUid LocalSim::CreateMonsterById(const Summon& summon) {
  if (!IsPlaying()) return 0;
  const Table monster = m_Scene->CreateMonsterById(summon, UserMgr().HEROUID);
  m_Scene->Announce(monster);
  return ToObjUid(monster["Uid"_n]);
}

ObjUid LocalSim::AddNpc(const Summon& npc) {
  if (!IsPlaying()) return 0;
  const Table object = m_Scene->CreateNpcById(npc);
  m_Scene->Announce(object);
  return ToObjUid(object["Uid"_n]);
}

void LocalSim::Clean(Name Kind, int Id) {
  if (!IsPlaying()) return;
  for (const auto& [uid, object] : table::clone(m_Scene->AllSceneObjs())) {
    if (object["Kind"_n] != Kind || object["Id"_n] != Id) continue;
    CreateDropItems(ToObjUid(uid));  // it has taken its share of them
    OnObjDie(ToObjUid(uid));         // so that nothing waits for it
  }
}

ObjUid LocalSim::CreateTrap(int TriggerId, const Vec2& place, ObjUid Owner, int SkillId) {
  if (!IsPlaying()) return 0;
  const ObjUid uid = ToObjUid(m_Scene->AddTrigger(TriggerId, {.centre = place}, {}));
  m_Traps.Add({uid, &TriggerRow::kTable.At(TriggerId), place, Owner, SkillId});
  return uid;
}

bool LocalSim::AddMonsterByAreaId(int AreaId, const AreaCall& call) {
  return Part() && Part()->AddMonsterByAreaId(AreaId, call);
}

void LocalSim::PlaceHeroForDrama(const Value& DramaId) {
  const StoryRow* const drama = StoryRow::kTable.Find(DramaId);
  if (!drama || !drama->X || !drama->Y || drama->SrcId.Key() != Scene().GetId()) return;
  TellClient("c_nobj_teleport"_n, {UserMgr().HEROUID, *drama->X, *drama->Y, drama->Face, 0});
}

// ---- What befalls them

void LocalSim::OnHpChange(ObjUid Uid, double Hp, double MaxHp) {
  if (Part() && MaxHp > 0) Part()->OnHpChange(Uid, Hp / MaxHp * 100);
}

void LocalSim::OnNoHp(ObjUid Uid) {
  if (m_Stage) m_Stage->OnNoHp(Uid);
}

void LocalSim::CreateDropItems(ObjUid Uid) {
  if (Part()) Part()->CreateDropItems(Uid);
}

void LocalSim::OnObjDie(ObjUid Uid) {
  OnNoHp(Uid);
  const Value object = IsPlaying() ? m_Scene->AllSceneObjs()[Uid] : Value();
  if (object && object["Kind"_n] != "Player"_n) m_Scene->DelSceneObj(Uid);
}

void LocalSim::SetReborn() {
  if (m_Stage) m_Stage->SetReborn();
}

bool LocalSim::LeavesToClients(int BuffId, Name hook) const {
  return IsLeftToClients(BuffId, hook);
}

// ---- The stage

// One that no server knows of, such as the prologue.
void LocalSim::StartStage(const Value& StageId, const Value& DramaId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row) Fail("no stage " + StageId.ToText());
  Travel(row->SrcIds.front().Int(), [this, row, drama = DramaId.Int()] {
    TellClient("c_stage_enter"_n,
               {row->id, AllocSceneObjUid(), row->Level, TimeMgr().GetTime(), drama, 0});
  });
}

void LocalSim::GoToNextPart(int SceneId) {
  Travel(SceneId, [&row = m_Stage->Row()] {
    TellClient("c_switch_scene"_n, {row.id, stage::InstMgr().GetStageUid(), row.Level});
  });
}

void LocalSim::Travel(int SceneId, Closure<void()> onArrival) {
  const Vec2 entry = SimScene::EntryOf(SceneId);
  m_OnArrival = [entry, then = std::move(onArrival)] {
    AnnounceHero(entry);
    then();
  };
  TellClient("c_enter_place"_n, {NextSceneUid(), entry.x, entry.y, SceneId, 1});
}

void LocalSim::OnObjEnter(const StageRow& stage, int Level, bool isReentry) {
  if (!IsPlaying()) return;
  if (!isReentry || !m_Stage) m_Stage.emplace(stage);
  SwitchScene(stage, Level);
}

void LocalSim::SwitchScene(const StageRow& /*stage*/, int Level) {
  if (!IsPlaying() || !m_Stage || Part()) return;
  m_Stage->BeginPart(*m_Scene, Cur3DScene()->GetId().Int(), Level);
}

void LocalSim::Step() {
  if (m_Scene) m_Traps.Step(*m_Scene);
  if (!m_Stage) return;
  m_Stage->Step();
  // Its result may have ended it. And no scene goes in the middle of its own step.
  const int next = m_Stage ? m_Stage->NextSceneId() : 0;
  if (!next || m_Timers.Has("NextPart"_n)) return;
  constexpr double kRest = 1.5;
  m_Timers.Create("NextPart"_n, kRest, false, [this] {
    if (m_Stage && m_Stage->NextSceneId()) GoToNextPart(m_Stage->NextSceneId());
  });
}

void LocalSim::FinishStage() {
  if (m_Stage) m_Stage->Finish();
}

void LocalSim::ResetStage() {
  m_Stage.reset();
  rank = {};
  opponent = {};
  MonsterDrop = {};
  BossDrop = {};
}

StarConditions LocalSim::StarGet(double Time) const {
  return m_Stage ? m_Stage->StarGet(Time) : StarConditions{1};
}
