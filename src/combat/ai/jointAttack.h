#pragma once

class clsBaseFighter;
class clsMonsterSkill;
struct AiContext;

// A companion's part in the attacks that it makes together with the hero.

// Lets each of its skills answer the hero's skill that its FetterSkillId names.
void InitJointSkill(AiContext& context);
void EndJointSkill(AiContext& context);

// It appears beside the target and strikes at once, if it is free to.
void OnJointEvent(AiContext& context, clsBaseFighter& target, clsMonsterSkill& skill);
// The hero's skill has put it in its place: the enemies wait until it has cast that skill.
void JoinAsPartner(AiContext& context, int FetterPartnerId);
