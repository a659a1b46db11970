// Changes of a built car: parts, materials, doors and lights. VehicleShadowTest.cpp tests its shadow and reflection.
#include <algorithm>
#include <string>
#include "engine/render/Camera.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;

// ---- parts

TEST(VehicleVisuals, RefusesPartsInTheWrongSlot) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  VehicleVisuals& visuals = *vehicle->Visuals();
  const Row<DPart> paint = DPart::GetPart(Type::Paint, "paint_matte_red");
  // Without this, a refused part might pass unnoticed, because the vehicle wouldn't be told of it
  // in either case.
  visuals.MarkAllPartsDirty();  // while a slot is dirty, the vehicle is informed of each part that is set
  // The paint fits neither slot. The car's slot matters most, as the vehicle keeps a car row of
  // its own, which is checked after the loop.
  for (const Type slot : {Type::Hood, Type::Car}) {
    const std::string slotName(EnumNames<Type>::Of(slot));
    SCOPED_TRACE(slotName);
    const Row<DPart> oldPart = visuals.GetPart(slot);
    // Created anew for each slot, so that the message for the hood can't satisfy the check for the
    // car.
    world::CapturedLog log;
    visuals.SetPart(slot, paint);
    EXPECT_TRUE(log.Has("Attempted to assign part paint_matte_red as " + slotName));
    EXPECT_EQ(visuals.GetPart(slot), oldPart);
  }
  // Has to be an ASSERT, since the next line reads the row.
  ASSERT_TRUE(vehicle->CarData) << "the vehicle has adopted the paint as its car";
  EXPECT_EQ(vehicle->CarData->id, "civic");
}

// Listens to VehicleVisuals::VisualChangesApplied.
struct ChangeCounter : Object {
  int count = 0;
  // The types in the latest event only; it is overwritten each time, not accumulated.
  PartTypeMask lastChange;
  void On(VehicleVisuals&, PartTypeMask changed) {
    lastChange = changed;
    ++count;
  }
};

// A civic whose hood has its own paint.
struct ChangedVisuals : testing::Test {
  // Members are initialised in the order of their declaration. The vehicle has to stay first,
  // because those below read from it.
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Hood=civic_hood_stock#paint_pattern_carbon");
  VehicleVisuals& visuals = *vehicle->Visuals();
  const Ref<Transform> oldBody = visuals.BodyTransform();
  const Ref<Transform> oldFront = visuals.GetPartTransform(Type::Front);
  const Ref<Transform> oldWheel = vehicle->WheelTransforms[0];
  ChangeCounter changes;

  // Subscribes after the car has been built, so the counter starts at 0 and sees only what a test
  // itself applies.
  ChangedVisuals() { visuals.VisualChangesApplied.Add<&ChangeCounter::On>(&changes); }
};

TEST_F(ChangedVisuals, WithoutAChangeNothingIsRebuilt) {
  visuals.ApplyVisuals();
  EXPECT_EQ(changes.count, 0);
}

TEST_F(ChangedVisuals, ANewPaintKeepsAllModels) {
  const Ref<Material> oldPaint = vehicle->PaintMaterial;
  visuals.SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"));
  visuals.ApplyVisuals();
  EXPECT_EQ(changes.count, 1);
  // The car's bit would mean that the body was rebuilt, as it is after Optimize.
  EXPECT_FALSE(changes.lastChange.IsSet(Type::Car));
  EXPECT_EQ(visuals.BodyTransform(), oldBody);
  EXPECT_EQ(visuals.GetPartTransform(Type::Front), oldFront);
  EXPECT_EQ(vehicle->WheelTransforms[0], oldWheel);
  EXPECT_NE(vehicle->PaintMaterial, oldPaint);
}

TEST_F(ChangedVisuals, NewPartsReplaceOnlyTheOldOnes) {
  visuals.SetPart(DPart::GetPart(Type::Front, "civic_front_slim"));
  visuals.SetPart(DPart::GetPart(Type::Rim, "rimHyperGlossBlack"));
  visuals.ApplyVisualsAsync();
  // The old parts are replaced in the course of several frames, so nothing below may be checked
  // before the work is done.
  ASSERT_TRUE(world::Await([&] { return !visuals.IsApplyingVisuals(); }));
  EXPECT_EQ(visuals.GetPartTransform(Type::Front)->object->name, "model_civic_front_slim");
  EXPECT_EQ(visuals.BodyTransform(), oldBody);
  // A Ref turns false once its object is destroyed, even though it was never reset. Here that
  // tells a replaced model from one that was merely hidden.
  EXPECT_FALSE(oldFront) << "the old front should have been destroyed";
  EXPECT_FALSE(oldWheel) << "the old wheel should have been destroyed";
}

// Optimising joins pieces, so the next change has to rebuild the car from its models.
TEST_F(ChangedVisuals, AnOptimisedCarIsRebuiltCompletely) {
  visuals.Optimize();
  EXPECT_EQ(PieceNames(vehicle, "[body]").size(), 1u);
  // No part has been set, yet this call must do something, unlike in
  // WithoutAChangeNothingIsRebuilt: Optimize alone has made the rebuild necessary.
  visuals.ApplyVisuals();
  EXPECT_GT(PieceNames(vehicle, "[body]").size(), 1u);
  EXPECT_TRUE(changes.lastChange.IsSet(Type::Car));
}

