#include "combat/buff/buffArgs.h"

#include "base/row/rowReader.h"
#include "combat/wire.h"
#include "core/text.h"

namespace {

constexpr std::array kBuffParams{&BuffArgs::Param1, &BuffArgs::Param2, &BuffArgs::Param3,
                                 &BuffArgs::Param4, &BuffArgs::Param5, &BuffArgs::Param6};

}  // namespace

void BuffArgs::Read(RowReader& in) {
  FIELDS(in, CasterFid, Param1, Param2, Param3, Param4, Param5, Param6, SkillId, Level, Life,
         Interval, MergeCount);
  FIELDS(in, ObjList, TalentValue, ExtraArgs, DamagePercent, DefenceValue, DefencePercent,
         AbsorbValue, FollowDis);
  if (!in.IsTableCheck()) in.IgnoreRest();
}

void BuffArgs::Take(const Value& table) {
  if (table.IsTable()) ReadOrFail(table, RowReader::Into(*this), "the values of a buff");
}

Table BuffArgs::ToSource() const {
  return {
      {"CasterFid", CasterFid},
      {"Param1", Param1.Text()},
      {"Params", TellParams()},
      {"Life", wire::Milli(Life.value_or(0))},
      {"Interval", wire::Milli(Interval.value_or(0))},
      {"TalentValue", TalentValue.IsTable() ? TalentValue.AsTable() : Table::List({TalentValue})},
      {"DamagePercent", DamagePercent},
      {"DefenceValue", DefenceValue},
      {"DefencePercent", DefencePercent},
      {"AbsorbValue", AbsorbValue},
      {"ExtraArgs", ExtraArgs.AsTable()}};
}

BuffArgs BuffArgs::FromSource(const Value& sent) {
  const auto number = [&](Name field) { return wire::Bounded(sent[field].Number()); };
  BuffArgs args{.CasterFid = ToObjUid(sent["CasterFid"_n]),
                .DamagePercent = number("DamagePercent"_n),
                .DefenceValue = number("DefenceValue"_n),
                .DefencePercent = number("DefencePercent"_n),
                .AbsorbValue = number("AbsorbValue"_n)};
  args.SplitParams(sent["Params"_n].Text());
  args.Level = args.NamedLevel();
  Table extra;
  for (const auto& [place, value] : sent["ExtraArgs"_n]) extra.Push(wire::Bounded(value.Number()));
  args.ExtraArgs = extra;
  if (number("Life"_n) > 0) args.Life = wire::FromMilli(number("Life"_n));
  if (number("Interval"_n) > 0) args.Interval = wire::FromMilli(number("Interval"_n));
  const Value& talents = sent["TalentValue"_n];
  args.TalentValue = talents[2] ? talents : Value(talents[1].Number());
  return args;
}

void BuffValues::Read(RowReader& in) {
  in.Convert(in.Here(), written);
  if (BuffArgs args; in.IsTableCheck() && written.IsTable()) in.Convert(written, args);
}

Value& BuffArgs::Param(int number) { return this->*kBuffParams.at(number - 1); }

std::optional<int> BuffArgs::NamedLevel() const {
  const std::optional<double> number = ParamNumber(Param2);
  if (!number || (Param1 != "GalaxySkill"_n && Param1 != "Common"_n)) return {};
  return static_cast<int>(*number);
}

std::string BuffArgs::TellParams() const {
  if (!Level || NamedLevel()) return JoinParams();
  return BuffArgs{.Param1 = "Common"_n, .Param2 = *Level, .ObjList = ObjList}.JoinParams();
}

std::string BuffArgs::JoinParams() const {
  std::string joined;
  for (const auto param : kBuffParams) {
    if (!(this->*param).IsNothing()) joined += (this->*param).ToText();
    joined += ',';
  }
  for (const ObjUid uid : ObjList) joined += std::to_string(uid) + ',';
  joined.erase(joined.find_last_not_of(',') + 1);
  return joined;
}

void BuffArgs::SplitParams(std::string_view joined) {
  if (joined.empty()) return;
  for (std::size_t place = 0;; ++place) {
    const std::size_t comma = joined.find(',');
    const std::string_view part = joined.substr(0, comma);
    if (place < kBuffParams.size()) {
      this->*kBuffParams[place] = part;
    } else {
      ObjList.push_back(ToObjUid(text::ToNumber(part)));
    }
    if (comma == std::string_view::npos) return;
    joined.remove_prefix(comma + 1);
  }
}

std::optional<double> ParamNumber(const Value& param) {
  const Value number = param.IsText() ? text::ToNumber(param.Text()) : param;
  return number.IsNumber() ? std::optional(number.Number()) : std::nullopt;
}
