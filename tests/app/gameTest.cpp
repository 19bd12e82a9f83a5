#include "app/game.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>

#include "app/desktop/looksCheck.h"
#include "app/startOrder.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "record/userMgr.h"
#include "support/testClient.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class GameTest : public testing::Test {
 protected:
  GameTest() { CreateModules(client); }

  std::size_t CountRequests(Name name) {
    return std::ranges::count(client.host.phone.requests, name, &Phone::Request::name);
  }
  void Inject(const Event& event) {
    client.host.Inject(event);
    client.Advance(33);
  }

  TestFolder folder;
  Client client{{.package = SOURCE_DIR "/package", .writable = folder / "data", .quiet = true}};
  Client::Scope scope{client};
};

using Package = GameTest;

// One mistake a line, as they are: a list would show Chinese as numbers.
void ExpectNone(const std::vector<std::string>& mistakes) {
  std::string lines;
  for (const std::string& mistake : mistakes) lines += '\n' + mistake;
  if (!lines.empty()) ADD_FAILURE() << lines;
}

TEST_F(Package, TablesHaveNoMistakes) {
  game().Enter();  // all windows are there
  ExpectNone(setting().CheckTables());
}

TEST_F(Package, IsReadAheadWithoutMistakes) {
  game().Enter();
  std::vector<std::string> files;
  setting().OnMistake = [&files](const std::string& file) { files.push_back(file); };
  EXPECT_TRUE(game().ReadAhead([] { return false; }));
  ExpectNone(files);
}

