#include "content/cars/CarMaker.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/DrawnMesh.h"
#include "engine/render/Projector.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/TankWheels.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"
#include "game/vehicle/assembly/VehicleAddon.h"
#include "game/vehicle/assembly/VehicleBuilder.h"
#include "game/vehicle/assembly/VehicleMaterials.h"
#include "game/vehicle/assembly/VehicleProxy.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"

using namespace engine;
using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;

// The last member makes a difference to the parts that a car gets: DoorsHaveHingesOnlyInRaces
// finds hinges with these options and none with the default ones.
static const VehicleBuildOptions forRaces{DPurpose::ePurpose::player, DLevel::eEnvironment::LosAngeles, nullptr, true};

// Returns the names of the vehicle's drawn pieces that contain the marker.
static std::vector<std::string> Pieces(Ref<Vehicle> vehicle, const char* marker = "") {
  // The default marker "" is found in every name, so it selects all pieces. The names keep the
  // order of the search, so comparing two results compares the order as well.
  std::vector<std::string> names;
  for (Ref<MeshRenderer> renderer : vehicle->object->All<MeshRenderer>(Scope::Descendants))
    if (renderer->object->name.find(marker) != std::string::npos) names.push_back(renderer->object->name);
  return names;
}

TEST(VehicleBuilder, BuildsEveryCarOfTheSheetOnItsWheels) {
  for (Row<DCar> car : DCar::AllCars()) {
    SCOPED_TRACE(car->id);
    // A new log for each car, opened before the build, so that a message is blamed on the car that
    // caused it.
    world::CapturedLog log;
    Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor(), forRaces);
    ASSERT_TRUE(vehicle && vehicle->IsReady());
    // The text after << is evaluated only if the expectation fails.
    EXPECT_FALSE(log.Has("error") || log.Has("Failed to load") || log.Has("no resource")) << log.lines.front();
    ASSERT_EQ(vehicle->WheelTransforms.size(), 4u);
    Bounds body = vehicle->MeshCollider->WorldBounds();
    // The body's collider has to stay more than 5 cm above the ground, which is at y = 0.
    EXPECT_GT(body.Min().y, .05f);
    for (Ref<Transform> wheel : vehicle->WheelTransforms) {
      // Starts at infinity, so a wheel without any drawn piece fails the comparison with the
      // ground instead of passing it.
      float low = Infinity;
      for (Ref<MeshRenderer> piece : wheel->object->All<MeshRenderer>(Scope::Descendants))
        low = std::min(low, piece->WorldBounds().Min().y);
      // The lowest point of all pieces of the wheel may be 3 cm above or below the ground.
      EXPECT_NEAR(low, 0, .03f);
      EXPECT_GT(wheel->object->Children().size(), 1u) << "its brake is missing";
    }
    EXPECT_TRUE(vehicle->SparkPoint && vehicle->SparkFront && vehicle->SparkRear && vehicle->DamageSmoke);
    EXPECT_GE(vehicle->BrakeLightPositions.size(), 2u);
    // Exactly one smoke effect for each wheel: a missing one and a duplicate both fail.
    for (size_t i = 0; i < 4; ++i)
      EXPECT_EQ(std::ranges::count_if(vehicle->TyreFx, [&](Ref<FxSmokeTyre> smoke) { return smoke->WheelIndex == int(i); }), 1);
    // The budget grows by 4 pieces for each cosmetic wheel. A car without any may have up to 29
    // pieces, one with two of them up to 37.
    EXPECT_LT(Pieces(vehicle).size(), 30 + 4 * vehicle->CosmeticWheels.size());  // each piece costs drawing time
    vehicle->object->Destroy();
    world::Frames();
  }
}

TEST(VehicleBuilder, LargeMeshesHaveACoarseCopyForDistance) {
  Display::Open(Display::Kind::OffScreen);
  for (Row<DCar> car : DCar::AllCars()) {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor(), forRaces);
    for (Ref<MeshRenderer> piece : vehicle->object->All<MeshRenderer>(Scope::Descendants)) {
      // A mesh with exactly 1000 triangles doesn't count as large yet, and a renderer without a
      // mesh is passed over.
      const bool isLarge = piece->mesh && CountTriangles(*piece->mesh) > 1000;
      EXPECT_TRUE(!isLarge || piece->mesh->nextLod) << car->id << ' ' << piece->object->name;
    }
    vehicle->object->Destroy();
    world::Frames();
  }
  Display::Close();
}

