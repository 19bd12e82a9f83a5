#include "feature/quest/npcTalk.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "feature/quest/taskMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/fontStyle.h"
#include "world/object/clsSceneObj.h"
#include "world/object/findPathMgr.h"
#include "world/object/ground.h"
#include "world/overhead/titleNpcComp.h"

// Steps by name; the first is "开始".
struct NpcMenuRow {
  static const RowTable<NpcMenuRow> kTable;
  void Read(RowReader& in) {
    in.Rest(steps);
    if (!in.IsTableCheck()) return;  // such an answer ends the talk
    for (const auto& [name, step] : steps) {
      for (const Option& option : step.Options) {
        if (option.Next.empty() || steps.contains(option.Next)) continue;
        in.Complain(name + " leads to no step " + option.Next);
      }
    }
  }

  struct Option {
    void Read(RowReader& in) {
      REQUIRED_FIELDS(in, Text);
      FIELDS(in, Next, Opens);
    }
    std::string Text;
    std::string Next;  // step
    ViewCall Opens;
  };
  struct Step {
    void Read(RowReader& in) { REQUIRED_FIELDS(in, Text, Options); }
    std::string Text;
    std::vector<Option> Options;
  };
  std::map<std::string, Step> steps;
};

namespace {

constexpr double kTalkRange = 200;

// A line of small talk.
struct ChatRow {
  static const RowTable<ChatRow> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, Weight, ChatContent); }

  int Weight = 1;
  std::string ChatContent;
};

// What an NPC has for those who talk to it.
struct NpcTalkRow {
  static const RowTable<NpcTalkRow> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, Name);
    FIELDS(in, UIView, FuncId, MenuName, DefaultMenu, ClickNotTurn);
    in.CheckLater("UIView", [view = UIView] {
      return view.Empty() || uiMgr().Has(view) ? "" : "no window " + view.Str();
    });
    in.IgnoreRest();
  }

  std::string Name;
  ::Name UIView;  // its own window
  Id<FuncOpenRow> FuncId;
  Id<NpcMenuRow> MenuName;
  std::vector<Id<ChatRow>> DefaultMenu;  // one of them by chance
  bool ClickNotTurn = false;
};

const RowTable<ChatRow> ChatRow::kTable("setting/npc_interact", "CHAT_SET");
const RowTable<NpcTalkRow> NpcTalkRow::kTable("setting/npc_cfg", "ConstInfo.NPC_配置表");

// From the side, as neither of the two may hide the other.
void LookAtTalk(const clsSceneObj* npc) {
  constexpr double kLeast = 0.6, kMost = 1.6;  // from behind the hero
  clsSceneObj* const hero = BoundHero();
  if (!npc || !hero) return;
  const double camera = Cur3DScene()->GetCameraRadian();
  const double facing = math::Point2Rotation(npc->GetPosition(), hero->GetPosition());
  const double off = math::RelativeRad(facing, camera);
  const double wanted = std::copysign(std::clamp(std::abs(off), kLeast, kMost), off);
  if (wanted != off) hero->cameraBlend.ChangeCameraRad(camera + wanted - off);
}

std::optional<Vec3> PlaceOnMap(const Value& SceneId, int NpcId) {
  const SceneFile* const file = SceneFile::kTable.Find(SceneId);
  if (!file) return {};
  for (const SceneFile::Npc& npc : file->NpcInfo) {
    if (npc.id.Int() == NpcId) return Vec3{npc.spot.centre.x, 0, npc.spot.centre.y};
  }
  return {};
}

// Where an NPC takes part in a quest, whatever is said there.
bool IsWantedAt(const clsTaskData& task, int NpcId) {
  const QuestRow& row = *task.Cfg;
  const auto target = TaskMgr().GetCurCondInfo(task);
  const bool isTarget = target && target->Id == NpcId;
  switch (task.Status) {
    case TASK_STATUS_ACC: return row.AccNpc.Int() == NpcId;
    case TASK_STATUS_SUB: return row.SubNpc ? row.SubNpc.Int() == NpcId : row.DialogSub && isTarget;
    default: return isTarget && (target->Type == "对话" || target->Type == "NPC互动");
  }
}

const std::vector<std::string>& LinesOf(const clsTaskData& task) {
  return task.Status == TASK_STATUS_ACC   ? task.Cfg->AccTalk
         : task.Status == TASK_STATUS_SUB ? task.Cfg->SubTalk
                                          : task.Cfg->DialogTalk;
}

