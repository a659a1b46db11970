#include "game/race/opponents/TakedownOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/UserTutorialData.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RivalTuning.h"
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

void TakedownOpponentLogic::DrawTimers() {
  _rivalComparisonTimer = RandomNorv::Value() * targetTuning.spacing.interval;
  _numNodesAheadCheckTimer = RandomNorv::Value() * targetTuning.trackCheckDelay;
}
void TakedownOpponentLogic::ResetState() {
  _currentSpeedModification = _groupSeparationVal = _groupSeparationValEased = _playerOvershootSpeedUp = _overshootBuffer = 0;
  _isLowestRank = false;
  _gameplayStayAheadBuffer = targetTuning.stayingAhead.seconds;
  DrawTimers();
}

bool TakedownOpponentLogic::DidEscape() const { return Car && Car->HasCompletedLap() && !Car->DidGetTakenDown && !Car->DidCrash; }
bool TakedownOpponentLogic::CanBoost() const {
  const float lead = Lead();
  return !(_isLowestRank && lead > targetTuning.nextBoostMaxLead) && lead <= targetTuning.boostMaxLead;
}
void TakedownOpponentLogic::AdjustGroupSeparationVal(float by) { _groupSeparationVal = Clamp(_groupSeparationVal + by, -1, 1); }

void TakedownOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !GameEngine::PlayerCar()) return;
  const float delta = Timers::GameDT(), lead = Lead();
  ShortenEvasion();
  const float slower = SlowForPlayer(lead), apart = KeepFromRivals(delta);
  const float wanted = SpeedPastPlayer(lead, slower + apart);
  float& speed = _currentSpeedModification;
  speed += (Clamp(wanted, -1, 1) - speed) * Timers::Frac10();
  if (_playerOvershootSpeedUp > 0) speed = std::max(speed, _playerOvershootSpeedUp);
  const float extra = ExtraSpeed(delta);
  if (const float evasion = Evade(lead); evasion > 0) speed = std::max(speed, evasion);
  StayAhead(lead, delta);
  KeepWithinReach(lead);
  RemindToBrake(lead);
  ComeInAgain(lead);
  Car->Handling()->ApplySpeedModifiers(speed, 1, extra);

  _numNodesAheadCheckTimer += delta;
  if (_numNodesAheadCheckTimer > targetTuning.trackCheckDelay && IsAtEndOfTrack())
    Car->Handling()->ApplySpeedModifiers(targetTuning.speedAtEndOfTrack, 1, 0);
}

// Shortens the evasion of the next target, and of all targets while the player is in fury mode.
void TakedownOpponentLogic::ShortenEvasion() {
  const auto& tuning = targetTuning.evading;
  const bool next = AllowSlowdownForPlayer && _isLowestRank;
  float& timer = Car->takedownEvasionTimer;
  if (next && GameEngine::Instance()->TimeElapsed() > tuning.patience) timer = std::min(timer, tuning.nextMaxSeconds);
  Car->takedownEvasionTimerDepletionMultiplier = next ? tuning.nextPace : 1;
  if (GameEngine::PlayerCar()->IsInFuryMode()) timer = std::min(timer, tuning.furyMaxSeconds);
}

float TakedownOpponentLogic::SlowForPlayer(float lead) const {
  if (!AllowSlowdownForPlayer) return 0;
  const auto& tuning = targetTuning.waiting;
  const float parity = Car->AIParityValue, timer = Car->takedownEvasionTimer;
  float speed = 0;
  if (timer < tuning.maxEvasion) speed -= tuning.farLead.At(lead) * (1 - parity);
  if (!_isLowestRank || lead <= 0 || timer >= tuning.nextMaxEvasion) return speed;
  const float far = Clamp(lead / tuning.nextLead, tuning.nextMin, tuning.nextMax), gap = tuning.nextPerParity * parity;
  speed -= tuning.next * (parity > 0 ? far / (gap + 1) : far * (1 - gap));
  for (const auto& [evasion, maxParity, more] : tuning.longWait)
    if (timer < evasion && parity < maxParity) speed -= more;
  return speed;
}

