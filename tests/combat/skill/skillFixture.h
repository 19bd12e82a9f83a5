#pragma once

#include "combat/hit/hitFixture.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/coolDownComp.h"
#include "combat/skill/skillButtons.h"
#include "record/userMgr.h"

// Buttons that write down what they are to show, such as "ring FirstSkillBtn 8 8 masked".
class NotedButtons : public SkillButtons {
 public:
  Lines Shown() { return std::exchange(m_Shown, {}); }  // since the last look

  void SkillCoolDown(Name button, double left, double total, Ring ring) override {
    const char* const kinds[] = {"masked", "open", "window"};
    Note("ring", {button, left, total, kinds[static_cast<int>(ring)]});
  }
  void SkillCoolDownSubTime(Name button, double left, double total) override {
    Note("set", {button, left, total});
  }
  void SkillCoolDownCount(Name button, int charges) override { Note("count", {button, charges}); }
  void SkillCoolDownBlockBtn(Name button, bool on) override { Note("block", {button, on}); }
  void ChangeSkillBtnIcon(SkillSlot slot, Name icon) override {
    Note("icon", {ButtonOf(slot), icon});
  }
  void ShowExSkillBtn() override { Note("extra", {}); }
  bool IsSkillBtnDown(SkillSlot slot) const override { return held == slot; }
  void NextFuncOnBtnUp(SkillSlot, Closure<void(double)> action) override { release = action; }

  std::optional<SkillSlot> held;
  Closure<void(double)> release;

 private:
  void Note(std::string line, const Args& values) {
    for (const Value& value : values) line += " " + value.ToText();
    m_Shown.push_back(line);
  }

  Lines m_Shown;
};

// A fight in which the hero has skills of the test's own: kSkill and the three after it on its
// first four buttons. A phase tells that it has run with 发布事件("Step", "a text").
class SkillTest : public HitTest {
 protected:
  using Result = CombatMgr::CastResult;
  using enum SkillSlot;

  clsPlayer& BeginWith(Lines skills) {
    skills.resize(std::max<std::size_t>(skills.size(), 4));
    for (std::string& fields : skills) {
      if (fields.find("ActionQueue") == fields.npos) fields += R"( ActionQueue = { "swing" },)";
    }
    WriteSkills(skills);
    Write("skill_slot", R"(SkillData = { [990] = {
      BaseSkill = 990001, FirstSkill = 990002, SecondSkill = 990003, FinalSkill = 990004,
      PassiveSkill = 990004 } })");
    BeginPlain();
    Frames(3);  // the server tells the talents of the form that it came in
    Hero().SetUseMid(990);
    Give(Hero(), {{"OpTimeRe", 0}});
    client.Provide<SkillButtons>(buttons);
    UserMgr().RegisterEvent("Step");
    UserMgr().AddEvent("steps", {"Step"},
                       [this](const Raised& step) { m_Steps.push_back(step[0][1].ToText()); });
    return Hero();
  }

  static Result Press(SkillSlot slot) { return CombatMgr::CastSkill(Hero(), slot); }
  static int CastLast() { return Hero().casting.m_CurSkillInfo->SkillId; }
  static clsCoolDownComp& CoolDowns() { return *Hero().GetCompObj<clsCoolDownComp>(); }
  void AwaitRecovery() {
    ASSERT_TRUE(FramesUntil([] { return Hero().progress.InBackwave(); }));
  }
  void AwaitEnd() {
    ASSERT_TRUE(FramesUntil([] { return Hero().GetState() != ActState::Skill; }));
  }
  Lines Steps() { return std::exchange(m_Steps, {}); }  // since the last look

  NotedButtons buttons;

 private:
  Lines m_Steps;
};
