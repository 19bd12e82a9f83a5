#pragma once

#include "core/table.h"
#include "feature/goals.h"

// The house that sells cloth for fashions. What is cheaper changes each day.
class FashionHouse : public Module {
 public:
  FashionHouse();

  double GetSalesDiscount(int id) const;  // the part of its price that something costs
  void ClearData() override { told = {}; }

 private:
  double PriceOf(int cloth) const;
  std::vector<Goal> ClothOnSale() const;
  bool CheckFashionRedDot() const;

  struct {
    Table sales;
    bool isSeen = false;  // by the player
  } told;
};

FashionHouse& fashionHouse();
