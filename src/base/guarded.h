#pragma once

#include <exception>

void ReportFault(const std::exception& error);  // to the error hook of the current client

// One fault stays one fault: an error ends only this call and is reported. Tells whether the call
// ran to its end, and costs nothing when it does.
template <class Call>
bool Guarded(Call&& call) {
  try {
    call();
    return true;
  } catch (const std::exception& error) {
    ReportFault(error);
    return false;
  }
}