// Where its talk leads.
void GoOn(const clsTaskData* task, int NpcId) {
  switch (task ? task->Status : 0) {
    case TASK_STATUS_ACC: return TaskMgr().AccTask(task->Id);
    case TASK_STATUS_HAS: return TaskMgr().DialogFinish(task->Id, NpcId);
    case TASK_STATUS_SUB: return TaskMgr().SubTask(task->Id);
  }
}

}  // namespace

const RowTable<NpcMenuRow> NpcMenuRow::kTable("setting/npc_interact", "MENU_TMPLATE");

clsNpcTalkMgr& NpcTalkMgr() { return Client::Current().Get<clsNpcTalkMgr>(); }

void AddNpcTalk(Client& client) { client.Add<clsNpcTalkMgr>(); }

clsNpcTalkMgr::clsNpcTalkMgr() {
  Client::Current().Provide<NpcTalkService>(*this);
  const auto showNpcTalk = [this](const Table& ChatInfo, const std::vector<std::string>& Options,
                                  double /*SessionId*/, int /*Uitype*/) {
    std::vector<Option> options;
    for (const std::string& text : Options) options.push_back({PlainText(text), {}});
    const std::string text = PlainText(ChatInfo[1]["chat_msg"_n].Text());
    m_NpcId ? Show(Panel::Talk, text, options) : TellNews(text, options);
  };
  for_maker().Install("c_npc_menu", showNpcTalk);
  for_maker().Install("c_npc_close_menu", [this](double /*Session*/) { DestroyNpcTalk(); });
  EventMgr().AddEvent("clsNpcTalkMgr", {"SCENE_HIDE"}, [this](const Raised&) { DestroyNpcTalk(); });
  UserHub().AddEvent("clsNpcTalkMgr", {"c_create_player_ver"}, [this](const Raised& event) {
    if (event[0] == UserMgr().HEROUID) SwitchEnd();
  });
}

clsNpcTalkMgr::~clsNpcTalkMgr() = default;

void clsNpcTalkMgr::ClearData() {
  DestroyNpcTalk();
  m_Route.reset();
  m_Timers.ClearAll();
}

// ---- The way there

void clsNpcTalkMgr::Talk2Npc(int NpcId, bool IsTapped, int TaskType) {
  const clsSceneObj* const hero = BoundHero();
  if (!hero || !Cur3DScene()) return;
  const clsSceneObj* const npc = GetNpcById(NpcId);
  const auto place =
      npc ? std::optional(npc->GetPosition()) : PlaceOnMap(Cur3DScene()->GetId(), NpcId);
  if (!place) {
    for (const auto& [order, city] : CONST()["MAIN_SCENES"_n]) {
      if (city == Cur3DScene()->GetId() || !PlaceOnMap(city, NpcId)) continue;
      m_Route = {city, NpcId, TaskType};
      return SceneUnitMgr().ShowSwitchSceneUnit(city, NpcId);
    }
    return;
  }
  DestroyNpcTalk();
  m_NpcId = NpcId;
  m_IsTapped = IsTapped;
  constexpr double kNear = 226;  // a little more than where a walk ends
  const bool isNear = GroundDistance(hero->GetPosition(), *place) <= kNear;
  FindPathMgr().Move2TargetPos(
      nullptr, *place, [this, TaskType] { CheckShowTalk(TaskType); }, isNear ? kNear : kTalkRange);
}

// The hero has arrived somewhere.
void clsNpcTalkMgr::SwitchEnd() {
  const auto route = std::exchange(m_Route, {});
  if (!route || !Cur3DScene() || Cur3DScene()->GetId() != route->SceneId) return;
  if (route->StageId) return MoveToStagePoint(route->StageId, route->page);
  if (route->NpcId) Talk2Npc(route->NpcId, false, route->TaskType);
}

void clsNpcTalkMgr::MoveToStagePoint(int StageId, Name page) {
  constexpr int kStageArea = 990;
  constexpr double kNear = 100;
  const SceneFile* const file =
      Cur3DScene() ? SceneFile::kTable.Find(Cur3DScene()->GetId()) : nullptr;
  if (!file) return;
  const StageRow* const stage = StageRow::kTable.Find(StageId);
  if (const int city = stage ? RadarMgr::OtherCityOf(stage->ChapterID) : 0) {
    m_Route = {.SceneId = city, .StageId = StageId, .page = page};
    return SceneUnitMgr().ShowSwitchSceneUnit(city, {}, StageId);
  }
  const auto portal = std::ranges::find(file->TriggerInfo, kStageArea, &SceneFile::Trigger::AreaId);
  if (portal == file->TriggerInfo.end()) return;
  const Vec2 place = portal->spot.centre;
  FindPathMgr().Move2TargetPos(
      nullptr, {place.x, 0, place.y},
      [StageId, page] {
        if (StageRecords().stages.empty()) {
          return MessageMgr().ShowMessage("当前不符合进关卡界面", clsMessageMgr::kToast);
        }
        ShowStageView({StageId, page});
      },
      kNear);
}

