#include "record/mercenaryData.h"

#include <cmath>

Table clsMercenaryData::GetOci() const {
  Table Oci = clsAnnouncedData::GetOci();
  Oci.Set("Oattach"_n, GetAttach());
  return Oci;
}

Table clsMercenaryData::GetInfo() const {
  return WithSaved({{"MLevel", GetByName("MLevel"_n)}, {"Oattach", GetAttach()}});
}

double CompanionExpOf(int level) {
  constexpr double kFirst = 31, kRise = 1.09;
  return std::round(kFirst * std::pow(kRise, level));
}
