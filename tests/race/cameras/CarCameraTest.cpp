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
      EXPECT_LT(view.Behind().z, -4) << steer;
      EXPECT_NEAR(Magnitude(view.Behind()), 9.5f, 3) << steer;
      EXPECT_NEAR(view.CarSeen().x, 0, .5f) << steer;
      EXPECT_NEAR(view.CarSeen().y, -.2f, .35f) << steer;
    }
  }
  view.player->RespawnAt({300, 0, 100}, AngleAxis(90, Vector3Up), {.enableCameraSequence = true});  // after a respawn, too
  EXPECT_LT(view.Behind().z, -5);
}

TEST(CarCamera, SwingsOutInABendAndLeansIntoIt) {
  CameraBench view;
  view.SetSpeed(45);
  view.Run(1);
  for (const float steer : {1.f, -1.f}) {
    view.HoldSteering(steer, 1.75f);
    EXPECT_GT(view.Behind().x * steer, 3);
    EXPECT_GT((view.Chase().NormalGameplayRotation() * Vector3Right).y * steer, .1f);
  }
}

TEST(CarCamera, ShowsTheCarLargeInLandscapeFormat) {
  SetScreenFormat(false);
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  const auto at = [&](float side) {
    return view.Chase().Camera()->WorldToViewport(view.Position() + view.player->object->Transform()->Right() * side).x;
  };
  EXPECT_GT(at(1) - at(-1), .075f) << "the car's width as a share of the picture";
}

TEST(CarCamera, ShowsMoreRoadThanSkyInPortraitFormat) {
  SetScreenFormat(true);
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  const Vector3 eye = PositionOf(*view.Chase().Camera());
  EXPECT_NEAR(view.Chase().Camera()->WorldToViewport(eye + Vector3(0, 0, 1000)).y, .62f, .06f)
      << "height of the horizon in the picture";
  EXPECT_NEAR(view.CarSeen().y, -.2f, .2f);
}

