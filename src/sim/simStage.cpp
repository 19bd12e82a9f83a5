#include "sim/simStage.h"

#include <cmath>

#include "base/client.h"
#include "core/tableTools.h"
#include "sim/simScene.h"

namespace {

// One by one they go round the spot by the golden angle, so that no two of a pack stand together.
// Who would stand in a wall or behind it, where nobody gets, stops in front of it.
Vec2 PlaceIn(const MapSpot& spot, const WalkGrid& grid, int number) {
  constexpr double kGoldenAngle = 2.39996;
  const double angle = number * kGoldenAngle, out = 0.6 + 0.4 * host().time.Random();
  const Vec2 way = Vec2{std::sin(angle) * spot.reach.x, std::cos(angle) * spot.reach.y} * out;
  constexpr double kShort = 0.9;  // of the wall
  const std::optional<double> wall = grid.FirstBlock(spot.centre, spot.centre + way);
  return spot.centre + way * (wall ? *wall * kShort : 1);
}

void MoveDrops(Table& from, std::size_t count, Table& to) {
  for (; count > 0 && from.Count() > 0; --count) {
    const Value drop = from[from.Count()];
    from.RemoveAt(from.Count());
    to.Push(Table{{"ItemId", drop["ItemId"_n]}, {"Num", drop["Count"_n]}});
  }
}

constexpr int kBossMusic = 2003;

bool HasBoss(const Table& objects) {
  const Value monsters = AttrSheet("MONSTER_CFG"_n, "怪物表"_n);
  for (const auto& [uid, object] : objects) {
    if (object["Kind"_n] != "Monster"_n || object["IsBeaten"_n]) continue;
    if (monsters[object["Id"_n]]["IsBossHpStrand"_n]) return true;
  }
  return false;
}

}  // namespace

SimStage::SimStage(SimScene& scene, const Setup& setup)
    : m_Scene(scene),
      m_Setup(setup),
      m_Grid(GridOf(scene.GetId())),
      m_Areas(setup.file, setup.stage.MoreMonsters,
              {[this](const SceneFile::Area& area) {
                 if (area.Wave) m_Scene.Tell("c_refresh_monster_times"_n, {area.Wave});
                 if (!area.Play.empty()) m_Plays.push_back(area.Play);
               },
               std::bind_front(&SimStage::AddMonsterBall, this)}),
      m_Triggers(scene, setup.file, m_Areas),
      m_WinMonsters(setup.stage.WinMonsters),
      m_Monsters(m_Areas.MonstersLeft()) {}

void SimStage::SetDrops(const Table& told) {
  m_Setup.MonsterDrop = told["Monster"_n].AsTable();
  m_Setup.BossDrop = told["Boss"_n].AsTable();
  table::insert_ex(m_Setup.BossDrop, told["StagePassDrop"_n].AsTable());
}

// Monsters are announced once the areas know them: one may die as it is born. A cut-scene shows
// those of its area, so it comes last.
bool SimStage::Step(double now) {
  m_Areas.Step(now);
  const std::vector<Table> newcomers = std::exchange(m_Newcomers, {});
  for (const Table& monster : newcomers) m_Scene.Announce(monster);
  if (!newcomers.empty()) ChangeMusic();
  for (const std::string& play : std::exchange(m_Plays, {})) {
    m_Scene.Tell("c_play_drama"_n, {play, 0});
  }
  return m_Triggers.Step();
}

void SimStage::TellState(const Viewer& viewer) const {
  m_Triggers.TellGuide(viewer);
  if (m_HasBoss) viewer("c_play_music"_n, {kBossMusic});
}

// From the first boss to the last. Then the scene goes on with its own, unless all is done: the end
// of a stage has a piece of its own.
void SimStage::ChangeMusic() {
  const bool hasBoss = HasBoss(m_Scene.AllSceneObjs());
  if (std::exchange(m_HasBoss, hasBoss) == hasBoss) return;
  if (hasBoss) m_Scene.Tell("c_play_music"_n, {kBossMusic});
  if (!hasBoss && !IsDone()) m_Scene.Tell("c_stop_music"_n, {});
}

