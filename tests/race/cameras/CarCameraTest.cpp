// How the camera behind the player's car moves, shakes and avoids obstacles.
#include <gtest/gtest.h>
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/CameraHeightNode.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(CarCamera, StaysBehindTheCarAndKeepsItInThePicture) {
  CameraBench view;
  view.SetSpeed(1);
  for (auto [steer, seconds] : {std::pair{0.f, 6.f}, {1, 3}, {-1, 3}, {0, 3}}) {
    for (float time = 0; time < seconds; time += .5f) {
      view.HoldSteering(steer, .5f);
      EXPECT_LT(view.ChaseOffset().z, -4) << steer;
      EXPECT_NEAR(Magnitude(view.ChaseOffset()), 9.5f, 3) << steer;
      EXPECT_NEAR(view.CarInPicture().x, 0, .5f) << steer;
      EXPECT_NEAR(view.CarInPicture().y, -.2f, .35f) << steer;
    }
  }
  // The camera is also behind the car after a respawn.
  view.player->RespawnAt({300, 0, 100}, AngleAxis(90, Vector3Up), {.enableCameraSequence = true});
  EXPECT_LT(view.ChaseOffset().z, -5);
}

TEST(CarCamera, SwingsOutInABendAndLeansIntoIt) {
  CameraBench view;
  view.SetSpeed(45);
  view.Run(1);
  for (const float steer : {1.f, -1.f}) {
    view.HoldSteering(steer, 1.75f);
    EXPECT_GT(view.ChaseOffset().x * steer, 3);
    EXPECT_GT((view.ChaseCamera().NormalGameplayRotation() * Vector3Right).y * steer, .1f);
  }
}

TEST(CarCamera, ShowsTheCarLargeInLandscapeFormat) {
  SetScreenFormat(ScreenFormat::Landscape);
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  constexpr float minWidth = .075f;  // share of the picture's width
  EXPECT_GT(WidthInPicture(*view.ChaseCamera().Camera(), view.Position(), /*width=*/2), minWidth);
}

TEST(CarCamera, ShowsMoreRoadThanSkyInPortraitFormat) {
  SetScreenFormat(ScreenFormat::Portrait);
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  const Vector3 horizon = view.Eye() + Vector3(0, 0, 1000);
  const float shareBelowHorizon = view.ChaseCamera().Camera()->WorldToViewport(horizon).y;
  EXPECT_NEAR(shareBelowHorizon, .62f, .06f);
  EXPECT_NEAR(view.CarInPicture().y, -.2f, .2f);
}

// The player's steering depends on the camera, which has to turn further in portrait format to show a sliding car. Both formats
// must lead to the same drive nevertheless.
TEST(CarCamera, DoesNotChangeTheHandlingInPortraitFormat) {
  std::vector<Vector3> positions;
  for (const ScreenFormat format : {ScreenFormat::Landscape, ScreenFormat::Portrait}) {
    SetScreenFormat(format);
    CameraBench view;
    view.SetSpeed(45);
    view.Run(1);
    view.HoldSteering(1, 3);
    positions.push_back(view.Position());
    Reset();
  }
  EXPECT_LT(Distance(positions[0], positions[1]), .01f);
}

TEST(CarCamera, ShowsTheWholeCarDuringADrift) {
  for (const ScreenFormat format : {ScreenFormat::Portrait, ScreenFormat::Landscape}) {
    SetScreenFormat(format);
    CameraBench view;
    view.SetSpeed(70);
    view.Run(1);
    Transform& car = *view.player->object->Transform();
    for (int i = 0; i < 90; ++i) {  // turns the car by up to 40 degrees while it continues straight ahead
      car.SetRotation(Euler(0, std::min(i * 1.5f, 40.f), 0));
      view.Handling().SetVelocity({0, 0, 80});
      view.Run(1 / 60.f);
      for (const float x : {-.9f, .9f})
        for (const float z : {-2.8f, 2.8f})
          EXPECT_TRUE(IsInPicture(*view.ChaseCamera().Camera(), car.TransformPoint({x, .5f, z}))) << "frame " << i;
    }
    Reset();
  }
}

