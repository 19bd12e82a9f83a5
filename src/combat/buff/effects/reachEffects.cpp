#include "combat/buff/buffDataMgr.h"
#include "combat/buff/effects/buffEffects.h"

// Halos, traps and links.
namespace BuffEffects {
namespace {

void CheckHalo(BuffContext& c, bool IsEnemy, double Range, bool IsIncludeSelf) {
  c.BUFF.halo.Check({IsEnemy, Range, IsIncludeSelf}, c.BUFF, c.owner);
}

void StartClientHalo(BuffContext& c, bool IsEnemy, double Range, bool IsIncludeSelf) {
  c.owner.GetBuffDataMgr().WatchHalo(c.BUFF, {IsEnemy, Range, IsIncludeSelf});
  CheckHalo(c, IsEnemy, Range, IsIncludeSelf);
}

void EndHalo(BuffContext& c) { c.BUFF.halo.End(c.BUFF, c.owner); }

// Those in range get a buff; a trap that springs once then ends.
void CheckTrap(BuffContext& c, bool IsEnemy, double Range, bool IsIncludeSelf, Id<BuffRow> buff,
               bool springsOnce) {
  const PoolVector<ObjUid> caught = GetObjInRange(c.owner, {IsEnemy, Range, IsIncludeSelf});
  for (const ObjUid uid : caught) {
    if (const clsBaseFighter* const victim = FindFighter(uid)) {
      victim->GetBuffMgr().AddBuff(buff.Int(), {.CasterFid = c.owner.GetObjUid()});
    }
  }
  if (springsOnce && !caught.empty()) OnDecided<&clsBuffObj::SelfDel>(c);
}

// The last two are for a server, which chooses partners by rules of its own.
void LinkToPartner(BuffContext& c, Id<BuffRow> farEnd, bool /*flag*/, int /*count*/) {
  if (clsBuffObj* const buff = c.Decided()) buff->AddLinkedBuff(farEnd.Int());
}

void MeasureLink(BuffContext& c) { OnDecided<&clsBuffObj::LinkedBuffTargetDis>(c); }

void DrawLinesToTargets(BuffContext& c) {
  if (clsBuffObj* const buff = c.Decided()) buff->DrawLinks(buff->args.ObjList);
}

void DrawLineToTarget(BuffContext& c) {
  clsBuffObj* const buff = c.Decided();
  const clsBaseFighter* const target = buff ? buff->GetBuffTarget() : nullptr;
  if (target && target != &c.owner) buff->DrawLinks({target->GetObjUid()});
}

}  // namespace

void AddReachEffects(EffectBook& book) {
  book.Add<DrawLinesToTargets>(24);
  book.Add<CheckHalo>(77, {false});
  for (const int number : {78, 80}) book.Add<EndHalo>(number);
  book.Add<StartClientHalo>(79, {false});
  book.Add<LinkToPartner>(81, {false, 1});
  book.Add<MeasureLink>(82);
  book.Add<CheckTrap>(93, {false});
  book.Add<DrawLineToTarget>(109);
}

}  // namespace BuffEffects
