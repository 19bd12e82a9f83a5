#include "combat/battle/stage/stage.h"

#include "base/client.h"
#include "base/global.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "record/userMgr.h"

int clsStageMgr::GetCurrentId() const { return m_Row ? m_Row->id : 0; }

bool clsStageMgr::Enter(const StageRow& row, const Value& StageUid, double Time, int Drama,
                        bool isBack) {
  const bool hasShownStars = isBack && m_Row == &row && run.hasShownStars;
  m_Row = &row;
  m_Type = row.type;
  if (m_StageUid && m_StageUid == StageUid) return false;
  m_StageUid = StageUid;
  m_Drama = std::max(Drama, 0);
  run = {.CurrentTime = Time,
         .MoneyBefore = UserMgr().GetHeroMoney(),
         .wasWon = StageRecords().StarsOf(row.id) > 0,
         .isBack = isBack,
         .hasShownStars = hasShownStars};
  if (const clsUserData* const hero = UserMgr().Hero()) run.Learners = hero->CountLearners();
  return true;
}

void clsStageMgr::Leave(int StageId) {
  if (m_Row) run.end.Leave();
  LastStageId = StageId;
  m_Row = nullptr;
  m_Type = STAGE_NO_TYPE;
  m_StageUid = {};
  m_Drama = 0;
  settlement = {};  // the next one may tell of none
}

void clsStageMgr::ClearData() {
  Leave(0);
  run = {};
  OldMerList.clear();
  MeanHurtNumList.reset();
  Rate.clear();
  Kills = 0;
}

clsStageMgr& stage::InstMgr() { return Client::Current().Get<clsStageMgr>(); }

bool stage::IsCurStageLocal() { return global().IsLocalMode; }

std::optional<clsStageMgr::DpsRange> stage::GetCurMeanHurtNumData() {
  const auto& range = InstMgr().MeanHurtNumList;
  return range && range->StageId == InstMgr().GetCurrentId() ? range : std::nullopt;
}

std::string stage::GetStageName(int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  return row ? row->name : "";
}
