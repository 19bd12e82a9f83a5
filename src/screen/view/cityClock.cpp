#include "screen/view/cityClock.h"

#include "base/client.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/hudUnits.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

CityClock::CityClock() { Client::Current().Provide<ClockCity>(*this); }

bool CityClock::IsAway() const { return sceneMgr().GetCurScene() && !sceneMgr().IsMainScene(); }

bool CityClock::IsFuncOpen(int id) const {
  return Client::Current().Get<FuncOpenService>().IsFuncOpen(id);
}

bool CityClock::IsLoginActivityOpen(int id) const {
  return Client::Current().Get<ActivityService>().IsCheckActivityStatusById(id);
}

bool CityClock::HasNotice(Name key) const { return SceneUnitMgr().GetNoticeUnitByKey(key).Alive(); }

void CityClock::AddNotice(Name key, Name icon, double endTime, Closure<void()> onTap) {
  SceneUnitMgr().AddNoticeUnit(key,
                               {.IconRes = icon, .EndTime = endTime, .Callback = std::move(onTap)});
}

void CityClock::RemoveNotice(Name key) { SceneUnitMgr().RemoveNoticeUnit(key); }
void CityClock::ShowFBSecretView() { uiMgr().ShowFBSecretView(); }
