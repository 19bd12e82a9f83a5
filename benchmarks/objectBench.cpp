#include "base/client.h"
#include "base/clsCoreObj.h"
#include "figures.h"

namespace {

class clsRecord : public clsCoreObj {
  GAME_CLASS(clsRecord, clsCoreObj)

 public:
  SAVE_VAR(double, Level)
};

constexpr int kCalls = 1'000'000;

// Keeps the compiler from seeing through the calls.
void UseValue(void* object) { asm volatile("" : : "r"(object) : "memory"); }

}  // namespace

double MeasureGetter() {
  Client client({.quiet = true});
  const Client::Scope scope(client);
  client.Add<Classes>();
  clsRecord record;
  record.SetLevel(1);
  return MedianSeconds(15,
                       [&] {
                         for (int i = 0; i < kCalls; ++i) {
                           double level = record.GetLevel();
                           UseValue(&level);
                         }
                       }) /
         kCalls * 1e9;
}

double MeasureSetter() {
  Client client({.quiet = true});
  const Client::Scope scope(client);
  client.Add<Classes>();
  clsRecord record;
  double seen = 0;
  record.AddEvent("bench", {"Level"}, [&](const Raised& e) { seen += e[0].Number(); });
  return MedianSeconds(15,
                       [&] {
                         for (int i = 0; i < kCalls; ++i) record.SetLevel(i);
                         UseValue(&seen);
                       }) /
         kCalls * 1e9;
}

double MeasureTimerPass() {
  Client client({.quiet = true});
  for (int i = 0; i < 10'000; ++i) client.host.time.Call(1000 + i, true, [] {});
  constexpr int kPasses = 1000;
  return MedianSeconds(15,
                       [&] {
                         for (int i = 0; i < kPasses; ++i) client.host.time.RunDue();
                       }) /
         kPasses * 1e6;
}
