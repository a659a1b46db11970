#include "game/race/opponents/RaceOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "game/race/opponents/AISteering.h"
#include "game/race/opponents/RivalTuning.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(RaceOpponentLogic);

static constexpr RaceRivalTuning rivalTuning;
static constexpr RaceRivalPace paceTuning;

void RaceOpponentLogic::AtFirstFrame() {
  _initialBoostRandom = RandomNorv::Value() * rivalTuning.start.chanceRange + rivalTuning.start.leastChance;
  _midRaceAccelRandom = RandomNorv::Value() * rivalTuning.midRace.progressRange + rivalTuning.midRace.leastProgress;
  _initialBuffParitySinOffset = RandomNorv::Value() * DzMath::R360 * 2;
  if (Car && Car->ghost) _temper = &RivalTemper::Of(Car->ghost->userName);
}

RaceOpponentLogic::Standing RaceOpponentLogic::Measure() const { return {Lead(), Car->TrackProgressP(), Car->AIParityValue}; }

bool RaceOpponentLogic::CanBoost() const {
  const Standing at = Measure();
  if (at.progress > rivalTuning.boostMostProgress) return false;
  if (!at.IsWeaker()) return at.lead <= rivalTuning.boostMostLead;
  const float last = rivalTuning.weakerBoostMostProgress - std::abs(rivalTuning.weakerBoostProgressPerParity * at.parity);
  return at.progress <= last && at.lead <= 0;
}

void RaceOpponentLogic::Agitate(float amount) {
  _agitationFromPlayerDamage += amount;
  if (amount >= paceTuning.rammed.hard && _shaken <= 0) _shaken = 1;
}

void RaceOpponentLogic::Drive() {
  if (Timers::GameDT() <= 0) return;  // after a pause it goes on as it would have without one
  const DriftHandling& car = *Car->Handling();
  const float speed = car.VelocityMagnitude();
  const float pace = _pace.In(*Car, *_temper, paceTuning.perAnswer * std::max(_easedSpeedAdjust, 0.f));
  if (pace <= 0) return;
  if (!_bends.IsForeseen() && Navigator) _bends.Foresee(Navigator->NearestNode(), _pace.Road());
  const float soon = Car->TrackProgressVal() + speed * _temper->foresees;
  const bool isShown = GameEngine::Instance()->EngineState() == ENGINESTATE::rollingStart;  // beside the player, in one picture
  const float most = isShown ? GameEngine::PlayerCar()->Handling()->VelocityMagnitude() : engine::Infinity;
  const float own = _pace.Road().SpeedAt(soon) * pace;
  const float possible = std::min({_bends.At(soon), most, BehindPlayer(), Passing(own)});
  const bool isPlain = Car->TrackProgressP() > paceTuning.attack.last && !car.IsBoosting();
  const float fastest = isPlain ? _pace.Road().Fastest() * pace : engine::Infinity;
  const float wanted = std::min({KeepsPlace(own), possible, fastest});
  if (GameEngine::Instance()->IsCarEngineEnabled()) _pace.Drive(pace * (1 - paceTuning.rammed.slower * _shaken));
  const float power =
      (paceTuning.power + paceTuning.againstAir * speed * speed) * (car.IsBoosting() ? 1 + paceTuning.boost.power : 1);
  _shaken = std::max(_shaken - Timers::GameDT() / paceTuning.rammed.seconds, 0.f);
  const float slows = speed > possible || _shaken > 0 || Car->HasBeenHitByPlayer()
      ? paceTuning.brakes
      : RollsOut(soon) + paceTuning.fades * std::max(speed - own, 0.f);
  _acceleration = Clamp((wanted * (1 - paceTuning.rammed.slower * _shaken) - speed) / paceTuning.answers, -slows, power);
  Err(soon);
  Attack();
}

// m/s at which it still doesn't run into his back.
float RaceOpponentLogic::BehindPlayer() const {
  const auto& [length, width, closesIn] = paceTuning.behind;
  const DriftCar& player = *GameEngine::PlayerCar();
  const Vector3 off = player.object->Transform()->InverseTransformPoint(PlaceOf(*Car));
  if (off.z > 0 || std::abs(off.x) > width) return engine::Infinity;
  return player.Handling()->VelocityMagnitude() + closesIn * (-off.z - length);
}

// m/s at which it comes past him; at the start all do as much as they can. While he pushes it, it doesn't get away from him.
float RaceOpponentLogic::Passing(float own) const {
  if (Car->HasBeenHitByPlayer()) return GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  if (_pace.Raced() < paceTuning.leaves.seconds) return engine::Infinity;
  return std::max(SpeedInPassing(paceTuning.passing) + (Car->Handling()->IsBoosting() ? paceTuning.passingByBoost : 0), own);
}