TEST(VehicleVisuals, OptimisingLeavesAttachmentsAsTheyAre) {
  // The interface marks the object as an attachment, which Optimize has to leave out when it joins
  // pieces.
  struct Ornament : Component, IVehicleTemplateAddon {};
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<SceneObject> body = vehicle->Visuals()->BodyTransform()->object;
  const Ref<SceneObject> shell = body->Child("shell[paint]");
  const Ref<SceneObject> ornament = SceneObject::Create("ornament", body);
  // A copy of the very piece that does get joined. The two differ only in their parent, so the
  // surviving copy shows that the marker made the difference.
  const Ref<SceneObject> attachedShell = shell->Copy(ornament);
  ornament->Add<Ornament>();
  vehicle->Visuals()->Optimize();
  EXPECT_FALSE(shell) << "the car's own shell should have been joined with other pieces";
  EXPECT_TRUE(attachedShell);
}

TEST(Vehicle, ACopyHasTheSameParts) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Front=civic_front_slim;Paint=paint_matte_red");
  const Ref<Vehicle> copy = vehicle->object->Copy(nullptr)->Get<Vehicle>();
  // The copy isn't ready at once. Its parts and pieces may be compared only after it has reported
  // that it is.
  ASSERT_TRUE(world::Await([&] { return copy->IsReady(); }));
  EXPECT_TRUE(VehicleDescriptor(*copy) == VehicleDescriptor(*vehicle));
  EXPECT_EQ(PieceNames(copy), PieceNames(vehicle));
  EXPECT_EQ(copy->Visuals()->PartTransforms().size(), vehicle->Visuals()->PartTransforms().size());
}

// Returns the height of the car's highest point in m.
static float MiniHeight(const std::string& wing) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=mini;Wing=" + wing);
  float height = 0;
  for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants))
    height = std::max(height, piece->WorldBounds().Max().y);
  return height;
}

// Universal wings are made for boots. A mini has a tailgate instead, so it carries them on its roof.
TEST(Vehicle, UniversalWingsAreLowOnRoofs) {
  // Subtracting the height of the same car without a wing leaves only what the wing adds above the
  // highest point. If the mini were 1.4 m high and 1.55 m with the wing, the result would be .15
  // m, which is within the limits.
  const float wingHeight = MiniHeight("wing-brisden") - MiniHeight("none");
  EXPECT_GT(wingHeight, .1f);
  EXPECT_LT(wingHeight, .25f);
}

// ---- doors

// A car in a race. The parameter is its id.
struct Doors : testing::TestWithParam<std::string> {
  // The fixture builds its car with forRaces, which the door effects depend on. GoogleTest sets
  // the parameter before it constructs the fixture, so GetParam can be used here.
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=" + GetParam(), forRaces);
  const Ref<SceneObject> leftDoor = vehicle->object->FindDescendant("doorL");
  const Ref<SceneObject> rightDoor = vehicle->object->FindDescendant("doorR");
};
// Each TEST_P below runs once per id, and the doors are looked up by the same names in all three
// cars.
INSTANTIATE_TEST_SUITE_P(Cars, Doors, testing::Values("civic", "gtx", "agera"));

TEST_P(Doors, HaveHingesInRaces) {
  for (const Ref<SceneObject>& door : {leftDoor, rightDoor}) {
    // The ASSERTs end the test before a missing door or effect is dereferenced below.
    ASSERT_TRUE(door);
    ASSERT_TRUE(door->Get<FxDoor>());
    EXPECT_TRUE(door->Get<FxDoor>()->IsEnabled()) << door->name << " hasn't found its hinge";
  }
}

TEST_P(Doors, HaveNoHingesInMenus) {
  const Ref<Vehicle> carInMenu = VehicleBuilder::Build("Car=" + GetParam());
  // Searches only the second car, because the fixture's own car does have these effects. Inactive
  // ones count too, so switching them off in menus wouldn't be enough.
  EXPECT_FALSE(carInMenu->object->Get<FxDoor>(Scope::Descendants, Inactive::Include));
}

TEST_P(Doors, AreOnTheirSides) {
  // The left door must be strictly left of the middle, while the right one may have its origin at
  // exactly x = 0.
  EXPECT_LT(leftDoor->Transform()->Position().x, 0);
  EXPECT_GE(rightDoor->Transform()->Position().x, 0);
}

TEST_P(Doors, ConsistOfFewPieces) {  // each piece costs drawing time
  EXPECT_LE(leftDoor->Children().size(), 2u);
  EXPECT_LE(rightDoor->Children().size(), 2u);
}

// ---- lights

