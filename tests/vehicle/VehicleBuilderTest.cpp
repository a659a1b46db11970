// Complete cars: their pieces, wheels, effects and colliders.
#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Display.h"
#include "engine/render/DrawnMesh.h"
#include "engine/storage/Resources.h"
#include "game/data/sheets/cars/car.h"
#include "game/race/effects/CarEffects.h"
#include "game/vehicle/assembly/VehicleVisuals.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;
using Type = DPart::ePartType;

static void ExpectWheelStandsOnGround(const Transform& wheel) {
  // Starts at infinity, so that a wheel without any mesh fails the check as well.
  float lowest = Infinity;
  for (Ref<MeshRenderer> piece : wheel.object->All<MeshRenderer>(Scope::Descendants))
    lowest = std::min(lowest, piece->WorldBounds().Min().y);
  EXPECT_NEAR(lowest, 0, .03f);
  EXPECT_GT(wheel.object->Children().size(), 1u) << "the wheel has no brake";
}

static void ExpectNoProblems(const world::CapturedLog& log) {
  // The search is case-sensitive and looks at every line that was logged, whichever part of the
  // build wrote it.
  for (const std::string& line : log.lines)
    for (const char* problem : {"error", "Failed to load", "no resource"})
      EXPECT_THAT(line, testing::Not(testing::HasSubstr(problem)));
}

static void ExpectAllEffects(const Vehicle& vehicle) {
  EXPECT_TRUE(vehicle.SparkPoint);
  EXPECT_TRUE(vehicle.SparkFront);
  EXPECT_TRUE(vehicle.SparkRear);
  EXPECT_TRUE(vehicle.DamageSmoke);
  EXPECT_GE(vehicle.BrakeLightPositions.size(), 2u);
  // Exactly one smoke effect for each wheel: a missing one fails, and so does a second one for the
  // same wheel.
  for (int wheel = 0; wheel < 4; ++wheel)
    EXPECT_EQ(std::ranges::count_if(vehicle.TyreFx, [&](Ref<FxSmokeTyre> smoke) { return smoke->WheelIndex == wheel; }), 1);
}

TEST(VehicleBuilder, BuildsEveryCarOfTheSheetOnItsWheels) {
  for (Row<DCar> car : DCar::AllCars()) {
    SCOPED_TRACE(car->id);
    // Has to exist before the build, so that it captures the build's messages.
    world::CapturedLog log;
    Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor(), forRaces);
    // These checks abort the test, because the lines below dereference the vehicle and rely on its
    // being complete.
    ASSERT_TRUE(vehicle);
    ASSERT_TRUE(vehicle->IsReady());
    ExpectNoProblems(log);
    ASSERT_EQ(vehicle->WheelTransforms.size(), 4u);
    for (Ref<Transform> wheel : vehicle->WheelTransforms) ExpectWheelStandsOnGround(*wheel);
    EXPECT_GT(vehicle->MeshCollider->WorldBounds().Min().y, .05f) << "the body touches the road";
    ExpectAllEffects(*vehicle);
    // A car with two cosmetic wheels, for example, has a limit of 38 and may have at most 37
    // pieces.
    const size_t maxPieces = 30 + 4 * vehicle->CosmeticWheels.size();  // each piece costs drawing time
    EXPECT_LT(PieceNames(vehicle).size(), maxPieces);
    // Each car is removed, and a frame run, before the next one is built, so that the cars of the
    // sheet don't pile up in the same place.
    vehicle->object->Destroy();
    world::Frames();
  }
}

TEST(VehicleBuilder, LargeMeshesHaveACoarseCopyForDistance) {
  constexpr size_t minTriangles = 1000;
  Display::Open(Display::Kind::OffScreen);
  for (Row<DCar> car : DCar::AllCars()) {
    const Ref<Vehicle> vehicle = VehicleBuilder::Build(*car->GetDefaultDescriptor(), forRaces);
    for (Ref<MeshRenderer> piece : vehicle->object->All<MeshRenderer>(Scope::Descendants)) {
      // A mesh with exactly 1000 triangles still needs no coarse copy.
      if (!piece->mesh || CountTriangles(*piece->mesh) <= minTriangles) continue;
      EXPECT_TRUE(piece->mesh->nextLod) << car->id << ' ' << piece->object->name;
    }
    vehicle->object->Destroy();
    world::Frames();
  }
  Display::Close();
}

namespace {

// Reads the pieces from the part's model resource, without building a car.
auto PiecesOf(Row<DPart> part, Row<DCar> car) {
  return Resources::Load<SceneObject>(VehicleVisuals::ModelPath(part, car))->All<MeshRenderer>(Scope::Descendants);
}
// Returns the positions and colours of all vertices.
std::vector<float> ShapeOf(Row<DPart> part, Row<DCar> car) {
  // Four numbers for each vertex, in the order of pieces and vertices. Two shapes are equal only
  // if this order is the same too.
  std::vector<float> shape;
  for (const Ref<MeshRenderer>& piece : PiecesOf(part, car))
    for (const Vertex& v : piece->mesh->vertices)
      shape.insert(shape.end(), {v.position.x, v.position.y, v.position.z, float(v.color)});
  return shape;
}

}  // namespace

