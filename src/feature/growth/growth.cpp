#include "feature/growth/growth.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/timeMgr.h"
#include "core/text.h"
#include "record/honorRow.h"
#include "record/item/reward.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"

namespace {

// A result that only has to be heard: its sound, and whose badges look again.
struct Report {
  const char* message;
  int flag = -1;  // the place of the field that has to be 1; -1 = none
  int sound = 0;
  std::vector<const char*> news = {};
  int about = -1;  // the field that goes with the news
};

const Report kReports[] = {
    {"c_mercenary_fighting", 2, 0, {"MERCENARY_FIGHT"}},
    {"c_mercenary_recycle", 2, 0, {"MERCENARY_FIGHT"}},
    {"c_mercenary_star_up", -1, 0, {"MERCENARY_UP_STAR"}, 0},
    {"c_mercenary_upgrade", 1, 2101, {"MERCENARY_UP_LEVEL"}, 0},
    {"c_mercenary_add_exp", 0, 2161, {"MERCENARY_UP_LEVEL"}},
    {"c_mercenary_skill_active", 2, 0, {"MERCENARY_UP_SKILL"}, 0},
    {"c_mercenary_add_skillpoint", -1, 0, {"MERCENARY_ADD_SKILLPOINT"}, 0},
    {"c_mercenary_add_attr", 0, 2102, {"MERCENARY_ADD_ATTR"}},
    {"c_mercenary_refine", 1, 2102},
};

void Tell(const std::vector<const char*>& news, const Args& values = {}) {
  for (const char* const event : news) EventMgr().DispatchEvent(event, values);
}

void Toast(const std::string& text) { MessageMgr().ShowMessage(text, clsMessageMgr::kToast); }

}  // namespace

Growth& growth() { return Client::Current().Get<Growth>(); }

void AddGrowth(Client& client) { client.Add<Growth>(); }

Growth::Growth() {
  for (const Report& report : kReports) {
    for_maker().Install(report.message, [&report](const Args& fields) {
      if (report.flag >= 0 && fields[report.flag] != 1) return;
      if (report.sound) audio().PlayUISound(report.sound);
      Tell(report.news, report.about >= 0 ? Args({fields[report.about]}) : Args());
    });
  }
  InstallCompanions();
  InstallSkills();
  InstallTitles();
}

// ---- Companions

void Growth::InstallCompanions() {
  clsForMaker& on = for_maker();
  on.Install("c_mercenary_magic_up", [](double /*Uid*/, double MId, int Result, double MagicPower) {
    if (Result != 1) return;
    if (const Ref<clsMercenaryData> companion = OwnCompanion(MId))
      companion->SetMagicPower(MagicPower);
    Tell({"MERCENARY_GODSTRENGH_UP"}, {MId});
  });
  on.Install("c_mercenary_magic_open",
             [](double /*Uid*/, double Mid, int Result, double MagicPower) {
               const Ref<clsMercenaryData> companion = OwnCompanion(Mid);
               if (companion) companion->SetMPowerOpen(Result);
               if (Result != 1) return;
               if (companion) companion->SetMagicPower(MagicPower);
               Tell({"MERCENARY_GODSTRENGH_OPEN"}, {Mid});
             });
  on.Install("c_mercenary_skill_upgrade", [](double Id, double /*SkillId*/, int Flag) {
    if (Flag != 1) return;
    Toast("佣兵技能升级成功");
    Tell({"MERCENARY_UP_SKILL"}, {Id});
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
    Tell({"MERCENARY_UP_RANK"}, {Id});
  });
  on.Install("c_fashion_oper", [](double /*Uid*/, int /*Flag*/) {
    constexpr int kChanged = 2104;
    audio().PlayUISound(kChanged);
    MercenaryMgr().SetOldFashionUid({});
  });

  // Missions that they are sent on.
  on.Install("c_mercenary_mission_open", [](const Table& Ids, int RefreshTimes) {
    MercenaryMgr().UpdateMissionOpenInfos(Ids, RefreshTimes);
  });
  on.Install("c_mercenary_mission_refresh", [](const Table& Ids, int Flag, int RefreshTime) {
    if (Flag == 1) MercenaryMgr().UpdateMissionOpenInfos(Ids, RefreshTime);
  });
  on.Install("c_mercenary_mission_info", [](const Value& Infos) {
    MercenaryMgr().UpdateMissionInfos(Infos);
    Tell({"HOME_HUNTER_UPDATE"});
  });
  on.Install("c_mercenary_mission_accept", [](int Flag, double Id) {
    if (Flag == 1) MercenaryMgr().DelMissionOpenInfo(Id);
  });
  on.Install("c_mercenary_mission_finish", [](double Pid, int Flag, const Rewards& ItemList) {
    MercenaryMgr().DelMissionInfo(Pid);
    if (Flag == 1) AddRewardPopup(ItemList);
    Tell({"HOME_HUNTER_UPDATE"});
  });
  on.Install("c_mercneary_mission_rent_list",
             [](const Table& List) { MercenaryMgr().UpdateMissionLoanMerIds(List); });
  on.Install("c_my_rent_list",
             [](const Table& List) { MercenaryMgr().UpdateMissionLeaseMerIds(List); });
}

