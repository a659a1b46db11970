#pragma once
#include "game/vehicle/physics/FactorPair.h"

// Constants of collisions (CarCollisionResolver). How far traffic and smashed objects fly is set for each car, in
// CarCollisionResolver.h. Unless a comment says otherwise:
//   speeds are in m/s, times in s, forces for a mass of 1
//   gearLoss…    is taken from the gear speed (0.1 to 1), which builds up while the car drives straight and increases its thrust
//   steerLoss    is taken from the player's control over the steering (0 to 1)
//   …shake…      is the amplitude that is passed to the function of CarCamera for that collision; each has a scale of its own
//   sparks       is the intensity of the sparks for an impact or a speed of 1
namespace KovraEngine {

// The speed of impacts on walls and rivals is clamped to this range. The strength of an impact is its share of maxImpact.
constexpr float maxImpact = 50;
constexpr float minImpact = 5;

// Collisions of the player's car with traffic, which hardly slow it down. Their strength depends on the approach: the distance in m
// by which the cars come closer in 1/60 s, which is about 1 at 60 m/s.
struct TrafficHitTuning {
  // For this many seconds after a hit, further hits of the same car are silent; later ones are quieter.
  float minSoundInterval = .25f;
  float repeatedHitVolume = .1f;

  FactorPair push{1.65f, 1.5f};  // force in N that pushes the car away from the traffic car during one step

  float gearLoss = .5f;   // share of the gear speed lost if the approach were maxImpact; in practice at most 2 %
  float steerLoss = .1f;  // likewise at most 0.4 %
  float shake = 12;       // strength of the camera's shaking for an approach of 1 m or more
  float minShake = 10;
  float spinRetained = .8f;  // share of the previous angular velocity

  // Muscle cars are hardly affected.
  float gearLossOfMuscle = .5f;       // factor of gearLoss
  float speedRetainedByMuscle = .7f;  // share of the previous velocity
  float spinRetainedByMuscle = .9f;
};

// Collisions of the player's car with rivals. Targets are rivals to be taken down.
struct RivalHitTuning {
  float bounce = .1f;           // share of its speed with which the car bounces off after a frontal hit
  float minBounceFactor = .1f;  // factor of `bounce` for a hit from the side

  float fullShakeSpeed = 25;             // relative speed from which the camera shakes most
  float shakeFactorOfBigVehicle = 1.5f;  // strength of the additional shaking after a hit on a big vehicle
  float sparks = 1.5f;

  // Effect on the rival
  float knockback = 10;           // m/s
  float fullKnockbackSpeed = 60;  // m/s from which the knockback is complete
  float knockbackFactorOfMuscle = 1.25f;

  // Targets lose this share of their grip, plus gripLossOfTarget times the strength of the impact. Other rivals lose a share that
  // equals the strength.
  float baseGripLossOfTarget = .25f;
  float gripLossOfTarget = 2;

  // Pushes the rival towards a point in front of its centre.
  float push = 75;
  float pushOfTarget = 300;
  float aimDistanceAhead = 1.75f;  // m

  // The hit turns the rival's steering away from the player: by baseSteerKnock, plus steerKnock times the strength of the impact.
  // It has no effect on a rival that drives straight away from the player.
  float baseSteerKnock = .25f;
  float steerKnock = .8f;
  float steerKnockOfRival = .5f;     // factor of the sum
  float steerKnockOfTarget = 1.25f;  // factor of the sum
  float misalignmentGain = 2;        // the higher, the smaller the angle from which the effect is complete

  // Rivals that run into the player from behind take no damage. "Facing" is the cosine of the angle between the player's direction
  // and the direction to the rival.
  float minFacing = -.25f;        // no damage up to this value
  float damagePerFacing = 1.25f;  // damage for each unit above it

  // Effect on the player. The recoil is a factor of the push on the rival.
  float recoil = 1.5f;
  float firstRecoil = 3;           // recoil of the first hit on a target, or the first after firstHitInterval
  float firstHitInterval = .5f;    // s
  float recoilFromBigVehicle = 3;  // additional recoil after a hit on a big vehicle
  float steerLoss = .25f;

  // Share of the speed lost in a hit on a target that the car gets back at once
  float speedRetainedByClassic = .33f;
  float speedRetainedByMuscle = .66f;
  float speedRetainedBySuper = .5f;

