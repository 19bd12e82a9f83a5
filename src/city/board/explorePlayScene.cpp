#include "city/board/explorePlayScene.h"

#include "base/const.h"
#include "base/setting.h"
#include "city/preload.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/simulation.h"
#include "core/text.h"
#include "feature/arena/arena.h"
#include "feature/home/homeRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/comp2DJoystick.h"
#include "screen/widget/digits.h"
#include "world/action/actionComp.h"
#include "world/object/findPathMgr.h"
#include "world/object/objFactory.h"

namespace {

const SceneFile& BoardFile() {
  return SceneFile::kTable.At(ExploreMapRow::SceneOf(ExploreData().GetPlayMapId()));
}

// Who stands in for a player of the hero's place in the arena, or none.
const ArenaTable::Robot* FindRobot() {
  constexpr int kUsualSection = 7;
  const clsAthleticsDataMgr& arena = AthleticsDataMgr();
  const int section = arena.GetSection() > 0 ? arena.GetSection() : kUsualSection;
  const auto& sections = ArenaTable::kTable->robots;
  if (std::cmp_greater(section, sections.size()) || sections[section - 1].empty()) return nullptr;
  const auto& robots = sections[section - 1];
  const int rank = arena.GetRank() > 0 ? arena.GetRank() : robots.front().Arena.second;
  const auto robot = std::ranges::find(
      robots, rank, [](const ArenaTable::Robot& entry) { return entry.Arena.second; });
  return robot == robots.end() ? nullptr : &*robot;
}

// A robot looks like the hero.
int ShapeOf(const clsExploreData::Opponent& opponent) {
  if (opponent.Uid >= 0 && opponent.ShapeId) return opponent.ShapeId;
  const clsUserData* const hero = UserMgr().Hero();
  const auto* const look = hero ? objFactory().GetDynShape(hero->GetShapeVer().Int()) : nullptr;
  const Value& plain = CONST()["OTHER_CONST"_n]["ROLE_NORMAL_SHAPE_ID"_n];
  return look ? look->ShapeId : plain.Int();
}

}  // namespace

clsExplorePlayScene::clsExplorePlayScene() = default;
clsExplorePlayScene::~clsExplorePlayScene() = default;

// ---- Showing and hiding

void clsExplorePlayScene::OnShow(const Args& params) {
  clsBase3DScene::OnShow(params);
  Guarded([this] { InitUi(); });
  InitCamera();
  GetJoystick()->SetVisible(false);
}

void clsExplorePlayScene::OnHide() {
  host().camera.locked = false;
  Destroy(m_Alert);
  Destroy(m_VipLevel);
  Destroy(m_Fighting);
  m_Rewards.reset();
  Destroy(m_BaseUI);
  clsBase3DScene::OnHide();
}

std::optional<std::vector<PreLoadResEntry>> clsExplorePlayScene::GetPreLoadRes() {
  return PreLoadOfTown(clsBase3DScene::GetPreLoadRes());
}

// The hero is bound later, and would else bring the camera of a battle along.
void clsExplorePlayScene::InitCamera() {
  constexpr double kDistance = 650, kHeight = 420, kRadian = 100;
  m_CameraMeleeDistance = kDistance;
  m_CameraDefaultHeight = kHeight;
  m_CameraDefaultRadian = kRadian;
  SetCamera(kDistance, kHeight, kRadian);
  host().camera.locked = true;
  m_IsCameraFixed = m_StageCamera = true;
}

