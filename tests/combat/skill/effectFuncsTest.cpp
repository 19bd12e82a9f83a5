/*
 * Runs snippets of effects as the hit phase of a skill and checks one visible result of each.
 * Stage writes the snippet into the last of four skills, begins a battle and places five dummies,
 * so it comes before everything that uses them. Cast runs that phase on the shared hit, whose
 * target list the effects change, and keeps what the snippet returns. Small views such as Healths
 * or Moved turn the state into text, which lets one table hold many cases; the tests after it deal
 * with timing, immunity and clean-up.
 */
#include "combat/hit/hitFixture.h"
#include "core/math.h"
#include "record/sheetRows.h"
#include "world/component/forceMoveComp.h"
#include "world/kind/clsDropObj.h"

namespace {

// The hero looks along +z at three enemies, with two hurt friends behind it.
class EffectTest : public HitTest {
 public:
  // WriteSkills gets the four in this order, and the snippets call them by number, 990001 to
  // 990004. A change of order in Stage has to be made here as well.
  static constexpr int kTakes10 = kSkill, kGives10 = kSkill + 1, kTakesCount = kSkill + 2,
                       kTested = kSkill + 3;
  static constexpr int kLinkedShape = 1009;

  void Stage(const std::string& effects) {
    WriteSkills({"HitSkillEffect = do 扣除生命(10) end", "HitSkillEffect = do 增加生命(10) end",
                 "HitSkillEffect = do 扣除生命(目标总数()) end",
                 "HitSkillEffect = do " + effects + " end"});
    // The hero's place is the origin of the offsets here and of those that Offset reports.
    start = BeginPlain().GetPosition();
    near = &Stand({0, 200}, kMelee, 300);
    mid = &Stand({400, 400}, kDuellist, 100);
    far = &Stand({0, 900}, kBrute, 200);
    pal = &Stand({0, -300}, kMelee, 900);
    weak = &Stand({0, -1100}, kMelee, 500);
    // Sharing the hero's camp is what makes these two friends.
    for (clsMonster* const ally : {pal, weak}) ally->SetCamp(Hero().GetCamp());
    hit.ValueCache = Table();
    // Effects that pick by position count in this order, and the list keeps it: 指定目标({ 3, 1 })
    // gives "nf", not "fn".
    for (clsMonster* const enemy : {near, mid, far}) hit.TargetList.push_back({enemy, {0, 77, 0}});
  }
  // As the hit phase of a skill of the hero, on the nearest enemy.
  void Cast() { result = SkillInfo::kTable.At(kTested).Run(SkillPhase::Hit, Hero(), *near, hit); }

