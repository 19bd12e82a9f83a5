#include "record/worldData.h"

#include "base/client.h"

Table clsWorldData::WithSaved(Table fallbacks) const {
  for (const Name name : VarNames(SaveVars)) fallbacks.Set(name, GetByName(name));
  return fallbacks;
}

Table clsAnnouncedData::GetOci() const { return WithSaved({{"Parent", host().world.Current()}}); }
