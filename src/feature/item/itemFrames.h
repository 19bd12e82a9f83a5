#pragma once

#include <list>
#include <memory>
#include <optional>
#include <string>

#include "core/nameMap.h"
#include "core/vec.h"
#include "record/item/reward.h"
#include "screen/view/viewCall.h"

class ItemSweep;
class clsCompBaseUI;
class clsItemData;
class Node;

// The small frames about one item. They lie over whatever shows, and go with the scene.
class ItemFrames : public Module {
 public:
  ItemFrames();
  ~ItemFrames() override;

  // ---- What it is: beside a point of the design space, or beside a widget

  void ShowItemTips(int ItemId, int Level, Vec2 beside);
  void ShowItemTips(int ItemId, int Level, Node& beside);
  void HideItemTips() { Close(m_Tips); }

  // ---- How many

  enum class Batch { Use, Sell };
  // Asks how many of a stack, if there are several or they would be gone for good, and then the
  // server.
  void Spend(const Value& ItemUid, Batch batch);
  // Without a count it starts with as many as there can be.
  void ShowItemUseView(const Value& ItemUid, Batch batch, std::optional<int> Num = {});
  void HideItemUseView() { Close(m_Quantity); }
  // Offers the first of these kinds that the hero has, to be used. False if he has none.
  bool OfferToUse(std::initializer_list<int> kinds, std::optional<int> Num = {});
  void ClickAddGiftEnergy(int ItemId = 1003);  // or tells where that comes from

  struct Quantity {
    std::string Text, UseText1, UseText2;  // the title, and what the two numbers are
    int ItemId = 0;
    int ItemNum = 1, ItemMinNum = 1, ItemMaxNum = 1;
    Closure<void(int)> CodeOnConfirm, CodeOnExit;  // with the count; the frame is gone by then
    Closure<void(int)> CodeOnChange = {};
  };
  void ShowSlider(const Quantity& quantity);

  // Asks how many he buys of something, at most so many and as many as he can pay for. One is so
  // much for that price.
  void ShowBuyView(const Reward& one, const Reward& price, int most, Closure<void(int)> buy);

  // What is in a box, which can be opened there unless it is too early.
  void ShowBoxView(const Rewards& ItemInfo, Closure<void()> onOpen = {});

  // ---- What other features do with it

  // The bag's button for items of a sort that are not worn.
  struct Act {
    std::string text;
    Closure<void(const Value& ItemUid)> run;
    Closure<std::string(const clsItemData& item)> describe = {};  // if no two are alike
  };
  NameMap<Act> acts;
  clsCompBaseUI& ShowOwn(const std::string& layout);  // one at a time
  void HideOwn() { Close(m_Own); }

  // ---- Where to get it

  struct Sought {
    int ItemId = 0, Level = 1;
    double NeedAmount = 0;
    Closure<void()> whenFound = {};  // in a stage that is swept for it
  };
  void ShowShedFrame(const Sought& sought);  // several may be open
  // If the hero has less than that: he is told and, where there is a way, led to more.
  bool LeadsToMore(const Reward& price);
  // Leads to a stage that drops it. Once that is mastered, it is swept from there.
  void ShowItemSweepFrame(int StageId, const Sought& sought);
  void CloseItemSweepFrame();

  void ClearData() override { CloseAll(); }

 private:
  using Frame = std::unique_ptr<clsCompBaseUI>;

  static void AskBag(const Value& ItemUid, Batch batch, int count);
  clsCompBaseUI& Open(Frame& frame, const std::string& layout);
  static void Close(Frame& frame);
  void CloseAll();
  void OpenSweep(int StageId);
  clsCompBaseUI& OpenSweepFrame(const std::string& layout);
  void ShowSwept(const Value& ListReward);
  void CloseShed(const clsCompBaseUI& view);
  void FillShed(clsCompBaseUI& view, const ItemRow& row, const Sought& sought);

  Frame m_Tips, m_Quantity, m_Box, m_Sweep, m_Own;
  std::unique_ptr<ItemSweep> m_Sweeping;
  std::list<Frame> m_Sheds;
  Sought m_Sought;  // by whoever was led to a stage last
  int m_SoughtIn = 0;
};

ItemFrames& itemFrames();

// The view that a source of items leads to ("竞技商店", "VIP礼包|5"), once it can be opened.
ViewCall ViewOfSource(const std::string& source);
// "14级开放", if it waits for the hero's level.
std::string WhenSourceOpens(const std::string& source);
// What the table check says of one that isn't there; else nothing.
// With an item, a stage has to leave that.
std::string CheckSource(const std::string& source, int ItemId = 0);
