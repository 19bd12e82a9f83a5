#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "combat/battle/hud/hudWidgets.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/fontStyle.h"

namespace {

// Where the knob may be, what the bar shows of its place, and which count that place stands for.
struct Track {
  double last;    // the first is at 20
  double hidden;  // by so much the bar ends before the knob
  double (*placeOf)(double count, double most);
  int (*countAt)(double place, int least, int most);
};
constexpr double kFirstPlace = 20, kMiddle = 130;

const Track kBatchTrack{
    250, 0,
    [](double count, double most) { return count < most ? (count - 1) / most * 250 + 22 : 250; },
    [](double place, int /*least*/, int most) {
      if (most <= 2) return place < kMiddle ? 1 : 2;
      return place <= kFirstPlace ? 1 : static_cast<int>(place * most / 250);
    }};
const Track kSliderTrack{248, 20,
                         [](double count, double most) {
                           return (most > 0 ? std::floor(228 * count / most) : 0) + kFirstPlace;
                         },
                         [](double place, int least, int most) {
                           if (most <= 2) return place < kMiddle ? least : most;
                           return static_cast<int>((place - kFirstPlace) * most / 228) + 1;
                         }};

// The part of a frame in which the player chooses a count.
struct Chooser {
  clsCompBaseUI& view;
  const Track& track;
  int least, most, count;
  Closure<void(int)> show;

  void Place(double place) const {
    view.Comp("ProgressBtn"_n).SetPosition(place, view.Comp("ProgressBtn"_n).GetPosition().y);
    view.Comp<ProgressBar>("AmoutProgress"_n)
        .SetValue(place <= kFirstPlace ? 0 : place - track.hidden);
  }
  void Set(int wanted) {
    count = std::clamp(wanted, least, std::max(least, most));
    const auto grey = [&](Name icon, bool isAtEnd) {
      view.Comp<Sprite>(icon).SetDrawFlag(isAtEnd ? DrawFlag::Grey : DrawFlag::Normal);
    };
    grey("MinIcon"_n, count == least);
    grey("MaxIcon"_n, count == most);
    show(count);
  }
  void Move(double way) {
    const double place =
        std::clamp(view.Comp("ProgressBtn"_n).GetPosition().x + way, kFirstPlace, track.last);
    Place(place);
    Set(track.countAt(place, least, most));
  }
};

std::shared_ptr<Chooser> LetChoose(Chooser made) {
  const auto chooser = std::make_shared<Chooser>(std::move(made));
  clsCompBaseUI& view = chooser->view;
  view.Comp<ProgressBar>("AmoutProgress"_n).SetMaxValue(chooser->track.last);
  view.OnClick("MinBtn"_n, [chooser] {
    chooser->Place(kFirstPlace);
    chooser->Set(chooser->least);
  });
  view.OnClick("MaxBtn"_n, [chooser] {
    chooser->Place(chooser->track.last);
    chooser->Set(chooser->most);
  });
  Node& knob = view.Comp("ProgressBtn"_n);
  knob.Enable({UiEvent::OnMouseMove});
  knob.On(UiEvent::OnMouseMove, [chooser](const Touch& touch) {
    chooser->Move((touch.x - touch.prevX) / Const().SCREEN_SCALE);
  });
  chooser->Set(chooser->count);
  chooser->Place(chooser->count == chooser->least
                     ? kFirstPlace
                     : chooser->track.placeOf(chooser->count, chooser->most));
  return chooser;
}

void ShowItem(const clsCompBaseUI& view, const ItemRow& row, int Level = 1) {
  clsItemIcon(&view.Comp("IconNode"_n), Reward(row.id, 1, Level)).ShowIcon();
  view.SetText("NameLab"_n, row.name);
  SetFontStyle(&view.Comp<Label>("NameLab"_n), Const().StrColorType[row.Quality].AsName());
}

}  // namespace

void ItemFrames::ShowItemUseView(const Value& ItemUid, Batch batch, std::optional<int> Num) {
  constexpr int kMostUsed = 100;
  const Ref<clsItemData> stack = bag().Find(ItemUid);
  const ItemRow* const row = stack ? stack->GetItemCfg() : nullptr;
  if (!row || stack->GetAmount() < 1) return;
  const bool isSale = batch == Batch::Sell;
  const int held = static_cast<int>(stack->GetAmount()),
            most = isSale ? held : std::min(held, kMostUsed);

  clsCompBaseUI& view = Open(m_Quantity, "item/itemUserView");
  ShowItem(view, *row, stack->GetLevel());
  view.SetText("ViewName"_n, isSale ? "批量出售" : "批量使用");
  view.SetText("Lab4"_n, isSale ? "出售" : "使用");
  view.SetText("Lab8"_n, isSale ? "售价" : "拥有");
  view.Show("Image7"_n, isSale);
  view.SetText("DescLab"_n, isSale ? "" : row->Desc);
  const int price = isSale ? std::max(row->SellPrice, 1) : 0;
  const auto chooser =
      LetChoose({view, kBatchTrack, 1, most, Num.value_or(most), [=, &view](int count) {
                   view.SetText("AmountLab"_n, std::to_string(count));
                   view.SetText("Lab9"_n, std::to_string(isSale ? count * price : held));
                 }});
  const auto close = [this] { HideItemUseView(); };
  for (const Name button : {"DelBtn"_n, "CloseBtn"_n}) view.OnClick(button, close);
  view.OnClick("ConfirmBtn"_n, [=] {
    AskBag(ItemUid, batch, chooser->count);
    close();
  });
}