TEST_F(Package, EachPlantedMistakeIsToldWithFileAndLine) {
  struct Mistake {
    const char *file, *sound, *planted, *told;
    // Where it is told, if not at the planted text.
    const char *otherFile = nullptr, *otherText = nullptr;
  };
  const Mistake mistakes[] = {
      {"monster_cfg", "3003, 160, 130)", "29999, 160, 130)", "no row 29999 in setting/shape_info"},
      {"monster_cfg", "fights(1057)", "fights(1)", "no row 1 in setting/ai_group"},
      {"monster_cfg", "\"可破坏AI\"", "\"可破环AI\"", "no row 可破环AI in setting/ai_cfg"},
      {"monster_cfg", "GuardAngle = 120", "GuardAngel = 120", "GuardAngel: unknown field"},
      {"monster_cfg", "CallNum = 3", "CallNum = '3'", "CallNum: expected a whole number"},
      {"yongbing_cfg", "{ Location = \"辅\" }", "{ Locaton = \"辅\" }", "Locaton: unknown field"},
      {"part_cfg", "WeakFlag = 1", "WeakFlag = '1'", "WeakFlag: expected true or false"},
      {"part_cfg", "{ \"hurt_left\" }", "{ \"hurt_lefft\" }",
       "no model has the animation hurt_lefft"},
      {"npc_cfg", "\"铁匠\", 2002", "\"铁匠\", 2999", "no row 2999 in setting/shape_info"},
      {"shape_info/rigs", "\"snow_lord\", 20012", "\"snow_lord\", 20112",
       "no row mdl20112 in setting/bounding"},
      {"map_res_cfg", "[110]   = { SceneId = 110", "[1100]   = { SceneId = 1100",
       "no row 110 in setting/map_res_cfg", "stage/stage_cfg", "offered(110,"},
      {"map_res_cfg", "maps/swamp", "maps/swmp", "no world maps/swmp"},
      {"maps/101", "pack(2, SCOUT, 2", "pack(2, 999, 2", "no row 999 in setting/monster_cfg"},
      {"maps/101", "one(9, CHIEF", "one(99, CHIEF", "no area 99"},
      {"maps/104", "{ 12010, 50 }", "{ 10110, 50 }", "no monster 10110"},
      {"ai_group/bosses", "phaseBelow(30, 2782)", "phaseBelow(30, 2781)", "it turns to itself"},
      {"reward/reward_item_cfg", "[503] = { fashionTokens(30), money(20000)",
       "[503] = { item(45015), money(2000000)", "in coins and brings up to", "store_cfg",
       "goods(45016"},
      {"activity/deal_cfg", "offer(1002, 120", "offer(1002, 120", "in coins and brings up to"},
      {"activity/deal_cfg", "offer(1002, 55", "offer(1002, 55", "in coins and brings up to"},
      {"skill_info/kit35001", "\"三连冲\"", "\"三连重\"", "no row 技能_三连重 in setting/res_cfg"},
      {"reddot_cfg", "Btn13 ", "Btn14 ", "the layout main/mainMenuFactory lacks the widget Btn14"},
      {"reddot_cfg", "page(\"Node3\")", "page(\"Node9\")",
       "the layout main/mainMenuFactory lacks the widget Node9"},
      {"reddot_cfg", "\"c_sign_info\"", "\"c_sign_inf\"", "no message c_sign_inf"},
      {"reddot_cfg", "[100] = check(),", "[100] = check(), [9999] = check(),", "nobody answers it"},
      {"reddot_cfg", "dot({ 123 })", "dot({ 124 })", "no row 124 in setting/reddot_cfg"},
      {"reddot_cfg", "dot({ 124 })", "dot({ 124 })", "no widget shows it", "reddot_cfg",
       "[123] = check("},
      {"guide_cfg/widgets", "\"LoopBtn\"", "\"LopBtn\"",
       "the layout quest/trace lacks the widget LopBtn"},
      {"guide_cfg/guides", "IsAccepted(10005)", "IsAccepted(10099)",
       "no row 10099 in setting/task_cfg"},
      {"panel/combat/combatScene", "\"战斗_介绍\"", "\"战斗_介召\"", "unknown look 战斗_介召"},
      {"panel/mail/row", "{SurplusDay}", "{SurplusDays}", "the unknown field SurplusDays"},
      {"panel/main/mainSceneUi", "\"MailView\"", "\"MialView\"", "opens no window MialView"},
      {"achieve_cfg", "{ 45011, 3 }", "{ 49999, 3 }", "no row 49999 in setting/item/item_cfg"},
      {"item/item_cfg/weapons", "\"随机符文\"", "\"随机府文\"", "no tab of the bag has its Sort"},
      {"achieve_cfg", "{ 50 }, 1", "{ 90 }, 1", "the server has no measure 90"},
      {"achieve_cfg", "{ 27 }, 1", "{ 30 }, 1", "nobody counts MagicRefine"},
      {"toplist_cfg", "\"Fighting\"", "\"Fihgting\"", "no player has Fihgting"},
      {"const_cfg", "\"FestivalNode\"", "\"FestivalNode\", \"FestivalNod\"",
       "lacks the widget FestivalNod"},
      {"const_cfg", "\"SevenBtn\", ", "", "lacks SevenBtn", "const_cfg", "MAIN_INTERFACE_SORT"},
      {"map_res_cfg", "CameraEff = 10402", "CameraEff = 19402", "no row 19402 in"},
      {"stage/stage_cfg", "unboosted + tells(\"拳与盾", "{ EnterStrength = 0 } + tells(\"拳与盾",
       "a win has to tire"},
      {"stage/stage_cfg", "圣骑士套着护盾，盾之精英时硬时软",
       "圣骑士套着护盾，盾之精英时硬时软，圣骑士套着护盾，盾之精英时硬时软。",
       "room for 33 letters"},
      {"stage/stage_cfg", "\"守住哨所九十秒\"", "\"\"", "how one wins"},
      {"item/item_cfg/consumables", "关卡|101", "关卡|201", "nobody is offered stage 201"},
      {"honor_cfg", "\"GetLoopTaskRoundCount\"", "\"GetLoopTaskRounds\"",
       "nobody measures GetLoopTaskRounds", "honor_cfg", "{ 76 }, 50"},
      {"honor_cfg", "{ 64, 10 }", "{ 64 }", "takes 1 arguments, not 0"},
      {"honor_cfg", "animated(53428)", "animated(53429)", "its Icon is no effect"},
      {"honor_cfg", "15, 16 })", "15 })", "FrameHonorList, not to 0", "honor_cfg", "[16] = title"},
      {"method_cfg", "{ 220, 221, 224, 226 }", "{ 220, 225 }", "no row 225 in setting/reddot_cfg"},
      {"openfunc_cfg", "in(\"GuildView\")", "in(\"GiuldView\")", "no window GiuldView"},
      {"openfunc_cfg", "onBar(\"Btn8\")", "onBar(\"Btn88\")", "lacks the widget Btn88"},
      {"item/item_cfg/consumables", "Money = 1000 ", "Mony = 1000 ",
       "ATT_ID2NAME of const_cfg lacks Mony"},
      {"item/item_cfg/consumables", "\"一小包军需。\")", "\"一小包军需。\") + { OverLap = 0 }",
       "OverLap has to be 1 at least"},
      {"guild_cfg", "27822, 3900)", "27822, 3900) + { [11] = {} }", "lacks a monster for level 11"},
      {"task_cfg", "win(98)", "win(97)", "no row 97 in setting/stage/stage_cfg"},
      {"task_cfg", "win(101)", "win(10710)", "that stage is too hard"},
      {"task_cfg", "\"角色改名\"", "\"角色该名\"", "unknown condition 角色该名"},
      {"task_cfg", "see(13)", "see(93)", "the story has no such chapter"},
      {"buff/monsters", "HurtAttacker(\"施法者近", "HurtAttacker(\"释放者近",
       "expected \"整值\" or \"施法者"},
      {"buff/skillDefaults", "BuffInfo = {", "BufInfo = {}, BuffInfo = {",
       "nothing reads a part of this name"},
      {"stage/stage_cfg", "ButtonType = 2", "ButtonType = 9",
       "no row 9 in setting/stage/stage_cfg"},
      {"stage/stage_cfg", "[1] = { 30039, 10 },", "[1] = { 4, 50 }, [3] = { 30039, 10 },",
       "gives 8 stamina and takes 6", "stage/stage_cfg", "offered(108,"},
      {"maps/106", "one(", "one(1, SCOUT, 99999, 9), one(", "nobody can stand there"},
      {"skill_info/kit35010", "strike(\"hvx_", "strike(\"hwx_", "no model has the animation hwx_"},
      {"practice", "Soul = 240", "Sole = 240", "Sole: unknown field"},
      {"practice", "{ 45003, 20 }", "{ 45993, 20 }", "no row 45993 in setting/item/item_cfg"},
      {"shared/roles", "grown(70, 9, 5, 20,", "grown(70, 9, 5, 23,", "skill_cfg has no such level",
       "practice", "Roles = {"},
      {"shared/roles", "called(70, \"北斗未眠\")",
       "called(70, \"北斗未眠\") + { level70 = { States = { RealmWin = {} } } }",
       "no feature keeps RealmWin", "practice", "Roles = {"},
      {"maps/166", "\"prologue_end\"", "\"prologue_ende\"", "no cut-scene prologue_ende"},
      {"task_cfg", "from(GROCER,\n", "from(1020,\n", "nobody can accept it", "task_cfg",
       "[10000] ="},
      {"task_cfg", "to(GROCER, { \"这才", "to(1020, { \"这才", "nobody can end it", "task_cfg",
       "[10017] ="},
      {"task_cfg", "talk(LANDLORD, {", "talk(1020, {", "stands in no city"},
      {"store_cfg", "45011, DIAMONDS, 30", "45011, DIAMONDS, 3",
       "costs 1500 in coins and brings up to 5000"},
      {"method_cfg", "{ 231, 232 }", "{ 231 } + { 232 }", "a list joins no list"},
      {"skill_info/kit35011", "{ TalentValue = 40 }", "{ TalentVale = 40 }",
       "TalentVale: unknown field"},
      {"exbtn_cfg", "态(\"ExBtnFaint", "态(\"ExBtnFant",
       "no row ExBtnFant in setting/status_action"},
      {"dramas/caravan_captain", "Arg6 = \"captain", "Arg6 = \"captan", "nobody is called captan"},
      {"dramas/caravan_captain", "Arg1 = 2, Arg2", "Arg1 = 9999, Arg2", "no row 9999 in"},
      {"dramas/caravan_road", "恢复AI", "暂停AI", "nobody thinks any more after caravan_road",
       "maps/201", "AreaInfo ="},
      {"item/item_cfg/consumables", "\"符文圣地\"", "\"符文胜地\"", "no source 符文胜地"},
      {"activity/seven_day_act_cfg", "done(\"技能升级", "done(\"技能升极",
       "nobody counts 技能升极"},
      {"activity/seven_day_act_cfg", "星回#n\")", "星回#n\") + { ID = 3",
       "not the number of its row"},
      {"activity/seven_day_act_cfg", "{ ID = 3", "{ ID = 3, AchieveID = 7 }", "no row 7 in"},
      {"activity/seven_day_act_cfg", "\"主界面_万圣节", "\"主界面_万胜节",
       "no row 主界面_万胜节 in"},
      {"activity/seven_day_act_cfg", "[112] = mainClears", "[111] = mainClears",
       "two goals have the number 111", "activity/seven_day_act_cfg",
       "[2] = {\n    {\n      每日目标 = {\n        [111]"},
      {"activity/activity_control_cfg", "activity(9, 1,", "activity(9, 7,", "no row 7 in"},
      {"practice", "OPEN_SERVER_REWARD = unclaimed", "OPEN_SERVE_REWARD = unclaimed",
       "nothing for OPEN_SERVER_REWARD", "practice", "RewardMails = {"},
      {"honor_cfg", "{ \"AddAtk\", 500 }", "{ \"AddAtc\", 500 }", "no row AddAtc in"},
      {"method_cfg", "\"主界面_遗迹\"", "\"主界面_遗址\"", "no row 主界面_遗址 in"},
      {"guide_cfg/widgets", "screen(\"realm/view\")", "screen(\"realm/vew\")",
       "no layout realm/vew"},
      {"guide_cfg/guides", "HasCompanion(35005)", "HasCompanion(35055)", "no row 35055 in"},
      {"npc_cfg", "max(RunSpeedPer", "max((RunSpeedPer", "RunSpeed: "},
      {"stage/stage_cfg", "DRUMMER, 1792,", "DRUMMER, 99792,", "nobody can stand there"},
      {"stage/stage_cfg", "[150101] = like(98) + early(\"1-1 校场余党\", 6)",
       "[150101] = like(98) + early(\"1-1 校场余党\", 6) + { ChapterID = 1551 }", "no row 1551 in"},
      {"Hometown_cfg/bounty", "1, 35016)", "1, 35015)", "no companion is 35015"},
      {"login_push_cfg", "\"fashionpush\"", "\"fashonpush\"", "no layout activepush/fashonpush"},
      {"exbtn_cfg", "在NPC附近(2076", "在NPC附近(2976", "no row 2976 in"},
      {"allpto/hero", "Fighting Exp LevelExp", "Fighting Exp Fame LevelExp",
       "human_cfg has no attribute Fame"},
      {"allpto/hero", "AssistEnergy HonorMoney", "AssistEnergy", "lose the hero's HonorMoney"},
      {"item/fashion_attribute", "[35023] =", "[35099] =", "no fashions", "yongbing_cfg",
       "[35023] ="},
      {"item/equip_cfg", "make ALL = {\n  35001,", "make ALL = {\n ", "missing in ALL",
       "yongbing_cfg", "[35001] ="},
      {"item/equip_cfg", "{ 35003, 35005,", "{ 35005,", "not among its kind", "yongbing_cfg",
       "[35003] ="},
      {"skill_cfg", "\"霜刃未试\", MAGICAL", "\"霜刃未试\", PHYSICAL", "for its kind of attack",
       "yongbing_cfg", "[35003] ="},
      {"item/item_cfg/people", "person(4, \"绯棘\"", "person(4, \"霜序\"",
       "its card has another name", "yongbing_cfg", "[35004] ="},
      {"skill_info/kit35006", "不再加快。\"),", "不再加快。\") + { Name = drop },",
       "a skill without tips()", "yongbing_cfg", "[35006] ="},
      {"yongbing_cfg", "2000, 10104,", "2000, 10103,", "skills that are not its own"},
      {"yongbing_cfg", "bond(6, 35005, 8005", "bond(6, 35005, 8008", "none of its buttons"},
      {"yongbing_cfg", "\"镰剑\", 1014", "\"镰剑\", 3011", "that body lacks"},
      {"reward/reward_item_cfg", "money(500), item(45001, 2)",
       "money(500), item(45001, when random(1, 2))", "rule 601 leaves that to chance",
       "stage/stage_drama_cfg", "{\n    GId = 1,"},
      {"reward/reward_item_cfg", ", item(53023, amount)", "", "missing in anybody()",
       "yongbing_cfg", "[35023] ="},
      {"skill_cfg", "PHYSICAL, 9505", "PHYSICAL, 9405", "no button of 35023 has skill 9405"},
      {"skill_info/kit35010", "\"hvx_quake\", 15", "\"hvx_quake\", \"fast\"",
       "\"fast\" is no number"},
      {"maps/105", "AreaInfo = GUARDED,", "AreaInfo = GUARDED + { [3] = follows(3) },",
       "it never begins"},
      {"stage/stage_cfg", "16201, 12010)", "16201, 20001)",
       "monster 20001 stands in none of its scenes"},
      {"stage/stage_cfg", "levelled(35023,", "levelled(35099,", "no levelled()", "yongbing_cfg",
       "[35023] ="},
      {"yongbing_cfg", "bond(18, 35010", "bond(17, 35010", "somebody else has a bond",
       "yongbing_cfg", "bond(17, 35023"},
      {"bounding/mdl12010", "limb(1200107", "limb(1200117", "no model has volumes of part 1200107",
       "monster_cfg", "PartList = { 1200103"},
      {"map_res_cfg", "SceneId = 166", "SceneId = 165", "not the number of its row"},
      {"item/item_cfg/people", "\"止水\", 4, 2, 106", "\"止水\", 4, 2, 105",
       "stage 105 does not leave it"},
      {"panel/mail/row", "\"有附件\", \"m5\"", "\"有附件\", \"m50\"", "unknown style m50"},
      {"panel/mail/row", "Size = {", "Sise = {", "unknown field Sise"},
      {"maps/102", "PlayerAppearInfo = {", "PlayerAppearInfo = { entry(99999, 9),",
       "nobody can stand there"},
      {"map_res_cfg", "\"训练场\", SceneType = \"关卡场景\"", "\"训练场\", SceneType = \"关卡\"",
       "no type of scene is called 关卡"},
      {"arena_cfg", "\"断岳\", 35022", "\"断岳\", 35020", "no row 35020 in"},
      {"practice", "TextId = 4,", "TextId = 44,", "no row 44 in"},
      {"task_cfg", "loop(\"例行出战\") + win(nil)", "loop(\"例行出战\") + win(106)",
       "that stage is too hard"},
      {"guide_cfg/steps", "tips(1433, 360", "tips(1433, 760", "the bubble leaves the screen"},
      {"task_cfg", "$NAME$，好名字", "$NAME，好名字", "the hero's name is written $NAME$",
       "task_cfg", "[10004] = main("},
      {"reward/reward_item_cfg", "[501] = { fashionTokens(1)", "[501] = { item(10001)",
       "brings the same box again", "item/item_cfg/consumables", "[10001] = box("},
      {"activity/deal_cfg", "counted(\"GetCount\", \"消耗", "counted(\"GetCount\", \"消费",
       "nobody counts 消费钻石", "activity/deal_cfg", "spent(100,"},
      {"maps/110", "{ entry(1400, 576), entry(1672, 576) }", "{}", "its first scene has no entry",
       "stage/stage_cfg", "offered(110,"},
      {"monster_cfg", "12010, 7800, 190)", "12010, 0, 190)", "StageHpMtp: has to be 1 at least"},
      {"practice", "Joins = { [10003]", "Joins = { [10093]", "no quest 10093"},
      {"skill_info/kit35021", "\"beckon\"", "\"bekon\"", "no model has the animation bekon"},
      {"secret_area_cfg", "late(20, 4, 14)",
       "late(20, 4, 14) + { MonsterEffect = { [2] = { \"增加全工击\", 1 } } }",
       "no counter 增加全工击"},
      {"loading_tips_cfg", "\"加载_首领\"", "\"加载_首令\"", "no row 加载_首令 in"},
      {"store_cfg", "goods(47001, ENERGY", "goods(45007, ENERGY",
       "costs 400 in coins and brings up to 500"},
      {"practice", "ContentParams = { \"你好\" }", "ContentParams = {}",
       "its text has more places than it has parameters", "practice", "{ TextId = 1,"},
      {"practice", "Count = 800", "Count = 0", "has to be 1 at least"},
      {"zhenying_cfg", "Stage = 90022", "Stage = 90029", "no row 90029 in"},
      {"activity/activity_control_cfg", "days(8, 14)", "days(7, 14)", "runs at the time of 100166"},
      {"battlefield_cfg", "\"2026-11-20\"", "\"2026-11-21\"", "before the last one has ended",
       "battlefield_cfg", "season(\"二\""},
      {"shop_cfg", "offer(40011, 2, 20)", "offer(40011, 0, 20)",
       "0 of it; it has to be 1 at least"},
      {"store_cfg", "DIAMONDS, 25, 3", "DIAMONDS, 25, 0", "Limit: has to be 1 at least"},
      {"task_cfg", "win(99)", "win(150101)", "that stage is of another type"},
      {"task_cfg", "win(nil, 3)", "win(166, 3)", "nobody is offered that stage"},
      {"guide_cfg/steps", "HasBadge(210)) + tips(1017", "HasBadge(219)) + tips(1017",
       "no row 219 in"},
      {"guide_cfg/steps", "IsTopView(\"ItemView\") }", "IsTopView(\"ItemVew\") }",
       "no window ItemVew"},
      {"activity/activity_control_cfg", "activity(18, 1,", "activity(18, 9,", "no such festival"},
      {"activity/activity_control_cfg", "activity(7, 10,", "activity(7, 14,", "no row 14 in"},
      {"activity/activity_control_cfg", "wheel(8, 14, 84, 2)", "wheel(8, 14, 84, 4)",
       "runs at the time of 100203"},
      {"activity/activity_control_cfg", "wheel(15, 17)", "wheel(15, 17, 1)",
       "it comes before it has ended"},
      {"activity/act_festival_cfg", "arrivals(4, { { 1002", "upTo(\"招生\", 4, { { 1002",
       "counts days only"},
      {"activity/deal_cfg", "{ 47002, 2 } })", "{ 47002, 2 } }) + counted(\"GetCuont\")",
       "nobody measures GetCuont"},
      {"stage/stage_cfg", "first(2, 100, 60)", "first(2, 100, 60) + { ChapterID = 501 }",
       "no city of city_cfg leads to that chapter"},
      {"shape_info/general", " [4011] = dress(4011, \"shadow\"),", "", "4011 has no shape",
       "item/fashion_attribute", "[35001] ="},
      {"item/rune_cfg", "rune(\"AddDef\", 3)", "rune(\"AddDev\", 3)", "no row AddDev in"},
      {"item/rune_cfg", ", [49128] = sharpens(40)", "", "a rune that adds nothing",
       "item/item_cfg/weapons", "[49128] ="},
      {"exbtn_cfg", "atNpc(40019, { 4,", "atNpc(40019, { 3,", "no button for it", "task_cfg",
       "[40019] ="},
      {"task_cfg", "\"晚间补给\", 17, 21", "\"晚间补给\", 21, 17", "it never comes"},
      {"openfunc_cfg", "\"圣物\", 10", "\"圣物\", 39", "that feature opens at level 39",
       "function_manual_cfg", "entry(\"圣物\""},
      {"task_cfg", "winOf(4) + pays(6, 800) + { MinLV = 8", "winOf(4) + pays(6, 800) + { MinLV = 7",
       "what it asks for opens at level 8"},
      {"robot_cfg", "35011, 9105, 5", "35011, 9105, 6", "each level needs its strength"},
      {"robot_cfg", "35007, 9104", "35007, 4", "has a side of its own"},
      {"Hometown_cfg/bounty", "b4(108, ", "b4(109, ", "new missions come last"},
      {"stage/stage_cfg", "\"训练场\", SrcIds",
       "\"训练场\", StageType = 4, ChapterID = 501, WinEventStr = \"赢\", SrcIds",
       "does not list that chapter"},
      {"stage/stage_cfg", "first(4, 150, 90)", "first(4, 150, 900)", "its time is over"},
      {"maps/99", "gate(1, 1280", "gate(2, 1280", "no way leads to area 2", "maps/99",
       "AreaInfo ="},
      {"npc_interact", "\"城外有什么？\", \"城外\"", "\"城外有什么？\", \"城里\"",
       "开始 leads to no step 城里", "npc_interact", "城门守卫 = {"},
      {"maps/10001", "npc(1010, 1900, 330", "npc(1010, 2560, 420", "nobody can stand there"},
      {"honor_cfg", "{ 77, 14 }", "{ 77, 120 }", "no stage is of type 120"},
      {"arena_cfg", "prize(15, 512)", "prize(15, 552)", "no row 552 in"},
      {"Hometown_cfg/explore", "{ 47001, 1, 38 }", "{ 47991, 1, 38 }", "no row 47991 in"},
      {"bufff", "", "a = 1", "no table of the game has this name"},
      {"res_cfg/icons", "rope-tan", "rope-sand", "no file res/icon/rope-sand.png"},
      {"activity/deal_cfg", "\"消费有礼\", View = \"WelfareView\"",
       "\"消费有礼\", View = \"WelfarView\"", "no window WelfarView"},
      {"activity/deal_cfg", "\"微章兑换\", View = \"WelfareView\", Sort = 14",
       "\"微章兑换\", View = \"WelfareView\", Sort = 54", "no activity"},
      {"activity/activity_control_cfg", "\"2026-12-20\", \"2", "\"20. 12. 2026\", \"2",
       "no time as 2026-12-20 05:00:00"},
      {"stage/stage_cfg", "\"城南果园\"", "\"城南那座被斥候占了的果园\"", "room for 10 letters"},
      {"city_cfg", "{ 101, 102 }, EliteChapterList = { 1501, 1502 }",
       "{ 102 }, EliteChapterList = { 1501, 1502 }",
       "its stage 104 opens with 103, which another city offers"},
      {"city_cfg", "stages(\"无星之地\", 117),",
       "stages(\"无星之地\", 117),\n  window(\"邮局\", \"MailView\"),", "lacks the widget Place21",
       "city_cfg", "window(\"邮局\""},
      {"stage/stage_cfg", "[103] = {},", "[103] = {}, [118] = {},", "no stage is in this chapter"},
      {"compound_cfg", "[48002] = of(40102, 16),", "", "lacks 48002, which code asks for",
       "compound_cfg", "-- What is made"},
      {"openfunc_cfg", "feature(\"公会祈愿\"", "feature(\"公会许愿\"",
       "lacks 公会祈愿, which code asks for", "openfunc_cfg", "OpenCfg ="},
      {"part_cfg", "1000, \"right_gun\"", "1000, \"right_gum\"", "unknown name right_gum"},
      {"shared/biographies", "story(35023, 106", "story(35022, 106", "no story in", "yongbing_cfg",
       "[35023] = companion("},
  };
  const auto fileOf = [](std::string_view table) {
    return "script/setting/" + std::string(table) + ".cfg";
  };
  Files& files = client.host.files;
  for (const Mistake& mistake : mistakes) {
    std::string text = files.Read(fileOf(mistake.file)).value_or("");
    const std::size_t at = text.find(mistake.sound);
    ASSERT_NE(at, text.npos) << mistake.sound;
    files.Write(fileOf(mistake.file),
                text.replace(at, std::strlen(mistake.sound), mistake.planted));
  }
  files.Write("script/setting/host/looks.json", "{\"models\": [\n  {} {}\n]}");

  game().Enter();
  std::vector<std::string> told = setting().CheckTables();
  EXPECT_EQ(
      std::erase(
          told,
          "script/setting/host/looks.json:2: no JSON; often a comma is missing, or one too many"),
      1u);
  for (const Mistake& mistake : mistakes) {
    const std::string file = fileOf(mistake.otherFile ? mistake.otherFile : mistake.file);
    const std::string text = *files.Read(file);
    const char* const where = mistake.otherText ? mistake.otherText : mistake.planted;
    const std::size_t at = text.find(where);
    ASSERT_NE(at, text.npos) << where;
    const std::string place =
        file + ':' + std::to_string(1 + std::count(text.begin(), text.begin() + at, '\n')) + ": ";
    const auto isIt = [&](const std::string& line) {
      return line.starts_with(place) && line.find(mistake.told) != line.npos;
    };
    EXPECT_EQ(std::erase_if(told, isIt), 1u) << place << mistake.told;
  }
  ExpectNone(told);
}