  // A question mark is a fighter other than the three enemies, such as one that a search by range
  // adds.
  std::string Listed() const {
    std::string names;
    for (const TargetEntry& entry : hit.TargetList) {
      names += entry.Target == near  ? "n"
               : entry.Target == mid ? "m"
               : entry.Target == far ? "f"
                                     : "?";
    }
    return names;
  }
  std::string Count() const { return std::to_string(hit.TargetList.size()); }
  // Stage starts them at 300 100 200 900 500. A 治疗链 with a reach of 1000 heals pal at once and
  // weak, 800 further on, within 30 frames: 910 and 510. With a reach of 700 it ends at pal, and
  // weak stays at 500.
  std::string Healths() const {
    std::string all;
    for (const clsMonster* const one : {near, mid, far, pal, weak}) {
      all += (all.empty() ? "" : " ") + Value(one->GetHp()).ToText();
    }
    return all;
  }
  std::string Offset(const clsSceneObj& object) const {
    const Vec3 way = object.GetPosition() - start;
    return std::to_string(std::lround(way.x)) + "," + std::to_string(std::lround(way.z));
  }
  // Looking along +z is a rotation of pi, so a negative cosine is ahead. 瞬移(100, 0, true, Hitter)
  // ends at 200 - 50 - 100 = 50, since the distance counts from the edge of near, whose radius is
  // 50; with 200 the hero ends behind its start, at -50.
  std::string Moved() const {
    const bool looksAhead = std::cos(Hero().GetRotationY()) < 0;
    return Offset(Hero()) + (looksAhead ? " ahead" : " back");
  }
  // Each entry ends in a blank, so the expected texts do too. An angle of 90 is +x: id 2 at
  // distance 200 gives 2@200,0. Where the lists of angles and distances are too short, 0 is used,
  // which puts the second monster of 命中召唤怪物({ 2, 3 }, { 90 }, { 100 }) right on near, as 3@0,200.
  std::string Summoned() const {
    std::string all;
    for (clsSceneObj* const one : ObjsOf(ObjKind::Monster)) {
      if (one->GetOwner() != Hero().GetObjUid()) continue;
      all += std::to_string(AsFighter(one)->GetId()) + "@" + Offset(*one) + " ";
    }
    return all;
  }
  std::string Result() const { return result.ToText(); }
  std::string Traps() const {
    std::string all;
    for (const clsSceneObj* const trap : ObjsOf(ObjKind::Trigger)) all += Offset(*trap);
    return all;
  }
  std::string State() const { return std::string(StateName(near->GetState()).Text()); }
  // The five dummies of Stage count too, so two summoned monsters make 7.
  std::string Left() const { return std::to_string(ObjsOf(ObjKind::Monster).size()); }
  // A plus is a visible part, a minus one that is hidden but still attached: removing or switching
  // a part leaves it in the list.
  std::string Worn() const {
    std::string all;
    for (const AttachData& item : Hero().attachments.GetItems()) {
      if (item.attach != "base"_n) continue;
      all += std::to_string(item.shapeid) + (item.obj->IsVisible() ? "+" : "-");
    }
    return all;
  }
  std::string TempModels() const {
    std::string all;
    for (const auto& [model, id] : Hero().effectMemory.m_TempAttachModel[1]) {
      all += std::to_string(id) + ":" + model->GetClip().Str();
    }
    return all;
  }
  std::string Shape() const { return std::to_string(Hero().GetShapeId()); }
  std::string Elements() const {
    const auto shown = [](Name name) { return Hero().GetEntity()->Element(name)->visible; };
    return std::string(shown("cape") ? "cape" : "") + (shown("coat") ? "coat" : "");
  }
  // Leaves out the flashes that were on the layer when RememberLooks ran.
  std::string Flashes() const {
    std::string all;
    for (const Ref<Node>& node : CurBattle()->GetUiLayer("UI")->Children()) {
      if (!node->As<Flash>() || std::ranges::count(m_Before, node)) continue;
      all += Value(node->GetPosition().x).ToText() + "," + Value(node->GetPosition().y).ToText();
    }
    return all;
  }
  std::string Hung() const { return std::to_string(HungOn(*near) - m_Hung); }
  // Belongs between Stage and the effect: it needs near, and whatever is there by now is not
  // counted by Flashes and Hung.
  void RememberLooks() {
    m_Before = CurBattle()->GetUiLayer("UI")->Children();
    m_Hung = HungOn(*near);
  }

  Vec3 start;
  clsMonster *near, *mid, *far, *pal, *weak;
  HitInfo hit;
  Value result;

 private:
  // With MaxHp at 1000 there is room to heal, and the 5 at the end of 群体加生命(1, 990, 0, 0, 5) adds
  // 50. Bodies do not block, as 位移(600, 10) has to pass through near at 200.
  clsMonster& Stand(const Vec2& offset, int Id, double hp) {
    clsMonster& one = SpawnDummy(offset, Id);
    Give(one, {{"MaxHp", 1000}, {"Hp", hp}});
    one.SetRadius(50);
    one.SetBodyBlock(false);
    return one;
  }
  static int HungOn(const clsBaseFighter& fighter) {
    return static_cast<int>(fighter.sockets.GetCenterNode()->Children().size());
  }