void clsExplorePlayScene::InitUi() {
  constexpr int kWalking = 60014;
  m_BaseUI = std::make_unique<clsCompBaseUI>();
  m_BaseUI->OnCreate("homeTown/explore/explorePlayFrameUI");
  m_BaseUI->JoinIn(GetUiLayer("UI"_n));
  m_Index = ExploreData().GetPlayMap().Progress();
  m_Rewards.emplace(*m_BaseUI);
  CreateRole();
  CreateExploreNode();
  m_BaseUI->Comp<ProgressBar>("m_Progress"_n).SetMaxValue(EXPLORE_MAPNODE_COUNT);
  m_BaseUI->Follow({"c_sync_map_proc_info"_n, "c_sync_map_rewardlist_info"_n,
                    "c_used_explore_times"_n, "c_used_reset_times"_n},
                   [this] { UpdataRewardProgress(); });
  m_Rewards->ShowNewest();
  m_BaseUI->OnClick("m_CloseBtn"_n, [this] { Exithandle(); });
  m_BaseUI->OnClick("m_ExploreBtn"_n, [this] { DoExplore(); });
  AddLoopingFlash(&m_BaseUI->Comp("m_PlayFlashNode"_n), kWalking);
  Enter(Step::Waiting);
  // The hero's place in the arena tells which robots he meets.
  for_caller().Send("s_mercenary_pos_get"_n);
  for_caller().Send("s_arena_info"_n);
  const auto askForOpponents = [] { for_caller().Send("s_arena_get_opponent"_n); };
  networkMgr().SendPto("s_get_arena_data"_n, {"c_get_arena_data"_n}, {askForOpponents});
  if (const auto isWon = ExploreData().GetFightResultFlag()) FightResult(*isWon);
}

void clsExplorePlayScene::Enter(Step step) {
  m_Step = step;
  if (!m_BaseUI) return;
  m_BaseUI->Show("m_ExploreBtn"_n, step != Step::Walking);
  m_BaseUI->Comp<Button>("m_ExploreBtn"_n).SetEnabled(step == Step::Waiting);
  m_BaseUI->Show("m_PlayFlashNode"_n, step == Step::Walking);
}

void clsExplorePlayScene::CreateRole() {
  constexpr int kShine = 40147;
  constexpr double kLongest = 1'000'000;
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  m_BaseUI->FillTexts(Table{{"Level", hero->GetLevel()}, {"Name", hero->GetName()}});
  m_BaseUI->Comp<Sprite>("m_HeadImage"_n)
      .SetTexture(PicturePath(PortraitOf(hero->GetUseMid().Int())));
  ShowDigits(m_VipLevel, m_BaseUI->Comp("m_VipNode"_n), "主vip"_n, hero->GetVipLevel());
  ShowDigits(m_Fighting, m_BaseUI->Comp("m_FightNode"_n), "主战斗力"_n, hero->GetFighting());
  if (hero->GetFighting() > kLongest) m_Fighting->UpdateNum2();
  AddLoopingFlash(&m_BaseUI->Comp("m_VipImage"_n), kShine);
}

// ---- What stands on the points

void clsExplorePlayScene::CreateExploreNode() {
  using enum EXPLORE_MAPPOINT_TYPE;
  constexpr double kSpecialFace = 0.18, kOpponentFace = 270;
  m_NpcObjsUid = {};
  const std::vector<SceneFile::Npc>& points = BoardFile().ExploreInfo;
  for (int i = m_Index; i < EXPLORE_MAPNODE_COUNT && std::cmp_less(i, points.size()); ++i) {
    const SceneFile::Npc& npc = points[i];
    m_NpcObjsUid[i] =
        simulation().AddNpc({.Id = npc.id.Int(), .place = npc.spot.centre, .Face = npc.spot.Face});
    clsSceneObj* const object = FindObj(m_NpcObjsUid[i]);
    const clsExploreData::Point& point = ExploreData().GetPlayMap().points[i];
    if (!object || point.type == COMMON_BOX) continue;
    const bool isFight = point.type == FIGHT;
    const int shape = isFight ? ShapeOf(point.opponent) : object->GetShapeId() + 1;
    object->RefreshModelShow(shape, ToAttachList(object->GetAttach()));
    object->SetRotationY((isFight ? kOpponentFace : kSpecialFace) - Const::PI);
    if (isFight) object->body.SetPrimevalScale(1);
  }
}

void clsExplorePlayScene::RemoveObjAt(int Point) {
  if (Point > 0) DelSceneObjByUid(std::exchange(m_NpcObjsUid[Point - 1], 0));
}

