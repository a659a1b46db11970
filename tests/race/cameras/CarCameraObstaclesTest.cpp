// How the camera behind the player's car avoids walls, roofs and other cars, and hides objects that fly through it.
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "tests/race/cameras/CameraBench.h"
using namespace engine;
using namespace KovraEngine;

TEST(CarCameraObstacles, StaysOutOfWalls) {
  CameraBench view;
  view.SetSpeed(0);
  view.AddBox(Layers::EngineWall, {0, 3, -5}, {20, 8, 1});
  view.HoldCars();
  view.Run(1);
  EXPECT_GT(view.Eye().z, -4.5f) << "the camera is inside or behind the wall";
  EXPECT_LT(view.ChaseCamera().NormalGameplayPosition().z, -5) << "the rig moved together with the camera";
}

TEST(CarCameraObstacles, StaysAboveTheGround) {
  CameraBench view;
  view.SetSpeed(0);
  view.HoldCars();
  view.Show({.from = {3, -1, 6}, .avoidsObstacles = true});
  view.Run(1);
  EXPECT_GT(view.Eye().y, .5f);
}

// ---- tunnels

// The car leaps in front of the tunnel, so that the camera would hit the roof.
TEST(CarCameraObstacles, EntersATunnelWithoutAJump) {
  CameraBench view;
  view.SetSpeed(60);
  view.Run(.5f);
  view.Handling().SetVelocity({0, 12, 60});
  constexpr float length = 60;                                           // m
  const Vector3 mouth = view.Position() + Vector3(0, /*height=*/7, 45);  // lower edge of the roof
  view.AddBox(Layers::Default, mouth + Vector3(0, 5, length / 2), {40, 10, length});

  const auto offset = [&] { return view.Eye() - view.Position(); };
  Vector3 lastOffset = offset();
  view.Watch(1.5f, [&] {
    EXPECT_LT(Distance(offset(), lastOffset), 1.2f) << "the camera jumps " << view.Eye().z - mouth.z << " m after the mouth";
    EXPECT_TRUE(view.Eye().z < mouth.z || view.Eye().y < mouth.y) << "the camera is inside the roof";
    lastOffset = offset();
  });
}

// One side of a tunnel's vault: a plane that rises from its foot on the right to the left.
static constexpr Vector3 vaultFoot{11, 5, 0};
static constexpr Vector3 vaultSlope{-9, 5, 0};

// Returns the distance in m between the vault and the nearest corner of the picture; positive below the vault.
static float DistanceToVault(const Camera& camera) {
  const Vector3 inwards = Normalized(Cross(Vector3Forward, vaultSlope));
  float distance = Infinity;
  for (const float x : {0.f, 1.f})
    for (const float y : {0.f, 1.f}) {
      const Vector3 corner = camera.ViewportToWorld({x, y, camera.nearPlane});
      distance = std::min(distance, Dot(corner - vaultFoot, inwards));
    }
  return distance;
}

// A car can fly through the vault. The camera must stay below it, since the vault is invisible from above.
TEST(CarCameraObstacles, StaysBelowTheVaultOfATunnel) {
  for (const float leap : {8.f, 12.f}) {  // m/s upwards: the car flies beside the vault, and half inside it
    SCOPED_TRACE(leap);
    Reset();
    CameraBench view({.carPosition = {8.7f, 0, 20}});
    view.AddSurface(Layers::Default, vaultFoot, vaultSlope, {0, 0, 600});
    view.SetSpeed(80);
    view.Run(.5f);
    view.Handling().SetVelocity({0, leap, 80});

    float nearest = Infinity;
    view.Watch(2, [&] { nearest = std::min(nearest, DistanceToVault(view.RenderCamera())); });
    EXPECT_GT(nearest, 0);
    EXPECT_LT(nearest, .3f) << "the camera never comes near the vault, so the test proves nothing";
  }
}

// ---- objects that fly through the camera

TEST(CarCameraObstacles, HidesObjectsThatFlyThroughTheCamera) {
  struct Moment {
    float ahead;  // m from the camera
    bool isVisible;
  };
  CameraBench view;
  view.Run(1);
  const Ref<SceneObject> van = Resources::Load<SceneObject>("Vehicle/Parked/Van")->Copy();
  for (const auto& [ahead, isVisible] : {Moment{8, true}, {2, false}, {0, false}, {-8, true}}) {
    SCOPED_TRACE(ahead);
    van->Transform()->SetPosition(view.Eye() + Vector3(0, -1, ahead));
    view.Run(1 / 60.f);
    for (const Ref<MeshRenderer>& part : van->All<MeshRenderer>(Scope::Descendants))
      EXPECT_EQ(part->isShadowOnly, !isVisible) << part->object->Path();
  }
}

TEST(CarCameraObstacles, HidesNearbySplintersInSlowMotion) {
  CameraBench view;
  view.Run(1);
  const Ref<SceneObject> splinter = SceneObject::Create("splinter");
  splinter->Add<BoxCollider>();
  splinter->Add<RigidBody>();
  const Ref<MeshRenderer> shape = splinter->Add<MeshRenderer>();
  const auto holdInFrontOfCamera = [&] {
    for (int frame = 0; frame < 3; ++frame) {
      splinter->Transform()->SetPosition(view.Eye() + Vector3(0, -.5f, 2.4f));
      view.Run(1 / 60.f);
    }
  };
  holdInFrontOfCamera();
  EXPECT_FALSE(shape->isShadowOnly);

  view.Show([](ScriptedSequence& s) {
    s.sequenceDuration = 5;
    s.timeCurve = Curve::Constant(.3f);
  });
  holdInFrontOfCamera();
  EXPECT_TRUE(shape->isShadowOnly);
}

// ---- cars at the camera

// Keeps a car in the camera's place, at this height in m, and returns the height to which the camera rises.
static float RiseOver(CameraBench& view, const DriftCar& car, float height, Quaternion rotation) {
  car.Handling()->SetEnabled(false);
  for (int frame = 0; frame < 90; ++frame) {
    car.object->Transform()->SetPositionAndRotation({view.Eye().x, height, view.Eye().z}, rotation);
    view.Run(1 / 60.f);
  }
  return view.Eye().y;
}

TEST(CarCameraObstacles, DoesNotClimbALorryThatStandsOnItsNose) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> lorry = view.AddRival("truckTanker", {0, 0, -30});
  EXPECT_LT(RiseOver(view, *lorry, /*height=*/5, Euler(90, 0, 0)), 5);
}

TEST(CarCameraObstacles, RisesOverATanksTurret) {
  CameraBench view;
  view.SetSpeed(0);
  const Ref<DriftCar> tank = view.AddRival("tankTreadedMissile", {0, 0, -30}, {.takedownHits = 3});
  EXPECT_GT(RiseOver(view, *tank, /*height=*/0, LookRotation(Vector3Forward)), 3);
}
