#pragma once

// Constants of collisions (CarCollisionResolver). Speeds are in m/s, times in s, forces for a mass of 1. How far traffic and
// smashed objects fly is set for each car, in CarCollisionResolver.h.
namespace KovraEngine {

// Impact speeds are clamped to this range.
constexpr float maxImpact = 50, minImpact = 5;

// Collisions of the player's car with traffic. The impact is the relative speed in m for each frame of 1/60 s.
struct TrafficHitTuning {
  float frames = 60;
  // For this many seconds after a hit, further hits of the same car are silent; later ones are quieter.
  float minSoundInterval = .25f, repeatedSoundVolume = .1f;
  float push = 1.65f, push2 = 1.5f;  // pushes the player back; two factors, since a single one would round differently
  float gearLoss = .5f, steerLoss = .1f;
  float shake = 12, minShake = 10, maxShake = 35;
  float spinKept = .8f;  // share of the previous angular velocity
  // Muscle cars are hardly affected
  float gearLossOfMuscle = .5f;  // relative to other cars
  float keptByMuscle = .7f, spinKeptByMuscle = .9f;
};

// Collisions of the player's car with rivals. Targets are rivals to be taken down.
struct RivalHitTuning {
  float bounce = .1f, minBounce = .1f;  // share of the player's speed; less for hits from the side
  float shakeSpeed = 25, shakeOfBig = 1.5f, sparks = 1.5f;

  // Effect on the rival
  float knock = 10, knockSpeed = 60, knockByMuscle = 1.25f;  // m/s, fully reached at knockSpeed
  float gripLossOfTarget = 2, minGripLossOfTarget = .25f;    // others lose as much as the impact is strong
  float push = 75, pushOfTarget = 300, pushAhead = 1.75f;    // towards a point this many m in front of its centre
  float askew = 2, aside = .8f, minAside = .25f;             // sudden steering to the side on which it drives
  float asideOfRival = .5f, asideOfTarget = 1.25f;
  // No damage to rivals that run into the player from behind. minFacing: cosine to the player's direction.
  float minFacing = -.25f, damagePerFacing = 1.25f;

  // Effect on the player
  float recoil = 1.5f, firstRecoil = 3, firstPause = .5f;  // firstRecoil for the first hit on a target after firstPause
  float recoilOfBig = 3;                                   // in addition
  float steerLoss = .25f;
  float keptByClassic = .33f, keptByMuscle = .66f, keptBySuper = .5f;  // share of the previous speed after hitting a target

  // Rotation of both
  float turnWhenUpright = 4, upright = .33f;
  float spinKept = .8f, spinKeptByRival = .92f;
};

// Motion of wrecks, and of the parts that they lose.
struct WreckTuning {
  float doorMass = .05f;
  float tumble = 100, roll = 250, flung = 5, flungUp = 2.5f;  // cars that crashed
  float away = 10, aside = 20, up = 5, tilt = 6;              // cars that the player took down: m/s; degrees
};

// Objects that break.
struct SmashTuning {
  float sparks = 50, minSparks = 20;
  float shake = .42f, shakeSpeed = 75;
  float taken = .5f;  // share of the car's speed with which they fly off
};

// A continuing contact counts as a scrape, unless it changes the speed by more than 20 m/s. Then it is another crash.
struct WallTuning {
  float crashChange = 400;                    // square of that speed
  float maxTurned = .8f;                      // change of direction; 1 is a full reversal
  float minAngle = .05f, maxAngle = 1.5f;     // the same for damage; 1 is a right angle
  float steerOff = .035f, steerOffAhead = 2;  // steering away from the wall during a scrape, relative to a point this many m ahead
  float grindSpeed = 7.5f, minGrind = .025f, maxGrind = 1.5f;
  float sparksSpeed = 20, sparks = 50;
  float shake = 2.75f;

  // Share of the straight-line speed that remains, and losses of gear speed
  float kept = .95f, keptByMuscle = .999f, keptInCrash = .9f, keptInCrashByMuscle = .995f;
  float gearLoss = .01f, gearLossOfMuscle = .005f;
  float gearLossByForce = .4f, gearLossByTurn = .5f, crashLossOfMuscle = .4f;  // crashLossOfMuscle scales the other two

  struct Spin {
    float pitch, roll;
  };
  Spin spinKept{.25f, .1f}, spinKeptInAir{.1f, .05f};
};

// Landings. Their strength depends on the vertical speed or on the time in the air.
struct LandingTuning {
  float fallShare = .1f, byTime = 1.25f;
  float slamAfter = .1f, softUntil = .2f;         // time in the air from which the camera shakes
  float maxLift = 2.5f, maxLiftWhileFalling = 1;  // limits of the upward bounce …
  float hardFall = -10;                           // … unless the car fell faster than that
  float soundAfter = .15f, loudAfter = .5f, shakeAfter = .4f, minShake = .2f;
};

// Cars that are stuck or lie on their roof respawn. Slow ones get a button for it.
struct StuckTuning {
  float still = 2, crawling = 6, freed = 10;      // m/s
  float memory = .1f, memoryOfRoofContact = .5f;  // how long a contact counts
  float respawnDelay = 3, buttonDelay = 1, buttonDuration = 2;
  float onItsSide = .33f, maxPaceOnItsSide = .1f;  // height of the car's up vector; share of the top speed
  float sparksSpeed = 7.5f, sparks = 10;
};

}  // namespace KovraEngine
