#include "game/race/opponents/TakedownOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/TakedownTargetTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TakedownOpponentLogic);

static constexpr TakedownTargetTuning targetTuning;

TakedownOpponentLogic::TakedownOpponentLogic() : _gameplayStayAheadBuffer(targetTuning.stayingAhead.seconds) {}

void TakedownOpponentLogic::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(overshootStrength);
}

// Spreads the checks of the targets over different frames.
void TakedownOpponentLogic::RandomizeTimers() {
  _rivalComparisonTimer = RandomNorv::Value() * targetTuning.spacing.interval;
  _numNodesAheadCheckTimer = RandomNorv::Value() * targetTuning.trackCheckDelay;
}

void TakedownOpponentLogic::ResetState() {
  _currentSpeedModification = 0;
  _groupSeparationVal = _groupSeparationValEased = 0;
  _playerOvershootSpeedUp = _overshootBuffer = 0;
  _isLowestRank = false;
  _gameplayStayAheadBuffer = targetTuning.stayingAhead.seconds;
  RandomizeTimers();
}

bool TakedownOpponentLogic::DidEscape() const { return Car && Car->HasCompletedLap() && !Car->DidGetTakenDown && !Car->DidCrash; }

bool TakedownOpponentLogic::CanBoost() const {
  return Lead() <= (_isLowestRank ? targetTuning.nextBoostMaxLead : targetTuning.boostMaxLead);
}

void TakedownOpponentLogic::AdjustGroupSeparationVal(float change) {
  _groupSeparationVal = Clamp(_groupSeparationVal + change, -1, 1);
}

void TakedownOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !GameEngine::PlayerCar()) return;
  const float delta = Timers::GameDT(), lead = Lead();
  ShortenEvasion();

  // The speed modifier approaches this target gradually.
  const float slowdown = SlowDownForPlayer(lead);
  const float spacing = KeepApartFromRivals(delta);
  const float target = SpeedUpWhenOvertaken(lead, slowdown + spacing);
  _currentSpeedModification += (Clamp(target, -1, 1) - _currentSpeedModification) * Timers::Frac10();

  // The following rules can change the speed modifier without smoothing.
  if (_playerOvershootSpeedUp > 0) _currentSpeedModification = std::max(_currentSpeedModification, _playerOvershootSpeedUp);
  const bool isAheadAgain = _playerOvershootSpeedUp <= 0 && _overshootBuffer > 0;
  if (isAheadAgain) _currentSpeedModification = std::min(_currentSpeedModification, 0.f);
  const float extraSpeed = ExtraSpeed(delta);
  const float evasion = Evade(lead);
  if (evasion > 0) _currentSpeedModification = std::max(_currentSpeedModification, evasion);
  StayAhead(lead, delta);
  KeepWithinReach(lead);

  RemindToBrake(lead);
  ReappearAhead(lead);
  Car->Handling()->ApplySpeedModifiers(_currentSpeedModification, {.extraSpeedBoost = extraSpeed});

  // At the end of the road, this second call replaces the speed modifier of the first one, and adds its own braking force.
  _numNodesAheadCheckTimer += delta;
  if (_numNodesAheadCheckTimer > targetTuning.trackCheckDelay && IsAtEndOfTrack())
    Car->Handling()->ApplySpeedModifiers(targetTuning.modifierAtEndOfTrack);
}

// Shortens the evasion of the next target, and of all targets while the player is in fury mode.
void TakedownOpponentLogic::ShortenEvasion() {
  const auto& tuning = targetTuning.evading;
  const bool isNextTarget = AllowSlowdownForPlayer && _isLowestRank;
  float& timer = Car->takedownEvasionTimer;
  if (isNextTarget && GameEngine::Instance()->TimeElapsed() > tuning.patience) timer = std::min(timer, tuning.nextMaxSeconds);
  Car->takedownEvasionTimerDepletionMultiplier = isNextTarget ? tuning.nextTimerRate : 1;
  if (GameEngine::PlayerCar()->IsInFuryMode()) timer = std::min(timer, tuning.furyMaxSeconds);
}

