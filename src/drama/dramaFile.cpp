/*
 * Reads the table of commands and the cut-scene files, and holds each record against both the
 * command's row and the function registered for it. GetDramaInfo() loads one file for the player,
 * while CheckDramaFiles() hooks the same Read() methods into the check of the settings. A missing
 * argument does not stop the reading: its message stays in the record until the player gets there.
 * Whether the named actors exist is looked up in a table check only, as that goes through the
 * maps.
 */
#include "drama/dramaFile.h"

#include <algorithm>
#include <set>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "base/setting.h"
#include "core/nameMap.h"
#include "core/text.h"
#include "drama/command/dramaStep.h"
#include "screen/render/audioRow.h"
#include "screen/widget/resRows.h"
#include "world/model/shapeRow.h"

const RowTable<DramaApi> DramaApi::kTable("setting/dramas/drama_cfg", "API");
const RowTable<ChatDialogue> ChatDialogue::kTable("setting/dramas/drama_cfg", "ChatDialogue");
const RowTable<KeyDialogue> KeyDialogue::kTable("setting/dramas/drama_cfg", "KeyDialogue");
const RowTable<SoundDialogue> SoundDialogue::kTable("setting/dramas/drama_cfg", "SoundDialogue");
const RowTable<MonsterDialogue> MonsterDialogue::kTable("setting/dramas/drama_cfg", "Dialogue");

namespace {

// Walks through the people of every map until one fits, so callers should try cheaper tests first.
bool StandsInAMap(const Value& alias) {
  for (const std::string& map : setting().TablesIn("setting/maps")) {
    const Value scene = setting().GetReadable("setting/maps/" + map);
    for (const Name list : {"NpcInfo"_n, "MonsterInfo"_n}) {
      for (const auto& [place, one] : scene[list]) {
        if (one["Alias"_n] == alias) return true;
      }
    }
  }
  return false;
}

// Of a speaker: the hero's, a shape or a picture.
bool IsPortrait(const Value& portrait) {
  if (!portrait || portrait == "" || portrait == "zhujue") return true;
  const Value shape = text::ToNumber(portrait.ToText());
  // Text that reads as a number is looked up among the shapes, other text among the pictures.
  return shape ? ShapeRow::kTable.Find(shape) != nullptr
               : PictureRow::kTable.Find(portrait) != nullptr;
}

// Who is named has to stand in some scene, or to have been made by a command before.
void CheckActors(RowReader& in, const std::vector<DramaRecord>& records) {
  // These are compared with the whole description of a parameter, so rewording one in the API
  // table ends its check. For portraits a part of the description is enough.
  static const std::set<std::string_view> kActors{"角色名称", "剧情中名字",   "怪物名称(剧情名)",
                                                  "目标名称", "参考目标名称", "圆心参考名称"};
  // Counted from 0, so this is Arg5.
  constexpr std::size_t kAliasOfNew = 4;
  NameMap<bool> made;
  made["zhujue"_n] = true;
  for (std::size_t i = 0; i < records.size(); ++i) {
    const auto& [name, IsBlock, args, lacks] = records[i];
    // Names are added in the order of the records: a command that names somebody who is created
    // further down is still a mistake.
    if (name == "创建Npc"_n || name == "创建怪物"_n) made[args[kAliasOfNew].AsName()] = true;
    const DramaApi* const api = DramaApi::kTable.Find(name);
    // A row may describe no more parameters than args has places, or at() throws. Without a row
    // there is nothing to compare.
    for (std::size_t arg = 0; api && arg < api->ParamDesc.size(); ++arg) {
      const Value& alias = args.at(arg);
      if (api->ParamDesc[arg].find("头像资源") != std::string::npos && !IsPortrait(alias)) {
        in.Complain(i + 1, "no portrait " + alias.ToText());
      }
      if (!alias.IsText() || !kActors.contains(api->ParamDesc[arg])) continue;
      if (made.Has(alias.AsName()) || StandsInAMap(alias)) continue;
      in.Complain(i + 1, "nobody is called " + alias.ToText());
    }
  }
}

}  // namespace

