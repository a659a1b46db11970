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
#include "game/race/session/LevelGoalCheck.h"
#include "game/race/session/QuietStretch.h"
#include "game/race/takedowns/TakedownOpponentData.h"
#include "game/race/track/LevelController.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "game/vehicle/physics/CarInput.h"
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
  _before = 1;
  _flight = {};
  _dodge = {};
  _guard = {};
  _tricks = {};
  _gameplayStayAheadBuffer = targetTuning.stayingAhead.seconds;
  DrawTimers();
}

bool TakedownOpponentLogic::DidEscape() const { return Car && Car->HasCompletedLap() && !Car->DidGetTakenDown && !Car->DidCrash; }
bool TakedownOpponentLogic::CanBoost() const {
  const float lead = Lead();
  return !(IsNext() && lead > targetTuning.nextBoostMostLead) && lead <= targetTuning.boostMostLead;
}
float TakedownOpponentLogic::Cornered() const { return _tricks.IsArmed() ? 0 : _tricks.IsOpen() ? 1 : _guard.Caught(); }
float TakedownOpponentLogic::MostDamage(float skill) const {
  const auto& tuning = targetTuning.tricks;
  const float toughness = TargetFlight::Resistance();
  if (toughness < tuning.least || _tricks.IsOpen()) return engine::Infinity;
  return engine::Lerp(100.f, engine::Lerp(tuning.plainBlow, tuning.goodBlow, skill), toughness);
}
float TakedownOpponentLogic::ShrugsOff() const {
  return GameEngine::PlayerCar()->IsInFuryMode() ? 0 : _tricks.IsArmed() ? 1 : _tricks.IsOpen() ? 0 : _guard.Share();
}
void TakedownOpponentLogic::AdjustGroupSeparationVal(float by) { _groupSeparationVal = Clamp(_groupSeparationVal + by, -1, 1); }

void TakedownOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !GameEngine::PlayerCar()) return;
  const float delta = Timers::GameDT(), lead = Lead();
  _flight.Watch(*Car, IsNext(), delta);
  _guard.Watch(*Car, _flight.HuntedFor(), delta);
  _tricks.Watch(*Car, IsNext(), delta);
  if (!_tricks.IsBusy()) _dodge.Watch(*Car, ShrugsOff(), delta);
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
  if (_flight.BeginsSpurt()) Boost(targetTuning.overtaken.tank);
  const float flight = SpeedInFlight(lead);
  const float most = std::min({_tricks.MostSpeed(), SpeedForSlowPlayer(lead), SpeedToBeMet(lead),
      SpeedInPassing(targetTuning.passing), MostInFlight(lead, flight)});
  const bool isFastEnough = Car->Handling()->VelocityMagnitude() >= most;
  Car->Handling()->ApplySpeedModifiers(isFastEnough ? std::min(speed, 0.f) : speed, 1, isFastEnough ? 0 : extra);
  KeepTo(most, flight, lead, delta);

  _numNodesAheadCheckTimer += delta;
  if (_numNodesAheadCheckTimer > targetTuning.trackCheckDelay && IsAtEndOfTrack())
    Car->Handling()->ApplySpeedModifiers(targetTuning.speedAtEndOfTrack, 1, 0);
}

// Whoever is next to be caught, or chased in fury, gives up evading sooner.
void TakedownOpponentLogic::ShortenEvasion() {
  const auto& tuning = targetTuning.evading;
  const bool next = AllowSlowdownForPlayer && IsNext();
  float& timer = Car->takedownEvasionTimer;
  if (next && GameEngine::Instance()->TimeElapsed() > tuning.patience) timer = std::min(timer, tuning.nextMostSeconds);
  Car->takedownEvasionTimerDepletionMultiplier = next ? tuning.nextPace : 1;
  if (GameEngine::PlayerCar()->IsInFuryMode()) timer = std::min(timer, tuning.furyMostSeconds);
}

