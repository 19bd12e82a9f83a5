#include "feature/growth/skills.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "combat/skill/skillInfo.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionWindow.h"
#include "feature/growth/fightingCal.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemFrames.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

// The window about the skills and talents of the companions.
class Skills : public Module {
 public:
  Skills();
  void ClearData() override { m_Place = m_Talent = 0; }

 private:
  void ShowSkills(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ShowTalents(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ShowTalent(clsCompBaseUI& page);

  int m_Place = 0;   // of the chosen skill, among those of any companion
  int m_Talent = 0;  // whose frame is open
};

namespace {

constexpr int kEnergy = 1003;

void PutIcon(const clsCompBaseUI& view, int skill) {
  Node& holder = view.Comp("Icon"_n);
  holder.RemoveAllChild();
  const Hold<Sprite> icon = resMgr().CreateSprite(SkillInfo::kTable.At(skill).SkillBtnIcon);
  icon->SetSize(96, 96);
  holder.AddChild(icon);
}

// ---- Skills

std::string GainOfSkill(int skill, int level) {
  const SkillCfg::SkillLevel* const now = SkillCfg::kTable->SkillAt(skill, level);
  const SkillCfg::SkillLevel* const next = SkillCfg::kTable->SkillAt(skill, level + 1);
  if (!now || !next) return "";
  return SkillInfo::kTable.At(skill).StrikesFoes()
             ? text::Format("下一级：这一招的攻击力 +%d", {next->FixedHurt - now->FixedHurt})
             : text::Format("下一级：担任队长时冷却 -%d%%", {next->SubCD - now->SubCD});
}

void ShowPoints(const clsCompBaseUI& page) {
  constexpr int kPoint = 1010;
  const double points = bag().GetItemAmountByItemId(kPoint);
  const double most = objdata::GetVipInfo()["SkillPointToplimit"_n].Number();
  const int left = std::max(Value(learnt().NextSkillPoint() - TimeMgr().GetTime()).Int(), 0);
  std::string text = text::Format("技能点 %d/%d", {points, most});
  if (points < most) text += text::Format("   %02d:%02d后恢复1点", {left / 60, left % 60});
  page.SetText("PointLab"_n, text);
}

void BuyPoints() {
  const GrowthStep step = SkillPointsAfter(learnt().SkillPointPurchases());
  if (!step.barrier.empty()) return MessageMgr().ShowMessage(step.barrier, clsMessageMgr::kToast);
  AsksFirst(step.price.front(), text::Format("购买%d技能点", {kBoughtPoints}),
            [] { networkMgr().SendPto("s_skill_spt_buy"_n, {"c_skill_spt"_n}); })();
}

// ---- Talents

// The skill that it deepens; 0 for the others.
int SkillOfTalent(int talent) {
  for (const auto& [skill, talents] : SkillCfg::kTable->Skill2Gift) {
    if (std::ranges::count(talents, talent) > 0) return skill;
  }
  return 0;
}

std::string NameOfTalent(int talent) {
  const std::string& name = SkillCfg::kTable->GiftInfo.at(talent).name;
  const int skill = SkillOfTalent(talent);
  return skill ? SkillInfo::kTable.At(skill).name + "·" + name : name;
}

std::string GainOfTalent(int talent, int level) {
  const SkillCfg::GiftLevel* const at = SkillCfg::kTable->GiftAt(talent, level);
  return at ? text::Format(SkillCfg::kTable->GiftInfo.at(talent).Desc, {at->Args}) : "";
}

void PutIconOfTalent(const clsCompBaseUI& view, int talent) {
  const std::vector<int> skills = SkillsOf(CompanionOfTalent(talent));
  int skill = SkillOfTalent(talent);
  if (!skill && !skills.empty()) skill = skills.front();
  if (skill) PutIcon(view, skill);
}

// ---- Badges

bool CanRaiseSkill(const clsMercenaryData& companion, int skill) {
  return Fights(companion) &&
         CanRaise(SkillStepAfter(skill, learnt().GetSkillLevelById(skill), companion.GetMLevel()));
}

bool CanRaiseTalent(const clsMercenaryData& companion, int talent) {
  return Fights(companion) && CanRaise(TalentStepAfter(talent, learnt().GetGiftLevelById(talent)));
}

bool CanRaiseAnySkill(const clsMercenaryData& companion) {
  return std::ranges::any_of(SkillsOf(companion.GetId()),
                             [&](int skill) { return CanRaiseSkill(companion, skill); });
}

bool CanRaiseAnyTalent(const clsMercenaryData& companion) {
  return std::ranges::any_of(TalentsOf(companion.GetId()),
                             [&](int talent) { return CanRaiseTalent(companion, talent); });
}

LearntLevels LevelsOf(const Table& infos) {
  LearntLevels levels;
  for (const auto& [place, info] : infos) levels[info["Id"_n].Int()] = info["Level"_n].Int();
  return levels;
}

}  // namespace

Learnt& learnt() { return Client::Current().Get<Learnt>(); }

Learnt::Learnt() {
  clsForMaker& on = for_maker();
  on.Install("c_skill", [this](const Table& infos) { told.skills = LevelsOf(infos); });
  on.Install("c_gift", [this](const Table& infos) { told.gifts = LevelsOf(infos); });
  // Below the most that come back by themselves, the next one is asked for when it is due.
  on.Install("c_skill_spt", [this](double spt, double next, int times) {
    told.nextPoint = TimeMgr().GetTime() + next;
    told.purchases = times;
    if (UserMgr().Hero()) UserMgr().Hero()->SetSkillPoint(spt);
    EventMgr().DispatchEvent("SKILL_EVHANCE"_n);
    TimeMgr().DelClock("Skill_Spt"_n);
    if (spt < objdata::GetVipInfo()["SkillPointToplimit"_n].Number()) {
      TimeMgr().AddClock("Skill_Spt"_n, next);
    }
  });
}

void AddSkills(Client& client) {
  client.Add<Learnt>();
  client.Add<Skills>();
}

Skills::Skills() {
  OfferCompanionWindow(
      "SkillMainView"_n, "技 能",
      {.pages = {{.tab = "技能",
                  .layout = "skill/skills",
                  .show = [this](auto& page, auto& companion) { ShowSkills(page, companion); },
                  .badges = {21}},
                 {.tab = "天赋",
                  .layout = "skill/talents",
                  .show = [this](auto& page, auto& companion) { ShowTalents(page, companion); },
                  .badges = {22},
                  .feature = "天赋"}}});
  AnswerForCompanions(21, CanRaiseAnySkill);
  AnswerForCompanions(22, CanRaiseAnyTalent);
}

void Skills::ShowSkills(clsCompBaseUI& page, const clsMercenaryData& companion) {
  const int id = companion.GetId();
  const std::vector<int> skills = SkillsOf(id);
  if (std::cmp_greater_equal(m_Place, skills.size())) m_Place = 0;
  if (skills.empty()) return;
  const bool isNew = !page.HasTimer("Points"_n);
  if (isNew && !CanRaiseSkill(companion, skills[m_Place])) {
    const auto next =
        std::ranges::find_if(skills, [&](int skill) { return CanRaiseSkill(companion, skill); });
    if (next != skills.end()) m_Place = static_cast<int>(next - skills.begin());
  }
  Table records;
  for (const int skill : skills) {
    const SkillInfo& info = SkillInfo::kTable.At(skill);
    records.Push(Table{{"Name", info.name},
                       {"Desc", info.Desc},
                       {"Level", learnt().GetSkillLevelById(skill)},
                       {"Place", records.Count()}});
  }
  page.FillList("List"_n, "skill/skill", records,
                [=, this, &page, &companion](clsCompBaseUI& row, const Value& record) {
                  const int place = record["Place"_n].Int();
                  PutIcon(row, skills[place]);
                  row.Show("Mark"_n, CanRaiseSkill(companion, skills[place]));
                  row.Comp<CheckButton>("Btn"_n).SetCheck(place == m_Place);
                  row.OnClick("Btn"_n, [=, this, &page] {
                    m_Place = place;
                    ShowSkills(page, *UserMgr().Hero()->FindMercenary(id));
                  });
                });

  const int skill = skills[m_Place], level = learnt().GetSkillLevelById(skill);
  PutIcon(page, skill);
  page.FillTexts(table::add(records[m_Place + 1].AsTable(),
                            Table{{"Gain", GainOfSkill(skill, level)},
                                  {"Power", CalSkillFighting(id, learnt().Skills())}}));
  ShowStep(page, SkillStepAfter(skill, level, companion.GetMLevel()),
           Asks("s_mercenary_skill_upgrade"_n, {id, skill}));
  ShowPoints(page);
  page.OnClick("BuyBtn"_n, BuyPoints);
  if (isNew) page.CreateTimer("Points"_n, 1, true, [&page] { ShowPoints(page); });
}

void Skills::ShowTalents(clsCompBaseUI& page, const clsMercenaryData& companion) {
  const std::vector<int> talents = TalentsOf(companion.GetId());
  Table records;
  for (const int talent : talents) {
    const int level = learnt().GetGiftLevelById(talent);
    records.Push(
        Table{{"Id", talent},
              {"Name", NameOfTalent(talent)},
              {"Level", level},
              {"Gain", (level ? "" : "下一级：") + GainOfTalent(talent, std::max(level, 1))}});
  }
  page.FillList("List"_n, "skill/talentRow", records,
                [this, &page, &companion](clsCompBaseUI& row, const Value& record) {
                  PutIconOfTalent(row, record["Id"_n].Int());
                  row.Show("Mark"_n, CanRaiseTalent(companion, record["Id"_n].Int()));
                  row.OnClick("Btn"_n, [this, &page, talent = record["Id"_n].Int()] {
                    m_Talent = talent;
                    page.SetPart("Frame"_n, "skill/talent");
                    ShowTalent(page);
                  });
                });
  page.FillTexts(Table{
      {"Energy", bag().GetItemAmountByItemId(kEnergy)},
      {"Power", CalGiftAndStarFighting(UserMgr().Hero()->FindMercenary(companion.GetId()).Get())}});
  page.Show("ForceBtn"_n, Client::Current().Get<FuncOpenService>().IsFuncOpen("原力"));
  page.OnClick("ForceBtn"_n, Asks("s_get_force_open_list"_n, {}));  // whose answer opens it
  page.OnClick("AddBtn"_n, [] { itemFrames().ClickAddGiftEnergy(); });
  if (std::ranges::count(talents, m_Talent) == 0) page.EndPart("Frame"_n);
  ShowTalent(page);
}

void Skills::ShowTalent(clsCompBaseUI& page) {
  const Ref<clsCompBaseUI> frame = page.Part("Frame"_n);
  if (!frame) return;
  const int level = learnt().GetGiftLevelById(m_Talent);
  const std::string next = GainOfTalent(m_Talent, level + 1);
  frame->FillTexts(Table{{"Name", NameOfTalent(m_Talent)},
                         {"Level", level},
                         {"Gain", GainOfTalent(m_Talent, level)},
                         {"Next", next.empty() ? "" : "下一级：" + next}});
  PutIconOfTalent(*frame, m_Talent);
  ShowStep(*frame, TalentStepAfter(m_Talent, level), [talent = m_Talent] {
    networkMgr().SendPto("s_gift_upgrade"_n, {"c_gift"_n}, {}, {talent});
  });
}
