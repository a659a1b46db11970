#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/storage/Resources.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/takedowns/CarDamageSystem.h"
#include "game/race/track/GenericEventNode.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarCollisionResolver.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/CarStabiliser.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/GroundSurfaceSampler.h"
#include "tests/World.h"

// Input controlled by the test.
struct ManualInput : KovraEngine::CarInput {
  void Steer(float value) { mCurrentSteerBase = value; }
  bool HasInput() const override { return mCurrentSteerBase != 0; }
};

// The abilities of a car, from 0 to 1.
struct Stats {
  float speed;
  float accel;
  float handling;
  float boost;
  float damage = .5f;
  float armour = 0;

  engine::Shared<KovraEngine::CarUpgradeData> ToUpgrades() const {
    auto data = engine::MakeShared<KovraEngine::CarUpgradeData>();
    data->TopSpeed = speed;
    data->Acceleration = accel;
    data->Handling = data->MaxTurnAngle = handling;
    data->BoostSpeed = data->BoostDuration = boost;
    data->Damage = damage;
    data->Armor = armour;
    return data;
  }
};
// Chosen to cover the range from a beginner's car to a fully upgraded one.
constexpr Stats weak{.speed = .24f, .accel = .28f, .handling = .1f, .boost = .05f};
constexpr Stats middling{.speed = .58f, .accel = .58f, .handling = .5f, .boost = .4f};
constexpr Stats strong{.speed = 1, .accel = 1, .handling = .95f, .boost = .65f};

struct RivalOptions {
  bool isTarget = true;  // whether the player has to take the rival down; otherwise it races for a position
  int takedownHits = 1;
};

// A test bench: a minimal race that tests assemble themselves, with flat ground, and cars controlled by the test. The player's
// camera follows the car. Cars need a road to measure their progress and to steer by themselves, so AddRoad() comes before them.
struct RaceBench {
  static constexpr int usualPI = 600;  // performance index (PI) of all cars

  engine::Ref<GameEngine> race;
  engine::Ref<LevelController> level;
  engine::Ref<KovraEngine::DriftCar> player;
  engine::Ref<engine::MeshCollider> ground;
  DRace rules;
  bool isSteeredByTouch = false;  // whether touches steer the next player that is added; otherwise the test steers the car

  RaceBench() {
    world::Make<Timers>();
    race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
    rules.requiredPlacement = 3;  // otherwise the race would be won at once
    GameEngine::currentRace = &rules;
    LevelGoalCheck::SetGoalParams(&rules);
    level = engine::SceneObject::Create("level")->Add<LevelController>();
    race->_currentLevel = level;
    ground = AddSurface(Layers::EngineGround, {-2000, 0, -2000}, {4000, 0, 0}, {0, 0, 6000});
  }

  // Makes takedowns the goal of the race: this many within 60 s.
  void RaceForTakedowns(int required) {
    rules.requiredTakedowns = required;
    rules.requiredPlacement = 0;
    rules.timeLimit = 60;
    LevelGoalCheck::SetGoalParams(&rules);
    KovraEngine::CarDamageSystem::SetTransformsForRace(&rules);
  }

  // Adds a flat surface that extends from one corner. Cars only hit its front, which faces the direction along × across:
  //   ground:                across in the direction of +x, along in that of +z
  //   a wall on the right:   across in the direction of +y, along in that of +z
  engine::Ref<engine::MeshCollider> AddSurface(int layer, engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
    auto surface = engine::SceneObject::Create("surface", level->object);
    surface->layer = layer;
    auto collider = surface->Add<engine::MeshCollider>();
    collider->SetMesh(meshes.emplace_back(MakeGrid(corner, across, along)).get());
    return collider;
  }
  // angles: degrees
  engine::Ref<engine::BoxCollider> AddBox(
      int layer, engine::Vector3 center, engine::Vector3 size, engine::Vector3 angles = engine::Vector3Zero) {
    auto box = engine::SceneObject::Create("box", level->object);
    box->layer = layer;
    box->Transform()->SetPosition(center);
    box->Transform()->SetEulerAngles(angles);
    auto collider = box->Add<engine::BoxCollider>();
    collider->SetSize(size);
    return collider;
  }

