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
  film.track->Add(/*start=*/1.5f, /*duration=*/1, /*scale=*/3);
  film.director->Play();
  const auto scaleAt = [&](double time) {
    world::Play(time - film.director->Time());
    return Clock::scale;
  };
  EXPECT_FLOAT_EQ(scaleAt(.5), 1);
  EXPECT_FLOAT_EQ(scaleAt(1.2), .2f);
  EXPECT_FLOAT_EQ(scaleAt(2.2), 1) << "the game is faster than at normal speed";
  EXPECT_FLOAT_EQ(scaleAt(5), 1);
  EXPECT_FALSE(film.director->IsPlaying());
}

TEST(GameTimeline, FreezesARace) {
  WholeRace whole({.rivals = 0, .hasIntro = false});
  whole.Start();
  world::Play(1);  // the car gains speed
  const RealTimeTimeline<KovraEngine::Timeline::TimeScaleTrack> film;
  film.track->Add(/*start=*/0, /*duration=*/1, /*scale=*/0);
  film.director->Play();
  world::Play(.5);
  const Vector3 position = GameEngine::CarPosition();
  world::Play(.2);
  EXPECT_EQ(GameEngine::CarPosition(), position);

  world::Play(1);  // until after the end of the clip
  EXPECT_FLOAT_EQ(Clock::scale, 1);
  EXPECT_GT(GameEngine::CarPosition().z, position.z + 5);
}

TEST(GameTimeline, HidesTheHudForItsClip) {
  using enum HUD_EVENT_TYPE;
  WholeRace whole({.rivals = 0});
  std::vector<HUD_EVENT_TYPE> heard;
  const Subscription hudSubscription = GameEvents::EngineHUDEventTriggered.Add([&](const EngineHUDEvent& event) {
    if (event.eventType == hide_ui || event.eventType == show_ui) heard.push_back(event.eventType);
  });
  const RealTimeTimeline<KovraEngine::Timeline::GameUITrack> film;
  film.track->Add(/*start=*/.5f, /*duration=*/3);
  film.director->Play();
  world::Play(1);
  EXPECT_THAT(heard, ElementsAre(hide_ui));
  film.director->Stop();  // in the middle of the clip
  EXPECT_THAT(heard, ElementsAre(hide_ui, show_ui));
}

TEST(AnimatedCar, MovesACarAndReleasesItWithItsSpeed) {
  constexpr float speed = 20;        // m/s
  constexpr double frameTime = .04;  // s; two physics steps
  WholeRace whole({.rivals = 1, .hasIntro = false});
  whole.Start();
  const Ref<SceneObject> mover = SceneObject::Create("mover");
  Transform& transform = *mover->Transform();
  transform.SetPosition(GameEngine::CarPosition() + Vector3Up);
  // By default, the component binds the player's car.
  const Ref<KovraEngine::Timeline::AnimatedCar> animatedCar = mover->Add<KovraEngine::Timeline::AnimatedCar>();
  for (double time = 0; time < 1; time += frameTime) {
    transform.SetPosition(transform.Position() + Vector3Forward * (speed * float(frameTime)));
    world::Frames(1, frameTime);
  }
  EXPECT_LT(Distance(GameEngine::CarPosition(), transform.Position()), 1);

  animatedCar->UnBind();
  EXPECT_NEAR(whole.Player().Handling()->carRB->Velocity().z, speed, 1);
  EXPECT_NE(whole.Player().Handling()->carRB->object, mover) << "the car doesn't have its own body again";
  world::Play(1);
  EXPECT_GT(GameEngine::CarPosition().z, transform.Position().z + 10) << "the car doesn't drive on";
}