  // Rotation of both cars after the hit
  float spinRetained = .8f;       // share of the rotation before the hit
  float tiltDamping = .33f;       // share of pitching and rolling that the hit takes
  float spinGivenToRival = .92f;  // the rival's rotation approaches the player's by this share
};

// Motion of wrecks, and of the parts that they lose.
struct WreckTuning {
  float doorMass = .05f;

  // Changes of the velocities that throw a crashed car into the air. The code divides them by its mass of about 1.3 t.
  float tumbleTorque = 100;   // rad/s
  float rollTorque = 250;     // rad/s
  float flingImpulse = 5;     // m/s away from the cause
  float flingUpwards = 2.5f;  // times flingImpulse

  // Initial motion of a car that the player has taken down.
  float awaySpeed = 10;      // m/s
  float sidewaysSpeed = 20;  // m/s
  float upwardSpeed = 5;     // m/s
  float tiltAngle = 6;       // degrees
};

// Collisions with breakable objects.
struct SmashTuning {
  float baseSparks = 20;  // added to the sparks for the speed
  float sparks = 50;
  float shake = .42f;
  float fullShakeSpeed = 75;  // speed from which the camera shakes most
  float speedTransfer = .5f;  // share of the car's speed with which the object flies off
};

// Contact with walls. A continuing contact counts as a scrape, unless it changes the speed so strongly that it is another crash.
struct WallTuning {
  float crashSpeedChangeSquared = 400;  // (20 m/s)²
  float maxDirectionChange = .8f;       // 1 is a full reversal

  // The damage depends on the change of direction, where 1 is a right angle.
  float minAngleFactor = .05f;
  float maxAngleFactor = 1.5f;

  // A scrape steers the car away from the wall. The wall's side is determined from a point in front of the car.
  float steerKnock = .035f;
  float aimDistanceAhead = 2;  // m

  // Grinding along the wall shakes the camera and causes sparks.
  float minGrindSpeed = 7.5f;  // up to this speed, the grinding has its minimum strength
  float minGrind = .025f;
  float maxGrind = 1.5f;
  float minSparksSpeed = 20;
  float sparks = 50;
  float shake = 2.75f;

  // Share of the present speed that the car can regain after the contact
  float speedRetained = .95f;
  float speedRetainedByMuscle = .999f;
  float speedRetainedInCrash = .9f;
  float speedRetainedInCrashByMuscle = .995f;

  // Scrapes: loss for a full reversal of the direction
  float gearLoss = .01f;
  float gearLossOfMuscle = .005f;

  // Crashes: both losses are added.
  float gearLossByForce = .4f;    // loss for an impact of maxImpact
  float gearLossByTurn = .5f;     // loss for a full reversal of the direction
  float crashLossOfMuscle = .4f;  // factor of gearLossByForce and gearLossByTurn

  // Share of the rotation that remains
  struct Spin {
    float pitch;
    float roll;
  };
  Spin spinRetained{.25f, .1f};
  Spin spinRetainedInAir{.1f, .05f};
};

// Landings. Their strength, from 0 to 1, depends on the vertical speed or on the time in the air.
struct LandingTuning {
  float strengthPerFallSpeed = .1f;
  float strengthPerAirTime = 1.25f;

  // If the body touches the ground before the wheels do, the camera shakes at once, with a strength that depends on the fall.
  float minSlamAirTime = .1f;      // s; contacts after a shorter time in the air are ignored
  float softLandingAirTime = .2f;  // s; the shake has no strength up to this time, and then increases

  // If the wheels touch the ground first, the camera shakes at that moment.
  float minShakeAirTime = .4f;  // s
  float noticeableShake = .1f;
  float minShake = .2f;  // minimum strength of a noticeable shake

  // Limits of the upward speed after a landing
  float maxBounce = 2.5f;
  float maxBounceWhileFalling = 1;
  float hardFallVelocity = -10;  // a car that fell faster bounces without a limit

  float minSoundAirTime = .15f;  // s
  float minLoudAirTime = .5f;    // s
};

// Cars that are stuck or lie on their roof respawn. Slow ones get a button for it.
struct StuckTuning {
  float stationarySpeed = 2;      // m/s
  float crawlingSpeed = 6;        // m/s
  float freedSpeed = 10;          // m/s from which the button disappears after buttonDuration
  float contactMemory = .1f;      // s after a contact during which the car still counts as touching something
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
