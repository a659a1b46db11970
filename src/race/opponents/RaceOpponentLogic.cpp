/*
 * Keeps a race close by making a rival faster or slower. Each frame measures its lead on the
 * player, its progress and its parity, adds up shares for spacing, waiting, catching up and the
 * start, then eases towards the sum and hands it to the car's handling. A lower parity makes a
 * rival that leads wait more and boost less. CanBoost stands apart from this and is asked when the
 * computer driver wants to boost.
 */
#include "race/opponents/RaceOpponentLogic.h"
#include "core/DzMath.h"
#include "core/RandomNorv.h"
#include "core/Timers.h"
#include "engine/core/Register.h"
#include "race/session/CarManager.h"
#include "race/session/GameEngine.h"
#include "race/track/LevelController.h"
#include "race/track/TrackManager.h"
#include "vehicle/physics/DriftCar.h"
#include "vehicle/physics/DriftHandling.h"

using engine::Clamp, engine::Clamp01, engine::Ref, engine::Vector3;

namespace KovraEngine {

REGISTER(RaceOpponentLogic);

// Drawn once per car, so that rivals don't all act at the same moment. A draw of .5 gives .2 for
// the start and a mid-race window that opens at .4 of the track.
void RaceOpponentLogic::AtFirstFrame() {
  _initialBoostRandom = RandomNorv::Value() * .2f + .1f;
  _midRaceAccelRandom = RandomNorv::Value() * .6f + .1f;
  _initialBuffParitySinOffset = RandomNorv::Value() * DzMath::R360 * 2;
}

RaceOpponentLogic::Standing RaceOpponentLogic::Measure() const {
  Ref<DriftCar> player = GameEngine::PlayerCar();
  return {player ? Car->TrackProgressVal() - player->TrackProgressVal() : 0, Car->TrackProgressP(), Car->AIParityValue};
}

bool RaceOpponentLogic::CanBoost() const {
  const auto [lead, progress, parity] = Measure();
  if (progress > .9f) return false;
  if (parity >= 0) return lead <= 200;
  // At a parity of -.4 it may boost only up to .55 of the track, and only while it isn't ahead of
  // the player.
  return progress <= .85f - std::abs(.75f * parity) && lead <= 0;
}

void RaceOpponentLogic::EachFrame() {
  if (!Car || Car->DidCrash || !Car->Handling()) return;
  Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !GameEngine::PlayerCar()) return;
  // The flag is touched only once the engines are enabled, so the launch boost comes exactly once
  // and not before.
  if (race->IsCarEngineEnabled() && !std::exchange(_didTachoSimulationBoost, true)) LaunchBoost();

  Standing at = Measure();
  const float delta = Timers::GameDT(), progress = at.progress;
  if (progress < .5f) {  // weaker cars hold out longer in the first half
    _initialBuffParitySinOffset += delta * .025f;
    // Changes only this frame's copy; the car's own parity stays, and CanBoost measures it afresh.
    // At a quarter of the track and the peak of the wave, -.5 becomes -.5 + .75 * .25 * 2 = -.125.
    if (at.parity < .25f) at.parity += (std::abs(std::sin(_initialBuffParitySinOffset)) * .25f - at.parity) * (.5f - progress) * 2;
  }
  StartMidRaceAcceleration(at);

  Ref<TrackManager> track = race->Level() ? race->Level()->trackManager : nullptr;
  const bool finite = track && (track->useFixedTrackSet || track->useFiniteFixedRandomArrangement);
  float sum = SpacingFromRivals(progress);
  if (at.lead > 0) sum += WaitForPlayer(at, finite);
  // Has to follow the shares above, as CatchUp may drop them and return a value of its own.
  if (finite) sum = progress < .9f ? CatchUp(at, sum) : sum + FinalStretch(at);
  if (_midRaceAccelSeconds > 0) {
    // Braking is ignored during the acceleration, and the extra .5 fades out over its last second.
    sum = Clamp01(sum) + .5f * Clamp01(_midRaceAccelSeconds);
    _midRaceAccelSeconds -= delta;
  }
  sum += LeaveStart(at.parity);

  // Anger at the player's hits cools by 1 a second; 50 of it still adds .5 to the wish.
  _agitationFromPlayerDamage = Clamp(_agitationFromPlayerDamage - delta, 0, 100);
  const float wanted = Clamp(sum + _agitationFromPlayerDamage / 100 - .05f, -1, 1);
  _easedSpeedAdjust += (wanted - _easedSpeedAdjust) * Timers::Frac5();
  if (race->EngineState() == ENGINESTATE::running) _initialBoost = std::max(_initialBoost - delta * .08f, 0.f);
  // Limits how far a strong rival slows down: a parity of .5 stops at -.55, one of 1 at -.1.
  if (at.parity > 0 && _easedSpeedAdjust < 0) _easedSpeedAdjust = std::max(_easedSpeedAdjust, at.parity * .9f - 1);
  Car->Handling()->ApplySpeedModifiers(Clamp(_easedSpeedAdjust, -1.25f, 1), 1, 0);
}