static int VisibleLampCount(const Vehicle& vehicle) {
  // A lamp that exists but isn't drawn doesn't count, so the result depends on the camera's
  // position as well as on the switch.
  const auto isVisible = [](const Ref<FXLightFlareLight>& lamp) { return lamp->meshRenderer->IsEnabled(); };
  return int(std::ranges::count_if(vehicle.object->All<FXLightFlareLight>(Scope::Descendants), isVisible));
}

TEST(Vehicle, LightsStayOnWhenAPartChanges) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Camera> camera = world::Make<Camera>();
  camera->SetEnabled(false);                                // only its position matters
  camera->object->Transform()->SetPosition({-2, 1.2f, 8});  // in front of the car, so that only the headlights are visible
  camera->object->Transform()->LookAt({0, .5f, 0});
  vehicle->SetLightsCamera(camera);
  vehicle->SetLightsEnabled(true);
  // The lamps are counted only after frames have run, both here and after the change of paint.
  world::Frames(2);
  EXPECT_EQ(VisibleLampCount(*vehicle), 2);

  // The lights aren't switched on again after this, so the new paint must leave them as they were.
  vehicle->Visuals()->SetPart(DPart::GetPart(Type::Paint, "paint_matte_red")).ApplyVisuals();
  world::Frames(2);
  EXPECT_EQ(VisibleLampCount(*vehicle), 2);
}

// ---- materials

// Returns the first piece whose name has this marker, such as "door[paint]".
static Ref<MeshRenderer> PieceWithMarker(Vehicle& vehicle, const char* marker) {
  return VehicleMaterials::FilterMeshRenderers(marker, vehicle.MeshRenderers()).at(0);
}

// A crash covers the material with a texture of its own.
static bool LooksDamaged(const MeshRenderer& piece) { return bool(piece.GetPropertyBlock().GetTexture("_MainTex")); }

TEST(VehicleMaterials, ACrashDamagesGlassAndPaintUntilTheReset) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=gtx", forRaces);
  // Plain references, which hold only as long as the pieces exist. Crash and reset keep the
  // pieces, but a rebuild by ApplyVisuals could replace them.
  const MeshRenderer& breakableWindow = *PieceWithMarker(*vehicle, "cracked");
  const MeshRenderer& painted = *PieceWithMarker(*vehicle, "paint");
  // Checked before the crash too, so that a texture which was there from the start can't pass for
  // damage.
  EXPECT_FALSE(LooksDamaged(breakableWindow));
  EXPECT_FALSE(LooksDamaged(painted));

  vehicle->TriggerCrash();
  EXPECT_TRUE(LooksDamaged(breakableWindow));
  EXPECT_TRUE(LooksDamaged(painted));

  vehicle->ResetCrash();
  EXPECT_FALSE(LooksDamaged(breakableWindow));
  EXPECT_FALSE(LooksDamaged(painted));
}

TEST(Vehicle, CanCollideAgainAfterACrash) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=gtx", forRaces);
  vehicle->TriggerCrash();
  EXPECT_TRUE(vehicle->IsCrashed());
  vehicle->ResetCrash();
  EXPECT_FALSE(vehicle->IsCrashed());
  // Being no longer crashed isn't enough: with its collider still off, the car would touch
  // nothing.
  EXPECT_TRUE(vehicle->MeshCollider->IsEnabled());
}

TEST(VehicleMaterials, PartsKeepTheirOwnPaint) {
  struct Case {
    std::string car;
    const char* marker;
  };
  for (const Case& each : {
           Case{.car = "Car=civic;Hood=civic_hood_stock#paint_pattern_carbon", .marker = "paintHood"},
           Case{.car = "Car=challenger1970;Wing=wing-challenger1970#paint_pattern_carbon", .marker = "paintWing"},
       }) {
    SCOPED_TRACE(each.marker);
    // The car gets a paint that differs from the one after the "#" of the part. If both were the
    // same, a part that wrongly took the car's paint would go unnoticed.
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(each.car + ";Paint=paint_matte_red");
    EXPECT_TRUE(PieceWithMarker(*vehicle, "paint")->SharedMaterial() == vehicle->PaintMaterial);
    const Ref<Material> partPaint = PieceWithMarker(*vehicle, each.marker)->SharedMaterial();
    // Ends the test if the piece has no material, as its name is read next.
    ASSERT_TRUE(partPaint);
    EXPECT_EQ(partPaint->name, "paint_pattern_carbon");
  }
}

TEST(VehicleMaterials, DecalsAreDrawnOnThePaint) {
  const Ref<Vehicle> withDecal = VehicleBuilder::Build("Car=gtx;Decal=decal_color_wrapFull_iceDragon");
  const PropertyBlock& paint = withDecal->Materials()->PaintMaterialPropertyBlock();
  EXPECT_GT(paint.GetFloat("_DecalPower"), 0);
  EXPECT_TRUE(paint.GetTexture("_DecalMap"));

  const Ref<Vehicle> withoutDecal = VehicleBuilder::Build("Car=gtx;Decal=noned");  // the id of the empty decal
  // Only the strength is checked: at 0 or below no decal shows, whatever texture may be set.
  EXPECT_LE(withoutDecal->Materials()->PaintMaterialPropertyBlock().GetFloat("_DecalPower"), 0);
}