// Players who earn a part want to see a difference.
TEST(VehicleBuilder, NoTwoPartsOfACarLookTheSame) {
  for (const char* id : {"toyota86", "impala"}) {
    const Row<DCar> car = Data_Cars::car().Item(id);
    for (const Type type : {Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing}) {
      // The whole list of numbers is the key, and the value is the id of the first part with that
      // look.
      std::map<std::vector<float>, std::string> looks;  // by the vertices and colours of all faces
      for (const Row<DPart> part : DPart::GetPartsForCar(car, type)) {
        // An id with '#' names a model together with a paint, as in
        // "civic_hood_stock#paint_pattern_carbon". The look below knows nothing of materials, so
        // such a part could not be told from the plain one.
        if (part->IsNonePart || part->id.find('#') != std::string::npos) continue;
        std::vector<float> look;
        float height = 0;
        // Reads the part's model directly, without building a car. The pieces are added in the
        // order of the search, so the same shape with its vertices in another order counts as a
        // different look.
        for (const Ref<MeshRenderer>& piece :
            Resources::Load<SceneObject>(VehicleVisuals::ModelPath(part, car))->All<MeshRenderer>(Scope::Descendants)) {
          for (const Vertex& v : piece->mesh->vertices)
            look.insert(look.end(), {v.position.x, v.position.y, v.position.z, float(v.color)});
          // Stays 0 if the model has no piece of this name, and then a front part fails the check
          // of its height below.
          if (piece->object->name == "shell[paint]") height = piece->mesh->bounds.Size().y;
        }
        // If the look is already there, emplace inserts nothing and returns the existing entry, so
        // the message can name the earlier part.
        const auto [other, isNew] = looks.emplace(std::move(look), part->id);
        EXPECT_TRUE(isNew) << part->id << " looks like " << other->second;
        if (type == Type::Front) {
          EXPECT_GT(height, .3f) << part->id << " leaves the car's face as it was";
        }
      }
    }
  }
}

TEST(VehicleBuilder, BuildsTwoAtATimeInTheBackground) {
  // The queue has more tasks than may run at once: 0 and 1 start, 2 has to wait, 3 is cancelled
  // before its turn, and 4 has a descriptor without a car, so it must fail.
  VehicleBuilder::Task tasks[] = {VehicleBuilder::BuildAsync("Car=gtx"), VehicleBuilder::BuildAsync("Car=civic"),
      VehicleBuilder::BuildAsync("Car=agera"), VehicleBuilder::BuildAsync("Car=m4"),
      VehicleBuilder::BuildAsync(VehicleDescriptor())};
  int done = 0;
  // The subscription lives until the end of the test, so a second report of the cancelled task
  // would be counted too. The last check of done relies on this.
  Subscription ended = tasks[3]->Completed.Add([&](VehicleBuildTask&) { ++done; });
  tasks[3]->Cancel();
  // Cancel reports the end before it returns; no frame has passed yet.
  EXPECT_TRUE(tasks[3]->IsCancelled() && done == 1);
  // Two frames are enough for the second task to start, but the third must still be pending.
  world::Frames(2);
  EXPECT_TRUE(
      tasks[1]->State() != VehicleBuildTask::TaskState::Pending && tasks[2]->State() == VehicleBuildTask::TaskState::Pending);
  ASSERT_TRUE(world::Await([&] { return tasks[2]->IsCompleted() && tasks[4]->IsCompleted(); }));
  for (int i : {0, 1, 2}) {
    ASSERT_TRUE(tasks[i]->IsSuccess());
    // The descriptor is read back from the car that was built in the background. Building from it
    // in one go must give the same pieces in the same order.
    Ref<Vehicle> atOnce = VehicleBuilder::Build(VehicleDescriptor(*tasks[i]->Vehicle()));
    EXPECT_EQ(Pieces(tasks[i]->Vehicle()), Pieces(atOnce));
  }
  EXPECT_TRUE(tasks[4]->IsFailed());
  EXPECT_EQ(done, 1);

  // A car that disappears while it is being built must not leave its task running forever: the
  // task still completes, but has no vehicle.
  VehicleBuilder::Task lost = VehicleBuilder::BuildAsync("Car=gtx");
  world::Frames(2);
  // After two frames the task may or may not have a vehicle, hence the check.
  if (lost->Vehicle()) lost->Vehicle()->object->Destroy();  // by other code
  ASSERT_TRUE(world::Await([&] { return lost->IsCompleted(); }));
  EXPECT_FALSE(lost->Vehicle());
}