void clsExplorePlayScene::UpdataRewardProgress() {
  const clsExploreData::Map& map = ExploreData().GetPlayMap();
  m_BaseUI->Comp<ProgressBar>("m_Progress"_n).SetValue(map.Progress());
  m_BaseUI->Fill("m_ProgressLab"_n, {map.Progress(), +EXPLORE_MAPNODE_COUNT});
  m_BaseUI->Fill("m_RemainingTimesLab"_n, {ExploreData().GetRemainingTimes()});
  m_BaseUI->Fill("m_RewardsCountLab"_n, {+map.IsGetSpecialBox(), +EXPLORE_SPECIAL_BOX_LIMIT});
  const bool isOver =
      ExploreData().GetRemainingTimes() < 1 || map.Progress() == EXPLORE_MAPNODE_COUNT;
  m_BaseUI->Comp<Button>("m_ExploreBtn"_n).Caption()->SetText(isOver ? "离开" : "探险");
  m_Rewards->Show(map.rewards);
}

// ---- A step of the exploration

// What was refused or broken off is taken up again.
void clsExplorePlayScene::DoExplore() {
  const int next = ExploreData().GetPlayMap().Progress() + 1;
  if (ExploreData().GetRemainingTimes() < 1) {
    return Exithandle("剩余探险次数不足，自动为您退出地图");
  }
  if (next > EXPLORE_MAPNODE_COUNT) return Exithandle("探险结束，自动为您退出地图");
  next == m_Index ? EnterPonit() : MoveToPonit(next);
}

void clsExplorePlayScene::MoveToPonit(int Point) {
  constexpr double kNear = 200;
  const Vec2 place = ExploreMapRow::PlaceOf(ExploreData().GetPlayMapId(), Point);
  Enter(Step::Walking);
  FindPathMgr().Move2TargetPos(
      nullptr, {place.x, 0, place.y},
      [=, this] {
        m_Index = Point;
        EnterPonit();
      },
      kNear, [this] { EnterAgain(); });
  const clsSceneObj* const hero = BoundHero();
  if (m_Step == Step::Walking && !(hero && hero->IsWalking())) EnterAgain();  // it cannot walk now
}

void clsExplorePlayScene::EnterPonit() {
  if (!m_BaseUI) return;
  const bool isFight = ExploreData().GetPlayMap().At(m_Index).type == EXPLORE_MAPPOINT_TYPE::FIGHT;
  isFight ? EncounterEnemy() : EncounterTreasure();
}

// ---- A box

void clsExplorePlayScene::EncounterTreasure() {
  Enter(Step::Asking);
  const auto open = [this] {
    constexpr int kOpening = 60015;
    Enter(Step::Opening);
    if (!m_BaseUI) return;
    if (clsSceneObj* const box = FindObj(m_NpcObjsUid[m_Index - 1])) {
      box->GetActionComp().PlayAnimation("open"_n);
    }
    AddLoopingFlash(&m_BaseUI->Comp("m_RewardFlash"_n), kOpening)->On(UiEvent::OnEnd, [this] {
      m_BaseUI->Comp("m_RewardFlash"_n).RemoveAllChild();
      PopupRewardsView();
    });
  };
  networkMgr().SendPto("s_explore_map_point"_n, {"c_sync_map_rewardlist_info"_n},
                       {open, [this] { EnterAgain(); }}, {ExploreData().GetPlayMapId(), m_Index});
}

Rewards clsExplorePlayScene::WonHere() const {
  Rewards rewards;
  for (const clsExploreData::Won& won : ExploreData().GetPlayMap().rewards) {
    if (won.Point == m_Index) rewards.emplace_back(won.ItemId, won.Count);
  }
  return rewards;
}

void clsExplorePlayScene::PopupRewardsView() {
  RemoveObjAt(m_Index);
  m_Rewards->ShowNewest();
  AddRewardPopup(UpdateNumByVip(WonHere()));
  popupMgr().AddFrame([this]() -> Ref<clsComp2D> {  // its turn comes after the rewards
    if (m_Step == Step::Opening) EnterAgain();
    return {};
  });
}

