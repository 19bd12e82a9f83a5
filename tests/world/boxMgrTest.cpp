#include "world/model/boxMgr.h"

#include <set>

#include "link/gameFixture.h"
#include "screen/render/poolMgr.h"
#include "screen/widget/resMgr.h"
#include "world/model/description.h"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class BoxMgrTest : public testing::Test, public WholeClient {
 protected:
  ~BoxMgrTest() override { EXPECT_THAT(errors, IsEmpty()); }

  Hold<Model> Loaded(Name file, BoxMode mode = BoxMode::Full) {
    const Hold<Model> model = host().models.CreateModel("model");
    radius = BoxMgrInst().LoadBox(model, file, mode);
    return model;
  }
  static Hold<Model> Pooled() { return poolMgr().GetExtCharacter("model", 1, {.bNotAsync = true}); }

  // Plays a clip frame by frame to its end. step(ms of play)
  template <class Step>
  static bool PlayOut(const Ref<Model>& model, Name clip, Step step) {
    constexpr int kLongest = 20'000;
    bool ended = false;
    model->SetEvent("__end__", [&](const Args&) { ended = true; });
    model->Play(clip);
    for (int ms = 0; ms < kLongest && !ended; ms += Host::kFrameMs) {
      step(ms);
      model->Advance(Host::kFrameMs);
    }
    model->SetEvent("__end__", nullptr);
    return ended;
  }
  // The cues of one play, each as its name and first parameter.
  static Lines CuesOf(const Ref<Model>& model, Name clip) {
    Lines cues;
    for (const Name cue : {"Audio", "back", "cmd", "shakecamera", "nohurt", "resethurt"}) {
      model->SetEvent(cue, [&cues, cue](const Args& args) {
        const Value& first = args[0][cue == "Audio"_n ? "AudioId" : "Param1"];
        cues.push_back(first ? cue.Str() + ' ' + first.ToText() : cue.Str());
      });
    }
    PlayOut(model, clip, [](int) {});
    model->ClearEvents();
    return cues;
  }
  // The hits that one play deals to a target, each once.
  static std::vector<const HitData*> HitsOf(const Ref<Model>& model, Name clip,
                                            const Ref<Model>& target) {
    std::vector<const HitData*> hits;
    const auto dealt = [&](const HitData& hit) { return std::ranges::count(hits, &hit) > 0; };
    PlayOut(model, clip, [&](int) {
      const AttackResult result = host().models.AttackTest(model, target, dealt);
      if (result.state == AttackResult::State::Met) hits.push_back(result.hit.attack->Data());
    });
    return hits;
  }
  Hold<Model> StandingAhead(Name file, double distance) {
    const Hold<Model> model = Loaded(file);
    model->SetPosition({0, 0, -distance});
    model->Play("idle", true);
    return model;
  }

  const Client::Scope scope{client};
  std::optional<double> radius;
};

TEST_F(BoxMgrTest, TheHerosFirstAttackStrikesOnceWithItsData) {
  const Hold<Model> hero = Loaded("mdl1001");
  const auto hits = HitsOf(hero, "hvx_atk01", StandingAhead("mdl20013", 200));
  ASSERT_EQ(hits.size(), 1u);
  EXPECT_EQ(hits[0]->AtkType, "大剑"_n);
  EXPECT_EQ(hits[0]->Stiff, 800);
  EXPECT_EQ(hits[0]->AirSpeedY, 20);
  EXPECT_EQ(hits[0], BoxMgrInst().FindHit("mdl1001", "hvx_atk01", 1));
  EXPECT_EQ(HitsOf(Loaded("mdl1001"), "hvx_atk01", StandingAhead("mdl20011", 200)), hits);
  EXPECT_THAT(HitsOf(hero, "hvx_atk01", StandingAhead("mdl20013", 300)), IsEmpty());
  EXPECT_THAT(CuesOf(hero, "hvx_atk01"),
              ElementsAre("Audio 10306", "shakecamera 10", "back", "cmd"));
}

