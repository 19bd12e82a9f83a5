#include "base/messages.h"

#include "base/client.h"

clsForCaller& for_caller() { return Client::Current().Get<clsForCaller>(); }
clsForMaker& for_maker() { return Client::Current().Get<clsForMaker>(); }

void clsForCaller::Send(Name message, const Args& fields) { host().link.Send(message, fields); }

void clsForMaker::Call(Name message, const Args& fields) {
  const Handler* handler = m_Handlers.Find(message);
  if (!handler) return;
  const Handler call = *handler;  // it may install others
  call(fields);
}
