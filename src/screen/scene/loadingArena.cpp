#include "screen/scene/loadingArena.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "core/math.h"
#include "core/text.h"
#include "screen/render/poolMgr.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"

namespace {

// The widgets of one side. The texts of the labels are the patterns of what they show.
struct Side {
  Name player, awaited, bar, percent, tier, team;
  Name labels[4];  // level, name, combat power, rank
};

const Side kBlue{"BluePlayerImage",
                 "BlueAwaitedLabel",
                 "BlueLoadProcess",
                 "BluePercentLabel",
                 "BlueTierLabel",
                 "BlueTeamLabel",
                 {"BlueLevelLabel", "BlueNameLabel", "BlueGSLabel", "BlueRankLabel"}};
const Side kRed{"RedPlayerImage",
                "RedAwaitedLabel",
                "RedLoadProcess",
                "RedPercentLabel",
                "RedTierLabel",
                "RedTeamLabel",
                {"RedLevelLabel", "RedNameLabel", "RedGSLabel", "RedRankLabel"}};

constexpr const char* kUnranked = "未进排名";

void Fill(const clsCompBaseUI& ui, Name label, const Value& value) {
  const std::string_view pattern = ui.GetCompsCfgByName(label)["Text"_n].Text();
  const Value shown = value.IsText() ? Value(PlainText(value.Text())) : value;
  ui.Comp<Label>(label).SetText(text::Format(pattern, {shown}));
}

void ShowPlayer(const clsCompBaseUI& ui, const Side& side, const Args& facts) {
  for (std::size_t i = 0; i < std::size(side.labels); ++i) Fill(ui, side.labels[i], facts[i]);
}

void ShowBar(const clsCompBaseUI& ui, const Side& side, double value) {
  ProgressBar& bar = ui.Comp<ProgressBar>(side.bar);
  bar.SetMaxValue(100);
  bar.SetValue(value);
}

Value HeroUid() {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  return hero ? hero->GetByName("Uid"_n) : Value();
}

struct Player {
  Value level, name, fighting, companion, attaches;
};

Player Hero(const ArenaService& arena) {
  const Ref<clsCoreObj> record = UserHub().GetHeroUserData();
  const auto get = [&](Name fact, const Value& otherwise) {
    const Value value = record ? record->GetByName(fact) : Value();
    return value ? value : otherwise;
  };
  const Value companion = get("UseMid"_n, {});
  return {get("Level"_n, 50), get("Name"_n, {}), get("Fighting"_n, 5000), companion,
          arena.GetModelAttachs(companion, false)};
}

Player Opponent(const ArenaService& arena, const ArenaService::Duel& duel) {
  if (const Value& hero = duel.Opponent["HeroInfo"_n]) {
    const Value& companion = duel.Opponent["MercenaryInfo"_n][1];
    return {hero["Level"_n], hero["Name"_n], hero["Fighting"_n], companion["Id"_n],
            companion["Attach"_n]};
  }
  if (!duel.Robot) return {};
  const Value& companion = duel.Robot["ShapeList"_n][1];
  return {duel.Robot["Level"_n], duel.Robot["Name"_n].ToText() + duel.DareRankId.ToText(),
          duel.Robot["Fight"_n], companion, arena.GetModelAttachs(companion, true)};
}

}  // namespace

void clsAsynArenaLoadingView::Init() {
  m_BaseUI.OnCreate("athletics/athleticsLoadingUI");
  AddChild(m_BaseUI);

  const ArenaService& arena = Client::Current().Get<ArenaService>();
  const ArenaService::Duel duel = arena.GetDuel();
  const Player hero = Hero(arena);
  const Player opponent = Opponent(arena, duel);
  ShowPlayer(m_BaseUI, kBlue,
             {hero.level, hero.name, hero.fighting, duel.Rank ? duel.Rank : Value(30000)});
  ShowPlayer(m_BaseUI, kRed, {opponent.level, opponent.name, opponent.fighting, duel.DareRankId});
  if (duel.Rank == Value(-1)) {
    m_BaseUI.Comp<Label>("BlueRankLabel"_n).SetText(kUnranked);
  }
  UpdateShape("m_ShapePanel1"_n, hero.companion, hero.attaches);
  UpdateShape("m_ShapePanel2"_n, opponent.companion, opponent.attaches);
}

void clsAsynArenaLoadingView::UpdateShape(Name panel, const Value& MercenaryId,
                                          const Value& ModelAttaches) {
  const Value row = AttrSheet("MERCENARY_CFG"_n, "佣兵表"_n)[MercenaryId];
  const Hold<Model> model = resMgr().CreateModelByShapeId(row["ShapeId"_n], true, ModelAttaches);
  if (!model) return;
  model->SetPosition({-40, 0, 250});
  model->SetScale(row["DefaultScale"_n].Number(1));
  const Value& angle = row["idleangle"_n];
  model->SetRotation({0, angle ? math::Radians(angle.Number()) : -Const::PI / 16, 0});
  const Value& pose = row["SystembyPose"_n];
  model->Play(pose ? pose.AsName() : "idle_city"_n, true);

  const Hold<ModelTexture> texture = host().render.CreateModelTexture(640, 720, {45, 1, 2048});
  texture->LookAt({{-30, 100, -250}, {-30, 100, 0}});
  texture->AddModel(model);
  m_BaseUI.Comp<Sprite>(panel).SetCustomTexture(texture, {0, 0, 1, -1});
  m_Companions.push_back({texture, model});
}