TEST_F(BoxMgrTest, WindowsStrikeThoseThatCanBeStruck) {
  struct Case {
    Name file, clip, target;
    double distance;
    std::vector<int> windows;
  };
  const Case cases[] = {
      {"mdl20013", "atk01", "mdl1001", 170, {1, 2}},
      {"mdl1024", "atk01_b", "mdl1001", 180, {1, 2}},
      {"mdl10113", "Check", "mdl1001", 400, {1, 2}},
      {"mdl10113", "Check", "mdl1001", 3000, {2}},
      {"mdl10114", "Boom", "mdl1001", 100, {}},  // no hit data
      {"mdl18003", "idle", "mdl1001", 0, {1, 2, 3, 4, 5}},
      {"mdl1001", "hvx_atk01", "mdl20002", 320, {1}},  // the legs of a giant
      {"mdl1001", "hvx_atk01", "mdl19000", 150, {}},   // lists a body without volumes
  };
  for (const Case& c : cases) {
    std::vector<int> windows;
    for (const HitData* hit : HitsOf(Loaded(c.file), c.clip, StandingAhead(c.target, c.distance))) {
      windows.push_back(hit->AtkBoxIndex);
    }
    EXPECT_EQ(windows, c.windows) << c.file.Str() << ' ' << c.clip.Str() << ' ' << c.target.Str();
  }

  const Hold<Model> blade = StandingAhead("mdl10113", 100);
  EXPECT_EQ(HitsOf(Loaded("mdl1001"), "hvx_atk01", blade).size(), 1u);
  blade->Play("fall");
  EXPECT_THAT(HitsOf(Loaded("mdl1001"), "hvx_atk01", blade), IsEmpty());
}

TEST_F(BoxMgrTest, TheBodyTellsRadiusAndHeight) {
  Write("bounding/boxed", R"(use "setting/bounding/shared/forms"
    Animation = { tpose = { Bounding = { girth(50), boxes({ off(0, box({ 200, 500, 20 })) }) } } })");
  struct Case {
    Name file;
    BoxMode mode;
    std::optional<double> radius;
    double height;
  };
  const Case cases[] = {
      {"mdl2003", BoxMode::Full, 55, 120},   {"mdl2003", BoxMode::Simple, {}, 120},
      {"mdl2003", BoxMode::CityOnly, {}, 0}, {"mdl2003", BoxMode::SocketsOnly, {}, 0},
      {"mdl18994", BoxMode::Full, 300, 0},   {"mdl1011", BoxMode::Full, {}, 160},
      {"2036", BoxMode::Full, {}, 240},      {"boxed", BoxMode::Full, 200, 0},
      {"__empty__", BoxMode::Full, {}, 0},   {"mdl1001", BoxMode::Full, 55, 120},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(Loaded(c.file, c.mode)->hints.maxHeight, c.height) << c.file.Str();
    EXPECT_EQ(radius, c.radius) << c.file.Str();
  }
  EXPECT_THAT(log, testing::Not(Contains(HasSubstr("bounding"))));
}

TEST_F(BoxMgrTest, LesserModesLeaveOutWhatTheyDoNotNeed) {
  const Hold<Model> simple = Loaded("mdl1001", BoxMode::Simple);
  EXPECT_THAT(CuesOf(simple, "hvx_atk01"), ElementsAre("Audio 10306"));
  EXPECT_THAT(HitsOf(simple, "hvx_atk01", StandingAhead("mdl20013", 200)), IsEmpty());
  EXPECT_THAT(CuesOf(Loaded("mdl1001", BoxMode::CityOnly), "hvx_atk01"), IsEmpty());

  const Hold<Model> copy = host().models.CreateModel("model");
  for (int i = 0; i < 2; ++i) BoxMgrInst().LoadSingleAnimation(copy, "mdl1001", "hvx_atk01", false);
  EXPECT_FALSE(copy->Child("center"));
  EXPECT_THAT(CuesOf(copy, "hvx_atk01"), ElementsAre("Audio 10306"));
  EXPECT_THAT(CuesOf(copy, "die"), IsEmpty());
  copy->Play("hvx_atk01");
  copy->Advance(100);
  EXPECT_EQ(copy->GetTime(), 150);

  const Hold<Model> shown = resMgr().CreateModelByShapeId(1009, false);
  Frames(2);
  EXPECT_EQ(shown->Child("zhiliaolian")->WorldPosition(), (Vec3{0, 127, -50}));
  EXPECT_THAT(CuesOf(shown, "die"), IsEmpty());
}