float TakedownOpponentLogic::SlowForPlayer(float lead) const {
  if (!AllowSlowdownForPlayer) return 0;
  const auto& tuning = targetTuning.waiting;
  const float parity = Car->AIParityValue, timer = Car->takedownEvasionTimer;
  float speed = 0;
  if (timer < tuning.mostEvasion) speed -= tuning.farLead.At(lead) * (1 - parity);
  if (!IsNext() || lead <= 0 || timer >= tuning.nextMostEvasion) return speed;
  const float far = Clamp(lead / tuning.nextLead, tuning.nextLeast, tuning.nextMost), gap = tuning.nextPerParity * parity;
  speed -= tuning.next * (parity > 0 ? far / (gap + 1) : far * (1 - gap));
  for (const auto& [evasion, mostParity, more] : tuning.theLongerItLasts)
    if (timer < evasion && parity < mostParity) speed -= more;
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
  _before = 0;
  const float own = Car->TrackProgressVal(), players = GameEngine::PlayerCar()->TrackProgressVal();
  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;
  for (const Ref<DriftCar>& rival : cars->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car || rival->DidGetTakenDown || rival->DidCrash) continue;
    const float progress = rival->TrackProgressVal();
    if (progress >= own) continue;
    if (progress > players) ++_before;
    const float closeness = ClosenessTo(*rival, targetTuning.spacing.range);
    if (closeness > 0) AdjustGroupSeparationVal(closeness * targetTuning.spacing.perRival);
  }
}

// The player is level or past: it hurries, the more the further the player's way leads past its own. Returns the speed that
// it wants then.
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
  _overshootBuffer -= delta;  // it doesn't stop at once
  _currentSpeedModification = std::min(_currentSpeedModification, 0.f);
  return std::max(_overshootBuffer, 0.f) * tuning.extraSpeedAfter;
}

float TakedownOpponentLogic::Evade(float lead) const {
  const auto& tuning = targetTuning.evading;
  const float timer = Car->takedownEvasionTimer, strength = Car->takedownEvasionStrength;
  if (lead >= tuning.mostLead || timer <= 0) return 0;
  float far = Clamp01(lead / tuning.mostLead);
  far += (1 - far) * strength;
  return (far + 2 * far * far) * Clamp01(timer / tuning.fadesOver) * tuning.amount *
      (Clamp01(tuning.perParity * Car->AIParityValue) * .5f + .5f) * strength;
}

// At the start no target is to be caught at once.
void TakedownOpponentLogic::StayAhead(float lead, float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() == ENGINESTATE::loading) return;  // its boost would be heard over the loading screen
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
  if (IsNext() && lead > tuning.nextLead && Car->AIParityValue < tuning.nextMostParity) speed = std::min(speed, 0.f);
  if (lead > tuning.farLead) speed = std::min(speed, tuning.farMostSpeed);
  if (lead > tuning.lostLead && speed >= 0) speed = -1;
}

// ---- m/s that it may do, for the player's sake

bool TakedownOpponentLogic::Waits() const {
  return AllowSlowdownForPlayer && GameEngine::PlayerCar()->CInput()->HandsOffFor() < targetTuning.mostHandsOff;
}

// The nearest few drive one behind the other, so that whoever has taken one down has the next right before him.
bool TakedownOpponentLogic::IsInPack() const { return _before < targetTuning.pack.most; }
float TakedownOpponentLogic::PlaceInPack() const {
  const auto& pack = targetTuning.pack;
  return pack.apart * float(std::min(_before, pack.most)) + pack.further * TargetFlight::Resistance();
}

float TakedownOpponentLogic::SpeedForSlowPlayer(float lead) const {
  const auto& tuning = targetTuning.forSlowPlayers;
  const bool isSeen = lead < targetTuning.inSight.range;
  const bool isToBeCaught = IsNext() && Car->takedownEvasionTimer <= 0 && lead > tuning.close;
  if (!Waits() || (isSeen && !isToBeCaught)) return engine::Infinity;
  const float players = GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  const float share = isSeen ? tuning.shareInSight : tuning.shareUnseen;
  return std::max(players * share, tuning.least) + tuning.faster * tuning.fastEnough.At(players);
}

float TakedownOpponentLogic::SpeedToBeMet(float lead) const {
  const auto& tuning = targetTuning.meeting;
  const float tooFar = lead - engine::Lerp(tuning.lead, tuning.leadLater, tuning.later.At(_flight.HuntedFor())) - PlaceInPack();
  if (!Waits() || !IsInPack() || tooFar < 0) return engine::Infinity;
  const float slower = std::min(tooFar / tuning.seconds, tuning.mostSlower);
  return std::max(GameEngine::PlayerCar()->Handling()->VelocityMagnitude() - slower, tuning.least);
}

