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

// How much of a beginner the player is, on whom rivals go easier: 1 in a first car, 0 in a middling one. By its index
inline float Beginner(int performance) { return 1 - Ramp{540, 70}.At(float(performance)); }

// An answer to how far away the player is, and to the gap. {1, -1, {50, 100}, .2f} begins at 50 m and is whole at 150 m: .2 for
// an equal car, half of it with half a gap, nothing with a full one.
struct RivalAnswer {
  float weight, weightPerGap;
  Ramp distance;
  float amount, times = 1;
  float At(float metres, float gap) const { return times * (weightPerGap * gap + weight) * distance.At(metres) * amount; }
};

// How somebody comes past the player: like a car, not like a rocket.
struct PassingTuning {
  float faster, closesIn;    // m/s more than he does; more for each m before that
  float done;                // m before him: from there on it drives as it likes
  float leastOfPlayer = 45;  // m/s: who has just crashed is passed as if they did so much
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
    float equalLead = 25, equalSeconds = 4;  // no stronger than the player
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

// The pace of whoever races for a place (RivalPace): shares of the road's own (RoadPace.h), of which somebody practised drives 1.25
// and somebody clumsy 1.08.
struct RaceRivalPace {
  // How good it is: a little less than the player, as he usually drives (DriverForm) or as he drives today, whichever is better. So
  // who drives well wins, and hardly anybody races alone
  struct {
    float less = .13f, knowsAfter = 4;               // the second: s, until it can tell how he drives today
    float lessEach = .02f, lessForBeginners = .09f;  // the first: the next is weaker than the one before
    float perParity = .08f;                          // a stronger car can be seen
  } strength;

  // They get away from the start, one quicker than the other, and that fades evenly: drawn for each race
  struct {
    float most = .2f, seconds = 15;
    float gathers = 7;  // m/s², whoever stands still at the start is passed as if he did
    float faster = 40;  // m/s more than the player, in front of him, for 1 of that
  } start;

  // What it does about the player: it drives so much harder than by itself, at most, to be so many m/s faster than he is. More for
  // each m that it is behind him, less for each m before him
  struct Effort {
    float harder, faster, closesIn;
  };
  Effort holds{.35f, -6, .2f};       // its place before him: a boost passes it, but like a car
  Effort follows{.7f, -1.8f, .25f};  // to his heels; who drives well gets away
  Effort attacks{.5f, 5, .2f};       // to get past
  Effort finishes{.4f, -1, .4f};     // to be at his door at the line: the first mistake there costs him the place
  float shoved = 10;                 // m/s less while he pushes it: it falls back as fast as it came
  float leastOfPlayer = 45;          // m/s: who has just crashed is passed as if they did so much

  // In his way it keeps some distance. m between their middles, along and aside; m/s faster for each m more
  struct {
    float length = 7, width = 2, closesIn = 1.5f;
  } behind;

  // Far ahead, where the player doesn't see it, it takes things easier. At most, and by how many s it is ahead
  struct {
    float slower = .15f;
    Ramp ahead{.8f, .7f};
  } unseen;

  // Whoever leads is attacked by the next behind, with a boost, until it is past or falls back too far
  struct {
    float from = 25, until = 35, past = 12;  // m behind him, and before him
    float sight = 100;                       // m: nobody is so near before him; at the finish it comes from so far behind
    float leastProgress = .1f, last = .84f;  // share of the track; from the second on is the finish
    float tank = .7f;                        // share of a full one
    float foresees = 2, straight = .95f;     // s ahead; cosine between where it goes and where the road leads then
  } attack;

  // After a hard blow of the player's it has to catch its car first
  struct {
    float hard = 7;                   // twice the harm of the blow: some 12 m/s from behind
    float slower = .2f, seconds = 2;  // share of its speed, and until it has it again
  } rammed;

  // What a boost gives it: shares of its power, and of its own pace where it outdoes itself
  struct {
    float power = .3f, faster = .1f;
  } boost;

  float perAnswer = .1f;  // for 1 of what makes it hurry (RaceRivalTuning)

  // What its car can do
  float power = 22, againstAir = .0003f;  // m/s², from a standstill; more for each m²/s²
  float brakes = 22, rollsOut = 6;        // m/s²: before bends and whoever is in its way; anywhere else
  float fades = .6f;                      // share of what it is faster than by itself, that it loses in a second
  float answers = .1f;                    // s, until it has the speed that it wants
};

}  // namespace KovraEngine
