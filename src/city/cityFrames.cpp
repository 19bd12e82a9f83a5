#include "city/cityFrames.h"

#include <algorithm>

#include "base/accountValues.h"
#include "base/const.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "host/gui/label.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/resMgr.h"

// ---- A promotion

void clsPropagandaFrame::OnCreate(Name IconName, int FlashId1, const Closure<void()>& CallBack) {
  constexpr double kFadeSeconds = 0.5;
  clsCompBaseUI::OnCreate("main/propagandaFrameUI", true);
  OnClick("CloseBtn"_n, [this, CallBack] {
    if (m_OverPlay) CallBack();
  });
  Node& image = Comp("Image1"_n);
  if (FlashId1) {
    const auto [flash, clip] = resMgr().CreateGuiFlash(FlashId1);
    image.AddChild(flash);
    flash->Play(clip, true);
  }
  if (!IconName.Empty()) {
    const Hold<Sprite> picture = resMgr().CreateSprite(IconName);
    picture->SetSize(Const::SCREEN_W, Const::SCREEN_H);
    image.AddChild(picture);
  }
  SetAlpha(0);
  RunAction(action::Sequence(
      {action::FadeTo(kFadeSeconds, 255), action::Call([this] { m_OverPlay = true; })}));
}

// ---- A new name

namespace {

struct RandomNameRow {
  static const RowTable<RandomNameRow> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, Name, Name1); }

  std::string Name, Name1;  // a first and a second part
};

const RowTable<RandomNameRow> RandomNameRow::kTable("setting/random_name");

constexpr int kLongestName = 6;

}  // namespace

void clsResetNameFrame::OnCreate() {
  constexpr int kInputLimit = 12;
  clsCompBaseUI::OnCreate("main/resetNameFrameUI", true);
  OnClick("RandBtn"_n, [this] { RollName(); });
  OnClick("EnterBtn"_n, [this] { CrateRole(); });
  CreateTimer("Update"_n, Const::FPS_TIME, true, [this] {
    Edit& name = Comp<Edit>("EditLab1"_n);
    const std::string& typed = name.GetText();
    if (text::utf8length(typed) > kInputLimit) name.SetText(text::utf8sub(typed, 1, kInputLimit));
    Show("Lab4"_n, typed.empty());
  });
  RollName();
}

void clsResetNameFrame::CrateRole() {
  const std::string name = text::trim_typed(Comp<Edit>("EditLab1"_n).GetText());
  if (name.empty()) return MessageMgr().ShowMessage("玩家名不能为空", clsMessageMgr::kToast);
  if (text::utf8length(name) > kLongestName) {
    return MessageMgr().ShowMessage("字数不能超过6个", clsMessageMgr::kToast);
  }
  networkMgr().SendPto("s_change_role_name"_n, {"c_change_role_name"_n}, {}, {name});
}

// One part alone, or two in either order: each pair as likely as each part.
void clsResetNameFrame::RollName() {
  constexpr int kMostRolls = 100;  // rows with nothing but short parts give a short name
  std::vector<const RandomNameRow*> rows;
  for (const RandomNameRow& row : RandomNameRow::kTable) rows.push_back(&row);
  if (rows.empty()) return;
  const int count = static_cast<int>(rows.size());
  Time& time = host().time;
  std::string name;
  for (int roll = 0; roll < kMostRolls && text::utf8length(name) < 2; ++roll) {
    const RandomNameRow& a = *rows[time.Random(0, count - 1)];
    const RandomNameRow& b = *rows[time.Random(0, count - 1)];
    const int kind = time.Random(1, count * count + 2 * count);
    name = kind <= count                       ? a.Name
           : kind <= 2 * count                 ? b.Name1
           : kind <= count * count / 2 + count ? a.Name + b.Name1
                                               : b.Name1 + a.Name;
  }
  Comp<Edit>("EditLab1"_n).SetText(text::utf8sub(name, 1, kLongestName));
}

// ---- Sweeping

namespace {

constexpr const char* kShownChapters = "扫荡开启";

}  // namespace

bool clsSweepStageOpenFrame::IsShown(int ChapterId) {
  return static_cast<bool>(SystemUtils().GetAccountValue(kShownChapters)[ChapterId]);
}

