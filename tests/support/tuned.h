#pragma once

#include "core/table.h"

// Another value in a table of the game for a while: the next client reads the same table.
class Tuned {
 public:
  Tuned(const Value& table, const Value& key, const Value& value)
      : m_Table(table.AsTable()), m_Key(key), m_Before(m_Table[key]) {
    m_Table.Set(key, value);
  }
  ~Tuned() { m_Table.Set(m_Key, m_Before); }
  Tuned(const Tuned&) = delete;
  Tuned& operator=(const Tuned&) = delete;

 private:
  Table m_Table;
  const Value m_Key, m_Before;
};
