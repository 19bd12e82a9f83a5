#include "feature/home/rent.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/home/homeRows.h"
#include "feature/home/missionRows.h"
#include "feature/home/missions.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

namespace {

double SecondsTo(const Value& time) {
  return std::max(std::ceil(time.Number() - TimeMgr().GetTime()), 0.);
}

std::string StateOfOffer(const Value& offer) {
  const int hired = Value(SecondsTo(offer["HiredUntil"_n])).Int();
  const int kept = Value(SecondsTo(offer["BackFrom"_n])).Int();
  std::string state = "等待雇佣";
  if (hired) {
    state =
        text::Format("受雇执行任务  %02d:%02d:%02d", {hired / 3600, hired / 60 % 60, hired % 60});
  } else if (kept) {
    state += text::Format("  %02d:%02d后可召回", {kept / 60, kept % 60});
  }
  return state + "  已赚" + AmountOf({ItemRow::kMoney, offer["Earned"_n].Number()});
}

struct RentState {
  std::string text;
  bool isReady;  // to be offered, or taken back
};

RentState StateForRent(const clsMercenaryData& companion) {
  const int id = companion.GetId();
  if (const Value offer = missions().FindLeased(id)) {
    const bool isBack = !SecondsTo(offer["HiredUntil"_n]) && !SecondsTo(offer["BackFrom"_n]);
    return {StateOfOffer(offer), isBack};
  }
  if (companion.GetFight() == 1) return {"正在出战阵容中", false};
  if (missions().CheckMissionMercenary(id)) return {"正在执行任务", false};
  return {"每次受雇获得" + AmountOf({ItemRow::kMoney, RentRow::PayOf(id, companion.GetMLevel())}),
          true};
}

void ShowRentState(const clsCompBaseUI& row, const clsMercenaryData& companion) {
  const auto [text, isReady] = StateForRent(companion);
  row.SetText("StateLab"_n, text);
  row.Comp<Button>("Btn"_n).SetEnabled(isReady);
}

// Who is for hire first, then those who could be.
std::vector<Ref<clsMercenaryData>> InOrderOfRent() {
  std::vector<Ref<clsMercenaryData>> companions;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) companions.emplace_back(companion);
  std::ranges::sort(companions, std::greater(), [](const Ref<clsMercenaryData>& companion) {
    return std::tuple(static_cast<bool>(missions().FindLeased(companion->GetId())),
                      StateForRent(*companion).isReady, companion->GetFighting(),
                      -companion->GetId());
  });
  return companions;
}

void ListForRent(clsCompBaseUI& frame) {
  Table records;
  for (const Ref<clsMercenaryData>& companion : InOrderOfRent()) {
    const int id = companion->GetId();
    records.Push(Table{{"Id", id},
                       {"Name", NameOfCompanion(id)},
                       {"Level", companion->GetMLevel()},
                       {"Act", missions().FindLeased(id) ? "召回" : "出租"}});
  }
  frame.FillList("List"_n, "mission/rentRow", records, [](clsCompBaseUI& row, const Value& record) {
    const Value id = record["Id"_n];
    row.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(id.Int())));
    ShowRentState(row, *UserMgr().Hero()->FindMercenary(id));
    row.OnClick("Btn"_n, [id] {
      const bool isLeased = static_cast<bool>(missions().FindLeased(id));
      networkMgr().SendPto(isLeased ? "s_mercenary_rent_back"_n : "s_mercenary_rent_out"_n,
                           {"c_my_rent_list"_n}, {}, {id});
    });
    row.CreateTimer("Clock", 1, true, [&row, id] {
      const Ref<clsMercenaryData> companion = UserMgr().Hero()->FindMercenary(id);
      if (companion) ShowRentState(row, *companion);
    });
  });
}

}  // namespace

void OpenRentFrame(clsCompBaseUI& missions) {
  clsCompBaseUI& frame = missions.SetPart("Frame"_n, "mission/rent");
  frame.Fill("TermsLab"_n, {HomeConstRow::kTable.At("最少回收时间"_n).IValue / 60});
  frame.Follow({"c_my_rent_list"_n, "c_mercenary_mission_info"_n},
               [&frame] { ListForRent(frame); });
}
