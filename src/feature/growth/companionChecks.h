#pragma once

// The table check tells what a new companion, talent or fashion still lacks.
void AddCompanionChecks();
