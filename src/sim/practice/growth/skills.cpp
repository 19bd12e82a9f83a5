// What the companions of an account learn: levels of their skills, for points that come back by
// themselves, and of their talents, for energy.

#include "sim/practice/growth/skills.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "record/sheetRows.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/quests.h"
#include "sim/practice/regain.h"
#include "sim/practice/unlock.h"

namespace {

struct Learnt {
  LASTS(Learnt, skills, talents, nextPoint)

  Learnt() = default;
  // Some roles begin with companions who have learnt.
  explicit Learnt(const Account& me) {
    const auto begin = [](LearntLevels& levels, const std::vector<int>& ids, const Value& at) {
      for (const int id : ids) {
        if (at) levels[id] = at.Int();
      }
    };
    for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
      const int id = companion["Id"_n].Int();
      begin(skills, SkillsOf(id), me.role["SkillLevel"_n]);
      begin(talents, TalentsOf(id), me.role["TalentLevel"_n]);
    }
  }

  LearntLevels skills, talents;  // those that have been raised
  double nextPoint = 0;
};

Table ListOf(const LearntLevels& levels, Name id, Name level) {
  Table list;
  for (const auto& [skill, reached] : levels) list.Push(Table{{id, skill}, {level, reached}});
  return list;
}

void TellSkills(Account& me) { me.Send("c_skill"_n, {ListOf(SkillsOf(me), "Id"_n, "Level"_n)}); }
void TellTalents(Account& me) { me.Send("c_gift"_n, {ListOf(TalentsOf(me), "Id"_n, "Level"_n)}); }

void RegainPoints(Account& me) {
  constexpr double kPeriod = 300;
  Regain(me, "SkillPoint"_n, me.State<Learnt>().nextPoint, kPeriod,
         me.Vip()["SkillPointToplimit"_n].Number());
}

struct BoughtPoints {
  LASTS(BoughtPoints, day, purchases)
  int day = 0, purchases = 0;
};

void s_skill_spt(Account& me) {
  RegainPoints(me);
  me.Send("c_skill_spt"_n,
          {me.Get("SkillPoint"_n), me.State<Learnt>().nextPoint - PracticeServer::Now(),
           OfToday<BoughtPoints>(me).purchases});
}

void s_skill_spt_buy(Account& me) {
  constexpr int kPoint = 1010;
  if (IsClosed(me, "技能")) return;
  RegainPoints(me);
  int& purchases = OfToday<BoughtPoints>(me).purchases;
  if (!me.Pay(SkillPointsAfter(purchases))) return;
  ++purchases;
  me.Give(kPoint, kBoughtPoints);
  me.Send("c_mercenary_add_skillpoint"_n, {me.role["UseMid"_n], 1});
  s_skill_spt(me);
}

void s_mercenary_skill_upgrade(Account& me, int Id, int SkillId) {
  if (IsClosed(me, "技能")) return;
  const Value companion = CompanionOf(me, Id);
  if (!companion || std::ranges::count(SkillsOf(Id), SkillId) == 0) return me.Refuse();
  const int level = SkillsOf(me).at(SkillId);
  RegainPoints(me);
  if (!me.Pay(SkillStepAfter(SkillId, level, companion["MLevel"_n].Int()))) return;
  me.State<Learnt>().skills[SkillId] = level + 1;
  TellSkills(me);
  s_skill_spt(me);
  TellGear(me);
  CountForQuests(me, "技能升级"_deed, SkillId);
  me.Send("c_mercenary_skill_upgrade"_n, {Id, SkillId, 1});
}

void s_gift_upgrade(Account& me, int GiftId) {
  if (IsClosed(me, "天赋")) return;
  if (!CompanionOf(me, CompanionOfTalent(GiftId))) return me.Refuse();
  const int level = LevelIn(TalentsOf(me), GiftId);
  if (!me.Pay(TalentStepAfter(GiftId, level))) return;
  me.State<Learnt>().talents[GiftId] = level + 1;
  TellGear(me);
  CountForQuests(me, "天赋加点"_deed, GiftId);
  TellTalents(me);
}

// ---- In a fight

// A duel is even.
void TellLevels(Account& me, const StrengthAsked& asked) {
  Account& whose = asked.whose;
  const bool isEven = me.run && me.run->stage->PeakAttr;
  const Learnt& learnt = isEven ? Learnt() : whose.State<Learnt>();
  me.Send("c_combat_skill_level_list"_n,
          {whose.Uid(), ListOf(learnt.skills, "SkillId"_n, "SkillLevel"_n)});
  me.Send("c_combat_gift_level_list"_n,
          {whose.Uid(), ListOf(learnt.talents, "GiftId"_n, "GiftLevel"_n)});
}

void s_combat_gift_level_list(Account& me) {
  me.server.Raise(me, StrengthAsked{me});
  if (!me.run || !me.run->shared) return;
  for (auto& [name, mate] : me.server.Accounts()) {
    if (&mate == &me || !mate.run || mate.run->shared != me.run->shared) continue;
    me.server.Raise(me, StrengthAsked{mate});
    me.server.Raise(mate, StrengthAsked{me});
  }
}

// He knows all of them from the start.
void TellNewSkills(Account& me, const CompanionJoined& news) {
  for (const int skill : SkillsOf(news.id)) {
    me.Send("c_mercenary_skill_active"_n, {news.id, skill, 1});
  }
}

void AddTalents(Account& me, const GearAsked& asked) {
  asked.Add("天赋", GainsOfTalents(asked.id, TalentsOf(me)));
}

}  // namespace

LearntLevels SkillsOf(Account& me) {
  LearntLevels levels = me.State<Learnt>().skills;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    for (const int skill : SkillsOf(row.id)) levels.try_emplace(skill, 1);
  }
  return levels;
}

const LearntLevels& TalentsOf(Account& me) { return me.State<Learnt>().talents; }

void AnswerSkills(PracticeServer& server) {
  ANSWER(s_skill_spt);
  ANSWER(s_skill_spt_buy);
  ANSWER(s_mercenary_skill_upgrade);
  ANSWER(s_gift_upgrade);
  ANSWER(s_combat_gift_level_list);
  server.OnLogin([](Account& me) {
    TellSkills(me);
    TellTalents(me);
    s_skill_spt(me);
  });
  server.On(TellLevels);
  server.On(TellNewSkills);
  server.On(AddTalents);
}
