// The commands by which developers help themselves: "$item 45001,10". A count of a currency is
// money, and one of experience makes the hero rise.

#include <algorithm>
#include <string>
#include <vector>

#include "base/envConst.h"
#include "base/tableText.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "link/wire.h"
#include "record/item/itemRow.h"
#include "record/objdata.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practiceServer.h"
#include "sim/sharedStage.h"

namespace {

// What follows the command's name. A word that is no whole number above 0 leaves nothing.
std::vector<int> NumbersOf(std::string_view words) {
  std::vector<int> numbers;
  for (const std::string& word : text::split(words, ",")) {
    const int number = text::ToNumber(text::trim(word)).Int();
    if (number <= 0) return {};
    numbers.push_back(number);
  }
  return numbers;
}

bool GiveItems(Account& me, const std::vector<int>& numbers) {
  constexpr int kMostItems = 999;
  if (numbers.size() != 2 || !ItemRow::Find(numbers[0])) return false;
  if (numbers[1] > kMostItems && objdata::CurrencyOf(numbers[0]).Empty()) return false;
  me.Give(numbers[0], numbers[1]);
  return true;
}

bool RaiseLevel(Account& me, const std::vector<int>& numbers) {
  if (numbers.size() != 1 || !objdata::GetLevelCfg(numbers[0])) return false;
  double exp = -me.Get("Exp"_n);
  for (int level = me.role["Level"_n].Int(); level < numbers[0]; ++level) {
    exp += objdata::GetLevelCfg(level)["LevelExp"_n].Number();
  }
  if (exp > 0) me.AddExp(exp);
  return exp > 0;
}

// A chapter, and perhaps the only cut-scene that is to begin there.
bool GoIntoStory(Account& me, const std::vector<int>& numbers) {
  if (numbers.empty() || numbers.size() > 2) return false;
  return VisitChapter(me, numbers[0], numbers.size() > 1 ? numbers[1] : 0);
}

// Whatever its kind, and without the price or the tries of its own way.
bool GoIntoStage(Account& me, const std::vector<int>& numbers) {
  const StageRow* const stage = numbers.size() == 1 ? StageRow::kTable.Find(numbers[0]) : nullptr;
  if (stage) EnterStage(me, *stage);
  return stage;
}

bool FillWallet(Account& me, const std::vector<int>& numbers) {
  if (numbers.size() != 1) return false;
  AddYuan(me, numbers[0]);
  return true;
}

// Where the server sees everybody and everything: marks in the scene, until it is left.
bool MarkPlaces(Account& me, const std::vector<int>& /*numbers*/) {
  const bool isShared = me.run && me.run->shared;
  const SimScene* const scene = isShared ? &me.run->shared->Scene() : me.Town();
  if (!scene) return false;
  for (const auto& [uid, object] : scene->AllSceneObjs()) {
    const double x = object["X"_n].Number(), z = object["Y"_n].Number();
    me.Send("c_debug_draw_pos"_n, {uid, wire::Milli(x), wire::Milli(z), 0});
  }
  return true;
}

// Of the monsters in stages that the client runs; without a number it is again as it was.
bool SetStageLevel(Account& me, const std::vector<int>& numbers) {
  me.Send("c_stage_set_lv"_n, {numbers.empty() ? 0 : numbers[0]});
  return numbers.size() <= 1;
}

struct Command {
  std::string_view name;
  bool (*run)(Account& me, const std::vector<int>& numbers);
};
constexpr Command kCommands[] = {{"$item", GiveItems},    {"$cloneitem", GiveItems},
                                 {"$level", RaiseLevel},  {"$stage", GoIntoStage},
                                 {"$story", GoIntoStory}, {"$yuan", FillWallet},
                                 {"$places", MarkPlaces}, {"$stagelv", SetStageLevel}};

void s_wizcmd(Account& me, const std::string& Cmd) {
  if (EnvConst().IsRelease()) return;
  const std::size_t blank = std::min(Cmd.find(' '), Cmd.size());
  const std::string_view name = std::string_view(Cmd).substr(0, blank);
  bool isDone = false;
  for (const Command& command : kCommands) {
    if (command.name == name) isDone = command.run(me, NumbersOf(Cmd.substr(blank)));
  }
  const Table reply{{"Cmd", Cmd}, {"Value", Cmd + (isDone ? " 完成" : " 无法执行")}};
  me.Send("c_wizcmd_ret"_n, {table::serialize(reply)});
}

}  // namespace

void AnswerWizard(PracticeServer& server) { ANSWER(s_wizcmd); }
