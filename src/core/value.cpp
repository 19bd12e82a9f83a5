#include "core/value.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

const Value& Value::None() {
  static const Value none;
  return none;
}

void Value::DropShared() noexcept {
  if (m_Kind == Kind::Object) {
    m_Anchor->Drop();
    return;
  }
  if (--*static_cast<std::uint32_t*>(m_Pointer) > 0) return;
  switch (m_Kind) {
    case Kind::Text:
      if (!m_Text->interned) m_Text->Free();
      break;
    case Kind::Table: delete m_Table; break;
    case Kind::Function: delete m_Function; break;
    default: break;
  }
}

int Value::Int(int otherwise) const {
  if (!IsNumber() || std::isnan(m_Number)) return otherwise;
  constexpr double kMost = 2'000'000'000;  // so that a level more can be added
  return static_cast<int>(std::clamp(m_Number, -kMost, kMost));
}

Name Value::AsName() const {
  if (!IsText()) return Name();
  if (m_Text->interned) return Name(m_Text);
  constexpr std::size_t kLongestNewName = 512;  // bytes: it stays for ever, and may be the server's
  return m_Text->size > kLongestNewName ? AsKnownName() : Name(m_Text->View());
}

Name Value::AsKnownName() const {
  const TextData* const known = TextData::FindInterned(Text());
  return known ? Name(known) : Name();
}

Value Value::Call(const Args& args) const {
  if (!IsFunction()) return {};
  const Value keep(*this);  // the call may drop the last other reference
  return keep.m_Function->call(args);
}

const Value& Value::operator[](const Value& key) const {
  if (!IsTable()) return None();
  return key.IsNumber() ? At(key.m_Number) : ::Table::OrNone(m_Table->Find(key));
}

const Value& Value::At(double key) const {
  if (!IsTable()) return None();
  if (key >= 1 && key <= m_Table->listCount && key == std::floor(key)) {
    return m_Table->list[static_cast<std::uint32_t>(key) - 1];
  }
  return ::Table::OrNone(m_Table->FindNumber(key));
}

std::string Value::ToText() const {
  char buffer[40];
  switch (m_Kind) {
    case Kind::Nothing: return "nil";
    case Kind::Bool: return m_Bits ? "true" : "false";
    case Kind::Text: return std::string(m_Text->View());
    case Kind::Number: {
      if (std::fabs(m_Number) < 1e14 && m_Number == std::floor(m_Number)) {
        const auto whole = static_cast<long long>(m_Number);
        return {buffer, std::to_chars(buffer, buffer + sizeof buffer, whole).ptr};
      }
      return {buffer,
              static_cast<std::size_t>(std::snprintf(buffer, sizeof buffer, "%.14g", m_Number))};
    }
    case Kind::Table: std::snprintf(buffer, sizeof buffer, "table: %p", m_Pointer); break;
    case Kind::Function: std::snprintf(buffer, sizeof buffer, "function: %p", m_Pointer); break;
    case Kind::Object: std::snprintf(buffer, sizeof buffer, "object: %p", m_Pointer); break;
  }
  return buffer;
}
