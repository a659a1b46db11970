#include "game/race/cinematics/HollywoodTime.h"
#include "core/NonGameplayRandom.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/physics/CarInput.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp01, engine::Distance, engine::Ref, engine::Transform;

namespace KovraEngine {

REGISTER(HollywoodTime);
REGISTER(HollywoodTimeSelector);

// ---- selection of sequences

void HollywoodTimeSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(startsAtRandom);
  FIELD(m_IncludeInactive);
}

void HollywoodTimeSelector::AtCreation() {
  for (auto& child : object->Children()) {
    const Ref<ScriptedSequence> sequence = child->Get<ScriptedSequence>();
    if (sequence && (m_IncludeInactive || child->IsSwitchedOn())) mSequences.push_back(sequence);
  }
  if (startsAtRandom && !mSequences.empty()) mIndex = size_t(NonGameplayRandom().Range(0, int(mSequences.size())));
}

Ref<ScriptedSequence> HollywoodTimeSelector::Select() {
  if (mSequences.empty()) return nullptr;
  const Ref<ScriptedSequence> selected = mSequences[mIndex];
  mIndex = (mIndex + 1) % mSequences.size();
  return selected;
}

// ---- slow motion

void HollywoodTime::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(massiveJump);
  FIELD(massiveJumps);

  // ---- not used by the game yet
  FIELD(multiCarJump);
  FIELD(opponentDied);
  FIELD(opponentCivilianRampage);
  FIELD(massiveDrift);
  FIELD(nearMiss);
  FIELD(civilianSmash);
}

void HollywoodTime::EachFrame() {
  _secondsSinceHollywood += Timers::GameDT();
  StrengthenDriftEffect();  // not used by the game yet
}

float HollywoodTime::SecondsAfterCooldown() const {
  return _secondsSinceHollywood - GameEngine::Instance()->Level()->hollyWoodRepetitionBuffer;
}

bool HollywoodTime::IsRefused(float chance) const {
  constexpr float minPause = 1;  // s that must pass between the end of the cooldown and the next sequence
  const float levelFactor = GameEngine::Instance()->Level()->hollyWoodChanceMultiplier;
  return RandomNorv::Value() < chance * levelFactor || SecondsAfterCooldown() < minPause ||
      GameEngine::Instance()->CurrentScriptedSequence();
}

bool HollywoodTime::TriggerCheck(const ScriptedSequence& seq) const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() && !IsRefused(seq.hollywoodTriggerChance) && race->HasCollidableOpponents();
}

// Returns the strength of slow motion, which is weaker shortly after the last one.
static float DampingAfterLast(float secondsAfterCooldown) {
  if (secondsAfterCooldown < 5) return .5f;
  return secondsAfterCooldown < 10 ? .75f : 1;
}

bool HollywoodTime::EnterHollywood(Ref<Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options) {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (!race->Level()->hollywoodEnabled) return false;
  if (!options.bypassChecks && IsRefused(options.inBaseChance)) return false;
  const float damping = options.bypassChecks ? 1 : DampingAfterLast(SecondsAfterCooldown());

  const Ref<ScriptedSequence> sequence = PrepareSequence(inType, *focusObj);
  if (!sequence) return false;
  _currentType = inType;
  sequence->overallMagnitude = damping * options.inMagnitude;
  sequence->customLookTarget = focusObj;
  race->SetScriptedSequence(sequence);
  _secondsSinceHollywood = 0;
  return true;
}

Ref<ScriptedSequence> HollywoodTime::PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const Transform& focus) {
  if (type != HOLLYWOOD_SEQUENCE_TYPE::massiveJump) return PrepareOtherSequence(type, focus);  // not used by the game yet
  if (massiveJumps) massiveJump = massiveJumps->Select();  // stored, since the car's landing fades it out
  return massiveJump;
}

// ---- moments that start no slow motion yet

Ref<ScriptedSequence> HollywoodTime::PrepareOtherSequence(HOLLYWOOD_SEQUENCE_TYPE type, const Transform& focus) {
  switch (type) {
    case HOLLYWOOD_SEQUENCE_TYPE::multiCarJump: return multiCarJump;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentCivilianRampage: return opponentCivilianRampage;
    case HOLLYWOOD_SEQUENCE_TYPE::nearMiss: return nearMiss;
    case HOLLYWOOD_SEQUENCE_TYPE::civilianSmash: return civilianSmash;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentDied:
      if (opponentDied) ZoomToWreck(focus);
      return opponentDied;
    case HOLLYWOOD_SEQUENCE_TYPE::massiveDrift:
      if (massiveDrift) MoveOutOfBend(focus);
      return massiveDrift;
    default: return nullptr;
  }
}

// Narrows the field of view for distant wrecks.
void HollywoodTime::ZoomToWreck(const Transform& wreck) {
  constexpr float fieldOfView = 90;           // degrees, for a wreck beside the player
  constexpr float narrowingByDistance = .7f;  // degrees by which each metre of distance narrows the view
  const float distance = Distance(wreck.Position(), GameEngine::PlayerCar()->object->Transform()->Position());
  opponentDied->cameraFOVAdjust = fieldOfView - narrowingByDistance * distance;
}

// Moves the camera to the outside of the bend through which the car drifts.
void HollywoodTime::MoveOutOfBend(const Transform& car) {
  constexpr float easing = .04f;       // share of the difference in a frame of 1/60 s
  constexpr float sideOffset = 1.25f;  // m by which the camera moves aside when the car steers fully
  const Ref<CarInput> input = car.object->Get<CarInput>();
  if (!input) return;
  _easedDriftSteer += (input->CurrentSteer() - _easedDriftSteer) * Clamp01(Timers::GameDP() * easing);
  const engine::Vector3 right = car.Right();
  massiveDrift->cameraDeviationPositionA = engine::Vector3(right.x * sideOffset, -1, right.z * sideOffset) * -_easedDriftSteer;
}

// A long drift increases the effect.
void HollywoodTime::StrengthenDriftEffect() {
  if (_currentType != HOLLYWOOD_SEQUENCE_TYPE::massiveDrift || !massiveDrift || !GameEngine::PlayerCar()) return;
  const float drift = GameEngine::PlayerCar()->Handling()->DriftP();
  massiveDrift->overallMagnitude = Clamp01(massiveDrift->overallMagnitude + drift * Timers::GameDT() * .5f);
}

}  // namespace KovraEngine
