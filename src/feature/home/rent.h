#pragma once

class clsCompBaseUI;

// Which of the hero's companions friends may hire for a mission of the bounty hunter.
void OpenRentFrame(clsCompBaseUI& missions);
