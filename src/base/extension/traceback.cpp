/*
 * Turns an exception into a text and reports it the first time that text is seen. The hook set in
 * the constructor leads to __G__TRACKBACK__, which adds the place and the list of calls if the
 * error is an AssertError. SendTrackback delivers the text and can be called on its own, with no
 * check for repeats.
 */
#include "base/extension/traceback.h"

#include <algorithm>
#include <vector>

#include "base/client.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/messages.h"
#include "core/text.h"

namespace {

constexpr std::size_t kMaxReport = 4000;  // bytes
constexpr double kTimeOut = 5;

// One line a call, the innermost first. Only that one has a place.
std::string ListCalls(const AssertError& error) {
  const std::string_view function = error.where.function_name();
  int number = 1;
  std::string lines = text::Format("\n\t<%2d> %s:%d in %s",
                                   {number, error.where.file_name(), error.where.line(), function});

  const std::vector<std::string> names = error.calls.Names();
  const auto isRaising = [&](const std::string& name) {
    if (name.empty()) return false;
    // What follows the plain name is spelled in two ways.
    const std::string start = name.substr(0, name.find_first_of("([")) + '(';
    return start.starts_with("AssertError::") || start == "Fail(" || start == "Assert(" ||
           function.find(start) != function.npos;
  };
  for (auto name = std::ranges::find_if_not(names, isRaising); name != names.end(); ++name) {
    const char* line = name->empty() ? "\n\t<%2d> [C] :" : "\n\t<%2d> [C] : in %s";
    lines += text::Format(line, {++number, *name});
  }
  return lines;
}

}  // namespace

clsTraceback::clsTraceback() {
  host().app.hooks.Error = [this](const std::exception& error) { __G__TRACKBACK__(error); };
}

void clsTraceback::__G__TRACKBACK__(const std::exception& error) {
  const auto* raised = dynamic_cast<const AssertError*>(&error);
  std::string text = error.what();
  if (raised) {
    text = text::Format("%s:%d: %s", {raised->where.file_name(), raised->where.line(), text});
  }
  // The key holds the place but not the calls, so the same error reached by another path is not
  // reported again.
  if (!m_Reported.insert(text).second) return;

  const std::string& account = global().LoginAccount;
  SendTrackback((account.empty() ? "--" : account) + ":traceback:\n" + text +
                (raised ? ListCalls(*raised) : ""));
}

void SendTrackback(const std::string& text, bool noGms) {
  host().app.Log(text);
  // The log gets the whole text and the game server up to 4000 bytes; GMSReqClientError cuts its
  // part further.
  const std::string beginning = text.substr(0, kMaxReport);
  if (!noGms) {
    host().app.Guard([&] { vorn_extools::GMSReqClientError({}, {}, kTimeOut, beginning); });
  }
  for_caller().Send("s_lua_error", {beginning});
}
