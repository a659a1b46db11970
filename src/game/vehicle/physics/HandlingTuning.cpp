#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

using engine::Curve;

namespace KovraEngine {

// These curves were optimised together, by simulating some ten thousand cars on flat ground and on the game's own roads. The
// handling is made for drifting: drifts are long and deep, and take a car through a bend faster than braking does. HandlingTuning.h
// describes the axes of each curve.
HandlingTuning HandlingOfPlayer() {
  HandlingTuning tuning;

  // Thrust: it is low, so that the car accelerates for seconds and a boost is felt. It also decides how fast the car regains speed
  // after a drift, see DriftHandling::RecoverStraightLineSpeed.
  tuning.rbAccelCurve = Curve::Lines({{0, .6f}, {.3f, .5f}, {.6f, .3f}, {.9f, .2f}, {1, .1f}});
  // Gear speed: it builds up while the car drives straight, and doubles the thrust in the end. Collisions and brakes reduce it, so
  // they cost more than a drift.
  tuning.gearSpeedCurve = Curve::Lines({{.1f, .8f}, {.5f, 1}, {.8f, 2}});

  // Boost: it takes effect at once, with a half-empty boost meter as with a full one, and carries a fast car through drifts. It is
  // weaker from a standstill, otherwise the start would be decided before the opponents get going.
  tuning.rbBoostCurve = Curve::Lines({{0, .4f}, {.35f, .9f}, {.5f, 1.4f}, {.7f, 1.2f}, {.9f, 2}});
  tuning.TopEndBoostIncrease = Curve::Lines({{0, 0}, {1, 4}});

  // Turn rate: high at low speed, to get clear of walls; then lower, so that a drift lasts as long as its bend; and a little higher
  // again at high speed, where the tyres hold the car less. The faster the car, the less this curve counts; at the top speed it has
  // no effect.
  tuning.SteerSpeedPowerCurve =
      Curve::Lines({{0, .15f}, {.05f, .4f}, {.1f, 1.6f}, {.2f, 2.9f}, {.4f, .7f}, {.7f, 1}, {.85f, 1.5f}, {1, 0}});

  // Passive grip: it ends a drift soon after the player stops steering. It vanishes at a third of full lock.
  tuning.passiveFrictionTolerance = Curve::Lines({{0, .6f}, {.1f, .9f}, {.3f, 0}});
  // Drift grip: hardly any at half lock, so that the nose turns in. At full lock, there is enough for the car to follow its nose at
  // once, and for the best cars not to spin. Fast cars lose most of this grip, so the following curves give them a minimum.
  tuning.DriftSteeringFrictionCurve = Curve::Lines({{0, .5f}, {.6f, .2f}, {1, 6}});

  // Minimum of the drift grip: slow cars hardly slide. At medium speed there is next to none, for long drifts. At high speed it
  // rises again, so that a fast car stays on the road. Heavy cars drift deeper and longer, light ones are nimble.
  tuning.LowSpeedFrictionFloor = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .035f}, {.6f, .005f}, {.85f, .01f}, {1, .07f}});
  tuning.LowSpeedFrictionFloorHeavy = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .02f}, {.6f, 0}, {.75f, .005f}, {.9f, .08f}});
  tuning.LowSpeedFrictionFloorLight = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .05f}, {.6f, .01f}, {.8f, .03f}, {1, .08f}});
  tuning.HighSpeedFrictionCeiling = Curve::Constant(.6f);
  return tuning;
}

// Lorries accelerate slowly and have much grip.
HandlingTuning HandlingOfLorry() {
  HandlingTuning tuning;
  tuning.rbAccelCurve = Curve::Lines({{0, 1}, {.3f, .52f}, {.8f, .27f}, {.95f, .26f}, {1, .05f}});
  tuning.gearSpeedCurve = Curve::Lines({{.1f, .5f}, {.5f, .75f}, {1, 1}});
  tuning.rbBoostCurve = Curve::Lines({{0, .15f}, {.5f, .18f}, {.65f, .38f}, {1, .5f}});
  tuning.TopEndBoostIncrease = Curve::Constant(.4f);

  // Turn rate and minimum grip are high at high speed, so that lorries take bends without drifting.
  tuning.SteerSpeedPowerCurve =
      Curve::Lines({{0, .16f}, {.05f, .36f}, {.15f, 1.7f}, {.35f, .5f}, {.6f, 1.1f}, {.8f, 2.7f}, {.9f, 5.8f}});
  tuning.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.4f, .03f}, {.6f, 0}});
  tuning.DriftSteeringFrictionCurve = Curve::Constant(1);
  tuning.LowSpeedFrictionFloor = Curve::Lines({{0, .5f}, {.35f, .05f}, {.67f, 0}, {.7f, .45f}, {.76f, .9f}});
  tuning.LowSpeedFrictionFloorLight = Curve::Lines({{0, .5f}, {.35f, .07f}, {.67f, 0}, {.7f, .5f}, {.76f, 1}});
  tuning.LowSpeedFrictionFloorHeavy = Curve::Lines({{0, .5f}, {.35f, .05f}, {.77f, 0}, {.9f, .8f}});
  tuning.HighSpeedFrictionCeiling = Curve::Constant(1);
  return tuning;
}

