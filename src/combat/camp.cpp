#include "combat/camp.h"

#include "base/client.h"
#include "base/row/rowReader.h"

namespace {

struct CampNames : Camps {
  static const OneRow<CampNames> kTable;

  void Read(RowReader& in) {
    FIELDS(in, USER1, USER2, MONSTER, MONSTER_D, MONSTER2, MONSTER_F, MONSTER_NPC, MONSTER_W,
           MONSTER_WW);
  }
};
const OneRow<CampNames> CampNames::kTable("setting/const_cfg", "CAMP");

struct CampRow {
  static const RowTable<CampRow> kTable;

  void Read(RowReader& in) {
    in.Key(camp);
    in.Convert(in.Here(), hostile);
    if (camp < 1 || camp >= CampMgr::kCampCount) in.Complain("no camp can have this number");
  }

  int camp = 0;
  std::vector<Id<CampRow>> hostile;
};
const RowTable<CampRow> CampRow::kTable("setting/camp_relation");

}  // namespace

void CampMgr::Read() {
  CAMP = *CampNames::kTable;
  m_Hostile = {};
  m_Listed = 0;
  for (const CampRow& row : CampRow::kTable) {
    m_Listed |= 1u << row.camp;
    for (const Id<CampRow>& enemy : row.hostile) {
      if (IsCamp(enemy.Int())) m_Hostile[row.camp] |= 1u << enemy.Int();
    }
  }
}

CampMgr& campMgr() { return Client::Current().Get<CampMgr>(); }
