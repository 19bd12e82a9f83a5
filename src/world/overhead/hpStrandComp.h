#pragma once

#include <memory>
#include <string>
#include <vector>

#include "world/overhead/castBar.h"
#include "world/overhead/overhead.h"

class clsCompChatItem;

// "873", "12.5k", "250m".
std::string HpText(double Hp);
// Where the marks of a player's bar stand, as shares of its width.
std::vector<double> HpTicks(double MaxHp);

// Health bar, cast bar and speech bubble over a head. Each is built when it is first asked for.
class clsHpStrandComp : public Comp<CompType::HpStrandComp, clsSceneObj, HpBar> {
 public:
  explicit clsHpStrandComp(clsSceneObj& owner);
  ~clsHpStrandComp() override;

  // Once. With a name it is a player's bar, with marks and the number; without, the one of the
  // owner's HpStrandName.
  void ShowHpProgress(Name HpStr = {});
  void ChangeHpType(Name HpStr);
  void HideHaemal() { m_HaemalNode->RemoveFromParent(); }  // only cast bar and bubble stay

  void ShowPrepareProgress(double ms, std::string_view Desc, bool IsCanNotInterrupt) override {
    ShowPrepareProgress(ms, Desc, IsCanNotInterrupt, 0);
  }
  void ShowPrepareProgress(double ms, std::string_view Desc, bool IsCanNotInterrupt,
                           double OffsetY);
  void HidePrepareProgress() override { m_Cast.Hide(); }

  void Chat(std::string_view Tips, bool NoStop = false);  // for three seconds, or until StopChat
  void StopChat();
  bool Says(std::string_view Tips) const;  // at this moment

  void SetVisible(bool IsShow) override;
  bool IsShow() const { return m_IsShow; }
  void Bind2Top() { m_ParentPanel->Bind2Top(); }
  const Ref<Node>& GetPanel() const { return m_ParentPanel; }  // or none

  void OnModelChange() override { DoFollowNode(m_IsShow); }
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  void EnsurePanel();
  void DoFollowNode(bool IsFollow);
  void BuildHaemal(Name HpStr);
  void Subscribe();
  void ChangeHaemal();
  double HpPercent() const;
  bool IsOverHero() const;
  CastBar::Look CastLook(bool IsCanNotInterrupt) const;
  void ShowControl();

  Ref<Node> m_ParentPanel, m_HaemalNode;
  Ref<ProgressBar> m_Lucency;  // trails the health
  Ref<ProgressBar> m_Hp;
  Ref<Label> m_HpNumLab, m_DebugIsControl;
  CastBar m_Cast;
  std::unique_ptr<clsCompChatItem> m_ChatItem;
  const bool& m_ShowsControl;
  const double m_Speed;  // of the trailing bar, percent a frame
  double m_Percent = 100, m_Lag = 100;
  bool m_IsShow = true;
};
