#include "game/race/setpieces/BlackHawk.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/race/session/GameEngine.h"
#include "game/race/setpieces/BlackHawkMissile.h"
#include "game/race/track/AISteeringNode.h"
#include "game/race/track/LevelActorManager.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/race/track/TrackPiece.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Ref, engine::Vector3;
using enum ENGINESTATE;

namespace KovraEngine {

REGISTER(BlackHawk);
REGISTER(BlackHawkAttackController);
REGISTER(BlackHawkDifficultyController);
REGISTER(BlackHawkHeightControlNode);

// ---- weapons

void BlackHawkAttackController::MissileLaunchData::Declare(engine::Declaration& d) {
  FIELD(Origin);
  OPTIONAL(Effect);
}
void BlackHawkAttackController::Declare(engine::Declaration& d) {
  FormationAttackController::Declare(d);
  FIELD(m_LaunchData);
}
Ref<engine::Transform> BlackHawkAttackController::GetProjectileLaunchOrigin() {
  return m_LaunchData.empty() ? object->Transform() : m_LaunchData[mLaunchIndex].Origin;
}
void BlackHawkAttackController::OnProjectileLaunched(Projectile) {
  if (!m_LaunchData.empty()) {
    if (m_LaunchData[mLaunchIndex].Effect) m_LaunchData[mLaunchIndex].Effect->Play();
    mLaunchIndex = (mLaunchIndex + 1) % m_LaunchData.size();
  }
  Data_Audio::sounds().HelicopterMissileFire()->Play(object);
}
void BlackHawkAttackController::OnPlayerRespawned() {
  for (auto& launch : m_LaunchData)
    if (launch.Effect) launch.Effect->Clear();
}

void BlackHawkDifficultyController::SetDifficultySequence(Sequence to, bool reset) {
  m_DifficultySequence = to;
  if (reset) Reset();
}
void BlackHawkDifficultyController::Reset() {
  mDifficulty = 0;
  mActiveDifficulty = -1;
  mDifficultyTimer = 0;
  if (m_DifficultySequence) UpdateSequences();
}
void BlackHawkDifficultyController::SetDifficulty(int to) {
  mDifficulty = m_DifficultySequence ? std::clamp(to, 0, m_DifficultySequence->MaxDifficultyIntervalIndex()) : 0;
}
void BlackHawkDifficultyController::EachFrame() {
  if (!m_DifficultySequence) return;
  if (const Ref<GameEngine> race = GameEngine::InstanceOrDefault(); race && race->EngineState() == ENGINESTATE::running) {
    mDifficultyTimer += engine::Clock::delta;
    if (m_DifficultySequence->GetDifficultyInterval(mDifficulty) <= mDifficultyTimer) {
      SetDifficulty(mDifficulty + 1);
      mDifficultyTimer = 0;
    }
  }
  if (mDifficulty != mActiveDifficulty) UpdateSequences();
}
void BlackHawkDifficultyController::UpdateSequences() {
  mActiveDifficulty = mDifficulty;
  const Ref<BlackHawkAttackController> attack = object->Get<BlackHawkAttackController>();
  attack->AttackSequences = m_DifficultySequence->GetAttackSequences(mDifficulty);
  if (!attack->IsInAttackPhase() || attack->AttackSequences.empty()) return;  // the sequences are played once the attack starts
  attack->GotoSequenceAt(std::max(attack->AttackSequenceIndex(), 0) % int(attack->AttackSequences.size()), {.restart = true});
}

// ---- the helicopter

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
  GameEvents::EngineStateChanged.Remove<&BlackHawk::OnEngineStateChanged>(this);
  DriftCar::PlayerRespawned.Remove<&BlackHawk::OnPlayerRespawned>(this);
  if (LevelActorManager* actorManager = FindActorManager()) actorManager->Deregister(Ref<BlackHawk>(this));
}

void BlackHawk::AtFirstFrame() {
  mStarted = true;
  FindTrackPiece();
  mPathPosition = object->Transform()->Position();
  mPathForward = object->Transform()->Forward();
  UpdateTarget(Transition::Instant);
  TeleportTo(mTarget, mPathForward);
}
void BlackHawk::AtEnable() {
  if (!mStarted) return;
  if (mIsLoopSoundPlaying) SetLoopSoundPlaying(true);
  FindTrackPiece();
  TeleportTo(mTarget, mPathForward);
}
void BlackHawk::AtDisable() {
  if (mIsLoopSoundPlaying) SetLoopSoundPlaying(false);
}
void BlackHawk::SetLoopSoundPlaying(bool playing) {
  if (playing) Data_Audio::sounds().HelicopterLoop()->Play(object);
  else Data_Audio::sounds().HelicopterLoop()->Stop(object);
}

