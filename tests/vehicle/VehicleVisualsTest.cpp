// Changes of a built car: parts, materials, doors, lights, shadow and reflection.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>
#include "engine/render/Camera.h"
#include "engine/render/Projector.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;

namespace {

// Listens to VehicleVisuals::VisualChangesApplied.
struct ChangeCounter : Object {
  int count = 0;
  PartTypeMask lastChange;
  void On(VehicleVisuals&, PartTypeMask changed) {
    lastChange = changed;
    ++count;
  }
};

}  // namespace

// ---- parts

TEST(VehicleVisuals, RefusesPartsInTheWrongSlot) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  VehicleVisuals& visuals = *vehicle->Visuals();
  const Row<DPart> paint = DPart::GetPart(Type::Paint, "paint_matte_red");
  world::CapturedLog log;
  visuals.SetPart(Type::Hood, paint);
  EXPECT_TRUE(log.Has("Attempted to assign part paint_matte_red as Hood"));
  EXPECT_EQ(visuals.GetPart(Type::Hood)->partType, Type::Hood);

  visuals.MarkAllPartsDirty();
  visuals.SetPart(Type::Car, paint);
  EXPECT_EQ(visuals.Body()->id, "civic");
  ASSERT_TRUE(vehicle->CarData) << "the car has adopted the paint as its type";
  EXPECT_EQ(vehicle->CarData->id, "civic");
}

// A civic whose hood has its own paint.
struct ChangedVisuals : testing::Test {
  Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Hood=civic_hood_stock#paint_pattern_carbon");
  VehicleVisuals& visuals = *vehicle->Visuals();
  const Ref<Transform> body = visuals.BodyTransform(), front = visuals.GetPartTransform(Type::Front);
  const Ref<Transform> wheel = vehicle->WheelTransforms[0];
  ChangeCounter changes;

  ChangedVisuals() { visuals.VisualChangesApplied.Add<&ChangeCounter::On>(&changes); }
};

TEST_F(ChangedVisuals, WithoutAChangeNothingIsRebuilt) {
  EXPECT_EQ(PieceNames(vehicle, "[paintHood]").size(), 1u);  // the hood has a paint of its own from the start
  visuals.ApplyVisuals();
  EXPECT_EQ(changes.count, 0);
}

TEST_F(ChangedVisuals, ANewPaintKeepsAllModels) {
  const Ref<Material> paint = vehicle->PaintMaterial;
  visuals.SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"));
  visuals.ApplyVisuals();
  EXPECT_EQ(changes.count, 1);
  EXPECT_FALSE(changes.lastChange.IsSet(Type::Car));
  EXPECT_EQ(visuals.BodyTransform(), body);
  EXPECT_EQ(visuals.GetPartTransform(Type::Front), front);
  EXPECT_EQ(vehicle->WheelTransforms[0], wheel);
  EXPECT_NE(vehicle->PaintMaterial, paint);
}

TEST_F(ChangedVisuals, NewPartsReplaceOnlyTheOldOnes) {
  visuals.SetPart(DPart::GetPart(Type::Front, "civic_front_slim"));
  visuals.SetPart(DPart::GetPart(Type::Rim, "rimHyperGlossBlack"));
  visuals.ApplyVisualsAsync();
  ASSERT_TRUE(world::Await([&] { return !visuals.IsApplyingVisuals(); }));
  EXPECT_EQ(visuals.GetPartTransform(Type::Front)->object->name, "model_civic_front_slim");
  EXPECT_EQ(visuals.BodyTransform(), body);
  EXPECT_FALSE(front) << "the old front should have been destroyed";
  EXPECT_FALSE(wheel) << "the old wheel should have been destroyed";
}

// Optimising joins pieces, so the next change has to rebuild the car from its models.
TEST_F(ChangedVisuals, AnOptimisedCarIsRebuiltCompletely) {
  visuals.Optimize();
  EXPECT_EQ(PieceNames(vehicle, "[body]").size(), 1u);
  visuals.ApplyVisuals();
  EXPECT_GT(PieceNames(vehicle, "[body]").size(), 1u);
  EXPECT_TRUE(changes.lastChange.IsSet(Type::Car));
}

TEST(VehicleVisuals, DoorsHaveHingesOnlyInRaces) {
  for (const std::string id : {"civic", "gtx", "agera"}) {
    SCOPED_TRACE(id);
    const Ref<Vehicle> racing = VehicleBuilder::Build("Car=" + id, forRaces), inMenu = VehicleBuilder::Build("Car=" + id);
    EXPECT_FALSE(inMenu->object->Get<FxDoor>(Scope::Descendants, Inactive::Include));
    for (const std::string name : {"doorL", "doorR"}) {
      SCOPED_TRACE(name);
      const Ref<SceneObject> door = racing->object->FindDescendant(name);
      ASSERT_TRUE(door);
      ASSERT_TRUE(door->Get<FxDoor>());
      EXPECT_TRUE(door->Get<FxDoor>()->IsEnabled()) << "the hinge wasn't found";
      EXPECT_EQ(door->Transform()->Position().x < 0, name == "doorL");
      EXPECT_LE(door->Children().size(), 2u);  // each piece costs drawing time
    }
    racing->object->Destroy();
    inMenu->object->Destroy();
  }
}

