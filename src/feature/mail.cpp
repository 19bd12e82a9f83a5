#include "feature/mail.h"

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/goals.h"
#include "feature/tabs.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/messageMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

enum Status { kUnread, kDone };

struct MailTextRow {
  static const RowTable<MailTextRow> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, Title, Content); }

  std::string Title, Content;  // formats
};

const RowTable<MailTextRow> MailTextRow::kTable("setting/mail_text_cfg");

// One of our texts, with what others have written in its places.
std::string Filled(const std::string& text, const Value& params) {
  std::vector<Value> plain;
  for (const auto& [place, param] : params) plain.push_back(PlainText(param.ToText()));
  return text::Format(text, Args(plain));
}

void PopUp(const Value& list) { AddRewardPopup(UpdateNumByVip(RewardsOf(list))); }

}  // namespace

clsMailDataMgr& MailDataMgr() { return Client::Current().Get<clsMailDataMgr>(); }

void AddMail(Client& client) { client.Add<clsMailDataMgr>(); }

clsMailDataMgr::clsMailDataMgr() {
  clsForMaker& on = for_maker();
  on.Install("c_new_mail_list", [this](int Count) { UpdateNewMailCount(Count); });
  on.Install("c_get_reward_mail_count", [this](int Count) { UpdateRewardMailCount(Count); });
  on.Install("c_get_mail_list", [this](int Page, int Count, const Table& MailInfos) {
    UpdateMailList(Page, Count, MailInfos);
  });
  on.Install("c_get_mail_info", [this](const Table& MailInfo) {
    const auto mail = told.mails.find(MailInfo["MailUid"_n].Number());
    if (mail == told.mails.end()) return;
    mail->second = table::add(mail->second, MailInfo);
    if (mail->second["HasReward"_n] == 0) mail->second.Set("Status"_n, +kDone);  // it has been read
    EventMgr().DispatchEvent("MAIL_NEW_UPDATE"_n);
  });
  on.Install("c_get_mail_reward", [this](double MailUid) { UpdateMailReward(MailUid); });
  on.Install("c_delete_mails", [this](const std::vector<double>& MailUids) { DelMails(MailUids); });
  on.Install("c_quickly_delete_mails", [this](int /*Count*/) {
    StartAnew();
    MessageMgr().ShowMessage("邮件删除成功！", clsMessageMgr::kToast);
  });
  on.Install("c_quickly_get_mail_reward", [this](int Count, const Table& RewardList) {
    UpdateRewardMailCount(told.RewardMailCount - Count);
    StartAnew();
    PopUp(RewardList);
  });
  RedDotMgr().Answer(71, [this] { return told.NewCount; });
  uiMgr().Offer("MailView"_n, "mail/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
}

// ---- What the server tells

void clsMailDataMgr::StartAnew() {
  told.mails.clear();
  told.pages.clear();
  told.chosen = 0;
  ReqPage(1);
  EventMgr().DispatchEvent("MAIL_NEW_UPDATE"_n);
}

void clsMailDataMgr::ReqPage(int Page) {
  networkMgr().SendPto("s_get_mail_list"_n, {"c_get_mail_list"_n}, {}, {Page});
}

void clsMailDataMgr::UpdateMailList(int Page, int Count, const Table& MailInfos) {
  told.TotalNum = Count;
  told.page = Page;
  std::vector<double>& uids = told.pages[Page];
  uids.clear();
  for (const auto& [place, mail] : MailInfos) {
    uids.push_back(mail["MailUid"_n].Number());
    Table& known = told.mails[uids.back()];
    known = table::add(mail, known);  // its details are not told anew
  }
}

void clsMailDataMgr::UpdateNewMailCount(int Count) {
  const bool hasCome = Count > told.NewCount;
  told.NewCount = std::max(Count, 0);
  if (hasCome && uiMgr().IsUiShow("MailView"_n))
    for_caller().Send("s_get_mail_list"_n, {told.page});
  EventMgr().DispatchEvent("MAIL_NEW_UPDATE"_n);
}

void clsMailDataMgr::UpdateRewardMailCount(int Count) {
  told.RewardMailCount = std::max(Count, 0);
  EventMgr().DispatchEvent("MAIL_REWARD_UPDATE"_n);
}

void clsMailDataMgr::UpdateMailReward(double MailUid) {
  constexpr int kDaysLeft = 7;
  const auto found = told.mails.find(MailUid);
  if (found == told.mails.end() || found->second["Status"_n] != +kUnread) return;
  Table& mail = found->second;
  mail.Set("HasReward"_n, 0);
  mail.Set("Status"_n, +kDone);
  mail.Set("SurplusDay"_n, kDaysLeft);
  UpdateRewardMailCount(told.RewardMailCount - 1);
  EventMgr().DispatchEvent("MAIL_NEW_UPDATE"_n);
  PopUp(mail["Reward"_n]);
}

void clsMailDataMgr::DelMails(const std::vector<double>& MailUids) {
  for (const double uid : MailUids) {
    if (!told.mails.erase(uid)) continue;
    --told.TotalNum;
    for (auto& [page, uids] : told.pages) std::erase(uids, uid);
  }
  ReqPage(std::min(told.page, CountPages()));  // later ones have moved up
  EventMgr().DispatchEvent("MAIL_NEW_UPDATE"_n);
}

// ---- The window

void clsMailDataMgr::FillView(clsCompBaseUI& view) {
  const auto send = [](Name request, Name reply) {
    return [=] { networkMgr().SendPto(request, {reply}); };
  };
  view.OnClick("TakeAllBtn"_n, send("s_quickly_get_mail_reward"_n, "c_quickly_get_mail_reward"_n));
  view.OnClick("DelAllBtn"_n, send("s_quickly_delete_mails"_n, "c_quickly_delete_mails"_n));
  view.OnClick("TakeBtn"_n, [this] {
    networkMgr().SendPto("s_get_mail_reward"_n, {"c_get_mail_reward"_n}, {}, {told.chosen});
  });
  view.OnClick("DelBtn"_n, [this] {
    networkMgr().SendPto("s_delete_mails"_n, {"c_delete_mails"_n}, {},
                         {Table::List({told.chosen})});
  });
  view.Follow({"c_get_mail_list"_n, "c_get_mail_info"_n, "c_get_mail_reward"_n, "c_delete_mails"_n},
              [this, &view] { ShowList(view); });
  view.Follow(EventMgr(), {"MAIL_REWARD_UPDATE"_n}, [this, &view] {
    const int count = told.RewardMailCount;
    view.SetText("GiftsLab"_n, count ? text::Format("%d封有附件", {count}) : "");
  });
  view.Follow({"ChangeDayNum"_n}, [this] { StartAnew(); });  // each has a day less then
}

int clsMailDataMgr::CountPages() {
  const int perPage = std::max(static_cast<int>(told.pages[1].size()), 1);
  return std::max((told.TotalNum + perPage - 1) / perPage, 1);
}

void clsMailDataMgr::ShowList(clsCompBaseUI& view) {
  Table rows;
  for (const double uid : told.pages[told.page]) {
    Table row = table::clone(told.mails[uid]);
    const MailTextRow* const text = MailTextRow::kTable.Find(row["TextId"_n]);
    row.Set("Title"_n, text ? Filled(text->Title, row["TitleParams"_n]) : "");
    rows.Push(row);
  }
  view.TurnList("List"_n, told.page);
  view.FillList("List"_n, "mail/row", rows, [this, &view](clsCompBaseUI& item, const Value& row) {
    item.Show("GiftMark"_n, row["HasReward"_n].Number() != 0);
    item.Show("Mark"_n, row["Status"_n] == +kUnread);
    const double uid = row["MailUid"_n].Number();
    item.Comp<CheckButton>("Btn"_n).SetCheck(uid == told.chosen);
    item.OnClick("Btn"_n, [this, &view, uid] {
      told.chosen = uid;
      if (!told.mails[uid]["SenderName"_n]) {  // it comes with the details
        networkMgr().SendPto("s_get_mail_info"_n, {"c_get_mail_info"_n}, {}, {uid});
      }
      ShowList(view);
    });
  });
  ShowPaging(view, told.page, CountPages(), [this](int page) { ReqPage(page); });
  ShowMail(view);
}

void clsMailDataMgr::ShowMail(clsCompBaseUI& view) {
  const auto found = told.mails.find(told.chosen);
  Table mail = found != told.mails.end() ? table::clone(found->second) : Table();
  const MailTextRow* const text = MailTextRow::kTable.Find(mail["TextId"_n]);
  mail.Set("Title"_n, text ? Filled(text->Title, mail["TitleParams"_n]) : "");
  mail.Set("Content"_n, text ? Filled(text->Content, mail["ContentParams"_n]) : "");
  mail.Set("Sent"_n, DayAndTime(mail["SendTime"_n].Number()));
  mail.Set("Rewards"_n, NamesOf(RewardsOf(mail["Reward"_n]), 3));
  view.FillTexts(mail);
  const bool isOpen = static_cast<bool>(mail["SenderName"_n]);
  view.Show("Details"_n, isOpen);
  view.Show("ChooseLab"_n, told.TotalNum > 0 && !isOpen);
  const bool hasReward = mail["HasReward"_n].Number() != 0;
  view.Show("TakeBtn"_n, hasReward);
  view.Show("DelBtn"_n, !hasReward);  // it would be lost
}