TEST_F(Package, TellsWordsOfLooksThatMeanNothing) {
  EXPECT_EQ(desktop::LooksMistakes(client.host), std::vector<std::string>());
  client.host.files.Write("script/setting/host/looks.json",
                          R"({"models": [
  {"like": "boss/1", "weapon": "sword", "head": "hat"},
  {"like": "boss/2", "weapon": "staff", "head": "sword", "hairs": "3C2828", "skin": "#3C2828"}
], "plants": {"oak": [], "pine": [{"color": "gren", "rings": []}]}, "worlds": [
  {"like": "maps/1", "trees": "pine elm oak", "oak": "ash", "sky": "blue"}
], "effects": [
  {"like": "fire", "form": "burst", "size": 3},
  {"like": "honey_fire", "form": "burst"},
  {"like": "honey", "form": "engulf"}
]})");
  client.host.files.Write("script/setting/host/worlds.json", R"({
"maps/1": {"areas": [{"rect": [0, 0, 1, 1], "stands": "pine"}]},
"maps/2": {"like": "maps/1", "areas": [{"rect": [0, 0, 1, 1], "stands": "larch"}]},
"maps/3": {"like": "maps/4"},
"maps/5": "maps/5",
"maps/6": {"areas": [{"rect": [0, 0, 1, 256]}]}
})");
  client.host.files.Write("script/setting/host/bodies.json",
                          R"({"parts": {"hair": []}, "heads": {
  "hat": [{"on": "head", "color": "hair", "ball": [0, 0, 0, 9, 9, 9]},
          {"on": "haed", "ball": [0, 0, 0, 9, 9, 9]}],
  "bald": [{"use": "hair"}, {"on": "head", "color": "bald", "rings": [[0, 0, 0, 9]]},
           {"use": "hat"}, {"on": "head"}]
}, "weapons": {"sword": [{"on": "grip", "rings": [[0, 0, 0, 9]], "hight": 3}], "staff": []}})");
  const std::string looks = "script/setting/host/looks.json:";
  const std::string bodies = "script/setting/host/bodies.json:";
  const std::string worlds = "script/setting/host/worlds.json:";
  EXPECT_THAT(
      desktop::LooksMistakes(client.host),
      testing::ElementsAre(
          testing::StartsWith(looks + "3: hairs: no hairs; there are adds, body"),
          looks + "3: head: no sword; there are bald, hat",
          looks + "3: skin: no #3C2828; there are RRGGBB",
          looks + "7: size: no size; there are color, form, like, mote",
          looks + "8: honey_fire: honey below takes its place",
          looks + "5: oak: no ash; there are oak, pine",
          looks + "5: sky: no blue; there are RRGGBB",
          looks + "5: trees: no elm; there are oak, pine",
          looks + "4: color: no gren; there are ground, wall, roof, fence, glow, RRGGBB",
          bodies + "4: bald: no bald; there are color, skin, trim, hair, eyes, sweep",
          bodies + "5: bald: no hat; there are hair", bodies + "5: bald: neither a ball nor rings",
          testing::StartsWith(bodies + "3: hat: no haed; there are hips, chest"),
          testing::StartsWith(bodies + "6: sword: no hight; there are"),
          worlds + "3: stands: no larch; there are oak, pine",
          worlds + "4: maps/3: no world maps/4", worlds + "5: maps/5: it is like itself",
          worlds + "6: rect: no [0,0,1,256]; there are 256 x 256"));
}

