// The forging plant: a page for each kind of gun, with what its magazines take.

#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/worn/bullets.h"
#include "feature/worn/forgingRows.h"
#include "record/item/bag.h"

const OneRow<Forge> Forge::kTable("setting/item/forge_cfg");

void Forge::Read(RowReader& in) {
  std::map<std::string, std::vector<Page>> sheets;
  in.Required("职业配置表"_n, sheets);
  pages = sheets["子弹打造配置表"];
  in.Rest(recipes);
  const auto isLacking = [this, &in](int id) {
    if (recipes.contains(id)) return false;
    in.Complain("职业配置表"_n, "no recipe " + std::to_string(id));
    return true;
  };
  for (Page& page : pages) std::erase_if(page.recipes, isLacking);
}

void Forge::Page::Read(RowReader& in) {
  in.Key(label);
  in.Convert(in.Here(), recipes);
}

void Forge::Recipe::Read(RowReader& in) {
  double Money = 0;
  Name Label;  // the page that lists it
  Rewards Materials;
  REQUIRED_FIELDS(in, Desc, ItemId, Label, Money, Materials);
  step.price = {{ItemRow::kMoney, Money}};
  step.price.insert(step.price.end(), Materials.begin(), Materials.end());
}

namespace {

Goal GoalOf(int id, const Forge::Recipe& recipe) {
  Goal goal{.text = recipe.ItemId->name,
            .rewards = {{recipe.ItemId.Int(), 1}},
            .state = Goal::kReady,
            .claim = Claims("s_item_forge"_n, {id}),
            .action = "打造",
            .price = recipe.step.price.front(),
            .pays = "打造" + recipe.ItemId->name};
  for (std::size_t i = recipe.step.price.size() - 1; i > 0; --i) {
    const Reward& material = recipe.step.price[i];
    const double held = bag().GetItemAmountByItemId(material.item.Int());
    const char* const gap = i == 2 && !goal.note.empty() ? "#r" : "  ";  // two lines
    goal.note =
        text::Format("%s%d/%d", {material.item->name, held, material.Amount}) + gap + goal.note;
    if (held >= material.Amount) continue;
    goal.action = "获取材料";
    goal.pays.clear();
    goal.claim = [material] {
      itemFrames().ShowShedFrame({.ItemId = material.item.Int(), .NeedAmount = material.Amount});
    };
  }
  return goal;
}

std::vector<GoalPage> PlantPages() {
  std::vector<GoalPage> pages;
  for (const Forge::Page& page : Forge::kTable->pages) {
    pages.push_back({page.label, [&page] {
                       std::vector<Goal> goals;
                       for (const int id : page.recipes) {
                         goals.push_back(GoalOf(id, Forge::kTable->recipes.at(id)));
                       }
                       return goals;
                     }});
  }
  pages.push_back({"枪械", ListArms});
  return pages;
}

}  // namespace

void AddForging(Client&) {
  OfferGoals("PlantView"_n, "打造工厂",
             {"c_item_new"_n, "c_item_amount"_n, "c_item_del"_n, "c_item_list"_n, "c_bullet_oper"_n,
              "c_bullet_interconvert"_n},
             PlantPages);
}
