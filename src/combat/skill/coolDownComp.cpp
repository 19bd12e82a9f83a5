/*
 * Keeps one entry per skill id, whose variant says how it cools down: a plain wait, charges that
 * come back one by one, or a window for further casts that ends in a wait. SkillCoolDown picks the
 * kind and makes or changes the entry, OnUpdate moves charges and windows on, and the effect
 * functions shift the stored start times. ResumeCoolDownInfo rebuilds entries from the server's
 * list. A skill without an entry is ready, with all its charges. Buttons gives null for all but
 * the hero, so the same code runs for others without a display.
 */
#include "combat/skill/coolDownComp.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "combat/skill/skillButtons.h"
#include "combat/wire.h"

namespace {

using Ring = SkillButtons::Ring;

// In whole ms: on a clock that counts from 1970, a difference is a little off.
double SecondsSince(double time) {
  return std::round((battleClock().GetTime() - time) * 1000) / 1000;
}

// 2.37 becomes 2.3. The inner rounding to whole ms keeps a 2.3 that is stored as 2.2999999 from
// dropping to 2.2.
double CutToTenths(double seconds) { return std::floor(std::round(seconds * 1000) / 100) / 10; }

// A period of no length has passed any number of times.
int WholePeriods(double passed, double period, int most) {
  // Keeps a quotient such as 2.9999999999 from being cut to 2. The clamp turns a negative time
  // into 0 periods and holds the number within the range of int. With 7.5 passed and a period of 3
  // the result is 2.
  constexpr double kHair = 1e-9;
  return period > 0 ? static_cast<int>(std::clamp(passed / period + kHair, 0.0, 1e6)) : most;
}

}  // namespace

clsCoolDownComp::SkillCDInfo* clsCoolDownComp::Find(int SkillId) {
  const auto found = m_AllSkillCDInfo.find(SkillId);
  return found == m_AllSkillCDInfo.end() ? nullptr : &found->second;
}

SkillButtons* clsCoolDownComp::Buttons() const {
  return GetCtrlObj().IsHero() ? &skillButtons() : nullptr;
}

void clsCoolDownComp::Report(const SkillCDInfo& info, double time, double Args1,
                             double Args2) const {
  if (!GetCtrlObj().IsHero() || global().IsLocalMode) return;
  // The index plus one is the number of the CoolDownType, so the variant and the enum can only be
  // reordered together.
  for_caller().Send("s_sync_cool_down_info"_n,
                    {info.SkillId, info.kind.index() + 1, std::round(wire::Milli(time)),
                     std::round(wire::Tenths(info.CDTime)), info.SlotName, Args1, Args2});
}

bool clsCoolDownComp::IsInCoolDown(int SkillId) const {
  const auto found = m_AllSkillCDInfo.find(SkillId);
  if (found == m_AllSkillCDInfo.end()) return false;
  const SkillCDInfo& info = found->second;
  // A skill with charges is held back only at none left, though its next charge may be on the way.
  // A window holds it back only once closed. A plain wait includes its last moment: at exactly
  // CDTime the skill is still cooling down.
  if (const auto* const charges = std::get_if<Charges>(&info.kind)) {
    return charges->RemainCastCounts <= 0;
  }
  if (const auto* const window = std::get_if<Window>(&info.kind)) return window->IsStartCoolDown;
  return SecondsSince(std::get<Normal>(info.kind).SkillCastTime) <= info.CDTime;
}

// ---- A cast

void clsCoolDownComp::SkillCoolDown(int SkillId, const CoolDownRequest& request, Name button) {
  // A Cd of 0.3 makes 7 seconds of 10, and a Cd above 1 makes 0 instead of a negative time. The
  // result is stored, so a later change of Cd does not touch a cooldown that runs.
  const double CDTime = request.CDTime * std::max(0.0, 1 - GetCtrlObj().GetCd());
  const SkillCDInfo fresh{SkillId, button, CDTime, {}};
  switch (request.CDType) {
    case CoolDownType::NORMAL_CD: return StartNormal(fresh);
    case CoolDownType::CHARGE_CD: return SpendCharge(fresh, request);
    case CoolDownType::LIMIT_CD: return CastInWindow(fresh, request);
  }
  host().app.Log("can not find the deal func, CoolDownType: " +
                 std::to_string(static_cast<int>(request.CDType)));
}

