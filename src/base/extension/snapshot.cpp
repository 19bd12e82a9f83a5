/*
 * Takes one picture at a time. StageSnapshot looks up the picture's index for the running stage
 * and asks the phone; the callback then renames the finished file after that index. m_CurIndex
 * links the two steps, and while it is set further requests are ignored.
 */
#include "base/extension/snapshot.h"

#include <utility>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/row/rowTable.h"
#include "base/setting.h"

namespace {

// Must not be below the highest Idx in the table, or CleanStageSnapshot leaves pictures behind.
constexpr int kPictures = 3;

// The stages of which there is one.
struct SnapshotRow {
  static const RowTable<SnapshotRow> kTable;
  void Read(RowReader& in) { FIELDS(in, Idx); }

  int Idx = 0;  // 0 = none
};
const RowTable<SnapshotRow> SnapshotRow::kTable("setting/stage/stage_cfg", "SnapCfg");

std::string FileOf(int index) { return "stage_snapshot_" + std::to_string(index) + ".jpg"; }

}  // namespace

clsSnapshot& snapshot() { return Client::Current().Get<clsSnapshot>(); }

clsSnapshot::clsSnapshot() {
  host().phone.On("ImageScreenshotCallback", [this](const Args& args) {
    ImageScreenshotCallback(args[0].Int(), std::string(args[1].Text()));
  });
}

void clsSnapshot::StageSnapshot(int width, int height) {
  const int stageId = Client::Current().Get<RunningStage>().GetStageId();
  const SnapshotRow* const row = SnapshotRow::kTable.Find(stageId);
  if (m_CurIndex || !row || row->Idx == 0) return;
  if (!ALLSETTING("STAGE_CFG")["BaseStageCfg"][stageId]) return;
  m_CurIndex = row->Idx;
  host().phone.Ask("screenshot", {width, height});
}

void clsSnapshot::ImageScreenshotCallback(int resultCode, const std::string& file) {
  // The index is cleared whatever the result, so a failed picture does not block the next one. A
  // callback that nobody asked for finds no index and renames nothing.
  const std::optional<int> index = std::exchange(m_CurIndex, {});
  if (index && resultCode == 1) host().files.Rename(file, FileOf(*index));
}

std::optional<std::string> clsSnapshot::GetStageSnapshotFile(int index) const {
  return host().files.FullPath(FileOf(index));
}

void clsSnapshot::CleanStageSnapshot() {
  for (int index = 1; index <= kPictures; ++index) host().files.Remove(FileOf(index));
}
