#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"

// How fast rivals drive. All rules add up to one speed modifier, which is recalculated each frame and smoothed: +1 raises the car's
// top speed by 45 % and adds acceleration, -1 lowers it by 54 %. Values without a unit are parts of this modifier. Some factors are
// split in two ("…Extra", "factor"): to merge them would change the rounding, and thereby the course of races.
//
// Distances are in m. Progress is the share of the track already driven. Parity compares the rival's car with the player's, from -1
// (much weaker) to 1 (much stronger); the gap is its absolute value.
namespace KovraEngine {

// Rises from 0 at "from" to 1 after "length".
struct Ramp {
  float from, length;
  float Evaluate(float value) const { return engine::Clamp01((value - from) / length); }
};

// A speed modifier that depends on the distance to the player and on the gap. Example: {1, -1, {50, 100}, .2f} starts at 50 m and
// is complete at 150 m. There it is .2 for an equal car, .1 for a gap of .5, and 0 for a gap of 1.
struct DistanceModifier {
  float weight, weightPerGap;
  Ramp distance;
  float amount, factor = 1;
  float Evaluate(float metres, float gap) const {
    return factor * (weightPerGap * gap + weight) * distance.Evaluate(metres) * amount;
  }
};

// Rivals that race for a position (RaceOpponentLogic): close enough to the player for an exciting race.
struct RaceRivalTuning {
  // Ahead of the player, a rival waits; weaker cars wait more.
  struct {
    DistanceModifier stronger{1, -1, {50, 100}, .0125f}, strongerFar{1, -1, {150, 100}, .75f, 1.15f};
    DistanceModifier weaker{0, 1, {50, 100}, .2f}, weakerFar{1, 1, {150, 100}, .6f};
    float weakerBase = .1f, weakerPerGap = .5f, weakerExtra = .05f;  // at any lead; the gap itself is added over weakerLead
    Ramp weakerLead{0, 50};
    // On a finite track also late in the race, and again just before the finish.
    Ramp lateProgress{.7f, .3f}, lateLead{50, 50}, lastProgress{.88f, .12f}, lastLead{0, 10};
    float late = .15f, last = .1f;
  } waiting;

  // Behind the player, a rival catches up on a finite track.
  struct {
    DistanceModifier stronger{.25f, .75f, {50, 100}, .1f}, strongerFar{1, 1, {150, 100}, .75f}, weakerFar{1, -1, {150, 100}, .3f};
    Ramp fallenBack{100, 100};  // from this distance on, this rule replaces all others, except for much weaker cars
    float fallenBackMinParity = -.25f;
  } catchingUp;

  // Near the player, a rival matches the player's pace and aims for a place slightly ahead; with a weaker car, further back.
  struct {
    float range = 250;                           // m from the player at which this rule ends
    float lead = 15, weakerLeadReduction = 110;  // m ahead of the player, and its reduction for the weakest car
    float pullPerMetre = .6f;                    // m/s per metre of distance from that place
    float maxPull = 20;                          // m/s; limited so that the gain of a long boost isn't lost again at once
    float delay = 4.5f;                          // s; since a rival follows with this delay, it overshoots when the player brakes
    float minSpeedRatio = .7f;    // share of its own top speed: rivals must neither visibly wait nor win by being slow
    float fullSpeedDeficit = 12;  // m/s below the wanted speed at which the modifier reaches 1
  } pacing;

  // Over the last tenth of a finite track, a rival lets the player get away.
  struct {
    Ramp progress{.9f, .1f};
    // Values for weaker cars are multiplied by the gap.
    float stronger = .0625f, strongerPerGap = .1875f, weakerBehind = .25f, weakerInFront = .5f;
    float weakerLead = .05f;  // in addition while ahead, the further the more
    Ramp lead{0, 100};
  } finalStretch;

  // Keeps rivals apart, except near the start and the finish.
  struct {
    float range = 50, minDistance = 5, maxProgress = .92f;
    float behindOther = -.17f, aheadOfOther = .2f;  // at distance 0
  } spacing;

  // At the start, rivals with the player beside or behind them are faster. The effect fades out over 12.5 s.
  struct {
    float minRandomFactor = .1f, randomFactorRange = .2f;  // random factor, drawn once per race
    float fadingPerSecond = .08f;
    float maxFacingCosine = .5f;                    // cosine of the angle between the rival's forward direction and the player
    float equal = .025f, equalRandomAmount = .05f;  // equalRandomAmount is lower for stronger cars, and doesn't fade out
    float weakerRandomAmount = .1f, weakerRandomAmountPerGap = .2f;
    float minBoostLevel = .5f, boostLevelRange = .5f;  // level of the boost with which all rivals start
  } start;

