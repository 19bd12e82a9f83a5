#include "record/npcMgr.h"

clsNpcMgr& NpcMgr() { return Client::Current().Get<clsNpcMgr>(); }

Table clsNpcData::GetOci() const {
  Table Oci = clsAnnouncedData::GetOci();
  Oci.Set("ShapeId"_n, GetByName("ShapeId"_n));
  Oci.Set("Face"_n, GetByName("Dir"_n));
  return Oci;
}
