#pragma once

#include "core/table.h"

// Plays what a line of the chat says, if it is a voice message. Somebody else has written it.
void PlayVoice(const Table& line);
