#include "feature/worn/wornView.h"

#include <algorithm>
#include <cmath>

#include "combat/battle/frame/frames.h"
#include "feature/badge.h"
#include "feature/growth/stepView.h"
#include "feature/item/itemIcon.h"
#include "feature/worn/gearRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/itemData.h"
#include "record/userMgr.h"
#include "screen/view/attrChangeMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/widget/resMgr.h"

int PlusOf(const clsItemData& piece) {
  return std::max(piece.GetLevel() - FirstLevelOf(piece.GetItemId()), 0);
}

double PowerForTeam(const Closure<AttributeGains(int, bool)>& gainsOf) {
  const clsUserData& hero = *UserMgr().Hero();
  double power = 0;
  for (const auto& [key, companion] : hero.Roster()) {
    if (companion->GetFight() != 1) continue;
    const int id = companion->GetId();
    power += PowerOfGains(gainsOf(id, id == hero.GetUseMid()), companion->GetMLevel());
  }
  return std::round(power);
}

void WornView::Begin(const std::string& layout, const Value& group, const std::vector<Name>& news,
                     int badge) {
  clsCompBaseUI::OnCreate(layout, true);
  m_Badge = badge;
  m_Group = group.Int(m_Group);
  std::vector<Name> events{"c_item_list"_n, "c_item_new"_n, "c_item_del"_n, "c_item_amount"_n,
                           "c_hero_change_int"_n};
  events.insert(events.end(), news.begin(), news.end());
  FollowByFrame(events, [this] { Update(); });
}

void WornView::Update() {
  if (!UserMgr().Hero()) return;
  FillTexts(Table{{"Power", std::round(Power())}});
  Table records;
  for (const Group& group : Groups()) {
    records.Push(Table{
        {"Id", group.id}, {"Name", group.name}, {"State", group.state}, {"Calls", group.calls}});
  }
  FillList("List"_n, "worn/row", records, [this](clsCompBaseUI& row, const Value& record) {
    const int id = record["Id"_n].Int();
    row.Comp<CheckButton>("Btn"_n).SetCheck(id == m_Group);
    RedDotMgr().Mark("Worn"_n, &row.Comp("Btn"_n), m_Badge, static_cast<bool>(record["Calls"_n]));
    row.OnClick("Btn"_n, [this, id] {
      m_Group = id;
      Update();
    });
  });
  m_Calls = Calls();
  ShowPage();
  if (const auto frame = Part("Frame"_n)) ShowFrame(*frame);
}

Closure<void()> WornView::PutsOn(Name request, const Value& what) {
  return [request, what] {
    static const Name kPutOn = "EQUIP_DRESS";
    AttrChangeMgr().RecordAttr(kPutOn);
    const auto list = [] {
      AttrChangeMgr().ShowRecordChanges(kPutOn);
      SceneUnitMgr().ClearFightUnit();  // which says the same
    };
    networkMgr().SendPto(request, {Name("c_" + request.Str().substr(2))}, {list}, {what});
  };
}

void WornView::OfferBreaking(const clsCompBaseUI& frame, const Piece& piece, bool isSpare,
                             Closure<void()> act) {
  const char* const loss = PlusOf(*piece) ? "强化用去的材料不会退回。#r" : "";
  OfferStep(frame, "BreakBtn"_n, {.barrier = piece->IsWorn() ? "装备中的不能分解" : ""},
            AsksBeforeLoss({piece}, std::string(loss) + "确定分解", std::move(act),
                           isSpare ? kFineQuality : 0));
}

void WornView::ShowPlace(const clsCompBaseUI& page, int place, const Bag::Items& pieces, int usual,
                         const std::string& state, Closure<void()> onTap) const {
  constexpr double kEmpty = 90;
  const Piece worn = !pieces.empty() && pieces.front()->IsWorn() ? pieces.front() : Piece();
  Node& holder = page.Comp(Numbered("Icon", place));
  holder.RemoveAllChild();
  clsItemIcon icon(&holder, Reward(worn ? worn->GetItemId() : usual, 1));
  icon.ShowIcon();
  if (!worn) icon.Root()->SetAlpha(kEmpty);
  if (m_Calls(pieces)) AddDot(holder);
  icon.OnTap(std::move(onTap));
  page.SetText(Numbered("PlaceLab", place), worn ? "+" + std::to_string(PlusOf(*worn)) : state);
}

void WornView::AddDot(Node& holder) {
  const Hold<Sprite> dot = resMgr().CreateSprite("通用_红点");
  dot->SetPosition(40, -40);
  holder.AddChild(dot);
}

void WornView::ListSuites(clsCompBaseUI& page, const std::vector<Suite>& suites) {
  Table records;
  for (const Suite& suite : suites) {
    records.Push(Table{{"Name", suite.name},
                       {"Desc", suite.desc},
                       {"State", suite.state},
                       {"IsActive", suite.isActive}});
  }
  page.FillList("Suites"_n, "worn/suite", records, [](clsCompBaseUI& row, const Value& record) {
    row.Show("Star1"_n, static_cast<bool>(record["IsActive"_n]));
  });
}

WornView::Piece WornView::ListPieces(clsCompBaseUI& frame, const Bag::Items& pieces) {
  if (pieces.empty()) return {};
  const auto isChosen = [this](const Piece& piece) { return piece->GetUid() == m_Piece; };
  const auto chosen = std::ranges::find_if(pieces, isChosen);
  const Piece shown = chosen == pieces.end() ? pieces.front() : *chosen;
  m_Piece = shown->GetUid();
  Table records;
  for (const Piece& piece : pieces) {
    records.Push(Table{{"Uid", piece->GetUid()},
                       {"ItemId", piece->GetItemId()},
                       {"Name", piece->GetItemCfg()->name},
                       {"Plus", PlusOf(*piece)},
                       {"Worn", piece->IsWorn()     ? "已装备"
                                : piece->IsLocked() ? "已锁定"
                                                    : ""}});
  }
  frame.FillList("List"_n, "worn/piece", records, [&](clsCompBaseUI& row, const Value& record) {
    const double uid = record["Uid"_n].Number();
    clsItemIcon icon(&row.Comp("Icon"_n), Reward(record["ItemId"_n].Int(), 1));
    icon.ShowIcon();
    const Piece piece = bag().Find(uid);
    if (m_Calls({piece})) icon.ShowRedDot();
    if (uid == m_Piece) bag().RemoveNewly(*piece);
    if (bag().ItemIsNewly(*piece)) icon.CreateNewMarked();
    row.Comp<CheckButton>("Btn"_n).SetCheck(uid == m_Piece);
    row.OnClick("Btn"_n, [this, &frame, uid] {
      m_Piece = uid;
      ShowFrame(frame);
    });
  });
  return shown;
}
