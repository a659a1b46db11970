#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "content/cars/CarShape.h"

namespace content {

// Colours of paints, as linear RGB
namespace paints {
inline const Vector3 red(.56f, .012f, .010f);
inline const Vector3 wine(.17f, .008f, .018f);
inline const Vector3 orange(.80f, .16f, .008f);
inline const Vector3 yellow(.86f, .46f, .010f);
inline const Vector3 cream(.72f, .62f, .42f);
inline const Vector3 sand(.46f, .36f, .23f);
inline const Vector3 olive(.085f, .10f, .06f);
inline const Vector3 lime(.32f, .58f, .020f);
inline const Vector3 green(.008f, .13f, .045f);
inline const Vector3 teal(.010f, .24f, .27f);
inline const Vector3 sky(.20f, .42f, .62f);
inline const Vector3 blue(.010f, .10f, .50f);
inline const Vector3 navy(.010f, .022f, .095f);
inline const Vector3 violet(.14f, .022f, .26f);
inline const Vector3 white(.78f, .78f, .76f);
inline const Vector3 silver(.42f, .44f, .47f);
inline const Vector3 gray(.085f, .092f, .105f);
inline const Vector3 black(.010f, .010f, .012f);
}  // namespace paints

// Features by which a car differs from its base shape.
enum class Extra {
  // Nose
  PointedNose,  // without a bumper bar
  LowNose,
  Raked,  // leans forwards: a lower nose and a higher tail
  RallyLamps,

  // Bumpers
  BlackBumpers,
  ThinChrome,

  // Bonnet. By default, it is that of the base shape.
  Scoop,
  NoScoop,
  DarkBonnet,

  // Flanks
  RoundFlanks,
  ModernFlanks,
  SideIntake,
  WideArches,
  WideHips,
  Cladding,
  Lifted,         // high above the road
  DarkLowerHalf,  // up to the middle of the flanks

  // Roof. The first three exclude each other.
  DarkRoof,
  WhiteRoof,
  PaintedRoof,  // roof in the car's colour, for base shapes with a dark roof
  RoofScoop,
  Bubble,  // a narrow, high cabin

  // Tail
  LowTail,
  Fin,
  FourExhausts,
};

// The differences of one car from its base shape. Lengths in metres, added to those of the base shape.
struct CarTraits {
  const CarShape* base;  // one of BaseShapes.h
  float length = 0;
  float height = 0;
  float cabinShift = 0;      // forwards
  float rearGlassReach = 0;  // how much further back the rear glass ends
  // The following are always given, as base shapes don't decide them.
  LampStyle lamp;
  Grille grille;
  Tail tail;
  WingKind wing;
  RimFamily rim;
  Vector3 paint;
  std::vector<Extra> extras;
  bool Has(Extra extra) const { return std::ranges::find(extras, extra) != extras.end(); }
};

// Returns the traits of a car: those of the table, or for a car that isn't listed, traits that follow from its class and id.
CarTraits TraitsOf(const std::string& id, CarClass carClass);

// Replaces measures of cars with a well-known shape, which are listed in KnownCars.cpp; leaves other cars as they are.
void ApplyKnownShape(const std::string& id, CarShape& shape);

}  // namespace content
