/*
 * Builds a view from a layout table. OnCreate reads the table, and InitUiByCfg walks down its
 * children, makes a node for each known kind, applies the attributes and files node and attributes
 * under the widget's name. Texts, clicks, lists and parts later find their widgets through these
 * two maps. List rows and parts are views of the same class, owned by this one and destroyed with
 * it. Follow records its event sources so that OnDestroy can sign the view off again. CheckLayout
 * walks the same kind of table without building anything and reports what it finds through a
 * callback.
 */
#include "screen/widget/compBaseUI.h"

#include <algorithm>
#include <iterator>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messageFields.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/text.h"
#include "host/gui/list.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/layoutCheck.h"
#include "screen/widget/resMgr.h"

namespace {

// What shows a widget's text: a label or an edit itself, the caption of a button.
Ref<Label> TextOf(Node& widget) {
  // The button is tried first because its text belongs to a label of its own, not to the button
  // node.
  const Ref<Button> button = widget.As<Button>();
  return button ? button->Caption() : widget.As<Label>();
}

// Both casts are tried without a test of the kind: a call through an empty reference does nothing,
// so just the fitting one takes effect.
void SetDirection(Node& widget, int direction) {
  widget.As<List>()->SetDirection(direction);
  widget.As<ProgressBar>()->SetDirection(direction);
}

// Calls `fill` for each "{Field}" of a text, and gives the text with the answers in their places.
template <class Fill>
std::string ReplaceFields(std::string_view text, const Fill& fill) {
  // With "Lv.{Level}!" the first pass appends "Lv." and the answer for "Level", and leaves "!" for
  // the final append. Answers are not scanned again, so braces inside them stay as they are.
  std::string filled;
  for (std::size_t open; (open = text.find('{')) != text.npos;) {
    const std::size_t close = text.find('}', open);
    // A brace that is never closed ends the search, and the rest of the text is kept with the
    // brace in it.
    if (close == text.npos) break;
    filled.append(text.substr(0, open)) += fill(text.substr(open + 1, close - open - 1));
    text.remove_prefix(close + 1);
  }
  return filled.append(text);
}

// One kind of widget that a layout can ask for. Where `section` is empty, CheckWidgets does not
// look up the CompName.
struct Maker {
  Name DirName;
  Hold<Node> (*make)(const Value& CompName, bool Is9Scale);
  Name section = {};  // of the resource table, which has to know the CompName
};

// Building and checking both search this table by DirName, so a new kind needs just one entry
// here.
const Maker kMakers[] = {
    {"通用按钮",
     [](const Value& name, bool is9) -> Hold<Node> {
       return resMgr().CreateButton(name.AsName(), is9);
     },
     "ButtonResConfig"},
    {"选择按钮",
     [](const Value& name, bool is9) -> Hold<Node> {
       return resMgr().CreateCheckButton(name.AsName(), is9);
     },
     "CheckButtonConfig"},
    {"进度条",
     [](const Value& name, bool) -> Hold<Node> { return resMgr().CreateProgress(name.AsName()); },
     "ProgressResConfig"},
    {"图片",
     [](const Value& name, bool is9) -> Hold<Node> {
       return resMgr().CreateSprite(name.AsName(), is9);
     },
     "ImageResConfig"},
    {"富文本",
     [](const Value& name, bool) -> Hold<Node> { return resMgr().CreateLabel(name.AsName()); }},
    {"空容器", [](const Value&, bool) { return resMgr().CreatePanel(); }},
    {"输入Edit",
     [](const Value& name, bool) -> Hold<Node> { return resMgr().CreateEdit(name.AsName()); }},
    {"List控件", [](const Value&, bool) -> Hold<Node> { return host().gui.CreateList(); }},
    {"Flash特效",
     [](const Value& name, bool) -> Hold<Node> {
       const auto [flash, clip] = resMgr().CreateGuiFlash(name);
       // No entry of kAttributes starts an effect, so it has to be set playing as it is made.
       flash->Play(clip, true);
       return flash;
     }},
};

// `apply` runs when the layout gives a value for the attribute; otherwise the node keeps what its
// maker gave it.
struct Attribute {
  Name name;
  void (*apply)(Node& widget, const Value& value);
};

// In the order in which they apply: `Scale` overrules `ScaleX` and `ScaleY`.
const Attribute kAttributes[] = {
    {"Size", [](Node& n, const Value& v) { n.SetSize(v[1].Number(), v[2].Number()); }},
    {"AnchorPoint",
     [](Node& n, const Value& v) { n.SetAnchorPoint(v[1].Number(), v[2].Number()); }},
    {"ScaleX", [](Node& n, const Value& v) { n.SetScaleX(v.Number()); }},
    {"ScaleY", [](Node& n, const Value& v) { n.SetScaleY(v.Number()); }},
    {"Scale", [](Node& n, const Value& v) { n.SetScale(v.Number()); }},
    {"Opacity", [](Node& n, const Value& v) { n.SetAlpha(v.Number()); }},
    {"Rotate", [](Node& n, const Value& v) { n.SetRotation(v.Number()); }},
    {"Text",
     [](Node& n, const Value& v) {
       // A text with a brace is a pattern for Fill or FillTexts. It is not put on the widget here,
       // or players would see "Lv.{Level}" until the record arrives.
       if (v.Text().find('{') == std::string_view::npos) TextOf(n)->SetText(v.ToText());
     }},
    {"LineAlign", [](Node& n, const Value& v) { TextOf(n)->SetLineAlign(v.Int()); }},
    {"WordSpace", [](Node& n, const Value& v) { TextOf(n)->SetWordSpace(v.Number()); }},
    {"LineSpace", [](Node& n, const Value& v) { TextOf(n)->SetLineSpace(v.Number()); }},
    {"FontSize", [](Node& n, const Value& v) { TextOf(n)->SetFontSize(v.Number()); }},
    {"FontColor", [](Node& n, const Value& v) { TextOf(n)->SetColor(v.Int()); }},
    {"FontColorBg", [](Node& n, const Value& v) { TextOf(n)->SetSecondColor(v.Int()); }},
    {"FontDrawType", [](Node& n, const Value& v) { TextOf(n)->SetDrawType(v.Int()); }},
    {"Direction", [](Node& n, const Value& v) { SetDirection(n, v.Int()); }},
    {"Lanes", [](Node& n, const Value& v) { n.As<List>()->SetLanes(v.Int()); }},
    {"FontStyle", [](Node& n, const Value& v) { SetFontStyle(TextOf(n), v.AsName()); }},
};

// InitUiByCfg and Lead read these directly. An attribute that is handled outside kAttributes has
// to be listed here, or CheckWidgets reports it as unknown.
const Name kOwnAttributes[] = {"X"_n, "Y"_n, "Is9Scale"_n, "Opens"_n, "Closes"_n};

// Of the record that a layout says it shows, and what its view adds to that.
Table FieldsOf(const Value& shown) {
  // A layout names its record either alone or as the first entry of a table, with the added fields
  // after it.
  const Value& record = shown.IsTable() ? shown[1] : shown;
  Table fields;
  for (const auto& [place, field] :
       ParseFields(setting().GetReadable("setting/allpto"_n)["TblList"_n][record])) {
    // The keys are what counts; `true` merely makes them present for Has.
    fields.Set(field[1], true);
  }
  // The additions count just when the record itself gave fields. An empty result therefore tells
  // CheckLayout that the record was not found, whatever the view adds.
  if (!fields.Empty()) {
    for (const auto& [place, added] : shown) fields.Set(added, true);
  }
  return fields;
}

// Reports the keys of a table that are not among the known ones, while the settings are being
// checked. The path is copied for each complaint, so one key's path does not run into the next.
void CheckKeys(const Value& table, std::initializer_list<Name> known, const KeyPath& outer,
               const Setting::Complain& complain) {
  for (const auto& [key, value] : table) {
    if (!setting().IsChecking() || std::ranges::count(known, key.AsName()) > 0) continue;
    KeyPath keys = outer;
    keys.push_back(key);
    complain(keys, "unknown field " + key.ToText());
  }
}

// Checks the widgets below a parent and then, by calling itself, those below them. `outer` is the
// path of the parent, and `fields` is empty if texts are not to be checked.
void CheckWidgets(const Value& parent, const KeyPath& outer, const Table& fields,
                  const Setting::Complain& complain) {
  for (const auto& [place, child] : parent["Children"_n]) {
    // Gives the path of something inside this child: for the child at place 2, below({"CompName"})
    // is the outer path followed by "Children", 2, "CompName". With nothing inside it is the path
    // of the child itself.
    const auto below = [&, &place = place](std::initializer_list<Value> inner) {
      KeyPath keys = outer;
      keys.insert(keys.end(), {"Children"_n, place});
      keys.insert(keys.end(), inner);
      return keys;
    };
    const std::string widget = child["Name"_n].ToText();
    const Value& kind = child["DirName"_n];
    // Play has texts of its own for these, and builds the rest.
    if (setting().IsChecking()) {
      const Maker* const maker = std::ranges::find(kMakers, kind.AsName(), &Maker::DirName);
      const Value& look = child["CompName"_n];
      // The look is tested after the kind, since without a maker there is no section to search.
      if (maker == std::end(kMakers)) {
        complain(below({"DirName"_n}), widget + " is of the unknown kind " + kind.ToText());
      } else if (!maker->section.Empty() && !ALLSETTING("RES_CFG"_n)[maker->section][look]) {
        complain(below({"CompName"_n}), widget + " has the unknown look " + look.ToText());
      }
    }
    for (const auto& [key, value] : child["Attr"_n]) {
      const Name name = key.AsName();
      // ViewCall takes the view's key out of either form of `Opens`, a name alone or a table with
      // arguments.
      if (name == "Opens"_n && setting().IsChecking() && !uiMgr().Has(ViewCall(value).key)) {
        complain(below({"Attr"_n, key}), widget + " opens no window " + ViewCall(value).key.Str());
      }
      if (setting().IsChecking() && name == "FontStyle"_n &&
          !setting().Get("setting/font_style_cfg"_n)[value]) {
        complain(below({"Attr"_n, key}), widget + " has the unknown style " + value.ToText());
      }
      if (name == "Text"_n && !fields.Empty()) {
        // ReplaceFields serves here just to visit the fields; the text it returns is dropped.
        ReplaceFields(value.Text(), [&](std::string_view field) {
          // The mark chooses how the text is shown and is no part of the name: "{#Text}" asks for
          // the field "Text".
          if (field.starts_with('#')) field.remove_prefix(1);
          if (!fields.Has(field)) {
            complain(below({"Attr"_n, key}),
                     widget + " asks for the unknown field " + std::string(field));
          }
          return "";
        });
      }
      // Unlike the tests above that ask IsChecking, unknown text fields and unknown attributes are
      // reported in play too.
      if (std::ranges::count(kOwnAttributes, name) > 0) continue;
      if (std::ranges::count(kAttributes, name, &Attribute::name) > 0) continue;
      complain(below({"Attr"_n, key}), widget + " has the unknown attribute " + name.Str());
    }
    CheckKeys(child, {"Name"_n, "DirName"_n, "CompName"_n, "Attr"_n, "Children"_n}, below({}),
              complain);
    CheckWidgets(child, below({}), fields, complain);
  }
}

// Or nothing.
Value FindWidget(const Value& parent, Name name) {
  // Searches depth first: a widget is compared before its children, and the first match ends the
  // search.
  for (const auto& [place, child] : parent["Children"_n]) {
    if (child["Name"_n].AsName() == name) return child;
    if (const Value found = FindWidget(child, name)) return found;
  }
  return {};
}

}  // namespace

