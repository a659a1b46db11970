#pragma once

// Constants of collisions (CarCollisionResolver). Speeds are in m/s, times in s, forces for a mass of 1. How far traffic and
// smashed objects fly is set for each car, in CarCollisionResolver.h.
namespace KovraEngine {

// Impact speeds are clamped to this range.
constexpr float maxImpact = 50;
constexpr float minImpact = 5;

// Collisions of the player's car with traffic. The impact is the relative speed in m for each frame of 1/60 s.
struct TrafficHitTuning {
  float framesPerSecond = 60;

  // For this many seconds after a hit, further hits of the same car are silent; later ones are quieter.
  float minSoundInterval = .25f;
  float repeatedHitVolume = .1f;

  // Strength of the impulse that pushes the player's car away from the traffic car. The code multiplies by one factor after the
  // other: a single factor would round differently, and races would no longer run exactly as before.
  float push = 1.65f;
  float push2 = 1.5f;

  float gearLoss = .5f;
  float steerLoss = .1f;
  float shake = 12;
  float minShake = 10;
  float maxShake = 35;
  float spinRetained = .8f;  // share of the previous angular velocity

  // Muscle cars are hardly affected
  float gearLossOfMuscle = .5f;  // relative to other cars
  float speedRetainedByMuscle = .7f;
  float spinRetainedByMuscle = .9f;
};

// Collisions of the player's car with rivals. Targets are rivals to be taken down.
struct RivalHitTuning {
  // The car bounces off with this share of its speed, and with less after a hit from the side.
  float bounce = .1f;
  float minBounce = .1f;

  float fullShakeSpeed = 25;
  float shakeFactorOfBigVehicle = 1.5f;
  float sparks = 1.5f;

  // Effect on the rival
  float knockback = 10;           // m/s
  float fullKnockbackSpeed = 60;  // m/s from which the knockback is complete
  float knockbackFactorOfMuscle = 1.25f;
  float gripLossOfTarget = 2;  // others lose as much as the impact is strong
  float minGripLossOfTarget = .25f;

  // Pushes the rival towards a point in front of its centre.
  float push = 75;
  float pushOfTarget = 300;
  float aimDistanceAhead = 1.75f;  // m

  // The hit turns the rival's steering away from the player.
  float misalignmentGain = 2;
  float steerKnock = .8f;
  float minSteerKnock = .25f;
  float steerKnockOfRival = .5f;
  float steerKnockOfTarget = 1.25f;

  // Rivals that run into the player from behind take no damage. minFacing: cosine of the angle between the player's direction and
  // the direction to the rival.
  float minFacing = -.25f;
  float damagePerFacing = 1.25f;

  // Effect on the player
  float recoil = 1.5f;
  float firstRecoil = 3;           // for the first hit on a target after firstHitInterval
  float firstHitInterval = .5f;    // s
  float recoilFromBigVehicle = 3;  // in addition
  float steerLoss = .25f;

  // Share of the speed lost in a hit on a target that the car gets back at once
  float speedRetainedByClassic = .33f;
  float speedRetainedByMuscle = .66f;
  float speedRetainedBySuper = .5f;

  // Rotation of both
  float spinWhenUpright = 4;
  float tiltDamping = .33f;
  float spinRetained = .8f;
  float spinRetainedByRival = .92f;
};

// Motion of wrecks, and of the parts that they lose.
struct WreckTuning {
  float doorMass = .05f;

  // Torques and impulse that throw a crashed car into the air.
  float tumbleTorque = 100;
  float rollTorque = 250;
  float flingImpulse = 5;
  float flingUpwards = 2.5f;

  // Initial motion of a car that the player has taken down.
  float awaySpeed = 10;      // m/s
  float sidewaysSpeed = 20;  // m/s
  float upwardSpeed = 5;     // m/s
  float tiltAngle = 6;       // degrees
};

// Collisions with breakable objects.
struct SmashTuning {
  float sparks = 50;
  float minSparks = 20;
  float shake = .42f;
  float fullShakeSpeed = 75;
  float speedTransfer = .5f;  // share of the car's speed with which the object flies off
};

// A continuing contact counts as a scrape, unless it changes the speed by more than 20 m/s. Then it is another crash.
struct WallTuning {
  float crashSpeedChangeSquared = 400;
  float maxDirectionChange = .8f;  // 1 is a full reversal

  // Change of direction for damage; 1 is a right angle.
  float minAngle = .05f;
  float maxAngle = 1.5f;

  // Steering away from the wall during a scrape, relative to a point this many m ahead
  float steerKnock = .035f;
  float aimDistanceAhead = 2;

  float minGrindSpeed = 7.5f;
  float minGrind = .025f;
  float maxGrind = 1.5f;
  float minSparksSpeed = 20;
  float sparks = 50;
  float shake = 2.75f;

  // Share of the straight-line speed that remains, and losses of gear speed
  float speedRetained = .95f;
  float speedRetainedByMuscle = .999f;
  float speedRetainedInCrash = .9f;
  float speedRetainedInCrashByMuscle = .995f;
  float gearLoss = .01f;
  float gearLossOfMuscle = .005f;
  float gearLossByForce = .4f;
  float gearLossByTurn = .5f;
  float crashLossOfMuscle = .4f;  // scales the other two

  struct Spin {
    float pitch;
    float roll;
  };
  Spin spinRetained{.25f, .1f};
  Spin spinRetainedInAir{.1f, .05f};
};

// Landings. Their strength depends on the vertical speed or on the time in the air.
struct LandingTuning {
  float strengthPerFallSpeed = .1f;
  float strengthPerAirTime = 1.25f;
  float minSlamAirTime = .1f;      // s in the air from which the camera shakes
  float softLandingAirTime = .2f;  // s in the air up to which it shakes less

  // Limits of the upward speed after a landing, in m/s.
  float maxBounce = 2.5f;
  float maxBounceWhileFalling = 1;

  float hardFallVelocity = -10;  // … unless the car fell faster than that
  float minSoundAirTime = .15f;
  float minLoudAirTime = .5f;
  float minShakeAirTime = .4f;
  float minShake = .2f;
};

// Cars that are stuck or lie on their roof respawn. Slow ones get a button for it.
struct StuckTuning {
  float stationarySpeed = 2;      // m/s
  float crawlingSpeed = 6;        // m/s
  float freedSpeed = 10;          // m/s
  float contactMemory = .1f;      // s for which a contact counts
  float roofContactMemory = .5f;  // the same for the roof
  float respawnDelay = 3;
  float buttonDelay = 1;
  float buttonDuration = 2;
  float maxUprightOnItsSide = .33f;    // height of the car's up vector; 1 is upright
  float maxSpeedRatioOnItsSide = .1f;  // share of the top speed
  float minSparksSpeed = 7.5f;
  float sparks = 10;
};

}  // namespace KovraEngine