float TakedownOpponentLogic::SlowDownForPlayer(float lead) const {
  if (!AllowSlowdownForPlayer) return 0;
  const auto& tuning = targetTuning.waiting;
  const float parity = Car->AIParityValue, timer = Car->takedownEvasionTimer;
  float change = 0;
  if (timer < tuning.maxEvasion) change -= tuning.farLead.Evaluate(lead) * (1 - parity);
  if (!_isLowestRank || lead <= 0 || timer >= tuning.nextMaxEvasion) return change;

  // The next target slows down further, and more so if its car is weaker than the player's.
  const float distanceFactor = Clamp(lead / tuning.nextLead, tuning.nextMin, tuning.nextMax);
  const float parityFactor = tuning.nextPerParity * parity;
  const bool isStronger = parity > 0;
  change -= tuning.next * (isStronger ? distanceFactor / (parityFactor + 1) : distanceFactor * (1 - parityFactor));

  // The longer the chase, the more the target slows down.
  for (const auto& [evasion, maxParity, amount] : tuning.longWait)
    if (timer < evasion && parity < maxParity) change -= amount;
  return change;
}

// ---- other targets

// Speeds the target up while others follow closely. The separation rises with each check, and fades in between; the speed modifier
// follows it smoothly.
float TakedownOpponentLogic::KeepApartFromRivals(float delta) {
  const auto& tuning = targetTuning.spacing;
  _groupSeparationVal *= 1 - Timers::Frac10() * tuning.fadeRate;
  _rivalComparisonTimer += delta;
  if (_rivalComparisonTimer > tuning.interval) {
    _rivalComparisonTimer = 0;
    CompareWithRivals();
  }
  const float easingTarget = .5f * _groupSeparationVal;  // the eased value settles at half of the current one
  _groupSeparationValEased += (easingTarget - _groupSeparationValEased) * Timers::Frac5();
  return _groupSeparationValEased * tuning.amount;
}

void TakedownOpponentLogic::CompareWithRivals() {
  _isLowestRank = true;
  const float ownProgress = Car->TrackProgressVal(), playerProgress = GameEngine::PlayerCar()->TrackProgressVal();
  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;

  for (const Ref<DriftCar>& rival : cars->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car || rival->DidGetTakenDown || rival->DidCrash) continue;
    const float progress = rival->TrackProgressVal();
    if (progress >= ownProgress) continue;  // only rivals behind this car count
    if (progress > playerProgress) _isLowestRank = false;
    const float closeness = ClosenessTo(*rival, targetTuning.spacing.range);
    if (closeness > 0) AdjustGroupSeparationVal(closeness * targetTuning.spacing.perRival);
  }
}

// ---- when the player has overtaken

// Returns the angle in radians between the direction in which the player drives and that to the position. 0: straight ahead.
static float AngleFromCourse(const DriftCar& player, Vector3 position) {
  const Vector3 velocity = player.Handling()->velocity();
  const float course = DzMath::vectorRadians(velocity.x, velocity.z);
  const float direction = DzMath::getXZVec3DiffRadians(PositionOf(player), position);
  return std::abs(DzMath::getShortestAngleDiff(course, direction));
}

// Returns the way from the target's future position to the player's. It points forwards if the player is about to get past.
static Vector3 OvertakingOffset(const DriftCar& player, const DriftCar& target) {
  const auto& tuning = targetTuning.overtaken;
  const Vector3 futurePlayerPosition = PositionOf(player) + player.Handling()->velocity() * tuning.playerLookAheadTime;
  const Vector3 futureTargetPosition = PositionOf(target) + target.Handling()->velocity() * tuning.ownLookAheadTime;
  return futurePlayerPosition - futureTargetPosition;
}

