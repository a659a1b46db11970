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
  FIELD(m_LookAtTarget);
  FIELD(m_MajorSequenceCooldown);
  FIELD(m_DistantSequences);  // not used by the game yet
}

static Ref<ScriptedSequence> RandomSequence(const TakedownSequenceSelector::Sequences& sequences) {
  return sequences.empty() ? nullptr : sequences[RandomNorv::Range(0, int(sequences.size()))];
}
static Ref<Transform> BodyOf(Ref<DriftCar> car) { return car && car->vehicle ? car->vehicle->TransformBody : nullptr; }
static void SetLookTarget(ScriptedSequence& sequence, Ref<DriftCar> car) {
  if (Ref<Transform> body = BodyOf(car)) sequence.customLookTarget = body;
}
// Unlike PlaySequence, doesn't restart a sequence that is running already.
static void StartLookingAt(Ref<DriftCar> lookTarget, Ref<ScriptedSequence> sequence) {
  sequence->Reset();
  SetLookTarget(*sequence, lookTarget);
  GameEngine::Instance()->SetScriptedSequence(sequence);
}

void TakedownSequenceSelector::PlayTakedown(const TakedownEvent& ev) {
  mLastWreck = BodyOf(ev.TargetCar);  // for the film after the race, even if this takedown isn't shown
  Ref<GameEngine> race = GameEngine::Instance();
  Ref<DriftCar> player = GameEngine::PlayerCar();
  const bool isByPlayer = player && ev.SourceCar == player;
  if (mActiveSequence || !isByPlayer || race->EngineState() != ENGINESTATE::running) return;
  if (ev.TargetCar && ev.SelfInflicted) return PlayDistant(ev.TargetCar);  // not used by the game yet

  // Certain targets have sequences of their own.
  const float now = Timers::GameTime();
  if (auto target = ev.TargetCar ? ev.TargetCar->object->Get<KovraEngine::TakedownOpponentData>() : nullptr) {
    if (target->TakedownSequenceOverride) return PlaySequence(target->TakedownSequenceOverride, ev);
    if (target->TargetType == TakedownTargetType::Special || target->TargetType == TakedownTargetType::Boss) {
      mLastMajorSequenceTime = now;
      return PlayRandom(m_SpecialTargetSequences, ev);
    }
  }

  // Major sequences interrupt the player's drive longer, so they are only shown from time to time.
  if (now - mLastMajorSequenceTime < m_MajorSequenceCooldown) return PlayRandom(m_MinorSequences, ev);
  mLastMajorSequenceTime = now;
  PlayRandom(m_MajorSequences, ev);
}

void TakedownSequenceSelector::PlayRandom(const Sequences& sequences, const TakedownEvent& ev) {
  const Ref<ScriptedSequence> sequence = RandomSequence(sequences);
  if (!sequence) return;
  if (sequence->isBesideTarget) SetLookTarget(*sequence, ev.TargetCar);
  PlaySequence(sequence, ev);
}

// Returns the middle between the two cars, relative to the source. If the target is out of the picture, returns the way that the
// source drives in half a second.
static Vector3 LookAtOffset(const DriftCar& source, const DriftCar& target, Ref<CarCamera> camera) {
  constexpr float minDistanceAhead = 2, maxDistanceAhead = 50;  // m from the source to the middle, in the camera's direction
  constexpr float lookAheadTime = .5f;                          // s
  const Transform& sourceTransform = *source.object->Transform();
  const Vector3 offset = (target.object->Transform()->Position() - sourceTransform.Position()) * .5f;
  const float middleAhead = camera ? engine::Dot(offset, camera->Camera()->object->Transform()->Forward()) : 0;
  if (middleAhead >= minDistanceAhead && middleAhead <= maxDistanceAhead) return offset;
  return engine::Normalized(DzMath::Horizontal(sourceTransform.Forward())) *
      (source.Handling()->VelocityMagnitude() * lookAheadTime);
}

// Starts the sequence. It looks at m_LookAtTarget, the point between both cars, unless PlayRandom has given it another target.
void TakedownSequenceSelector::PlaySequence(Ref<ScriptedSequence> sequence, const TakedownEvent& ev) {
  if (!sequence) return;
  sequence->Reset();
  mLookAtSequence = sequence;
  Ref<GameEngine> race = GameEngine::Instance();
  Ref<CarCamera> camera = race->Camera();
  mLookAtRelativeOffset = BodyOf(ev.TargetCar) ? LookAtOffset(*ev.SourceCar, *ev.TargetCar, camera) : engine::Vector3Zero;
  UpdateLookAt();
  race->SetScriptedSequence(sequence, {.forceReset = true});

  constexpr float takedownRumble = 40;  // see CarCamera::Rumble
  if (camera) {
    camera->Rumble(takedownRumble);
    camera->forceUpdate();
  }
  mActiveSequence = sequence;
}

// Plays a random sequence for a hit on another car. It doesn't become mActiveSequence, so that a takedown sequence can replace it
// at once.
void TakedownSequenceSelector::PlayHit(Ref<DriftCar> targetCar) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (targetCar->DidGetTakenDown || race->IsEndlessTakedownMode()) return;
  Ref<ScriptedSequence> sequence = RandomSequence(m_HitSequences);
  if (!sequence) return;
  StartLookingAt(targetCar, sequence);
  if (Ref<CarCamera> camera = race->Camera()) {
    camera->TakedownDamageHit();
    camera->forceUpdate();
  }
}

void TakedownSequenceSelector::EachFrame() {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race) return;
  if (mActiveSequence && race->CurrentScriptedSequence() != mActiveSequence) mActiveSequence = nullptr;
  // Game time restarts when the race is driven again.
  mLastMajorSequenceTime = std::min(mLastMajorSequenceTime, Timers::GameTime());
  if (!mLookAtSequence || race->EngineState() != ENGINESTATE::running) return;
  if (mLookAtSequence->IsPlaying()) UpdateLookAt();
  else mLookAtSequence = nullptr;
}

// Keeps the look-at point in front of walls. Once moved nearer, it stays there.
void TakedownSequenceSelector::UpdateLookAt() {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  if (!player || !m_LookAtTarget) return;
  constexpr int solidLayers = LayerMasks::Default | LayerMasks::EngineWall | LayerMasks::EngineGround;
  const Vector3 origin = player->object->Transform()->Position();
  const engine::RaycastHit hit = engine::Physics::Linecast(origin, origin + mLookAtRelativeOffset, solidLayers);
  constexpr float shareOfWay = .95f;  // to the wall
  if (hit) mLookAtRelativeOffset = (hit.point - origin) * shareOfWay;
  m_LookAtTarget->SetPosition(origin + mLookAtRelativeOffset);
}

// ---- not used by the game yet

void TakedownSequenceSelector::PlayDistant(Ref<DriftCar> targetCar) {
  constexpr float minDistance = 4;  // m; nearer crashes aren't shown
  if (engine::Distance(engine::PositionOf(*targetCar), GameEngine::CarPosition()) <= minDistance) return;
  const Ref<ScriptedSequence> sequence = RandomSequence(m_DistantSequences);
  if (!sequence) return;
  StartLookingAt(targetCar, sequence);
  if (Ref<CarCamera> camera = GameEngine::Instance()->Camera()) camera->forceUpdate();
  mActiveSequence = sequence;
}
