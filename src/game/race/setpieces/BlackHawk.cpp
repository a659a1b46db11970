/*
 * Flies a helicopter ahead of the player's car and starts and stops its attacks. In each frame,
 * the car's navigator gives a point of the road ahead. Sway and hover height turn that point into
 * mTarget, and Fly steers the velocity towards it and moves and tilts the object. Race events
 * bypass this steering: MoveIntoPosition places the helicopter at once. mCourse decides whether
 * the target still follows the car and whether a respawn places the helicopter anew or deactivates
 * it.
 */
#include "game/race/setpieces/BlackHawk.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkAttackController.h"
#include "game/race/setpieces/BlackHawkDifficultyController.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelActorManager.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(BlackHawk);
REGISTER(BlackHawkHeightControlNode);

void BlackHawk::BankingSettings::Declare(engine::Declaration& d) {
  FIELD(MaxAxisSpeeds);
  FIELD(MaxRoll);
  FIELD(MaxPitch);
}

void BlackHawk::LateralVarianceSettings::Declare(engine::Declaration& d) {
  FIELD(ChangeoverInterval);
  FIELD(ChangeoverDuration);
  FIELD(Distance);
  FIELD(Curve);
}

void BlackHawk::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(TrackingDistance);
  FIELD(m_Speed);
  FIELD(m_Mass);
  FIELD(m_MaxSteeringForce);
  FIELD(m_CloseEnoughDistance);
  FIELD(m_ArrivalDistance);
  FIELD(m_HoverHeight);
  FIELD(m_Banking);
  FIELD(m_LateralVariance);
  FIELD(m_RotorMain);
  FIELD(m_RotorTail);
  FIELD(m_RotorSpeed);
}

// Null without a race or a loaded level, so callers have to check the result.
static LevelActorManager* FindActorManager() {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() ? race->Level()->ActorManager().Get() : nullptr;
}

Ref<BlackHawk> BlackHawk::FindInLevel() {
  LevelActorManager* actorManager = FindActorManager();
  return actorManager ? actorManager->GetFirstActorOfType<BlackHawk>() : nullptr;
}

void BlackHawk::AtCreation() {
  mAttackController = object->Get<BlackHawkAttackController>();
  mDifficultyController = object->Get<BlackHawkDifficultyController>();
  GameEvents::EngineStateChanged.Add<&BlackHawk::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Add<&BlackHawk::OnPlayerRespawned>(this);
  if (LevelActorManager* actorManager = FindActorManager()) actorManager->Register(Ref<BlackHawk>(this));
}

void BlackHawk::AtDestruction() {
  if (LevelActorManager* actorManager = FindActorManager()) actorManager->Deregister(Ref<BlackHawk>(this));
}

void BlackHawk::AtFirstFrame() {
  mStarted = true;
  FindTrackPiece();
  // The helicopter's own place serves as the point of the road until the navigator finds one.
  mPathPosition = object->Transform()->Position();
  mPathForward = object->Transform()->Forward();
  UpdateTarget(Transition::Instant);
  TeleportTo(mTarget, mPathForward);
}

void BlackHawk::AtEnable() {
  if (!mStarted) return;                // AtFirstFrame will place the helicopter
  // mHasLoopSound stays true while the helicopter is disabled, which is how this line knows that
  // the sound has to resume.
  if (mHasLoopSound) StartLoopSound();  // AtDisable has stopped it
  FindTrackPiece();
  TeleportTo(mTarget, mPathForward);
}

void BlackHawk::AtDisable() {
  if (mHasLoopSound) Data_Audio::sounds().HelicopterLoop()->Stop(object);
}

void BlackHawk::StartLoopSound() {
  mHasLoopSound = true;
  Data_Audio::sounds().HelicopterLoop()->Play(object);
}

void BlackHawk::EachFrame() {
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  // Without a car a speed of 0 is added, so the average in Fly falls gradually and not in one
  // frame.
  mPlayerSpeedBuffer.Add(car ? car->Handling()->VelocityMagnitude() : 0);
  // The order matters: UpdateTarget reads the piece and its height nodes, and Fly steers to the
  // target that results.
  UpdateTrackPiece();
  UpdateTarget(Transition::Animated);
  Fly();
  TurnRotors(m_RotorMain, m_RotorTail, m_RotorSpeed);

  using enum ENGINESTATE;
  const ENGINESTATE state = GameEngine::IsInstantiated() ? GameEngine::Instance()->EngineState() : closed;
  const bool hasRaceBegun = state == raceIntro || state == rollingStart || state == running;
  if (hasRaceBegun && !mHasLoopSound) StartLoopSound();
}

