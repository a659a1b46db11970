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

void RaceOpponentLogic::AtFirstFrame() {
  _initialBoostRandom = RandomNorv::Value() * rivalTuning.start.chanceRange + rivalTuning.start.minChance;
  _midRaceAccelRandom = RandomNorv::Value() * rivalTuning.midRace.progressRange + rivalTuning.midRace.minProgress;
  _initialBuffParitySinOffset = RandomNorv::Value() * DzMath::R360 * 2;
}

RaceOpponentLogic::RaceStatus RaceOpponentLogic::Measure() const { return {Lead(), Car->TrackProgressP(), Car->AIParityValue}; }

bool RaceOpponentLogic::CanBoost() const {
  const RaceStatus at = Measure();
  if (at.progress > rivalTuning.boostMaxProgress) return false;
  if (!at.IsWeaker()) return at.lead <= rivalTuning.boostMaxLead;
  const float last = rivalTuning.weakerBoostMaxProgress - std::abs(rivalTuning.weakerBoostProgressPerParity * at.parity);
  return at.progress <= last && at.lead <= 0;
}

// The sum of all rules gives the speed modifier.
void RaceOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !Car->Handling()) return;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  if (race->IsCarEngineEnabled() && !std::exchange(_didTachoSimulationBoost, true))
    Boost(RandomNorv::Value() * rivalTuning.start.tankRange + rivalTuning.start.minTank);

  RaceStatus at = Measure();
  const float delta = Timers::GameDT();
  at.parity = RaiseParityEarly(at);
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
  sum += LeaveStart(at) + MatchPlayersPace(at);

  const float most = rivalTuning.maxAgitation;
  _agitationFromPlayerDamage = Clamp(_agitationFromPlayerDamage - delta, 0, most);
  const float wanted = Clamp(sum + _agitationFromPlayerDamage / most + rivalTuning.always, -1, 1);
  _easedSpeedAdjust += (wanted - _easedSpeedAdjust) * Timers::Frac5();
  if (race->EngineState() == ENGINESTATE::running)
    _initialBoost = std::max(_initialBoost - delta * rivalTuning.start.fadingPerSecond, 0.f);
  if (at.IsStronger() && _easedSpeedAdjust < 0)
    _easedSpeedAdjust = std::max(_easedSpeedAdjust, at.parity * rivalTuning.strongerSlowestPerParity + rivalTuning.strongerSlowest);
  Car->Handling()->ApplySpeedModifiers(Clamp(_easedSpeedAdjust, rivalTuning.slowest, 1), 1, 0);
}

float RaceOpponentLogic::RaiseParityEarly(const RaceStatus& at) {
  const auto& [maxProgress, maxParity, parity, pace] = rivalTuning.firstHalf;
  if (at.progress >= maxProgress) return at.parity;
  _initialBuffParitySinOffset += Timers::GameDT() * pace;
  if (at.parity >= maxParity) return at.parity;
  const float wave = std::abs(std::sin(_initialBuffParitySinOffset)) * parity;
  return at.parity + (wave - at.parity) * (maxProgress - at.progress) / maxProgress;
}

void RaceOpponentLogic::StartMidRaceAcceleration(const RaceStatus& at) {
  const auto& tuning = rivalTuning.midRace;
  if (_midRaceAccelUsed) {
    if (at.lead > (at.IsStronger() ? tuning.strongerEnd : tuning.weakerEnd)) _midRaceAccelSeconds = 0;
    return;
  }
  const float from = _midRaceAccelRandom;
  if (at.progress <= from || at.progress >= from + tuning.window || at.parity <= tuning.minParity) return;
  if (at.lead < tuning.lead && at.parity < tuning.maxParity)
    _midRaceAccelSeconds = at.lead < tuning.farLead ? tuning.farSeconds : tuning.seconds;
  if (at.lead < tuning.equalLead && !at.IsStronger()) _midRaceAccelSeconds = tuning.equalSeconds;
  _midRaceAccelUsed = _midRaceAccelSeconds > 0;
}

float RaceOpponentLogic::SpacingFromRivals(float progress) const {
  const auto& tuning = rivalTuning.spacing;
  const float way = Car->TrackProgressVal();
  if (way <= tuning.minWay || progress >= tuning.maxProgress) return 0;
  float sum = 0;
  for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car) continue;
    const float closeness = ClosenessTo(*rival, tuning.range);
    if (closeness > 0) sum += closeness * closeness * (rival->TrackProgressVal() > way ? tuning.behindOther : tuning.beforeOther);
  }
  return sum;
}

float RaceOpponentLogic::WaitForPlayer(const RaceStatus& at, bool finite) {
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

float RaceOpponentLogic::CatchUp(const RaceStatus& at, float sum) {
  const auto& tuning = rivalTuning.catchingUp;
  const float behind = -at.lead, gap = at.Gap();
  if (behind > tuning.fallenBack.from && at.parity > tuning.fallenBackMinParity) return tuning.fallenBack.At(behind);
  if (at.IsStronger()) sum += tuning.stronger.At(behind, gap);
  return sum + (at.IsStronger() ? tuning.strongerFar : tuning.weakerFar).At(behind, gap);
}

float RaceOpponentLogic::FinalStretch(const RaceStatus& at) {
  const auto& tuning = rivalTuning.finalStretch;
  const float gap = at.Gap(), share = (at.progress - tuning.progress.from) / tuning.progress.length;
  if (at.IsStronger()) return -(tuning.strongerPerGap * gap + tuning.stronger) * share;
  if (at.lead <= 0) return -tuning.weakerBehind * gap * share;
  return -tuning.weakerInFront * gap * share - tuning.weakerLead * gap * tuning.lead.At(at.lead);
}

// Keeps the rival near the player. At its own speed it would get out of sight in every bend, since players lose more time there and
// gain more afterwards.
float RaceOpponentLogic::MatchPlayersPace(const RaceStatus& at) {
  const auto& tuning = rivalTuning.company;
  const DriftHandling& own = *Car->Handling();
  const float player = GameEngine::PlayerCar()->Handling()->VelocityMagnitude();
  _playersPace += (player - _playersPace) * Clamp01(Timers::GameDT() / tuning.delay);
  const float place = tuning.lead + tuning.lostByWeaker * std::min(Car->AIParityValue, 0.f);
  const float pull = std::min((place - at.lead) * tuning.pull, tuning.maxPull);
  const float pace = std::max(_playersPace + pull, tuning.slowest * own.TopSpeedBase());
  return Clamp01(1 - std::abs(at.lead) / tuning.range) * Clamp((pace - own.VelocityMagnitude()) / tuning.whole, -1, 1);
}

float RaceOpponentLogic::LeaveStart(const RaceStatus& at) const {
  const auto& tuning = rivalTuning.start;
  const Vector3 toPlayer = engine::Normalized(PlaceOf(*GameEngine::PlayerCar()) - PlaceOf(*Car));
  if (engine::Dot(Car->object->Transform()->Forward(), toPlayer) >= tuning.maxFacing) return 0;
  if (at.IsWeaker()) return _initialBoostRandom * _initialBoost * (at.Gap() * tuning.weakerByChancePerGap + tuning.weakerByChance);
  return _initialBoost * tuning.equal + (1 - at.parity) * tuning.equalByChance * _initialBoostRandom;
}

}  // namespace KovraEngine
