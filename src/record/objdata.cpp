#include "record/objdata.h"

#include <algorithm>

#include "base/setting.h"
#include "core/math.h"
#include "record/item/itemRow.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"

namespace objdata {

Value GetRoleCfg(const Value& TypeId) { return ALLSETTING("PLAYER_INFO"_n)["角色总表"_n][TypeId]; }

Value GetLevelCfg(const Value& level) {
  return setting().Get("setting/hero_attribute"_n)["ConstInfo"_n]["人物数值表"_n][level];
}

Name CurrencyOf(int ItemId) {
  const ItemRow* const row = ItemRow::kTable.Find(ItemId);
  return row ? row->Counter : Name();
}

Value GetVipInfo(const Value& VipLevel) {
  const clsUserData* const hero = UserMgr().Hero();
  return ALLSETTING("VIP_CFG"_n)["VipInfo"_n][hero ? VipLevel.Int(hero->GetVipLevel()) : 0];
}

AttrInfo GetAttrInfo(Name AttrKey, const Value& AttrVal) {
  const Value file = ALLSETTING("MERCENARY_CFG"_n);
  const Value& groups = file["Attribute"_n];
  const Value& built = groups["BuildAtr"_n];
  for (const Value& group :
       {groups["BaseAtr"_n], built, groups["TempAtr"_n], file["AttributeCounter"_n]}) {
    const Value& entry = group[AttrKey];
    if (!entry) continue;
    const bool IsPer = static_cast<bool>(entry["IsPer"_n]);
    const double factor = IsPer && group == built ? 100 : 1;
    return {std::string((entry["Desc"_n] ? entry["Desc"_n] : entry["CnName"_n]).Text()),
            AttrVal ? Value(math::Round(AttrVal.Number() * factor, 2)) : Value(), IsPer};
  }
  Fail("无法获取属性配置:" + AttrKey.Str());
}

void CallBackStopLoadingMusic() {
  SceneMgr& scenes = sceneMgr();
  if (scenes.IsMainScene() || scenes.IsCombatScene()) scenes.GetCurScene()->SetLoadingMusicVolume();
}

}  // namespace objdata
