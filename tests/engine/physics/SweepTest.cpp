// Tests of fast bodies: they must neither pass through obstacles nor be stopped by obstacles that they only graze. Cars drive along
// z, and x points to the right.
#include "tests/engine/physics/PhysicsObjects.h"
using namespace engine;

// ---- walls across the way

static constexpr float wallZ = 10;  // m

// Returns the greatest z that a body reaches, which starts at the origin. angle: between its path and the z axis, in degrees
static float FurthestPosition(float speed, float angle, Vector3 centerOfMass = Vector3Zero) {
  auto body = AddBoxBody("body", {0, 0, 0}, {2, 1, 4});
  body->SetUseGravity(false);
  body->SetCenterOfMass(centerOfMass);
  body->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, speed));
  float furthest = 0;
  for (int i = 0; i < 30; ++i) {
    RunSteps(1);
    furthest = std::max(furthest, PositionOf(*body).z);
  }
  body->object->Destroy();
  return furthest;
}

static void ExpectNoBodyToPassTheWall() {
  for (const float speed : {30.f, 100.f, 200.f})
    for (const float angle : {0.f, 30.f, 60.f})
      EXPECT_LT(FurthestPosition(speed, angle), wallZ) << speed << " m/s, " << angle << " degrees";
}

TEST(FastBody, NeverPassesAThinBox) {
  AddBox("wall", {0, 0, wallZ}, {60, 20, .1f});
  ExpectNoBodyToPassTheWall();
}

TEST(FastBody, NeverPassesAMesh) {
  const Owned<Mesh> plane = Road(/*width=*/80, /*length=*/20, /*seamDistance=*/10);
  auto wall = AddAt<MeshCollider>("wall", {0, -10, wallZ});
  wall->object->Transform()->SetRotation(Euler(-90, 0, 0));  // upright, with its front towards the body
  wall->SetMesh(plane.get());
  ExpectNoBodyToPassTheWall();
}

TEST(FastBody, StopsAtAWallWhereverItsCenterOfMassIs) {
  AddBox("wall", {0, 0, wallZ}, {60, 20, .1f});
  constexpr float touchingZ = wallZ - 2;  // the body is 4 m long
  for (const float center : {-1.5f, 1.5f})
    EXPECT_NEAR(FurthestPosition(/*speed=*/200, /*angle=*/30, {0, 0, center}), touchingZ, .2f) << center;
}

// An edge that points at the body creates no contact, but has to stop it nevertheless, even while the body touches the ground.
TEST(FastBody, IsStoppedByAnEdgeWhileItTouchesTheGround) {
  AddBox("ground", {0, -.5f, 0}, {60, 1, 200});
  const Owned<Mesh> plane = Road(/*width=*/8, /*length=*/20, /*seamDistance=*/10);
  auto wall = AddAt<MeshCollider>("wall", {0, 0, 20});
  // An upright plane, which leads away from the body at an angle of 20°.
  wall->object->Transform()->SetRotation(Euler(0, 20, 0) * Euler(0, 0, -90));
  wall->SetMesh(plane.get());
  auto body = AddBoxBody("body", {0, .5f, 0}, {2, 1, 4});
  for (int i = 0; i < 100; ++i) {
    body->SetVelocity({0, -.5f, std::min(body->Velocity().z + 1, 60.f)});  // accelerates like a car, up to 60 m/s
    RunSteps(1);
  }
  EXPECT_LT(body->Velocity().z, 10);
}

// ---- the ground

