// Test of the replay recorder: ./play --demo replay
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "game/race/replays/Replay.h"
#include "tools/replays/GhostReplayTesting.h"

using namespace engine;
using KovraEngine::Replays::GhostReplayTesting, KovraEngine::Replays::Replay;

namespace {

constexpr float markerHeight = .5f;  // m; of the middle of a marker, a box of 1 m that stands on the ground

// Returns a recording in which the marker moves along a figure of eight.
std::string MakeSample() {
  constexpr int steps = 96;
  constexpr float halfWidth = 9, halfDepth = 5;  // m
  Replay replay;
  for (int i = 0; i <= steps; ++i) {
    const float angle = float(i) / steps * 2 * Pi;
    const Vector3 position(std::sin(angle) * halfWidth, markerHeight, std::sin(angle * 2) * halfDepth);
    replay.AddKeyframe({.Timestamp = float(i) * Replay::SmoothedTimeStep, .Position = position});
  }
  return replay.SerializeToBase64();
}

Ref<Transform> MakeMarker(const std::string& name, float x, Color color) {
  return MakeBox(name, {x, markerHeight, 0}, /*size=*/Vector3(1), color)->Transform();
}

PictureAfter Begin(const std::string&) {
  const DemoStage stage;
  stage.camera->object->Transform()->SetPosition({0, 16, -20});
  stage.camera->object->Transform()->LookAt(Vector3Zero);
  const Ref<GhostReplayTesting> tester = SceneObject::Create("tester")->Add<GhostReplayTesting>();
  tester->targetTransform = MakeMarker("steered", 0, Color::Hex(0xF2A900));
  tester->playbackTransform = MakeMarker("played", 3, Color::Hex(0x2F7BE6));
  tester->replayData = MakeSample();
  return PictureAfter{3};
}

const Demo demo("replay", "the replay recorder: steer a marker, record and play back", &Begin);

}  // namespace
