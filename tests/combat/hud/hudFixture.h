#pragma once

#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/hit/hitFixture.h"
#include "host/gui/buttons.h"

// A fight that is played through its HUD, by fingers and keys.
class HudTest : public HitTest {
 protected:
  clsPlayer& Play(int StageId = kBareStage) {
    BeginPlain(StageId);
    Seconds(0.5);  // taps count again
    return Hero();
  }
  // With skills of the test's own from kSkill on: the first four are on the attack and the three
  // skill buttons.
  clsPlayer& PlayWith(Lines skills) {
    skills.resize(std::max<std::size_t>(skills.size(), 4));
    for (std::string& fields : skills) fields += R"( ActionQueue = { "swing" },)";
    WriteSkills(skills);
    Write("skill_slot", R"(SkillData = { [35010] = {
      BaseSkill = 990001, FirstSkill = 990002, SecondSkill = 990003, ThirdSkill = 990004 } })");
    return Play();
  }
  // In a stage of the test's own, on the training ground.
  void PlayOwnStage(const std::string& columns) {
    std::string table = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
    const std::string_view sheet = "BaseStageCfg = {";
    table.insert(table.find(sheet) + sheet.size(),
                 R"([900] = { Name = "own", SrcIds = { 100 }, )" + columns + "},");
    Write("stage/stage_cfg", table);
    Play(900);
  }

  static BattleHud& Hud() { return CurBattle()->hud(); }
  static clsBattleTouchMgr& Input() { return *CurTouchMgr(); }
  static bool IsShown(Name widget) { return Hud().Find(widget)->IsShown(); }
  static std::string TextOf(Name label) { return Hud().Find<Label>(label)->GetText(); }
  static int SkillCast() {
    return Hero().GetState() == ActState::Skill ? Hero().casting.m_CurSkillInfo->SkillId : 0;
  }

  static Vec2 PlaceOf(Name widget) {
    const Ref<Node> node = Hud().Find(widget);
    return node->ConvertToWorldSpace(node->GetSize().w / 2, node->GetSize().h / 2);
  }
  // Each takes a frame.
  void Down(Vec2 at, int finger = 0) { Feed(input::TouchDown{finger, at.x, at.y}); }
  void Drag(Vec2 to, int finger = 0) { Feed(input::TouchMove{finger, to.x, to.y}); }
  void Up(Vec2 at, int finger = 0) { Feed(input::TouchUp{finger, at.x, at.y}); }
  void Key(int code, bool isDown) { Feed(input::KeyInput{code, isDown}); }
  void Press(int code) {
    Key(code, true);
    Key(code, false);
  }
  void Click(Name widget) { Tap(PlaceOf(widget)); }
  void Feed(const Event& event) {
    client.host.Inject(event);
    Frames();
  }
};
