#include <gmock/gmock.h>

#include <map>
#include <set>

#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "core/literal.h"
#include "support/testClient.h"

using testing::ContainsRegex;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

struct CharmRow;

enum class Element { Fire, Ice };
constexpr auto WordsOf(Element) { return std::array{"fire", "ice"}; }

struct Caster {
  double Mana = 0;
};

struct Casting {
  Caster* OP;

  static void Describe(RuleBook<Casting>& book);
};

struct SpellRow {
  static const RowTable<SpellRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  Name name;
  double Range = 5;
  Id<CharmRow> Charm;
  Rule<Casting> OnCast;
};

struct CharmRow {
  static const RowTable<CharmRow> kTable;

  struct Level {
    double Life = 1;
    Id<SpellRow> Spell;

    void Read(RowReader& in) { FIELDS(in, Life, Spell); }
  };

  bool Good = false;
  std::map<int, Level> levels;

  void Read(RowReader& in) {
    FIELDS(in, Good);
    in.Rest(levels);
  }
};

void SpellRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name);
  FIELDS(in, Range, Charm, OnCast);
  if (Range < 0) in.Complain("Range", "is below 0");
}

void LayCharm(Id<CharmRow>, double /*strength*/) {}

void Casting::Describe(RuleBook<Casting>& book) {
  book.Member<&Casting::OP>("OP");
  book.Getter<&Caster::Mana>("Mana");
  book.Add<LayCharm>(2);
}

struct BeastRow : RawRow {
  static const RowTable<BeastRow> kTable;
};

struct LairRow {
  static const RowTable<LairRow> kTable;

  OneOrList<Id<BeastRow>> Beasts;

  void Read(RowReader& in) { FIELDS(in, Beasts); }
};

struct WeatherRow {
  static const OneRow<WeatherRow> kTable;

  double Wind = 1;
  double Rain = 2;

  void Read(RowReader& in) { FIELDS(in, Wind, Rain); }
};

const RowTable<SpellRow> SpellRow::kTable("setting/spells");
const RowTable<CharmRow> CharmRow::kTable("setting/charms", "Info");
const RowTable<BeastRow> BeastRow::kTable("setting/beasts", "ConstInfo.野兽表");
const RowTable<LairRow> LairRow::kTable("setting/lairs", FilePerRow());
const OneRow<WeatherRow> WeatherRow::kTable("setting/weather");

class RowTest : public testing::Test {
 protected:
  RowTest() {
    Write("const_cfg", "");
    client.Add<Setting>();
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
  }

  void Write(const std::string& table, std::string_view text) {
    client.host.files.Write("script/setting/" + table + ".cfg", text);
  }

  template <class T>
  static T Read(std::string_view text) {
    return ReadAs<T>(ReadLiteral(text)[1], "it");
  }
  template <class T>
  static std::string Refusal(std::string_view text) {
    try {
      Read<T>(text);
    } catch (const AssertError& error) {
      return error.what();
    }
    return {};
  }

  TestFolder folder;
  Client client{QuietOptions(folder)};
  Client::Scope scope{client};
  std::vector<std::string> log;
};

TEST_F(RowTest, TablesMayPointAtEachOther) {
  Write("spells/a", "[7] = { Name = 'frost', Charm = 30 }");
  Write("spells/b", "[3] = { Name = 'spark', Range = 9, Charm = 0 }");
  Write("charms", "Info = { [30] = { Good = 1, [1] = { Spell = 7 }, [4] = { Life = 8 } } }");
  EXPECT_THAT(setting().CheckTables(), IsEmpty());

  const SpellRow& frost = SpellRow::kTable.At(7);
  EXPECT_EQ(frost.Range, 5);
  EXPECT_TRUE(frost.Charm->Good);
  EXPECT_EQ(frost.Charm->levels.at(1).Spell.Find(), &frost);
  EXPECT_EQ(frost.Charm->levels.at(4).Life, 8);
  EXPECT_FALSE(SpellRow::kTable.At(3).Charm);
  EXPECT_FALSE(SpellRow::kTable.Find(4) || SpellRow::kTable.Find({}));
  EXPECT_THROW(SpellRow::kTable.At(4), AssertError);

  std::vector<int> ids;
  for (const SpellRow& row : SpellRow::kTable) ids.push_back(row.id);
  EXPECT_THAT(ids, ElementsAre(7, 3));
}

