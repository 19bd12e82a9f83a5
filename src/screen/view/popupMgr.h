#pragma once
inline void PopupView() {}
