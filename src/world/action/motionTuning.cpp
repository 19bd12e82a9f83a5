#include "world/action/motionTuning.h"

#include <algorithm>

#include "base/row/rowReader.h"

const OneRow<MotionTuning> MotionTuning::kTable("setting/const_cfg", "Const");

void MotionTuning::Read(RowReader& in) {
  in.Required("重力加速度", PHYSICAL_G);
  in.Required("地面摩擦加速度", PHYSICAL_F_GROUND);
  in.Required("主角跳跃初速度", jumpSpeed);
  in.Required("主角二跳初速度", secondJumpSpeed);
  in.Required("技能跳跃速度", leapSpeed);
  in.Required("浮空速度常量", flightFactor);
  in.Required("浮空速度最小值", leastFlightLoss);
  in.Required("浮空速度最大值", mostFlightLoss);
  in.Required("格挡开始帧数", parryStartFrame);
  in.Required("完美格挡结束帧数", lastPerfectParryFrame);
  in.IgnoreRest();
  if (std::min({PHYSICAL_G, PHYSICAL_F_GROUND, leastFlightLoss, mostFlightLoss}) <= 0) {
    in.Complain("without gravity and friction nothing comes to rest");
  }
}
