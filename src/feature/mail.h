#pragma once

#include <map>
#include <vector>

#include "base/module.h"
#include "core/table.h"

class clsCompBaseUI;

// The hero's mailbox, as far as the server has told it: pages of titles, and the details of the
// mails that were opened. Badges hear "MAIL_NEW_UPDATE" and "MAIL_REWARD_UPDATE" on EventMgr().
class clsMailDataMgr : public Module {
 public:
  clsMailDataMgr();

  int GetNewCount() const { return told.NewCount; }
  int GetRewardMailCount() const { return told.RewardMailCount; }
  void ClearData() override { told = {}; }

 private:
  void ReqPage(int Page);
  void UpdateMailList(int Page, int Count, const Table& MailInfos);
  void UpdateMailReward(double MailUid);
  void UpdateNewMailCount(int Count);
  void UpdateRewardMailCount(int Count);
  void DelMails(const std::vector<double>& MailUids);
  void StartAnew();  // the whole list may have changed
  int CountPages();

  void FillView(clsCompBaseUI& view);
  void ShowList(clsCompBaseUI& view);
  void ShowMail(clsCompBaseUI& view);

  struct Told {
    std::map<double, Table> mails;             // by uid
    std::map<int, std::vector<double>> pages;  // uids
    int TotalNum = 0, NewCount = 0, RewardMailCount = 0;
    int page = 1;
    double chosen = 0;  // uid
  } told;
};

clsMailDataMgr& MailDataMgr();
