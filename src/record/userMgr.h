#pragma once

#include <optional>
#include <string>

#include "base/userHub.h"
#include "record/userData.h"

// The records of the hero and of the other players, and the client's event hub: handlers raise
// here what the server has told, and whoever listens declares the name first, with RegisterEvent.
class clsUserMgr : public RecordMgr<clsUserData, clsUserHub> {
  GAME_CLASS(clsUserMgr, clsUserHub)
  GAME_EVENT(AddUser)
  GAME_EVENT(DelUser)
  GAME_EVENT(ShellBuffVal)    // the key of one of the hero's shields, and the points left
  GAME_EVENT(CatchEvent)      // the uid of a fighter that is grabbed
  GAME_EVENT(FinalSkillStar)  // a companion's id and uid: its ultimate begins
  GAME_EVENT(FinalSkillEnd)

 public:
  clsUserMgr();

  // ---- Records. While somebody is logged in, his own can change, but nothing that the server says
  // takes it away.

  clsUserData* Hero() const { return m_Records.Find(HEROUID).Get(); }  // or none
  Ref<clsCoreObj> GetHeroUserData() const override { return Hero(); }
  bool HasHero() const override { return Hero() != nullptr; }
  std::string GetHeroName() const { return Hero() ? std::string(Hero()->GetName()) : ""; }
  std::string FillHeroName(std::string text) const;  // in place of "$NAME$", for a label
  double GetHeroMoney() const { return Hero() ? Hero()->GetMoney() : 0; }

  Ref<clsUserData> GetUserDataByUid(const Value& Uid) const { return m_Records.Find(Uid); }
  const Records<clsUserData>& GetUserData() const { return m_Records; }
  clsUserData& AddUserData(const Value& Info) { return m_Records.Apply(Info); }
  void DelAllUserData();
  void EnterAs(const Value& Uid);  // the role that the server has let in

  SAVE_VAR(Value, LastUserData)  // the role that was played last

 public:
  // ---- Who is shown. At most global().PlayerNum players are fetched.

  void AddUser(const Announce& announce, const Value& WeaponType, const Value& Camp = {});
  void UpdateUserInfo(const Value& Info) { Update(Info); }
  void DelUser(const Value& Uid);

  void AddTempPlayer(const Value& Uid);  // into the fetch list
  int GetPlayerCreateNum() const;        // of that list, those fetched for display
  void ReAddUser(int Num);               // fetches or takes away players until there are so many

  // ---- The prologue of a new role, played with a local hero

  Value TMPHEROUID;  // the role's own uid meanwhile
  void AddTempUser(int StageId);
  void DelTempUser(const Value& Uid);

  // ---- The story. Cut-scenes come in groups, and groups belong to chapters.

  struct DramaPlace {
    int ChapterId = 0, DramaId = 0;
  };
  struct DramaPlan {
    int finished, all;
  };
  bool GetIsPassDramaId(const Value& GroupId) const;
  std::optional<DramaPlan> GetDramaPlanById(const Value& GroupId) const;
  std::optional<DramaPlace> GetCurDramaId() const;  // the first that is not finished
  void PlayOverCurDramaId(int ChapterId, int Id);
  // After the one played last; with the DramaId 0 at the end of its chapter.
  const DramaPlace& GetNextDramaId() const { return m_NextDrama; }
  int GetLastDramaId() const;  // the chapter of that one, if it is finished, or 0

  // ---- Map files that the server has put in place of the scenes' own

  void UpdateSceneList(const Value& List);  // of { scene_id, source_path }
  std::string GetSceneNameBySceneId(const Value& SceneId) const override;

  void ClearData() override;

 private:
  void Show(clsUserData& user) override;
  void Fetch(const Value& Uid);
  void CreateTempHero();

  Table m_TempPlayerData;  // uid -> whether it has been fetched for display
  Table m_ReplaceSceneList;
  DramaPlace m_NextDrama;
};

clsUserMgr& UserMgr();
