/*
 * Checks that objects leave nothing behind, whatever they are doing when they end. PlayRound keeps
 * bringing monsters, companions, NPCs and triggers, and Doom gives each object it meets one random
 * moment at which End removes it, through a callback, a timer or a watch polled every frame.
 * CountWhatStays then ends the rest, waits until the field is empty and counts what is still held.
 * The test compares that count after each round with one taken before the first.
 */
#include "base/eventMgr.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/roster.h"
#include "combat/hit/hitFixture.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/render/poolMgr.h"
#include "world/kind/clsDropObj.h"

namespace {

// A crowd of every kind round the hero, who fights back. Each is doomed to end at a moment of its
// own.
class SuddenEndTest : public HitTest {
 protected:
  using Counts = std::map<std::string, int>;
  static constexpr int kCorrosion = 10121;

  SuddenEndTest() {
    DEBUG_FLAG().PAUSEAI = false;
    BeginPlain();
    Hero().GetBuffMgr().AddBuff(kCorrosion, {});  // its gauge is built once and stays
    // These lines fill the message list before the first count, so that messages from the rounds
    // do not raise it.
    for (const char* line : {"the newest", "three stay", "unseen"}) {
      MessageMgr().ShowMessage(line, clsMessageMgr::kCombatInfo);
    }
    // Only monsters with a skill group are used, as one of the moments in Doom waits for an
    // attack.
    for (const auto& [id, row] : ALLSETTING("MONSTER_CFG")["ConstInfo"]["怪物表"]) {
      if (row["SkillGroupId"]) m_Monsters.push_back(id.Int());
    }
    for (const BuffRow& row : BuffRow::kTable) m_Buffs.push_back(row.id);
  }

  // One round of 300 frames brings 20 monsters, 5 pairs of an NPC and a trigger, and 3 companions.
  // The caller must follow it with CountWhatStays, which ends those whose moment never came.
  void PlayRound() {
    constexpr int kFrames = 300;
    CurTouchMgr()->SwitchAutoFight(true);
    for (int frame = 0; frame < kFrames; ++frame) {
      Hero().SetHp(Hero().GetMaxHp());
      if (frame % 15 == 0) BringMonster();
      if (frame % 60 == 0) BringBystanders();
      if (frame % 100 == 0) BringCompanion();
      // Others gives a list of its own, so Doom may end an object at once without disturbing a
      // walk through the battle's maps.
      for (clsSceneObj* const object : Others()) {
        if (object->IsDestroyed() || std::ranges::count(m_Doomed, object, &Ref<clsSceneObj>::Get)) {
          continue;
        }
        // Noted before Doom, which may destroy it right away. A Ref becomes empty with its object,
        // so a later object at the same address is not taken for one already doomed.
        m_Doomed.push_back(object);
        Doom(*object);
      }
      // The predicate acts as well as asks: a watch ends its object when the time has come, then
      // tells whether it is gone. Watches left at the end of a round drop out here in the next
      // one.
      std::erase_if(m_Watches, [](const auto& isOver) { return isOver(); });
      Frames();
    }
    CurTouchMgr()->SwitchAutoFight(false);
    m_Doomed.clear();
  }

  // The rest ends too, and what is merely fading out gets its time.
  Counts CountWhatStays() {
    for (clsSceneObj* const object : Others()) End(*object);
    BringCompanion();  // the HUD keeps the rows of those that have gone until the next one comes
    // At least one pass is needed, as the companion just brought must end too. Further passes
    // catch what appears while the others fade.
    do {
      for (clsSceneObj* const object : Others()) End(*object);
      Hero().GetBuffMgr().Clear();
      Hero().SetHp(Hero().GetMaxHp());
      Hero().SetOp(Hero().GetMaxOp());  // or it would be full, and say so, at any moment
      Seconds(20);
    } while (!Others().empty());
    // Comes after the field is empty, so that bodies handed back to the pool are cleared as well
    // and do not count as left behind.
    poolMgr().ClearCharacter();
    Frames();
    Counts counts = host().dev.CountObjects();
    for (const char* pooled : {"Node", "Sprite", "Flash"}) counts.erase(pooled);  // for numbers
    counts["bars"] = CurBattle()->m_HpStrandNode->Children().size();
    counts["timers"] = host().time.TimerCount();
    counts["bullets"] = CurBattle()->GetBulletMap().Count();
    // The hero outlives the rounds, so subscriptions that others made on him would pile up there.
    counts["subscriptions"] = UserMgr().CountSubscriptions() + EventMgr().CountSubscriptions() +
                              CurBattle()->CountSubscriptions() + Hero().CountSubscriptions();
    return counts;
  }

