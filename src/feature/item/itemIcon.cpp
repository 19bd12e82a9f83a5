#include "feature/item/itemIcon.h"

#include <cmath>

#include "base/const.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/item/compoundRow.h"
#include "feature/item/itemFrames.h"
#include "record/item/bag.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

namespace {

using overhead::CreateLabel, overhead::kLeft, overhead::kRight;

constexpr double kShortFrom = 100000;

// "10万"
std::string ShortAmount(double amount, double from = kShortFrom) {
  constexpr double kTenThousand = 10000;
  return amount >= from ? text::Format("%d万", {std::floor(amount / kTenThousand)})
                        : text::Format("%d", {amount});
}

// "16.9万": a price, and what is too little for it, cannot do without tenths.
std::string ShortWithTenths(double amount) {
  const double tenths = std::floor(amount / 1000);
  if (amount < kShortFrom || std::fmod(tenths, 10) == 0) return ShortAmount(amount);
  return text::Format("%.1f万", {tenths / 10});
}

bool IsGodBody(const ItemRow& row) { return row.Category == "神体道具"_n; }
bool IsCard(const ItemRow& row) { return row.Sort == "佣兵卡片"_n && row.Param2 > 0; }

}  // namespace

clsItemIcon::clsItemIcon(const Ref<Node>& parent, const Reward& reward)
    : m_Shown(reward), m_Root(AddPanel(parent)), m_Face(AddPanel(m_Root)) {}

// ---- Forms

const ItemRow& clsItemIcon::Begin() {
  m_Face->RemoveAllChild();
  const ItemRow* const row = ItemRow::Find(m_Shown.item.Key(), m_Shown.Level);
  if (!row) Fail("没有这个物品" + m_Shown.item.Key().ToText());
  return *row;
}

// The frame and the picture, with what the kind of item adds to them.
void clsItemIcon::AddFace(const ItemRow& row, const Ref<Node>& parent) {
  const bool isRuneGoods = row.Sort == "符文经验道具"_n || row.Sort == "随机符文"_n;
  const bool hasFrame = row.Category != "符文"_n && !isRuneGoods;
  m_Panel = AddSprite(parent, hasFrame ? Const().ItemPanelList[row.Quality].AsName() : "全透明"_n);
  m_Icon = AddSprite(parent, row.IconName.Key().AsName());
  if (isRuneGoods) m_Icon->SetScale(0.6);
  if (IsCard(row)) AddStars(parent, row.Param2, {0, 40}, 100);
  if (IsGodBody(row)) {
    AddSprite(m_Icon, Const().GODBODY_ANGLE_ICONNAME[row.ShenTiType].AsName(), {50, -50});
    AddLevelBadge(row, row.NeedLevel);
    if (m_Shown.Amount == 1 && row.SuffixAttr1) AddStars(m_Icon, 1, {0, 35}, 90);
  }
  if (row.Category == "魂石"_n) AddLevelBadge(row, row.Level);
  if (row.Category == "碎片"_n) AddSprite(m_Icon, Const().ItemChipList[row.Quality].AsName());
}

void clsItemIcon::AddStars(const Ref<Node>& parent, int count, Vec2 at, double width) {
  constexpr double kStep = 16;
  const Ref<Sprite> bar = AddSprite(parent, "通用新_进度条底1"_n, at);
  bar->SetSize(width, 20);
  for (int i = 0; i < count; ++i) {
    AddSprite(bar, "通用新_星星1"_n, {(i - (count - 1) / 2.0) * kStep, 0})->SetScale(0.5);
  }
}

void clsItemIcon::AddLevelBadge(const ItemRow& row, int level) {
  const Ref<Sprite> badge =
      AddSprite(m_Icon, "通用_等级品质" + std::to_string(row.Quality), {-35, -35});
  CreateLabel(badge, {.fontSize = 20, .box = {100, 20}, .fontStyle = "m1"_n, .at = {-2, -5}},
              std::to_string(level));
}

void clsItemIcon::ShowIcon() {
  AddFace(Begin(), m_Face);
  m_NumLabel = CreateLabel(
      m_Face,
      {.fontSize = 24, .box = {90, 24}, .align = kRight, .fontStyle = "m1"_n, .at = {0, 22}});
  UpdateItemNum(m_Shown.Amount);
}

void clsItemIcon::ShowPopupIcon(bool IsVipAdd, double FontSize) {
  constexpr double kPopupShortFrom = 1000000;
  const ItemRow& row = Begin();
  const Ref<Node> face = AddPanel(m_Face);
  face->SetScale(0.8);
  AddFace(row, face);
  const bool hasStars = IsCard(row) || (IsGodBody(row) && row.SuffixAttr1 && m_Shown.Amount == 1);
  if ((row.Category != "符文"_n || m_Shown.Amount > 1) && !hasStars) {
    CreateLabel(
        m_Face,
        {.fontSize = 16, .box = {80, 16}, .align = kRight, .fontStyle = "m1"_n, .at = {-4, 30}},
        "X" + ShortAmount(m_Shown.Amount, kPopupShortFrom));
  }
  const Name style = Const().StrColorType1[row.Quality].AsName();
  CreateLabel(m_Face, {.fontSize = FontSize, .box = {300, 16}, .fontStyle = style, .at = {0, 55}},
              row.name);
  if (!IsVipAdd) CreateVipAdd();
}

