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
REGISTER(BeginsAnywhere);

// ---- selection of sequences

void HollywoodTimeSelector::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(m_IncludeInactive);
}
void HollywoodTimeSelector::AtCreation() {
  for (auto& child : object->Children())
    if (m_IncludeInactive || child->IsSwitchedOn())
      if (Ref<ScriptedSequence> sequence = child->Get<ScriptedSequence>()) mSequences.push_back(sequence);
}
Ref<ScriptedSequence> HollywoodTimeSelector::Select() {
  if (mSequences.empty()) return nullptr;
  const Ref<ScriptedSequence> selected = mSequences[mIndex % mSequences.size()];
  ++mIndex;
  return selected;
}

void BeginsAnywhere::AtCreation() {
  for (int turns = NonGameplayRandom().Range(0, std::max(int(object->Children().size()), 1)); turns > 0; --turns)
    object->Children().front()->SetAsLastSibling();
}

// ---- conditions

void HollywoodTime::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(multiCarJump);
  FIELD(massiveJump);
  FIELD(massiveJumps);
  FIELD(opponentDied);
  FIELD(opponentCivilianRampage);
  FIELD(massiveDrift);
  FIELD(nearMiss);
  FIELD(civilianSmash);
}

void HollywoodTime::EachFrame() {
  _secondsSinceHollywood += Timers::GameDT();
  if (_currentType != HOLLYWOOD_SEQUENCE_TYPE::massiveDrift || !massiveDrift || !GameEngine::PlayerCar()) return;
  const float drift = GameEngine::PlayerCar()->Handling()->DriftP();  // a long drift increases the effect
  massiveDrift->overallMagnitude = Clamp01(massiveDrift->overallMagnitude + drift * Timers::GameDT() * .5f);
}

bool HollywoodTime::TriggerCheck(const ScriptedSequence& seq) const {
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  Ref<LevelController> level = race ? race->Level() : nullptr;
  return level && RandomNorv::Value() >= seq.hollywoodTriggerChance * level->hollyWoodChanceMultiplier &&
      race->HasCollidableOpponents() && _secondsSinceHollywood >= level->hollyWoodRepetitionBuffer + 1 &&
      !race->CurrentScriptedSequence();
}

bool HollywoodTime::EnterHollywood(
    Ref<Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, float inMagnitude, float, float inBaseChance, bool bypassChecks) {
  Ref<GameEngine> race = GameEngine::Instance();
  Ref<LevelController> level = race->Level();
  if (!level->hollywoodEnabled) return false;
  float damping = 1;
  if (!bypassChecks) {
    const float secondsAfterCooldown = _secondsSinceHollywood - level->hollyWoodRepetitionBuffer;
    if (RandomNorv::Value() < level->hollyWoodChanceMultiplier * inBaseChance || secondsAfterCooldown < 1 ||
        race->CurrentScriptedSequence())
      return false;
    if (secondsAfterCooldown < 5) damping = .5f;
    else if (secondsAfterCooldown < 10) damping = .75f;
  }
  Ref<ScriptedSequence> sequence = PrepareSequence(inType, *focusObj);
  if (!sequence) return false;
  _currentType = inType;
  sequence->overallMagnitude = damping * inMagnitude;
  sequence->customLookTarget = focusObj;
  race->SetScriptedSequence(sequence);
  _secondsSinceHollywood = 0;
  return true;
}

Ref<ScriptedSequence> HollywoodTime::PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const Transform& focus) {
  switch (type) {
    case HOLLYWOOD_SEQUENCE_TYPE::multiCarJump: return multiCarJump;
    case HOLLYWOOD_SEQUENCE_TYPE::massiveJump:  // stored, since landing fades it out
      if (massiveJumps) massiveJump = massiveJumps->Select();
      return massiveJump;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentCivilianRampage: return opponentCivilianRampage;
    case HOLLYWOOD_SEQUENCE_TYPE::nearMiss: return nearMiss;
    case HOLLYWOOD_SEQUENCE_TYPE::civilianSmash: return civilianSmash;
    case HOLLYWOOD_SEQUENCE_TYPE::opponentDied:  // narrower field of view for distant wrecks
      if (opponentDied)
        opponentDied->cameraFOVAdjust =
            90 - .7f * Distance(focus.Position(), GameEngine::PlayerCar()->object->Transform()->Position());
      return opponentDied;
    case HOLLYWOOD_SEQUENCE_TYPE::massiveDrift:
      if (Ref<CarInput> input = focus.object->Get<CarInput>(); input && massiveDrift) {
        _easedDriftSteer += (input->CurrentSteer() - _easedDriftSteer) * Clamp01(Timers::GameDP() * .04f);
        // The camera moves to the outside of the bend.
        const engine::Vector3 right = focus.Right();
        massiveDrift->cameraDeviationPositionA = engine::Vector3(right.x * 1.25f, -1, right.z * 1.25f) * -_easedDriftSteer;
      }
      return massiveDrift;
  }
  return nullptr;
}

}  // namespace KovraEngine
