#include "feature/growth/companions.h"

#include "base/client.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/companionWindow.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "record/sheetRows.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

// ---- Its level

void Read(const clsMercenaryData& companion, int book) {
  networkMgr().SendPto("s_mercenary_add_exp"_n, {"c_mercenary_add_exp"_n}, {},
                       {companion.GetId(), book, 1});
}

void ShowBooks(clsCompBaseUI& frame, const clsMercenaryData& companion) {
  Table books;
  for (const ItemRow& item : ItemRow::kTable) {
    if (item.MercenaryExp <= 0) continue;
    books.Push(Table{{"Id", item.id}, {"Name", item.name}, {"Exp", item.MercenaryExp}});
  }
  frame.FillList("List"_n, "companion/book", books,
                 [&companion](clsCompBaseUI& row, const Value& book) {
                   const int id = book["Id"_n].Int();
                   clsItemIcon icon(&row.Comp("Icon"_n), Reward(id, 1));
                   icon.ShowIcon1(1);
                   icon.CraateShedFrame();
                   row.Comp<Button>("ReadBtn"_n).SetEnabled(bag().GetItemAmountByItemId(id) > 0);
                   row.OnClick("ReadBtn"_n, [&companion, id] { Read(companion, id); });
                 });
}

void ShowMain(clsCompBaseUI& page, clsMercenaryData& companion) {
  const double needed = CompanionExpOf(companion.GetMLevel());
  const auto percent = [&](Name rate) {
    return text::Format("%.1f%%", {companion.GetByName(rate).Number() * 100});
  };
  page.FillTexts(Table{{"Name", NameOfCompanion(companion.GetId())},
                       {"Level", companion.GetMLevel()},
                       {"Rank", companion.GetRankLv()},
                       {"Fighting", companion.GetFighting()},
                       {"Exp", companion.GetExp()},
                       {"Needed", needed},
                       {"Atk", std::max(companion.GetByName("Atk"_n).Number(),
                                        companion.GetByName("MagAtk"_n).Number())},
                       {"MaxHp", companion.GetByName("MaxHp"_n)},
                       {"Def", companion.GetByName("Def"_n)},
                       {"MagDef", companion.GetByName("MagDef"_n)},
                       {"Crit", percent("CritRate"_n)},
                       {"CritFactor", percent("CritFactor"_n)}});
  ProgressBar& bar = page.Comp<ProgressBar>("ExpBar"_n);
  bar.SetMaxValue(needed);
  bar.SetValue(companion.GetExp());
  page.OnClick("UpBtn"_n, [&page, &companion] {
    ShowBooks(page.SetPart("Frame"_n, "companion/books"), companion);
  });
  if (const auto books = page.Part("Frame"_n)) ShowBooks(*books, companion);
}

}  // namespace

Companions::Companions() {
  OfferCompanionWindow("MercenarynewView"_n, "伙 伴",
                       {.pages = {{"伙伴", "companion/main", ShowMain}}});
  Client::Current().Provide<MercenaryService>(*this);
  uiMgr().Offer("MercenaryBirthView"_n, "main/mercenaryBirthUI",
                [](clsCompBaseUI& view, const Args& params) {
                  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(params[0]);
                  if (!row) return uiMgr().ReleaseMercenaryBirthView();
                  view.FillTexts(Table{{"Name", row->fields["Name"_n]}});
                  view.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(params[0].Int())));
                });
}

Ref<clsComp2D> Companions::ShowMercenaryBirthView(const Value& MercenaryId) {
  uiMgr().ShowMercenaryBirthView({MercenaryId});
  return uiMgr().GetObjMercenaryBirthView();
}
