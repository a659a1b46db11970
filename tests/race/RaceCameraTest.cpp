// What the camera shows at the end of a race, and of a wreck.
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/WholeRace.h"
using namespace engine;
using namespace KovraEngine;
using enum ENGINESTATE;

TEST(WholeRace, TheWinnerStaysInThePicture) {
  WholeRace alone({.rivals = 0});
  alone.Start();
  world::Play(4);
  const Camera& camera = *alone.race->Camera()->Camera();
  int shots = 0;
  for (const Ref<ScriptedSequence>& shot : SceneObject::AllInScenes<ScriptedSequence>()) {
    if (!shot->object->Parent() || shot->object->Parent()->name != "Outros") continue;
    ++shots;
    alone.race->RemoveCurrentScriptedSequence();
    world::Play(.5);
    alone.race->SetScriptedSequence(shot, {.forceReset = true});
    for (float time = 0; time < 3; time += 1 / 60.f) {
      world::Frames(1, 1 / 60.);
      const Vector3 seen = camera.WorldToViewport(PositionOf(alone.Player()));
      ASSERT_GT(seen.z, 0) << shots << " after " << time << " s";
      ASSERT_NEAR(seen.x, .5f, .3f) << shots << " after " << time << " s";
      ASSERT_NEAR(seen.y, .5f, .45f) << shots << " after " << time << " s";
    }
  }
  EXPECT_GT(shots, 0);
}

namespace {
// Sums up how far an object turns, in any direction.
struct TotalRotation {
  explicit TotalRotation(const Transform& transform) : transform(transform), last(transform.Rotation()) {}
  void Update() {
    degrees += Angle(transform.Rotation(), last);
    last = transform.Rotation();
  }
  const Transform& transform;
  Quaternion last;
  float degrees = 0;
};
}  // namespace

TEST(WholeRace, TheWreckStaysInThePicture) {
  WholeRace alone({.rivals = 0});
  alone.Start();
  world::Play(4);
  const Vector3 crashPosition = PositionOf(alone.Player());
  alone.Player().Crash();
  const Camera& camera = *alone.race->Camera()->Camera();
  TotalRotation cameraRotation(*camera.object->Transform());
  TotalRotation wreckRotation(*alone.Player().object->Transform());
  for (float time = 0; time < 5 && alone.race->EngineState() == playerDied; time += 1 / 60.f) {
    world::Frames(1, 1 / 60.);
    const Vector3 seen = camera.WorldToViewport(PositionOf(alone.Player()));
    ASSERT_NEAR(seen.x, .5f, .3f) << "after " << time << " s";
    ASSERT_NEAR(seen.y, .5f, .3f) << "after " << time << " s";
    ASSERT_NEAR(seen.z, 13, 8) << "after " << time << " s";  // m away
    cameraRotation.Update();
    wreckRotation.Update();
  }
  EXPECT_GT(wreckRotation.degrees, 180);
  EXPECT_LT(cameraRotation.degrees, wreckRotation.degrees / 2) << "the camera spins with the wreck";
  EXPECT_GT(Distance(PositionOf(alone.Player()), crashPosition), 30) << "the wreck stops at once";
}

TEST(WholeRace, ANarrowDefeatShowsTheRivalToo) {
  for (const float ahead : {20.f, -15.f}) {  // m
    Reset();
    WholeRace whole({.rivals = 1});
    whole.Start();
    world::Play(8);
    const Transform& player = *whole.Player().object->Transform();
    Transform& rival = *whole.race->CarManager()->GetRivalCarsNonAlloc()[0]->object->Transform();
    rival.SetPosition(player.Position() + player.Forward() * ahead);
    whole.race->SetEngineState(lostLevel);
    const Transform& eye = *whole.race->Camera()->Camera()->object->Transform();
    const auto sees = [&](const Transform& car) {
      EXPECT_GT(Dot(Normalized(car.Position() - eye.Position()), eye.Forward()), .85f) << ahead;
    };
    world::Play(1);
    sees(player);
    sees(rival);
    EXPECT_LT(Dot(eye.Forward(), rival.Forward()), -.5f) << "the camera doesn't look at the rival from in front";
    world::Play(2);
    sees(player);
    whole.race->QuitRace();
    EXPECT_TRUE(whole.race->CarManager()->GetCarsFinishingList().back()->IsPlayer) << "a player who quits isn't ranked last";
  }
}

TEST(WholeRace, TheCameraStaysBelowTheRoofWhenItShowsAWreck) {
  constexpr float roof = 7.4f;  // m above a bunker's road
  WholeRace whole;
  whole.rules.level = "track_SI_BNK_bunkerTunnelsVersus";
  whole.Start();
  world::Play(8);
  for (int wreck = 0; wreck < 4; ++wreck) {  // each time at another place
    whole.Player().Crash();
    const float ground = PositionOf(whole.Player()).y;
    for (int i = 0; i < 60; ++i) {
      world::Frames(1, 1 / 60.);
      EXPECT_LT(PositionOf(*whole.race->Camera()->Camera()).y, ground + roof);
    }
    whole.race->RaceExtenderAccept(1);
    whole.Player().SwitchToAiControlled();
    world::Play(4);
  }
}
