#pragma once
#include "game/race/opponents/Ramp.h"

namespace KovraEngine {

// A part of the speed modifier that depends on the distance to the player and on the parity gap, which is 0 for equal cars and up
// to 1 for very different ones. Example: with a weight of 1, a weightPerGap of -1, a distance of 50 to 150 m and an amount of .2,
// it is complete at 150 m. There it is .2 for an equal car, .1 for a gap of .5, and 0 for a gap of 1.
struct DistanceModifier {
  float weight;
  float weightPerGap;
  Ramp distance;
  float amount;
  float factor = 1;  // separate from "amount", since their product would be rounded differently, which changes races
  float Evaluate(float meters, float gap) const {
    return factor * (weightPerGap * gap + weight) * distance.Evaluate(meters) * amount;
  }
};

// How fast rivals drive that race for a position (RaceOpponentLogic): close enough to the player for an exciting race.
//
// Speed-ups and slowdowns are parts of the speed modifier, which RivalLogic.h explains. Distances are in m. Progress is the share
// of the track already driven. Parity compares the rival's car with the player's, from -1 (much weaker) to 1 (much stronger); the
// gap is its absolute value.
struct RaceRivalTuning {
  // Ahead of the player, a rival waits; weaker cars wait more.
  struct {
    DistanceModifier stronger{.weight = 1, .weightPerGap = -1, .distance = {.from = 50, .length = 100}, .amount = .0125f};
    DistanceModifier strongerFar{
        .weight = 1, .weightPerGap = -1, .distance = {.from = 150, .length = 100}, .amount = .75f, .factor = 1.15f};
    DistanceModifier weaker{.weight = 0, .weightPerGap = 1, .distance = {.from = 50, .length = 100}, .amount = .2f};
    DistanceModifier weakerFar{.weight = 1, .weightPerGap = 1, .distance = {.from = 150, .length = 100}, .amount = .6f};
    // Weaker cars slow down at any lead, by: gap × weakerLead(lead) + weakerBase + weakerPerGap × gap + weakerExtra.
    Ramp weakerLead{.from = 0, .length = 50};
    float weakerBase = .1f;
    float weakerPerGap = .5f;
    float weakerExtra = .05f;  // separate from weakerBase, since their sum would be rounded differently, which changes races

    // On a finite track, all cars ahead of the player also slow down late in the race, by: late × lateProgress(progress) ×
    // lateLead(lead); and again just before the finish, by the same formula with the "last" values.
    float late = .15f;
    Ramp lateProgress{.from = .7f, .length = .3f};
    Ramp lateLead{.from = 50, .length = 50};
    float last = .1f;
    Ramp lastProgress{.from = .88f, .length = .12f};
    Ramp lastLead{.from = 0, .length = 10};
  } waiting;

  // Behind the player, a rival catches up on a finite track.
  struct {
    DistanceModifier stronger{.weight = .25f, .weightPerGap = .75f, .distance = {.from = 50, .length = 100}, .amount = .1f};
    DistanceModifier strongerFar{.weight = 1, .weightPerGap = 1, .distance = {.from = 150, .length = 100}, .amount = .75f};
    DistanceModifier weakerFar{.weight = 1, .weightPerGap = -1, .distance = {.from = 150, .length = 100}, .amount = .3f};
    // From 100 m behind the player on, this rule replaces the others for cars whose parity is above fallenBackMinParity.
    Ramp fallenBack{.from = 100, .length = 100};
    float fallenBackMinParity = -.25f;
  } catchingUp;

  // Near the player, a rival matches the player's pace and aims for a place slightly ahead; with a weaker car, further back.
  struct {
    float range = 250;                // distance in m from the player at which this rule ends
    float lead = 15;                  // m ahead of the player
    float weakerLeadReduction = 110;  // distance in m by which the weakest car aims further back
    float pullPerMeter = .6f;         // m/s per metre of distance from that place
    float maxPull = 20;               // m/s; limited so that the gain of a long boost isn't lost again at once
    float delay = 4.5f;               // s; since a rival follows with this delay, it overshoots when the player brakes
    float minSpeedRatio = .7f;    // lowest speed at which a rival aims, as a share of its top speed; slower cars would visibly wait
    float fullSpeedDeficit = 12;  // m/s below the wanted speed at which the modifier reaches 1
  } pacing;

