/*
 * Builds a small race in code and drives its player car frame by frame, without a player or a real
 * track. The constructor makes the race, the level and the ground; AddPlayer then adds the car
 * with its input and camera, and has to come before anything that steers, places or speeds up the
 * car. Time passes only in Run, which the other driving methods go through. The bench owns the
 * meshes and the friction material that it hands out as plain pointers, so it has to outlive their
 * use.
 */
#pragma once
#include "core/Layers.h"
#include "core/Timers.h"
#include "engine/core/Core.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Renderer.h"
#include "race/cameras/CarCamera.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "vehicle/assembly/Vehicle.h"
#include "vehicle/physics/CarInput.h"
#include "vehicle/physics/CarStabiliser.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/CarCollisionResolver.h"
#include "vehicle/physics/DriftHandling.h"
#include "vehicle/physics/GroundSurfaceSampler.h"

// Somebody who does as the test says.
struct HandInput : KovraEngine::CarInput {
  void Steer(float to) { mCurrentSteerBase = to; }
  // A steering of exactly 0 counts as no input, so steering back to the middle is the same as
  // letting go.
  bool HasInput() const override { return mCurrentSteerBase != 0; }
};

// Looks about as the chase camera does: the player's steering leans on where it looks.
struct FollowingCamera : CarCamera {
  engine::Vector3 subject{0}, back{0};
  float ratio = 0, low = 0, distance = 11, project = 1, look = 0, sideLook = 0, lag = 0, yaw = 0;
  // Brings an angle in radians into the range from -pi to pi, so that differences of headings take
  // the short way round: 3.5 becomes about -2.78.
  static float Wrap(float a) { return std::atan2(std::sin(a), std::cos(a)); }
  // Turns the heading of a towards that of b by the share t, the short way round. From 170 to -170
  // degrees, the difference of -340 wraps to 20, so t = .5 gives 180. Heights and lengths are
  // dropped: the result is flat and has length 1.
  static engine::Vector3 Turn(engine::Vector3 a, engine::Vector3 b, float t) {
    float from = std::atan2(a.x, a.z), to = std::atan2(b.x, b.z), y = from + Wrap(to - from) * t;
    return {std::sin(y), 0, std::cos(y)};
  }
  void AfterFrame() override {
    using engine::Clamp01;
    const float dt = engine::Clock::delta;
    auto& car = *cameraSubject;
    auto& handling = *car.Handling();
    const engine::Vector3 fwd = car.object->Transform()->Forward(), right = car.object->Transform()->Right();
    const float carYaw = std::atan2(fwd.x, fwd.z), steer = car.CInput()->CurrentSteer();
    // A zero subject marks the first frame. All directions then start behind the car, so the
    // camera does not have to swing in from elsewhere.
    if (subject == engine::Vector3Zero) subject = engine::Normalized(engine::Vector3(fwd.x, 0, fwd.z)), back = -subject, low = yaw = carYaw;
    // Closes a share of the gap in each frame, a sixth at 60 frames a second. Clamp01 keeps a long
    // frame from overshooting; the lines below use the same pattern.
    ratio += (handling.CurrentSpeedRatio() - ratio) * Clamp01(10 * dt);
    const eCarType type = car.vehicle->CarData->carType;
    bool light = type == eCarType::Sport || type == eCarType::Hyper, heavy = type == eCarType::Classic || type == eCarType::Muscle;
    float tight = light ? 1.5f : 1.05f, lookScale = 1;
    if (heavy) {
      float s = std::fabs(steer);
      lag += (steer - lag) * dt * 0.8f;
      // Falls below 1 only while lag trails the steering, as the lower limit is 1 once both agree.
      // With steer .5 and lag 0, the limit is .575 and the result (.5 + .25) * .75 + .25 = .81, so
      // the camera swings round more slowly.
      tight = engine::Clamp((s + s * (1 - s)) * 0.75f + 0.25f, Clamp01(std::fabs(steer - lag)) * -0.85f + 1, 1), lookScale = 1.1f;
    }
    engine::Vector3 f(fwd.x, 0, fwd.z), r(right.x, 0, right.z);
    // Two steps in one frame: at 60 frames a second each halves the gap, which leaves a quarter of
    // it.
    subject += (f - subject) * Clamp01(30 * dt), subject += (f - subject) * Clamp01(30 * dt);
    back = Turn(back, -subject, Clamp01(1.6f * dt * tight));
    distance += (engine::Lerp(11.f, 7.2f, handling.CurrentSpeedRatio()) - distance) * Clamp01(dt * 60 * 0.1f);
    low += Wrap(std::atan2(subject.x, subject.z) - low) * Clamp01(7 * dt);
    // This is ratio to the power of (1 - ratio) squared: .5 gives .5 to the power of .25, about
    // .84. The lower bound keeps the logarithm finite at a standstill. The camera thus hangs on
    // low when slow and on back when fast.
    float high = std::exp((1 - ratio) * (1 - ratio) * std::log(std::max(ratio, 1e-4f)));
    engine::Vector3 camera = (engine::Vector3(-std::sin(low), 0, -std::cos(low)) * (1 - high) + back * high) * distance;
    // yaw still holds the camera's heading from the last frame here; it is renewed only at the
    // end, so the view feeds back into itself.
    float a1 = Wrap(yaw - carYaw);
    project = Clamp01(project + Clamp01(0.5f * dt) * (std::fabs(a1) * 10 - project));
    look += (a1 - look) * Clamp01(3.1f * dt);
    sideLook += (steer - sideLook) * Clamp01(0.15f * dt);
    // After a change of steering direction, the old lean has the wrong sign and is drained faster.
    if (sideLook * steer < 0) sideLook -= sideLook * Clamp01(2 * dt);
    engine::Vector3 target = subject * project + r * (look * -3.5f * lookScale + sideLook * 3), view = target - camera;
    yaw = std::atan2(view.x, view.z);
    // Only the heading is applied. The camera's position and its target are relative to the car
    // and serve just to work out this angle.
    object->Transform()->SetEulerAngles({0, engine::Rad2Deg * yaw, 0});
  }
};

