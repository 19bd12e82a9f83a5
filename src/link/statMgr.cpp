#include "link/statMgr.h"

#include "base/client.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/userHub.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/settingDataMgr.h"

namespace {

constexpr double kCheckFps = 20;  // from here down an average is worth telling

int Quality() { return settingDataMgr().SettingData.GetFrameQuality(); }

}  // namespace

int HeroLevelForStat() {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  return hero ? hero->GetByName("Level"_n).Int(1) : 1;
}

bool FpsSamples::Take() {
  const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
  if (!EnvConst().IS_CHECKFPS || !scene || !scene->GetId()) return false;
  sum += host().app.Fps();
  ++count;
  sceneId = scene->GetId().Int();
  return true;
}

clsStatMgr::clsStatMgr() { Client::Current().Provide<StatService>(*this); }

void clsStatMgr::CountFpsInfo() {
  if (!m_Samples.Take() || m_Samples.count % 3 != 0) return;
  if (m_FpsData.contains(Quality()) && m_Samples.Average() > kCheckFps) return;
  CheckSendFpsInfo(m_Samples.Average());
  ClearFpsInfo();
}

void clsStatMgr::CheckSendFpsInfo(double AvgFps) {
  const auto lowest = m_FpsData.find(Quality());
  if (!EnvConst().IS_CHECKFPS || (lowest != m_FpsData.end() && AvgFps >= lowest->second)) return;
  m_FpsData[Quality()] = AvgFps;
  const Value uid = global().GetDevUid();
  for_caller().Send("s_client_stat"_n,
                    {int{kFps}, Table::List({Quality(), AvgFps, HeroLevelForStat()}),
                     Table::List({global().GetDevStr(), uid ? uid.ToText() : ""})});
}

void clsStatMgr::SendGuideStep(bool Finish, int GuideId, int StepId, const std::string& UiViews,
                               const std::string& PopViews) {
  for_caller().Send("s_client_stat"_n,
                    {int{kGuideStep}, Table::List({int{Finish}, GuideId, StepId}),
                     Table::List({UiViews, PopViews})});
}