void BlackHawk::TurnRotors(Ref<engine::Transform> main, Ref<engine::Transform> tail, float speed) {
  // At 800 degrees per second and a frame of 0.02 s, this is a turn of 16 degrees.
  const float angle = speed * Timers::GameDT();
  if (main) main->SetLocalRotation(main->LocalRotation() * engine::AngleAxis(angle, engine::Vector3Up));
  if (tail) tail->SetLocalRotation(tail->LocalRotation() * engine::AngleAxis(angle, engine::Vector3Right));
}

void BlackHawk::FindTrackPiece() {
  // Both the timed search and the search on leaving a piece restart the wait here. The old piece
  // and its nodes are dropped first, so a failed search leaves nothing from the last place.
  mPieceSearchTimer = 0;
  mTrackPiece = nullptr;
  mHeightNodes.clear();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Level() || !race->Level()->trackManager) return;

  mTrackPiece = race->Level()->trackManager->GetTrackPieceUnderObject(object);
  if (mTrackPiece)
    mHeightNodes = mTrackPiece->object->All<BlackHawkHeightControlNode>(engine::Scope::Descendants, engine::Inactive::Include);
}

void BlackHawk::UpdateTrackPiece() {
  constexpr float searchInterval = 1;  // s
  if (mTrackPiece) {
    // All pieces lie one after another along z.
    const float z = object->Transform()->Position().z;
    const bool isAbovePiece = z >= mTrackPiece->Entrance->Position().z && z <= mTrackPiece->Exit->Position().z;
    // If this search fails, mTrackPiece is null, and the next attempts wait for the timer instead
    // of running in every frame.
    if (!isAbovePiece) FindTrackPiece();
    return;
  }
  mPieceSearchTimer += Timers::GameDT();
  if (mPieceSearchTimer >= searchInterval) FindTrackPiece();
}

// ---- target position

void BlackHawk::UpdateTarget(Transition transition) {
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  // In these cases mTarget keeps its last value and the sway pauses, while Fly goes on steering to
  // that target.
  if (mCourse == Course::Holding || !car || car->DidCrash || car->DidFallThroughLevel) return;
  AISteering::AheadPointData aheadPoint;
  // If no point is found, the last position and direction of the road remain in use.
  if (car->Navigator() && car->Navigator()->TryFindPointAheadOnSteeringPath(TrackingDistance, aheadPoint)) {
    mPathPosition = aheadPoint.Position;
    mPathForward = aheadPoint.Forward;
  }

  mSway.timeUntilNext -= Timers::GameDT();
  if (mSway.timeUntilNext <= 0) StartNextSway();
  // A sway that began at 10 s and takes 4 s has a progress of 0.25 at 11 s. An instant transition
  // jumps to its end.
  const float progress =
      transition == Transition::Instant ? 1 : engine::Clamp01((Timers::GameTime() - mSway.startTime) / mSway.duration);
  mSway.offset = engine::Lerp(mSway.from, mSway.to, m_LateralVariance.Curve.Evaluate(progress));

  UpdateHoverHeight(transition);
  mTarget = ComputeTargetPosition();
}

// Starts a slow movement to the other side of the road.
void BlackHawk::StartNextSway() {
  const Vector3 maxDistance = m_LateralVariance.Distance;
  mSway.startTime = Timers::GameTime();
  mSway.from = mSway.to;
  mSway.duration = m_LateralVariance.ChangeoverDuration.Random();
  // Changes sides each time: after an offset of 30 m to the right, the next is 30 m to the left.
  // The offset along the road is random: with a distance of 15 m, a value of 0.4 gives 6 m.
  const float side = -engine::Sign(mSway.to.x);
  const float up = RandomNorv::Value();
  const float along = RandomNorv::Range(-1.f, 1.f);
  mSway.to = {side * maxDistance.x, maxDistance.y * up, maxDistance.z * along};
  mSway.timeUntilNext = m_LateralVariance.ChangeoverInterval.Random();
}

