#include "core/pool.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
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

// The sizes of blocks grow by steps up to kFine, and double from there.
constexpr std::size_t kStep = alignof(std::max_align_t), kFine = 4 << 10, kLargest = 64 << 10;
constexpr std::size_t kFirstChunk = 2 << 20;

struct FreeBlock {
  FreeBlock* next;
};

constinit FreeBlock* freeBlocks[kLargest / kStep + 1] = {};  // by their size in steps
constinit std::byte* unused = nullptr;                       // of the newest chunk
constinit std::size_t unusedBytes = 0, chunkBytes = 0;       // the second of all chunks

bool IsForHeap([[maybe_unused]] std::size_t bytes) {
#ifdef POOL_FROM_HEAP
  return true;
#else
  return bytes == 0 || bytes > kLargest;
#endif
}

std::size_t StepsFor(std::size_t bytes) {
  return bytes <= kFine ? (bytes + kStep - 1) / kStep : std::bit_ceil(bytes) / kStep;
}

// Each chunk doubles the pool. Its pages cost nothing until they are used.
void* Carve(std::size_t bytes) {
  if (unusedBytes < bytes) {
    const std::size_t chunk = std::max(chunkBytes, kFirstChunk);
    unused = static_cast<std::byte*>(std::malloc(chunk));
    if (!unused) throw std::bad_alloc();
    unusedBytes = chunk;
    chunkBytes += chunk;
  }
  unusedBytes -= bytes;
  return std::exchange(unused, unused + bytes);
}

}  // namespace

void* Take(std::size_t bytes) {
  if (IsForHeap(bytes)) return ::operator new(bytes);
  const std::size_t steps = StepsFor(bytes);
  FreeBlock*& first = freeBlocks[steps];
  return first ? std::exchange(first, first->next) : Carve(steps * kStep);
}

void Give(void* block, std::size_t bytes) noexcept {
  if (IsForHeap(bytes)) return ::operator delete(block);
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
