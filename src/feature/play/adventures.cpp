#include "feature/play/adventures.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/team/team.h"
#include "record/userMgr.h"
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

bool AdventureRules::Has(int StageId) const {
  return std::ranges::count(Stages, Id<StageRow>(StageId)) > 0;
}

Reward ThanksOf(int companion) { return {FragmentOf(companion), 4}; }

namespace {

// What the server tells of them.
class AdventureRecord : public Module {
 public:
  AdventureRecord() {
    KEEP(c_adventure_stage_info, told.DoubleRewardTimes, told.LastJoinTime);
    KEEP(c_adventure_stage_list, told.AdventureList);
    clsForMaker& on = for_maker();
    on.Install("c_adventure_stage_del", [this](int Index) {
      Table& open = told.AdventureList;
      for (std::size_t i = open.Count(); i >= 1; --i) {
        if (open[i]["Index"_n] == Index) open.RemoveAt(i);
      }
    });
    on.Install(
        "c_adventure_stage_create_room",
        [](int Index, const std::string& /*Name*/, const Value& /*Fighting*/,
           const Value& /*View*/) { UserMgr().DispatchEvent("SetAdventureIndex"_n, {Index}); });
  }
  void ClearData() override { told = {}; }

  struct Told {
    int DoubleRewardTimes = 0;
    double LastJoinTime = 0;
    Table AdventureList;
  } told;
};

const AdventureRecord::Told& ToldOfAdventures() {
  return Client::Current().Get<AdventureRecord>().told;
}

Name KeyOfNotice(const Value& index) { return Const::NOTICE_ADVENTURE + index.ToText(); }

void AskForHelp(int companion) {
  const auto& prompt = global().ViewerShared_Prompt;
  if (!prompt) return;
  const Reward thanks = ThanksOf(companion);
  const bool isDouble = ToldOfAdventures().DoubleRewardTimes > 0;
  prompt->AddAlertMsg(
      text::Format("%s在附近被人围攻，要去帮忙吗？#r谢礼：%s×%d",
                   {NameOfCompanion(companion), thanks.item->name, thanks.Amount * (isDouble + 1)}),
      {.CallBack = [companion] { TeamMgr().ShowTeamView(0, 0, companion); },
       .CallBackFunc2 = [] {},
       .BtnName1 = "前往",
       .BtnName2 = "稍后"});
}

void ShowNotices() {
  for (const auto& [place, adventure] : OpenAdventures()) {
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

const Table& OpenAdventures() { return ToldOfAdventures().AdventureList; }

// Icons in the city, which lead to a team room.
void AddAdventures(Client& client) {
  client.Add<AdventureRecord>();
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
