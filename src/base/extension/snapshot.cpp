#include "base/extension/snapshot.h"

#include <utility>

#include "base/client.h"
#include "base/setting.h"

namespace {

constexpr int kPictures = 3;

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
  if (m_CurIndex || stageId == 0) return;
  const Value stages = ALLSETTING("STAGE_CFG");
  const Value& index = stages["SnapCfg"][stageId]["Idx"];
  if (!stages["BaseStageCfg"][stageId] || !index) return;
  m_CurIndex = index.Int();
  host().phone.Ask("screenshot", {width, height});
}

void clsSnapshot::ImageScreenshotCallback(int resultCode, const std::string& file) {
  const std::optional<int> index = std::exchange(m_CurIndex, {});
  if (index && resultCode == 1) host().files.Rename(file, FileOf(*index));
}

std::optional<std::string> clsSnapshot::GetStageSnapshotFile(int index) const {
  return host().files.FullPath(FileOf(index));
}

void clsSnapshot::CleanStageSnapshot() {
  for (int index = 1; index <= kPictures; ++index) host().files.Remove(FileOf(index));
}
