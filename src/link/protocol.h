#pragma once

#include "base/messages.h"
#include "base/setting.h"
#include "core/closure.h"
#include "host/link.h"

// The protocol description: the table setting/allpto, which the client and the game server share.
// Its first file tells the form of a row.

// Gives every format to a link, and each message the hook that `hookOf` has for its name.
void RegisterProtocol(Link& link, const Value& allpto, const Closure<Link::Hook(Name)>& hookOf);

// For the table check.
void CheckProtocol(const Table& allpto, const Setting::Complain& complain);
void CheckHandler(Name message, const clsForMaker::Installed& installed, const Value& row,
                  const Setting::Complain& complain);