// ---- Skills

void Growth::InstallSkills() {
  const auto levelsOf = [](const Table& infos) {
    LearntLevels levels;
    for (const auto& [place, info] : infos) levels[info["Id"_n].Int()] = info["Level"_n].Int();
    return levels;
  };
  clsForMaker& on = for_maker();
  on.Install("c_skill", [this, levelsOf](const Table& infos) { told.skills = levelsOf(infos); });
  on.Install("c_gift", [this, levelsOf](const Table& infos) { told.gifts = levelsOf(infos); });
  // Below the most that come back by themselves, the next one is asked for when it is due.
  on.Install("c_skill_spt", [this](double spt, double next, int times) {
    told.nextPoint = TimeMgr().GetTime() + next;
    told.purchases = times;
    if (UserMgr().Hero()) UserMgr().Hero()->SetSkillPoint(spt);
    Tell({"SKILL_EVHANCE"});
    TimeMgr().DelClock("Skill_Spt"_n);
    if (spt < objdata::GetVipInfo()["SkillPointToplimit"_n].Number()) {
      TimeMgr().AddClock("Skill_Spt"_n, next);
    }
  });
}

// ---- Titles

void Growth::SeeTitles() {
  for (auto& [id, title] : told.titles.HonorList) {
    title.Set("IsNew"_n, title["IsNew"_n] == +kNewTitle ? +kSeenTitle : 0);
  }
  Tell({"IS_HAVE_NEW_TITLE"});
}

void Growth::InstallTitles() {
  Titles& titles = told.titles;
  const auto add = [&titles](const Table& HonorList) {
    for (const auto& [place, honor] : HonorList)
      titles.HonorList[honor["Id"_n].Int()] = honor.AsTable();
  };
  const auto isNew = [] { Tell({"IS_HAVE_NEW_TITLE"}); };
  clsForMaker& on = for_maker();
  on.Install("c_honor_all_info",
             [=, &titles](const Table& HonorList, const std::set<int>& FullFrameList,
                          int ActivedHonorId, int ActivedFrame) {
               titles.HonorList.clear();
               titles.FullFrameList = FullFrameList;
               titles.ActivedHonorId = ActivedHonorId;
               titles.ActivedFrame = ActivedFrame;
               add(HonorList);
               isNew();
             });
  KEEP(c_honor_open, titles.Open);
  on.Install("c_honor_update", [=](const Table& HonorList) {
    add(HonorList);
    isNew();
  });
  on.Install("c_honor_del", [=, &titles](const std::vector<int>& DelTitleList) {
    for (const int id : DelTitleList) titles.HonorList.erase(id);
    isNew();
  });
  on.Install("c_full_frame_list", [=, &titles](const std::set<int>& FullFrameList) {
    titles.FullFrameList = FullFrameList;
    isNew();
  });
  on.Install("c_honor_active", [=, &titles](int ActivedHonorId) {
    titles.ActivedHonorId = ActivedHonorId;
    isNew();
  });
  on.Install("c_honor_active_fight", [=, &titles](double FightAdd) {
    titles.FightAdd = FightAdd;
    isNew();
  });
  on.Install("c_frame_active", [=, &titles](int Frame) {
    titles.ActivedFrame = Frame;
    if (const HonorFrameRow* const row = HonorFrameRow::kTable.Find(Frame)) {
      Toast("集齐全部" + row->name + "称号，加成已生效");
    }
    isNew();
  });
}
