#include "record/monsterMgr.h"

#include "screen/scene/base3DScene.h"

clsMonsterMgr& MonsterMgr() { return Client::Current().Get<clsMonsterMgr>(); }

void clsMonsterMgr::AddMonster(const Announce& announce, const Value& ControlUid,
                               const Value& Owner, bool IsOwnerDieDel) {
  clsMonsterData& monster = Note(announce);
  monster.SetControlUid(ControlUid);
  monster.SetOwner(Owner);
  if (IsOwnerDieDel && Cur3DScene()) {
    Cur3DScene()->endsWith[ToObjUid(announce.Uid)] = ToObjUid(Owner);
    const Ref<clsBaseSceneObj> owner = FindSceneObj(Owner);
    if (!owner) return;
    owner->AddCallMonster(announce.Uid);
  }
  ShowOrFetch(monster, announce);
}

void clsMonsterMgr::BringMinionsOf(clsBaseSceneObj& owner) {
  const ObjUid Owner = ToObjUid(owner.GetUid());
  const auto endsWith = Cur3DScene()->endsWith;  // an answer may come at once, and bring others
  for (const auto& [uid, whose] : endsWith) {
    if (whose != Owner) continue;
    owner.AddCallMonster(uid);
    if (!FindSceneObj(uid)) Fetch(uid);
  }
}
