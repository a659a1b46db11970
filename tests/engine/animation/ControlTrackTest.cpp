// The track that switches an object on, and controls the components below it.
#include "engine/animation/TimelineTracks.h"
#include "tests/World.h"
using namespace engine;

namespace {
struct ControlledComponent : Component, TimeControlled {
  std::string calls;
  float clipTime = 0;  // s since the start of the clip
  void AtControlStart() override { calls += "start "; }
  void AtControlTime(float time) override { clipTime = time; }
  void AtControlStop() override { calls += "stop "; }
};

// An object that is switched off, and a running timeline with a clip that controls it.
struct ControlTracks : testing::Test {
  static constexpr float clipStart = .5, clipDuration = 1;  // s

  const Ref<SceneObject> controlled = SceneObject::Create("controlled");
  const Ref<ControlledComponent> component = SceneObject::Create("below", controlled)->Add<ControlledComponent>();

  ControlTracks() {
    controlled->SetActive(false);
    auto track = std::make_shared<ControlTrack>("track");
    track->Add(clipStart, clipDuration);
    const Ref<TimelineDirector> director = world::Make<TimelineDirector>();
    director->SetTimeline(std::make_shared<Timeline>(Timeline{.name = "film", .tracks = {track}}));
    director->SetBinding(*track, controlled);
    director->Play();
  }
};
}  // namespace

TEST_F(ControlTracks, SwitchTheirObjectOn) {
  world::Play(clipStart - .2);
  EXPECT_FALSE(controlled->IsActive());
  world::Play(.4);
  EXPECT_TRUE(controlled->IsActive());
}

TEST_F(ControlTracks, ControlComponentsForTheDurationOfTheClip) {
  world::Play(clipStart - .2);
  EXPECT_EQ(component->calls, "");
  world::Play(.6);
  EXPECT_EQ(component->calls, "start ");
  EXPECT_NEAR(component->clipTime, .4f, .05f);
  world::Play(clipDuration);
  EXPECT_EQ(component->calls, "start stop ");
}
