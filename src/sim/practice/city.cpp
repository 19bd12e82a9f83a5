// What a client tells and asks as it comes into a scene and walks about.

#include "combat/battle/stage/stageRow.h"
#include "combat/simulation.h"
#include "core/math.h"
#include "link/wire.h"
#include "record/sheetRows.h"
#include "sim/practiceServer.h"

namespace {

struct Walk {
  struct Heading {
    Vec2 end;
    double speed;
  };
  std::optional<Heading> heading;
  Vec2 reported;  // where the client was last
  Vec2 seen;      // where the others see it then
};

Vec2 PlaceInTown(const Account& me) { return {me.Get("X"_n), me.Get("Y"_n)}; }

void StandAt(Account& me, Vec2 place) {
  me.role.Set("X"_n, place.x);
  me.role.Set("Y"_n, place.y);
}

// In the city a client tells its heading only once a second, which would lead the others through
// walls and far beyond where it stops. So they follow its places, and its heading only to the end.
void PassMoveOn(Account& me, Vec2 place) {
  constexpr int kStepsBetweenPlaces = 10;
  auto& [heading, reported, seen] = me.State<Walk>();
  if (heading && math::distance2(place, heading->end) <= heading->speed * kStepsBetweenPlaces) {
    place = std::exchange(heading, std::nullopt)->end;
  }
  seen = place;
  if (PlaceInTown(me) == place) return;
  StandAt(me, place);
  me.Town()->TellOthers(me.Uid(), "c_move_to_pos"_n,
                        {me.Uid(), wire::Milli(place.x), wire::Milli(place.y), 0, 0});
}

// Its client may still be on the way from another scene.
void s_sync_pos(Account& me, double Uid, double X, double Z, double /*Angle*/, double SceneId) {
  if (!me.Town() || me.Uid() != Uid || me.Town()->GetId() != SceneId) return;
  const Vec2 place{wire::FromMilli(X), wire::FromMilli(Z)};
  me.State<Walk>().reported = place;
  PassMoveOn(me, place);
}

void s_move_to_pos(Account& me, double Uid, double X, double Z, double /*Dir*/, double Speed) {
  if (!me.Town() || me.Uid() != Uid) return;
  me.State<Walk>().heading = {{wire::FromMilli(X), wire::FromMilli(Z)}, wire::FromMilli(Speed)};
  PassMoveOn(me, PlaceInTown(me));
}

void s_nobj_playeffect(Account& me, double Uid, double EffectId, const Table& Pos) {
  if (!me.IsInCity() || me.Uid() != Uid) return;
  me.Town()->TellOthers(me.Uid(), "c_nobj_playeffect"_n, {Uid, EffectId, Pos});
}

// What a player clears away grows elsewhere.
void s_nobj_die(Account& me, double Uid) {
  if (!me.IsInCity()) return;
  SimScene& city = *me.Town();
  const Value thing = city.AllSceneObjs()[Uid];
  const int id = thing["Id"_n].Int();
  const NpcSheetRow* const row = NpcSheetRow::kTable.Find(id);
  if (!row || thing["Kind"_n] != "Npc"_n) return;
  const Value places = PracticeServer::Cfg()["Growth"_n][row->fields["TypeName"_n]];
  if (!places) return;
  std::vector<Vec2> others;
  for (const auto& [number, place] : places) {
    const Vec2 other{place[1].Number(), place[2].Number()};
    if (other != Vec2{thing["X"_n].Number(), thing["Y"_n].Number()}) others.push_back(other);
  }
  if (others.empty()) return;
  const Vec2 next = others[host().time.Random(1, static_cast<int>(others.size())) - 1];
  city.DelSceneObj(Uid);
  city.Announce(city.CreateNpcById({.Id = id, .place = next}));
}

void s_get_scene_line_info(Account& me, double SceneId) {
  Table lines;
  for (int line = 1; line <= me.server.Lines(); ++line) {
    lines.Push(Table{{"SceneId", SceneId}, {"LineId", line}, {"Status", 1}});
  }
  me.Send("c_get_scene_line_info"_n, {SceneId, me.line, lines});
}

void s_change_scene_line(Account& me, int LineId) {
  if (!me.IsInCity() || LineId < 1 || LineId > me.server.Lines()) return me.Refuse();
  me.line = LineId;
  me.EnterCity();
}

void s_enter_main_city(Account& me, int SceneId) {
  bool isCity = false;
  for (const auto& [order, city] : CONST()["MAIN_SCENES"_n]) isCity |= city == SceneId;
  if (!me.IsInCity() || !isCity || me.Town()->GetId() == SceneId) return me.Refuse();
  me.city = SceneId;
  me.EnterCity();
}

void s_hero_object_after_create(Account& me, double Uid) {
  me.Send("c_hero_object_after_create"_n, {Uid, me.run ? me.run->stage->id : 0});
}

void s_enter_place_end(Account& me) { me.Send("c_enter_place_end"_n, {0}); }

// The end of its heading may lie behind a wall, and it comes back to where it stands.
void EndWalk(Account& me, const LinkLost& /*event*/) {
  const Walk& walk = me.State<Walk>();
  if (me.Town() && PlaceInTown(me) == walk.seen) StandAt(me, walk.reported);
}

}  // namespace

void AnswerCity(PracticeServer& server) {
  ANSWER(s_sync_pos);
  ANSWER(s_move_to_pos);
  ANSWER(s_nobj_playeffect);
  for (const Name request : {"s_sync_pos"_n, "s_move_to_pos"_n}) server.CanWait(request);
  ANSWER(s_nobj_die);
  ANSWER(s_get_scene_line_info);
  ANSWER(s_change_scene_line);
  ANSWER(s_enter_main_city);
  ANSWER(s_hero_object_after_create);
  ANSWER(s_enter_place_end);
  server.OnLogin([](Account& me) { me.State<Walk>() = {.reported = PlaceInTown(me)}; });
  server.On(EndWalk);
}
