#include "combat/ai/aiData.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"

const RowTable<AiSubChecker> AiSubChecker::kTable("setting/ai_cfg", "AiSubChecker");
const RowTable<AiStatusRow> AiStatusRow::kTable("setting/ai_cfg", "AiStatus");

Name NameOf(AiStatus status) {
  static const auto kNames =
      std::apply([](auto... words) { return std::array{Name(words)...}; }, WordsOf(status));
  return kNames[static_cast<std::size_t>(status)];
}

void AiRule::Read(RowReader& in) { FIELDS(in, Condition, Respond, Interval, IsSingle, IsContinue); }

void AiSubChecker::Read(RowReader& in) { in.Convert(in.Here(), rules); }

void AiStatusRow::Read(RowReader& in) {
  for (std::size_t i = 0; i < checkers.size(); ++i) {
    in.Required(NameOf(static_cast<AiStatus>(i)), checkers[i]);
  }
}

clsAiData::clsAiData(Name AiName) {
  if (AiName.Empty()) return;
  m_Config = AiStatusRow::kTable.Find(AiName);
  if (!m_Config) Fail("没找到Ai:" + AiName.Str());
}

void clsAiData::SetStatus(AiStatus status) {
  if (!m_Config) return;
  const Id<AiSubChecker>& checker = m_Config->checkers[static_cast<std::size_t>(status)];
  if (!checker) Fail("没找到AiStatus" + NameOf(status).Str());
  if (!checker.Find()) Fail("没找到AiSubChecker" + checker.Key().ToText());
  m_Checker = checker.Find();
}

void clsAiData::Run(AiContext& context) {
  if (m_Checker) m_Pass.Run(m_Checker->rules, context);
}

bool AiRulePass::IsDue(const AiRuleFlags& rule) const {
  const auto last = std::ranges::find(m_LastTime, &rule, &Firing::rule);
  if (last == m_LastTime.end()) return true;
  return !rule.IsSingle && battleClock().NowMs() - last->time >= rule.Interval;
}

void AiRulePass::Remember(const AiRuleFlags& rule) {
  if (!rule.IsSingle && rule.Interval == 0) return;
  const auto last = std::ranges::find(m_LastTime, &rule, &Firing::rule);
  (last != m_LastTime.end() ? *last : m_LastTime.emplace_back()) = {&rule, battleClock().NowMs()};
}