TEST(FastBody, NeverFallsThroughHills) {
  const Owned<Mesh> hills = Road(/*width=*/300, /*length=*/300, /*seamDistance=*/3, [](float z) { return std::sin(z * .3f) * 3; });
  auto ground = AddAt<MeshCollider>("hills");
  ground->SetMesh(hills.get());
  Random::Seed(13);
  std::vector<Ref<RigidBody>> bodies;
  for (int i = 0; i < 400; ++i) {
    const Vector3 position = RandomPoint({-100, 10, 50}, {100, 40, 250});
    const float size = i % 2 ? .6f : 2;  // m
    bodies.push_back(AddBoxBody("box", position, Vector3(size)));
    bodies.back()->SetVelocity(RandomPoint({-20, -60, -20}, {20, -30, 20}));
  }
  RunSteps(100);
  for (const auto& body : bodies) {
    const Vector3 position = PositionOf(*body);
    const bool isAboveGround = bool(ground->Raycast(position + Vector3Up, -Vector3Up, 1000));
    EXPECT_TRUE(isAboveGround) << position.x << ' ' << position.y << ' ' << position.z;
  }
}

// Expects that an object slides or rolls along a road without a jump. Destroys the object.
static void ExpectASmoothRide(Ref<Collider> collider, float speed) {
  SCOPED_TRACE(collider->object->name + " at " + std::to_string(speed) + " m/s");
  collider->SetMaterial(Ice());
  auto body = collider->object->Add<RigidBody>();
  body->SetAngularDrag(0);
  body->SetVelocity({0, 0, speed});
  float greatestJump = 0;  // m/s, upwards or downwards
  for (int i = 0; i < 1000; ++i) {
    RunSteps(1);
    greatestJump = std::max(greatestJump, std::abs(body->Velocity().y));
  }
  EXPECT_LT(greatestJump, .005f);
  EXPECT_NEAR(body->Velocity().z, speed, .01f);
  body->object->Destroy();
}

TEST(FastBody, CrossesSeamsWithoutAJump) {
  constexpr float pieceLength = 60;  // m
  const Owned<Mesh> piece = Road(/*width=*/10, pieceLength, /*seamDistance=*/20);
  for (int i = 0; i < 40; ++i) AddAt<MeshCollider>("road", {0, 0, pieceLength * i})->SetMesh(piece.get());
  constexpr Vector3 start(2, .5f, 5);
  for (const float speed : {30.f, 100.f}) {
    ExpectASmoothRide(AddAt<SphereCollider>("ball", start), speed);
    ExpectASmoothRide(AddBox("box", start, {2, 1, 4}), speed);
  }
}

TEST(FastBody, NeverPressesDebrisThroughTheRoad) {
  const Owned<Mesh> road = Road(/*width=*/200, /*length=*/400, /*seamDistance=*/10);
  AddAt<MeshCollider>("road")->SetMesh(road.get());
  std::vector<Ref<RigidBody>> debris;
  for (const float z : {20.f, 22.f, 24.f, 26.f}) {
    debris.push_back(AddBoxBody("debris", {0, .3f, z}, {.8f, .6f, .8f}));
    debris.back()->SetMass(.1f);
    debris.back()->SetDebris(true);
  }
  auto car = AddBoxBody("car", {0, 2, 15}, {2, 1, 4});
  car->SetVelocity({0, -20, 60});  // lands on the debris
  RunSteps(100);
  for (const auto& piece : debris) EXPECT_GT(PositionOf(*piece).y, 0);
}

// ---- walls along the way

static Ref<RigidBody> AddCarWithWheels(Vector3 position) {
  auto car = AddBoxBody("car", position, {1.6f, 1, 4});
  car->object->Get<Collider>()->SetMaterial(Ice());
  for (const float z : {1.4f, -1.4f})
    for (const float x : {-.8f, .8f}) {
      auto wheel = SceneObject::Create("wheel", car->object);
      wheel->Transform()->SetLocalPosition({x, -.35f, z});
      wheel->Add<SphereCollider>()->SetRadius(.35f);
      wheel->Get<Collider>()->SetMaterial(Ice());
    }
  return car;
}

