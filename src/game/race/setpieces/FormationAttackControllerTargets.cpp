#include "core/DzMath.h"
#include "core/Timers.h"
#include "engine/core/Log.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/FormationAttackController.h"
#include "game/race/setpieces/PhysicsCache.h"
#include "game/race/track/AISteeringNode.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref, engine::Vector3;

namespace KovraEngine::Gameplay {

using MarkerState = FormationAttackTargetMarker::State;

static constexpr float groundRayLength = 100;  // m

// Moves the position onto the ground, and returns the ground's normal.
static Vector3 SnapToGround(Vector3& position) {
  const engine::RaycastHit ground = FindNearestGround(position, groundRayLength);
  if (!ground) return engine::Vector3Up;
  position.y = ground.point.y;
  return ground.normal;
}

bool FormationAttackController::IsExcluded(Vector3 position) const {
  return std::ranges::any_of(mExclusionVolumes, [&](auto& volume) { return volume && volume->ContainsWorldPoint(position); });
}

// ---- placing a formation

// lateral: position across the road, from -1 at the left edge to 1 at the right edge. rowOffset: m from the first row. index:
// number of targets placed before
FormationAttackController::Target FormationAttackController::MakeTarget(
    const FormationAttackFormation& formation, float lateral, float rowOffset, int index) const {
  const int count = formation.ProjectileCount();
  const float placedShare = float(index + 1) / float(count);  // share of the formation that is placed, with this target
  const float lockTime = mSequence->TargetLockTime.Lerp(placedShare);
  Target target;
  target.SequenceIndex = index;
  target.NormalizedLateralDistance = lateral;
  target.FormationOffset = {formation.FormationWidth / 2 * lateral, 0, rowOffset};
  target.Damage = mSequence->OverrideDamageValues ? mSequence->DamageOverride : m_ProjectileData.Damage;
  target.DamageRadius = mSequence->OverrideDamageValues ? mSequence->DamageOverrideRadius : m_ProjectileData.DamageRadius;
  target.TrackingLifetime = target.LockedOnLifetime = target.DiscardLifetime = lockTime;
  target.LaunchBufferTime = mSequence->LaunchBufferTime + float(index + 1) * mSequence->LaunchBufferTimeIncrement;
  constexpr float appearanceShare = .25f;  // share of the time on the road during which the markers appear one after another
  target.HudMarkerActivateDelay = placedShare * target.TrackingLifetime * appearanceShare;
  target.AllowDiscard = count > 2;  // all targets of smaller formations are fired at
  return target;
}

void FormationAttackController::BeginAttackPhase() {
  if (mSequence->Formations.empty()) return PostponeAttack("it has no formations");
  const Ref<AISteering> navigator = Navigator();
  AISteering::AheadPointData aheadPoint;
  if (!navigator || !navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, aheadPoint))
    return PostponeAttack("no road was found ahead of the player");

  mSequencePhase = AttackSequencePhase::Attacking;
  const FormationAttackFormation& formation = mSequence->Formations[mFormationIndex % mSequence->Formations.size()];
  mFormationIndex = (mFormationIndex + 1) % int(mSequence->Formations.size());
  if (PlaceFormation(formation, aheadPoint)) {
    StartBeeps();
    AttackPhaseStarted();
  } else {
    mSequencePhase = AttackSequencePhase::Interval;
    mSequenceIntervalTimer = mSequence->AttackInterval.Random();
  }
}

void FormationAttackController::PostponeAttack(const std::string& reason) {
  engine::LogWarning("an attack is postponed: " + reason);
  mSequenceIntervalTimer = mSequence->AttackInterval.Random();
}

bool FormationAttackController::PlaceFormation(
    const FormationAttackFormation& formation, const AISteering::AheadPointData& aheadPoint) {
  // The targets of a row are locked and fired at one after another: in the given order, or from the other side.
  const bool startsFromOtherSide = formation.AllowColumnReversal && RandomNorv::Value() < .5f;
  const bool isMirrored = formation.AllowColumnInversion && RandomNorv::Value() < .5f;
  int placed = 0;
  float rowOffset = 0;  // m from the first row
  for (std::vector<float> row : formation.Rows) {
    if (startsFromOtherSide) std::ranges::reverse(row);
    for (float column : row) {  // 0 at the left edge of the road, 1 at the right edge
      column = engine::Clamp01(column);
      if (isMirrored) column = 1 - column;
      const float lateral = (column - .5f) * 2;
      if (PlaceTarget(MakeTarget(formation, lateral, rowOffset, placed), aheadPoint)) ++placed;
    }
    rowOffset += formation.RowForwardSpacing.Random();
  }
  return placed > 0;
}

