#include "record/monsterMgr.h"

#include "screen/scene/base3DScene.h"

clsMonsterMgr& MonsterMgr() { return Client::Current().Get<clsMonsterMgr>(); }

void clsMonsterMgr::AddMonster(const Announce& announce, const Value& ControlUid,
                               const Value& Owner, bool IsOwnerDieDel) {
  clsMonsterData& monster = Note(announce);
  monster.SetControlUid(ControlUid);
  monster.SetOwner(Owner);
  if (IsOwnerDieDel && Cur3DScene()) {
    const Ref<clsBaseSceneObj> owner = FindSceneObj(Owner);
    if (!owner) return;
    owner->AddCallMonster(announce.Uid);
  }
  ShowOrFetch(monster, announce);
}