void DramaApi::Read(RowReader& in) {
  FIELDS(in, ParamDesc, ParamType, Missing);
  // The functions have to be in the book before this table is read.
  if (!Book<DramaStep>().Has(in.Key())) in.Complain("no function carries it out");
}

void ChatDialogue::Read(RowReader& in) {
  in.Key(id);
  in.Convert(in.Here(), text);
  CheckHeroName(in);
}
void KeyDialogue::Read(RowReader& in) { in.Convert(in.Here(), key); }
void SoundDialogue::Read(RowReader& in) { in.Convert(in.Here(), sound); }
void MonsterDialogue::Read(RowReader& in) {
  in.Convert(in.Here(), text);
  CheckHeroName(in);
}

// An unknown command still has its arguments read, but not checked.
void DramaRecord::Read(RowReader& in) {
  REQUIRED_FIELDS(in, name);
  FIELDS(in, IsBlock);
  const DramaApi* const api = DramaApi::kTable.Find(name);
  const RuleEntry* const command = Book<DramaStep>().Entries().Find(name);
  if (!api || !command) in.Complain("unknown command " + name.Str());
  for (std::size_t i = 0; i < args.size(); ++i) {
    const Value key = "Arg" + std::to_string(i + 1);
    in.Field(key, args[i]);
    // Arguments beyond the function's parameters are kept without a check.
    if (!api || !command || i >= command->parameters.size()) continue;
    const RuleParameter& parameter = command->parameters[i];
    // With LeastArguments() at 2, a missing Arg2 is a mistake and a missing Arg3 is not. A flag
    // may be left out anywhere.
    const bool isNeeded = i < command->LeastArguments() && !parameter.optional &&
                          parameter.type.kind != RuleType::Kind::Bool;
    if (!args[i].IsNothing()) {
      if (parameter.convert) {
        parameter.convert(in, key, args[i]);
      } else if (!args[i].IsNumber()) {
        in.Complain(key, "expected a number");
      }
    } else if (isNeeded) {
      // The first missing argument settles the message, and later ones leave it as it is. The
      // row's own wording goes before the general one.
      if (lacks.empty()) lacks = api->Missing.empty() ? key.ToText() + " is missing" : api->Missing;
      in.Complain(lacks);
    }
  }
}

void DramaFile::Read(RowReader& in) {
  in.Field("NotAllowSkip"_n, NotAllowSkip);
  // Records are numbered from 1, and the first number without one ends the list. Each round starts
  // with an empty record, so no argument is carried over from the one before.
  for (DramaRecord record; in.Field(records.size() + 1, record); record = {}) {
    records.push_back(record);
  }
  if (in.IsTableCheck()) CheckActors(in, records);
}

std::optional<DramaFile> GetDramaInfo(const std::string& DramaName) {
  // The server says which, and what a table is asked for by stays in memory.
  if (std::ranges::count(setting().TablesIn("setting/dramas"), DramaName) == 0) return {};
  const std::string path = "setting/dramas/" + DramaName;
  RowReader in;
  DramaFile file;
  in.Enter({}, setting().GetReadable(path), RowReader::Into(file));
  // No records alone is not a failure: a file that can be read but holds none comes back as an
  // empty cut-scene, which ends as soon as it begins.
  const bool isBroken = file.records.empty() && !setting().Get(path);
  return isBroken ? std::nullopt : std::optional(file);
}

void CheckDramaFiles() {
  setting().AddCheck("setting/dramas", [](const Table& table, const Setting::Complain& complain) {
    if (table["API"_n]) return;  // the commands themselves
    RowReader in(setting().IsChecking());
    DramaFile file;
    in.Enter({}, table, RowReader::Into(file), false);
    for (RowReader::Mistake& mistake : in.mistakes) complain(mistake.keys, mistake.text);
    // These can be judged only after the reading, and an empty text means that nothing is wrong.
    for (RowReader::Mistake& mistake : in.lateChecks) {
      const std::string text = mistake.late();
      if (!text.empty()) complain(mistake.keys, text);
    }
  });
}
