/*
 * Runs a shop whose customer can draw a discount, and keeps its state in told. The server's
 * messages fill or change that state; the goods, the entrance in the city and the red dot are
 * worked out from it when asked. The same three messages are named as news for the goals and the
 * entrance. While the discount is undrawn, a tap on goods draws it instead of buying.
 */
#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "feature/activity/dealRows.h"
#include "feature/badge.h"
#include "feature/entrances.h"
#include "feature/goals.h"
#include "feature/shop/mysteryRows.h"
#include "feature/shop/shop.h"
#include "record/messageMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"
#include "world/overhead/widgets.h"

namespace {

// The shop that comes for a few days, with a discount that its customer draws.
class MysteryShop : public Module {
 public:
  MysteryShop();
  void ClearData() override { told = {}; }

 private:
  // Const although it marks goods as sold: the change is made through the table inside ItemList.
  void TakeBought(int ItemKey, double Amount, int ItemId, int BuyNum) const;
  bool HasMore() const;
  std::vector<Goal> Goods() const;
  void Adorn(clsCompBaseUI& city, bool isShown) const;
  void ShowTimeLeft(const clsCompBaseUI& city) const;

  // Empty goods mean that there is no shop: the goals have no page then, and the entrance stays
  // hidden.
  struct Told {
    int ShopType = 0, ShopItemVersion = 0;
    int DisCount = 0;  // tenths of the price
    double ReSetTime = 0;
    bool IsExtract = false;  // the discount can still be drawn
    Table ItemList;
  } told;
};

MysteryShop::MysteryShop() {
  KEEP(c_mystery_shop_current_discount, told.ShopType, told.DisCount, told.ShopItemVersion,
       told.IsExtract, told.ItemList, told.ReSetTime);
  for_maker().Install("c_mystery_shop_reset_discount",
                      [this](int DisCount, int /*IsExtract*/, double ReSetTime) {
                        told.DisCount = DisCount;
                        told.ReSetTime = ReSetTime;
                        // The draw is spent with this answer, whatever its second field says.
                        told.IsExtract = false;
                        // Its row has gone to the end of the list.
                        MessageMgr().ShowMessage(
                            text::Format("抽到%d折，全部商品已降价", {DisCount}),
                            clsMessageMgr::kToast);
                      });
  for_maker().Install("c_mystery_shop_buy",
                      [this](int ItemKey, double Amount, int ItemId, int BuyNum) {
                        TakeBought(ItemKey, Amount, ItemId, BuyNum);
                      });

  const std::vector<Name> news{"c_mystery_shop_current_discount", "c_mystery_shop_reset_discount",
                               "c_mystery_shop_buy"};
  OfferGoals("MysteryShop"_n, "神秘商店", news, [this]() -> std::vector<GoalPage> {
    if (told.ItemList.Empty()) return {};
    return {{"神秘商品", [this] { return Goods(); }}};
  });
  OfferEntrance(
      "MysteryBtn"_n, news, [this] { return !told.ItemList.Empty() && told.ReSetTime; },
      [this](clsCompBaseUI& city, bool isShown) { Adorn(city, isShown); });
  RedDotMgr().Answer(86, [this] { return HasMore(); });
}

void MysteryShop::TakeBought(int ItemKey, double Amount, int ItemId, int BuyNum) const {
  ShowBought(ItemId, Amount);
  // The popup has been shown by now. Goods that are no longer in the list just have nothing to
  // mark.
  if (!told.ItemList[ItemKey]) return;
  told.ItemList[ItemKey].AsTable().Set("SoldNum"_n, BuyNum);
  // Raised only once nothing is left unsold, after SoldNum is set, because HasMore reads it.
  if (!HasMore()) EventMgr().DispatchEvent("MYSTERY_NEW"_n);
}

bool MysteryShop::HasMore() const {
  for (const auto& [key, goods] : told.ItemList) {
    // Goods can be bought once, so any count other than 0 means sold out.
    if (goods["SoldNum"_n] == 0) return true;
  }
  return false;
}

std::vector<Goal> MysteryShop::Goods() const {
  std::vector<Goal> goals;
  if (told.ItemList.Empty()) return goals;
  // Shared by the first goal and, while the discount is undrawn, by the goods below.
  const Closure<void()> draw = Claims("s_mystery_shop_reset_discount");
  goals.push_back(
      {.text = told.IsExtract ? "抽取本次的折扣" : text::Format("本次折扣：%d折", {told.DisCount}),
       .state = told.IsExtract ? Goal::kReady : Goal::kTaken,
       .claim = draw,
       .action = "抽取",
       .done = "已抽取",
       .note = "剩余" + WaitUntil(told.ReSetTime)});
  for (const auto& [key, goods] : told.ItemList) {
    const Reward price{ItemRow::kDiamonds, goods["Price"_n].Number()};
    const Closure<void()> buy = Claims("s_mystery_shop_buy", {key});
    // The comparison serves as the greatest number to buy: 1 while unsold, 0 afterwards. For the
    // same reason buy ignores the count it is given.
    Goal& goal = goals.emplace_back(Sale(Reward(goods), Discounted(price, told.DisCount),
                                         goods["SoldNum"_n] == 0, [buy](int) { buy(); }));
    // Goods without a claim stay without one; giving them the draw would make them look available.
    if (told.IsExtract && goal.claim) goal.claim = draw;  // nobody pays more than he has to
    // The old price is shown only beside a reduced one.
    if (told.DisCount < kFullPrice) goal.note = text::Format("原价%d", {price.Amount});
  }
  return goals;
}

// The button glitters once, and tells of the discount and the time.
void MysteryShop::Adorn(clsCompBaseUI& city, bool isShown) const {
  constexpr int kWithDiscount = 1;  // the type of shop
  constexpr double kMinute = 60;
  Node& flash = city.Comp("MysteryFlashNode"_n);
  Node& icon = city.Comp("MysteryIcon"_n);
  // Clears what an earlier call left, so that pictures and timers do not pile up. This comes
  // before the check of isShown, as a hidden button must not keep its timer either.
  flash.RemoveAllChild();
  icon.RemoveAllChild();
  city.RemoveTimer("MysteryLab"_n);
  if (!isShown) return;
  const MysteryVersion* const version = MysteryVersion::kTable.Find(told.ShopItemVersion);
  if (version) {
    // The effect removes itself through the callback once it has played. A version without a row
    // simply has no glitter.
    const auto [effect, clip] =
        resMgr().CreateGuiFlash(version->MainSceneFlashId, [&flash] { flash.RemoveAllChild(); });
    flash.AddChild(effect);
    effect->Play(clip, false);
  }
  const Name picture(told.IsExtract ? "十连抽_折扣"
                                    : "限时折扣小图_" + std::to_string(told.DisCount));
  // The picture's name is built from the discount, such as 限时折扣小图_8 for 8, so it is looked up
  // first. With no discount, or in another type of shop, the icon stays bare.
  if (told.ShopType == kWithDiscount && told.DisCount && PictureRow::kTable.Find(picture)) {
    overhead::AddSprite(&icon, picture, {0, 0});
  }
  // Written at once, so that the label need not wait a minute for the timer.
  ShowTimeLeft(city);
  city.CreateTimer("MysteryLab"_n, kMinute, true, [this, &city] { ShowTimeLeft(city); });
}

void MysteryShop::ShowTimeLeft(const clsCompBaseUI& city) const {
  // The very moment of ReSetTime already counts as over.
  const bool isOver = told.ReSetTime <= TimeMgr().GetTime();
  city.SetText("MysteryLab"_n, isOver ? "活动已结束" : WaitUntil(told.ReSetTime));
}

}  // namespace

void AddMystery(Client& client) { client.Add<MysteryShop>(); }