TEST_F(BoxMgrTest, AClipThatTheModelLacksIsSkipped) {
  const Hold<Model> model = host().models.CreateModel("model", {"idle"});
  BoxMgrInst().LoadBox(model, "mdl2003", BoxMode::CityOnly);
  EXPECT_TRUE(model->Info("idle_city"));
  EXPECT_FALSE(model->Info("npc_idle"));
  BoxMgrInst().LoadBox(model, "mdl2003");
  EXPECT_THAT(log, testing::Not(Contains(HasSubstr("Error"))));
  BoxMgrInst().LoadBox(model, "mdl2003", BoxMode::Simple);
  EXPECT_THAT(log, Contains(HasSubstr("-----Animation Error sit")));
}

TEST_F(BoxMgrTest, APooledModelGetsNothingTwiceButWhatItLacks) {
  const Hold<Model> model = Pooled();
  BoxMgrInst().LoadBox(model, "mdl1002", BoxMode::Simple);
  const std::size_t sockets = model->Children().size();
  for (const BoxMode mode : {BoxMode::Full, BoxMode::Simple, BoxMode::Full}) {
    poolMgr().BackExtCharacter(model);
    ASSERT_EQ(Pooled(), model);
    EXPECT_EQ(BoxMgrInst().LoadBox(model, "mdl1002", mode).has_value(), mode == BoxMode::Full);
    EXPECT_EQ(model->Children().size(), sockets);
    EXPECT_EQ(model->VolumesOf("tpose").entries.size(), 4u);
    EXPECT_THAT(CuesOf(model, "arise"), ElementsAre("Audio 10201", "nohurt", "resethurt"));
  }
}

TEST_F(BoxMgrTest, AFileIsReadOnceUntilTheCacheIsReleased) {
  const auto write = [](const char* text) {
    host().files.Write("script/setting/bounding/a.cfg", text);
  };
  Loaded("a");
  Loaded("a");
  EXPECT_THAT(log, Contains(HasSubstr("cannot read setting/bounding/a")).Times(1));
  write(R"(Socket = { { Name = "first" } })");
  BoxMgrInst().ReleaseCache();
  EXPECT_TRUE(Loaded("a")->Child("first"));
  write(R"(Socket = { { Name = "second" } })");
  EXPECT_TRUE(Loaded("a")->Child("first"));
  BoxMgrInst().ReleaseCache();
  EXPECT_TRUE(Loaded("a")->Child("second"));
}

TEST_F(BoxMgrTest, AnAttackThatNobodyListsGetsTheStandIn) {
  const Hold<Model> target = StandingAhead("mdl1001", 700);
  const auto hitsWith = [&](Name file, Name clip, double reach) {
    const Hold<Model> model = Loaded(file);
    for (int i = 0; i < 2; ++i) BoxMgrInst().ProvideAttack(model, file, clip, reach);
    return std::pair(HitsOf(model, clip, target).size(), CuesOf(model, clip));
  };
  // The common blow, one of its own, and a trick, which reaches as far as it does.
  EXPECT_EQ(hitsWith("mdl20023", "atk02", 700),
            std::pair(std::size_t{1}, Lines{"Audio 20011", "back", "cmd"}));
  EXPECT_EQ(hitsWith("mdl20023", "atk02", 250).first, 0u);
  EXPECT_EQ(hitsWith("mdl20011", "atk02", 700).first, 1u);
  EXPECT_EQ(hitsWith("mdl20011", "skill_thorn", 100),
            std::pair(std::size_t{1}, Lines{"Audio 20014", "Audio 20012", "back", "cmd"}));
  EXPECT_EQ(hitsWith("mdl20011", "idle", 700), std::pair(std::size_t{0}, Lines()));
  EXPECT_EQ(hitsWith("mdl20012", "boss_skill3", 700),
            std::pair(std::size_t{0}, Lines()));  // listed empty
  EXPECT_EQ(hitsWith("mdl19000", "boss_dqz_skill3", 700),
            std::pair(std::size_t{0}, Lines()));  // complete
}

