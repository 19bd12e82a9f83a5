// A mailbox that begins with the mails of setting/practice.

#include "sim/practice/mail.h"

#include <algorithm>
#include <optional>

#include "base/timeMgr.h"
#include "core/tableTools.h"
#include "sim/practice/clock.h"
#include "sim/practice/rewards.h"

namespace {

constexpr int kMailsPerPage = 10;
constexpr int kNothingToTake = 1241, kNothingRead = 1242;  // in feedback_cfg

struct MailBox {
  LASTS(MailBox, mails)

  MailBox() {
    for (const auto& [place, sample] : PracticeServer::Cfg()["Mails"_n]) Add(sample);
  }

  void Add(const Value& sample) {
    double last = 0;
    for (const Table& mail : mails) last = std::max(last, mail["MailUid"_n].Number());
    Table mail = table::clone(sample);
    mail.Set("MailUid"_n, last + 1);
    mail.Set("SendTime"_n, PracticeServer::Now());
    mail.Set("Status"_n, 0);
    mail.Set("HasReward"_n, mail["Reward"_n] ? 1 : 0);
    mails.push_back(mail);
  }

  std::vector<Table> mails;
};

// The game days that a mail is there count from its arrival, or from when its reward was taken.
// Until then it stays.
int DaysLeft(const Table& mail) {
  constexpr double kUsual = 30;
  const Value& since = mail["Since"_n] ? mail["Since"_n] : mail["SendTime"_n];
  const int first = TimeMgr().GameDay(Happened(since.Number()));
  const double left = mail["SurplusDay"_n].Number(kUsual) - (PracticeServer::Today() - first);
  return Value(mail["HasReward"_n] == 1 ? std::max(left, 1.0) : left).Int();
}

std::vector<Table>& MailsOf(Account& me) {
  std::vector<Table>& all = me.State<MailBox>().mails;
  std::erase_if(all, [](const Table& mail) { return DaysLeft(mail) <= 0; });
  return all;
}

Table* FindMail(Account& me, double uid) {
  for (Table& mail : MailsOf(me)) {
    if (mail["MailUid"_n] == uid) return &mail;
  }
  return nullptr;
}

void TellCounts(Account& me) {
  int unread = 0, rewards = 0;
  for (const Table& mail : MailsOf(me)) {
    unread += mail["Status"_n] == 0;
    rewards += mail["HasReward"_n] == 1;
  }
  me.Send("c_new_mail_list"_n, {unread});
  me.Send("c_get_reward_mail_count"_n, {rewards});
}

// The newest first, or what its dot tells of would be pages away.
void s_get_mail_list(Account& me, int Page) {
  const std::vector<Table>& mails = MailsOf(me);
  const std::vector<Table> newest(mails.rbegin(), mails.rend());
  Table page;
  for (const Table& mail : PageOf(newest, Page, kMailsPerPage)) {
    Table shown = table::clone(mail);
    shown.Set("SurplusDay"_n, DaysLeft(mail));
    page.Push(shown);
  }
  me.Send("c_get_mail_list"_n, {Page, mails.size(), page});
}

void s_get_mail_info(Account& me, double MailUid) {
  Table* const mail = FindMail(me, MailUid);
  if (!mail) return me.Refuse();
  me.Send("c_get_mail_info"_n, {*mail});
  if ((*mail)["HasReward"_n] == 1) return;
  mail->Set("Status"_n, 1);
  TellCounts(me);
}

// Takes out what lies in one mail, if there is something. It is given once no mail is held any
// more, as it may bring another one.
std::optional<Rewards> TakeOut(Table& mail) {
  if (mail["HasReward"_n] != 1) return {};
  constexpr int kDaysLeft = 7;  // its client knows that
  mail.Set("HasReward"_n, 0);
  mail.Set("Status"_n, 1);
  mail.Set("SurplusDay"_n, kDaysLeft);
  mail.Set("Since"_n, PracticeServer::Now());
  return RewardsOf(mail["Reward"_n]);
}

void s_get_mail_reward(Account& me, double MailUid) {
  Table* const mail = FindMail(me, MailUid);
  const std::optional<Rewards> rewards = mail ? TakeOut(*mail) : std::nullopt;
  if (!rewards) return me.Refuse(kNothingToTake);
  GiveWon(me, *rewards);
  me.Send("c_get_mail_reward"_n, {MailUid});
  TellCounts(me);
}

// What many of them hold counts together: the answer has no room for each.
void s_quickly_get_mail_reward(Account& me) {
  Rewards all;
  int count = 0;
  for (Table& mail : MailsOf(me)) {
    const std::optional<Rewards> rewards = TakeOut(mail);
    if (!rewards) continue;
    ++count;
    std::ranges::copy(*rewards, std::back_inserter(all));
  }
  if (!count) return me.Refuse(kNothingToTake);
  GiveWon(me, all);
  std::map<int, double> sums;
  for (const Reward& reward : all) sums[reward.item.Int()] += reward.Amount;
  Table rewards;
  for (const auto& [item, amount] : sums) {
    rewards.Push(Table{{"ItemId", item}, {"Count", amount}});
  }
  me.Send("c_quickly_get_mail_reward"_n, {count, rewards});
  TellCounts(me);
}

// Unread mails and those with a reward stay, unless one is chosen by itself.
void s_delete_mails(Account& me, const std::vector<double>& MailUids) {
  Table gone;
  for (const double uid : MailUids) {
    if (!FindMail(me, uid)) continue;
    std::erase_if(me.State<MailBox>().mails,
                  [&](const Table& mail) { return mail["MailUid"_n] == uid; });
    gone.Push(uid);
  }
  if (gone.Empty()) return me.Refuse();
  me.Send("c_delete_mails"_n, {gone});
  TellCounts(me);
}

void s_quickly_delete_mails(Account& me) {
  const auto count = std::erase_if(me.State<MailBox>().mails,
                                   [](const Table& mail) { return mail["Status"_n] == 1; });
  if (!count) return me.Refuse(kNothingRead);
  me.Send("c_quickly_delete_mails"_n, {count});
}

void Post(Account& me, Name MailID, const Value& what, const Table& rewards) {
  Table mail = table::clone(PracticeServer::Cfg()["RewardMails"_n][MailID].AsTable());
  mail.Set("TitleParams"_n, Table::List({what}));
  mail.Set("ContentParams"_n, Table::List({what}));
  if (!rewards.Empty()) mail.Set("Reward"_n, rewards);
  me.State<MailBox>().Add(mail);
}

}  // namespace

void SendMail(Account& me, Name MailID, const Value& what) {
  Post(me, MailID, what, {});
  TellCounts(me);
}

void SendRewards(Account& me, Name MailID, const Value& what, const Rewards& rewards) {
  constexpr std::size_t kMostInOne = 8;  // that its window has room for
  std::map<int, double> sums;
  for (const Reward& reward : rewards) sums[reward.item.Int()] += reward.Amount;
  Table list;
  for (const auto& [item, count] : sums) {
    list.Push(Table{{"ItemId", item}, {"Count", count}});
    if (list.Count() < kMostInOne && item != sums.rbegin()->first) continue;
    Post(me, MailID, what, std::exchange(list, {}));
  }
  TellCounts(me);
}

void AnswerMail(PracticeServer& server) {
  ANSWER(s_get_mail_list);
  ANSWER(s_get_mail_info);
  ANSWER(s_get_mail_reward);
  ANSWER(s_quickly_get_mail_reward);
  ANSWER(s_delete_mails);
  ANSWER(s_quickly_delete_mails);
  server.Answer("s_get_reward_mail_count", TellCounts);
  server.Tells(TellCounts);
}