TEST(VehicleVisuals, RebuildsOnlyWhatHasChanged) {
  // The hood has a paint of its own, which gives its piece the marker "[paintHood]" instead of the
  // one for the car's paint.
  Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Hood=civic_hood_stock#paint_pattern_carbon");
  VehicleVisuals& visuals = *vehicle->Visuals();
  EXPECT_EQ(Pieces(vehicle, "[paintHood]").size(), 1u);
  PartTypeMask updated = 0;
  int applied = 0;
  // A local struct can't use the variables of the function around it, so it gets pointers to them.
  struct Heard : Object {
    PartTypeMask* updated;
    int* applied;
    // The mask is overwritten by each event and thus describes the latest one, while the counter
    // adds up.
    void On(VehicleVisuals&, PartTypeMask mask) {
      *updated = mask;
      ++*applied;
    }
  } heard;
  heard.updated = &updated;
  heard.applied = &applied;
  visuals.VisualChangesApplied.Add<&Heard::On>(&heard);

  // These are kept to compare them with the transforms after each change: the same one means that
  // the object was left alone.
  const Ref<Transform> body = visuals.BodyTransform(), front = visuals.GetPartTransform(Type::Front),
                       wheel = vehicle->WheelTransforms[0];
  const Ref<Material> paint = vehicle->PaintMaterial;
  visuals.ApplyVisuals();
  // Applying without a changed part must not even send the event.
  EXPECT_EQ(applied, 0);  // no change
  visuals.SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"));
  visuals.ApplyVisuals();
  EXPECT_EQ(applied, 1);
  // A new paint alone must not rebuild the body, whose bit in the mask is Type::Car.
  EXPECT_FALSE(updated.IsSet(Type::Car));
  EXPECT_TRUE(
      visuals.BodyTransform() == body && visuals.GetPartTransform(Type::Front) == front && vehicle->WheelTransforms[0] == wheel);
  // The material is replaced by another one instead of being recoloured, so a Ref taken before the
  // change is out of date.
  EXPECT_FALSE(vehicle->PaintMaterial == paint);

  visuals.SetPart(DPart::GetPart(Type::Front, "civic_front_slim"));
  visuals.SetPart(DPart::GetPart(Type::Rim, "rimHyperGlossBlack"));
  // This spreads the work over frames, so the results may be read only after IsApplyingVisuals has
  // become false.
  visuals.ApplyVisualsAsync();
  ASSERT_TRUE(world::Await([&] { return !visuals.IsApplyingVisuals(); }));
  EXPECT_EQ(visuals.GetPartTransform(Type::Front)->object->name, "model_civic_front_slim");
  // The old front and the old wheel are gone, since the front and the rims were changed, while the
  // body is still the same object.
  EXPECT_TRUE(visuals.BodyTransform() == body && !front && !wheel);

  world::CapturedLog log;
  // This overload names the slot. A part of another type is refused with a message, and the slot
  // keeps a part of its own type.
  visuals.SetPart(Type::Hood, DPart::GetPart(Type::Paint, "paint_matte_red"));
  EXPECT_TRUE(log.Has("Attempted to assign part paint_matte_red as Hood"));
  EXPECT_EQ(visuals.GetPart(Type::Hood)->partType, Type::Hood);

  // Merges the pieces of the body into a single one.
  visuals.Optimize();
  EXPECT_EQ(Pieces(vehicle, "[body]").size(), 1u);
  // No part has changed since the last call, yet this one must not return early as the first did:
  // after Optimize the separate pieces have to come back, so the body is rebuilt and its bit is
  // set.
  visuals.ApplyVisuals();  // rebuilt from the models
  EXPECT_GT(Pieces(vehicle, "[body]").size(), 1u);
  EXPECT_TRUE(updated.IsSet(Type::Car));
}

