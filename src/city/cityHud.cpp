#include "city/cityHud.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "city/cityFrames.h"
#include "city/cityMap.h"
#include "city/functionBar.h"
#include "city/menuBtn.h"
#include "combat/battle/frame/merDetailFrame.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/statistics/damageMeter.h"
#include "core/text.h"
#include "feature/chat/chatStrip.h"
#include "feature/entrances.h"
#include "feature/item/itemFrames.h"
#include "feature/manual.h"
#include "feature/quest/taskViews.h"
#include "feature/shop/shop.h"
#include "host/gui/sprites.h"
#include "link/loginData.h"
#include "link/pingMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/sceneLineMgr.h"
#include "record/userMgr.h"
#include "screen/scene/services.h"
#include "screen/widget/digits.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

clsCityHud::clsCityHud() = default;
clsCityHud::~clsCityHud() = default;

void clsCityHud::OnCreate() {
  clsCompBaseUI::OnCreate("main/mainSceneUi");
  MountFunctionBar();
  m_ChatMsgView = std::make_unique<clsChatMsgView>();
  m_ChatMsgView->OnCreate();
  m_ChatMsgView->JoinIn(&Comp("ChatNode"_n));

  clsUserData* hero = UserMgr().Hero();
  if (!hero) hero = &UserMgr().AddUserData(Table{{"Uid", UserMgr().HEROUID}});
  Follow(*hero,
         {"Level"_n, "Name"_n, "Fighting"_n, "Exp"_n, "LevelExp"_n, "VipLevel"_n, "Strength"_n,
          "Money"_n, "Gold"_n, "UseMid"_n},
         [this] { ShowPlayer(); });
  Follow(SceneLineMgr(), {"UpdateSceneline"_n}, [this] {
    ShowLine();
    ShowServer();  // this window may have taken it over
  });
  Follow({"TIME_STATUS_UPDATE"_n}, [this] { ShowClock(); });
  Follow({"UPDATE_FUNCOPEN"_n}, [this] { SortOpenInterfaceBtn(); });
  Follow({"c_funcmanual_open"_n, "c_funcmanual_chgstatus"_n}, [this] { UpdateFuncOpenBtn(); });
  Show("Battery"_n, false);
  UserHub().AddEvent("clsCityHud", {"BATTERY_STATUS_UPDATE"},
                     [this](const Raised& event) { ShowBattery(event[0]); });
  PingMgr().AddEvent("clsCityHud", {"CurrentPing"},
                     [this](const Raised& ping) { ShowPing(ping[0].Number()); });
  ShowPing(PingMgr().GetCurrentPing());

  ShowServer();
  OnClick("Btn2"_n, [] { npcTalk().MoveToStagePoint(); });
  Show("ActivityFold"_n, false);
  OnClick("ActivityBtn"_n, [this] {
    Node &row = Comp("Node3"_n), &icon = Comp("ActivityIcon"_n);
    row.SetVisible(!row.IsVisible());
    Show("ActivityFold"_n, !row.IsVisible());
    icon.StopActions();
    icon.RunAction(action::RotateTo(0.2, row.IsVisible() ? 0 : 90));
  });
  const std::string questions = EnvConst().QUEST_URL.ToText();
  Show("QnABtn"_n, static_cast<bool>(EnvConst().QUEST_URL));
  OnClick("QnABtn"_n, [questions] { host().phone.Ask("openLink"_n, {questions}); });

  OnClick("PlayerBtn"_n, [this] { ShowAttributes(); });
  OnClick("Btn8"_n, [this] { ShowBtnFrame(true); });
  OnClick("StrengthBtn"_n, [] { ShopDataMgr().OfferStamina(); });
  OnClick("m_TouchBtn1"_n, [this] { ShowStrengthTip(); });
  for (const auto& [button, currency] :
       {std::pair("m_TouchBtn2"_n, ItemRow::kMoney), {"m_TouchBtn3"_n, ItemRow::kDiamonds}}) {
    OnClick(button, [this, currency = currency] {
      constexpr double kBelow = 140;
      itemFrames().ShowItemTips(currency, 1,
                                math::ConvertToUIWorldSpace(&Comp("MoneyNode"_n), 0, kBelow));
    });
  }
  for (const auto& [widget, flash] :
       {std::pair("StrongBtn"_n, 40138), {"Image10"_n, 40147}, {"RechargeFlashNode"_n, 1701}}) {
    AddLoopingFlash(&Comp(widget), flash);
  }

  AddEntrances();
  TimerIntegralPoint();

  // Whatever is pending of an earlier showing would go on beside the new one.
  TimeMgr().DelClock("SYSTEM_STATUS_UPDATE"_n);
  TimeMgr().AddClock("SYSTEM_STATUS_UPDATE"_n, 1);
  const auto lookForDoubleRewards = [] { TimeMgr().AddClock("ACTIVITY_SECRET_STAGE"_n, 1); };
  Follow({"UPDATE_FUNCOPEN"_n}, lookForDoubleRewards);
  Follow(EventMgr(), {"TIME_POINT_CHANGE"_n}, lookForDoubleRewards);
  WatchDay();

  m_Tasks = NewTaskTraceView();
  m_Tasks->JoinIn(GetUiParent());
}

