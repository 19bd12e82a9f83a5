/*
 * Creates models and effects and moves those that update themselves. Each new node goes into
 * m_Nodes, which Update first thins out and then walks to advance what is left. A model made
 * without sync also waits in m_Loads until FinishLoads ends its load. Clip lengths come from two
 * tables that are read on the first question about them.
 */
#include "host/scene/models.h"

#include <algorithm>
#include <utility>

#include <nlohmann/json.hpp>

#include "host/app.h"
#include "host/standInTable.h"

Models::Models(App& app, Files& files, Sweep& sweep, World& world)
    : m_App(app), m_Files(files), m_Sweep(sweep), m_World(world) {}

Hold<Model> Models::CreateModel(Name path, const std::vector<Name>& clips, bool sync) {
  if (path.Empty()) return {};
  Hold<Model> model(new Model(this, path, clips));
  KeepUpdated(*model);
  if (!sync) {
    model->LoadInBackground();
    m_Loads.push_back(model);
  }
  return model;
}

Hold<Effect> Models::CreateEffect(Name file, Name clip) {
  if (file.Empty() || clip.Empty()) return {};
  Hold<Effect> effect(new Effect(this, file, clip));
  KeepUpdated(*effect);
  return effect;
}

void Models::KeepUpdated(AnimNode& node) {
  // The flag keeps a node from being listed twice, which would advance it twice a frame.
  if (!std::exchange(node.m_IsListed, true)) m_Nodes.emplace_back(&node);
}

void Models::Update(double ms) {
  // Dropping a node also clears its m_IsListed, so a later KeepUpdated can list it again.
  std::erase_if(m_Nodes, [](const Ref<AnimNode>& node) {
    return !node || !(node->m_IsListed = node->IsAutoUpdate());
  });
  const std::size_t count = m_Nodes.size();  // what a handler makes waits for the next frame
  // By index, since a handler may add to m_Nodes and so move its storage.
  for (std::size_t i = 0; i < count; ++i) {
    AnimNode& node = *m_Nodes[i];
    // Asked again here, because a node moved earlier in this pass may have stopped or freed this
    // one.
    if (node.IsAutoUpdate() && !node.IsFreed()) node.Advance(ms);
  }
}

void Models::FinishLoads() {
  // The list is emptied before the first handler runs: a load started by one waits for the next
  // call.
  for (const Ref<Model>& model : std::exchange(m_Loads, {})) {
    if (model && !model->IsFreed()) model->FinishLoad();
  }
}

const NameMap<double>* Models::ClipLengths(Name file) {
  if (!m_ClipLengths) {
    m_ClipLengths.emplace();
    for (const char* table : {"clips.json", "effects.json"}) {
      const auto files = ReadStandInTable(m_App, m_Files, table);
      for (const auto& [listed, clips] : files->items()) {
        NameMap<double>& lengths = (*m_ClipLengths)[listed];
        for (const auto& [clip, ms] : clips.items()) {
          // A length of 0 or less becomes 1 ms. If both tables list the same clip of a file,
          // effects.json wins.
          if (ms.is_number()) lengths[clip] = std::max(ms.get<double>(), 1.0);
        }
      }
    }
  }
  return m_ClipLengths->Find(file);
}
