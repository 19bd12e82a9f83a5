#include "core/pool.h"

#include <iterator>
#include <new>
#include <utility>

// The address sanitizer follows a block's life only on the heap.
#ifdef __has_feature
#if __has_feature(address_sanitizer)
#define POOL_FROM_HEAP
#endif
#endif

namespace pool {
namespace {

constexpr std::size_t kStep = alignof(std::max_align_t);  // between the sizes of blocks
constexpr std::size_t kChunk = 256 << 10;                 // what the heap is asked for at once
#ifdef POOL_FROM_HEAP
constexpr std::size_t kLarge = 0;
#else
constexpr std::size_t kLarge = 4096;
#endif

struct FreeBlock {
  FreeBlock* next;
};

constinit FreeBlock* freeBlocks[kLarge / kStep + 1] = {};  // by steps
constinit std::byte* unused = nullptr;                     // of the newest chunk
constinit std::size_t unusedBytes = 0;

std::size_t StepsFor(std::size_t bytes) { return bytes == 0 ? 1 : (bytes + kStep - 1) / kStep; }

void* Carve(std::size_t bytes) {
  if (unusedBytes < bytes) {
    unused = static_cast<std::byte*>(::operator new(kChunk));
    unusedBytes = kChunk;
  }
  unusedBytes -= bytes;
  return std::exchange(unused, unused + bytes);
}

}  // namespace

void* Take(std::size_t bytes) {
  if (bytes >= kLarge) return ::operator new(bytes);
  const std::size_t steps = StepsFor(bytes);
  FreeBlock*& first = freeBlocks[steps];
  return first ? std::exchange(first, first->next) : Carve(steps * kStep);
}

void Give(void* block, std::size_t bytes) noexcept {
  if (bytes >= kLarge) return ::operator delete(block);
  FreeBlock*& first = freeBlocks[StepsFor(bytes)];
  first = ::new (block) FreeBlock{first};
}

std::size_t SpareBytes() {
  std::size_t bytes = unusedBytes;
  for (std::size_t steps = 0; steps < std::size(freeBlocks); ++steps) {
    for (const FreeBlock* block = freeBlocks[steps]; block; block = block->next) {
      bytes += steps * kStep;
    }
  }
  return bytes;
}

}  // namespace pool
