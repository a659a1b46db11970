// The running scripted sequence, and small services for objects in the race.
#include "core/Timers.h"
#include "core/pooling/Pool.h"
#include "engine/core/Log.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/CollectableFX.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, KovraEngine::ScriptedSequence;

engine::Static<Ref<Norv::Pooling::Pool>> GameEngine::_dynamicObjectPool;

// ---- the running sequence

// Activates the new sequence before it removes the current one, so that a sequence that refuses to start leaves the current one
// running.
void GameEngine::SetScriptedSequence(Ref<ScriptedSequence> inSequence, SequenceStart options) {
  if (_currentScriptedSequence && _currentScriptedSequence->RejectNewScriptedSequencesBeforeExire) return;
  if (!inSequence || !inSequence->Activate()) return;
  if (inSequence->enableCameraOnSequenceStart && _currentCamera) _currentCamera->object->SetActive(true);
  if (inSequence == _currentScriptedSequence && !options.forceReset) return;
  RemoveCurrentScriptedSequence();

  if (inSequence->ShakeCameraOnTrigger && _currentCamera) {
    _currentCamera->ShakeBroad(inSequence->CameraShakeAmplitude);
    _currentCamera->ShakeFine(inSequence->CameraShakeAmplitude);
  }
  _currentScriptedSequence = inSequence;
  if (inSequence->timeCurve) Timers::SetGameTimeScale(inSequence->TimeScaleCurrent());
  if (_currentCamera) _currentCamera->forceUpdate();
}

void GameEngine::RemoveCurrentScriptedSequence() {
  Ref<ScriptedSequence> ended = std::exchange(_currentScriptedSequence, nullptr);
  if (!ended) return;
  ended->Deactivate();
  if (ended->BroadcastOnSequenceEnd)
    SendHUDEvent({.eventType = HUD_EVENT_TYPE::sequenceEnded, .eventMessage = ended->BroadcastMSG});
}

bool GameEngine::CurrentScriptedSequenceHasAIControl() const {
  return _currentScriptedSequence && _currentScriptedSequence->useAIControl;
}
bool GameEngine::CurrentScriptedSequenceHasInvinciblePlayer() const {
  return _currentScriptedSequence && _currentScriptedSequence->playerInvincibleInSequence;
}
bool GameEngine::CurrentScriptedSequenceHasReverseCam() const {
  return _currentScriptedSequence && _currentScriptedSequence->useReverseGameplayCam;
}

bool GameEngine::CheckSequenceWaitFlag(SEQUENCE_WAIT_FLAG inFlag) {
  using enum SEQUENCE_WAIT_FLAG;
  if (inFlag == NONE) return true;
  if (inFlag == userPausedGame) return true;  // sequences stand still during a pause, so the pause is already over here
  if (inFlag == waitIndefinitely || !PlayerCar()) return false;
  KovraEngine::DriftHandling& handling = *PlayerCar()->Handling();
  switch (inFlag) {
    case tutorial_touch: return PlayerCar()->CInput()->HasInput();
    case tutorial_turn: return PlayerCar()->CInput()->CurrentSteer() != 0;
    case tutorial_boost:
      if (!handling.IsBoosting()) handling.RefillBoost(1);  // the player must be able to do what the lesson asks for
      return handling.IsBoosting();
    case tutorial_takedown: return LevelGoalCheck::NumTakedowns() > 0;
    case tutorial_pause: return raceState.pausedCount > 0;
    case waitWhileAirBourne: return handling.IsTouchingGround();
    // In spite of its name, this condition waits until the car rises.
    case waitWhileAscending: return handling.carRB->Velocity().y > 0;
    case tutorial_brake: return handling.IsBraking();
    case boostReminder: return handling.IsBoosting();
    default: return false;  // a flag without a condition never ends the wait
  }
}
void GameEngine::ReachedSteerHintWaypoint() { SendHUDEvent({.eventType = HUD_EVENT_TYPE::tutorial_hitWaypoint}); }

// ---- services for objects in the race

bool GameEngine::IsWorldPointVisible(engine::Vector3 worldPt) {
  Ref<GameEngine> race = InstanceOrDefault();
  if (!race || !race->_currentCamera) return true;
  Ref<engine::Camera> camera = race->_currentCamera->Camera();
  if (!camera) camera = engine::Camera::Main();
  return !camera || engine::Dot(worldPt - camera->object->Transform()->Position(), camera->object->Transform()->Forward()) > 0;
}

void GameEngine::PlayCollectEffect(engine::Color color) {
  if (_collectionFXEmitter) _collectionFXEmitter->Play(color);
}

Ref<Norv::Pooling::Pool> GameEngine::DynamicObjectPool() {
  if (!_dynamicObjectPool) _dynamicObjectPool = Norv::Pooling::Pools::Get("DynamicObjectPool");
  return _dynamicObjectPool;
}

// While the camera follows a rival, the AI drives the player's car. In endless races for distance, the car is hidden instead and
// carried along with the rival, since the road is only built around the player.
void GameEngine::SwitchPlayerView() {
  ++_cameraSubjectIndex;
  if (_cameraSubjectIndex > _carManager->HowManyRivalCars()) _cameraSubjectIndex = 0;
  Car next = _cameraSubjectIndex == 0 ? PlayerCar() : _carManager->GetRivalCarNonAlloc(_cameraSubjectIndex - 1);
  if (!next) return engine::LogError("GameEngine::SwitchPlayerView Cannot switch context (null) to another Rival Car");
  _currentCamera->Reset(next);

  engine::SceneObject& playerObject = *PlayerCar()->object;
  if (next == PlayerCar()) {
    if (!playerObject.IsSwitchedOn()) playerObject.SetParent(_carManager->object);  // a rival carried the car; it stays in place
    playerObject.SetActive(true);
    PlayerCar()->SwitchToPlayerControlled();
  } else if (IsDailyDistanceMode()) {
    playerObject.SetActive(false);
    playerObject.SetParent(next->object, engine::KeptPose::Local);
    playerObject.Transform()->SetLocalPosition(engine::Vector3Zero);
  } else {
    PlayerCar()->SwitchToAiControlled();
  }
}
