#include "core/freshMemory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <utility>

namespace {

constexpr std::size_t kPage = 2 << 20;
constinit std::byte* wideUpTo = nullptr;  // the part of the heap that has large pages

// Else the heap would soon serve such blocks itself, in small pages.
void SetUpHeap() {
  mallopt(M_MMAP_THRESHOLD, kPage);
  mallopt(M_TRIM_THRESHOLD, 4 * kPage);
  mallopt(M_TOP_PAD, 2 * kPage);
  wideUpTo = static_cast<std::byte*>(sbrk(0));
}

}  // namespace

void* TakeFresh(std::size_t bytes) {
  [[maybe_unused]] static const bool isSetUp = (SetUpHeap(), true);
  bytes = (bytes + kPage - 1) / kPage * kPage;
  void* const block = std::aligned_alloc(kPage, bytes);
  if (block) madvise(block, bytes, MADV_HUGEPAGE);
  return block;
}

void WidenHeapPages() {
  auto* const end = static_cast<std::byte*>(sbrk(0));
  std::byte* const from = std::exchange(wideUpTo, end);
  if (from && from < end) madvise(from, end - from, MADV_HUGEPAGE);
}
