#include <algorithm>
#include <memory>

#include "base/accountValues.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/module.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "core/tableTools.h"
#include "feature/activity/schedule.h"
#include "feature/goals.h"
#include "feature/item/itemFrames.h"
#include "feature/pay/orders.h"
#include "record/userMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/layoutCheck.h"

namespace {

// ---- What a row may ask

struct PushContext {
  static void Describe(RuleBook<PushContext>& book);
};

// The next VIP level brings what the panel shows.
bool IsCheckPushByPayNum(int /*step*/, int level) {
  return UserMgr().Hero()->GetVipLevel() == level - 1;
}
bool GetFristRecharge() { return orders().GetFristRecharge(); }
bool IsCheckActivityStatusById(int sort, int id) {
  return schedule().IsCheckActivityStatusById(sort, id);
}

void PushContext::Describe(RuleBook<PushContext>& book) {
  book.Add<IsCheckPushByPayNum>("IsCheckPushByPayNum");
  book.Add<GetFristRecharge>("GetFristRecharge");
  book.Add<IsCheckActivityStatusById>("IsCheckActivityStatusById", {0});
}

}  // namespace

struct LoginPushRow {
  static const RowTable<LoginPushRow> kTable;
  void Read(RowReader& in);

  // Two are special.
  static constexpr const char *kWelfare = "每日福利", *kQuestions = "平台推送";

  int id = 0;
  std::string name;
  std::string Resource;  // the panel, below activepush/
  int PushLevel = 1, TimeStyle = 2;
  std::vector<int> StartTime, EndTime;
  Rule<PushContext> Condition;
  bool NotSkip = false;
  int PopupTimes = 0;  // 0 = always
  Name InterfaceBtn;
  std::vector<std::string> Interface;
};

const RowTable<LoginPushRow> LoginPushRow::kTable("setting/login_push_cfg",
                                                  "SecretArea.登录推送配置表");

void LoginPushRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, PushLevel, StartTime);
  FIELDS(in, Resource, TimeStyle, EndTime, Condition, NotSkip, PopupTimes, InterfaceBtn, Interface);
  for (const std::string& source : Interface) {
    in.CheckLater("Interface", [source] { return CheckSource(source); });
  }
  if (Resource.empty() && name != kWelfare) in.Complain("has no panel");
  if (Resource.empty()) return;
  in.CheckLater("Resource", [layout = Name("activepush/" + Resource), button = InterfaceBtn] {
    return MissingWidget(layout, button);
  });
}

namespace {

struct LoginPushOrder {
  static const OneRow<LoginPushOrder> kTable;
  void Read(RowReader& in) { in.Convert(in.Here(), rows); }

  std::vector<Id<LoginPushRow>> rows;
};
const OneRow<LoginPushOrder> LoginPushOrder::kTable("setting/login_push_cfg",
                                                    "SecretArea.登录推送顺序");

const Value& OTHER_CONST() { return CONST()["OTHER_CONST"_n]; }

std::string CounterOf(const LoginPushRow& row) { return "LoginPush" + std::to_string(row.id); }

// For one platform, on three days.
bool AsksQuestions() {
  constexpr int kPlatform = 69;
  const auto date = [](int day, int hour, int minute) {
    return Table{{"year", 2017}, {"month", 11},   {"day", day},
                 {"hour", hour}, {"min", minute}, {"sec", minute}};
  };
  return EnvConst().PLATFORM_ID == kPlatform &&
         TimeMgr().IsCheckWithin(date(17, 0, 0), date(19, 23, 59));
}

}  // namespace

// The panels that show one after the other when a player has come to the city. They are a series of
// turns in the queue of pop-ups: each opens the next that fits, and asks for another turn. A view
// that one leads to is not part of its turn, for what is won there has turns of its own; the series
// goes on when the player has left it. When all have been looked at, UserHub() raises
// "evt_activity_show_end".
class LoginPush : public Module {
 public:
  LoginPush();
  void ClearData() override;

 private:
  void LoginPushHandle();  // the city shows
  void Queue();
  bool IsAway() const;
  void AwaitReturn();
  Ref<clsComp2D> ShowLoginPush();
  bool Fits(const LoginPushRow& row) const;
  Ref<clsComp2D> Show(const LoginPushRow& row);
  // `IsOnly`: it is not of the series.
  Ref<clsComp2D> ShowPushPanel(const LoginPushRow& row, bool IsOnly = false);
  void PassStagePushHandle(int StageId);

  std::unique_ptr<clsCompBaseUI> m_Panel;
  Name m_View;                       // that the last panel has led to
  int m_Watch = 0;                   // looks whether the player is still there
  std::size_t m_LoginPushIndex = 0;  // that is looked at next
  bool m_IsQueued = false;
  bool m_IsClosed = false;  // one was closed by its cross
  bool m_IsSeen = false;    // the server says so
};

void AddLoginPush(Client& client) { client.Add<LoginPush>(); }

LoginPush::LoginPush() {
  KEEP(c_login_push, m_IsSeen);
  EventMgr().AddEvent("LoginPush", {"SCENE_SHOW", "SCENE_HIDE", "STAGE_PASS_FIRST"},
                      [this](const Raised& event) {
                        if (event.name == "STAGE_PASS_FIRST"_n) {
                          return PassStagePushHandle(event[0].Int());
                        }
                        if (event.name == "SCENE_HIDE"_n) return Destroy(m_Panel);
                        if (sceneMgr().IsMainScene()) LoginPushHandle();
                      });
}