// The player's steering depends on the camera, which has to turn further in portrait format to show a sliding car.
TEST(CarCamera, DoesNotChangeTheHandlingInPortraitFormat) {
  std::vector<Vector3> positions;
  for (const bool isUpright : {false, true}) {
    SetScreenFormat(isUpright);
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
  for (const bool isUpright : {true, false}) {
    SetScreenFormat(isUpright);
    CameraBench view;
    view.SetSpeed(70);
    view.Run(1);
    Transform& car = *view.player->object->Transform();
    for (int i = 0; i < 90; ++i) {
      car.SetRotation(Euler(0, std::min(i * 1.5f, 40.f), 0));
      view.Handling().SetVelocity({0, 0, 80});
      view.Run(1 / 60.f);
      for (const float x : {-.9f, .9f})
        for (const float z : {-2.8f, 2.8f}) {
          const float viewportX = view.Chase().Camera()->WorldToViewport(car.TransformPoint({x, .5f, z})).x;
          EXPECT_GT(viewportX, 0) << "part of the car is outside the picture in frame " << i;
          EXPECT_LT(viewportX, 1) << "part of the car is outside the picture in frame " << i;
        }
    }
    Reset();
  }
}

// The road stays visible behind a lorry and above a tall car of the player.
TEST(CarCamera, LooksOverTallVehicles) {
  const auto height = [](bool isLorryAhead, float tall) {
    CameraBench view;
    view.AddRival("gtx", {0, 0, 14})->Handling()->isBigVehicle = isLorryAhead;
    view.player->vehicle->CarData->cameraHeightOffset = tall;
    view.SetSpeed(0);
    view.race->SetEngineState(ENGINESTATE::loading);  // keeps both cars still
    view.Run(2);
    const Vector3 behind = view.Behind();
    Reset();
    return behind;
  };
  const Vector3 usual = height(false, 0);
  EXPECT_GT(height(true, 0).y, usual.y + 1);
  EXPECT_LT(height(false, 4).z, usual.z - 4);
}

TEST(CarCamera, EntersATunnelWithoutAJump) {
  CameraBench view;
  view.SetSpeed(60);
  view.Run(.5f);
  view.Handling().SetVelocity({0, 12, 60});
  constexpr float length = 60;
  const Vector3 mouth = view.Position() + Vector3(0, 7, 45);
  view.AddBox(Layers::Default, mouth + Vector3(0, 5, length / 2), {40, 10, length});
  const auto camera = [&] { return view.Chase().Camera()->object->Transform()->Position(); };
  Vector3 before = camera() - view.Position();
  for (int i = 0; i < 90; ++i) {
    view.Run(1 / 60.f);
    const Vector3 offset = camera() - view.Position();
    EXPECT_LT(Distance(offset, before), 1.2f) << camera().z - mouth.z;
    EXPECT_TRUE(camera().z < mouth.z || camera().y < mouth.y) << "the camera is inside the roof";
    before = offset;
  }
}

// Cars can fly through the vault, which is invisible from above.
TEST(CarCamera, StaysBelowTheVaultOfATunnel) {
  for (const float leap : {8.f, 12.f}) {  // m/s upwards: the car flies beside the vault, and half inside it
    CameraBench view(0, {8.7f, 0, 20});
    const Vector3 foot(11, 5, 0), across(-9, 5, 0), inwards = Normalized(Cross(Vector3Forward, across));
    view.AddSheet(Layers::Default, foot, across, {0, 0, 600});
    view.SetSpeed(80);
    view.Run(.5f);
    view.Handling().SetVelocity({0, leap, 80});
    const Camera& camera = *view.Chase().Camera();
    float nearest = Infinity;  // m from the vault to the corners of the picture
    for (int i = 0; i < 120; ++i) {
      view.Run(1 / 60.f);
      for (const float x : {0, 1})
        for (const float y : {0, 1})
          nearest = std::min(nearest, Dot(camera.ViewportToWorld({x, y, camera.nearPlane}) - foot, inwards));
    }
    EXPECT_GT(nearest, 0) << leap;
    EXPECT_LT(nearest, .3f) << "the camera never comes near the car: " << leap;
    Reset();
  }
}

TEST(CarCamera, WidensTheViewDuringABoost) {
  CameraBench view;
  view.SetSpeed(50);
  view.Run(1);
  const float before = view.Chase().FieldOfView(), haste = ShaderGlobals().GetFloat("_Haste");
  EXPECT_GT(haste, .1f) << "no blur at the edges at great speed";
  EXPECT_EQ(ShaderGlobals().GetFloat("_BoostRush"), 0) << "the boost effect shows without a boost";
  view.Handling().RefillBoost(1);
  view.Hands().OnBoostInput();
  view.Run(.6f);
  EXPECT_GT(ShaderGlobals().GetFloat("_Haste"), haste);
  EXPECT_GT(ShaderGlobals().GetFloat("_BoostRush"), .9f);
  const float widest = view.Chase().FieldOfView();
  EXPECT_GT(widest, before + 25);
  view.Run(.8f);
  EXPECT_LT(view.Chase().FieldOfView(), widest - 2) << "the field of view doesn't narrow again during the boost";
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(1.2f);
  EXPECT_NEAR(view.Chase().FieldOfView(), before, 8);
}

TEST(CarCamera, IgnoresTheBoostsOfRivals) {
  CameraBench view;
  const Ref<DriftCar> rival = view.AddRival("gtx", {6, 0, 60});
  view.SetSpeed(50);
  view.Run(1);
  view.Handling().RefillBoost(1);
  view.Hands().OnBoostInput();
  view.Run(.6f);
  view.Handling().EndBoost({.resetMeter = true});
  view.Run(.3f);
  const float before = view.Chase().FieldOfView();
  rival->Handling()->TriggerBoost(FxNitroStrength::Mid);
  view.Run(1 / 60.f);
  EXPECT_NEAR(view.Chase().FieldOfView(), before, 2);
  rival->Handling()->EndBoost({.resetMeter = true});
  view.Run(.6f);
  EXPECT_LT(view.Chase().FieldOfView(), before - 20);
}

TEST(CarCamera, NarrowsALittleWhileTheCarBrakes) {
  CameraBench view;
  view.SetSpeed(60);
  view.Run(1);
  const float before = view.Chase().FieldOfView();
  float narrowest = before;
  view.Hands().OnBrakeInput();
  for (int i = 0; i < 60; ++i) {
    view.Run(1 / 60.f);
    narrowest = std::min(narrowest, view.Chase().FieldOfView());
  }
  EXPECT_LT(narrowest, before - 2);
  EXPECT_GT(narrowest, 60);
}

TEST(CarCamera, FollowsJumpsSmoothlyAlsoUnderLowRoofs) {
  for (const bool isCovered : {false, true}) {
    CameraBench view;
    for (float z = 20; isCovered && z < 140; z += 10) {
      const Ref<CameraHeightNode> roof = SceneObject::Create("roof", view.level->object)->Add<CameraHeightNode>();
      roof->object->Transform()->SetPosition({0, 2.6f, z});
      roof->radius = 24;
      roof->ignoreIfCarAboveNode = true;
      roof->useHardLimiterAtTransformY = false;
      roof->yValueShift = -1;
    }
    view.SetSpeed(60);
    view.Run(.5f);
    view.Handling().SetVelocity({0, 12, 60});
    const auto pitch = [&] { return std::asin((view.Chase().NormalGameplayRotation() * Vector3Forward).y) * Rad2Deg; };
    float before = pitch(), maxHeight = 0, maxPitchChange = 0, minCameraHeight = Infinity;  // degrees; m; degrees a frame; m
    for (int i = 0; i < 180; ++i) {
      view.Run(1 / 60.f);
      maxPitchChange = std::max(maxPitchChange, std::abs(pitch() - before));
      before = pitch();
      maxHeight = std::max(maxHeight, view.Position().y);
      minCameraHeight = std::min(minCameraHeight, view.Chase().NormalGameplayPosition().y - view.Position().y);
    }
    EXPECT_GT(maxHeight, 4) << isCovered;
    EXPECT_LT(maxPitchChange, 3) << isCovered;
    EXPECT_GT(minCameraHeight, 0) << isCovered;
    Reset();
  }
}

TEST(CarCamera, StaysOutOfWallsAndAboveGround) {
  CameraBench view;
  view.SetSpeed(0);
  view.AddBox(Layers::EngineWall, {0, 3, -5}, {20, 8, 1});
  view.race->SetEngineState(ENGINESTATE::loading);
  view.Run(1);
  const Vector3 cameraPosition = view.Chase().Camera()->object->Transform()->Position();
  EXPECT_GT(cameraPosition.z, -4.5f) << "the camera is inside or behind the wall";
  EXPECT_LT(view.Chase().NormalGameplayPosition().z, -5) << "the rig moved together with the camera";
  view.Play([](ScriptedSequence& s) {
    s.sequenceDuration = 5;
    s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = Curve::Constant(1);
    s.usePositionRelativeToCar = s.lookAtPlayer = true;
    s.disableCameraAntiClipping = false;
    s.cameraDeviationPositionA = {3, -1, 6};
  });
  view.Run(1);
  EXPECT_GT(view.Chase().Camera()->object->Transform()->Position().y, .5f);
}

TEST(CarCamera, HidesObjectsThatFlyThroughIt) {
  CameraBench view;
  view.Run(1);
  const Ref<SceneObject> car = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy();
  for (const auto& [ahead, isDrawn] : {std::pair(8.f, true), {2, false}, {0, false}, {-8, true}}) {  // m from the camera
    car->Transform()->SetPosition(PositionOf(*view.Chase().Camera()) + Vector3(0, -1, ahead));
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
      view.Play([](ScriptedSequence& s) {
        s.sequenceDuration = 5;
        s.timeCurve = Curve::Constant(.3f);
      });
    for (int i = 0; i < 3; ++i) {
      splinter->Transform()->SetPosition(PositionOf(*view.Chase().Camera()) + Vector3(0, -.5f, 2.4f));
      view.Run(1 / 60.f);
    }
    EXPECT_EQ(shape->isShadowOnly, isSlow);
  }
}

TEST(CarCamera, SinksForAMomentAsTheCarLands) {
  CameraBench view;
  view.SetSpeed(30);
  view.Run(1);
  const float before = view.Behind().y;
  view.Chase().GroundSlam(2);
  view.Run(.2f);
  EXPECT_LT(view.Behind().y, before - .5f);
  view.Run(.4f);
  EXPECT_GT(view.Behind().y, before - .45f);
}

TEST(CarCamera, ShakesFadeAndRepeatedHitsAreWeaker) {
  CameraBench view;
  view.SetSpeed(20);
  auto shaken = [&](float seconds) {
    float largest = 0;
    for (float time = 0; time < seconds; time += 1 / 60.f) {
      view.Run(1 / 60.f);
      largest = std::max(largest, Magnitude(view.Chase().Camera()->object->Transform()->LocalPosition()));
    }
    return largest;
  };
  EXPECT_LT(shaken(.3f), .01f);
  for (int i = 0; i < 5; ++i) view.Chase().ShakeBroad(3);
  const float strong = shaken(.5f);
  EXPECT_GT(strong, .05f);
  view.Run(4);
  EXPECT_LT(shaken(.3f), strong / 10);
  // Repeated knocks don't add up, and cinematics can suppress them.
  for (const bool isFilm : {false, true}) {
    view.Run(4);
    if (isFilm) view.Play([](ScriptedSequence& s) { s.supressEnvironmentalCameraShakes = 1; });
    for (int i = 0; i < 5; ++i) view.Chase().WallKnock(3);
    EXPECT_LT(shaken(.5f), isFilm ? .02f : .15f);
  }
  view.race->Camera()->object->SetActive(false);
  EXPECT_EQ(ShaderGlobals().GetFloat("_OLZblur"), 0) << "the blur remains after the sequence";
}

TEST(CarCamera, ShakesWhenTheCarHitsAWall) {
  CameraBench view;
  view.AddSheet(Layers::EngineWall, {12, -1, -50}, {0, 5, 0}, {0, 0, 2000});
  view.player->RespawnAt({0, 0, 0}, AngleAxis(80, Vector3Up));
  view.SetSpeed(40);
  const Transform &eye = *view.Chase().Camera()->object->Transform(), &rig = *view.Chase().object->Transform();
  float before = 0, after = 0;  // maximum deviation from the rig in degrees
  for (int i = 0; i < 60; ++i) {
    view.Run(1 / 60.f);
    float& most = view.player->collisionResolver->GrindTime() > 0 || after > 0 ? after : before;
    most = std::max(most, Angle(eye.Rotation(), rig.Rotation()));
  }
  EXPECT_LT(before, .05f);
  EXPECT_GT(after, .5f);
}

TEST(CarCamera, DoesNotClimbALorryThatStandsOnItsNose) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> lorry = view.AddRival("truckTanker", {0, 0, -30});
  lorry->Handling()->SetEnabled(false);
  const Transform& camera = *view.Chase().Camera()->object->Transform();
  for (int i = 0; i < 90; ++i) {
    lorry->object->Transform()->SetPositionAndRotation(Vector3(camera.Position().x, 5, camera.Position().z), Euler(90, 0, 0));
    view.Run(1 / 60.f);
  }
  EXPECT_LT(camera.Position().y, 5);
}

TEST(CarCamera, RisesOverATanksTurret) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> tank = view.AddRival("tankTreadedMissile", {0, 0, -30}, {.takedownHits = 3});
  tank->Handling()->SetEnabled(false);
  const Transform& camera = *view.Chase().Camera()->object->Transform();
  for (int i = 0; i < 40; ++i) {
    tank->object->Transform()->SetPosition(Vector3(camera.Position().x, 0, camera.Position().z));
    view.Run(1 / 60.f);
  }
  EXPECT_GT(camera.Position().y, 3);
}
