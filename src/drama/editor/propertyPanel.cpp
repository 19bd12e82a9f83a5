#include "drama/editor/propertyPanel.h"

#include "drama/editor/kit.h"
#include "host/gui/list.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr double TOTALTITLE_H = 18, PANEL_HEIGHT = 20, TITLE_WIDTH = 100, BUTTON_WIDTH = 180,
                 NOTE_X = 50;

void Place(Node& parent, const Ref<Node>& node, double x, double w, double h = PANEL_HEIGHT) {
  node->SetAnchorPoint(0, 0);
  node->SetSize(w, h);
  node->SetPosition(x, 0);
  parent.AddChild(node);
}

}  // namespace

void clsCompPropertyPanel::OnCreate(const std::string& TotalTitle, double w, double h) {
  clsComp2D::OnCreate(dramaEdit::CreateFrame1());
  m_Width = w;
  const Ref<Node>& frame = GetUiParent();
  frame->SetAnchorPoint(0, 0);
  frame->SetSize(w, h);
  frame->Enable({UiEvent::OnLButtonDown, UiEvent::OnMouseMove, UiEvent::OnMouseWheel});
  frame->On(UiEvent::OnLButtonDown, [] { return true; });
  frame->On(UiEvent::OnMouseWheel, [] { return true; });
  frame->On(UiEvent::OnMouseMove, [this](const Touch& touch) {
    if (touch.id == input::kRightButton) return false;  // that one turns the camera
    const Ref<Node> space = GetParent();
    const Vec2 to = GetPosition() + space->FromDevice({touch.x, touch.y}) -
                    space->FromDevice({touch.prevX, touch.prevY});
    SetPosition(to.x, to.y);
    return true;
  });

  const Hold<Label> title = dramaEdit::CreateLabel1(TotalTitle);
  dramaEdit::SetSpecificLabel1(*title);
  title->SetBold(true);
  Place(*frame, title, 4, w, TOTALTITLE_H);
  const Hold<List> list = host().gui.CreateList();
  Place(*frame, list, 0, w, h - TOTALTITLE_H);
  list->SetPosition(0, TOTALTITLE_H);
  m_GuiList = list;
}

void clsCompPropertyPanel::OnDestroy() {
  m_Rows.clear();
  clsComp2D::OnDestroy();
}

void clsCompPropertyPanel::ShowProperty(const std::vector<Property>& properties) {
  const auto isAlike = [](const Property& a, const Property& b) {
    const bool isEdit = a.kind == Property::Kind::Edit;
    return a.kind == b.kind && (!isEdit || a.value.AsTable().Count() == b.value.AsTable().Count());
  };
  const auto cut = [this](std::size_t count) {
    for (; m_Rows.size() > count; m_Rows.pop_back()) m_GuiList->RemoveItem(m_Rows.back().panel);
  };
  for (std::size_t i = 0; i < properties.size(); ++i) {
    if (i < m_Rows.size() && !isAlike(m_Rows[i].property, properties[i])) cut(i);
    if (i == m_Rows.size()) m_Rows.push_back(NewRow(i, properties[i]));
    m_Rows[i].property = properties[i];
    m_Rows[i].title->SetText(properties[i].Title);
    const double width = properties[i].kind == Property::Kind::Button ? BUTTON_WIDTH : TITLE_WIDTH;
    m_Rows[i].title->SetScale(std::min(1.0, width / std::max(1.0, m_Rows[i].title->TextSize().w)));
    if (m_Rows[i].show) m_Rows[i].show(properties[i]);
  }
  cut(properties.size());
}

void clsCompPropertyPanel::Tell(std::size_t i, const Value& value) {
  m_Rows[i].property.value = value;
  const Property::Edited callback = m_Rows[i].property.Callback;
  callback(value);
}

clsCompPropertyPanel::Row clsCompPropertyPanel::NewRow(std::size_t i, const Property& property) {
  const Hold<Node> panel = resMgr().CreatePanel();
  panel->SetSize(m_Width, PANEL_HEIGHT);
  m_GuiList->AddItem(panel);
  if (property.kind == Property::Kind::Button) {
    const Hold<Button> button = dramaEdit::CreateButton1({}, [this, i] { Tell(i, {}); });
    button->SetSize(BUTTON_WIDTH, button->GetSize().h);
    button->SetPosition(m_Width / 2, PANEL_HEIGHT / 2);
    panel->AddChild(button);
    return {property, panel, button->Caption(), {}};
  }
  const Hold<Label> title = dramaEdit::CreateLabel1();
  title->SetLineAlign(5);
  title->SetPosition(TITLE_WIDTH / 2, PANEL_HEIGHT / 2);
  panel->AddChild(title);
  switch (property.kind) {
    case Property::Kind::Combo: return {property, panel, title, AddCombo(i, *panel)};
    case Property::Kind::Check: return {property, panel, title, AddCheck(i, *panel)};
    case Property::Kind::List: return {property, panel, title, AddList(i, *panel)};
    default: return {property, panel, title, AddEdits(i, *panel, property.value.AsTable().Count())};
  }
}