void LoginPush::ClearData() {
  m_LoginPushIndex = 0;
  m_IsQueued = m_IsClosed = m_IsSeen = false;
  m_View = {};
  callout().Remove(std::exchange(m_Watch, 0));
  Destroy(m_Panel);
}

// ---- The series

void LoginPush::LoginPushHandle() {
  if (!global().LoginPush && !m_IsSeen) Queue();
}

void LoginPush::Queue() {
  if (std::exchange(m_IsQueued, true)) return;
  popupMgr().AddFrame([this] {
    m_IsQueued = false;
    return ShowLoginPush();
  });
}

bool LoginPush::IsAway() const { return !m_View.Empty() && uiMgr().IsUiShow(m_View); }

void LoginPush::AwaitReturn() {
  constexpr double kLookSeconds = 0.1;
  m_Watch = callout().Call(kLookSeconds, false, [this] {
    m_Watch = 0;
    IsAway() ? AwaitReturn() : Queue();
  });
}

Ref<clsComp2D> LoginPush::ShowLoginPush() {
  if (IsAway()) {
    AwaitReturn();
    return {};
  }
  const std::vector<Id<LoginPushRow>>& order = LoginPushOrder::kTable->rows;
  while (m_LoginPushIndex < order.size()) {
    const LoginPushRow& row = *order[m_LoginPushIndex++];
    if ((m_IsClosed && !row.NotSkip) || !Fits(row)) continue;
    global().LoginPush = true;
    const std::string counter = CounterOf(row);
    if (row.PopupTimes) {
      SystemUtils().SetAccountValue(counter, SystemUtils().GetAccountValue(counter).Int() + 1);
    }
    const Ref<clsComp2D> shown = Show(row);
    if (!shown && !IsAway()) continue;
    Queue();  // the next has its turn when this one has gone
    return shown;
  }
  UserHub().DispatchEvent("evt_activity_show_end"_n);
  return {};
}

bool LoginPush::Fits(const LoginPushRow& row) const {
  const clsUserData* const hero = UserMgr().Hero();
  PushContext context;
  return hero && hero->GetLevel() >= row.PushLevel &&
         (!row.Condition || row.Condition.Holds(context)) &&
         Schedule::IsBetweenDays(row.StartTime[0], row.EndTime.empty() ? 0 : row.EndTime[0]) &&
         (!row.PopupTimes || SystemUtils().GetAccountValue(CounterOf(row)).Int() < row.PopupTimes);
}

Ref<clsComp2D> LoginPush::Show(const LoginPushRow& row) {
  if (row.name == LoginPushRow::kQuestions && !AsksQuestions()) return {};
  if (!row.Resource.empty()) return ShowPushPanel(row);
  if (orders().GetFristRecharge()) {
    m_View = "WelfareView"_n;
    ShowWelfareView({"每日签到"});
    return {};
  }
  ShowWelfaceFirstRewardFrame();
  return GetObjWelfaceFirstRewardFrame();
}

// ---- A panel

Ref<clsComp2D> LoginPush::ShowPushPanel(const LoginPushRow& row, bool IsOnly) {
  host().app.Log("push " + std::to_string(row.id) + ": " + row.Resource);
  Destroy(m_Panel);
  m_Panel = std::make_unique<clsCompBaseUI>();
  m_Panel->OnCreate("activepush/" + row.Resource, true, true);
  m_Panel->JoinIn(sceneMgr().GetCurScene()->GetUiLayer("UI"_n));
  const auto close = [this] { Destroy(m_Panel); };
  m_Panel->OnClick("m_KnowBtn"_n, close);
  m_Panel->OnClick("m_CloseBtn"_n, [this, close, IsOnly] {
    m_IsClosed |= !IsOnly;
    close();
  });
  if (row.InterfaceBtn.Empty()) return m_Panel.get();
  if (row.name == LoginPushRow::kQuestions) {
    m_Panel->OnClick(row.InterfaceBtn, [close] {
      close();
      host().phone.Ask("openLink"_n, {EnvConst().QUEST_URL.ToText()});
    });
    return m_Panel.get();
  }
  const ViewCall way = row.Interface.empty() ? ViewCall() : ViewOfSource(row.Interface[0]);
  m_Panel->Show(row.InterfaceBtn, !way.key.Empty());
  m_Panel->OnClick(row.InterfaceBtn, [this, way, close] {
    m_View = way.key;
    uiMgr().Show(way);
    close();
  });
  return m_Panel.get();
}

// After the first win of some stages, for those who have never paid.
void LoginPush::PassStagePushHandle(int StageId) {
  const Value& stages = OTHER_CONST()["FIRST_CHARGE_PUSHED_STAGE"_n];
  if (m_IsSeen || orders().GetPayNum() > 0 || !table::has_value(stages, StageId)) return;
  const auto* const row = LoginPushRow::kTable.Find(OTHER_CONST()["FIRST_CHARGE_PUSHEDID"_n]);
  if (!row) return;
  popupMgr().AddFrame([this, row] { return ShowPushPanel(*row, true); });
}
