#include "combat/battle/hud/combatMaps.h"
#include "combat/hud/hudFixture.h"
#include "combat/services.h"
#include "link/pingMgr.h"
#include "screen/widget/comp2DJoystick.h"
#include "support/digits.h"

namespace {

TEST(StageClock, RoundsHalfASecondUp) {
  const std::pair<double, std::string> kCases[] = {
      {-3, "00:00"}, {0.4, "00:00"}, {59.6, "01:00"}, {75.4, "01:15"}, {6000, "100:00"}};
  for (const auto& [seconds, text] : kCases) EXPECT_EQ(ChangeTimeToString(seconds), text);
}

TEST_F(HudTest, EveryPictureThatShowsHasAFile) {
  Play(101);
  const std::function<void(Node&)> check = [&](Node& node) {
    if (const Ref<Sprite> sprite = node.As<Sprite>()) {
      const std::string picture = sprite->GetTexture().Str();  // or the window draws a world
      EXPECT_TRUE(client.host.files.Exists(picture) || client.host.world.IsKnown(picture))
          << picture;
    }
    for (Node* const child : node.ChildNodes()) check(*child);
  };
  check(*Hud().Layer());
}

TEST_F(HudTest, ACooldownCountsDownOnItsButton) {
  Play();
  Click("FirstSkillBtn");
  EXPECT_TRUE(IsShown("FirstSkillBtnMask") && !IsShown("FirstCdNode"));
  Lines counts;
  FramesUntil([&] {
    const bool runs = IsShown("FirstSkillBtnCountLab");
    const std::string count = TextOf("FirstSkillBtnCountLab");
    if (runs && (counts.empty() || counts.back() != count)) counts.push_back(count);
    return !runs;
  });
  EXPECT_THAT(counts, ElementsAre("6", "5", "4", "3", "2", "1"));
  EXPECT_TRUE(!IsShown("FirstSkillBtnMask") && IsShown("FirstCdNode"));
  Click("FirstSkillBtn");
  EXPECT_EQ(SkillCast(), 1005);
}

TEST_F(HudTest, TheUltimateIsDarkWithoutTheEnergyForIt) {
  Give(Play(), {{"Op", 0}, {"OpTimeRe", 0}});
  Frames(2);
  EXPECT_TRUE(IsShown("FinalSkillBtnMask"));
  Hero().SetOp(100);
  Frames(2);
  EXPECT_FALSE(IsShown("FinalSkillBtnMask"));
}

TEST_F(HudTest, AButtonGlowsWhileItsSkillIsReadyOrStronger) {
  const auto glows = [](Name node) {
    return IsShown(node) && !Hud().Find(node)->Children().empty();
  };
  Give(Play(), {{"Op", 0}, {"OpTimeRe", 0}});
  clsMonster& dummy = SpawnDummy();
  Frames(2);
  EXPECT_FALSE(glows("FinalCdNode"));
  for (const bool isLater : {false, true}) {
    Hero().SetOp(100);
    Frames(2);
    EXPECT_TRUE(glows("FinalCdNode")) << isLater;
    Click("FinalSkillBtn");
    EXPECT_FALSE(glows("FinalCdNode"));
    Seconds(32);
  }

  EXPECT_FALSE(glows("FirstCdNode"));
  Hero().AddOwnBuff(10002);  // her momentum
  Frames(2);
  EXPECT_TRUE(glows("FirstCdNode"));
  EXPECT_FALSE(glows("SecondCdNode"));
  Run("浮空(30, 0, 30, 0)", Hero(), dummy);
  Frames(3);
  EXPECT_TRUE(glows("SecondCdNode"));
  Seconds(8);
  EXPECT_FALSE(glows("FirstCdNode") || glows("SecondCdNode"));
}

TEST_F(HudTest, ThePlayerHearsOnlyOfItsOwnFullEnergy) {
  const auto fills = [&](clsBaseFighter& fighter) {
    Give(fighter, {{"Op", fighter.GetMaxOp() - 1}, {"OpTimeRe", 5}});
    return FramesUntil([&] { return Shows("能量已满！"); }, 160);
  };
  Give(Play(101), {{"Op", 0}, {"OpTimeRe", 0}});
  EXPECT_FALSE(fills(*AsFighter(ObjsOf(ObjKind::Mercenary).at(0))));
  for (const bool isOver : {false, true}) {  // then it would lie over the result
    if (isOver) stage::InstMgr().run.end.Report(true);
    EXPECT_EQ(fills(Hero()), !isOver);
    Seconds(6);
  }
}

TEST_F(HudTest, AForbiddenButtonStaysDarkPastItsCooldown) {
  Play().SetOp(100);
  Hud().cooldowns.SkillCoolDown("SecondSkillBtn", 1, 1);
  Hud().cooldowns.SkillCoolDown("FinalSkillBtn", 1, 1);
  Hud().cooldowns.SkillBtnStatus(false);
  EXPECT_TRUE(!IsShown("SecondSkillBtnCountLab") && IsShown("FinalSkillBtnCountLab"));
  Seconds(1.2);
  EXPECT_TRUE(IsShown("SecondSkillBtnMask") && !IsShown("FinalSkillBtnMask"));
  Hud().ClearUICoolDown();
  EXPECT_FALSE(IsShown("SecondSkillBtnMask") || IsShown("SecondSkillBtnForbid"));
}

TEST_F(HudTest, ALentSkillThatIsUsedUpLeavesNoGap) {
  PlayWith({});
  Run("添加公用技能(990001, 10, 0); 添加公用技能(990002, 10, 1); 添加公用技能(990003, 10, 0)",
      Hero(), Hero());
  const auto castBy = [this](Name button) {
    FramesUntil([] { return Hero().GetState() == ActState::Idle; });
    Click(button);
    return SkillCast();
  };
  EXPECT_EQ(castBy("Ex3SkillBtn"), kSkill + 2);
  EXPECT_EQ(castBy("Ex2SkillBtn"), kSkill + 1);
  EXPECT_TRUE(!IsShown("Ex3SkillBtn") && IsShown("Ex2SkillBtnCountLab"));
  EXPECT_EQ(castBy("Ex2SkillBtn"), 0);
  Seconds(10);
  EXPECT_EQ(castBy("Ex2SkillBtn"), kSkill + 2);
}

struct TeamOfTwo : TeamService {
  std::vector<ObjUid> GetMemberUids() const override { return {1, 2}; }
};

TEST_F(HudTest, ThePanelsFollowTheHeroAndItsCompanions) {
  client.Provide<TeamService>(client.Add<TeamOfTwo>());  // which waits in the city
  LogIn();
  UserMgr().Hero()->SetName("阿#r霄");
  Play(101).SetHp(777);
  Frames();
  EXPECT_TRUE(Shows("777") && Shows("阿＃r霄") && Shows("小满") && Shows("击败所有敌人"));
  const std::vector<clsSceneObj*> companions = ObjsOf(ObjKind::Mercenary);
  ASSERT_THAT(companions, Not(IsEmpty()));
  Hud().fighters.ShowMercenaryChat(AsFighter(companions[0])->GetId(), "小心");
  EXPECT_TRUE(Shows("小心"));
  Seconds(4);
  EXPECT_FALSE(Shows("小心") || Shows("击败所有敌人"));
}

TEST_F(HudTest, TheStagesRowChoosesButtonsAndCounters) {
  const struct {
    std::string columns;
    std::vector<Name> shown, hidden;
    std::string text;
  } kCases[] = {
      {"TimeLimit = 90", {"FinalSkillBtn", "TimeLab"}, {"DpsBtn", "WareIcon", "MoneyComp"}, "01:"},
      {"ButtonType = 4", {"BaseSkillBtn"}, {"FirstSkillBtn", "CloseBtn", "TimeLab"}},
      {"ButtonType = 2", {"DpsBtn"}, {}, "承受"},
      {"TimeLimit = 90, TimeType = true", {"TimeLab1", "DpsFrame"}, {"TimeLab"}},
      {"IsWare = true, WareTime = 12", {"WareIcon"}, {"RunAwayIcon"}, "07/12"},
      {"IsWare = true, StageType = 9", {}, {}, "07/06"},
      {"StageType = 4, ChapterID = 401", {"MoneyComp"}},
      {"StageType = 4, ChapterID = 402", {}, {"MoneyComp"}},
      {R"(IsPlayTypeFlash = true, PlayTypeName = "守卫")", {"PlayTypeNode"}, {}, "守卫"},
  };
  const std::string table = *client.host.files.Read("script/setting/stage/stage_cfg.cfg");
  for (const auto& [columns, shown, hidden, text] : kCases) {
    SCOPED_TRACE(columns);
    Write("stage/stage_cfg", table);
    PlayOwnStage(columns);
    Hud().counters.AddWareTime(7);
    Hud().counters.SeekMoney(12.5);
    Seconds(0.7);
    for (const Name widget : shown) EXPECT_TRUE(IsShown(widget)) << widget.Str();
    for (const Name widget : hidden) EXPECT_FALSE(IsShown(widget)) << widget.Str();
    EXPECT_TRUE(Shows(text));
    EXPECT_EQ(DigitsIn(*Hud().Find("MoneyNode")), IsShown("MoneyComp") ? "13" : "");
  }
}

TEST_F(HudTest, TheKeepersTrickIsToldAgainAsItJoinsTheFight) {
  PlayOwnStage(R"(PlayTypeMonster = 2, PlayTypeName = "守将", PlayTypeStr = "它怕火")");
  clsMonster& other = Spawn(1, {0, 400});
  clsMonster& keeper = Spawn(2, {0, 400});
  other.StartEnterFighting();
  EXPECT_FALSE(Shows("守将：它怕火"));
  keeper.StartEnterFighting();
  EXPECT_TRUE(Shows("守将：它怕火"));
}

TEST_F(HudTest, AnOnHookStageTellsTheBonusThatWasDrawn) {
  PlayOwnStage("StageType = 9");
  for (const int kindThenRate : {0, 1}) for_maker().Call("c_onhookstage_pay", {kindThenRate});
  for_maker().Call("c_onhookstage_buff_tips", {});
  EXPECT_THAT(TextOf("BuffLab"), testing::EndsWith("0%"));
}

TEST_F(HudTest, ASecretStageShowsItsFrameOnceTheRoomIsKnown) {
  struct Team : TeamService {
    int GetCurTeamKeyId() const override { return key; }
    bool IsCanAutoFight(int KeyId) const override { return KeyId == 5; }
    int key = 0;
  };
  Team& team = client.Add<Team>();
  client.Provide<TeamService>(team);
  PlayOwnStage("StageType = 11");
  EXPECT_FALSE(Shows("进度") || IsShown("AutoFightBtn"));
  team.key = 5;
  UserMgr().DispatchEvent("RefreshTeamData");
  Hud().secret.UpdateSecret(40);
  EXPECT_TRUE(Shows("40%") && IsShown("AutoFightBtn"));
  Hud().meter.UpdateDpsFrame();
  EXPECT_FALSE(Shows("40%"));
}

TEST_F(HudTest, ADuelHasPortraitsInPlaceOfButtons) {
  PlayOwnStage("StageType = 10, TimeLimit = 90");
  EXPECT_FALSE(IsShown("BaseSkillBtn") || CurBattle()->GetJoystick()->IsVisible());
  EXPECT_TRUE(Shows("Lv"));
  const ObjUid uid = ObjsOf(ObjKind::Mercenary).at(0)->GetObjUid();
  clsArenaMercenaryIcon& portrait = *Hud().arena.GetMerIcon(uid);
  const Vec2 place = portrait.ConvertToWorldSpace(0, 0);
  Tap(place);
  EXPECT_FALSE(portrait.GetIsClickIcon()) << "before it begins";

  Seconds(3);
  Tap(place);
  EXPECT_FALSE(Hud().arena.CheckCommondCD(uid));
  Seconds(5);
  EXPECT_TRUE(Hud().arena.CheckCommondCD(uid));
  Hud().arena.OnCommonSkill(uid);
  Seconds(5.1);
  EXPECT_FALSE(Hud().arena.CheckCommondCD(uid)) << "it has to be asked again";
  Tap(portrait.ConvertToWorldSpace(0, -94));
  EXPECT_TRUE(Hud().arena.CheckCommondCD(uid)) << "but for the switch above it";
}

TEST_F(HudTest, CompanionsInADuelObeyOncePerTap) {
  LogIn("level40");
  Play(109);
  DEBUG_FLAG().PAUSEAI = false;
  const auto all = ObjsOf(ObjKind::Mercenary);
  const auto lasts = [](clsSceneObj* fighter) {
    Give(*AsFighter(fighter), {{"MaxHp", 1e7}, {"Hp", 1e7}});
  };
  std::ranges::for_each(all, lasts);
  std::ranges::for_each(ObjsOf(ObjKind::ArenaPlayer), lasts);

  // How often each uses its common skill in half a minute, and its others.
  struct Uses {
    int common = 0, others = 0;
    const clsMonsterSkill* last = nullptr;
  };
  const auto fight = [&] {
    std::map<const clsSceneObj*, Uses> uses;
    for (int frame = 0; frame < 30 * Const::FPS; ++frame) {
      Frames();
      for (clsSceneObj* const companion : all) {
        const AiAttack& attack = AsMonster(AsFighter(companion))->GetAiMgr()->attack;
        const bool isUsing = attack.GetPhase() == AiAttack::Phase::Using;
        const clsMonsterSkill* const skill = isUsing ? attack.GetCurSkill() : nullptr;
        Uses& its = uses[companion];
        if (skill && skill != its.last) ++(skill->row.CommonSkill ? its.common : its.others);
        its.last = skill;
      }
    }
    return uses;
  };
  const auto portraitOf = [](const clsSceneObj* companion) {
    return Hud().arena.GetMerIcon(companion->GetObjUid());
  };

  for (const auto& [companion, its] : fight()) {
    EXPECT_EQ(its.common > 0, !portraitOf(companion)) << "the opponent's need not be asked";
    EXPECT_GT(its.others, 2);
  }
  Tap(portraitOf(all[0])->ConvertToWorldSpace(0, 0));
  Tap(portraitOf(all[1])->ConvertToWorldSpace(0, 0));
  for (const auto& [companion, its] : fight()) {
    if (!portraitOf(companion)) continue;
    EXPECT_EQ(its.common, companion == all[0] || companion == all[1]);
    EXPECT_GT(its.others, 2);
  }
}

TEST_F(HudTest, InATeamAVoiceMessageIsSentOnlyFromTheButton) {
  client.Provide<TeamService>(client.Add<TeamOfTwo>());
  global().EnableVoiceMsg = true;
  Play();
  const auto asked = [this] {
    Lines names;
    for (const auto& request : std::exchange(client.host.phone.requests, {})) {
      names.push_back(request.name.Str());
    }
    return names;
  };
  asked();
  Click("BtnChat");
  EXPECT_THAT(asked(), ElementsAre("voiceStart", "voiceSend"));
  Down(PlaceOf("BtnChat"));
  Drag({400, 200});
  EXPECT_TRUE(Shows("松开手指取消发送"));
  Up({400, 200});
  EXPECT_THAT(asked(), ElementsAre("voiceStart", "voiceCancel"));

  client.host.phone.voiceBusy = true;
  Click("BtnChat");
  EXPECT_THAT(asked(), IsEmpty());
  EXPECT_TRUE(Shows("正在发送语音"));
}

TEST_F(HudTest, TheGhostViewBeginsWhenABlowIsOverAndEndsWithTheStage) {
  Play();
  EXPECT_FALSE(IsShown("GhostBtn"));
  Play(104);  // whose boss has parts
  const clsCombatScene& battle = *CurBattle();
  Click("BaseSkillBtn");
  Frames(2);
  ASSERT_NE(SkillCast(), 0);
  Click("GhostBtn");
  EXPECT_FALSE(battle.IsInGhostView());
  EXPECT_TRUE(FramesUntil([&] { return battle.IsInGhostView(); }, 90));
  Click("GhostBtn");
  EXPECT_FALSE(battle.IsInGhostView());
  Click("GhostBtn");
  Play();
  EXPECT_FALSE(CurBattle()->IsInGhostView());
}

TEST_F(HudTest, ALentSkillComesAsSoonAsTheHeroHasHisFeetBack) {
  constexpr int kGuard = 10728, kInvulnerable = 10159;
  Play();
  clsBaseFighter& hero = *HeroFighter();
  hero.casting.m_ExSkillData.push_back({.SkillId = kGuard, .SkillCd = 45});
  Hud().exSkills.ShowExSkillBtn();
  hero.CallState(ActState::Hit, true);
  Click("Ex1SkillBtn");
  EXPECT_FALSE(hero.HasBuff(kInvulnerable));
  EXPECT_TRUE(FramesUntil([&] { return hero.HasBuff(kInvulnerable); }, 60));
  Frames(5 * Const::FPS);
  Click("Ex1SkillBtn");
  Frames(30);
  EXPECT_FALSE(hero.HasBuff(kInvulnerable));
  Hud().notices.ShowSkillTipsFrame(HudButton::Ex1Tips);
  Frames();
  EXPECT_TRUE(Shows("神体守护"));
}

TEST_F(HudTest, TheNextStageBeginsWithABareHud) {
  const std::function<std::size_t(const Node&)> count = [&](const Node& node) {
    std::size_t nodes = 1;
    for (const Node* const child : node.ChildNodes()) nodes += count(*child);
    return nodes;
  };
  Play();
  Hud().notices.HandleWifiStatus({});
  const std::size_t bare = count(*Hud().Layer());
  HeroFighter()->SetHp(1);
  Frames(2);
  EXPECT_EQ(count(*Hud().Layer()), bare + 1);  // the warning of low health
  Hud().flashes.PlayOverloadFlash();
  Hud().flashes.PlayBlowSkillFlash();
  Hud().notices.ShowSkillTipsFrame(HudButton::FirstTips);
  Hud().ShowHangFrame();
  Hud().arena.Show();
  Hud().arena.PlayCountFlash();
  Input().fetter.FetterHeadView(1011);
  Play();
  Hud().notices.HandleWifiStatus({});
  EXPECT_EQ(count(*Hud().Layer()), bare);
}

TEST_F(HudTest, ThePingShowsWithItsBars) {
  Play();
  for (const auto& [ms, bars] : {std::pair(150, '3'), {151, '2'}, {301, '1'}}) {
    PingMgr().DispatchEvent("CurrentPing", {ms});
    EXPECT_TRUE(Shows(std::to_string(ms) + "ms"));
    const std::vector<Ref<Node>> icons = Hud().Find("WifiIcon")->Children();
    ASSERT_EQ(icons.size(), 1u);
    EXPECT_THAT(icons[0]->As<Sprite>()->GetTexture().Str(), HasSubstr(std::string(1, bars)));
  }
}

TEST_F(HudTest, TheRadarPansToAPlaceAndBackToTheHero) {
  Play(101);
  auto radar = std::make_unique<clsCombatMiniMap>();
  radar->OnCreate(*CurBattle(), 101);
  radar->JoinIn(Hud().Layer());
  radar->OnUpdate();
  EXPECT_TRUE(radar->GetPoint(ObjsOf(ObjKind::Mercenary).at(0)->GetObjUid()));
  const Vec2 home = radar->GetSheet()->GetPosition();
  EXPECT_EQ(home * -1, radar->ToMap({Hero().GetPosition().x, Hero().GetPosition().z}));

  bool isDone = false;
  radar->MoveToPos({0, 0}, [&] { isDone = true; });
  Seconds(2);
  radar->OnUpdate();
  EXPECT_EQ(radar->GetSheet()->GetPosition(), Vec2());
  Seconds(2.1);
  EXPECT_TRUE(isDone);
  EXPECT_LT(math::distance2(radar->GetSheet()->GetPosition(), home), 0.001);
  Destroy(radar);
}

TEST_F(HudTest, ATapOnTheRadarOpensTheMapUntilTheResult) {
  Play(101);
  const auto isOpen = [this, closed = Hud().Layer()->Children().size()] {
    return Hud().Layer()->Children().size() > closed;
  };
  Tap(Vec2{100, 330});
  EXPECT_TRUE(isOpen());
  Hud().HideForResult();
  EXPECT_FALSE(isOpen());
}

TEST_F(HudTest, AMonstersDotComesAndGoesWithIt) {
  Play();
  auto map = std::make_unique<clsCombatSmallMap>();
  map->OnCreate(*CurBattle(), kBareStage);
  map->JoinIn(Hud().Layer());
  clsMonster& monster = SpawnDummy();
  const ObjUid uid = monster.GetObjUid();
  monster.SetPosition({1024, 0, 4096});
  map->OnUpdate();
  ASSERT_TRUE(map->GetPoint(uid));
  EXPECT_EQ(map->GetPoint(uid)->GetPosition(), (Vec2{96, -384}));  // at the far end
  simulation().OnObjDie(uid);
  EXPECT_TRUE(FramesUntil([&] { return !map->GetPoint(uid); }));
  Destroy(map);
}

TEST_F(HudTest, NobodyWaitsForEverOnTheMap) {
  Play();
  auto map = std::make_unique<clsCombatSmallMap>();
  map->OnCreate(*CurBattle(), kBareStage);
  map->JoinIn(Hud().Layer());
  Lines done;
  map->MoveToFighter("nobody", [&] { done.push_back("unknown"); });
  map->MoveToPos({100, 100}, [&] { done.push_back("first"); });
  map->MoveToPos({200, 200}, [&] { done.push_back("second"); });
  EXPECT_THAT(done, ElementsAre("unknown", "first"));
  Seconds(2.1);
  EXPECT_THAT(done, ElementsAre("unknown", "first", "second"));
  Destroy(map);
}

}  // namespace