TEST(Vehicle, ACopyHasTheSameParts) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Front=civic_front_slim;Paint=paint_matte_red");
  const Ref<Vehicle> copy = vehicle->object->Copy(nullptr)->Get<Vehicle>();
  ASSERT_TRUE(world::Await([&] { return copy->IsReady(); }));
  EXPECT_TRUE(VehicleDescriptor(*copy) == VehicleDescriptor(*vehicle));
  EXPECT_EQ(PieceNames(copy), PieceNames(vehicle));
  EXPECT_EQ(copy->Visuals()->PartTransforms().size(), vehicle->Visuals()->PartTransforms().size());
}

TEST(Vehicle, UniversalWingsAreLowOnRoofs) {
  const auto heightWith = [](const std::string& wing) {  // highest point of the car in m
    const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=mini;Wing=" + wing);
    float height = 0;
    for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants))
      height = std::max(height, piece->WorldBounds().Max().y);
    vehicle->object->Destroy();
    return height;
  };
  const float wingHeight = heightWith("wing-brisden") - heightWith("none");
  EXPECT_GT(wingHeight, .1f);
  EXPECT_LT(wingHeight, .25f);
}

TEST(Vehicle, LightsStayOnWhenAPartChanges) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Camera> camera = world::Make<Camera>();
  camera->SetEnabled(false);
  camera->object->Transform()->SetPosition({-2, 1.2f, 8});  // in front of the car, so that only the headlights are visible
  camera->object->Transform()->LookAt({0, .5f, 0});
  vehicle->SetLightsCamera(camera);
  vehicle->SetLightsEnabled(true);
  const auto visibleLampCount = [&] {
    world::Frames(2);
    return std::ranges::count_if(
        vehicle->object->All<FXLightFlareLight>(Scope::Descendants), [](auto lamp) { return lamp->meshRenderer->IsEnabled(); });
  };
  EXPECT_EQ(visibleLampCount(), 2);
  vehicle->Visuals()->SetPart(DPart::GetPart(Type::Paint, "paint_matte_red")).ApplyVisuals();
  EXPECT_EQ(visibleLampCount(), 2);
}

TEST(VehicleOptimizer, LeavesAttachmentsAsTheyAre) {
  struct Ornament : Component, IVehicleTemplateAddon {};
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<SceneObject> body = vehicle->Visuals()->BodyTransform()->object;
  const Ref<SceneObject> shell = body->Child("shell[paint]");
  const Ref<SceneObject> ornament = SceneObject::Create("ornament", body);
  const Ref<SceneObject> attachedShell = shell->Copy(ornament);
  ornament->Add<Ornament>();
  vehicle->Visuals()->Optimize();
  EXPECT_FALSE(shell) << "the car's own shell should have been joined with other pieces";
  EXPECT_TRUE(attachedShell);
}

// ---- materials

static Ref<MeshRenderer> PieceWithMaterial(Vehicle& vehicle, const char* materialId) {
  return VehicleMaterials::FilterMeshRenderers(materialId, vehicle.MeshRenderers()).at(0);
}

// A crash covers the material with a texture of its own.
static bool IsDamaged(const MeshRenderer& piece) { return bool(piece.GetPropertyBlock().GetTexture("_MainTex")); }

TEST(VehicleMaterials, ACrashDamagesGlassAndPaintUntilTheReset) {
  Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=gtx", forRaces);
  const auto expectDamage = [&](bool isDamaged) {
    EXPECT_EQ(vehicle->IsCrashed(), isDamaged);
    for (const char* material : {"cracked", "paint"})
      EXPECT_EQ(IsDamaged(*PieceWithMaterial(*vehicle, material)), isDamaged) << material;
  };
  expectDamage(false);
  vehicle->TriggerCrash();
  expectDamage(true);
  vehicle->ResetCrash();
  expectDamage(false);
  EXPECT_TRUE(vehicle->MeshCollider->IsEnabled());
}

TEST(VehicleMaterials, PartsKeepTheirOwnPaint) {
  for (const auto& [car, paintedPart] : {std::pair{"Car=civic;Hood=civic_hood_stock#paint_pattern_carbon", "paintHood"},
           {"Car=challenger1970;Wing=wing-challenger1970#paint_pattern_carbon", "paintWing"}}) {
    SCOPED_TRACE(paintedPart);
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(car + std::string(";Paint=paint_matte_red"));
    EXPECT_TRUE(PieceWithMaterial(*vehicle, "paint")->SharedMaterial() == vehicle->PaintMaterial);
    const Ref<Material> partPaint = PieceWithMaterial(*vehicle, paintedPart)->SharedMaterial();
    ASSERT_TRUE(partPaint);
    EXPECT_EQ(partPaint->name, "paint_pattern_carbon");
  }
}

