/*
 * Keeps one LoginData per client and offers it as LoginChoice.
 */
#include "screen/view/loginData.h"

#include "base/client.h"

LoginData& loginData() { return Client::Current().Get<LoginData>(); }

LoginData::LoginData() { Client::Current().Provide<LoginChoice>(*this); }
