/*
 * Sets the pace of a rival that is to be taken down. Each frame EachFrame turns the gap to the
 * player, the nearness of other rivals and the car's evasion timer into one speed modifier for
 * DriftHandling. The wish is eased into _currentSpeedModification first; boosts, evasion and caps
 * then work on that same field, so the next frame eases on from their result. Lead is positive
 * while this car is in front of the player.
 */
#include "race/opponents/TakedownOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "race/opponents/AISteering.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Dot, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(TakedownOpponentLogic);

static constexpr float _rivalComparisonInterval = .2f, trackCheckDelay = 1;  // s
static constexpr float groupRange = 75;                                      // m in which others count as a group

static const engine::Transform& PoseOf(const DriftCar& car) { return *car.object->Transform(); }

void TakedownOpponentLogic::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(overshootStrength);
}

// Starts both timers at a random share of their interval, so that rivals reset in the same frame
// don't all do their checks together later.
void TakedownOpponentLogic::DrawTimers() {
  _rivalComparisonTimer = RandomNorv::Value() * _rivalComparisonInterval;
  _numNodesAheadCheckTimer = RandomNorv::Value() * trackCheckDelay;
}
void TakedownOpponentLogic::ResetState() {
  _currentSpeedModification = _groupSeparationVal = _groupSeparationValEased = _playerOvershootSpeedUp = _overshootBuffer = 0;
  _isLowestRank = false;
  // Seconds of help from StayAhead. They run down only in the running state, so an intro doesn't
  // use them up.
  _gameplayStayAheadBuffer = 3;
  DrawTimers();
}

float TakedownOpponentLogic::Lead() const { return Car->TrackProgressVal() - GameEngine::PlayerCar()->TrackProgressVal(); }
bool TakedownOpponentLogic::DidEscape() const { return Car && Car->HasCompletedLap() && !Car->DidGetTakenDown && !Car->DidCrash; }
// The lowest-ranked car may boost only when 25 m or more behind the player, the others up to 50 m
// ahead. At a lead of 30 m the lowest-ranked is refused and another is allowed.
bool TakedownOpponentLogic::CanBoost() const {
  const float lead = GameEngine::PlayerCar() ? Lead() : 0;
  return !(_isLowestRank && lead > -25) && lead <= 50;
}
void TakedownOpponentLogic::AdjustGroupSeparationVal(float by) { _groupSeparationVal = Clamp(_groupSeparationVal + by, -1, 1); }
void TakedownOpponentLogic::Boost(float tank) {
  Car->Handling()->RefillBoost(tank);
  Car->Handling()->TriggerBoost();
}

void TakedownOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !GameEngine::PlayerCar()) return;
  const float delta = Timers::GameDT(), lead = Lead();
  ShortenEvasion();
  const float slower = SlowForPlayer(lead), apart = KeepFromRivals(delta);
  const float wanted = SpeedPastPlayer(lead, slower + apart);
  float& speed = _currentSpeedModification;
  // Only the wish is eased. The floors and caps below come after it and so take hold in the same
  // frame.
  speed += (Clamp(wanted, -1, 1) - speed) * Timers::Frac10();
  if (_playerOvershootSpeedUp > 0) speed = std::max(speed, _playerOvershootSpeedUp);
  const float extra = ExtraSpeed(delta);
  if (const float evasion = Evade(lead); evasion > 0) speed = std::max(speed, evasion);
  StayAhead(lead, delta);
  if (_isLowestRank && lead > 10 && Car->AIParityValue < .1f) speed = std::min(speed, 0.f);
  // The caps run last, so neither a boost nor evasion gets round them. With a lead of 300 m a
  // speed of .8 becomes .25 here and -1 on the next line, while -.3 stays as it is.
  if (lead > 150) speed = std::min(speed, .25f);
  if (lead > 250 && speed >= 0) speed = -1;
  Car->Handling()->ApplySpeedModifiers(speed, 1, extra);

  _numNodesAheadCheckTimer += delta;
  if (_numNodesAheadCheckTimer > trackCheckDelay && IsAtEndOfTrack()) Car->Handling()->ApplySpeedModifiers(-2, 1, 0);
}

