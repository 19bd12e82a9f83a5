#include "feature/guild/wishes.h"

#include <algorithm>

#include "base/client.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/guild/guild.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/widget/fontStyle.h"

const OneRow<GuildWishRules> GuildWishRules::kTable("setting/guild_cfg", "WISH");

void GuildWishRules::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Num, Gifts);
  in.Field("Reward", Gift);
}

GuildWishes::Wish::Wish(const Value& record)
    : Uid(record["Uid"_n]),
      Name(record["Name"_n].Text()),
      ChipId(record["ChipId"_n].Int()),
      Num(record["Num"_n].Int()) {}

GuildWishes& guildWishes() { return Client::Current().Get<GuildWishes>(); }

void AddGuildWishes(Client& client) { client.Add<GuildWishes>(); }

GuildWishes::GuildWishes() {
  clsForMaker& on = for_maker();
  const auto prompt = [](const char* text) {
    MessageMgr().ShowMessage(text, clsMessageMgr::kToast);
  };
  on.Install("c_guild_wish_request", [=, this](int Flag, const std::vector<Wish>& MInfo) {
    if (Flag == 0) prompt("今天您已经祈愿过啦！");
    told.mayWish = Flag == 1;
    told.choices = told.mayWish ? MInfo : std::vector<Wish>();
  });
  on.Install("c_guild_do_wish_request",
             [=, this](int CanWish, int Type, int /*Chipid*/, int /*Chipnum*/) {
               told.mayWish = CanWish == 1;
               if (!told.mayWish) told.choices.clear();
               if (Type == 1) prompt("成功发布心愿");
             });
  on.Install("c_guild_give_wish", [](int Flag, int RewardId, double RewardCount) {
    if (Flag == 1) AddRewardPopup({Reward(RewardId, RewardCount)});
  });
  on.Install("c_guild_wish_donate_records",
             [this](int Type, const std::vector<Wish>& MInfo) { told.records[Type] = MInfo; });
  KEEP(c_guild_show_wish_list, told.wishes);
  KEEP(c_guild_wish_window_list, told.TotalNew, told.HasChipNum, std::ignore, told.WindowList);
  RedDotMgr().Answer(85, [this] { return OwnGuildUid() != 0 && told.TotalNew != 0; });
}

// The hero's own comes first, and what he may choose from; then what he can give.
std::vector<Goal> GuildWishes::List() const {
  std::vector<Goal> goals;
  AddOwn(goals);
  const GuildWishRules& rules = *GuildWishRules::kTable;
  for (const Wish& wish : told.wishes) {
    if (wish.Uid == UserMgr().HEROUID || !wish.ChipId) continue;
    const double own = bag().GetItemAmountByItemId(wish.ChipId.Int());
    goals.push_back({.text = text::Format("%s想要%s", {PlainText(wish.Name), wish.ChipId->name}),
                     .rewards = {rules.Gift},
                     .state = own > 0 ? Goal::kReady : Goal::kOpen,
                     .claim = Claims("s_guild_give_wish", {wish.Uid, wish.ChipId.Int()}),
                     .action = "赠送",
                     .isQuiet = true,
                     .note = text::Format("还差%d个，我有%d个", {wish.Num, own})});
  }
  AddRecords(goals, kGot);
  AddRecords(goals, kGiven);
  return goals;
}

void GuildWishes::AddOwn(std::vector<Goal>& goals) const {
  const auto own = std::ranges::find(told.wishes, UserMgr().HEROUID, &Wish::Uid);
  const bool hasWish = own != told.wishes.end() && own->ChipId;
  std::string givers;
  for (const Wish& gift : told.WindowList) {
    if (givers.find(gift.Name) == givers.npos) givers += (givers.empty() ? "" : "、") + gift.Name;
  }
  const std::string news =
      givers.empty() ? "公会成员会送来伙伴碎片" : PlainText(givers) + "送来了碎片";
  goals.push_back({.text = hasWish ? "我的心愿：" + own->ChipId->name : "每天可以许一个心愿",
                   .have = 1.0 * told.HasChipNum,
                   .need = hasWish ? 1.0 * told.HasChipNum + own->Num : 0,
                   .state = Goal::kReady,
                   .claim = told.mayWish ? Claims("s_guild_wish_request") : Closure<void()>(),
                   .action = "祈愿",
                   .isQuiet = true,
                   .note = told.mayWish ? news : news + "，明天可以再祈愿"});
  for (const Wish& choice : told.choices) {
    goals.push_back({.text = choice.ChipId ? choice.ChipId->name : "",
                     .rewards = {Reward(choice.ChipId.Int(), choice.Num)},
                     .state = Goal::kReady,
                     .claim = Claims("s_guild_do_wish_request", {choice.ChipId.Int()}),
                     .action = "许愿",
                     .isQuiet = true});
  }
}

void GuildWishes::AddRecords(std::vector<Goal>& goals, RecordType type) const {
  const auto records = told.records.find(type);
  if (records == told.records.end()) return;
  for (const Wish& gift : records->second) {
    if (!gift.ChipId) continue;
    goals.push_back({.text = text::Format(type == kGot ? "%s送来%s" : "送给%s%s",
                                          {PlainText(gift.Name), gift.ChipId->name}),
                     .state = Goal::kTaken,
                     .done = type == kGot ? "已收到" : "已送出"});
  }
}
