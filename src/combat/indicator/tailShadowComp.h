#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/const.h"
#include "combat/indicator/shadowModel.h"
#include "world/component/baseComp.h"

// A copy fades in, holds and fades out, each for so many frames.
struct CopyFade {
  double StFrame = 0, LastFrame = 0, EdFrame = 0;
  double MaxAlpha = 1;

  std::optional<double> AlphaAt(int frame) const;  // from 0; none once it is over
};

struct ShadowCopy {
  Name ActionName;    // empty = the fighter's
  int IsCurTime = 0;  // 1 = from the fighter's time in it; more = from that frame
  double Scale = 1;
  CopyFade fade;
  Vec3 Pos;
  Vec3 BaseColor{1, 1, 1};
  std::optional<Vec3> XColor;
  int ShapeId = 0;    // 0 = the fighter's, with what it wears
  int AlphaType = 0;  // 0 = it adds its light
  int WeaponShapeId = 0;
};

// The ghosts of a fighter: a trail of frozen afterimages, copies that play an animation somewhere,
// and one shadow that follows it. Their models are used again, until the fighter leaves the world.
class clsTailShadowComp : public Comp<CompType::TailShadowComp> {
 public:
  using Maybe = std::optional<double>;

  explicit clsTailShadowComp(clsSceneObj& owner) : Comp(owner) { m_Stop = true; }

  // One in every InterCount frames, fading over LifeCount of these; for MaxLife seconds at most.
  void SetNeedShadow(bool Flag, Maybe InterCount = {}, Maybe LifeCount = {}, Maybe MaxLife = {});
  void SetShadowLife(Maybe InterCount, Maybe LifeCount);
  void ForceCreateShadow();  // one now

  void CopyShadow(const ShadowCopy& copy);

  // In place of the last one, also of one that still loads. Dist counts backwards.
  void FollowShadow(int ShapeId, Name ActionName, bool IsLoop, double Scale, double Dist);
  void FollowShadowPlayAnim(Name ActionName, bool IsLoop);
  void CleanFollowShadow(bool NeedPause, int UseFrame);  // it fades, unless it does already

  void OnUpdate() override;
  void OnLeaveWorld() override;

 private:
  using Ghost = std::unique_ptr<ShadowModel>;
  static constexpr double Interval = 2 * Const::FPS_TIME, ShadowLife = 3 * Interval;

  struct Afterimage {
    Ghost model;
    double AddTime;
  };
  struct Copy {
    Ghost model;
    CopyFade fade;
    Vec3 BaseColor;
    int CurFrame = 0;
  };
  struct Follower {
    Ghost model;  // or none
    double Dist = 0;
    std::optional<int> StClean;  // frames of its fading
    int UseFrame = 0;
  };

  ShadowModel::Outfit OwnOutfit() const;
  Ghost TakeGhost(ShadowModel::Outfit outfit);
  void Rest(Ghost& model);
  void UpdateAfterimages();
  void UpdateCopies();
  void PlaceFollowShadow();
  void UpdateFollowShadowPos();

  bool m_NeedShadow = false;
  double m_Interval = Interval, m_ShadowLife = ShadowLife;  // seconds, as the times
  double m_LastTime = 0;
  Maybe m_EndTime;
  std::vector<Afterimage> m_CurShadows;
  std::vector<Copy> m_CurCopyShadow;
  Follower m_CurFollowShadow;
  std::vector<Ghost> m_ShadowObjCache;  // those that rest
};