// Keeps the helicopter m_HoverHeight above the road and above all obstacles nearby.
void BlackHawk::UpdateHoverHeight(Transition transition) {
  constexpr float climbRate = 10;  // share of the difference in height per second
  const Vector3 position = object->Transform()->Position();
  float height = m_HoverHeight + (mTrackPiece ? mTrackPiece->object->Transform()->Position().y : 0);
  // Only raises the height, so the order of obstacles doesn't matter. With a road at 0 m and a
  // hover height of 50 m, an obstacle at 20 m within the radius gives 70 m. Distance is measured
  // horizontally, since the helicopter's own height must not decide whether it has to climb.
  const auto raiseAbove = [&](Vector3 obstacle, float radius) {
    if (std::hypot(obstacle.x - position.x, obstacle.z - position.z) < radius)
      height = std::max(height, obstacle.y + m_HoverHeight);
  };
  const float roadRadius = TrackingDistance;  // m; considers the road from here back to the player
  if (mTrackPiece)
    for (const auto& node : mTrackPiece->aiNodes())
      if (node) raiseAbove(node->Position(), roadRadius);
  for (const auto& node : mHeightNodes)
    if (node) raiseAbove(node->object->Transform()->Position(), node->object->Transform()->LocalScale().x);
  // Closes part of the gap in each frame: at 0.02 s the share is 0.2, so 50 m on the way to 60 m
  // becomes 52 m.
  mHeight = transition == Transition::Instant ? height : engine::Lerp(mHeight, height, engine::Clock::delta * climbRate);
}

Vector3 BlackHawk::ComputeTargetPosition() const {
  // For a road along z this is the x axis. With the path position at z = 100, a sway of 30 m to
  // the side and 15 m along gives x = 30 and z = 115. The y of the path position is not used, as
  // mHeight already contains the road's height.
  const Vector3 pathRight = engine::Cross(engine::Vector3Up, mPathForward);
  const Vector3 position = mPathPosition + pathRight * mSway.offset.x + mPathForward * mSway.offset.z;
  return {position.x, mHeight + mSway.offset.y, position.z};
}

// ---- flight

// Returns the velocity towards the target. The helicopter slows down on arrival, and stops close to the target.
Vector3 BlackHawk::ComputeDesiredVelocity(float maxSpeed) const {
  const Vector3 toTarget = mTarget - object->Transform()->Position();
  const float distanceSqr = engine::SqrMagnitude(toTarget);
  if (distanceSqr < m_CloseEnoughDistance * m_CloseEnoughDistance) return engine::Vector3Zero;
  // The ratio is squared, so braking is stronger near the target: at 5 m of an arrival distance of
  // 10 m, the factor is 0.25, and a maximum of 80 m/s becomes 20 m/s.
  const float arrivalFactor = engine::Clamp01(distanceSqr / (m_ArrivalDistance * m_ArrivalDistance));
  return engine::Normalized(toTarget) * (maxSpeed * arrivalFactor);
}

// Moves the helicopter in every frame. If it moved only in physics steps, it would jitter, since the camera also moves between
// them. The steering is calculated for physics steps.
void BlackHawk::Fly() {
  engine::Transform& transform = *object->Transform();
  const float delta = engine::Clock::delta;
  // Usually a fraction: a frame of 0.01 s with a step of 0.02 s counts as 0.5 steps, so a limit of
  // 2 m/s per step allows 1 m/s in this frame. This keeps the steering independent of the frame
  // rate.
  const float physicsSteps = delta / engine::Clock::step;
  const float maxSpeed = m_Speed + mPlayerSpeedBuffer.Average();
  const Vector3 steering = engine::ClampMagnitude(ComputeDesiredVelocity(maxSpeed) - mVelocity, m_MaxSteeringForce) / m_Mass;
  // Also cuts the velocity when the limit itself drops because the player slows down.
  mVelocity = engine::ClampMagnitude(mVelocity + steering * physicsSteps, maxSpeed);
  transform.SetPosition(transform.Position() + mVelocity * delta);
  Tilt();
}