void BlackHawk::EachFrame() {
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  mPlayerSpeedBuffer.Add(car ? car->Handling()->VelocityMagnitude() : 0);
  UpdateTrackPiece();
  UpdateTarget(Transition::Animated);
  Fly();
  TurnRotors(m_RotorMain, m_RotorTail, m_RotorSpeed);
  const ENGINESTATE state = GameEngine::IsInstantiated() ? GameEngine::Instance()->EngineState() : closed;
  if (!mIsLoopSoundPlaying && (state == raceIntro || state == rollingStart || state == ENGINESTATE::running)) {
    mIsLoopSoundPlaying = true;
    SetLoopSoundPlaying(true);
  }
}

void BlackHawk::TurnRotors(Ref<engine::Transform> main, Ref<engine::Transform> tail, float speed) {
  const float angle = speed * Timers::GameDT();
  if (main) main->SetLocalRotation(main->LocalRotation() * engine::AngleAxis(angle, engine::Vector3Up));
  if (tail) tail->SetLocalRotation(tail->LocalRotation() * engine::AngleAxis(angle, engine::Vector3Right));
}

void BlackHawk::FindTrackPiece() {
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
  if (mTrackPiece) {
    const float z = object->Transform()->Position().z;
    if (z < mTrackPiece->Entrance->Position().z || z > mTrackPiece->Exit->Position().z) FindTrackPiece();
    return;
  }
  mPieceSearchTimer += Timers::GameDT();
  if (mPieceSearchTimer >= 1) FindTrackPiece();
}

// ---- target position

void BlackHawk::UpdateTarget(Transition transition) {
  const Ref<DriftCar> car = GameEngine::PlayerCar();
  if (mIsHoldingPosition || !car || car->DidCrash || car->DidFallThroughLevel) return;
  AISteering::AheadPointData aheadPoint;
  if (car->Navigator() && car->Navigator()->TryFindPointAheadOnSteeringPath(TrackingDistance, aheadPoint)) {
    mPathPosition = aheadPoint.Position;
    mPathForward = aheadPoint.Forward;
  }
  mDriftTimer -= Timers::GameDT();
  if (mDriftTimer <= 0) StartNextDrift();
  const float progress =
      transition == Transition::Instant ? 1 : engine::Clamp01((Timers::GameTime() - mDriftStartTime) / mDriftDuration);
  mDrift = engine::Lerp(mDriftFrom, mDriftTo, m_LateralVariance.Curve.Evaluate(progress));
  UpdateHoverHeight(transition);
  mTarget = ComputeTargetPosition();
}

void BlackHawk::StartNextDrift() {  // to the other side
  const Vector3 maxDistance = m_LateralVariance.Distance;
  mDriftStartTime = Timers::GameTime();
  mDriftFrom = mDriftTo;
  mDriftDuration = m_LateralVariance.ChangeoverDuration.Random();
  mDriftTo = {
      -engine::Sign(mDriftTo.x) * maxDistance.x, maxDistance.y * RandomNorv::Value(), maxDistance.z * RandomNorv::Range(-1.f, 1.f)};
  mDriftTimer = m_LateralVariance.ChangeoverInterval.Random();
}

void BlackHawk::UpdateHoverHeight(Transition transition) {
  const Vector3 position = object->Transform()->Position();
  float height = m_HoverHeight + (mTrackPiece ? mTrackPiece->object->Transform()->Position().y : 0);
  const auto raiseAbove = [&](Vector3 obstacle, float radius) {
    if (std::hypot(obstacle.x - position.x, obstacle.z - position.z) < radius)
      height = std::max(height, obstacle.y + m_HoverHeight);
  };
  if (mTrackPiece)
    for (const auto& node : mTrackPiece->aiNodes())
      if (node) raiseAbove(node->Position(), TrackingDistance);
  for (const auto& node : mHeightNodes)
    if (node) raiseAbove(node->object->Transform()->Position(), node->object->Transform()->LocalScale().x);
  mHeight = transition == Transition::Instant ? height : engine::Lerp(mHeight, height, engine::Clock::delta * 10);
}