// Whoever is next to be caught, or chased in fury, gives up evading sooner.
void TakedownOpponentLogic::ShortenEvasion() {
  const bool next = AllowSlowdownForPlayer && _isLowestRank;
  float& timer = Car->takedownEvasionTimer;
  if (next && GameEngine::Instance()->TimeElapsed() > 30) timer = std::min(timer, 5.f);
  // Written each frame, so the faster depletion ends by itself when another car becomes the
  // lowest-ranked.
  Car->takedownEvasionTimerDepletionMultiplier = next ? 1.5f : 1;
  if (GameEngine::PlayerCar()->IsInFuryMode()) timer = std::min(timer, 10.f);
}

float TakedownOpponentLogic::SlowForPlayer(float lead) const {
  if (!AllowSlowdownForPlayer) return 0;
  const float parity = Car->AIParityValue, timer = Car->takedownEvasionTimer;
  float speed = 0;
  if (lead > 125 && timer < 15) speed -= Clamp01((lead - 125) / 100) * (1 - parity);
  if (_isLowestRank && lead > 0 && timer < 5) {
    const float far = Clamp(lead / 150, .2f, 2);
    // Both branches give plain far at parity 0, so there is no jump. At a lead of 75 m far is .5:
    // parity .2 slows by 1.5 * .25 = .375, parity -.2 by 1.5 * 1.
    speed -= 1.5f * (parity > 0 ? far / (5 * parity + 1) : far * (1 - 5 * parity));
    if (timer < -30 && parity < .18f) speed -= .04f;  // the longer it lasts, the easier it gets
    if (timer < -60 && parity < .05f) speed -= .04f;
    if (timer < -90 && parity < 0) speed -= .08f;
  }
  return speed;
}

float TakedownOpponentLogic::KeepFromRivals(float delta) {
  // The push fades between comparisons, so it dies away once no rival is close behind.
  _groupSeparationVal *= 1 - Timers::Frac10() * .2f;
  _rivalComparisonTimer += delta;
  if (_rivalComparisonTimer > _rivalComparisonInterval) {
    _rivalComparisonTimer = 0;
    CompareWithRivals();
  }
  _groupSeparationValEased += (.5f * _groupSeparationVal - _groupSeparationValEased) * Timers::Frac5();
  return _groupSeparationValEased * 3;
}

void TakedownOpponentLogic::CompareWithRivals() {
  // True until a running rival is found between the player and this car; it also stays true when
  // there is no car manager. Only rivals behind this car count, so of two close cars the front one
  // is pushed on.
  _isLowestRank = true;
  const float own = Car->TrackProgressVal(), players = GameEngine::PlayerCar()->TrackProgressVal();
  Ref<::CarManager> cars = GameEngine::Instance()->CarManager();
  if (!cars) return;
  for (const Ref<DriftCar>& rival : cars->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car || rival->DidGetTakenDown || rival->DidCrash) continue;
    const float progress = rival->TrackProgressVal();
    if (progress >= own) continue;
    if (progress > players) _isLowestRank = false;
    // Compares squares to save the root: a rival 37.5 m behind gives 1 - .25 = .75 and adds .15.
    const float closeness =
        1 - engine::SqrMagnitude(PoseOf(*rival).Position() - PoseOf(*Car).Position()) / (groupRange * groupRange);
    if (closeness > 0) AdjustGroupSeparationVal(closeness * .2f);
  }
}

