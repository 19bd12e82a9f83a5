// Effect functions for the eye: what a fighter wears, what plays on it and on the screen, and what
// is said.

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/monster.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/sync/syncCmdComp.h"
#include "record/messageMgr.h"
#include "screen/render/effectRow.h"
#include "screen/scene/base3DScene.h"
#include "screen/widget/resMgr.h"
#include "world/model/shapeModel.h"
#include "world/model/shapeRow.h"
#include "world/overhead/overhead.h"

namespace SkillFuncs {
namespace {

void PlayLooped(Model& model, Name animation) {
  model.Play(animation, true);
  model.Advance(1);
}

void ShowOnlyElement(Model& model, Name element) {
  model.HideAllElements();
  model.Element(element)->visible = true;
}

// ---- Models for a time

struct TempPiece {
  void Read(RowReader& in) { in.Items(1, shape, socket, animation); }

  Id<ShapeRow> shape;
  Name socket = "fixcenter"_n;
  Name animation = "idle"_n;
};

void AddTempModels(SkillContext& context, const std::vector<TempPiece>& AttachModels,
                   const Value& SetName) {
  const Ref<Model> body = context.Attacker.GetEntity();
  if (!body) return;
  auto& set = context.Attacker.effectMemory.m_TempAttachModel[SetName];
  for (const EffectMemory::TempModel& old : std::exchange(set, {})) old.model->Detach();

  for (const TempPiece& piece : AttachModels) {
    if (!piece.shape.Find() || !body->Child(piece.socket)) continue;
    const Hold<Model> model = host().models.CreateModel(piece.shape->ModelPath, {}, true);
    if (!model) continue;
    body->Attach(model, piece.socket);
    PlayLooped(*model, piece.animation);
    model->SetEvent("__end__"_n,
                    [model = Ref<Model>(model)](const Args&) { model->Play("idle"_n, true); });
    set.push_back({model, piece.shape.Int()});
  }
}

// One animation for all, or a table by shape.
void AnimateTempModels(SkillContext& context, const Value& ModelAnim, const Value& SetName) {
  for (const auto& [model, id] : context.Attacker.effectMemory.m_TempAttachModel[SetName]) {
    const Value animation = ModelAnim.IsTable() ? ModelAnim[id] : ModelAnim;
    if (model && animation.IsText()) PlayLooped(*model, animation.AsName());
  }
}

// An element of its model, another shape, or nothing for its own look.
void ChangeFashion(SkillContext& context, const Value& FashionName) {
  clsBaseFighter& caster = context.Attacker;
  if (!caster.GetEntity()) return;
  if (FashionName.IsText()) return ShowOnlyElement(*caster.GetEntity(), FashionName.AsName());
  caster.GetEntity()->ShowAllElements();  // a body of the same shape is not built anew
  const int shape = FashionName.Int(caster.GetDefaultShapeId());
  const bool keepsBody = shape == caster.GetShapeId();  // and with it what it is doing
  caster.RefreshModelShow(shape, ToAttachList(caster.GetAttach()), {.IsCallState = keepsBody});
}

// ---- What it wears

Hanging HangingOf(Name birth, const Value& follow) {
  Hanging how{.follow = FollowAnimation::From(follow)};
  if (!birth.Empty()) how.BirthAnimation = {birth};
  return how;
}

int ShapeAtSocket(const clsBaseFighter& wearer, int ShapeId, Name socket) {
  const std::span<const AttachData> worn = wearer.attachments.GetItems();
  const auto first = std::ranges::find(worn, socket, &AttachData::attach);
  return ShapeId == 0 && first != worn.end() ? first->shapeid : ShapeId;
}

// Shape 0 is the one that hangs there first.
void SwitchPiece(SkillContext& context, Id<ShapeRow> shape, Name AttachName, Name AnimationName,
                 const Value& follow) {
  Attachments& worn = context.Attacker.attachments;
  worn.ShowAttachObjByName(0, AttachName, false);
  worn.ReloadAttachObj(ShapeAtSocket(context.Attacker, shape.Int(), AttachName), AttachName,
                       HangingOf(AnimationName, follow));
}

// Without a shape, all that hangs there.
void ShowPiece(SkillContext& context, std::optional<int> ShapeId, Name AttachName, bool IsShow) {
  clsBaseFighter& caster = context.Attacker;
  caster.attachments.ShowAttachObjByName(ShapeId ? ShapeAtSocket(caster, *ShapeId, AttachName) : 0,
                                         AttachName, IsShow);
}

// ---- The spirit behind it

// `autoback` names what it plays after each animation in which it has followed its owner.
void SettleSpirit(const clsBaseFighter& owner, const Ref<Model>& spirit, const Value& autoback) {
  const std::span<const AttachData> worn = owner.attachments.GetItems();
  const auto item = std::ranges::find(worn, spirit, &AttachData::obj);
  if (item == worn.end() || !item->action) return;
  if (const Value next = autoback[*item->action]) spirit->Play(next.AsName(), true);
}

void SummonSpirit(SkillContext& context, Id<ShapeRow> shape, const Value& ModelParam,
                  const Value& follow) {
  clsBaseFighter& caster = context.Attacker;
  Hanging how = HangingOf(ModelParam["birth"_n].AsName(), follow);
  how.blend = BlendParam::From(ModelParam["blend"_n]);
  const AttachData* const item = caster.attachments.ReloadAttachObj(shape.Int(), "base"_n, how);
  if (!item) return;

  const Ref<Model> spirit = item->obj;
  spirit->SetScale(ModelParam["scale"_n].Number(1));
  spirit->SetPosition(
      {ModelParam["x"_n].Number(), ModelParam["y"_n].Number(), ModelParam["z"_n].Number()});
  if (const Value& fashion = ModelParam["fashion"_n]; fashion.IsText()) {
    ShowOnlyElement(*spirit, fashion.AsName());
  }
  const Value autoback = follow["autoback"_n];
  if (!autoback.IsTable()) return;
  WhenLoaded(spirit, [owner = Ref(&caster), spirit, autoback] {
    spirit->SetEvent("__end__"_n, [owner, spirit, autoback](const Args&) {
      if (owner) SettleSpirit(*owner, spirit, autoback);
    });
  });
}

// With a buff to check, a second later and only if the buff is gone by then.
void DismissSpirit(SkillContext& context, std::optional<int> ShapeId,
                   std::optional<int> CheckBuffId) {
  if (!ShapeId) return;
  clsBaseFighter& caster = context.Attacker;
  const auto hide = [&caster, shape = *ShapeId] {
    if (AttachData* const item = caster.attachments.ShowAttachObjByName(shape, "base"_n, false)) {
      item->follow.reset();
    }
  };
  if (!CheckBuffId) return hide();
  const Value key = "RemoveBHL_" + std::to_string(*CheckBuffId);
  caster.RemoveTimer(key);
  caster.CreateTimer(key, 1, false, [&caster, hide, buff = *CheckBuffId] {
    if (!caster.HasBuff(buff)) hide();
  });
}

// ---- Bars, effects and words

// Unless told yes or no, the bar does as it would in a fight.
void ShowHpBar(clsBaseFighter* Target, const Value& IsShow) {
  HpBar* const bar = Target ? Target->GetHpBar() : nullptr;
  if (!bar) return;
  const clsMonster* const monster = AsMonster(Target);
  bar->SetVisible(IsShow == Value(true) ||
                  (IsShow != Value(false) && monster && monster->GetHpViewMode() == 1));
}

void PlayEffectOn(SkillContext& context, clsBaseFighter* Target, Id<EffectRow> effect,
                  Name SocketName, bool IsLoop) {
  if (!Target || !effect) return;
  PlayForAll(context.Attacker, *Target, effect.Int(),
             {.SocketName = SocketOrWorld(SocketName), .IsLoop = IsLoop});
}

double AnchorShare(std::string_view anchor, char low, char high) {
  if (anchor.find(low) != std::string_view::npos) return 0;
  return anchor.find(high) != std::string_view::npos ? 1 : 0.5;
}

// The anchor has the letters L or R, and T or B; without them it is the middle of the screen.
void PlayScreenFlash(Id<EffectRow> effect, int LoopCount, double PosX, double PosY,
                     std::string_view AnchorString) {
  if (!effect.Find() || !Cur3DScene()) return;
  const auto [flash, clip] = resMgr().CreateGuiFlash(effect.Key());
  flash->On(UiEvent::OnEnd, [shown = Ref<Flash>(flash), LoopCount]() mutable {
    if (--LoopCount <= 0) shown->RemoveFromParent();
  });
  flash->SetPosition(AnchorShare(AnchorString, 'L', 'R') * Const::SCREEN_W + PosX,
                     AnchorShare(AnchorString, 'T', 'B') * Const::SCREEN_H + PosY);
  Cur3DScene()->GetUiLayer("UI"_n)->AddChild(flash);
  flash->Play(clip, true);
}

void Announce(const Value& MsgId, const Value& a, const Value& b, const Value& c, const Value& d,
              const Value& e, const Value& f) {
  Table parameters;
  for (const Value& given : {a, b, c, d, e, f}) {
    if (!given.IsNothing()) parameters.Push(given);
  }
  if (MsgId) MessageMgr().AddMessageById(MsgId, parameters);
}

void SayLine(SkillContext& context, int ChatId) { context.Attacker.Chat(ChatId); }

}  // namespace

void AddLookFuncs(RuleBook<SkillContext>& book) {
  const Value none;
  book.Add<AddTempModels>("添加临时部件", {Table(), 1});
  book.Add<AnimateTempModels>("临时部件改变动作", {1});
  book.Add<ChangeFashion>("改变时装", {none});
  book.Add<SwitchPiece>("切换部件", {"", none});
  book.Add<ShowPiece>("显示部件", {false});
  book.Add<SummonSpirit>("召唤背后灵", {none, none});
  book.Add<DismissSpirit>("移除背后灵");
  book.Add<ShowHpBar>("显示血条", {none});
  book.Add<PlayEffectOn>("播放特效", {"", false});
  book.Add<PlayScreenFlash>("播放flash", {1, 0, 0, ""});
  book.Add<Announce>("技能播报", {none, none, none, none, none, none, none});
  book.Add<SayLine>("技能说话");
}

}  // namespace SkillFuncs