void clsCoolDownComp::StartNormal(SkillCDInfo fresh) {
  const double now = battleClock().GetTime();
  fresh.kind = Normal{now};
  // Replaces whatever entry the skill had, so a new cast starts the full wait again.
  m_AllSkillCDInfo[fresh.SkillId] = fresh;
  if (auto* const buttons = Buttons()) {
    buttons->SkillCoolDown(fresh.SlotName, fresh.CDTime, fresh.CDTime, Ring::Masked);
  }
  Report(fresh, now);
}

void clsCoolDownComp::SpendCharge(SkillCDInfo fresh, const CoolDownRequest& request) {
  SkillButtons* const buttons = Buttons();
  // A skill without an entry gets one here whose kind is Normal, so the test below catches both a
  // new skill and one that was of another kind.
  SkillCDInfo& info = m_AllSkillCDInfo[fresh.SkillId];
  if (!std::holds_alternative<Charges>(info.kind)) {
    fresh.kind = Charges{request.MaxCastCounts, request.MaxCastCounts};
    info = fresh;
  }
  Charges& charges = std::get<Charges>(info.kind);
  // Compares the count before the cast. From 3 of 3 the clock starts; from 2 of 3 it runs on, so
  // the progress of the charge under way is kept. A count that AddCharge has raised above the
  // maximum starts no clock until a cast is made at exactly the maximum.
  if (charges.RemainCastCounts-- == charges.MaxCastCounts) {
    charges.NowCastTime = battleClock().GetTime();
    if (buttons) buttons->SkillCoolDown(info.SlotName, info.CDTime, info.CDTime, Ring::Open);
  }
  if (buttons) {
    buttons->SkillCoolDownCount(info.SlotName, charges.RemainCastCounts);
    if (charges.RemainCastCounts <= 0) buttons->SkillCoolDownBlockBtn(info.SlotName, true);
  }
  // The time told is the start of the running recharge, which may be older than this cast.
  Report(info, charges.NowCastTime, charges.RemainCastCounts, charges.MaxCastCounts);
}

void clsCoolDownComp::CastInWindow(SkillCDInfo fresh, const CoolDownRequest& request) {
  const double now = battleClock().GetTime();
  SkillCDInfo& info = m_AllSkillCDInfo[fresh.SkillId];
  const Window* const known = std::get_if<Window>(&info.kind);
  // One that the server has restored has seen no cast.
  if (!known || known->NowRefreshTimes == 0) {
    fresh.kind = Window{request.RefreshTimes, 0, request.LimitTime, now};
    info = fresh;
  }
  Window& window = std::get<Window>(info.kind);
  // Each cast renews the time that LimitTime is measured from, while StartCastTime stays at the
  // first cast.
  window.NowCastTime = now;
  // With RefreshTimes 2, the first and second cast leave the window open and the third closes it.
  // With 0 the first cast closes it at once.
  if (++window.NowRefreshTimes > window.RefreshTimes) {
    CloseWindow(info, window);
  } else if (auto* const buttons = Buttons()) {
    buttons->SkillCoolDown(info.SlotName, window.LimitTime, window.LimitTime, Ring::Window);
  }
  Report(info, window.StartCastTime, request.RefreshTimes, wire::Milli(request.LimitTime));
}

