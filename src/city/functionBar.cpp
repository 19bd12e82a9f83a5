#include "city/functionBar.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/setting.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/fashionRows.h"
#include "feature/shop/fashionHouse.h"
#include "feature/worn/relics.h"
#include "screen/view/services.h"
#include "screen/widget/resRows.h"
#include "world/overhead/widgets.h"

void clsMainMenuFactory::OnCreate() {
  clsCompBaseUI::OnCreate("main/mainMenuFactory");
  Show("Node5"_n, false);
  Follow({"UPDATE_FUNCOPEN"_n}, [this] { CheckFuncOpenStatus(); });
  Follow({"CanSweepEquipNum"_n}, [this] { CallAttention(); });
  Follow({"IntegralPoint"_n, "c_fashion_house_info"_n}, [this] { RefreshDiscount(); });
  Follow({"IntegralPoint"_n, "c_lottery_gene_data"_n}, [this] {
    const double percent = relics().GetDrawDiscount();
    UpdateGeneButtonStatus(percent < 100, percent);
  });
}

void clsMainMenuFactory::UpdateGeneButtonStatus(bool IsDiscount, double Num) {
  Node& place = Comp("ImageGeneDiscount"_n);
  place.RemoveAllChild();
  if (!IsDiscount) return;
  const Name picture("限时折扣小图_" + Value(Num / 10).ToText());
  if (PictureRow::kTable.Find(picture)) overhead::AddSprite(&place, picture, {0, 0})->SetScale(0.8);
}

void clsMainMenuFactory::RefreshDiscount() {
  Node& holder = Comp("DiscountNode"_n);
  holder.RemoveAllChild();
  const double part = fashionHouse().GetSalesDiscount(FashionClothRow::kHouse);
  if (part >= 1) return;
  AddSprite(&holder, text::Format("十连抽新_折扣%d", {part * 10}));
}

void clsMainMenuFactory::CallAttention() {
  constexpr int kComes = 1788, kStays = 1789, kGoes = 1790;
  constexpr double kShown = 5, kPause = 20;
  const Value& least = CONST()["MERCENARY_CONST"_n]["MERCENARY_EQUIPMENT_CAN_SWEEP"_n];
  if (CountWhoCanSweep() < least.Number()) return;
  Node& place = Comp("FlashNode"_n);
  place.StopActions();
  RemoveFlash(m_Attention);
  const auto show = action::Call([this, &place] {
    m_Attention = AddPassingFlash(&place, kComes);
    m_Attention->On(UiEvent::OnEnd, [this, &place] {
      RemoveFlash(m_Attention);
      m_Attention = AddLoopingFlash(&place, kStays);
    });
  });
  const auto hide = action::Call([this, &place] {
    RemoveFlash(m_Attention);
    AddPassingFlash(&place, kGoes);
  });
  place.RunAction(action::Sequence({show, action::Delay(kShown), hide, action::Delay(kPause), show,
                                    action::Delay(kShown), hide}));
}

void clsMainMenuFactory::CheckFuncOpenStatus() {
  constexpr double kFirstX = -78, kPitch = 76;
  if (!m_IsShowType) return PackSecondPage(kFirstX + kPitch, kPitch);
  const FuncOpenService& gate = Client::Current().Get<FuncOpenService>();
  double x = kFirstX;
  for (const char* const feature : {"伙伴", "武器", "技能", "圣物", "神体"}) {
    const FuncOpenRow* const row = FuncOpenRow::Find(feature);
    if (!row || !gate.IsFuncOpen(row->id) || !CanLead(row->BtnName)) continue;
    const Ref<Node> button = GetCompsByName(row->BtnName);
    if (!button) continue;
    button->SetPosition(x, 0);
    x -= kPitch;
  }
}

// A newcomer's few buttons stand side by side here, too.
void clsMainMenuFactory::PackSecondPage(double x, double pitch) {
  for (const Ref<Node>& button : Comp("Node3"_n).Children()) {
    if (!button->IsVisible()) continue;
    button->SetPosition(x, 0);
    x -= pitch;
  }
}

void clsMainMenuFactory::ChangeFactoryType() {
  constexpr double kAway = 600, kOut = 0.1, kIn = 0.2;
  Node &first = Comp("Node2"_n), &second = Comp("Node3"_n);
  first.StopActions();
  second.StopActions();
  (m_IsShowType ? first : second).RunAction(action::MoveTo(kOut, kAway, 0));
  (m_IsShowType ? second : first).RunAction(action::MoveTo(kIn, 0, 0));
  m_IsShowType = !m_IsShowType;
  CheckFuncOpenStatus();
}

void clsMainMenuFactory::ChangeType(int Num) {
  constexpr double kAway = 500;
  if (Num == 1 || Num == 2) {
    m_IsShowType = Num == 1;
    Comp("Node2"_n).SetPosition(m_IsShowType ? 0 : kAway, 0);
    Comp("Node3"_n).SetPosition(m_IsShowType ? kAway : 0, 0);
  }
  CheckFuncOpenStatus();
}

bool clsMainMenuFactory::ShowExtraBtns() {
  Node& row = Comp("Node5"_n);
  row.SetVisible(!row.IsVisible());
  EventMgr().DispatchEvent("MAIN_ROTATE"_n);
  return row.IsVisible();
}
