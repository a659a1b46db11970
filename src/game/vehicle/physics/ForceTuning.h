#pragma once

// Constants of the forces that hold, drive and turn every car (DriftHandling*.cpp). HandlingTuning.h has what differs between
// player, rivals and targets. Forces are for a mass of 1, speeds in m/s. These values range from 0 to 1: drift (1 at 45 degrees),
// the car's stats, and speed ratios (relative to the top speed). Pairs such as brakeDrag and brakeDrag2 are multiplied one after
// the other: a single factor would round differently, and races would no longer run exactly as before.
namespace KovraEngine {

// Sideways grip of a wheel. It has two parts: the drift grip lets the car drift, and the passive grip holds it while it is hardly
// steered.
struct GripTuning {
  // Forces against the velocity, proportional to it
  float brakeDrag = 1.3f, brakeDrag2 = .1f, reverseDrag = .016f, wreckDrag = .1f;

  // ---- strength of the drift grip
  float maxCurveSpeed = 80, curveReductionByHandling = .25f;  // end of the curves of minimum and maximum grip
  // The grip is raised towards the minimum, less while drifting, and lowered towards the maximum, less while steering
  float raiseWeight = .6f, raiseWeightWhenSlow = .4f, raiseFadeStart = .25f, raiseFadeRange = .75f;
  float lowerWeight = .75f, lowerWeightForRivals = .2f, lowerFadeStart = .5f, lowerReductionByHandling = .25f;
  float lowGearBonus = .06f, gearRange = 55;  // nearly constant, since the gear speed, at most 1, is divided by gearRange
  float highSpeed = 60, highSpeedLoss = .88f, highSpeedLossStart = 55, highSpeedLossRange = 35;
  // Drift at which grip begins to fade; later at low speed
  float driftFadeStart = .5f, driftFadeDelayWhenSlow = .3f, lowSpeed = 40;
  float lowSpeedLoss = .25f, lowSpeedLossOfHeavyCar = .5f, lowSpeedLossBase = .25f, lowSpeedLossPerDrift = .75f;

  // ---- weight of the drift grip
  float baseWeight = .25f, baseWeightOfRivals = .75f;
  // Times drift² for rivals; for the player times drift³ and steering, up to a quarter of full lock.
  float driftWeight = 5.75f, steerGain = 4;
  float drift4Weight = 6;                                              // times drift⁴
  float antiSpinWeight = 2, antiSpinStart = .8f, antiSpinRange = .2f;  // against spinning, at nearly full drift
  float smallSteer = .3f, minGripAtSmallSteer = .25f;                  // while the player has control
  float knockLoss = 10;                                                // loss of both grips after a collision
  float suddenSteerLoss = 6, minGripAtSuddenSteer = .75f;  // loss of both after sudden steering, until the car has followed
  float extraDriftGrip = .035f;                            // share of the drift grip that is applied again, with its braking part

  // Speed lost by drifting, part of which RecoveryTuning returns
  float driftDrag = 50, driftDrag2 = 1.2f;

  // Wrecks slide to a halt
  float minWreckGrip = .1f, maxWreckGrip = 1, minWreckPassiveGrip = .1f, wreckSidewaysGrip = .2f;
};

// Forces that accelerate the car. Steering and drifting reduce them.
struct DriveTuning {
  float steerLoss = .5f, driftLoss = .75f, driftLossSavedByHandling = .9f;  // the last one at full handling
  float commonSpeedWeight = .5f, commonTopSpeed = 75;     // half of the thrust depends on a top speed that all cars share
  float uphillLift = 7.5f, maxUphillLift = .5f;           // upwards part of the direction on slopes
  float fullGear = .95f, minThrustPerAcceleration = .3f;  // minimum thrust above this gear speed, times the acceleration stat

  // Acceleration above the top speed, after driving straight for a while
  float topGearThrust = .1f, topGearFactorOfRival = .2f, topGearMaxDrift = .25f;

