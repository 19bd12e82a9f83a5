#pragma once

#include "base/combatConst.h"
#include "combat/battle/stageFrames.h"
#include "sim/stageFixture.h"

// For the rules of stages: nobody fights, the test says who falls and where the hero stands.
class StageRulesTest : public StageTest {
 protected:
  static constexpr int kOwnStage = 900;

  StageRulesTest() { DEBUG_FLAG().PAUSEAI = true; }

  // The only stages from now on, in scenes 900 and 901 on the training ground. `rows` may use the
  // template `own`.
  void WriteStages(const std::string& rows, const std::string& map = "",
                   const std::string& secondMap = "") {
    const std::string entry =
        "PlayerAppearInfo = { { AreaX = 2048, AreaY = 2048 }, { AreaX = 2048, AreaY = 3000 } },\n";
    Write("stage/stage_cfg",
          "make own = { Name = \"own\", SrcIds = { 900 }, ChapterID = 1, NoMercenary = true },\n"
          "BaseStageCfg = {" +
              rows + "}, ChapterStageCfg = {}");
    Write("maps/900", entry + map);
    Write("maps/901", entry + secondMap);
    Write("map_res_cfg", *client.host.files.Read("script/setting/map_res_cfg.cfg") + R"(
      [900] = { SceneId = 900, SceneType = "关卡场景", MapFile = "maps/field" },
      [901] = { SceneId = 901, SceneType = "关卡场景", MapFile = "maps/field" })");
  }
  clsCombatScene& EnterOwn(const std::string& columns, const std::string& map = "",
                           const std::string& secondMap = "") {
    WriteStages("[900] = own + {" + columns + "}", map, secondMap);
    return EnterStage(kOwnStage);
  }

  static std::size_t MonsterCount() { return ObjsOf(ObjKind::Monster).size(); }
  void Beat(const clsSceneObj& object) {
    simulation().OnObjDie(object.GetObjUid());
    Frames(2);
  }
  void BeatAll() {
    for (const clsSceneObj* const monster : ObjsOf(ObjKind::Monster)) {
      simulation().OnObjDie(monster->GetObjUid());
    }
    Frames(2);
  }
  void PutHero(double x, double z) {
    BoundHero()->SetPosition({x, 0, z});
    Frames(2);
  }

  static bool IsOpen(StageFrames::Slot slot) { return CurBattle()->frames().Get(slot); }
  bool StateHas(std::string_view part, int withinFrames = 150) {
    return FramesUntil([&] { return StateLine().find(part) != std::string::npos; }, withinFrames);
  }
  bool IsBackInCity() {
    return FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); });
  }
};
