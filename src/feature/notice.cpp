#include <memory>

#include "base/accountValues.h"
#include "base/client.h"
#include "base/messages.h"
#include "base/module.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/longText.h"

// What is new in a version of the game. Each account sees it once.
class UpdateNotice : public Module {
 public:
  UpdateNotice();
  ~UpdateNotice() override;
  void ClearData() override;

 private:
  Ref<clsComp2D> Show(const std::string& title, const std::string& text);

  std::unique_ptr<clsCompBaseUI> m_Frame;
};

void AddNotice(Client& client) { client.Add<UpdateNotice>(); }

UpdateNotice::UpdateNotice() {
  constexpr const char* kSeenVersion = "更新公告";
  const auto tell = [this](const std::string& Title, const std::string& Content, int Version) {
    if (Version == 0 || SystemUtils().GetAccountValue(kSeenVersion) == Version) return;
    popupMgr().AddFrame([=, this] {
      SystemUtils().SetAccountValue(kSeenVersion, Version);
      return Show(Title, Content);
    });
  };
  for_maker().Install("c_get_announcement", tell);
}

Ref<clsComp2D> UpdateNotice::Show(const std::string& title, const std::string& text) {
  ClearData();
  m_Frame = std::make_unique<clsCompBaseUI>();
  m_Frame->OnCreate("main/notice", true, true);
  sceneMgr().AddView(*m_Frame);
  m_Frame->SetText("Title"_n, title);
  m_Frame->OnClick("CloseBtn"_n, [this] { Destroy(m_Frame); });
  ShowLongText(*m_Frame, "List"_n, "main/noticeText", text);
  return m_Frame.get();
}

UpdateNotice::~UpdateNotice() = default;

void UpdateNotice::ClearData() {
  if (m_Frame) Destroy(m_Frame);
}
