/*
 * Feeds the protocol table to a link: records go first, then the messages whose fields may name
 * them, each with its hook.
 */
#include "link/protocol.h"

void RegisterProtocol(Link& link, const Value& allpto, const Closure<Link::Hook(Name)>& hookOf) {
  Assert(allpto.IsTable(), "can not open  ptoconf...... ");
  for (const auto& [name, row] : allpto["TblList"_n]) {
    link.RegisterRecord(name.AsName(), ParseFields(row));
  }
  for (const auto& [key, row] : allpto["ProtoList"_n]) {
    const Name name = key.AsName();
    link.RegisterMessage(name, ParseFields(row), hookOf(name), name == "c_data_merge"_n);
  }
}
