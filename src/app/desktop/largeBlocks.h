#pragma once

namespace desktop {

// To decode a picture as large as the device takes SDL 10 MB for a moment, and to stretch one as
// much in each frame. So the largest blocks that it gives back are kept for the next time,
// and the first are there before anybody waits for a picture.
void KeepLargeBlocks();

}  // namespace desktop
