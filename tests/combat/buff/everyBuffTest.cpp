/*
 * Runs each row of the buff table at each of its levels through a whole life and reports what
 * remains afterwards. TryAll has Gather restore a cast of owner, friend and foe, then Try notes
 * their looks, adds the buff, trades blows, lets time pass, removes the buff and compares. The
 * cast lives on from one buff to the next, so Gather has to come before each Try. What is left
 * over is held against MeantToStay, once with a monster as owner and once with the hero.
 */
#include <algorithm>
#include <iterator>
#include <map>

#include "base/setting.h"
#include "combat/buff/buffFixture.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/damageFuncs.h"

namespace {

// By buff, what its end has left: lasting buffs, the looks that differ, a dead owner.
using Traces = std::map<int, std::string>;

// Each buff of the package lives once at each level, among a friend and a foe of its owner.
class EveryBuffTest : public BuffTest {
 protected:
  EveryBuffTest() {
    WriteSkills({"HitSkillEffect = do 减生命(-99) end"});
    Give(BeginPlain(), {{"OpTimeRe", 0}});
  }

  Traces TryAll(bool onHero) {
    Traces traces;
    for (const BuffRow& row : BuffRow::kTable) {
      for (int level = 1; level <= std::ssize(row.levels); ++level) {
        Gather(onHero);
        const std::string trace = Try(row, level);
        // There is one entry per buff, so a later level with a trace replaces an earlier one,
        // while a later level without a trace leaves it standing.
        if (!trace.empty()) traces[row.id] = trace;
        // Emptying the errors here ties each one to the row and level that caused it.
        EXPECT_THAT(std::exchange(errors, {}), IsEmpty()) << row.id << " at level " << level;
      }
    }
    return traces;
  }

 private:
  using Looks = std::map<std::string, Value>;

  static Looks LooksOf(clsBaseFighter& fighter) {
    HitInfo probe;
    // Anything a buff can change and fail to restore belongs in this map, since Try notices only
    // what is listed here.
    Looks looks{{"invulnerable", fighter.GetNoHurt()},
                {"armoured", fighter.GetNoHitAct()},
                {"shielded", fighter.shields.AbsorbDamage(1, probe) < 1},
                {"stunned", fighter.GetState() == ActState::Stun},
                {"frozen", fighter.GetState() == ActState::Frozen},
                {"drifting", fighter.motion.m_ExtraSpeed.has_value()},
                {"unarmed", fighter.weapons.m_IsHideWeapon},
                {"healing", fighter.strikes.m_IsDamageChangeHeal},
                {"rising", fighter.reactions.m_IsRaiseEffect},
                {"bouncing", fighter.reactions.m_IsBounceEffect},
                {"shape", fighter.GetShapeId()},
                {"effects", Shown(fighter).size()},
                {"buffs", Held(fighter)}};
    // The attribute names come from the settings, so one added there is compared without a change
    // here.
    for (const auto& [name, row] : ALLSETTING("MONSTER_CFG")["Attribute"]["TempAtr"]) {
      looks[name.ToText()] = fighter.GetByName(name.AsName());
    }
    return looks;
  }

  // The dead come back, and whoever has been summoned goes.
  void Gather(bool onHero) {
    if (Hero().GetState() == ActState::Dead) {
      Hero().RebornPlayer(false);
      // A revived hero is invulnerable for a while, which would show up in the looks taken before
      // the next buff.
      FramesUntil([] { return Hero().GetState() == ActState::Idle && !Hero().GetNoHurt(); });
      Hero().GetBuffMgr().Clear();
    }
    roster().ForEach([&](clsBaseFighter& fighter) {
      const bool isOfCast = std::ranges::count(m_Cast, &fighter, &Ref<clsBaseFighter>::Get) > 0;
      // Dead members of the cast go as well, and the loop below fills their places with new
      // dummies.
      if (fighter.IsMonster() && (!isOfCast || fighter.GetState() == ActState::Dead)) {
        Cur3DScene()->DelSceneObjByUid(fighter.GetUid());
      }
    });

    // The hero takes one of two roles, and dummies fill the rest.
    m_Cast[onHero ? kOwner : kFoe] = &Hero();
    for (const int role : {kOwner, kFriend, kFoe}) {
      if (!m_Cast[role] || m_Cast[role]->IsDestroyed()) m_Cast[role] = &SpawnDummy();
      clsBaseFighter& fighter = *m_Cast[role];
      if (onHero && role == kFriend) fighter.SetCamp(Hero().GetCamp());
      fighter.SetPosition({2048 + 70.0 * role, 0, 2048});
      // At 40% health there is room both to heal and to be hurt.
      fighter.SetHp(fighter.GetMaxHp() * 0.4);
      fighter.SetOp(0);
      fighter.casting.m_NextAutoCastSkill = 0;
      fighter.SetDefaultNoHitAct(false);
      fighter.immunity.ResetNoHurtCount();
      fighter.immunity.UpdateNoHitAct();
    }
  }

