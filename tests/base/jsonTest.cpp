#include "base/json.h"

#include <gtest/gtest.h>

#include "core/table.h"

TEST(JsonTest, ReadsValuesWithArraysFromZero) {
  const Value value = ReadJson(R"({"a": [1.5, "中", null, true], "b": {"1": -2}})").value();
  const Table list = value["a"].AsTable();
  EXPECT_EQ(list[0], Value(1.5));
  EXPECT_EQ(list[1], Value("中"));
  EXPECT_EQ(list[3], Value(true));
  EXPECT_EQ(list.Size(), 3u);
  EXPECT_EQ(value["b"]["1"], Value(-2));
  EXPECT_TRUE(ReadJson("null")->IsNothing());
}

TEST(JsonTest, RefusesDeepNesting) {
  EXPECT_FALSE(ReadJson(std::string(200'000, '[') + std::string(200'000, ']')));
}
