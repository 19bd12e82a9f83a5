#include "record/mercenaryData.h"

Table clsMercenaryData::GetOci() const {
  Table Oci = clsAnnouncedData::GetOci();
  Oci.Set("Oattach"_n, GetAttach());
  return Oci;
}

Table clsMercenaryData::GetInfo() const {
  return WithSaved({{"MLevel", GetByName("MLevel"_n)}, {"Oattach", GetAttach()}});
}
