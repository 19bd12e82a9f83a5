#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/closure.h"
#include "record/item/reward.h"

class clsCompBaseUI;
class Node;

// Something to reach, and what it brings. Achievements, the seven-day event, signing in and all
// that is like them are pages of such goals, in one layout.
struct Goal {
  enum State { kReady, kOpen, kTaken };  // as they are listed

  std::string text;
  double have = 0, need = 0;  // a need of 0 or 1 is not shown
  Rewards rewards = {};
  State state = kOpen;
  Closure<void()> claim = {};                    // also buys; none if that is up to the server
  std::string action = "领取", done = "已领取";  // its button, and what stands there when taken
  Reward price = {};      // that it costs; the window shows how much of that the player has
  std::string pays = {};  // he is asked first whether he pays that for this: "换一批商品"
  bool isQuiet = false;   // no badge calls for it, nor for what has a price
  std::string way = {};   // where the player can work on it, as items name their sources
  std::string note = {};  // what else it is worth or needs
  Closure<void(Node&)> draw = {};  // shows it beside that, in place of rewards
  bool isDrawnFirst = false;       // or before the text
  struct Other {
    std::string text;
    Closure<void()> act;
  } other = {};    // a second button, which has to have room beside the rewards
  Name icon = {};  // a picture before the text
  int seeks = 0;   // an item that he needs for it: the button tells where to get that
};

bool HasReward(const std::vector<Goal>& goals);    // that waits to be claimed
std::string WaitUntil(double time);                // "4天3小时", "20分钟"
std::string DayAndTime(double time);               // "3月9日 05:00"
void AddIcons(Node& row, const Rewards& rewards);  // side by side
// A button that counts down to the time from which on it can be pressed.
void CountDown(clsCompBaseUI& view, Name button, const std::string& text,
               const Closure<double()>& until);

struct GoalPage {
  std::string name;
  Closure<std::vector<Goal>()> list;
  bool isCurrent = false;  // where the player left off: the window opens there, unless told
  std::string hint = {};   // below the list
  std::string none = "暂时没有目标";  // in place of it
};
using GoalPages = Closure<std::vector<GoalPage>()>;  // those that there are now

// Gives a key of the view table a window of goals, which follows these messages. It opens on the
// page that it is given by name, on the current one, or on the first. `ask` runs when it opens, and
// when a day begins or a new link.
void OfferGoals(Name key, const std::string& title, const std::vector<Name>& news,
                const GoalPages& pages, const Closure<void()>& ask = {});
// The same within a view of another layout, which has its lists "Pages" and "List", and "HintLab".
void FollowGoals(clsCompBaseUI& view, std::vector<Name> news, const GoalPages& pages,
                 const std::string& first = {});

// How far the player is, by the id of the goal. Each feature has numbers of its own for the states.
class GoalStates {
 public:
  GoalStates() = default;
  GoalStates(int ready, int taken) : m_Ready(ready), m_Taken(taken) {}

  struct Entry {
    Goal::State state = Goal::kOpen;
    double count = 0;
  };
  void Set(int id, int status, double count) { m_All[id] = {Of(status), count}; }
  // What a list of records tells, which names these fields so. Without an id its places count.
  void Keep(const Table& list, Name id, Name status, Name count);
  void Take(int id) { m_All[id].state = Goal::kTaken; }
  Entry Get(int id) const;
  bool Has(int id) const { return m_All.contains(id); }
  void Clear() { m_All.clear(); }
  Goal::State Of(int status) const {
    return status == m_Taken ? Goal::kTaken : status == m_Ready ? Goal::kReady : Goal::kOpen;
  }

 private:
  int m_Ready = 1, m_Taken = 2;  // the numbers
  std::map<int, Entry> m_All;
};

// Asks the server for a reward, and waits for its answer: the request's name with "c_", unless
// told.
Closure<void()> Claims(Name request, std::vector<Value> fields = {}, Name answer = {});
// Something for sale. Its button asks how many the player wants, at most so many.
Goal Sale(const Reward& one, const Reward& price, int most, Closure<void(int)> buy);
