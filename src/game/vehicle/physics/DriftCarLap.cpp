// The lap time of a car, and its finish. Where the lap time comes from:
//   recordings                     the race time, up to the recorded lap time
//   cars that have finished        _theFinalLaptime
//   opponents behind the player    _laptime, which CarManager estimates when the race ends
//   all others                     the race time
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

static float RaceTime(float secondsAgo = 0) { return GameEngine::Instance()->TimeOfStep(secondsAgo); }

void DriftCar::UpdateElapsedTime() { ElapsedTime = RaceTime(); }

// ---- lap time

float DriftCar::Laptime() const {
  const bool isRecording = finalDriverType == DRIVERTYPE::Ghost || (ghost && ghost->Replay());
  if (isRecording) return ghost && ghost->lapTime > 0 ? std::min(RaceTime(), ghost->lapTime) : RaceTime();
  if (_theFinalLaptime > 0) return _theFinalLaptime;
  return _laptime > 0 ? _laptime : RaceTime();
}

bool DriftCar::HasRecordedTime() const { return ghost && (finalDriverType == DRIVERTYPE::Ghost || ghost->lapTime > 0); }

float DriftCar::FinishedLaptime() const {
  if (HasRecordedTime()) return ghost->lapTime;
  return _theFinalLaptime > 0 ? _theFinalLaptime : Laptime();
}

float DriftCar::ForceFinishedLaptime() const { return HasRecordedTime() ? ghost->lapTime : Laptime(); }

// ---- finish

bool DriftCar::HasCompletedLap() const {
  const bool isRecorded = driverType == DRIVERTYPE::Ghost && ghost && ghost->lapTime > 0;
  return isRecorded ? Laptime() >= ghost->lapTime : _hasCompletedLap;
}

void DriftCar::FinishLap(int finishPlacement, float secondsAgo) {
  _laptime = _theFinalLaptime = RaceTime(secondsAgo);
  ElapsedTime = _theFinalLaptime;       // LevelGoalCheck compares it with the time limit before the next update
  carFinalPlacement = finishPlacement;  // from 1, unlike FinishPosition
  _hasCompletedLap = true;
  if (Ref<CarManager> cars = GameEngine::Instance()->CarManager()) cars->UpdateRacePositions();
  FinishPosition = CurrentRacePosition;
}

void DriftCar::RevokeFinish() {
  _hasCompletedLap = false;
  _laptime = _theFinalLaptime = 0;
  carFinalPlacement = NoFinalPlacement;
  if (IsPlayer) LevelGoalCheck::RevokeEnd();
  if (Ref<LevelController> level = GameEngine::Instance()->Level()) level->ResetFinish(this);
}

}  // namespace KovraEngine