  // yaw: degrees to the right
  engine::Ref<KovraEngine::DriftCar> AddPlayer(
      const std::string& id = "skylineR34", Stats stats = middling, engine::Vector3 position = engine::Vector3Zero, float yaw = 0) {
    const engine::Ref<engine::SceneObject> object = race->gameplaySetupCar->object->Copy();
    if (!isSteeredByTouch) GiveControlToTest(*object);
    engine::Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>();
    car->IsPlayer = true;
    if (hasRoad) car->auxInput = object->Add<KovraEngine::AISteering>();  // measures the car's progress
    object->Transform()->SetPosition(position);
    object->Transform()->SetEulerAngles({0, yaw, 0});
    race->_playerCarStaticRef = car;
    car->Setup(
        KovraEngine::DriftCar::DRIVERTYPE::Player, {.carPI = usualPI, .carData = "Car=" + id, .ghost = MakeGhost(stats, id)});
    race->_currentCamera = race->gameplaySetupCamera->object->Copy()->Get<CarCamera>();  // the player's steering depends on it
    race->_currentCamera->Setup(car);
    if (hasRoad) car->collectInitialSteeringNodes();
    race->SetEngineState(ENGINESTATE::running);
    player = car;
    return player;
  }
  engine::Ref<KovraEngine::DriftCar> AddPlayerAt(engine::Vector3 position) { return AddPlayer("skylineR34", middling, position); }

  // Returns the data of a driver whose car has these abilities.
  static engine::Shared<DGhost> MakeGhost(Stats stats, const std::string& car) {
    auto ghost = engine::MakeShared<DGhost>(0, "", DGhost::Descriptor("Car=" + car), usualPI);
    ghost->SetUpgradeData(stats.ToUpgrades());
    return ghost;
  }

  // Adds a straight road, 16 m wide, from the start. The finish is 100 m before its end.
  void AddRoad(float length) {
    constexpr float nodeSpacing = 25, halfWidth = 8, roadBeyondFinish = 100;  // m
    engine::Ref<AISteeringNode> last;
    for (float z = -nodeSpacing; z <= length; z += nodeSpacing) {
      auto node = engine::SceneObject::Create("node", level->object)->Add<AISteeringNode>();
      node->object->Transform()->SetPosition({0, 0, z});
      // NodeWidth names the sides as seen from ahead, so its `left` is the driver's right.
      node->width = {halfWidth, halfWidth, /*raycast=*/false, /*leftDirection=*/engine::Vector3Right,
          /*rightDirection=*/-engine::Vector3Right};
      if (last) last->nextNode = node;
      last = node;
    }
    auto finish = engine::SceneObject::Create("finish", level->object)->Add<GenericEventNode>();
    finish->object->Transform()->SetPosition({0, 0, length - roadBeyondFinish});
    level->SetEndNode(finish);
    level->CalculateTrackDistanceValues(engine::Vector3Zero);
    hasRoad = true;
  }

  // Adds a rival. Without a road, the rival stands still.
  engine::Ref<KovraEngine::DriftCar> AddRival(const std::string& id, engine::Vector3 position, RivalOptions options = {}) {
    auto opponent = engine::MakeShared<RaceOpponent>();
    opponent->carVisuals = "Car=" + id;
    opponent->takedownHits = options.takedownHits;
    auto start = engine::SceneObject::Create("start", level->object)->Add<GenericEventNode>();
    start->object->Transform()->SetPosition(position);
    engine::Ref<KovraEngine::DriftCar> rival = race->CarManager()->CreateAIRaceRival(
        race->aiCar, start, {.opponent = opponent, .racePI = usualPI, .playerPI = usualPI, .isTakedown = options.isTarget});
    rival->collectInitialSteeringNodes();
    return rival;
  }

