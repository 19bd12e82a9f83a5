#include "screen/view/cityClock.h"

#include "base/client.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/hudUnits.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/views.h"

CityClock::CityClock() { Client::Current().Provide<ClockCity>(*this); }

bool CityClock::IsAway() const { return sceneMgr().GetCurScene() && !sceneMgr().IsMainScene(); }

bool CityClock::IsFuncOpen(int id) const {
  return Client::Current().Get<FuncOpenService>().IsFuncOpen(id);
}

bool CityClock::IsLoginActivityOpen(int id) const {
  return Client::Current().Get<ActivityService>().IsCheckActivityStatusById(id);
}

bool CityClock::HasNotice(Name key) const { return SceneUnitMgr().GetNoticeUnitByKey(key).Alive(); }

void CityClock::AddNotice(Name key, double endTime) {
  SceneUnitMgr().AddNoticeUnit(
      key, {.IconRes = "消息图标_双倍秘境", .name = "双倍秘境", .EndTime = endTime, .Callback = [] {
              ShowFBSecretView();
            }});
}

void CityClock::RemoveNotice(Name key) { SceneUnitMgr().RemoveNoticeUnit(key); }
