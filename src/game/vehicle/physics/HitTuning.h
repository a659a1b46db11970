#pragma once

// How much each thing counts when a race car hits something (CarCollisionResolver). Speeds are in m/s, times in s; forces are for a
// mass of 1. How far traffic and smashed things fly is set for each car: CarCollisionResolver.h.
namespace KovraEngine {

// Between the two that meet: what is harder or softer counts as these.
constexpr float hardestHit = 50, softestHit = 5;

// The player's car against traffic. A hit is measured by how far the two come together in a frame of 1/60 s.
struct TrafficHitTuning {
  float frames = 60;
  float soundPause = .25f, soundAgain = .1f;  // who is hit once more is heard less, and not at once
  float push = 1.65f, pushToo = 1.5f;         // back, at full speed; two factors, as the product is rounded after each
  float gearLoss = .5f, steerLoss = .1f;
  float shake = 12, leastShake = 10, mostShake = 35;
  float spinKept = .8f;  // share of how it turned before
  // A muscle car hardly feels it
  float gearLossOfMuscle = .5f;  // of what others lose
  float keptByMuscle = .7f, spinKeptByMuscle = .9f;
};

// The player's car against a rival. Targets are those that are to be taken down.
struct RivalHitTuning {
  float bounce = .1f, leastBounce = .1f;  // share of its speed; less, the more it is hit from the side
  float shakeSpeed = 25, shakeOfBig = 1.5f, sparks = 1.5f;

  // What the rival gets
  float knock = 10, knockSpeed = 60, knockByMuscle = 1.25f;  // m/s, in full at the second
  float gripLossOfTarget = 2, leastGripLossOfTarget = .25f;  // others lose as much as the hit is hard
  float push = 75, pushOfTarget = 300, pushAhead = 1.75f;    // towards a point so many m before its middle
  float askew = 2, aside = .8f, leastAside = .25f;           // its wheel: to the side on which it drives
  float asideOfRival = .5f, asideOfTarget = 1.25f;
  float leastFacing = -.25f, harmPerFacing = 1.25f;  // no harm to whoever comes from ahead; cosine to the player's way

  // What the player gets back
  float recoil = 1.5f, firstRecoil = 3, firstPause = .5f;  // the second from a target's first blow in a while
  float recoilOfBig = 3;                                   // on top of that
  float steerLoss = .25f;
  float keptByClassic = .33f, keptByMuscle = .66f, keptBySuper = .5f;  // of its speed before, where it hit a target

  // How both turn
  float turnedWhenFirm = 4, upright = .33f;
  float spinKept = .8f, spinKeptByRival = .92f;
};

// What flies off a wreck, and how the wreck itself does.
struct WreckTuning {
  float doorMass = .05f;
  float tumble = 100, roll = 250, flung = 5, flungUp = 2.5f;  // a car that crashed
  float away = 10, aside = 20, up = 5, tilt = 6;              // one that the player took down: m/s; degrees
};

// Things that break.
struct SmashTuning {
  float sparks = 50, leastSparks = 20;
  float shake = .42f, shakeSpeed = 75;
  float taken = .5f;  // share of the car's speed that they fly off with
};

// A touch that lasts is a scrape, unless it changes the speed by more than 20 m/s: then it is a crash again.
struct WallTuning {
  float crashChange = 400;                    // that speed, squared
  float mostTurned = .8f;                     // how far it was turned round: 1 is back where it came from
  float leastAngle = .05f, mostAngle = 1.5f;  // the same for the damage: 1 is a right angle
  float steerOff = .035f, steerOffAhead = 2;  // a scrape turns the wheel away from the wall, as seen so many m ahead
  float grindSpeed = 7.5f, leastGrind = .025f, mostGrind = 1.5f;
  float sparksSpeed = 20, sparks = 50;
  float shake = 2.75f;

  // What is left of its speed on straight roads, and what it loses of its gears
  float kept = .95f, keptByMuscle = .999f, keptInCrash = .9f, keptInCrashByMuscle = .995f;
  float gearLoss = .01f, gearLossOfMuscle = .005f;
  float gearLossByForce = .4f, gearLossByTurn = .5f, crashLossOfMuscle = .4f;  // in a crash; the last is a share of both

  struct Spin {
    float pitch, roll;
  };
  Spin spinKept{.25f, .1f}, spinKeptInAir{.1f, .05f};
};

// How hard a landing is goes by the fall's speed, or by the time in the air.
struct LandingTuning {
  float fallShare = .1f, byTime = 1.25f;
  float slamAfter = .1f, softUntil = .2f;     // the time in the air from which the camera feels the touch
  float mostLift = 2.5f, mostLiftInFall = 1;  // what the ground may give it upwards …
  float hardFall = -10;                       // … unless it fell faster than that
  float soundAfter = .15f, loudAfter = .5f, shakeAfter = .4f, leastShake = .2f;
};

// Whoever gets no further, or lies on its roof, is put back on the road; whoever crawls may ask for it.
struct StuckTuning {
  float still = 2, crawling = 6, freed = 10;  // m/s
  float memory = .1f, memoryOfRoof = .5f;     // how long a touch counts
  float untilBack = 3, untilButton = 1, buttonStays = 2;
  float onItsSide = .33f, mostPaceOnItsSide = .1f;  // height of what points up on the car; share of the top speed
  float sparksSpeed = 7.5f, sparks = 10;
};

}  // namespace KovraEngine