  std::vector<Ref<Node>> m_Before;
  int m_Hung = 0;
};

// One row of the table: cast the effects, let the frames pass, then compare what look returns with
// seen. As look is a pointer to a const member without parameters, a new view needs that same
// form.
struct EffectCase {
  std::string effects;
  std::string (EffectTest::*look)() const;
  std::string seen;
  // 0 looks right after the cast. Rows that repeat the same effects with another count check the
  // state before and after a delay.
  int frames = 0;
};
// googletest finds this through the namespace of EffectCase, so it has to stay there; otherwise a
// failure would not name the effects.
void PrintTo(const EffectCase& one, std::ostream* out) { *out << one.effects; }

using T = EffectTest;
// Random choices are checked by what does not vary: 随机目标(2) by its count, and three draws from 1,
// 2 and 4 by their sum, which is 7 only if each comes once. 闪避({ 50, 10 }, { 2, 3 }) goes back 50
// * 2 + 10 * 3 = 130. With a limit of 3, two monsters of id 1 leave room for just one of id 2. A
// second is 30 frames, so a stun of 1 still holds at 25 and is over at 35.
const EffectCase kEffectCases[] = {
    // Traps and moves
    {"创建机关(3, 600)", &T::Traps, "0,600"},
    {"创建机关(3, 600)", &T::Traps, "", 500},
    {"瞬移(100, 0, true, Hitter)", &T::Moved, "0,50 ahead"},
    {"瞬移(200, 0, true, Hitter)", &T::Moved, "0,-50 ahead"},
    {"瞬移(0, 3, false, nil, { 2048, 0, 1548 })", &T::Moved, "0,0 ahead"},
    {"瞬移(0, 3, false, nil, { 2048, 0, 1548 })", &T::Moved, "0,-500 back", 5},
    {"瞬移(100)", &T::Moved, "0,0 ahead"},
    {"位移(600, 10)", &T::Moved, "0,600 ahead", 12},
    {"位移(300, nil, 100, true)", &T::Moved, "0,-300 ahead", 12},
    {"位移(0, 4, 0.5)", &T::Moved, "0,4 ahead", 12},
    {"位移(90, 0)", &T::Moved, "0,90 ahead", 12},
    {"位移(-80, 4, nil, false, 2, true)", &T::Moved, "0,120 ahead", 12},
    {"位移(600, 10); 停止位移()", &T::Moved, "0,0 ahead", 12},
    {"位移(600, 10); 位移抓取(50, 5)", &T::State, "抓取", 2},
    {"闪避({ 50, 10 }, { 2, 3 })", &T::Moved, "0,-130 back", 12},

    // Target lists
    {"过滤阵营(1)", &T::Listed, "nmf"},
    {"过滤阵营(2)", &T::Listed, ""},
    {"过滤阵营(3)", &T::Listed, ""},
    {"随机目标(3)", &T::Listed, "nmf"},
    {"随机目标(2)", &T::Count, "2"},
    {"指定目标({ 3, 1 })", &T::Listed, "nf"},
    {"加buff(Hitter, 907); 拥有Buff的目标({ 907, 908 }, false)", &T::Listed, "mf"},
    {"生命排序(1, 2)", &T::Listed, "mf"},
    {"生命排序(2, 9)", &T::Listed, "nfm"},
    {"距离排序(2, 1); 距离排序(1, 0)", &T::Listed, "f"},
    {"优先玩家目标(0)", &T::Listed, "n"},
    {"去除机关目标()", &T::Listed, "nmf"},
    {"指定目标(1); 范围内目标(1, 700, 2, false, 5)", &T::Listed, "nmf"},
    {"指定目标(1); 范围内目标(1, 700, 2, true, 0)", &T::Listed, "nn"},
    {"指定目标(1); 范围内目标(1, 600, 1, false, 5)", &T::Listed, "n?"},
    {"临时锁定目标(2); 只选择临时锁定目标()", &T::Listed, ""},
    {"清除临时锁定目标(); 临时锁定目标({ 3, 9 }); 临时锁定目标(Hitter); 只选择临时锁定目标()",
     &T::Listed, "nf"},
    {"指定目标(2); 记录固定目标(); 过滤阵营(0); 返回固定目标()", &T::Listed, "m"},
    {"返回固定目标()", &T::Listed, ""},
    {"let drawn = 表格随机排序({ 1, 2, 4 }); return drawn[1] + drawn[2] + drawn[3]", &T::Result,
     "7"},

    // Areas
    {"范围受击(600, 30)", &T::Healths, "270 70 200 900 500"},
    {"范围伤害(990001, 600, 1, 1)", &T::Healths, "290 90 200 900 500"},
    {"范围伤害(990001, 600, 6, 1, nil, nil, true)", &T::Healths, "300 100 200 900 500"},
    {"范围伤害(990003, 1000, 1, 1)", &T::Healths, "297 97 197 900 500"},
    {"范围伤害(990003, 1000, 1, 1); return 目标总数()", &T::Result, "0"},
    {"命中指定目标({ 2, 3 }, 990001)", &T::Healths, "300 90 190 900 500"},
    {"命中指定目标(1, 990001, 1)", &T::Healths, "300 100 200 890 490"},
    {"命中指定目标(1, 5)", &T::Healths, "300 100 200 900 500"},
    {"群体加生命(1, 990, 0, 0, 5)", &T::Healths, "300 100 200 950 550"},
    {"眩晕(1)", &T::State, "眩晕", 25},
    {"眩晕(1)", &T::State, "待机", 35},
    {"眩晕(1); 拥有Buff的目标(10033)", &T::Listed, "n"},
    {"多目标添加随机buff(0, { 907, { 907, { Life = 5 } } }); 拥有Buff的目标(907)", &T::Count, "2"},
    {"return 范围内目标个数(1, 600, 0)", &T::Result, "2"},
    {"return 范围内目标个数(2, 700, 4)", &T::Result, "2"},
    {"return 统计怪物数量(1) * 10 + 统计怪物数量(1, 0)", &T::Result, "31"},

    // Heals
    {"治疗链(0, 990002, 1, 1000, 100, 2)", &T::Healths, "300 100 200 910 500"},
    {"治疗链(0, 990002, 1, 1000, 100, 2)", &T::Healths, "300 100 200 910 510", 30},
    {"治疗链(0, 990002, 1, 700, 100, 2)", &T::Healths, "300 100 200 910 500", 30},
    {"治疗链(0, 990002); 治疗链(0, 990001)", &T::Healths, "300 100 200 910 490", 30},
    {"治疗血最低的目标(3, 0, 990, 0, 999, 10)", &T::Healths, "300 100 200 900 600"},
    {"治疗最近的目标(false, 3, 0, 0, 990, 0, 40)", &T::Healths, "300 100 200 940 500"},
    {"return 治疗最近的目标(true, 3, 200, 0, 990, 0, 40) == nil", &T::Result, "true"},

    // The floating guns
    {"浮游炮攻击(990001, 1002, 4, 0, 0, 150, { 300, 300, 400, 400 })", &T::Healths,
     "260 100 200 900 500", 90},
    {"浮游炮攻击(990001, 1002, 4, 100, 300)", &T::Healths, "300 100 200 900 500", 90},
    {"浮游炮攻击(990001, 1002)", &T::Flashes, "", 90},

    // Summons
    {"召唤怪物({ 1, 2, 3 }, { 0, 90, -90 }, { 100, 200, 300 })", &T::Summoned,
     "1@0,100 2@200,0 3@-300,0 "},
    {"命中召唤怪物({ 2, 3 }, { 90 }, { 100 })", &T::Summoned, "2@100,200 3@0,200 "},
    {"召唤怪物({ 1, 2, 3 }, {}, {}, nil, nil, false, 2)", &T::Left, "7"},
    {"召唤怪物({ 1, 1 }, {}, {}, nil, nil, false, 0, false, 3); "
     "召唤怪物({ 2, 2 }, {}, {}, nil, nil, false, 0, false, 3)",
     &T::Summoned, "1@0,0 1@0,0 2@0,0 "},
    {"召唤怪物({ 1 }, {}, {}, nil, nil, false, 0, false, 0); return 召唤次数()", &T::Result, "1"},
    {"召唤区域怪物(77)", &T::Left, "5", 2},
    {"死亡(Hitter)", &T::Left, "4", 200},
    {"掉落阳魂(100, 5); 掉落阳魂(0, 5); 掉落阳魂(100, 5); return 吸收阳魂()", &T::Result, "2"},
    {R"(吸取飞刀(Hitter, 50, 100, 5, "idle"))", &T::Left, "4", 30},
    {"吸取飞刀(Hitter, 50, 100, 5); let count = 获取吸收飞刀数目(); "
     "return count == 1 and 获取吸收飞刀数目() == nil",
     &T::Result, "true"},

    // Looks
    {R"(添加临时部件({ { 5001, "base" } }); 添加临时部件({ { 9901, "base" }, { 5001, "no" } }))",
     &T::TempModels, "9901:idle"},
    {R"(添加临时部件({ { 5001, "base" }, { 9901, "base" } }); 临时部件改变动作({ [9901] = "run" }))",
     &T::TempModels, "5001:idle9901:run"},
    {R"(改变时装("cape"))", &T::Elements, "cape"},
    {R"(改变时装("cape"); 改变时装())", &T::Elements, "capecoat", 5},
    {"改变时装(1002)", &T::Shape, "1002"},
    {"改变时装(1002); 改变时装()", &T::Shape, "1001"},
    {"召唤背后灵(9901, { scale = 2 }, true); 召唤背后灵(9901)", &T::Worn, "9901+"},
    {"召唤背后灵(9901); 移除背后灵(9901)", &T::Worn, "9901-"},
    {"召唤背后灵(9901); 加buff(Attacker, 907); 移除背后灵(9901, 907)", &T::Worn, "9901+", 40},
    {"召唤背后灵(9901); 移除背后灵(9901, 10033)", &T::Worn, "9901-", 40},
    {R"(切换部件(9901, "base"); 切换部件(9902, "base"))", &T::Worn, "9901-9902+"},
    {R"(切换部件(9901, "base"); 切换部件(9902, "base"); 切换部件(0, "base"))", &T::Worn,
     "9901+9902-"},
    {R"(召唤背后灵(9901); 召唤背后灵(9902); 显示部件(nil, "base", false); 显示部件(0, "base", true))",
     &T::Worn, "9901+9902-"},
    {R"(播放特效(Hitter, 1190, "center", true))", &T::Hung, "1", 100},
    {R"(播放flash(30114, 2, -10, 0, "RB"))", &T::Flashes, "1270,720"},
    {"播放flash(30114)", &T::Flashes, "640,360"},
    {"播放flash(30114, 2)", &T::Flashes, "", 200},
};

// Adds the parameter to the fixture, which the plain tests below use without one.
class EffectCaseTest : public EffectTest, public testing::WithParamInterface<EffectCase> {};

TEST_P(EffectCaseTest, DoesItsWorkInAPhaseOfASkill) {
  Write("damage_cfg/test", "Content = { [990] = { BoxFactor = 0 } }");
  Write("shape_info/test", R"(ShapeConfig = {
    [9901] = { ShapeId = 9901, ShapeType = "NodeModel", ModelPath = "npc/guard" },
    [9902] = { ShapeId = 9902, ShapeType = "NodeModel", ModelPath = "npc/smith" } })");
  const auto& [effects, look, seen, frames] = GetParam();
  Stage(effects);
  if (look == &T::Moved) Swing(Hero(), {}, kTakes10);  // forced moves need a cast
  // Taken after the swing, so that nothing the swing shows is put down to the effects.
  RememberLooks();
  Cast();
  Frames(frames);
  EXPECT_EQ((this->*look)(), seen);
}

