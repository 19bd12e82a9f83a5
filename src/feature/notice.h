#pragma once

#include <memory>

#include "base/module.h"

class clsCompBaseUI;

// What is new in a version of the game. Each account sees it once.
class UpdateNotice : public Module {
 public:
  UpdateNotice();
  ~UpdateNotice() override;
  void ClearData() override;

 private:
  std::unique_ptr<clsCompBaseUI> m_Frame;
};
