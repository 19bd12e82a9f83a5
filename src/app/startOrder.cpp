#include "app/startOrder.h"

#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/extension/sdk.h"
#include "base/extension/traceback.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "launch/launch.h"

void CreateModules(Client& client) {
  client.Add<DebugPrint>();
  client.Add<Classes>();
  client.Add<clsEventMgr>();
  client.Add<clsUserHub>();
  client.Add<EnvSettings>();
  client.Add<Global>();
  client.Add<class Const>();
  client.Add<Setting>();
  client.Add<clsForCaller>();
  client.Add<clsForMaker>();
  client.Add<LoginChoice>();
  client.Add<clsTraceback>();
  client.Add<clsSdkTools>();
  client.Add<Launch>();
}