void clsSweepStageOpenFrame::OnCreate(int ChapterId, Closure<void()> CallBack) {
  constexpr int kNames = 5;
  clsCompBaseUI::OnCreate("main/sweepStageOpenFrameUI");
  m_CallBack = std::move(CallBack);
  Table shown = SystemUtils().GetAccountValue(kShownChapters).AsTable();
  shown.Set(ChapterId, true);
  SystemUtils().SetAccountValue(kShownChapters, shown);

  const std::vector<int>& stages = ChapterRow::kTable.At(ChapterId).StageIds;
  for (int i = 1; i <= kNames; ++i) {
    const bool isListed = std::cmp_less_equal(i, stages.size());
    const StageRow* const row = isListed ? StageRow::kTable.Find(stages[i - 1]) : nullptr;
    Show(Numbered("StageLab", i), isListed);
    SetText(Numbered("StageLab", i), row ? row->name : "");
  }

  const Ref<Node> shade = CreateShade(), panel = &Comp("Image1"_n);
  panel->SetScale(0.5);
  const auto waitForTap = [this, shade] {
    shade->On(UiEvent::OnLButtonUp, [this] { PlayFlash(); });
  };
  Comp2DActionDataMgr::GeneralScaleDisplay(panel, waitForTap, 1, 0.2);
}

// It flies off to where the feature is found.
void clsSweepStageOpenFrame::PlayFlash() {
  constexpr int kLeaves = 30006, kArrives = 30005;
  if (!Comp("Image1"_n).IsVisible()) return;
  Show("Image1"_n, false);
  const auto [leaving, clip] = resMgr().CreateGuiFlash(kLeaves, [this] {
    const auto [arriving, last] = resMgr().CreateGuiFlash(kArrives, [this] { m_CallBack(); });
    arriving->SetPosition(1230, 526);
    AddChild(arriving);
    arriving->Play(last, false);
  });
  leaving->SetRotation(20);
  leaving->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  AddChild(leaving);
  leaving->Play(clip, false);
}

// ---- A closed feature

void clsFuncSoonOpenView::OnCreate(const FuncOpenRow& row, Closure<void()> CallBack) {
  clsCompBaseUI::OnCreate("main/funcSoonOpenUI", true);
  FillTexts(
      Table{{"Name", row.Title()},
            {"When", row.TeamLvRe ? text::Format("%d级开放", {row.TeamLvRe}) : "随主线任务开放"}});
  Comp("Icon"_n).AddChild(row.Icon.Empty() ? resMgr().CreateSprite("通用_大锁1")
                                           : resMgr().CreateButtonPicture(row.Icon));
  OnClick("Shade"_n, std::move(CallBack));
}

// ---- Stamina

void clsStrengthTip::OnCreate(Vec2 place, Closure<void()> CallBack) {
  clsCompBaseUI::OnCreate("main/strengthTip", true);
  Comp("Place"_n).SetPosition(place.x, place.y);
  OnClick("Shade"_n, std::move(CallBack));
  const auto tell = [this] {
    const clsUserData& hero = *UserMgr().Hero();
    const Value& rule = CONST()["STRENGTH_CONST"_n];
    const int minutes = rule["REGAIN_STRENGTH_MINUTE"_n].Int();
    const int missing = rule["MAX_REGAIN_STRENGTH"_n].Int() - Value(hero.GetStrength()).Int();
    if (missing <= 0) {
      return FillTexts(
          Table{{"Next", "体力已满"}, {"Full", text::Format("用掉后每%d分钟恢复1点", {minutes})}});
    }
    const int next = std::max<int>(hero.GetStrengthRegainTime() - TimeMgr().GetTime(), 0);
    const int full = (next + (missing - 1) * minutes * 60 + 59) / 60;
    FillTexts(Table{{"Next", text::Format("%02d:%02d后恢复1点", {next / 60, next % 60})},
                    {"Full", text::Format("%d小时%d分后全部恢复", {full / 60, full % 60})}});
  };
  tell();
  CreateTimer("Tell"_n, 1, true, tell);
}

// ---- A payment

void clsRechargeWaitView::OnCreate(Closure<void()> CallBack) {
  constexpr int kPatience = 15;  // seconds
  clsCompBaseUI::OnCreate("main/rechargeWaitViewUI", true);
  const auto seconds = std::make_shared<int>(0);
  const auto tick = [this, seconds, CallBack] {
    SetText("Lab1"_n, "正在充值中，请稍候" + std::string(*seconds % 3 + 1, '.'));
    if ((*seconds)++ >= kPatience) CallBack();
  };
  tick();
  CreateTimer("Timer_Recharge"_n, 1, true, tick);
  OnClick("Btn1"_n, [seconds, CallBack] {
    if (*seconds > kPatience) CallBack();
  });
}
