// What the server tells of the growth of companions. They themselves change by messages of their
// own; these tell what was done to them, and badges hear of it on EventMgr().

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"
#include "screen/render/audio.h"

namespace {

// A result that only has to be heard: its sound, and whose badges look again.
struct Report {
  Name message;
  int flag = -1;  // the place of the field that has to be 1; -1 = none
  int sound = 0;
  Name news = {};
  int about = -1;  // the field that goes with the news
};

const Report kReports[] = {
    {"c_mercenary_fighting"_n, 2, 0, "MERCENARY_FIGHT"_n},
    {"c_mercenary_recycle"_n, 2, 0, "MERCENARY_FIGHT"_n},
    {"c_mercenary_star_up"_n, -1, 0, "MERCENARY_UP_STAR"_n, 0},
    {"c_mercenary_upgrade"_n, 1, 2101, "MERCENARY_UP_LEVEL"_n, 0},
    {"c_mercenary_add_exp"_n, 0, 2161, "MERCENARY_UP_LEVEL"_n},
    {"c_mercenary_skill_active"_n, 2, 0, "MERCENARY_UP_SKILL"_n, 0},
    {"c_mercenary_add_skillpoint"_n, -1, 0, "MERCENARY_ADD_SKILLPOINT"_n, 0},
    {"c_mercenary_add_attr"_n, 0, 2102, "MERCENARY_ADD_ATTR"_n},
    {"c_mercenary_refine"_n, 1, 2102},
};

}  // namespace

void AddGrowth(Client&) {
  clsForMaker& on = for_maker();
  for (const Report& report : kReports) {
    on.Install(report.message, [&report](const Args& fields) {
      if (report.flag >= 0 && fields[report.flag] != 1) return;
      if (report.sound) audio().PlayUISound(report.sound);
      if (report.news.Empty()) return;
      EventMgr().DispatchEvent(report.news,
                               report.about >= 0 ? Args({fields[report.about]}) : Args());
    });
  }
  on.Install("c_mercenary_magic_up", [](double /*Uid*/, double MId, int Result, double MagicPower) {
    if (Result != 1) return;
    if (const Ref<clsMercenaryData> companion = OwnCompanion(MId))
      companion->SetMagicPower(MagicPower);
    EventMgr().DispatchEvent("MERCENARY_GODSTRENGH_UP"_n, {MId});
  });
  on.Install("c_mercenary_magic_open",
             [](double /*Uid*/, double Mid, int Result, double MagicPower) {
               const Ref<clsMercenaryData> companion = OwnCompanion(Mid);
               if (companion) companion->SetMPowerOpen(Result);
               if (Result != 1) return;
               if (companion) companion->SetMagicPower(MagicPower);
               EventMgr().DispatchEvent("MERCENARY_GODSTRENGH_OPEN"_n, {Mid});
             });
  on.Install("c_mercenary_skill_upgrade", [](double Id, double /*SkillId*/, int Flag) {
    if (Flag != 1) return;
    MessageMgr().ShowMessage("伙伴技能升级成功", clsMessageMgr::kToast);
    EventMgr().DispatchEvent("MERCENARY_UP_SKILL"_n, {Id});
  });
  on.Install("c_mercenary_wield_equip", [](double Mid, const Table& Items) {
    constexpr int kWorn = 2160;
    audio().PlayUISound(kWorn);
    if (OwnCompanion(Mid)) MercenaryMgr().UpdateEquip(Mid, Items);
  });
  // A higher rank takes the equipment off.
  on.Install("c_mercenary_ranklv_up", [](double Id, int Flag) {
    constexpr int kRisen = 2105;
    if (Flag != 1) return;
    audio().PlayUISound(kRisen);
    if (const Ref<clsMercenaryData> companion = OwnCompanion(Id)) companion->SetItems(Table());
    EventMgr().DispatchEvent("MERCENARY_UP_RANK"_n, {Id});
  });
  on.Install("c_fashion_oper", [](double /*Uid*/, int /*Flag*/) {
    constexpr int kChanged = 2104;
    audio().PlayUISound(kChanged);
    MercenaryMgr().SetOldFashionUid({});
  });
}