void clsAsynArenaLoadingView::ShowProgress() {
  const double value = m_Steps.Progress();
  const std::string percent = Value(m_Steps.IsWarming() ? 40 : std::ceil(value)).ToText() + "/100";
  for (const Side& side : {kBlue, kRed}) {
    ShowBar(m_BaseUI, side, value);
    m_BaseUI.Comp<Label>(side.percent).SetText(percent);
  }
}

void clsAsynArenaLoadingView::OnDestroy() {
  for (const ShownCompanion& companion : m_Companions) {
    companion.texture->Clear();
    poolMgr().BackExtCharacter(companion.model);
  }
  m_Companions.clear();
  clsLoadingView::OnDestroy();
}

void clsSyncArenaLoadingView::Init() {
  // First: the duel has to begin even if the screen cannot be built.
  const Name told = "c_send_sync_arena_player_load_data"_n;
  UserHub().RegisterEvent(told);
  UserHub().AddEvent("clsSyncArenaLoadingView"_n, {told},
                     [this](const Raised& raised) { UpdatePlayerInfoPanel(raised.values); });
  UserHub().AddEvent("clsSyncArenaLoadingView"_n, {"c_receive_battlefield_player_info"_n},
                     [this](const Raised& raised) { ShowTeam(raised.values); });

  m_BaseUI.OnCreate("loading/arenaLoadView");
  AddChild(m_BaseUI);
  for (const Side& side : {kBlue, kRed}) m_BaseUI.Comp(side.player).SetVisible(false);
}

void clsSyncArenaLoadingView::OnDestroy() {
  UserHub().RemoveEvent("clsSyncArenaLoadingView"_n);
  clsLoadingScreen::OnDestroy();
}

void clsSyncArenaLoadingView::UpdatePlayerInfoPanel(const Args& player) {
  const bool isHero = player[0] == HeroUid();
  (isHero ? m_IsBlueEnter : m_IsRedEnter) = true;
  const Side& side = isHero ? kBlue : kRed;
  m_BaseUI.Comp(side.player).SetVisible(true);
  m_BaseUI.Comp(side.awaited).SetVisible(false);
  ShowPlayer(m_BaseUI, side, player.From(1));
  const Value& unranked = ALLSETTING("BATTLEFIELD_CFG"_n)["ConstCfg"_n]["DefaultRanking"_n];
  if (player[4] == unranked) m_BaseUI.Comp<Label>(side.labels[3]).SetText(kUnranked);
}

void clsSyncArenaLoadingView::ShowTeam(const Args& player) const {
  const Side& side = player[0] == HeroUid() ? kBlue : kRed;
  std::string team;
  for (const auto& [place, companion] : player[3]) {
    const Value row = AttrSheet("MERCENARY_CFG"_n, "佣兵表"_n)[companion];
    team += (team.empty() ? "" : "  ") + row["Name"_n].ToText();
  }
  const Value tier = ALLSETTING("BATTLEFIELD_CFG"_n)["TierCfg"_n][player[1]];
  m_BaseUI.Comp<Label>(side.tier).SetText(tier["Name"_n].Text());
  m_BaseUI.Comp<Label>(side.team).SetText(team);
}

// A side's own data are the last fifth of its bar.
void clsSyncArenaLoadingView::ShowProgress() {
  const double loaded = std::max(m_Steps.Progress() - 20, 0.0);
  for (const auto& [side, isThere] :
       {std::pair(kBlue, m_IsBlueEnter), std::pair(kRed, m_IsRedEnter)}) {
    const double value = loaded + (isThere ? 20 : 0);
    ShowBar(m_BaseUI, side, value);
    Fill(m_BaseUI, side.percent, value);
  }
}

void clsSyncArenaLoadingView::OverLoading() {
  m_Steps.End();  // the players' data may yet have to arrive
  if (!m_IsBlueEnter || !m_IsRedEnter) return;
  constexpr int kShownFor = 2000;  // so that one can read who fights
  if (m_ShownUntil == 0) m_ShownUntil = host().time.NowMs() + kShownFor;
  if (host().time.NowMs() < m_ShownUntil) return;
  const Value uid = HeroUid();
  sceneMgr().GetCurScene()->HideLoading();
  UserHub().DispatchEvent("SyncArenaInit"_n);
  for_caller().Send("s_pvp_user_load_ready"_n, {uid});
}