TEST(Vehicle, ACopyHasTheSameParts) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic;Front=civic_front_slim;Paint=paint_matte_red");
  const Ref<Vehicle> copy = vehicle->object->Copy(nullptr)->Get<Vehicle>();
  // A copy isn't ready at once; its parts can be compared only after some frames.
  ASSERT_TRUE(world::Await([&] { return copy->IsReady(); }));
  EXPECT_TRUE(VehicleDescriptor(*copy) == VehicleDescriptor(*vehicle));
  EXPECT_EQ(Pieces(copy), Pieces(vehicle));
  EXPECT_EQ(copy->Visuals()->PartTransforms().size(), vehicle->Visuals()->PartTransforms().size());
}

TEST(VehicleOptimizer, LeavesAttachmentsAsTheyAre) {
  // An empty component. Its interface alone tells the optimizer to leave the object alone.
  struct Ornament : Component, IVehicleTemplateAddon {};
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  // The plate is a copy of the shell itself, so the two differ in nothing but their place below
  // the ornament. If the plate survives, that is the reason.
  const Ref<SceneObject> body = vehicle->Visuals()->BodyTransform()->object, shell = body->Child("shell[paint]"),
                         ornament = SceneObject::Create("ornament", body), plate = shell->Copy(ornament);
  ornament->Add<Ornament>();
  vehicle->Visuals()->Optimize();
  // The shell was merged and its object destroyed; the plate is still there.
  EXPECT_TRUE(!shell && plate);
}

TEST(VehicleMaterials, ACrashDamagesGlassAndPaintUntilTheReset) {
  Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=gtx", forRaces);
  // Damage shows as a texture in the renderer's own property block, so it is looked up there and
  // not in the material. The first renderer found stands for the rest, and at(0) throws if there
  // is none.
  const auto areDamaged = [&](const char* material) {
    VehicleMaterials::Renderers found;
    VehicleMaterials::FilterMeshRenderers(material, vehicle->MeshRenderers(), found, nullptr, true);
    return bool(found.at(0)->GetPropertyBlock().GetTexture("_MainTex"));
  };
  EXPECT_FALSE(areDamaged("cracked") || areDamaged("paint"));
  vehicle->TriggerCrash();
  EXPECT_TRUE(vehicle->IsCrashed() && areDamaged("cracked") && areDamaged("paint"));
  vehicle->ResetCrash();
  EXPECT_FALSE(vehicle->IsCrashed() || areDamaged("cracked") || areDamaged("paint"));
  // The collider must work again after the reset, or the car could no longer be hit.
  EXPECT_TRUE(vehicle->MeshCollider->IsEnabled());
}

TEST(VehicleMaterials, PartsKeepTheirOwnPaint) {
  // The first pair is spelled out so that the type of the list can be deduced; the second follows
  // it.
  for (auto& [car, piece] : {std::pair{"Car=civic;Hood=civic_hood_stock#paint_pattern_carbon", "paintHood"},
           {"Car=challenger1970;Wing=wing-challenger1970#paint_pattern_carbon", "paintWing"}}) {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(car + std::string(";Paint=paint_matte_red"));
    const auto worn = [&](const char* id) {
      VehicleMaterials::Renderers found;
      VehicleMaterials::FilterMeshRenderers(id, vehicle->MeshRenderers(), found, nullptr, true);
      return found.at(0)->SharedMaterial();
    };
    // The paint from the end of the descriptor goes to the car, but must not replace the pattern
    // that the hood or the wing brings along.
    EXPECT_TRUE(worn("paint") == vehicle->PaintMaterial) << piece;
    EXPECT_TRUE(worn(piece) && worn(piece)->name == "paint_pattern_carbon") << piece;
  }
}