TEST_F(Package, FilesThatCannotBeReadAreToldAlone) {
  Files& files = client.host.files;
  const std::string items = "script/setting/item/item_cfg/consumables.cfg";
  files.Write(items, "[45001] = potion(\"体力药水\"，2),");
  files.Write("script/setting/vip_cfg.cfg",
              "\xEF\xBB\xBF" + *files.Read("script/setting/vip_cfg.cfg"));
  EXPECT_THAT(setting().CheckTables(),
              testing::ElementsAre(
                  items + ":1: the full-width sign ， stands outside a text",
                  "script/setting/vip_cfg.cfg:1: a byte order mark; save the file without one"));
}

// All else asks for them.
TEST_F(Package, ASlipAmongTheConstantsIsToldAlone) {
  game().Enter();
  const std::string path = "script/setting/const_cfg.cfg", sound = "[99] = \"ZhenYingUid\"";
  std::string text = *client.host.files.Read(path);
  client.host.files.Write(path, text.insert(text.find(sound), sound + ", "));
  setting().OnReload();
  EXPECT_THAT(setting().CheckTables(),
              testing::ElementsAre(testing::HasSubstr("key 99 is given twice")));
}

TEST_F(GameTest, ADamagedTableOfAnUpdateIsLookedAtByTheNextStart) {
  const auto isLookedAt = [this] { return client.host.files.Exists("unfinished.txt"); };
  client.host.files.Write("script/setting/vip_cfg.cfg", "VipInfo = {");
  setting().UpdateAllSetting();
  setting().Get("setting/vip_cfg");
  EXPECT_FALSE(isLookedAt());  // somebody is at work on it
  client.host.files.Write("l_md5.txt", "0123456789abcdef,11,script/setting/vip_cfg.cfg");
  setting().UpdateAllSetting();
  setting().Get("setting/vip_cfg");
  EXPECT_TRUE(isLookedAt());
}