// Gives the fault as a text, or an empty one if there is none. With an empty widget name it just
// asks whether the layout exists.
std::string MissingWidget(Name layout, Name widget) {
  const Value read = setting().GetReadable("setting/panel/" + layout.Str());
  if (!read) return "no layout " + layout.Str();
  return widget.Empty() || FindWidget(read, widget)
             ? ""
             : "the layout " + layout.Str() + " lacks the widget " + widget.Str();
}

// The search starts at the children of `outer`, so a widget does not count as being in itself. If
// `outer` is not found, the answer is false.
bool IsWidgetIn(Name layout, Name outer, Name widget) {
  const Value read = setting().GetReadable("setting/panel/" + layout.Str());
  return static_cast<bool>(FindWidget(FindWidget(read, outer), widget));
}

void CheckLayout(const Table& layout, const Setting::Complain& complain) {
  const Value& shown = layout["Record"_n];
  const Table fields = shown ? FieldsOf(shown) : Table();
  // An unknown record gives this one complaint. CheckWidgets then gets no fields and skips the
  // texts, instead of complaining about each field in them.
  if (shown && fields.Empty()) {
    const Value& record = shown.IsTable() ? shown[1] : shown;
    complain({"Record"_n}, "no record " + record.ToText() + " in a TblList of setting/allpto");
  }
  CheckKeys(layout, {"Record"_n, "Size"_n, "Children"_n}, {}, complain);
  CheckWidgets(layout, {}, fields, complain);
}

