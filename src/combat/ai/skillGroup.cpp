#include "combat/ai/skillGroup.h"

#include <algorithm>

#include "base/client.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/mercenary.h"
#include "core/text.h"
#include "record/userData.h"

// ---- Holding

void clsMonsterSkillGroup::InitSkill(const SkillGroupRow& group) {
  m_OriGroupCfg = &group;
  std::vector<const SkillGroupRow*> visited;
  Visit(group, visited);
}

void clsMonsterSkillGroup::Visit(const SkillGroupRow& group,
                                 std::vector<const SkillGroupRow*>& visited) {
  if (std::ranges::count(visited, &group) > 0) return;
  visited.push_back(&group);
  for (const int id : group.SkillList) Hold(id);
  for (const SkillGroupRow::Entry& entry : group.Judgement) {
    Hold(entry.Skill);
    if (entry.SkillGroup) Visit(*entry.SkillGroup, visited);
  }
  Hold(group.JointSkill.Int());
}

// A skill without a row costs the fighter only that skill.
void clsMonsterSkillGroup::Hold(int value) {
  const int id = IsSlot(value) ? GetSlotSkillId(value) : value;
  if (id <= 0 || Find(id)) return;
  const AiSkillRow* const row = AiSkillRow::kTable.Find(id);
  if (!row) return host().app.Log(text::Format("没找到怪物技能:%d", {id}));
  m_Skills.emplace_back(*row);
  Hold(row->WeakSkill.Int());
}

clsMonsterSkill* clsMonsterSkillGroup::Find(int Id) {
  const auto found = std::ranges::find(m_Skills, Id, &clsMonsterSkill::GetId);
  return found == m_Skills.end() ? nullptr : &*found;
}

clsMonsterSkill* clsMonsterSkillGroup::GetSkillById(int Id) {
  clsMonsterSkill* const skill = Find(Id);
  if (!skill && AiSkillRow::kTable.Find(Id)) {
    host().app.Log(text::Format("ERROR!!!![%s]身上找不到技能[%d]", {m_Context.self.GetName(), Id}));
  }
  return skill;
}

clsMonsterSkill* clsMonsterSkillGroup::FindByRealSkill(int SkillId) {
  const auto found = std::ranges::find_if(m_Skills, [SkillId](const clsMonsterSkill& skill) {
    return skill.row.RealSkillId.Int() == SkillId;
  });
  return found == m_Skills.end() ? nullptr : &*found;
}

bool clsMonsterSkillGroup::ListsRealSkill(int SkillId) const {
  return m_CurGroupCfg && std::ranges::any_of(m_CurGroupCfg->SkillList, [SkillId](int id) {
           const AiSkillRow* const row = AiSkillRow::kTable.Find(id);
           return row && row->RealSkillId.Int() == SkillId;
         });
}

// ---- The slots of a companion

bool clsMonsterSkillGroup::IsSlot(int value) const {
  return m_Context.self.IsMercenary() && value >= 1 && value <= SkillGroupRow::kSlots;
}

int clsMonsterSkillGroup::GetSlotSkillId(int slot) const {
  const Name columns[] = {"SkillOne"_n, "SkillTwo"_n, "SkillThree"_n, "SkillFour"_n};
  const Value skill = m_Context.self.GetByName(columns[slot - 1]);
  const MercenarySkillRow* const row = skill ? MercenarySkillRow::kTable.Find(skill) : nullptr;
  return row ? row->AISkill.Int() : 0;
}

bool clsMonsterSkillGroup::HasLearned(int slot) const {
  const auto& companion = static_cast<const clsMercenary&>(m_Context.self);
  if (!companion.GetOwnerFighter()) return true;
  const Ref<clsMercenaryData> own = companion.GetRosterEntry();
  return own && own->GetSkillList()[slot];
}

// ---- Choosing

clsMonsterSkillGroup::Offer clsMonsterSkillGroup::Judge() {
  constexpr int kDeepest = 20;
  const SkillGroupRow* group = m_OriGroupCfg;
  for (int depth = 0; depth < kDeepest; ++depth) {
    const auto settles = std::ranges::find_if(group->Judgement, [this](const auto& entry) {
      return entry.Cond.Holds(m_Context) && (entry.Skill != 0 || entry.SkillGroup);
    });
    if (settles == group->Judgement.end()) return {group->SkillList, group};
    if (settles->Skill != 0) return {{&settles->Skill, 1}, group};
    group = &*settles->SkillGroup;
  }
  host().app.Log("ERR!!!怪物技能组嵌套不能超过20层，请去查看是否有死循环出现");
  return {};
}

clsMonsterSkill* clsMonsterSkillGroup::Choose(bool isUse) {
  const Offer offer = m_OriGroupCfg ? Judge() : Offer();
  if (offer.skills.empty()) return nullptr;
  m_CurGroupCfg = offer.group;

  const SkillGroupRow::Order order = offer.group->SeqType;
  const bool rotates = order == SkillGroupRow::Order::Rotation;
  std::size_t place = rotates ? m_NextSkillIndex : 0, next = m_NextSkillIndex;
  clsMonsterSkill* chosen = nullptr;
  m_Candidates.assign(offer.skills.begin(), offer.skills.end());
  while (!chosen && !m_Candidates.empty()) {
    if (order == SkillGroupRow::Order::Random) {
      place = host().time.Random(0, static_cast<int>(m_Candidates.size()) - 1);
    }
    if (rotates && ++next >= offer.group->SkillList.size()) next = 0;
    if (place >= m_Candidates.size()) place = 0;
    chosen = Weigh(m_Candidates[place], rotates);
    m_Candidates.erase(m_Candidates.begin() + place);
  }
  if (isUse) m_NextSkillIndex = next;
  return chosen;
}

clsMonsterSkill* clsMonsterSkillGroup::Weigh(int value, bool IgnoreCD) {
  if (IsSlot(value)) value = HasLearned(value) ? GetSlotSkillId(value) : 0;
  clsMonsterSkill* const skill = value > 0 ? GetSkillById(value) : nullptr;
  if (!skill || !IsAvailble(*skill, IgnoreCD)) return nullptr;
  return ExsitPartBroken(skill->row) ? Find(skill->row.WeakSkill.Int()) : skill;
}

bool clsMonsterSkillGroup::IsAvailble(const clsMonsterSkill& skill, bool IgnoreCD) {
  if (!IgnoreCD && skill.IsCooling()) return false;
  return !skill.row.NeedDistance || m_Context.ai.targets.GetFirst(&skill.row);
}

bool clsMonsterSkillGroup::ExsitPartBroken(const AiSkillRow& row) const {
  return std::ranges::any_of(row.PartId, [this](const Id<PartSheetRow>& id) {
    const clsPartData* const part = m_Context.self.parts.GetPartById(id.Int());
    return part && part->GetIsBroken() && !part->GetDeadHideModel().Empty();
  });
}
