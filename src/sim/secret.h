#pragma once

#include <string>
#include <string_view>

#include "sim/practice/states.h"

// What a server keeps of a password or a check string: enough to know it again, no more.
class Secret {
 public:
  LASTS(Secret, m_Rounds, m_Salt, m_Digest)

  static std::string Invent();  // a text that nobody can guess

  // The more rounds, the longer it takes to guess a text that somebody has chosen.
  void Set(std::string_view text, int rounds = 1);
  bool IsSet() const { return !m_Digest.empty(); }
  bool Matches(std::string_view text) const;  // never before it is set
  // This one if the text is right, else one that is not set. The first text is right, and kept.
  Secret Check(std::string_view text, int rounds) const;

 private:
  int m_Rounds = 1;
  std::string m_Salt, m_Digest;
};