INSTANTIATE_TEST_SUITE_P(Each, EffectCaseTest, testing::ValuesIn(kEffectCases));

TEST_F(EffectTest, ATrapSpringsOnceUnderAnEnemy) {
  // The skill runs twice with different ids. The hero's own cast has a DamageId of 0 and lays the
  // trap; the hit of the trap has another one and takes the 25.
  Stage("if HitInfo.DamageId == 0 then 创建机关(3, -600) else 扣除生命(25) end");
  Cast();
  // A friend stands right on the trap for a second and does not set it off.
  pal->SetPosition(start + Vec3{0, 0, -600});
  Frames(30);
  EXPECT_EQ(Traps(), "0,-600");
  // An enemy 100 to the side is close enough. The trap is used up, and far alone pays: 200 - 25 =
  // 175.
  far->SetPosition(start + Vec3{100, 0, -600});
  Frames(30);
  EXPECT_EQ(Traps(), "");
  EXPECT_EQ(Healths(), "300 100 175 900 500");
}

TEST_F(EffectTest, APartnerIsCalledAtMostEverySixSeconds) {
  Stage("羁绊技能事件(Hitter, 12, 100)");
  int calls = 0;
  CurBattle()->AddEvent("test", {"FETTER_SKILL_EVENT"}, [&](const Raised& event) {
    // Only an event with the right target, skill and argument counts.
    calls += event[0] == near->GetUid() && event[1] == kTested && event[2] == 12;
  });
  // One cast a second, at 0 to 7: the first calls, those at 1 to 5 are held back, and the one at 6
  // calls again, which makes 2.
  for (int second = 0; second < 8; ++second, Frames(30)) Cast();
  EXPECT_EQ(calls, 2);
}

