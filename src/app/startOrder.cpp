#include "app/startOrder.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/userHub.h"

void CreateModules(Client& client) {
  client.Add<Classes>();
  client.Add<clsEventMgr>();
  client.Add<clsUserHub>();
}
