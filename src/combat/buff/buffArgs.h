#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/table.h"
#include "screen/scene/sceneObj.h"

class RowReader;

// What comes with a buff when it is added:
//
//   AddBuff(1020, {.CasterFid = uid, .Param1 = "Mercenary"_n});
struct BuffArgs {
  void Read(RowReader& in);       // only the table check minds keys that it does not know
  void Take(const Value& table);  // its keys win; anything but a table changes nothing

  // As the request s_add_buff carries them.
  Table ToSource() const;
  static BuffArgs FromSource(const Value& sent);

  Value& Param(int number);  // 1 to 6
  std::optional<int> NamedLevel() const;  // of a source that tells nothing else
  // In messages the parameters are one text, parted by commas, and whom it works on follows them.
  std::string JoinParams() const;
  // The same for another client or the server. A level that the adder has chosen travels as that
  // of such a source.
  std::string TellParams() const;
  void SplitParams(std::string_view joined);

  ObjUid CasterFid = 0;
  // The kind of source ("Skill", "AISkill", "Missile" ...) and two values that tell which it is.
  // A gauge keeps its value and its most in the next two.
  Value Param1 = {}, Param2 = {}, Param3 = {}, Param4 = {}, Param5 = {}, Param6 = {};
  int SkillId = 0;
  std::optional<int> Level = {};                   // none = that of the source
  std::optional<double> Life = {}, Interval = {};  // seconds, in place of the row's
  int MergeCount = 1;

  // For the hooks.
  std::vector<ObjUid> ObjList = {};  // whom it works on
  Value TalentValue = 0;             // a number or a list
  Value ExtraArgs = {};              // a list
  double DamagePercent = 0, DefenceValue = 0, DefencePercent = 0;
  double AbsorbValue = 0;  // points that its shield has left
  double FollowDis = 0;
};

// What a rule writes of them: { TalentValue = 30 }.
struct BuffValues {
  void Read(RowReader& in);
  operator const Value&() const { return written; }

  Value written;
};

// A parameter that has come in a message is a text. None if it is no number either way.
std::optional<double> ParamNumber(const Value& param);
