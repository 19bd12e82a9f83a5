// A mailbox that begins with the mails of setting/practice.

#include <algorithm>

#include "core/tableTools.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kMailsPerPage = 10;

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

void TellCounts(Caller& me) {
  const MailBox& box = me.State<MailBox>();
  me.Send("c_new_mail_list"_n, {box.Count("Status", 0)});
  me.Send("c_get_reward_mail_count"_n, {box.Count("HasReward", 1)});
}

void s_get_mail_list(Caller& me, int Page) {
  const std::vector<Table>& mails = me.State<MailBox>().mails;
  Table page;
  for (const Table& mail : PageOf(mails, Page, kMailsPerPage)) page.Push(mail);
  me.Send("c_get_mail_list"_n, {Page, mails.size(), page});
}

void s_get_mail_info(Caller& me, double MailUid) {
  Table* const mail = me.State<MailBox>().Find(MailUid);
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
  mail.Set("HasReward"_n, 0);
  mail.Set("Status"_n, 1);
  return true;
}

void s_get_mail_reward(Caller& me, double MailUid) {
  Table* const mail = me.State<MailBox>().Find(MailUid);
  if (!mail || !Take(me, *mail)) return me.Refuse();
  me.Send("c_get_mail_reward"_n, {MailUid});
  TellCounts(me);
}

void s_quickly_get_mail_reward(Caller& me) {
  Table rewards;
  int count = 0;
  for (Table& mail : me.State<MailBox>().mails) {
    if (!Take(me, mail)) continue;
    ++count;
    table::insert_ex(rewards, mail["Reward"_n].AsTable());
  }
  if (!count) return me.Refuse();
  me.Send("c_quickly_get_mail_reward"_n, {count, rewards});
  TellCounts(me);
}

// Unread mails and those with a reward stay, unless one is chosen by itself.
void s_delete_mails(Caller& me, const std::vector<double>& MailUids) {
  Table gone;
  for (const double uid : MailUids) {
    if (std::erase_if(me.State<MailBox>().mails,
                      [&](const Table& mail) { return mail["MailUid"_n] == uid; })) {
      gone.Push(uid);
    }
  }
  if (gone.Empty()) return me.Refuse();
  me.Send("c_delete_mails"_n, {gone});
  TellCounts(me);
}

void s_quickly_delete_mails(Caller& me) {
  const auto count = std::erase_if(me.State<MailBox>().mails,
                                   [](const Table& mail) { return mail["Status"_n] == 1; });
  if (!count) return me.Refuse();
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
}