TEST_F(EffectTest, AStunNeedsALevelForArmourAndForInvulnerability) {
  Stage("");
  near->immunity.OnNoHitAct();
  mid->immunity.OnNoHurt();
  const auto stuns = [](const std::string& level, clsMonster& target) {
    Run("眩晕(1, " + level + ")", Hero(), target);
    return target.GetState() == ActState::Stun;
  };
  // For each target the level that fails is tried first. Once a stun has worked the target stays
  // in that state, and a later failure would look like a success.
  EXPECT_FALSE(stuns("0", *near));
  EXPECT_TRUE(stuns("1", *near));
  EXPECT_FALSE(stuns("1", *mid));
  EXPECT_TRUE(stuns("2", *mid));
  // An immunity that comes from a buff holds even against level 2, which gets through both others.
  far->immunity.AddImmuneFromBuff("眩晕");
  EXPECT_FALSE(stuns("2", *far));
}

TEST_F(EffectTest, AHitThatReachesFurtherIsOfItsAttackersKind) {
  Stage("范围伤害(990001, 600, 1, 1); 范围受击(600, 30)");
  Cast();
  // The check goes by the log: neither of the two spreading effects may leave a line that names
  // 攻击类型.
  EXPECT_THAT(log, Not(Contains(HasSubstr("攻击类型"))));
}

