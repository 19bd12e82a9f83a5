#include "drama/story/miniScene.h"

#include "base/client.h"
#include "base/global.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageSetup.h"
#include "core/text.h"
#include "drama/actors.h"
#include "drama/story/chapterViews.h"
#include "drama/story/clickEvent.h"
#include "feature/chat/barrage.h"
#include "feature/growth/introductions.h"
#include "feature/growth/lineUp.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/storyRow.h"
#include "screen/scene/loading.h"
#include "screen/scene/services.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/comp2DJoystick.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/object/findPathMgr.h"
#include "world/overhead/titleNpcComp.h"

// ---- Showing and hiding

void clsMiniScene::OnShow(const Args& params) {
  clsBase3DScene::OnShow(params);
  drama().ResumeDrama(true);
  m_Next = UserMgr().GetCurDramaId().value_or(clsUserMgr::DramaPlace());
  // A developer comes for a chapter, or for one cut-scene of it.
  if (const StoryGroup* const asked = StoryGroup::OfChapter(params[5].Int())) {
    const int drama = params[6].Int();
    m_Next = {asked->ChapterId, drama ? drama : asked->Dramas.front().Int()};
  }
  if (clsUserData* const hero = UserMgr().Hero()) hero->SetDramaId(params[6]);
  UserMgr().AddEvent("clsMiniScene"_n, {"PlayStageLineEffect"_n},
                     [this](const Raised&) { StartStory(); });
  InitUi(m_Next.ChapterId);
  m_IsShown = true;
  m_HasBegun = false;
}

// What the scene has begun ends without a report.
void clsMiniScene::OnHide() {
  m_IsShown = false;
  UserMgr().RemoveEvent("clsMiniScene"_n);
  clsBase3DScene::OnHide();
  BarrageMgr().HideBarrageView();
  Destroy(m_Frame);
  Destroy(m_BaseUI);
}

// After a reconnect the hero comes without a loading screen.
void clsMiniScene::BindSceneObj(const Value& Uid) {
  clsBase3DScene::BindSceneObj(Uid);
  if (!loading().IsLoading()) StartStory();
}

void clsMiniScene::InitUi(int ChapterId) {
  m_BaseUI = std::make_unique<clsCompBaseUI>();
  m_BaseUI->OnCreate("combat/miniSceneUI");
  m_BaseUI->JoinIn(GetUiLayer("UI"_n));
  m_BaseUI->SetVisible(false);
  m_BaseUI->OnClick("BackBtn"_n, [this] { Exithandle(); });
  m_BaseUI->Follow({"c_mer_rec_info"_n}, [this] { ShowIntroduction(); });
  const StoryGroup* const group = StoryGroup::OfChapter(ChapterId);
  m_BaseUI->Show("Chapter"_n, group != nullptr);
  if (!group) return;
  clsUserData* const hero = UserMgr().Hero();
  const auto fill = [this, group] { FillChapter(*m_BaseUI, *group); };
  // A lost fight leads to the companions, over this scene.
  hero ? m_BaseUI->Follow(*hero, {"Fighting"_n}, fill) : fill();
  // A new role has nobody yet who leads it back. Others have come because they wanted to.
  const bool isNew = hero && hero->GetLevel() == 1;
  m_BaseUI->Show("BackBtn"_n, !(group->IsHideBackBtn && isNew));
}

// Who would like to join, and how far the player is with what he asks for.
void clsMiniScene::ShowIntroduction() {
  const IntroductionRow* const row = introductions().Current();
  m_BaseUI->Show("m_QinShiBtn"_n, row);
  if (!row) return;
  const GoalStates::Entry state = introductions().StateOf(*row);
  m_BaseUI->SetText("m_NumLab"_n,
                    text::Format("进度：%d/%d", {std::min(state.count, row->Need), row->Need}));
  Node& icon = m_BaseUI->Comp("m_IconFlash"_n);
  icon.RemoveAllChild();
  icon.AddChild(resMgr().CreateSprite(row->Icon));
  if (const int shine = state.state == Goal::kReady ? row->ReadyFlash : row->Flash) {
    const auto [flash, clip] = resMgr().CreateGuiFlash(shine);
    icon.AddChild(flash);
    flash->Play(clip, true);
  }
  m_BaseUI->OnClick("m_QinShiBtn"_n, [view = row->View] { uiMgr().Show(view); });
}

// ---- The story goes on

void clsMiniScene::StartStory() {
  if (!GetHero() || std::exchange(m_HasBegun, true)) return;
  m_BaseUI->SetVisible(true);
  const StoryRow* const row = Current();
  if (!row) return;
  if (!row->CameraInfo.empty()) {
    StageRow place;
    place.CameraInfo = row->CameraInfo;
    ApplyStageCamera(*this, place, false);
  }
  const auto open = [this, row] { row->AutoPlay ? PlayCurrent() : InitClickIcon(WhoIsAsked()); };
  const StoryGroup* const group = StoryGroup::OfChapter(m_Next.ChapterId);
  if (!row->FirstDrama || !group) return open();
  ShowFrame("drama/chapterStart", *group, open);
}

const StoryRow* clsMiniScene::Current() const { return StoryRow::kTable.Find(m_Next.DramaId); }

void clsMiniScene::PlayCurrent() {
  InitClickIcon(nullptr);
  BarrageMgr().ShowBarrageView(m_Next.DramaId);
  drama().PlayDrama(Current()->file, [this] {
    BarrageMgr().HideBarrageView();
    if (m_IsShown) PlayDramaCallBack();
  });
}

