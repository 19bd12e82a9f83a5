#include "record/mercenaryMgr.h"

#include "base/eventMgr.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "record/item/bag.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"

namespace {

Value Sheet(Name name) { return AttrSheet("MERCENARY_CFG"_n, name); }
Value FashionLists() { return ALLSETTING("FASHION_CFG"_n)["角色时装列表"_n]; }

// The first entry of a table that fits, or nothing.
template <class Fits>
Value FindEntry(const Value& table, Fits fits) {
  for (const auto& [key, entry] : table) {
    if (fits(entry)) return entry;
  }
  return {};
}

}  // namespace

clsMercenaryMgr& MercenaryMgr() { return Client::Current().Get<clsMercenaryMgr>(); }

Ref<clsMercenaryData> OwnCompanion(const Value& Mid) {
  const clsUserData* const hero = UserMgr().Hero();
  return hero ? hero->FindMercenary(Mid) : nullptr;
}

clsMercenaryMgr::clsMercenaryMgr()
    : RecordMgr({event_AddMercenary, event_DelMercenary, "s_get_mercenary_info"}) {
  for (const Name event : {"MercenaryFight",
                           "MercenaryUpdate",
                           "MercenaryUpRank",
                           "MercenaryUpdateExp",
                           "MercenaryTaskUpdate",
                           "MercenaryTaskInfos",
                           "MercenaryTaskResult",
                           "MercenaryTaskAccepts",
                           "MercenaryTaskLoanMerIds",
                           "MercenaryTaskLeaseMerIds",
                           "c_mercenary_attr_change",
                           "MERCENARY_EVENT_ATTR_UP",
                           "MERCENARY_EVENT_SOP_RESULT",
                           "MERCENARY_EVENT_SOP_REVERT",
                           "MERCENARY_EVENT_EQUIP_UPDATE",
                           "MERCENARY_EVENT_RANK_UP",
                           "MERCENARY_EVENT_LEVEL_UP",
                           "MERCENARY_EVENT_LEVEL_EXP",
                           "SKILL_EVHANCE",
                           "MERCENARY_EVENT_BIRTH",
                           "MERCENARY_FASHION_UPDATE",
                           "MERCENARY_DISC_LIST"}) {
    RegisterEvent(event);
  }
  SetOldFateList(Table());
  EventMgr().AddEvent(
      "clsMercenaryMgr", {"STAGE_PASS_FIRST", "ITEM_NEW"}, [this](const Raised& event) {
        event.name == "ITEM_NEW"_n ? ItemNewHandle(event[0]) : PassStageHandle(event[0]);
      });
}

void clsMercenaryMgr::ClearData() {
  m_Records.Clear();
  m_ExpeditionMercenaryInfos = {};
  SetOldFashionUid({});
  SetOldFateList(Table());
  m_NewStorys = {};
  m_NewFashions = {};
}

// ---- In the scene

void clsMercenaryMgr::AddMercenary(const Announce& announce, const Value& ClientMode) {
  clsMercenaryData& companion = Note(announce);
  companion.SetClientMode(ClientMode == 1);
  ShowOrFetch(companion, announce);
}

void clsMercenaryMgr::UpdateMercenaryInfo(const Value& Info) {
  Table taken = table::clone(Info);
  taken.Set("ClientMode"_n, Info["ClientMode"_n] == 1);
  Update(taken);
}

// ---- The hero's roster

int clsMercenaryMgr::GetMercenaryFightNum() const {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return 0;
  int count = 0;
  for (const auto& [id, companion] : hero->Roster()) count += companion->GetFight() == 1;
  return count;
}

void clsMercenaryMgr::UpdateEquip(const Value& Mid, const Table& Items) {
  const Ref<clsMercenaryData> companion = OwnCompanion(Mid);
  if (!companion) return;
  const Value added = FindEntry(Items, [&](const Value& item) {
    return !FindEntry(companion->GetItems(),
                      [&](const Value& old) { return old["Itemid"_n] == item["Itemid"_n]; });
  });
  companion->SetItems(Items);
  DispatchEvent("MERCENARY_EVENT_EQUIP_UPDATE"_n, {added["Itemid"_n]});
  EventMgr().DispatchEvent("MERCENARY_EQUIP_ACTIVATE"_n);
}