  std::string Try(const BuffRow& row, int level) {
    clsBaseFighter &owner = *m_Cast[kOwner], &foe = *m_Cast[kFoe];
    // These must be taken before the buff is added, as they are the measure for everything after
    // it.
    std::array<Looks, kRoles> before;
    for (int role = 0; role < kRoles; ++role) before[role] = LooksOf(*m_Cast[role]);

    Add(owner, row.id,
        {.CasterFid = foe.GetObjUid(),
         .Level = level,
         .ObjList = {m_Cast[kFriend]->GetObjUid()},
         .DamagePercent = 10,
         .DefenceValue = 10,
         .AbsorbValue = 5000});
    Frames();
    // Blows go both ways, so that buffs that answer to being hit and to hitting both get their
    // chance.
    Strike(foe, owner);
    Strike(owner, foe);
    Age(21);  // the longest interval is 20
    Del(owner, row.id);

    // Lasting buffs have to be read before Clear removes them. Event-driven rows may keep theirs,
    // but their looks and a death still count.
    std::string trace = row.IsEventDriven() ? "" : Lingering();
    for (const auto& fighter : m_Cast) fighter->GetBuffMgr().Clear();
    for (int role = 0; role < kRoles; ++role) {
      for (const auto& [name, value] : LooksOf(*m_Cast[role])) {
        if (value != before[role][name]) trace += ' ' + name;
      }
    }
    if (owner.GetState() == ActState::Dead) trace += " dead";
    // Each piece starts with a space, so " 10121" and " dead" become "10121 dead". An empty trace
    // must skip substr(1), which would throw.
    return trace.empty() ? trace : trace.substr(1);
  }

  static void Strike(clsBaseFighter& attacker, clsBaseFighter& target) {
    HitInfo hit = SkillFuncs::CreateHitInfo(attacker, target, 1);
    SkillContext strike{attacker, target, SkillInfo::kTable.At(kSkill), hit};
    attacker.OnAttack(hit);
    DealStrike(strike, StruckBy::Missile);
  }

  // Only for the buffs, which is much quicker than whole frames.
  void Age(int seconds) {
    for (int frame = 0; frame < seconds * Const::FPS; ++frame) {
      // The clock moves first, so each update sees one more frame gone by.
      client.host.time.MoveOn(Const::FPS_UTIME);
      for (const auto& fighter : m_Cast) fighter->GetBuffMgr().OnUpdate();
    }
  }

  // The buffs that would not end within a minute.
  std::string Lingering() const {
    std::string ids;
    for (const auto& fighter : m_Cast) {
      fighter->GetBuffMgr().GetAll().ForEach([&](const clsBuffData& buff) {
        // A buff without a life counts as 999 seconds and so as lasting; one with exactly 60 left
        // doesn't.
        if (buff.GetLife().value_or(999) > 60) ids += ' ' + std::to_string(buff.GetId());
      });
    }
    return ids;
  }

  // kRoles comes last so that it equals the number of roles and sizes the arrays.
  enum { kOwner, kFriend, kFoe, kRoles };
  std::array<Ref<clsBaseFighter>, kRoles> m_Cast;
};

Traces MeantToStay() {
  // Keys are the buffs tried; the texts must match Try's traces exactly, in wording and order.
  Traces traces{{1024, "1036"},     {1025, "1023"},        {1103, "armoured"},
                {1333, "armoured"}, {10026, "10024"},      {10027, "10024"},
                {10111, "10028"},   {10133, "10121 dead"}, {79135, "2010"}};
  for (const int id : {10123, 10124, 10125, 10126, 10131, 10132, 10140, 10141, 10142, 10143}) {
    traces[id] = "10121";  // the corrosion gauge
  }
  for (const int id : {1232, 1233, 1282, 1350, 1351, 1352, 1353, 1365, 10083, 10084, 10087, 10127,
                       10128, 10129, 10130, 10136, 76001, 79119}) {
    traces[id] = "dead";
  }
  return traces;
}

// The buffs that leave something else than they are meant to.
Traces Surprises(const Traces& left) {
  Traces surprises;
  // Catches both directions: a trace nobody expected and an expected one that didn't appear. If
  // both sides have the same id with different texts, the map keeps only the one that sorts first.
  std::ranges::set_symmetric_difference(left, MeantToStay(),
                                        std::inserter(surprises, surprises.end()));
  return surprises;
}

TEST_F(EveryBuffTest, LeavesAMonsterAsItFoundIt) {
  EXPECT_THAT(Surprises(TryAll(false)), IsEmpty());
}
TEST_F(EveryBuffTest, LeavesTheHeroAsItFoundIt) { EXPECT_THAT(Surprises(TryAll(true)), IsEmpty()); }

}  // namespace
