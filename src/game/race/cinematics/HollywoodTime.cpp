#include "game/race/cinematics/HollywoodTime.h"
#include "core/NonGameplayRandom.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"

using engine::Ref, engine::Transform;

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

bool HollywoodTime::IsRefused(float refusalChance) const {
  constexpr float minPause = 1;  // s between the end of the minimum interval and the next sequence
  const float levelFactor = GameEngine::Instance()->Level()->hollyWoodChanceMultiplier;  // a larger factor means less slow motion
  return RandomNorv::Value() < refusalChance * levelFactor || SecondsAfterCooldown() < minPause ||
      GameEngine::Instance()->CurrentScriptedSequence();
}

bool HollywoodTime::TriggerCheck(const ScriptedSequence& seq) const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  return race && race->Level() && !IsRefused(seq.hollywoodTriggerChance) && race->HasCollidableOpponents();
}

// Returns the strength of slow motion: half of it in the first 5 s after the minimum interval, three quarters in the next 5 s.
static float StrengthAfterLast(float secondsAfterCooldown) {
  if (secondsAfterCooldown < 5) return .5f;
  return secondsAfterCooldown < 10 ? .75f : 1;
}

bool HollywoodTime::EnterHollywood(Ref<Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options) {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (!race->Level() || !race->Level()->hollywoodEnabled) return false;
  if (!options.bypassChecks && IsRefused(options.inBaseChance)) return false;
  const float strength = options.bypassChecks ? 1 : StrengthAfterLast(SecondsAfterCooldown());

  const Ref<ScriptedSequence> sequence = PrepareSequence(inType, *focusObj);
  if (!sequence) return false;
  _currentType = inType;
  sequence->overallMagnitude = strength * options.inMagnitude;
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

}  // namespace KovraEngine
