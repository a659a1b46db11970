// How targets drive ahead of the player. Speed-ups and slowdowns are parts of the speed modifier, which RivalLogic.h explains;
// their amounts are tuning values. Parity compares the target's car with the player's: -1 is much weaker, 1 much stronger.
#include "game/race/opponents/TakedownOpponentLogic.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/Ramp.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref;

namespace KovraEngine {

REGISTER(TakedownOpponentLogic);

static constexpr float stayAheadTime = 3;           // s at the start of the race
static constexpr float rivalComparisonPause = .2f;  // s
static constexpr float trackCheckDelay = 1;         // s from a target's creation to its first check for the end of the road

TakedownOpponentLogic::TakedownOpponentLogic() : _gameplayStayAheadBuffer(stayAheadTime) {}

void TakedownOpponentLogic::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(overshootStrength);
}

// Spreads the checks of the targets over different frames.
void TakedownOpponentLogic::RandomizeTimers() {
  _rivalComparisonTimer = RandomNorv::Value() * rivalComparisonPause;
  _numNodesAheadCheckTimer = RandomNorv::Value() * trackCheckDelay;
}

void TakedownOpponentLogic::ResetState() {
  _currentSpeedModification = 0;
  _groupSeparationVal = _groupSeparationValEased = 0;
  _playerOvershootSpeedUp = _overshootBuffer = 0;
  _isLowestRank = false;
  _gameplayStayAheadBuffer = stayAheadTime;
  RandomizeTimers();
}

bool TakedownOpponentLogic::DidEscape() const { return Car && Car->HasCompletedLap() && !Car->DidGetTakenDown && !Car->DidCrash; }

// The next target boosts only behind the player.
bool TakedownOpponentLogic::CanBoost() const { return Lead() <= (_isLowestRank ? -25 : 50); }

void TakedownOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !GameEngine::PlayerCar()) return;
  const float delta = Timers::GameDT();
  const float lead = Lead();
  ShortenEvasion();

  // The speed modifier approaches this target gradually.
  const float slowdown = SlowDownForPlayer(lead);
  const float spacing = KeepApartFromRivals(delta);
  const Escape escape = EscapeFromPlayer(lead);
  const float target = escape.modifier.value_or(slowdown + spacing);
  _currentSpeedModification += (Clamp(target, -1, 1) - _currentSpeedModification) * Timers::Frac10();

  // The following rules can change the speed modifier without smoothing.
  _playerOvershootSpeedUp = escape.speedUp;
  if (escape.boosts) Boost(.5f);
  const bool isAheadAgain = escape.speedUp <= 0 && _overshootBuffer > 0;
  if (isAheadAgain) _currentSpeedModification = std::min(_currentSpeedModification, 0.f);
  const float extraSpeed = ExtraSpeed(delta);
  const float minModifier = std::max(escape.speedUp, Evade(lead));
  if (minModifier > 0) _currentSpeedModification = std::max(_currentSpeedModification, minModifier);
  StayAhead(lead, delta);
  KeepWithinReach(lead);

  RemindToBrake(lead);
  if (CanReappear(lead)) ReappearAhead();
  Car->Handling()->ApplySpeedModifiers(_currentSpeedModification, {.extraSpeedBoost = extraSpeed});

  // At the end of the road, the target stops: this second call replaces the speed modifier of the first one, and adds its own
  // braking force.
  constexpr float fullBraking = -2;  // below the lowest modifier, so it is the strongest braking
  _numNodesAheadCheckTimer += delta;
  if (_numNodesAheadCheckTimer > trackCheckDelay && IsAtEndOfTrack()) Car->Handling()->ApplySpeedModifiers(fullBraking);
}

// ---- rules that the modifier follows gradually

float TakedownOpponentLogic::SlowDownForPlayer(float lead) const {
  if (!AllowSlowdownForPlayer) return 0;
  const float parity = Car->AIParityValue;
  const float timer = Car->takedownEvasionTimer;  // s; becomes negative after the evasion
  float change = 0;
  if (timer < 15) change -= Ramp{.from = 125, .length = 100}.Evaluate(lead) * (1 - parity);  // far ahead of the player
  if (!_isLowestRank || lead <= 0 || timer >= 5) return change;

  // The next target slows down further, and more so if its car is weaker than the player's.
  const float distanceFactor = Clamp(lead / 150, .2f, 2);
  const float parityFactor = 5 * parity;
  const bool isStronger = parity > 0;
  change -= 1.5f * (isStronger ? distanceFactor / (parityFactor + 1) : distanceFactor * (1 - parityFactor));

  // The longer the chase, the more the next target slows down.
  if (timer < -30 && parity < .18f) change -= .04f;
  if (timer < -60 && parity < .05f) change -= .04f;
  if (timer < -90 && parity < 0) change -= .08f;
  return change;
}

