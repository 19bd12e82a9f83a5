#include "screen/scene/loadingView.h"

#include "base/const.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "screen/scene/loading.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"

void clsLoadingScreen::OnCreate(const Args& params) {
  clsLoading::OnCreate();
  m_IsBuilt = Guarded([this] {
    CreateShade();
    Init();
    ShowProgress();
  });
  loading().OnScreenUp();
  m_Steps.Start(params, m_Options);
  CreateTimer("loading"_n, Const::FPS_TIME, true, [this] { OnUpdate(); });
}

void clsLoadingScreen::OnDestroy() {
  loading().OnScreenGone();
  m_Steps.End();
  m_BaseUI.OnDestroy();
  clsLoading::OnDestroy();
}

void clsLoadingScreen::OnUpdate() {
  const bool isDone = m_Steps.Step();
  if (!HasTimer("loading"_n)) return;  // the step has led on to another scene
  if (m_IsBuilt) ShowProgress();
  if (isDone) OverLoading();
}

namespace {

struct LoadingRow : RawRow {
  static const RowTable<LoadingRow> kTable;
  void Read(RowReader& in) {
    RawRow::Read(in);
    in.CheckAs<Id<PictureRow>>({"Bg"});
    in.CheckAs<std::string>({"TipsStr"});
  }
};
const RowTable<LoadingRow> LoadingRow::kTable("setting/loading_tips_cfg", "loading配置");

Value AnyOf(const Value& rows) {
  const int count = static_cast<int>(rows.AsTable().Count());
  return count > 0 ? rows[host().time.Random(1, count)] : Value();
}

void AddFullScreen(const Ref<Node>& parent, const Hold<Sprite>& picture) {
  picture->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  parent->AddChild(picture);
}

}  // namespace

void clsLoadingView::Init() {
  m_BaseUI.OnCreate("loading/loadingView");
  AddChild(m_BaseUI);

  host().time.Seed(host().time.NowMs());
  const Value tips = ALLSETTING("LOADING_TIPS_CFG"_n);
  const Value row = AnyOf(tips["loading配置"_n]);
  const Value& majia = EnvConst().MAJIA;
  AddFullScreen(&m_BaseUI.Comp("panel"_n),
                majia ? resMgr().CreateSpriteByPath("res/panel/login/loginnew/loading-majia" +
                                                    majia.ToText() + ".jpg")
                      : resMgr().CreateSprite(row["Bg"_n].AsName()));
  const Value tip = row["TipsStr"_n] ? row["TipsStr"_n] : AnyOf(tips["Tips库"_n])["TipsStr"_n];
  m_BaseUI.Comp<Label>("TipLab"_n).SetText(tip.Text());
  m_BaseUI.Comp("RemindLab"_n).SetVisible(global().IsLoadingFrist);
  global().IsLoadingFrist = false;
  m_BaseUI.Comp<ProgressBar>("Progress1"_n).SetMaxValue(100);

  const bool hasDoor = global().CLOSE_LOADING_TYPE;
  if (hasDoor) OpenCabinDoor();
  if (hasDoor || global().IS_SHOW_LOADING) m_BaseUI.SetVisible(false);
}

void clsLoadingView::OpenCabinDoor() {
  constexpr int kDoorOpens = 40007;
  const Hold<Node> centre = resMgr().CreatePanel();
  centre->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  AddChild(centre);
  AddFullScreen(centre, resMgr().CreateSprite("机舱门背景"_n));

  const auto [flash, clip] = resMgr().CreateGuiFlash(kDoorOpens, [this] { m_PlayOver = true; });
  centre->AddChild(flash);
  flash->Play(clip, true);
  m_PlayOver = false;
}

void clsLoadingView::ShowProgress() {
  const double value = m_Steps.RoundedProgress();
  ProgressBar& bar = m_BaseUI.Comp<ProgressBar>("Progress1"_n);
  bar.SetValue(value);
  // It shines where the filled part ends.
  Node& glint = m_BaseUI.Comp("FlashNode"_n);
  glint.SetVisible(value > 0 && value < 100);
  glint.SetPosition(bar.GetSize().w / 100 * value + 8, 0);
}

void clsLoadingView::OverLoading() {
  if (m_PlayOver) sceneMgr().GetCurScene()->HideLoading();
}

void clsLoadingView::OnDestroy() {
  clsLoadingScreen::OnDestroy();
  // The scene opens whatever fails here.
  Guarded([this] { HandOver(); });
}

void clsLoadingView::HandOver() {
  Global& state = global();
  const Name wanted = state.Mercenaries ? "MercenarynewView"_n
                      : state.Weapon    ? "WeaponnewView"_n
                      : state.Skill     ? "SkillMainView"_n
                                        : Name();
  state.Mercenaries = state.Weapon = state.Skill = state.CLOSE_LOADING_TYPE = false;

  const int id = m_Steps.SceneId().Int();
  if (id >= 10000 && id <= 10003) settingDataMgr().StartCountFps();
  UserHub().DispatchEvent("PlayStageLineEffect"_n);
  if (wanted.Empty() || sceneMgr().IsCombatScene()) return;
  uiMgr().CloseAllUi();
  uiMgr().Show(wanted);
}