// Presses a car against a wall at x = 5 while it drives along the wall, and expects that it keeps its speed.
static void ExpectToScrapeAlongTheWall() {
  auto car = AddCarWithWheels({3, .7f, 5});
  car->SetVelocity({5, 0, 40});
  for (int i = 0; i < 1000; ++i) {
    car->AddForce({10, 0, 0}, ForceMode::Acceleration);
    RunSteps(1);
    ASSERT_NEAR(car->Velocity().z, 40, .5f) << "at " << PositionOf(*car).z;
    ASSERT_LT(PositionOf(*car).x, 4.1f) << "the car is in the wall";
  }
}

static void AddIcyGround() { AddBox("ground", {0, -.5f, 500}, {20, 1, 1100})->SetMaterial(Ice()); }

TEST(FastBody, ScrapesAlongABoxWithoutLosingSpeed) {
  AddIcyGround();
  AddBox("wall", {5.1f, 2, 500}, {.2f, 4, 1100});
  ExpectToScrapeAlongTheWall();
}

TEST(FastBody, ScrapesAlongMeshesWithoutLosingSpeed) {
  AddIcyGround();
  constexpr float pieceLength = 20;  // m
  const Owned<Mesh> piece = Road(/*width=*/4, pieceLength, /*seamDistance=*/pieceLength);
  for (float z = 0; z < 1000; z += pieceLength) {
    auto wall = AddAt<MeshCollider>("wall", {5, 2, z});
    wall->object->Transform()->SetEulerAngles({0, 0, 90});  // upright, with its front towards the car
    wall->SetMesh(piece.get());
  }
  ExpectToScrapeAlongTheWall();
}

// Returns a wall that begins at x = 6 and curves to the left. Its seams point at a car that drives along it, unlike those of a
// straight wall.
static Owned<Mesh> CurvedWall() {
  Owned<Mesh> wall(new Mesh);
  const auto wallX = [](float z) { return 6 - z * z / 600; };
  for (float z = -8; z <= 300; z += 4)
    for (const float y : {-1.f, 8.f}) wall->vertices.push_back({.position = {wallX(z), y, z}});
  for (uint32_t i = 0; i + 3 < wall->vertices.size(); i += 2)
    for (const uint32_t corner : {i, i + 2, i + 1, i + 1, i + 2, i + 3}) wall->triangles.push_back(corner);
  wall->Changed();
  return wall;
}

// Presses a car against the curved wall, and expects that it never loses much speed. angle: between its first direction and the z
// axis; slip: between where the car points and where it drives; both in degrees
static void ExpectToScrapeAlongABend(Ref<Mesh> wall, float angle, float slip) {
  AddAt<MeshCollider>("wall")->SetMesh(wall);
  auto car = AddBoxBody("car", {3, 1, 0}, {1.8f, 1.2f, 4.4f});
  car->object->Get<Collider>()->SetMaterial(Ice());
  car->SetUseGravity(false);
  car->SetVelocity(Euler(0, angle, 0) * Vector3(0, 0, 85));
  while (PositionOf(*car).z < 250) {
    car->object->Transform()->SetRotation(LookRotation(car->Velocity()) * Euler(0, slip, 0));
    car->AddForce({30, 0, 0}, ForceMode::Acceleration);
    car->SetAngularVelocity(Vector3Zero);
    const float speed = Magnitude(car->Velocity());
    const Vector3 from = PositionOf(*car);
    RunSteps(1);
    constexpr float minKept = .8f;  // share of the speed that the car keeps in each step
    ASSERT_GT(Magnitude(car->Velocity()), speed * minKept) << angle << " degrees, at " << from.z;
    ASSERT_GT(Distance(PositionOf(*car), from), speed * Clock::step * minKept) << angle << " degrees, at " << from.z;
  }
}

TEST(FastBody, ScrapesAlongABendWithoutBeingStopped) {
  const Owned<Mesh> wall = CurvedWall();
  for (const float slip : {-10.f, 0.f, 10.f})
    for (float angle = 0; angle < 12; angle += .25f) {
      ExpectToScrapeAlongABend(wall.get(), angle, slip);
      Reset();
    }
}
