#pragma once

namespace desktop {

// To decode a picture as large as the device takes SDL 10 MB for a moment, and to get fresh memory
// from the system takes longer than the decoding. So the largest blocks that SDL gives back are
// kept for the next picture.
void KeepLargeBlocks();

}  // namespace desktop