TEST_F(EffectTest, AChainCostsOnceAndComesToItsCasterLast) {
  Stage("");
  // OpTimeRe is 0 so that no energy comes back by itself and blurs the cost.
  Give(Hero(), {{"Hp", 50}, {"Op", 50}, {"OpTimeRe", 0}});
  // The reach of 1200 covers the way from pal to weak, 800, and from weak back to the hero, 1100.
  // The hero is healed last although its health is the lowest.
  Run("治疗链(0, 990002, 1, 1200, 100, 3, 20)", Hero(), Hero());
  EXPECT_EQ(pal->GetHp(), 910);
  EXPECT_EQ(Hero().GetHp(), 50);
  Frames(30);
  EXPECT_EQ(Hero().GetHp(), 60);
  // 50 - 20 = 30: three heals, but the cost is taken once.
  EXPECT_EQ(Hero().GetOp(), 30);
  // The shared state of the chain has to be released when the chain ends.
  EXPECT_TRUE(Hero().effectMemory.m_ChainHealParam.expired());
}

TEST_F(EffectTest, ALinkIsDrawnOnceInACast) {
  Stage("链接特效()");
  Hero().RefreshModelShow(kLinkedShape, {});
  // The socket belongs to the model of the new shape, so it can be looked up only when that has
  // loaded.
  WaitForModel(Hero());
  const Ref<SceneNode> socket = Hero().GetEntity()->Child("zhiliaolian");
  // Both runs use the same hit and so belong to one cast; the second must not add to what hangs on
  // the socket.
  Cast();
  Cast();
  EXPECT_EQ(socket->Children().size(), 2u);
}

