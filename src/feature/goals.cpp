/*
 * Shows lists of goals in a window and offers the small helpers that features build such goals
 * with. A feature hands over a closure that yields its pages; the window calls it at each redraw,
 * so it stores no goals, just the chosen page, the currencies of that page and whether it has been
 * opened. Messages and a timer start the redraw, which picks a page, sorts its goals, fills the
 * rows and ties the buttons to the goals' closures. The purse can also be refreshed alone.
 */
#include "feature/goals.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/timeMgr.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/statistics/damageMeter.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

void AddIcons(Node& row, const Rewards& rewards) {
  constexpr double kStep = 82, kScale = 0.7, kRoom = 4;  // for more of them they shrink
  // Four icons or fewer keep their size. Five get 4 / 5 = 0.8, so a step is 65.6 and all five take
  // 328, the width of four.
  const double fit = std::min(kRoom / std::max<double>(rewards.size(), 1), 1.0);
  double x = 0;
  for (const Reward& reward : rewards) {
    // An item without a row takes no step, so the next icon moves up.
    if (!reward.item.Find()) continue;
    clsItemIcon icon(&row, reward);
    icon.Root()->SetPosition(x, 0);
    icon.Root()->SetScale(kScale * fit);
    icon.ShowIcon();
    icon.ShowCornerMark(reward.Mark);
    icon.CreateHoverTips();
    x += kStep * fit;
  }
}

namespace {

constexpr double kMinute = 60;

// Holds the view by reference, and the buttons of its rows hold `this`. The closures that
// FollowGoals gives to the view share the window and keep it alive for them.
class GoalWindow {
 public:
  GoalWindow(clsCompBaseUI& view, const GoalPages& pages, const std::string& first)
      : m_View(view), m_Pages(pages), m_Chosen(first) {}

  void Show() {
    const std::vector<GoalPage> pages = m_Pages();
    // The page is sought by name, not by place, as pages may come and go between two redraws. If
    // the name is not found, the current page is taken, else the first.
    auto chosen = std::ranges::find(pages, m_Chosen, &GoalPage::name);
    if (chosen == pages.end()) chosen = std::ranges::find(pages, true, &GoalPage::isCurrent);
    const std::size_t place = chosen == pages.end() ? 0 : chosen - pages.begin();
    MakeRoomForPages(pages.size() > 1);
    Table names;
    for (const GoalPage& page : pages) names.Push(Table{{"Name", page.name}});
    m_View.FillList("Pages"_n, "activity/page", names);
    // Scrolls at the first showing only, so that later redraws leave the list where the player
    // moved it. The third of five pages scrolls by 2 / 4 of the way. A place above 0 means at
    // least two pages, so the divisor is not 0.
    if (!std::exchange(m_IsOpen, true) && place > 0) {  // the further down, the further
      List& list = m_View.Comp<List>("Pages"_n);
      list.Scroll(-list.MaxScroll() * static_cast<double>(place) / (pages.size() - 1.0));
    }
    const auto& items = m_View.Rows("Pages"_n);
    for (std::size_t i = 0; i < items.size(); ++i) {
      items[i]->Comp<CheckButton>("Btn"_n).SetCheck(i == place);
      // This calls the list of all pages at each redraw, not just of the chosen one, so those
      // closures should be cheap and change nothing.
      items[i]->Show("Mark"_n, HasReward(pages[i].list()));
      // The name is copied, as `pages` ends with this call. Once clicked, it goes before the page
      // that is marked as current.
      items[i]->OnClick("Btn"_n, [this, name = pages[i].name] {
        m_Chosen = name;
        Show();
      });
    }
    const std::vector<Goal> goals = pages.empty() ? WhatIsLeft() : pages[place].list();
    // Keyed by item id, so a currency that several goals cost is shown once. Items without a
    // counter are left out.
    m_Currencies.clear();
    for (const Goal& goal : goals) {
      const ItemRow* const item = goal.price.item.Find();
      if (item && !item->Counter.Empty()) m_Currencies[item->id] = item;
    }
    ShowPurse();
    m_View.TurnList("List"_n, static_cast<int>(place));
    ShowGoals(goals);
    m_View.SetText("HintLab"_n, pages.empty() ? "" : pages[place].hint);
    if (pages.empty() || !m_View.GetCompsByName("ListEmpty"_n)) return;
    m_View.SetText("ListEmpty"_n, pages[place].none);
  }