 private:
  static int Roll(int least, int most) { return host().time.Random(least, most); }
  // The upper bound of Roll is included, hence the size less 1; the list must not be empty.
  static int OneOf(const std::vector<int>& ids) { return ids[Roll(0, std::ssize(ids) - 1)]; }
  static Vec3 NearHero() {
    // 0 to 6.28 is a full turn in radians, and the distance lies between 100 and 500.
    return Hero().GetPosition() + StepTowards(Roll(0, 628) / 100.0) * Roll(100, 500);
  }

  static std::vector<clsSceneObj*> Others() {
    std::vector<clsSceneObj*> others;
    const auto add = [&](clsBaseSceneObj& object) {
      if (&object != &Hero()) others.push_back(AsSceneObj(&object));
    };
    CurBattle()->GetFighterMap().Walk(add);
    CurBattle()->GetOtherObjMap().Walk(add);
    return others;
  }

  void BringMonster() {
    const Vec3 at = NearHero();
    clsBaseFighter& monster = *AsFighter(&SpawnMonster(OneOf(m_Monsters), {at.x, at.z}));
    // The buff is rolled now, but the item, the orb and the buff come only once the body has
    // loaded. The monster is held by reference, so this may run only while it exists.
    monster.body.WhenLoaded([&monster, BuffId = OneOf(m_Buffs)] {
      for_maker().Call("c_create_item_ver", {monster.GetUid(), Table(), Table::List({5}), Table()});
      DropOrb(monster, {NearHero()});
      monster.GetBuffMgr().AddBuff(BuffId, {.CasterFid = Hero().GetObjUid()});
    });
  }

  static void BringCompanion() {
    std::vector<int> ids;
    for (const auto& [id, companion] : UserMgr().Hero()->Roster())
      ids.push_back(companion->GetId());
    const Vec3 at = NearHero();
    const ObjUid uid = simulation().NewUid();
    for_maker().Call("c_create_mercenary_ver", {uid, at.x, at.z, 1, 0, 1});
    // A companion takes two messages: the first places the uid, the second says who it is and
    // whose.
    for_maker().Call(
        "c_get_mercenary_info",
        {Table{{"Uid", uid}, {"Id", OneOf(ids)}, {"Owner", Hero().GetUid()}, {"ClientMode", 1}}});
    EXPECT_TRUE(FindFighter(uid));
  }

  static void BringBystanders() {
    const Vec3 at = NearHero();
    const ObjUid npc = simulation().NewUid(), trigger = simulation().NewUid();
    for_maker().Call("c_create_npc_ver", {npc, at.x, at.z, 1, 0});
    for_maker().Call("c_get_npc_info", {Table{{"Uid", npc}, {"Id", 1010}}, at.x, at.z});
    for_maker().Call("c_create_trigger", {trigger, Roll(1, 4), at.x, at.z, 0, 800, 50, Table()});
    EXPECT_TRUE(FindObj(npc) && FindObj(trigger));
    // Enters state 1 twice, so the trigger also goes back to a state that it has left.
    for (const int State : {1, 2, 1}) for_maker().Call("c_trigger_state", {trigger, State});
  }

  // By the road that the game takes for its kind.
  static void End(clsSceneObj& object) {
    // An object with a uid is known to the simulated server, which has to forget it too; one
    // without goes straight to Destroy. Both maps are asked, since the caller does not say which
    // one holds it.
    if (object.GetUid()) simulation().OnObjDie(object.GetObjUid());
    if (object.GetUid()) for_maker().Call("c_nobj_del", {object.GetUid(), 1});
    CurBattle()->GetFighterMap().Destroy(object);
    CurBattle()->GetOtherObjMap().Destroy(object);
  }

  void EndWhen(clsSceneObj& doomed, std::function<bool(const clsSceneObj&)> isTime) {
    // The Ref is tested again after End, so a watch that has just ended its object is dropped in
    // the same pass. It also drops out if the object went some other way.
    m_Watches.push_back([object = Ref(&doomed), isTime] {
      if (object && isTime(*object)) End(*object);
      return !object;
    });
  }

