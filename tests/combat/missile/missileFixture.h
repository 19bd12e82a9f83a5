#pragma once

#include "combat/hit/hitFixture.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missile.h"

// The hero fires missiles of the test's own. Each hit of the skill kSkill takes one point of
// health.
class MissileTest : public HitTest {
 protected:
  static constexpr int kMissile = 990001;
  static constexpr Vec3 kChest{0, 100, 0};

  // The rows from kMissile on, each over a ball of radius 20 that flies 30 units a frame for two
  // seconds; and the special functions from 901 on.
  void WriteMissiles(const Lines& missiles, const Lines& specials = {},
                     const Lines& skills = {"HitSkillEffect = do 扣除生命(1) end"}) {
    std::string text = "use \"setting/shared/missileKinds\"\nMissileCfg = {";
    for (int id = kMissile; const std::string& fields : missiles) {
      text += "[" + std::to_string(id++) + "] = bolt(72012, 900, 2000, 20) + {" + fields + "},\n";
    }
    text += "}, SpecialFuncCfg = {";
    for (int id = 901; const std::string& special : specials) {
      text += "[" + std::to_string(id++) + "] = " + special + ",\n";
    }
    Write("missile_cfg/test", text + "}");
    WriteSkills(skills);
  }

  // From the hero's chest along +z.
  static Shot Ahead(int Id = kMissile) {
    return {.Id = Id, .StartPos = Hero().GetPosition() + kChest, .SkillId = kSkill};
  }
  static Ref<clsMissile> Fire(const Shot& shot = Ahead(), clsBaseFighter& shooter = Hero()) {
    return shooter.shooting.EmitBullet(shot)->GetMissiles().front();
  }

  static std::vector<clsMissile*> Flying() {
    std::vector<clsMissile*> all;
    CurBattle()->GetBulletMap().Walk([&](clsBaseBullet& bullet) {
      for (const auto& missile : static_cast<clsBullet&>(bullet).GetMissiles()) {
        if (!missile->IsDestroyed()) all.push_back(missile.get());
      }
    });
    return all;
  }
  bool FlyOut() {
    return FramesUntil([] { return CurBattle()->GetBulletMap().Count() == 0; });
  }
  static int Lost(const clsBaseFighter& fighter) {
    return static_cast<int>(fighter.GetMaxHp() - fighter.GetHp());
  }
  static Vec3 FromHero(const clsMissile& missile) {
    return missile.flight.GetPosition() - Hero().GetPosition();
  }
  static std::size_t NodesInWorld() { return host().world.Current()->Children().size(); }
};

MATCHER_P2(LiesAt, place, tolerance, "") {
  *result_listener << "which is " << arg.x << ", " << arg.y << ", " << arg.z;
  const Vec3 off = arg - place;
  return std::hypot(off.x, off.y, off.z) <= tolerance;
}
inline auto LiesAt(const Vec3& place) { return LiesAt(place, 0.01); }