  // What the player has of all that the page costs.
  void ShowPurse() {
    // Also runs without Show() when a number of the hero changes, and then uses the currencies
    // that the last Show() gathered.
    if (!m_View.GetCompsByName("Purse"_n)) return;
    Table records;
    for (const auto& [id, item] : m_Currencies) {
      records.Push(Table{{"Picture", item->IconName.Key()},
                         {"Held", TransformDpsNum(bag().GetItemAmountByItemId(id))}});
    }
    m_View.FillList(
        "Purse"_n, "activity/purse", records, [](const clsCompBaseUI& row, const Value& record) {
          row.Comp<Sprite>("Icon"_n).SetTexture(PicturePath(record["Picture"_n].AsName()));
        });
  }

 private:
  // Of an event that is over: the way to the others.
  static std::vector<Goal> WhatIsLeft() {
    // The state stays open and there is no claim, so the row has no button to take anything, but
    // can have the one that leads to `way`.
    return {{.text = "活动已结束", .way = "每日签到", .note = "正在进行的活动都在福利里"}};
  }

  // Who has too little is led to where there is more.
  static void Take(const Goal& goal) {
    // When this leads the player elsewhere, nothing is claimed or asked.
    if (itemFrames().LeadsToMore(goal.price)) return;
    // AsksFirst returns a closure, which the last pair of brackets runs at once.
    goal.pays.empty() ? goal.claim() : AsksFirst(goal.price, goal.pays, goal.claim)();
  }

  void ShowGoals(std::vector<Goal> goals) {
    // Follows the order of the enum: ready, open, taken. Being stable, it keeps the page's own
    // order among goals of the same state.
    std::ranges::stable_sort(goals, {}, &Goal::state);
    Table records;
    for (const Goal& goal : goals) {
      // Caps the progress, so that 12 of 10 reads "10/10".
      const double have = std::min(goal.have, goal.need);
      std::string note = goal.need > 1 ? text::Format("%d/%d   ", {have, goal.need}) : "";
      if (goal.price.item) {
        note += AmountOf({goal.price.item.Int(), WholePrice(goal.price.Amount, 1)}) + "   ";
      }
      records.Push(Table{{"Text", goal.text},
                         {"Note", note + goal.note},
                         {"Action", goal.action},
                         {"Other", goal.other.text},
                         {"Done", goal.state == Goal::kTaken ? goal.done
                                  : goal.seeks               ? ""
                                                             : WhenSourceOpens(goal.way)}});
    }
    m_View.FillList("List"_n, "activity/goal", records);
    // Rows were filled from the sorted goals, so row i belongs to goal i.
    for (std::size_t i = 0; i < goals.size(); ++i) {
      const Goal& goal = goals[i];
      clsCompBaseUI& item = *m_View.Rows("List"_n)[i];
      // The table of records counts from 1, the rows from 0.
      PlaceParts(item, goal, !records[i + 1]["Note"_n].Text().empty());
      AddIcons(item.Comp("Rewards"_n), goal.rewards);
      if (goal.draw) goal.draw(item.Comp("Drawn"_n));
      // For goals that are ready or taken the way stays empty, which hides GoBtn below.
      const ViewCall way = goal.state == Goal::kOpen ? ViewOfSource(goal.way) : ViewCall();
      item.Show("TakeBtn"_n, goal.state == Goal::kReady && goal.claim);
      item.Show("OtherBtn"_n, static_cast<bool>(goal.other.act));
      const bool isSought = goal.state == Goal::kOpen && goal.seeks;
      item.Show("GoBtn"_n, isSought || !way.key.Empty());
      item.Show("DoneLab"_n, goal.state != Goal::kReady);
      // Copies the goal, as the vector is gone by the time of the click.
      item.OnClick("TakeBtn"_n, [goal] { Take(goal); });
      item.OnClick("OtherBtn"_n, goal.other.act);
      // A sought item goes before the way: with an id the frame for that item opens, with 0 the
      // window of the source.
      item.OnClick("GoBtn"_n, [way, ItemId = isSought ? goal.seeks : 0] {
        ItemId ? itemFrames().ShowShedFrame({.ItemId = ItemId}) : uiMgr().Show(way);
      });
    }
  }