float TakedownOpponentLogic::SpeedInFlight(float lead) const {
  const auto& tuning = targetTuning.flight;
  if (!Waits() || lead < -tuning.behind || lead > targetTuning.inSight.range) return 0;
  if (lead > 0) return _flight.SpeedAt(Car->TrackProgressVal(), lead - tuning.keeps - PlaceInPack());
  return SpeedInPassing(targetTuning.passing);
}

// The pack goes no faster than that either: who drives better shall reach it.
float TakedownOpponentLogic::MostInFlight(float lead, float flight) const {
  const bool flees = IsInPack() && lead > 0 && flight > 0;
  return flees ? std::max(flight, targetTuning.meeting.least) + targetTuning.flight.varies : engine::Infinity;
}

// What the player sees it do, a car can do. What others push it by, and walls take, counts, too: only his hits are free.
void TakedownOpponentLogic::KeepTo(float most, float least, float lead, float delta) {
  const auto& tuning = targetTuning.inSight;
  DriftHandling& own = *Car->Handling();
  const float speed = own.VelocityMagnitude();
  const Vector3 place = PlaceOf(*Car);
  float before = std::exchange(_speedBefore, speed);
  const float moved = engine::Distance(place, std::exchange(_placeBefore, place));
  if (GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  const bool isFree = Car->HasBeenHitByPlayer() || std::min(before, speed) < tuning.moves ||
      moved > std::max(speed, before) * delta + tuning.putThere;
  if (isFree) before = speed;
  const bool isSeen = lead > -tuning.behind && lead < tuning.range, isOnGround = own.IsTouchingGround();
  const float calmly = isSeen ? tuning.brakes : tuning.brakesUnseen;
  const float brakes = (_tricks.Brakes() ? targetTuning.tricks.letsPast.brakes : calmly) * delta;
  most = isOnGround ? std::max(most, before - brakes) : engine::Infinity;
  const bool keepsUp = isSeen && _gameplayStayAheadBuffer <= 0;  // from the start on it is off as fast as the player's car
  if (!isFree) most = std::min(most, before + (keepsUp ? tuning.gains : tuning.gainsUnseen) * delta);
  if (!isOnGround) least = 0;
  if (!isFree && isSeen && speed > before * tuning.crash) least = std::max(least, before - tuning.walls * delta);
  const float wanted = isFree ? std::min(speed, most) : Clamp(speed, std::min(least, most), most);
  if (wanted == speed) return;
  own.SetVelocity(own.velocity() * (wanted / speed));
  _speedBefore = wanted;
}

void TakedownOpponentLogic::ComeInAgain(float lead) {
  const Ref<GameEngine> race = GameEngine::Instance();
  const Ref<LevelController> level = race->Level();
  if (lead > targetTuning.lost.mostLead || !AllowSlowdownForPlayer || race->EngineState() != ENGINESTATE::running || !level ||
      !level->IsEndless())
    return;
  // Bosses are placed by their controller, all targets of an endless race by its logic.
  const Ref<TakedownOpponentData> worth = Car->object->Get<TakedownOpponentData>();
  if (race->IsEndlessTakedownMode() || (worth && worth->TargetType == TakedownTargetType::Boss)) return;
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
  SetOutAtSpeed();
}

// Nobody is to find it standing on the road.
void TakedownOpponentLogic::SetOutAtSpeed() {
  if (GameEngine::Instance()->EngineState() != ENGINESTATE::running) return;
  const float players = GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  Car->Handling()->SetVelocity(Car->object->Transform()->Forward() * std::max(players - targetTuning.flight.slower, 0.f));
}

// Whoever has driven past the last target is told that there are brakes, once in their life, and not while a wreck is shown.
void TakedownOpponentLogic::RemindToBrake(float lead) const {
  const Ref<GameEngine> race = GameEngine::Instance();
  if (lead > targetTuning.overtaken.reminder || !AllowSlowdownForPlayer || UserTutorialData::KnowsOfBrakes() ||
      race->EngineState() != ENGINESTATE::running || race->CurrentScriptedSequence())
    return;
  const float players = GameEngine::PlayerCar()->TrackProgressVal();
  const auto isInFront = [&](const Ref<DriftCar>& rival) {
    return rival && !rival->IsDead() && rival->TrackProgressVal() > players;
  };
  if (std::ranges::any_of(race->CarManager()->GetRivalCarsNonAlloc(), isInFront) || !HasTimeToRead(*GameEngine::PlayerCar()))
    return;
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
