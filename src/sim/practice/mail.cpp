// A mailbox that begins with the mails of setting/practice.

#include <algorithm>
#include <cmath>

#include "core/tableTools.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kMailsPerPage = 10;
constexpr int kNothingToTake = 1241, kNothingRead = 1242;  // in feedback_cfg

struct MailBox {
  LASTS(MailBox, mails)

  MailBox() {
    for (const auto& [place, sample] : PracticeServer::Cfg()["Mails"_n]) {
      Table mail = table::clone(sample);
      mail.Set("MailUid"_n, place);
      mail.Set("SendTime"_n, PracticeServer::Now());
      mail.Set("Status"_n, 0);
      mail.Set("HasReward"_n, mail["Reward"_n] ? 1 : 0);
      mails.push_back(mail);
    }
  }

  Table* Find(double uid) {
    const auto mail =
        std::ranges::find(mails, Value(uid), [](const Table& m) { return m["MailUid"_n]; });
    return mail == mails.end() ? nullptr : &*mail;
  }
  int Count(const char* field, int value) const {
    return static_cast<int>(
        std::ranges::count(mails, Value(value), [&](const Table& mail) { return mail[field]; }));
  }

  std::vector<Table> mails;
};

// The days that a mail is there count from its arrival, or from when its reward was taken.
int DaysLeft(Table& mail) {
  constexpr double kDay = 86400, kUsual = 30;
  const double now = PracticeServer::Now();
  mail.Set("Since"_n, std::min(mail["Since"_n].Number(now), now));
  const double passed = std::floor((now - mail["Since"_n].Number()) / kDay);
  return static_cast<int>(mail["SurplusDay"_n].Number(kUsual) - passed);
}

MailBox& BoxOf(Caller& me) {
  MailBox& box = me.State<MailBox>();
  std::erase_if(box.mails, [](Table& mail) { return DaysLeft(mail) <= 0; });
  return box;
}

void TellCounts(Caller& me) {
  const MailBox& box = BoxOf(me);
  me.Send("c_new_mail_list"_n, {box.Count("Status", 0)});
  me.Send("c_get_reward_mail_count"_n, {box.Count("HasReward", 1)});
}

void s_get_mail_list(Caller& me, int Page) {
  const std::vector<Table>& mails = BoxOf(me).mails;
  Table page;
  for (Table mail : PageOf(mails, Page, kMailsPerPage)) {
    const int left = DaysLeft(mail);
    mail = table::clone(mail);
    mail.Set("SurplusDay"_n, left);
    page.Push(mail);
  }
  me.Send("c_get_mail_list"_n, {Page, mails.size(), page});
}

void s_get_mail_info(Caller& me, double MailUid) {
  Table* const mail = BoxOf(me).Find(MailUid);
  if (!mail) return me.Refuse();
  me.Send("c_get_mail_info"_n, {*mail});
  if ((*mail)["HasReward"_n] == 1) return;
  mail->Set("Status"_n, 1);
  TellCounts(me);
}

// Gives the rewards of one mail. False if there are none.
bool Take(Caller& me, Table& mail) {
  if (mail["HasReward"_n] != 1) return false;
  for (const auto& [place, item] : mail["Reward"_n]) {
    me.Give(item["ItemId"_n].Int(), item["Count"_n].Number());
  }
  constexpr int kDaysLeft = 7;  // its client knows that
  mail.Set("HasReward"_n, 0);
  mail.Set("Status"_n, 1);
  mail.Set("SurplusDay"_n, kDaysLeft);
  mail.Set("Since"_n, PracticeServer::Now());
  return true;
}

void s_get_mail_reward(Caller& me, double MailUid) {
  Table* const mail = BoxOf(me).Find(MailUid);
  if (!mail || !Take(me, *mail)) return me.Refuse(kNothingToTake);
  me.Send("c_get_mail_reward"_n, {MailUid});
  TellCounts(me);
}

void s_quickly_get_mail_reward(Caller& me) {
  Table rewards;
  int count = 0;
  for (Table& mail : BoxOf(me).mails) {
    if (!Take(me, mail)) continue;
    ++count;
    table::insert_ex(rewards, mail["Reward"_n].AsTable());
  }
  if (!count) return me.Refuse(kNothingToTake);
  me.Send("c_quickly_get_mail_reward"_n, {count, rewards});
  TellCounts(me);
}

// Unread mails and those with a reward stay, unless one is chosen by itself.
void s_delete_mails(Caller& me, const std::vector<double>& MailUids) {
  Table gone;
  for (const double uid : MailUids) {
    if (std::erase_if(BoxOf(me).mails,
                      [&](const Table& mail) { return mail["MailUid"_n] == uid; })) {
      gone.Push(uid);
    }
  }
  if (gone.Empty()) return me.Refuse();
  me.Send("c_delete_mails"_n, {gone});
  TellCounts(me);
}

void s_quickly_delete_mails(Caller& me) {
  const auto count =
      std::erase_if(BoxOf(me).mails, [](const Table& mail) { return mail["Status"_n] == 1; });
  if (!count) return me.Refuse(kNothingRead);
  me.Send("c_quickly_delete_mails"_n, {count});
}

}  // namespace

void AnswerMail(PracticeServer& server) {
  ANSWER(s_get_mail_list);
  ANSWER(s_get_mail_info);
  ANSWER(s_get_mail_reward);
  ANSWER(s_quickly_get_mail_reward);
  ANSWER(s_delete_mails);
  ANSWER(s_quickly_delete_mails);
  server.Answer("s_get_reward_mail_count", TellCounts);
  server.OnLogin(TellCounts);
  server.On<DayBegan>([](Caller& me, const DayBegan&) { TellCounts(me); });
}
