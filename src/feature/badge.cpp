#include "feature/badge.h"

#include <algorithm>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/stage/chests.h"
#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/services.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/layoutCheck.h"
#include "screen/widget/resMgr.h"

// ---- The table

// What a badge looks like, and how far from the widget's upper right corner.
struct RedDotLook {
  Name ResName;
  double OffsetX = 0, OffsetY = 0;
};

struct RedDotCheckRow : RedDotLook {
  static const RowTable<RedDotCheckRow> kTable;
  void Read(RowReader& in) {
    FIELDS(in, FuncName, UserEvents, GlobalEvents, ResName, OffsetX, OffsetY);
    in.CheckLater([id = in.Key().Int()] {
      if (!RedDotMgr().IsAnswered(id)) return "nobody answers it";
      return IsShown(id) ? "" : "no widget shows it, so it is never asked";
    });
    in.CheckLater([feature = FuncName] {
      return feature.empty() || FuncOpenRow::Find(feature) ? "" : "no feature " + feature;
    });
    for (const Name event : GlobalEvents.value_or(std::vector<Name>())) {
      in.CheckLater("GlobalEvents", [event] {
        const bool isMessage = event.Text().starts_with("c_");
        const Value row = setting().GetReadable("setting/allpto"_n)["ProtoList"_n][event];
        return isMessage && !row ? "no message " + event.Str() : "";
      });
    }
  }
  static bool IsShown(int id);
  // Without events it is asked again and again.
  bool IsPolled() const { return !UserEvents && !GlobalEvents; }

  std::string FuncName;                                       // the feature that has to be open
  std::optional<std::vector<Name>> UserEvents, GlobalEvents;  // of the hero's record; all others
};

struct RedDotWidget : RedDotLook {
  enum { kNumber = 2 };
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, CheckIds, ResName);
    FIELDS(in, Covers, CheckNow, Mode, OffsetX, OffsetY);
    const auto& [view, part] = Covers;
    if (view) {
      in.CheckLater("Covers", [view = view.Key().AsName(), part = part] {
        return MissingWidget(view, part);
      });
    }
  }
  std::vector<int> AllChecks() const;

  std::vector<Id<RedDotCheckRow>> CheckIds;
  std::pair<Id<RedDotViewRow>, Name> Covers;  // a part of a view: it stands for all badges in there
  bool CheckNow = false;                      // when the view opens
  int Mode = 0;
};

struct RedDotViewRow {
  static const RowTable<RedDotViewRow> kTable;
  void Read(RowReader& in) {
    in.Rest(widgets);
    for (const auto& [name, widget] : widgets) {
      in.CheckLater(
          name, [layout = in.Key().AsName(), name = name] { return MissingWidget(layout, name); });
    }
  }

  NameMap<RedDotWidget> widgets;
};

const RowTable<RedDotCheckRow> RedDotCheckRow::kTable("setting/reddot_cfg", "CheckCfg");
const RowTable<BadgeRow> BadgeRow::kTable("setting/reddot_cfg", "CheckCfg");
const RowTable<RedDotViewRow> RedDotViewRow::kTable("setting/reddot_cfg", "UICfg");

bool RedDotCheckRow::IsShown(int id) {
  for (const RedDotViewRow& view : RedDotViewRow::kTable) {
    for (const auto& [name, widget] : view.widgets) {
      if (std::ranges::count(widget.CheckIds, id, &Id<RedDotCheckRow>::Int)) return true;
    }
  }
  return false;
}

std::vector<int> RedDotWidget::AllChecks() const {
  std::vector<int> checks;
  const auto add = [&checks](const RedDotWidget& widget) {
    for (const Id<RedDotCheckRow>& check : widget.CheckIds) checks.push_back(check.Int());
  };
  add(*this);
  const auto& [view, part] = Covers;
  if (!view) return checks;
  for (const auto& [name, widget] : view->widgets) {
    if (IsWidgetIn(view.Key().AsName(), part, name)) add(widget);
  }
  return checks;
}

