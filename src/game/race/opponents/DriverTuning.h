#pragma once

namespace KovraEngine {

// When AI drivers boost (AISteering::UseBoost). Speed and boost level are shares of the car's maximum; drift is 1 at 45 degrees.
// Danger depends on the free road ahead: 0 for 100 m, .5 for 71 m, .75 for 50 m, 1 for none.
//
// Probabilities are per frame in which the rest of the rule holds: .05 takes a third of a second on average at 60 frames per
// second, and two thirds at 30. At low frame rates, rivals therefore boost less often.
struct DriverBoostTuning {
  float minPause = 5;                  // shortest time in s between two boosts of a driver
  float minProgress = .08f;            // share of the track; prevents boosts in the crowd after the start
  float maxDrift = .5f;                // cars that drift more don't boost
  float maxDangerWhileBoosting = .5f;  // from this danger on, a running boost ends

  // Boosts on a long clear road, where the steering target is far away:
  // squared distance × boost level > sprintMinSquaredDistance. With a full tank, that is more than 45 m.
  float sprintMinSquaredDistance = 2025;  // m²
  // Cars sprint only while they head straight along the track or up to 17 degrees to the right. Headings to the left never match,
  // since their angles are almost 2π. This is intended: it halves the number of sprints.
  float sprintMaxYaw = .29452431f;  // 3/32 π; radians, clockwise from +z, the direction in which tracks lead
  float sprintMinBoostLevel = .5f;
  float sprintMaxDrift = .3f;
  float sprintProbability = .009f;

  // Boosts to gain speed, with enough left in the tank.
  float slowMaxSpeed = .7f;
  float slowMinBoostLevel = .4f;
  float slowMaxDrift = .3f;
  float slowMaxDanger = .75f;
  float slowProbability = .05f;

  // Boosts of slow cars whose boost tank is almost empty. Two random checks have to succeed, so such boosts are rare: the average
  // delay is 40 s.
  float crawlMaxSpeed = .5f;
  float crawlMinBoostLevel = .15f;
  float crawlMaxBoostLevel = .33f;
  float crawlMaxDrift = .1f;
  float crawlMaxDanger = .75f;
  float crawlProbability = .005f;
  float crawlSecondProbability = .08f;

  // Boosts where the track recommends them.
  float recommendedMinBoostLevel = .8f;
  float recommendedMaxDrift = .1f;
};

// How AI drivers steer (AISteering). Steering ranges from -1 (full left) to 1 (full right). Drivers aim at nodes, the points of the
// driving line.
struct DriverSteeringTuning {
  float rayHeight = .75f;        // height in m above the car's position at which the rays that detect walls start
  float forwardRayLength = 100;  // m along the car's velocity

  // Steering towards the target.
  float gain = 1.1f;          // steering per 45 degrees of deviation
  float headingWeight = .5f;  // how much the car's orientation counts in addition to its velocity, on a free road
  // In 1/60 s, the steering covers easeRate / 10 of the way to the wanted value.
  float easeRate = .77f;
  // The steering follows faster if the car is far off its direction: at 45 degrees, this is added to easeRate for each second since
  // the AI took control, up to AISteering::easeInDuration.
  float errorEaseRate = .5f;
  float outputGain = 1.25f;          // factor on the result, which is then limited to 1
  float airSteeringFactor = .1f;     // share of the steering that is left in the air
  float airSteeringMaxDanger = .8f;  // from this danger on, cars steer fully in the air, too

  // Before a bend, the driver aims beyond it. Just before the bend's node, the driver also swings out slightly, to the outside.
  float bendLookAhead = 25;  // m, in a bend of 90 degrees
  // Squared distances from the node in m²: full swing at 8.9 m, none at 5.9 m.
  float swingFarSquared = 80;
  float swingNearSquared = 35;
  float swing = .15f;                // steering to the outside in a bend of 90 degrees
  float swingReductionByWall = .5f;  // how much a close wall on the outside reduces it

  // No driver keeps a perfectly straight line. The deviation is the product of two sine waves, whose rate in radians per frame
  // changes at random.
  float wanderStrength = .05f;
  float secondWaveRateRatio = 1.33f;          // rate of the second wave, as a multiple of the first
  float wanderRateChangeProbability = .005f;  // per frame
  float minWanderRate = .004f;                // radians per frame
  float wanderRateRange = .004f;              // radians per frame

  // Avoidance of cars in front, and blocking of cars behind.
  float carAvoidanceRange = 40;       // m
  float frontCarAvoidance = .22f;     // steering away from a car directly in front
  float rearCarBlocking = .09f;       // steering into the way of a car directly behind
  float carAvoidanceEaseRate = 2.5f;  // share per second

  // Two rays detect walls beside the road. They point forwards, 13 degrees to the left and to the right of the direction in which
  // the car moves. While it drifts, both turn slightly to where the car points.
  float sideRayLength = 50;           // m
  float sideRayAngle = .23f;          // radians (13 degrees)
  float sideRayHeadingWeight = .25f;  // how far they turn to where the car points; 1 is fully
  float groundProbeHeight = 5;        // m above the car, from which the ground at the end of the rays is searched
  float maxWallPush = .5f;            // strongest steering away from a wall

  // Steering away from a wall on one side. The two sides differ, so that cars don't oscillate between two walls: see
  // AISteering::CalculateCrashPreventionFromSideProbes.
  struct Wall {
    float push;            // beside the wall
    float bigVehiclePush;  // the same for big vehicles
    float airFactor;       // share of it that is left in the air
  };
  Wall wallOnRight{.push = 1.2f, .bigVehiclePush = .1f, .airFactor = .25f};
  Wall wallOnLeft{.push = .75f, .bigVehiclePush = .08f, .airFactor = .05f};
};

}  // namespace KovraEngine
