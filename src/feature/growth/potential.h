#pragma once

class clsCompBaseUI;
class clsMercenaryData;

// The page of what washing makes of a companion, with its god strength behind a button.
void ShowPotential(clsCompBaseUI& page, clsMercenaryData& companion);
void AnswerPotentialBadges();