namespace {

Hold<Sprite> AddRedDot(Node& widget, const RedDotLook& look) {
  const Size size = widget.GetSize();
  const Vec2 anchor = widget.GetAnchorPoint();
  const Hold<Sprite> badge = resMgr().CreateSprite(look.ResName);
  badge->SetPosition(size.w * (1 - anchor.x) - look.OffsetX, look.OffsetY - size.h * anchor.y);
  widget.AddChild(badge);
  return badge;
}

bool IsOpen(const RedDotCheckRow& check) {
  return check.FuncName.empty() ||
         Client::Current().Get<FuncOpenService>().IsFuncOpen(check.FuncName);
}

void WriteNumber(Sprite& badge, int number) {
  constexpr int kMost = 99;
  const auto write = [](Node& parent, const std::string& text, double fontSize, Size size) {
    const Hold<Label> label = resMgr().CreateLabel("默认");
    label->SetSize(size.w, size.h);
    label->SetFontSize(fontSize);
    label->SetLineAlign(5);
    label->SetDrawType(2);
    label->SetText(text);
    parent.AddChild(label);
    return label;
  };
  const Hold<Label> count = write(badge, std::to_string(std::min(number, kMost)), 24, {40, 24});
  if (number > kMost) write(*count, "+", 18, {10, 6})->SetPosition(20, -12);
  badge.SetScale(0.7);
}

}  // namespace

// ---- When to ask

clsRedDotMgr& RedDotMgr() { return Client::Current().Get<clsRedDotMgr>(); }

void AddBadges(Client& client) { client.Add<clsRedDotMgr>(); }

clsRedDotMgr::clsRedDotMgr() {
  Answer(50, [] { return HasFullChest(STAGE_NORMAL_TYPE); });
  Answer(51, [] { return HasFullChest(STAGE_ELITE_TYPE); });
  Answer(240, [] { return HasFullChest(STAGE_STORY_EXPEND_TYPE); });
  Answer(241, [] { return HasFullChest(STAGE_TRIAL_TYPE); });
  setting().AddCheck(
      "setting/reddot_cfg", [this](const Table& file, const Setting::Complain& complain) {
        for (const auto& [id, check] : m_CheckFunc) {
          if (file["CheckCfg"_n][id]) continue;
          complain({"CheckCfg"_n}, "lacks " + std::to_string(id) + ", which is answered");
        }
      });
  EventMgr().AddEvent(
      "clsRedDotMgr", {"SCENE_SHOW", "UI_CREATE", "UI_DESTROY"}, [this](const Raised& event) {
        if (event.name == "SCENE_SHOW"_n) return SwitchMgr(sceneMgr().IsMainScene());
        const Ref<clsCompBaseUI> view = event[0].Object<clsCompBaseUI>();
        if (event.name == "UI_CREATE"_n) return OnCreateUI(view, event[1].AsName());
        std::erase_if(m_UIList, [&](const View& shown) { return shown.view == view; });
      });
}

// Events make answers old in every scene, once the city has been seen.
void clsRedDotMgr::SwitchMgr(bool on) {
  if (on == (m_TimerId != 0)) return;
  if (!on) return callout().Remove(std::exchange(m_TimerId, 0));
  m_TimeCount = m_CheckIndex = 0;
  m_TimerId = callout().Call(Const::FPS_TIME, true, [this] { UpdateCheck(); });

  std::vector<Name> ofHero, others{"TIME_POINT_CHANGE"_n};
  for (const RedDotCheckRow& row : RedDotCheckRow::kTable) {
    std::ranges::copy(row.UserEvents.value_or(std::vector<Name>()), std::back_inserter(ofHero));
    std::ranges::copy(row.GlobalEvents.value_or(std::vector<Name>()), std::back_inserter(others));
  }
  const auto follow = [this](auto& source, const std::vector<Name>& events) {
    source.RemoveEvent("RedDotChecks");
    source.AddEvent("RedDotChecks", events, [this](const Raised& event) { OnEvent(event.name); });
  };
  follow(EventMgr(), others);
  follow(UserHub(), others);
  if (const Ref<clsCoreObj> hero = UserHub().GetHeroUserData()) follow(*hero, ofHero);
  OnEvent("ChangeDayNum"_n);  // raised in the city only
}

void clsRedDotMgr::OnEvent(Name event) {
  const bool isHour = event == "TIME_POINT_CHANGE"_n;  // any answer may depend on the time
  for (auto& [id, info] : m_CheckInfos) {
    info.NeedCheck |= isHour;
    const RedDotCheckRow& row = RedDotCheckRow::kTable.At(id);
    for (const auto* const events : {&row.UserEvents, &row.GlobalEvents}) {
      if (*events && std::ranges::count(**events, event)) info.NeedCheck = true;
    }
  }
}

void clsRedDotMgr::UpdateCheck() {
  constexpr int kPause = 9;  // frames
  if (++m_TimeCount < kPause) return;
  for (auto next = m_CheckInfos.upper_bound(m_CheckIndex); next != m_CheckInfos.end(); ++next) {
    m_CheckIndex = next->first;
    if (next->second.NeedCheck && CanCheck(next->first)) return ExeCheck(next->first);
  }
  for (View& shown : m_UIList) UIHandle(shown);
  m_TimeCount = m_CheckIndex = 0;
}

// ---- Asking

