// The hero's own state: attributes, skills, unlocked features, and the server's orders to views.

#include <algorithm>

#include "base/global.h"
#include "base/setting.h"
#include "core/text.h"
#include "link/loginData.h"
#include "record/otherData.h"
#include "record/rpc/rpc.h"
#include "record/services.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/attrChangeMgr.h"
#include "screen/view/comp2DPromptMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

const Name kLevelUp = "LEVEL_UP"_n;  // the kind of change

clsUserData* Hero() { return UserMgr().Hero(); }
Ref<clsBaseSceneObj> HeroObj() { return FindSceneObj(UserMgr().HEROUID); }

void SetOnHeroAndObj(Name name, const Value& value) {
  Hero()->SetByName(name, value);
  if (const Ref<clsBaseSceneObj> fighter = HeroObj()) fighter->SetByName(name, value);
}

// ---- Record and attributes

// One report for each level gained, of a wild jump only for the last ones.
void ReportLevels(int from, int to) {
  constexpr std::int64_t kMostLevels = 200;
  clsSdkTools::RoleData role = SdkRoleInfo();
  for (auto level = std::max<std::int64_t>(from, to - kMostLevels) + 1; level <= to; ++level) {
    role.Level = static_cast<int>(level);
    extension_sdktools().SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_LEVELUP, role);
  }
}

void c_hero_create(const Value& HeroInfo, const Value& ShapeId, const Value& Attach,
                   const Value& ShapeVer, const Value& Version) {
  clsUserData& hero = UserMgr().AddUserData(HeroInfo);
  hero.SetShapeVer(ShapeVer);
  hero.SetDataVer(Version);
  if (UserMgr().HEROUID != hero.GetUid()) hero.SetItemList__Slient({});  // another one's bag is his
  UserMgr().HEROUID = hero.GetUid();
  if (global().Hero) global().Hero->SetByName("ShapeVer"_n, ShapeVer);
  sceneObjFactory().UpdateDynShape(ShapeVer, ShapeId, Attach);
  if (!std::exchange(global().IsFirstLogin, false)) return;
  extension_sdktools().SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_LOGIN, SdkRoleInfo());
}

void c_hero_attribute_all(const Value& HeroInfo) {
  if (Hero()) Hero()->UpdateInfo(HeroInfo);
  const Ref<clsBaseSceneObj> fighter = FindSceneObj(HeroInfo["Uid"_n]);
  if (fighter) fighter->UpdateInfo(HeroInfo);
}

void c_hero(const Value& HeroInfo) {
  if (!Hero()) return;
  ReportLevels(Hero()->GetLevel(), HeroInfo["Level"_n].Int());
  c_hero_attribute_all(HeroInfo);
  const LoginData::Server* const server = loginData().GetServer();
  if (global().EnableVoiceMsg && server) {
    host().phone.Ask("voiceLogin", {server->Address + std::to_string(server->Port),
                                    UserMgr().HEROUID.ToText(), UserMgr().GetHeroName()});
  }
  if (host().app.GetPlatform() == Platform::Android) host().phone.Ask("userEnterGameScene");
  settingDataMgr().StopCountFps();
}

void c_hero_change_int(int AttrId, double Val) {
  clsUserData* const hero = Hero();
  if (!hero) return;
  const Name name = CONST()["ATT_ID2NAME"_n][AttrId].AsName();
  if (name == "Strength"_n) OtherData().Strength = {hero->GetStrength(), Val};
  if (name == "SkillPoint"_n) OtherData().SkillPoint = {hero->GetSkillPoint(), Val};
  // Several levels until it is shown make one list.
  const bool hasRisen = name == "Level"_n && Val > hero->GetLevel();
  if (hasRisen && !AttrChangeMgr().HasRecord(kLevelUp)) AttrChangeMgr().RecordAttr(kLevelUp);
  if (name == "Fighting"_n) SceneUnitMgr().ShowFightChange(hero->GetFighting(), Val);
  hero->SetByName(name, Val);
}

void c_hero_change_string(const Value& infos) {
  for (const auto& [place, info] : infos) {
    const Name name = VarName(info["key"_n]);
    if (name == "GuildPosition"_n) UserMgr().DispatchEvent(name, {info["value"_n]});
    const Value number = text::ToNumber(info["value"_n].Text());
    if (number && Hero()) SetOnHeroAndObj(name, number);
  }
}

// The level itself has come with the attributes. The power follows, so it is compared as late as
// possible.
void c_level_up(int PreLevel, int Level, double Time) {
  SceneUnitMgr().ShowLevelUp(PreLevel, Level);
  popupMgr().AddPopup([] {
    AttrChangeMgr().ShowRecordChanges(kLevelUp);
    popupMgr().EndPopupView();
  });
  if (!Hero()) return;
  Hero()->SetLevelUpTime(Time);
  ReportLevels(PreLevel, Level);
}

void c_change_role_name(const std::string& name) {
  if (!Hero()) return;
  clsSdkTools::RoleData role = SdkRoleInfo();
  role.Extra = std::exchange(role.Name, name);
  Hero()->SetName(name);
  UserMgr().DispatchEvent("ChangeRoleName"_n, {name});
  extension_sdktools().SubmitExtendData(clsSdkTools::SDK_ROLE_INFO_RENAME, role);
}

void c_hero_no_change_name() {
  popupMgr().AddFrame([] {
    const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
    return scene ? scene->ShowNameFrame() : Ref<clsComp2D>();
  });
}