void clsCompBaseUI::OnCreate(const std::string& StyleCfgName, bool bBlock, bool FloatMode) {
  Assert(!StyleCfgName.empty(), "styleCfgFileName Must be non-nil");
  clsComp2D::OnCreate();
  m_FloatMode = FloatMode;
  if (bBlock) CreateShade();

  const PoolString path = PoolString("setting/panel/").append(StyleCfgName);
  const Value layout = setting().Get(std::string_view(path));
  if (!layout) Fail("no layout " + StyleCfgName);
  // The view's own node goes in first, with an empty table of attributes, so that lookups by name
  // work for it as for a widget.
  m_UIComps["RootPanel"_n] = GetUiParent();
  m_UICompsCfg["RootPanel"_n] = Table();
  if (const Value& size = layout["Size"_n]) SetSize(size[1].Number(), size[2].Number());
  InitUiByCfg(layout["Children"_n], GetUiParent());

  // Set last, once the widgets are there: whoever hears "UI_CREATE" can look them up. OnDestroy
  // raises "UI_DESTROY" just for a view that has this name, so one that failed earlier is not
  // announced as ending.
  m_StyleCfgName = StyleCfgName;
  EventMgr().DispatchEvent("UI_CREATE"_n, {this, m_StyleCfgName});
}

