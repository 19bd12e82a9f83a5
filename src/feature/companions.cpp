/*
 * Shows the window that presents a new companion, with name and portrait. The constructor
 * registers how the window is filled; ShowMercenaryBirthView() opens it with the companion's id,
 * which arrives there as the first parameter.
 */
#include "feature/companions.h"

#include "base/client.h"
#include "combat/battle/hud/fighterPanels.h"
#include "record/sheetRows.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

Companions::Companions() {
  Client::Current().Provide<MercenaryService>(*this);
  uiMgr().Offer("MercenaryBirthView"_n, "main/mercenaryBirthUI",
                [](clsCompBaseUI& view, const Args& params) {
                  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(params[0]);
                  // An id without a row closes the window instead of leaving it blank.
                  if (!row) return uiMgr().ReleaseMercenaryBirthView();
                  view.FillTexts(Table{{"Name", row->fields["Name"_n]}});
                  view.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(params[0].Int())));
                });
}

Ref<clsComp2D> Companions::ShowMercenaryBirthView(const Value& MercenaryId) {
  uiMgr().ShowMercenaryBirthView({MercenaryId});
  return uiMgr().GetObjMercenaryBirthView();
}