TEST_F(RowTest, CheckNamesFileAndLineOfEachMistake) {
  Write("spells/a", "[1] = { Name = 'a', Range = 2 },\n[2] = { Name = 'b',\n  Rnage = 2 }");
  Write("spells/b", R"(make spell(range) = { Name = "c",
                         Range = range }
                       [3] = spell("far"),
                       [4] = spell(1) + {
                         Charm = 31 },
                       [5] = { Range = -1 })");
  Write("spells/c", R"([8] = { Name = "d", OnCast = do LayCharm(30, OP.Mana) end },
                       [9] = { Name = "e", OnCast = do LayCharm(30, OP.Manna) end },
                       [10] = { Name = "f", OnCast = do LayCharm(32, 1) end })");
  Write("charms", "Info = { [30] = { { Spell = 2 },\n { Spell = 6 } } }");
  Write("beasts", R"(ConstInfo = { 野兽表 = { [9] = { Any = 1 } } },
                     Attribute = { TempAtr = { Dps = { Formula = "1 + * Nope(" } } })");
  Write("lairs/cave", "Beasts = { 9,\n 10 }");
  const std::string in = "script/setting/";
  EXPECT_THAT(
      setting().CheckTables(),
      UnorderedElementsAre(
          in + "spells/a.cfg:3: [2].Rnage: unknown field",
          in + "spells/b.cfg:3: [3].Range: expected a number, not \"far\"",
          in + "spells/b.cfg:5: [4].Charm: no row 31 in setting/charms Info",
          in + "spells/b.cfg:6: [5].Name: is missing", in + "spells/b.cfg:6: [5].Range: is below 0",
          in + "charms.cfg:2: Info[30][2].Spell: no row 6 in setting/spells",
          in + "lairs/cave.cfg:2: Beasts[2]: no row 10 in setting/beasts ConstInfo.野兽表",
          ContainsRegex("spells/c.cfg:2: .*unknown getter OP.Manna"),
          ContainsRegex("spells/c.cfg:3: .*no row 32 in setting/charms"),
          HasSubstr("beasts.cfg:2: Dps: ")));
}

TEST_F(RowTest, CheckTellsOfAFolderThatAFileHides) {
  Write("spells", "[2] = { Name = 'b' }");
  Write("spells/a", "[1] = { Name = 'a' }");
  EXPECT_THAT(setting().CheckTables(), ElementsAre(HasSubstr("spells/a.cfg:1: not read")));
}

TEST_F(RowTest, CheckTellsOfAPartWithoutRows) {
  Write("charms", "Info = {}");
  EXPECT_THAT(setting().CheckTables(),
              ElementsAre("script/setting/charms.cfg:1: Info: has no rows"));
}

TEST_F(RowTest, MistakeInPlayCostsOnlyItsRowOrItsFile) {
  Write("spells/a", "[1] = { Name = 'a', Charm = 99 }, [2] = { Name = 2 }");
  Write("spells/b", "[3] = { Name = ");
  Write("weather", "Wind = 'strong', Rain = 4");
  EXPECT_EQ(SpellRow::kTable.Size(), 1u);
  EXPECT_FALSE(SpellRow::kTable.At(1).Charm.Find());
  EXPECT_EQ(WeatherRow::kTable->Wind, 1);
  EXPECT_EQ(WeatherRow::kTable->Rain, 4);
  EXPECT_THAT(log, ElementsAre(HasSubstr("b.cfg:1: "), HasSubstr("a.cfg:1: [2].Name: expected a"),
                               HasSubstr("weather.cfg:1: Wind")));
}

