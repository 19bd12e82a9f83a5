#include "feature/growth/figure.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "core/nameMap.h"
#include "record/sheetRows.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"
#include "world/model/shapeRow.h"

namespace {

class Figures : public Module {
 public:
  Figures() {
    EventMgr().AddEvent("Figures", {"UI_DESTROY"},
                        [this](const Raised& event) { Remove(event[1].AsName()); });
  }

  // A view that follows the news asks again and again for what it shows already.
  void Show(const clsCompBaseUI& view, int companion, const AttachList& worn, Name place) {
    const Name layout = view.GetStyleCfgName(), key = KeyOf(layout, place);
    const Ref<Sprite> picture = &view.Comp<Sprite>(place);
    const Shown wanted{picture, companion, worn};
    Shown& shown = m_Shown[layout][place];
    if (shown == wanted) return;
    resMgr().RemoveModelTextureComp(key);
    shown = wanted;
    if (!companion) return;
    const Ref<Model> model = resMgr().CreateModelTextureComp(
        key, MercenarySheetRow::kTable.At(companion).fields["ShapeId"_n], picture,
        {.IsFull = true, .NeedFaceTo = true, .ModelAttaches = OutfitOf(companion, ToTable(worn))});
    if (model) model->SetMacro("M_ARMED"_n, true);  // at ease, but with his weapon in hand
  }

 private:
  struct Shown {
    Ref<Sprite> picture;
    int companion = 0;
    AttachList worn;
    bool operator==(const Shown& other) const {
      return picture.Get() == other.picture.Get() && companion == other.companion &&
             worn == other.worn;
    }
  };

  static Name KeyOf(Name layout, Name place) { return Name(layout.Str() + "/" + place.Str()); }
  void Remove(Name layout) {
    const NameMap<Shown>* const figures = m_Shown.Find(layout);
    if (!figures) return;
    for (const auto& [place, shown] : *figures) {
      resMgr().RemoveModelTextureComp(KeyOf(layout, place));
    }
    m_Shown.Erase(layout);
  }

  NameMap<NameMap<Shown>> m_Shown;  // by the layout of their view, and its picture
};

}  // namespace

void AddFigures(Client& client) { client.Add<Figures>(); }

Value OutfitOf(int companion, const Value& worn) {
  const int shape = MercenarySheetRow::kTable.At(companion).fields["ShapeId"_n].Int();
  const AttachList list = ToAttachList(worn);
  return list.empty() ? Value() : ToTable(ShapeRow::kTable.At(shape).Dressed(list));
}

void ShowFigure(const clsCompBaseUI& view, int companion, const Value& worn, Name picture) {
  Client::Current().Get<Figures>().Show(view, companion, ToAttachList(worn), picture);
}
