// Recording the player, replaying ghosts, and rewinding all cars.
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, KovraEngine::DriftCar, KovraEngine::Replays::Replay, KovraEngine::Replays::ReplaySystem;

// ---- the player's recording

void CarManager::RecordPlayerReplayKeyframe(KeyframeOptions options) {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  const bool hasBegun = race && race->EngineState() > ENGINESTATE::raceIntro;
  if (_playerRecorder && hasBegun) _playerRecorder->TryRecordKeyframe(race->TimeElapsed(), _playerCar, options.force);
}

void CarManager::SavePlayerReplay() {
  constexpr float minDuration = 5;  // s; a shorter drive isn't worth keeping
  if (!_playerRecorder || _playerRecorder->CurrentState() != ReplaySystem::State::Recording) return;
  if (_playerRecorder->CurrentTimestamp() <= minDuration) return;
  RecordPlayerReplayKeyframe({.force = true});
  const float laptime = _playerCar->Laptime();  // the recording itself reaches a little beyond the finish line
  _playerRecorder->SetLaptime(laptime);
  _playerCar->OverrideLaptime(laptime);
}

engine::Shared<Replay> CarManager::GetPlayerReplay() const {
  return _playerRecorder && _playerRecorder->IsReplayValid() ? _playerRecorder->Replay() : nullptr;
}

// ---- ghosts

// Returns true if the ghost has come to the place where its player's run ended.
static bool HasReachedEnd(const DriftCar& car) {
  constexpr float endMargin = .1f;  // s
  const bool isAtEnd = car.GhostDriver()->IsReplayAlmostComplete(endMargin);
  const bool isDistanceKnown = car.ghost->distance > 0;
  if (!isDistanceKnown) return isAtEnd;
  if (car.TrackProgressVal() >= car.ghost->distance) return true;
  // The server may have sent the recording of another run, which crashes earlier.
  const auto replay = car.ghost->Replay();
  return isAtEnd && replay && !replay->Keyframes.empty() && replay->Keyframes.back().IsCrashed();
}

void CarManager::UpdateGhosts() {
  const float time = GameEngine::Instance()->TimeElapsed();
  const bool isChallenge = Storage::User().ProgressData().eGameMode == eGameMode::Challenge;
  for (Car rival : Cars(_rivalCars)) {  // a copy, since a crash can remove cars
    if (!rival || rival->DidCrash || !rival->GhostDriver()) continue;
    if (rival->IsReplayMode()) rival->GhostDriver()->SetReplayTime(time);
    const bool isGhost = rival->ghost && rival->driverType == DriftCar::DRIVERTYPE::Ghost;
    if (isChallenge && isGhost && HasReachedEnd(*rival)) rival->GhostCrash();
  }
}

void CarManager::SwitchGhostsToAi() {
  for (Car& rival : _rivalCars) {
    const bool isGhost = rival && !rival->DidCrash && rival->IsReplayMode();
    if (isGhost) rival->GhostDriver()->SwitchToAI({.forceChangeover = true, .setDriverType = true});
  }
}

// ---- rewinding

float CarManager::RewindAllCars(float rewindTimeAmount) {
  constexpr float maxSecondsExtra = 5;     // s that the cars may go back further than asked, to a moment of good driving
  constexpr float recordingMargin = .25f;  // additional time in s that is erased from the recording
  const float seconds = _playerCar->FindIdealRewindSeconds(rewindTimeAmount, maxSecondsExtra);
  _playerCar->Rewind(seconds);
  for (const Car& rival : Cars(_rivalCars))  // not _allCars: that is the ranking, which leaves out escorts
    if (rival) rival->Rewind(seconds);
  if (_playerRecorder) _playerRecorder->EraseLastSeconds(seconds + recordingMargin);
  return seconds;
}