TEST_F(RowTest, RowIsMadeWhenItIsAskedForAndAWalkKeepsTheOrder) {
  Write("spells", "[5] = { Name = 'a' }, [4] = { Name = 2 }, [3] = { Name = 'b' }");
  const SpellRow* const asked = SpellRow::kTable.Find(3);
  EXPECT_EQ(asked->name, "b"_n);
  EXPECT_THAT(log, IsEmpty());
  std::vector<const SpellRow*> rows;
  for (const SpellRow& row : SpellRow::kTable) rows.push_back(&row);
  EXPECT_THAT(rows, ElementsAre(SpellRow::kTable.Find(5), asked));
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(RowTest, FileIsReadWhenItsRowIsAsked) {
  Write("lairs/12", "Beasts = 9");
  Write("lairs/cave", "Beasts = true");
  Write("weather", "");
  const LairRow* const lair = LairRow::kTable.Find(12);
  EXPECT_EQ(lair->Beasts.at(0).Int(), 9);
  EXPECT_FALSE(LairRow::kTable.Find("den") || LairRow::kTable.Find("../weather"));
  EXPECT_THAT(log, IsEmpty());
  EXPECT_EQ(LairRow::kTable.Size(), 1u);
  EXPECT_EQ(&*LairRow::kTable.begin(), lair);
  EXPECT_EQ(log.size(), 1u);
}

TEST_F(RowTest, RowsOutliveAReload) {
  Write("spells", "[1] = { Name = 'old' }");
  const SpellRow& old = SpellRow::kTable.At(1);
  Write("spells", "[1] = { Name = 'new' }");
  setting().OnReload();
  EXPECT_EQ(SpellRow::kTable.At(1).name, "new"_n);
  EXPECT_EQ(old.name, "old"_n);
}

TEST_F(RowTest, EachKindReadsItsForms) {
  EXPECT_THAT(Read<std::vector<Element>>("{ 'ice', 0 }"), ElementsAre(Element::Ice, Element::Fire));
  EXPECT_THAT(Read<std::vector<bool>>("{ 0, 1, false }"), ElementsAre(false, true, false));
  EXPECT_THAT(Read<std::set<int>>("{ 3, 1 }"), ElementsAre(1, 3));
  EXPECT_THAT((Read<std::pair<std::string, float>>("{ 'a', 0.5 }")), Pair("a", 0.5f));
  EXPECT_THAT((Read<std::array<int, 2>>("{ 4, 5 }")), ElementsAre(4, 5));
  EXPECT_THAT(Read<OneOrList<int>>("{ 1, 2 }"), ElementsAre(1, 2));
  EXPECT_THAT(Read<OneOrList<Vec2>>("{ 1, 2 }"), ElementsAre(Vec2{1, 2}));
  EXPECT_THAT(Read<OneOrList<Vec3>>("{ { 1, 2, 3 } }"), ElementsAre(Vec3{1, 2, 3}));
  EXPECT_EQ(Read<OneOrList<WeatherRow>>("{ Wind = 3 }").at(0).Wind, 3);
  EXPECT_EQ(Read<std::vector<WeatherRow>>("{ {}, storm = { Wind = 3 } }").at(1).Wind, 3);
  EXPECT_EQ(Read<NameMap<std::optional<int>>>("{ a = 2 }")["a"], 2);
  EXPECT_EQ(Read<std::shared_ptr<const WeatherRow>>("{}")->Rain, 2);
}

TEST_F(RowTest, EachKindRefusesTheOthers) {
  const std::pair<std::string, const char*> cases[] = {
      {Refusal<bool>("2"), "it: expected true or false, not 2"},
      {Refusal<int>("1.5"), "it: expected a whole number, not 1.5"},
      {Refusal<std::uint8_t>("256"), "it: 256 is out of range"},
      {Refusal<double>("'7'"), "it: expected a number, not \"7\""},
      {Refusal<Element>("2"), "it: expected \"fire\" or \"ice\", not 2"},
      {Refusal<Vec3>("{ 1, 2 }"), "it: expected a list of 3"},
      {Refusal<std::vector<int>>("{ a = 1 }"), "it: a: expected an entry without a name"},
      {Refusal<std::map<int, int>>("{ a = 1 }"),
       "it: a: unknown field, or a wrong key: expected a whole number, not \"a\""},
      {Refusal<WeatherRow>("5"), "it: expected a table, not 5"},
      {Refusal<WeatherRow>("{ Snow = 1 }"), "it: Snow: unknown field"},
  };
  for (const auto& [refusal, expected] : cases) EXPECT_EQ(refusal, expected);
}

}  // namespace
