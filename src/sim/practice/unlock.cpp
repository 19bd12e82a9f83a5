// Which features are open: by level, unless setting/practice opens all of them for a role.

#include <set>

#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

// Keeps for each account the set of feature ids that are open, answers whether one is, and tells
// the client. The constructor fills the set by level, a rise in level adds to it, and
// IsFeatureOpen and the barrier checks read it. Once the state exists, OpenFeature is the way to
// add an id: it also sends the news and raises FeatureOpened. Nothing here takes an id out again.
constexpr int kFeatureOpen = 1;

struct OpenFeatures {
  // What has been open stays so, also where a later package asks for a higher level.
  static constexpr std::string_view kKeptAs = "OpenFeatures";
  // Merges into what the constructor has found by level, so an old save also gains features whose
  // level has since been lowered.
  void Read(RowReader& in) {
    std::set<int> before;
    in.Field("ids", before);
    in.IgnoreRest();
    ids.merge(before);
  }
  void Write(RowWriter& out) const { WRITE_FIELDS(out, ids); }

  explicit OpenFeatures(Account& me) {
    for (const FuncOpenRow& row : FuncOpenRow::kTable) {
      if (IsOpenByLevel(me, row)) ids.insert(row.id);
    }
  }
  std::set<int> ids;
};

void TellFeatures(Account& me) {
  Table features;
  for (const int id : me.State<OpenFeatures>().ids) {
    features.Push(Table{{"id", id}, {"status", kFeatureOpen}});
  }
  me.Send("c_funcopen_list"_n, {features});
}

void OpenByLevel(Account& me, const LevelRose& rise) {
  for (const FuncOpenRow& row : FuncOpenRow::kTable) {
    // The old level is left out and the new one counts: a rise from 9 to 12 opens rows of 10, 11
    // and 12, but not of 9.
    if (row.TeamLvRe > rise.from && row.TeamLvRe <= rise.to) OpenFeature(me, row.id);
  }
}

}  // namespace

bool IsOpenByLevel(const Account& me, const FuncOpenRow& feature) {
  // A TeamLvRe of 0 means that no level opens it, not that it is open from the start.
  return me.role["AllOpen"_n] || (feature.TeamLvRe && feature.TeamLvRe <= me.Get("Level"_n));
}

bool IsFeatureOpen(Account& me, Feature feature) {
  const FuncOpenRow* const row = feature.Row();
  return row && me.State<OpenFeatures>().ids.contains(row->id);
}

std::string BarrierToFeature(Account& me, Feature feature) {
  if (IsFeatureOpen(me, feature)) return {};
  const FuncOpenRow* const row = feature.Row();
  if (row && row->TeamLvRe) return text::Format("%d级开放%s", {row->TeamLvRe, row->name});
  return (row ? row->name : "") + "尚未开放";
}

bool IsClosed(Account& me, Feature feature) {
  const std::string barrier = BarrierToFeature(me, feature);
  if (!barrier.empty()) me.Refuse(barrier);
  return !barrier.empty();
}

void OpenFeature(Account& me, int id) {
  // An id that is in the set already ends here, so neither the client nor the listeners of
  // FeatureOpened hear of it twice.
  if (!me.State<OpenFeatures>().ids.insert(id).second) return;
  me.Send("c_funcopen_info"_n, {id, kFeatureOpen});
  me.server.Raise(me, FeatureOpened{id});
}

void AnswerUnlock(PracticeServer& server) {
  server.OnLogin(TellFeatures);
  server.On(OpenByLevel);
}
