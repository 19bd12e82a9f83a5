#pragma once

#include <string>

#include "host/gui/label.h"
#include "host/gui/sprites.h"
#include "record/item/reward.h"

// An item as a square picture: the frame of its quality, its icon, a count and marks. It lives in
// its parent, and this is only a handle to it:
//
//   clsItemIcon icon(holder, {45001, 5});
//   icon.ShowIcon();
//   icon.CreateHoverTips();
//
// Drawing anew takes away all that it has shown, but not its button.
class clsItemIcon {
 public:
  clsItemIcon() = default;
  clsItemIcon(const Ref<Node>& parent, const Reward& reward);
  const Ref<Node>& Root() const { return m_Root; }

  // ---- Forms. They fail on an item that the tables lack.

  void ShowIcon();
  void ShowPopupIcon(bool IsVipAdd = false, double FontSize = 16);  // with its name below
  void ShowIcon1(double ItemMaxNum);  // "owned/needed", and grey while there are too few
  void ShowIcon2();                   // the picture alone
  void ShowIcon3();                   // of an ornament, which shines if it is orange

  void UpdateItemNum(double Amount);
  void UpdateItemNum4();  // of cloth: how much there is, and how much a fashion takes

  // ---- Marks

  void ShowCornerMark(const std::string& Txt, double Scale = 1);
  void CreateVipAdd(double TeamAddNum = 0);  // what privileges add to a currency
  void CreateNewMarked();
  void CreateFaGuangFlash(double Scale = 1.2);
  void DeleteMarked();
  void ShowRedDot();
  void IsChoseItem(bool IsChose);  // a gleam as it is chosen
  void CreateSurroundFlash();      // round the best of several

  // ---- Touches

  void OnTap(Closure<void()> act) const;
  void CreateHoverTips() const;                       // tells what the item is
  void CraateShedFrame(double ItemMaxNum = 1) const;  // tells where to get it

 private:
  const ItemRow& Begin();
  void AddFace(const ItemRow& row, const Ref<Node>& parent);
  void AddStars(const Ref<Node>& parent, int count, Vec2 at, double width);
  void AddLevelBadge(const ItemRow& row, int level);

  Reward m_Shown;
  Ref<Node> m_Root, m_Face;  // the face holds all but the button
  Ref<Sprite> m_Panel, m_Icon;
  Ref<Label> m_NumLabel;
  Ref<Flash> m_MarkedBg, m_ChoseBg, m_SurroundFlash;
};
