#include "feature/play/adventures.h"

#include "base/const.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/row/rowReader.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/team/team.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/sceneUnitMgr.h"

const OneRow<AdventureRules> AdventureRules::kTable("setting/const_cfg", "ADVENTURE_CONST");

void AdventureRules::Read(RowReader& in) {
  in.Required("ADVENTURE_STAGE_CLOD_DOWN_TIME", Seconds);
  in.Required("ADVENTURE_STAGE_DOUBLE_MAX_REWARD_TIMES", Doubles);
  in.Required("ADVENTURE_STAGE_PROBABILITY", Percent);
  in.Required("ADVENTURE_STAGE_TASK_TYPE", Quests);
  in.Required("ADVENTURE_STAGE_LEVEL_RANGE", Levels);
  in.Required("ADVENTURE_STAGE_IDS", Stages);
  in.IgnoreRest();
  if (Levels.size() != Stages.size()) in.Complain("each range of levels needs a stage");
}

const StageRow* AdventureRules::StageAt(int level) const {
  for (std::size_t i = 0; i < Levels.size(); ++i) {
    if (Levels[i].front() <= level && level <= Levels[i].back()) return Stages[i].Find();
  }
  return nullptr;
}

Reward ThanksOf(int companion) { return {FragmentOf(companion), 4}; }

namespace {

Name KeyOfNotice(const Value& index) { return Const::NOTICE_ADVENTURE + index.ToText(); }

void AskForHelp(int companion) {
  const auto& prompt = global().ViewerShared_Prompt;
  if (!prompt) return;
  const Reward thanks = ThanksOf(companion);
  const bool isDouble = StageRecords().told.DoubleRewardTimes > 0;
  prompt->AddAlertMsg(
      text::Format("%s在附近被人围攻，要去帮忙吗？#r谢礼：%s×%d",
                   {NameOfCompanion(companion), thanks.item->name, thanks.Amount * (isDouble + 1)}),
      {.CallBack = [companion] { TeamMgr().ShowTeamView(0, 0, companion); },
       .CallBackFunc2 = [] {},
       .BtnName1 = "前往",
       .BtnName2 = "稍后"});
}

void ShowNotices() {
  for (const auto& [place, adventure] : StageRecords().told.AdventureList) {
    const Name key = KeyOfNotice(adventure["Index"_n]);
    const double end = adventure["EndTime"_n].Number();
    SceneUnitMgr().AddNoticeUnit(
        key, {.IconRes = "消息图标_奇遇",
              .name = "奇遇",
              .EndTime = end,
              .Callback = [companion = adventure["Index"_n].Int()] { AskForHelp(companion); }});
    TimeMgr().AddClock(key, {}, end);
  }
}

}  // namespace

// Icons in the city, which lead to a team room.
void AddAdventures(Client&) {
  UserHub().AddEvent("adventures", {"c_adventure_stage_list"},
                     [](const Raised&) { ShowNotices(); });
  UserHub().AddEvent("adventures ended", {"c_adventure_stage_del"}, [](const Raised& event) {
    SceneUnitMgr().RemoveNoticeUnit(KeyOfNotice(event[0]));
  });
  EventMgr().AddEvent("adventures", {"TIME_CLOCK_UPDATE"}, [](const Raised& clock) {
    const Name key = clock[0].AsName();
    if (key.Text().starts_with(Const::NOTICE_ADVENTURE)) SceneUnitMgr().RemoveNoticeUnit(key);
  });
}
