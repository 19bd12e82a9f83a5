#include "core/freshMemory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <cstdlib>

namespace {

constexpr std::size_t kPage = 2 << 20;

// Else the heap would soon serve such blocks itself, in small pages.
void SetUpHeap() {
  mallopt(M_MMAP_THRESHOLD, kPage);
  mallopt(M_TRIM_THRESHOLD, 4 * kPage);
}

}  // namespace

void* TakeFresh(std::size_t bytes) {
  [[maybe_unused]] static const bool isSetUp = (SetUpHeap(), true);
  bytes = (bytes + kPage - 1) / kPage * kPage;
  void* const block = std::aligned_alloc(kPage, bytes);
  if (block) madvise(block, bytes, MADV_HUGEPAGE);
  return block;
}
