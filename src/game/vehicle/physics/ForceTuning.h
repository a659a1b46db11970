#pragma once

// How much each thing counts in what holds, drives and turns every car (DriftHandling*.cpp). What a car has of its own stands in
// HandlingTuning.h. Forces are for a mass of 1, speeds in m/s. From 0 to 1 go: drift, 1 at 45 degrees; the car's stats; and its pace,
// the share of its top speed. Where one of two factors ends in "Too", both are needed, as the product is rounded after each: races go
// the same way to the last digit.
namespace KovraEngine {

// The sideways grip of a wheel: a low one that lets the car drift, and a high one that holds it while it is steered little.
struct GripTuning {
  // Against the way it goes, times its speed
  float brake = 1.3f, brakeToo = .1f, backwards = .016f, wreck = .1f;

  // ---- how strong the low one is
  float curveSpeed = 80, curveSpeedLostToHandling = .25f;  // where the curves of the least and the most grip end
  // It is raised towards the least, less the further the car drifts, and lowered to the most, less the further it is steered
  float raise = .6f, raiseWhenSlow = .4f, raiseLessFrom = .25f, raiseLessOver = .75f;
  float lower = .75f, lowerOfRival = .2f, lowerLessFrom = .5f, lowerLostToHandling = .25f;
  float lowGear = .06f, gears = 55;
  float fast = 60, fastLoss = .88f, fastLossFrom = 55, fastLossOver = 35;
  float letsGo = .5f, letsGoLater = .3f, laterBelow = 40;  // drift from which it fades; later at low speed
  float slowLoss = .25f, slowLossOfHeavyCar = .5f, slowLossAnyway = .25f, slowLossPerDrift = .75f;

  // ---- how much it counts
  float always = .25f, alwaysOfRival = .75f;
  float drift = 5.75f, fullSteer = 4;  // times drift² for rivals, drift³ for the player, who must steer a quarter for all of it
  float drift4 = 6;                    // times drift⁴
  float spin = 2, spinFrom = .8f, spinOver = .2f;
  float littleSteer = .3f, leastAtLittleSteer = .25f;  // with the player at the wheel
  float knock = 10;                                    // a knock takes from both grips
  float suddenSteer = 6, leastAtSuddenSteer = .75f;    // so does the wheel, until the car has followed it
  float onTop = .035f;

  // What a drift costs, for RecoveryTuning to give back
  float cost = 50, costToo = 1.2f;

  // A wreck slides to a halt
  float wreckLeast = .1f, wreckMost = 1, wreckHighGrip = .1f, wreckSideways = .2f;
};

// What pushes the car on, while it isn't steered and doesn't drift: both take from it.
struct DriveTuning {
  float steerLoss = .5f, driftLoss = .75f, lossSpared = .9f;  // the last by full handling
  float commonPace = .5f, commonTopSpeed = 75;                // half of the push goes by a top speed that is the same for all
  float uphill = 7.5f, mostUphill = .5f;                      // it points up a slope
  float fullGear = .95f, leastPerAcceleration = .3f;

  // Beyond the top speed, for whoever has long driven straight on
  float topGear = .1f, topGearOfRival = .2f, topGearMostDrift = .25f;

  // A muscle car's leap off the line, with its nose up. Both are shares: in full it would do 59 m/s after a second, 16 degrees up.
  float leap = .03f, lift = .2f;
  float leapPerAcceleration = 5, leapAnyway = 8, leapKeptByHandling = .25f;
  float leapMostDrift = .25f, leapBuildsUp = .33f;                            // a second
  float nose = 45, mostNose = 13, noseToo = 1.25f, tail = .25f, noseArm = 2;  // the last in m from its middle

  // Makes up for a slope; in full, cars would take off on a steep one
  float climb = .03f, climbOfMuscle = 1.25f, climbLift = .25f, climbAnyway = 100, climbWhenSlow = 175;
  float hillStart = 2.5f, hillStartToo = 75, hillStartMostPace = .4f;

  float rivalPush = 10, rivalPushMostPace = 1.1f;  // times what a rival's logic asks for
};

// A boost pushes beyond the top speed, the further the more gears the car has.
struct BoostTuning {
  float beyond = .75f, beyondPerTopGear = .1f;    // m/s for each of its force, in the last gear
  float curveSpeed = 75, curveSpeedPerForce = 2;  // where HandlingTuning::rbBoostCurve ends: at 145 m/s with a force of 35
  float topEnd = .25f;                            // at the top speed, times HandlingTuning::TopEndBoostIncrease
  float keptInDrift = .75f;                       // by full handling
  float kick = .75f, kickAfterwards = .05f;       // of street cars: as it begins, fading within a second
};

// How long a car has driven fast and straight counts as its gears, from .1 to 1: HandlingTuning::gearSpeedCurve makes its push of
// them. Sport and hyper cars are light, classic and muscle cars heavy.
struct GearTuning {
  float seconds = 8, secondsOfLight = 7, secondsOfHeavy = 5.75f;  // until all are there
  float perAcceleration = .25f;                                   // so many more in a second
  float mostDrift = .25f, mostDriftOfLight = .35f;                // in which any are gained; twice as much by full handling

  // The last one, in which a car gets beyond its top speed: DriftHandlingParameters.cpp says how far, and from which gear on it comes
  float topFrom = .75f, topPace = 4, topPerAcceleration = .5f, topFades = 2.5f;  // the last in s
  float topMostDrift = .35f, topMostDriftOfLight = .65f, topMostDriftOfHeavy = .25f;
};

// How a car turns: the faster it is, the more by its stat alone; HandlingTuning::SteerSpeedPowerCurve says how much while it is slow.
struct SteerTuning {
  float towardsCamera = .75f;  // for each radian that the player's camera looks aside
  // Times what a rival steers, on top of that; not for the least
  float rivalsMore = 2, rivalsMoreFrom = .075f, rivalsMoreOver = .2f;
  float quickerInSlowMotion = .25f, quickerByHandling = .5f;  // the slower time goes
  float controlBack = 2;                                      // a second, of what a hit has taken
  float inAir = .1f;
};

// After a drift the car gets most of its speed back, as fast as its drive allows.
struct RecoveryTuning {
  float straightMostDrift = .2f, straightAfter = 1;  // it gets back to the speed that it had with so little drift, for so many s
  float hardSteer = .9f, lostByHardSteer = 5;        // m/s of that, in a second

  float lost = 10, lostByClassic = 15, lostByMuscle = 12, sparedByHandling = 9.5f;  // m/s that don't come back
  float lostBySport = .25f, lostByHyper = .6f;                                      // shares of that
  float sportGain = 2.1f;                                                           // m/s in each step of .02 s
  float most = 1.5f;                                                                // m/s that count at once
  float leastAhead = -.25f;                                                         // cosine between its way and its nose
  float towardsNose = .9f, towardsNoseToo = .1f;
  float strength = 2, strengthPerHandling = .6f, share = .25f, sharePerHandling = .1f;
};

}  // namespace KovraEngine