void RaceOpponentLogic::LaunchBoost() {
  Car->Handling()->RefillBoost(RandomNorv::Value() * .5f + .5f);
  Car->Handling()->TriggerBoost();
}

// Once in a race, a rival that has fallen back comes up again.
void RaceOpponentLogic::StartMidRaceAcceleration(const Standing& at) {
  if (!_midRaceAccelUsed) {
    // The window is a twentieth of the track. While no case fits, the chance stays unused and is
    // tried again each frame until the window closes.
    if (at.progress <= _midRaceAccelRandom || at.progress >= _midRaceAccelRandom + .05f || at.parity <= -.25f) return;
    if (at.lead < -25 && at.parity < .1f) _midRaceAccelSeconds = at.lead < -100 ? 15 : 8;
    if (at.lead < 25 && at.parity <= 0) _midRaceAccelSeconds = 4;
    _midRaceAccelUsed = _midRaceAccelSeconds > 0;
  } else if (at.lead > (at.parity > 0 ? 50 : 25)) {
    _midRaceAccelSeconds = 0;
  }
}

float RaceOpponentLogic::SpacingFromRivals(float progress) const {
  if (Car->TrackProgressVal() <= 5 || progress >= .92f) return 0;
  float sum = 0;
  for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car) continue;
    // Reaches 50 m. A rival 25 m ahead gives .75 * .75 * -.17 = -.1, one as far behind .11, so
    // cars in a bunch spread out.
    const float distance = engine::SqrMagnitude(PlaceOf(*rival) - PlaceOf(*Car)), closeness = 1 - distance / 2500;
    if (closeness > 0) sum += closeness * closeness * (rival->TrackProgressVal() > Car->TrackProgressVal() ? -.17f : .2f);
  }
  return sum;
}

// Ahead of the player: the weaker it is, the more it slows down.
float RaceOpponentLogic::WaitForPlayer(const Standing& at, bool finite) const {
  const float lead = at.lead, gap = std::abs(at.parity);
  float sum = 0;
  // At a parity of -.4 and a lead of 50 m this is .4 + .1 + .2 + .05, so the rival slows by .75.
  if (at.parity < 0) sum -= gap * Clamp01(lead / 50) + .1f + .5f * gap + .05f;
  if (finite) {
    if (lead > 50 && at.progress > .7f) sum -= .15f * Clamp01((at.progress - .7f) / .3f) * Clamp01((lead - 50) / 50);
    if (at.progress > .88f) sum -= .1f * Clamp01((at.progress - .88f) / .12f) * Clamp01(lead / 10);
  }
  if (lead > 50) {
    const float far = Clamp01((lead - 50) / 100);
    sum -= at.parity > 0 ? (1 - gap) * far * .1f * .125f : gap * far * .2f;
  }
  if (lead > 150) {
    const float far = Clamp01((lead - 150) / 100);
    sum -= at.parity > 0 ? 1.15f * (1 - gap) * far * .75f : 2 * (.5f * gap + .5f) * far * .6f;
  }
  return sum;
}

float RaceOpponentLogic::CatchUp(const Standing& at, float sum) const {
  const float behind = -at.lead, gap = std::abs(at.parity);
  if (behind > 50 && at.parity > 0) sum += (.75f * gap + .25f) * Clamp01((behind - 50) / 100) * .1f;
  if (behind > 150) {
    const float far = Clamp01((behind - 150) / 100);
    sum += at.parity > 0 ? 2 * (.5f * gap + .5f) * far * .75f : .5f * (1 - gap) * far * .6f;
  }
  // From 100 m behind, all but the weakest drop the sum, with spacing and the rest, for a plain
  // pull: .5 at 150 m, 1 from 200 m.
  return behind > 100 && at.parity > -.25f ? Clamp01((behind - 100) / 100) : sum;
}

float RaceOpponentLogic::FinalStretch(const Standing& at) {
  // Runs from 0 at nine tenths of the track to 1 at its end, so the change comes in gradually.
  const float gap = std::abs(at.parity), share = (at.progress - .9f) / .1f;
  if (at.lead <= 0 && at.parity <= 0) return -.25f * gap * share;
  float sum = -(at.parity > 0 ? (.75f * gap + .25f) * .25f : gap * .5f) * share;
  if (at.parity < 0 && at.lead > 0) sum -= .05f * gap * Clamp01(at.lead / 100);
  return sum;
}

// While the player isn't in front of it.
float RaceOpponentLogic::LeaveStart(float parity) const {
  const Vector3 toPlayer = engine::Normalized(PlaceOf(*GameEngine::PlayerCar()) - PlaceOf(*Car));
  // A player within 60 degrees of the nose counts as in front, and the extra ends. The caller has
  // made sure that there is a player car.
  if (engine::Dot(Car->object->Transform()->Forward(), toPlayer) >= .5f) return 0;
  if (parity >= 0) return _initialBoost * .025f + (1 - parity) * .05f * _initialBoostRandom;
  // With a parity of -.5, _initialBoost at 1 and a random share of .2, this adds .04. It drains
  // away with _initialBoost as the race runs.
  return _initialBoostRandom * _initialBoost * (std::abs(parity) * .2f + .1f);
}

}  // namespace KovraEngine
