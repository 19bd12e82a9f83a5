#pragma once

#include <optional>

#include "world/component/baseComp.h"
#include "world/overhead/widgets.h"

class clsUserData;
struct HonorRow;

// An honour title as it stands over a name.
void AddHonorTitle(const Ref<Node>& parent, const HonorRow& honor);

// The plate over a player outside a fight: rank and name, above them the guild, and above that the
// honour title. It follows the changes of the player's record, unless it is one of a team room.
class clsTitleComp : public Comp<CompType::TitleComp> {
 public:
  explicit clsTitleComp(clsSceneObj& owner, bool isTeam = false);

  void UpdateTeamNameInfo();
  std::optional<Vec2> GetTitlePosAndSize() const;  // none without an honour title

  void OnModelChange() override;
  void OnDestroy() override;

 private:
  void Subscribe();
  void EnsureNameRow();
  void UpdateNameInfo(const clsUserData& record);
  void UpdateLobbyInfo(const clsUserData& record);
  void UpdateGuildInfo(const clsUserData& record);
  void UpdateTitleInfo(const clsUserData& record);

  Ref<clsUserData> m_Record;  // once it has subscribed
  const bool m_IsTeam;
  Ref<Node> m_BasePanel, m_NamePanel, m_GuildPanel, m_TitlePanel;
  Ref<Label> m_NameLab, m_GuildLab;
  Ref<Sprite> m_NameIcon, m_ZhenYingIcon;
  int m_HonorId = 0;
};