  // Over the last tenth of a finite track, a rival lets the player get away.
  struct {
    Ramp progress{.from = .9f, .length = .1f};
    // Stronger cars slow down by: progress(progress) × (strongerPerGap × gap + stronger).
    float stronger = .0625f;
    float strongerPerGap = .1875f;
    // Weaker cars slow down by: progress(progress) × gap × weakerBehind if they are behind the player, or × weakerInFront if they
    // are ahead.
    float weakerBehind = .25f;
    float weakerInFront = .5f;
    // Ahead of the player, weaker cars slow down further, by: weakerLead × gap × lead(lead).
    float weakerLead = .05f;
    Ramp lead{.from = 0, .length = 100};
  } finalStretch;

  // Keeps rivals apart, except near the start and the finish.
  struct {
    float range = 50;       // m between two rivals
    float minDistance = 5;  // m from the start
    float maxProgress = .92f;
    float behindOther = -.17f;  // change of the speed modifier right behind another rival; fades with the distance
    float aheadOfOther = .2f;   // change of the speed modifier right in front of another rival
  } spacing;

  // At the start, rivals with the player beside or behind them are faster. The effect fades out over 12.5 s.
  struct {
    float minRandomFactor = .1f;  // the factor is drawn once per race
    float randomFactorRange = .2f;
    float fadingPerSecond = .08f;
    float maxFacingCosine = .5f;  // the rule doesn't apply while the player is within 60 degrees of the rival's forward direction
    float equal = .025f;          // speed-up of cars no weaker than the player's
    // Further speed-up of these cars, multiplied by the random factor; lower for stronger cars. This part doesn't fade out.
    float equalRandomAmount = .05f;
    float weakerRandomAmount = .1f;  // speed-up of weaker cars, multiplied by the random factor
    float weakerRandomAmountPerGap = .2f;
    float minBoostLevel = .5f;  // all rivals start with a boost of this level or more
    float boostLevelRange = .5f;
  } start;

  // In the first half of the track, rivals drive as if their parity were between 0 and .25, in slow waves. The effect decreases
  // towards the end of this half. It helps weaker cars; much stronger ones drive as usual.
  struct {
    float maxProgress = .5f;
    float maxParity = .25f;  // cars with a higher parity drive as usual
    float parity = .25f;     // highest parity of the waves
    float waveRate = .025f;  // radians per second
  } firstHalf;

  // Once per race, from a random point of the track on, a rival whose car is about as good as the player's speeds up for some
  // seconds, unless it is well ahead.
  struct {
    float minProgress = .1f;
    float progressRange = .6f;
    float window = .05f;      // share of the track after the random point within which the speed-up has to start
    float minParity = -.25f;  // cars with a lower parity don't speed up
    float amount = .5f;       // speed-up; fades over the last second
    // Cars no stronger than the player's: they speed up for equalSeconds if they are less than equalLead ahead.
    float equalLead = 25;
    float equalSeconds = 4;
    // Slightly stronger cars: they speed up only if they are well behind the player.
    float maxParity = .1f;  // cars with a higher parity don't speed up
    float lead = -25;       // m; they have to be further back than this
    float seconds = 8;
    float farLead = -100;  // m; cars that are even further back get farSeconds instead
    float farSeconds = 15;
    // Lead in m at which the speed-up ends early.
    float strongerMaxLead = 50;
    float weakerMaxLead = 25;
  } midRace;

  // Agitation caused by the player's hits, which fades by 1 per second; the maximum raises the modifier by 1.
  float maxAgitation = 100;

  float baseModifier = -.05f;  // added to the sum of all rules
  // Stronger cars slow down less: their modifier is at least strongerMinModifierPerParity × parity + strongerMinModifier.
  float strongerMinModifier = -1;
  float strongerMinModifierPerParity = .9f;

  // Boost: weaker cars stop boosting earlier, and never boost ahead of the player.
  float boostMaxProgress = .9f;
  float boostMaxLead = 200;
  float weakerBoostMaxProgress = .85f;  // reduced by weakerBoostProgressPerParity × gap
  float weakerBoostProgressPerParity = .75f;
};

}  // namespace KovraEngine
