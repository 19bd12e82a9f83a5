#include "app/desktop/heap.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>

namespace desktop {

void UseLargePages() {
  constexpr std::uintptr_t kPage = 2 << 20;
  constexpr int kRoom = 1 << 30;        // takes no memory until it is used
  mallopt(M_MMAP_THRESHOLD, 32 << 20);  // as much as is allowed
  mallopt(M_TRIM_THRESHOLD, kRoom);
  mallopt(M_TOP_PAD, kRoom);
  const auto end = [] { return reinterpret_cast<std::uintptr_t>(sbrk(0)); };
  const std::uintptr_t first = (end() + kPage - 1) / kPage * kPage;
  void* volatile grown = std::malloc(kPage);  // or the compiler would leave it out
  std::free(grown);
  if (end() > first) madvise(reinterpret_cast<void*>(first), end() - first, MADV_HUGEPAGE);
}

}  // namespace desktop