// Tilts the helicopter forwards and sideways, depending on its speed.
void BlackHawk::Tilt() {
  constexpr float tiltRate = 2;  // share of the remaining turn per second
  engine::Transform& transform = *object->Transform();
  // Converts the velocity from world space to the helicopter's own axes, so that x is sideways and
  // z is forwards.
  const Vector3 localVelocity = engine::Inverse(transform.Rotation()) * mVelocity;
  const Vector3 maxSpeeds = m_Banking.MaxAxisSpeeds;
  // At 15 m/s sideways with a maximum of 30 m/s, the roll is half of MaxRoll, or 7 of 14 degrees.
  // The clamp keeps faster movement from tilting it further.
  const float roll = Clamp(localVelocity.x / maxSpeeds.x, -1, 1) * m_Banking.MaxRoll;
  const float pitch = Clamp(localVelocity.z / maxSpeeds.z, -1, 1) * m_Banking.MaxPitch;
  // The heading is the direction of the road, not of the flight, so swaying tilts the helicopter
  // but does not turn it.
  const engine::Quaternion targetRotation = engine::LookRotation(mPathForward) * engine::AngleAxis(-roll, engine::Vector3Forward) *
      engine::AngleAxis(pitch, engine::Vector3Right);
  transform.SetRotation(engine::Slerp(transform.Rotation(), targetRotation, engine::Clock::delta * tiltRate));
}

void BlackHawk::TeleportTo(Vector3 position, Vector3 forward) {
  object->Transform()->SetPositionAndRotation(position, engine::LookRotation(forward));
  // Without this, the speed from before the jump would carry it away from its new place.
  mVelocity = engine::Vector3Zero;
}

// Places the helicopter in two steps: above the right point of the road, then at the right height for the road and obstacles there.
void BlackHawk::MoveIntoPosition() {
  // Speeds from before the jump must not affect the speed limit after it.
  mPlayerSpeedBuffer.Clear();
  UpdateTarget(Transition::Instant);
  TeleportTo(mTarget, mPathForward);
  // Needs the new position, because the search looks for the piece under the object.
  FindTrackPiece();
  // A held target must stay as it is; the lines below would replace it with a point of the road.
  if (mCourse == Course::Holding) return;
  UpdateHoverHeight(Transition::Instant);
  mTarget = ComputeTargetPosition();
  TeleportTo(mTarget, mPathForward);
}

// ---- race states

void BlackHawk::OnEngineStateChanged(const EngineStateEvent& event) {
  using enum ENGINESTATE;
  if (!object->IsActive()) return;  // a preloaded helicopter waits for its spawner
  const auto [from, to] = event;
  const bool isIntro = to == raceIntro || to == rollingStart;
  if (isIntro) MoveIntoPosition();
  if (!mAttackController) return;
  // Resuming from a pause is not a beginning, and pausing is not an end, so an attack survives a
  // pause.
  const bool hasBegun = to == running && from != paused;
  const bool hasEnded = from == running && to != paused && !isIntro;
  // Stops at the beginning too, so that ContinueAttack starts from a stopped sequence.
  if (hasBegun || hasEnded) mAttackController->StopSequenceImmediately();
  if (hasBegun && mCourse == Course::Following) ContinueAttack();
}

// Begins the attack with the first sequence. After a crash, restarts the sequence that was interrupted.
void BlackHawk::ContinueAttack() {
  const int last = int(mAttackController->AttackSequences.size()) - 1;
  // Without sequences, the upper bound of the clamp would be below its lower bound. Otherwise an
  // index of -1 becomes 0, the first sequence.
  if (last < 0) return;
  mAttackController->GotoSequenceAt(Clamp(mAttackController->AttackSequenceIndex(), 0, last), {.restart = true});
}

void BlackHawk::OnPlayerRespawned(Vector3) {
  if (mCourse != Course::Following) return object->SetActive(false);  // see Course
  // The new interval normally keeps UpdateTarget from starting another sway, so the instant
  // placement lands at the end of the current one.
  mSway.timeUntilNext = m_LateralVariance.ChangeoverInterval.Random();
  MoveIntoPosition();
}

// ---- orders

void BlackHawk::HoldPosition() {
  mCourse = Course::Holding;
  // UpdateTarget leaves this target alone while holding. Remaining velocity is not cut here; Fly
  // brakes it and steers back.
  mTarget = engine::PositionOf(*this);
  if (mAttackController) mAttackController->StopSequenceImmediately();
}

// ---- not used by levels yet: see LevelController::DirectHelicopter

void BlackHawk::GotoLastSequence() {
  if (mAttackController) mAttackController->GotoLastSequence();
}

void BlackHawk::ExitScene() {
  // A holding helicopter must not change to Leaving, since it would then follow the car again.
  if (mCourse != Course::Following) return;
  mCourse = Course::Leaving;
  if (!mAttackController) return;
  mAttackController->LockOnAllCurrentTargets();
  mAttackController->StopSequence();
}

}  // namespace KovraEngine