float TakedownOpponentLogic::KeepFromRivals(float delta) {
  const auto& tuning = targetTuning.spacing;
  _groupSeparationVal *= 1 - Timers::Frac10() * tuning.fading;
  _rivalComparisonTimer += delta;
  if (_rivalComparisonTimer > tuning.interval) {
    _rivalComparisonTimer = 0;
    CompareWithRivals();
  }
  _groupSeparationValEased += (.5f * _groupSeparationVal - _groupSeparationValEased) * Timers::Frac5();
  return _groupSeparationValEased * tuning.amount;
}

void TakedownOpponentLogic::CompareWithRivals() {
  _isLowestRank = true;
  const float own = Car->TrackProgressVal(), players = GameEngine::PlayerCar()->TrackProgressVal();
  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;
  for (const Ref<DriftCar>& rival : cars->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car || rival->DidGetTakenDown || rival->DidCrash) continue;
    const float progress = rival->TrackProgressVal();
    if (progress >= own) continue;
    if (progress > players) _isLowestRank = false;
    const float closeness = ClosenessTo(*rival, targetTuning.spacing.range);
    if (closeness > 0) AdjustGroupSeparationVal(closeness * targetTuning.spacing.perRival);
  }
}

// Speeds the target up when the player is level or ahead, more the further the player's extrapolated way leads past its own.
// Returns the wanted speed modifier.
float TakedownOpponentLogic::SpeedPastPlayer(float lead, float speed) {
  _playerOvershootSpeedUp = 0;
  if (lead > 0) return speed;
  const auto& tuning = targetTuning.overtaken;
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 here = PlaceOf(*Car), there = PlaceOf(player), way = player.Handling()->velocity();
  const Vector3 past = there + way * tuning.playersSeconds - (here + Car->Handling()->velocity() * tuning.ownSeconds);
  const float aside =
      std::abs(DzMath::getShortestAngleDiff(DzMath::vectorRadians(way.x, way.z), DzMath::getXZVec3DiffRadians(there, here)));
  if (aside > tuning.beside && Dot(past, way) > 0) {
    const float near = 1 - Clamp01(engine::SqrMagnitude(here - there) / (tuning.besideRange * tuning.besideRange));
    _playerOvershootSpeedUp = near * near;
    speed = tuning.besideSpeed;
  }
  if (aside > tuning.behind && Dot(past, player.object->Transform()->Forward()) > 0) {
    _playerOvershootSpeedUp += 1;
    Boost(tuning.tank);
    speed = tuning.behindSpeed;
  }
  if (lead >= -tuning.wellBehind) return speed;
  Boost(tuning.tank);
  _playerOvershootSpeedUp += Clamp01(-lead / tuning.wellBehind);
  for (const auto& [distance, more] : tuning.furtherBehind)
    if (-lead > distance) _playerOvershootSpeedUp += more;
  return Clamp01(-lead / tuning.farBehind) + 1;
}

float TakedownOpponentLogic::ExtraSpeed(float delta) {
  const auto& tuning = targetTuning.overtaken;
  if (_playerOvershootSpeedUp > 0) {
    const float extra = _playerOvershootSpeedUp * tuning.extraSpeed * overshootStrength;
    _overshootBuffer = Clamp(extra, 0, tuning.longestAfter);
    return extra;
  }
  if (_overshootBuffer <= 0) return 0;
  _overshootBuffer -= delta;  // fades out instead of ending at once
  _currentSpeedModification = std::min(_currentSpeedModification, 0.f);
  return std::max(_overshootBuffer, 0.f) * tuning.extraSpeedAfter;
}

float TakedownOpponentLogic::Evade(float lead) const {
  const auto& tuning = targetTuning.evading;
  const float timer = Car->takedownEvasionTimer, strength = Car->takedownEvasionStrength;
  if (lead >= tuning.maxLead || timer <= 0) return 0;
  float far = Clamp01(lead / tuning.maxLead);
  far += (1 - far) * strength;
  return (far + 2 * far * far) * Clamp01(timer / tuning.fadesOver) * tuning.amount *
      (Clamp01(tuning.perParity * Car->AIParityValue) * .5f + .5f) * strength;
}

