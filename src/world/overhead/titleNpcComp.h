#pragma once

#include <optional>

#include "core/closure.h"
#include "world/component/baseComp.h"
#include "world/overhead/services.h"
#include "world/overhead/widgets.h"

// What stands over an NPC outside a fight: its name and the mark of a quest. A bare plate has
// neither, and takes the icon of a story step or the fight button of the factions' lobby.
class clsTitleNpcComp : public Comp<CompType::TitleNpcComp> {
 public:
  static constexpr double kTypeIconScale = 0.8;
  static constexpr Vec2 kTypeIconPlace{10, -40};

  clsTitleNpcComp(clsSceneObj& owner, bool isBare);

  void ExtraHandle();  // opens the preparation of the story's next step, if there is one

  // In place of all that it shows. Types: 1 talk, 2 fight, 3 change of scene; 0 = none, as ItemId.
  void CreateTypeIcon(int Type, int ItemId = 0, Closure<void()> Callback = {});
  void ClearAllTitle();

  void UpdateCombatBtnType(int Status, bool IsUp, Closure<void()> Callback);
  void UpdateCombatBtnPos(Vec2 title);  // above the honour title of a player's plate

  const Ref<Node>& GetBasePanel() const { return m_BasePanel; }
  const Ref<Node>& GetStatusPanel() const { return m_StatusPanel; }  // none on a bare plate

  void OnModelChange() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  using Mark = NpcQuestService::Mark;

  int OwnerId() const;
  void UpdateNameInfo();
  void ShowMark(Mark mark);
  void OnTypeIconTap();

  Ref<Node> m_BasePanel;
  Ref<Node> m_OtherNode;  // above all names
  Ref<Node> m_StatusPanel, m_FetePanel, m_MarkPanel;
  Mark m_PreFlag = Mark::None;
  overhead::Shrink m_Shrink = overhead::kPlateShrink;
  Ref<Node> m_TypeBtn;
  Ref<Sprite> m_TypeStatusIcon;
  std::optional<int> m_TypeStatus;
  std::unique_ptr<clsComp2D> m_ArmingReadyPanel;
};
