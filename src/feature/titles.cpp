#include "feature/titles.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "combat/indicator/titleComp.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/growth/fightingCal.h"
#include "record/honorRow.h"
#include "record/messageMgr.h"

namespace {

// Who owns one puts it on and off.
Goal GoalOf(const HonorRow& title, const HonorFrameRow& frame) {
  const Titles::Told& told = titles().Get();
  const bool isWorn = told.ActivedHonorId == title.id;
  const auto held = told.HonorList.find(title.id);
  const double end = held == told.HonorList.end() ? 0 : held->second["EndTime"_n].Number();
  const bool isNew = held != told.HonorList.end() && held->second["IsNew"_n].Int() != 0;
  return {.text = title.name,
          .state = held == told.HonorList.end() ? Goal::kOpen : Goal::kReady,
          .claim = Claims("s_honor_active", {isWorn ? -1 : title.id}),
          .action = isWorn ? "卸下" : "佩戴",
          .isQuiet = !isNew,
          .note = (isNew ? "[m5]新获得#n   " : "") + title.Cond + "   " +
                  (end > 0 ? WaitUntil(end) + "后失效   " : "") + DescribeGains(title.ExtraAttr),
          .draw = [&title](Node& place) { AddHonorTitle(&place, title); },
          .icon = held == told.HonorList.end() ? frame.IconName : frame.Icon};
}

// What the one that is worn and whole groups are worth.
Goal PowerOfTitles() {
  const Titles::Told& told = titles().Get();
  const HonorRow* const worn = HonorRow::kTable.Find(told.ActivedHonorId);
  return {.text = text::Format("称号战力 +%d", {told.FightAdd}),
          .state = Goal::kReady,
          .note = worn ? "佩戴中：" + worn->name : "没有佩戴称号"};
}

// Without those that nobody can win.
std::vector<Goal> TitlesOf(const HonorLabelRow& label) {
  const std::map<int, Table>& held = titles().Get().HonorList;
  const std::set<int>& open = titles().Get().Open;
  std::vector<Goal> goals{PowerOfTitles()};
  for (const Id<HonorFrameRow>& frame : label.FrameList) {
    bool isWithinReach = true;
    for (const Id<HonorRow>& title : frame->HonorList) {
      const bool isShown = held.contains(title.Int()) || open.contains(title.Int());
      if (isShown) goals.push_back(GoalOf(*title, *frame));
      isWithinReach &= isShown;
    }
    if (frame->ExtraAttr.empty() || !isWithinReach) continue;
    const auto have = std::ranges::count_if(
        frame->HonorList, [&](const Id<HonorRow>& title) { return held.contains(title.Int()); });
    const double need = static_cast<double>(frame->HonorList.size());
    const bool isWhole = titles().Get().FullFrameList.contains(frame.Int());
    goals.push_back({.text = "集齐全部" + frame->name + "称号",
                     .have = static_cast<double>(have),
                     .need = need,
                     .state = isWhole ? Goal::kTaken : Goal::kOpen,
                     .done = "已生效",
                     .note = (titles().Get().ActivedFrame == frame.Int() ? "[m5]新获得#n   " : "") +
                             DescribeGains(frame->ExtraAttr)});
  }
  return goals;
}

void TellTitleBadge() { EventMgr().DispatchEvent("IS_HAVE_NEW_TITLE"_n); }

}  // namespace

Titles& titles() { return Client::Current().Get<Titles>(); }

Titles::Titles() {
  clsForMaker& on = for_maker();
  on.Install("c_honor_all_info", [this](const Table& HonorList, const std::set<int>& FullFrameList,
                                        int ActivedHonorId, int ActivedFrame) {
    told.HonorList.clear();
    told.FullFrameList = FullFrameList;
    told.ActivedHonorId = ActivedHonorId;
    told.ActivedFrame = ActivedFrame;
    Add(HonorList);
  });
  KEEP(c_honor_open, told.Open);
  on.Install("c_honor_update", [this](const Table& HonorList) { Add(HonorList); });
  on.Install("c_honor_del", [this](const std::vector<int>& DelTitleList) {
    for (const int id : DelTitleList) told.HonorList.erase(id);
    TellTitleBadge();
  });
  on.Install("c_full_frame_list", [this](const std::set<int>& FullFrameList) {
    told.FullFrameList = FullFrameList;
    TellTitleBadge();
  });
  on.Install("c_honor_active", [this](int ActivedHonorId) {
    told.ActivedHonorId = ActivedHonorId;
    TellTitleBadge();
  });
  on.Install("c_honor_active_fight", [this](double FightAdd) {
    told.FightAdd = FightAdd;
    TellTitleBadge();
  });
  on.Install("c_frame_active", [this](int Frame) {
    told.ActivedFrame = Frame;
    if (const HonorFrameRow* const row = HonorFrameRow::kTable.Find(Frame)) {
      MessageMgr().ShowMessage("集齐全部" + row->name + "称号，加成已生效", clsMessageMgr::kToast);
    }
    TellTitleBadge();
  });
}

void Titles::Add(const Table& HonorList) {
  for (const auto& [place, honor] : HonorList) {
    told.HonorList[honor["Id"_n].Int()] = honor.AsTable();
  }
  TellTitleBadge();
}

void Titles::See() {
  for (auto& [id, title] : told.HonorList) {
    title.Set("IsNew"_n, title["IsNew"_n] == +kNewTitle ? +kSeenTitle : 0);
  }
  TellTitleBadge();
}

void AddTitles(Client& client) {
  client.Add<Titles>();
  OfferGoals(
      "TitleMainView"_n, "称号",
      {"c_honor_all_info", "c_honor_update", "c_honor_del", "c_honor_active", "c_full_frame_list",
       "c_honor_active_fight", "c_frame_active"},
      [] {
        std::vector<GoalPage> pages;
        for (const HonorLabelRow& label : HonorLabelRow::kTable) {
          pages.push_back({label.name, [&label] { return TitlesOf(label); }});
        }
        return pages;
      },
      [] { titles().See(); });
  RedDotMgr().Answer(323, [] {
    return std::ranges::any_of(titles().Get().HonorList, [](const auto& title) {
      return title.second["IsNew"_n] == +Titles::kNewTitle;
    });
  });
}