TEST(VehicleMaterials, DecalsAreDrawnOnThePaint) {
  for (const bool isWorn : {false, true}) {
    const Ref<Vehicle> vehicle =
        VehicleBuilder::Build(isWorn ? "Car=gtx;Decal=decal_color_wrapFull_iceDragon" : "Car=gtx;Decal=noned");
    const PropertyBlock& paint = vehicle->Materials()->PaintMaterialPropertyBlock();
    // A decal counts as drawn if it has both a strength above 0 and a texture. Without a decal it
    // is enough that one of them is missing.
    EXPECT_EQ(paint.GetFloat("_DecalPower") > 0 && paint.GetTexture("_DecalMap"), isWorn);
  }
}

TEST(TankWheels, TreadsMoveAsFarAsTheTank) {
  const Ref<Vehicle> tank = VehicleBuilder::Build("Car=tdMissileTreaded", forRaces);
  const Ref<TankWheels> wheels = tank->object->Get<TankWheels>(Scope::Descendants);
  for (Ref<TankTread> track : {wheels->leftTread, wheels->rightTread}) {
    // Moves the tread and returns w of _MainTex_ST, the vertical offset of the texture.
    const auto run = [&](float metres) {
      track->AnimateTread(metres);
      return track->treadRenderer->GetPropertyBlock().GetVector("_MainTex_ST").w;
    };
    // One trackStep is one repetition of the texture, so a quarter of it has to shift the texture
    // by .25. Any other ratio would make the treads slide over the ground.
    EXPECT_NEAR(run(content::trackStep / 4), .25f, .01f);
    EXPECT_NEAR(track->treadRenderer->WorldBounds().Min().y, 0, .05f);  // on the ground
  }
}

TEST(CosmeticWheel, AxlesAreSpacedEvenlyUnlessTheirPositionIsFixed) {
  Ref<Vehicle> vehicle = world::Make<Vehicle>();
  Owned<CosmeticWheel> free(new CosmeticWheel), fixed(new CosmeticWheel);
  fixed->fixedPosition = fixed->grounded = fixed->fixedRadius = true;
  fixed->normalizedPosition = .25f;
  fixed->radius = .4f;
  fixed->offset = {.1f, 0, 0};
  // The vehicle gets plain pointers here; the two Owned variables keep the wheels.
  vehicle->m_CosmeticWheels = {free.get(), fixed.get()};
  vehicle->Data.wheelDistanceZ = 4;
  vehicle->Data.turnCenterZ = .5f;
  vehicle->Data.wheelRadius = .5f;
  vehicle->UpdateColliderPosition();
  const auto& places = vehicle->CosmeticWheelPositions();
  // Each cosmetic wheel fills two places, one per side: 0 and 1 belong to free, 2 and 3 to fixed.
  ASSERT_EQ(places.size(), 4u);
  EXPECT_NEAR(places[0].z, 0, 1e-5f);
  // x, y and z are the position and w is the radius. The wheel is grounded, so its centre is as
  // high as its radius, .4. The other side differs only in the sign of x.
  EXPECT_EQ(places[2], Vector4(-.6f, .4f, 1, .4f));
  EXPECT_EQ(places[3], Vector4(.6f, .4f, 1, .4f));
}

