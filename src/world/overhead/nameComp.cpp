/*
 * Shows name and level over an object, or a face instead of them, on a panel that follows it. The
 * constructor builds both labels, and ShowLabels switches them as a pair. CreateFace adds the
 * component where there is none and marks it as only for the face, which RemoveFace reads to
 * decide whether the labels come back.
 */
#include "world/overhead/nameComp.h"

#include "screen/scene/sceneMgr.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"

clsNameComp::clsNameComp(clsSceneObj& owner) : Comp(owner) {
  using namespace overhead;
  const Name bar = owner.GetByName("HpStrandName"_n).AsName();
  const double width =
      bar.Empty() ? 60 : resMgr().GetRow("ProgressResConfig"_n, bar)["Size"_n][1].Number();
  const bool isLobby = sceneMgr().IsCurScene("CampScene");
  const std::string name = std::string(owner.GetByName("NameColor"_n).Text()) +
                           PlainText(owner.GetByName("Name"_n).Text());
  const int level = owner.GetByName("MissionLv"_n).Int(1);

  m_HeamalNode = AddPanel(Container());
  LabelLook look{
      .fontSize = 15, .box = {width, 15}, .align = isLobby ? kCentre : kLeft, .at = {0, -15}};
  m_NameLab = CreateLabel(m_HeamalNode, look, name);
  look.align = kRight;
  look.fontStyle = "m5"_n;
  // Made even when its text is empty, since ShowLabels uses both labels.
  m_LvLab = CreateLabel(m_HeamalNode, look, isLobby ? "" : std::to_string(level));
  clsNameComp::OnModelChange();
}

void clsNameComp::OnDestroy() {
  overhead::Remove(m_HeamalNode);
  clsBaseComp::OnDestroy();
}

void clsNameComp::OnModelChange() {
  // Goes by m_IsShow, so a new model does not bring back a hidden name.
  m_IsShow ? overhead::FollowAsName(m_HeamalNode, m_CtrlObj) : overhead::Unfollow(m_HeamalNode);
}

void clsNameComp::SetVisible(bool IsShow) {
  m_IsShow = IsShow;
  OnModelChange();
}

void clsNameComp::CreateFace(clsSceneObj& owner, Name image, double scale, bool bobs) {
  if (!owner.GetCompObj<clsNameComp>()) owner.AddCompObj<clsNameComp>(owner).m_IsOnlyForFace = true;
  clsNameComp& comp = *owner.GetCompObj<clsNameComp>();
  comp.RemoveFace();
  // Has to follow RemoveFace, which may just have shown the labels again.
  comp.ShowLabels(false);
  comp.m_Face = overhead::AddSprite(comp.m_HeamalNode, image);
  comp.m_Face->SetScale(scale);
  if (bobs)
    Comp2DActionDataMgr::GeneralMoveSpeedToPanel(comp.m_Face, {}, {0, -10}, {}, 1, {}, true);
}

void clsNameComp::RemoveFace() {
  overhead::Remove(m_Face);
  ShowLabels(!m_IsOnlyForFace);
}

void clsNameComp::ShowLabels(bool on) {
  m_NameLab->SetVisible(on);
  m_LvLab->SetVisible(on);
}