void clsCityHud::OnDestroy() {
  UserHub().RemoveEvent("clsCityHud");
  Destroy(m_MenBtn);
  PingMgr().RemoveEvent("clsCityHud");
  Destroy(m_Attributes);
  Destroy(m_StrengthTip);
  Destroy(m_Tasks);
  Destroy(m_ChatMsgView);
  Destroy(m_FactoryFrame);
  Destroy(m_Fighting);
  Destroy(m_VipLevel);
  Destroy(m_RadarView);
  m_Clock.End();
  clsCompBaseUI::OnDestroy();
}

// The bar slides behind the edges of a window.
void clsCityHud::MountFunctionBar() {
  constexpr double kWidth = 560, kHeight = 280, kShift = 240;
  const Hold<ClipNode> window = host().gui.CreateClipNode();
  const Hold<Sprite> stencil = resMgr().CreateSprite("通用新_底1_7", true);
  stencil->SetSize(kWidth, kHeight);
  window->SetStencil(stencil);
  window->SetPosition(-kShift, 0);
  Comp("FunctionNode"_n).AddChild(window);
  m_FactoryFrame = std::make_unique<clsMainMenuFactory>();
  m_FactoryFrame->OnCreate();
  m_FactoryFrame->JoinIn(window);
  m_FactoryFrame->SetPosition(kShift, 0);

  MarkOtherPage();
  OnClick("FunctionBtn"_n, [this] {
    Node& icon = Comp("FunctionIcon"_n);
    icon.StopActions();
    icon.RunAction(action::RotateTo(0.2, m_FactoryFrame->GetShowType() ? 90 : 0));
    m_FactoryFrame->ChangeFactoryType();
    MarkOtherPage();
  });
  Follow({"UPDATE_FUNCOPEN"_n}, [this] {
    Show("ExtraNode"_n, m_FactoryFrame->CanLead("Btn12"_n));  // all that there is in that row
  });
  OnClick("ExtraBtn"_n, [this] {
    const bool isShown = m_FactoryFrame->ShowExtraBtns();
    Comp("RotateIcon"_n).RunAction(action::RotateTo(0.2, isShown ? 90 : 0));
  });
}

void clsCityHud::MarkOtherPage() {
  Show("FirstPage"_n, !m_FactoryFrame->GetShowType());
  Show("SecondPage"_n, m_FactoryFrame->GetShowType());
}

void clsCityHud::ShowRadarView() {
  m_RadarView = std::make_unique<clsRadarSmallView>();
  m_RadarView->OnCreate();
  m_RadarView->JoinIn(&Comp("Radar"_n));
}

