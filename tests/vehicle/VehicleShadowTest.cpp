// What a car casts onto the ground: its shadow and its reflection. A car's space has the ground at y = 0, and z points forwards.
#include <algorithm>
#include <string>
#include <vector>
#include "engine/render/Projector.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;

// ---- shadow

struct CarShadow : testing::Test {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Projector> projector = vehicle->object->Child("Shadow")->Get<Projector>();

  void RollCar(float degrees) {
    vehicle->object->Transform()->SetLocalEulerAngles({0, 0, degrees});
    world::Frames();
  }
};

TEST_F(CarShadow, IsProjectedOntoTheGround) {
  constexpr float upright = 0, onItsRoof = 180;  // degrees
  for (const float roll : {upright, onItsRoof}) {
    SCOPED_TRACE(testing::Message() << "rolled by " << roll << " degrees");
    RollCar(roll);
    EXPECT_LT(projector->object->Transform()->Forward().y, -.99f) << "the projector doesn't point down";
    EXPECT_NEAR(projector->farClipPlane, 2, .01f);  // m
  }
}

TEST_F(CarShadow, IsMissingUnderACarOnItsSide) {
  RollCar(90);
  EXPECT_NEAR(projector->farClipPlane, projector->nearClipPlane, .01f) << "the shadow can fall on walls";
}

// Returns the height in m of the shadow's mesh at the tail of an Exige.
static float ShadowHeightAtTail(const std::string& wing) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=exige;Wing=" + wing, forRaces);
  constexpr float tailLength = .3f;  // m
  const Vector3 rearLeftCorner = vehicle->Data.collisionCorners.back();
  const float tailStart = rearLeftCorner.z + tailLength;
  float height = 0;
  for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants)) {
    if (!piece->mesh || !piece->mesh->shadow) continue;
    for (const Vertex& vertex : piece->mesh->shadow->vertices) {
      const Vector3 worldPosition(piece->ToWorld() * Vector4(vertex.position, 1));
      const Vector3 position = vehicle->object->Transform()->InverseTransformPoint(worldPosition);
      if (position.z < tailStart) height = std::max(height, position.y);
    }
  }
  return height;
}

TEST(VehicleShadow, IncludesTheCarsWing) {
  constexpr float tailHeight = 1.05f;  // m, of the car without a wing
  EXPECT_LE(ShadowHeightAtTail("none"), tailHeight);
  EXPECT_GT(ShadowHeightAtTail("wing-exige"), tailHeight);
}

// ---- reflection

// Returns the visible mirror image of a piece below the ground; null if there is none.
static Ref<MeshRenderer> FindMirrorImage(const VehicleReflection& reflection, const MeshRenderer& piece) {
  constexpr float tolerance = .05f;  // m
  const Bounds bounds = piece.WorldBounds();
  const Vector3 mirroredCenter = bounds.center * Vector3(1, -1, 1);
  for (const Ref<MeshRenderer>& image : reflection.object->All<MeshRenderer>(Scope::Descendants)) {
    const bool isInPlace = Distance(mirroredCenter, image->WorldBounds().center) < tolerance;
    const bool isTurnedAlike = Distance(bounds.extents, image->WorldBounds().extents) < tolerance;
    if (isInPlace && isTurnedAlike && image->IsEnabled() && image->mesh == piece.mesh) return image;
  }
  return nullptr;
}

struct CarReflection : testing::Test {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");

  CarReflection() {
    // The car is turned, so that a reflection that doesn't turn with it is noticed.
    vehicle->object->Transform()->SetLocalEulerAngles({0, 40, 0});
    vehicle->CreateReflection();
  }

  struct ReflectedPiece {
    Ref<MeshRenderer> piece;
    Ref<MeshRenderer> image;
  };
  // Returns the reflected pieces with this marker in their names, such as "[paint]".
  std::vector<ReflectedPiece> ReflectedPieces(const char* marker) const {
    std::vector<ReflectedPiece> found;
    for (const Ref<MeshRenderer>& piece : vehicle->TransformCollider->object->All<MeshRenderer>(Scope::Descendants)) {
      if (piece->object->name.find(marker) == std::string::npos) continue;
      if (const Ref<MeshRenderer> image = FindMirrorImage(*vehicle->Reflection, *piece)) found.push_back({piece, image});
    }
    return found;
  }
};

TEST_F(CarReflection, ExistsUntilItIsDestroyed) {
  ASSERT_TRUE(vehicle->Reflection);
  vehicle->DestroyReflection();
  EXPECT_FALSE(vehicle->Reflection);
}

TEST_F(CarReflection, ShowsAllWheels) { EXPECT_EQ(ReflectedPieces("[tyre]").size(), 4u); }

TEST_F(CarReflection, FollowsTheSteering) {
  vehicle->Visuals()->SetStyledFrontWheelsAngle(WheelPose::Left);
  world::Frames();
  EXPECT_EQ(ReflectedPieces("[tyre]").size(), 4u);
}

TEST_F(CarReflection, ShowsNewPartsAndPaints) {
  vehicle->Visuals()->SetPart(DPart::GetPart(Type::Front, "civic_front_slim"));
  vehicle->Visuals()->SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"));
  vehicle->Visuals()->ApplyVisuals();
  world::Frames();
  EXPECT_EQ(ReflectedPieces("[tyre]").size(), 4u);
  const std::vector<ReflectedPiece> paintedPieces = ReflectedPieces("[paint]");
  ASSERT_FALSE(paintedPieces.empty());
  for (const auto& [piece, image] : paintedPieces) EXPECT_EQ(piece->SharedMaterial(), image->SharedMaterial());
}
