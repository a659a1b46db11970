#pragma once
#include "game/vehicle/physics/FactorPair.h"

// Constants of the forces that hold, drive and turn every car (DriftHandling*.cpp). HandlingTuning.h has what differs between
// player, rivals and targets. Forces are for a mass of 1, speeds in m/s. These values range from 0 to 1: drift (1 at 45 degrees),
// the car's stats, and speed ratios (relative to the top speed). Values without a unit are factors.
namespace KovraEngine {

// Sideways grip of a wheel. It has two parts: the drift grip lets the car drift, and the passive grip holds it while it is hardly
// steered.
struct GripTuning {
  // Shares of the velocity that each wheel takes per second
  FactorPair brakeDrag{1.3f, .1f};
  float reverseDrag = .016f;
  float wreckDrag = .1f;

  // ---- strength of the drift grip
  float maxCurveSpeed = 80;               // m/s; end of the curves of minimum and maximum grip
  float curveReductionByHandling = .25f;  // share by which full handling shortens them

  // The grip is raised towards the minimum, less while drifting, and lowered towards the maximum, less while steering
  float raiseWeight = .6f;
  float raiseWeightWhenSlow = .4f;
  float raiseFadeStart = .25f;
  float raiseFadeRange = .75f;
  float lowerWeight = .75f;
  float lowerWeightForRivals = .2f;
  float lowerFadeStart = .5f;
  float lowerReductionByHandling = .25f;

  // Additional grip. Every car has nearly all of it, since the gear speed, at most 1, is divided by such a large range.
  float lowGearBonus = .06f;
  float gearRange = 55;

  // Above highSpeed, a share of the grip is lost: 13 % at once, and highSpeedLoss from 90 m/s.
  float highSpeed = 60;
  float highSpeedLoss = .88f;
  float highSpeedLossStart = 55;
  float highSpeedLossRange = 35;

  // Drift at which grip begins to fade; later at low speed
  float driftFadeStart = .5f;
  float driftFadeDelayWhenSlow = .3f;
  float lowSpeed = 40;

  // Share of the grip that is lost at a standstill in a full drift, and factors of it
  float lowSpeedLoss = .25f;
  float lowSpeedLossOfHeavyCar = .5f;
  float lowSpeedLossBase = .25f;  // while driving straight
  float lowSpeedLossPerDrift = .75f;

  // ---- weight of the drift grip
  float baseWeight = .25f;
  float baseWeightOfRivals = .75f;

  // For rivals, this weight is multiplied by drift². For the player, it is multiplied by drift³ and steering², which has its full
  // effect from a quarter of full lock.
  float driftWeight = 5.75f;
  float steerGain = 4;

  float drift4Weight = 6;  // times drift⁴

  // Additional weight at nearly full drift, which keeps the car from spinning.
  float antiSpinWeight = 2;
  float antiSpinStart = .8f;
  float antiSpinRange = .2f;

  // While a car steers less than smallSteer, its drift grip is reduced, unless the computer drives it.
  float smallSteer = .3f;
  float minGripAtSmallSteer = .25f;

  float knockLoss = 10;  // after a collision, both grips are divided by 1 + this × the knock (0 to 1)

  // Sudden steering reduces both grips until the car has turned in that direction.
  float suddenSteerLoss = 6;
  float minGripAtSuddenSteer = .75f;

  float extraDriftGrip = .035f;  // share of the drift grip that is applied again, with its braking part

  // What the drift grip counts as the cost of a drift, part of which RecoveryTuning returns
  float driftCost = 50;
  float driftCostPerWeight = 1.2f;  // factor of driftCost, multiplied by each wheel's share of the grip

  // Wrecks slide to a halt
  float minWreckPush = .1f;  // m/s², along each of the world's axes
  float maxWreckPush = 1;    // m/s², along each of the world's axes
  float minWreckPassiveGrip = .1f;
  float wreckSidewaysGrip = .2f;
};

// Forces that accelerate the car. Steering and drifting reduce them.
struct DriveTuning {
  float steerLoss = .5f;
  float driftLoss = .75f;
  float driftLossSavedByHandling = .9f;  // share of driftLoss that a car with a full handling stat avoids
  float commonSpeedWeight = .5f;         // share of the thrust that depends on a top speed common to all cars
  float commonTopSpeed = 75;             // m/s

  // On slopes, the thrust also points upwards. These set the vertical part of its direction.
  float uphillLift = 7.5f;
  float maxUphillLift = .5f;

  float fullGear = .95f;                 // gear speed above which there is a minimum thrust
  float minThrustPerAcceleration = .3f;  // minimum thrust of a car with a full acceleration stat

  // Acceleration above the top speed, after driving straight for a while
  float topGearThrust = .1f;  // additional thrust, since there is hardly any at the top speed
  float topGearFactorOfRival = .2f;
  float topGearMaxDrift = .25f;