void c_dramastage_list(const Value& Info) {
  if (!Hero()) return;
  Table chapters;
  for (const auto& [place, chapter] : Info) {
    Table finished;
    for (const auto& [i, id] : chapter["DramaId"_n]) finished.Set(id, id);
    chapters.Set(chapter["ChapterId"_n], finished);
  }
  Hero()->SetDramaData(chapters);
}

void c_get_player_simple_info(const Value& DataList) {
  UserMgr().DispatchEvent("PlayerSimpleInfo"_n, {DataList});
}

void c_counters(const Value& Uid, const Value& Counts) {
  if (const Ref<clsUserData> user = UserMgr().GetUserDataByUid(Uid)) {
    AddCounterGroups(*user, Counts);
  }
}

void c_counters_group_del(const std::string& GroupName) {
  if (Hero()) Hero()->DelCounterGroup(GroupName);
}

// ---- Skills

void c_groove_sync(const Value& Data) {
  if (Hero()) SetOnHeroAndObj("SkillGrooveVar"_n, WithGrooves(Hero()->GetSkillGrooveVar(), Data));
}

void c_skill_groove_update(int Id, int Level, const Value& SkillId) {
  if (!Hero()) return;
  Table slots = Hero()->GetSkillGrooveVar();
  const bool isNewSkill = slots[Id]["SkillId"_n] != SkillId;
  slots.Set(Id, Table{{"Id", Id}, {"Level", Level}, {"SkillId", SkillId}});
  SetOnHeroAndObj("SkillGrooveVar"_n, slots);
  if (!Cur3DScene()) return;
  isNewSkill ? UserMgr().DispatchEvent("SkillFit"_n, {SkillId})
             : UserMgr().DispatchEvent("GrooveLevelUp"_n);
}

void c_skill_info(const Value& Data) {
  if (!Hero()) return;
  Hero()->SetSkillList(WithSkills(Hero()->GetSkillList(), Data));
  UserMgr().DispatchEvent("SkillOperate"_n);
}

// ---- Features, tutorial and views

FuncOpenService& Gate() { return Client::Current().Get<FuncOpenService>(); }

void c_funcopen_list(const Value& DataList) {
  for (const auto& [place, feature] : DataList) {
    Gate().FuncOpenData.Set(feature["id"_n], feature["status"_n]);
    Gate().Update(feature["id"_n]);
  }
  UserMgr().DispatchEvent("UPDATE_FUNCOPEN"_n);
}

void c_funcopen_info(int Id, int Status) {
  Gate().NewFuncOpen(Id, Status);
  popupMgr().AddFrame([] { return Gate().CheckOpen(); });
  UserMgr().DispatchEvent("UPDATE_FUNCOPEN"_n);
  extension_sdktools().ShowIOSReviewWhenConditionsMeet(
      ALLSETTING("FUNCOPEN_CFG"_n)["OpenCfg"_n][Id]["Name"_n]);
}

void c_guide_finish(const Value& GuideIds, const Value& GuideCounts) {
  guide().UpdateGuideData(GuideIds, GuideCounts);
}

void c_guide_id_done(int GuideId, int Idx) {
  if (sceneMgr().IsCombatScene() && HeroObj()) HeroObj()->OnGuideIdDone(GuideId, Idx);
}

void c_open_ui(const std::string& SystemName) {
  if (SystemName == "OnHookView" && sceneMgr().IsCombatScene()) {
    sceneMgr().GetCurScene()->ShowHangFrame();
  }
  if (SystemName != "StageView" || uiMgr().GetCurUiName() == "StageView"_n) return;
  if (Client::Current().Get<StageService>().HasLatestMap()) return ShowStageView();
  if (global().ViewerShared_Prompt) global().ViewerShared_Prompt->AddPrompt("当前不符合进关卡界面");
}

void c_close_ui(const std::string& UiName) {
  if (UiName == "OnHookView" && sceneMgr().IsCombatScene()) {
    sceneMgr().GetCurScene()->HideHangFrame();
  }
}

void c_start_auto_fight(int IsOpen) {
  const Ref<clsBaseSceneObj> hero = global().Hero;
  if (IsOpen != 1 || !sceneMgr().IsCombatScene() || !hero || hero->IsAutoFightting()) return;
  if (const Ref<clsBaseTouchMgr> touches = Cur3DScene()->GetTouchMgr()) touches->AutoFightBtn();
}

void c_stage_set_lv(int StageLv) { global().GMMissionLv = std::max(StageLv, 0); }

}  // namespace

void InstallHeroHandlers() {
  INSTALL_HANDLER(c_hero_create);
  INSTALL_HANDLER(c_hero_attribute_all);
  INSTALL_HANDLER(c_hero);
  INSTALL_HANDLER(c_hero_change_int);
  INSTALL_HANDLER(c_hero_change_string);
  INSTALL_HANDLER(c_level_up);
  INSTALL_HANDLER(c_change_role_name);
  INSTALL_HANDLER(c_hero_no_change_name);
  INSTALL_HANDLER(c_dramastage_list);
  INSTALL_HANDLER(c_get_player_simple_info);
  INSTALL_HANDLER(c_counters);
  INSTALL_HANDLER(c_counters_group_del);
  INSTALL_HANDLER(c_groove_sync);
  INSTALL_HANDLER(c_skill_groove_update);
  INSTALL_HANDLER(c_skill_info);
  INSTALL_HANDLER(c_funcopen_list);
  INSTALL_HANDLER(c_funcopen_info);
  INSTALL_HANDLER(c_guide_finish);
  INSTALL_HANDLER(c_guide_id_done);
  INSTALL_HANDLER(c_open_ui);
  INSTALL_HANDLER(c_close_ui);
  INSTALL_HANDLER(c_start_auto_fight);
  INSTALL_HANDLER(c_stage_set_lv);
}
