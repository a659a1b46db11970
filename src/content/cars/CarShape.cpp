// Derives the shape of a car from a base shape and the car's traits.
#include "content/cars/CarShape.h"
#include <algorithm>
#include <utility>
#include "content/cars/CarTraits.h"
#include "core/TextHash.h"

namespace content {
namespace {

// Returns the shape of a vehicle without a class: a truck, an armoured van or an off-road car.
CarShape MakeServiceShape(const std::string& id) {
  const bool isTruck = id.starts_with("truck") || id.find("Truck") != id.npos;
  CarShape s = builds::offRoader;
  if (isTruck) s = builds::truck;
  else if (id.find("rmoured") != id.npos) s = builds::van;
  s.lamp = LampStyle::Square;
  s.grille = Grille::Bar;
  s.tail = Tail::Towers;
  s.wing = WingKind::None;
  s.rim = RimFamily::SteelDisc;
  s.paint = isTruck ? paints::red : paints::black;
  if (id.starts_with("td")) s.paint = Vector3(.085f, .10f, .06f);
  if (id == "truckTanker") {
    s.cargo = Cargo::Tank;
    s.paint = paints::navy;
  }
  if (id == "truckTrailer") {  // longer, higher, armoured
    s.length = 12.2f;
    s.width = 2.52f;
    s.height = 3.0f;
    s.wheelBase = 8.8f;
    s.frontOverhang = 1.25f;
    s.wheelRadius = .60f;
    s.tyreWidth = .44f;
    s.extraAxles = 2;
    for (float* z : {&s.cowl, &s.header, &s.roofEnd, &s.deckStart}) *z += 1.25f;
    s.cargo = Cargo::Casemate;
    s.bumper = Bumper::None;
    s.paint = paints::black;
  }
  return s;
}

void RaiseBody(CarShape& s, float height) {
  for (float& shoulder : s.shoulder) shoulder += height;
  for (float& middle : s.centreline) middle += height;
  s.sill += height;
  s.chin += height;
  s.tailChin += height;
  s.height += height;
  s.wheelRadius += height * 0.45f;
  s.tyreWidth += 0.03f;
}

void ApplyExtrasOfFlanks(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  if (traits.Has(Lifted)) RaiseBody(s, .2f);
  if (traits.Has(WideArches)) {
    s.overfender = .03f;
    s.tyreWidth += .02f;
  }
  if (traits.Has(WideHips)) {  // narrower ahead of the rear axle
    s.plan[0] -= .02f;
    s.plan[1] -= .03f;
    s.plan[2] -= .05f;
    s.plan[3] -= .05f;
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
  const auto raise = [&](size_t index, float shoulder, float centreline) {
    s.shoulder[index] += shoulder;
    s.centreline[index] += centreline;
  };
  const size_t nose = 0, rearAxle = 4, tail = 5;  // places of CarShape::shoulder
  if (traits.Has(HighNose)) raise(nose, .05f, .05f);
  if (traits.Has(LowNose)) raise(nose, -.06f, -.07f);
  if (traits.Has(LowestNose)) raise(nose, -.12f, -.14f);
  if (traits.Has(HighTail)) raise(tail, .05f, .07f);
  if (traits.Has(LowTail)) raise(tail, -.09f, -.1f);
  if (traits.Has(Raked)) {
    raise(nose, -.05f, -.05f);
    raise(rearAxle, .05f, .05f);
    raise(tail, .07f, .07f);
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

  if (traits.Has(Scoop) || traits.Has(NoScoop)) s.dome = traits.Has(Scoop) ? Dome::Long : Dome::None;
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
  if (isLongHatch) {  // all its length is behind the cabin, and its rear glass reaches to its tail
    s.roofEnd += -traits.length * .7f;
    s.deckStart += -traits.length - .1f - traits.rearGlassReach;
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
  builds::ApplyKnownShape(id, s);
  s.plate = TextHash(id);

  static const Vector3 rimPaints[] = {// linear
      {.40f, .41f, .44f}, {.40f, .41f, .44f}, {.055f, .057f, .064f}, {.46f, .27f, .08f}, {.085f, .088f, .10f}, {.62f, .62f, .60f}};
  if (!s.chromeTrim) s.rimPaint = rimPaints[TextHash(id) % std::size(rimPaints)];

  // Faster cars sit closer to the road, except for those with high sills.
  constexpr float dropPerTier = .006f, highSill = .2f;  // m
  const float drop = dropPerTier * float(tier - 1);
  if (s.sill < highSill) {
    s.sill -= drop;
    s.chin -= drop;
  }
  return s;
}

}  // namespace content