TEST(VehicleMaterials, DecalsAreDrawnOnThePaint) {
  const Ref<Vehicle> withDecal = VehicleBuilder::Build("Car=gtx;Decal=decal_color_wrapFull_iceDragon"),
                     withoutDecal = VehicleBuilder::Build("Car=gtx;Decal=noned");
  const PropertyBlock& paint = withDecal->Materials()->PaintMaterialPropertyBlock();
  EXPECT_GT(paint.GetFloat("_DecalPower"), 0);
  EXPECT_TRUE(paint.GetTexture("_DecalMap"));
  EXPECT_LE(withoutDecal->Materials()->PaintMaterialPropertyBlock().GetFloat("_DecalPower"), 0);
}

// ---- shadow and reflection

TEST(VehicleShadow, IsProjectedOntoTheGround) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Projector> shadow = vehicle->object->Child("Shadow")->Get<Projector>();
  constexpr float upright = 0, onItsSide = 90, onItsRoof = 180;  // degrees
  // The projector reaches 2 m down. A car on its side has no shadow, since the projector would lie next to it.
  for (const auto& [roll, expectedReach] : {std::pair(upright, 2.f), {onItsSide, .1f}, {onItsRoof, 2.f}}) {
    SCOPED_TRACE(testing::Message() << "rolled by " << roll << " degrees");
    vehicle->object->Transform()->SetLocalEulerAngles({0, 0, roll});
    world::Frames();
    EXPECT_NEAR(shadow->farClipPlane, expectedReach, .01f);
    if (roll != onItsSide) {
      EXPECT_LT(shadow->object->Transform()->Forward().y, -.99f);
    }
  }
}

// Returns the height in m of the shadow's mesh at the tail of an Exige.
static float ShadowHeightAtTail(const std::string& wing) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=exige;Wing=" + wing, forRaces);
  constexpr size_t rearCorner = 2;   // index in collisionCorners, see Vehicle.h
  constexpr float tailLength = .3f;  // m
  const float tailEnd = vehicle->Data.collisionCorners[rearCorner].z + tailLength;
  float height = 0;
  for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants)) {
    if (!piece->mesh || !piece->mesh->shadow) continue;
    for (const Vertex& vertex : piece->mesh->shadow->vertices) {
      const Vector3 worldPosition(piece->ToWorld() * Vector4(vertex.position, 1));
      const Vector3 position = vehicle->object->Transform()->InverseTransformPoint(worldPosition);
      if (position.z < tailEnd) height = std::max(height, position.y);
    }
  }
  vehicle->object->Destroy();
  return height;
}

TEST(VehicleShadow, IncludesTheCarsWing) {
  constexpr float tailHeight = 1.05f;  // m, of the car without a wing
  EXPECT_LE(ShadowHeightAtTail("none"), tailHeight);
  EXPECT_GT(ShadowHeightAtTail("wing-exige"), tailHeight);
}

// A visible piece of a car, and its image in the reflection.
struct ReflectedPiece {
  Ref<MeshRenderer> piece;
  Ref<MeshRenderer> image;
};
static bool IsMirrorImage(const MeshRenderer& image, const MeshRenderer& piece) {
  const Vector3 mirroredCenter = piece.WorldBounds().center * Vector3(1, -1, 1);
  return piece.mesh == image.mesh && Distance(mirroredCenter, image.WorldBounds().center) < .05f;
}
static std::vector<ReflectedPiece> FindReflectedPieces(const Vehicle& vehicle, const char* marker) {
  std::vector<ReflectedPiece> found;
  for (Ref<MeshRenderer> image : vehicle.Reflection->object->All<MeshRenderer>(Scope::Descendants))
    for (Ref<MeshRenderer> piece : vehicle.TransformCollider->object->All<MeshRenderer>(Scope::Descendants)) {
      const bool isMarked = piece->object->name.find(marker) != std::string::npos;
      if (isMarked && image->IsEnabled() && IsMirrorImage(*image, *piece)) found.push_back({piece, image});
    }
  return found;
}

TEST(VehicleReflection, ShowsTheCurrentParts) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  vehicle->object->Transform()->SetLocalEulerAngles({0, 40, 0});
  const Ref<VehicleReflection> reflection = vehicle->CreateReflection();
  ASSERT_TRUE(reflection);
  EXPECT_TRUE(reflection == vehicle->Reflection);
  EXPECT_EQ(FindReflectedPieces(*vehicle, "[tyre]").size(), 4u);

  vehicle->Visuals()
      ->SetPart(DPart::GetPart(Type::Front, "civic_front_slim"))
      .SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"))
      .ApplyVisuals();
  vehicle->Visuals()->SetStyledFrontWheelsAngle(WheelPose::Left);
  world::Frames();
  EXPECT_EQ(FindReflectedPieces(*vehicle, "[tyre]").size(), 4u);
  const std::vector<ReflectedPiece> paintedPieces = FindReflectedPieces(*vehicle, "[paint]");
  ASSERT_FALSE(paintedPieces.empty());
  for (const auto& [piece, image] : paintedPieces) EXPECT_EQ(piece->SharedMaterial(), image->SharedMaterial());

  vehicle->DestroyReflection();
  EXPECT_FALSE(vehicle->Reflection);
}
