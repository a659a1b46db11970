#pragma once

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

// Collisions of the player's car with traffic. Here, the impact is the distance in m by which the cars approach in 1/60 s.
struct TrafficHitTuning {
  float framesPerSecond = 60;

  // For this many seconds after a hit, further hits of the same car are silent; later ones are quieter.
  float minSoundInterval = .25f;
  float repeatedHitVolume = .1f;

  // Strength of the impulse that pushes the player's car away from the traffic car. The code multiplies by one factor after the
  // other: a single factor would round differently, and races would no longer run exactly as before.
  float push = 1.65f;
  float push2 = 1.5f;

  float gearLoss = .5f;   // for an impact of maxImpact
  float steerLoss = .1f;  // for an impact of maxImpact
  float shake = 12;       // for an impact of 1 or more
  float minShake = 10;
  float maxShake = 35;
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
  float shakeFactorOfBigVehicle = 1.5f;  // for the additional shake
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

  // Change of direction for damage; 1 is a right angle.
  float minAngle = .05f;
  float maxAngle = 1.5f;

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
  float gearLossByForce = .4f;    // for an impact of maxImpact
  float gearLossByTurn = .5f;     // for a full reversal of the direction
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

  // The camera shakes when the body touches the ground …
  float minSlamAirTime = .1f;      // contacts after a shorter time in the air are ignored
  float softLandingAirTime = .2f;  // the shake has no strength up to this time, and then increases

  // … and when the wheels do.
  float minShakeAirTime = .4f;
  float minShake = .2f;  // minimum strength, unless the landing is hardly noticeable

  // Limits of the upward speed after a landing
  float maxBounce = 2.5f;
  float maxBounceWhileFalling = 1;
  float hardFallVelocity = -10;  // a car that fell faster bounces without a limit

  float minSoundAirTime = .15f;
  float minLoudAirTime = .5f;
};

// Cars that are stuck or lie on their roof respawn. Slow ones get a button for it.
struct StuckTuning {
  float stationarySpeed = 2;      // m/s
  float crawlingSpeed = 6;        // m/s
  float freedSpeed = 10;          // m/s from which the button disappears after buttonDuration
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
