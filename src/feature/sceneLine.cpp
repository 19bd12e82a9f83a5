/*
 * Offers a window with the city's lines, filled anew on each "UpdateSceneline". The player's
 * present line gets a label; the others get a button that asks the server for the change and hands
 * over the closing of the window.
 */
#include "link/networkMgr.h"
#include "record/sceneLineMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

// The list of the city's lines, from which the player goes over to another.
void AddSceneLines(Client&) {
  uiMgr().Offer("ScenelineMainView"_n, "sceneline/view", [](clsCompBaseUI& view, const Args&) {
    view.Follow(SceneLineMgr(), {"UpdateSceneline"_n}, [&view] {
      view.FillList("List"_n, "sceneline/row", SceneLineMgr().GetLines(),
                    [](clsCompBaseUI& row, const Value& line) {
                      const Value& id = line["LineId"_n];
                      const bool isHere = id == SceneLineMgr().GetCurLineId();
                      row.Show("HereLab"_n, isHere);
                      row.Show("GoBtn"_n, !isHere);
                      // Copies the id, as the tap comes long after the row was filled.
                      row.OnClick("GoBtn"_n, [id] {
                        networkMgr().SendPto("s_change_scene_line"_n, {"c_enter_place"_n},
                                             {[] { ReleaseScenelineMainView(); }}, {id});
                      });
                    });
    });
  });
}
