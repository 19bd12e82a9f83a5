#include "drama/talk/monsterDesc.h"

#include "base/debugPrint.h"
#include "base/screenPoint.h"
#include "combat/battle/combatScene.h"
#include "core/text.h"
#include "drama/actors.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

constexpr double kBeat = 0.1;  // seconds from word to word
constexpr int kNameFlash = 10004, kAttackFlash = 10007, kWeaknessFlash = 10006,
              kSocketFlash = 10002;

Ref<Flash> PlayOn(const Ref<Node>& parent, int effect, const Vec2& at, Closure<void()> onEnd = {}) {
  const auto [flash, clip] = resMgr().CreateGuiFlash(effect, std::move(onEnd));
  flash->SetPosition(at.x, at.y);
  parent->AddChild(flash);
  flash->Play(clip, false);
  return flash;
}

// A title in the first panel, then a word in each further one.
void ShowWords(DramaStep& step, const clsCompBaseUI& view, const std::string& panel, int title,
               const Value& words, const Closure<void()>& next) {
  const auto showAll = [&step, &view, panel, words, next] {
    int place = 0;
    for (const auto& [key, word] : words) {
      const Ref<Node> slot = view.GetCompsByName(panel + std::to_string(++place));
      const Name image = "战斗_文字" + word.ToText();
      if (!slot || !resMgr().HasImage(image)) continue;
      step.After(place * kBeat, [slot, image] {
        const Hold<Sprite> sprite = resMgr().CreateSprite(image);
        sprite->SetAlpha(0);
        slot->AddChild(sprite);
        sprite->RunAction(action::FadeTo(kBeat, 255));
      });
    }
    step.After((place + 1) * kBeat, next);
  };
  PlayOn(&view.Comp(panel + "0"), title, {90, 0}, IfAlive(&step, showAll));
}

// They follow each other, and stay to the end.
void MarkSockets(DramaStep& step, Name alias, const Value& sockets, const Closure<void()>& next) {
  const Ref<clsSceneObj> actor = CurBattle() ? FindActor(alias) : nullptr;
  int place = 0;
  for (const auto& [key, socket] : actor ? sockets : Value()) {
    step.After(++place * kBeat, [&step, actor, name = socket.AsName()] {
      const Ref<SceneNode> node = actor->GetEntity()->Child(name);
      if (!node) return;
      const Vec3 at = math::WorldToScreen(node->WorldPosition());
      const Ref<Flash> mark =
          PlayOn(sceneMgr().GetCurScene()->GetUiLayer("DRAMA"_n), kSocketFlash, {at.x, at.y});
      step.UndoWhenLeft([mark] { mark->RemoveFromParent(); });
    });
  }
  step.After(place * kBeat, next);
}

}  // namespace

const MonsterSheetRow* FindDramaMonster(const Id<MonsterSheetRow>& monster) {
  const MonsterSheetRow* const row = monster.Find();
  if (!row) {
    XDEBUG("drama"_n, text::Format("怪物配置表中找不到id=%d的配置信息", {monster.Int()}));
  }
  return row;
}

void ShowMonsterDescView(DramaStep& step, Id<MonsterSheetRow> id, Name alias, double Time) {
  if (step.isSkipped || !id) return step.done();
  const MonsterSheetRow* const monster = FindDramaMonster(id);
  if (!monster) return step.done();

  const clsCompBaseUI& view = step.ShowView("drama/bossDescView");
  view.SetText("NameLab"_n, monster->fields["Name"_n].ToText());
  PlayOn(&view.Comp("PanelName"_n), kNameFlash, {})
      ->SwapTexture("images/fire/ziti_001.png",
                    text::Format("res/combatFont/monstername/%d.png", {id.Int()}));
  const Value row = monster->fields;
  const Closure<void()> end = [&step, Time] { step.After(Time, step.done); };
  const Closure<void()> sockets = [&step, alias, row, end] {
    MarkSockets(step, alias, row["WeaknessSocket"_n], end);
  };
  const Closure<void()> weaknesses = [&step, &view, row, sockets] {
    ShowWords(step, view, "PanelWeakness", kWeaknessFlash, row["RestraintAttr"_n], sockets);
  };
  step.After(kBeat, [&step, &view, row, weaknesses] {
    ShowWords(step, view, "PanelAtk", kAttackFlash, row["AttackAttr"_n], weaknesses);
  });
}
