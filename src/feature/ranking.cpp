/*
 * Takes ranking pages from the server, keeps them by type and page, and shows them in a window and
 * in a list of goals. A reply passes through RecordsOf into a PageCache and is then announced on
 * UserHub; the window answers that news by reading the page back from the cache. Every request for
 * the window goes through Turn, which sets the type and page that ShowPage and the reply about the
 * player's own rank depend on.
 */
#include "feature/ranking.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "combat/indicator/titleComp.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/entrances.h"
#include "feature/rankingRow.h"
#include "feature/tabs.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/honorRow.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

const RowTable<ToplistRow> ToplistRow::kTable("setting/toplist_cfg");

void ToplistRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Column, Title);
}

namespace {

// A column of the server's, as the record has it, and the text that follows from it.
void AddColumn(Table& record, std::string_view column, const Value& value) {
  // Needed twice: as the key of an expedition level, and at the end to tell real numbers from
  // text.
  const Value number = text::ToNumber(value.Text());
  if (column == "CompeleteLevel") {
    // Only an addition: the branch falls through, so the record also gets the raw "CompeleteLevel"
    // below.
    record.Set("CplLevel"_n, ALLSETTING("EXPEDITION_CFG"_n)["BASE"_n][number]["Name"_n].Text());
  } else if (column == "CompeleteLayer") {
    record.Set("CplLayer"_n, "第 " + value.ToText() + " 层");
  } else if (column == "MaxSubLevel") {
    record.Set("MSLevel"_n, clsToplistMgr::Num2String(value));
  } else if (column == "MaxBossLevel") {
    record.Set("MBLevel"_n, clsToplistMgr::Num2String(value));
  } else if (column == "Fighting") {
    // Returns here, or the last line would put the unrounded figure back. 1234.7 is kept as 1234.
    return record.Set(column, std::floor(number.Number()));
  } else if (column.starts_with("GetSecret")) {
    // The record has such a column only under its shortened name: "GetSecretX" becomes "SecretX".
    column.remove_prefix(3);
  }
  // A name may be of digits, too.
  record.Set(column, number.ToText() == value.Text() ? number : value);
}

}  // namespace

Table RecordsOf(const Table& Header, const Table& PageData) {
  Table records;
  // The key in Header is also the key of the cell in LineData, so both must count alike. The
  // server's own key of the line is dropped; a record's place follows from the order of the lines.
  for (const auto& [place, line] : PageData) {
    Table record;
    for (const auto& [i, column] : Header) AddColumn(record, column.Text(), line["LineData"_n][i]);
    records.Push(record);
  }
  return records;
}

clsToplistMgr& ToplistMgr() { return Client::Current().Get<clsToplistMgr>(); }

void AddRanking(Client& client) { client.Add<clsToplistMgr>(); }

