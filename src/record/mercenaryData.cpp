#include "record/mercenaryData.h"

#include <cmath>

#include "record/objdata.h"

Table clsMercenaryData::GetOci() const {
  Table Oci = clsAnnouncedData::GetOci();
  Oci.Set("Oattach"_n, GetAttach());
  return Oci;
}

Table clsMercenaryData::GetInfo() const {
  return WithSaved({{"MLevel", GetByName("MLevel"_n)}, {"Oattach", GetAttach()}});
}

// Nothing at the last level.
double CompanionExpOf(int level) {
  if (!objdata::GetLevelCfg(level + 1)) return 0;
  constexpr double kFirst = 31, kRise = 1.09;
  return std::round(kFirst * std::pow(kRise, level));
}
