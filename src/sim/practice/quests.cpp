// Quests: the main chain one by one, a ring that is handed out step by step, and those of the day
// with their chests.

#include "sim/practice/quests.h"

#include <algorithm>
#include <set>

#include "combat/battle/stage/stageRow.h"
#include "core/math.h"
#include "feature/growth/companionRows.h"
#include "feature/worn/weaponRows.h"
#include "link/wire.h"
#include "sim/practice/growth/skills.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stageLines.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"
#include "sim/practice/worn/weapons.h"
#include "sim/practiceServer.h"

namespace {

constexpr std::string_view kDrawnStage = "随机副本通关", kGuildBoss = "公会BOSS";
constexpr int kAll = 1'000'000;  // more than any quest asks for

struct Quest {
  LASTS(Quest, row, status, step, done, drawn)

  const QuestRow* row;
  int status = TASK_STATUS_ACC;
  int step = 0;           // of the ring, from 1
  std::vector<int> done;  // for each target
  int drawn = 0;          // stage, for a target that leaves it to chance

  // What it asks of this player.
  QuestRow::Target TargetAt(std::size_t place) const {
    QuestRow::Target target = row->Cond[place];
    if (target.Type != kDrawnStage) return target;
    target.Type = "通关";
    target.Id = drawn;
    return target;
  }
  bool IsMet() const {
    for (std::size_t i = 0; i < done.size(); ++i) {
      if (done[i] < row->Cond[i].Count) return false;
    }
    return true;
  }
  Table Info() const {
    Table progress;
    for (std::size_t i = 0; i < done.size(); ++i) {
      progress.Push(
          Table{{"Type", row->Cond[i].Type}, {"Id", TargetAt(i).Id}, {"CompCount", done[i]}});
    }
    return Table{{"Id", row->id},
                 {"Type", row->TaskType},
                 {"Status", status},
                 {"LoopTimes", step},
                 {"Cond", progress}};
  }
};

struct QuestBook {
  LASTS(QuestBook, open, finished, ring, step, ringDay, day, liveness, weekLiveness, emptied,
        former)

  explicit QuestBook(const Account& me) {
    const Value& first = me.role["FirstQuest"_n];
    for (const QuestRow* row = first ? QuestRow::kTable.Find(first) : nullptr; row;) {
      row = row->Pre.Find();
      if (row && !finished.insert(row->id).second) return;
    }
  }

  bool HasAny(int type) const {
    return std::ranges::any_of(
        open, [&](const auto& quest) { return quest.second.row->TaskType == type; });
  }
  Quest& Open(const QuestRow& row) {
    return open[row.id] = {.row = &row, .done = std::vector<int>(row.Cond.size())};
  }

  std::map<int, Quest> open;  // by id
  std::set<int> finished;     // of the main chain
  int ring = 0, step = 0;     // that are finished
  int ringDay = 0;            // of these rings
  int day = 0;
  int liveness = 0, weekLiveness = 0;
  std::set<int> emptied;  // chests

  struct Day {
    LASTS(Day, day, liveness, ring, emptied, quests)
    int day = 0, liveness = 0, ring = 0;
    std::set<int> emptied;
    std::map<int, Quest> quests;
  };
  Day former;  // the last one, to which a clock that was wrong for an evening leads back