// Rivals share only three curves with lorries: TopEndBoostIncrease, DriftSteeringFrictionCurve and HighSpeedFrictionCeiling.
HandlingTuning HandlingOfRival() {
  HandlingTuning tuning = HandlingOfLorry();

  // Thrust: enough to get away from walls, and to leave the start side by side with the player. At high speed, rivals that have to
  // catch up soon get faster. At full gear speed there is no thrust. Otherwise, rivals that are meant to slow down would regain
  // after each bend what they lost in it.
  tuning.rbAccelCurve = Curve::Lines({{0, .65f}, {.12f, .5f}, {.2f, .27f}, {.45f, .45f}, {.55f, 1.3f}});
  tuning.gearSpeedCurve = Curve::Lines({{.1f, .5f}, {.3f, .6f}, {.5f, 1.2f}, {.7f, .9f}, {.95f, .6f}, {.98f, 0}});
  // Boost: weak at low speed, since all rivals start with a boost, and strong at high speed, where they boost to catch up.
  tuning.rbBoostCurve = Curve::Lines({{0, .05f}, {.55f, .08f}, {.65f, 1}, {.8f, 1.7f}});

  // Turn rate: high enough to get past slow cars.
  tuning.SteerSpeedPowerCurve = Curve::Lines({{0, .2f}, {.05f, .4f}, {.15f, 2.2f}, {.7f, 6}, {.9f, 20}});

  // Passive grip: rivals steer so smoothly that the usual grip would keep them from drifting. They have little of it while they
  // steer, so that they drift a little in long bends. They have more on straight roads, where they would swing from side to side,
  // and at full lock, where they would drift into walls and along them.
  tuning.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.25f, 0}, {.5f, 0}, {.9f, 1}});
  // Minimum of the drift grip: at high speed, rivals have enough to follow a player who drifts through bends. With more, they would
  // sway.
  tuning.LowSpeedFrictionFloor = Curve::Lines({{0, .2f}, {.3f, .4f}, {.6f, .8f}});
  tuning.LowSpeedFrictionFloorHeavy = tuning.LowSpeedFrictionFloorLight = tuning.LowSpeedFrictionFloor;
  return tuning;
}

// Targets have the turn rate of other rivals.
HandlingTuning HandlingOfTarget() {
  HandlingTuning tuning = HandlingOfRival();

  // Thrust: targets start a little slower than players, and then keep up with them while they flee. Players who stop steering fall
  // behind; those who steer approach slowly enough to aim.
  tuning.rbAccelCurve = Curve::Lines({{0, .6f}, {.6f, .42f}, {.9f, .14f}});
  tuning.gearSpeedCurve = Curve::Lines({{.1f, .22f}, {.5f, .75f}, {.8f, 1.1f}});
  // Boost: a target that the player has passed boosts. That brings it back in front of a fast player within seconds, but has little
  // effect on a target that flees from a slow one.
  tuning.rbBoostCurve = Curve::Lines({{.5f, .05f}, {.6f, 1.5f}, {.9f, 3}});

  // Grip: unlike other rivals, targets don't drift, so that the player can foresee where they will be. Fast targets have more grip
  // in bends, otherwise hunts would be too easy.
  tuning.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, 1}});
  tuning.LowSpeedFrictionFloor = Curve::Lines({{0, 0}, {.4f, .1f}, {.7f, .4f}});
  tuning.LowSpeedFrictionFloorLight = tuning.LowSpeedFrictionFloorHeavy = tuning.LowSpeedFrictionFloor;
  return tuning;
}

void HandlingTuning::Declare(engine::Declaration& d) {
  FIELD(suspensionForce);
  FIELD(springDamp);
  FIELD(suspensionForceCurve);
  FIELD(rbAccelCurve);
  FIELD(gearSpeedCurve);
  FIELD(rbBoostCurve);
  FIELD(TopEndBoostIncrease);
  FIELD(SteerSpeedPowerCurve);
  FIELD(passiveFrictionTolerance);
  FIELD(DriftSteeringFrictionCurve);
  FIELD(LowSpeedFrictionFloor);
  FIELD(LowSpeedFrictionFloorLight);
  FIELD(LowSpeedFrictionFloorHeavy);
  FIELD(HighSpeedFrictionCeiling);
}

}  // namespace KovraEngine