// ---- The player

void clsCityHud::ShowPlayer() {
  const clsUserData& hero = *UserMgr().Hero();
  FillTexts(Table{{"Level", hero.GetLevel()},
                  {"Name", hero.GetName()},
                  {"Money", TransformDpsNum(hero.GetMoney())},
                  {"Gold", TransformDpsNum(hero.GetGold())}});
  Comp<Sprite>("HeadImage"_n).SetTexture(PicturePath(PortraitOf(hero.GetUseMid().Int())));
  const double needed = hero.GetLevelExp() ? hero.GetLevelExp() : 100;
  Comp<ProgressBar>("Progress1"_n).SetMaxValue(needed);
  Comp<ProgressBar>("Progress1"_n).SetValue(hero.GetExp());

  const double stamina = hero.GetStrength();
  const double most = CONST()["STRENGTH_CONST"_n]["MAX_REGAIN_STRENGTH"_n].Number();
  SetText("StrengthLab"_n, text::Format(stamina > most ? "[t9]%d#n/%d" : "%d/%d", {stamina, most}));

  constexpr double kLongest = 1'000'000;
  ShowDigits(m_Fighting, Comp("FightNode"_n), "主战斗力"_n, hero.GetFighting());
  if (hero.GetFighting() > kLongest) m_Fighting->UpdateNum2();
  ShowDigits(m_VipLevel, Comp("VipNode"_n), "主vip"_n, hero.GetVipLevel());
}

void clsCityHud::ShowAttributes() {
  Destroy(m_Attributes);
  m_Attributes = std::make_unique<clsMerDetailFrame>();
  m_Attributes->OnCreate([this] { Destroy(m_Attributes); });
  m_Attributes->JoinIn(GetUiParent());
}

void clsCityHud::ShowStrengthTip() {
  Destroy(m_StrengthTip);
  m_StrengthTip = std::make_unique<clsStrengthTip>();
  m_StrengthTip->OnCreate(math::ConvertToUIWorldSpace(&Comp("MoneyNode"_n), 0, 0),
                          [this] { Destroy(m_StrengthTip); });
  m_StrengthTip->JoinIn(GetUiParent());
}

void clsCityHud::ShowBtnFrame(bool on) {
  Destroy(m_MenBtn);
  Show("Btn8"_n, !on);
  if (!on) return;
  m_MenBtn = std::make_unique<clsMenuBtn>();
  m_MenBtn->OnCreate([this] { ShowBtnFrame(false); });
  m_MenBtn->SetPosition(1050, 362);
  m_MenBtn->JoinIn(GetUiParent());
}

void clsCityHud::ShowServer() {
  const LoginData::Server* const server = loginData().GetServer();
  SetText("LabServerName"_n, server ? PlainText(server->Name) : "");
}

void clsCityHud::ShowLine() {
  const clsSceneLineMgr& lines = SceneLineMgr();
  std::string name;
  for (const auto& [place, line] : lines.GetLines()) {
    if (line["SceneId"_n] == lines.GetCurSceneId() && line["LineId"_n] == lines.GetCurLineId()) {
      name = line["Name"_n].Text();
    }
  }
  SetText("LabChangeline"_n, name);
}

// ---- The device

int clsCityHud::SignalBars(double ping) { return ping <= 150 ? 3 : ping <= 300 ? 2 : 1; }

int clsCityHud::BatterySprites(double percent) {
  return static_cast<int>(std::clamp(std::floor(percent / 20) + 1, 1.0, 5.0));
}

// Two bars until a probe has come back.
void clsCityHud::ShowPing(double ping) {
  constexpr double kUnknown = 200;
  Show("LabPing"_n, ping > 0);
  Fill("LabPing"_n, {ping});
  Node& icon = Comp("WifiIcon"_n);
  icon.RemoveAllChild();
  icon.AddChild(resMgr().CreateSprite(
      Name("主界面新_wift图标" + std::to_string(SignalBars(ping > 0 ? ping : kUnknown)))));
}

