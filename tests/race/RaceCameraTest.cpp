// The cars that the camera shows at the end of a race and after a wreck.
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

namespace {
// Adds up by how much an object turns, in any direction.
struct TotalRotation {
  const Transform& transform;
  Quaternion last = transform.Rotation();
  float degrees = 0;

  void Update() {
    degrees += Angle(transform.Rotation(), last);
    last = transform.Rotation();
  }
};
}  // namespace

// Checks that the car is in the picture, and not at its left or right edge. maxOffset: up or down from the middle, as a share of
// the picture's height
static void ExpectInPicture(const Camera& camera, const DriftCar& car, float maxOffset) {
  const Vector3 viewportPosition = camera.WorldToViewport(PositionOf(car));
  ASSERT_GT(viewportPosition.z, 0) << "behind the camera";
  ASSERT_NEAR(viewportPosition.x, .5f, .3f);
  ASSERT_NEAR(viewportPosition.y, .5f, maxOffset);
}

TEST(RaceCamera, KeepsTheWinnerInThePicture) {
  WholeRace session({.rivals = 0});
  session.Start();
  world::Play(4);
  const Camera& camera = *session.race->Camera()->Camera();
  int shots = 0;
  for (const Ref<ScriptedSequence>& shot : SceneObject::AllInScenes<ScriptedSequence>()) {
    const bool followsVictory = shot->object->Parent() && shot->object->Parent()->name == "Outros";  // see EndShots.cpp
    if (!followsVictory) continue;
    ++shots;
    SCOPED_TRACE(shot->object->name);
    session.race->RemoveCurrentScriptedSequence();
    world::Play(.5);
    session.race->SetScriptedSequence(shot, {.forceReset = true});
    for (float time = 0; time < 3; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      ExpectInPicture(camera, session.Player(), /*maxOffset=*/.45f);
      if (HasFatalFailure()) FAIL() << "after " << time << " s";
    }
  }
  EXPECT_GT(shots, 0);
}

TEST(RaceCamera, KeepsTheWreckInThePicture) {
  WholeRace session({.rivals = 0});
  session.Start();
  world::Play(4);
  const Vector3 crashPosition = PositionOf(session.Player());
  session.Player().Crash();
  const Camera& camera = *session.race->Camera()->Camera();
  TotalRotation cameraRotation{*camera.object->Transform()};
  TotalRotation wreckRotation{*session.Player().object->Transform()};
  for (float time = 0; time < 5 && session.race->EngineState() == playerDied; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    ExpectInPicture(camera, session.Player(), /*maxOffset=*/.3f);
    constexpr float minDistance = 5, maxDistance = 21;  // m; otherwise the wreck would fill the picture or be too small
    const float distance = camera.WorldToViewport(PositionOf(session.Player())).z;
    EXPECT_GT(distance, minDistance);
    EXPECT_LT(distance, maxDistance);
    if (HasFailure()) FAIL() << "after " << time << " s";
    cameraRotation.Update();
    wreckRotation.Update();
  }
  EXPECT_GT(wreckRotation.degrees, 180);
  EXPECT_LT(cameraRotation.degrees, wreckRotation.degrees / 2) << "the camera spins with the wreck";
  EXPECT_GT(Distance(PositionOf(session.Player()), crashPosition), 30) << "the wreck stops at once";
}

TEST(RaceCamera, ShowsTheRivalTooAfterANarrowDefeat) {
  for (const float lead : {20.f, -15.f}) {  // m; the rival is just ahead of the player, or just behind
    SCOPED_TRACE(lead);
    Reset();
    WholeRace session({.rivals = 1});
    session.Start();
    world::Play(8);
    const Transform& player = *session.Player().object->Transform();
    Transform& rival = *session.race->CarManager()->GetRivalCarsNonAlloc()[0]->object->Transform();
    rival.SetPosition(player.Position() + player.Forward() * lead);
    session.race->SetEngineState(lostLevel);
    const Transform& eye = *session.race->Camera()->Camera()->object->Transform();
    constexpr float halfWidth = 32;  // degrees from the middle of the picture to its edge
    const auto expectSeen = [&](const Transform& car) {
      EXPECT_LT(Angle(car.Position() - eye.Position(), eye.Forward()), halfWidth);
    };
    world::Play(1);
    expectSeen(player);
    expectSeen(rival);
    EXPECT_LT(Dot(eye.Forward(), rival.Forward()), -.5f) << "the camera doesn't look at the rival from in front";
    world::Play(2);
    expectSeen(player);
  }
}

TEST(RaceCamera, StaysBelowTheRoofWhenItShowsAWreck) {
  constexpr float roof = 7.4f;  // m above a bunker's road
  WholeRace session;
  session.rules.level = "track_SI_BNK_bunkerTunnelsVersus";  // through a bunker
  session.Start();
  world::Play(8);
  for (int wreck = 0; wreck < 4; ++wreck) {
    session.Player().Crash();
    const float ground = PositionOf(session.Player()).y;
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      EXPECT_LT(PositionOf(*session.race->Camera()->Camera()).y, ground + roof);
    }
    session.ContinueAfterWreck();
    world::Play(4);  // drives on, to another place in the bunker
  }
}