  // A single page needs no choice, and its list stands in the middle.
  void MakeRoomForPages(bool isChoice) {
    constexpr double kMiddle = 640, kBesidePages = 770;
    const Ref<Node> board = m_View.GetCompsByName("PageBoard"_n);
    if (!board) return;  // a layout that has other things in their place
    board->SetVisible(isChoice);
    for (const Name part : {"ListBoard"_n, "HintLab"_n}) {
      Node& node = m_View.Comp(part);
      // Only x changes; the height stays as the layout has it.
      node.SetPosition(isChoice ? kBesidePages : kMiddle, node.GetPosition().y);
    }
  }

  // What a row is about stands before its words, be it an icon or the thing that it names. Other
  // rewards stand behind them, and without any the words have more room.
  static void PlaceParts(const clsCompBaseUI& item, const Goal& goal, bool hasNote) {
    constexpr double kEdge = 20, kPicture = 48, kRoom = 72, kMiddle = 47, kAboveNote = 27;
    constexpr double kNarrow = 348, kWide = 500, kRewards = 410;
    // With several rewards none can stand for the whole row, so only a single one is compared with
    // the text.
    const ItemRow* const thing =
        goal.rewards.size() == 1 ? goal.rewards.front().item.Find() : nullptr;
    const bool isNamed = thing && goal.text.find(thing->name) != std::string::npos;
    const double room = isNamed || goal.isDrawnFirst || !goal.icon.Empty() ? kRoom : 0;
    const double wide = isNamed || goal.rewards.empty() ? kWide - room : kNarrow;
    // Positions are centres, hence half the width. A named reward gives room 72 and width 428, so
    // the text is centred at 306 and runs from 92 to 520. With unnamed rewards and no picture it
    // is 348 wide, centred at 194, and the rewards start from 410.
    Node &text = item.Comp("TextLab"_n), &note = item.Comp("NoteLab"_n);
    text.SetSize(wide, text.GetSize().h);
    text.SetPosition(kEdge + room + wide / 2, hasNote ? kAboveNote : kMiddle);
    note.SetSize(wide, note.GetSize().h);
    note.SetPosition(kEdge + room + wide / 2, note.GetPosition().y);
    item.Comp("Rewards"_n).SetPosition(isNamed ? kPicture : kRewards + room, kMiddle);
    if (goal.isDrawnFirst) item.Comp("Drawn"_n).SetPosition(kPicture, kMiddle);
    if (!goal.icon.Empty()) AddSprite(&item.Comp("Icon"_n), goal.icon);
  }

  clsCompBaseUI& m_View;
  const GoalPages m_Pages;
  std::string m_Chosen;
  std::map<int, const ItemRow*> m_Currencies;
  bool m_IsOpen = false;
};

}  // namespace

// Marks the pages of the window too. A ready goal without a claim has no button to press, so it
// does not count.
bool HasReward(const std::vector<Goal>& goals) {
  return std::ranges::any_of(goals, [](const Goal& goal) {
    return goal.state == Goal::kReady && goal.claim && !goal.isQuiet && !goal.price.item;
  });
}

void FollowGoals(clsCompBaseUI& view, std::vector<Name> news, const GoalPages& pages,
                 const std::string& first) {
  // Shared, as three closures below use the same window and the chosen page has to last between
  // them.
  const auto window = std::make_shared<GoalWindow>(view, pages, first);
  news.push_back("ChangeDayNum"_n);  // of which no message tells
  view.FollowByFrame(news, [window] { window->Show(); });
  // Texts such as those of WaitUntil change with time alone, so the window is redrawn each minute
  // without any message.
  view.CreateTimer("Clock"_n, kMinute, true, [window] { window->Show(); });
  view.FollowByFrame({"c_hero_change_int"_n}, [window] { window->ShowPurse(); });
}