// m/s that it wants to go, where it would go so fast by itself
float RaceOpponentLogic::KeepsPlace(float own) const {
  const auto& effort = paceTuning.effort;
  const auto& leaves = paceTuning.leaves;
  const float lead = Lead(), late = _pace.Late(*Car);
  const bool boosts = Car->Handling()->IsBoosting();
  const float most = boosts ? paceTuning.boost.harder : effort.harder;
  const float wanted = own * (1 + Clamp(late * effort.perSecond, -effort.easier, most) + (boosts ? paceTuning.boost.faster : 0));
  if (_pace.Raced() > leaves.seconds || lead <= 0) return wanted;
  const float his = std::max(GameEngine::PlayerCar()->Handling()->VelocityMagnitude(), leaves.gathers * _pace.Raced());
  return std::min(wanted, his + Clamp(late * leaves.perSecond, leaves.least, leaves.most));
}

// m/s² that it loses at most where it needn't brake: as much as the road slows everybody down, and what it loses by rolling out.
float RaceOpponentLogic::RollsOut(float soon) const {
  const RoadPace& road = _pace.Road();
  const float slower = road.SpeedAt(Car->TrackProgressVal()) - road.SpeedAt(soon);
  return std::min(paceTuning.rollsOut + std::max(slower, 0.f) / _temper->foresees, paceTuning.brakes);
}

void RaceOpponentLogic::Err(float soon) {
  const auto& tuning = paceTuning.mistake;
  _sinceMistake += Timers::GameDT();
  const float lead = Lead();
  const bool isPressed = _temper->isNervous && lead > 0 && lead < tuning.close;
  if (_sinceMistake < tuning.rests || _pace.Road().BendAt(soon) > tuning.bend) return;
  if (!isPressed && _pace.Late(*Car) > -tuning.early) return;
  _sinceMistake = 0;
  _shaken = 1;
}

void RaceOpponentLogic::Attack() {
  const auto& tuning = paceTuning.attack;
  _rests -= Timers::GameDT();
  const float progress = Car->TrackProgressP();
  const bool isLast = !_hasAttackedLast && progress > tuning.last;
  const bool isReady = progress > _temper->from && _rests <= 0;
  const bool attacks = isLast ? _pace.Late(*Car) > tuning.lastLate : _pace.Late(*Car) > tuning.late && isReady;
  if (!attacks || progress > rivalTuning.boostMostProgress || _shaken > 0 || DoesAnyRivalBoost() || !IsWayStraight()) return;
  Boost(isLast ? 1 : tuning.tank);
  _rests = _temper->rests;
  _hasAttackedLast = _hasAttackedLast || isLast;
}

// They come one after the other.
bool RaceOpponentLogic::DoesAnyRivalBoost() const {
  return std::ranges::any_of(GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc(),
      [](const Ref<DriftCar>& rival) { return rival && rival->Handling()->IsBoosting(); });
}

bool RaceOpponentLogic::IsWayStraight() const {
  const DriftHandling& car = *Car->Handling();
  AISteering::AheadPointData there;
  if (!Navigator || Navigator->VelProbeDanger() > paceTuning.attack.mostDanger ||
      !Navigator->TryFindPointAheadOnSteeringPath(car.VelocityMagnitude() * paceTuning.attack.foresees, there))
    return false;
  return engine::Dot(engine::Normalized(there.Position - PlaceOf(*Car)), car.VelocityNormal()) > paceTuning.attack.straight;
}

// All that it answers to adds up to its speed.
void RaceOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !Car->Handling()) return;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  if (race->IsCarEngineEnabled() && !std::exchange(_didTachoSimulationBoost, true))
    Boost(RandomNorv::Value() * rivalTuning.start.tankRange + rivalTuning.start.leastTank);

  Standing at = Measure();
  const float delta = Timers::GameDT();
  at.parity = PassForBetter(at);
  StartMidRaceAcceleration(at);

  Ref<TrackManager> track = race->Level() ? race->Level()->trackManager : nullptr;
  const bool finite = track && (track->useFixedTrackSet || track->useFiniteFixedRandomArrangement);
  float sum = SpacingFromRivals(at.progress);
  if (at.lead > 0) sum += WaitForPlayer(at, finite);
  if (finite) sum = at.progress < rivalTuning.finalStretch.progress.from ? CatchUp(at, sum) : sum + FinalStretch(at);
  if (_midRaceAccelSeconds > 0) {
    sum = Clamp01(sum) + rivalTuning.midRace.amount * Clamp01(_midRaceAccelSeconds);
    _midRaceAccelSeconds -= delta;
  }
  sum += LeaveStart(at);

  const float most = rivalTuning.mostAgitation;
  _agitationFromPlayerDamage = Clamp(_agitationFromPlayerDamage - delta, 0, most);
  const float wanted = Clamp(sum + _agitationFromPlayerDamage / most + rivalTuning.always, -1, 1);
  _easedSpeedAdjust += (wanted - _easedSpeedAdjust) * Timers::Frac5();
  if (race->EngineState() == ENGINESTATE::running)
    _initialBoost = std::max(_initialBoost - delta * rivalTuning.start.fadingPerSecond, 0.f);
  if (at.IsStronger() && _easedSpeedAdjust < 0)
    _easedSpeedAdjust = std::max(_easedSpeedAdjust, at.parity * rivalTuning.strongerSlowestPerParity + rivalTuning.strongerSlowest);
  Car->Handling()->ApplySpeedModifiers(Clamp(_easedSpeedAdjust, rivalTuning.slowest, 1), 1, 0);
  Drive();
}

