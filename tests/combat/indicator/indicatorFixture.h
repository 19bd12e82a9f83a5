#pragma once

#include <filesystem>

#include "combat/fightFixture.h"
#include "combat/indicator/indicators.h"
#include "world/overhead/hpStrandComp.h"

class IndicatorTest : public FightTest {
 protected:
  static constexpr int kBoss = 4;

  // Stands still and shows its bar, with a health of 1000.
  clsMonster& SpawnShown(const Vec2& offset = {0, 150}, int Id = kMelee) {
    clsMonster& monster = SpawnDummy(offset, Id);
    Give(monster, {{"MaxHp", 1000}, {"Hp", 1000}});
    RevealIndicators(monster);
    Frames();
    return monster;
  }
  static Ref<Node> PanelOf(const clsSceneObj& object) {
    return object.GetCompObj<clsHpStrandComp>()->GetPanel();
  }
  void Remove(const clsSceneObj& object) {
    Cur3DScene()->DelSceneObjByUid(object.GetUid());
    Frames();
  }

  // What shows below a node, from back to front: texts, pictures by their files, bars with their
  // values as "red 70".
  static Lines Seen(const Ref<Node>& node) {
    if (!node->IsVisible()) return {};
    Lines seen;
    if (const Ref<Label> label = node->As<Label>()) seen.push_back(label->GetText());
    if (const Ref<Sprite> sprite = node->As<Sprite>()) {
      seen.push_back(std::filesystem::path(sprite->GetTexture().Str()).stem());
    }
    if (const Ref<ProgressBar> bar = node->As<ProgressBar>()) {
      seen.back() += " " + std::to_string(std::lround(bar->GetValue()));
    }
    for (const Ref<Node>& child : node->Children()) {
      std::ranges::copy(Seen(child), std::back_inserter(seen));
    }
    return seen;
  }
  Lines Seen() { return Seen(client.host.gui.GetRoot()); }

  // Those of one file that stand in the world.
  std::vector<AnimNode*> InWorld(Name file) {
    std::vector<AnimNode*> found;
    for (SceneNode* const child : client.host.world.Current()->Children()) {
      auto* const node = dynamic_cast<AnimNode*>(child);
      if (node && node->File() == file) found.push_back(node);
    }
    return found;
  }
};
