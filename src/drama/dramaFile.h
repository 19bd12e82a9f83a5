#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"

struct AudioRow;

// A command of the cut-scenes, for their editor. The function of that name carries it out.
struct DramaApi {
  static const RowTable<DramaApi> kTable;
  void Read(RowReader& in);

  std::vector<std::string> ParamDesc;
  std::vector<Name> ParamType;  // "string", "number", "boolean", "number2", "number3"
  std::string Missing;          // what is said of a record that lacks what it needs
};

// A line that somebody says, the key that does what it asks for, and the voice that says it.
struct ChatDialogue {
  static const RowTable<ChatDialogue> kTable;
  void Read(RowReader& in);

  std::string text;
  int id = 0;
};
struct KeyDialogue {
  static const RowTable<KeyDialogue> kTable;
  void Read(RowReader& in);

  std::string key;
};
struct SoundDialogue {
  static const RowTable<SoundDialogue> kTable;
  void Read(RowReader& in);

  Id<AudioRow> sound;
};
// What monsters may say. "$NAME$" stands for the hero's name.
struct MonsterDialogue {
  static const RowTable<MonsterDialogue> kTable;
  void Read(RowReader& in);

  std::string text;
};

struct DramaRecord {
  void Read(RowReader& in);

  Name name;             // of the command
  bool IsBlock = false;  // the next one waits for its end
  std::array<Value, 15> args;
  std::string lacks;  // what is said of it, if something is missing
};

// A cut-scene, a file below setting/dramas/: { NotAllowSkip = true, { Name = "延迟", Arg1 = 30 } }.
struct DramaFile {
  void Read(RowReader& in);

  std::vector<DramaRecord> records;
  bool NotAllowSkip = false;
};

// With its mistakes, which the player tells when it comes to them. None if there is no such file,
// or none that can be read.
std::optional<DramaFile> GetDramaInfo(const std::string& DramaName);
// Holds every cut-scene against the commands when its file is read.
void CheckDramaFiles();