// Keeps all targets out of reach at the start.
void TakedownOpponentLogic::StayAhead(float lead, float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::loading) return;  // a boost would be audible during the loading screen
  if (race->EngineState() != ENGINESTATE::raceIntro && _gameplayStayAheadBuffer <= 0) return;
  const auto& tuning = targetTuning.stayingAhead;
  const float distance = engine::Distance(PlaceOf(*Car), PlaceOf(*GameEngine::PlayerCar()));
  if (distance < tuning.range) _currentSpeedModification += 1 - distance / tuning.fadesOver;
  if (distance < tuning.closeRange) {
    _currentSpeedModification += tuning.close;
    Boost(tuning.closeTank);
  }
  if (lead < 0) {
    _currentSpeedModification += tuning.overtaken;
    Boost(1);
  }
  if (race->IsCarEngineEnabled() && race->EngineState() == ENGINESTATE::running)
    _gameplayStayAheadBuffer = std::max(_gameplayStayAheadBuffer - delta, 0.f);
}

void TakedownOpponentLogic::KeepWithinReach(float lead) {
  const auto& tuning = targetTuning.reach;
  float& speed = _currentSpeedModification;
  if (_isLowestRank && lead > tuning.nextLead && Car->AIParityValue < tuning.nextMaxParity) speed = std::min(speed, 0.f);
  if (lead > tuning.farLead) speed = std::min(speed, tuning.farMaxSpeed);
  if (lead > tuning.lostLead && speed >= 0) speed = -1;
}

void TakedownOpponentLogic::ComeInAgain(float lead) {
  const Ref<GameEngine> race = GameEngine::Instance();
  const Ref<LevelController> level = race->Level();
  if (lead > targetTuning.lost.maxLead || !AllowSlowdownForPlayer || race->EngineState() != ENGINESTATE::running || !level ||
      !level->IsEndless())
    return;
  // Bosses are placed by their controller, and targets of endless races by EndlessTakedownLogic.
  const Ref<TakedownOpponentData> targetData = Car->object->Get<TakedownOpponentData>();
  if (race->IsEndlessTakedownMode() || (targetData && targetData->TargetType == TakedownTargetType::Boss)) return;
  const Ref<AISteering> way = GameEngine::PlayerCar()->Navigator();
  AISteering::AheadPointData there;
  float height;
  if (way && way->TryFindPointAheadOnSteeringPath(targetTuning.lost.ahead, there) &&
      level->TryGetGroundHeightAt(there.Position, height, 5))
    ComeInAt(there.Position, engine::LookRotation(there.Forward));
}

void TakedownOpponentLogic::ComeInAt(Vector3 place, engine::Quaternion rotation) {
  Car->object->Transform()->SetPositionAndRotation(place, rotation);
  Car->object->SetActive(true);
  Car->vehicle->ResetCrash();
  Car->DidFallThroughLevel = false;
  if (Navigator) Navigator->ResetLTP();
  Car->collectInitialSteeringNodes();
  Car->Handling()->SnapToGround(100);
  Car->Handling()->Reset(1);
}

// Reminds a player who has overtaken the last target that the car has brakes. This happens only once.
void TakedownOpponentLogic::RemindToBrake(float lead) const {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (lead > targetTuning.overtaken.reminder || !AllowSlowdownForPlayer || UserTutorialData::KnowsOfBrakes() ||
      race->EngineState() != ENGINESTATE::running || race->CurrentScriptedSequence())
    return;
  const float players = GameEngine::PlayerCar()->TrackProgressVal();
  const auto isInFront = [&](const Ref<DriftCar>& rival) {
    return rival && !rival->IsDead() && rival->TrackProgressVal() > players;
  };
  if (std::ranges::any_of(race->CarManager()->GetRivalCarsNonAlloc(), isInFront)) return;
  UserTutorialData::TellOfBrakes();
  race->SendHUDEvent({.eventType = HUD_EVENT_TYPE::brake_reminder});
}

bool TakedownOpponentLogic::IsAtEndOfTrack() const {
  Ref<AISteeringNode> node = Navigator ? Navigator->NearestNode() : nullptr;
  if (!node) return false;
  for (int following = 0; following < 3; ++following)
    if (node = node->nextNode; !node) return true;
  return false;
}

}  // namespace KovraEngine
