#pragma once

class clsCompBaseUI;

// In a team "BtnChat" records while it is held, and sends if the finger is lifted on it.
void InitVoiceButton(const clsCompBaseUI& ui);
