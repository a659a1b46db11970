#include "game/race/cinematics/TakedownSequenceSelector.h"
#include "core/DzMath.h"
#include "core/Layers.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/render/Camera.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Ref, engine::Transform, engine::Vector3, KovraEngine::DriftCar, KovraEngine::ScriptedSequence;

REGISTER(TakedownSequenceSelector);

void TakedownSequenceSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_MajorSequences);
  FIELD(m_MinorSequences);
  FIELD(m_SpecialTargetSequences);
  FIELD(m_HitSequences);
  FIELD(m_MajorSequenceCooldown);

  // ---- not used by the game yet
  FIELD(m_DistantSequences);
  FIELD(m_LookAtTarget);
}

static Ref<ScriptedSequence> RandomSequence(const TakedownSequenceSelector::Sequences& sequences) {
  return sequences.empty() ? nullptr : sequences[RandomNorv::Range(0, int(sequences.size()))];
}
static Ref<Transform> BodyOf(Ref<DriftCar> car) { return car && car->vehicle ? car->vehicle->TransformBody : nullptr; }
static void SetLookTarget(ScriptedSequence& sequence, Ref<DriftCar> car) {
  if (Ref<Transform> body = BodyOf(car)) sequence.customLookTarget = body;
}

void TakedownSequenceSelector::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  if (mActiveSequence && race->CurrentScriptedSequence() != mActiveSequence) mActiveSequence = nullptr;
  // Game time restarts when the race is driven again.
  mLastMajorSequenceTime = std::min(mLastMajorSequenceTime, Timers::GameTime());
  UpdateLookAtTarget();  // not used by any sequence yet
}

// ---- takedowns