// ---- What an NPC has to say

void clsNpcTalkMgr::CheckShowTalk(int TaskType) {
  clsSceneObj *const npc = GetNpcById(m_NpcId), *const hero = BoundHero();
  if (!npc || !hero || guide().IsDoingBlockGuide()) return;
  const NpcTalkRow& row = NpcTalkRow::kTable.At(m_NpcId);
  if (!row.ClickNotTurn) npc->turning.FaceTo(*hero);
  hero->turning.FaceTo(*npc);

  if (m_IsTapped ? OpenOwnView() : TalkAboutTask(TaskType)) return;
  exbtnMgr().CheckTaskBtn();
  auto* const plate = npc->GetCompObj<clsTitleNpcComp>();
  if (plate && TaskMgr().GetMark(m_NpcId) == NpcQuestService::Mark::Story)
    return plate->ExtraHandle();
  if (row.MenuName) return ShowNpcMenu(*row.MenuName, "开始");
  int total = 0;
  for (const Id<ChatRow>& chat : row.DefaultMenu) total += chat->Weight;
  int drawn = total ? host().time.Random(1, total) : 0;
  for (const Id<ChatRow>& chat : row.DefaultMenu) {
    if (drawn <= chat->Weight) return Show(Panel::Talk, chat->ChatContent, {{"确定", {}}});
    drawn -= chat->Weight;
  }
}

bool clsNpcTalkMgr::OpenOwnView() const {
  const NpcTalkRow& row = NpcTalkRow::kTable.At(m_NpcId);
  const auto& gate = Client::Current().Get<FuncOpenService>();
  if (!uiMgr().IsOffered(row.UIView)) return false;
  if (row.FuncId && !gate.IsFuncOpen(row.FuncId.Key())) return false;
  uiMgr().Show(row.UIView);
  return true;
}

bool clsNpcTalkMgr::TalkAboutTask(int TaskType) {
  constexpr int kChooseGesture = 10212;
  for (const int type : kTaskTypes) {
    if (TaskType && TaskType != type) continue;
    for (const auto& [id, task] : TaskMgr().GetTaskDataByType(type)) {
      if (!IsWantedAt(task, m_NpcId)) continue;
      const auto target = TaskMgr().GetCurCondInfo(task);
      if (task.Status == TASK_STATUS_HAS && target->Type == "NPC互动") {
        MessageMgr().AddMessageById(kChooseGesture);
        exbtnMgr().CheckTaskBtn();
        return true;  // a menu would cover the gestures
      }
      LinesOf(task).empty() ? GoOn(&task, m_NpcId) : ShowTaskDialog(task, m_NpcId, LinesOf(task));
      return true;
    }
  }
  return false;
}

// ---- Panels

void clsNpcTalkMgr::ShowAcceptedTask(const clsTaskData& TaskData) {
  const QuestRow& row = *TaskData.Cfg;
  if (!row.AccedTalk.empty()) ShowTaskDialog(TaskData, row.AccNpc.Int(), row.AccedTalk, true);
}

void clsNpcTalkMgr::ShowTaskDialog(const clsTaskData& TaskData, int NpcId,
                                   const std::vector<std::string>& lines, bool AccedFlag) {
  popupMgr().AddFrame(
      [=, this, id = TaskData.Id, status = TaskData.Status, &lines]() -> Ref<clsComp2D> {
        if (!TaskMgr().CheckAllTaskStatus(id, status)) return {};
        m_NpcId = NpcId;
        ShowLine(id, lines, 0, AccedFlag);
        return m_Frame.get();
      });
}