// Makes the children of one node in the order of the layout and calls itself for theirs. Positions
// are set on the child before it joins its parent.
void clsCompBaseUI::InitUiByCfg(const Value& Children, const Ref<Node>& ParentNode) {
  for (const auto& [place, child] : Children) {
    const Value& kind = child["DirName"_n];
    const Value& attributes = child["Attr"_n];
    const Maker* const maker = std::ranges::find(kMakers, kind.AsName(), &Maker::DirName);
    if (maker == std::end(kMakers)) {
      host().app.Log("[compBaseUI]无法加载此控件! " + kind.ToText() + " " +
                     child["CompName"_n].ToText());
      // An unknown kind is logged and left out together with everything below it; its siblings are
      // still built.
      continue;
    }
    // Some buttons stay as large as their picture.
    const bool keepsSize =
        kind == Value("通用按钮"_n) &&
        ALLSETTING("RES_CFG"_n)["ButtonResConfig"_n][child["CompName"_n]]["NoSize"_n];

    const Hold<Node> widget =
        maker->make(child["CompName"_n], static_cast<bool>(attributes["Is9Scale"_n]));
    widget->SetPosition(attributes["X"_n].Number(), attributes["Y"_n].Number());
    ParentNode->AddChild(widget);
    for (const Attribute& attribute : kAttributes) {
      const Value& value = attributes[attribute.name];
      // A missing attribute is skipped rather than applied as zero. A button whose row has
      // `NoSize` ignores `Size` but takes the other attributes.
      if (value.IsNothing() || (keepsSize && attribute.name == "Size"_n)) continue;
      attribute.apply(*widget, value);
    }
    Lead(*widget, attributes);
    const Name name = child["Name"_n].AsName();
    // Of two widgets with the same name, the one built later is found by it.
    m_UIComps[name] = widget;
    m_UICompsCfg[name] = attributes;
    InitUiByCfg(child["Children"_n], widget);
  }
}