TEST_F(EffectTest, ModelsForATimeDoNotPassToTheNextOwnerOfABody) {
  Stage("");
  const Ref<Model> body = far->GetEntity();
  Run(R"(添加临时部件({ { 5001, "center" } }))", *far, *far);
  // Held as a handle that turns false when the model is gone, which the last line relies on.
  const Ref<Model> piece = far->effectMemory.m_TempAttachModel[1].at(0).model;
  simulation().OnObjDie(far->GetObjUid());
  Frames(2);
  // The test means something only if the new monster really gets the old body, so it stops here if
  // not.
  ASSERT_EQ(SpawnDummy({0, 900}, kBrute).GetEntity(), body);
  EXPECT_FALSE(piece);
}

TEST_F(EffectTest, AnAnnouncementTakesItsParameters) {
  // The places marked %s are filled in order, with the text and then the number.
  Write("feedback_cfg/test", R"([990001] = { Style = 6, Content = "%s来了,还有%s秒" })");
  Stage(R"(技能播报(990001, "巨锤", 3))");
  Cast();
  Frames(3);
  EXPECT_TRUE(Shows("巨锤来了,还有3秒"));
}

TEST_F(EffectTest, ASkillThatSpreadsItselfIsStopped) {
  // 990004 is the skill under test itself, so each hit would start the next without end.
  Stage("范围伤害(990004, 300, 1, 1)");
  EXPECT_THROW(Cast(), AssertError);
  // The error passes through all the nested hits, and the count of targets has to be back at 0
  // afterwards, or a later 目标总数() would start from a wrong number.
  EXPECT_EQ(Hero().strikes.m_TargetListNum, 0);
}

TEST_F(EffectTest, WhatWaitsLeavesNothingBehindWhenAFighterGoes) {
  Stage("");
  RememberLooks();
  // Each of these leaves something for later frames: a chain, guns, a trap, moves or a part to be
  // removed.
  const std::string effects =
      "治疗链(0, 990002, 1, 2000, 200, 9, 0, 7); 浮游炮攻击(990001, 1002); 创建机关(3, -900); "
      "瞬移(0, 9, true, Hitter); 位移(0, 3, nil, false, 9, true); 闪避({ 9 }, { 2 }, 9); "
      "移除背后灵(5001, 10033)";
  for (const bool casterGoes : {true, false}) {
    // The fighter goes before anything has run on, a few frames in, or somewhat later, so that
    // different effects are still waiting.
    for (const int after : {0, 3, 8}) {
      clsMonster &caster = SpawnDummy({-900, 0}), &target = SpawnDummy({-700, 0});
      target.SetCamp(Hero().GetCamp());
      Run(effects, caster, target);
      Frames(after);
      const Ref<clsMonster> stays = casterGoes ? &target : &caster;
      simulation().OnObjDie((casterGoes ? caster : target).GetObjUid());
      // Without its caster everything has to vanish almost at once. If the target goes, the
      // caster's effects may run out by themselves, which takes longer.
      Frames(casterGoes ? 2 : 500);
      EXPECT_EQ(Flashes() + Traps(), "");
      EXPECT_TRUE(stays->effectMemory.m_ChainHealParam.expired());
      // Clears the one that is left, so each round starts with the staged fighters alone.
      simulation().OnObjDie(stays->GetObjUid());
    }
  }
}

}  // namespace
