#include "feature/activity/lottery.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/activity/drawButtons.h"
#include "feature/activity/schedule.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/figure.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "world/overhead/widgets.h"

namespace {

// All who may come. Those who have joined stand out.
void ShowEverybody(Node& holder) {
  constexpr double kWidth = 1062, kHeight = 146;
  const int columns = std::max(static_cast<int>(MercenarySheetRow::kTable.Size() + 1) / 2, 9);
  const double pitch = kWidth / columns;
  holder.RemoveAllChild();
  int place = 0;
  for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
    const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(row.id));
    const int column = place % columns, line = place / columns;
    const Vec2 at{(column - (columns - 1) / 2.0) * pitch, (line - 0.5) * kHeight};
    portrait->SetPosition(at.x, at.y);
    if (!UserMgr().Hero()->FindMercenary(row.id)) portrait->SetAlpha(kStranger);
    holder.AddChild(portrait);
    overhead::CreateLabel(
        &holder, {.fontSize = 18, .box = {pitch, 20}, .at = {at.x, at.y + kHeight / 2 - 10}},
        NameOfCompanion(row.id));
    ++place;
  }
}

double Held(int item) { return bag().GetItemAmountByItemId(item); }

}  // namespace

Rewards PrizesOf(const Table& list) {
  constexpr int kBest = 10036;
  Rewards rewards = RewardsOf(list);
  for (std::size_t i = 0; i < rewards.size(); ++i) {
    if (list[i + 1]["Best"_n] == 1) rewards[i].EffectId = kBest;
  }
  return rewards;
}

Lottery& lottery() { return Client::Current().Get<Lottery>(); }

void AddLottery(Client& client) { client.Add<Lottery>(); }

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
               told[DrawRow::EQUIP] = {.Times = Times, .hasDrawnTen = true, .LastTime = LastTime};
             });
  on.Install("c_lottery_mercenary_and_chip",
             [this](int /*Type*/, int /*Times*/, const Table& List) { ShowResult(List); });

  RedDotMgr().Answer(100, [this] { return IsFirstLotteryTen() || HasFreeTime(); });
  RedDotMgr().Answer(1202, [this] { return IsFree(DrawRow::EQUIP); });
  uiMgr().Offer("LotterytenMainView"_n, "lottery/view", [this](clsCompBaseUI& view, const Args&) {
    view.OnClick("OneBtn"_n, [this, &view] { Ask(view, 1); });
    view.OnClick("TenBtn"_n, [this, &view] { Ask(view, DrawRow::kAtOnce); });
    view.OnClick("EquipBtn"_n, [&view] {
      clsCompBaseUI& equipment = view.SetPart("Equipment"_n, "lottery/goods");
      ShowEquipDraws(equipment);
      view.Show("Recruiting"_n, false);
      equipment.OnClick("CloseBtn"_n, [&view] {
        view.Show("Recruiting"_n, true);
        view.EndPart("Equipment"_n);
      });
    });
    view.Follow({"c_lottery_ten_equip_data"_n},
                [this, &view] { view.Show("EquipBtn"_n, told.contains(DrawRow::EQUIP)); });
    view.FollowByFrame({"c_lottery_ten_data"_n, "c_hero_change_int"_n, "c_add_mercenary_ver"_n,
                        "c_item_list"_n, "c_item_new"_n, "c_item_amount"_n, "c_item_del"_n},
                       [this, &view] {
                         ShowDraws(view);
                         ShowEverybody(view.Comp("Companions"_n));
                       });
    constexpr double kTick = 5;  // seconds
    view.CreateTimer("Free"_n, kTick, true, [this, &view] { ShowDraws(view); });
  });
  OfferEntrance(
      "LotteryBtn"_n, {"IntegralPoint"_n}, [] { return true; },
      [this](const clsCompBaseUI& city, bool) { ShowDiscount(city); });
}

// While an offer makes the draws cheaper.
void Lottery::ShowDiscount(const clsCompBaseUI& city) const {
  constexpr int kCheaper = 1779;
  const double percent = Recruiting().DiscountActivity;
  AdornEntrance(city, "NodeLotteryFlash"_n, percent < 100 ? kCheaper : 0);
  if (percent >= 100) return;
  const Name picture("限时折扣小图_" + Value(percent / 10).ToText());
  overhead::AddSprite(&city.Comp("NodeLotteryFlash"_n), picture, {-15, -25})->SetScale(0.8);
}

void Lottery::ClearData() {
  told.clear();
  m_IsDrawing = false;
  m_Newcomers.clear();
}

