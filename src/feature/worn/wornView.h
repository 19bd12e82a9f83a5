#pragma once

#include <string>
#include <vector>

#include "feature/growth/fightingCal.h"
#include "record/item/bag.h"
#include "screen/widget/compBaseUI.h"

// A window about what the hero wears: the groups of places at the left, the page of the one that is
// chosen, and over that a frame with the pieces for it. setting/shared/worn has the layouts.
class WornView : public clsCompBaseUI {
 protected:
  using Piece = Ref<clsItemData>;

  struct Group {
    int id;
    std::string name, state;
    bool calls;  // as something can be done there
  };
  virtual std::vector<Group> Groups() const = 0;
  virtual double Power() const = 0;
  // Tells whether something can be done with one of these, all of which are of the chosen group.
  using Call = Closure<bool(const Bag::Items& pieces)>;
  virtual Call Calls() const = 0;
  virtual void ShowPage() = 0;
  virtual void ShowFrame(clsCompBaseUI& frame) = 0;

  // The badge marks the groups that call.
  void Begin(const std::string& layout, const Value& group, const std::vector<Name>& news,
             int badge);
  void Update();

  // As Asks does. What the hero gains is listed.
  static Closure<void()> PutsOn(Name request, const Value& what);

  // Its button asks before, unless the piece is as it was found, plain, and no better than what is
  // worn.
  static void OfferBreaking(const clsCompBaseUI& frame, const Piece& piece, bool isSpare,
                            Closure<void()> act);

  // An icon in a place: what is worn there, or dimly what could be. These pieces are for it.
  void ShowPlace(const clsCompBaseUI& page, int place, const Bag::Items& pieces, int usual,
                 const std::string& state, Closure<void()> onTap) const;

  static void AddDot(Node& holder);  // at the corner of an icon that is dim

  struct Suite {
    std::string name, desc, state;
    bool isActive;
  };
  static void ListSuites(clsCompBaseUI& page, const std::vector<Suite>& suites);

  // Those that there are, and the one that is chosen: at first the first.
  Piece ListPieces(clsCompBaseUI& frame, const Bag::Items& pieces);

  int m_Group = 1;
  double m_Piece = 0;  // that is chosen

 private:
  int m_Badge = 0;
  Call m_Calls;
};

int PlusOf(const clsItemData& piece);  // its level, as players see it

// What is worn for all adds to the hero's power, which is that of all who fight. `gainsOf` answers
// for one of them.
double PowerForTeam(const Closure<AttributeGains(int companion, bool isCaptain)>& gainsOf);