TEST_F(BoxMgrTest, AnEffectTakesTheRecordOfItsOwnPlay) {
  const Hold<Model> target = StandingAhead("mdl1001", 300);
  const auto framesThatHit = [&](Name file, Name play) {
    const Hold<Effect> effect = host().models.CreateEffect("effect", play);
    effect->Play(true);
    BoxMgrInst().LoadBox(effect, file);
    int frames = 0;
    for (int i = 0; i < 30; ++i, effect->Advance(Host::kFrameMs)) {
      if (host().models.EffectTest(effect, target)) ++frames;
    }
    return frames;
  };
  EXPECT_EQ(framesThatHit("eff1023", "bomb_fire01"), 8);
  EXPECT_EQ(framesThatHit("eff1023", "bomb_fire"), 0);  // too small
  EXPECT_EQ(framesThatHit("eff1023", "bullet"), 0);
  EXPECT_EQ(framesThatHit("eff10001", "companion/attack1"), 2);
}

TEST_F(BoxMgrTest, WhatIsOfAnUnknownClassIsSkipped) {
  Write("bounding/odd", R"(use "setting/bounding/shared/forms"
    Animation = { tpose = {
      Bounding = { { ClassName = "ExtBoundingCone", defend(ball(5)) }, flesh(50) },
      Event = { { ClassName = "ExtEventLight", Time = 0, Colour = 3 }, back(33) },
    } })");
  const Hold<Model> model = Loaded("odd");
  EXPECT_EQ(model->VolumesOf("tpose").entries.size(), 1u);
  EXPECT_THAT(CuesOf(model, "tpose"), ElementsAre("back"));
}

TEST_F(BoxMgrTest, TheTableCheckFindsNamesAndIdsThatLeadNowhere) {
  const std::pair<std::string, const char*> cases[] = {
      {"{ Event = { effect(0, 'a', 'tail') } }", "no socket tail"},
      {"alias('other')", "other is no clip"},
      {"{ UseDefenceName = 'shell' }", "no animation shell"},
      {"sounds(77)", "no row 77 in setting/audio_cfg"},
      {"{ Event = { broadcast('78') } }", "no row 78 in setting/feedback_cfg"},
      {"{ Event = { cue(0, 'cameraeffect', '79') } }", "no row 79 in setting/effect_info"},
      {"{ Bounding = { boxWindow(33, 66, restBox, { HitEffectId = 80 }) } }", "no row 80"},
      {"{ Bounding = { boxWindow(33, 66, restBox, { MissileId = 81 }) } }",
       "missile_cfg has no row 81"},
      {"{ Event = { back(50) } }", "no whole number of frames"},
  };
  for (int number = 0; const auto& [record, mistake] : cases) {
    Write("bounding/wrong" + std::to_string(++number),
          "use 'setting/bounding/shared/forms'\n"
          "Animation = { other = alias('idle'), atk = " +
              record + " }");
  }
  const Lines mistakes = setting().CheckTables();
  for (const auto& [record, mistake] : cases) EXPECT_THAT(mistakes, Contains(HasSubstr(mistake)));
}

TEST_F(BoxMgrTest, EveryAnimationOfEveryModelPlaysToItsEnd) {
  int models = 0;
  for (const std::string& file : setting().TablesIn("setting/bounding")) {
    if (!file.starts_with("mdl")) continue;
    ++models;
    const ModelDescription* const description = ModelDescription::kTable.Find(Name(file));
    ASSERT_TRUE(description) << file << ": " << testing::PrintToString(log);
    const Hold<Model> model = Loaded(file);
    model->SetEvent("__error__", [&](const Args& args) { ADD_FAILURE() << args[0].ToText(); });
    for (const auto& [name, record] : description->Animation) {
      std::size_t cues = 0, fired = 0;
      for (const EventRecord& event : record.Event) {
        if (event.effect) continue;
        ++cues;
        model->SetEvent(event.Text, [&fired](const Args&) { ++fired; });
      }
      // No window may be so short, or lie so late, that no frame falls into it.
      std::set<const HitData*> unseen;
      for (const TrackRecord& track : record.Bounding) {
        for (const VolumeKey& key : track.keys) {
          if (key.kind == VolumeKind::Attack && key.data) unseen.insert(key.data.get());
        }
      }
      const bool ended = PlayOut(model, name, [&](int) {
        for (const auto& entry : model->ClipVolumes().entries) unseen.erase(entry.volume->Data());
      });
      EXPECT_TRUE(ended) << file << ' ' << name.Str();
      EXPECT_EQ(fired, cues) << file << ' ' << name.Str();
      EXPECT_THAT(unseen, IsEmpty()) << file << ' ' << name.Str();
    }
    Frames();
  }
  EXPECT_GE(models, 114);
}

}  // namespace