  void Doom(clsSceneObj& object) {
    constexpr int kBurst = 1561;
    // Takes any arguments, so it fits every kind of callback below. It holds a plain reference and
    // must therefore hang on something that goes with the object.
    const auto end = [&object](auto...) { End(object); };
    const auto later = [&object](std::function<void()> step) {
      // Waits 0.1 to 5 seconds on a timer of the object's own.
      object.CreateTimer("doom"_n, Roll(1, 50) / 10.0, false, std::move(step));
    };
    const auto atCue = [&](Name cue) {
      later([&object, cue, end] { object.BindModelEvent(cue, end); });
    };
    // After a delay the hero's effects strike the object, and a watch ends it in the first frame
    // that finds it in the given state. What is not a fighter gets no moment here and stays until
    // the count.
    const auto whileHit = [&](std::string effects, ActState state) {
      if (!AsFighter(&object)) return;
      later([&object, effects] { Run(effects, Hero(), *AsFighter(&object)); });
      EndWhen(object, [state](const clsSceneObj& hit) { return hit.GetState() == state; });
    };
    // The entries may refer to the locals above because the chosen one is called before Doom
    // returns. What they leave for later copies end instead.
    const std::function<void()> moments[] = {
        end,  // it is still loading
        [&] { object.body.WhenLoaded(end); },
        [&] { later(end); },
        [&] { later([&object, end] { object.progress.SetAnimEndCallback(end); }); },
        [&] { object.progress.SetBackwaveCallback(end); },
        [&] { later([&object, end] { object.CallState(ActState::Common, true, end); }); },
        [&] { later([&object, end] { object.PlayEffect(kBurst, {.Callback = end}); }); },
        [&] { later([&object, end] { object.turning.RotateTo(1, false, end); }); },
        [&] {
          later([&object, end] {
            // Arriving, being cancelled and failing all end it, so however the walk finishes, the
            // moment comes.
            object.MoveToPos(NearHero(),
                             {.CallBack = end, .CancelCallback = end, .FailedCallback = end});
          });
        },
        [&] { atCue("__missile__"); },
        [&] { atCue("__transform__"); },
        [&] {
          later([&object, end] {  // as its next animation starts
            // Bound before the animation plays, as the cue sits at its very start.
            object.BindModelEvent("doom", end);
            object.GetEntity()->Info("doom")->AddText(0, "doom", Table());
            object.GetActionComp().PlayAnimation("doom");
          });
        },
        [&] { later([&object, end] { object.AddEvent("doom", {"Hp"}, end); }); },
        [&] { EndWhen(object, &clsSceneObj::IsWalking); },
        [&] {
          EndWhen(object, [frame = Roll(1, 30)](const clsSceneObj& caster) {
            const clsActionComp& actions = caster.GetActionComp();
            // The frame is rolled once per object. Testing for at least that frame still works if
            // the exact one is passed between two looks.
            return actions.IsAttackAction() && actions.GetCurFrame() >= frame;
          });
        },
        [&] { whileHit("抓取(80, 120, 4, 10, true)", ActState::Caught); },
        [&] { whileHit("浮空(20, 5, 20, 5)", ActState::FlyUp); },
        [&] { whileHit("扣除生命(99999999)", ActState::Dead); },
    };
    moments[Roll(0, std::ssize(moments) - 1)]();
  }

  std::vector<int> m_Monsters, m_Buffs;
  std::vector<Ref<clsSceneObj>> m_Doomed;
  std::vector<std::function<bool()>> m_Watches;  // each gives whether its object is gone
};

TEST_F(SuddenEndTest, ObjectsThatEndAtAnyMomentLeaveNothingBehind) {
  constexpr int kHasFallen = 1139;
  MessageMgr().AddMessageById(kHasFallen);  // its bar comes with the first one and stays
  // Taken by the same function as the later counts, so whatever counting itself builds is already
  // included.
  const Counts before = CountWhatStays();
  for (int round = 1; round <= 20; ++round) {
    PlayRound();
    // Each round is held against the first count and not the previous round, and the first
    // difference stops the test. Over 20 rounds 400 monsters come and go.
    ASSERT_EQ(CountWhatStays(), before) << "after round " << round;
  }
}

}  // namespace
