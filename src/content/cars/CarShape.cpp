// Derives the shape of a car from a base shape and the car's traits.
#include "content/cars/CarShape.h"
#include <algorithm>
#include <array>
#include "content/PathParts.h"
#include "content/cars/BaseShapes.h"
#include "content/cars/CarTraits.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"

namespace content {
namespace {

// ---- vehicles without a class: trucks, armoured vans and off-road cars

const CarShape& BaseOfServiceVehicle(const std::string& id) {
  const std::string name = ToLower(id);
  if (HasWord(name, "truck")) return baseShapes::truck;
  return HasWord(name, "armoured") ? baseShapes::van : baseShapes::offRoader;
}

Vector3 PaintOfServiceVehicle(const std::string& id) {
  if (IsTarget(id)) return paints::olive;
  if (id == "truckTanker") return paints::navy;
  if (id == "truckTrailer") return paints::black;
  return HasWord(ToLower(id), "truck") ? paints::red : paints::black;
}

// Makes a truck longer and higher, for an armoured body. Casemate.cpp builds this body.
void MakeWarRig(CarShape& s) {
  constexpr float cabShift = 1.25f;  // keeps the cab at the front of the longer frame
  s.length = 12.2f;
  s.width = 2.52f;
  s.height = 3.0f;
  s.wheelBase = 8.8f;
  s.frontOverhang = 1.25f;
  s.wheelRadius = .60f;
  s.tyreWidth = .44f;
  s.extraAxles = 2;
  for (float* z : {&s.cowl, &s.header, &s.roofEnd, &s.deckStart}) *z += cabShift;
  s.cargo = Cargo::Casemate;
  s.bumper = Bumper::None;
}

CarShape ShapeOfServiceVehicle(const std::string& id) {
  CarShape s = BaseOfServiceVehicle(id);
  s.lamp = LampStyle::Square;
  s.grille = Grille::Bar;
  s.tail = Tail::Towers;
  s.wing = WingKind::None;
  s.rim = RimFamily::SteelDisc;
  s.paint = PaintOfServiceVehicle(id);
  if (id == "truckTanker") s.cargo = Cargo::Tank;
  if (id == "truckTrailer") MakeWarRig(s);
  return s;
}

// ---- cars with traits

void ApplyLengths(CarShape& s, const CarTraits& traits) {
  s.length += traits.length;
  s.height += traits.height;
  s.cowl += traits.cabinShift;
  s.header += traits.cabinShift;

  const bool isLongHatch = traits.base == &baseShapes::hatchback && traits.length > 0;
  if (isLongHatch) {                        // the additional length is behind the cabin, and the rear glass reaches to the tail
    constexpr float roofShare = .7f;        // the part of the additional length that the roof gets
    constexpr float additionalGlass = .1f;  // m
    s.roofEnd -= traits.length * roofShare;
    s.deckStart -= traits.length + additionalGlass + traits.rearGlassReach;
  } else {
    s.frontOverhang += std::max(traits.length / 2, 0.f);
    s.roofEnd += traits.cabinShift;
    s.deckStart += traits.cabinShift - traits.rearGlassReach;
  }
}

// Raises the body by some metres, and gives it larger wheels.
void RaiseBody(CarShape& s, float lift) {
  constexpr float wheelGrowth = .45f;  // larger wheels take up a part of the height
  for (float& shoulder : s.shoulder) shoulder += lift;
  for (float& middle : s.centerline) middle += lift;
  s.sill += lift;
  s.chin += lift;
  s.tailChin += lift;
  s.height += lift;
  s.wheelRadius += lift * wheelGrowth;
  s.tyreWidth += .03f;
}

void ApplyFlanks(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  if (traits.Has(Lifted)) RaiseBody(s, .2f);
  if (traits.Has(WideArches)) {
    s.overfender = .03f;
    s.tyreWidth += .02f;
  }
  if (traits.Has(WideHips)) {  // makes the body narrower ahead of the rear axle
    s.plan[CarShape::AtNose] -= .02f;
    s.plan[CarShape::AtFrontAxle] -= .03f;
    s.plan[CarShape::AtCowl] -= .05f;
    s.plan[CarShape::AtDoor] -= .05f;
  }
  if (traits.Has(RoundFlanks)) s.side = SideLine::Round;
  if (traits.Has(ModernFlanks)) {
    s.side = SideLine::Modern;
    s.darkTail = true;
    s.diffuser = Diffuser::Fins;
  }
  if (traits.Has(Cladding)) s.cladding = true;
  if (traits.Has(SideIntake)) s.sideIntake = true;
  if (traits.Has(DarkLowerHalf)) s.darkBelow = .50f;
}

void RaiseAndLowerEnds(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  const auto raise = [&](CarShape::Place place, float shoulder, float centerline) {  // m; negative lowers the body
    s.shoulder[place] += shoulder;
    s.centerline[place] += centerline;
  };
  if (traits.Has(LowNose)) raise(CarShape::AtNose, -.06f, -.07f);
  if (traits.Has(LowTail)) raise(CarShape::AtTail, -.09f, -.1f);
  if (traits.Has(Raked)) {
    raise(CarShape::AtNose, -.05f, -.05f);
    raise(CarShape::AtRearAxle, .05f, .05f);
    raise(CarShape::AtTail, .07f, .07f);
  }
}

void ApplyBumpers(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  if (traits.Has(PointedNose)) {
    s.bumper = Bumper::None;
    s.noseCurveLength = .62f;
    s.noseSquareness = 2.6f;
    s.noseLean = 1.3f;
  }
  if (traits.Has(BlackBumpers)) {
    s.bumper = Bumper::Black;
    s.rubbingStrip = true;
  }
  if (traits.Has(ThinChrome)) {
    s.bumper = Bumper::Chrome;
    s.bumperHeight = .08f;
  }
  if (traits.Has(RallyLamps)) s.rallyLamps = true;
  if (traits.Has(FourExhausts)) s.exhausts = ExhaustLayout::Quad;
}

void ApplyBonnetAndRoof(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  if (traits.Has(Scoop)) s.dome = Dome::Long;
  if (traits.Has(NoScoop)) s.dome = Dome::None;
  if (traits.Has(DarkBonnet)) s.bonnet = Finish::Black;

  if (traits.Has(DarkRoof)) s.roof = Finish::Black;
  if (traits.Has(WhiteRoof)) s.roof = Finish::Enamel;
  if (traits.Has(PaintedRoof)) s.roof = Finish::Paint;
  if (traits.Has(RoofScoop)) s.roofScoop = true;
  if (traits.Has(Fin)) s.fin = true;
  if (traits.Has(Bubble)) {
    s.roofHalfWidth -= .05f;
    s.height += .04f;
    s.roofEnd += .12f;
  }
}

void ApplyTraits(CarShape& s, const CarTraits& traits) {
  ApplyLengths(s, traits);
  s.lamp = traits.lamp;
  s.grille = traits.grille;
  s.tail = traits.tail;
  s.wing = traits.wing;
  s.rim = traits.rim;
  s.paint = traits.paint;

  ApplyFlanks(s, traits);
  RaiseAndLowerEnds(s, traits);
  ApplyBumpers(s, traits);
  ApplyBonnetAndRoof(s, traits);
}

// Returns one of the usual colours of rims, always the same one for a car.
Vector3 RimPaintOf(const std::string& id) {
  constexpr Vector3 silver(.40f, .41f, .44f);
  constexpr Vector3 black(.055f, .057f, .064f);
  constexpr Vector3 bronze(.46f, .27f, .08f);
  constexpr Vector3 gray(.085f, .088f, .10f);
  constexpr Vector3 white(.62f, .62f, .60f);
  static constexpr std::array rimPaints{silver, silver, black, bronze, gray, white};
  return rimPaints[TextHash(id) % rimPaints.size()];
}

// Faster cars sit closer to the road, except for those with high sills, such as pickups.
void LowerToTier(CarShape& s, int tier) {
  constexpr float dropPerTier = .006f, highSill = .2f;  // m
  if (s.sill >= highSill) return;
  const float drop = dropPerTier * float(tier - 1);
  s.sill -= drop;
  s.chin -= drop;
}

}  // namespace

CarShape ShapeOf(const std::string& id, CarClass carClass, int tier) {
  if (carClass == CarClass::None) return ShapeOfServiceVehicle(id);
  const CarTraits traits = TraitsOf(id, carClass);
  CarShape s = *traits.base;
  ApplyTraits(s, traits);
  ApplyKnownShape(id, s);  // replaces what the traits have set
  s.plate = TextHash(id);
  if (!s.chromeTrim) s.rimPaint = RimPaintOf(id);
  LowerToTier(s, tier);
  return s;
}

}  // namespace content
