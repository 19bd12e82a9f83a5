#pragma once

#include <memory>

// Holds the books of one client; Book<Context>() in ruleBook.h gives one.
class RuleBooks {
 public:
  RuleBooks();
  ~RuleBooks();

  struct Shelf;
  const std::unique_ptr<Shelf> shelf;
};