void clsCoolDownComp::CloseWindow(const SkillCDInfo& info, Window& window) {
  window.IsStartCoolDown = true;
  window.NowCastTime = battleClock().GetTime();
  // The cooldown counts from the first cast: with a CDTime of 20 and 6.34 seconds gone, 20 - 6.3 =
  // 13.7 are left, counted from NowCastTime, which is set to the closing just above.
  window.RealCDTime = std::max(info.CDTime - CutToTenths(SecondsSince(window.StartCastTime)), 0.0);
  // Stands before the early return, because the chain must end for fighters without buttons and
  // for windows with nothing left to wait too.
  GetCtrlObj().chains.Break(info.SkillId);
  SkillButtons* const buttons = Buttons();
  if (!buttons || window.RealCDTime == 0) return;
  buttons->SkillCoolDownBlockBtn(info.SlotName, true);
  buttons->SkillCoolDown(info.SlotName, window.RealCDTime, window.RealCDTime, Ring::Open);
}

// ---- Time passes

void clsCoolDownComp::OnUpdate() {
  for (auto entry = m_AllSkillCDInfo.begin(); entry != m_AllSkillCDInfo.end();) {
    SkillCDInfo& info = entry->second;
    auto* const charges = std::get_if<Charges>(&info.kind);
    auto* const window = std::get_if<Window>(&info.kind);
    // A plain wait is neither of the two and gives false, so its entry stays in the map after its
    // time. IsInCoolDown compares the clock for it.
    const bool isOver = charges ? Recharge(info, *charges) : window && AdvanceWindow(info, *window);
    entry = isOver ? m_AllSkillCDInfo.erase(entry) : std::next(entry);
  }
}

bool clsCoolDownComp::Recharge(const SkillCDInfo& info, Charges& charges) {
  const int missing = charges.MaxCastCounts - charges.RemainCastCounts;
  const double passed = SecondsSince(charges.NowCastTime);
  // With a CDTime of 0 this gives all that is missing. That makes isFull true below, so the
  // remainder by zero is not computed.
  const int gained = WholePeriods(passed, info.CDTime, missing);
  // A count at or above the maximum, as AddCharge can leave it, keeps its entry; forgetting it
  // would lose the surplus.
  if (gained <= 0 || missing <= 0) return false;
  // Moves the start on instead of setting it to now, so time beyond the last full period counts
  // for the next charge. With a CDTime of 8 and 19 seconds passed, two charges come back, the
  // start moves by 16, and the ring shows 8 - 3 = 5 left.
  charges.NowCastTime += std::floor(gained * info.CDTime);
  charges.RemainCastCounts += std::min(gained, missing);

  const bool isFull = gained >= missing;
  if (auto* const buttons = Buttons()) {
    buttons->SkillCoolDownCount(info.SlotName, charges.RemainCastCounts);
    if (charges.RemainCastCounts > 0) buttons->SkillCoolDownBlockBtn(info.SlotName, false);
    const double left = isFull ? 0 : info.CDTime - std::floor(std::fmod(passed, info.CDTime));
    buttons->SkillCoolDown(info.SlotName, left, info.CDTime, Ring::Open);
  }
  return isFull;
}

bool clsCoolDownComp::AdvanceWindow(const SkillCDInfo& info, Window& window) {
  const double passed = SecondsSince(window.NowCastTime);
  // Once closed, NowCastTime is the moment of closing and RealCDTime the wait from there.
  if (window.IsStartCoolDown) return passed > window.RealCDTime;
  if (passed > window.LimitTime) {
    GetCtrlObj().chains.RestoreIcon(info.SkillId);
    CloseWindow(info, window);
  }
  // A window that has just closed stays in the map, since its wait only begins now. A later update
  // removes it.
  return false;
}

// ---- What effects do to them

void clsCoolDownComp::RemoveCoolDown(int SkillId) {
  const SkillCDInfo* const info = Find(SkillId);
  if (!info) return;
  if (auto* const buttons = Buttons()) {
    const auto* const charges = std::get_if<Charges>(&info->kind);
    // The entry is about to go, and a skill without one has all its charges, so the button shows
    // the maximum.
    if (charges) buttons->SkillCoolDownCount(info->SlotName, charges->MaxCastCounts);
    buttons->SkillCoolDownBlockBtn(info->SlotName, false);
    buttons->SkillCoolDownSubTime(info->SlotName, 0, info->CDTime);
  }
  // Comes last because the calls above read through `info`, which points into the map.
  m_AllSkillCDInfo.erase(SkillId);
}

