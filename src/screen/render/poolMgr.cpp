#include "screen/render/poolMgr.h"

#include <utility>

#include "base/client.h"
#include "base/global.h"
#include "screen/render/shownScene.h"

PoolMgr& poolMgr() { return Client::Current().Get<PoolMgr>(); }

std::size_t PoolMgr::KeyHash::operator()(const Key& key) const {
  return key.path.Hash() + 2 * static_cast<std::size_t>(key.ShapeId) + key.isCity;
}

Hold<Model> PoolMgr::GetExtCharacter(Name path, int ShapeId, const ModelRequest& request) {
  Entry pooled{.key = {path, ShapeId, !request.clips.empty()}};
  std::vector<Entry>& resting = m_CharacterPool[pooled.key];
  if (IsEnable && !request.bForceCreate && !resting.empty()) {
    pooled = std::move(resting.back());
    resting.pop_back();
  } else {
    const bool atOnce = request.bNotAsync || global().IS_SHOW_LOADING ||
                        Client::Current().Get<ShownScene>().TellsStory();
    pooled.model = host().models.CreateModel(path, request.clips, atOnce);
    if (!pooled.model) return {};
  }

  const Hold<Model> model = pooled.model;
  model->SetPosition({});
  model->SetRotation({});
  model->SetScale(request.DefaultScale);
  model->SetVisible(true);
  model->ShowAllElements();
  model->SetValue("color"_n, {1, 1, 1, 1});
  model->SetAutoUpdate(true);
  if (IsEnable) m_HandedOut[model.Get()] = std::move(pooled);
  return model;
}

void PoolMgr::BackExtCharacter(const Ref<Model>& model) {
  auto handedOut = m_HandedOut.extract(model.Get());
  if (!handedOut) return;
  model->Reset();
  Entry& pooled = handedOut.mapped();
  m_CharacterPool[pooled.key].push_back(std::move(pooled));
}

bool PoolMgr::NeedLoadBoxCharacter(const Ref<Model>& model, bool inFull) {
  const auto handedOut = m_HandedOut.find(model.Get());
  if (handedOut == m_HandedOut.end()) return true;
  const Boxes wanted = inFull ? Boxes::All : Boxes::Some;
  if (handedOut->second.boxes >= wanted) return false;
  handedOut->second.boxes = wanted;
  return true;
}

void PoolMgr::ClearCharacter() {
  m_CharacterPool.clear();
  m_HandedOut.clear();
}

void PoolMgr::SetModelLoadFinishCallback(const Ref<Model>& model, Closure<void()> handler) {
  model->SetLoadFinish(std::move(handler));
}

void PoolMgr::AddModelLoadFinishCallback(const Ref<Model>& model, Closure<void()> handler) {
  model->SetLoadFinish([before = model->GetLoadFinish(), handler = std::move(handler)] {
    if (before) before();
    if (handler) handler();
  });
}