void OfferGoals(Name key, const std::string& title, const std::vector<Name>& news,
                const GoalPages& pages, const Closure<void()>& ask) {
  // Captures by copy, since the closure runs long after this call, whenever the view is opened.
  uiMgr().Offer(key, "activity/view", [=](clsCompBaseUI& view, const Args& params) {
    view.SetText("Title"_n, title);
    // First, as it may change what is shown.
    if (ask) view.Follow({"ChangeDayNum"_n, "c_reconnect_flag"_n}, ask);
    FollowGoals(view, news, pages, std::string(params[0].Text()));
  });
}

std::string DayAndTime(double time) {
  constexpr double kMost = 1e11;  // three thousand years: any number may come
  // Clamped before the cast, because converting a double beyond the range of the integer is
  // undefined.
  const std::tm at = host().time.Local(static_cast<std::int64_t>(std::clamp(time, -kMost, kMost)));
  return text::Format("%d月%d日 %02d:%02d", {at.tm_mon + 1, at.tm_mday, at.tm_hour, at.tm_min});
}

std::string WaitUntil(double time) {
  constexpr double kHour = 60 * kMinute, kHoursADay = 24;
  // A time that has passed counts as 0 and gives "0分钟".
  const double left = std::max(time - TimeMgr().GetTime(), 0.0);
  // Minutes are rounded up, so 61 seconds read "2分钟"; hours are rounded down, so 7199 seconds read
  // "1小时". 356400 seconds are 99 hours, shown as "4天3小时".
  if (left < kHour) return text::Format("%d分钟", {std::ceil(left / kMinute)});
  const double hours = std::floor(left / kHour);
  if (hours < kHoursADay) return text::Format("%d小时", {hours});
  return text::Format("%d天%d小时", {std::floor(hours / kHoursADay), std::fmod(hours, kHoursADay)});
}

void CountDown(clsCompBaseUI& view, Name button, const std::string& text,
               const Closure<double()>& until) {
  const auto show = [=, &view] {
    // Rounded up, so the button stays disabled through the last part of a second. 125 seconds left
    // read "2:05".
    const double left = std::max(std::ceil(until() - TimeMgr().GetTime()), 0.0);
    Button& widget = view.Comp<Button>(button);
    widget.SetEnabled(left == 0);
    widget.Caption()->SetText(left == 0 ? text
                                        : text::Format("%d:%02d", {std::floor(left / kMinute),
                                                                   std::fmod(left, kMinute)}));
  };
  show();
  // One timer for each button, named after it. A later call keeps the running timer with the
  // closure of the first, so `until` has to look the time up anew instead of returning a fixed
  // number.
  if (!view.HasTimer(button)) view.CreateTimer(button, 1, true, show);
}

void GoalStates::Keep(const Table& list, Name id, Name status, Name count) {
  // Entries that the list does not name stay as they were; Clear() comes first if the list is to
  // replace them.
  for (const auto& [place, one] : list) {
    Set((id.Empty() ? place : one[id]).Int(), one[status].Int(), one[count].Number());
  }
}

GoalStates::Entry GoalStates::Get(int id) const {
  // Looks without inserting, so that asking for an unknown id does not make Has() true. Such a
  // goal is open with a count of 0.
  const auto found = m_All.find(id);
  return found == m_All.end() ? Entry() : found->second;
}

Closure<void()> Claims(Name request, std::vector<Value> fields, Name answer) {
  // Swaps the two leading characters: "s_friend_apply" would wait for "c_friend_apply".
  if (answer.Empty()) answer = Name("c_" + request.Str().substr(2));
  // Nothing is sent until the returned closure is called, so it can serve as the claim of a goal.
  return [=] { networkMgr().SendPto(request, {answer}, {}, fields); };
}

// The item has to exist, as its name is read unchecked. With `most` at 0 the goal counts as taken
// and reads "已售罄". Its claim just opens the frame that asks for the number, and `buy` is handed on
// to that.
Goal Sale(const Reward& one, const Reward& price, int most, Closure<void(int)> buy) {
  return {.text = one.item->name,
          .rewards = {one},
          .state = most > 0 ? Goal::kReady : Goal::kTaken,
          .claim = [=] { itemFrames().ShowBuyView(one, price, most, buy); },
          .action = "购买",
          .done = "已售罄",
          .price = price};
}
