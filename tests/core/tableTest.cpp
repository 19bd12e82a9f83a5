#include "core/table.h"

#include <gmock/gmock.h>

#include "core/safeList.h"

using testing::ElementsAre;

namespace {

std::vector<std::string> Walk(const Table& table) {
  std::vector<std::string> texts;
  for (const auto& [key, value] : table) texts.push_back(key.ToText() + "=" + value.ToText());
  return texts;
}

TEST(Table, HandlesShareOneTable) {
  Table a;
  const Table b = a;
  a.Set("Level", 3);
  EXPECT_EQ(b["Level"].Int(), 3);
  EXPECT_EQ(b["Level"_n].Int(), 3);
  EXPECT_EQ(Value(a), Value(b));
  EXPECT_NE(Value(a), Value(Table()));
}

TEST(Table, ListAndNamedPartAreOne) {
  Table table;
  table.Set(2, "b");  // no list yet: a named entry
  EXPECT_EQ(table.Count(), 0u);
  table.Push("a");  // now 1 and 2 follow each other
  EXPECT_EQ(table.Count(), 2u);
  table.Set("x", true);
  table.Set(4, "d");
  table.Set(3, "c");
  EXPECT_EQ(table.Count(), 4u);
  EXPECT_THAT(Walk(table), ElementsAre("1=a", "2=b", "3=c", "4=d", "x=true"));

  table.Set(2, Value());  // a gap ends the list, nothing else is lost
  EXPECT_EQ(table.Count(), 1u);
  EXPECT_EQ(table.Size(), 4u);
  EXPECT_EQ(table[4].Text(), "d");
  table.Set(2, "B");
  EXPECT_EQ(table.Count(), 4u);
}

TEST(Table, InsertAndRemoveMoveLaterElements) {
  Table list = Table::List({1, 2, 4});
  list.Insert(3, 3);
  list.Insert(1, 0);
  list.RemoveAt(2);
  EXPECT_THAT(Walk(list), ElementsAre("1=0", "2=2", "3=3", "4=4"));

  list.Set(6, 6);
  list.Insert(1, -1);  // closes the gap before 6
  EXPECT_THAT(Walk(list), ElementsAre("1=-1", "2=0", "3=2", "4=3", "5=4", "6=6"));
  Table empty;
  empty.Insert(1, Value());
  EXPECT_TRUE(empty.Empty());
}

TEST(Table, OfAKeyGivenTwiceTheLaterValueCounts) {
  Value list[] = {"a"};
  TableEntry named[] = {{2, "b"}, {2, "c"}};
  EXPECT_THAT(Walk(Table::Build(list, named)), ElementsAre("1=a", "2=c"));
}

TEST(Table, ManyEntriesKeepTheirOrderThroughRemovals) {
  Table table;
  for (int i = 0; i < 1000; ++i) table.Set("key" + std::to_string(i), i);
  for (int i = 0; i < 1000; ++i) {
    if (i % 100 != 0) table.Set("key" + std::to_string(i), Value());
  }
  for (int i = 1000; i < 2000; ++i) table.Set(i, i);
  EXPECT_EQ(table.Size(), 1010u);
  EXPECT_EQ(table[Name("key500")].Int(), 500);
  EXPECT_EQ(table[1999].Int(), 1999);
  EXPECT_TRUE(table["key501"].IsNothing());
  EXPECT_EQ(Walk(table).front(), "key0=0");
}

TEST(Table, RemovingWhileWalkingIsSafe) {
  Table table{{"a", 1}, {"b", 2}, {"c", 3}};
  std::string met;
  for (const auto& [key, value] : table) {
    met += key.Text();
    table.Set("b", Value());
  }
  EXPECT_EQ(met, "ac");

  // A gap in the list makes named entries of what follows. Still each is met once.
  for (const auto& [removed, expected] : {std::pair(1, "12x3"), {2, "12x3"}, {3, "12x"}}) {
    Table mixed = Table::List({1, 2, 3});
    mixed.Set("x", 4);
    met.clear();
    for (const auto& [key, value] : mixed) {
      met += key.ToText();
      if (key == 2) mixed.Set(removed, Value());
    }
    EXPECT_EQ(met, expected) << removed;
  }
}

TEST(Value, OnlyNothingAndFalseAreFalse) {
  EXPECT_FALSE(Value());
  EXPECT_FALSE(Value(false));
  EXPECT_TRUE(Value(0));
  EXPECT_TRUE(Value(""));
}

TEST(Value, ReadsThroughMissingSteps) {
  const Value config = Table{{"Rows", Table{{7, Table{{"Name", "x"}}}}}};
  EXPECT_EQ(config["Rows"][7]["Name"].Text(), "x");
  EXPECT_TRUE(config["Rows"][8]["Name"].IsNothing());
}

TEST(Value, HoldsObjectsWeakly) {
  struct Thing : Tracked {};
  auto thing = std::make_unique<Thing>();
  const Value value = Ref<Thing>(thing);
  EXPECT_EQ(value.Object<Thing>().Get(), thing.get());
  thing.reset();
  EXPECT_FALSE(value.Object<Thing>().Alive());
}

TEST(SafeList, WalkMeetsWhatWasThereLessWhatWasRemoved) {
  SafeList<int> list;
  for (int i = 1; i <= 4; ++i) list.Add(i);
  std::vector<int> met;
  list.Walk([&](int item) {
    met.push_back(item);
    if (item == 1) {
      list.RemoveIf([](int other) { return other <= 2; });
      list.Add(5);
    }
    if (item == 3) list.Clear();  // does not stop a walk under way
  });
  EXPECT_THAT(met, ElementsAre(1, 3, 4));
  EXPECT_TRUE(list.Empty());
}

}  // namespace