  ManualInput& Controls() { return *player->CInput().As<ManualInput>(); }
  KovraEngine::DriftHandling& Handling() { return *player->Handling(); }

  engine::Vector3 Position() const { return player->object->Transform()->Position(); }
  // Returns the angle in degrees from the car's velocity to its orientation.
  float SlipAngle() const {
    const engine::Vector3 velocity = player->Handling()->velocity(), forward = player->object->Transform()->Forward();
    return engine::Rad2Deg * DzMath::getShortestAngleDiff(std::atan2(velocity.x, velocity.z), std::atan2(forward.x, forward.z));
  }

  // Gives the car a speed in its forward direction, and lets it drive for 0.1 s, so that the game notices the speed.
  void SetSpeed(float metersPerSecond) {
    const engine::Vector3 forward = player->object->Transform()->Forward();
    Handling().carRB->SetVelocity(engine::Normalized(engine::Vector3(forward.x, 0, forward.z)) * metersPerSecond);
    Handling().carRB->SetAngularVelocity(engine::Vector3Zero);
    Run(.1f);
  }
  // Makes the ground slippery. gripLost: from 0 to 1; GroundSurfaceSampler reads it from the blue channel of the ground's colour.
  void PaintGround(float gripLost) {
    for (engine::Vertex& vertex : ground->Mesh()->vertices) vertex.color = uint32_t(gripLost * 255) << 16;
    ground->object->Add<engine::MeshRenderer>()->mesh = ground->Mesh();
    ground->object->Add<KovraEngine::GroundSurfaceSampler>();
  }

  // Runs frames as a display of 60 Hz shows them. world::Play() runs one frame for each physics step instead, which is quicker.
  void Run(float seconds, float frameTime = 1 / 60.f) {
    for (int frames = int(std::lround(seconds / frameTime)); frames > 0; --frames) engine::RunFrame(frameTime);
  }
  // Returns the time in s until the condition held, or the limit if it never did.
  float RunUntil(const std::function<bool()>& condition, float limit = 20) {
    float time = 0;
    for (; time < limit && !condition(); time += 1 / 60.f) Run(1 / 60.f);
    return time;
  }
  // Steers like a held finger, which reaches its target gradually.
  void HoldSteering(float target, float seconds, float frameTime = 1 / 60.f) {
    constexpr float reachingTime = .3f;  // s
    const float start = Controls().CurrentSteer();
    for (float time = 0; time < seconds; time += frameTime) {
      Controls().Steer(engine::Lerp(start, target, std::min(time / reachingTime, 1.f)));
      Run(frameTime, frameTime);
    }
  }

 private:
  static void GiveControlToTest(engine::SceneObject& car) {
    for (auto& input : car.All<KovraEngine::CarInput>()) input->Destroy();
    car.Add<ManualInput>();
  }

  // Returns a flat surface that is divided into squares.
  static engine::Owned<engine::Mesh> MakeGrid(engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
    constexpr float maxSquare = 50;  // m
    engine::Owned<engine::Mesh> mesh(new engine::Mesh);
    const int columns = int(std::ceil(engine::Magnitude(across) / maxSquare));
    const int rows = int(std::ceil(engine::Magnitude(along) / maxSquare));
    for (int row = 0; row <= rows; ++row)
      for (int column = 0; column <= columns; ++column)
        mesh->vertices.push_back({.position = corner + across * (float(column) / columns) + along * (float(row) / rows)});
    for (uint32_t row = 0; row < uint32_t(rows); ++row)
      for (uint32_t column = 0; column < uint32_t(columns); ++column) {
        const uint32_t index = row * (columns + 1) + column, indexAbove = index + columns + 1;
        mesh->triangles.insert(mesh->triangles.end(), {index, indexAbove, indexAbove + 1, index, indexAbove + 1, index + 1});
      }
    mesh->Changed();
    return mesh;
  }

  bool hasRoad = false;
  std::vector<engine::Owned<engine::Mesh>> meshes;
};