bool SimStage::IsDone() const {
  if (m_Setup.isLastPart && !m_Setup.stage.WinMonsters.empty()) return m_WinMonsters.empty();
  return (m_Areas.HasFights() || m_Triggers.HasGoal()) && m_Areas.AreAllCleared() &&
         m_Triggers.AreGoalsReached();
}

int SimStage::Fallen() const { return m_Monsters - m_Areas.MonstersLeft(); }

int SimStage::Progress() const { return m_Monsters > 0 ? 100 * Fallen() / m_Monsters : 0; }

ObjUid SimStage::AddMonsterBall(const SceneFile::Monster& ball, const AreaCall& call) {
  const Summon summon{m_Setup.stage.WhoComesFor(ball.id.Int()),
                      PlaceIn(ball.spot, m_Grid, m_Spawned++),
                      ball.spot.Face,
                      m_Setup.Level,
                      ball.StartAnim,
                      call.Owner,
                      call.IsOwnerDieDel,
                      ball.Alias};
  Table monster = m_Scene.CreateMonsterById(summon, m_Setup.ControlUid);
  monster.Set("BallId"_n, ball.BallId);
  monster.Set("GroupId"_n, ball.GroupId);
  const bool hasCoins = ball.Money > 0 && m_Setup.stage.Traits().BringsCoins();
  if (hasCoins) monster.Set("MoneyList"_n, Table::List({ball.Money}));
  m_Newcomers.push_back(monster);
  return ToObjUid(monster["Uid"_n]);
}

void SimStage::OnHpChange(ObjUid Uid, double percent) {
  const Value object = m_Scene.AllSceneObjs()[Uid];
  if (object["Kind"_n] == "Monster"_n) m_Areas.OnHpChange(object["Id"_n].Int(), percent);
}

void SimStage::OnNoHp(ObjUid Uid) {
  const Value object = m_Scene.AllSceneObjs()[Uid];
  if (object["Kind"_n] != "Monster"_n || object["IsBeaten"_n]) return;
  Table monster = object.AsTable();
  monster.Set("IsBeaten"_n, true);
  OnHpChange(Uid, 0);
  m_Areas.OnBeaten(Uid);
  CheckFinish(monster["Id"_n].Int());
  ChangeMusic();
  if (!monster["BallId"_n]) return;
  monster.Set("DropList"_n, TakeDrops());
  if (const int exp = TakeExp()) monster.Set("ExpList"_n, Table::List({exp}));
}

void SimStage::CheckFinish(int MonsterId) { std::erase(m_WinMonsters, MonsterId); }

bool SimStage::IsLastOfAll() const {
  return m_Setup.isLastPart &&
         (m_Setup.stage.WinMonsters.empty() ? m_Areas.MonstersLeft() == 0 : m_WinMonsters.empty());
}

// Each monster has an even chance of the shared ones. The last of the stage has all the rest.
Table SimStage::TakeDrops() {
  const int left = m_Areas.MonstersLeft();
  const bool isLast = IsLastOfAll();
  const std::size_t shared = m_Setup.MonsterDrop.Count();
  Table drops;
  MoveDrops(m_Setup.MonsterDrop,
            isLast ? shared : (shared + host().time.Random(0, left)) / (left + 1), drops);
  if (isLast) MoveDrops(m_Setup.BossDrop, m_Setup.BossDrop.Count(), drops);
  return drops;
}

// What the win will pay, bit by bit. It is only shown.
int SimStage::TakeExp() {
  if (!m_Setup.isLastPart) return 0;
  const double share = IsLastOfAll() ? 1 : 0.01 * Progress();
  const int due = static_cast<int>(m_Setup.stage.RewardExp * share);
  return due - std::exchange(m_ExpShown, due);
}

void SimStage::CreateDropItems(ObjUid Uid) {
  OnNoHp(Uid);
  const Value object = m_Scene.AllSceneObjs()[Uid];
  if (!object) return;
  Table monster = object.AsTable();
  std::vector<Value> drops{Uid};
  bool areAny = false;
  for (const Name list : {"DropList"_n, "MoneyList"_n, "ExpList"_n}) {
    const Table left = monster[list].AsTable();
    areAny |= !left.Empty();
    drops.push_back(left);
    monster.Set(list, {});
  }
  if (areAny) m_Scene.Tell("c_create_item_ver"_n, Args(drops));
}
