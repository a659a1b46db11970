#include "game/vehicle/physics/HandlingTuning.h"
#include "engine/core/Declaration.h"

using engine::Curve;

namespace KovraEngine {

// They were looked for together, by driving some ten thousand cars on flat ground and on the game's own roads. Slides are what it is
// made for: through a bend they are faster than the brake, long and deep.
HandlingTuning HandlingOfPlayer() {
  HandlingTuning own;
  // This push also brings back what a slide has cost. It is small, so that speed builds up for seconds and a boost is felt;
  own.rbAccelCurve = Curve::Lines({{0, .6f}, {.3f, .5f}, {.6f, .3f}, {.9f, .2f}, {1, .1f}});
  // … and doubles for whoever has been fast for a while: a knock or a brake costs more than a slide.
  own.gearSpeedCurve = Curve::Lines({{.1f, .8f}, {.5f, 1}, {.8f, 2}});
  // A boost is felt at once, half a meter as well as a full one, and carries a fast car through slides. Less from a standstill, or the
  // start would be over before the others are there.
  own.rbBoostCurve = Curve::Lines({{0, .4f}, {.35f, .9f}, {.5f, 1.4f}, {.7f, 1.2f}, {.9f, 2}});
  // Much while it is slow, to get clear of walls; then less, so that a slide lasts as long as its bend, and more near its top speed,
  // where tyres hold it less.
  own.SteerSpeedPowerCurve = Curve::Lines({{0, .15f}, {.05f, .4f}, {.1f, 1.7f}, {.2f, 3.1f}, {.4f, .8f}, {.7f, 1.2f}, {.95f, 3}});
  // The grip that holds it straight ends a slide soon when the wheel is let go, and is gone as soon as it is turned.
  own.passiveFrictionTolerance = Curve::Lines({{0, .6f}, {.1f, .9f}, {.3f, 0}});
  // Then these hold it: hardly at half lock, so that its nose turns in, and at full lock enough for its way to follow at once. Fast cars
  // lose most of that, and need a floor.
  own.DriftSteeringFrictionCurve = Curve::Lines({{0, .5f}, {.6f, .2f}, {1, 3.8f}});
  own.LowSpeedFrictionFloor = Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .035f}, {.6f, .005f}, {.85f, .01f}, {1, .07f}});
  own.LowSpeedFrictionFloorHeavy =
      Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .02f}, {.6f, 0}, {.75f, .005f}, {.9f, .08f}});  // deep and long
  own.LowSpeedFrictionFloorLight =
      Curve::Lines({{0, 1}, {.15f, .8f}, {.35f, .05f}, {.6f, .01f}, {.8f, .03f}, {1, .08f}});  // nimble
  own.HighSpeedFrictionCeiling = Curve::Constant(.6f);
  return own;
}

HandlingTuning HandlingOfLorry() {
  HandlingTuning own;
  own.rbAccelCurve = Curve::Lines({{0, 1}, {.3f, .52f}, {.8f, .27f}, {.95f, .26f}, {1, .05f}});
  own.gearSpeedCurve = Curve::Lines({{.1f, .5f}, {.5f, .75f}, {1, 1}});
  own.rbBoostCurve = Curve::Lines({{0, .15f}, {.5f, .18f}, {.65f, .38f}, {1, .5f}});
  own.TopEndBoostIncrease = Curve::Constant(.4f);
  own.SteerSpeedPowerCurve =
      Curve::Lines({{0, .16f}, {.05f, .36f}, {.15f, 1.7f}, {.35f, .5f}, {.6f, 1.1f}, {.8f, 2.7f}, {.9f, 5.8f}});
  own.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.4f, .03f}, {.6f, 0}});
  own.DriftSteeringFrictionCurve = own.HighSpeedFrictionCeiling = Curve::Constant(1);
  own.LowSpeedFrictionFloor = Curve::Lines({{0, .5f}, {.35f, .05f}, {.67f, 0}, {.7f, .45f}, {.76f, .9f}});
  own.LowSpeedFrictionFloorLight = Curve::Lines({{0, .5f}, {.35f, .07f}, {.67f, 0}, {.7f, .5f}, {.76f, 1}});
  own.LowSpeedFrictionFloorHeavy = Curve::Lines({{0, .5f}, {.35f, .05f}, {.77f, 0}, {.9f, .8f}});
  return own;
}

HandlingTuning HandlingOfRival() {
  HandlingTuning own = HandlingOfLorry();
  // Rivals steer so evenly that grip would hold them: so they have little while they are steered, and slide a bit through long bends;
  // not on a straight road, where they would swing to and fro, nor with the wheel hard over, or they would slide into walls, and along
  // them.
  own.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, .05f}, {.25f, 0}, {.5f, 0}, {.9f, 1}});
  // Where they are fast they hold the road, or they couldn't follow who slides through bends. With more they would sway.
  own.LowSpeedFrictionFloor = Curve::Lines({{0, .2f}, {.3f, .4f}, {.6f, .8f}});
  own.LowSpeedFrictionFloorHeavy = own.LowSpeedFrictionFloorLight = own.LowSpeedFrictionFloor;
  own.SteerSpeedPowerCurve = Curve::Lines({{0, .2f}, {.05f, .4f}, {.15f, 2.2f}, {.7f, 6}, {.9f, 20}});  // gets them past slow cars
  // They get off walls, leave the start side by side with the player, and once they are fast, who wants to be faster soon is. In the
  // last gear there is no push, or a car that wants to be slower would get back after each bend what it has lost there.
  own.rbAccelCurve = Curve::Lines({{0, .65f}, {.12f, .5f}, {.2f, .27f}, {.45f, .45f}, {.55f, 1.3f}});
  own.gearSpeedCurve = Curve::Lines({{.1f, .5f}, {.3f, .6f}, {.5f, 1.2f}, {.7f, .9f}, {.95f, .6f}, {.98f, 0}});
  // Boosts are weak where they are slow, since all leave the start with one, and strong where they are fast: they boost to catch up.
  own.rbBoostCurve = Curve::Lines({{0, .05f}, {.55f, .08f}, {.65f, 1}, {.8f, 1.7f}});
  return own;
}

HandlingTuning HandlingOfTarget() {
  HandlingTuning own = HandlingOfRival();
  // They get off a little slower than players, and then keep up with them for as long as they flee: who lets go of the wheel is left
  // behind, and who steers comes near slowly enough to aim.
  own.rbAccelCurve = Curve::Lines({{0, .6f}, {.6f, .42f}, {.9f, .14f}});
  own.gearSpeedCurve = Curve::Lines({{.1f, .22f}, {.5f, .75f}, {.8f, 1.1f}});
  // Who was passed boosts: that brings it back in front of a fast player within seconds, and does little for who flees from a slow one.
  own.rbBoostCurve = Curve::Lines({{.5f, .05f}, {.6f, 1.5f}, {.9f, 3}});
  // Nor do they slide: so it is seen where they will be when one is there. Fast ones hold the road in bends, or hunts would be too easy.
  own.passiveFrictionTolerance = Curve::Lines({{0, .7f}, {.03f, .6f}, {.07f, 1}});
  own.LowSpeedFrictionFloor = Curve::Lines({{0, 0}, {.4f, .1f}, {.7f, .4f}});
  own.LowSpeedFrictionFloorLight = own.LowSpeedFrictionFloorHeavy = own.LowSpeedFrictionFloor;
  return own;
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