// The road stays visible behind a lorry and above a tall car of the player.
TEST(CarCamera, LooksOverTallVehicles) {
  struct Situation {
    bool isLorryAhead = false;
    float playersExtraHeight = 0;  // m
  };
  const auto cameraOffset = [](const Situation& situation) {
    Reset();
    CameraBench view;
    view.AddRival("gtx", {0, 0, 14})->Handling()->isBigVehicle = situation.isLorryAhead;
    view.player->vehicle->CarData->cameraHeightOffset = situation.playersExtraHeight;
    view.SetSpeed(0);
    view.HoldCars();
    view.Run(2);
    return view.ChaseOffset();
  };
  const Vector3 usual = cameraOffset({});
  EXPECT_GT(cameraOffset({.isLorryAhead = true}).y, usual.y + 1);
  EXPECT_LT(cameraOffset({.playersExtraHeight = 4}).z, usual.z - 4);
}

// The car leaps in front of the tunnel, so that the camera would hit the roof.
TEST(CarCamera, EntersATunnelWithoutAJump) {
  CameraBench view;
  view.SetSpeed(60);
  view.Run(.5f);
  view.Handling().SetVelocity({0, 12, 60});
  constexpr float length = 60;  // m
  const Vector3 mouth = view.Position() + Vector3(0, 7, 45);
  view.AddBox(Layers::Default, mouth + Vector3(0, 5, length / 2), {40, 10, length});
  Vector3 before = view.Eye() - view.Position();
  for (int i = 0; i < 90; ++i) {
    view.Run(1 / 60.f);
    const Vector3 offset = view.Eye() - view.Position();
    EXPECT_LT(Distance(offset, before), 1.2f) << view.Eye().z - mouth.z;
    EXPECT_TRUE(view.Eye().z < mouth.z || view.Eye().y < mouth.y) << "the camera is inside the roof";
    before = offset;
  }
}

// A car can fly through the vault. The camera must stay below it, since the vault is invisible from above.
TEST(CarCamera, StaysBelowTheVaultOfATunnel) {
  for (const float leap : {8.f, 12.f}) {  // m/s upwards: the car flies beside the vault, and half inside it
    CameraBench view(0, {8.7f, 0, 20});
    const Vector3 foot(11, 5, 0), across(-9, 5, 0);  // the vault rises to the left
    const Vector3 inwards = Normalized(Cross(Vector3Forward, across));
    view.AddSurface(Layers::Default, foot, across, {0, 0, 600});
    view.SetSpeed(80);
    view.Run(.5f);
    view.Handling().SetVelocity({0, leap, 80});

    // Returns the distance in m between the vault and the nearest corner of the picture; positive below the vault.
    const auto distanceToVault = [&] {
      const Camera& camera = *view.ChaseCamera().Camera();
      float distance = Infinity;
      for (const float x : {0.f, 1.f})
        for (const float y : {0.f, 1.f})
          distance = std::min(distance, Dot(camera.ViewportToWorld({x, y, camera.nearPlane}) - foot, inwards));
      return distance;
    };
    float nearest = Infinity;
    for (int i = 0; i < 120; ++i) {
      view.Run(1 / 60.f);
      nearest = std::min(nearest, distanceToVault());
    }
    EXPECT_GT(nearest, 0) << leap;
    EXPECT_LT(nearest, .3f) << "the camera never comes near the vault, so the test proves nothing: " << leap;
    Reset();
  }
}

