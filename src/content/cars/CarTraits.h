#pragma once
#include <algorithm>
#include <string>
#include <vector>
#include "content/cars/CarBuilds.h"

namespace content {

// Colours of paints, as linear RGB
namespace paints {
inline const Vector3 red(.56f, .012f, .010f), yellow(.86f, .46f, .010f), white(.78f, .78f, .76f), black(.010f, .010f, .012f),
    orange(.80f, .16f, .008f), blue(.010f, .10f, .50f), navy(.010f, .022f, .095f), silver(.42f, .44f, .47f),
    gray(.085f, .092f, .105f), green(.008f, .13f, .045f), lime(.32f, .58f, .020f), violet(.14f, .022f, .26f),
    sand(.46f, .36f, .23f), teal(.010f, .24f, .27f), wine(.17f, .008f, .018f), sky(.20f, .42f, .62f), cream(.72f, .62f, .42f),
    olive(.085f, .10f, .06f);
}  // namespace paints

// Features by which a car differs from its base shape.
enum class Extra {
  // Nose. HighNose, LowNose and LowestNose exclude each other.
  PointedNose,  // without a bumper bar
  HighNose,
  LowNose,
  LowestNose,
  Raked,  // leans forwards: a lower nose and a higher tail; can be combined with the three above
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
  HighTail,
  LowTail,
  Fin,
  FourExhausts,
};

// The differences of one car from its base shape. Lengths in metres, added to those of the base shape. Cars in KnownCars.cpp have
// measures of their own, which replace these.
struct CarTraits {
  const char* id;         // null for cars that aren't listed
  const CarShape* build;  // the base shape; see CarBuilds.h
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

}  // namespace content
