#include "feature/activity/lottery.h"

#include <algorithm>

#include "base/client.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "feature/activity/welfareRows.h"

Lottery& lottery() { return Client::Current().Get<Lottery>(); }

Lottery::Lottery() {
  clsForMaker& on = for_maker();
  on.Install("c_lottery_ten_data", [this](const Table& Data) {
    for (const auto& [place, record] : Data) {
      told[record["Type"_n].Int()] = {record["Times"_n].Int(), record["FirstEvenGet"_n] != 0,
                                      record["LastTime"_n].Number()};
    }
  });
  on.Install("c_lottery_ten_equip_data",
             [this](int Times, int /*FreeTimes*/, double LastTime, int /*RefreshTimes*/) {
               told[EQUIP] = {.Times = Times, .LastTime = LastTime};
             });
  on.Install("c_lottery_fashion", [](int /*Integral*/, const Table& List) {
    constexpr int kBest = 10036;
    Rewards rewards = RewardsOf(List);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
      if (List[i + 1]["Best"_n] == 1) rewards[i].EffectId = kBest;
    }
    AddRewardPopup(rewards, 30);
  });
}

bool Lottery::IsFirstLotteryTen() const {
  const auto common = told.find(COMMON);
  return common != told.end() && !common->second.isStarted;
}

int Lottery::GetLotterytenSignCount(int type) const {
  constexpr int kRound = 10;
  const auto found = told.find(type);
  return found == told.end() ? 0 : kRound - found->second.Times % kRound;
}

double Lottery::FreeAt(int type) const {
  const DrawRow* const row = DrawRow::kTable.Find(type);
  return told.at(type).LastTime + (row ? row->FreeIntervalTime : 0) * 60;
}

bool Lottery::HasFreeTime() const {
  return std::ranges::any_of(
      told, [this](const auto& entry) { return FreeAt(entry.first) <= TimeMgr().GetTime(); });
}
