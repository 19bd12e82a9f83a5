#pragma once

class clsBaseFighter;
struct SkillContext;

// What a hit deals more or less for the part that it meets and for its element. The record gets
// both for the eye.
double WeaknessFactor(SkillContext& context);

// Of a hit on a weak point.
double WeakPointFactor(const clsBaseFighter& Attacker);
