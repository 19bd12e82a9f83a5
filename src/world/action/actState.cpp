#include "world/action/actState.h"

#include <algorithm>
#include <array>

namespace {

using AllStateTraits = std::array<StateTraits, static_cast<std::size_t>(ActState::kCount)>;

// In the order of the enumeration.
const AllStateTraits& StateTraitsTable() {
  using enum ActState;
  static const AllStateTraits kTraits = {{
      {.state = Idle, .name = "待机", .isIdle = true, .canRotate = true},
      {ThornIdle, "咬刃待机"},
      {.state = Move, .name = "移动", .isIdle = true, .canRotate = true},
      {.state = Run, .name = "跑步", .isIdle = true, .canRotate = true},
      {ThornMove, "咬刃移动"},
      {Brake, "移动刹车"},
      {.state = TurnLeft, .name = "左转", .canRotate = true},
      {.state = TurnRight, .name = "右转", .canRotate = true},
      {Common, "通用状态处理"},
      {Taunt, "嘲讽"},
      {Transition, "过度"},
      {Born, "出生"},
      {Reborn, "复活起身"},
      {.state = ChangeWeapon, .name = "切换武器", .changesWeapon = true},
      {.state = RunChangeWeapon, .name = "跑动切换武器", .changesWeapon = true},
      {Jump, "跳跃"},
      {.state = JumpUp, .name = "跳跃上升", .isInJump = true},
      {.state = JumpDown, .name = "跳跃下降", .isInJump = true},
      {Landing, "空中落地下蹲"},
      {Rush, "闪避"},
      {ThornRush, "咬刃闪避"},
      {.state = AirRush, .name = "空中闪避", .isInJump = true},

      {.state = Hit, .name = "受击", .isHit = true},
      {.state = HitReturn, .name = "受击复位", .isHit = true},
      {.state = HitFly, .name = "受击浮空", .isHit = true},
      {GuardBreak, "破挡受击"},
      {Stagger, "硬直"},
      {FlyUp, "浮空"},
      {Caught, "抓取"},
      {Faint, "晕倒"},
      {PartBreak, "部位破坏"},
      {Stun, "眩晕"},
      {Frozen, "冰冻"},
      {Dead, "死亡"},

      {Skill, "技能"},
      {.state = Attack, .name = "攻击", .canRotate = true},
      {Shadow, "影子"},
      {GroundA1, "地面A1"},
      {GroundA2, "地面A2"},
      {GroundA3, "地面A3"},
      {GroundA4, "地面A4"},
      {GroundB, "地面B"},
      {GroundAB, "地面AB"},
      {GroundAAB, "地面AAB"},
      {GroundAAAB, "地面AAAB"},
      {AirA1, "空中A1"},
      {AirA2, "空中A2"},
      {AirA3, "空中A3"},
      {AirA4, "空中A4"},
      {AirB, "空中B"},
      {AirAB, "空中AB"},
      {AirAAB, "空中AAB"},
      {StepA, "垫步A"},
      {StepB, "垫步B"},
      {ThornThrow, "荆棘A1"},
      {ThornPull, "荆棘A2"},
      {ThornLand, "荆棘A3"},
      {ThornEnd, "荆棘A4"},
      {LeapForthReady, "技能向前准备跳跃"},
      {LeapForth, "技能向前跳跃"},
      {LeapForthDown, "技能向前跳跃下降"},
      {LeapForthEnd, "技能向前跳跃结束"},
      {LeapBackReady, "技能向后准备跳跃"},
      {LeapBack, "技能向后跳跃"},
      {LeapBackDown, "技能向后跳跃下降"},
      {LeapBackEnd, "技能向后跳跃结束"},
      {Parry, "格挡"},
      {ParryLoop, "格挡循环"},
      {ParryEnd, "格挡结束"},
      {ParryRebound, "格挡反弹"},
      {ParryCounter, "格挡反击"},
  }};
  return kTraits;
}

}  // namespace

const StateTraits& TraitsOf(ActState state) {
  return StateTraitsTable()[static_cast<std::size_t>(state)];
}

std::optional<ActState> FindState(Name name) {
  const auto found = std::ranges::find(StateTraitsTable(), name, &StateTraits::name);
  if (found == StateTraitsTable().end()) return {};
  return found->state;
}
