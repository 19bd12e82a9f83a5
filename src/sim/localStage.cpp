#include "sim/localStage.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffArgs.h"
#include "combat/buff/buffMgr.h"
#include "combat/buff/buffRpc.h"
#include "combat/fighter/mercenary.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "core/text.h"
#include "record/rpc/rpc.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"
#include "sim/simScene.h"
#include "world/object/clsSceneObj.h"
#include "world/object/ground.h"

namespace {

constexpr int kAftermathFrames = 45;  // the last one falls and drops what it has
constexpr int kDuelCountFrames = 90;  // before which the clock stands
constexpr int kFramesUntilToldAgain = 90;

StageEnd& EndOfRun() { return stage::InstMgr().run.end; }

// Those of the team who can fight, but for the one whose form the hero has.
std::vector<Table> LineUpOf(const clsUserData& hero, StageType type) {
  std::vector<Table> lineUp;
  for (const auto& [id, companion] : hero.Roster()) {
    if (companion->GetFight() != 1 || id == hero.GetUseMid()) continue;
    if (wounds().LeftOf(type, companion->GetId()) > 0) lineUp.push_back(companion->GetOci());
  }
  std::ranges::sort(lineUp, {}, [](const Table& companion) {
    return std::pair(companion["FightPos"_n].Int(), companion["Id"_n].Int());
  });
  return lineUp;
}

// As the hero's own come with him into the scene.
void GiveEffects(ObjUid Uid, const Value& effects) {
  const clsBaseFighter* const fighter = FindFighter(Uid);
  if (!fighter) return;
  for (const auto& [place, effect] : effects) {
    BuffArgs args{.CasterFid = Uid};
    args.SplitParams(effect["value"_n].Text());
    fighter->GetBuffMgr().AddBuff(text::ToNumber(effect["key"_n].Text()).Int(), args);
  }
}

// What it has grown by, which those of the hero's side have from their records.
void GiveStrength(ObjUid Uid, const Value& Counts) {
  clsBaseFighter* const fighter = FindFighter(Uid);
  if (!fighter) return;
  AddCounterGroups(*fighter, Counts);
  fighter->SetHp(fighter->GetMaxHp());
}

// A gate has shut behind the hero.
void BringCompanionsInside() {
  const clsSceneObj* const hero = BoundHero();
  if (!hero) return;
  roster().ForEach([hero](clsBaseFighter& fighter) {
    if (fighter.GetObjKind() != ObjKind::Mercenary || fighter.GetOwnerFighter() != hero) return;
    const double distance = GroundDistance(fighter.GetPosition(), hero->GetPosition());
    if (distance <= SceneFile::kFollowers || !fighter.IsAlive()) return;
    static_cast<clsMercenary&>(fighter).SetToDefaultPos();
  });
}

}  // namespace

void LocalStage::BeginPart(SimScene& scene, int SceneId, int Level) {
  const SceneFile& file = SceneFile::kTable.At(SceneId);
  const auto& parts = m_Row.SrcIds;
  m_PartIndex = std::ranges::find(parts, Id<SceneFile>(SceneId)) - parts.begin();
  Assert(m_PartIndex < parts.size(),
         text::Format("%d is no scene of stage %d", {SceneId, m_Row.id}));
  m_PartStart = m_FoughtFrames;
  m_ToldStart.reset();

  if (!file.PlayerAppearInfo.empty()) AddHeroSide(scene, file.PlayerAppearInfo.front());
  if (m_Row.Traits().isArenaLike) AddOpponent(scene, file);
  m_Part = std::make_unique<SimStage>(
      scene, SimStage::Setup{m_Row, file, m_PartIndex + 1 >= parts.size(),
                             global().GMMissionLv > 0 ? global().GMMissionLv : Level,
                             UserMgr().HEROUID, simulation().MonsterDrop, simulation().BossDrop});
}

void LocalStage::AddHeroSide(SimScene& scene, const MapSpot& entry) {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  // A teleport tells where one looks, half a turn from a model's yaw.
  scene.Tell("c_nobj_teleport"_n,
             {hero->GetUid(), entry.centre.x, entry.centre.y, entry.Face + 180, 0});
  if (!m_Row.NoMercenary) {
    scene.BringIn(scene.CreateCompanions(LineUpOf(*hero, m_Row.type), hero->GetUid()), entry);
  }
}