// One with a click event only counts as seen by that.
void clsMiniScene::PlayDramaCallBack() {
  if (!Current()->hasClickEvet) {
    if (!FinishCurrent()) return;
    if (Current()->AutoPlay) return PlayCurrent();
  }
  InitClickIcon(WhoIsAsked());
}

// False if it was the last one of its chapter.
bool clsMiniScene::FinishCurrent() {
  networkMgr().SendPto("s_finish_drama"_n, {"c_dramastage_list"_n}, {},
                       {m_Next.ChapterId, m_Next.DramaId});
  UserMgr().PlayOverCurDramaId(m_Next.ChapterId, m_Next.DramaId);
  m_Next = UserMgr().GetNextDramaId();
  if (!Current()) StopDramaFrame();
  return Current() != nullptr;
}

void clsMiniScene::OverDrama() {
  if (Current() && FinishCurrent()) PlayCurrent();
}

void clsMiniScene::EnterStageDrama(int StageId) {
  if (IsTooTired(StageId)) return;
  networkMgr().SendPto("s_start_chapterstage"_n, {"c_enter_place"_n}, {},
                       {StageId, m_Next.DramaId});
}

// ---- Whom the player taps

bool clsMiniScene::GetRelevanceByDramaId(const StoryRow& row) const {
  if (row.NpcId) return FindActor("npc"_n, row.NpcId.Int());
  return !row.MonsterId || FindActor("monster"_n, row.MonsterId.Int());
}

// Who is only brought in by the cut-scene is asked for at the one before.
const StoryRow* clsMiniScene::WhoIsAsked() const {
  const StoryRow* const row = Current();
  if (!row || GetRelevanceByDramaId(*row)) return row;
  for (const StoryRow& before : StoryRow::kTable) {
    if (before.NextId.Int() == row->id) return &before;
  }
  return nullptr;
}

void clsMiniScene::OnAsked() {
  if (!Current() || drama().IsPlaying()) return;  // meanwhile, on the way
  if (!GetRelevanceByDramaId(*Current())) return PlayCurrent();
  StoryTown town{*this};
  ClickEvent::kTable.At(m_Next.DramaId).ClickEvet(town);
}

void clsMiniScene::PlayNextnDramaByNpc(int NpcId) {
  constexpr double NPC2USER = 200;
  clsSceneObj *const npc = FindActor("npc"_n, NpcId), *const hero = BoundHero();
  if (!Current() || !npc || !hero) return;
  npc->turning.FaceTo(*hero, true);
  hero->turning.FaceTo(*npc, true);
  const StoryRow* const asked = WhoIsAsked();
  if (!asked || asked->NpcId.Int() != NpcId) return;
  FindPathMgr().Move2Target(
      hero, npc, [this] { OnAsked(); }, NPC2USER);
}

void clsMiniScene::PlayNextnDramaByMonster(int MonsterId) {
  const StoryRow* const asked = WhoIsAsked();
  if (asked && asked->MonsterId.Int() == MonsterId) OnAsked();
}

// Over whoever the row names; none takes it away. Meanwhile the player can only tap.
void clsMiniScene::InitClickIcon(const StoryRow* row) {
  const bool hasIcon = row && row->NeedClickIcon;
  const clsSceneObj* const asked = !hasIcon         ? nullptr
                                   : row->MonsterId ? FindActor("monster"_n, row->MonsterId.Int())
                                                    : FindActor("npc"_n, row->NpcId.Int());
  GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    clsSceneObj* const object = AsSceneObj(&entry);
    auto* title = object ? object->GetCompObj<clsTitleNpcComp>() : nullptr;
    if (object == asked && asked) {
      if (!title) title = &object->AddCompObj<clsTitleNpcComp>(*object, true);
      title->CreateTypeIcon(row->NeedClickIcon, row->ItemId.Int());
    } else if (title) {
      title->ClearAllTitle();
    }
  });
  GetJoystick()->SetVisible(!asked);
}

// ---- The way out

void clsMiniScene::StopDramaFrame() {
  const StoryGroup* const group = StoryGroup::OfChapter(m_Next.ChapterId);
  if (!group) return Leave();
  // Whoever would like to join waits in the city: this scene would take the window along.
  const auto end = [this] { Leave([] { introductions().ShowCurrent(); }); };
  ShowFrame("drama/chapterFile", *group, [this, group, end] {
    const Rewards rewards = GetRewardListByBonusId(group->Bonus.Key());
    if (rewards.empty()) return end();
    ShowFrame("drama/chapterBox", *group,
              [end, rewards] { rewardService().ShowCountFrame(-1, end, rewards); });
  });
}

void clsMiniScene::ShowFrame(const std::string& layout, const StoryGroup& group,
                             Closure<void()> onEnd) {
  m_Frame = std::make_unique<clsCompBaseUI>();
  m_Frame->OnCreate(layout);
  m_Frame->JoinIn(GetUiLayer("UI"_n));
  FillChapter(*m_Frame, group);
  m_Frame->CreateShade()->On(UiEvent::OnLButtonUp, [this, onEnd] {
    const Closure<void()> end = onEnd;
    Destroy(m_Frame);
    end();
  });
}

void clsMiniScene::Exithandle() {
  if (const auto& prompt = global().ViewerShared_Prompt) {
    prompt->AddAlertMsg("确定退出当前任务？",
                        {.CallBack = [this] { Leave(); }, .CallBackFunc2 = [] {}});
  }
}

void clsMiniScene::Leave(Closure<void()> onLeft) {
  if (!m_IsShown) return;
  networkMgr().SendPto("s_leave_mini_city"_n, {"c_leave_mini_city"_n}, {std::move(onLeft)});
}
