#pragma once
#include <utility>
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"

// How fast rivals drive. All rules add up to one speed modifier, which is recalculated each frame and smoothed: +1 raises the car's
// top speed by 45 % and adds acceleration, -1 lowers it by 54 %. Values without a unit are parts of this modifier. Some factors are
// split in two ("…Extra", "factor"): to merge them would change the rounding, and thereby the course of races.
//
// Distances are in m. Progress is the share of the track already driven. Parity compares the rival's car with the player's, from -1
// (much weaker) to 1 (much stronger); the gap is its absolute value.
namespace KovraEngine {

// A factor that rises from 0 at "from" to 1 at "from" + "length".
struct Ramp {
  float from;
  float length;
  float Evaluate(float value) const { return engine::Clamp01((value - from) / length); }
};

// A speed modifier that depends on the distance to the player and on the gap. Example: {1, -1, {50, 100}, .2f} starts at 50 m and
// is complete at 150 m. There it is .2 for an equal car, .1 for a gap of .5, and 0 for a gap of 1.
struct DistanceModifier {
  float weight;
  float weightPerGap;
  Ramp distance;
  float amount;
  float factor = 1;
  float Evaluate(float metres, float gap) const {
    return factor * (weightPerGap * gap + weight) * distance.Evaluate(metres) * amount;
  }
};

// Rivals that race for a position (RaceOpponentLogic): close enough to the player for an exciting race.
struct RaceRivalTuning {
  // Ahead of the player, a rival waits; weaker cars wait more.
  struct {
    DistanceModifier stronger{1, -1, {50, 100}, .0125f};
    DistanceModifier strongerFar{1, -1, {150, 100}, .75f, 1.15f};
    DistanceModifier weaker{0, 1, {50, 100}, .2f};
    DistanceModifier weakerFar{1, 1, {150, 100}, .6f};
    // Weaker cars slow down at any lead, by: gap × weakerLead(lead) + weakerBase + weakerPerGap × gap + weakerExtra.
    float weakerBase = .1f;
    float weakerPerGap = .5f;
    float weakerExtra = .05f;
    Ramp weakerLead{0, 50};
    // On a finite track, weaker cars also slow down late in the race, by: late × lateProgress(progress) × lateLead(lead); and again
    // just before the finish, by the same formula with the "last" values.
    Ramp lateProgress{.7f, .3f};
    Ramp lateLead{50, 50};
    Ramp lastProgress{.88f, .12f};
    Ramp lastLead{0, 10};
    float late = .15f;
    float last = .1f;
  } waiting;

  // Behind the player, a rival catches up on a finite track.
  struct {
    DistanceModifier stronger{.25f, .75f, {50, 100}, .1f};
    DistanceModifier strongerFar{1, 1, {150, 100}, .75f};
    DistanceModifier weakerFar{1, -1, {150, 100}, .3f};
    Ramp fallenBack{100, 100};  // from this distance on, this rule replaces all others, except for much weaker cars
    float fallenBackMinParity = -.25f;
  } catchingUp;

  // Near the player, a rival matches the player's pace and aims for a place slightly ahead; with a weaker car, further back.
  struct {
    float range = 250;                // distance in m from the player at which this rule ends
    float lead = 15;                  // m ahead of the player
    float weakerLeadReduction = 110;  // distance in m by which the weakest car aims further back
    float pullPerMetre = .6f;         // m/s per metre of distance from that place
    float maxPull = 20;               // m/s; limited so that the gain of a long boost isn't lost again at once
    float delay = 4.5f;               // s; since a rival follows with this delay, it overshoots when the player brakes
    float minSpeedRatio = .7f;        // share of its own top speed: rivals must neither visibly wait nor win by being slow
    float fullSpeedDeficit = 12;      // m/s below the wanted speed at which the modifier reaches 1
  } pacing;