void clsCoolDownComp::SubCoolDown(int SkillId, double seconds) {
  SkillCDInfo* const info = Find(SkillId);
  if (!info) return;
  std::map<int, double>& lastCasts = GetCtrlObj().casting.m_LastSkillTime;
  // The test matters: the index operator would otherwise add a last cast for a skill that has
  // none.
  if (lastCasts.contains(SkillId)) lastCasts[SkillId] -= seconds;

  double left = 0, total = info->CDTime;
  if (auto* const normal = std::get_if<Normal>(&info->kind)) {
    // The start moves back and CDTime stays. For a CDTime of 10, cast 4 seconds ago, taking off 3
    // leaves 10 - 7 = 3.
    normal->SkillCastTime -= seconds;
    left = total - SecondsSince(normal->SkillCastTime);
  } else if (auto* const charges = std::get_if<Charges>(&info->kind)) {
    charges->NowCastTime -= seconds;
    left = total - CutToTenths(SecondsSince(charges->NowCastTime));
    // At least one period is full, so Recharge books the charges and updates the button itself.
    // After the erase `info` points to nothing, hence the return.
    if (left <= 0) {
      if (Recharge(*info, *charges)) m_AllSkillCDInfo.erase(SkillId);
      return;
    }
  } else if (Window& window = std::get<Window>(info->kind); window.IsStartCoolDown) {
    window.NowCastTime -= seconds;
    // The ring of a closed window was started with RealCDTime, so what is left is measured against
    // that.
    total = window.RealCDTime;
    left = total - CutToTenths(SecondsSince(window.NowCastTime));
  } else {
    // An open window has no wait to shorten yet. The earlier start makes CloseWindow find less
    // left, and the time allowed between casts stays the same.
    window.StartCastTime -= seconds;
    return;
  }
  if (auto* const buttons = Buttons()) {
    buttons->SkillCoolDownSubTime(info->SlotName, std::max(left, 0.0), total);
  }
}

void clsCoolDownComp::AddCharge(int SkillId, int count, bool IgnoreMaxLimit) {
  SkillCDInfo* const info = Find(SkillId);
  Charges* const charges = info ? std::get_if<Charges>(&info->kind) : nullptr;
  // Without an entry there is nothing to add, as the skill has all its charges then.
  if (!charges) return;
  int held = charges->RemainCastCounts + count;
  // With 1 of 3 and a count of 5 this gives 3, and 6 when the limit is ignored.
  if (!IgnoreMaxLimit) held = std::min(held, charges->MaxCastCounts);
  const int before = std::exchange(charges->RemainCastCounts, held);

  SkillButtons* const buttons = Buttons();
  if (!buttons || held == before) return;
  buttons->SkillCoolDownCount(info->SlotName, held);
  // Unblocks only on the step from none to some.
  if (before <= 0 && held > 0) buttons->SkillCoolDownBlockBtn(info->SlotName, false);
  if (held >= charges->MaxCastCounts) {
    buttons->SkillCoolDown(info->SlotName, 0, info->CDTime, Ring::Open);
  }
}

void clsCoolDownComp::ReloadSkillCd(int SkillId, int BaseSkillId, double CastTime) {
  SkillButtons* const buttons = Buttons();
  SkillCDInfo* const info = Find(SkillId);
  if (!info) {
    constexpr double kAnyTotal = 10;
    // Without an entry there is no SlotName to read, so the button is found through the skill that
    // the slot holds by default. Nothing is left, so any total will do for the ring.
    const auto slot = SkillSlotRow::Of(GetCtrlObj().GetId()).SlotOf(BaseSkillId);
    if (buttons && slot) buttons->SkillCoolDownSubTime(ButtonOf(slot), 0, kAnyTotal);
    return;
  }
  Normal* const normal = std::get_if<Normal>(&info->kind);
  // Charges and windows keep their own times; only a plain wait is set to the given cast.
  if (!normal) return;
  normal->SkillCastTime = CastTime;
  if (!buttons) return;
  const double left = std::max(info->CDTime - SecondsSince(CastTime), 0.0);
  if (left > 0) {
    buttons->SkillCoolDownBlockBtn(info->SlotName, true);
    buttons->SkillCoolDown(info->SlotName, left, info->CDTime, Ring::Open);
  }
  buttons->SkillCoolDownSubTime(info->SlotName, left, info->CDTime);
}

