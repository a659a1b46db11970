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
  float faster, closesIn;         // m/s more than he does; more for each m before that
  float done;                     // m before him: from there on it drives as it likes
  float leastOfPlayer = 45;       // m/s: who has just crashed is passed as if they did so much
  float most = engine::Infinity;  // m/s more than he does, however far it has to come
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

// Whoever races for a place drives a race of its own (RivalPace). Paces are shares of the road's (RoadPace.h), of which somebody
// practised drives 1.39 and somebody clumsy 1.17; leads are s of its clock, before the player.
struct RaceRivalPace {
  // How good it is, settled before the start. It goes by how the player usually drives (DriverForm), but not wholly: so who drives
  // better wins more often
  struct {
    float typical = 1.2f, byForm = .83f;            // a pace; the share by which he counts
    float less = .013f;                             // than that
    float lessForBeginners = .04f, knowsAfter = 4;  // who have never raced are followed, from so many s on
    float perParity = .08f;                         // a stronger car can be seen
    float perStage = .04f;  // more in the last league than in the first; half of that in a story's last chapter
  } strength;

  // What the player gains or loses against it is seen at once. The first second of it counts nearly whole; of what goes beyond more
  // and more is forgiven, but nothing of the last fifth. Who has fallen back makes good for it by and by, as far as one sees: near the
  // end that has gone again, and only what was earned is left. s
  struct {
    float counts = .9f;  // of .5 s that leaves .48, of 1 s .86, of 3 s 1.7
    float forgivesUntil = .8f;
    float makesGood = 4;      // until two thirds of it are
    Ramp settles{.5f, .45f};  // shares of the track
    float beside = .2f;       // nobody stays so near
    float setsOut = .6f;      // that everybody loses against the road's clock as he sets out
  } company;

  // On the last stretch whoever is behind him comes up once more, whatever was earned; then that decides. Shares of the track; s
  struct {
    Ramp comes{.45f, .12f}, goes{.65f, .35f};
    float gains = 1.5f;                  // at most
    float upTo = .2f, perResult = .15f;  // before him; for each s that it would lead by at the end
  } lastAttack;

  // It drives so much harder or easier than by itself, for each s that it is off its place. Shares of its speed
  struct {
    float perSecond = .5f, easier = .07f, harder = .2f;
  } effort;

  // In front of him at the start: m/s faster than he is for each s that it is off its place; at least and at most
  struct {
    float seconds = 8, perSecond = 40, least = -8, most = 18;
    float gathers = 7;  // m/s²: whoever stands still is passed as if he did so
  } leaves;

  // It comes past him like a car, also when he has just crashed; by a boost so much faster. m/s
  PassingTuning passing{10, .35f, 5, 65, 17};
  float passingByBoost = 4;

  // In his way it keeps some distance. m between their middles, along and aside; m/s faster for each m more
  struct {
    float length = 7, width = 2, closesIn = 1.5f;
  } behind;

  // Who has to get past him, or away from him, does so with a boost
  struct {
    float late = .15f, tank = .7f;        // s off its place; share of a full one
    float last = .75f, lastLate = -.4f;   // from that share of the track on it needs one to hurry, and needn't be late for one more
    float foresees = 2, straight = .95f;  // s ahead; cosine between where it goes and where the road leads then
    float mostDanger = .2f;               // from a wall along its way, as in DriverTuning.h
  } attack;

  // After a hard blow of the player's it has to catch its car first
  struct {
    float hard = 7;                   // twice the harm of the blow: some 12 m/s from behind
    float slower = .2f, seconds = 2;  // share of its speed, and until it has it again
  } rammed;

  // Who is before its place takes risks: it comes too fast into a tight bend, goes wide, and loses time there as after a blow
  struct {
    float early = .4f, bend = 72;  // s before its place; m/s that the bend lets people do
    float rests = 10;              // s, until it happens again
    float close = 25;              // m behind it, where the player makes a nervous one err
  } mistake;

  // What a boost gives it: shares of its power, and of its own pace; and how much harder it drives then, at most
  struct {
    float power = .35f, faster = .1f, harder = .3f;
  } boost;

  float perAnswer = .04f;  // for 1 of what makes it hurry (RaceRivalTuning)

  // What its car can do
  float power = 22, againstAir = .0003f;  // m/s², from a standstill; more for each m²/s²
  float brakes = 22, rollsOut = 6;        // m/s²: before bends and whoever is in its way; anywhere else
  float fades = .6f;                      // share of what it is faster than by itself, that it loses in a second
  float answers = .1f;                    // s, until it has the speed that it wants
};

}  // namespace KovraEngine
