#include "link/vm.h"

#include "base/global.h"
#include "base/messages.h"
#include "screen/scene/services.h"

void vm::RPC(Name request, const Args& fields) {
  global().IsLocalMode ? sceneVM().Answer(request, fields) : for_caller().Send(request, fields);
}