  // Fast start of muscle cars, with the nose up. `launch` and `noseLift` scale the effect: at 1, a car would reach 59 m/s within a
  // second and lift its nose by 16 degrees.
  float launch = .03f, noseLift = .2f;
  float launchPerAcceleration = 5, launchBase = 8, launchRetainedByHandling = .25f;
  float launchMaxDrift = .25f, launchBuildUp = .33f;                                                     // per s
  float noseForce = 45, maxNoseForce = 13, noseForce2 = 1.25f, tailForceRatio = .25f, noseLeverArm = 2;  // noseLeverArm in m

  // Extra thrust uphill. At full strength, cars would take off from steep slopes.
  float climb = .03f, climbOfMuscle = 1.25f, climbLift = .25f, climbBase = 100, climbWhenSlow = 175;
  float hillStart = 2.5f, hillStart2 = 75, hillStartMaxSpeedRatio = .4f;

  float rivalPush = 10, rivalPushMaxSpeedRatio = 1.1f;  // factor of the boost that a rival's logic requests
};

// A boost lets a car exceed its top speed, by more in higher gears.
struct BoostTuning {
  float excessSpeed = .75f, excessSpeedPerTopGear = .1f;  // m/s for each unit of boost force, at full gear speed
  float baseCurveSpeed = 75, curveSpeedPerForce = 2;      // end of HandlingTuning::rbBoostCurve: 145 m/s with a boost force of 35
  float topEnd = .25f;                                    // at the top speed; times HandlingTuning::TopEndBoostIncrease
  float retainedInDrift = .75f;                           // at full handling
  float kick = .75f, kickRemainder = .05f;  // extra thrust of street cars at the start of a boost; fades within a second
};

// Gear speed, from 0.1 to 1, rises while a car drives fast and straight. HandlingTuning::gearSpeedCurve maps it to thrust. Sport
// and hyper cars are light; classic and muscle cars are heavy.
struct GearTuning {
  float buildUpTime = 8, buildUpTimeOfLight = 7, buildUpTimeOfHeavy = 5.75f;  // to reach full gear speed
  float gainPerAcceleration = .25f;                                           // additional gain per s
  float maxDrift = .25f, maxDriftOfLight = .35f;  // limit above which nothing is gained; doubled at full handling

  // The top gear lets a car exceed its top speed. DriftHandlingParameters.cpp has its thresholds and power.
  float topGearStart = .75f, topGearRate = 4, topGearRatePerAcceleration = .5f, topGearFadeTime = 2.5f;  // the last in s
  float topGearMaxDrift = .35f, topGearMaxDriftOfLight = .65f, topGearMaxDriftOfHeavy = .25f;
};

// Steering. At the top speed, the turn rate depends on the car's stat alone; the slower the car, the more
// HandlingTuning::SteerSpeedPowerCurve scales it.
struct SteerTuning {
  float cameraAlignment = .75f;  // additional steering for each radian between the camera's direction and the car's
  // Amplifies the steering of rivals, except for small corrections
  float rivalGain = 2, rivalGainStart = .075f, rivalGainRange = .2f;
  float gainInSlowMotion = .25f, gainByHandling = .5f;  // factors in slow motion
  float controlRecovery = 2;                            // per s, after a collision
  float airControl = .1f;
};

// After a drift, a car regains most of the speed that it had while driving straight.
struct RecoveryTuning {
  float straightMaxDrift = .2f, minStraightTime = 1;  // counts as driving straight: at most this drift, for this many s
  float hardSteer = .9f, hardSteerLoss = 5;           // the target speed drops by this many m/s each second

  float loss = 10, lossOfClassic = 15, lossOfMuscle = 12, lossSavedByHandling = 9.5f;  // m/s that aren't regained
  float lossFactorOfSport = .25f, lossFactorOfHyper = .6f;                             // factors of that
  float sportGain = 2.1f;                                                              // m/s for each step of 0.02 s while drifting
  float maxDeficit = 1.5f;                                                             // m/s that count at most at once
  float minAlignment = -.25f;  // minimum cosine between heading and velocity
  float towardsNose = .9f, towardsNose2 = .1f;
  float strength = 2, strengthPerHandling = .6f, factor = .25f, factorPerHandling = .1f;
};

}  // namespace KovraEngine
