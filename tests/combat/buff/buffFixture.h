#pragma once

#include "combat/buff/buffDataMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/hit/hitFixture.h"
#include "record/userMgr.h"

// A fight with buffs of the test's own, numbered from 1. A hook tells that it has run with
// Announce("a"), "b" or "c". Effects 990001 and 990002 are a glow and a line.
class BuffTest : public HitTest {
 protected:
  clsPlayer& BeginWith(const Lines& buffs) {
    std::string rows;
    for (int id = 0; const std::string& fields : buffs) {
      const std::string number = std::to_string(++id);
      rows += "[" + number + "] = { Name = \"buff" + number + "\", " + fields + "},\n";
    }
    Write("buff/test", "BuffInfo = {" + rows + "}");
    Write("effect_info/test", R"([990001] = { Path = "effect/buffs", Name = "glow" },
      [990002] = { Path = "effect/buffs", Name = "line", EffectType = 2 })");
    BeginPlain();
    for (const Name event : {"a"_n, "b"_n, "c"_n}) UserMgr().RegisterEvent(event);
    UserMgr().AddEvent("told", {"a", "b", "c"},
                       [this](const Raised& raised) { m_Told += raised.name.Str(); });
    return Hero();
  }

  static clsBuffObj* Add(clsBaseFighter& owner, int BuffId, BuffArgs args = {}) {
    return owner.GetBuffMgr().AddBuff(BuffId, std::move(args));
  }
  static void Del(clsBaseFighter& owner, int BuffId) {
    owner.GetBuffMgr().DelBuffById("test", BuffId);
  }
  static BuffArgs By(const clsBaseFighter& caster) { return {.CasterFid = caster.GetObjUid()}; }

  // As "1 2x3": the second has three stacks. The client must have the same, in any order.
  static std::string Held(const clsBaseFighter& owner) {
    const std::string held = Spell(owner.GetBuffMgr().GetAll());
    const std::string shown = Spell(owner.GetBuffDataMgr().GetAllBuffData());
    EXPECT_TRUE(std::ranges::is_permutation(shown, held)) << shown << " against " << held;
    return held;
  }
  static std::vector<int> Shown(const clsBaseFighter& owner) {
    return owner.GetBuffDataMgr().visuals.Playing();
  }
  std::string Told() { return std::exchange(m_Told, {}); }  // since the last look

  template <class Context>
  static Value Evaluate(const std::string& rule, Context context) {
    Lines mistakes;
    const Table read = ReadTable({{"rule", "rule = " + rule}}, mistakes);
    EXPECT_THAT(mistakes, IsEmpty());
    return Rule<Context>(read["rule"])(context);
  }

 private:
  static std::string Spell(const BuffList& buffs) {
    std::string spelt;
    buffs.ForEach([&](const clsBuffData& buff) {
      spelt += (spelt.empty() ? "" : " ") + std::to_string(buff.GetId());
      if (buff.GetMergeCount() > 1) spelt += "x" + std::to_string(buff.GetMergeCount());
    });
    return spelt;
  }

  std::string m_Told;
};