TEST(VehicleProxy, UpdatesItsObjectsInsteadOfReplacingThem) {
  Ref<VehicleProxy> proxy =
      VehicleProxy::Create("parked", Data_Cars::car().civic(), DPurpose::ePurpose::player, DLevel::eEnvironment::LosAngeles);
  world::Frames();
  EXPECT_TRUE(SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).empty());  // the vehicle itself is destroyed
  ASSERT_EQ(proxy->wheels.size(), 4u);
  // Searches anew at each call, because Rebuild may add or remove pieces.
  auto pieces = [&] { return proxy->object->All<MeshRenderer>(Scope::Descendants); };
  const size_t count = pieces().size();
  EXPECT_GT(count, 10u);
  for (Ref<MeshRenderer> piece : pieces()) EXPECT_TRUE(piece->mesh);

  // The first part is the body, as the search for its shell in the next statement requires.
  const Ref<Transform> body = proxy->parts.front().transform, wheel = proxy->wheels[2];
  const Ref<Mesh> shell = body->object->Child("shell[paint]")->Get<MeshRenderer>()->mesh;
  proxy->car.SetCar(Data_Cars::car().gtx());
  proxy->Rebuild(true);
  world::Frames();
  // The transforms stay, so that others can hold on to them, but the mesh below must be that of
  // the new car.
  EXPECT_TRUE(proxy->parts.front().transform == body && proxy->wheels[2] == wheel);
  EXPECT_FALSE(body->object->Child("shell[paint]")->Get<MeshRenderer>()->mesh == shell);
  // The two cars may differ by up to 4 pieces. The counts are converted first because a difference
  // of unsigned numbers would wrap around below 0.
  EXPECT_NEAR(double(pieces().size()), double(count), 4);
}

TEST(VehicleProxy, CanBeCreatedFromABuiltCar) {
  const Ref<Vehicle> model = VehicleBuilder::Build("Car=civic", forRaces);
  const Ref<VehicleProxy> proxy = VehicleProxy::Create(*model);
  EXPECT_TRUE(proxy->object->name == model->object->name && proxy->car.carId == "civic" && proxy->car.purpose == forRaces.Purpose);
  // Looks the mesh up at each call, as Rebuild exchanges it.
  const auto shell = [&] { return proxy->parts.front().transform->object->Child("shell[paint]")->Get<MeshRenderer>()->mesh; };
  const Ref<Mesh> before = shell();
  proxy->Rebuild(VehicleDescriptor("Car=gtx"), true);
  EXPECT_FALSE(shell() == before);
}

TEST(VehicleVisuals, DoorsHaveHingesOnlyInRaces) {
  for (const char* id : {"civic", "gtx", "agera"}) {
    SCOPED_TRACE(id);
    const Ref<Vehicle> racing = VehicleBuilder::Build(std::string("Car=") + id, forRaces),
                       shown = VehicleBuilder::Build(std::string("Car=") + id);
    // Includes inactive objects, so a hinge that is merely switched off would fail as well.
    EXPECT_FALSE(shown->object->Get<FxDoor>(Scope::Descendants, Inactive::Include));
    for (const char* name : {"doorL", "doorR"}) {
      const Ref<SceneObject> door = racing->object->FindDescendant(name);
      ASSERT_TRUE(door && door->Get<FxDoor>() && door->Get<FxDoor>()->IsEnabled());  // the hinge was found
      // Covers both doors with one comparison: the left one must have a negative x, the right one
      // must not.
      EXPECT_EQ(door->Transform()->Position().x < 0, std::string(name) == "doorL");
      EXPECT_LE(door->Children().size(), 2u);  // each piece costs drawing time
    }
    racing->object->Destroy();
    shown->object->Destroy();
  }
}

TEST(Vehicle, LightsStayOnWhenAPartChanges) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Camera> camera = SceneObject::Create("Eye")->Add<Camera>();
  // The camera draws nothing; the lights need just its position and direction.
  camera->SetEnabled(false);
  camera->object->Transform()->SetPosition({-2, 1.2f, 8});
  camera->object->Transform()->LookAt({0, .5f, 0});
  vehicle->SetLightsCamera(camera);
  vehicle->SetLightsEnabled(true);
  // Waits two frames before it counts, so that the lamps can react to the camera or to the new
  // parts.
  auto shining = [&] {
    world::Frames(2);
    return std::ranges::count_if(
        vehicle->object->All<FXLightFlareLight>(Scope::Descendants), [](auto lamp) { return lamp->meshRenderer->IsEnabled(); });
  };
  EXPECT_EQ(shining(), 2);
  vehicle->Visuals()->SetPart(DPart::GetPart(Type::Paint, "paint_matte_red")).ApplyVisuals();
  EXPECT_EQ(shining(), 2);
  vehicle->object->Destroy();
  camera->object->Destroy();
}

