// How rivals keep their distance to the other cars. Each rule returns its part of the speed modifier, which RivalLogic.h explains.
// The amounts are tuning values. Some factors could be combined, but this would change the rounding, and so the course of races.
#include "game/race/opponents/RaceOpponentLogic.h"
#include "game/race/opponents/Ramp.h"
#include "game/race/session/CarManager.h"
#include "game/race/session/GameEngine.h"
#include "game/race/track/LevelController.h"
#include "game/race/track/TrackManager.h"
#include "game/vehicle/physics/DriftCar.h"

using engine::Ref;

namespace KovraEngine {

// Distances to the player in m, over which rules reach their full strength.
static constexpr Ramp nearPlayer{.from = 50, .length = 100};
static constexpr Ramp farFromPlayer{.from = 150, .length = 100};

static constexpr Ramp finalStretch{.from = .9f, .length = .1f};  // shares of the track

static bool HasFinish() {
  const Ref<LevelController> level = GameEngine::Instance()->Level();
  const Ref<TrackManager> track = level ? level->trackManager : nullptr;
  return track && (track->useFixedTrackSet || track->useFiniteFixedRandomArrangement);
}

// Ahead of the player, a rival waits; behind, it catches up, until the final stretch begins.
float RaceOpponentLogic::KeepPosition(const RaceStatus& status) const {
  const bool hasFinish = HasFinish();
  float sum = SpacingFromRivals(status.progress);
  if (status.lead > 0) sum += WaitForPlayer(status, hasFinish);
  if (!hasFinish) return sum;
  if (status.progress >= finalStretch.from) return sum + FinalStretch(status);

  // Catches up with the player, a stronger car more. Ahead of the player, these amounts are 0.
  const float behind = -status.lead;
  const float gap = status.ParityGap();
  const bool isMuchWeaker = status.parity <= -.25f;
  if (behind > 100 && !isMuchWeaker) return Ramp{.from = 100, .length = 100}.Evaluate(behind);  // ignores the spacing from rivals
  if (!status.IsStronger()) return sum + (1 - gap) * farFromPlayer.Evaluate(behind) * .3f;
  const float nearAmount = (.75f * gap + .25f) * nearPlayer.Evaluate(behind) * .1f;
  const float farAmount = (1 + gap) * farFromPlayer.Evaluate(behind) * .75f;
  return sum + nearAmount + farAmount;
}

// Keeps rivals apart, except near the start and the finish: a rival slows down right behind another rival, and speeds up right in
// front of another rival.
float RaceOpponentLogic::SpacingFromRivals(float progress) const {
  constexpr float range = 50;  // m between two rivals
  const float distance = Car->TrackProgressVal();
  if (distance <= 5 || progress >= .92f) return 0;
  float sum = 0;
  for (const Ref<DriftCar>& rival : GameEngine::Instance()->CarManager()->GetRivalCarsNonAlloc()) {
    if (!rival || rival == Car) continue;
    const float closeness = ClosenessTo(*rival, range);
    const bool isBehindRival = rival->TrackProgressVal() > distance;
    if (closeness > 0) sum += closeness * closeness * (isBehindRival ? -.17f : .2f);
  }
  return sum;
}

// The further ahead a rival is and the weaker its car, the more it slows down.
float RaceOpponentLogic::WaitForPlayer(const RaceStatus& status, bool hasFinish) {
  const float lead = status.lead;
  const float gap = status.ParityGap();
  float sum = 0;
  if (status.IsWeaker()) sum -= gap * Ramp{.from = 0, .length = 50}.Evaluate(lead) + .1f + .5f * gap + .05f;

  // All rivals slow down late in the race, and again just before the finish.
  if (hasFinish) {
    const float lateInRace = Ramp{.from = .7f, .length = .3f}.Evaluate(status.progress);
    const float beforeFinish = Ramp{.from = .88f, .length = .12f}.Evaluate(status.progress);
    sum -= .15f * lateInRace * Ramp{.from = 50, .length = 50}.Evaluate(lead);
    sum -= .1f * beforeFinish * Ramp{.from = 0, .length = 10}.Evaluate(lead);
  }

  // All rivals slow down slightly from a lead of 50 m on, and strongly from 150 m on.
  if (status.IsStronger()) {
    sum -= (1 - gap) * nearPlayer.Evaluate(lead) * .0125f;
    sum -= 1.15f * (1 - gap) * farFromPlayer.Evaluate(lead) * .75f;
  } else {
    sum -= gap * nearPlayer.Evaluate(lead) * .2f;
    sum -= (1 + gap) * farFromPlayer.Evaluate(lead) * .6f;
  }
  return sum;
}

// Slows a rival down more and more towards the finish, so that a close race ends with the player's victory.
float RaceOpponentLogic::FinalStretch(const RaceStatus& status) {
  const float gap = status.ParityGap();
  const float stretch = (status.progress - finalStretch.from) / finalStretch.length;  // 0 where it begins, 1 at the finish
  if (status.IsStronger()) return -(.1875f * gap + .0625f) * stretch;
  if (status.lead <= 0) return -.25f * gap * stretch;
  return -(.5f * gap * stretch + .05f * gap * Ramp{.from = 0, .length = 100}.Evaluate(status.lead));
}

}  // namespace KovraEngine
