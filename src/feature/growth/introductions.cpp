#include "feature/growth/introductions.h"

#include "base/client.h"
#include "base/messages.h"
#include "combat/skill/skillInfo.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/figure.h"
#include "feature/growth/skillRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/uiMgr.h"

Introductions& introductions() { return Client::Current().Get<Introductions>(); }

void AddIntroductions(Client& client) { client.Add<Introductions>(); }

Introductions::Introductions() {
  for_maker().Install("c_mer_rec_info", [this](const Table& List) {
    m_States.Keep(List, "Id"_n, "Status"_n, "Count"_n);
  });
  for (const Name key :
       {"QinShiRecView"_n, "JianKeRecView"_n, "YuKeRecView"_n, "YaoShiRecView"_n}) {
    uiMgr().Offer(key, "companion/introduction", [this, key](clsCompBaseUI& view, const Args&) {
      for (const IntroductionRow& row : IntroductionRow::kTable) {
        if (row.View != key) continue;
        view.Follow({"c_mer_rec_info"_n}, [this, &view, &row] { Fill(view, row); });
      }
    });
  }
}

const IntroductionRow* Introductions::Current() const {
  for (const IntroductionRow& row : IntroductionRow::kTable) {
    if (m_States.Has(row.id) && StateOf(row).state != Goal::kTaken) return &row;
  }
  return nullptr;
}

const IntroductionRow* Introductions::Of(int companion) const {
  for (const IntroductionRow& row : IntroductionRow::kTable) {
    if (row.Mercenary.Int() == companion && StateOf(row).state != Goal::kTaken) return &row;
  }
  return nullptr;
}

void Introductions::ShowCurrent() const {
  const IntroductionRow* const row = Current();
  if (!row) return;
  popupMgr().AddFrame([view = row->View] {
    uiMgr().Show(view);
    return uiMgr().GetCurUi();
  });
}

// Of his skills those between the plain blow and the final one.
void Introductions::Fill(clsCompBaseUI& view, const IntroductionRow& row) const {
  constexpr int kFirst = 1, kLast = 3;
  const int companion = row.Mercenary.Int();
  const GoalStates::Entry state = StateOf(row);
  ShowFigure(view, companion, {});
  view.FillTexts(Table{{"Name", NameOfCompanion(companion)},
                       {"Location", row.Mercenary->fields["Location"_n]},
                       {"Text", row.Text},
                       {"Task", row.Task},
                       {"Count", std::min(state.count, row.Need)},
                       {"Need", row.Need},
                       {"Get", state.state == Goal::kTaken ? "已领取" : "领取"}});
  Table skills;
  const std::vector<int> all = SkillsOf(companion);
  for (int place = kFirst; place <= kLast && std::cmp_less(place, all.size()); ++place) {
    const SkillInfo& skill = SkillInfo::kTable.At(all[place]);
    skills.Push(Table{{"Name", skill.name}, {"Desc", skill.Desc}});
  }
  view.FillList("List"_n, "companion/introducedSkill", skills);
  Node& gifts = view.Comp("Gifts"_n);
  gifts.RemoveAllChild();
  AddIcons(gifts, row.Rewards);
  view.Comp<Button>("GetBtn"_n).SetEnabled(state.state == Goal::kReady);
  view.OnClick("GetBtn"_n, Claims("s_mer_rec_get"_n, {row.id}, "c_mer_rec_info"_n));
}
