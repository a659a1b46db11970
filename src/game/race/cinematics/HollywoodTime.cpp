/*
 * Decides whether a slow-motion sequence may start and hands it to the race. EachFrame counts the
 * game time since the last one; EnterHollywood checks the level, chance and cooldown, picks a
 * sequence, scales its magnitude and sets it as the race's scripted sequence. While the race has
 * such a sequence, IsRefused turns down further requests, unless they bypass the checks.
 * TriggerCheck applies the same test without starting anything.
 */
#include "game/race/cinematics/HollywoodTime.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"

using engine::Ref, engine::Transform;

namespace KovraEngine {

REGISTER(HollywoodTime);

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

// ---- whether slow motion may start now

float HollywoodTime::SecondsAfterCooldown() const {
  return _secondsSinceHollywood - GameEngine::Instance()->Level()->hollyWoodRepetitionBuffer;
}

bool HollywoodTime::IsRefused(float refusalChance) const {
  const GameEngine& race = *GameEngine::Instance();
  // A higher value refuses more often: 0.3 with a multiplier of 2 refuses whenever the random
  // value is below 0.6. Both hollywoodTriggerChance and inBaseChance arrive here as refusalChance.
  const bool isRefusedByChance = RandomNorv::Value() < refusalChance * race.Level()->hollyWoodChanceMultiplier;
  // With a hollyWoodRepetitionBuffer of 20, requests are refused until 21 s have passed.
  const bool isTooEarly = SecondsAfterCooldown() < 1;
  return isRefusedByChance || isTooEarly || race.CurrentScriptedSequence();
}

bool HollywoodTime::TriggerCheck(const ScriptedSequence& seq) const {
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Race and level are tested first because IsRefused dereferences both.
  return race && race->Level() && !IsRefused(seq.hollywoodTriggerChance) && race->HasCollidableOpponents();
}

// ---- start

// Returns the strength of slow motion, which is weaker shortly after the cooldown.
static float StrengthAfterLast(float secondsAfterCooldown) {
  // With a buffer of 20, a start after 22 s gets .5, after 27 s .75, and from 30 s on full
  // strength.
  if (secondsAfterCooldown < 5) return .5f;
  if (secondsAfterCooldown < 10) return .75f;
  return 1;
}

bool HollywoodTime::EnterHollywood(Ref<Transform> focusObj, HOLLYWOOD_SEQUENCE_TYPE inType, const HollywoodOptions& options) {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (!race->Level() || !race->Level()->hollywoodEnabled) return false;
  if (!options.bypassChecks && IsRefused(options.inBaseChance)) return false;
  const Ref<ScriptedSequence> sequence = PrepareSequence(inType, *focusObj);
  if (!sequence) return false;

  // A request that bypasses the checks may come during the cooldown, where StrengthAfterLast would
  // return .5, so it gets full strength directly.
  const float strength = options.bypassChecks ? 1 : StrengthAfterLast(SecondsAfterCooldown());
  sequence->overallMagnitude = strength * options.inMagnitude;
  sequence->customLookTarget = focusObj;
  race->SetScriptedSequence(sequence);
  _currentType = inType;
  // Only a sequence that has started restarts the cooldown; a refused request leaves the counter
  // running.
  _secondsSinceHollywood = 0;
  return true;
}

Ref<ScriptedSequence> HollywoodTime::PrepareSequence(HOLLYWOOD_SEQUENCE_TYPE type, const Transform& focus) {
  if (type != HOLLYWOOD_SEQUENCE_TYPE::massiveJump) return PrepareOtherSequence(type, focus);  // not used by the game yet
  // If massiveJumps is set, its selection replaces massiveJump at each request; otherwise the
  // fixed one is used. A null result makes EnterHollywood return false.
  if (massiveJumps) massiveJump = massiveJumps->Select();
  return massiveJump;
}

}  // namespace KovraEngine