TEST(VehicleShadow, IsProjectedOntoTheGround) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  const Ref<Projector> shadow = vehicle->object->Child("Shadow")->Get<Projector>();
  // The roll of the car in degrees, and how far the shadow may reach. On its side the car has
  // almost no reach, but upside down it has the full 2 m again.
  for (auto [roll, reach] : {std::pair(0.f, 2.f), {90.f, .1f}, {180.f, 2.f}}) {
    vehicle->object->Transform()->SetLocalEulerAngles({0, 0, roll});
    world::Frames();
    EXPECT_NEAR(shadow->farClipPlane, reach, .01f) << roll;
    // On its side the direction isn't checked. In the other two cases the projector must point
    // straight down, even if the car lies on its roof.
    if (roll != 90) {
      EXPECT_LT(shadow->object->Transform()->Forward().y, -.99f) << roll;
    }
  }
  vehicle->object->Destroy();
}

TEST(VehicleShadow, IncludesTheCarsWing) {
  for (const auto& [wing, isHigh] : {std::pair("none", false), {"wing-exige", true}}) {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(std::string("Car=exige;Wing=") + wing, forRaces);
    float high = 0;  // m above the tail
    // Looks at the coarse meshes that cast the shadow, not at the drawn ones. Pieces without one
    // contribute an empty list.
    for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants))
      for (const Vertex& v : piece->mesh && piece->mesh->shadow ? piece->mesh->shadow->vertices : std::vector<Vertex>()) {
        // From the piece to the world and then to the car, so that z runs along the car and y is
        // the height above its origin.
        const Vector3 place =
            vehicle->object->Transform()->InverseTransformPoint(Vector3(piece->ToWorld() * Vector4(v.position, 1)));
        // Counts vertices up to 30 cm in front of the rear corner, which leaves out the roof.
        if (place.z < vehicle->Data.collisionCorners[2].z + .3f) high = std::max(high, place.y);
      }
    EXPECT_EQ(high > 1.05f, isHigh) << wing << ' ' << high;
    vehicle->object->Destroy();
  }
}

TEST(Vehicle, UniversalWingsAreLowOnRoofs) {
  const auto heightWith = [](const std::string& wing) {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=mini;Wing=" + wing);
    float height = 0;
    for (const Ref<MeshRenderer>& piece : vehicle->object->All<MeshRenderer>(Scope::Descendants))
      height = std::max(height, piece->WorldBounds().Max().y);
    vehicle->object->Destroy();
    return height;
  };
  // The difference removes the height of the car itself and leaves what the wing adds to its
  // highest point.
  const float above = heightWith("wing-brisden") - heightWith("none");  // m
  EXPECT_GT(above, .1f);
  EXPECT_LT(above, .25f);
}

TEST(VehicleReflection, ShowsTheCurrentParts) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  // With the car turned, images that ignore its rotation would be in the wrong places.
  vehicle->object->Transform()->SetLocalEulerAngles({0, 40, 0});
  ASSERT_TRUE(vehicle->CreateReflection() && vehicle->CreateReflection() == vehicle->Reflection);
  // Pairs each piece with its mirror image: both share a mesh, and the image's centre is the
  // piece's with y negated, to within 5 cm. A piece at (1, .3, 2) needs an image near (1, -.3, 2).
  auto images = [&](const char* marker) {  // of the visible pieces
    std::vector<std::pair<Ref<MeshRenderer>, Ref<MeshRenderer>>> found;
    for (Ref<MeshRenderer> image : vehicle->Reflection->object->All<MeshRenderer>(Scope::Descendants))
      for (Ref<MeshRenderer> piece : vehicle->TransformCollider->object->All<MeshRenderer>(Scope::Descendants))
        if (image->IsEnabled() && piece->object->name.find(marker) != std::string::npos && piece->mesh == image->mesh &&
            Distance(piece->WorldBounds().center * Vector3(1, -1, 1), image->WorldBounds().center) < .05f)
          found.emplace_back(piece, image);
    return found;
  };
  EXPECT_EQ(images("[tyre]").size(), 4u);
  vehicle->Visuals()
      ->SetPart(DPart::GetPart(Type::Front, "civic_front_slim"))
      .SetPart(DPart::GetPart(Type::Paint, "paint_matte_red"))
      .ApplyVisuals();
  // Turned front wheels must be followed too, not just exchanged parts.
  vehicle->Visuals()->SetStyledFrontWheelsAngle(true);
  world::Frames();
  EXPECT_EQ(images("[tyre]").size(), 4u);
  // Without this, an empty list would let the loop below pass without checking anything.
  ASSERT_FALSE(images("[paint]").empty());
  for (auto& [piece, image] : images("[paint]")) EXPECT_EQ(piece->SharedMaterial(), image->SharedMaterial());
  vehicle->DestroyReflection();
  EXPECT_FALSE(vehicle->Reflection);
  vehicle->object->Destroy();
}

