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
#include "tests/race/CarStats.h"
#include "tests/race/FlatMesh.h"

// The headers above are also for the tests, which inspect the parts of cars and the camera.

// Input controlled by the test.
struct ManualInput : KovraEngine::CarInput {
  void Steer(float value) { mCurrentSteerBase = value; }  // -1: left, 1: right
  bool HasInput() const override { return mCurrentSteerBase != 0; }
};

struct RivalOptions {
  bool isTarget = true;  // whether the player has to take the rival down; otherwise it races for a position
  int takedownHits = 1;
};

// A test bench: a minimal race that tests assemble themselves, with flat ground, and cars controlled by the test. The player's
// camera follows the car. Cars need a road to measure their progress and to steer by themselves, so AddRoad() comes before them.
struct RaceBench {
  static constexpr int usualPI = 600;  // performance index (PI) of all cars

  engine::Ref<GameEngine> race;
  DRace rules;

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

  // ---- the surroundings

  engine::Ref<LevelController> level;

  // Adds a straight road, 16 m wide, from the start. The finish is 100 m before its end.
  void AddRoad(float length) {
    constexpr float nodeSpacing = 25, halfWidth = 8, roadBeyondFinish = 100;  // m
    engine::Ref<AISteeringNode> last;
    for (float z = -nodeSpacing; z <= length; z += nodeSpacing) {
      auto node = engine::SceneObject::Create("node", level->object)->Add<AISteeringNode>();
      node->object->Transform()->SetPosition({0, 0, z});
      // NodeWidth names the sides as seen from ahead, so its `left` is the driver's right.
      node->width = {
          .left = halfWidth,
          .right = halfWidth,
          .leftDirection = engine::Vector3Right,
          .rightDirection = -engine::Vector3Right,
      };
      if (last) last->nextNode = node;
      last = node;
    }
    auto finish = engine::SceneObject::Create("finish", level->object)->Add<GenericEventNode>();
    finish->object->Transform()->SetPosition({0, 0, length - roadBeyondFinish});
    level->SetEndNode(finish);
    level->CalculateTrackDistanceValues(engine::Vector3Zero);
    hasRoad = true;
  }

  // Adds a flat surface that extends from one corner. Cars only hit its front: see MakeFlatMesh for the directions of ground and
  // walls.
  engine::Ref<engine::MeshCollider> AddSurface(int layer, engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
    auto surface = engine::SceneObject::Create("surface", level->object);
    surface->layer = layer;
    auto collider = surface->Add<engine::MeshCollider>();
    collider->SetMesh(meshes.emplace_back(MakeFlatMesh(corner, across, along)).get());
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

  void SetGroundMaterial(engine::Ref<engine::PhysicMaterial> material) { ground->SetMaterial(material); }
  // Makes the ground slippery. gripLost: from 0 to 1; GroundSurfaceSampler reads it from the blue channel of the ground's colour.
  void PaintGround(float gripLost) {
    for (engine::Vertex& vertex : ground->Mesh()->vertices) vertex.color = uint32_t(gripLost * 255) << 16;
    ground->object->Add<engine::MeshRenderer>()->mesh = ground->Mesh();
    ground->object->Add<KovraEngine::GroundSurfaceSampler>();
  }

  // ---- the player's car

  engine::Ref<KovraEngine::DriftCar> player;
  bool isSteeredByTouch = false;  // whether touches steer the next player that is added; otherwise the test steers the car

  // yaw: degrees to the right
  engine::Ref<KovraEngine::DriftCar> AddPlayer(
      const std::string& id = "skylineR34", Stats stats = middling, engine::Vector3 position = engine::Vector3Zero, float yaw = 0) {
    const engine::Ref<engine::SceneObject> object = race->gameplaySetupCar->object->Copy();
    if (!isSteeredByTouch) GiveControlToTest(*object);
    player = object->Get<KovraEngine::DriftCar>();
    player->IsPlayer = true;
    if (hasRoad) player->auxInput = object->Add<KovraEngine::AISteering>();  // measures the car's progress
    object->Transform()->SetPosition(position);
    object->Transform()->SetEulerAngles({0, yaw, 0});
    race->_playerCarStaticRef = player;
    player->Setup(
        KovraEngine::DriftCar::DRIVERTYPE::Player, {.carPI = usualPI, .carData = "Car=" + id, .ghost = MakeGhost(stats, id)});

    race->_currentCamera = race->gameplaySetupCamera->object->Copy()->Get<CarCamera>();  // the player's steering depends on it
    race->_currentCamera->Setup(player);
    if (hasRoad) player->collectInitialSteeringNodes();
    race->SetEngineState(ENGINESTATE::running);
    return player;
  }
  engine::Ref<KovraEngine::DriftCar> AddPlayerAt(engine::Vector3 position) { return AddPlayer("skylineR34", middling, position); }

  ManualInput& Controls() { return *player->CInput().As<ManualInput>(); }
  KovraEngine::DriftHandling& Handling() { return *player->Handling(); }

  engine::Vector3 Position() const { return engine::PositionOf(*player); }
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

  // ---- other drivers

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

  // Returns the data of a driver whose car has these abilities.
  static engine::Shared<DGhost> MakeGhost(Stats stats, const std::string& car) {
    auto ghost = engine::MakeShared<DGhost>(/*userID=*/0, /*userName=*/"", DGhost::Descriptor("Car=" + car), usualPI);
    ghost->SetUpgradeData(stats.ToUpgrades());
    return ghost;
  }

  // ---- time. Frames take as long as on a display of 60 Hz; world::Play() runs one frame for each physics step instead, which is
  // quicker.

  void Run(float seconds, float frameTime = 1 / 60.f) {
    for (int frames = int(std::lround(seconds / frameTime)); frames > 0; --frames) engine::RunFrame(frameTime);
  }
  // Returns the time in s until the condition held, or the limit if it never did.
  float RunUntil(const std::function<bool()>& condition, float limit = 20) {
    float time = 0;
    for (; time < limit && !condition(); time += 1 / 60.f) Run(1 / 60.f);
    return time;
  }
  struct Hold {
    float seconds;
    float frameTime = 1 / 60.f;  // s
  };
  // Steers like a held finger, which reaches its target gradually. target: from -1, left, to 1, right
  void HoldSteering(float target, Hold hold) {
    constexpr float reachingTime = .3f;  // s
    const float start = Controls().CurrentSteer();
    for (float time = 0; time < hold.seconds; time += hold.frameTime) {
      Controls().Steer(engine::Lerp(start, target, std::min(time / reachingTime, 1.f)));
      Run(hold.frameTime, hold.frameTime);
    }
  }

 private:
  static void GiveControlToTest(engine::SceneObject& car) {
    for (auto& input : car.All<KovraEngine::CarInput>()) input->Destroy();
    car.Add<ManualInput>();
  }

  bool hasRoad = false;
  engine::Ref<engine::MeshCollider> ground;
  std::vector<engine::Owned<engine::Mesh>> meshes;  // of the surfaces
};
