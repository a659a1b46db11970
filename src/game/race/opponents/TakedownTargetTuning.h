#pragma once
#include "game/race/opponents/RivalTuning.h"

namespace KovraEngine {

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

  // On a road without end, who lies so far behind comes in again ahead: at a standstill it would be out of the race. In m
  struct {
    float mostLead = -250, ahead = 300;
  } lost;

  // For the first seconds of the race nobody is to be caught.
  struct {
    float seconds = 3, range = 60, fadesOver = 65, closeRange = 30, close = .33f, closeTank = .5f, overtaken = .5f;
  } stayingAhead;

  // The further ahead it is, the less may it hurry; the last makes it brake.
  struct {
    float nextLead = 10, nextMostParity = .1f, farLead = 150, farMostSpeed = .25f, lostLead = 250;
  } reach;

  // What the player sees it do, a car can do: there it neither leaps away nor stops dead.
  struct {
    float range = 110, behind = 8;  // m before the player, and behind
    float gains = 18, brakes = 16;  // m/s² at most
    float gainsUnseen = 40, brakesUnseen = 60;
    float walls = 60;    // m/s² that they and others take at most
    float moves = 8;     // m/s: from there on it drives
    float putThere = 1;  // m further than it drives in a frame: it was put back on the road
    float crash = .6f;   // share of its speed that it has left, below which it has hit something
  } inSight;

  PassingTuning passing{8, .6f, 30};  // like somebody who is afraid; behind the player nobody sees it hurry

  // It flees a little faster than its road is usually driven, but never far. Who drives better comes nearer, a boost reaches it.
  struct {
    float first = .98f, last = 1.75f;  // share of the road's own pace (RoadPace), of a hunt's first and last one
    float lessForBeginners = .18f;     // of that, before a slow car
    float easierForBeginners = .5f;    // share by which later ones fight back less there
    int untilHardest = 3;              // takedowns: in a short hunt none fights as hard as in a long one
    float lessWhenHurt = .25f;         // once it has lost all its health
    float lessWhenTired = .7f;         // after it has been the next for long; then it has no boost left, either
    Ramp tires{4, 11};                 // s of that
    float varies = 2;                  // m/s that it may be faster
    float keeps = 26, perMetre = .5f;  // m before him; m/s less for each m beyond …
    float slower = 20, fastest = 95;   // … but no more than so much slower than he is; m/s at all
    Ramp goodForm{1.23f, .12f};        // of the player's usual share of the road's pace: before whom they fight for their lives,
    float fasterForLife = 35;          // and are as much faster at most; m/s
    float behind = 250;                // m behind him, from where it comes past again
    struct {
      float from = 18, late = .25f;        // m behind it that he comes; s until it sees that
      float faster = 25, seconds = 1.5f;   // m/s
      float asOneGoes = 3;                 // s of the last one, as the one before it is taken down
      float rests = 3.5f, restsLater = 5;  // s, while its evasion timer runs, and afterwards; the last one doesn't rest
    } spurt;
  } flight;

  // It jinks aside before a blow from behind
  struct {
    float foresees = 1.4f, least = 4;  // s before it, but no nearer than so many m
    float slowest = 5, beside = 2.5f;  // m/s that the player is faster; m aside of it, within which he would hit it
    float aside = 4, fromEdge = 1.8f;  // m
    float seconds = .9f, rest = 2;     // who is on its guard is ready again at once
    // On its guard it keeps out of his lane, from so far behind him until so far before him
    float behind = 30, before = 50, apart = 4.5f, room = 3;  // m; the last to the edge, for him to follow
    float pull = 3, quickest = 9, answers = .12f;            // m/s for each m that it still has to go; at most; s
    float stays = .3f;                                       // s after that
  } dodging;

  // From when on they are on their guard, and how one catches them off it (TargetGuard)
  struct {
    float soon = 4;                          // times as early as they fight back in full
    Ramp tires{12, 8};                       // s of being the next
    float range = 40, angle = 10;            // m; degrees off his way: before his nose
    float caught = .42f;                     // s of that
    float forgets = .12f, remembers = .18f;  // s in a second; s that count on top
  } guard;

  // How they fight for their lives before a good driver (TargetTricks)
  struct {
    float least = .3f;  // of how hard they fight for their lives
    struct {
      float slowest = 9, fastest = 35, nearest = 5;   // m/s that he is faster; m
      float foresees = 1.2f, beside = 3;              // s before the blow; m aside, within which he would hit it
      float seconds = 1.4f, apart = 5.5f, clear = 3;  // m aside of him; from where on it brakes
      float past = 5, brakes = 32;                    // m; m/s²
    } letsPast;
    struct {
      float level = 4, nearest = 1.8f, furthest = 6;                 // m before or behind him; aside
      float mostApart = 13;                                          // m/s that one is faster
      float comesFrom = 30, comesFor = 3, beside = 3.5f;             // m behind him; s; m aside of him
      float comesUpBy = 4;                                           // m/s more than he does, and one more for each m behind him
      float swings = .3f, swingsBy = 2, seconds = .6f, pushes = 11;  // s; m; s; m/s
    } shoves;
    float open = 1.2f, rests = 3, fromEdge = 1.8f;  // s; s more, if it hardly fights back; m
    float plainBlow = 12, goodBlow = 27;            // of its health that they take, as skill goes (TakedownSkill), from anybody
  } tricks;

  // So many keep together before the player, so far apart
  struct {
    int most = 3;
    float apart = 20, further = 5;  // m; the second for the last one, whose wake he still feels
  } pack;

  // An empty road is no hunt: the next one never gets far.
  struct {
    float lead = 36, seconds = 2;       // m before the player; s in which it is back there
    float leadLater = 9;                // m: or he would only follow it
    Ramp later{4, 4};                   // s of being the next
    float mostSlower = 20, least = 28;  // m/s than the player
  } meeting;

  // Whoever hardly keeps to the road would lose sight of all targets, and never meet one: at its slowest a car still does some
  // 37 m/s. So it waits for him out of sight, and once it is to be caught.
  struct {
    float close = 4;                              // m before the player
    Ramp fastEnough{30, 15};                      // m/s of the player: from there on nobody waits
    float shareInSight = .7f, shareUnseen = .4f;  // of the player's speed
    float least = 5, faster = 60;                 // m/s: at all; more for whoever is nearly fast enough
  } forSlowPlayers;

  // Nobody waits for whoever has let go of the wheel for so many s, or such a car would catch them all.
  float mostHandsOff = 5;

  // Before other targets, so that not all drive in one bunch
  struct {
    float interval = .2f;  // s between two looks
    float range = 75, perRival = .2f, fading = .2f, amount = 3;
  } spacing;

  float boostMostLead = 50, nextBoostMostLead = -25;
  float trackCheckDelay = 1, speedAtEndOfTrack = -2;  // s after it was made
};

}  // namespace KovraEngine
