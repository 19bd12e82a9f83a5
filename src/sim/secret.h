#pragma once

#include <string>
#include <string_view>

// What a server keeps of a password or a check string: enough to know it again, no more.
class Secret {
 public:
  static std::string Invent();  // a text that nobody can guess

  void Set(std::string_view text);
  bool Matches(std::string_view text) const;  // never before it is set

 private:
  std::string m_Salt, m_Digest;
};
