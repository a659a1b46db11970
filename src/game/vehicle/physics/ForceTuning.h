#pragma once

// Constants of the forces that hold, drive and turn every car (DriftHandling*.cpp). HandlingTuning.h has what differs between
// player, rivals and targets. Forces are for a mass of 1, speeds in m/s. These values range from 0 to 1: drift (1 at 45 degrees),
// the car's stats, and pace (share of the top speed). Pairs such as brake and brake2 are multiplied one after the other: a single
// factor would round differently, and races would no longer run exactly as before.
namespace KovraEngine {

// Sideways grip of a wheel. It has two parts: the drift grip lets the car drift, and the passive grip holds it while it is hardly
// steered.
struct GripTuning {
  // Forces against the velocity, proportional to it
  float brake = 1.3f, brake2 = .1f, backwards = .016f, wreck = .1f;

  // ---- strength of the drift grip
  float curveSpeed = 80, curveSpeedLostToHandling = .25f;  // end of the curves of minimum and maximum grip
  // The grip is raised towards the minimum, less while drifting, and lowered towards the maximum, less while steering
  float raise = .6f, raiseWhenSlow = .4f, raiseLessFrom = .25f, raiseLessOver = .75f;
  float lower = .75f, lowerForRivals = .2f, lowerLessFrom = .5f, lowerLostToHandling = .25f;
  float lowGearBonus = .06f, gears = 55;
  float fast = 60, fastLoss = .88f, fastLossFrom = 55, fastLossOver = 35;
  float fadeFrom = .5f, fadeLaterWhenSlow = .3f, slowSpeed = 40;  // drift at which grip begins to fade; later at low speed
  float slowLoss = .25f, slowLossOfHeavyCar = .5f, slowLossBase = .25f, slowLossPerDrift = .75f;

  // ---- weight of the drift grip
  float baseWeight = .25f, baseWeightOfRivals = .75f;
  // Times drift² for rivals; for the player times drift³ and steering, up to a quarter of full lock.
  float drift = 5.75f, fullSteer = 4;
  float drift4Weight = 6;  // times drift⁴
  float spin = 2, spinFrom = .8f, spinOver = .2f;
  float littleSteer = .3f, minAtLittleSteer = .25f;  // while the player has control
  float knock = 10;                                  // loss of both grips after a collision
  float suddenSteer = 6, minAtSuddenSteer = .75f;    // the same after sudden steering, until the car has followed
  float onTop = .035f;

  // Speed lost by drifting, part of which RecoveryTuning returns
  float cost = 50, cost2 = 1.2f;

  // Wrecks slide to a halt
  float minWreckGrip = .1f, maxWreckGrip = 1, wreckHighGrip = .1f, wreckSideways = .2f;
};

// Forces that accelerate the car. Steering and drifting reduce them.
struct DriveTuning {
  float steerLoss = .5f, driftLoss = .75f, lossSpared = .9f;  // the last one at full handling
  float commonPace = .5f, commonTopSpeed = 75;                // half of the thrust depends on a top speed that all cars share
  float uphill = 7.5f, maxUphill = .5f;                       // upwards part of the direction on slopes
  float fullGear = .95f, minPerAcceleration = .3f;

  // Acceleration above the top speed, after driving straight for a while
  float topGear = .1f, topGearOfRival = .2f, topGearMaxDrift = .25f;

  // Fast start of muscle cars, with the nose up. leap and lift scale the effect: at 1, a car would reach 59 m/s within a second and
  // lift its nose by 16 degrees.
  float leap = .03f, lift = .2f;
  float leapPerAcceleration = 5, leapBase = 8, leapRetainedByHandling = .25f;
  float leapMaxDrift = .25f, leapBuildsUp = .33f;                          // per s
  float nose = 45, maxNose = 13, nose2 = 1.25f, tail = .25f, noseArm = 2;  // the last in m from the car's centre

  // Extra thrust uphill. At full strength, cars would take off from steep slopes.
  float climb = .03f, climbOfMuscle = 1.25f, climbLift = .25f, climbBase = 100, climbWhenSlow = 175;
  float hillStart = 2.5f, hillStart2 = 75, hillStartMaxPace = .4f;

  float rivalPush = 10, rivalPushMaxPace = 1.1f;  // factor of the boost that a rival's logic requests
};

// A boost lets a car exceed its top speed, by more in higher gears.
struct BoostTuning {
  float beyond = .75f, beyondPerTopGear = .1f;    // m/s for each unit of boost force, at full gear speed
  float curveSpeed = 75, curveSpeedPerForce = 2;  // end of HandlingTuning::rbBoostCurve: 145 m/s with a boost force of 35
  float topEnd = .25f;                            // at the top speed; times HandlingTuning::TopEndBoostIncrease
  float retainedInDrift = .75f;                   // at full handling
  float kick = .75f, kickRemainder = .05f;        // extra thrust of street cars at the start of a boost; fades within a second
};

// Gear speed, from 0.1 to 1, rises while a car drives fast and straight. HandlingTuning::gearSpeedCurve maps it to thrust. Sport
// and hyper cars are light; classic and muscle cars are heavy.
struct GearTuning {
  float seconds = 8, secondsOfLight = 7, secondsOfHeavy = 5.75f;  // to reach full gear speed
  float perAcceleration = .25f;                                   // additional gain per s
  float maxDrift = .25f, maxDriftOfLight = .35f;                  // limit above which nothing is gained; doubled at full handling

  // The top gear lets a car exceed its top speed. DriftHandlingParameters.cpp has its thresholds and power.
  float topFrom = .75f, topPace = 4, topPerAcceleration = .5f, topFades = 2.5f;  // the last in s
  float topMaxDrift = .35f, topMaxDriftOfLight = .65f, topMaxDriftOfHeavy = .25f;
};

// Steering. At the top speed, the turn rate depends on the car's stat alone; the slower the car, the more
// HandlingTuning::SteerSpeedPowerCurve scales it.
struct SteerTuning {
  float towardsCamera = .75f;  // additional steering for each radian between the camera's direction and the car's
  // Amplifies the steering of rivals, except for small corrections
  float rivalGain = 2, rivalGainFrom = .075f, rivalGainRange = .2f;
  float gainInSlowMotion = .25f, gainByHandling = .5f;  // factors in slow motion
  float controlRecovery = 2;                            // per s, after a collision
  float inAir = .1f;
};

// After a drift, a car regains most of the speed that it had while driving straight.
struct RecoveryTuning {
  float straightMaxDrift = .2f, straightAfter = 1;  // counts as driving straight: at most this drift, for this many s
  float hardSteer = .9f, lostByHardSteer = 5;       // the target speed drops by this many m/s each second

  float lost = 10, lostByClassic = 15, lostByMuscle = 12, savedByHandling = 9.5f;  // m/s that aren't regained
  float lostBySport = .25f, lostByHyper = .6f;                                     // factors of that
  float sportGain = 2.1f;                                                          // m/s for each step of 0.02 s while drifting
  float most = 1.5f;                                                               // m/s that count at most at once
  float minAlignment = -.25f;                                                      // minimum cosine between heading and velocity
  float towardsNose = .9f, towardsNose2 = .1f;
  float strength = 2, strengthPerHandling = .6f, share = .25f, sharePerHandling = .1f;
};

}  // namespace KovraEngine
