#pragma once
#include "game/race/opponents/Ramp.h"

namespace KovraEngine {

// How fast the cars drive that the player has to take down (TakedownOpponentLogic): just ahead of the player, out of reach until
// their evasion timer has run out, then within reach.
//
// Speed-ups and slowdowns are parts of the speed modifier, which RivalLogic.h explains. The lead is the distance in m by which the
// target is ahead of the player. Parity compares the target's car with the player's, from -1 (much weaker) to 1 (much stronger).
// The evasion timer is in s, and continues below 0. The "next" target is the one directly ahead of the player.
struct TakedownTargetTuning {
  // Staying out of reach until the evasion timer has run out.
  struct {
    float maxLead = 75;          // up to this lead, a target evades
    float fadeRange = 5;         // time in s before the end of the evasion, in which it weakens
    float amount = .66f;         // speed-up; halved for cars no better than the player's
    float perParity = 5;         // how fast the speed-up rises with the parity: complete from .2 on
    float patience = 30;         // s after the start of the race; from then on, the next target evades for a shorter time
    float nextMaxSeconds = 5;    // the evasion timer of the next target is then no higher than this
    float nextTimerRate = 1.5f;  // the evasion timer of the next target runs faster by this factor
    float furyMaxSeconds = 10;   // highest evasion timer of all targets while the player is in fury mode
  } evading;

  // Slowing down for the player.
  struct {
    Ramp farLead{.from = 125, .length = 100};  // slowdown of all targets, by their lead
    float maxEvasion = 15;                     // the slowdown begins once the evasion timer is below this
    float nextMaxEvasion = 5;                  // the further slowdown of the next target begins once its timer is below this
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
    Patience longWait[3] = {{.evasion = -30, .maxParity = .18f, .amount = .04f},
        {.evasion = -60, .maxParity = .05f, .amount = .04f}, {.evasion = -90, .maxParity = 0, .amount = .08f}};
  } waiting;

  // Behaviour of a target while the player overtakes it: the target speeds up to get ahead again, because the player can only take
  // down cars from behind or from the side. Angles are between the player's velocity and the direction to the target.
  struct {
    // The target expects to be overtaken if the player's position after playerLookAheadTime lies beyond its own position after
    // ownLookAheadTime, at their present speeds. The player must therefore be clearly faster than the target.
    float playerLookAheadTime = 25;  // s
    float ownLookAheadTime = 35;     // s
    // The target is beside the player.
    float besideMinAngle = .68722343f;  // radians (7/32 π, 39 degrees)
    float besideRange = 40;             // m
    float besideModifier = .1f;         // speed modifier while the target is beside the player
    // The target is behind the player.
    float behindMinAngle = 1.1780972f;  // radians (3/8 π, 67 degrees)
    float behindModifier = .15f;
    float wellBehind = 10;   // m behind the player from which on the target boosts, and drives as fast as possible
    float boostLevel = .5f;  // level to which the boost tank is filled
    struct Step {
      float distance;  // m behind the player
      float amount;    // added to the speed-up and to the push from this distance on
    };
    Step furtherBehind[4] = {{.distance = 25, .amount = .15f}, {.distance = 75, .amount = .3f}, {.distance = 120, .amount = .5f},
        {.distance = 200, .amount = 1}};
    float reminderLead = -25;  // from this lead on, the player is reminded of the brakes
    // Additional push for an overtaken target, see SpeedModifierOptions::extraSpeedBoost. Once the target is ahead again, the push
    // fades out.
    float extraSpeed = 2.5f;    // push per unit of the speed-up
    float maxAfterTime = 2;     // longest time in s in which it fades out
    float extraSpeedAfter = 5;  // push per second that is left of this time
  } overtaken;

  // On an endless track, a target that has fallen far behind reappears ahead of the player, as in endless races: otherwise the
  // player couldn't catch it any more.
  struct {
    float lead = -100;  // reappears from this lead on
    float ahead = 300;  // m ahead of the player at which it reappears
  } lost;

  // During the first seconds of the race, targets stay out of reach.
  struct {
    float seconds = 3;
    float range = 60;       // m from the player within which a target speeds up
    float fadeRange = 65;   // m; the speed-up is 1 - distance / fadeRange
    float closeRange = 30;  // m from the player within which it also boosts
    float closeAmount = .33f;
    float closeBoostLevel = .5f;
    float behindAmount = .5f;  // further speed-up of a target behind the player, which also boosts
    float behindBoostLevel = 1;
  } stayingAhead;

  // The further ahead a target is, the lower its speed limit; at lostLead it brakes.
  struct {
    float nextLead = 10;        // from this lead on, the next target doesn't speed up
    float nextMaxParity = .1f;  // targets with a higher parity may still speed up
    float farLead = 150;
    float farMaxSpeed = .25f;  // highest speed modifier from farLead on
    float lostLead = 250;
  } reach;

  // Speeds up targets with others close behind, so that they don't drive in a bunch.
  struct {
    float interval = .2f;  // s between two checks
    float range = 75;      // m between two targets within which the one in front speeds up
    float perRival = .2f;  // speed-up per check for each target directly behind, before "amount"
    float fadeRate = .2f;  // the speed-up loses a tenth of this share, so 2 %, per 1/60 s
    float amount = 3;      // factor on the result
  } spacing;

  float boostMaxLead = 50;       // targets boost only up to this lead
  float nextBoostMaxLead = -25;  // the same for the next target, which therefore only boosts behind the player

  float trackCheckDelay = 1;        // time in s after a target's creation in which the end of the road isn't looked for yet
  float modifierAtEndOfTrack = -2;  // speed modifier with which targets stop where the road ends: the strongest braking
};

}  // namespace KovraEngine