void clsCityHud::ShowBattery(const Value& percent) {
  Node& battery = Comp("Battery"_n);
  battery.RemoveAllChild();
  battery.SetVisible(percent.IsNumber());
  if (!percent.IsNumber()) return;
  for (int i = 1; i <= BatterySprites(percent.Number()); ++i) {
    const Hold<Sprite> part = resMgr().CreateSprite("主界面新_电池图标2");
    part->SetPosition(-16 + 5 * i, 0);
    battery.AddChild(part);
  }
}

void clsCityHud::ShowClock() {
  const std::tm now = host().time.Local(host().time.Wall());
  m_Clock.Show(Comp("TimeNode"_n), now.tm_hour, now.tm_min);
}

// Daily features are looked at anew when a game day begins.
void clsCityHud::WatchDay() {
  m_OldDay = TimeMgr().GameDay();
  CreateTimer("UpdateTime"_n, Const::FPS_TIME, true, [this] {
    const int day = TimeMgr().GameDay();
    if (std::exchange(m_OldDay, day) != day) UserHub().DispatchEvent("ChangeDayNum"_n);
  });
}

// ---- The upper row

void clsCityHud::AddEntrances() {
  for (const Entrance& entrance : Client::Current().Get<Entrances>().all) {
    const auto show = [this, &entrance] {
      const bool isShown = CanLead(entrance.button) && entrance.runs();
      Show(entrance.button, isShown);
      if (entrance.adorn) entrance.adorn(*this, isShown);
      SortOpenInterfaceBtn();
    };
    Follow(entrance.news, show, entrance.where);
  }
}

// What offers make cheaper is looked at anew at each full hour.
void clsCityHud::TimerIntegralPoint() {
  constexpr double kHour = 60 * 60;
  UserHub().DispatchEvent("IntegralPoint"_n);
  CreateTimer("IntegralPoint"_n, kHour - std::fmod(TimeMgr().GetTime(), kHour), false,
              [this] { TimerIntegralPoint(); });
}

void clsCityHud::SortOpenInterfaceBtn() {
  constexpr double kFirstX = -96, kPitch = 85, kY = 128;
  double x = kFirstX;
  for (const auto& [place, name] : CONST()["OTHER_CONST"_n]["MAIN_INTERFACE_SORT"_n]) {
    Node& entrance = Comp(name.AsName());
    if (!entrance.IsVisible()) continue;
    entrance.SetPosition(x, kY);
    x -= kPitch;
  }
}

// ---- What comes next

void clsCityHud::UpdateFuncOpenBtn() {
  constexpr int kEntrance = 10061;
  const ManualRow* const row = ManualRow::kTable.Find(ManualMgr().DecideMainSceneNum());
  const bool isThere = row && !ManualMgr().IsDone();
  Show("NextNode"_n, isThere);
  if (!isThere) return;
  Node &icon = Comp("m_NodIcon"_n), &flashNode = Comp("m_FlashNode"_n);
  icon.RemoveAllChild();
  flashNode.RemoveAllChild();
  const Hold<Sprite> picture = resMgr().CreateSprite(row->Icon);
  picture->SetScale(0.7);
  icon.AddChild(picture);
  SetText("m_NodName"_n, row->name);
  SetText("m_CondLab"_n, ManualMgr().HintOf(*row));
  if (row->EntranceEffect) {
    const auto [flash, clip] = resMgr().CreateGuiFlash(kEntrance);
    flashNode.AddChild(flash);
    flash->Play(clip, false);
  }
  if (!row->TinyIcon.Empty()) {
    const Hold<Sprite> corner = resMgr().CreateSprite(row->TinyIcon);
    corner->SetAnchorPoint(1, 1);
    corner->SetPosition(0, 5);
    icon.AddChild(corner);
  }
}
