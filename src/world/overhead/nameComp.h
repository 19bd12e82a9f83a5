#pragma once

#include "world/component/baseComp.h"
#include "world/overhead/widgets.h"

// Name and level above the health bar, or the face that a cut-scene puts in their place.
class clsNameComp : public Comp<CompType::NameComp> {
 public:
  explicit clsNameComp(clsSceneObj& owner);

  void SetName(std::string_view name) { m_NameLab->SetText(name); }
  void SetVisible(bool IsShow);
  void Bind2Top() { m_HeamalNode->Bind2Top(); }

  // For any object: one that had no name over it has none afterwards.
  static void CreateFace(clsSceneObj& owner, Name image, double scale = 1, bool bobs = false);
  void RemoveFace();

  void OnModelChange() override;
  void OnDestroy() override;

 private:
  void ShowLabels(bool on);

  Ref<Node> m_HeamalNode;
  Ref<Label> m_NameLab, m_LvLab;
  Ref<Sprite> m_Face;
  bool m_IsShow = true;
  bool m_IsOnlyForFace = false;
};