void clsCompBaseUI::Lead(Node& button, const Value& attributes) {
  if (const Value& opens = attributes["Opens"_n]) {
    const ViewCall call(opens);
    // Asked once, while the view is built. If the view becomes available later, the button does
    // not appear by itself; CanLead gives the present answer.
    button.SetVisible(uiMgr().IsOffered(call.key));
    // The call is captured by value, since the handler outlives this function.
    button.On(UiEvent::OnLButtonUp, [call] { uiMgr().Show(call); });
  }
  if (attributes["Closes"_n]) {
    // m_EndPart is looked at when the button is released. A part has it from SetPart and ends
    // alone; a view without it is closed by the view manager.
    button.On(UiEvent::OnLButtonUp, [this] { m_EndPart ? m_EndPart() : uiMgr().Close(*this); });
  }
}

bool clsCompBaseUI::CanLead(Name button) const {
  const Value& opens = GetCompsCfgByName(button)["Opens"_n];
  return !opens || uiMgr().IsOffered(ViewCall(opens).key);
}

void clsCompBaseUI::OnDestroy() {
  // Raised first, while the widgets can still be found by name.
  if (!m_StyleCfgName.Empty()) EventMgr().DispatchEvent("UI_DESTROY"_n, {this, m_StyleCfgName});
  // The list is emptied before the loop, and a source may have gone before the view, hence the
  // test.
  for (const Ref<clsListener>& source : std::exchange(m_Followed, {})) {
    if (source) source->RemoveEvent(this);
  }
  for (auto& [list, rows] : m_Rows) {
    for (auto& row : std::exchange(rows, {})) Destroy(row);
  }
  for (auto& [holder, part] : m_Parts) {
    if (part) Destroy(part);
  }
  clsComp2D::OnDestroy();
  m_UIComps.Clear();
  m_UICompsCfg.Clear();
  // Without its name the view counts as not announced, so a second call would raise no further
  // "UI_DESTROY".
  m_StyleCfgName = {};
}

void clsCompBaseUI::SetVisible(bool IsVisible) {
  host().app.Log("-----------------------SetVisible--- " + m_StyleCfgName.Str() +
                 (IsVisible ? " true" : " false"));
  clsComp2D::SetVisible(IsVisible);
}

void clsCompBaseUI::SetText(Name label, std::string_view text) const {
  MatchFontStyle(&Comp<Label>(label), text);
}

void clsCompBaseUI::Fill(Name label, const Args& values) const {
  // The pattern comes from the layout and not from what the label shows now, so the label can be
  // filled again and again.
  SetText(label, text::FormatInPlay(GetCompsCfgByName(label)["Text"_n].Text(), values));
}

void clsCompBaseUI::FillTexts(const Value& record) const {
  for (const auto& [name, attributes] : m_UICompsCfg) {
    const std::string_view pattern = attributes["Text"_n].Text();
    // Widgets whose layout text names no field keep what they show, such as a text set by SetText.
    if (pattern.find('{') == pattern.npos) continue;
    const std::string text = ReplaceFields(pattern, [&](std::string_view field) {
      return field.starts_with('#') ? record[field.substr(1)].ToText()
                                    : PlainText(record[field].ToText());
    });
    MatchFontStyle(TextOf(*GetCompsByName(name)), text);
  }
}

