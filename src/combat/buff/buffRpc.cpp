#include "combat/buff/buffRpc.h"

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/userHub.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "screen/scene/base3DScene.h"

namespace {

void c_buff_add(const Value& Uid, const Value& BuffIds, const Value& Pids, const Value& Lives,
                const Value& Casters, const Value& MergeCounts, const Value& Params) {
  const std::size_t count = BuffIds.AsTable().Count();
  for (const Value& list : {Pids, Lives, Casters, MergeCounts, Params}) {
    if (list.AsTable().Count() == count) continue;
    return host().app.Log("c_buff_add: its lists differ in length");
  }
  clsBaseFighter* const owner = FindFighter(ToObjUid(Uid));
  for (std::size_t i = 1; i <= count; ++i) {
    BuffArgs args{.CasterFid = ToObjUid(Casters[i]), .MergeCount = MergeCounts[i].Int(1)};
    if (Lives[i].Number() > 0) args.Life = Lives[i].Number();
    args.SplitParams(Params[i].Text());
    if (Uid == UserHub().HEROUID) buffRpc().Keep(BuffIds[i].Int(), Pids[i].Int(), args);
    if (owner) owner->GetBuffMgr().OnServerAdd(BuffIds[i].Int(), Pids[i].Int(), std::move(args));
  }
}

void c_buff_del(const Value& Uid, int Pid, int /*BuffId*/, const Value& Reason) {
  if (Uid == UserHub().HEROUID) buffRpc().Forget(Pid);
  if (const clsBaseFighter* const owner = FindFighter(ToObjUid(Uid))) {
    owner->GetBuffMgr().OnServerDel(Reason.AsKnownName(), Pid);
  }
}

void c_replace_buffpid(const Value& Uid, int Pid, int NewPid) {
  if (const clsBaseFighter* const owner = FindFighter(ToObjUid(Uid))) {
    owner->GetBuffMgr().ReplaceBuffPid(Pid, NewPid);
  }
}

void c_buff_effect_play(const Value& Uid, int Pid, const Value& Targets) {
  const clsBaseFighter* const owner = FindFighter(ToObjUid(Uid));
  if (!owner) return;
  for (const auto& [place, uid] : Targets) owner->GetBuffDataMgr().PlayLink(Pid, ToObjUid(uid));
}

void c_buff_effect_del(const Value& Uid, int Pid, const Value& Targets) {
  const clsBaseFighter* const owner = FindFighter(ToObjUid(Uid));
  if (!owner) return;
  for (const auto& [place, uid] : Targets) owner->GetBuffDataMgr().DelLink(Pid, ToObjUid(uid));
}

void c_change_scale(const Value& Uid, const Value& Scale) {
  clsBaseFighter* const fighter = FindFighter(ToObjUid(Uid));
  const std::optional<double> scale = ParamNumber(Scale);
  if (fighter && scale) fighter->body.SetScale(*scale);
}

void c_reset_scale(const Value& Uid) {
  if (clsBaseFighter* const fighter = FindFighter(ToObjUid(Uid))) {
    fighter->body.SetScale(fighter->body.GetPrimevalScale());
  }
}

}  // namespace

BuffRpc& buffRpc() { return Client::Current().Get<BuffRpc>(); }

void AnswerAddBuff(ObjUid Uid, int BuffId, const Value& source) {
  BuffArgs args;
  args.Take(source);
  if (const clsBaseFighter* const owner = FindFighter(Uid))
    owner->GetBuffMgr().AddBuff(BuffId, args);
}

BuffRpc::BuffRpc() {
  INSTALL_HANDLER(c_buff_add);
  INSTALL_HANDLER(c_buff_del);
  INSTALL_HANDLER(c_replace_buffpid);
  INSTALL_HANDLER(c_buff_effect_play);
  INSTALL_HANDLER(c_buff_effect_del);
  INSTALL_HANDLER(c_change_scale);
  INSTALL_HANDLER(c_reset_scale);
}

void BuffRpc::Keep(int BuffId, int Pid, const BuffArgs& args) {
  const BuffRow* const row = BuffRow::kTable.Find(BuffId);
  if (row && row->IsEventDriven()) m_Lasting.try_emplace(Pid, BuffId, args);
}

void BuffRpc::GiveLasting(clsBaseFighter& hero) const {
  for (const auto& [Pid, buff] : std::map(m_Lasting)) {
    const auto& [BuffId, args] = buff;
    if (!global().IsLocalMode) {
      hero.GetBuffMgr().OnServerAdd(BuffId, Pid, args);
    } else if (!hero.HasBuff(BuffId)) {
      hero.GetBuffMgr().AddBuff(BuffId, args);
    }
  }
}
