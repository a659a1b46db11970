#pragma once
#include "game/race/cinematics/ScriptedSequence.h"
#include "tests/race/CarVisibility.h"
#include "tests/race/RaceBench.h"

// A car on flat ground, seen by the race's camera.
struct CameraBench : RaceBench {
  explicit CameraBench(float roadLength = 0, engine::Vector3 position = engine::Vector3Zero) {
    if (roadLength > 0) AddRoad(roadLength);
    AddPlayer("skylineR34", middling, position);
  }
  CarCamera& Chase() { return *race->Camera(); }
  // Relative to the car.
  engine::Vector3 Behind() { return player->object->Transform()->InverseTransformPoint(Chase().NormalGameplayPosition()); }
  // The car's position in the picture, from -1 to 1.
  engine::Vector3 CarSeen() {
    const engine::Vector3 viewportPosition = Chase().Camera()->WorldToViewport(Position() + engine::Vector3(0, 1, 0));
    return {viewportPosition.x * 2 - 1, viewportPosition.y * 2 - 1, viewportPosition.z};
  }
  engine::Ref<KovraEngine::ScriptedSequence> Play(const std::function<void(KovraEngine::ScriptedSequence&)>& set) {
    auto sequence = engine::SceneObject::Create("sequence")->Add<KovraEngine::ScriptedSequence>();
    sequence->runOnce = false;
    set(*sequence);
    race->SetScriptedSequence(sequence);
    return sequence;
  }
  void PlayWreck(engine::Vector3 from) {
    Play([&](KovraEngine::ScriptedSequence& s) {
      s.sequenceDuration = 5;
      s.cameraPositionOffsetCurve = s.cameraRotationOffsetCurve = s.customLookAtCurve = engine::Curve::Constant(1);
      s.usePositionRelativeToCar = s.staysOverRoad = true;
      s.disableCameraAntiClipping = false;
      s.customLookTarget = player->object->Transform();
      s.cameraDeviationPositionA = from;
    });
  }
};
