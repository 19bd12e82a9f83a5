#include "screen/scene/loadingSteps.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "screen/render/effectRow.h"
#include "screen/render/poolMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/modelSockets.h"
#include "screen/widget/resMgr.h"

void LoadingSteps::Start(const Args& params, const Options& options) {
  m_Options = options;
  m_Params.assign(params.begin(), params.end());
  m_ResList.clear();
  Enter(Phase::Show, 0, 0, 0);
  if (!std::exchange(m_IsHolding, true)) serverMessages().Hold();
}

void LoadingSteps::End() {
  if (std::exchange(m_IsHolding, false)) serverMessages().Release();
}

void LoadingSteps::Enter(Phase phase, double progress, double share, std::size_t count) {
  m_Phase = phase;
  m_ProgressNum = progress;
  m_Share = share;
  m_Count = count;
  m_AddNum = 0;
}

double LoadingSteps::Progress() const {
  if (m_Count == 0) return m_ProgressNum;
  return m_ProgressNum + m_Share * std::min(m_AddNum, m_Count) / m_Count;
}

double LoadingSteps::RoundedProgress() const {
  return m_Phase == Phase::Replay ? std::ceil(Progress()) : Progress();
}

// Whatever fails in a step is done with it: the next frame goes on with the next step. And a
// handler may lead on to another scene, or start anew.
bool LoadingSteps::Step() {
  switch (m_Phase) {
    case Phase::Show: ShowScene(); break;
    case Phase::Preload:
      if (m_AddNum < m_ResList.size()) WarmEntry(m_ResList[m_AddNum++]);
      if (m_AddNum >= m_ResList.size()) StartReplay(80);
      break;
    case Phase::Replay:
      if (m_Options.replaysFrom80) m_ProgressNum = 80;
      ++m_AddNum;
      serverMessages().Replay();
      if (m_Phase == Phase::Replay && global().ProtocolCallBackWaittingList.empty()) {
        Enter(Phase::Done, 100, 0, 0);
      }
      break;
    case Phase::Done: break;
  }
  return m_Phase == Phase::Done;
}

void LoadingSteps::ShowScene() {
  StartReplay(40);
  const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
  scene->OnShow(Args(m_Params));
  if (auto entries = scene->GetPreLoadRes()) {
    m_ResList = std::move(*entries);
    Enter(Phase::Preload, 40, 40, m_ResList.size());
  }
  if (m_Options.materials) PreBuildMaterial();
}

void LoadingSteps::StartReplay(double progress) {
  Enter(Phase::Replay, progress, 20, global().ProtocolCallBackWaittingList.size());
}

void LoadingSteps::WarmEntry(const PreLoadResEntry& entry) const {
  using Type = PreLoadResEntry::Type;
  switch (entry.type) {
    case Type::Monster: {
      const Value row = AttrSheet("MONSTER_CFG"_n, "怪物表"_n)[entry.id];
      LoadingModel(row["ShapeId"_n], row["IsBossHpStrand"_n] ? 1 : m_Options.monsters);
      break;
    }
    case Type::Npc:
      LoadingModel(AttrSheet("NPC_CFG"_n, "NPC_配置表"_n)[entry.id]["ShapeId"_n]);
      break;
    case Type::ShapeId:
      if (m_Options.shapes) LoadingModel(entry.id);
      break;
    case Type::Flash: resMgr().CreateGuiFlash(entry.id); break;
    case Type::Effect:
      if (m_Options.effects) {
        const EffectRow* const row = EffectRow::kTable.Find(entry.id);
        if (row && !row->Path.Empty() && !row->name.Empty()) {
          host().models.CreateEffect(row->Path, row->name);
        }
      }
      break;
  }
}

void LoadingModel(const Value& ModelId, int Num) {
  if (!ModelId) return;
  const Value shape = ALLSETTING("SHAPE_CFG"_n)["ShapeConfig"_n][ModelId];
  if (!shape) Fail("no shape " + ModelId.ToText());
  std::vector<Hold<Model>> models;
  for (int i = 0; i < Num; ++i) {
    models.push_back(
        poolMgr().GetExtCharacter(shape["ModelPath"_n].AsName(), shape["ShapeId"_n].Int(),
                                  {.bForceCreate = true,
                                   .bNotAsync = true,
                                   .DefaultScale = shape["DefaultScale"_n].Number(1)}));
  }
  // Or the first of its kind would read its description in the midst of a fight.
  Client::Current().Get<ModelSockets>().LoadSockets(models.front(),
                                                    shape["ConfigPathName"_n].AsName());
  for (const Hold<Model>& model : models) poolMgr().BackExtCharacter(model);
}

void PreBuildMaterial() {
  Render& render = host().render;
  for (const Name skin : {"skin_alpha"_n, "skin_alpha_add"_n}) {
    render.BuildMaterial(skin);
    render.BuildMaterial(skin, "M_FEATURE0"_n);
  }
  for (const Name plain :
       {"nolight"_n, "nolight_alpha"_n, "nolight_alpha_add"_n, "border"_n, "border_color"_n}) {
    render.BuildMaterial(plain);
  }
}