// Players who earn a part want to see a difference.
TEST(VehicleBuilder, NoTwoPartsOfACarLookTheSame) {
  for (const char* id : {"toyota86", "impala"}) {
    const Row<DCar> car = Data_Cars::car().Item(id);
    for (const Type type : {Type::Front, Type::Hood, Type::Side, Type::Rear, Type::Wing}) {
      // A new map for each type, so parts are compared only with others of the same type on the
      // same car.
      std::map<std::vector<float>, std::string> partsByShape;
      for (const Row<DPart> part : DPart::GetPartsForCar(car, type)) {
        const bool differsOnlyInPaint = part->id.find('#') != std::string::npos;  // the id names the paint after it
        if (part->IsNonePart || differsOnlyInPaint) continue;
        // If the shape is already there, emplace keeps the old entry and returns it, so the
        // message can name the earlier part.
        const auto [other, isNew] = partsByShape.emplace(ShapeOf(part, car), part->id);
        EXPECT_TRUE(isNew) << part->id << " looks like " << other->second;
      }
    }
  }
}

TEST(VehicleBuilder, FrontsChangeTheFaceOfTheCar) {
  constexpr float minHeight = .3f;  // m, of the painted piece
  for (const char* id : {"toyota86", "impala"}) {
    const Row<DCar> car = Data_Cars::car().Item(id);
    for (const Row<DPart> part : DPart::GetPartsForCar(car, Type::Front)) {
      if (part->IsNonePart) continue;
      // Kept in a variable because shell is an iterator into it.
      const auto pieces = PiecesOf(part, car);
      const auto shell = std::ranges::find_if(pieces, [](auto& piece) { return piece->object->name == "shell[paint]"; });
      // Must come before the next line, which dereferences the iterator.
      ASSERT_NE(shell, pieces.end()) << part->id;
      EXPECT_GT((*shell)->mesh->bounds.Size().y, minHeight) << part->id;
    }
  }
}

TEST(VehicleBuilder, BuildsTwoAtATimeInTheBackground) {
  using State = VehicleBuildTask::TaskState;
  const VehicleBuilder::Task first = VehicleBuilder::BuildAsync("Car=gtx");
  const VehicleBuilder::Task second = VehicleBuilder::BuildAsync("Car=civic");
  const VehicleBuilder::Task third = VehicleBuilder::BuildAsync("Car=agera");
  const VehicleBuilder::Task cancelled = VehicleBuilder::BuildAsync("Car=m4");
  const VehicleBuilder::Task withoutCar = VehicleBuilder::BuildAsync(VehicleDescriptor());
  int completions = 0;
  // Subscribed before Cancel, which reports the completion at once: the count is checked before
  // any frame has run.
  const Subscription counting = cancelled->Completed.Add([&](VehicleBuildTask&) { ++completions; });
  cancelled->Cancel();
  EXPECT_TRUE(cancelled->IsCancelled());
  EXPECT_EQ(completions, 1);
  // Two frames are enough for the first two tasks to start, while the third has to wait until one
  // of them is done.
  world::Frames(2);
  EXPECT_NE(first->State(), State::Pending);
  EXPECT_NE(second->State(), State::Pending);
  EXPECT_EQ(third->State(), State::Pending);

  // A task that fails also counts as completed, so waiting for the one without a car comes to an
  // end.
  ASSERT_TRUE(world::Await([&] { return third->IsCompleted() && withoutCar->IsCompleted(); }));
  for (const VehicleBuilder::Task& task : {first, second, third}) {
    ASSERT_TRUE(task->IsSuccess());
    // Builds the same car again from the descriptor of the finished one. Equal piece names show
    // that building in steps leaves nothing out.
    const Ref<Vehicle> builtAtOnce = VehicleBuilder::Build(VehicleDescriptor(*task->Vehicle()));
    EXPECT_EQ(PieceNames(task->Vehicle()), PieceNames(builtAtOnce));
  }
  EXPECT_TRUE(withoutCar->IsFailed());
  // Still 1 after all these frames: a cancelled task must not report its completion a second time.
  EXPECT_EQ(completions, 1);
}

TEST(VehicleBuilder, OtherCodeMayDestroyAnUnfinishedCar) {
  const VehicleBuilder::Task task = VehicleBuilder::BuildAsync("Car=gtx");
  // The task offers its vehicle while it is still working on it, which is the moment this test
  // needs.
  ASSERT_TRUE(world::Await([&] { return bool(task->Vehicle()); }));
  task->Vehicle()->object->Destroy();
  // The task has to notice the loss by itself and end as failed; if it waited for the car forever,
  // this would time out.
  ASSERT_TRUE(world::Await([&] { return task->IsCompleted(); }));
  EXPECT_TRUE(task->IsFailed());
  EXPECT_FALSE(task->Vehicle());
}

TEST(VehicleBuilder, CarsCanBeHitByRays) {
  const Ref<Vehicle> vehicle = VehicleBuilder::Build("Car=civic");
  // Far from the origin, so that the rays only hit if the collider has moved along with the car.
  vehicle->object->Transform()->SetPosition({-2000, 0, -2000});
  const Vector3 middle = vehicle->object->Transform()->Position() + Vector3(0, .45f, 0);
  for (Vector3 side : {Vector3Forward, -Vector3Forward, Vector3Right, -Vector3Right, Vector3Up}) {
    SCOPED_TRACE(testing::Message() << "side " << side.x << ' ' << side.y << ' ' << side.z);
    // Starts 5 m outside and is 5 m long, so it ends exactly in the middle. A hit more than 0.5 m
    // before that point is on the near side of the body.
    const RaycastHit hit = vehicle->MeshCollider->Raycast(middle + side * 5.f, -side, 5);
    ASSERT_TRUE(hit);
    EXPECT_GT(Distance(hit.point, middle), .5f) << "the ray has passed through the body";
  }
  vehicle->object->Destroy();
}
