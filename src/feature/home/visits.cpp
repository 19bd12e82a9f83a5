#include "feature/home/visits.h"

#include "base/client.h"
#include "base/messages.h"
#include "core/text.h"
#include "feature/friend/friend.h"
#include "feature/home/homeRows.h"
#include "link/networkMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

HomeVisits& homeVisits() { return Client::Current().Get<HomeVisits>(); }

void AddHomeVisits(Client& client) { client.Add<HomeVisits>(); }

HomeVisits::HomeVisits() {
  KEEP(c_visit_friend_home_town, told.uid, told.Name, told.Buildings, told.Event);
}

void ShowHouse(const clsCompBaseUI& card, const Value& record) {
  const Name picture(BuildingRow::PictureOf(record["Building"_n].Int(), record["Stage"_n].Int()));
  card.Comp("House"_n).AddChild(resMgr().CreateSpriteByPath(picture));
}

void HomeVisits::Show(clsCompBaseUI& view) const {
  view.SetText("Title"_n, text::Format("%s的家园", {PlainText(told.Name)}));
  Table records;
  for (const BuildingRow& building : BuildingRow::kTable) {
    if (building.IsToCome()) continue;
    const Value& level = told.Buildings[building.Id]["Level"_n];
    records.Push(Table{{"Building", building.Id},
                       {"Stage", level.Int()},
                       {"Name", building.name},
                       {"Level", level == 0 ? "尚未建造" : text::Format("Lv.%d", {level})}});
  }
  view.FillList("List"_n, "homeTown/visited", records, ShowHouse);
  const VisitEventRow* const event = VisitEventRow::kTable.Find(told.Event);
  view.Show("Event"_n, event);
  view.Show("NoEventLab"_n, !event);
  if (!event) return;
  view.FillTexts(Table{{"Event", event->name}});
  view.OnClick("EventBtn"_n, [uid = told.uid] {
    networkMgr().SendPto("s_take_visit_event"_n, {"c_visit_friend_home_town"_n}, {}, {uid});
  });
}

void OfferVisit(const clsCompBaseUI& page, Name button, const Value& player) {
  page.Show(button, FriendMgr().IsFriend(player) && uiMgr().IsOffered("HomeTownView"_n));
  page.OnClick(button, [player] {
    networkMgr().SendPto("s_visit_friend_home_town"_n, {"c_visit_friend_home_town"_n},
                         {.OnOk = [player] { ShowHomeTownView({player}); }}, {player});
  });
}