void TakedownSequenceSelector::PlayTakedown(const TakedownEvent& ev) {
  mLastWreck = BodyOf(ev.TargetCar);  // for the film after the race, even if this takedown isn't shown
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  const bool isByPlayer = player && ev.SourceCar == player;
  if (mActiveSequence || !isByPlayer || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  if (ev.TargetCar && ev.SelfInflicted) return PlayDistant(ev.TargetCar);  // not used by the game yet
  if (const Ref<ScriptedSequence> sequence = NextSequence(ev.TargetCar)) PlaySequence(sequence, ev);
}

// Returns a random sequence for the takedown of this car. Major and special sequences restart the cooldown, since they interrupt
// the player's drive for longer.
Ref<ScriptedSequence> TakedownSequenceSelector::NextSequence(Ref<DriftCar> targetCar) {
  const auto target = targetCar ? targetCar->object->Get<KovraEngine::TakedownOpponentData>() : nullptr;
  if (target && target->TakedownSequenceOverride) return target->TakedownSequenceOverride;

  const float now = Timers::GameTime();
  const bool isSpecial =
      target && (target->TargetType == TakedownTargetType::Special || target->TargetType == TakedownTargetType::Boss);
  const bool isCooldownOver = now - mLastMajorSequenceTime >= m_MajorSequenceCooldown;
  if (!isSpecial && !isCooldownOver) return RandomSequence(m_MinorSequences);
  mLastMajorSequenceTime = now;
  return RandomSequence(isSpecial ? m_SpecialTargetSequences : m_MajorSequences);
}

void TakedownSequenceSelector::PlaySequence(Ref<ScriptedSequence> sequence, const TakedownEvent& ev) {
  constexpr float takedownRumble = 40;  // see CarCamera::Rumble
  sequence->Reset();
  if (sequence->cameraPlacement == ScriptedSequence::CameraPlacement::BesideTarget) SetLookTarget(*sequence, ev.TargetCar);
  StartLookAtTarget(sequence, ev);  // not used by any sequence yet

  const Ref<GameEngine> race = GameEngine::Instance();
  race->SetScriptedSequence(sequence, {.forceReset = true});
  if (const Ref<CarCamera> camera = race->Camera()) {
    camera->Rumble(takedownRumble);
    camera->forceUpdate();
  }
  mActiveSequence = sequence;
}

// ---- hits

static void StartSequenceAt(Ref<DriftCar> lookTarget, Ref<ScriptedSequence> sequence) {
  sequence->Reset();
  SetLookTarget(*sequence, lookTarget);
  GameEngine::Instance()->SetScriptedSequence(sequence);
}

// The sequence of a hit doesn't become mActiveSequence, so that the sequence of a takedown can replace it at once.
void TakedownSequenceSelector::PlayHit(Ref<DriftCar> targetCar) {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (targetCar->DidGetTakenDown || race->IsEndlessTakedownMode()) return;
  const Ref<ScriptedSequence> sequence = RandomSequence(m_HitSequences);
  if (!sequence) return;
  StartSequenceAt(targetCar, sequence);
  if (const Ref<CarCamera> camera = race->Camera()) {
    camera->TakedownDamageHit();
    camera->forceUpdate();
  }
}

// ---- not used by the game yet

void TakedownSequenceSelector::PlayDistant(Ref<DriftCar> targetCar) {
  constexpr float minDistance = 4;  // m; nearer crashes aren't shown
  if (engine::Distance(engine::PositionOf(*targetCar), GameEngine::CarPosition()) <= minDistance) return;
  const Ref<ScriptedSequence> sequence = RandomSequence(m_DistantSequences);
  if (!sequence) return;
  StartSequenceAt(targetCar, sequence);
  if (const Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->forceUpdate();
  mActiveSequence = sequence;
}

// Returns the middle between both cars, relative to the player's car. If the middle is behind the camera, too near or too far away,
// returns the way that the player drives in half a second.
static Vector3 LookAtOffset(const DriftCar& player, const DriftCar& target, Ref<CarCamera> camera) {
  constexpr float minDistanceAhead = 2, maxDistanceAhead = 50;  // m from the player's car, in the camera's direction
  constexpr float lookAheadTime = .5f;                          // s
  const Transform& car = *player.object->Transform();
  const Vector3 toMiddle = (engine::PositionOf(target) - car.Position()) * .5f;
  const float middleAhead = camera ? engine::Dot(toMiddle, camera->Camera()->object->Transform()->Forward()) : 0;
  if (middleAhead >= minDistanceAhead && middleAhead <= maxDistanceAhead) return toMiddle;
  return engine::Normalized(DzMath::Horizontal(car.Forward())) * (player.Handling()->VelocityMagnitude() * lookAheadTime);
}

void TakedownSequenceSelector::StartLookAtTarget(Ref<ScriptedSequence> sequence, const TakedownEvent& ev) {
  const Ref<CarCamera> camera = GameEngine::Instance()->Camera();
  mLookAtSequence = sequence;
  mLookAtRelativeOffset = BodyOf(ev.TargetCar) ? LookAtOffset(*ev.SourceCar, *ev.TargetCar, camera) : engine::Vector3Zero;
  MoveLookAtTarget();
}

void TakedownSequenceSelector::UpdateLookAtTarget() {
  if (!mLookAtSequence || GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  if (mLookAtSequence->IsPlaying()) MoveLookAtTarget();
  else mLookAtSequence = nullptr;
}

// Keeps the target in front of walls. Once moved nearer, it stays there.
void TakedownSequenceSelector::MoveLookAtTarget() {
  constexpr int solidLayers = LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround;
  constexpr float shareOfWay = .95f;  // to the wall
  const Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player || !m_LookAtTarget) return;
  const Vector3 origin = engine::PositionOf(*player);
  const engine::RaycastHit hit = engine::Physics::Linecast(origin, origin + mLookAtRelativeOffset, solidLayers);
  if (hit) mLookAtRelativeOffset = (hit.point - origin) * shareOfWay;
  m_LookAtTarget->SetPosition(origin + mLookAtRelativeOffset);
}
