#include "app/desktop/pose.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <string_view>
#include <vector>

#include "host/scene/animNode.h"

namespace desktop {

namespace {

// clang-format off
//                        hip  tilt lean twist  right arm       left arm    legs      face
constexpr Pose kRest;
constexpr Pose kBreath   {77,    0,   3,   0,    33,  65, 121,   18,  75,   -6,   6};
constexpr Pose kEase    {80,    0,   0,   0,    12,  64, 162,   12,  64,   -3,   3};
constexpr Pose kEaseOn  {79,    0,   2,   0,    15,  66, 160,   15,  66,   -3,   3};
constexpr Pose kStepRight{74,    8,   8, -12,   -35, -10,  95,   55,  10,   45, -45};
constexpr Pose kPassing  {86,    8,   8,   0,    10,  30,  85,   10,  30,    0,   0};
constexpr Pose kStepLeft {74,    8,   8,  12,    55,  10,  60,  -35, -10,  -45,  45};
constexpr Pose kCrouch   {52,    0,  40,   0,    40,  30,  60,   40,  30,  -50,  50};
constexpr Pose kLeap     {88,    0,  10,   0,   110,  70,  40,  110,  70,   55, -25};
constexpr Pose kDash     {50,   48,  15,   0,   -60, -15,   0,  -60, -15,   75, -10, Mood::Fierce};
constexpr Pose kFlinch   {72,  -14, -26,  14,    70,  60,  60,   80,  60,  -10,  35, Mood::Hurt};
constexpr Pose kFlung    {62,  -68, -14,   0,   120,  55,  40,  120,  55,   35,  10, Mood::Hurt};
constexpr Pose kDown     {20,  -90,   0,   0,    50,  90,  10,   50,  90,    4,  -2, Mood::Shut};
constexpr Pose kReel     {74,    0,  28,  25,     8,   0,  30,    8,   0,  -12,  12, Mood::Hurt};
constexpr Pose kReelBack {74,    0,  12, -25,     8,   0,  30,    8,   0,  -12,  12, Mood::Hurt};
constexpr Pose kGuard    {70,    0,   6,  15,    70, -35,  95,   75, -20,  -28,  24, Mood::Fierce};
constexpr Pose kRaise    {84,    0, -12,   0,   155,  45,  20,  150,  60,   -8,   8, Mood::Fierce};
constexpr Pose kAim      {76,    0,   4,  18,    90,  15,   0,   80, -30,  -18,  18};
constexpr Pose kRecoil   {76,    0,  -8,  22,   108,  15,  12,   90, -30,  -18,  18, Mood::Fierce};
constexpr Pose kRead    {77,    0,  14,   0,    62, -14,  85,   58, -14,   -6,   6};
constexpr Pose kTurnPage{77,    0,  16,   6,    70,   8,  95,   58, -14,   -6,   6};
constexpr Pose kWave    {77,    0,   0,   4,   150,  20,  20,   14,   8,   -4,   4};
constexpr Pose kWaveOut {77,    0,   0,   4,   150,  55,  20,   14,   8,   -4,   4};
constexpr Pose kScan    {77,    0,   0, -38,    26,  38,  75,   18,  75,   -6,   6};
constexpr Pose kScanBack{77,    0,   0,  38,    26,  38,  75,   18,  75,   -6,   6};
constexpr Pose kDrawRight{74,    0,  -6, -50,   100,  80,  35,   50,  10,  -25,  20};
constexpr Pose kCutLeft  {66,    4,  22,  45,    80, -30,   8,   20, 110,   35, -35, Mood::Fierce};
constexpr Pose kDrawLeft {74,    0,   0,  50,   100, -40,  35,   20,  90,   20, -25};
constexpr Pose kCutRight {66,    4,  18, -40,    85,  70,   8,   50,  10,  -35,  35, Mood::Fierce};
constexpr Pose kDrawHigh {86,    0, -18,   0,   175,   0,  45,  165, -10,  -15,  15};
constexpr Pose kCutDown  {58,    6,  42,   0,    85, -15,  20,   80, -25,   45, -40, Mood::Fierce};
// clang-format on

Pose Blend(const Pose& a, const Pose& b, double share) {
  const double eased = std::clamp(share, 0.0, 1.0);
  Pose pose;
  for (double Pose::*part :
       {&Pose::hip, &Pose::tilt, &Pose::lean, &Pose::twist, &Pose::rightArm, &Pose::rightOut,
        &Pose::wrist, &Pose::leftArm, &Pose::leftOut, &Pose::rightLeg, &Pose::leftLeg}) {
    pose.*part = std::lerp(a.*part, b.*part, eased);
  }
  pose.mood = eased < 0.5 ? a.mood : b.mood;
  return pose;
}

// Poses spread evenly over a clip whose name has the word in it.
struct Motion {
  std::string_view word;
  std::vector<Pose> poses;
  bool isCalm = false;  // it may be done at ease
};

const Motion& MotionOf(std::string_view clip) {
  // The first that fits holds; the last fits all.
  static const Motion kMotions[] = {
      {"idle_city", {kEase, kEaseOn, kEase}, true},
      {"idle", {kRest, kBreath, kRest}, true},
      {"forge", {kDrawHigh, kCutDown, kCutDown, kDrawHigh}},
      {"study", {kRead, kRead, kRead, kTurnPage, kRead}, true},
      {"hail", {kEase, kWave, kWaveOut, kWave, kWaveOut, kEase, kEase, kEase, kEase}, true},
      {"watch", {kEase, kScan, kScan, kEase, kScanBack, kScanBack, kEase}, true},
      {"runstop", {kPassing, kRest, kRest}, true},
      {"run", {kStepRight, kPassing, kStepLeft, kPassing, kStepRight}, true},
      {"walk", {kStepRight, kPassing, kStepLeft, kPassing, kStepRight}, true},
      {"turn", {kRest, kPassing, kRest}, true},
      {"rush", {kDash, kDash, kDash, kRest}},
      {"jump_start", {kRest, kCrouch}},
      {"jump_end", {kCrouch, kRest}},
      {"jump", {kLeap, kLeap}},
      {"parry", {kGuard, kGuard}},
      {"thorn_throw", {kDrawHigh, kAim, kAim, kAim}},
      {"thorn", {kLeap, kLeap}},
      {"arise", {kDown, kCrouch, kRest, kRest}},
      {"down_up", {kDown, kCrouch, kRest}},
      {"down_last", {kDown, kDown}},
      {"fall_down", {kFlung, kDown, kDown}},
      {"fall", {kFlung, kFlung}},
      {"bounce", {kDown, kFlung, kDown}},
      {"lie", {kDown, kDown}},
      {"die", {kFlinch, kFlung, kDown, kDown, kDown, kDown}},
      {"_re", {kFlinch, kRest}},
      {"hurt", {kFlinch, kFlinch}},
      {"stun", {kReel, kReelBack, kReel}},
      {"op", {kCrouch, kRest, kRest}},
      {"", {kRest, kRaise, kRaise, kRest}},
  };
  return *std::ranges::find_if(kMotions,
                               [&](const Motion& one) { return clip.find(one.word) != clip.npos; });
}

Pose Along(std::span<const Pose> poses, double share) {
  const double place = std::clamp(share, 0.0, 0.999) * static_cast<double>(poses.size() - 1);
  const auto index = static_cast<std::size_t>(place);
  return Blend(poses[index], poses[index + 1], place - std::floor(place));
}

// Drawing back from the start of the clip, striking, holding, letting go.
Pose Swing(const Blow& blow) {
  constexpr double kStrikeMs = 70, kHoldMs = 220, kLetGoMs = 260;
  constexpr Pose kCuts[][2] = {
      {kDrawRight, kCutLeft}, {kDrawLeft, kCutRight}, {kDrawHigh, kCutDown}};
  const bool shoots = blow.volume->GetKind() == VolumeKind::Missile;
  const Pose& drawn = shoots ? kAim : kCuts[blow.style][0];
  const Pose& struck = shoots ? kRecoil : kCuts[blow.style][1];
  const double ms = blow.sinceMs, at = blow.volume->Ms();
  if (ms < -kStrikeMs) return Blend(kRest, drawn, 2 * (at + ms) / (at - kStrikeMs));
  if (ms < kHoldMs) return Blend(drawn, struck, (ms + kStrikeMs) / (1.5 * kStrikeMs));
  return Blend(struck, kRest, (ms - kHoldMs) / kLetGoMs);
}

}  // namespace

Blow NearestBlow(const AnimNode& node) {
  Blow nearest;
  if (!node.Playing()) return nearest;
  const std::string_view name = node.GetClip().Text();
  int style = static_cast<unsigned char>(name.back()) + 2;  // "atk01" cuts to the left
  for (const Volume* const volume : node.Playing()->Strikes()) {
    const double since = node.GetTime() - volume->Ms();
    if (!nearest.volume || std::abs(since) < std::abs(nearest.sinceMs)) {
      nearest = {volume, since, style % 3};
    }
    ++style;
  }
  return nearest;
}

Pose PoseOf(const AnimNode& node, bool isPeaceful) {
  if (!node.Playing()) return kRest;
  const std::string_view clip = node.GetClip().Text();
  const Motion& motion = MotionOf(isPeaceful && clip == "idle" ? "idle_city" : clip);
  const Blow blow = NearestBlow(node);
  if (blow.volume && motion.word != "die" && !motion.word.starts_with("idle")) return Swing(blow);
  Pose pose = Along(motion.poses, node.GetTime() / node.Playing()->GetOriTime());
  pose.isAtEase = motion.isCalm && (isPeaceful || clip.ends_with("_city"));
  return pose;
}

}  // namespace desktop
