#pragma once

#include <map>
#include <string>

// Where the time of the logic goes, while a developer wants to know: by timer, which is named by
// the function that has made it, and by message. What runs within another counts for itself alone.
class Profiler {
 public:
  void Start();
  void Stop() { m_IsOn = false; }
  std::string Report() const;  // the longest first

  // `name` outlives the profiler.
  template <class Call>
  void Run(const char* name, const Call& call) {
    if (!m_IsOn) return void(call());
    const Part part(*this, name);
    call();
  }

 private:
  struct Sum {
    double ms = 0;
    int times = 0;
  };
  class Part {
   public:
    Part(Profiler& profiler, const char* name);
    ~Part();

   private:
    Profiler& m_Profiler;
    const char* const m_Name;
    const double m_Began, m_Outside;
  };

  std::map<const char*, Sum> m_Sums;
  double m_Within = 0;  // ms of what has run within the part that runs now
  bool m_IsOn = false;
};
