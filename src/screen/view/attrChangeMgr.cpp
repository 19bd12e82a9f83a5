#include "screen/view/attrChangeMgr.h"

#include <utility>

#include "base/client.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/hudUnits.h"
#include "screen/view/popupMgr.h"

namespace {

double HeroValue(Name AttrKey) {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  return hero ? hero->GetByName(AttrKey).Number() : 0;
}

// The attributes that a kind of change lists, in their order.
std::vector<Name> AttrsOf(Name Type) {
  const Value kind = ALLSETTING("ATTR_CHANGE_CFG"_n)["TypeAttrCfg"_n][Type];
  if (!kind) Fail("no such change of attributes: " + Type.Str());
  std::vector<Name> keys;
  for (const auto& [place, priority] : kind["PList"_n]) keys.push_back(kind[priority].AsName());
  return keys;
}

AttrChange MakeChange(Name AttrKey, double PreVal, double CurVal) {
  const Value& name = ALLSETTING("ATTR_CHANGE_CFG"_n)["AttrCfg"_n][AttrKey]["ShowName"_n];
  return {AttrKey, name.ToText(), PreVal, CurVal, CurVal - PreVal};
}

}  // namespace

clsAttrChangeMgr& AttrChangeMgr() { return Client::Current().Get<clsAttrChangeMgr>(); }

clsAttrChangeMgr::clsAttrChangeMgr() = default;
clsAttrChangeMgr::~clsAttrChangeMgr() = default;

void clsAttrChangeMgr::RecordAttr(Name Type) {
  if (!UserHub().GetHeroUserData()) return;
  NameMap<double>& values = m_AttrList[Type];
  for (const Name key : AttrsOf(Type)) values[key] = HeroValue(key);
}

void clsAttrChangeMgr::ShowRecordChanges(Name Type) {
  const NameMap<double>* const before = m_AttrList.Find(Type);
  if (!before) return;
  std::vector<AttrChange> changes;
  for (const auto& [key, value] : *before) {
    if (HeroValue(key) > value) changes.push_back(MakeChange(key, value, HeroValue(key)));
  }
  m_AttrList.Erase(Type);
  QueueChangeView(std::move(changes));
}

void clsAttrChangeMgr::ShowSerChanges(Name Type, const Value& Changes) {
  std::vector<AttrChange> changes;
  for (const Name key : AttrsOf(Type)) {
    for (const auto& [place, change] : Changes) {
      const double value = change["Value"_n].Number();
      if (change["Key"_n] != Value(key) || value == 0) continue;
      changes.push_back(MakeChange(key, HeroValue(key) - value, HeroValue(key)));
    }
  }
  QueueChangeView(std::move(changes));
}

void clsAttrChangeMgr::QueueChangeView(std::vector<AttrChange> Changes) {
  if (Changes.empty()) return;
  popupMgr().AddPopup([this, Changes = std::move(Changes)] { ShowChangeView(Changes); });
}

void clsAttrChangeMgr::ShowChangeView(const std::vector<AttrChange>& Changes) {
  Destroy(m_Unit);
  m_Unit = std::make_unique<clsPlayerAttrUnit>();
  m_Unit->OnCreate([this] { Destroy(m_Unit); });
  m_Unit->UpdateView(Changes);
  sceneMgr().AddView(*m_Unit);
  popupMgr().EndPopupView();  // it takes no touches, so nothing has to wait for its end
}

void clsAttrChangeMgr::ClearData() {
  m_AttrList.Clear();
  Destroy(m_Unit);
}
