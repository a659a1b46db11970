#pragma once

// The areas and shapes of track pieces, such as a bend by the river.
namespace content {

enum class Area { River, Docks, Downtown, Freeway, Industry, Quarry, RaisedFreeway, Tunnel, Mountain, Bunker, Cave, Ice, Count };

enum class Shape {
  Straight,
  BendLeft,
  BendRight,
  S,
  Crest,
  Dip,
  Jump,  // a ramp
  Fork,
  Chicane,
  Narrow,  // the walls come closer
  Tunnel,  // a gallery over an open road
  Leap,    // a large ramp, after which cars fly far
  Sweep,   // long bends for drifts
  Count
};
const char* NameOf(Shape shape);  // as in the names of pieces: "bendLeft"
constexpr bool IsRamp(Shape shape) { return shape == Shape::Jump || shape == Shape::Leap; }

bool CanBeIn(Area area, Shape shape);  // a large ramp needs an open sky
// Returns false if a car that flies off the piece `before` would land beside the next piece, behind a barrier or on a roof.
bool CanFollow(Shape before, Shape next);

// Each shape exists in several variants, numbered from 1 on. Names have letters instead, from "A" on.
inline constexpr int usualVariants = 3;
// Small ramps and sweeps have twice as many variants. The additional ramps are narrow, for players who want to fly; see NarrowRamp.
// The additional sweeps begin to the other side.
constexpr int VariantsOf(Shape shape) { return shape == Shape::Jump || shape == Shape::Sweep ? 2 * usualVariants : usualVariants; }
enum class NarrowRamp { Left, Right, Middle };  // where a narrow ramp is on the road, in the order of the piece's variants
constexpr NarrowRamp NarrowRampOf(int variant) { return NarrowRamp(variant - 1 - usualVariants); }  // only for additional variants
constexpr int VariantWith(NarrowRamp place) { return 1 + usualVariants + int(place); }

}  // namespace content