clsToplistMgr::clsToplistMgr() {
  struct List {
    Name message, news;
    PageCache& pages;
  };
  for (const List& list : {List{"c_show_toplist_page", "FreshTopListData", m_Pages},
                           List{"c_show_toplist_reward", "FightingRewardList", m_RewardPages}}) {
    // The copy of list still refers to the manager's own cache, because its member pages is a
    // reference. Capturing list itself by reference would leave it dangling after the loop.
    for_maker().Install(list.message, [list](const Table& Header, const Table& PageData,
                                             int /*HeaderCount*/, const Table& Info) {
      const Table records = RecordsOf(Header, PageData);
      const Value &type = Info["type"_n], &page = Info["page"_n];
      // Kept before the news goes out, since ShowPage takes the records from the cache and not
      // from the event's arguments.
      list.pages.Keep(type, page.Int(), Table{{"Data", records}, {"Info", Info}});
      UserHub().DispatchEvent(list.news, {type, records, Info});
    });
  }
  for_maker().Install("c_toplist_join", [this](int ToplistType, int Rank) {
    // A late answer for a type that the player has already left must not replace the rank of the
    // one on show.
    if (ToplistType == m_Type) m_OwnRank = Rank;
  });
  OfferGoals(
      "FightingRankView"_n, "战力排行", {"FightingRewardList"},
      [this]() -> std::vector<GoalPage> {
        return {{"战力排行", [this] { return FightingPlaces(); }}};
      },
      [this] { GetFightingToplistData(kFightingRank, 1); });
  uiMgr().Offer("BillboardView"_n, "ranking/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
  OfferEntrance("fightingRankBtn"_n, {}, [] {  // a newcomer has no place in it yet
    return schedule().IsCheckFightingRankOpen() &&
           Client::Current().Get<FuncOpenService>().IsFuncOpen("排行榜");
  });
}

// Brings back the state of a new object, with type and page at 1 as in the header's initialisers.
void clsToplistMgr::ClearData() {
  m_Pages.Clear();
  m_RewardPages.Clear();
  m_Type = m_Page = 1;
  m_OwnRank = 0;
}

void clsToplistMgr::GetToplistData(int ToplistType, int Page) {
  // A held page is announced with the same event and the same three arguments as a fresh one, so
  // listeners need not tell them apart.
  if (const Value& held = m_Pages.Find(ToplistType, Page)) {
    return UserHub().DispatchEvent("FreshTopListData"_n,
                                   {ToplistType, held["Data"_n], held["Info"_n]});
  }
  networkMgr().SendPto("s_reqtoplist_page"_n, {"c_show_toplist_page"_n}, {}, {ToplistType, Page});
}

void clsToplistMgr::GetFightingToplistData(int ToplistType, int Page) {
  if (const Value& held = m_RewardPages.Find(ToplistType, Page)) {
    return UserHub().DispatchEvent("FightingRewardList"_n,
                                   {ToplistType, held["Data"_n], held["Info"_n]});
  }
  networkMgr().SendPto("s_get_fighting_reward_list"_n, {"c_show_toplist_reward"_n}, {},
                       {ToplistType, Page});
}

// Writes 1 to 29 in Chinese numerals: 10 gives 十, 11 gives 十一, 20 gives 二十 and 23 gives 二十三. An
// empty value has a text of its own.
std::string clsToplistMgr::Num2String(const Value& value) {
  static const char* const kNumerals[] = {"",   "一", "二", "三", "四", "五",
                                          "六", "七", "八", "九", "十"};
  if (!value) return "暂无数据";
  const int number = text::ToNumber(value.ToText()).Int();
  // Numbers outside the range keep their digits, so 30 ends in "30". This also keeps the index
  // into kNumerals within bounds.
  if (number < 1 || number > 29) return "难度" + value.ToText();
  const std::string tens = number >= 20 ? "二十" : number > 10 ? "十" : "";
  // Up to 10 the number is the index itself. Above that its last digit is, and for 20 this picks
  // the empty entry, so that nothing follows the tens.
  return "难度" + tens + kNumerals[number <= 10 ? number : number % 10];
}

// ---- The window

void clsToplistMgr::FillView(clsCompBaseUI& view) {
  // Filled in the order of kTable; ShowPage counts on that order when it marks the chosen type.
  Table types;
  for (const ToplistRow& row : ToplistRow::kTable) {
    types.Push(Table{{"Type", row.id}, {"Name", row.Name}});
  }
  view.FillList("Types"_n, "ranking/type", types, [this](clsCompBaseUI& item, const Value& type) {
    item.OnClick("Btn"_n, [this, id = type["Type"_n].Int()] { Turn(id, 1); });
  });
  view.Follow({"FreshTopListData"_n}, [this, &view] { ShowPage(view); });
  view.Follow({"c_toplist_join"_n}, [this, &view] {
    view.SetText("OwnLab"_n, m_OwnRank ? text::Format("我第%d名", {m_OwnRank}) : "我未上榜");
  });
  // Comes after both Follow calls, because a held page is announced at once and the view would
  // miss it.
  Turn(m_Type, 1);
}

// What the first places win when it ends.
std::vector<Goal> clsToplistMgr::FightingPlaces() {
  const auto& titles = HonorRankRow::kTable.At("FIGHTING"_n).places;
  const double end = Schedule::FightingRankEnd(TimeMgr().GetOpenSerTime());
  // The first goal is a heading: how many places win a title, and how long there is until the end.
  // The players follow it.
  std::vector<Goal> goals{{.text = text::Format("前%d名将获得限时称号", {titles.size()}),
                           .note = WaitUntil(end) + "后截止"}};
  for (const auto& [place, record] : m_RewardPages.Last(kFightingRank, 1)["Data"_n]) {
    const std::size_t rank = place.Int();
    Goal& goal = goals.emplace_back();
    goal.text = text::Format("第%d名   %s", {rank, PlainText(record["Name"_n].ToText())});
    goal.note = text::Format("战力%d", {record["Fighting"_n]});
    // Places behind the last title are listed without a picture. The check also guards the index
    // below, where place 1 has title 0.
    if (rank > titles.size()) continue;
    // Binds to the title's row itself rather than to the local pointer, as drawing happens after
    // this method has returned.
    goal.draw = [&title = *titles[rank - 1]](Node& node) { AddHonorTitle(&node, title); };
  }
  return goals;
}

// Type and page are set first, since GetToplistData may raise its event before it returns and
// ShowPage then reads both.
void clsToplistMgr::Turn(int type, int page) {
  m_Type = type;
  m_Page = page;
  // The player's own rank belongs to the type and not to the page, so it is asked for only on the
  // first page.
  if (page == 1) for_caller().Send("s_toplist_join"_n, {type});
  GetToplistData(type, page);
}

void clsToplistMgr::ShowPage(clsCompBaseUI& view) {
  const ToplistRow& row = ToplistRow::kTable.At(m_Type);
  const Value& held = m_Pages.Last(m_Type, m_Page);
  Table records;
  for (const auto& [place, record] : held["Data"_n]) {
    // Each type has its figure in a different column; row.Column picks the one that the list shows
    // as "Value".
    records.Push(Table{{"Rank", record["Rank"_n]},
                       {"Name", record["Name"_n]},
                       {"GuildName", record["GuildName"_n]},
                       {"Value", record[row.Column]}});
  }
  // The key differs for each type and page: type 2, page 3 gives "2/3".
  view.TurnList("List"_n, text::Format("%d/%d", {m_Type, m_Page}));
  view.FillList("List"_n, "ranking/row", records);
  // Without a count there is still one page, so the paging never shows zero.
  const int pages = std::max(held["Info"_n]["count"_n].Int(), 1);
  view.FillTexts(Table{{"Column", row.Title}});
  ShowPaging(view, m_Page, pages, [this](int page) { Turn(m_Type, page); });
  // Walks the table in step with the rows that FillView made from it, so the two must have the
  // same order and length.
  auto type = ToplistRow::kTable.begin();
  for (const auto& item : view.Rows("Types"_n)) {
    item->Comp<CheckButton>("Btn"_n).SetCheck((*type).id == m_Type);
    ++type;
  }
}
