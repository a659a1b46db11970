// Timelines that affect the race, and cars that follow them.
#include "game/race/cinematics/AnimatedCar.h"
#include "game/race/cinematics/GameTimeline.h"
#include "tests/race/TestTimeline.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using testing::ElementsAre;

// A timeline of 4 s in real time.
template <class Track> struct RealTimeTimeline : TestTimeline<Track> {
  RealTimeTimeline() {
    this->timeline->fixedDuration = 4;
    this->director->SetUpdateMode(TimelineDirector::UpdateMode::UnscaledTime);
  }
};

TEST(GameTimeline, SlowsTimeAndRestoresIt) {
  world::Make<Timers>();
  const RealTimeTimeline<KovraEngine::Timeline::TimeScaleTrack> film;
  film.track->Add(/*start=*/1, /*duration=*/1, /*scale=*/.2f);
  film.track->Add(/*start=*/1.5f, /*duration=*/1, /*scale=*/3);  // clamped to normal speed
  film.director->Play();
  world::Play(.5);
  EXPECT_FLOAT_EQ(Clock::scale, 1);
  world::Play(.7);
  EXPECT_FLOAT_EQ(Clock::scale, .2f);
  world::Play(1);
  EXPECT_FLOAT_EQ(Clock::scale, 1);
  world::Play(3);
  EXPECT_FLOAT_EQ(Clock::scale, 1);
  EXPECT_FALSE(film.director->IsPlaying());
}

TEST(GameTimeline, FreezesARace) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Start();
  world::Play(1);
  const RealTimeTimeline<KovraEngine::Timeline::TimeScaleTrack> film;
  film.track->Add(/*start=*/0, /*duration=*/1, /*scale=*/0);
  film.director->Play();
  world::Play(.5);
  const Vector3 position = GameEngine::CarPosition();
  world::Play(.2);
  EXPECT_EQ(GameEngine::CarPosition(), position);
  world::Play(1);
  EXPECT_FLOAT_EQ(Clock::scale, 1);
  EXPECT_GT(GameEngine::CarPosition().z, position.z + 5);
}

TEST(GameTimeline, HidesTheHudForItsClip) {
  WholeRace whole({.rivals = 0});
  std::vector<HUD_EVENT_TYPE> heard;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == HUD_EVENT_TYPE::hide_ui || event.eventType == HUD_EVENT_TYPE::show_ui) heard.push_back(event.eventType);
  });
  const RealTimeTimeline<KovraEngine::Timeline::GameUITrack> film;
  film.track->Add(/*start=*/.5f, /*duration=*/3);
  film.director->Play();
  world::Play(1);
  EXPECT_THAT(heard, ElementsAre(HUD_EVENT_TYPE::hide_ui));
  film.director->Stop();  // stops in the middle of the clip
  EXPECT_THAT(heard, ElementsAre(HUD_EVENT_TYPE::hide_ui, HUD_EVENT_TYPE::show_ui));
}

TEST(AnimatedCar, MovesACarAndReleasesItWithItsSpeed) {
  WholeRace whole({.rivals = 1, .hasIntro = false});
  whole.Start();
  Ref<SceneObject> mover = SceneObject::Create("mover");
  mover->Transform()->SetPosition(GameEngine::CarPosition() + Vector3(0, 1, 0));
  // By default, the component binds the player's car.
  const Ref<KovraEngine::Timeline::AnimatedCar> animatedCar = mover->Add<KovraEngine::Timeline::AnimatedCar>();
  for (int i = 0; i < 25; ++i) {
    // 20 m/s, with two physics steps per frame
    mover->Transform()->SetPosition(mover->Transform()->Position() + Vector3(0, 0, .8f));
    world::Frames(1, .04);
  }
  EXPECT_LT(Distance(GameEngine::CarPosition(), mover->Transform()->Position()), 1);
  animatedCar->UnBind();
  EXPECT_NEAR(whole.Player().Handling()->carRB->Velocity().z, 20, 1);
  EXPECT_NE(whole.Player().Handling()->carRB->object, mover) << "the car doesn't have its own body again";
  world::Play(1);
  EXPECT_GT(GameEngine::CarPosition().z, PositionOf(*animatedCar).z + 10) << "the car doesn't drive on";
}