TEST_F(GameTest, OnlyPlayersWhoAreLoggedInGetNotifications) {
  game().Enter();
  Inject(input::Background{});
  EXPECT_GT(CountRequests("removeNotification"), 0u);
  EXPECT_EQ(CountRequests("createNotification"), 0u);

  UserMgr().HEROUID = UserMgr().AddUserData(Table{{"Uid", 7}}).GetUid();
  Inject(input::Background{});
  EXPECT_GT(CountRequests("createNotification"), 0u);
}

TEST_F(GameTest, ALogoutInTheBackgroundWaitsForTheReturn) {
  game().Enter();
  std::vector<std::string> closed;
  for_maker().Replace("c_close_connection",
                      [&](const Args& args) { closed.push_back(args[0].ToText()); });
  Inject(input::Background{});
  client.host.phone.Answer("OnLogout", {0});
  client.Advance(33);
  EXPECT_THAT(closed, IsEmpty());
  Inject(input::Foreground{});
  EXPECT_THAT(closed, ElementsAre("已注销"));
  Inject(input::Foreground{});
  EXPECT_EQ(closed.size(), 1u);
}

TEST_F(GameTest, TheMarkerFileOpensTheDeveloperViewButNotForPlayers) {
  client.host.files.Write("sclient.env", "");
  for (const char* type : {"INNER", "RELEASE"}) {
    EnvConst().PACKAGE_TYPE = type;
    game().Enter();
    EXPECT_EQ(global().NeedGMView, type == std::string("INNER"));
  }
}

}  // namespace