bool ItemFrames::OfferToUse(std::initializer_list<int> kinds, std::optional<int> Num) {
  const int* const kind = std::ranges::find_if(kinds, [](int id) { return bag().Has(id); });
  if (kind == kinds.end()) return false;
  ShowItemUseView(bag().GetItemDataById(*kind)->GetUid(), Batch::Use, Num);
  return true;
}

void ItemFrames::ClickAddGiftEnergy(int ItemId) {
  if (!OfferToUse({45008, 45007, 45006, 45005})) ShowShedFrame({.ItemId = ItemId});
}

void ItemFrames::ShowSlider(const Quantity& quantity) {
  const ItemRow* const row = ItemRow::Find(quantity.ItemId);
  if (!row) {
    host().app.Log("[clsItemSliderView]Not Find Item Of" + std::to_string(quantity.ItemId));
    return;
  }
  clsCompBaseUI& view = Open(m_Quantity, "item/itemUserView");
  ShowItem(view, *row);
  view.SetText("ViewName"_n, quantity.Text);
  view.SetText("Lab8"_n, quantity.UseText1);
  view.SetText("Lab4"_n, quantity.UseText2);
  view.Show("Image7"_n, false);
  for (const Name label : {"Lab8"_n, "Lab9"_n}) view.Show(label, !quantity.UseText1.empty());
  for (const Name label : {"Lab4"_n, "AmountLab"_n}) view.Show(label, !quantity.UseText2.empty());
  view.SetText("AmountLab"_n, std::to_string(quantity.ItemMaxNum));
  const auto chooser =
      LetChoose({view, kSliderTrack, quantity.ItemMinNum, quantity.ItemMaxNum, quantity.ItemNum,
                 [&view, follow = quantity.CodeOnChange](int count) {
                   view.SetText("Lab9"_n, std::to_string(count));
                   if (follow) follow(count);
                 }});
  const auto end = [=, this](const Closure<void(int)>& act) {
    return [=, this] {
      const int count = chooser->count;
      HideItemUseView();
      if (act) act(count);
    };
  };
  view.OnClick("ConfirmBtn"_n, end(quantity.CodeOnConfirm));
  for (const Name button : {"DelBtn"_n, "CloseBtn"_n}) {
    view.OnClick(button, end(quantity.CodeOnExit));
  }
}

void ItemFrames::ShowBuyView(const Reward& one, const Reward& price, int most,
                             Closure<void(int)> buy) {
  const double held = bag().GetItemAmountByItemId(price.item.Int());
  most = static_cast<int>(std::clamp(std::floor(held / price.Amount), 1.0, 1.0 * most));
  clsCompBaseUI& view = Open(m_Quantity, "item/itemUserView");
  ShowItem(view, *one.item);
  view.SetText("ViewName"_n, "购买");
  view.SetText("Lab4"_n, "数量");
  view.SetText("Lab8"_n, "总价");
  const double owned = bag().CountOwned(one.item.Int(), one.Level);
  if (owned > 0) view.SetText("HeldLab"_n, text::Format("已有%d", {owned}));
  view.Comp<Sprite>("Image7"_n).SetTexture(PicturePath(price.item->IconName.Key().AsName()));
  view.Show("Way"_n, most > 1);
  const auto chooser =
      LetChoose({view, kBatchTrack, 1, most, 1, [=, &view](int count) {
                   view.SetText("AmountLab"_n, text::Format("%d", {count * one.Amount}));
                   view.SetText("Lab9"_n, text::Format("%d", {WholePrice(price.Amount, count)}));
                 }});
  const auto close = [this] { HideItemUseView(); };
  for (const Name button : {"DelBtn"_n, "CloseBtn"_n}) view.OnClick(button, close);
  view.OnClick("ConfirmBtn"_n, [=] {
    close();
    buy(chooser->count);
  });
}

void ItemFrames::ShowBoxView(const Rewards& ItemInfo, Closure<void()> onOpen) {
  std::map<int, double> sums;
  for (const Reward& reward : ItemInfo) sums[reward.item.Int()] += reward.Amount;
  Table records;
  for (const auto& [id, amount] : sums) {
    const ItemRow* const row = ItemRow::Find(id);
    if (row) records.Push(Table{{"Id", id}, {"Name", row->name}, {"Amount", amount}});
  }
  clsCompBaseUI& view = Open(m_Box, "item/itemBoxViewUI");
  for (const Name button : {"Shade"_n, "Btn1"_n}) view.OnClick(button, [this] { Close(m_Box); });
  view.Show("Btn2"_n, static_cast<bool>(onOpen));
  if (!onOpen) view.Comp("Btn1"_n).SetPosition(0, view.Comp("Btn1"_n).GetPosition().y);
  view.OnClick("Btn2"_n, [this, onOpen] {
    Close(m_Box);
    onOpen();
  });
  view.FillList("List1"_n, "item/itemBoxRow", records,
                [](const clsCompBaseUI& row, const Value& record) {
                  clsItemIcon icon(&row.Comp("IconNode"_n), Reward(record["Id"_n].Int(), 1));
                  icon.ShowIcon();
                  icon.Root()->SetScale(0.4);
                });
}
