#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Maths.h"

// How fast rivals go. What a rival answers to adds up to one number, worked out anew in each frame and eased: 1 gives it 45 % more
// top speed than its car has, and a push on top; -1 takes 54 % away. Amounts without a unit are parts of that number. Where two
// stand for one, "…Too" or "times", they are rounded one after the other, and the last digit decides how a race goes.
//
// Distances are in m. Progress is the share of the track that lies behind. Parity is how the car compares with the player's, from
// -1, much weaker, to 1, much stronger; the gap is the same without its sign.
namespace KovraEngine {

// 0 up to a value, 1 from so much further on.
struct Ramp {
  float from, length;
  float At(float value) const { return engine::Clamp01((value - from) / length); }
};

// An answer to how far away the player is, and to the gap. {1, -1, {50, 100}, .2f} begins at 50 m and is whole at 150 m: .2 for
// an equal car, half of it with half a gap, nothing with a full one.
struct RivalAnswer {
  float weight, weightPerGap;
  Ramp distance;
  float amount, times = 1;
  float At(float metres, float gap) const { return times * (weightPerGap * gap + weight) * distance.At(metres) * amount; }
};

// Who races for a place (RaceOpponentLogic): near enough to the player that there is a race.
struct RaceRivalTuning {
  // In front of the player it waits; the weaker it is, the more.
  struct {
    RivalAnswer stronger{1, -1, {50, 100}, .0125f}, strongerFar{1, -1, {150, 100}, .75f, 1.15f};
    RivalAnswer weaker{0, 1, {50, 100}, .2f}, weakerFar{1, 1, {150, 100}, .6f};
    float weakerAnywhere = .1f, weakerPerGap = .5f, weakerToo = .05f;  // from the first metre; and soon the gap itself:
    Ramp weakerLead{0, 50};
    // On a road with an end also late in the race, and once more just before the finish
    Ramp lateProgress{.7f, .3f}, lateLead{50, 50}, lastProgress{.88f, .12f}, lastLead{0, 10};
    float late = .15f, last = .1f;
  } waiting;

  // Behind the player it hurries, on a road with an end.
  struct {
    RivalAnswer stronger{.25f, .75f, {50, 100}, .1f}, strongerFar{1, 1, {150, 100}, .75f}, weakerFar{1, -1, {150, 100}, .3f};
    Ramp alone{100, 100};  // from there on nothing else counts, but for much weaker cars
    float aloneLeastParity = -.25f;
  } catchingUp;

  // Near the player it goes by the player's pace, and makes for a place of its own: a little ahead, and further back with a weaker car.
  struct {
    float range = 250;                    // m, where this has faded out
    float lead = 15, lostByWeaker = 110;  // m before the player, and how much less with the weakest car
    float pull = .6f;                     // m/s, for each metre that it is away from there
    float mostPull = 20;                  // m/s: what a long boost wins isn't lost again at once
    float delay = 4.5f;                   // s until it has followed: it shoots past who brakes
    float slowest = .7f;                  // of its own top speed: nobody is seen waiting, nor wins by being slow
    float whole = 12;                     // m/s that it is too slow, for all of the answer
  } company;

  // Over the last tenth of such a road it lets the player go.
  struct {
    Ramp progress{.9f, .1f};
    float stronger = .0625f, strongerPerGap = .1875f, weakerBehind = .25f, weakerInFront = .5f;  // weaker: times the gap
    float weakerLead = .05f;                                                                     // the same
    Ramp lead{0, 100};
  } finalStretch;

  // From other rivals it keeps away, but for the start and the finish.
  struct {
    float range = 50, leastWay = 5, mostProgress = .92f;
    float behindOther = -.17f, beforeOther = .2f;  // right here
  } spacing;

  // Whoever has the player beside or behind it gets away from the start; less and less, until it fades out after 12.5 s.
  struct {
    float leastChance = .1f, chanceRange = .2f;  // drawn once for a race
    float fadingPerSecond = .08f;
    float mostFacing = .5f;                     // cosine between its nose and the player
    float equal = .025f, equalByChance = .05f;  // the second less for stronger cars
    float weakerByChance = .1f, weakerByChancePerGap = .2f;
    float leastTank = .5f, tankRange = .5f;  // of the boost with which all start
  } start;

