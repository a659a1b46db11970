#pragma once

// Constants of collisions (CarCollisionResolver). Speeds are in m/s, times in s, forces for a mass of 1. How far traffic and
// smashed objects fly is set for each car, in CarCollisionResolver.h.
namespace KovraEngine {

// Impact speeds are clamped to this range.
constexpr float maxImpact = 50, minImpact = 5;

// Collisions of the player's car with traffic. The impact is the relative speed in m for each frame of 1/60 s.
struct TrafficHitTuning {
  float framesPerSecond = 60;
  // For this many seconds after a hit, further hits of the same car are silent; later ones are quieter.
  float minSoundInterval = .25f, repeatedHitVolume = .1f;
  float push = 1.65f, push2 = 1.5f;  // pushes the player back; two factors, since a single one would round differently
  float gearLoss = .5f, steerLoss = .1f;
  float shake = 12, minShake = 10, maxShake = 35;
  float spinRetained = .8f;  // share of the previous angular velocity
  // Muscle cars are hardly affected
  float gearLossOfMuscle = .5f;  // relative to other cars
  float speedRetainedByMuscle = .7f, spinRetainedByMuscle = .9f;
};

// Collisions of the player's car with rivals. Targets are rivals to be taken down.
struct RivalHitTuning {
  float bounce = .1f, minBounce = .1f;  // share of the player's speed; less for hits from the side
  float fullShakeSpeed = 25, shakeFactorOfBigVehicle = 1.5f, sparks = 1.5f;

  // Effect on the rival
  float knockback = 10, fullKnockbackSpeed = 60, knockbackFactorOfMuscle = 1.25f;  // m/s, fully reached at fullKnockbackSpeed
  float gripLossOfTarget = 2, minGripLossOfTarget = .25f;                          // others lose as much as the impact is strong
  float push = 75, pushOfTarget = 300, aimDistanceAhead = 1.75f;       // towards a point this many m in front of its centre
  float misalignmentGain = 2, steerKnock = .8f, minSteerKnock = .25f;  // sudden steering to the side on which it drives
  float steerKnockOfRival = .5f, steerKnockOfTarget = 1.25f;
  // No damage to rivals that run into the player from behind. minFacing: cosine to the player's direction.
  float minFacing = -.25f, damagePerFacing = 1.25f;

  // Effect on the player
  float recoil = 1.5f, firstRecoil = 3, firstHitInterval = .5f;  // firstRecoil for the first hit on a target after firstHitInterval
  float recoilFromBigVehicle = 3;                                // in addition
  float steerLoss = .25f;
  // Share of the speed lost in a hit on a target that the car gets back at once
  float speedRetainedByClassic = .33f, speedRetainedByMuscle = .66f, speedRetainedBySuper = .5f;

  // Rotation of both
  float spinWhenUpright = 4, tiltDamping = .33f;
  float spinRetained = .8f, spinRetainedByRival = .92f;
};

// Motion of wrecks, and of the parts that they lose.
struct WreckTuning {
  float doorMass = .05f;
  float tumbleTorque = 100, rollTorque = 250, flingImpulse = 5, flingUpwards = 2.5f;  // cars that crashed
  // Cars that the player took down.
  float awaySpeed = 10, sidewaysSpeed = 20, upwardSpeed = 5,  // m/s
      tiltAngle = 6;                                          // degrees
};

// Objects that break.
struct SmashTuning {
  float sparks = 50, minSparks = 20;
  float shake = .42f, fullShakeSpeed = 75;
  float speedTransfer = .5f;  // share of the car's speed with which they fly off
};

// A continuing contact counts as a scrape, unless it changes the speed by more than 20 m/s. Then it is another crash.
struct WallTuning {
  float crashSpeedChangeSquared = 400;
  float maxDirectionChange = .8f;          // 1 is a full reversal
  float minAngle = .05f, maxAngle = 1.5f;  // change of direction for damage; 1 is a right angle
  // Steering away from the wall during a scrape, relative to a point this many m ahead
  float steerKnock = .035f, aimDistanceAhead = 2;
  float minGrindSpeed = 7.5f, minGrind = .025f, maxGrind = 1.5f;
  float minSparksSpeed = 20, sparks = 50;
  float shake = 2.75f;

  // Share of the straight-line speed that remains, and losses of gear speed
  float speedRetained = .95f, speedRetainedByMuscle = .999f, speedRetainedInCrash = .9f, speedRetainedInCrashByMuscle = .995f;
  float gearLoss = .01f, gearLossOfMuscle = .005f;
  float gearLossByForce = .4f, gearLossByTurn = .5f, crashLossOfMuscle = .4f;  // crashLossOfMuscle scales the other two

  struct Spin {
    float pitch, roll;
  };
  Spin spinRetained{.25f, .1f}, spinRetainedInAir{.1f, .05f};
};

// Landings. Their strength depends on the vertical speed or on the time in the air.
struct LandingTuning {
  float strengthPerFallSpeed = .1f, strengthPerAirTime = 1.25f;
  float minSlamAirTime = .1f, softLandingAirTime = .2f;  // time in the air from which the camera shakes
  float maxBounce = 2.5f, maxBounceWhileFalling = 1;     // limits of the upward bounce …
  float hardFallVelocity = -10;                          // … unless the car fell faster than that
  float minSoundAirTime = .15f, minLoudAirTime = .5f, minShakeAirTime = .4f, minShake = .2f;
};

// Cars that are stuck or lie on their roof respawn. Slow ones get a button for it.
struct StuckTuning {
  float stationarySpeed = 2, crawlingSpeed = 6, freedSpeed = 10;  // m/s
  float contactMemory = .1f, roofContactMemory = .5f;             // how long a contact counts
  float respawnDelay = 3, buttonDelay = 1, buttonDuration = 2;
  float maxUprightOnItsSide = .33f,  // height of the car's up vector; 1 is upright
      maxSpeedRatioOnItsSide = .1f;  // share of the top speed
  float minSparksSpeed = 7.5f, sparks = 10;
};

}  // namespace KovraEngine
