// Test of the replay recorder: ./play --demo replay
#include "app/demos/Demo.h"
#include "app/demos/DemoStage.h"
#include "engine/core/Core.h"
#include "engine/render/Camera.h"
#include "game/race/replays/Replay.h"
#include "tools/replays/GhostReplayTesting.h"

using namespace engine;
using KovraEngine::Replays::GhostReplayTesting, KovraEngine::Replays::Replay;

// Returns a recording of a car that drives a figure of eight.
static std::string MakeSample() {
  Replay replay;
  constexpr int count = 96;
  for (int i = 0; i <= count; ++i) {
    const float angle = float(i) / count * 2 * Pi;
    replay.AddKeyframe(
        {.Timestamp = float(i) * Replay::SmoothedTimeStep, .Position = {std::sin(angle) * 9, .5f, std::sin(angle * 2) * 5}});
  }
  return replay.SerializeToBase64();
}

static const Demo replay("replay", "the replay recorder: steer a marker, record and play back", [](const std::string&) {
  const DemoStage stage;
  stage.camera->object->Transform()->SetPosition({0, 16, -20});
  stage.camera->object->Transform()->LookAt({0, 0, 0});
  Ref<GhostReplayTesting> tester = SceneObject::Create("tester")->Add<GhostReplayTesting>();
  tester->targetTransform = MakeBox("steered", {0, .5f, 0}, Vector3(1), Color::Hex(0xF2A900))->Transform();
  tester->playbackTransform = MakeBox("played", {3, .5f, 0}, Vector3(1), Color::Hex(0x2F7BE6))->Transform();
  tester->replayData = MakeSample();
  return PictureAfter{3};
});
