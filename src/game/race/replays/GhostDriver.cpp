#include "game/race/replays/GhostDriver.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

namespace KovraEngine {

REGISTER(GhostDriver);

void GhostDriver::Setup(engine::Ref<DriftCar> car) {
  _car = car;
  _replaySystem = nullptr;
  _isReplayMode = true;
}

void GhostDriver::SetReplay(engine::Shared<Replays::Replay> replay, float headStartTime) {
  if (!replay) throw std::invalid_argument("The replay is null");
  _replaySystem = engine::MakeShared<Replays::ReplaySystem>();
  _replaySystem->StartPlayback(replay, object->Transform(), headStartTime);
  _headStart = headStartTime;
  SetReplayTime(0);
}

static bool IsOnEndlessTrack() {
  const engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() && race->Level()->IsEndless();
}

void GhostDriver::SetReplayTime(float timestamp) {
  if (!IsReplayMode()) return;
  engine::Transform& transform = *object->Transform();
  const engine::Vector3 previousPosition = transform.Position();
  _replaySystem->Playback(_headStart + timestamp);

  // On finite tracks, Replay::MatchesRoad has made sure that there are no walls in the way.
  const bool hitsWall = IsOnEndlessTrack() && Replays::Replay::IsWallBetween(previousPosition, transform.Position());
  if (hitsWall) transform.SetPosition(previousPosition);

  // If the recording ends with a crash, the wreck stays where it is.
  const bool endsDriving = _replaySystem->IsComplete() && !_replaySystem->IsCrashed();
  if (!hitsWall && !endsDriving) return;
  SwitchToAI();
  if (_car) _car->SetAllowCollisions(false);
}

void GhostDriver::SwitchToAI(AITakeover options) {
  if (!options.forceChangeover && !IsReplayMode()) return;
  _isReplayMode = false;
  if (!_car) return;
  _car->SwitchToAiControlled({.setDriverType = options.setDriverType});
  // Until now the car was moved without physics, so it has no speed of its own.
  if (_replaySystem && _replaySystem->IsReplayValid() && _car->Handling())
    _car->Handling()->SetVelocity(_replaySystem->GetPlaybackAverageVelocity());
}

void GhostDriver::SwitchToReplay() {
  _isReplayMode = true;
  if (_car && _car->Handling()) _car->Handling()->InitRigidBody();  // makes the rigid body kinematic
}

}  // namespace KovraEngine
