#include "base/userHub.h"

#include "base/client.h"

clsUserHub& UserHub() { return Client::Current().Get<clsUserHub>(); }