struct Stats {
  float speed, accel, handling, boost;
  // Lets a Stats go straight into SetUpgradeData. Handling also sets the turn angle, and boost
  // sets both speed and duration.
  operator engine::Shared<KovraEngine::CarUpgradeData>() const {
    auto data = engine::MakeShared<KovraEngine::CarUpgradeData>();
    data->TopSpeed = speed, data->Acceleration = accel, data->Handling = data->MaxTurnAngle = handling, data->BoostSpeed = data->BoostDuration = boost;
    return data;
  }
};
constexpr Stats weak{.24f, .28f, .1f, .05f}, middling{.58f, .58f, .5f, .4f}, strong{1, 1, .95f, .65f};

// A race put together by hand: flat ground, and cars that tests drive. The player's camera looks where the car goes.
struct RaceBench {
  engine::Ref<GameEngine> race;
  engine::Ref<LevelController> level;
  engine::Ref<KovraEngine::DriftCar> player;
  engine::Ref<engine::MeshCollider> ground;

  RaceBench() {
    engine::SceneObject::Create("timers")->Add<Timers>();
    race = engine::SceneObject::Create("GameEngine")->Add<GameEngine>();
    race->performanceCurve_TopSpeed = KovraEngine::PerformanceCurves::TopSpeed;
    race->performanceCurve_Accel = KovraEngine::PerformanceCurves::Accel;
    race->performanceCurve_Handling = KovraEngine::PerformanceCurves::Handling;
    race->performanceCurve_TireGrip = KovraEngine::PerformanceCurves::TireGrip;
    race->performanceCurve_Boost = KovraEngine::PerformanceCurves::Boost;
    race->performanceCurve_BoostRefillRate = KovraEngine::PerformanceCurves::BoostRefillRate;
    race->_engineState = ENGINESTATE::running;
    level = engine::SceneObject::Create("level")->Add<LevelController>();
    race->_currentLevel = level;
    // Runs from -2000 to 2000 m in x and from -2000 to 4000 m in z. Along z × across x points up,
    // so the cars stand on the solid side.
    ground = AddSheet(Layers::EngineGround, {-2000, 0, -2000}, {4000, 0, 0}, {0, 0, 6000});
    ice = engine::Owned<engine::PhysicMaterial>(new engine::PhysicMaterial);
    ice->staticFriction = ice->dynamicFriction = 0;
    // With Minimum, the zero friction wins over whatever the car touches.
    ice->frictionCombine = engine::Combine::Minimum;
  }

  // From a corner, in squares of 50 m or less; solid on the side of along × across.
  engine::Ref<engine::MeshCollider> AddSheet(int layer, engine::Vector3 corner, engine::Vector3 across, engine::Vector3 along) {
    auto sheet = engine::SceneObject::Create("sheet", level->object);
    sheet->layer = layer;
    engine::Owned<engine::Mesh>& mesh = meshes.emplace_back(new engine::Mesh);
    // The ground gets 80 columns and 120 rows, a wall 6 m high a single row. Both edges need some
    // length, because the vertex positions are divided by these counts.
    const int columns = int(std::ceil(engine::Magnitude(across) / 50)), rows = int(std::ceil(engine::Magnitude(along) / 50));
    for (int r = 0; r <= rows; ++r)
      for (int c = 0; c <= columns; ++c) mesh->vertices.push_back({.position = corner + across * (float(c) / columns) + along * (float(r) / rows)});
    for (uint32_t r = 0; r < uint32_t(rows); ++r)
      for (uint32_t c = 0; c < uint32_t(columns); ++c) {
        // A row has one vertex more than it has squares. With 80 columns, the square at r = 1, c =
        // 2 starts at vertex 83, and the one above it is 164. Both triangles wind the same way, so
        // they are solid on the same side.
        const uint32_t at = r * (columns + 1) + c, above = at + columns + 1;
        mesh->triangles.insert(mesh->triangles.end(), {at, above, above + 1, at, above + 1, at + 1});
      }
    mesh->Changed();
    auto collider = sheet->Add<engine::MeshCollider>();
    collider->SetMesh(mesh.get());
    return collider;
  }
  engine::Ref<engine::BoxCollider> AddBox(int layer, engine::Vector3 centre, engine::Vector3 size, engine::Vector3 angles = engine::Vector3Zero) {
    auto box = engine::SceneObject::Create("box", level->object);
    box->layer = layer;
    box->Transform()->SetPosition(centre);
    box->Transform()->SetEulerAngles(angles);
    auto collider = box->Add<engine::BoxCollider>();
    collider->SetSize(size);
    return collider;
  }