// ---- What the server has told

bool Lottery::IsFirstLotteryTen() const {
  const auto common = told.find(DrawRow::COMMON);
  return common != told.end() && !common->second.hasDrawnTen;
}

int Lottery::GetLotterytenSignCount(int type) const {
  const auto found = told.find(type);
  return found == told.end() ? 0 : DrawRow::kAtOnce - found->second.Times % DrawRow::kAtOnce;
}

bool Lottery::HasFreeTime() const {
  return std::ranges::any_of(told, [this](const auto& entry) { return IsFree(entry.first); });
}

bool Lottery::IsFree(int type) const {
  const auto record = told.find(type);
  if (record == told.end()) return false;
  const DrawRow* const row = DrawRow::kTable.Find(type);
  const double due = row ? row->FreeAt(record->second) : record->second.LastTime;
  return due <= TimeMgr().GetTime();
}

const DrawRow& Lottery::Recruiting() const {
  const Schedule::Activity* const offer = schedule().GetActivityDataBySort(Schedule::kTenDraw);
  return DrawRow::Recruiting(offer && offer->IsRunning() ? offer->ID : 0);
}

// ---- The window

const DrawRow& Lottery::RowOf(int type) const {
  return type == DrawRow::COMMON ? Recruiting() : DrawRow::kTable.At(type);
}

// Tickets are for recruiting.
GrowthStep Lottery::StepOf(int type, int times) const {
  const auto record = told.find(type);
  const auto none = [](int /*ticket*/) { return 0.0; };
  return RowOf(type).Step(times, record == told.end() ? DrawRecord() : record->second,
                          TimeMgr().GetTime(),
                          type == DrawRow::COMMON ? Closure<double(int)>(Held) : none);
}

std::string Lottery::UntilFree(int type) const {
  const auto record = told.find(type);
  if (record == told.end()) return "";
  const double left = RowOf(type).FreeAt(record->second) - TimeMgr().GetTime();
  if (left <= 0) return "";
  const double minutes = std::max(std::floor(left / 60), 1.0);
  return minutes > 60 ? text::Format("   %d小时后免费", {std::ceil(minutes / 60)})
                      : text::Format("   %d分后免费", {minutes});
}

void Lottery::ShowDraws(const clsCompBaseUI& view) const {
  const GrowthStep ten = StepOf(DrawRow::COMMON, DrawRow::kAtOnce);
  const double percent = Recruiting().DiscountActivity;
  const bool isCheaper = percent < 100 && !ten.price.empty() &&  // tickets are as many as ever
                         ten.price.front().item.Int() == ItemRow::kDiamonds;
  view.FillTexts(Table{{"Left", GetLotterytenSignCount(DrawRow::COMMON)},
                       {"One", PriceText(StepOf(DrawRow::COMMON, 1)) + UntilFree(DrawRow::COMMON)},
                       {"Ten", PriceText(ten) + (isCheaper ? "   " + DiscountText(percent) : "")},
                       {"Tickets", Held(DrawRow::kTicket)},
                       {"BetterTickets", Held(DrawRow::kBetterTicket)},
                       {"Diamonds", Held(ItemRow::kDiamonds)}});
}

void Lottery::Ask(clsCompBaseUI& view, int times) {
  clsCompBaseUI& frame = view.SetPart("Frame"_n, "lottery/ask");
  frame.FillTexts(Table{{"Times", times}, {"Price", PriceText(StepOf(DrawRow::COMMON, times))}});
  frame.OnClick("ConfirmBtn"_n, [this, &view, times] {
    Draw(times);
    view.EndPart("Frame"_n);
  });
}

void Lottery::Draw(int times) {
  m_IsDrawing = true;
  const auto end = [this] { m_IsDrawing = false; };
  networkMgr().SendPto("s_lottery_mercenary_and_chip"_n, {"c_lottery_mercenary_and_chip"_n},
                       {.OnOk = end, .OnErr = end}, {+DrawRow::COMMON, times});
}

bool Lottery::LeaveToDraw(const Value& companion) {
  if (m_IsDrawing) m_Newcomers.push_back(companion);
  return m_IsDrawing;
}

void Lottery::ShowResult(const Table& RewardList) {
  AddRewardPopup(PrizesOf(RewardList));
  for (const Value& id : std::exchange(m_Newcomers, {})) {
    popupMgr().AddFrame(
        [id] { return Client::Current().Get<MercenaryService>().ShowMercenaryBirthView(id); });
  }
}
