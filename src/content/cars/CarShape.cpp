// Derives the shape of a car from a base shape and the car's traits.
#include "content/cars/CarShape.h"
#include <algorithm>
#include <utility>
#include "content/PathParts.h"
#include "content/cars/CarTraits.h"
#include "core/TextHash.h"
#include "engine/core/Text.h"

namespace content {
namespace {

// Changes the truck's shape to the longer, higher and armoured version.
void MakeArmouredTrailer(CarShape& s) {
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
  s.paint = paints::black;
}

// Returns the shape of a vehicle without a class: a truck, an armoured van or an off-road car.
CarShape MakeServiceShape(const std::string& id) {
  const std::string name = ToLower(id);
  const bool isTruck = HasWord(name, "truck"), isArmoured = HasWord(name, "armoured");
  CarShape s = builds::offRoader;
  if (isTruck) s = builds::truck;
  else if (isArmoured) s = builds::van;
  s.lamp = LampStyle::Square;
  s.grille = Grille::Bar;
  s.tail = Tail::Towers;
  s.wing = WingKind::None;
  s.rim = RimFamily::SteelDisc;
  s.paint = isTruck ? paints::red : paints::black;
  if (IsTarget(id)) s.paint = paints::olive;
  if (id == "truckTanker") {
    s.cargo = Cargo::Tank;
    s.paint = paints::navy;
  }
  if (id == "truckTrailer") MakeArmouredTrailer(s);
  return s;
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

void ApplyExtrasOfFlanks(CarShape& s, const CarTraits& traits) {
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
}

// Raises and lowers nose and tail.
void ApplyPosture(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  const auto raise = [&](CarShape::Place place, float shoulder, float centerline) {
    s.shoulder[place] += shoulder;
    s.centerline[place] += centerline;
  };
  if (traits.Has(HighNose)) raise(CarShape::AtNose, .05f, .05f);
  if (traits.Has(LowNose)) raise(CarShape::AtNose, -.06f, -.07f);
  if (traits.Has(LowestNose)) raise(CarShape::AtNose, -.12f, -.14f);
  if (traits.Has(HighTail)) raise(CarShape::AtTail, .05f, .07f);
  if (traits.Has(LowTail)) raise(CarShape::AtTail, -.09f, -.1f);
  if (traits.Has(Raked)) {
    raise(CarShape::AtNose, -.05f, -.05f);
    raise(CarShape::AtRearAxle, .05f, .05f);
    raise(CarShape::AtTail, .07f, .07f);
  }
}

void ApplyTrim(CarShape& s, const CarTraits& traits) {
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
  if (traits.Has(FourExhausts)) s.exhausts = ExhaustLayout::Quad;

  if (traits.Has(Scoop)) s.dome = Dome::Long;
  if (traits.Has(NoScoop)) s.dome = Dome::None;
  if (traits.Has(DarkRoof)) s.roof = Finish::Black;
  if (traits.Has(WhiteRoof)) s.roof = Finish::Enamel;
  if (traits.Has(PaintedRoof)) s.roof = Finish::Paint;
  if (traits.Has(DarkBonnet)) s.bonnet = Finish::Black;
  if (traits.Has(DarkLowerHalf)) s.darkBelow = .50f;
  if (traits.Has(RallyLamps)) s.rallyLamps = true;
  if (traits.Has(RoofScoop)) s.roofScoop = true;
  if (traits.Has(Fin)) s.fin = true;
  if (traits.Has(Bubble)) {
    s.roofHalfWidth -= .05f;
    s.height += .04f;
    s.roofEnd += .12f;
  }
}

void ApplyTraits(CarShape& s, const CarTraits& traits) {
  s.length += traits.length;
  s.height += traits.height;
  s.cowl += traits.cabinShift;
  s.header += traits.cabinShift;
  const bool isLongHatch = traits.build == &builds::hatchback && traits.length > 0;
  if (isLongHatch) {  // the additional length is behind the cabin, and the rear glass reaches to the tail
    s.roofEnd -= traits.length * .7f;
    s.deckStart -= traits.length + .1f + traits.rearGlassReach;
  } else {
    s.frontOverhang += std::max(traits.length / 2, 0.f);
    s.roofEnd += traits.cabinShift;
    s.deckStart += traits.cabinShift - traits.rearGlassReach;
  }

  s.lamp = traits.lamp;
  s.grille = traits.grille;
  s.tail = traits.tail;
  s.wing = traits.wing;
  s.rim = traits.rim;
  s.paint = traits.paint;

  ApplyExtrasOfFlanks(s, traits);
  ApplyPosture(s, traits);
  ApplyTrim(s, traits);
}

}  // namespace

CarShape ShapeOf(const std::string& id, CarClass carClass, int tier) {
  if (carClass == CarClass::None) return MakeServiceShape(id);
  const CarTraits traits = TraitsOf(id, carClass);
  CarShape s = *traits.build;
  ApplyTraits(s, traits);
  builds::ApplyKnownShape(id, s);  // replaces what the traits have set
  s.plate = TextHash(id);

  // Rims of cars without chrome get one of these colours. The choice follows from the car's id, so that it is always the same.
  constexpr Vector3 silver(.40f, .41f, .44f), black(.055f, .057f, .064f), bronze(.46f, .27f, .08f), gray(.085f, .088f, .10f),
      white(.62f, .62f, .60f);  // linear
  static constexpr std::array rimPaints{silver, silver, black, bronze, gray, white};
  if (!s.chromeTrim) s.rimPaint = rimPaints[TextHash(id) % rimPaints.size()];

  // Faster cars sit closer to the road, except for those with high sills, such as pickups.
  constexpr float dropPerTier = .006f, highSill = .2f;  // m
  const float drop = dropPerTier * float(tier - 1);
  if (s.sill < highSill) {
    s.sill -= drop;
    s.chin -= drop;
  }
  return s;
}

}  // namespace content
