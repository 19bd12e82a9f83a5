#include "world/kind/triggerRow.h"

#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "screen/render/effectRow.h"
#include "world/kind/clsTriggerObj.h"
#include "world/model/shapeRow.h"

const RowTable<TriggerRow> TriggerRow::kTable("setting/trigger_cfg", "TriggerCfg");

namespace {

void ReadShows(RowReader& in, const std::vector<Name>& anims, const std::vector<int>& effects,
               std::array<TriggerRow::Show, 2>& shows) {
  if (std::max(anims.size(), effects.size()) > shows.size()) in.Complain("there are two states");
  for (std::size_t i = 0; i < shows.size(); ++i) {
    if (i < anims.size() && anims[i] != "nil"_n) shows[i].anim = anims[i];
    if (i < effects.size() && effects[i] != -1) in.Convert(effects[i], shows[i].effect);
  }
}

Value ArgsOfTrigger(TriggerContext& context) { return context.TRIGGER->GetArgs(); }

void RoundCameraToTrigger(TriggerContext& context, const Value& State) {
  context.TRIGGER->CameraRoundToByState(State.ToText());
}

}  // namespace

void TriggerContext::Describe(RuleBook<TriggerContext>& book) {
  book.Member<&TriggerContext::TRIGGER>("TRIGGER");
  book.Member<ArgsOfTrigger>("ARGS");
  book.Add<RoundCameraToTrigger>("CameraRoundToByState");
}

void TriggerRow::Read(RowReader& in) {
  std::vector<Name> TriggerAnim, StandAnim;
  std::vector<int> TriggerEffect, StandEffect;
  FIELDS(in, ShapeId, ShapeColor, BornAnim, FillEffect, IsShowBuffName, OnlyClient, OnClientEvent);
  FIELDS(in, TriggerAnim, TriggerEffect, StandAnim, StandEffect, TrapRange, TrapLife);
  ReadShows(in, TriggerAnim, TriggerEffect, leaving);
  ReadShows(in, StandAnim, StandEffect, standing);
  if (ShapeColor.size() == 3) ShapeColor.push_back(1);
  if (!ShapeColor.empty() && ShapeColor.size() != 4) in.Complain("a colour has 3 or 4 numbers");
}
