#include "world/overhead/overhead.h"

#include "base/client.h"

OverheadService& overhead() { return Client::Current().Get<OverheadService>(); }