TEST(VehicleBuilder, CarsCanBeHitByRays) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  vehicle->object->Transform()->SetPosition({-2000, 0, -2000});
  const Vector3 middle = vehicle->object->Transform()->Position() + Vector3(0, .45f, 0);
  for (Vector3 way : {Vector3Forward, -Vector3Forward, Vector3Right, -Vector3Right, Vector3Up}) {
    // The ray starts 5 m away and ends at the middle, so it can only meet the near side. From
    // above, a hit more than .5 m away lies higher than .95 m, which means the roof and not the
    // floor.
    const RaycastHit hit = vehicle->MeshCollider->Raycast(middle + way * 5.f, -way, 5);
    EXPECT_TRUE(hit && Distance(hit.point, middle) > .5f) << way.x << way.y << way.z;
  }
  vehicle->object->Destroy();
}

TEST(ThumbnailGenerator, RendersTheViewOfACamera) {
  Display::Open(Display::Kind::OffScreen);
  const Ref<Camera> camera = world::Make<Camera>();
  // The camera sees no layer, so the picture consists of the background colour alone.
  camera->cullingMask = 0;
  const Owned<Texture> picture = ThumbnailGenerator::Create({1, 0, 0, 1}, 40, 20, *camera);
  Display::Close();
  // At a width of 40, pixel 410 is column 10 of row 10, well inside the picture. Alpha is in the
  // highest byte and red in the lowest.
  EXPECT_TRUE(picture->Width() == 40 && picture->Height() == 20 && picture->pixels[410] == 0xFF0000FF);
  EXPECT_TRUE(camera->cullingMask == 0 && !camera->target) << "it goes on as before";
}

// The light comes from behind the camera, as in the garage.
TEST(VehicleThumbnails, ShowTheLitSide) {
  Display::Open(Display::Kind::OffScreen);
  const Owned<Texture> picture =
      VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor("Car=civic;Paint=paint_gloss_yellowbright"), 128);
  Display::Close();
  int64_t light = 0, pixels = 0;
  for (const uint32_t pixel : picture->pixels) {
    // Skips the background and the soft edges, which would distort the mean.
    if (pixel >> 24 < 255) continue;
    // Green, the second lowest byte, serves as the brightness; yellow paint has plenty of it.
    light += pixel >> 8 & 255;
    ++pixels;
  }
  // Also protects the division in the next line.
  ASSERT_GT(pixels, 0);
  EXPECT_GT(light / pixels, 126) << "118 with the light behind the car";

  const Ref<Vehicle> car = VehicleBuilder::Build("Car=civic", VehicleThumbnails::BuildOptions());
  Transform& place = *car->object->Transform();
  place.SetPositionAndRotation({1, 2, 3}, AngleAxis(40, Vector3Up));
  // This overload takes a picture of an existing car, which has to be back in its place and
  // rotation afterwards.
  VehicleThumbnails::CaptureFavouriteThumb(car, 16);
  EXPECT_LT(Distance(place.Position(), {1, 2, 3}), .01f);
  EXPECT_LT(Angle(place.Rotation(), AngleAxis(40, Vector3Up)), .1f) << "the player still looks at it";
}
