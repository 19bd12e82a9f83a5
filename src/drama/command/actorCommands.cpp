// What the actors do.

#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "combat/battle/combatScene.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/funcs/coolDownFuncs.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"
#include "core/text.h"
#include "drama/actors.h"
#include "drama/command/dramaStep.h"
#include "drama/dramaPlayer.h"
#include "world/action/actionComp.h"
#include "world/object/ground.h"
#include "world/overhead/nameComp.h"

namespace {

// Models stand still while the battle does.
bool IsBattleHeld() { return CurBattle() && CurBattle()->loop.IsHeld(); }

// It is over, too, when something else interrupts it. Nobody waits for it while the battle rests.
void PlayOnce(DramaStep& step, clsSceneObj& actor, Name first, Name second) {
  actor.GetActionComp().PlayAnimation(first);
  step.Every(0, [&step, actor = Ref<clsSceneObj>(&actor), first, second, done = step.done] {
    const bool goesOn = actor && actor->GetActionComp().GetCurAction() == first;
    const bool isLeft = step.isAwaited && IsBattleHeld();
    if (goesOn && !actor->IsActionComplete() && !isLeft) return;
    if (goesOn) actor->GetActionComp().PlayAnimation(second, true);
    done();
  });
}

void EntityPlayAnimation(DramaStep& step, Name alias, Name first, bool /*Loop*/, Name second) {
  clsSceneObj* const actor = FindActor(alias, "播放动作");
  if (!actor) return step.done();
  if (first.Empty()) first = second;
  if (first.Empty()) {
    XDEBUG("drama"_n,
           text::Format("未配置剧情名字[%s]的怪要播放的动作,剧情[播放动作]指令未执行", {alias}));
    return step.done();
  }
  if (step.isSkipped) {
    actor->CallState(ActState::Idle, true);
    return step.done();
  }
  PlayOnce(step, *actor, first, second.Empty() ? "idle_city"_n : second);
}

// An actor on its way over the ground, by the corners of a path.
class ActorWalk {
 public:
  ActorWalk(clsSceneObj& actor, Path path, double speed)
      : m_Actor(&actor), m_Path(std::move(path)), m_Speed(speed) {}

  // One frame. True when it has arrived, or is gone.
  bool Step() {
    if (!m_Actor) return true;
    const Vec3 here = m_Actor->GetPosition();
    Vec2 from{here.x, here.z};
    if (math::distance2(from, Goal()) <= m_Speed) {
      from = Goal();
      if (++m_Next == m_Path.Count()) {
        Place(from);
        return true;
      }
    }
    const double rest = math::distance2(from, Goal());
    if (rest == 0) return false;
    const Vec2 way = (Goal() - from) * (1 / rest);
    m_Actor->SetRotationY(std::atan2(way.x, way.y) + Const::PI);
    Place(from + way * m_Speed);
    return false;
  }
  // Where it was to go, if it is not there yet.
  void Finish() {
    if (!m_Actor || m_Next == m_Path.Count()) return;
    const Vec2 goal = m_Path.Node(m_Path.Count() - 1);
    PlaceActor(*m_Actor, goal.x, goal.y);
  }
  void Stop() { m_Actor = nullptr; }  // where it is

 private:
  const Vec2& Goal() const { return m_Path.Node(m_Next); }
  void Place(const Vec2& at) {
    m_Actor->SetPosition({at.x, m_Actor->UpdateLandY(at.x, at.y), at.y});
  }

