#include "world/overhead/titleNpcComp.h"

#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/services.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

struct StepIcon {
  Name image;
  int flash;  // around it
};

// By type: 1 talk, 2 fight, 3 change of scene.
void AddStepIcon(const Ref<Node>& parent, int Type, double scale = 1) {
  const StepIcon icon = Type == 2   ? StepIcon{"剧情_点击战斗"_n, 30302}
                        : Type == 3 ? StepIcon{"剧情_点击传送"_n, 30304}
                                    : StepIcon{"剧情_点击对话"_n, 30305};
  overhead::AddSprite(parent, icon.image)->SetScale(scale);
  overhead::AddLoopingFlash(parent, icon.flash, scale);
}

Ref<Node> AddTouchArea(const Ref<Node>& parent, double side, Vec2 at = {}) {
  const Hold<Button> button = resMgr().CreateButton("全透明按钮"_n);
  button->SetSize(side, side);
  button->SetPosition(at.x, at.y);
  parent->AddChild(button);
  return button;
}

}  // namespace

clsTitleNpcComp::clsTitleNpcComp(clsSceneObj& owner, bool isBare) : Comp(owner) {
  using namespace overhead;
  m_BasePanel = AddPanel(Container());
  m_Stop = isBare;
  m_UpFrame = 15;
  if (!isBare) {
    UpdateNameInfo();
    m_OtherNode = AddPanel(Cur3DScene() ? Cur3DScene()->m_OtherStrandNode : Container());
    m_StatusPanel = AddPanel(m_OtherNode, {0, -112});
    m_FetePanel = AddPanel(m_StatusPanel);
    m_MarkPanel = AddPanel(m_StatusPanel);
  }
  clsTitleNpcComp::OnModelChange();
}

void clsTitleNpcComp::OnDestroy() {
  overhead::Remove(m_OtherNode);
  overhead::Remove(m_BasePanel);
  Destroy(m_ArmingReadyPanel);
  clsBaseComp::OnDestroy();
}

void clsTitleNpcComp::OnModelChange() {
  SceneNode* const head = m_CtrlObj.sockets.GetBloodNode();
  m_Stop ? overhead::Follow(m_BasePanel, head, 20, m_Shrink)
         : overhead::FollowAmongNames(m_BasePanel, m_CtrlObj, m_Shrink);
  overhead::Follow(m_OtherNode, head, 0, m_Shrink);
}

int clsTitleNpcComp::OwnerId() const { return m_CtrlObj.GetByName("Id"_n).Int(); }

void clsTitleNpcComp::UpdateNameInfo() {
  overhead::CreateLabel(overhead::AddBoard(m_BasePanel, "主界面新_icon底2"_n, {196, 32}),
                        {.box = {300, 18}, .fontStyle = "m9"_n},
                        m_CtrlObj.GetByName("Name"_n).Text());
}

// ---- Quests

void clsTitleNpcComp::OnUpdate() {
  if (!m_CtrlObj.GetEntity()) return;
  npcQuests().UpdateFete(OwnerId(), m_FetePanel);
  const Mark mark = npcQuests().GetMark(OwnerId());
  if (std::exchange(m_PreFlag, mark) != mark) ShowMark(mark);
}

void clsTitleNpcComp::ShowMark(Mark mark) {
  m_MarkPanel->RemoveAllChild();
  if (mark == Mark::Story) {
    AddStepIcon(m_MarkPanel, 3, 0.8);
    AddTouchArea(m_MarkPanel, 108)->On(UiEvent::OnLButtonUp, [this] { ExtraHandle(); });
  } else if (mark != Mark::None) {
    overhead::AddSprite(m_MarkPanel, mark == Mark::Submit ? "场景_NPC状态3"_n : "场景_NPC状态5"_n);
    AddTouchArea(m_MarkPanel, 108)->On(UiEvent::OnLButtonUp, [this] {
      npcTalk().Talk2Npc(OwnerId(), false);
    });
  }
}

void clsTitleNpcComp::ExtraHandle() {
  if (!UserMgr().GetCurDramaId()) return;
  if (m_ArmingReadyPanel && m_ArmingReadyPanel->GetUiParent()) return;
  Destroy(m_ArmingReadyPanel);
  m_ArmingReadyPanel = npcQuests().NewArmingReadyPanel();
  if (m_ArmingReadyPanel) m_ArmingReadyPanel->JoinIn(overhead::Layer("View"_n));
}

// ---- The story's town

void clsTitleNpcComp::ClearAllTitle() {
  for (const Ref<Node>& panel : {m_BasePanel, m_OtherNode}) {
    overhead::Unfollow(panel);
    panel->RemoveAllChild();
  }
  m_TypeBtn = nullptr;
  m_TypeStatus.reset();
}

void clsTitleNpcComp::CreateTypeIcon(int Type, int ItemId, Closure<void()> Callback) {
  ClearAllTitle();
  if (Type != 0) {
    const Ref<Node> button = AddTouchArea(m_BasePanel, 128, kTypeIconPlace);
    button->SetScale(kTypeIconScale);
    AddStepIcon(button, Type);
    button->On(UiEvent::OnLButtonUp, [this, Callback = std::move(Callback)] {
      OnTypeIconTap();
      if (Callback) Callback();
    });
  }
  if (ItemId != 0) {
    const Ref<Sprite> board = overhead::AddSprite(m_BasePanel, "剧情_Icon3_1"_n, {30, 100});
    board->SetScale(0.6);
    npcQuests().AddItemIcon(board, ItemId, 0.8);
  }
  m_Shrink = {};
  OnModelChange();
}

void clsTitleNpcComp::OnTypeIconTap() {
  switch (m_CtrlObj.GetObjKind()) {
    case ObjKind::Npc: return drama().PlayNextnDramaByNpc(OwnerId());
    case ObjKind::Monster:
    case ObjKind::Mercenary:
    case ObjKind::Shadow: return drama().PlayNextnDramaByMonster(OwnerId());
    default: return;
  }
}

// ---- The factions' lobby

void clsTitleNpcComp::UpdateCombatBtnType(int Status, bool IsUp, Closure<void()> Callback) {
  if (!m_TypeBtn) {
    m_TypeBtn = AddTouchArea(m_BasePanel, 128, {0, IsUp ? -70.0 : 0.0});
    m_Shrink = overhead::kPlateShrink;
    OnModelChange();
  }
  m_TypeBtn->On(UiEvent::OnLButtonUp, std::move(Callback));
  if (std::exchange(m_TypeStatus, Status) == Status) return;
  m_TypeStatusIcon->RemoveFromParent();
  m_TypeStatusIcon = overhead::AddSprite(m_TypeBtn, Status == 2   ? "阵营_战斗状态2"_n
                                                    : Status == 3 ? "阵营_战斗状态3"_n
                                                                  : "阵营_战斗状态1"_n);
}

void clsTitleNpcComp::UpdateCombatBtnPos(Vec2 title) {
  m_TypeBtn->SetPosition(title.x, title.y - 70);
}
