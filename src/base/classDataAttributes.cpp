#include <algorithm>
#include <cctype>
#include <utility>

#include "base/classData.h"
#include "base/client.h"
#include "base/clsCoreObj.h"
#include "base/rule/formulaRule.h"
#include "base/setting.h"
#include "core/tableTools.h"

namespace {

FormulaRule FormulaOrFail(const std::string& text, const std::string& failure) {
  try {
    return ParseFormula(text);
  } catch (const AssertError& error) {
    if (setting().IsChecking()) return {};  // CheckFormulas tells of it, with its line
    host().app.Log(error.what());
    Fail(failure);
  }
}

AttrRule MissingKey(Name name) {
  return [name](clsCoreObj&) -> Value { Fail("缺少关键属性值:" + name.Str()); };
}

AttrRule RuleOf(Name name, const Value& entry) {
  const Value constant = entry["Const"_n];
  if (!constant.IsNothing()) return [constant](clsCoreObj&) { return constant; };

  const Value formula = entry["Formula"_n];
  if (!formula.IsNothing()) {
    const std::string text = formula.ToText();
    return [rule = FormulaOrFail(text, text)](clsCoreObj& object) {
      FormulaContext context{&object};
      return rule(context);
    };
  }

  const Name sheet = entry["SheetName"_n].AsName();
  const Name keyName = entry["KeyName"_n].AsName();
  if (sheet.Empty() || keyName.Empty()) return [](clsCoreObj&) { return Value(); };
  return [=](clsCoreObj& object) {
    const Value key = object.GetByName(keyName);
    return object.Data().ConstInfo[sheet][key][name];
  };
}

// The key of its row, or the words of its formula.
std::vector<Name> SourcesOf(const Value& entry) {
  if (const Value& keyName = entry["KeyName"_n]) return {keyName.AsName()};
  const auto isLetter = [](unsigned char c) { return std::isalnum(c) || c == '_' || c > 127; };
  const std::string_view formula = entry["Formula"_n].Text();
  std::vector<Name> words;
  for (auto end = formula.begin(); end != formula.end();) {
    const auto begin = std::find_if(end, formula.end(), isLetter);
    end = std::find_if_not(begin, formula.end(), isLetter);
    if (begin != end) words.emplace_back(std::string_view(begin, end));
  }
  return words;
}

}  // namespace

void ClassData::InitBySettingFile(Name FilePath, Name KeyName, bool IsNotMerge) {
  const Value file = setting().Get(FilePath);
  if (!file) Fail("加载属性配置表失败:" + FilePath.Str());
  const std::pair<Value&, Value> parts[] = {{File, file},
                                            {ConstInfo, file["ConstInfo"_n]},
                                            {AttributeCounter, file["AttributeCounter"_n]},
                                            {Name2Atr, file["Name2Atr"_n]},
                                            {RelationAttr, file["RelationAttr"_n]}};
  for (const auto& [own, loaded] : parts) {
    if (!IsNotMerge) {
      own = loaded;
      continue;
    }
    if (!own) own = Table();
    table::merge_ex(own, loaded);
  }

  const Value groups = file["Attribute"_n];
  DeclareGroup(groups["BaseAtr"_n], SaveVars, KeyName, "加载基础属性错误");
  DeclareGroup(groups["BuildAtr"_n], TmpResetVars, {}, "加载查表属性错误");
  DeclareGroup(groups["TempAtr"_n], TmpVars, {}, "加载临时属性错误");
  LoadRelations();
  LoadCounterKinds();
}

void ClassData::DeclareGroup(const Value& group, int store, Name KeyName, const char* error) {
  Assert(group.IsNothing() || group.IsTable(), error);
  for (const auto& [key, entry] : group) {
    const Name name = key.AsName();
    AttrRule rule = name == KeyName ? MissingKey(name) : RuleOf(name, entry);
    ClassVar& var = m_Vars[name];
    var.name = name;
    if (!var.HasSlot()) var.fileSlot = m_FileSlots++;
    var.store = store;
    var.rule = std::move(rule);
    var.sources = SourcesOf(entry);
    RegisterEvent(name);
  }
}

// Only computed attributes are ever forgotten, so only they pass a change on.
void ClassData::LoadRelations() {
  NameMap<std::vector<Name>> readers;
  const auto relate = [&](Name source, Name reader) {
    const ClassVar* var = FindVar(reader);
    if (var && var->store == TmpResetVars && FindVar(source)) readers[source].push_back(reader);
  };
  for (const auto& [name, var] : m_Vars) {
    for (const Name source : var.sources) relate(source, name);
  }
  for (const auto& [source, listed] : RelationAttr) {
    for (const auto& [reader, isListed] : listed) relate(source.AsName(), reader.AsName());
  }

  Relations.Clear();
  for (const auto& [source, direct] : readers) {
    std::vector<Name> found{source};
    for (std::size_t i = 0; i < found.size(); ++i) {
      if (!readers.Has(found[i])) continue;
      for (const Name reader : *readers.Find(found[i])) {
        if (!std::ranges::count(found, reader)) found.push_back(reader);
      }
    }
    Relations[source].assign(found.begin() + 1, found.end());
  }
}

void ClassData::LoadCounterKinds() {
  Assert(AttributeCounter.IsNothing() || AttributeCounter.IsTable(), "加载临时属性错误");
  CounterKinds.Clear();
  for (const auto& [key, entry] : AttributeCounter) {
    const Name name = key.AsName();
    const std::string formula = entry["Formula"_n].ToText();
    CounterKinds[name] = std::make_shared<const CounterKind>(CounterKind{
        .name = name,
        .target = entry["Target"_n].AsName(),
        .pri = entry["Pri"_n].Number(),
        .formula = FormulaOrFail(formula, "属性算子公式加载错误:" + name.Str() + "=" + formula),
        .desc = std::string(entry["Desc"_n].Text())});
  }
}
