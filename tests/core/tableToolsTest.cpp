#include "core/tableTools.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

Table Nested(int levels) {
  Table table;
  for (; levels > 1; --levels) table = Table{{"in", table}};
  return table;
}

struct FixedRandom {
  int Random(int low, int high) {
    asked.push_back(high);
    return low;
  }
  std::vector<int> asked;
};

TEST(TableTools, DeepCloneCopiesNestedTables) {
  const Table source{{"a", Table{{"b", 1}}}, {1, 2}};
  const Table copy = table::deep_clone(source);
  copy["a"].AsTable().Set("b", 5);
  EXPECT_EQ(source["a"]["b"].Int(), 1);
  EXPECT_EQ(copy[1].Int(), 2);
  EXPECT_EQ(table::clone(source)["a"], source["a"]);
  EXPECT_EQ(table::deep_clone(Value("text")).Text(), "text");
}

TEST(TableTools, TooDeepTablesFail) {
  EXPECT_NO_THROW(table::deep_clone(Nested(20)));
  EXPECT_THROW(table::deep_clone(Nested(21)), AssertError);
  EXPECT_NO_THROW(table::merge_ex(Nested(20), Nested(20)));
  EXPECT_THROW(table::merge_ex(Nested(21), Nested(21)), AssertError);
}

TEST(TableTools, AddFillsWhatIsMissingOrFalse) {
  const Table inner{{"x", 1}};
  Table dst{{"kept", 0}, {"off", false}};
  EXPECT_EQ(table::add(dst, Table{{"kept", 9}, {"off", 2}, {"new", inner}}), dst);
  EXPECT_EQ(table::join(Table::List({dst["kept"], dst["off"], dst["new"]["x"]}), ","), "0,2,1");
  EXPECT_NE(dst["new"], Value(inner));
  EXPECT_EQ(table::add({}, inner)["x"].Int(), 1);
  EXPECT_TRUE(table::add({}, {}).Empty());
}

TEST(TableTools, MergeTakesTablesOverByReference) {
  const Table taken{{"x", 1}};
  const Table both{{"old", 1}};
  const Table dst{{"both", both}, {"flat", 3}, {"gone", taken}};
  table::merge_ex(
      dst, Table{{"new", taken}, {"both", Table{{"more", 2}}}, {"flat", taken}, {"gone", false}});
  EXPECT_EQ(dst["new"], Value(taken));
  EXPECT_EQ(dst["flat"], Value(taken));
  EXPECT_EQ(dst["both"], Value(both));
  EXPECT_EQ(both.Size(), 2u);
  EXPECT_TRUE(dst["gone"].IsBool());
  table::merge_ex(dst, 5);
  table::merge_ex({}, dst);
}

TEST(TableTools, FindsTheFirstEntryWithAValue) {
  const Table table{{1, "a"}, {2, "b"}, {3, "b"}, {"k", "c"}};
  EXPECT_EQ(table::index(table, "b").Int(), 2);
  EXPECT_EQ(table::find_v(table, "c").key.Text(), "k");
  EXPECT_TRUE(table::index(table, "z").IsNothing());
  EXPECT_TRUE(table::has_value(table, "c"));
  EXPECT_TRUE(table::has_key(table, "k"));
  EXPECT_EQ(table::size(table), 4u);
  EXPECT_EQ(table::size("text"), 0u);
}

TEST(TableTools, RemovesByValue) {
  Table table{{1, "a"}, {2, "b"}, {3, "c"}, {0, "zero"}, {"k", "d"}};
  for (const char* value : {"b", "zero", "d", "absent"}) table::remove_ex(table, value);
  EXPECT_EQ(table.Size(), 2u);
  EXPECT_EQ(table::join(table, ","), "a,c");
}

TEST(TableTools, RemovesARange) {
  Table list = Table::List({1, 2, 3, 4, 5});
  EXPECT_EQ(table::RemoveA2B(list, 5, 5), Value(false));
  EXPECT_EQ(table::RemoveA2B(list, 3, 2), Value(false));
  EXPECT_EQ(table::RemoveA2B(Table(), 0, 0), Value(false));
  EXPECT_EQ(table::size(table::RemoveA2B(list, 2, 6)), 0u);
  EXPECT_EQ(list.Count(), 5u);
  EXPECT_EQ(table::RemoveA2B(list, 2, 4), Value(list));
  EXPECT_EQ(table::join(list, ","), "1,5");
}

TEST(TableTools, DrawsFromTheGivenGenerator) {
  FixedRandom random;
  Table list = Table::List({"a", "b", "c"});
  table::shuffle(list, random);
  EXPECT_THAT(random.asked, ElementsAre(3, 2, 1));
  EXPECT_EQ(table::join(list, ""), "bca");
  EXPECT_EQ(table::random_array_value(list, random).Text(), "b");
  EXPECT_TRUE(table::random_array_value(Table(), random).IsNothing());
}

TEST(TableTools, ListsBecomeNumbersAndGrow) {
  Table list = Table::List({"a", "b"});
  EXPECT_EQ(table::CreateEnumTable(list)["a"].Int(), 1);
  EXPECT_EQ(table::CreateEnumTable(list, 10)["b"].Int(), 12);
  table::insert_ex(list, list);
  EXPECT_EQ(table::join(list, ","), "a,b,a,b");
}

}  // namespace