  // In the first half of the track, weaker cars count as better ones, in slow waves.
  struct {
    float maxProgress = .5f, maxParity = .25f, parity = .25f, waveRate = .025f;  // radians per second
  } firstHalf;

  // Once per race, a rival that has fallen back catches up, from a random point of the track on.
  struct {
    float minProgress = .1f, progressRange = .6f, window = .05f, minParity = -.25f;
    float lead = -25, maxParity = .1f, seconds = 8;  // for rivals so far behind
    float farLead = -100, farSeconds = 15;
    float equalLead = 25, equalSeconds = 4;          // for cars no stronger than the player's; replaces the values above
    float amount = .5f;                              // fades over the last second
    float strongerMaxLead = 50, weakerMaxLead = 25;  // m ahead of the player at which it ends
  } midRace;

  // Agitation caused by the player's hits, which fades by 1 per second; the maximum raises the modifier by 1.
  float maxAgitation = 100;

  float baseModifier = -.05f, minModifier = -1.25f;
  float strongerMinModifier = -1, strongerMinModifierPerParity = .9f;

  // Boost: weaker cars stop boosting earlier, and never boost ahead of the player.
  float boostMaxProgress = .9f, boostMaxLead = 200, weakerBoostMaxProgress = .85f, weakerBoostProgressPerParity = .75f;
};

// Rivals that are to be taken down (TakedownOpponentLogic): just ahead of the player, out of reach until their evasion timer has
// run out (in s, continues below 0), then within reach. A "next" target has no other target between the player and itself.
struct TakedownTargetTuning {
  struct {
    float maxLead = 75,                  // m ahead of the player up to which a target evades
        fadeRange = 5;                   // s before the timer runs out
    float amount = .66f, perParity = 5;  // halved for cars no better than the player's
    // The next target gives up earlier, after "patience" seconds of the race. So do all targets if the player is in fury mode.
    float patience = 30, nextMaxSeconds = 5, nextTimerRate = 1.5f, furyMaxSeconds = 10;
  } evading;

  // Slowing down for the player.
  struct {
    Ramp farLead{125, 100};
    float maxEvasion = 15, nextMaxEvasion = 5;
    float next = 1.5f, nextLead = 150, nextMin = .2f, nextMax = 2, nextPerParity = 5;
    // Slowing down further after a long chase: applies while the evasion timer and the parity are below these values.
    struct Patience {
      float evasion, maxParity, amount;
    };
    Patience longWait[3] = {{-30, .18f, .04f}, {-60, .05f, .04f}, {-90, 0, .08f}};
  } waiting;

  // The player is level with the target or ahead of it. Angles between the player's velocity and the direction to the target are in
  // radians: 39 and 67 degrees.
  struct {
    float playerLookAheadTime = 25, ownLookAheadTime = 35;  // s by which both paths are extrapolated for the comparison
    float besideMinAngle = .68722343f, besideRange = 40, besideSpeed = .1f;
    float behindMinAngle = 1.1780972f, behindSpeed = .15f;
    float wellBehind = 10, farBehind = 50, boostLevel = .5f;
    // Pairs of the distance behind the player in m and the additional speed.
    std::pair<float, float> furtherBehind[4] = {{25, .15f}, {75, .3f}, {120, .5f}, {200, 1}};
    float reminderLead = -25;  // m relative to the player, from which on the player is reminded of the brakes
    // Speed beyond the car's own, which continues for a moment once the target is ahead again.
    float extraSpeed = 2.5f, maxAfterTime = 2, extraSpeedAfter = 5;  // maxAfterTime in s
  } overtaken;

  // On an endless track, a target that has fallen this far behind reappears ahead of the player, as in endless races: otherwise the
  // player couldn't catch it any more. In m.
  struct {
    float maxLead = -100, ahead = 300;
  } lost;

  // During the first seconds of the race, targets stay out of reach.
  struct {
    float seconds = 3, range = 60, fadeRange = 65, closeRange = 30, closeAmount = .33f, closeBoostLevel = .5f, overtaken = .5f;
  } stayingAhead;

  // The further ahead a target is, the lower its speed limit; at lostLead it brakes.
  struct {
    float nextLead = 10, nextMaxParity = .1f, farLead = 150, farMaxSpeed = .25f, lostLead = 250;
  } reach;

  // Speeds up targets with others close behind, so that they don't drive in a bunch.
  struct {
    float interval = .2f;  // s between two checks
    float range = 75, perRival = .2f, fadeRate = .2f, amount = 3;
  } spacing;

  // In m ahead of the player, up to which targets boost; the next target only if it is behind.
  float boostMaxLead = 50, nextBoostMaxLead = -25;
  // Where the road ends, targets stop.
  float trackCheckDelay = 1,  // s after creation, before which this isn't checked
      speedAtEndOfTrack = -2;
};

}  // namespace KovraEngine