// Adds a target and its marker on the road. Returns false if the target would lie in an exclusion volume.
bool FormationAttackController::PlaceTarget(Target target, const AISteering::AheadPointData& aheadPoint) {
  target.Position = ComputeTargetPosition(target, aheadPoint);
  const Vector3 groundNormal = SnapToGround(target.Position);
  if (IsExcluded(target.Position)) return false;
  target.HudMarker = AcquireMarker({.position = target.Position, .up = groundNormal, .radius = target.DamageRadius});
  mActiveTargets.push_back(std::move(target));
  return true;
}

// Returns the target's position, relative to the edges of the road if they are known.
Vector3 FormationAttackController::ComputeTargetPosition(const Target& target, const AISteering::AheadPointData& aheadPoint) const {
  const engine::Quaternion rotation = engine::LookRotation(aheadPoint.Forward);
  const float lateral = target.NormalizedLateralDistance;
  const bool isWidthKnown = aheadPoint.NodeA && aheadPoint.NodeB &&
      (aheadPoint.NodeA->width.totalWidth() != 0 || aheadPoint.NodeB->width.totalWidth() != 0);
  if (lateral == 0 || !isWidthKnown) return aheadPoint.Position + rotation * target.FormationOffset;

  // A position above 0 is on the driver's right. NodeWidth names the sides as seen from ahead.
  const auto roadEdge = [&](const AISteeringNode& node) {
    const NodeWidth& width = node.width;
    return node.object->Transform()->TransformPoint(
        lateral > 0 ? width.leftDirection * width.left : width.rightDirection * width.right);
  };
  const Vector3 center = aheadPoint.Position + rotation * Vector3(0, 0, target.FormationOffset.z);
  const Vector3 edgeA = roadEdge(*aheadPoint.NodeA), edgeB = roadEdge(*aheadPoint.NodeB);
  const Vector3 edgeBesideCenter = edgeA + engine::Project(center - edgeA, edgeB - edgeA);
  return engine::Lerp(center, edgeBesideCenter, std::abs(lateral));
}

// Fires at the car of an idle player, who spins round or keeps facing backwards to evade the attack. With its lifetimes of 0, the
// target is locked at once, and fired at in the next frame.
void FormationAttackController::OnPlayerIdleTimeout() {
  constexpr float idlePlayerDamageRadius = 20;  // m
  if (!IsInAttackPhase()) return;
  Target target;
  target.TrackingTarget = GameEngine::PlayerCar()->object->Transform();
  target.Position = target.TrackingTarget->Position();
  const Vector3 groundNormal = SnapToGround(target.Position);
  target.Damage = m_ProjectileData.Damage;
  target.DamageRadius = idlePlayerDamageRadius;
  target.HudMarker =
      AcquireMarker({.position = target.Position, .up = groundNormal, .radius = target.DamageRadius, .isActive = true});
  mActiveTargets.push_back(std::move(target));
  StartBeeps();
}

bool FormationAttackController::TryGetNextAttackPosition(Vector3& position) const {
  position = mActiveTargets.empty() ? engine::Vector3Zero : mActiveTargets.front().Position;
  return !mActiveTargets.empty();
}

// ---- updating the targets

void FormationAttackController::UpdateTargets(float delta) {
  const Ref<AISteering> navigator = Navigator();
  if (mActiveTargets.empty() || !navigator) return;
  mHasTrackingPoint = mSequence && navigator->TryFindPointAheadOnSteeringPath(mSequence->LeadDistance, mTrackingPointData);
  for (size_t i = mActiveTargets.size(); i-- > 0;)  // backwards, since targets are removed on the way
    if (!UpdateTarget(mActiveTargets[i], delta)) mActiveTargets.erase(mActiveTargets.begin() + long(i));
  if (mActiveTargets.empty()) EndAttackPhase();
}

