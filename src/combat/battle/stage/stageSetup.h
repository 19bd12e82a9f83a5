#pragma once

class clsBase3DScene;
struct StageRow;

// What a stage's row makes of its scene.

void ApplyStageWorld(const StageRow& row);  // hides groups of objects and chunks of terrain
// The camera follows the hero, or in a duel stands still if `mayStand`.
void ApplyStageCamera(clsBase3DScene& scene, const StageRow& row, bool mayStand);
