#include "host/scene/model.h"

#include "host/app.h"
#include "host/scene/models.h"

void Model::SetLoadFinish(Closure<void()> call) {
  if (!IsNull()) m_LoadFinish = std::move(call);
}

void Model::FinishLoad() {
  m_Loading = false;
  if (m_LoadFinish) m_Models->GetApp().Guard(m_LoadFinish);
}

Ref<MeshElement> Model::Element(Name name) {
  if (IsNull()) return {};
  std::unique_ptr<MeshElement>& element = m_Elements[name];
  if (!element) element = std::make_unique<MeshElement>(m_ElementsShown);
  return element;
}

const MeshElement* Model::FindElement(Name name) const {
  const std::unique_ptr<MeshElement>* const element = m_Elements.Find(name);
  return element ? element->get() : nullptr;
}

void Model::ShowElements(bool on) {
  m_ElementsShown = on;
  for (const auto& [name, element] : m_Elements) element->visible = on;
}

void Model::Reset() {
  ResetPlay();
  m_LoadFinish = nullptr;
  m_SpecialOnly = false;
  hints = {};
  SetOffset({});
  static_cast<Look&>(*this) = {};
  ForEachElement([](Name, MeshElement& element) {
    static_cast<Look&>(element) = {};
    element.material = {};
  });
  ShowAllElements();
}

void Model::LetGo() {
  AnimNode::LetGo();
  m_LoadFinish = nullptr;
}