// Returns the new speed modifier of a target that is level with the player or behind. The further the target has fallen back, the
// faster it gets. Also sets _playerOvershootSpeedUp, which ExtraSpeed uses.
float TakedownOpponentLogic::SpeedUpWhenOvertaken(float lead, float modifier) {
  _playerOvershootSpeedUp = 0;
  if (lead > 0) return modifier;
  const auto& tuning = targetTuning.overtaken;
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 overtakingOffset = OvertakingOffset(player, *Car);
  const float angle = AngleFromCourse(player, PositionOf(*Car));

  const bool isBeside = angle > tuning.besideMinAngle && Dot(overtakingOffset, player.Handling()->velocity()) > 0;
  if (isBeside) {
    const float squaredDistance = engine::SqrMagnitude(PositionOf(*Car) - PositionOf(player));
    const float proximity = 1 - Clamp01(squaredDistance / (tuning.besideRange * tuning.besideRange));
    _playerOvershootSpeedUp = proximity * proximity;
    modifier = tuning.besideModifier;
  }
  const bool isBehind = angle > tuning.behindMinAngle && Dot(overtakingOffset, player.object->Transform()->Forward()) > 0;
  if (isBehind) {
    _playerOvershootSpeedUp += 1;
    Boost(tuning.boostLevel);
    modifier = tuning.behindModifier;
  }

  const bool isWellBehind = lead < -tuning.wellBehind;
  if (!isWellBehind) return modifier;
  Boost(tuning.boostLevel);
  _playerOvershootSpeedUp += Clamp01(-lead / tuning.wellBehind);
  for (const auto& [distance, amount] : tuning.furtherBehind)
    if (-lead > distance) _playerOvershootSpeedUp += amount;
  return 1;
}

// Returns the additional push for a target that the player has overtaken. Once the target is ahead again, the push fades out.
float TakedownOpponentLogic::ExtraSpeed(float delta) {
  const auto& tuning = targetTuning.overtaken;
  if (_playerOvershootSpeedUp > 0) {
    const float extra = _playerOvershootSpeedUp * tuning.extraSpeed * overshootStrength;
    _overshootBuffer = Clamp(extra, 0, tuning.maxAfterTime);  // the faster the target was, the longer it stays faster
    return extra;
  }
  if (_overshootBuffer <= 0) return 0;
  _overshootBuffer -= delta;
  return std::max(_overshootBuffer, 0.f) * tuning.extraSpeedAfter;
}

// ---- distance to the player

// Returns the speed modifier with which a target stays out of reach until its evasion timer has run out. The modifier is lower for
// close targets, so that a player who gets close can catch them, unless the target's evasion strength is high.
float TakedownOpponentLogic::Evade(float lead) const {
  const auto& tuning = targetTuning.evading;
  const float timer = Car->takedownEvasionTimer, strength = Car->takedownEvasionStrength;
  if (lead >= tuning.maxLead || timer <= 0) return 0;

  const float leadShare = Clamp01(lead / tuning.maxLead);
  const float distanceFactor = leadShare + (1 - leadShare) * strength;
  const float distanceWeight = distanceFactor + 2 * distanceFactor * distanceFactor;  // rises steeply, up to 3 at maxLead
  // The factor is .5 for cars no better than the player's, and up to 1 for better ones.
  const float parityFactor = Clamp01(tuning.perParity * Car->AIParityValue) * .5f + .5f;
  const float fading = Clamp01(timer / tuning.fadeRange);
  return distanceWeight * fading * tuning.amount * parityFactor * strength;
}

// Keeps all targets out of reach at the start.
void TakedownOpponentLogic::StayAhead(float lead, float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::loading) return;  // a boost would be audible during the loading screen
  const bool isAtStart = race->EngineState() == ENGINESTATE::raceIntro || _gameplayStayAheadBuffer > 0;
  if (!isAtStart) return;

  const auto& tuning = targetTuning.stayingAhead;
  const float distance = engine::Distance(PositionOf(*Car), PositionOf(*GameEngine::PlayerCar()));
  if (distance < tuning.range) _currentSpeedModification += 1 - distance / tuning.fadeRange;
  if (distance < tuning.closeRange) {
    _currentSpeedModification += tuning.closeAmount;
    Boost(tuning.closeBoostLevel);
  }
  if (lead < 0) {
    _currentSpeedModification += tuning.behindAmount;
    Boost(tuning.behindBoostLevel);
  }
  if (race->IsCarEngineEnabled() && race->EngineState() == ENGINESTATE::running)
    _gameplayStayAheadBuffer = std::max(_gameplayStayAheadBuffer - delta, 0.f);
}

