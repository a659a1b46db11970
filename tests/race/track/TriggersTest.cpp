#include "core/Timers.h"
#include "core/splines/BezierSpline.h"
#include "core/splines/PointPathArray.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Timeline.h"
#include "engine/input/Input.h"
#include "engine/storage/Resources.h"
#include "game/boot/DQuality.h"
#include "game/profile/UserProgressData.h"
#include "game/race/track/LevelTimeline.h"
#include "game/race/track/Paths.h"
#include "game/race/track/TrackResources.h"
#include "game/race/track/TriggerActions.h"
#include "tests/race/RaceBench.h"
#include "tests/race/WholeRace.h"

using namespace engine;

namespace {
struct Counter : Triggerable {
  int triggered = 0;
  int reset = 0;
  void Trigger() override { ++triggered; }
  void Reset() override { ++reset; }
};
}  // namespace

TEST(Triggers, CanDelayAndRepeatOthers) {
  world::Make<Timers>();
  const Ref<Counter> delayed = world::Make<Counter>(), repeated = world::Make<Counter>();
  const Ref<TriggerDelay> delay = world::Make<TriggerDelay>();
  delay->m_Triggerables = {nullptr, delayed};
  delay->m_Delay = .35f;
  const Ref<TriggerRepeater> repeater = world::Make<TriggerRepeater>();
  repeater->m_Triggerables = {repeated};
  repeater->m_Count = 3;
  repeater->m_Interval = .25f;
  world::Frames(20);  // Timers shortens the first ten frames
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

TEST(Triggers, ADistanceTriggersOnceUntilItIsReset) {
  RaceBench bench;
  bench.AddRoad(600);  // the finish is at 500 m
  bench.AddPlayer("civic");
  const Ref<Counter> near = world::Make<Counter>(), atEnd = world::Make<Counter>();
  for (const auto& [distance, counter] : {std::pair(200.f, near), {-100.f, atEnd}}) {
    const Ref<DistanceTriggerer> place = world::Make<DistanceTriggerer>();
    place->m_Distance = distance;
    place->m_Triggerables = {counter};
  }
  const auto driveTo = [&](float z) {
    bench.player->RespawnAt({0, 0, z}, {1, 0, 0, 0});
    bench.Run(.1f);
    return std::pair(near->triggered, atEnd->triggered);
  };
  EXPECT_EQ(driveTo(150), std::pair(0, 0));
  EXPECT_EQ(driveTo(250), std::pair(1, 0));
  EXPECT_EQ(driveTo(450), std::pair(1, 1));
  for (const Ref<DistanceTriggerer>& place : SceneObject::AllInScenes<DistanceTriggerer>()) place->Reset();  // as after a wreck
  EXPECT_EQ(driveTo(250), std::pair(2, 1));
}

TEST(Triggers, ATimelineTriggersOthersAtItsCuePointsAndEnd) {
  const Ref<Counter> early = world::Make<Counter>(), late = world::Make<Counter>(), last = world::Make<Counter>();
  const Ref<SceneObject> scene = SceneObject::Create("scene");
  const auto second = std::make_shared<Timeline>();
  second->fixedDuration = 1;
  scene->Add<TimelineDirector>()->SetTimeline(second);
  const Ref<TriggerTimeline> timeline = scene->Add<TriggerTimeline>();
  timeline->cuePointTriggers = {{.6f, {late}}, {.2f, {nullptr, early}}};
  timeline->triggerOnComplete = {last};
  world::Frames(2);
  EXPECT_FALSE(scene->IsActive());
  for (int round = 1; round <= 2; ++round) {
    timeline->Trigger();
    world::Play(.4);
    EXPECT_EQ(early->triggered, round);
    EXPECT_EQ(late->triggered, round - 1);
    world::Play(1);
    EXPECT_EQ(late->triggered, round);
    EXPECT_EQ(last->triggered, round);
    EXPECT_FALSE(scene->IsActive());
    timeline->Reset();
  }
}

TEST(Triggers, CanSetParametersOfAnimators) {
  AnimatorController::Add("test/door",
      ReadJson(R"({"states": {"Closed": {"loops": true}, "Open": {"loops": true}, "Knocked": {"length": 0.1, "next": "Closed"}},
    "transitions": [{"from": "Closed", "to": "Open", "when": "open"}, {"from": "Open", "to": "Closed", "when": "!open"},
                    {"from": "Closed", "to": "Knocked", "when": "knock"}]})"));
  const Ref<SceneObject> door = SceneObject::Create("door");
  const Ref<Animator> animator = door->Add<Animator>();
  animator->SetController("test/door");
  const Ref<TriggerAnimatorBool> opens = door->Add<TriggerAnimatorBool>();
  opens->m_ParamName = "open";
  world::Frames(2);
  opens->Trigger();
  world::Frames(2);
  EXPECT_EQ(animator->CurrentState(), "Open");
  opens->Reset();
  EXPECT_EQ(animator->CurrentState(), "Closed");  // at once
  const Ref<TriggerAnimatorTrigger> knocks = door->Add<TriggerAnimatorTrigger>();
  knocks->m_ParamName = "knock";
  knocks->Trigger();
  world::Frames(2);
  EXPECT_EQ(animator->CurrentState(), "Knocked");
  world::Play(.3);
  EXPECT_EQ(animator->CurrentState(), "Closed");
}

TEST(Triggers, AreTriggeredByTheChosenFinger) {
  const Ref<Counter> by = world::Make<Counter>();
  const Ref<TriggerOnClick> click = world::Make<TriggerOnClick>();
  click->m_Triggerables = {by};
  click->m_TouchIndex = 1;
  Input::TouchDown(0, {10, 10});
  world::Frames(2);
  EXPECT_EQ(by->triggered, 0);
  Input::TouchDown(1, {20, 20});
  world::Frames(3);
  EXPECT_EQ(by->triggered, 1);
  EXPECT_EQ(by->reset, 1);
}

// An event of the level's timeline notifies only the listener that has waited longest.
TEST(Triggers, ATimelineEventNotifiesTheOldestListener) {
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
  EXPECT_EQ(id->GetListener(0), To<&Listener::Hear>(second.Get()));  // index 0 is the newest listener
  EXPECT_FALSE(id->GetListener(2));
  id->Dispatch(1);
  EXPECT_EQ(first->heard, 1);
  EXPECT_EQ(second->heard, 0);
  id->Dispatch(2);
  id->Dispatch(3);
  EXPECT_EQ(second->heard, 2);
}

TEST(TrackResources, DependOnDifficultyQualityAndStory) {
  const Ref<KovraEngine::TrackResources> resources = world::Make<KovraEngine::TrackResources>();
  resources->difficulty = {{"1"}, {"2"}, {"3"}};
  resources->lowQuality = {{"low"}};
  resources->highQuality = {{"high"}};
  resources->stories.resize(2);
  resources->stories[0].id = resources->stories[1].id = NODE_ID::F;
  resources->stories[1].disableWhenMatch = true;
  const struct {
    int difficulty;
    size_t all;
    size_t alone;
  } cases[] = {{0, 0, 0}, {2, 2, 1}, {5, 3, 1}};
  for (const auto& [difficulty, all, alone] : cases) {
    EXPECT_EQ(resources->AssetsForDifficulty(difficulty, true).size(), all);
    EXPECT_EQ(resources->AssetsForDifficulty(difficulty, false).size(), alone);
  }
  EXPECT_EQ(resources->AssetsForDifficulty(5, false).front()->assetPath, "3");
  EXPECT_EQ(resources->AssetsForQuality(eLevelQuality::Medium).size(), 1u);
  EXPECT_TRUE(resources->Contains("high"));
  EXPECT_FALSE(resources->Contains("hig"));
  EXPECT_FALSE(resources->Contains(""));
  // includes the lower levels, although there is nothing for medium quality
  EXPECT_EQ(resources->AssetsForQuality(eLevelQuality::High).size(), 2u);
  DRace itsOwn, other;  // two races, since a race reads its StoryID only once
  itsOwn.StoryID = "M_F";
  other.StoryID = "A";
  EXPECT_EQ(resources->AssetsForStory(&itsOwn).front(), &resources->stories[0]);
  EXPECT_EQ(resources->AssetsForStory(&other).front(), &resources->stories[1]);
  EXPECT_TRUE(resources->AssetsForStory(nullptr).empty());
}

static const ResourceMaker inParts("Test/InParts", [](const std::string&) {
  Owned<SceneObject> made = SceneObject::CreateTemplate("thing");
  for (const char* name : {"first", "off", "last"}) SceneObject::Create(name, made.get());
  made->Child("off")->SetActive(false);
  return made;
});

TEST(TrackResources, AreSwitchedOnPartByPart) {
  using KovraEngine::TrackResources;
  TrackResources::alwaysUseImmediateInitialization = false;
  const Ref<TrackResources> resources = world::Make<TrackResources>();
  resources->custom = {{"Test/InParts"}};
  resources->StartRoutine(resources->LoadAsync(resources->CustomAssets()));
  std::set<std::string> visibleTogether;  // the parts that were switched on together in any frame
  for (int frame = 0; frame < 20; ++frame) {
    world::Frames(1);
    std::string visibleParts;
    for (const char* name : {"first", "off", "last"})
      if (const Ref<SceneObject> part = resources->object->FindDescendant(name); part && part->IsSwitchedOn()) visibleParts += name;
    visibleTogether.insert(visibleParts);
  }
  EXPECT_EQ(visibleTogether, (std::set<std::string>{"first", "firstlast"}));
  // the template is unchanged, so the next copy begins in the same way
  EXPECT_TRUE(TrackResources::LoadAsset(resources->custom[0])->Child("last")->IsSwitchedOn());
}

TEST(Paths, AreParametrisedByLength) {
  KovraEngine::PointPathArray path({{0, 0, 0}, {0, 0, 10}, {0, 0, 30}});
  EXPECT_FLOAT_EQ(path.GetPoint(.5f).z, 15);
  EXPECT_FLOAT_EQ(path.GetPoint(2.f).z, 30);
  EXPECT_FLOAT_EQ(path.GetNormalizedTime({5, 0, 20}), 2 / 3.f);
  path.SetSmoothing(.5f);
  EXPECT_EQ(path.GetPath().size(), 15u);
  EXPECT_FLOAT_EQ(path.GetPath().back().position.z, 30);
}

TEST(Paths, FollowTrajectoriesAndSplines) {
  using namespace KovraEngine;
  const Ref<TrajectoryPath> flight = world::Make<TrajectoryPath>();
  flight->object->Transform()->SetEulerAngles({0, 90, 0});
  flight->force = 10;
  flight->SetDuration(2);
  EXPECT_LT(Distance(flight->GetPosition(1), {20, -19.62f, 0}), .01f);
  EXPECT_NEAR(flight->GetNormalizedTime(flight->GetPosition(.6f)), .6f, .02f);
  flight->SetDrag(.5f);
  EXPECT_LT(Magnitude(flight->GetPosition(1)), 27);

  const Ref<Norv::Splines::BezierSpline> rail = world::Make<Norv::Splines::BezierSpline>();
  rail->m_Points = {{0, 0, 0}, {0, 0, 10}, {10, 0, 20}, {20, 0, 20}};
  const Ref<CameraDollyPath> dolly = rail->object->Add<CameraDollyPath>();
  EXPECT_LT(Distance(dolly->GetPosition(1), {20, 0, 20}), .01f);
  const Ref<PathFollower> follower = world::Make<PathFollower>();
  follower->path = dolly;
  follower->speed = 10;
  world::Play(1.5);
  const Vector3 position = follower->object->Transform()->Position();
  EXPECT_LT(Distance(position, dolly->GetClosestPoint(position)), .5f);
  EXPECT_GT(Magnitude(position), 11);
  world::Play(4);
  EXPECT_LT(Distance(follower->object->Transform()->Position(), {20, 0, 20}), .5f);
}

// Salutes are fireworks over the road, see content/tracks/Salutes.h.
TEST(Salutes, ComeAtFixedTimesInVersusRaces) {
  for (bool isVersus : {true, false}) {
    SCOPED_TRACE(isVersus);
    Reset();
    WholeRace whole({.rivals = 0});
    whole.rules.StoryID = "A";
    Storage::User().ProgressData().eGameMode = isVersus ? eGameMode::Versus : eGameMode::Mission;
    whole.Start();
    const auto salutes = whole.race->Level()->object->All<TriggerAheadOfPlayer>(Scope::Descendants);
    const auto countLaunched = [&] {
      return std::ranges::count_if(
          salutes, [](const auto& each) { return each->object->Transform()->LocalPosition() != Vector3Zero; });
    };
    world::Play(.5);
    EXPECT_EQ(countLaunched(), 0);
    world::Play(isVersus ? 2 : 5);  // by now, the start is behind the car
    EXPECT_EQ(countLaunched(), 1);
    world::Play(isVersus ? 26 : 15);
    if (isVersus) EXPECT_GE(countLaunched(), 3);
    else EXPECT_EQ(countLaunched(), 1);
  }
}