// Speeds the target up while others follow closely, so that the targets don't drive in a bunch. The separation rises with each
// check, and fades in between; the speed modifier follows it smoothly.
float TakedownOpponentLogic::KeepApartFromRivals(float delta) {
  _groupSeparationVal *= 1 - Timers::Frac10() * .2f;
  _rivalComparisonTimer += delta;
  if (_rivalComparisonTimer > rivalComparisonPause) {
    _rivalComparisonTimer = 0;
    CompareWithRivals();
  }
  _groupSeparationValEased += (.5f * _groupSeparationVal - _groupSeparationValEased) * Timers::Frac5();
  return _groupSeparationValEased * 3;
}

void TakedownOpponentLogic::CompareWithRivals() {
  constexpr float range = 75;  // m
  _isLowestRank = true;
  const float ownProgress = Car->TrackProgressVal();
  const float playerProgress = GameEngine::PlayerCar()->TrackProgressVal();
  const Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;

  for (const Ref<DriftCar>& rival : cars->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car || rival->DidGetTakenDown || rival->DidCrash) continue;
    const float progress = rival->TrackProgressVal();
    if (progress >= ownProgress) continue;  // only rivals behind this car count
    if (progress > playerProgress) _isLowestRank = false;
    const float closeness = ClosenessTo(*rival, range);
    if (closeness > 0) AdjustGroupSeparationVal(closeness * .2f);
  }
}

void TakedownOpponentLogic::AdjustGroupSeparationVal(float change) {
  _groupSeparationVal = Clamp(_groupSeparationVal + change, -1, 1);
}

// ---- rules that take effect at once

// Shortens the evasion of the next target, and of all targets while the player is in fury mode. Times are in s.
void TakedownOpponentLogic::ShortenEvasion() {
  const bool isNextTarget = AllowSlowdownForPlayer && _isLowestRank;
  float& timer = Car->takedownEvasionTimer;
  if (isNextTarget && GameEngine::Instance()->TimeElapsed() > 30) timer = std::min(timer, 5.f);
  Car->takedownEvasionTimerDepletionMultiplier = isNextTarget ? 1.5f : 1;
  if (GameEngine::PlayerCar()->IsInFuryMode()) timer = std::min(timer, 10.f);
}

// A target stays out of reach until its evasion timer has run out. The modifier is lower for close targets, so that a player who
// gets close can catch them, unless the target's evasion strength is high.
float TakedownOpponentLogic::Evade(float lead) const {
  constexpr float maxLead = 75;    // m
  constexpr float fadingTime = 5;  // s before the end of the evasion, in which it weakens
  const float timer = Car->takedownEvasionTimer;
  const float strength = Car->takedownEvasionStrength;
  if (lead >= maxLead || timer <= 0) return 0;

  const float leadShare = Clamp01(lead / maxLead);
  const float distanceFactor = leadShare + (1 - leadShare) * strength;
  const float distanceWeight = distanceFactor + 2 * distanceFactor * distanceFactor;  // rises steeply, up to 3 at maxLead
  const float parityFactor = Clamp01(5 * Car->AIParityValue) * .5f + .5f;  // .5 for cars no better than the player's, up to 1
  return distanceWeight * Clamp01(timer / fadingTime) * .66f * parityFactor * strength;
}

// Keeps all targets out of reach at the start.
void TakedownOpponentLogic::StayAhead(float lead, float delta) {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::loading) return;  // a boost would be audible during the loading screen
  const bool isAtStart = race->EngineState() == ENGINESTATE::raceIntro || _gameplayStayAheadBuffer > 0;
  if (!isAtStart) return;

  const float distance = engine::Distance(PositionOf(*Car), PositionOf(*GameEngine::PlayerCar()));
  if (distance < 60) _currentSpeedModification += 1 - distance / 65;
  if (distance < 30) {
    _currentSpeedModification += .33f;
    Boost(.5f);
  }
  if (lead < 0) {
    _currentSpeedModification += .5f;
    Boost(1);
  }
  if (race->IsCarEngineEnabled() && race->EngineState() == ENGINESTATE::running)
    _gameplayStayAheadBuffer = std::max(_gameplayStayAheadBuffer - delta, 0.f);
}

// The further ahead a target is, the lower its speed limit.
void TakedownOpponentLogic::KeepWithinReach(float lead) {
  float& modifier = _currentSpeedModification;
  const bool isNextWithNormalCar = _isLowestRank && Car->AIParityValue < .1f;
  if (isNextWithNormalCar && lead > 10) modifier = std::min(modifier, 0.f);
  if (lead > 150) modifier = std::min(modifier, .25f);
  if (lead > 250 && modifier >= 0) modifier = -1;
}

bool TakedownOpponentLogic::IsAtEndOfTrack() const {
  constexpr int minNodesAhead = 3;
  Ref<AISteeringNode> node = Navigator ? Navigator->NearestNode() : nullptr;
  if (!node) return false;
  for (int i = 0; i < minNodesAhead; ++i) {
    node = node->nextNode;
    if (!node) return true;
  }
  return false;
}

}  // namespace KovraEngine