clsCompPropertyPanel::Show clsCompPropertyPanel::AddCombo(std::size_t i, Node& panel) {
  const Hold<ComboBox> combo = dramaEdit::CreateComboBox1({});
  const Ref<ComboBox> box = combo;
  combo->On(UiEvent::OnChanged, [this, i, box] { Tell(i, box->GetText()); });
  Place(panel, combo, TITLE_WIDTH, m_Width - TITLE_WIDTH);
  return [box](const Property& property) {
    box->RemoveAllItems();
    for (const std::string& item : property.items) box->AddItem(item);
    box->SetText(property.value.Text());
  };
}

clsCompPropertyPanel::Show clsCompPropertyPanel::AddCheck(std::size_t i, Node& panel) {
  const Hold<CheckButton> check = dramaEdit::CreateCheckBtn2({});
  const Ref<CheckButton> button = check;
  check->On(UiEvent::OnLButtonUp, [this, i, button] { Tell(i, button->IsChecked()); });
  const Size size = check->GetSize();
  check->SetPosition(TITLE_WIDTH + 10 + size.w / 2, PANEL_HEIGHT / 2);
  panel.AddChild(check);
  return [button](const Property& property) { button->SetCheck(bool(property.value)); };
}

// A box that is left as it was changes nothing.
clsCompPropertyPanel::Show clsCompPropertyPanel::AddEdits(std::size_t i, Node& panel,
                                                          std::size_t boxes) {
  const double width = (m_Width - TITLE_WIDTH) / static_cast<double>(boxes);
  std::vector<Ref<Edit>> edits;
  for (std::size_t box = 0; box < boxes; ++box) {
    const double x = TITLE_WIDTH + width * static_cast<double>(box);
    const Hold<Edit> edit = dramaEdit::CreateEdit1({});
    Place(panel, dramaEdit::CreateFrame2(), x, width);
    Place(panel, edit, x + 4, width - 4);
    edits.push_back(edit);
  }
  for (const Ref<Edit>& edit : edits) {
    edit->On(UiEvent::OnFocusLost, [this, i, edits] {
      Table texts;
      bool isChanged = false;
      for (std::size_t box = 0; box < edits.size(); ++box) {
        texts.Push(edits[box]->GetText());
        isChanged |= texts[box + 1] != m_Rows[i].property.value[box + 1];
      }
      if (isChanged) Tell(i, texts);
    });
  }
  const Hold<Label> note = dramaEdit::CreateLabel1();
  Place(panel, note, TITLE_WIDTH + NOTE_X, m_Width - TITLE_WIDTH - NOTE_X);
  return [edits, note = Ref<Label>(note)](const Property& property) {
    for (std::size_t box = 0; box < edits.size(); ++box) {
      edits[box]->SetText(property.value[box + 1].Text());
    }
    note->SetText(property.Note);
  };
}

clsCompPropertyPanel::Show clsCompPropertyPanel::AddList(std::size_t i, Node& panel) {
  const double height = m_GuiList->GetSize().h - PANEL_HEIGHT * static_cast<double>(i);
  const Hold<List> list = host().gui.CreateList();
  panel.SetSize(m_Width, height);
  Place(panel, list, 0, m_Width, height);
  return [this, i, shown = Ref<List>(list)](const Property& property) {
    std::vector<Ref<Node>> rows = shown->Items();
    for (; rows.size() > property.items.size(); rows.pop_back()) shown->RemoveItem(rows.back());
    while (rows.size() < property.items.size()) {
      const std::size_t place = rows.size() + 1;
      const Hold<CheckButton> row =
          dramaEdit::CreateCheckBtn3([this, i, place] { Tell(i, place); });
      row->SetSize(m_Width, PANEL_HEIGHT);
      shown->AddItem(row);
      rows.push_back(row);
    }
    for (std::size_t row = 0; row < rows.size(); ++row) {
      const Ref<CheckButton> button = rows[row]->As<CheckButton>();
      button->Caption()->SetText(property.items[row]);
      button->SetCheck(bool(property.value[row + 1]));
    }
  };
}
