#include "app/desktop/largeBlocks.h"

#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <utility>

#include <SDL.h>

#include "core/freshMemory.h"

namespace desktop {

namespace {

constexpr std::size_t kLarge = 2 << 20;

std::mutex keptLock;  // sounds are decoded on a thread of their own
std::array<void*, 2> keptBlocks{};

void* TakeBlock(std::size_t bytes) {
  if (bytes < kLarge) return std::malloc(bytes);
  {
    const std::lock_guard guard(keptLock);
    std::ranges::sort(keptBlocks, {}, malloc_usable_size);
    const auto fits = std::ranges::lower_bound(keptBlocks, bytes, {}, malloc_usable_size);
    const bool isFound = fits != keptBlocks.end() && malloc_usable_size(*fits) < 3 * bytes;
    if (isFound) return std::exchange(*fits, nullptr);
  }
  return TakeFresh(bytes);
}

void GiveBlock(void* block) {
  if (malloc_usable_size(block) >= kLarge) {
    const std::lock_guard guard(keptLock);
    void*& least = *std::ranges::min_element(keptBlocks, {}, malloc_usable_size);
    if (malloc_usable_size(least) < malloc_usable_size(block)) std::swap(least, block);
  }
  std::free(block);
}

}  // namespace

void KeepLargeBlocks() {
  SDL_SetMemoryFunctions(TakeBlock, std::calloc, std::realloc, GiveBlock);
  constexpr std::size_t kWholeScreen = 4 << 20;
  const std::lock_guard guard(keptLock);
  for (void*& block : keptBlocks) {
    if (!block && (block = TakeFresh(kWholeScreen))) std::memset(block, 0, kWholeScreen);
  }
}

}  // namespace desktop
