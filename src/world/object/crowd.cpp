/*
 * Decides, as an object's look is about to be built, whether another player in the main city keeps
 * it. Each player is filed by uid in global().Neighborr under one kind: the kinds before paper
 * keep their own look, and paper wears the plain one. Admit picks the kind from the room left and
 * the player's Standing. When there is no room, GetForceRefrshUid may find somebody of less
 * weight, whom GiveWay strikes off and redresses. A player is struck off every kind before being
 * filed, which keeps the kinds from overlapping.
 */
#include "world/object/crowd.h"

#include "base/global.h"
#include "base/setting.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/settingDataMgr.h"
#include "world/model/shapeRow.h"
#include "world/object/clsSceneObj.h"

namespace {

const Value& CrowdConst(Name key) { return CONST()["OTHER_CONST"_n][key]; }

int PlainShapeId() { return CrowdConst("ROLE_NORMAL_SHAPE_ID"_n).Int(); }

// The place of each piece comes from its shape row, not from the key in the constants. Ids without
// a row are left out.
AttachList PlainAttach() {
  AttachList attach;
  for (const auto& [place, id] : CrowdConst("ROLE_NORMAL_ATTACH_SHAPE_ID"_n)) {
    const ShapeRow* const shape = ShapeRow::kTable.Find(id);
    if (shape) attach.push_back({shape->DefaultAttach.Key().AsName(), shape->ShapeId});
  }
  return attach;
}

// Why a player would be shown.
struct Standing {
  explicit Standing(const clsUserData& player)
      : vipLevel(player.GetVipLevel()),
        hasFashion(!CrowdConst("NOT_SHOW_FASHION_ID"_n)[player.GetFashion()]),
        isFriend(Client::Current().Get<FriendService>().IsFriend(player.GetUid())) {
    const clsUserData* const hero = UserMgr().Hero();
    const Value& guild = player.GetGuildUid();
    // A guild uid of 0 is ruled out, or two players without a guild would pass for guild mates.
    isGuildMate = hero && guild && guild != 0 && guild == hero->GetGuildUid();
  }

  // The strongest reason, if there is any.
  Neighbours::Kind Reason() const {
    // The order is the ranking: a friend with VIP level 3 is filed under vip, not under friends.
    if (vipLevel > 0) return Neighbours::vip;
    if (hasFashion) return Neighbours::fashion;
    if (isFriend) return Neighbours::friends;
    return isGuildMate ? Neighbours::guild : Neighbours::modle;
  }

  int vipLevel;
  bool hasFashion, isFriend, isGuildMate;
};

// The uid of who gives way to a newcomer with some reason to be shown, or nothing.
Value GetForceRefrshUid(const Standing& newcomer) {
  const bool isVip = newcomer.vipLevel > 0;
  const auto anybody = [](const Value&) { return true; };
  const auto lesserVip = [&](const Value& uid) {
    const Ref<clsUserData> player = UserMgr().GetUserDataByUid(uid);
    return player && player->GetVipLevel() < newcomer.vipLevel;
  };
  // Tried from top to bottom, so those without a reason go first. A newcomer who is only a friend
  // can replace somebody in modle, then in guild, and nobody else. A VIP reaches other VIPs last
  // and, by the lesserVip step, only those of a lower level.
  const struct {
    bool applies;
    Neighbours::Kind among;
    Closure<bool(const Value&)> fits;
  } steps[] = {
      {true, Neighbours::modle, anybody},
      {isVip || newcomer.hasFashion || newcomer.isFriend, Neighbours::guild, anybody},
      {isVip || newcomer.hasFashion, Neighbours::friends, anybody},
      {isVip, Neighbours::fashion, anybody},
      {isVip, Neighbours::vip, lesserVip},
      {newcomer.hasFashion, Neighbours::vip, anybody},
  };
  for (const auto& [applies, among, fits] : steps) {
    if (!applies) continue;
    for (const auto& [uid, shape] : global().Neighborr[among]) {
      if (fits(uid)) return uid;
    }
  }
  return {};
}

void GiveWay(const Value& Uid) {
  // The place is freed even if the player has no object now. A plain shape of 0 means there is
  // none to change into.
  LeaveCrowd(Uid);
  clsSceneObj* const object = FindObj(ToObjUid(Uid));
  if (!object || PlainShapeId() == 0) return;
  object->RefreshModelShow(PlainShapeId(), PlainAttach(), {.Force = true});
}

// Where a player who is not counted yet belongs. Somebody else may lose their look over it.
Neighbours::Kind Admit(const clsUserData& player) {
  const Standing standing(player);
  // With ownLook at 20, an Mcount of 19 still leaves room and 20 does not. While there is room,
  // guild mates are filed under guild whatever else speaks for them.
  if (std::cmp_less(global().Neighborr.Mcount(), settingDataMgr().GetPrimaryShow().ownLook)) {
    return standing.isGuildMate ? Neighbours::guild : standing.Reason();
  }
  if (standing.Reason() == Neighbours::modle) return Neighbours::paper;
  // A copy, because GiveWay clears the very entry that the uid was found in.
  const Value other = GetForceRefrshUid(standing);
  if (!other) return Neighbours::paper;
  GiveWay(other);
  return standing.Reason();
}

bool ShowsOwnLook(const Value& Uid) {
  // Relies on the order of the enum: a kind that keeps its own look has to stand from modle up to,
  // but not including, paper.
  for (int kind = Neighbours::modle; kind < Neighbours::paper; ++kind) {
    if (global().Neighborr[static_cast<Neighbours::Kind>(kind)][Uid]) return true;
  }
  return false;
}

}  // namespace

void GetReplacedShapeId(const clsSceneObj& object, int& ShapeId, AttachList& Attach) {
  if (!sceneMgr().IsMainScene()) return;
  const Value& uid = object.GetUid();
  if (ShapeId == 0) {
    if (global().Neighborr[Neighbours::paper][uid]) Attach = PlainAttach();
    return;
  }
  const Ref<clsUserData> player = UserMgr().GetUserDataByUid(uid);
  if (object.GetObjKind() != ObjKind::Player || object.HasHeroUid() || !player) return;
  // Already admitted, so a rebuild neither costs them their place nor pushes anybody else out.
  if (ShowsOwnLook(uid)) return;

  // A player in paper is judged again on each build and may find room this time.
  LeaveCrowd(uid);
  const Neighbours::Kind kind = Admit(*player);
  // Stores the shape that was asked for, before the plain one replaces it below.
  global().Neighborr[kind].Set(uid, ShapeId);
  if (kind != Neighbours::paper) return;
  Attach = PlainAttach();
  if (PlainShapeId() != 0) ShapeId = PlainShapeId();
}

void LeaveCrowd(const Value& Uid) {
  if (Uid.IsNothing()) return;
  // The empty value makes later lookups of this uid fail, so one call undoes any kind of
  // admission.
  for (int kind = 0; kind < Neighbours::kKinds; ++kind) {
    global().Neighborr[static_cast<Neighbours::Kind>(kind)].Set(Uid, {});
  }
}
