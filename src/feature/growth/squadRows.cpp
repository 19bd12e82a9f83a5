#include "feature/growth/squadRows.h"

#include "base/row/rowReader.h"

const RowTable<SquadRow> SquadRow::kTable("setting/recommend_squads");

void SquadRow::Read(RowReader& in) {
  constexpr std::size_t kPlaces = 4;
  in.Key(id);
  REQUIRED_FIELDS(in, name, Desc, MercenaryIds, Rewards);
  if (MercenaryIds.empty() || MercenaryIds.size() > kPlaces) {
    in.Complain("MercenaryIds", "a line-up has one to four places");
  }
}
