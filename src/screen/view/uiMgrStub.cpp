/*
 * Tracks shown views as keys alone: showing one twice lists it twice, and one release drops both.
 */
#include "screen/view/uiMgr.h"
#include "base/client.h"
UiMgr& uiMgr() { return Client::Current().Get<UiMgr>(); }
void UiMgr::Show(Name key, const Args&) { m_CurUINameList.push_back(key); }
void UiMgr::Release(Name key, bool) { std::erase(m_CurUINameList, key); }
Name UiMgr::GetCurUiName() const { return m_CurUINameList.empty() ? Name() : m_CurUINameList.back(); }