bool FormationAttackController::UpdateTarget(Target& target, float delta) {
  target.Age += delta;
  target.StateTimer += delta;
  const bool isMarkerDue = target.HudMarker && target.Age > target.HudMarkerActivateDelay;
  if (isMarkerDue && target.HudMarker->CurrentState() != MarkerState::Discarded) target.HudMarker->object->SetActive(true);

  // DiscardLifetime is the age at which a target is locked or discarded. Most discarded targets therefore disappear at once.
  // Targets that an exclusion volume has stopped earlier stay visible until they reach this age.
  const bool hasExpired = target.State == TargetState::Discarded && target.Age > target.DiscardLifetime;
  if (hasExpired || IsTooFarBehindPlayer(target)) {
    ReleaseMarker(target.HudMarker);
    return false;
  }
  switch (target.State) {
    case TargetState::Targeting: TrackTarget(target, delta); return true;
    case TargetState::LockedOn:
      mBeeps.reset();  // the beeps end once a target is locked
      return !TryFireProjectile(target);
    case TargetState::Discarded: return true;
  }
  return true;
}

// Lets the target follow the road until its time is over, then locks or discards it.
void FormationAttackController::TrackTarget(Target& target, float delta) {
  constexpr float warningTime = .5f;  // time in s before a target is locked, in which its marker already looks locked
  const auto setMarkerState = [&](MarkerState state) {
    if (target.HudMarker) target.HudMarker->SetCurrentState(state);
  };
  if (mHasTrackingPoint && !UpdateTargetPosition(target, delta)) {
    target.State = TargetState::Discarded;
    return setMarkerState(MarkerState::Discarded);
  }
  if (target.StateTimer <= target.TrackingLifetime) {
    if (target.StateTimer > target.TrackingLifetime - warningTime) setMarkerState(MarkerState::LockedOn);
    return;
  }
  const int firingInterval = mSequence ? mSequence->DiscardEveryNth : 0;  // fires only at every nth target, in spite of the name
  const bool willFire = !target.AllowDiscard || firingInterval <= 0 || target.SequenceIndex % firingInterval == 0;
  target.StateTimer = 0;
  target.State = willFire ? TargetState::LockedOn : TargetState::Discarded;
  setMarkerState(willFire ? MarkerState::LockedOn : MarkerState::Discarded);
}

// Moves the target and its marker. Returns false if the target has reached an exclusion volume, at which it stops.
bool FormationAttackController::UpdateTargetPosition(Target& target, float delta) {
  constexpr float followRate = 2, groundRate = 10;  // share of the difference per second
  const Vector3 desiredPosition =
      target.TrackingTarget ? target.TrackingTarget->Position() : ComputeTargetPosition(target, mTrackingPointData);
  Vector3 position = engine::Lerp(target.Position, desiredPosition, followRate * delta);
  const engine::RaycastHit ground = FindNearestGround(position, groundRayLength);
  if (ground) position.y = engine::Lerp(position.y, ground.point.y, groundRate * delta);
  const bool isExcluded = IsExcluded(position);
  if (isExcluded) {
    position.x = target.Position.x;
    position.z = target.Position.z;
  }
  target.Position = position;
  if (!target.HudMarker) return !isExcluded;
  engine::Transform& marker = *target.HudMarker->object->Transform();
  marker.SetPosition(position);
  if (ground) {
    const Vector3 up = engine::Lerp(marker.Up(), ground.normal, groundRate * delta);
    marker.SetRotation(engine::FromToRotation(engine::Vector3Up, up));
  }
  return !isExcluded;
}

// Returns true if the target is too far behind the player. This only concerns targets that follow the player's car. The others are
// fired at before the player reaches them.
bool FormationAttackController::IsTooFarBehindPlayer(const Target& target) const {
  constexpr float maxDistance = 30;  // m
  const Ref<AISteering> navigator = Navigator();
  if (!target.TrackingTarget || !navigator || !navigator->NearestNode()) return false;
  const Vector3 fromPlayer = DzMath::Horizontal(target.Position - navigator->GetCurrentPositionOnSteeringPath());
  return engine::Magnitude(fromPlayer) > maxDistance &&
      engine::Dot(fromPlayer, navigator->NearestNode()->object->Transform()->Forward()) < 0;
}

}  // namespace KovraEngine::Gameplay