TEST(CarCamera, WidensTheViewDuringABoost) {
  CameraBench view;
  view.SetSpeed(50);
  view.Run(1);
  const float before = view.ChaseCamera().FieldOfView();
  view.Handling().RefillBoost(1);
  view.Controls().OnBoostInput();
  view.Run(.6f);
  const float widest = view.ChaseCamera().FieldOfView();
  EXPECT_GT(widest, before + 25);
  view.Run(.8f);
  EXPECT_LT(view.ChaseCamera().FieldOfView(), widest - 2) << "the field of view doesn't narrow again during the boost";
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(1.2f);
  EXPECT_NEAR(view.ChaseCamera().FieldOfView(), before, 8);
}

TEST(CarCamera, BlursTheEdgesAtGreatSpeedAndMoreDuringABoost) {
  CameraBench view;
  view.SetSpeed(50);
  view.Run(1);
  const float blur = ShaderGlobals().GetFloat("_Haste");
  EXPECT_GT(blur, .1f);
  EXPECT_EQ(ShaderGlobals().GetFloat("_BoostRush"), 0) << "the boost effect shows without a boost";
  view.Handling().RefillBoost(1);
  view.Controls().OnBoostInput();
  view.Run(.6f);
  EXPECT_GT(ShaderGlobals().GetFloat("_Haste"), blur);
  EXPECT_GT(ShaderGlobals().GetFloat("_BoostRush"), .9f);
}

// The view narrows after the player's boost, also while a rival boosts.
TEST(CarCamera, IgnoresTheBoostsOfRivals) {
  CameraBench view;
  const Ref<DriftCar> rival = view.AddRival("gtx", {6, 0, 60});
  view.SetSpeed(50);
  view.Run(1);
  view.Handling().RefillBoost(1);
  view.Controls().OnBoostInput();
  view.Run(.6f);
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(.3f);
  const float before = view.ChaseCamera().FieldOfView();
  rival->Handling()->TriggerBoost(FxNitroStrength::Mid);
  view.Run(1 / 60.f);
  EXPECT_NEAR(view.ChaseCamera().FieldOfView(), before, 2);
  rival->Handling()->EndBoost({.resetMeter = true});
  view.Run(.6f);
  EXPECT_LT(view.ChaseCamera().FieldOfView(), before - 20);
}

TEST(CarCamera, NarrowsALittleWhileTheCarBrakes) {
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  const float before = view.ChaseCamera().FieldOfView();
  float narrowest = before;
  view.Controls().OnBrakeInput();
  for (int i = 0; i < 60; ++i) {
    view.Run(1 / 60.f);
    narrowest = std::min(narrowest, view.ChaseCamera().FieldOfView());
  }
  EXPECT_LT(narrowest, before - 2);
  EXPECT_GT(narrowest, 60);
}

// Adds nodes that keep the camera low, as under a roof.
static void AddLowRoof(const CameraBench& view) {
  for (float z = 20; z < 140; z += 10) {
    const Ref<CameraHeightNode> roof = SceneObject::Create("roof", view.level->object)->Add<CameraHeightNode>();
    roof->object->Transform()->SetPosition({0, 2.6f, z});
    roof->radius = 24;
    roof->ignoreIfCarAboveNode = true;
    roof->useHardLimiterAtTransformY = false;
    roof->yValueShift = -1;
  }
}

TEST(CarCamera, FollowsJumpsSmoothlyAlsoUnderLowRoofs) {
  for (const bool isCovered : {false, true}) {
    SCOPED_TRACE(isCovered);
    Reset();
    CameraBench view;
    if (isCovered) AddLowRoof(view);
    view.SetSpeed(60);
    view.Run(.5f);
    view.Handling().SetVelocity({0, 12, 60});
    const auto pitch = [&] { return std::asin((view.ChaseCamera().NormalGameplayRotation() * Vector3Forward).y) * Rad2Deg; };
    float lastPitch = pitch();         // degrees
    float maxPitchChange = 0;          // the camera's fastest change of pitch, in degrees per frame
    float maxHeight = 0;               // m; of the car
    float minCameraHeight = Infinity;  // m above the car
    for (int i = 0; i < 180; ++i) {
      view.Run(1 / 60.f);
      maxPitchChange = std::max(maxPitchChange, std::abs(pitch() - lastPitch));
      lastPitch = pitch();
      maxHeight = std::max(maxHeight, view.Position().y);
      minCameraHeight = std::min(minCameraHeight, view.ChaseCamera().NormalGameplayPosition().y - view.Position().y);
    }
    EXPECT_GT(maxHeight, 4);
    EXPECT_LT(maxPitchChange, 3);
    EXPECT_GT(minCameraHeight, 0);
  }
}