  engine::Ref<KovraEngine::DriftCar> AddPlayer(const std::string& id, Stats stats = middling, engine::Vector3 place = engine::Vector3Zero, float yaw = 0) {
    // The car is put together as a template and placed only when its components, material and
    // position are set. Setup comes after that, when the race already knows the car.
    auto object = engine::SceneObject::CreateTemplate("player");
    object->layer = Layers::EnginePlayer;
    object->Add<HandInput>();
    auto handling = object->Add<KovraEngine::DriftHandling>();
    handling->pMaterial = handling->crashedPhysicsMaterial = ice.get();
    engine::Ref<KovraEngine::DriftCar> car = object->Add<KovraEngine::DriftCar>();
    car->IsPlayer = true;
    object->Transform()->SetPosition(place);
    object->Transform()->SetEulerAngles({0, yaw, 0});
    engine::SceneObject::Place(std::move(object));
    race->_playerCarStaticRef = car;
    car->Setup(KovraEngine::DriftCar::DRIVERTYPE::Player, 600, "Car=" + id, Record(stats), 1, 0, 0, nullptr);
    auto camera = engine::SceneObject::Create("camera")->Add<FollowingCamera>();
    camera->cameraSubject = car;
    race->_currentCamera = camera;
    return player = car;
  }
  static engine::Shared<DGhost> Record(Stats stats) {
    auto record = engine::MakeShared<DGhost>();
    record->SetUpgradeData(stats);
    return record;
  }
  HandInput& Hands() { return *player->CInput().As<HandInput>(); }
  KovraEngine::DriftHandling& Handling() { return *player->Handling(); }

  engine::Vector3 Place() const { return player->object->Transform()->Position(); }
  // Replaces the whole velocity, so falling and spinning stop too. The .1 s that follows moves the
  // car: at 50 m/s it is about 5 m further on when this returns.
  void SetSpeed(float metresASecond) {                 // straight on
    const engine::Vector3 nose = player->object->Transform()->Forward();
    Handling().carRB->SetVelocity(engine::Normalized(engine::Vector3(nose.x, 0, nose.z)) * metresASecond);
    Handling().carRB->SetAngularVelocity(engine::Vector3Zero);
    Run(.1f);
  }
  void PaintGround(float gripLost) {
    // Puts the lost grip into bits 16 to 23 of the colour: .8 becomes 204. The value has to lie
    // between 0 and 1 to fit.
    for (engine::Vertex& vertex : ground->Mesh()->vertices) vertex.colour = uint32_t(gripLost * 255) << 16;
    ground->object->Add<engine::MeshRenderer>()->mesh = ground->Mesh();
    ground->object->Add<KovraEngine::GroundSurfaceSampler>();
  }

  void Run(float seconds, float frame = 1 / 60.f) {
    // Rounds to whole frames, so .1 s is 6 frames and less than half a frame is none.
    for (int frames = int(std::lround(seconds / frame)); frames > 0; --frames) race->_timeElapsed += frame, engine::RunFrame(frame);
  }
  // Asks before the first frame, so it returns 0 if the condition already holds. A result of limit
  // or more means that it gave up.
  float RunUntil(const std::function<bool()>& holds, float limit = 20) {
    float time = 0;
    for (; time < limit && !holds(); time += 1 / 60.f) Run(1 / 60.f);
    return time;
  }
  void HoldSteering(float to, float seconds, float frame = 1 / 60.f) { // reached as by a held finger
    const float from = Hands().CurrentSteer();
    // Moves evenly to the new value within .3 s, then holds it: from 0 to 1, it is at .5 after .15
    // s. The last value stays set afterwards.
    for (float time = 0; time < seconds; time += frame) Hands().Steer(engine::Lerp(from, to, std::min(time / .3f, 1.f))), Run(frame, frame);
  }

 private:
  std::vector<engine::Owned<engine::Mesh>> meshes;
  engine::Owned<engine::PhysicMaterial> ice;
};