void TakedownOpponentLogic::KeepWithinReach(float lead) {
  const auto& tuning = targetTuning.reach;
  float& modifier = _currentSpeedModification;
  const bool isNextWithNormalCar = _isLowestRank && Car->AIParityValue < tuning.nextMaxParity;
  if (isNextWithNormalCar && lead > tuning.nextLead) modifier = std::min(modifier, 0.f);
  if (lead > tuning.farLead) modifier = std::min(modifier, tuning.farMaxSpeed);
  if (lead > tuning.lostLead && modifier >= 0) modifier = -1;
}

// ---- targets that are left behind

void TakedownOpponentLogic::ReappearAhead(float lead) {
  const Ref<GameEngine> race = GameEngine::Instance();
  const Ref<LevelController> level = race->Level();
  const bool canReappear = race->EngineState() == ENGINESTATE::running && level && level->IsEndless();
  if (!canReappear || lead > targetTuning.lost.lead || !AllowSlowdownForPlayer) return;
  // Bosses are placed by their controller, and targets of endless races by EndlessTakedownLogic.
  const Ref<TakedownOpponentData> targetData = Car->object->Get<TakedownOpponentData>();
  const bool isBoss = targetData && targetData->TargetType == TakedownTargetType::Boss;
  if (race->IsEndlessTakedownMode() || isBoss) return;

  const Ref<AISteering> playerNavigator = GameEngine::PlayerCar()->Navigator();
  AISteering::AheadPointData pointAhead;
  float groundHeight;  // not used, since ReappearAt places the car on the ground: this only checks that there is ground
  if (playerNavigator && playerNavigator->TryFindPointAheadOnSteeringPath(targetTuning.lost.ahead, pointAhead) &&
      level->TryGetGroundHeightAt(pointAhead.Position, groundHeight, {.heightOffset = 5}))
    ReappearAt(pointAhead.Position, engine::LookRotation(pointAhead.Forward));
}

void TakedownOpponentLogic::ReappearAt(Vector3 position, engine::Quaternion rotation) {
  Car->object->Transform()->SetPositionAndRotation(position, rotation);
  Car->object->SetActive(true);
  Car->vehicle->ResetCrash();
  Car->DidFallThroughLevel = false;
  if (Navigator) Navigator->ResetLTP();
  Car->collectInitialSteeringNodes();
  Car->Handling()->SnapToGround(/*castDist=*/100);
  Car->Handling()->Reset(/*speedRatio=*/.25f);
}

// Reminds a player who has overtaken all targets that the car has brakes. Each player is reminded only once.
void TakedownOpponentLogic::RemindToBrake(float lead) const {
  const Ref<GameEngine> race = GameEngine::Instance();
  const bool isOvertaken = lead <= targetTuning.overtaken.reminderLead;
  if (!isOvertaken || !AllowSlowdownForPlayer || UserTutorialData::HasSeenBrakeHint()) return;
  if (race->EngineState() != ENGINESTATE::running || race->CurrentScriptedSequence()) return;
  const float playerProgress = GameEngine::PlayerCar()->TrackProgressVal();
  const auto isInFront = [&](const Ref<DriftCar>& rival) {
    return rival && !rival->IsDead() && rival->TrackProgressVal() > playerProgress;
  };
  if (std::ranges::any_of(race->CarManager()->GetRivalCarsNonAlloc(), isInFront)) return;
  UserTutorialData::SetBrakeHintSeen();
  race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::brake_reminder});
}

bool TakedownOpponentLogic::IsAtEndOfTrack() const {
  Ref<AISteeringNode> node = Navigator ? Navigator->NearestNode() : nullptr;
  if (!node) return false;
  constexpr int minNodesAhead = 3;
  for (int i = 0; i < minNodesAhead; ++i) {
    node = node->nextNode;
    if (!node) return true;
  }
  return false;
}

}  // namespace KovraEngine