TEST(CarCamera, StaysOutOfWalls) {
  CameraBench view;
  view.SetSpeed(0);
  view.AddBox(Layers::EngineWall, {0, 3, -5}, {20, 8, 1});
  view.HoldCars();
  view.Run(1);
  EXPECT_GT(view.Eye().z, -4.5f) << "the camera is inside or behind the wall";
  EXPECT_LT(view.ChaseCamera().NormalGameplayPosition().z, -5) << "the rig moved together with the camera";
}

TEST(CarCamera, StaysAboveTheGround) {
  CameraBench view;
  view.SetSpeed(0);
  view.HoldCars();
  view.Show({.from = {3, -1, 6}, .avoidsObstacles = true});
  view.Run(1);
  EXPECT_GT(view.Eye().y, .5f);
}

TEST(CarCamera, HidesObjectsThatFlyThroughIt) {
  CameraBench view;
  view.Run(1);
  const Ref<SceneObject> car = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy();
  for (const auto& [ahead, isDrawn] : {std::pair(8.f, true), {2, false}, {0, false}, {-8, true}}) {  // m from the camera
    car->Transform()->SetPosition(view.Eye() + Vector3(0, -1, ahead));
    view.Run(1 / 60.f);
    for (const Ref<MeshRenderer>& part : car->All<MeshRenderer>(Scope::Descendants))
      EXPECT_EQ(part->isShadowOnly, !isDrawn) << part->object->Path() << ' ' << ahead;
  }
}

TEST(CarCamera, HidesNearbySplintersInSlowMotion) {
  CameraBench view;
  view.Run(1);
  const Ref<SceneObject> splinter = SceneObject::Create("splinter");
  splinter->Add<BoxCollider>();
  splinter->Add<RigidBody>();
  const Ref<MeshRenderer> shape = splinter->Add<MeshRenderer>();
  for (const bool isSlow : {false, true}) {
    if (isSlow)
      view.Show([](ScriptedSequence& s) {
        s.sequenceDuration = 5;
        s.timeCurve = Curve::Constant(.3f);
      });
    for (int i = 0; i < 3; ++i) {
      splinter->Transform()->SetPosition(view.Eye() + Vector3(0, -.5f, 2.4f));
      view.Run(1 / 60.f);
    }
    EXPECT_EQ(shape->isShadowOnly, isSlow);
  }
}

TEST(CarCamera, SinksForAMomentAsTheCarLands) {
  CameraBench view;
  view.SetSpeed(30);
  view.Run(1);
  const float before = view.ChaseOffset().y;
  view.ChaseCamera().GroundSlam(2);
  view.Run(.2f);
  const float lowest = view.ChaseOffset().y;
  EXPECT_LT(lowest, before - .5f);
  view.Run(.4f);
  EXPECT_GT(view.ChaseOffset().y, lowest);
}

// ---- shakes

// Returns the largest distance in m by which the camera leaves its place during this time.
static float MaxShake(CameraBench& view, float seconds) {
  float largest = 0;
  for (float time = 0; time < seconds; time += 1 / 60.f) {
    view.Run(1 / 60.f);
    largest = std::max(largest, Magnitude(view.ChaseCamera().Camera()->object->Transform()->LocalPosition()));
  }
  return largest;
}

TEST(CarCamera, ShakesFade) {
  CameraBench view;
  view.SetSpeed(20);
  EXPECT_LT(MaxShake(view, .3f), .01f);
  for (int i = 0; i < 5; ++i) view.ChaseCamera().ShakeBroad(3);
  const float strong = MaxShake(view, .5f);
  EXPECT_GT(strong, .05f);
  view.Run(4);
  EXPECT_LT(MaxShake(view, .3f), strong / 10);
}

