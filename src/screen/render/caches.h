#pragma once

// Lets go of what can be loaded again: resting models (the opening stage keeps them) and the
// renderer's caches.
void ClearAllCache();
void ClearUICache();
