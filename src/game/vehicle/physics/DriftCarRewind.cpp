// Takes a car back to an earlier moment of the race, after the player has accepted a second chance.
#include "core/QuonLog.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/replays/GhostDriver.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

static constexpr float snapshotInterval = .2f;  // s

// ---- recording

// Rates the current moment as a target for rewinding. 1 is best: on the ground, without a drift, towards the road ahead, and
// without an obstacle in the way. In the air, the result is 0 or less.
float DriftCar::RespawnViability(const AISteering& navigator) const {
  const engine::Transform& transform = *object->Transform();
  const float groundBonus = _handling->IsTouchingGround() ? 1 : 0;
  const Vector3 targetDirection = engine::Normalized(navigator.TargetPosition() - transform.Position());
  const float misalignment = 1 - Dot(transform.Forward(), targetDirection);
  return groundBonus - navigator.VelProbeDanger() - _handling->DriftP() - misalignment;
}

void DriftCar::SnapshotState(float delta) {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  // The player's crash ends the recording of all cars, so that they go back to the same moment.
  if (!player || !_handling || !_handling->carRB || player->DidCrash) return;
  _snapshotTimer += delta;
  if (_snapshotTimer <= snapshotInterval) return;
  _snapshotTimer = 0;

  const engine::Transform& transform = *object->Transform();
  StateSnapshot snapshot{
      .position = transform.Position(),
      .rotation = transform.Rotation(),
      .rbVelocity = _handling->carRB->Velocity(),
      .rbAngularVelocity = _handling->carRB->AngularVelocity(),
      .gearSpeed = _handling->GearSpeed(),
  };
  if (const Ref<AISteering> navigator = Navigator(); IsPlayer && navigator)
    snapshot.respawnViabilityScore = RespawnViability(*navigator);
  _snapshots.push_back(snapshot);
}

// ---- choice of the moment

// Goes back from the wanted time to the first good moment. If there is none, it chooses the best one.
float DriftCar::FindIdealRewindSeconds(float approxTarget, float maxSecondsExtra) const {
  constexpr float goodScore = .9f;
  const int newest = int(_snapshots.size()) - 1;
  const int wanted = newest - int(std::floor(approxTarget / snapshotInterval));
  if (wanted < 1) {  // the race has only just begun
    engine::LogError("### could not find a viable target rewind time for respawn, returning unmodified input param");
    return approxTarget;
  }

  const int oldest = std::max(1, wanted - int(maxSecondsExtra / snapshotInterval));
  int best = wanted;
  for (int i = wanted; i >= oldest; --i) {
    const float score = _snapshots[i].respawnViabilityScore;
    if (score >= goodScore) return snapshotInterval * float(newest - i);
    if (score > std::max(_snapshots[best].respawnViabilityScore, 0.f)) best = i;
  }
  return approxTarget + snapshotInterval * float(wanted - best);
}

// ---- rewinding

// Removes the snapshots of the last seconds, and returns the oldest of them.
static StateSnapshot RewindSnapshots(std::vector<StateSnapshot>& snapshots, float seconds) {
  constexpr float tolerance = .001f;  // a multiple of the interval can be a little too small after rounding
  const int steps = int(seconds / snapshotInterval + tolerance);
  const int index = std::max(0, int(snapshots.size()) - 1 - steps);
  const StateSnapshot snapshot = snapshots[index];
  snapshots.resize(index);
  return snapshot;
}

// Resets the set pieces that the player will pass again, up to this progress in m.
static void ResetSetPieces(Ref<AISteeringNode> first, float furthestReached) {
  constexpr float margin = 10;  // m; the node that resets a set piece can stand so much further ahead than the set piece
  for (Ref<AISteeringNode> node = first; node && node->trackProgressValue <= furthestReached + margin; node = node->nextNode)
    node->executeLinkedResets();
}

void DriftCar::Rewind(float rewindSeconds) {
  if (DidGetTakenDown) return;
  constexpr float minEvasionTime = 7.5f;  // s
  if (isTakedownTarget) takedownEvasionTimer = std::max(takedownEvasionTimer, minEvasionTime);
  const float now = GameEngine::Instance()->TimeElapsed();
  constexpr float ghostRewindTime = 5;  // s; provisional, since CarManager::UpdateGhosts sets the right time in the next frame
  if (IsReplayMode()) return _ghostDriver->SetReplayTime(now - ghostRewindTime);
  if (_snapshots.empty()) return QuonLog::LogError("### can't rewind, no data");
  if (_hasCompletedLap && _theFinalLaptime > now - rewindSeconds) RevokeFinish();

  // A wreck may have slid past set pieces without gaining progress. They must be reset, too.
  const float furthestReached = _trackProgress + engine::Distance(object->Transform()->Position(), _closestPointOnTrack);
  Restore(RewindSnapshots(_snapshots, rewindSecondsMultiplier * rewindSeconds));
  if (Ref<AISteering> navigator = Navigator()) {
    RestartNavigation(*navigator);
    if (IsPlayer) ResetSetPieces(navigator->NearestNode(), furthestReached);
  }
  CalculatePositionOnTrack({.resetMax = true});
  _tyreMarks.End();
  if (IsPlayer) FilmReturn();
}

void DriftCar::Restore(const StateSnapshot& snapshot) {
  engine::Transform& transform = *object->Transform();
  transform.SetPosition(snapshot.position);
  const Vector3 direction = engine::Normalized(snapshot.rbVelocity);
  const bool stoodStill = direction == engine::Vector3Zero;
  // A car that was drifting is turned halfway into its direction of travel.
  transform.SetRotation(stoodStill ? snapshot.rotation : engine::Slerp(snapshot.rotation, engine::LookRotation(direction), .5f));

  DidCrash = false;
  _aiDidCrashTimer = 0;
  RepairBody();

  _handling->carRB->SetKinematic(false);  // cars parked behind the finish are kinematic
  _handling->SetVelocity(snapshot.rbVelocity);
  _handling->SetAngularVelocity(snapshot.rbAngularVelocity);
  _handling->ResetCachedVelocity();
  _handling->ResetCachedAngularVelocity();
  _handling->SetGearSpeed(snapshot.gearSpeed);
  _handling->BoostFXStop();
}

void DriftCar::Realign() {
  Ref<AISteering> navigator = Navigator();
  if (!navigator) return;
  RestartNavigation(*navigator);
  Ref<AISteeringNode> node = navigator->NearestNode();
  if (!node || !node->nextNode) return;

  constexpr float minAlignment = .5f;  // cosine of 60 degrees
  engine::Transform& transform = *object->Transform();
  const Vector3 roadDirection = engine::Normalized(node->nextNode->Position() - node->Position());
  if (Dot(transform.Forward(), roadDirection) >= minAlignment) return;

  constexpr float aimDistanceAhead = 25;  // m
  transform.LookAt(node->Position() + roadDirection * aimDistanceAhead);
  _handling->SetVelocity(transform.Forward() * _handling->VelocityMagnitude());
}

}  // namespace KovraEngine
