#include "app/desktop/heap.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdint>
#include <cstdlib>
#include <memory>

namespace desktop {

namespace {

constexpr std::uintptr_t kPage = 2 << 20;

std::uintptr_t PageFrom(std::uintptr_t place) { return (place + kPage - 1) / kPage * kPage; }

}  // namespace

void UseLargePages() {
  constexpr int kRoom = 1 << 30;        // takes no memory until it is used
  mallopt(M_MMAP_THRESHOLD, 32 << 20);  // as much as is allowed
  mallopt(M_TRIM_THRESHOLD, kRoom);
  mallopt(M_TOP_PAD, kRoom);
  const auto end = [] { return reinterpret_cast<std::uintptr_t>(sbrk(0)); };
  const std::uintptr_t first = PageFrom(end());
  void* volatile grown = std::malloc(kPage);  // or the compiler would leave it out
  std::free(grown);
  if (end() > first) {
    madvise(reinterpret_cast<void*>(first), end() - first, MADV_HUGEPAGE);
  } else {
    mallopt(M_TOP_PAD, 0);  // so much is refused
  }
}

bool TouchAhead(const Closure<bool()>& isOver) {
  constexpr std::uintptr_t kRoom = 8 << 20;
  const std::unique_ptr<void, decltype(&std::free)> room(std::malloc(kRoom), &std::free);
  const auto first = reinterpret_cast<std::uintptr_t>(room.get());
  for (std::uintptr_t page = PageFrom(first); page + kPage <= first + kRoom; page += kPage) {
    if (isOver()) return false;
    madvise(reinterpret_cast<void*>(page), kPage, MADV_POPULATE_WRITE);
  }
  return true;
}

}  // namespace desktop