  void TurnTo(int today);
};

void QuestBook::TurnTo(int today) {
  Day last{day, liveness, ring, emptied, {}};
  for (auto quest = open.begin(); quest != open.end();) {
    const auto next = std::next(quest);
    if (quest->second.row->TaskType == TASK_TYPE_DAILY) last.quests.insert(open.extract(quest));
    quest = next;
  }
  std::swap(last, former);
  if (last.day == today) {
    ring = last.ring;
    ringDay = today;
  } else {
    last = {};
  }
  day = today;
  liveness = last.liveness;
  emptied = last.emptied;
  open.merge(last.quests);
}

void TellQuest(Account& me, const Quest& quest) {
  me.Send("c_task_info_update"_n, {1, quest.Info()});
}

// ---- What is offered

void OfferMain(Account& me) {
  QuestBook& book = me.State<QuestBook>();
  if (book.HasAny(TASK_TYPE_MAIN)) return;
  for (const QuestRow& row : QuestRow::kTable) {
    if (row.TaskType != TASK_TYPE_MAIN || book.finished.contains(row.id)) continue;
    if (row.Pre && !book.finished.contains(row.Pre.Int())) continue;
    if (row.MinLV <= me.Get("Level"_n)) TellQuest(me, book.Open(row));
    return;
  }
}

// One that is open stays in its ring, which says what it pays.
void OfferLoop(Account& me) {
  QuestBook& book = me.State<QuestBook>();
  const auto& steps = LoopQuests::kTable->BASE_CFG;
  if (steps.empty() || !IsFeatureOpen(me, "环任务") || book.HasAny(TASK_TYPE_LOOP)) return;
  if (std::exchange(book.ringDay, book.day) != book.day) book.ring = 0;
  if (std::cmp_greater_equal(book.ring, steps.front().rewards.size())) return;
  std::vector<const QuestRow*> quests;
  for (const QuestRow& row : QuestRow::kTable) {
    if (row.TaskType == TASK_TYPE_LOOP) quests.push_back(&row);
  }
  if (quests.empty()) return;
  const std::size_t number = book.ring * steps.size() + book.step;
  Quest& quest = book.Open(*quests[number % quests.size()]);
  quest.step = book.step + 1;
  me.Send("c_loop_task_info"_n, {book.ring, book.step});
  TellQuest(me, quest);
}

// One of the main line that it has won; 0 = any.
int DrawStage(Account& me) {
  std::vector<int> won;
  for (const auto& [id, stars] : StageStars(me)) {
    const StageRow* const row = StageRow::kTable.Find(id);
    if (row && row->type == STAGE_NORMAL_TYPE && row->ChapterID) won.push_back(id);
  }
  return won.empty() ? 0 : won[host().time.Random(1, static_cast<int>(won.size())) - 1];
}

void CountWhatIsDone(Account& me, Quest& quest);

// Those of today that its level allows.
void OfferDaily(Account& me) {
  QuestBook& book = me.State<QuestBook>();
  for (const QuestRow& row : QuestRow::kTable) {
    const bool isDue = row.TaskType == TASK_TYPE_DAILY && row.MinLV <= me.Get("Level"_n) &&
                       (!row.Turn || row.Turn == 1 + book.day % QuestRow::kTurns);
    if (!isDue || book.open.contains(row.id)) continue;
    Quest& quest = book.Open(row);
    if (row.Cond.front().Type == kDrawnStage) quest.drawn = DrawStage(me);
    quest.status = TASK_STATUS_HAS;
    TellQuest(me, quest);
    CountWhatIsDone(me, quest);
  }
}

int ChestStatus(const QuestBook& book, const LivenessRow& chest) {
  if (book.emptied.contains(chest.id)) return LivenessRow::kTaken;
  return book.liveness >= chest.CondValue ? LivenessRow::kFull : LivenessRow::kClosed;
}

// What the day has earned and nobody has taken comes by mail.
void SendUntaken(Account& me, QuestBook& book) {
  Rewards owed;
  const auto add = [&owed](const Rewards& rewards) {
    owed.insert(owed.end(), rewards.begin(), rewards.end());
  };
  for (auto& [id, quest] : book.open) {
    if (quest.row->TaskType != TASK_TYPE_DAILY || quest.status != TASK_STATUS_SUB) continue;
    quest.status = TASK_STATUS_END;
    add(quest.row->GetRewards(me.role["Level"_n].Int()));
    book.liveness += quest.row->Liveness;
    book.weekLiveness += quest.row->Liveness;
  }
  for (const LivenessRow& chest : LivenessRow::kTable) {
    if (ChestStatus(book, chest) != LivenessRow::kFull) continue;
    book.emptied.insert(chest.id);
    add(chest.GetRewards());
  }
  SendRewards(me, "DAY_REWARD"_n, "每日任务", owed);
}

void BeginDay(Account& me) {
  QuestBook& book = me.State<QuestBook>();
  const int today = PracticeServer::Today();
  if (book.day == today) return;
  SendUntaken(me, book);
  if (PracticeServer::WeekOf(book.day) != PracticeServer::ThisWeek()) book.weekLiveness = 0;
  book.TurnTo(today);
  for (const auto& [id, quest] : book.open) {
    if (quest.row->TaskType == TASK_TYPE_DAILY) TellQuest(me, quest);
  }
  OfferDaily(me);
  OfferLoop(me);
}

// ---- The day's chests

void s_liveness_getliveness(Account& me) {
  BeginDay(me);
  const QuestBook& book = me.State<QuestBook>();
  me.Send("c_liveness_returnliveness"_n, {book.liveness, book.weekLiveness});
  Table chests;
  for (const LivenessRow& chest : LivenessRow::kTable) {
    chests.Push(Table{{"Id", chest.id}, {"Status", ChestStatus(book, chest)}});
  }
  me.Send("c_liveness_chests"_n, {chests});
}

void s_liveness_give(Account& me, int GiftId) {
  QuestBook& book = me.State<QuestBook>();
  const LivenessRow* const chest = LivenessRow::kTable.Find(GiftId);
  if (!chest || ChestStatus(book, *chest) != LivenessRow::kFull) return me.Refuse();
  book.emptied.insert(GiftId);
  GiveWon(me, chest->GetRewards());
  me.Send("c_liveness_update"_n, {GiftId, +LivenessRow::kTaken});
  me.server.Raise(me, DayChestEmptied{!LivenessRow::kTable.Find(GiftId + 1)});
}

// ---- A quest

void Count(Account& me, Quest& quest, std::string_view condition, int id, int count) {
  if (quest.status != TASK_STATUS_HAS) return;
  bool hasCounted = false;
  for (std::size_t i = 0; i < quest.done.size(); ++i) {
    const QuestRow::Target target = quest.TargetAt(i);
    if (!IsMetBy(target, condition, id)) continue;
    hasCounted = true;
    quest.done[i] = std::min(quest.done[i] + count, target.Count);
  }
  if (!hasCounted) return;
  if (quest.IsMet()) quest.status = TASK_STATUS_SUB;
  TellQuest(me, quest);
}

bool MayRise(Account& me, const Value& companion, std::string_view condition) {
  const int id = companion["Id"_n].Int(), level = companion["MLevel"_n].Int();
  if (condition == "佣兵升阶" || condition == "雕文激活") {
    return CompanionRankRow::After(companion["RankLv"_n].Int());
  }
  if (condition == "武器升级") {
    return !WeaponStepAfter(companion["WeaponEnhanceLv"_n].Int(), level).isDone;
  }
  if (condition == "天赋加点") {
    return std::ranges::any_of(TalentsOf(id), [&](int talent) {
      return !TalentStepAfter(talent, LevelIn(TalentsOf(me), talent)).isDone;
    });
  }
  if (condition == "技能升级") {
    return std::ranges::any_of(SkillsOf(id), [&, learnt = SkillsOf(me)](int skill) {
      return !SkillStepAfter(skill, learnt.at(skill), level).isDone;
    });
  }
  return true;  // all else has no end
}

// All that have joined are at the top.
bool IsAllDone(Account& me, std::string_view condition) {
  const Value companions = me.role["Mercenaries"_n];
  for (const auto& [place, companion] : companions) {
    if (MayRise(me, companion, condition)) return false;
  }
  return !companions.AsTable().Empty();
}

// What can be done but once, or but so often, may have been before a quest asks for it.
int TimesDone(Account& me, const QuestRow::Target& target) {
  if (target.Type == "完成剧情") return HasSeenChapter(me, target.Id) ? 1 : 0;
  if (target.Type == "符文镶嵌") return static_cast<int>(CountRunes(me).all);
  if (target.Type == kGuildBoss) return IsBossFelled(me) ? kAll : 0;  // by others
  return IsAllDone(me, target.Type) ? kAll : 0;
}

void CountWhatIsDone(Account& me, Quest& quest) {
  for (const QuestRow::Target& target : quest.row->Cond) {
    const int done = TimesDone(me, target);
    if (done > 0) Count(me, quest, target.Type, target.Id, done);
  }
}

// Takes what its hand-in costs. Else its request is refused.
bool HandIn(Account& me, const Quest& quest) {
  if (quest.status == TASK_STATUS_SUB) return true;
  if (quest.status != TASK_STATUS_HAS) return me.Refuse(), false;
  const QuestRow::Target& target = quest.row->Cond.front();
  if (target.Type == "装备上交") return me.Pay(target.Id, target.Count);
  const auto gold = LoopQuests::kTable->GetGold(target.Count, me.Get("Level"_n));
  if (target.Type == "金币上缴" && gold) return me.Pay(ItemRow::kMoney, *gold);
  const bool isMeal = target.Type == "体力领取" && quest.row->IsOpenAt(PracticeServer::Now());
  if (!isMeal) me.Refuse();
  return isMeal;
}

void Finish(Account& me, Quest& quest) {
  QuestBook& book = me.State<QuestBook>();
  const QuestRow& row = *quest.row;
  quest.status = TASK_STATUS_END;
  TellQuest(me, quest);
  if (row.TaskType != TASK_TYPE_DAILY) book.open.erase(row.id);
  if (row.TaskType == TASK_TYPE_MAIN) book.finished.insert(row.id);
  const bool isStep = row.TaskType == TASK_TYPE_LOOP;
  const int level = me.role["Level"_n].Int();
  const Rewards rewards =
      isStep ? LoopQuests::kTable->GetRewards(book.ring, book.step, level) : row.GetRewards(level);
  const bool isRing = isStep && std::cmp_equal(++book.step, LoopQuests::kTable->BASE_CFG.size());
  if (isRing) {  // before a level that rises opens the next one
    book.step = 0;
    ++book.ring;
  }
  me.server.Raise(me, QuestDone{row.id});
  GiveWon(me, rewards);
  if (isStep) me.server.Raise(me, DeedDone{"环任务一环"_deed, 1});
  if (isRing) me.server.Raise(me, DeedDone{"环任务"_deed, 1});
  if (!row.Liveness) return;
  book.liveness += row.Liveness;
  book.weekLiveness += row.Liveness;
  s_liveness_getliveness(me);
}

// Whoever has used the tries of the day would wait for the next one.
void CountWinsOfToday(Account& me, Quest& quest) {
  for (const StageRow& row : StageRow::kTable) {
    if (const int wins = TriesTaken(me, row)) Count(me, quest, "通关", row.id, wins);
  }
}

Quest* FindQuest(Account& me, int TaskId) {
  std::map<int, Quest>& open = me.State<QuestBook>().open;
  const auto quest = open.find(TaskId);
  return quest == open.end() ? nullptr : &quest->second;
}

void s_task_get_tasklist_bytype(Account& me, int TaskType) {
  BeginDay(me);
  const QuestBook& book = me.State<QuestBook>();
  if (TaskType == TASK_TYPE_LOOP) me.Send("c_loop_task_info"_n, {book.ring, book.step});
  Table infos, finished;
  for (const auto& [id, quest] : book.open) {
    if (quest.row->TaskType == TaskType) infos.Push(quest.Info());
  }
  for (const int id : book.finished) finished.Push(id);
  me.Send("c_task_info"_n, {infos, finished});
}

void s_task_accept(Account& me, int TaskId) {
  Quest* const quest = FindQuest(me, TaskId);
  if (!quest || quest->status != TASK_STATUS_ACC) return me.Refuse();
  quest->status = TASK_STATUS_HAS;
  TellQuest(me, *quest);
  CountWhatIsDone(me, *quest);
  if (quest->row->TaskType == TASK_TYPE_MAIN) CountWinsOfToday(me, *quest);
}

void s_task_submit(Account& me, int TaskId) {
  Quest* const quest = FindQuest(me, TaskId);
  if (!quest) return me.Refuse();
  if (!HandIn(me, *quest)) return;
  Finish(me, *quest);
  OfferMain(me);
  OfferLoop(me);
}

void s_task_chat(Account& me, int TaskId, int NpcId) {
  Quest* const quest = FindQuest(me, TaskId);
  if (!quest || quest->status != TASK_STATUS_HAS) return me.Refuse();
  Count(me, *quest, "对话", NpcId, 1);
}

void s_task_collect(Account& me, int TaskId, int CondId) {
  Quest* const quest = FindQuest(me, TaskId);
  if (!quest || quest->status != TASK_STATUS_HAS) return me.Refuse();
  Count(me, *quest, "师门采集", CondId, 1);
}

// Whoever is greeted turns round and answers, and everybody there sees it.
void GreetBack(Account& me, int NpcId) {
  const Value npc = me.IsInCity() ? me.Town()->FindNpc(NpcId) : Value();
  if (!npc) return;
  const auto placeOf = [](const Value& object) {
    return Vec3{object["X"_n].Number(), 0, object["Y"_n].Number()};
  };
  const double yaw = wire::Milli(math::Point2Rotation(placeOf(me.role), placeOf(npc)));
  const Table turned{{"key", "Angle"}, {"value", Value(yaw).ToText()}};
  me.Town()->Tell("c_change_string"_n, {npc["Uid"_n], Table::List({turned})});
  me.Town()->Tell("c_nobj_playaction"_n, {npc["Uid"_n], "npc_show01", 0});
}

// What happens in the city is known to its client alone.
void s_task_sync_info(Account& me, int TaskId, const std::string& CondType, const Table& Args) {
  Quest* const quest = FindQuest(me, TaskId);
  if (!quest || (CondType != "NPC互动" && CondType != "场景互动")) return me.Refuse();
  const int before = quest->status;
  Count(me, *quest, CondType, Args[1].Int(), kAll);
  if (CondType == "NPC互动" && quest->status != before) GreetBack(me, Args[1].Int());
  me.Send("c_task_sync_info"_n, {TaskId});
}

}  // namespace