void LocalStage::AddOpponent(SimScene& scene, const SceneFile& file) {
  const Value known = simulation().opponent ? simulation().opponent : m_Row.Opponent;
  if (!known || file.PlayerAppearInfo.size() < 2) return host().app.Log("a duel without opponent");
  const MapSpot& spot = file.PlayerAppearInfo[1];
  Table opponent = scene.CreatePlayerByTypeId(Const::PLAYER_TYPE_ID, known["HeroInfo"_n]);
  opponent.Set("Kind"_n, "ArenaPlayer");
  opponent.Set("Camp"_n, CONST()["CAMP"_n]["USER2"_n]);
  m_Opponent = ToObjUid(opponent["Uid"_n]);
  scene.AddSceneObj(spot.centre, opponent);
  scene.Announce(opponent);
  GiveEffects(m_Opponent, known["TempAttrs"_n]);
  if (m_Row.PeakAttr) scene.Tell("c_peak_attr"_n, {m_Opponent, m_Row.id, Table()});

  std::vector<Table> lineUp;
  for (const auto& [place, companion] : known["MercenaryInfo"_n]) {
    if (companion["Id"_n] != opponent["UseMid"_n]) {
      lineUp.push_back(companion.AsTable());
    } else {
      GiveStrength(m_Opponent, companion["Counts"_n]);
    }
  }
  const std::vector<Table> companions = scene.CreateCompanions(lineUp, m_Opponent);
  scene.BringIn(companions, spot);
  for (const Table& companion : companions) {
    GiveStrength(ToObjUid(companion["Uid"_n]), companion["Counts"_n]);
  }
}

double LocalStage::Seconds() const { return m_FoughtFrames * Const::FPS_TIME; }

void LocalStage::Step() {
  const StageEnd& end = EndOfRun();
  if (!m_Part || end.IsAsking() || end.IsWon()) return;
  if (++m_Frame % Const::FPS == 0) stage::TellBossHurt();
  const bool isTold = drama().IsPlaying();  // while the story is, the stage waits
  if (const auto isWon = end.Verdict()) {
    return m_Frame >= m_TellAt && !isTold ? TellVerdict(*isWon) : void();
  }
  const bool isFought = !m_Row.Traits().isArenaLike || m_Frame > kDuelCountFrames;
  // Who has fallen, and has not lost by that, may rise again. His foes wait.
  const bool mayRise = BoundHero() && BoundHero()->IsDead();
  if (isFought && !isTold && !mayRise) ++m_FoughtFrames;
  KeepCountDown();

  if (const clsSceneObj* const hero = BoundHero()) {
    const ObjUid uid = hero->GetObjUid();
    m_Part->OnAoiCheck({hero->GetPosition().x, hero->GetPosition().z},
                       [uid](int BuffId) { AnswerAddBuff(uid, BuffId, {}); });
  }
  if (m_Part->Step((m_FoughtFrames - m_PartStart) * Const::FPS_TIME)) BringCompanionsInside();
  if (m_Part->IsDone() && !NextSceneId()) Decide(true, kAftermathFrames);
  if (m_Row.TimeLimit > 0 && Seconds() >= m_Row.TimeLimit) Decide(HasLasted(), 0);
}

// A trial pays for those whom he has beaten, even if he has fallen. A duel goes to whoever has kept
// the greater share of his health, as healers may keep both on their feet.
bool LocalStage::HasLasted() const {
  const clsBaseFighter *const hero = HeroFighter(), *const rival = FindFighter(m_Opponent);
  if (hero && rival) return hero->GetHp() / hero->GetMaxHp() > rival->GetHp() / rival->GetMaxHp();
  return m_Row.TimeType && (m_Row.type == STAGE_TRIAL_TYPE || IsHeroUp());
}

bool LocalStage::IsHeroUp() { return global().Hero && global().Hero->GetHp() > 0; }

