// The shakes of the camera behind the player's car.
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

// Returns the largest distance in m by which the camera leaves its place during this time.
static float MaxShake(CameraBench& view, float seconds) {
  float largest = 0;
  view.Watch(seconds, [&] {
    const Vector3 offset = view.RenderCamera().object->Transform()->LocalPosition();
    largest = std::max(largest, Magnitude(offset));
  });
  return largest;
}

static void ShakeStrongly(CameraBench& view) {
  for (int i = 0; i < 5; ++i) view.ChaseCamera().ShakeBroad(3);
}
static void KnockRepeatedly(CameraBench& view) {
  for (int i = 0; i < 5; ++i) view.ChaseCamera().WallKnock(3);
}

TEST(CarCameraShake, Fades) {
  CameraBench view;
  view.SetSpeed(20);
  EXPECT_LT(MaxShake(view, .3f), .01f);
  ShakeStrongly(view);
  const float strong = MaxShake(view, .5f);
  EXPECT_GT(strong, .05f);
  view.Run(4);
  EXPECT_LT(MaxShake(view, .3f), strong / 10);
}

TEST(CarCameraShake, EndsWhenTheCarRespawns) {
  CameraBench view;
  view.SetSpeed(20);
  ShakeStrongly(view);
  const auto isDisplaced = [&] { return MaxShake(view, 1 / 60.f) > .05f; };
  ASSERT_LT(view.RunUntil(isDisplaced), 2);
  view.ChaseCamera().Reset(view.player);
  EXPECT_LT(MaxShake(view, .3f), .02f);
}

TEST(CarCameraShake, DoesNotAddUpRepeatedKnocks) {
  CameraBench view;
  view.SetSpeed(20);
  KnockRepeatedly(view);
  EXPECT_LT(MaxShake(view, .5f), .15f);
}

TEST(CarCameraShake, CanBeSuppressedByCinematics) {
  CameraBench view;
  view.SetSpeed(20);
  view.Show([](ScriptedSequence& s) { s.supressEnvironmentalCameraShakes = 1; });
  KnockRepeatedly(view);
  EXPECT_LT(MaxShake(view, .5f), .02f);
}

TEST(CarCameraShake, BeginsWhenTheCarHitsAWall) {
  CameraBench view;
  view.AddSurface(Layers::EngineWall, {12, -1, -50}, {0, 5, 0}, {0, 0, 2000});  // on the right
  view.player->RespawnAt({0, 0, 0}, AngleAxis(80, Vector3Up));                  // the car heads for the wall
  view.SetSpeed(40);
  const Transform& eye = *view.RenderCamera().object->Transform();
  const Transform& rig = *view.ChaseCamera().object->Transform();  // doesn't shake
  bool hasHit = false;
  float shakeBefore = 0;  // degrees
  float shakeAfter = 0;   // degrees
  view.Watch(1, [&] {
    hasHit |= view.player->collisionResolver->GrindTime() > 0;
    float& shake = hasHit ? shakeAfter : shakeBefore;
    shake = std::max(shake, Angle(eye.Rotation(), rig.Rotation()));
  });
  EXPECT_LT(shakeBefore, .05f);
  EXPECT_GT(shakeAfter, .5f);
}