void clsItemIcon::ShowIcon1(double ItemMaxNum) {
  AddFace(Begin(), m_Face);
  const double owned = bag().GetItemAmountByItemId(m_Shown.item.Int());
  CreateLabel(
      m_Face,
      {.fontSize = 16, .box = {130, 16}, .align = kRight, .fontStyle = "m1"_n, .at = {-20, 29}},
      (owned < ItemMaxNum ? ShortWithTenths(owned) : ShortAmount(owned)) + '/' +
          ShortWithTenths(ItemMaxNum));
  if (owned >= ItemMaxNum) return;
  m_Panel->SetDrawFlag(DrawFlag::Grey);
  m_Icon->SetDrawFlag(DrawFlag::Grey);
}

void clsItemIcon::ShowIcon2() { m_Icon = AddSprite(m_Face, Begin().IconName.Key().AsName()); }

void clsItemIcon::ShowIcon3() {
  constexpr int kOrange = 5;
  const ItemRow& row = Begin();
  AddSprite(m_Face, "通用_饰品框" + std::to_string(row.Quality));
  if (row.Quality >= kOrange) CreateFaGuangFlash();
  m_Icon = AddSprite(m_Face, row.IconName.Key().AsName());
}

void clsItemIcon::UpdateItemNum(double Amount) {
  m_NumLabel->SetText(Amount > 1 ? ShortAmount(Amount) : "");
}

void clsItemIcon::UpdateItemNum4() {
  const ItemRow& row = *m_Shown.item;
  const CompoundRow* const recipe = CompoundRow::kTable.Find(row.FashionDress);
  if (row.Category != "碎片"_n || !recipe || !m_NumLabel) return;
  double needed = 0;
  for (const Reward& material : recipe->Materials) needed += material.Amount;
  const double owned = bag().GetItemAmountByItemId(row.id);
  MatchFontStyle(m_NumLabel,
                 text::Format("[%s]%d#n/%d", {owned < needed ? "t8" : "t9", owned, needed}));
}

// ---- Marks

void clsItemIcon::ShowCornerMark(const std::string& Txt, double Scale) {
  if (Txt.empty()) return;
  const Ref<Sprite> ribbon = AddSprite(m_Face, "通用新_角标7"_n, {-25 * Scale, -25 * Scale});
  ribbon->SetScale(0.8 * Scale);
  CreateLabel(ribbon, {.fontSize = 25, .box = {50, 20}, .fontStyle = "m18"_n, .at = {-12, -12}},
              Txt)
      ->SetRotation(-45);
}

void clsItemIcon::CreateVipAdd(double TeamAddNum) {
  const clsUserData* const hero = UserMgr().Hero();
  const Value data = hero ? hero->GetBrivoltActData() : Value();
  double bonus = 0;
  if (m_Shown.item == ItemRow::kExpeditionMoney) {
    bonus = objdata::GetVipInfo()["YZMoneyNum"_n].Number(1) * 100 - 100;
  } else if (m_Shown.item == ItemRow::kMoney && data["IsActive"_n].Number() > 0) {
    bonus = data["AddMoneyNum"_n].Number();
  } else if (table::has_value(Const().EnergyItemId, m_Shown.item.Key())) {
    bonus = rewardService().PylonEnergyRate + TeamAddNum - 100;
  }
  if (bonus <= 0) return;
  AddSprite(m_Face, "通用新_箭头3_1"_n, {10, -45})->SetScale(0.5);
  CreateLabel(
      m_Face,
      {.fontSize = 22, .box = {150, 22}, .align = kLeft, .fontStyle = "m9"_n, .at = {97, -43}},
      text::Format("%d%%", {bonus}));
}

void clsItemIcon::CreateNewMarked() {
  constexpr int kFlash = 10036;
  if (!m_MarkedBg) m_MarkedBg = AddLoopingFlash(m_Face, kFlash);
}

void clsItemIcon::CreateFaGuangFlash(double Scale) {
  constexpr int kFlash = 40011;
  AddLoopingFlash(m_Face, kFlash)->SetScale(Scale);
}

void clsItemIcon::DeleteMarked() { RemoveFlash(m_MarkedBg); }

void clsItemIcon::IsChoseItem(bool IsChose) {
  constexpr int kFlash = 10035;
  RemoveFlash(m_ChoseBg);
  if (IsChose) m_ChoseBg = AddPassingFlash(m_Face, kFlash, {0, -2});
}

void clsItemIcon::CreateSurroundFlash() {
  constexpr int kFlash = 42113;
  if (!m_SurroundFlash) m_SurroundFlash = AddLoopingFlash(m_Face, kFlash);
}

void clsItemIcon::ShowRedDot() { AddSprite(m_Face, "通用_红点"_n, {40, -40}); }

// ---- Touches

void clsItemIcon::OnTap(Closure<void()> act) const {
  const Hold<Button> button = resMgr().CreateButton("全透明按钮"_n);
  button->SetSize(108, 108);
  button->On(UiEvent::OnLButtonUp, std::move(act));
  m_Root->AddChild(button);
}

void clsItemIcon::CreateHoverTips() const {
  OnTap([shown = m_Shown, face = m_Face] {
    itemFrames().ShowItemTips(shown.item.Int(), shown.Level, *face);
  });
}

void clsItemIcon::CraateShedFrame(double ItemMaxNum) const {
  OnTap([shown = m_Shown, ItemMaxNum] {
    itemFrames().ShowShedFrame({shown.item.Int(), shown.Level, ItemMaxNum});
  });
}
