#pragma once

#include "combat/ai/auto/autoFightComp.h"
#include "combat/hud/hudFixture.h"
#include "drama/dramaPlayer.h"

// Cut-scenes in a fight.
class DramaTest : public HudTest {
 protected:
  // A cut-scene of the test's own, with its records as in a file.
  void Film(const std::string& name, const std::string& records) {
    Write("dramas/" + name, "return {" + records + "}");
  }
  void Start(const std::string& name) {
    dramaPlayer().PlayDrama(name, [this, name] { ended.push_back(name); });
  }
  void Start(const std::string& name, const std::string& records) {
    Film(name, records);
    Start(name);
  }
  void Skip() {
    if (Shows("跳过")) Tap("跳过");
  }

  // All that a cut-scene takes from the player.
  static std::string Controls() {
    const clsCombatScene& battle = *CurBattle();
    const auto* const autoFight = Hero().GetCompObj<clsAutoFightComp>();
    const Vec3 camera = host().camera.GetInfo(), offset = host().camera.GetOffset();
    return Line(
        "controls",
        {Input().IsEnableTouch(), battle.GetUiLayer("UI")->IsVisible(),
         battle.GetUiLayer("DRAMA")->Children().size(),
         battle.GetUiLayer("NOTICE")->Children().size(), battle.loop.IsHeld(), battle.ai.IsAiStop(),
         !autoFight || autoFight->IsStopped(), Hero().limit.IsOn("Drama"), Hero().GetNoHurt(),
         host().time.GetTimeScale(), host().camera.GetFollow() == Hero().GetEntity(),
         math::Round(camera.x, 3), math::Round(camera.y, 3), math::Round(camera.z, 3),
         offset.ToList(), host().render.clipByHeroDistance});
  }

  Lines ended;  // by their names
};
