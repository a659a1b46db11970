#pragma once
#include <cstdint>
#include <string>
#include "content/cars/CarBuilds.h"

namespace content {

// Paints, linear
namespace paints {
inline const Vector3 red(.56f, .012f, .010f), yellow(.86f, .46f, .010f), white(.78f, .78f, .76f), black(.010f, .010f, .012f),
    orange(.80f, .16f, .008f), blue(.010f, .10f, .50f), navy(.010f, .022f, .095f), silver(.42f, .44f, .47f),
    grey(.085f, .092f, .105f), green(.008f, .13f, .045f), lime(.32f, .58f, .020f), violet(.14f, .022f, .26f),
    sand(.46f, .36f, .23f), teal(.010f, .24f, .27f), wine(.17f, .008f, .018f), sky(.20f, .42f, .62f), cream(.72f, .62f, .42f);
}  // namespace paints

// Features by which a car differs from its base shape.
enum class Extra : uint32_t {
  None = 0,
  SideIntake = 1 << 0,
  Scoop = 1 << 1,
  NoScoop = 1 << 2,
  DarkRoof = 1 << 3,
  PaintedRoof = 1 << 4,
  Cladding = 1 << 5,
  WideArches = 1 << 6,
  Lifted = 1 << 7,
  FourExhausts = 1 << 8,
  RoundFlanks = 1 << 9,
  ModernFlanks = 1 << 10,
  BlackBumpers = 1 << 11,
  ThinChrome = 1 << 12,  // bumpers
  PointedNose = 1 << 13,
  HighNose = 1 << 14,
  LowNose = 1 << 15,
  LowestNose = 1 << 16,
  HighTail = 1 << 17,
  LowTail = 1 << 18,
  Fin = 1 << 19,
  RoofScoop = 1 << 20,
  Bubble = 1 << 21,  // a narrow, high cabin
  WideHips = 1 << 22,
  WhiteRoof = 1 << 23,
  DarkBonnet = 1 << 24,
  DarkLowerHalf = 1 << 25,  // up to the middle of the flanks
  RallyLamps = 1 << 26,
  Raked = 1 << 27,  // low nose, high tail
};
constexpr Extra operator|(Extra a, Extra b) { return Extra(uint32_t(a) | uint32_t(b)); }

// The differences of one car from its base shape. Lengths in metres, added to those of the base shape.
struct CarTraits {
  const char* id = "";
  const CarShape* build;
  float length = 0;
  float height = 0;
  float cabinShift = 0;      // forwards
  float rearGlassReach = 0;  // backwards
  LampStyle lamp;
  Grille grille;
  Tail tail;
  WingKind wing;
  RimFamily rim;
  Vector3 paint;
  Extra extras = Extra::None;
  bool Has(Extra extra) const { return uint32_t(extras) & uint32_t(extra); }
};

// Returns the traits of a car: those of the table, or for a car that isn't listed, traits that follow from its class and id.
CarTraits TraitsOf(const std::string& id, CarClass carClass);

}  // namespace content
