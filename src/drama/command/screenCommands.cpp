// Frame animations, effects and pictures, and the screen as a whole.

#include "base/client.h"
#include "base/const.h"
#include "core/math.h"
#include "core/text.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "screen/render/effectRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/resMgr.h"

namespace {

const EffectRow& EffectOf(const Id<EffectRow>& id) {
  const EffectRow* const row = id.Find();
  if (!row) Fail("特效Id不存在");
  return *row;
}

// A looping one has no end to wait for.
void PlayFlash(DramaStep& step, std::optional<Name> name, Id<EffectRow> id, bool Loop, Vec2 Pos,
               bool NoRemove) {
  const EffectRow& row = EffectOf(id);
  const Hold<Flash> flash = host().gui.CreateFlash(row.Path);
  flash->SetPosition(Pos.x, Pos.y);
  sceneMgr().AddView(flash, "DRAMA"_n);
  flash->Play(row.name, Loop);
  step.player.flashes.Put(name.value_or(flash->Identity()),
                          [shown = Ref<Flash>(flash)] { shown->RemoveFromParent(); });
  if (Loop) return step.done();
  flash->On(UiEvent::OnEnd, [shown = Ref<Flash>(flash), NoRemove, done = step.done] {
    if (!NoRemove) shown->RemoveFromParent();
    done();
  });
}

void StopFlash(DramaStep& step, Name name) {
  step.player.flashes.Remove(name);
  step.done();
}

void PlayEffect(DramaStep& step, Name name, Id<EffectRow> id, bool Loop, Vec3 Pos,
                std::optional<double> Angle) {
  const EffectRow& row = EffectOf(id);
  const Hold<Effect> effect = host().models.CreateEffect(row.Path, row.name);
  if (!effect) Fail(text::Format("播放特效失败:%s,%s", {row.Path, row.name}));
  host().world.Add(effect);
  effect->SetPosition(Pos);
  if (Angle) effect->SetRotation({0, math::Radians(*Angle), 0});
  const Closure<void()> remove = [shown = Ref<Effect>(effect)] { host().world.Remove(shown); };
  step.player.effects.Put(name, remove);
  effect->Play(Loop);
  if (Loop) return step.done();
  effect->OnEnd([remove, done = step.done] {
    remove();
    done();
  });
}

void StopEffect(DramaStep& step, Name name) {
  step.player.effects.Remove(name);
  step.done();
}

void ViewSprite(DramaStep& step, std::optional<Name> name, Name ResName, Vec2 Pos) {
  if (step.isSkipped) return step.done();
  const Hold<Sprite> sprite = resMgr().CreateSprite(ResName);
  sprite->SetPosition(Pos.x, Pos.y);
  sceneMgr().AddView(sprite, "DRAMA"_n);
  step.player.sprites.Put(name.value_or(sprite->Identity()),
                          [shown = Ref<Sprite>(sprite)] { shown->RemoveFromParent(); });
  step.done();
}

void DelSprite(DramaStep& step, Name name) {
  step.player.sprites.Remove(name);
  step.done();
}

void ScreenBlack(DramaStep& step, double Time, double KeepTime, bool bNotBlack) {
  if (step.isSkipped) return step.done();
  const Hold<Sprite> black = resMgr().CreateSprite("方形遮罩"_n, true);
  black->SetSize(2 * Const::SCREEN_W, 2 * Const::SCREEN_H);  // also what a longer device shows
  black->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  black->SetColor(0);
  black->SetAlpha(bNotBlack ? 255 : 0);
  sceneMgr().AddView(black, "DRAMA"_n);
  step.UndoWhenLeft([shown = Ref<Sprite>(black)] { shown->RemoveFromParent(); });
  black->RunAction(action::FadeTo(Time, bNotBlack ? 0 : 255));
  step.After(bNotBlack ? Time : Time + KeepTime, step.done);
}

// Nothing plays: the phones' own player shows no skip button.
void PlayVideoFile(DramaStep& step, std::string_view /*FileName*/, bool /*IsFromUpdate*/) {
  step.done();
}

}  // namespace

void AddScreenCommands(RuleBook<DramaStep>& book) {
  book.Add<PlayFlash>("播放Flash", {false, Table::List({0, 0}), false});
  book.Add<StopFlash>("停止播放Flash");
  book.Add<PlayEffect>("播放特效", {false, Table::List({0, 0, 0}), {}});
  book.Add<StopEffect>("停止特效");
  book.Add<ViewSprite>("显示图片", {Table::List({0, 0})});
  book.Add<DelSprite>("删除图片");
  book.Add<ScreenBlack>("屏幕渐变黑", {2, 0, false});
  book.Add<PlayVideoFile>("播放视频", {"", false});
}