// One after the other, in the same frame: its turn among the pop-ups goes on.
void clsNpcTalkMgr::ShowLine(int TaskId, const std::vector<std::string>& lines, std::size_t place,
                             bool AccedFlag) {
  const clsTaskData* const task = TaskMgr().GetTaskDataByTaskId(TaskId);
  if (!task) return DestroyNpcTalk();
  if (place + 1 < lines.size()) {
    return Show(Panel::Dialog, lines[place],
                {{"继续", [=, this, &lines] { ShowLine(TaskId, lines, place + 1, AccedFlag); }}});
  }
  const char* const end = task->Status == TASK_STATUS_ACC   ? "接受任务"
                          : task->Status == TASK_STATUS_SUB ? "完成任务"
                                                            : "告辞";
  Show(Panel::Dialog, lines[place], {{end, [this, TaskId, AccedFlag, npc = m_NpcId] {
                                        DestroyNpcTalk();
                                        if (AccedFlag) return;
                                        GoOn(TaskMgr().GetTaskDataByTaskId(TaskId), npc);
                                      }}});
}

void clsNpcTalkMgr::ShowNpcMenu(const NpcMenuRow& menu, const std::string& StepName) {
  const auto step = menu.steps.find(StepName);
  if (step == menu.steps.end()) return DestroyNpcTalk();
  std::vector<Option> options;
  for (const NpcMenuRow::Option& option : step->second.Options) {
    if (!option.Opens.key.Empty() && !uiMgr().IsOffered(option.Opens.key)) continue;
    options.push_back({option.Text, [this, &menu, &option] {
                         if (!option.Next.empty()) return ShowNpcMenu(menu, option.Next);
                         DestroyNpcTalk();
                         if (!option.Opens.key.Empty()) uiMgr().Show(option.Opens);
                       }});
  }
  Show(Panel::Menu, step->second.Text, options);
}

void clsNpcTalkMgr::Show(Panel panel, std::string text, const std::vector<Option>& options) {
  constexpr std::string_view kHero = "$NAME$：";
  constexpr double kLookSeconds = 0.5;
  if (!Cur3DScene()) return;
  if (options.empty()) return Show(panel, std::move(text), {{"确定", {}}});
  if (!m_Frame) {
    m_Frame = std::make_unique<clsCompBaseUI>();
    m_Frame->OnCreate("quest/talk", true);
    sceneMgr().AddView(*m_Frame);
    LookAtTalk(GetNpcById(m_NpcId));
    m_Frame->CreateTimer("Distance"_n, kLookSeconds, true, [this] { CheckNpcDis(); });
  }
  m_Panel = panel;
  const NpcTalkRow* const npc = NpcTalkRow::kTable.Find(m_NpcId);
  const bool isHero = text.starts_with(kHero);
  if (isHero) text.erase(0, kHero.size());
  m_Frame->SetText("NameLab"_n, isHero ? UserMgr().FillHeroName("$NAME$") : npc ? npc->Name : "");
  m_Frame->SetText("TextLab"_n, UserMgr().FillHeroName(text));
  Table texts;
  for (const Option& option : options) texts.Push(Table{{"Text", option.text}});
  m_Frame->FillList("List"_n, "quest/option", texts);
  const auto answer = [this](const Option& option) {
    return [this, act = option.act] { act ? act() : DestroyNpcTalk(); };
  };
  for (std::size_t i = 0; i < options.size(); ++i) {
    m_Frame->Rows("List"_n)[i]->OnClick("Btn"_n, answer(options[i]));
  }
  m_Frame->Show("WordsBtn"_n, options.size() == 1);
  m_Frame->OnClick("WordsBtn"_n, answer(options.front()));
}

// They wait until all that opens by itself has been seen, but take no turn in that queue: whoever
// leaves them open would get no rewards.
void clsNpcTalkMgr::TellNews(const std::string& text, const std::vector<Option>& options) {
  constexpr double kLookSeconds = 0.5;
  if (Cur3DScene() && !m_Frame && popupMgr().IsQuiet()) return Show(Panel::Talk, text, options);
  m_Timers.Remove("News"_n);
  m_Timers.Create("News"_n, kLookSeconds, false, [=, this] { TellNews(text, options); });
}

void clsNpcTalkMgr::CheckNpcDis() {
  const clsSceneObj *const npc = GetNpcById(m_NpcId), *const hero = BoundHero();
  if (!npc || !hero) return;
  if (GroundDistance(npc->GetPosition(), hero->GetPosition()) > 4 * kTalkRange) DestroyNpcTalk();
}

void clsNpcTalkMgr::DestroyNpcTalk() {
  if (m_Frame) Destroy(m_Frame);
  m_NpcId = 0;
}
