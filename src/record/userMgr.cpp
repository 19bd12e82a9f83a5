/*
 * Keeps the players' records and decides whose data is fetched and who is shown. An announced
 * player with current data is shown at once; otherwise the uid enters m_TempPlayerData as false
 * and turns true when a request is sent. ReAddUser later moves players between these two states to
 * suit a changed limit.
 */
#include "record/userMgr.h"

#include <utility>

#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "core/tableTools.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/widget/fontStyle.h"

clsUserMgr& UserMgr() { return Client::Current().Get<clsUserMgr>(); }

clsUserMgr::clsUserMgr() : RecordMgr({event_AddUser, event_DelUser}) {
  Client::Current().Provide<clsUserHub>(*this);
  for (const Name event :
       {"UpdateEquip", "UpdateJewel", "NewMercenary", "UpdateBullet", "UpdateBulletList",
        "UpdateBulletOper", "Event_WelcomVideoStop", "ADD_TEMP_USER"}) {
    RegisterEvent(event);
  }
  RegisterEvent("FrameQuality"_n);
  AddEvent("clsUserMgr"_n, {"FrameQuality"_n}, [this](const Raised&) {
    const auto [ownLook, plainLook] = settingDataMgr().GetPrimaryShow();
    global().PlayerNum = ownLook + plainLook;
    if (sceneMgr().IsMainScene()) ReAddUser(*global().PlayerNum);
  });
}

std::string clsUserMgr::FillHeroName(std::string text) const {
  constexpr std::string_view kPlace = "$NAME$";
  const std::string name = PlainText(GetHeroName());
  // The search goes on behind the inserted name, so a name that itself contains "$NAME$" cannot
  // cause an endless loop.
  for (std::size_t at = 0; (at = text.find(kPlace, at)) != text.npos; at += name.size()) {
    text.replace(at, kPlace.size(), name);
  }
  return text;
}

void clsUserMgr::DelAllUserData() {
  m_NextDrama = {};
  m_Records.Clear(HEROUID);
  m_TempPlayerData.Clear();
}

void clsUserMgr::EnterAs(const Value& Uid) {
  DelTempUser(HEROUID);
  // HEROUID changes only while no record is stored under it.
  if (!Hero()) HEROUID = Uid;
}

void clsUserMgr::ClearData() {
  // The uids are emptied first, so that DelAllUserData no longer passes the hero's uid to Clear.
  HEROUID = TMPHEROUID = {};
  DelAllUserData();
  RemoveEvent("AddTempUser"_n);
  RemoveEvent("PlayWelcomeVideo"_n);
}

// ---- Who is shown

void clsUserMgr::AddUser(const Announce& announce, const Value& WeaponType, const Value& Camp) {
  clsUserData& user = Note(announce);
  user.SetWeaponType(WeaponType);
  user.SetCamp((Camp ? Camp : CONST()["CAMP"_n]["USER1"_n]).Int());
  if (user.IsCurrent(announce.DataVer)) return Show(user);

  AddTempPlayer(announce.Uid);
  const std::optional<int>& most = global().PlayerNum;
  // The newcomer is already in the list and waiting players count too: with a limit of 20 the 20th
  // is fetched and the 21st waits. Without a limit nobody waits.
  if (!most || std::cmp_less_equal(m_TempPlayerData.Size(), *most)) Fetch(announce.Uid);
}

void clsUserMgr::Fetch(const Value& Uid) {
  for_caller().Send("s_get_player_info"_n, {Uid});
  // Marked when the request goes out, not when the answer arrives.
  m_TempPlayerData.Set(Uid, true);
}

void clsUserMgr::Show(clsUserData& user) {
  // The hero is exempt from the limit, which holds for others in the main scene.
  if (user.GetUid() != HEROUID && sceneMgr().IsMainScene()) {
    const auto [ownLook, plainLook] = settingDataMgr().GetPrimaryShow();
    if (std::cmp_greater_equal(global().Neighborr.Acount(), ownLook + plainLook)) return;
  }
  RecordMgr::Show(user);
}

void clsUserMgr::DelUser(const Value& Uid) {
  if (Uid == HEROUID || !m_Records.Find(Uid)) return;
  m_TempPlayerData.Set(Uid, {});
  Delete(Uid);
}

void clsUserMgr::AddTempPlayer(const Value& Uid) {
  if (Uid) m_TempPlayerData.Set(Uid, false);
}

int clsUserMgr::GetPlayerCreateNum() const {
  int count = 0;
  for (const auto& [uid, isCreate] : m_TempPlayerData) count += static_cast<bool>(isCreate);
  return count;
}

void clsUserMgr::ReAddUser(int Num) {
  int count = GetPlayerCreateNum();
  // Goes over a copy, since both branches write to the list. With 3 fetched and Num 5, two waiting
  // players are requested; with 5 fetched and Num 2, up to three are taken away, but never the
  // hero.
  for (const auto& [uid, isCreate] : table::clone(m_TempPlayerData)) {
    if (count < Num && !isCreate) {
      Fetch(uid);
      ++count;
    } else if (count > Num && isCreate && uid != HEROUID) {
      sceneObjFactory().DelObj(uid);
      // Back to waiting, so a later call with a higher Num can fetch the player again.
      m_TempPlayerData.Set(uid, false);
      --count;
    }
  }
}

// ---- Map files

void clsUserMgr::UpdateSceneList(const Value& List) {
  // The new list replaces the old one whole.
  m_ReplaceSceneList.Clear();
  for (const auto& [place, row] : List) {
    m_ReplaceSceneList.Set(row["scene_id"_n], row["source_path"_n]);
  }
}

std::string clsUserMgr::GetSceneNameBySceneId(const Value& SceneId) const {
  return std::string(m_ReplaceSceneList[SceneId].Text());
}
