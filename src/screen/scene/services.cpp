#include "screen/scene/services.h"

#include "base/client.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/view/views.h"

DramaService& drama() { return Client::Current().Get<DramaService>(); }
GuideService& guide() { return Client::Current().Get<GuideService>(); }
ExBtnService& exbtnMgr() { return Client::Current().Get<ExBtnService>(); }
NpcTalkService& npcTalk() { return Client::Current().Get<NpcTalkService>(); }
StatService& StatMgr() { return Client::Current().Get<StatService>(); }
SceneObjFactory& sceneObjFactory() { return Client::Current().Get<SceneObjFactory>(); }
SceneVM& sceneVM() { return Client::Current().Get<SceneVM>(); }

void NpcTalkService::MoveToStagePoint(int StageId, Name page) { ShowStageView({StageId, page}); }

std::unique_ptr<clsComp2D> DramaService::NewArmingReadyPanel() { return {}; }
void DramaService::SetFollowNode(const Ref<SceneNode>& Node) { host().camera.SetFollow(Node); }
void DramaService::LookAt(const Vec3& SrcPos, const Vec3& DstPos) {
  host().camera.LookAt(SrcPos, DstPos);
}

std::unique_ptr<clsBaseSceneObj> SceneObjFactory::NewPlayer() {
  return std::make_unique<clsBaseSceneObj>();
}

std::unique_ptr<clsBaseTouchMgr> SceneObjFactory::NewTouchMgr() {
  return std::make_unique<clsBaseTouchMgr>();
}

void SceneObjFactory::DelObj(const Value& Uid) {
  if (clsBase3DScene* const scene = Cur3DScene()) scene->DelSceneObjByUid(Uid);
}