float RaceOpponentLogic::PassForBetter(const Standing& at) {
  const auto& [mostProgress, mostParity, parity, pace] = rivalTuning.firstHalf;
  if (at.progress >= mostProgress) return at.parity;
  _initialBuffParitySinOffset += Timers::GameDT() * pace;
  if (at.parity >= mostParity) return at.parity;
  const float wave = std::abs(std::sin(_initialBuffParitySinOffset)) * parity;
  return at.parity + (wave - at.parity) * (mostProgress - at.progress) / mostProgress;
}

void RaceOpponentLogic::StartMidRaceAcceleration(const Standing& at) {
  const auto& tuning = rivalTuning.midRace;
  if (_midRaceAccelUsed) {
    if (at.lead > (at.IsStronger() ? tuning.strongerEnd : tuning.weakerEnd)) _midRaceAccelSeconds = 0;
    return;
  }
  const float from = _midRaceAccelRandom;
  if (at.progress <= from || at.progress >= from + tuning.window || at.parity <= tuning.leastParity) return;
  if (at.lead < tuning.lead && at.parity < tuning.mostParity)
    _midRaceAccelSeconds = at.lead < tuning.farLead ? tuning.farSeconds : tuning.seconds;
  if (at.lead < tuning.equalLead && !at.IsStronger()) _midRaceAccelSeconds = tuning.equalSeconds;
  _midRaceAccelUsed = _midRaceAccelSeconds > 0;
}

float RaceOpponentLogic::SpacingFromRivals(float progress) const {
  const auto& tuning = rivalTuning.spacing;
  const float way = Car->TrackProgressVal();
  if (way <= tuning.leastWay || progress >= tuning.mostProgress) return 0;
  float sum = 0;
  for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car) continue;
    const float closeness = ClosenessTo(*rival, tuning.range);
    if (closeness > 0) sum += closeness * closeness * (rival->TrackProgressVal() > way ? tuning.behindOther : tuning.beforeOther);
  }
  return sum;
}

float RaceOpponentLogic::WaitForPlayer(const Standing& at, bool finite) {
  const auto& tuning = rivalTuning.waiting;
  const float lead = at.lead, gap = at.Gap();
  float sum = 0;
  if (at.IsWeaker()) sum -= gap * tuning.weakerLead.At(lead) + tuning.weakerAnywhere + tuning.weakerPerGap * gap + tuning.weakerToo;
  if (finite) {
    sum -= tuning.late * tuning.lateProgress.At(at.progress) * tuning.lateLead.At(lead);
    sum -= tuning.last * tuning.lastProgress.At(at.progress) * tuning.lastLead.At(lead);
  }
  sum -= (at.IsStronger() ? tuning.stronger : tuning.weaker).At(lead, gap);
  sum -= (at.IsStronger() ? tuning.strongerFar : tuning.weakerFar).At(lead, gap);
  return sum;
}

float RaceOpponentLogic::CatchUp(const Standing& at, float sum) {
  const auto& tuning = rivalTuning.catchingUp;
  const float behind = -at.lead, gap = at.Gap();
  if (behind > tuning.alone.from && at.parity > tuning.aloneLeastParity) return tuning.alone.At(behind);
  if (at.IsStronger()) sum += tuning.stronger.At(behind, gap);
  return sum + (at.IsStronger() ? tuning.strongerFar : tuning.weakerFar).At(behind, gap);
}

float RaceOpponentLogic::FinalStretch(const Standing& at) {
  const auto& tuning = rivalTuning.finalStretch;
  const float gap = at.Gap(), share = (at.progress - tuning.progress.from) / tuning.progress.length;
  if (at.IsStronger()) return -(tuning.strongerPerGap * gap + tuning.stronger) * share;
  if (at.lead <= 0) return -tuning.weakerBehind * gap * share;
  return -tuning.weakerInFront * gap * share - tuning.weakerLead * gap * tuning.lead.At(at.lead);
}

float RaceOpponentLogic::LeaveStart(const Standing& at) const {
  const auto& tuning = rivalTuning.start;
  const Vector3 toPlayer = engine::Normalized(PlaceOf(*GameEngine::PlayerCar()) - PlaceOf(*Car));
  if (engine::Dot(Car->object->Transform()->Forward(), toPlayer) >= tuning.mostFacing) return 0;
  if (at.IsWeaker()) return _initialBoostRandom * _initialBoost * (at.Gap() * tuning.weakerByChancePerGap + tuning.weakerByChance);
  return _initialBoost * tuning.equal + (1 - at.parity) * tuning.equalByChance * _initialBoostRandom;
}

}  // namespace KovraEngine
