#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>
#include "content/race/RaceTemplates.h"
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
  operator engine::Shared<KovraEngine::CarUpgradeData>() const {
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
constexpr Stats weak{.24f, .28f, .1f, .05f}, middling{.58f, .58f, .5f, .4f}, strong{1, 1, .95f, .65f};

struct RivalOptions {
  bool isTarget = true;  // to be taken down; otherwise it races for a position
  int takedownHits = 1;
};

// A minimal race that tests assemble themselves: flat ground, and cars controlled by the test. The player's camera follows the car.
struct RaceBench {
  engine::Ref<GameEngine> race;
  engine::Ref<LevelController> level;
  engine::Ref<KovraEngine::DriftCar> player;
  engine::Ref<engine::MeshCollider> ground;
  DRace rules;
  bool isSteeredByTouch = false;  // for the next player that is added; otherwise the test steers the car

  RaceBench() {
    engine::SceneObject::Create("timers")->Add<Timers>();
    race = engine::Resources::Load<GameEngine>("GameEngine")->object->Copy()->Get<GameEngine>();
    rules.requiredPlacement = 3;  // otherwise the race would be won at once
    GameEngine::currentRace = &rules;
    LevelGoalCheck::SetGoalParams(&rules);
    level = engine::SceneObject::Create("level")->Add<LevelController>();
    race->_currentLevel = level;
    ground = AddSheet(Layers::EngineGround, {-2000, 0, -2000}, {4000, 0, 0}, {0, 0, 6000});
  }

  void RaceForTakedowns(int required) {
    rules.requiredTakedowns = required;
    rules.requiredPlacement = 0;
    rules.timeLimit = 60;
    LevelGoalCheck::SetGoalParams(&rules);
    KovraEngine::CarDamageSystem::SetTransformsForRace(&rules);
  }

  // Adds a surface that extends from one corner, in squares of up to 50 m. It is solid on the side of along × across.
  engine::Ref<engine::MeshCollider> AddSheet(int layer, engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
    auto sheet = engine::SceneObject::Create("sheet", level->object);
    sheet->layer = layer;
    engine::Owned<engine::Mesh>& mesh = meshes.emplace_back(new engine::Mesh);
    const int columns = int(std::ceil(engine::Magnitude(across) / 50)), rows = int(std::ceil(engine::Magnitude(along) / 50));
    for (int r = 0; r <= rows; ++r)
      for (int c = 0; c <= columns; ++c)
        mesh->vertices.push_back({.position = corner + across * (float(c) / columns) + along * (float(r) / rows)});
    for (uint32_t r = 0; r < uint32_t(rows); ++r)
      for (uint32_t c = 0; c < uint32_t(columns); ++c) {
        const uint32_t index = r * (columns + 1) + c, indexAbove = index + columns + 1;
        mesh->triangles.insert(mesh->triangles.end(), {index, indexAbove, indexAbove + 1, index, indexAbove + 1, index + 1});
      }
    mesh->Changed();
    auto collider = sheet->Add<engine::MeshCollider>();
    collider->SetMesh(mesh.get());
    return collider;
  }
  engine::Ref<engine::BoxCollider> AddBox(
      int layer, engine::Vector3 centre, engine::Vector3 size, engine::Vector3 angles = engine::Vector3Zero) {
    auto box = engine::SceneObject::Create("box", level->object);
    box->layer = layer;
    box->Transform()->SetPosition(centre);
    box->Transform()->SetEulerAngles(angles);
    auto collider = box->Add<engine::BoxCollider>();
    collider->SetSize(size);
    return collider;
  }

  engine::Ref<KovraEngine::DriftCar> AddPlayer(
      const std::string& id, Stats stats = middling, engine::Vector3 position = engine::Vector3Zero, float yaw = 0) {
    const engine::Ref<engine::SceneObject> object = content::MakePlayerCarTemplate()->Copy();
    if (!isSteeredByTouch) {
      for (auto& input : object->All<KovraEngine::CarInput>()) input->Destroy();
      object->Add<ManualInput>();
    }
    engine::Ref<KovraEngine::DriftCar> car = object->Get<KovraEngine::DriftCar>();
    car->IsPlayer = true;
    // Tracks the car's progress along the road.
    if (level->EndNodeDistanceValue() > 1) car->auxInput = object->Add<KovraEngine::AISteering>();
    object->Transform()->SetPosition(position);
    object->Transform()->SetEulerAngles({0, yaw, 0});
    race->_playerCarStaticRef = car;
    car->Setup(KovraEngine::DriftCar::DRIVERTYPE::Player, {.carPI = 600, .carData = "Car=" + id, .ghost = MakeGhost(stats, id)});
    race->_currentCamera = race->gameplaySetupCamera->object->Copy()->Get<CarCamera>();  // the player's steering depends on it
    race->_currentCamera->Setup(car);
    if (car->auxInput) car->collectInitialSteeringNodes();
    race->SetEngineState(ENGINESTATE::running);
    player = car;
    return player;
  }
  // Returns the data of a driver whose car has these abilities.
  static engine::Shared<DGhost> MakeGhost(Stats stats, const std::string& car) {
    auto ghost = engine::MakeShared<DGhost>(0, "", DGhost::Descriptor("Car=" + car), 600);
    ghost->SetUpgradeData(stats);
    return ghost;
  }
  void AddRoad(float length) {  // a straight road from the start; the finish is 100 m before its end
    engine::Ref<AISteeringNode> last;
    for (float z = -25; z <= length; z += 25) {
      auto node = engine::SceneObject::Create("node", level->object)->Add<AISteeringNode>();
      node->object->Transform()->SetPosition({0, 0, z});
      node->width = {8, 8, false, -engine::Vector3Right, engine::Vector3Right};
      if (last) last->nextNode = node;
      last = node;
    }
    auto finish = engine::SceneObject::Create("finish", level->object)->Add<GenericEventNode>();
    finish->object->Transform()->SetPosition({0, 0, length - 100});
    level->SetEndNode(finish);
    level->CalculateTrackDistanceValues(engine::Vector3Zero);
  }
  // Adds a rival. Without a road it doesn't drive.
  engine::Ref<KovraEngine::DriftCar> AddRival(const std::string& id, engine::Vector3 position, RivalOptions options = {}) {
    auto opponent = engine::MakeShared<RaceOpponent>();
    opponent->carVisuals = "Car=" + id;
    opponent->takedownHits = options.takedownHits;
    auto start = engine::SceneObject::Create("start", level->object)->Add<GenericEventNode>();
    start->object->Transform()->SetPosition(position);
    engine::Ref<KovraEngine::DriftCar> rival = race->CarManager()->CreateAIRaceRival(
        race->aiCar, start, {.opponent = opponent, .racePI = 600, .playerPI = 600, .isTakedown = options.isTarget});
    rival->collectInitialSteeringNodes();
    return rival;
  }
  ManualInput& Hands() { return *player->CInput().As<ManualInput>(); }
  KovraEngine::DriftHandling& Handling() { return *player->Handling(); }

  engine::Vector3 Position() const { return player->object->Transform()->Position(); }
  float SlipAngle() const {  // degrees between the car's orientation and its velocity
    const engine::Vector3 velocity = player->Handling()->velocity(), forward = player->object->Transform()->Forward();
    return engine::Rad2Deg * DzMath::getShortestAngleDiff(std::atan2(velocity.x, velocity.z), std::atan2(forward.x, forward.z));
  }
  void SetSpeed(float metresPerSecond) {  // in the car's forward direction; then lets it drive for 0.1 s
    const engine::Vector3 forward = player->object->Transform()->Forward();
    Handling().carRB->SetVelocity(engine::Normalized(engine::Vector3(forward.x, 0, forward.z)) * metresPerSecond);
    Handling().carRB->SetAngularVelocity(engine::Vector3Zero);
    Run(.1f);
  }
  // gripLost: from 0 to 1. GroundSurfaceSampler reads it from the blue channel.
  void PaintGround(float gripLost) {
    for (engine::Vertex& vertex : ground->Mesh()->vertices) vertex.color = uint32_t(gripLost * 255) << 16;
    ground->object->Add<engine::MeshRenderer>()->mesh = ground->Mesh();
    ground->object->Add<KovraEngine::GroundSurfaceSampler>();
  }

  void Run(float seconds, float frameTime = 1 / 60.f) {
    for (int frames = int(std::lround(seconds / frameTime)); frames > 0; --frames) engine::RunFrame(frameTime);
  }
  // Returns the time in s until the condition held, or the limit if it never did.
  float RunUntil(const std::function<bool()>& condition, float limit = 20) {
    float time = 0;
    for (; time < limit && !condition(); time += 1 / 60.f) Run(1 / 60.f);
    return time;
  }
  void HoldSteering(float target, float seconds, float frameTime = 1 / 60.f) {  // reached gradually, as with a held finger
    const float start = Hands().CurrentSteer();
    for (float time = 0; time < seconds; time += frameTime) {
      Hands().Steer(engine::Lerp(start, target, std::min(time / .3f, 1.f)));
      Run(frameTime, frameTime);
    }
  }

 private:
  std::vector<engine::Owned<engine::Mesh>> meshes;
};
