#include "boot/DQuality.h"
#include "core/Timers.h"
#include "core/splines/PointPathArray.h"
#include "engine/storage/Resources.h"
#include "profile/UserProgressData.h"
#include "race/track/LevelTimeline.h"
#include "race/track/TrackResources.h"
#include "race/track/Triggers.h"
#include "tests/race/WholeRace.h"

using namespace engine;

namespace {
struct Counter : Triggerable {
  int triggered = 0, reset = 0;
  void Trigger() override { ++triggered; }
  void Reset() override { ++reset; }
};
}  // namespace

TEST(Triggers, PassOnLaterAndAgain) {
  world::Make<Timers>();
  const Ref<Counter> delayed = world::Make<Counter>(), repeated = world::Make<Counter>();
  const Ref<TriggerDelay> delay = world::Make<TriggerDelay>();
  delay->m_Triggerables = {nullptr, delayed};
  delay->m_Delay = .35f;
  const Ref<TriggerRepeater> repeater = world::Make<TriggerRepeater>();
  repeater->m_Triggerables = {repeated};
  repeater->m_Count = 3;
  repeater->m_Interval = .25f;
  world::Frames(20);  // until frames count in full
  delay->Trigger();
  repeater->Trigger();
  EXPECT_EQ(repeated->triggered, 1);
  world::Play(.3);
  EXPECT_EQ(delayed->triggered, 0);
  EXPECT_EQ(repeated->triggered, 2);
  world::Play(.1);
  EXPECT_EQ(delayed->triggered, 1);
  repeater->Reset();
  world::Play(1);
  EXPECT_EQ(repeated->triggered, 2);
  EXPECT_EQ(repeated->reset, 1);
}

TEST(Triggers, ATimeOfTheLevelServesWhoHasWaitedLongest) {
  struct Listener : Component {
    float heard = 0;
    void Hear(float time) { heard = time; }
  };
  const Ref<Listener> first = world::Make<Listener>(), second = world::Make<Listener>();
  LevelTimelineGroup group;
  const Ref<LevelTimelineId> id = group.CreateId("x_1");
  group.CreateId("x");
  EXPECT_EQ(group.GetUniqueId("x"), "x_2");
  for (const auto& listener : {first, second}) id->AddListener(To<&Listener::Hear>(listener.Get()));
  id->Dispatch(1);
  EXPECT_EQ(first->heard, 1);
  EXPECT_EQ(second->heard, 0);
  id->Dispatch(2);
  id->Dispatch(3);
  EXPECT_EQ(second->heard, 2);
}

TEST(TrackResources, ChooseWhatBelongsToARace) {
  const Ref<KovraEngine::TrackResources> resources = world::Make<KovraEngine::TrackResources>();
  resources->difficulty = {{"1"}, {"2"}, {"3"}};
  resources->lowQuality = {{"low"}};
  resources->highQuality = {{"high"}};
  resources->stories.resize(2);
  resources->stories[0].id = resources->stories[1].id = NODE_ID::F;
  resources->stories[1].disableWhenMatch = true;
  const struct {
    int difficulty;
    size_t all, alone;
  } cases[] = {{0, 0, 0}, {2, 2, 1}, {5, 3, 1}};
  for (const auto& [difficulty, all, alone] : cases) {
    EXPECT_EQ(resources->OfDifficulty(difficulty, true).size(), all);
    EXPECT_EQ(resources->OfDifficulty(difficulty, false).size(), alone);
  }
  EXPECT_EQ(resources->OfDifficulty(5, false).front()->assetPath, "3");
  EXPECT_EQ(resources->OfQuality(eLevelQuality::Medium).size(), 1u);
  EXPECT_EQ(resources->OfQuality(eLevelQuality::High).size(), 2u);  // beyond an empty middle one
  DRace itsOwn, other;                                              // they read their letters once
  itsOwn.StoryID = "M_F";
  other.StoryID = "A";
  EXPECT_EQ(resources->OfStory(&itsOwn).front(), &resources->stories[0]);
  EXPECT_EQ(resources->OfStory(&other).front(), &resources->stories[1]);
  EXPECT_TRUE(resources->OfStory(nullptr).empty());
}

static const ResourceMaker inParts("Test/InParts", [](const std::string&) {
  Owned<SceneObject> made = SceneObject::CreateTemplate("thing");
  for (const char* name : {"first", "off", "last"}) SceneObject::Create(name, made.get());
  made->Child("off")->SetActive(false);
  return made;
});

TEST(TrackResources, ThingsCanShowUpPartByPart) {
  using KovraEngine::TrackResources;
  TrackResources::alwaysUseImmediateInitialization = false;
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->custom = {{"Test/InParts"}};
  resources->StartRoutine(resources->LoadAsync(resources->OfCustom()));
  std::set<std::string> seen;  // which parts were on, frame by frame
  for (int frame = 0; frame < 20; ++frame) {
    world::Frames(1);
    std::string on;
    for (const char* name : {"first", "off", "last"})
      if (const Ref<SceneObject> part = resources->object->Nearest(name); part && part->IsSwitchedOn()) on += name;
    seen.insert(on);
  }
  EXPECT_EQ(seen, (std::set<std::string>{"first", "firstlast"}));
  EXPECT_TRUE(TrackResources::LoadAsset(resources->custom[0])->Child("last")->IsSwitchedOn());  // the next copy begins as this one
}

TEST(Paths, GoByTheLengthOfTheWay) {
  KovraEngine::PointPathArray path({{0, 0, 0}, {0, 0, 10}, {0, 0, 30}});
  EXPECT_FLOAT_EQ(path.GetPoint(.5f).z, 15);
  EXPECT_FLOAT_EQ(path.GetPoint(2).z, 30);
  EXPECT_FLOAT_EQ(path.GetNormalizedTime({5, 0, 20}), 2 / 3.f);
  path.SetSmoothing(.5f);
  EXPECT_EQ(path.GetPath().size(), 15u);
  EXPECT_FLOAT_EQ(path.GetPath().back().position.z, 30);
}

TEST(Salutes, ComeAtTheirTimesAgainstRecordedDriversElseWhereThePlayerIs) {
  for (bool isVersus : {true, false}) {
    SCOPED_TRACE(isVersus);
    Reset();
    WholeRace whole(0);
    whole.rules.StoryID = "A";
    Storage::User().ProgressData().eGameMode = isVersus ? eGameMode::Versus : eGameMode::Mission;
    whole.Start();
    const auto salutes = whole.race->Level()->object->All<TriggerAheadOfPlayer>(Reach::Below);
    const auto seen = [&] {
      return std::ranges::count_if(
          salutes, [](const auto& each) { return each->object->Transform()->LocalPosition() != Vector3Zero; });
    };
    world::Play(.5);
    EXPECT_EQ(seen(), 0);
    world::Play(isVersus ? 2 : 5);  // the start is behind the car
    EXPECT_EQ(seen(), 1);
    world::Play(isVersus ? 26 : 20);
    EXPECT_EQ(seen(), isVersus ? 3 : 1);
  }
}
