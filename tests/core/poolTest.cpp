#include "core/pool.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdint>
#include <span>

#include "core/closure.h"

namespace {

TEST(PoolTest, BlocksOfAllSizesKeepWhatIsWrittenIntoThem) {
  constexpr std::size_t kSizes[] = {0, 1, 16, 17, 824, 4096, 4097, 8192, 65536, 65537};
  std::vector<std::span<char>> blocks;
  const auto take = [&](std::size_t place, std::size_t bytes) {
    blocks[place] = {static_cast<char*>(pool::Take(bytes)), bytes};
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(blocks[place].data()) % alignof(std::max_align_t),
              0u);
    std::ranges::fill(blocks[place], static_cast<char>(place));
  };
  const auto give = [&](std::size_t place) {
    EXPECT_EQ(std::ranges::count(blocks[place], static_cast<char>(place)),
              std::ssize(blocks[place]));
    pool::Give(blocks[place].data(), blocks[place].size());
  };

  blocks.resize(250);  // more than one chunk holds
  for (std::size_t i = 0; i < blocks.size(); ++i) take(i, kSizes[i % std::size(kSizes)]);
  for (std::size_t i = 0; i < blocks.size(); i += 3) {
    give(i);
    take(i, kSizes[(i + 1) % std::size(kSizes)]);
  }
  for (std::size_t i = 0; i < blocks.size(); ++i) give(i);
}

TEST(PoolTest, WhatIsGivenBackServesAgain) {
  const auto round = [] {
    PoolVector<PoolVector<int>> lists(100, PoolVector<int>(500));
    return pool::SpareBytes();
  };
  const std::size_t spare = round();
  for (int i = 0; i < 20; ++i) EXPECT_EQ(round(), spare);
}

TEST(ClosureTest, LastsWhileItRunsAlthoughItIsReplaced) {
  const auto held = std::make_shared<int>(7);
  Closure<long()> closure;
  closure = [&closure, held] {
    closure = nullptr;
    return held.use_count();
  };
  EXPECT_EQ(closure(), 2);
  EXPECT_EQ(held.use_count(), 1);
  EXPECT_THROW(closure(), AssertError);
}

TEST(ClosureTest, IsEmptyIfMadeOfAnEmptyOne) {
  void (*const none)() = nullptr;
  EXPECT_FALSE(Closure<void()>(none));
  EXPECT_FALSE(Closure<void()>(Closure<int()>()));
}

}  // namespace