// ---- An opponent

void clsExplorePlayScene::Alert(const Table& texts, Closure<void()> onFight,
                                Closure<void()> onPass) {
  Enter(Step::Deciding);
  Destroy(m_Alert);
  m_Alert = std::make_unique<clsCompBaseUI>();
  m_Alert->OnCreate("homeTown/explore/exploreAlertUI", true, true);
  m_Alert->JoinIn(*m_BaseUI);
  m_Alert->FillTexts(texts);
  const auto choose = [this](Name button, const Closure<void()>& act) {
    m_Alert->Show(button, static_cast<bool>(act));
    m_Alert->OnClick(button, [this, act] {
      Destroy(m_Alert);
      act();
    });
  };
  if (!onFight) m_Alert->Comp("PassBtn"_n).SetPosition(Const::SCREEN_W_2, 432);
  choose("FightBtn"_n, onFight);
  choose("PassBtn"_n, onPass);
}

void clsExplorePlayScene::EncounterEnemy() {
  constexpr int kUnranked = -1;
  clsExploreData::Opponent opponent = ExploreData().GetPlayMap().At(m_Index).opponent;
  int section = kUnranked, rank = kUnranked;
  if (const ArenaTable::Robot* const robot = opponent.Uid < 0 ? FindRobot() : nullptr) {
    opponent = {opponent.Uid, 0, robot->Name, robot->Level, 1.0 * robot->Fight};
    std::tie(section, rank) = std::pair(robot->Section, robot->Arena.second);
  }
  Alert(
      Table{{"Title", "遭遇对手"},
            {"Name", opponent.Name},
            {"Text", text::Format("等级 %d    战力 %d", {opponent.Level, opponent.Fighting})},
            {"Outcome", text::Format("落败时损失%d金币", {ExploreData().AtStake()})},
            {"Pass", "放弃"}},
      [=, this] { Fight(opponent, section, rank); }, [this] { GiveUp(); });
}

void clsExplorePlayScene::Fight(const clsExploreData::Opponent& opponent, int Section, int Rank) {
  Enter(Step::Asking);
  ExploreData().SetOpponent(opponent);
  networkMgr().SendPto("s_explore_fight_start"_n, {"c_explore_fight"_n},
                       {{}, [this] { EnterAgain(); }},
                       {ExploreData().GetPlayMapId(), m_Index, opponent.Uid, Section, Rank});
}

void clsExplorePlayScene::GiveUp() {
  Enter(Step::Asking);
  const auto goOn = [this] {
    RemoveObjAt(m_Index);
    DoExplore();
  };
  networkMgr().SendPto(
      "s_explore_fight_give_up"_n, {"c_sync_map_proc_info"_n}, {goOn, [this] { EnterAgain(); }},
      {ExploreData().GetPlayMapId(), m_Index, ExploreData().GetPlayMap().At(m_Index).opponent.Uid});
}

void clsExplorePlayScene::FightResult(bool isWon) {
  Alert(Table{{"Title", isWon ? "战斗胜利" : "战斗失败"},
              {"Name", isWon ? "对手已被击败" : "这次没能取胜"},
              {"Text", "可以继续探险"},
              {"Outcome", isWon ? "赢得 " + NamesOf(WonHere())
                                : text::Format("损失了%d金币", {ExploreData().GetLoss()})},
              {"Pass", "确定"}},
        {}, [this] {
          ExploreData().CloseFightResult();
          EnterAgain();
        });
}

// ---- The way out

void clsExplorePlayScene::Exithandle(const std::string& Msg) {
  const auto tell = [Msg]() -> Ref<clsComp2D> {
    if (!Msg.empty()) MessageMgr().ShowMessage(Msg, clsMessageMgr::kToast);
    return {};
  };
  networkMgr().SendPto("s_leave_explore_scence"_n, {"c_leave_explore_scence"_n},
                       {[tell] { popupMgr().AddFrame(tell); }});  // once the city shows
}