TEST(CarCamera, ShakesEndWhenTheCarRespawns) {
  CameraBench view;
  view.SetSpeed(20);
  for (int i = 0; i < 5; ++i) view.ChaseCamera().ShakeBroad(3);
  const auto isDisplaced = [&] { return MaxShake(view, 1 / 60.f) > .05f; };
  ASSERT_LT(view.RunUntil(isDisplaced), 2);
  view.ChaseCamera().Reset(view.player);
  EXPECT_LT(MaxShake(view, .3f), .02f);
}

TEST(CarCamera, RepeatedKnocksDoNotAddUp) {
  CameraBench view;
  view.SetSpeed(20);
  for (int i = 0; i < 5; ++i) view.ChaseCamera().WallKnock(3);
  EXPECT_LT(MaxShake(view, .5f), .15f);
}

TEST(CarCamera, CinematicsCanSuppressKnocks) {
  CameraBench view;
  view.SetSpeed(20);
  view.Show([](ScriptedSequence& s) { s.supressEnvironmentalCameraShakes = 1; });
  for (int i = 0; i < 5; ++i) view.ChaseCamera().WallKnock(3);
  EXPECT_LT(MaxShake(view, .5f), .02f);
}

TEST(CarCamera, LeavesNoBlurWhenItIsSwitchedOff) {
  CameraBench view;
  view.SetSpeed(20);
  view.Show([](ScriptedSequence& s) { s.sequenceDuration = 5; });
  view.Run(.5f);
  view.ChaseCamera().object->SetActive(false);
  EXPECT_EQ(ShaderGlobals().GetFloat("_OLZblur"), 0);
}

TEST(CarCamera, ShakesWhenTheCarHitsAWall) {
  CameraBench view;
  view.AddSurface(Layers::EngineWall, {12, -1, -50}, {0, 5, 0}, {0, 0, 2000});
  view.player->RespawnAt({0, 0, 0}, AngleAxis(80, Vector3Up));
  view.SetSpeed(40);
  const Transform& eye = *view.ChaseCamera().Camera()->object->Transform();
  const Transform& rig = *view.ChaseCamera().object->Transform();
  float before = 0, after = 0;  // maximum deviation from the rig in degrees
  bool hasHit = false;
  for (int i = 0; i < 60; ++i) {
    view.Run(1 / 60.f);
    hasHit |= view.player->collisionResolver->GrindTime() > 0;
    const float deviation = Angle(eye.Rotation(), rig.Rotation());
    if (hasHit) after = std::max(after, deviation);
    else before = std::max(before, deviation);
  }
  EXPECT_LT(before, .05f);
  EXPECT_GT(after, .5f);
}

// ---- cars at the camera

// Keeps a car in the camera's place, at this height in m, and returns the height to which the camera rises.
static float RiseOver(CameraBench& view, const DriftCar& car, float height, Quaternion rotation) {
  car.Handling()->SetEnabled(false);
  for (int i = 0; i < 90; ++i) {
    car.object->Transform()->SetPositionAndRotation({view.Eye().x, height, view.Eye().z}, rotation);
    view.Run(1 / 60.f);
  }
  return view.Eye().y;
}

TEST(CarCamera, DoesNotClimbALorryThatStandsOnItsNose) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> lorry = view.AddRival("truckTanker", {0, 0, -30});
  EXPECT_LT(RiseOver(view, *lorry, /*height=*/5, Euler(90, 0, 0)), 5);
}

TEST(CarCamera, RisesOverATanksTurret) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> tank = view.AddRival("tankTreadedMissile", {0, 0, -30}, {.takedownHits = 3});
  EXPECT_GT(RiseOver(view, *tank, /*height=*/0, LookRotation(Vector3Forward)), 3);
}