void clsCompBaseUI::FillList(Name name, const std::string& layout, const Table& records,
                             const FillRow& fill) {
  List& list = Comp<List>(name);
  // The place has to be read before the items go. It is set again after the new rows are in, when
  // the list has its new length.
  const double place = list.Along(list.Container()->GetPosition());
  auto& rows = m_Rows[name];
  for (auto& row : std::exchange(rows, {})) Destroy(row);
  list.RemoveAllItems();
  for (const auto& [i, record] : records) {
    clsCompBaseUI& row = *rows.emplace_back(std::make_unique<clsCompBaseUI>());
    // Floating, so that the view manager is not told of single rows.
    row.OnCreate(layout, false, true);
    row.FillTexts(record);
    list.AddItem(row.GetUiParent());
    // Runs after FillTexts and with the row already in the list, so it can overrule what the
    // record put there.
    if (fill) fill(row, record);
  }
  list.Scroll(place);
  if (const Ref<Node> hint = GetCompsByName(Name(name.Str() + "Empty"))) {
    hint->SetVisible(records.Empty());
  }
}

bool clsCompBaseUI::TurnList(Name name, const Value& page) {
  // Stores the new page and compares the old one in a single step. FillList keeps the scroll place
  // it finds, so turning has to come before filling to have an effect.
  if (std::exchange(m_Pages[name], page) == page) return false;
  List& list = Comp<List>(name);
  list.Scroll(list.MaxScroll());
  return true;
}

clsCompBaseUI& clsCompBaseUI::SetPart(Name holder, const std::string& layout) {
  std::unique_ptr<clsCompBaseUI>& part = m_Parts[holder];
  // A part that already shows this layout is returned untouched, with its texts and handlers; the
  // caller has to refresh it.
  if (part && part->m_StyleCfgName == Name(layout)) return *part;
  EndPart(holder);
  part = std::make_unique<clsCompBaseUI>();
  // Set before OnCreate, so the part knows how it ends by the time it is announced. The holder is
  // captured by value because the function outlives this call.
  part->m_EndPart = [this, holder] { EndPart(holder); };
  part->OnCreate(layout);
  part->JoinIn(&Comp(holder));
  return *part;
}

Ref<clsCompBaseUI> clsCompBaseUI::Part(Name holder) const {
  const std::unique_ptr<clsCompBaseUI>* const part = m_Parts.Find(holder);
  return part ? part->get() : nullptr;
}

void clsCompBaseUI::EndPart(Name holder) {
  if (std::unique_ptr<clsCompBaseUI>& part = m_Parts[holder]) Destroy(part);
}

void clsCompBaseUI::Follow(const std::vector<Name>& events, Closure<void()> show,
                           std::source_location where) {
  Follow(UserHub(), events, std::move(show), where);
}

void clsCompBaseUI::Follow(clsListener& source, const std::vector<Name>& events,
                           Closure<void()> show, std::source_location where) {
  for (const Name event : events) source.RegisterEvent(event);
  source.AddEvent(
      this, events, [show](const Raised&) { show(); }, false, where);
  // The listener holds its own copy of `show`, so this one can still be called for the first
  // showing.
  m_Followed.push_back(&source);
  show();
}

void clsCompBaseUI::FollowByFrame(const std::vector<Name>& events, const Closure<void()>& show,
                                  std::source_location where) {
  // Follow adds one entry per call, so the count so far tells the timers apart: 0 for the first
  // following, 1 for the next. While a timer with that key waits, further events add nothing.
  // Other timers of the view should not use such numbers as keys.
  const auto again = [this, show, key = Value(m_Followed.size()), isShown = false]() mutable {
    if (!std::exchange(isShown, true)) return show();
    if (!HasTimer(key)) CreateTimer(key, 0, false, show);
  };
  Follow(events, again, where);
}

void clsCompBaseUI::OnClick(Name button, Closure<void()> act) const {
  Comp(button).On(UiEvent::OnLButtonUp, std::move(act));
}

void clsCompBaseUI::FailToFind(Name name) const {
  // The lookup as a plain node succeeds for any widget of that name, which tells a wrong kind from
  // a missing one.
  const char* const fault = GetCompsByName(name) ? "is of another kind" : "is missing";
  Fail(text::Format("layout %s: the widget %s %s", {m_StyleCfgName, name, fault}));
}

const Value& clsCompBaseUI::GetCompsCfgByName(Name name) const {
  const Value* const attributes = m_UICompsCfg.Find(name);
  // An unknown name gives the shared empty value, so callers can go on to ask for an attribute
  // without a test.
  return attributes ? *attributes : Value::None();
}