  // In the first half of the track weaker cars pass for better ones, in slow waves.
  struct {
    float mostProgress = .5f, mostParity = .25f, parity = .25f, pace = .025f;  // radians a second
  } firstHalf;

  // Once in a race who has fallen back comes up again, somewhere that is drawn.
  struct {
    float leastProgress = .1f, progressRange = .6f, window = .05f, leastParity = -.25f;
    float lead = -25, mostParity = .1f, seconds = 8;  // who lies so far behind
    float farLead = -100, farSeconds = 15;
    float equalLead = 25, equalSeconds = 4;  // no stronger than the player: instead of those above
    float amount = .5f;                      // fading over the last second
    float strongerEnd = 50, weakerEnd = 25;  // m before the player
  } midRace;

  // What it gets from the player's hits, 100 of it being 1; it fades by 1 a second.
  float mostAgitation = 100;

  float always = -.05f, slowest = -1.25f;
  float strongerSlowest = -1, strongerSlowestPerParity = .9f;

  // Boost: a weaker car not so late, and never in front of the player
  float boostMostProgress = .9f, boostMostLead = 200, weakerBoostMostProgress = .85f, weakerBoostProgressPerParity = .75f;
};

// Who is to be taken down (TakedownOpponentLogic): just ahead of the player, out of reach until its evasion timer has run out (in s,
// it goes on below 0), and then within reach. "The next" is the target that no other lies before, seen from the player.
struct TakedownTargetTuning {
  struct {
    float mostLead = 75, fadesOver = 5;  // s before the timer is out
    float amount = .66f, perParity = 5;  // half as much for whom no better car helps
    // The next gives up sooner, after so many s of the race; so does everybody in front of a player in fury
    float patience = 30, nextMostSeconds = 5, nextPace = 1.5f, furyMostSeconds = 10;
  } evading;

  // Slowing down for the player
  struct {
    Ramp farLead{125, 100};
    float mostEvasion = 15, nextMostEvasion = 5;
    float next = 1.5f, nextLead = 150, nextLeast = .2f, nextMost = 2, nextPerParity = 5;
    struct Patience {
      float evasion, mostParity, amount;
    };
    Patience theLongerItLasts[3] = {{-30, .18f, .04f}, {-60, .05f, .04f}, {-90, 0, .08f}};
  } waiting;

  // The player is level or past. Angles are between the player's way and the target, in radians: 39 and 67 degrees.
  struct {
    float playersSeconds = 25, ownSeconds = 35;  // how far ahead both ways are compared
    float beside = .68722343f, besideRange = 40, besideSpeed = .1f;
    float behind = 1.1780972f, behindSpeed = .15f;
    float wellBehind = 10, farBehind = 50, tank = .5f;
    std::pair<float, float> furtherBehind[4] = {{25, .15f}, {75, .3f}, {120, .5f}, {200, 1}};  // m, and how much more
    float reminder = -25;  // m before the player, from where the player is reminded of the brakes
    // A push beyond its own speed, which lasts a little when it is in front again
    float extraSpeed = 2.5f, longestAfter = 2, extraSpeedAfter = 5;  // the second in s
  } overtaken;

  // On a road without end, who lies so far behind comes in again ahead, as in endless races: back there nobody can catch it. In m
  struct {
    float mostLead = -100, ahead = 300;
  } lost;

  // For the first seconds of the race nobody is to be caught.
  struct {
    float seconds = 3, range = 60, fadesOver = 65, closeRange = 30, close = .33f, closeTank = .5f, overtaken = .5f;
  } stayingAhead;

  // The further ahead it is, the less may it hurry; the last makes it brake.
  struct {
    float nextLead = 10, nextMostParity = .1f, farLead = 150, farMostSpeed = .25f, lostLead = 250;
  } reach;

  // Before other targets, so that not all drive in one bunch
  struct {
    float interval = .2f;  // s between two looks
    float range = 75, perRival = .2f, fading = .2f, amount = 3;
  } spacing;

  float boostMostLead = 50, nextBoostMostLead = -25;
  float trackCheckDelay = 1, speedAtEndOfTrack = -2;  // s after it was made
};

}  // namespace KovraEngine