  // Fast start of muscle cars, with the nose up. `launch` and `noseLift` scale the effect: at 1, a car would reach 59 m/s within a
  // second and lift its nose by 16 degrees.
  float launch = .03f;
  float noseLift = .2f;
  float launchPerAcceleration = 5;
  float launchBase = 8;
  float launchRetainedByHandling = .25f;
  float launchMaxDrift = .25f;
  float launchBuildUp = .33f;        // rise of the effect per s
  float noseForce = 45;              // m/s²
  float maxNoseForce = 13;           // m/s²
  float noseForceWhenLevel = 1.25f;  // factor on level ground, which fades on slopes
  float tailForceRatio = .25f;       // the tail is pressed down with this share of the force
  float noseLeverArm = 2;            // m

  // Extra thrust uphill. `climb` scales it: at 1, cars would take off from steep slopes.
  float climb = .03f;
  float climbOfMuscle = 1.25f;
  float climbLift = .25f;  // vertical part, which is added to the direction
  float climbBase = 100;
  float climbWhenSlow = 175;

  // Acceleration that gets cars going on a slope
  float hillStart = 75;            // m/s²
  float hillStartPerSlope = 2.5f;  // full effect where the sine of the slope is .4
  float hillStartMaxSpeedRatio = .4f;

  float rivalPush = 10;  // m/s² for each unit of the boost that a rival's logic requests
  float rivalPushMaxSpeedRatio = 1.1f;
};

// A boost lets a car exceed its top speed, by more in higher gears.
struct BoostTuning {
  // How far a boost can exceed the top speed: m/s for each unit of boost force, at full gear speed.
  float excessSpeed = .75f;
  float excessSpeedPerTopGear = .1f;

  // Speed at the end of HandlingTuning::rbBoostCurve, in m/s. Example: 145 m/s with a boost force of 35.
  float baseCurveSpeed = 75;
  float curveSpeedPerForce = 2;

  float topEnd = .25f;           // additional thrust at the top speed; multiplied by HandlingTuning::TopEndBoostIncrease
  float retainedInDrift = .75f;  // share of the boost that a drifting car with a full handling stat keeps

  // Extra thrust of street cars at the start of a boost. It fades within a second.
  float kick = .75f;
  float kickRemainder = .05f;
};

// Gear speed, from 0.1 to 1, rises while a car drives fast and straight. HandlingTuning::gearSpeedCurve maps it to thrust. Sport
// and hyper cars are light; classic and muscle cars are heavy.
struct GearTuning {
  // Time in s that a car needs to reach full gear speed.
  float buildUpTime = 8;
  float buildUpTimeOfLight = 7;
  float buildUpTimeOfHeavy = 5.75f;

  float gainPerAcceleration = .25f;  // additional gain per s

  // Drift above which the gear speed stops rising. Full handling doubles this limit.
  float maxDrift = .25f;
  float maxDriftOfLight = .35f;

  // The top gear lets a car exceed its top speed. DriftHandlingParameters.cpp has its thresholds and power.
  float topGearStart = .75f;
  float topGearRate = 4;
  float topGearRatePerAcceleration = .5f;
  float topGearFadeTime = 2.5f;  // s

  // Drift from which the top gear engages at once
  float topGearDrift = .35f;
  float topGearDriftOfLight = .65f;
  float topGearDriftOfHeavy = .25f;
};

// Steering. At the top speed, the turn rate depends on the car's stat alone; the slower the car, the more
// HandlingTuning::SteerSpeedPowerCurve scales it.
struct SteerTuning {
  float cameraAlignment = .75f;  // additional steering for each radian between the camera's direction and the car's

  // Amplifies the steering of rivals, except for small corrections
  float rivalGain = 2;
  float rivalGainStart = .075f;
  float rivalGainRange = .2f;

  // Slow motion amplifies the steering by these shares, the second one in proportion to the handling stat.
  float gainInSlowMotion = .25f;
  float gainByHandling = .5f;

  float controlRecovery = 2;  // share of the control over the steering that returns per s after a collision
  float airControl = .1f;
};

// After a drift, a car regains most of the speed that it had while driving straight.
struct RecoveryTuning {
  float straightMaxDrift = .2f;  // largest drift that counts as driving straight
  float minStraightTime = 1;     // s for which the car has to drive straight before its speed counts
  float hardSteer = .9f;         // steering above which the target speed drops
  float hardSteerLoss = 5;       // m/s per second

  // Speed in m/s that a car doesn't regain after a drift.
  float loss = 10;
  float lossOfClassic = 15;
  float lossOfMuscle = 12;
  float lossSavedByHandling = 9.5f;

  // Factors of this loss, by type of car.
  float lossFactorOfSport = .25f;
  float lossFactorOfHyper = .6f;

  float sportGain = 2.1f;            // m/s for each step of 0.02 s while drifting
  float maxDeficit = 1.5f;           // m/s that count at most at once
  float minAlignment = -.25f;        // minimum cosine of the angle between heading and velocity
  FactorPair towardsNose{.9f, .1f};  // share by which the push turns from the velocity to the nose; less for faster cars

  // Push for each m/s that is missing, and the share of the drift's cost that it returns
  float strength = 2;
  float strengthPerHandling = .6f;
  float returnedShare = .25f;
  float returnedSharePerHandling = .1f;
};

}  // namespace KovraEngine
