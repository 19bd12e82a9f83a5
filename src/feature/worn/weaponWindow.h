#pragma once

#include <array>
#include <set>

#include "base/module.h"
#include "feature/worn/weaponRows.h"

class clsCompBaseUI;
class clsItemData;
class clsMercenaryData;

// The runes in a companion's weapon.
using RuneSlots = std::array<Ref<clsItemData>, kRuneSlots>;
RuneSlots RunesIn(const clsMercenaryData& companion);
std::vector<int> KindsOf(const RuneSlots& runes);  // as items
// What a suit brings by the number of its runes, as so many are in the weapon.
std::string DescribeSuit(const RuneSuitRow& suit, int worn);

// The window about the weapons of the companions, and the runes in them.
class WeaponWindow : public Module {
 public:
  WeaponWindow();
  void ClearData() override;

 private:
  void ShowRunes(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ShowSlots(clsCompBaseUI& page, const clsMercenaryData& companion);
  void ListFreeRunes(clsCompBaseUI& page, const clsMercenaryData& owner);
  void OpenRune(clsCompBaseUI& page, int companion, double rune);
  void ShowFrame(clsCompBaseUI& page, int companion);  // that is open, if any
  void ShowRune(clsCompBaseUI& page, clsCompBaseUI& frame, const Ref<clsItemData>& rune,
                int companion);
  void ShowFood(clsCompBaseUI& page, clsCompBaseUI& frame, const Ref<clsItemData>& rune,
                int companion);

  int m_Slot = 0;           // that the player has chosen; 0 = the next free one, or the best
  double m_Rune = 0;        // whose frame is open
  std::set<double> m_Food;  // what he has chosen for it
};