double clsMercenaryMgr::FetterPercent(const Value& Mid, const Value& SkillId) const {
  const MercenarySheetRow* const row =
      OwnCompanion(Mid) ? MercenarySheetRow::kTable.Find(Mid) : nullptr;
  if (!row) return 0;
  double sum = 0;
  for (const Id<BondRow>& id : row->Fetter) {
    const BondRow* const bond = id.Find();
    const bool isIts = bond && bond->Object == row->id && bond->UniqueSkill == SkillId;
    if (isIts && bond->Holds(OwnCompanion)) sum += bond->UniqueSkillDamage;
  }
  return sum;
}

void clsMercenaryMgr::UpdateExpeditionMercenaryInfos(const Value& MercenaryHpList) {
  m_ExpeditionMercenaryInfos = {};
  for (const auto& [place, entry] : MercenaryHpList) {
    m_ExpeditionMercenaryInfos.Set(entry["MercenaryId"_n], entry);
  }
}

Table clsMercenaryMgr::GetDieMercenaryDatas() const {
  Table dead;
  for (const auto& [id, entry] : m_ExpeditionMercenaryInfos) {
    if (entry["IsDie"_n] == 1) dead.Push(id);
  }
  return dead;
}

double clsMercenaryMgr::GetExpeditionHp(const Value& MercenaryId) const {
  const Value& entry = m_ExpeditionMercenaryInfos[MercenaryId];
  return entry["IsDie"_n] == 1 ? 0 : entry["HpPercent"_n].Number(100);
}

// ---- What is new

void clsMercenaryMgr::PassStageHandle(const Value& StageId) {
  const Value biographies = Sheet("佣兵传记表"_n);
  for (const auto& [id, row] : biographies) {
    if (row["StageId"_n] == StageId) m_NewStorys.Set(row["Mercenary"_n], row["Id"_n]);
  }
  if (!m_NewStorys.Empty()) EventMgr().DispatchEvent("MERCENARY_BIOG_OPEN"_n);
}

void clsMercenaryMgr::ItemNewHandle(const Value& ItemId) {
  const ItemRow* const item = ItemRow::Find(ItemId);
  if (!item || item->Sort != "时装"_n || item->Quality == 1) return;

  auto& views = Client::Current().Get<MercenaryService>();
  const Value lists = FashionLists();
  for (const auto& [key, row] : lists) {
    if (!table::has_value(row["FashionList"_n], ItemId)) continue;
    Table marks = m_NewFashions[key].AsTable();
    marks.Push(ItemId);
    m_NewFashions.Set(key, marks);
    EventMgr().DispatchEvent("MERCENARY_FASHION_NEW"_n, {ItemId});

    if (!uiMgr().GetCurUi() || !views.HasData(key)) continue;
    popupMgr().AddPopup([this, &views, ItemId, MercenaryId = key] {
      const Fashions fashions = CalcFashionCountAndMaxQuality(MercenaryId);
      views.ShowNewFashion(ItemId, MercenaryId, fashions.owned, fashions.best);
    });
  }
}

void clsMercenaryMgr::ForgetNewFashions(int companion) {
  const Value seen = m_NewFashions[companion];
  Table left;
  for (const auto& [key, fashions] : m_NewFashions) {
    Table others;
    for (const auto& [place, id] : fashions) {
      if (!table::has_value(seen, id)) others.Push(id);
    }
    if (!others.Empty()) left.Set(key, others);
  }
  m_NewFashions = left;
}

clsMercenaryMgr::Fashions clsMercenaryMgr::CalcFashionCountAndMaxQuality(
    const Value& MercenaryId) const {
  const Value list = FashionLists()[MercenaryId]["FashionList"_n];
  Fashions fashions;
  int bestQuality = 0;
  for (const auto& [place, id] : list) {
    ++fashions.all;
    const ItemRow* const item = ItemRow::Find(id);
    if (!item || !bag().Has(id)) continue;
    ++fashions.owned;
    if (item->Quality <= bestQuality) continue;
    bestQuality = item->Quality;
    fashions.best = id;
  }
  return fashions;
}