  Ref<clsSceneObj> m_Actor;
  Path m_Path;
  double m_Speed;
  std::size_t m_Next = 1;  // the first is the start
};

void EntityMoveTo(DramaStep& step, Name alias, Name AnimName, std::optional<Vec3> target,
                  double Speed, Name after) {
  const Ref<clsSceneObj> actor = FindActor(alias, "角色移动");
  if (!actor) return step.done();
  const char* const lacks = AnimName.Empty() ? "移动时要播放的动作"
                            : !target        ? "要移动到哪个位置"
                                             : "";
  if (*lacks) {
    XDEBUG("drama"_n,
           text::Format("未配置剧情名字[%s]的怪%s,剧情[角色移动]指令未执行", {alias, lacks}));
    return step.done();
  }
  step.player.walks.Remove(alias);
  const auto arrive = [&step, actor, after] {
    if (!actor || step.isSkipped) return step.done();
    if (!after.Empty()) return PlayOnce(step, *actor, after, "idle_city");
    actor->CallState(ActState::Idle, true);
    step.done();
  };
  const Vec3 here = actor->GetPosition();
  std::optional<Path> path = host().world.FindPath(here.x, here.z, target->x, target->z);
  if (!(Speed > 0))
    XDEBUG("drama"_n, text::Format("[%s]移动的速度为[%g],直接到达", {alias, Speed}));
  if (step.isSkipped || !path || !(Speed > 0)) {
    PlaceActor(*actor, target->x, target->z);
    return arrive();
  }
  actor->GetActionComp().PlayAnimation(AnimName, true);
  const auto walk = std::make_shared<ActorWalk>(*actor, std::move(*path), Speed);
  step.UndoWhenLeft([walk] { walk->Finish(); });
  step.player.walks.Put(alias, [walk, done = step.done] {
    walk->Stop();
    done();
  });
  step.Every(0, [walk, arrive, isThere = false]() mutable {
    if (!isThere && walk->Step()) {
      isThere = true;
      arrive();
    }
  });
}

void ShowObject(DramaStep& step, Name alias, bool Show) {
  step.player.hidden.Remove(alias);
  const Ref<clsSceneObj> actor = FindActor(alias);
  if (actor && !Show) {
    actor->SetVisible(false);
    step.player.hidden.Put(alias, [actor] {
      if (actor) actor->SetVisible(true);
    });
  } else if (actor) {
    actor->SetVisible(true);
  }
  step.done();
}

void SetPos(DramaStep& step, double X, double Y, double Face) {
  if (clsSceneObj* const hero = BoundHero()) {
    const Vec2 place = FindStand(X, Y);
    hero->SetPosition({place.x, hero->GetPosition().y, place.y});
    hero->SetRotationY(math::Radians(Face));
  }
  step.done();
}

// A fighter turns by itself, as far as its state allows it.
void FaceTo(DramaStep& step, double Angle, Name Type, int Id) {
  const Ref<clsSceneObj> actor = FindActor(Type, Id);
  if (!actor || actor->turning.RotateTo(math::Radians(Angle), true)) return step.done();
  step.Every(0, [actor, yaw = math::Radians(Angle) - Const::PI, done = step.done] {
    const bool canTurn = actor && actor->turning.CanRotate() && actor->GetRotateSpeed() > 0;
    if (canTurn && actor->GetObjKind() == ObjKind::Npc) actor->turning.OnRotateUpdate();
    if (canTurn && actor->turning.IsRotating() && !IsBattleHeld()) return;
    if (actor) actor->turning.Cancel();
    if (actor) actor->SetRotationY(yaw);
    done();
  });
}

void CreateFace(DramaStep& step, Name Image, Name Type, int Id, double Scale, bool Move) {
  if (clsSceneObj* const actor = FindActor(Type, Id)) {
    clsNameComp::CreateFace(*actor, Image, Scale, Move);
  }
  step.done();
}

void RemoveFace(DramaStep& step, Name Type, int Id) {
  clsSceneObj* const actor = FindActor(Type, Id);
  clsNameComp* const name = actor ? actor->GetCompObj<clsNameComp>() : nullptr;
  if (name) name->RemoveFace();
  step.done();
}

// One short of full at most.
void SetFighterOp(DramaStep& step, int Mid, double Value) {
  roster().ForEach([&](clsBaseFighter& fighter) {
    if (fighter.GetByName("Id"_n) == Mid) fighter.SetOp(std::min(Value, fighter.GetMaxOp() - 1));
  });
  step.done();
}

void RemoveSkillCD(DramaStep& step, int SkillId, double Time) {
  if (clsBaseFighter* const hero = AsFighter(BoundHero())) {
    HitInfo noHit;
    SkillContext context{*hero, *hero, SkillInfo::None(), noHit};
    SkillFuncs::ShortenCoolDown(context, SkillId, Time);
  }
  step.done();
}

}  // namespace

void AddActorCommands(RuleBook<DramaStep>& book) {
  book.Add<EntityPlayAnimation>("角色播放动作", {"", "", false, ""});
  book.Add<EntityMoveTo>("角色移动", {"", "", {}, 100, ""});
  book.Add<ShowObject>("显示/隐藏角色", {"", false});
  book.Add<SetPos>("设置位置");
  book.Add<FaceTo>("转向", {"", 0});
  book.Add<CreateFace>("创建表情", {"", 0, 1, false});
  book.Add<RemoveFace>("删除表情", {"", 0});
  book.Add<SetFighterOp>("设置OP");
  book.Add<RemoveSkillCD>("减少技能CD");
}
