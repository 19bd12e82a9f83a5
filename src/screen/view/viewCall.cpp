/*
 * Reads a written view call into a key and its parameters.
 */
#include "screen/view/viewCall.h"

#include "base/row/rowReader.h"
#include "screen/view/uiMgr.h"

ViewCall::ViewCall(const Value& written)
    : key(written.IsTable() ? written[1].AsName() : written.AsName()) {
  for (const auto& [place, value] : written) {
    if (place != 1) params.push_back(value);
  }
}

void ViewCall::Read(RowReader& in) {
  *this = ViewCall(in.Here());
  // The lambda copies the key, so the check does not depend on this object staying in place.
  in.CheckLater([key = key] { return uiMgr().Has(key) ? "" : "no window " + key.Str(); });
  if (in.Here().IsTable()) in.IgnoreRest();
}
