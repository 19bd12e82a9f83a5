#include "sim/spawnAreas.h"

#include <algorithm>

#include "base/client.h"

SpawnAreas::SpawnAreas(const SceneFile& file, const std::vector<SceneFile::Monster>& more,
                       News news)
    : m_File(file), m_News(std::move(news)) {
  for (const SceneFile::Area& row : file.AreaInfo)
    m_Areas.push_back({&row, !row.Reach, !row.Below});
  for (const auto* const monsters : {&file.MonsterInfo, &more}) {
    for (const SceneFile::Monster& row : *monsters) {
      // A stage may name an area that its scene lacks: nobody comes there.
      if (file.FindArea(row.AreaId)) m_Balls.push_back({&row, row.Times});
    }
  }
}

void SpawnAreas::Step(double now) {
  for (Area& area : m_Areas) {
    if (area.state == Area::State::Running && IsBeaten(area)) area.state = Area::State::Cleared;
  }
  for (Area& area : m_Areas) {
    if (area.state == Area::State::Waiting && IsDue(area, now)) Begin(area, BallsOf(area), {});
  }
  for (Ball& ball : m_Balls) {
    if (!ball.isRunning || ball.timesLeft <= 0 || now < ball.nextAt) continue;
    if (ball.row->Interval > 0 || ball.alive.empty()) Spawn(ball, now);
  }
}

bool SpawnAreas::IsDue(Area& area, double now) const {
  const SceneFile::Area& row = *area.row;
  if (row.OnCall) return false;
  if (!area.dueAt && area.isReached && area.isBelow && AreCleared(row.After)) {
    area.dueAt = now + row.Delay;
  }
  return (area.dueAt && now >= *area.dueAt) || (row.Latest && now >= *row.Latest);
}

bool SpawnAreas::Call(int AreaId, const AreaCall& call) {
  const auto area = std::ranges::find(m_Areas, m_File.FindArea(AreaId), &Area::row);
  if (area == m_Areas.end()) return false;
  std::vector<Ball*> balls = BallsOf(*area);
  while (call.RandomNum && std::ssize(balls) > std::max(*call.RandomNum, 0)) {
    balls.erase(balls.begin() + host().time.Random(0, static_cast<int>(balls.size()) - 1));
  }
  Begin(*area, balls, call);
  return true;
}

std::vector<SpawnAreas::Ball*> SpawnAreas::BallsOf(const Area& area) {
  std::vector<Ball*> balls;
  for (Ball& ball : m_Balls) {
    if (ball.row->AreaId == area.row->AreaId) balls.push_back(&ball);
  }
  return balls;
}

void SpawnAreas::Begin(Area& area, const std::vector<Ball*>& balls, const AreaCall& call) {
  area.state = Area::State::Running;
  for (Ball* const ball : BallsOf(area)) ball->timesLeft = 0;
  for (Ball* const ball : balls) {
    ball->isRunning = true;
    ball->timesLeft = ball->row->Times;
    ball->nextAt = 0;
    ball->call = call;
  }
  m_News.onBegin(*area.row);
}

void SpawnAreas::Spawn(Ball& ball, double now) {
  --ball.timesLeft;
  ball.nextAt = now + ball.row->Interval;
  for (int i = 0; i < ball.row->Amount; ++i)
    ball.alive.push_back(m_News.spawn(*ball.row, ball.call));
}

void SpawnAreas::OnReached(int trigger) {
  for (Area& area : m_Areas) area.isReached |= area.row->Reach == trigger;
}

void SpawnAreas::OnHpChange(int MonsterId, double percent) {
  for (Area& area : m_Areas) {
    const auto& below = area.row->Below;
    area.isBelow |= below && below->first.Int() == MonsterId && percent <= below->second;
  }
}

void SpawnAreas::OnBeaten(ObjUid Uid) {
  for (Ball& ball : m_Balls) std::erase(ball.alive, Uid);
}

bool SpawnAreas::IsBeaten(const Area& area) const {
  return std::ranges::none_of(m_Balls, [&](const Ball& ball) {
    return ball.row->AreaId == area.row->AreaId && !ball.row->IsOptional &&
           (ball.timesLeft > 0 || !ball.alive.empty());
  });
}

bool SpawnAreas::AreCleared(const std::vector<int>& AreaIds) const {
  return std::ranges::all_of(m_Areas, [&](const Area& area) {
    return area.state == Area::State::Cleared || std::ranges::count(AreaIds, area.row->AreaId) == 0;
  });
}

bool SpawnAreas::IsAnyBegun(const std::vector<int>& AreaIds) const {
  return std::ranges::any_of(m_Areas, [&](const Area& area) {
    return area.state != Area::State::Waiting && std::ranges::count(AreaIds, area.row->AreaId) > 0;
  });
}

bool SpawnAreas::AreAllCleared() const {
  return std::ranges::all_of(m_Areas, [](const Area& area) {
    return area.row->OnCall || area.state == Area::State::Cleared;
  });
}

bool SpawnAreas::HasFights() const {
  return !std::ranges::all_of(m_File.AreaInfo, &SceneFile::Area::OnCall);
}

int SpawnAreas::MonstersLeft() const {
  int count = 0;
  for (const Ball& ball : m_Balls) {
    if (ball.row->IsOptional || m_File.FindArea(ball.row->AreaId)->OnCall) continue;
    count += ball.timesLeft * ball.row->Amount + static_cast<int>(ball.alive.size());
  }
  return count;
}