int LocalStage::NextSceneId() const {
  const std::size_t next = m_PartIndex + 1;
  if (EndOfRun().IsAsking() || EndOfRun().Verdict()) return 0;
  if (!m_Part || next >= m_Row.SrcIds.size()) return 0;
  return m_Part->IsDone() ? m_Row.SrcIds[next].Int() : 0;
}

// The countdown goes by the clock of the battle, which knows no slow motion and waits for nobody.
// So its beginning moves along, and it is told anew when the two have drifted apart.
void LocalStage::KeepCountDown() {
  constexpr double kMostDrift = 0.5;
  if (m_Row.TimeLimit <= 0) return;
  const double start = stage::InstMgr().run.CurrentTime = battleClock().GetTime() - Seconds();
  if (m_ToldStart && std::abs(start - *m_ToldStart) < kMostDrift) return;
  m_ToldStart = start;
  serverMessages().HandleLocal("c_stage_count_down"_n, {m_Row.id, m_Row.TimeLimit, start});
}

void LocalStage::OnNoHp(ObjUid Uid) {
  const bool deathDecides = m_Row.Traits().death == StageTraits::Death::Nothing;
  if (deathDecides && Uid == ToObjUid(UserMgr().HEROUID)) Decide(false, kAftermathFrames);
  if (m_Opponent && Uid == m_Opponent) Decide(true, kAftermathFrames);
  const clsSceneObj* const fallen = FindObj(Uid);
  if (fallen && fallen->GetObjKind() == ObjKind::Mercenary) m_HasLostOne = true;
  if (m_Part) m_Part->OnNoHp(Uid);
}

void LocalStage::Decide(bool isWon, int framesUntilTold) {
  if (!EndOfRun().Decide(isWon)) return;
  m_TellAt = m_Frame + framesUntilTold;
  // Who leaves the game in its last cut-scene does not begin anew.
  if (isWon && stage::IsPrologue()) {
    for_caller().Send("s_login_drama_finish"_n, {UserMgr().TMPHEROUID});
  }
  if (m_Part) {
    m_Kills = m_Part->Fallen();
    m_Progress = m_Part->Progress();
  }
  if (m_Row.Traits().isArenaLike) return;
  serverMessages().HandleLocal(isWon ? "c_clean_monsters"_n : "c_stage_pause"_n, {});
}

// What the server has to know is told until it takes it. The last of a step: the result may end the
// run.
void LocalStage::TellVerdict(bool isWon) {
  m_TellAt = m_Frame + kFramesUntilToldAgain;
  if (m_Row.Traits().HasOwnEnd()) return stage::EndDuel(isWon);
  const double time = std::round(Seconds());
  const auto showResult = [=, id = m_Row.id] {
    serverMessages().HandleLocal("c_result_stage"_n, {id, isWon ? 0 : 1, time, UserMgr().HEROUID});
  };
  if (!isWon || stage::IsPrologue()) return showResult();
  stage::TellWounds();
  std::vector<Value> report{m_Row.id, time, StarGet(time).size()};
  if (m_Row.type != STAGE_TRIAL_TYPE) {
    return EndOfRun().Ask("s_finish_stage"_n, report, {"c_end_chapterstage"_n}, showResult);
  }
  report.insert(report.end(), {m_Progress, m_Kills});
  EndOfRun().Ask("s_end_trialstage"_n, report, {"c_end_trialstage"_n}, showResult);
}

// In a trial they are for half of the monsters, for three quarters and for all.
StarConditions LocalStage::StarGet(double Time) const {
  if (m_Row.type == STAGE_TRIAL_TYPE) {
    StarConditions met;
    for (int star = 1; star <= StageRow::kStars; ++star) {
      if (m_Progress >= 25 * (star + 1)) met.push_back(star);
    }
    return met;
  }
  const bool isHeroUp = IsHeroUp();
  StarConditions met{1};
  const bool isFlawless = m_Row.Traits().countsFallen ? !m_HasLostOne : !m_IsReborn;
  if (isFlawless && isHeroUp) met.push_back(2);
  if (isHeroUp && (m_Row.StarTime <= 0 || Time <= m_Row.StarTime)) met.push_back(3);
  return met;
}
