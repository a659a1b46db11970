#pragma once
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/RaceBench.h"

// A camera shot of the player's car, or of another target.
struct Shot {
  engine::Vector3 from;  // position of the camera in m, relative to the player's car, along the axes of the world
  float duration = 5;    // s
  bool goesRoundCar = false;
  bool avoidsObstacles = false;
  bool staysOverRoad = false;
  engine::Ref<engine::Transform> target = nullptr;  // null: the player's car
};

struct CameraBenchOptions {
  float roadLength = 0;  // m; 0: no road
  engine::Vector3 carPosition{0};
};

// A car on flat ground, seen by the race's camera.
struct CameraBench : RaceBench {
  explicit CameraBench(const CameraBenchOptions& options = {}) {
    if (options.roadLength > 0) AddRoad(options.roadLength);
    AddPlayerAt(options.carPosition);
  }

  // ---- the camera

  CarCamera& ChaseCamera() { return *race->Camera(); }
  engine::Camera& RenderCamera() { return *ChaseCamera().Camera(); }
  engine::Vector3 Eye() { return engine::PositionOf(RenderCamera()); }
  // Returns the position of the camera behind the car, relative to the car. Shots don't change it.
  engine::Vector3 ChaseOffset() {
    return player->object->Transform()->InverseTransformPoint(ChaseCamera().NormalGameplayPosition());
  }
  // Returns the car's position in the picture: x and y from -1 to 1, z in m from the camera.
  engine::Vector3 CarInPicture() {
    const engine::Vector3 viewportPosition = RenderCamera().WorldToViewport(Position() + engine::Vector3(0, 1, 0));
    return {viewportPosition.x * 2 - 1, viewportPosition.y * 2 - 1, viewportPosition.z};
  }

  // ---- time

  // Drives straight ahead for a second, in which the camera reaches its usual place for this speed (m/s).
  void DriveAt(float speed) {
    SetSpeed(speed);
    Run(1);
  }
  // Keeps all cars in place, while the camera continues to move.
  void HoldCars() { race->SetEngineState(ENGINESTATE::loading); }  // in this state, cars don't drive
  // Runs frames for this time, and calls a function after each.
  void Watch(float seconds, const std::function<void()>& afterFrame) {
    for (int frames = int(std::lround(seconds * 60)); frames > 0; --frames) {
      Run(1 / 60.f);
      afterFrame();
    }
  }

  // ---- shots

  // Shows a sequence. setUp changes its settings before it starts.
  engine::Ref<KovraEngine::ScriptedSequence> Show(const std::function<void(KovraEngine::ScriptedSequence&)>& setUp) {
    auto sequence = engine::SceneObject::Create("sequence")->Add<KovraEngine::ScriptedSequence>();
    sequence->runOnce = false;  // so that tests can show it again
    setUp(*sequence);
    race->SetScriptedSequence(sequence);
    return sequence;
  }
  engine::Ref<KovraEngine::ScriptedSequence> Show(const Shot& shot) {
    return Show([&](KovraEngine::ScriptedSequence& s) {
      s.sequenceDuration = shot.duration;
      s.disableCameraAntiClipping = !shot.avoidsObstacles;
      s.staysOverRoad = shot.staysOverRoad;

      s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = engine::Curve::Constant(1);  // moves the camera at once
      s.usePositionRelativeToCar = true;
      s.cameraDeviationPositionA = shot.from;
      if (shot.goesRoundCar) s.cameraPlacement = KovraEngine::ScriptedSequence::CameraPlacement::AroundCar;

      s.lookAtPlayer = !shot.target;
      s.customLookTarget = shot.target;
      if (shot.target) s.customLookAtCurve = engine::Curve::Constant(1);
    });
  }
  // Shows the player's car as the game shows wrecks: the camera stays above the road and avoids obstacles.
  void ShowWreck(engine::Vector3 from) {
    Show({.from = from, .avoidsObstacles = true, .staysOverRoad = true, .target = player->object->Transform()});
  }
};