// ---- From the server

void clsCoolDownComp::ResumeCoolDownInfo(const Table& entries) {
  for (const auto& [place, entry] : entries) {
    const auto type = static_cast<CoolDownType>(entry["CoolDownType"_n].Int());
    // Checked before the entry is read further, as the number picks the kind below.
    if (type < CoolDownType::NORMAL_CD || type > CoolDownType::LIMIT_CD) continue;
    // CDTime is taken as it comes; the fighter's Cd is not taken off here.
    SkillCDInfo info{entry["SkillId"_n].Int(),
                     entry["SlotName"_n].AsName(),
                     wire::FromTenths(entry["CDTime"_n].Number()),
                     {}};
    const double time = wire::FromMilli(entry["CastTime"_n].Number());
    const bool isOver =
        type == CoolDownType::CHARGE_CD
            ? ResumeCharges(info, {entry["Args1"_n].Int(), entry["Args2"_n].Int(), time})
            : ResumeWait(info, type, time);
    if (!isOver) m_AllSkillCDInfo[info.SkillId] = info;
  }
}

bool clsCoolDownComp::ResumeWait(SkillCDInfo& info, CoolDownType type, double time) {
  const double left = std::max(info.CDTime - CutToTenths(SecondsSince(time)), 0.0);
  if (type == CoolDownType::NORMAL_CD) {
    info.kind = Normal{time};
  } else {
    // A window comes back closed, with its count of casts at 0 and the wait counted from now. A
    // plain wait keeps its original cast time instead.
    info.kind =
        Window{.NowCastTime = battleClock().GetTime(), .IsStartCoolDown = true, .RealCDTime = left};
  }
  if (auto* const buttons = Buttons()) {
    buttons->SkillCoolDown(info.SlotName, left, info.CDTime, Ring::Masked);
  }
  return left == 0;
}

bool clsCoolDownComp::ResumeCharges(SkillCDInfo& info, Charges charges) {
  // Worked out as a double, because the difference of two extreme counts could overflow an int.
  // The cut to 1e6 below matches the cap in WholePeriods.
  const double missing = std::max(1.0 * charges.MaxCastCounts - charges.RemainCastCounts, 0.0);
  const int most = static_cast<int>(std::min(missing, 1e6));
  const double passed = CutToTenths(SecondsSince(charges.NowCastTime));
  const int gained = WholePeriods(passed, info.CDTime, most);
  const bool isFull = gained >= most;
  // With 0 of 3, a CDTime of 5 and 12.3 seconds passed, two charges are back. The start moves on
  // by 10, and 5 - 2.3 = 2.7 seconds are left for the third.
  charges.RemainCastCounts = isFull ? charges.MaxCastCounts : charges.RemainCastCounts + gained;
  charges.NowCastTime += gained * info.CDTime;
  info.kind = charges;

  if (auto* const buttons = Buttons()) {
    const double left = isFull ? 0 : info.CDTime - (passed - gained * info.CDTime);
    buttons->SkillCoolDown(info.SlotName, left, info.CDTime, Ring::Open);
    buttons->SkillCoolDownCount(info.SlotName, charges.RemainCastCounts);
    if (!isFull && charges.RemainCastCounts <= 0)
      buttons->SkillCoolDownBlockBtn(info.SlotName, true);
  }
  return isFull;
}