void CountForQuests(Account& me, std::string_view condition, int id, int count) {
  me.server.Raise(me, DeedDone{condition, count, id});
}

bool IsMetBy(const QuestRow::Target& target, std::string_view condition, int id) {
  if (target.Type != condition) return false;
  if (target.Id) return target.Id == id;
  return condition != "通关" || target.StageType <= STAGE_NORMAL_TYPE ||
         StageRow::kTable.At(id).type == target.StageType;
}

int CountFinishedQuests(Account& me) {
  return static_cast<int>(me.State<QuestBook>().finished.size());
}

bool HasFinishedQuest(Account& me, int id) { return me.State<QuestBook>().finished.contains(id); }

void AnswerQuests(PracticeServer& server) {
  ANSWER(s_task_get_tasklist_bytype);
  ANSWER(s_task_accept);
  ANSWER(s_task_submit);
  ANSWER(s_task_chat);
  ANSWER(s_task_collect);
  ANSWER(s_task_sync_info);
  ANSWER(s_liveness_getliveness);
  ANSWER(s_liveness_give);
  server.OnLogin([](Account& me) {
    // A later package may ask for more or less.
    for (auto& [id, quest] : me.State<QuestBook>().open) {
      quest.done.resize(quest.row->Cond.size());
      if (quest.status == TASK_STATUS_HAS && quest.IsMet()) quest.status = TASK_STATUS_SUB;
    }
    OfferMain(me);
    s_liveness_getliveness(me);
  });
  server.On<DayBegan>([](Account& me, const DayBegan&) {
    for (const int type : {TASK_TYPE_LOOP, TASK_TYPE_DAILY}) s_task_get_tasklist_bytype(me, type);
    s_liveness_getliveness(me);
  });
  server.On<DeedDone>([](Account& me, const DeedDone& deed) {
    // Behind the last step to the top there is no other that a quest could wait for.
    const int count = IsAllDone(me, deed.what) ? kAll : deed.count;
    for (auto& [id, quest] : me.State<QuestBook>().open) {
      Count(me, quest, deed.what, deed.id, count);
    }
  });
  server.On<BossSeenFelled>([](Account& me, const BossSeenFelled&) {
    for (auto& [id, quest] : me.State<QuestBook>().open) Count(me, quest, kGuildBoss, 0, kAll);
  });
  server.On<StageWon>(
      [](Account& me, const StageWon& won) { CountForQuests(me, "通关"_deed, won.stage.id); });
  server.On<StageSwept>([](Account& me, const StageSwept& swept) {
    CountForQuests(me, "通关"_deed, swept.stage.id, swept.times);
  });
  server.On<LevelRose>([](Account& me, const LevelRose&) {
    OfferMain(me);
    OfferDaily(me);
  });
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { OfferLoop(me); });
}