bool clsRedDotMgr::CanCheck(int Id) const {
  return m_CheckFunc.contains(Id) && IsOpen(RedDotCheckRow::kTable.At(Id));
}

// The answer of one that fails stays as it was.
void clsRedDotMgr::ExeCheck(int Id) {
  m_CheckInfos[Id].NeedCheck = RedDotCheckRow::kTable.At(Id).IsPolled();
  const int result = m_CheckFunc.at(Id)();
  m_CheckInfos[Id].Result = result;
}

int clsRedDotMgr::ResultOf(int Id) {
  if (m_CheckInfos[Id].NeedCheck && CanCheck(Id)) ExeCheck(Id);
  return m_CheckInfos[Id].Result;
}

void clsRedDotMgr::LogCheckInfos() {
  const auto log = [](const char* tag, const auto& check) {
    const auto& [id, info] = check;
    host().app.Log(text::Format("RedDotMgr: %s\t%d\t%d\t%s",
                                {tag, id, info.Result, info.NeedCheck ? "true" : "false"}));
  };
  for (const auto& check : m_CheckInfos) log("OldLogCheckInfos", check);
  host().app.Log("RedDotMgr: LogCheckInfos--------------------------");
  for (auto& check : m_CheckInfos) {
    check.second.NeedCheck = true;
    ResultOf(check.first);
    log("NewLogCheckInfos", check);
  }
}

void clsRedDotMgr::OnCreateUI(const Ref<clsCompBaseUI>& view, Name layout) {
  const RedDotViewRow* const row = RedDotViewRow::kTable.Find(layout);
  if (!row) return;
  View& shown = m_UIList.emplace_back(View{view, row});
  for (const auto& [name, widget] : row->widgets) {
    shown.badges[name].checks = widget.AllChecks();
    for (const int check : shown.badges[name].checks) {
      m_CheckInfos.try_emplace(check);
      if (widget.CheckNow) ResultOf(check);
    }
  }
  UIHandle(shown);
}

// ---- Showing

int clsRedDotMgr::NumberOf(const RedDotWidget& widget, const std::vector<int>& checks) {
  int most = 0;
  for (const int check : checks) most = std::max(most, m_CheckInfos[check].Result);
  return widget.Mode == RedDotWidget::kNumber ? most : std::min(most, 1);
}

void clsRedDotMgr::UIHandle(View& shown) {
  for (const auto& [name, widget] : shown.row->widgets) {
    Badge& badge = shown.badges[name];
    const int number = NumberOf(widget, badge.checks);
    const Ref<Node> place = shown.view->GetCompsByName(name);
    if (std::exchange(badge.number, number) == number || !place) continue;
    badge.icon->RemoveFromParent();
    if (!number) continue;
    const Hold<Sprite> icon = AddRedDot(*place, widget);
    if (widget.Mode == RedDotWidget::kNumber) WriteNumber(*icon, number);
    badge.icon = icon;
  }
}

// ---- Of one companion, friend or item

bool clsRedDotMgr::HoldsFor(int Id, const Args& one) const {
  if (const auto check = m_InsCheckFunc.find(Id); check != m_InsCheckFunc.end()) {
    return check->second(one);
  }
  const auto sameForAll = m_CheckFunc.find(Id);
  return sameForAll != m_CheckFunc.end() && sameForAll->second() > 0;
}

bool clsRedDotMgr::InsHandle(Name Key, const std::vector<Ref<Node>>& Comps, int Id,
                             const Args& values) {
  const RedDotCheckRow* const row = RedDotCheckRow::kTable.Find(Id);
  if (row && !IsOpen(*row)) return false;
  const bool holds = row && HoldsFor(Id, values);
  for (const Ref<Node>& comp : Comps) Mark(Key, comp, Id, holds);
  return holds && !Comps.empty();
}

void clsRedDotMgr::Mark(Name Key, const Ref<Node>& Comp, int Id, bool holds) {
  RemoveInsIcon(Key, Comp);
  if (holds) m_InsIcons.push_back({Key, Comp, AddRedDot(*Comp, RedDotCheckRow::kTable.At(Id))});
}

void clsRedDotMgr::RemoveInsIcon(Name Key, const Ref<Node>& Comp) {
  std::erase_if(m_InsIcons, [&](const InsIcon& icon) {
    if (!icon.Comp) return true;  // gone with its view
    if (icon.Key != Key || (Comp && icon.Comp != Comp)) return false;
    icon.Icon->RemoveFromParent();
    return true;
  });
}

void clsRedDotMgr::ClearData() {
  SwitchMgr(false);
  m_CheckInfos.clear();
  m_UIList.clear();
  m_InsIcons.clear();
}
