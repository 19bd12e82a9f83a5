/*
 * Runs short pieces of skill script as a phase of a cast that is under way, and checks either the
 * value they return or the trace they leave on the hero, the hit, the monster or the buttons. The
 * constructor sets up one fight; Answer then brings the hero back to a known start, casts, builds
 * a new hit and runs the script on it. The rows of a table share that fight and Answer resets only
 * part of it, so their order can matter.
 */
#include "combat/ai/monsterAi.h"
#include "combat/skill/skillFixture.h"

// The hero has 30 energy and casts kSkill, with which it has hit a monster 400 ahead and 300 aside.
class SkillFuncsTest : public SkillTest {
 protected:
  SkillFuncsTest() {
    // 技能冷却(990002) sets off this CDEffect, hence the 9 expected on FirstSkillBtn. The third
    // skill's HitSkillEffect returns its level times 10, which counts as a percentage: level 2
    // gives 20, and a damage of 1000 becomes 1200. The combo count is multiplied by 0, so it is
    // asked for without changing the result.
    BeginWith({"", "CDEffect = do 进入冷却(1, 9) end,",
               R"(HitSkillEffect = do
                    设置变量("by", SkillInfo.SkillId)
                    return 伤害加成效果等级() * 10 + 连击次数() * 0
                  end,)"});
    m_Target = &SpawnDummy({300, 400});
    m_Start = Hero().GetPosition();
  }

  Value Answer(const std::string& effects) {
    // Each script needs a cast of its own: one row stores 'text' as a variable of the current
    // skill, and the next row expects to read 0 there.
    CombatMgr::InterruptCurSkill(Hero());
    CoolDowns().ClearAllCD();
    Hero().passives.ResetPassiveSkill();
    // The 指定位置 case moves the hero to 1500, 1600, and the case after it expects the bearing of a
    // target 300 aside and 400 ahead.
    Hero().SetPosition(m_Start);
    // From 30 of 100 both limits are within reach: taking 50 yields only 30, so 30 * 100 + 30 + 0
    // gives 3030, and adding 500 stops at 100.
    Hero().SetOp(30);
    Press(BaseSkill);
    // Drops what the cast itself showed, so that a case sees only the lines of its own script.
    buttons.Shown();

    m_Hit = {};
    m_Hit.Attacker = &Hero();
    m_Hit.DamageId = 1;
    m_Hit.ValueCache = Table();
    // 3 aside and 4 ahead make a 中心距离 of 5; the height of 50 must not count.
    m_Hit.AtkBoxPos = m_Target->GetPosition() + Vec3{3, 50, 4};
    // The values differ so that an answer tells which field it came from: 2 * 100 + 3 * 10 + 4 is
    // the expected 234, to which 目标总数 adds 0.
    m_Hit.HitObjCount = 2, m_Hit.CurHitTime = 3, m_Hit.MissileSerialNum = 4, m_Hit.ComboNum = 5;
    SkillContext context{Hero(), *m_Target, SkillInfo::kTable.At(kSkill), m_Hit};
    Lines mistakes;
    // The script is read as a field of a table, and whatever the reader objects to lands in
    // mistakes, so a misspelt row fails here as well as by its answer.
    const Table read = ReadTable({{"effects", "phase = do " + effects + " end"}}, mistakes);
    EXPECT_THAT(mistakes, IsEmpty());
    return SkillRule(read["phase"])(context);
  }

  clsMonster* m_Target;
  Vec3 m_Start;
  // A member, because some cases look at what the script wrote into it after Answer has returned.
  HitInfo m_Hit;
};

TEST_F(SkillFuncsTest, EachGivesItsAnswer) {
  const Value nothing;
  const struct {
    std::string before, question;
    Value answer;
  } cases[] = {
      {"", "当前能量() + 最大能量()", 130},
      {"", "检查能量(30) and not 检查能量(31)", true},
      {"", "扣除能量(50) * 100 + 使用前能量() + 扣除能量(5)", 3030},
      {"添加能量(500)", "当前能量()", 100},
      {"", "是否在冷却中(990002)", false},
      {"指定技能进入冷却(990002, 1, 5)", "是否在冷却中(990002)", true},
      {"技能冷却(990002)", "是否在冷却中(990002)", true},

      {"设置变量('a', nil, 2); 设置变量('a', nil, 2)", "读取变量('a')", 4},
      {"设置变量('a', 5, 2)", "读取变量('a') + 读取变量('b') + 读取当前技能变量('a')", 5},
      {"设置当前技能变量('a', 'text')", "读取当前技能变量('a')", "text"},
      {"", "读取当前技能变量('a')", 0},
      {"", "只触发一次() and not 只触发一次(1) and 只触发一次('other')", true},
      {"", "触发次数限制(2) and 触发次数限制(2) and not 触发次数限制(2)", true},
      {"", "概率(100) and not 概率(0)", true},
      {"", "概率取值({ 7 }) + 概率取值({}) + 概率取值({ { 5, 0 }, { 90, 3 } })", 97},
      {"是否特殊效果冷却(Hitter, 'k', 5)", "是否特殊效果冷却(Hitter, 'k', 5, true)", true},
      {"", "是否特殊效果冷却(Hitter, 'k', 5)", false},
      {"触发技能效果(990003, '受击技能效果', { a = 1 })", "读取变量('by') + 读取变量('a')", 990004},
      {"触发技能效果(990003, '技能开始效果')", "读取变量('by')", 0},
      {"", "是否前摇结束()", false},

      {"减生命()", "HitInfo.Damage", 1000},
      {"设置伤害倍率(250); 减生命()", "HitInfo.Damage", 2500},
      {"改变伤害类型(4); 伤害参数('固定伤害', 500); 伤害参数('?', 9); 减生命()", "HitInfo.Damage",
       500},
      {"改变伤害类型(5); 伤害参数('目标生命百分比', 2); 减生命()", "HitInfo.Damage", 2000},
      {"设置造成伤害加成技能(990003, 1, 2); 设置造成伤害加成技能(990003, 1, 3); 减生命()",
       "HitInfo.Damage", 1200},
      {"设置造成伤害加成技能(990003, 2); 减生命()", "HitInfo.Damage", 1000},
      {"", "连击次数()", 5},

      {"", "是否有复制技能() or 返回复制buff()", nothing},
      {"记录复制技能(); 记录复制buff(9)", "是否有复制技能() + 返回复制buff()", 990010},

      {"", "是否敌人() and 是否主角(Attacker) and not 是否主角(Hitter)", true},
      {"", "是否击中某人() or 是否箭矢结束() or 合击技能中() or 是否符合切换造型()", false},
      {"", "获取攻击(Attacker) + 获取法强(Attacker)", 1600},
      {"", "是否是切换技能(990001) and not 是否是切换技能(990002)", true},
      {"", "中心距离()", 5},
      {"", "目标距离() + 目标距离(Hitter, Hitter)", 500},
      {"", "获取位置(Hitter)[1] - 获取位置(Attacker)[1]", 300},
      {"", "目标总数() + 箭矢命中数量() * 100 + 子弹命中次数() * 10 + 获取子弹编号()", 234},
      {"", "获取目标职业(Hitter)", "无"},
      {"", "获取命中来源() or 是否在竞技场() or 是否正在施放技能(7)", nothing},
      {"", "是否怪物ID(Hitter, 1) and 是否佣兵ID(Attacker, 35010)", true},
      {"", "是否怪物ID(Attacker, 35010) or 是否佣兵ID(Hitter, 1)", nothing},
      {"", "是否正在施放技能(990001) and 是否技能({ 7, 990001 }) and not 是否技能(7)", true},
      {"", "是否副本刚开始() and not 是否副本刚开始(-1) and 是否拥有控制权(Hitter)", true},
      {"", "竞技场护盾系数() + 宝石加值(1)", 50},
      {"", "是否是锁定目标(Attacker)", false},

      {"扣除生命(1)", "最大生命() - 当前生命() + 精通等级()", 0},
      {"", "是否有状态(Attacker, '技能') and not 是否有状态(Hitter, '技能')", true},
      {"减生命(0, 0, 100)", "是否暴击() and 是否箭矢ID(0) and not 是否箭矢ID(1002)", true},
      {"", "当前攻击盒索引(2) or 本地受击表现()", nothing},
      {"", "佣兵伤害被动检测() + 佣兵受伤被动检测() + 佣兵额外暴击检测()", 2},
      {"", "天赋加成测试(261)", false},
      {"魔血充能(70); 魔血充能(70)", "魔血充能() - 魔血充能(-500)", 100},
      {"", "获取buff时间内伤害值()", 0},
  };
  // A row that joins questions with "or" and expects false or nothing checks them all, since one
  // that held would change the answer.
  for (const auto& c : cases) {
    const Value answer = Answer(c.before + " return " + c.question);
    // Comparing texts lets one table hold numbers, booleans, strings and the empty Value.
    EXPECT_EQ(answer.ToText(), c.answer.ToText()) << c.before << " " << c.question;
  }
}

TEST_F(SkillFuncsTest, EachLeavesItsMark) {
  clsPlayer& hero = Hero();
  // The check runs only after Answer, when the parameter is gone, so it keeps its own copy of the
  // lines.
  const auto shows = [&](Lines lines) { return [=, this] { return buttons.Shown() == lines; }; };
  const std::pair<std::string, std::function<bool()>> cases[] = {
      {"初始充能冷却次数('FirstSkillBtn', 3)", shows({"count FirstSkillBtn 3"})},
      {"技能冷却(990002); 进入冷却(1, 2)",
       shows({"ring FirstSkillBtn 9 9 masked", "ring BaseSkillBtn 2 2 masked"})},
      {"技能基础伤害Id(7)", [&] { return m_Hit.UpgradeSkillId == 7; }},
      {"设置受到伤害加成技能(990003, 2)",
       [&] { return hero.passives.SkillOnTakeDamage.at(0).isSwapped; }},
      {"设置连击伤害加成技能(990003, 1, 4)",
       [&] { return hero.passives.SkillOnCombo.at(0).level == 4; }},
      {"添加公用技能(990002, 5, 1); 添加公用技能(990002, nil, 3)",
       [&] {
         // A second call for the same skill must not add a second entry, and the 5 and 1 of the
         // first call do not survive it.
         const auto& lent = hero.casting.m_ExSkillData;
         return lent.size() == 1 && lent[0].SkillCd == 10 && lent[0].MaxCount == 3;
       }},
      {"使用复制技能()", [&] { return hero.casting.m_IsUseCopySkill; }},
      {"设置狐狸子弹CD(20)", [&] { return hero.OldBulletCDTime == 20; }},
      {"重置狐狸子弹CD()", [&] { return hero.OldBulletCDTime == 0; }},
      {"指定位置(1500, 1600)",
       [&] {
         return hero.GetPosition() == Vec3{1500, 0, 1600};
       }},
      {"朝向目标(Hitter)",
       [&] { return std::abs(hero.GetRotationY() - Const::PI - std::atan2(3, 4)) < 1e-6; }},
      {"播放动作(Hitter, 'angry')",
       [&] { return m_Target->GetActionComp().GetCurAction() == Name("angry"); }},
      {"动作帧跳转(25)", [&] { return FramesUntil([&] { return hero.IsIdle(); }, 8); }},
      {"发布事件('Step', 7, 15)",
       [&] {
         // The delay of 15 has to end between 0.45 and 0.55 seconds from now. Time passes only
         // inside this check, so the first look must find nothing yet.
         Seconds(0.45);
         const bool hasWaited = Steps().empty();
         Seconds(0.1);
         return hasWaited && Steps() == Lines{"7"};
       }},
      {"设置AI锁定目标(Hitter, Attacker)",
       [&] { return m_Target->GetAiMgr()->targets.LockTargetUid == hero.GetObjUid(); }},
      {"设置AI锁定目标(Hitter, -1)",
       [&] { return m_Target->GetAiMgr()->targets.LockTargetUid == AiTargets::kKeepTarget; }},
      {"中断连击({ 7, 1001 })", [&] { return hero.chains.FindTheRightSkillId(1001) == 1001; }},
  };
  // Starts a chain for the 中断连击 case at the end of the table to break.
  hero.chains.OnCast(SkillInfo::kTable.At(1001), {});
  for (const auto& [effects, holds] : cases) {
    Answer(effects);
    EXPECT_TRUE(holds()) << effects;
  }
}

TEST_F(SkillFuncsTest, AnAiIsAskedForTheSkillsOfItsGroup) {
  DEBUG_FLAG().PAUSEAI = false;
  m_Target = &Spawn(kDuellist, {0, 400});
  // The AI needs time to choose, so the questions wait until it has a current skill. Answer then
  // uses the new m_Target as Hitter.
  ASSERT_TRUE(FramesUntil([&] { return m_Target->GetAiMgr()->GetCurSkill() != nullptr; }));
  EXPECT_TRUE(Answer("return 是否拥有AI技能(Hitter, 10160)"));
  EXPECT_FALSE(Answer("return 是否拥有AI技能(Hitter, 1001) or 是否拥有AI技能(Attacker, 10160)"));
}