Vector3 BlackHawk::ComputeTargetPosition() const {
  const Vector3 position = mPathPosition + engine::Cross(engine::Vector3Up, mPathForward) * mDrift.x + mPathForward * mDrift.z;
  return {position.x, mHeight + mDrift.y, position.z};
}

// ---- flight

// Moves in every frame instead of every physics step; otherwise the helicopter would tremble, since the camera moves in between.
// The steering is calculated for physics steps.
void BlackHawk::Fly() {
  engine::Transform& transform = *object->Transform();
  const float delta = engine::Clock::delta, physicsSteps = delta / engine::Clock::step;
  const float maxSpeed = m_Speed + mPlayerSpeedBuffer.Average();
  const Vector3 toTarget = mTarget - transform.Position();
  const float distanceSqr = engine::SqrMagnitude(toTarget);
  const Vector3 desiredVelocity = distanceSqr < m_CloseEnoughDistance * m_CloseEnoughDistance
      ? engine::Vector3Zero
      : engine::Normalized(toTarget) * (maxSpeed * engine::Clamp01(distanceSqr / (m_ArrivalDistance * m_ArrivalDistance)));
  const Vector3 steering = engine::ClampMagnitude(desiredVelocity - mVelocity, m_MaxSteeringForce) / m_Mass;
  mVelocity = engine::ClampMagnitude(mVelocity + steering * physicsSteps, maxSpeed);
  transform.SetPosition(transform.Position() + mVelocity * delta);

  const Vector3 localVelocity = engine::Inverse(transform.Rotation()) * mVelocity, maxSpeeds = m_Banking.MaxAxisSpeeds;
  const float roll = Clamp(localVelocity.x / maxSpeeds.x, -1, 1) * m_Banking.MaxRoll;
  const float pitch = Clamp(localVelocity.z / maxSpeeds.z, -1, 1) * m_Banking.MaxPitch;
  const engine::Quaternion targetRotation = engine::LookRotation(mPathForward) * engine::AngleAxis(-roll, engine::Vector3Forward) *
      engine::AngleAxis(pitch, engine::Vector3Right);
  transform.SetRotation(engine::Slerp(transform.Rotation(), targetRotation, delta * 2));
}

void BlackHawk::TeleportTo(Vector3 position, Vector3 forward) {
  object->Transform()->SetPositionAndRotation(position, engine::LookRotation(forward));
  mVelocity = engine::Vector3Zero;
}
void BlackHawk::MoveIntoPosition() {
  mPlayerSpeedBuffer.Clear();
  UpdateTarget(Transition::Instant);
  TeleportTo(mTarget, mPathForward);
  FindTrackPiece();
}

// ---- race states

void BlackHawk::OnEngineStateChanged(const EngineStateEvent& event) {
  if (!object->IsActive()) return;
  const auto [from, to] = event;
  if (to == raceIntro || to == rollingStart) MoveIntoPosition();
  if (!mAttackController) return;
  if (to == ENGINESTATE::running && from != paused) {
    mAttackController->StopSequenceImmediately();
    const int last = int(mAttackController->AttackSequences.size()) - 1;
    // After a crash, it continues where it was.
    if (!mIsLeaving && last >= 0)
      mAttackController->GotoSequenceAt(engine::Clamp(mAttackController->AttackSequenceIndex(), 0, last), {.restart = true});
  } else if (from == ENGINESTATE::running && to != raceIntro && to != rollingStart && to != paused) {
    mAttackController->StopSequenceImmediately();
  }
}

void BlackHawk::OnPlayerRespawned(Vector3) {
  if (mIsLeaving) return object->SetActive(false);
  mDriftTimer = m_LateralVariance.ChangeoverInterval.Random();
  MoveIntoPosition();
}

void BlackHawk::HoldPosition() {
  mIsHoldingPosition = mIsLeaving = true;
  mTarget = engine::PositionOf(*this);
  if (mAttackController) mAttackController->StopSequenceImmediately();
}
void BlackHawk::ExitScene() {
  if (mIsLeaving) return;
  mIsLeaving = true;
  if (!mAttackController) return;
  mAttackController->LockOnAllCurrentTargets();
  mAttackController->StopSequence();
}

}  // namespace KovraEngine
