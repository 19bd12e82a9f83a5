#include "record/arenaUserMgr.h"

#include "base/setting.h"
#include "base/userHub.h"

clsArenaUserMgr& ArenaUserMgr() { return Client::Current().Get<clsArenaUserMgr>(); }

void clsArenaUserMgr::AddUser(const Announce& announce, const Value& WeaponType) {
  clsArenaUserData& user = Note(announce);
  user.SetWeaponType(WeaponType);
  if (!user.IsCurrent(announce.DataVer)) user.SetCamp(CONST()["CAMP"_n]["USER2"_n].Int());
  ShowOrFetch(user, announce);
}

Ref<clsArenaUserData> clsArenaUserMgr::GetHeroUserData() const {
  return m_Records.Find(UserHub().HEROUID);
}
