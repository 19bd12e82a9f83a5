#include "feature/home/missionRows.h"

#include <algorithm>
#include <cmath>

#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/home/homeRows.h"
#include "feature/home/talents.h"
#include "record/sheetRows.h"

const RowTable<HunterLevelRow> HunterLevelRow::kTable("setting/Hometown_cfg", "赏金猎人建筑表");
const RowTable<MissionRow> MissionRow::kTable("setting/Hometown_cfg", "赏金猎人表");
const RowTable<RentRow> RentRow::kTable("setting/Hometown_cfg", "佣兵租借表");

void HunterLevelRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, MaxTask, OpenTaskLv, RefreshMax);
  in.IgnoreRest();
}

HunterLevelRow HunterLevelRow::With(int talent) const {
  HunterLevelRow sum = *this;
  for (const TalentRow* const row : TalentRow::Of(BuildingRow::kBountyHunter)) {
    if (row->id > talent) break;
    sum.m_Further.insert(sum.m_Further.end(), row->MaxNum, row->LevelLimit);
    sum.m_Shorter += row->Shorter;
    sum.RefreshMax += row->MaxFreshNum;
  }
  return sum;
}

std::string HunterLevelRow::AcceptBarrier(const MissionRow& mission, std::size_t running) const {
  const auto most = MaxTask + std::ranges::count_if(m_Further, [&mission](int tier) {
                      return tier >= mission.TalentId;
                    });
  return std::cmp_less(running, most) ? "" : text::Format("同时只能进行%d个任务", {most});
}

double HunterLevelRow::TimeOf(const MissionRow& mission) const {
  return mission.Time * (100 - m_Shorter) / 100;
}

std::string HunterLevelRow::RefreshBarrier(int refreshed) const {
  return refreshed < RefreshMax ? "" : "今天的刷新次数已用完";
}

void MissionRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, MissionId, name, Desc, RequesDesc, Diff, TalentId, Time, Reward, Conditon,
                  Earning, ConditonRate);
  std::vector<Value> MercenaryType;  // the class, and how many
  FIELDS(in, NeedMids, MercenaryType);
  if (!MercenaryType.empty()) m_HelpingClass = MercenaryType.front();
  // Those under way are known by their place. One that is put before others is told, and not all
  // behind it.
  in.CheckLater("MissionId", [place = id, number = MissionId] {
    const MissionRow* const before = kTable.Find(place - 1);
    const bool isFirstAmiss = number != place && (!before || before->MissionId == before->id);
    return isFirstAmiss ? "new missions come last, numbered on" : "";
  });
  in.CheckWithin({"Time"}, 1);
  in.CheckLater("TalentId", [tier = TalentId] {
    for (const HunterLevelRow& level : HunterLevelRow::kTable) {
      if (level.OpenTaskLv >= tier) return "";
    }
    return "no level of the building offers that tier";
  });
  in.IgnoreRest();
}

namespace {

bool IsAskedFor(const Value& who, const MercenarySheetRow& companion) {
  return who == (who.IsNumber() ? Value(companion.id) : companion.fields["Location"_n]);
}

}  // namespace

void MissionRow::Need::Read(RowReader& in) {
  int rule = 0;
  in.Items(5, rule, who, level, rank, stars);
  in.CheckLater([who = who]() -> std::string {
    for (const MercenarySheetRow& row : MercenarySheetRow::kTable) {
      if (IsAskedFor(who, row)) return {};
    }
    return "no companion is " + who.ToText();
  });
}

bool MissionRow::Need::IsMetBy(const Candidate& candidate) const {
  return IsAskedFor(who, MercenarySheetRow::kTable.At(candidate.id)) && candidate.level >= level &&
         candidate.rank >= rank && candidate.stars >= stars;
}

std::vector<MissionRow::Candidate> MissionRow::Choose(std::span<const Candidate> candidates) const {
  std::vector<Candidate> chosen;
  Fill(candidates, chosen);
  return chosen;
}

bool MissionRow::IsHelpedBy(int companion) const {
  if (!NeedMids.empty()) return std::ranges::count(NeedMids, companion) > 0;
  return !m_HelpingClass || IsAskedFor(m_HelpingClass, MercenarySheetRow::kTable.At(companion));
}

// By the words in which missions ask for a class.
std::string MissionRow::Helpers() const {
  std::string names;
  for (const int id : NeedMids) names += (names.empty() ? "" : "或") + NameOfCompanion(id);
  if (!names.empty()) return names;
  if (!m_HelpingClass) return "再有一位伙伴";
  const bool isAttacker = m_HelpingClass == "攻"_n, isDefender = m_HelpingClass == "防"_n;
  return "再有一位" + std::string(isAttacker ? "物或法" : isDefender ? "坦" : "辅") + "类型的伙伴";
}

bool MissionRow::Takes(const std::vector<Candidate>& sent) const {
  const auto isCrew = [this](const std::vector<Candidate>& crew) {
    return crew.size() == Conditon.size() && !Choose(crew).empty();
  };
  return isCrew(sent) || std::ranges::any_of(sent, [&](const Candidate& helper) {
           std::vector<Candidate> others = sent;
           std::erase_if(others, [&](const Candidate& each) { return each.id == helper.id; });
           return others.size() + 1 == sent.size() && IsHelpedBy(helper.id) && isCrew(others);
         });
}

bool MissionRow::Earns(const std::vector<int>& sent) const {
  if (sent.size() > Conditon.size()) return true;
  return std::ranges::any_of(
      sent, [this](int companion) { return std::ranges::count(NeedMids, companion) > 0; });
}

// Who is taken for one may be the only one for the next: then another has to go there.
bool MissionRow::Fill(std::span<const Candidate> candidates, std::vector<Candidate>& chosen) const {
  if (chosen.size() == Conditon.size()) return true;
  for (const Candidate& candidate : candidates) {
    if (!Conditon[chosen.size()].IsMetBy(candidate)) continue;
    if (std::ranges::count(chosen, candidate.id, &Candidate::id) > 0) continue;
    chosen.push_back(candidate);
    if (Fill(candidates, chosen)) return true;
    chosen.pop_back();
  }
  return false;
}

// ---- Companions for hire

void RentRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Rent, RentOut);
  if (Rent.empty() || RentOut.empty()) in.Complain("each level needs a price");
  in.IgnoreRest();
}

void RentRow::Band::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Upper, Money);
  in.IgnoreRest();
}

const RentRow& RentRow::Of(int companion) {
  constexpr int kGood = 4;  // the quality of A
  const int quality = ItemRow::kTable.At(CardOf(companion)).Quality;
  return kTable.At(quality < kGood ? "B"_n : quality == kGood ? "A"_n : "S"_n);
}

// Money is whole.
double RentRow::MoneyAt(const std::vector<Band>& bands, int level) {
  for (const Band& band : bands) {
    if (level <= band.Upper) return std::floor(band.Money);
  }
  return std::floor(bands.back().Money);
}
