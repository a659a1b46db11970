#include "content/cars/CarShape.h"
#include "content/cars/CarBuilds.h"
#include "core/TextHash.h"

namespace content {
namespace {
const Vector3 red(.56f, .012f, .010f), yellow(.86f, .46f, .010f), white(.78f, .78f, .76f), black(.010f, .010f, .012f),
    orange(.80f, .16f, .008f), blue(.010f, .10f, .50f), navy(.010f, .022f, .095f), silver(.42f, .44f, .47f),
    grey(.085f, .092f, .105f), green(.008f, .13f, .045f), lime(.32f, .58f, .020f), violet(.14f, .022f, .26f),
    sand(.46f, .36f, .23f), teal(.010f, .24f, .27f), wine(.17f, .008f, .018f), sky(.20f, .42f, .62f), cream(.72f, .62f, .42f);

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
  const char* id;
  const CarShape* build;
  float length, height, cabinShift, rearGlassReach;  // cabinShift: forwards; rearGlassReach: backwards
  LampStyle lamp;
  Grille grille;
  Tail tail;
  WingKind wing;
  int rim;
  Vector3 paint;
  Extra extras = Extra::None;
  bool Has(Extra extra) const { return uint32_t(extras) & uint32_t(extra); }
};

using L = LampStyle;
using G = Grille;
using T = Tail;
using W = WingKind;

std::span<const CarTraits> AllTraits() {
  using namespace builds;
  using enum Extra;
  static const CarTraits traits[] = {
      {"civic", &notchback, -.12f, .02f, .04f, -.10f, L::Square, G::Slots, T::Blocks, W::Lip, 1, yellow, BlackBumpers},
      {"integra", &fastback, -.12f, .02f, .08f, -.08f, L::TwinRound, G::Slots, T::Blocks, W::Pedestal, 2, red},
      {"focus", &hatchback, .22f, .06f, .0f, .0f, L::Slit, G::Mouth, T::Towers, W::Pedestal, 10, blue},
      {"challenger1970", &muscleNotchback, .04f, -.02f, .0f, -.06f, L::TwinRound, G::Bar, T::Bar, W::None, 0, violet, WhiteRoof},
      {"firebird", &muscleFastback, .06f, -.06f, -.06f, -.14f, L::Square, G::Split, T::Bar, W::Lip, 9, black, Raked},
      {"buick", &muscleNotchback, .06f, .07f, .06f, -.20f, L::Square, G::Bar, T::Blocks, W::None, 5, grey, NoScoop | BlackBumpers},
      {"toyota86", &fastback, -.26f, .01f, .02f, -.16f, L::Drop, G::Fangs, T::Corners, W::Ducktail, 1, white,
          DarkBonnet | DarkRoof},
      {"impala", &cruiser, .02f, -.02f, .0f, .30f, L::TwinRound, G::Bar, T::Rounds, W::None, 11, teal, WhiteRoof},
      {"crown", &cruiser, -.02f, .06f, .06f, -.04f, L::Round, G::Bar, T::Rounds, W::None, 8, cream},
      {"escort", &notchback, -.26f, .04f, -.02f, -.04f, L::Round, G::Bar, T::Blocks, W::Lip, 5, white,
          WideArches | BlackBumpers | RallyLamps},
      {"stingray", &longNose, .06f, .0f, .0f, .10f, L::Hidden, G::Slots, T::Rounds, W::None, 9, silver, RoundFlanks | ThinChrome},
      {"nissan240sx", &fastback, .02f, .0f, .06f, .06f, L::Raised, G::Slots, T::Bar, W::Lip, 4, lime},
      {"wrx", &saloon, .0f, .0f, .0f, .0f, L::Hook, G::Fangs, T::Corners, W::Racing, 10, blue, DarkRoof},
      {"fairladyz", &longNose, -.20f, .04f, .02f, .06f, L::Round, G::Slots, T::Blocks, W::Ducktail, 4, orange,
          RoundFlanks | ThinChrome | DarkBonnet | RallyLamps},
      {"flipcar", &wedge, .20f, -.02f, -.30f, -.16f, L::Blade, G::None, T::Bar, W::Racing, 5, grey,
          Cladding | LowestNose | DarkRoof},
      {"esprit", &wedge, -.12f, -.02f, .04f, .10f, L::Raised, G::None, T::Blocks, W::None, 9, white, DarkLowerHalf},
      {"ansx", &wedge, .12f, .04f, .06f, -.06f, L::Hidden, G::Slots, T::Bar, W::Lip, 2, red, DarkRoof},
      {"amga45", &hatchback, .32f, .02f, .02f, .02f, L::Slant, G::Smile, T::Corners, W::Lip, 7, silver, DarkRoof},
      {"mini", &hatchback, -.18f, .02f, -.08f, -.14f, L::Round, G::Bar, T::Towers, W::Lip, 0, green,
          RoundFlanks | WhiteRoof | RallyLamps},
      {"rx8", &fastback, -.06f, .04f, .04f, -.22f, L::Drop, G::Smile, T::Corners, W::Lip, 7, wine},
      {"civicR", &hatchback, .46f, .02f, .08f, .0f, L::Blade, G::Fangs, T::Corners, W::Racing, 3, white, WideArches | DarkRoof},
      {"vorlan", &pickup, .0f, .06f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, sand, WideArches},
      {"e30bmw", &notchback, .02f, .06f, .0f, .04f, L::TwinRound, G::Split, T::Blocks, W::Pedestal, 6, white,
          WideArches | BlackBumpers | DarkLowerHalf},
      {"gtx", &muscleNotchback, .08f, .02f, .02f, .10f, L::TwinRound, G::Bar, T::Blocks, W::None, 0, green},
      {"iceram", &pickup, .30f, .0f, .10f, .0f, L::TwinRound, G::Mouth, T::Towers, W::None, 5, sky, Lifted},
      {"daytona2017", &modernMuscle, .10f, .08f, .10f, -.10f, L::Blade, G::Bar, T::Bar, W::Lip, 2, yellow, DarkBonnet | DarkRoof},
      {"eleanor", &muscleFastback, .04f, .0f, .0f, .08f, L::Round, G::Mouth, T::Triple, W::Ducktail, 9, grey, SideIntake},
      {"s2000", &longNose, -.24f, .02f, .08f, -.36f, L::Slit, G::Mouth, T::Rounds, W::Lip, 1, yellow, ModernFlanks},
      {"amx3", &wedge, .06f, .0f, -.06f, .14f, L::Hidden, G::Slots, T::Blocks, W::Ducktail, 0, orange, RoundFlanks},
      {"impreza22b", &notchback, .06f, .08f, .04f, -.04f, L::Slant, G::Mouth, T::Blocks, W::Racing, 5, blue,
          Scoop | WideArches | ModernFlanks},
      {"hakosuka", &notchback, .04f, .03f, -.06f, .02f, L::TwinRound, G::Bar, T::Rounds, W::Ducktail, 4, silver,
          WideArches | ThinChrome | Cladding},
      {"chevelle", &muscleNotchback, .06f, .01f, -.02f, .16f, L::TwinRound, G::Bar, T::Blocks, W::None, 9, wine, Raked},
      {"rx500", &wedge, .0f, -.04f, .10f, .30f, L::Hidden, G::None, T::Towers, W::None, 6, lime, DarkRoof},
      {"supra", &fastback, .04f, .0f, -.10f, .04f, L::Slant, G::Mouth, T::Rounds, W::Tall, 4, orange, RoundFlanks},
      {"m1", &wedge, .04f, .02f, -.04f, -.02f, L::Hidden, G::Split, T::Bar, W::None, 6, white, DarkRoof | DarkLowerHalf},
      {"skylineR34", &notchback, .18f, .04f, -.02f, .14f, L::Slant, G::Mouth, T::Rounds, W::Racing, 0, blue,
          WideArches | ModernFlanks | DarkRoof | DarkBonnet},
      {"exige", &wedge, -.34f, .04f, -.02f, -.06f, L::TwinRound, G::Smile, T::Rounds, W::Racing, 3, yellow,
          ModernFlanks | DarkRoof | DarkBonnet},
      {"m4", &fastback, .20f, .10f, .0f, -.20f, L::Hook, G::Split, T::Corners, W::Racing, 10, grey, Scoop | DarkRoof | DarkBonnet},
      {"slr300", &longNose, .0f, -.12f, -.16f, -.30f, L::Round, G::Oval, T::Rounds, W::None, 11, silver, SideIntake | RoundFlanks},
      {"rx7", &fastback, -.24f, -.04f, -.06f, .02f, L::Raised, G::Mouth, T::Bar, W::Pedestal, 2, red, RoundFlanks},
      {"corvette", &longNose, .12f, .0f, .06f, .06f, L::Drop, G::Smile, T::Blocks, W::Lip, 1, blue,
          SideIntake | ModernFlanks | FourExhausts},
      {"camaro", &modernMuscle, -.02f, -.02f, .0f, .0f, L::Blade, G::Bar, T::Corners, W::Racing, 10, yellow, ModernFlanks},
      {"brzsti", &fastback, -.22f, .02f, .04f, -.12f, L::Hook, G::Fangs, T::Corners, W::Racing, 5, blue, WideArches | DarkRoof},
      {"evora", &wedge, .08f, .10f, .02f, .04f, L::Drop, G::Smile, T::Rounds, W::Pedestal, 7, green, ModernFlanks | DarkRoof},
      {"chargerdaytona", &muscleFastback, .44f, .02f, -.10f, -.12f, L::Hidden, G::Slots, T::Bar, W::Tall, 0, orange,
          NoScoop | PointedNose | LowestNose},
      {"vipersrt", &longNose, .14f, .0f, -.12f, -.10f, L::Drop, G::Oval, T::Corners, W::Tall, 1, wine,
          SideIntake | Scoop | WideArches},
      {"ctr3", &hyper, -.10f, .08f, -.08f, .06f, L::Round, G::Fangs, T::Rounds, W::Ducktail, 3, silver, PaintedRoof | ModernFlanks},
      {"skylineR35", &fastback, .22f, .10f, .04f, -.12f, L::Slit, G::Fangs, T::Rings, W::Pedestal, 10, grey,
          WideArches | FourExhausts},
      {"amg", &longNose, .18f, .04f, .0f, .14f, L::Drop, G::Bar, T::Blades, W::Racing, 3, lime, ModernFlanks | DarkRoof},
      {"hnsx", &hyper, -.10f, .09f, -.06f, .04f, L::Slit, G::Smile, T::Blades, W::Lip, 7, red},
      {"charger1970", &muscleFastback, .20f, .0f, -.04f, -.24f, L::Hidden, G::Bar, T::Bar, W::None, 0, black},
      {"supersnake", &modernMuscle, .02f, .02f, -.04f, .14f, L::Slit, G::Bar, T::Triple, W::Pedestal, 6, navy, WideArches},
      {"z4gt3", &longNose, .06f, -.02f, -.06f, -.04f, L::Hook, G::Split, T::Corners, W::Tall, 5, white,
          WideArches | ModernFlanks | SideIntake | DarkBonnet},
      {"gt40", &racer, .0f, .0f, .0f, .0f, L::Round, G::Slots, T::Rounds, W::Ducktail, 9, sky},
      {"challengersrt", &modernMuscle, .22f, .08f, -.02f, -.12f, L::TwinRound, G::Bar, T::Bar, W::Lip, 5, red, WideArches},
      {"z07", &longNose, .12f, -.01f, .04f, -.02f, L::Slit, G::Fangs, T::Corners, W::Racing, 2, yellow,
          SideIntake | ModernFlanks | Scoop | FourExhausts | DarkRoof},
      {"daytonacoupe", &longNose, -.10f, -.02f, -.04f, .22f, L::Round, G::Oval, T::Rounds, W::Ducktail, 9, blue, RoundFlanks},
      {"elisegt1", &racer, .26f, -.02f, .10f, .14f, L::TwinRound, G::Smile, T::Rounds, W::Racing, 6, yellow,
          ModernFlanks | RoofScoop},
      {"clk", &racer, .50f, .06f, .16f, .10f, L::TwinRound, G::Bar, T::Blocks, W::Racing, 1, silver,
          ModernFlanks | Fin | RoofScoop},
      {"fordGT", &hyper, .06f, -.02f, .04f, .06f, L::Drop, G::Slots, T::Rounds, W::None, 2, blue,
          PaintedRoof | WideHips | LowTail | Bubble},
      {"ctr", &fastback, -.30f, .04f, .14f, .06f, L::Round, G::Slots, T::Bar, W::Ducktail, 0, yellow, RoundFlanks | WideArches},
      {"cerbera", &longNose, .02f, -.04f, -.20f, -.12f, L::TwinRound, G::Oval, T::Towers, W::Tall, 4, violet,
          SideIntake | Scoop | WideArches},
      {"yambo", &hyper, .02f, .0f, .10f, -.10f, L::Hook, G::Smile, T::Blades, W::None, 7, lime,
          LowNose | HighTail | WideHips | DarkLowerHalf},
      {"agera", &hyper, -.14f, .0f, -.06f, -.16f, L::Drop, G::Fangs, T::Corners, W::Tall, 10, white,
          Bubble | LowTail | RoofScoop | DarkBonnet},
      {"vexlander", &modernMuscle, .10f, -.10f, -.16f, .10f, L::Strip, G::Mouth, T::Bar, W::Racing, 4, black,
          WideArches | SideIntake | FourExhausts},
      {"fenyr", &hyper, .12f, .05f, -.04f, .14f, L::Stack, G::Mouth, T::Bar, W::Lip, 3, orange,
          Scoop | HighNose | WideHips | DarkLowerHalf},
      {"nemesis", &hyper, .20f, -.03f, .16f, -.20f, L::Strip, G::None, T::Bar, W::Racing, 2, grey,
          PaintedRoof | LowNose | Fin | RoofScoop},
      {"chargerOffroad", &muscleFastback, .08f, .0f, -.04f, -.24f, L::Hidden, G::Bar, T::Bar, W::None, 8, orange,
          Lifted | Cladding | WideArches},
      {"crownOffroad", &cruiser, -.10f, .04f, .06f, -.04f, L::Round, G::Bar, T::Rounds, W::None, 8, sand,
          Lifted | Cladding | WideArches},
      {"civilianHatch", &hatchback, -.06f, .06f, .0f, .0f, L::Round, G::Bar, T::Towers, W::None, 8, white, BlackBumpers},
      {"civilianSaloon", &saloon, .14f, .02f, .0f, .0f, L::Slant, G::Bar, T::Blocks, W::None, 8, silver, NoScoop | ModernFlanks},
      {"civilianCruiser", &cruiser, -.12f, .04f, .0f, .0f, L::Square, G::Bar, T::Blocks, W::None, 8, yellow, BlackBumpers},
      {"civilianPolice", &saloon, .10f, .04f, .0f, .0f, L::Square, G::Bar, T::Blocks, W::None, 8, white},
      {"civilianPickup", &pickup, -.10f, -.06f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, sand},
      {"civilianVan", &van, -.10f, -.10f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, white},
      {"miniOffroad", &hatchback, -.14f, .02f, -.08f, -.10f, L::Round, G::Bar, T::Towers, W::None, 5, red,
          Lifted | Cladding | WideArches | RoundFlanks},
  };
  return traits;
}

// Returns the shape of a vehicle without a class: a truck, an armoured van or an off-road car.
CarShape MakeServiceShape(const std::string& id) {
  const bool isTruck = id.starts_with("truck") || id.find("Truck") != id.npos;
  CarShape s = builds::offRoader;
  if (isTruck) s = builds::truck;
  else if (id.find("rmoured") != id.npos) s = builds::van;
  s.lamp = L::Square;
  s.grille = G::Bar;
  s.tail = T::Towers;
  s.wing = W::None;
  s.rim = 8;
  s.paint = isTruck ? red : black;
  if (id.starts_with("td")) s.paint = Vector3(.085f, .10f, .06f);
  if (id == "truckTanker") {
    s.cargo = Cargo::Tank;
    s.paint = navy;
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
    s.paint = black;
  }
  return s;
}

void RaiseBody(CarShape& s, float height) {
  for (auto& shoulderHeight : s.shoulder) shoulderHeight += height;
  for (auto& shoulderHeight : s.centreline) shoulderHeight += height;
  s.sill += height;
  s.chin += height;
  s.tailChin += height;
  s.height += height;
  s.wheelRadius += height * 0.45f;
  s.tyreWidth += 0.03f;
}

void ApplyTraits(CarShape& s, const CarTraits& traits) {
  using enum Extra;
  s.length += traits.length;
  s.height += traits.height;
  s.cowl += traits.cabinShift;
  s.header += traits.cabinShift;
  const bool isLongHatch = traits.build == &builds::hatchback && traits.length > 0;  // its rear glass reaches to its tail
  if (!isLongHatch) s.frontOverhang += std::max(traits.length / 2, 0.f);
  s.roofEnd += isLongHatch ? -traits.length * .7f : traits.cabinShift;
  s.deckStart += (isLongHatch ? -traits.length - .1f : traits.cabinShift) - traits.rearGlassReach;
  s.lamp = traits.lamp;
  s.grille = traits.grille;
  s.tail = traits.tail;
  s.wing = traits.wing;
  s.rim = traits.rim;
  s.paint = traits.paint;

  if (traits.Has(Lifted)) RaiseBody(s, .2f);
  if (traits.Has(WideArches)) {
    s.overfender = .03f;
    s.tyreWidth += .02f;
  }
  if (traits.Has(WideHips))
    for (auto [index, amount] : {std::pair(0, .02f), {1, .03f}, {2, .05f}, {3, .05f}}) s.plan[size_t(index)] -= amount;
  if (traits.Has(RoundFlanks)) s.side = SideLine::Round;
  if (traits.Has(ModernFlanks)) {
    s.side = SideLine::Modern;
    s.darkTail = true;
    s.diffuser = Diffuser::Fins;
  }
  if (traits.Has(Cladding)) s.cladding = true;
  if (traits.Has(SideIntake)) s.sideIntake = true;

  const auto raise = [&](size_t index, float shoulder, float centreline) {
    s.shoulder[index] += shoulder;
    s.centreline[index] += centreline;
  };
  const size_t nose = 0, tail = 5;
  if (traits.Has(HighNose)) raise(nose, .05f, .05f);
  if (traits.Has(LowNose)) raise(nose, -.06f, -.07f);
  if (traits.Has(LowestNose)) raise(nose, -.12f, -.14f);
  if (traits.Has(HighTail)) raise(tail, .05f, .07f);
  if (traits.Has(LowTail)) raise(tail, -.09f, -.1f);
  if (traits.Has(Raked)) {
    raise(nose, -.05f, -.05f);
    raise(4, .05f, .05f);
    raise(tail, .07f, .07f);
  }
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

// Generates traits for a car without an entry above: its class selects the build, a hash of its id the rest.
CarTraits MakeTraits(const std::string& id, CarClass carClass) {
  using namespace builds;
  static const CarShape* const choices[6][2] = {{&cruiser, &muscleNotchback}, {&muscleNotchback, &muscleFastback},
      {&hatchback, &notchback}, {&fastback, &longNose}, {&racer, &wedge}, {&hyper, &hyper}};
  static const Vector3 paints[] = {red, yellow, white, orange, blue, silver, green, teal};
  uint32_t random = TextHash(id);
  auto pick = [&](int count) {
    random = random * 1664525u + 1013904223u;
    return int(random >> 16) % count;
  };
  auto shift = [&](float maxShift) { return (pick(201) - 100) * 0.01f * maxShift; };
  return {"", choices[int(carClass)][pick(2)], shift(.15f), shift(.05f), shift(.08f), shift(.12f), L(pick(9)), G(pick(8)),
      T(pick(6)), W(pick(5)), pick(rimFamilyCount), paints[pick(8)]};
}
}  // namespace

CarShape ShapeOf(const std::string& id, CarClass carClass, int tier) {
  if (carClass == CarClass::None) return MakeServiceShape(id);
  const auto known = std::ranges::find_if(AllTraits(), [&](const CarTraits& trait) { return id == trait.id; });
  const CarTraits trait = known != AllTraits().end() ? *known : MakeTraits(id, carClass);
  CarShape s = *trait.build;
  ApplyTraits(s, trait);
  builds::ApplyKnownShape(id, s);
  s.plate = TextHash(id);
  static const Vector3 rims[] = {
      {.40f, .41f, .44f}, {.40f, .41f, .44f}, {.055f, .057f, .064f}, {.46f, .27f, .08f}, {.085f, .088f, .10f}, {.62f, .62f, .60f}};
  if (!s.chromeTrim) s.rimPaint = rims[TextHash(id) % 6];
  // Faster cars sit closer to the road.
  float drop = 0.006f * float(tier - 1);
  if (s.sill < 0.2f) {
    s.sill -= drop;
    s.chin -= drop;
  }
  return s;
}
}  // namespace content
