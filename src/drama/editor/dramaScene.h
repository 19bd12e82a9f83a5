#pragma once

#include "drama/editor/cameraCtrl.h"
#include "drama/editor/dramaData.h"
#include "drama/editor/propertyPanel.h"
#include "host/scene/shape.h"

// The editor of cut-scenes, over the running 3-D scene, whose input and fight rest meanwhile. It
// works on the files that the player plays, and makes room for one that is tried out. What is not
// saved outlasts an end that nobody has confirmed.
class clsDramaScene : public clsComp2D {
  GAME_CLASS(clsDramaScene, clsComp2D)

 public:
  void OnCreate(const Args& params) override;
  void OnShow(const Args& params) override;
  void OnDestroy() override;

 private:
  void OnUpdate();
  void TakeScene(bool isTaken);  // its controls
  void OnKeyDown(int Key);
  void UpdateProp();  // all panels
  void UpdateAllDramaProp();
  void UpdateBaseProp();
  void UpdateExtendProp();
  void AddArguments(std::vector<Property>& rows, const clsCmdData& cmd);

  void Close();
  bool MayExit();  // or the player is asked
  // Goes on at once if all is saved, else if the player says so.
  void AskFor(const std::string& question, Closure<void()> goOn);
  void SaveToFile();
  void NewDrama();
  void DelDrama();
  void Preview();
  void CopyCameraInfo();
  void PreviewCameraInfo();
  void Notice(const std::string& text);  // unless it is empty

  clsDramaDataMgr m_Data;
  std::string m_CmdName;  // to be added
  std::string m_NewDramaName;

  clsCompCameraCtrl m_CameraCtrl;
  clsCompPropertyPanel m_AllDramaProp, m_BaseProp, m_ExtendProp, m_Prop;
  Ref<Node> m_Shade, m_Notice, m_OptionPanel;
  Ref<Button> m_CloseBtn;  // it ends what is tried out first
  Ref<Label> m_DebugLabel;
  Hold<Shape> m_ShapeNode;
};
