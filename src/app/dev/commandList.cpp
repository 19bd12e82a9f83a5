#include "app/dev/commandList.h"

#include <algorithm>
#include <string>

#include "app/dev/devTools.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/combatConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/stageFrames.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/guide/guideMgr.h"
#include "host/gui/label.h"
#include "record/messageMgr.h"
#include "screen/view/uiMgr.h"

namespace {

// ---- What the client does itself

void LogSceneObjects() {
  if (!Cur3DScene()) return;
  Cur3DScene()->GetFighterMap().Walk([](const clsBaseSceneObj& fighter) {
    const Value name = fighter.GetByName("Name"_n);
    host().app.Log(fighter.GetType().Str() + '\t' + (name ? name.ToText() : "0"));
  });
}

// Turns the first kind of nodes over, and the others with it.
void Flip(unsigned first, unsigned others = 0) {
  unsigned& nodes = host().render.FindStage("main"_n)->nodes;
  nodes& first ? nodes &= ~(first | others) : nodes |= first | others;
}

void Flip(bool DebugFlags::*flag) { DEBUG_FLAG().*flag = !(DEBUG_FLAG().*flag); }

void UpdateScene(bool on) {
  if (Cur3DScene()) Cur3DScene()->StartUpdate(on);
}

clsGuideMgr& guides() { return dynamic_cast<clsGuideMgr&>(guide()); }

struct Action {
  Name name;
  void (*run)();
  void (*runWith)(const std::vector<int>& numbers) = nullptr;  // that stand behind its name
};

const Action kActions[] = {
    {"FlipFps", [] { host().app.ShowFps(devTools().showsFps = !devTools().showsFps); }},
    {"Stop", [] { global().IsStop = true; }},
    {"LogSceneObjects", LogSceneObjects},
    {"FlipTerrain", [] { host().world.shown.terrain = !host().world.shown.terrain; }},
    {"FlipEffects", [] { Flip(Render::Effect); }},
    {"FlipActors", [] { Flip(Render::Actor); }},
    {"FlipEntities", [] { Flip(Render::Entity, Render::Primitive); }},
    {"StartProfiler", [] { global().profiler.Start(); }},
    {"StopProfiler", [] { global().profiler.Stop(); }},
    {"DumpProfiler", [] { host().files.Write("profile.txt", global().profiler.Report()); }},
    {"LogBadges", [] { RedDotMgr().LogCheckInfos(); }},
    {"ShowResult",
     [] {
       if (CurBattle()) CurBattle()->frames().ShowResult(true);
     }},
    {"FinishStage", [] { for_maker().Call("c_finish_stage_gm"_n); }},
    {"FlipSound", [] { host().audio.Pause(Audio::kAll, !host().audio.IsPaused(Audio::kAll)); }},
    {"FlipMusic", [] { host().audio.PauseMusic(!host().audio.MusicPaused()); }},
    {"ShowControl", [] { DEBUG_FLAG().SHOWCONTROL = true; }},
    {"HideControl", [] { DEBUG_FLAG().SHOWCONTROL = false; }},
    {"LocalPerformance", [] { global().IsLocalPerformance = true; }},
    {"NoLocalPerformance", [] { global().IsLocalPerformance = false; }},
    {"FlipDamageLog", [] { Flip(&DebugFlags::DAMAGELOG); }},
    {"FlipAttacks", [] { Flip(&DebugFlags::PAUSEATK); }},
    {"FlipMinds", [] { Flip(&DebugFlags::PAUSEAI); }},
    {"FlipAiSkills", [] { Flip(&DebugFlags::NOAISKILL); }},
    {"FlipBattle", [] { Flip(&DebugFlags::PAUSEUPDATE); }},
    {"FlipHitNumbers", [] { Flip(&DebugFlags::HITNUM); }},
    {"FlipBossBars", [] { Flip(&DebugFlags::HPBAR); }},
    {"FlipMoveTips", [] { Flip(&DebugFlags::ZHAOSHI); }},
    {"NoSkillCd", [] { DEBUG_FLAG().NOSKILLCD = true; }},
    {"StopAllAi",
     [] {
       if (CurBattle()) CurBattle()->ai.StopAllAi();
     }},
    {"ResumeAllAi",
     [] {
       if (CurBattle()) CurBattle()->ai.ResumeAllAi();
     }},
    {"PrintCallOut", [] { callout().PrintCallOut(false); }},
    {"StopUpdate", [] { UpdateScene(false); }},
    {"StartUpdate", [] { UpdateScene(true); }},
    {"FlipGuides",
     [] {
       guides().GMSkipGuide = !guides().GMSkipGuide;
       guides().ResetAllGuides();
     }},
    {"TestSetCurGuideId", nullptr,
     [](const std::vector<int>& ids) { guides().TestSetCurGuideId(ids); }},
    {"TestResetGuideId", [] { guides().TestResetGuideId(); }},
    {"TestResetAllGuide", [] { guides().TestResetAllGuide(); }},
    {"FlipAsync", [] { global().ForceUseAsync = !global().ForceUseAsync; }},
};

// ---- The list

struct GmRow {
  static const RowTable<GmRow> kTable;

  void Read(RowReader& in) {
    in.Key(Index);
    REQUIRED_FIELDS(in, Name, Func);
    if (!IsForServer() && !FindAction()) in.Complain("Func", "no command of the client: " + Func);
  }
  bool IsForServer() const { return Func.starts_with('$'); }
  const Action* FindAction() const {
    const ::Name name = Func.substr(0, Func.find(' '));
    const Action* const action = std::ranges::find(kActions, name, &Action::name);
    return action == std::end(kActions) ? nullptr : action;
  }
  void Run() const {
    if (IsForServer()) return for_caller().Send("s_wizcmd"_n, {Func});
    const Action& action = *FindAction();
    if (!action.runWith) return action.run();
    std::vector<int> numbers;
    for (const auto& [place, number] : ReadLiteral(Func.substr(action.name.Text().size()))) {
      numbers.push_back(number.Int());
    }
    action.runWith(numbers);
  }

  int Index = 0;
  std::string Name, Func;  // "$item 45001,10" goes to the server as it stands
};

const RowTable<GmRow> GmRow::kTable("setting/base_gm_cfg", "GmList");

void FillGmView(clsCompBaseUI& view, const Args&) {
  Table entries;
  for (const GmRow& row : GmRow::kTable) {
    entries.Push(Table{{"Index", row.Index}, {"Name", row.Name}});
  }
  view.FillList("List"_n, "dev/command", entries, [](clsCompBaseUI& item, const Value& entry) {
    item.OnClick("Btn"_n, [index = entry["Index"_n]] { GmRow::kTable.At(index).Run(); });
  });
  view.OnClick("BuffBtn"_n, [&view] {
    const Name name(text::trim_typed(view.Comp<Edit>("BuffEdit"_n).GetText()));
    const int buff = BuffRow::Name2Id(name);
    if (buff == 0) return MessageMgr().ShowMessage("没有这个名字的状态", clsMessageMgr::kToast);
    if (clsBaseFighter* const hero = HeroFighter()) hero->GetBuffMgr().AddBuff(buff);
  });
}

}  // namespace

void OfferGmView() { uiMgr().Offer("GmView"_n, "dev/commands", FillGmView); }
