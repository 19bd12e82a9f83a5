#include "app/startOrder.h"

#include "app/game.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/extension/notification.h"
#include "base/extension/sdk.h"
#include "base/extension/snapshot.h"
#include "base/extension/traceback.h"
#include "base/extension/video.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/runTimeLog.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "launch/launch.h"

void CreateModules(Client& client) {
  client.Add<clsRunTimeLog>();
  client.Add<DebugPrint>();
  client.Add<clsForCaller>();
  client.Add<clsForMaker>();
  client.Add<EnvSettings>();
  client.Add<Global>();
  client.Add<class Const>();
  client.Add<clsCallout>();
  client.Add<Setting>();
  client.Add<Classes>();
  client.Add<clsEventMgr>();
  client.Add<clsUserHub>();

  client.Add<LoginChoice>();
  client.Add<RunningStage>();
  client.Add<NotifyTimes>();
  client.Add<ClockCity>();
  client.Add<clsTraceback>();
  client.Add<clsSdkTools>();
  client.Add<clsSnapshot>();
  client.Add<clsNotification>();
  client.Add<clsVideoMgr>();
  client.Add<clsTimeMgr>();

  client.Add<Launch>().EnterGame = [] { game().Enter(); };
  client.Add<Game>();
}
