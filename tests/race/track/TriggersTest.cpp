// Components that trigger others: by distance, time, touch or timeline.
#include "core/Timers.h"
#include "engine/animation/Timeline.h"
#include "engine/input/Input.h"
#include "game/race/track/LevelTimeline.h"
#include "game/race/track/TriggerTimeline.h"
#include "game/race/track/Triggers.h"
#include "tests/race/RaceBench.h"

using namespace engine;

namespace {
// Counts how often it is triggered and reset.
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
  delay->m_Triggerables = {nullptr, delayed};  // empty entries are skipped
  delay->m_Delay = .35f;
  const Ref<TriggerRepeater> repeater = world::Make<TriggerRepeater>();
  repeater->m_Triggerables = {repeated};
  repeater->m_Count = 3;
  repeater->m_Interval = .25f;
  world::Frames(20);  // Timers shortens at least the first ten frames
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
  // distance: m from the start; below 0: from the finish
  const auto addTrigger = [](float distance, const Ref<Counter>& counter) {
    const Ref<DistanceTriggerer> trigger = world::Make<DistanceTriggerer>();
    trigger->m_Distance = distance;
    trigger->m_Triggerables = {counter};
  };
  addTrigger(200, near);
  addTrigger(-100, atEnd);
  const auto expectAfterDriveTo = [&](float z, int triggeredNear, int triggeredAtEnd) {
    bench.player->RespawnAt({0, 0, z}, LookRotation(Vector3Forward));
    bench.Run(.1f);
    EXPECT_EQ(near->triggered, triggeredNear) << z;
    EXPECT_EQ(atEnd->triggered, triggeredAtEnd) << z;
  };
  expectAfterDriveTo(150, 0, 0);
  expectAfterDriveTo(250, 1, 0);
  expectAfterDriveTo(450, 1, 1);
  for (const Ref<DistanceTriggerer>& trigger : SceneObject::AllInScenes<DistanceTriggerer>()) trigger->Reset();  // as after a wreck
  expectAfterDriveTo(250, 2, 1);
}

TEST(Triggers, ATimelineTriggersOthersAtItsCuePointsAndEnd) {
  const Ref<Counter> early = world::Make<Counter>(), late = world::Make<Counter>(), last = world::Make<Counter>();
  const Ref<SceneObject> scene = SceneObject::Create("scene");
  const auto oneSecond = std::make_shared<Timeline>();
  oneSecond->fixedDuration = 1;
  scene->Add<TimelineDirector>()->SetTimeline(oneSecond);
  const Ref<TriggerTimeline> timeline = scene->Add<TriggerTimeline>();
  timeline->cuePointTriggers = {{.Time = .6f, .Triggerables = {late}}, {.Time = .2f, .Triggerables = {nullptr, early}}};
  timeline->triggerOnComplete = {last};
  world::Frames(2);
  EXPECT_FALSE(scene->IsActive()) << "the scene should only be active while its timeline plays";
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

TEST(Triggers, AreTriggeredByTheChosenFinger) {
  const Ref<Counter> counter = world::Make<Counter>();
  const Ref<TriggerOnClick> click = world::Make<TriggerOnClick>();
  click->m_Triggerables = {counter};
  click->m_TouchIndex = 1;
  Input::TouchDown(0, {10, 10});
  world::Frames(2);
  EXPECT_EQ(counter->triggered, 0);
  Input::TouchDown(1, {20, 20});
  world::Frames(3);
  EXPECT_EQ(counter->triggered, 1);
  EXPECT_EQ(counter->reset, 1);  // TriggerOnClick resets its targets before it triggers them
}

// An event of the level's timeline notifies only the listener that has waited longest, which is then removed.
TEST(Triggers, ATimelineEventNotifiesTheOldestListener) {
  struct Listener : Component {
    float notifiedTime = 0;
    void Notify(float time) { notifiedTime = time; }
  };
  const Ref<Listener> first = world::Make<Listener>(), second = world::Make<Listener>();
  LevelTimelineGroup group;
  const Ref<LevelTimelineId> id = group.CreateId("event");
  for (const auto& listener : {first, second}) id->AddListener(To<&Listener::Notify>(listener.Get()));
  EXPECT_EQ(id->GetListener(0), To<&Listener::Notify>(second.Get()));  // index 0 is the newest listener
  EXPECT_FALSE(id->GetListener(2));
  id->Dispatch(1);
  EXPECT_EQ(first->notifiedTime, 1);
  EXPECT_EQ(second->notifiedTime, 0);
  id->Dispatch(2);
  id->Dispatch(3);
  EXPECT_EQ(second->notifiedTime, 2);
}

TEST(Triggers, TimelineEventsHaveUniqueNames) {
  LevelTimelineGroup group;
  group.CreateId("x");
  group.CreateId("x_1");
  EXPECT_EQ(group.GetUniqueId("x"), "x_2");
}
