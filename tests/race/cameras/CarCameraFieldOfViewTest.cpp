// How speed, boosts and braking change the camera's field of view, and blur the picture.
#include "engine/render/Renderer.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

// Starts a boost, and runs until the view is at its widest.
static void StartBoost(CameraBench& view) {
  view.Handling().RefillBoost(1);
  view.Controls().OnBoostInput();
  view.Run(.6f);
}

// ---- field of view

TEST(CarCameraFieldOfView, WidensAtTheStartOfABoost) {
  CameraBench view;
  view.DriveAt(50);
  const float before = view.ChaseCamera().FieldOfView();
  StartBoost(view);
  EXPECT_GT(view.ChaseCamera().FieldOfView(), before + 25);
}

TEST(CarCameraFieldOfView, NarrowsALittleDuringABoost) {
  CameraBench view;
  view.DriveAt(50);
  StartBoost(view);
  const float widest = view.ChaseCamera().FieldOfView();
  view.Run(.8f);
  EXPECT_LT(view.ChaseCamera().FieldOfView(), widest - 2);
}

TEST(CarCameraFieldOfView, ReturnsAfterABoost) {
  CameraBench view;
  view.DriveAt(50);
  const float before = view.ChaseCamera().FieldOfView();
  StartBoost(view);
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(1.2f);
  EXPECT_NEAR(view.ChaseCamera().FieldOfView(), before, 8);
}

TEST(CarCameraFieldOfView, IgnoresTheBoostsOfRivals) {
  CameraBench view;
  const Ref<DriftCar> rival = view.AddRival("gtx", {6, 0, 60});
  view.DriveAt(50);
  StartBoost(view);
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(.3f);

  // The field of view is narrowing after the player's boost. A rival's boost must not stop this.
  const float before = view.ChaseCamera().FieldOfView();
  rival->Handling()->TriggerBoost(FxNitroStrength::Mid);
  view.Run(1 / 60.f);
  EXPECT_NEAR(view.ChaseCamera().FieldOfView(), before, 2);
  rival->Handling()->EndBoost({.resetMeter = true});
  view.Run(.6f);
  EXPECT_LT(view.ChaseCamera().FieldOfView(), before - 20);
}

TEST(CarCameraFieldOfView, NarrowsALittleWhileTheCarBrakes) {
  CameraBench view;
  view.DriveAt(60);
  const float before = view.ChaseCamera().FieldOfView();
  float narrowest = before;
  view.Controls().OnBrakeInput();
  view.Watch(1, [&] { narrowest = std::min(narrowest, view.ChaseCamera().FieldOfView()); });
  EXPECT_LT(narrowest, before - 2);
  EXPECT_GT(narrowest, 60);
}

// ---- blur

static float EdgeBlur() { return ShaderGlobals().GetFloat("_Haste"); }
static float BoostEffect() { return ShaderGlobals().GetFloat("_BoostRush"); }

TEST(CarCameraBlur, BlursTheEdgesAtGreatSpeed) {
  CameraBench view;
  view.DriveAt(50);
  EXPECT_GT(EdgeBlur(), .1f);
  EXPECT_EQ(BoostEffect(), 0);
}

TEST(CarCameraBlur, IsStrongerDuringABoost) {
  CameraBench view;
  view.DriveAt(50);
  const float before = EdgeBlur();
  StartBoost(view);
  EXPECT_GT(EdgeBlur(), before);
  EXPECT_GT(BoostEffect(), .9f);
}

TEST(CarCameraBlur, EndsWhenTheCameraIsSwitchedOff) {
  CameraBench view;
  view.SetSpeed(20);
  view.Show([](ScriptedSequence& s) { s.sequenceDuration = 5; });
  view.Run(.5f);
  view.ChaseCamera().object->SetActive(false);
  EXPECT_EQ(ShaderGlobals().GetFloat("_OLZblur"), 0);
}
