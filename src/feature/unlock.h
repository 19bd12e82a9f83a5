#pragma once

#include <set>
#include <vector>

#include "screen/view/services.h"
#include "screen/widget/compBaseUI.h"

struct FuncOpenRow;

// The gate of features that unlock one by one. Whoever offers a feature asks it. The button of a
// closed one is covered by a lock wherever it stands, and hidden on the main city's own screen.
//
// An opening that is to be announced waits for its pop-up; until then the feature counts as closed.
class clsFuncOpenDataMgr : public FuncOpenService {
 public:
  clsFuncOpenDataMgr();

  bool IsFuncOpen(const Value& feature) const override;  // by id or by name
  bool IsViewOpen(Name key) const override;
  void NewFuncOpen(const Value& feature, int status) override;
  void Update(const Value& feature) override;
  Ref<clsComp2D> CheckOpen() override;
  void ClearData() override;

 private:
  // A view with a button that may be locked, while it lives.
  struct Guarded {
    Ref<clsCompBaseUI> view;
    const FuncOpenRow* row;
    Hold<Node> lock = {};
  };

  void Apply(Guarded& guarded);
  void AddLock(Guarded& guarded);

  std::vector<Guarded> m_Guarded;
  std::set<int> m_NewOpenFunc;  // that wait to be announced
};