  // Over the last tenth of a finite track, a rival lets the player get away.
  struct {
    Ramp progress{.9f, .1f};
    // Stronger cars slow down by: strongerPerGap × gap + stronger.
    float stronger = .0625f;
    float strongerPerGap = .1875f;
    // Weaker cars slow down by: gap × weakerBehind if they are behind the player, or gap × weakerInFront if they are ahead.
    float weakerBehind = .25f;
    float weakerInFront = .5f;
    // Ahead of the player, weaker cars slow down further, by: weakerLead × gap × lead(lead).
    float weakerLead = .05f;
    Ramp lead{0, 100};
  } finalStretch;

  // Keeps rivals apart, except near the start and the finish.
  struct {
    float range = 50;
    float minDistance = 5;
    float maxProgress = .92f;
    float behindOther = -.17f;  // change of speed right behind another rival; fades with the distance, like the next value
    float aheadOfOther = .2f;
  } spacing;

  // At the start, rivals with the player beside or behind them are faster. The effect fades out over 12.5 s.
  struct {
    float minRandomFactor = .1f;  // the factor is drawn once per race
    float randomFactorRange = .2f;
    float fadingPerSecond = .08f;
    float maxFacingCosine = .5f;  // the rule ends once the player is within 60 degrees of the rival's forward direction
    float equal = .025f;
    float equalRandomAmount = .05f;  // lower for stronger cars; the only part that doesn't fade out
    float weakerRandomAmount = .1f;
    float weakerRandomAmountPerGap = .2f;
    float minBoostLevel = .5f;  // all rivals start with a boost of this level or more
    float boostLevelRange = .5f;
  } start;

  // In the first half of the track, rivals with weaker cars drive as if their cars were better, in slow waves.
  struct {
    float maxProgress = .5f;
    float maxParity = .25f;
    float parity = .25f;
    float waveRate = .025f;  // radians per second
  } firstHalf;

  // Once per race, a rival that has fallen back catches up, from a random point of the track on.
  struct {
    float minProgress = .1f;
    float progressRange = .6f;
    float window = .05f;  // progress within which it has to start
    float minParity = -.25f;
    // Cars no stronger than the player's catch up for equalSeconds if they are less than equalLead ahead.
    float equalLead = 25;
    float equalSeconds = 4;
    // Slightly stronger cars catch up if they are at least 25 m behind the player, and get more time from 100 m on.
    float maxParity = .1f;
    float lead = -25;
    float seconds = 8;
    float farLead = -100;
    float farSeconds = 15;
    float amount = .5f;          // fades over the last second
    float strongerMaxLead = 50;  // distance in m ahead of the player at which this rule ends for stronger cars
    float weakerMaxLead = 25;
  } midRace;

  // Agitation caused by the player's hits, which fades by 1 per second; the maximum raises the modifier by 1.
  float maxAgitation = 100;

  float baseModifier = -.05f;
  float minModifier = -1.25f;
  float strongerMinModifier = -1;
  float strongerMinModifierPerParity = .9f;

  // Boost: weaker cars stop boosting earlier, and never boost ahead of the player.
  float boostMaxProgress = .9f;
  float boostMaxLead = 200;
  float weakerBoostMaxProgress = .85f;
  float weakerBoostProgressPerParity = .75f;
};

// The escort (AIEscort), an AI car that drives ahead of the player.
struct EscortTuning {
  float tolerance = 25;               // m around its place
  float fullCorrectionDistance = 75;  // m over which a correction grows to its full amount

  // The escort slows down if it is too far ahead of the player.
  float aheadSlowdown = .25f;
  float farAheadSlowdown = 1.5f;

  // The escort speeds up to flee if the player is near.
  float lostDistance = 120;  // distance in m behind its place from which on the escort no longer flees
  float fleeingSpeedUp = .75f;
  float fleeingPerSpeed = .35f;      // factor per m/s of a player who comes up fast; outweighs the other rules at any usual speed
  float collisionDistance = 275;     // distance in m within which a faster player is taken into account
  float collisionSpeedRatio = 1.5f;  // the player counts as faster from this multiple of the escort's speed on

