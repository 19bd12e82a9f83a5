/*
 * Puts two windows on one card layout, for another player and for the hero. Both are filled by the
 * same function, which goes through a table of labelled fields and takes the values from the
 * cached data about the player. The windows follow the answer's message first and ask for the data
 * after that, so the card is filled again when news comes.
 */
#include "base/client.h"
#include "base/row/rowReader.h"
#include "feature/chat/chat.h"
#include "feature/friend/friend.h"
#include "link/networkMgr.h"
#include "record/seeInfoMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

// What a player's card tells of him.
struct PlayerShowRow {
  static const RowTable<PlayerShowRow> kTable;
  void Read(RowReader& in) { REQUIRED_FIELDS(in, Type, Field); }

  std::string Type;  // the label
  // The key under which the value is looked up in the player's cached data.
  Name Field;
};

const RowTable<PlayerShowRow> PlayerShowRow::kTable("setting/player_show_info_cfg", "BASE_INFO");

void FillPlayerInfo(clsCompBaseUI& view, const Value& uid) {
  const Value info = PlayerSeeInfoDataMgr().GetAllPlayerSeeInfoData(uid)["PageCache"_n];
  Table rows;
  for (const PlayerShowRow& row : PlayerShowRow::kTable) {
    // A field without a value gets no line at all, while an empty text still gets one and reads
    // "无".
    if (const Value& value = info[row.Field]) {
      rows.Push(Table{{"Type", row.Type}, {"Value", value == "" ? "无" : value}});
    }
  }
  view.FillList("List"_n, "friend/info", rows);
  // Without any line, or on the hero's own card, there is nobody to act on, so the buttons stay
  // hidden.
  view.Show("Acts"_n, !rows.Empty() && uid != UserMgr().HEROUID);
  view.Show("ApplyBtn"_n, !FriendMgr().IsFriend(uid));
  view.OnClick("TalkBtn"_n,
               [uid, name = info["Name"_n].ToText()] { ChatMgr().OpenPrivate(uid, name); });
}

}  // namespace

// The card of another player, opened with his uid, and the hero's own.
void AddPlayerInfo(Client&) {
  uiMgr().Offer("PlayerInfoView"_n, "friend/playerInfo",
                [](clsCompBaseUI& view, const Args& params) {
                  const Value uid = params[0];
                  view.OnClick("PageBtn"_n, [uid] { ShowPlayerView({uid}); });
                  view.OnClick("ApplyBtn"_n, [uid] {
                    networkMgr().SendPto("s_friend_apply"_n, {"c_feedback_message"_n}, {}, {uid});
                  });
                  view.OnClick("BlackBtn"_n, [uid] {
                    networkMgr().SendPto("s_friend_addblack"_n, {"c_friend_add"_n},
                                         {.OnOk = [] { ReleasePlayerInfoView(); }}, {uid});
                  });
                  // The second message is followed so that ApplyBtn is decided anew when the list
                  // of friends changes.
                  view.Follow({"c_get_player_seeinfo"_n, "c_friend_add"_n},
                              [&view, uid] { FillPlayerInfo(view, uid); });
                  if (uid) PlayerSeeInfoDataMgr().GetPlayerSeeInfoData(uid);
                });
  uiMgr().Offer("PlayerShowInfoView"_n, "friend/playerInfo", [](clsCompBaseUI& view, const Args&) {
    const Value& hero = UserMgr().HEROUID;
    // The capture copies the uid, so the closure does not depend on the reference above.
    view.Follow({"c_get_player_seeinfo"_n}, [&view, hero] { FillPlayerInfo(view, hero); });
    PlayerSeeInfoDataMgr().GetPlayerSeeInfoData(hero, true);  // as he is now
  });
}