// The player is level or past: it hurries, the more the further the player's way leads past its own. Returns the speed that
// it wants then.
float TakedownOpponentLogic::SpeedPastPlayer(float lead, float speed) {
  _playerOvershootSpeedUp = 0;
  if (lead > 0) return speed;
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 here = PoseOf(*Car).Position(), there = PoseOf(player).Position(), way = player.Handling()->velocity();
  // Looks 25 velocities ahead for the player and 35 for this car. A positive dot product below
  // means that the player still comes out in front despite the shorter look.
  const Vector3 past = there + way * 25.f - (here + Car->Handling()->velocity() * 35.f);
  const float aside =
      std::abs(DzMath::getShortestAngleDiff(DzMath::vectorRadians(way.x, way.z), DzMath::getXZVec3DiffRadians(there, here)));
  if (aside > .68722343f && Dot(past, way) > 0) {
    // Fades to 0 at 40 m, the root of 1600; at 20 m it is .75, squared .5625.
    const float near = 1 - Clamp01(engine::SqrMagnitude(here - there) / 1600);
    _playerOvershootSpeedUp = near * near;
    speed = .1f;
  }
  if (aside > 1.1780972f && Dot(past, PoseOf(player).Forward()) > 0) {
    _playerOvershootSpeedUp += 1;
    Boost(.5f);
    speed = .15f;
  }
  if (lead >= -10) return speed;
  Boost(.5f);
  _playerOvershootSpeedUp += Clamp01(-lead / 10);
  constexpr std::pair<float, float> further[] = {{25, .15f}, {75, .3f}, {120, .5f}, {200, 1}};  // m behind, and more speed
  // The steps add up: 80 m behind passes 25 and 75, which makes .45 on top of the full 1 from the
  // line above.
  for (const auto& [distance, more] : further)
    if (-lead > distance) _playerOvershootSpeedUp += more;
  return Clamp01(-lead / 50) + 1;
}

float TakedownOpponentLogic::ExtraSpeed(float delta) {
  if (_playerOvershootSpeedUp > 0) {
    const float extra = _playerOvershootSpeedUp * 2.5f * overshootStrength;
    // Refreshed while the car is hurrying, then drained by delta. A buffer of 1 gives an extra of
    // nearly 5 that falls to 0 within a second, with the eased modifier held at 0 or below
    // meanwhile.
    _overshootBuffer = Clamp(extra, 0, 2);
    return extra;
  }
  if (_overshootBuffer <= 0) return 0;
  _overshootBuffer -= delta;  // it doesn't stop at once
  _currentSpeedModification = std::min(_currentSpeedModification, 0.f);
  return std::max(_overshootBuffer, 0.f) * 5;
}

float TakedownOpponentLogic::Evade(float lead) const {
  const float timer = Car->takedownEvasionTimer, strength = Car->takedownEvasionStrength;
  if (lead >= 75 || timer <= 0) return 0;
  float far = Clamp01(lead / 75);
  // Strength lifts the share even at no lead: level with the player at strength .5, far is .5 and
  // the bracket below gives 1. With over 5 s left and parity of .2 or more the result is .66 * .5
  // = .33.
  far += (1 - far) * strength;
  return (far + 2 * far * far) * Clamp01(timer / 5) * .66f * (Clamp01(5 * Car->AIParityValue) * .5f + .5f) * strength;
}

// At the start no target is to be caught at once.
void TakedownOpponentLogic::StayAhead(float lead, float delta) {
  Ref<GameEngine> race = GameEngine::Instance();
  if (race->EngineState() != ENGINESTATE::raceIntro && _gameplayStayAheadBuffer <= 0) return;
  const float distance = engine::Distance(PoseOf(*Car).Position(), PoseOf(*GameEngine::PlayerCar()).Position());
  // At 13 m this adds .8, at 60 m and beyond nothing. It adds to the eased value, after the clamp.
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

bool TakedownOpponentLogic::IsAtEndOfTrack() const {
  // True when fewer than three nodes follow the nearest one. A car without a navigator or a node
  // counts as not at the end, so it isn't slowed for that.
  Ref<AISteeringNode> node = Navigator ? Navigator->NearestNode() : nullptr;
  if (!node) return false;
  for (int following = 0; following < 3; ++following)
    if (node = node->nextNode; !node) return true;
  return false;
}

}  // namespace KovraEngine