  // The escort speeds up to catch up if it is behind the player.
  float behindSpeedUp = .33f;
  float farBehindSpeedUp = 1.5f;
};

// Rivals that are to be taken down (TakedownOpponentLogic): just ahead of the player, out of reach until their evasion timer has
// run out, then within reach. The timer is in s, and continues below 0. A "next" target has no other target between the player and
// itself.
struct TakedownTargetTuning {
  struct {
    float maxLead = 75;   // m ahead of the player up to which a target evades
    float fadeRange = 5;  // time in s before the end of the evasion, in which it weakens
    float amount = .66f;  // halved for cars no better than the player's
    float perParity = 5;
    // The next target gives up earlier, after "patience" seconds of the race. So do all targets if the player is in fury mode.
    float patience = 30;
    float nextMaxSeconds = 5;
    float nextTimerRate = 1.5f;
    float furyMaxSeconds = 10;
  } evading;

  // Slowing down for the player.
  struct {
    Ramp farLead{125, 100};
    float maxEvasion = 15;
    float nextMaxEvasion = 5;
    // The next target slows down further, by: next × Clamp(lead / nextLead, nextMin, nextMax). Weaker cars slow down more, and
    // stronger ones less, according to nextPerParity.
    float next = 1.5f;
    float nextLead = 150;
    float nextMin = .2f;
    float nextMax = 2;
    float nextPerParity = 5;
    // Slowing down further after a long chase: applies while the evasion timer and the parity are below these values.
    struct Patience {
      float evasion;
      float maxParity;
      float amount;
    };
    Patience longWait[3] = {{-30, .18f, .04f}, {-60, .05f, .04f}, {-90, 0, .08f}};
  } waiting;

  // The player is level with the target or ahead of it. Angles are between the player's velocity and the direction to the target.
  struct {
    // The target expects to be overtaken if the player's position after playerLookAheadTime lies beyond its own position after
    // ownLookAheadTime, at their present speeds. The player must therefore be clearly faster than the target.
    float playerLookAheadTime = 25;     // s
    float ownLookAheadTime = 35;        // s
    float besideMinAngle = .68722343f;  // radians (39 degrees)
    float besideRange = 40;
    float besideSpeed = .1f;
    float behindMinAngle = 1.1780972f;  // radians (67 degrees)
    float behindSpeed = .15f;
    float wellBehind = 10;
    float farBehind = 50;
    float boostLevel = .5f;
    // Pairs of the distance behind the player in m and the additional speed.
    std::pair<float, float> furtherBehind[4] = {{25, .15f}, {75, .3f}, {120, .5f}, {200, 1}};
    float reminderLead = -25;  // m relative to the player, from which on the player is reminded of the brakes
    // Speed beyond the car's own, which continues for a moment once the target is ahead again.
    float extraSpeed = 2.5f;
    float maxAfterTime = 2;  // s
    float extraSpeedAfter = 5;
  } overtaken;

  // On an endless track, a target that has fallen this far behind reappears ahead of the player, as in endless races: otherwise the
  // player couldn't catch it any more. In m.
  struct {
    float lead = -100;
    float ahead = 300;
  } lost;

  // During the first seconds of the race, targets stay out of reach.
  struct {
    float seconds = 3;
    float range = 60;
    float fadeRange = 65;
    float closeRange = 30;
    float closeAmount = .33f;
    float closeBoostLevel = .5f;
    float overtaken = .5f;
  } stayingAhead;

  // The further ahead a target is, the lower its speed limit; at lostLead it brakes.
  struct {
    float nextLead = 10;
    float nextMaxParity = .1f;
    float farLead = 150;
    float farMaxSpeed = .25f;
    float lostLead = 250;
  } reach;

  // Speeds up targets with others close behind, so that they don't drive in a bunch.
  struct {
    float interval = .2f;  // s between two checks
    float range = 75;
    float perRival = .2f;
    float fadeRate = .2f;
    float amount = 3;
  } spacing;

  // Targets boost only up to this distance in m ahead of the player; the next target only if it is behind the player.
  float boostMaxLead = 50;
  float nextBoostMaxLead = -25;
  // Where the road ends, targets stop.
  float trackCheckDelay = 1;  // time in s after a target's creation in which the end of the road isn't looked for yet
  float speedAtEndOfTrack = -2;
};

}  // namespace KovraEngine
