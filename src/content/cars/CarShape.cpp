#include "content/cars/CarShape.h"
#include <algorithm>
#include <span>
#include <utility>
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

std::span<const CarTraits> AllTraits() {
  using namespace builds;
  using enum Extra;
  // clang-format off
  static const CarTraits traits[] = {
      {.id = "civic", .build = &notchback, .length = -.12f, .height = .02f, .cabinShift = .04f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Square, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = yellow, .extras = BlackBumpers},
      {.id = "integra", .build = &fastback, .length = -.12f, .height = .02f, .cabinShift = .08f, .rearGlassReach = -.08f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Pedestal,
          .rim = RimFamily::ForkedFive, .paint = red},
      {.id = "focus", .build = &hatchback, .length = .22f, .height = .06f,
          .lamp = LampStyle::Slit, .grille = Grille::Mouth, .tail = Tail::Towers, .wing = WingKind::Pedestal,
          .rim = RimFamily::SweptForks, .paint = blue},
      {.id = "challenger1970", .build = &muscleNotchback, .length = .04f, .height = -.02f, .rearGlassReach = -.06f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = violet, .extras = WhiteRoof},
      {.id = "firebird", .build = &muscleFastback, .length = .06f, .height = -.06f, .cabinShift = -.06f, .rearGlassReach = -.14f,
          .lamp = LampStyle::Square, .grille = Grille::Split, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ManyFine, .paint = black, .extras = Raked},
      {.id = "buick", .build = &muscleNotchback, .length = .06f, .height = .07f, .cabinShift = .06f, .rearGlassReach = -.20f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = grey, .extras = NoScoop | BlackBumpers},
      {.id = "toyota86", .build = &fastback, .length = -.26f, .height = .01f, .cabinShift = .02f, .rearGlassReach = -.16f,
          .lamp = LampStyle::Drop, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Ducktail,
          .rim = RimFamily::TenSpokes, .paint = white, .extras = DarkBonnet | DarkRoof},
      {.id = "impala", .build = &cruiser, .length = .02f, .height = -.02f, .rearGlassReach = .30f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::Wires, .paint = teal, .extras = WhiteRoof},
      {.id = "crown", .build = &cruiser, .length = -.02f, .height = .06f, .cabinShift = .06f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = cream},
      {.id = "escort", .build = &notchback, .length = -.26f, .height = .04f, .cabinShift = -.02f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::SixBlocks, .paint = white, .extras = WideArches | BlackBumpers | RallyLamps},
      {.id = "stingray", .build = &longNose, .length = .06f, .rearGlassReach = .10f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = silver, .extras = RoundFlanks | ThinChrome},
      {.id = "nissan240sx", .build = &fastback, .length = .02f, .cabinShift = .06f, .rearGlassReach = .06f,
          .lamp = LampStyle::Raised, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::DeepFive, .paint = lime},
      {.id = "wrx", .build = &saloon,
          .lamp = LampStyle::Hook, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = blue, .extras = DarkRoof},
      {.id = "fairladyz", .build = &longNose, .length = -.20f, .height = .04f, .cabinShift = .02f, .rearGlassReach = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Ducktail,
          .rim = RimFamily::DeepFive, .paint = orange, .extras = RoundFlanks | ThinChrome | DarkBonnet | RallyLamps},
      {.id = "flipcar", .build = &wedge, .length = .20f, .height = -.02f, .cabinShift = -.30f, .rearGlassReach = -.16f,
          .lamp = LampStyle::Blade, .grille = Grille::None, .tail = Tail::Bar, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = grey, .extras = Cladding | LowestNose | DarkRoof},
      {.id = "esprit", .build = &wedge, .length = -.12f, .height = -.02f, .cabinShift = .04f, .rearGlassReach = .10f,
          .lamp = LampStyle::Raised, .grille = Grille::None, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = white, .extras = DarkLowerHalf},
      {.id = "ansx", .build = &wedge, .length = .12f, .height = .04f, .cabinShift = .06f, .rearGlassReach = -.06f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ForkedFive, .paint = red, .extras = DarkRoof},
      {.id = "amga45", .build = &hatchback, .length = .32f, .height = .02f, .cabinShift = .02f, .rearGlassReach = .02f,
          .lamp = LampStyle::Slant, .grille = Grille::Smile, .tail = Tail::Corners, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = silver, .extras = DarkRoof},
      {.id = "mini", .build = &hatchback, .length = -.18f, .height = .02f, .cabinShift = -.08f, .rearGlassReach = -.14f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::Lip,
          .rim = RimFamily::FiveSpokes, .paint = green, .extras = RoundFlanks | WhiteRoof | RallyLamps},
      {.id = "rx8", .build = &fastback, .length = -.06f, .height = .04f, .cabinShift = .04f, .rearGlassReach = -.22f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Corners, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = wine},
      {.id = "civicR", .build = &hatchback, .length = .46f, .height = .02f, .cabinShift = .08f,
          .lamp = LampStyle::Blade, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = white, .extras = WideArches | DarkRoof},
      {.id = "vorlan", .build = &pickup, .height = .06f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand, .extras = WideArches},
      {.id = "e30bmw", .build = &notchback, .length = .02f, .height = .06f, .rearGlassReach = .04f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Split, .tail = Tail::Blocks, .wing = WingKind::Pedestal,
          .rim = RimFamily::Lattice, .paint = white, .extras = WideArches | BlackBumpers | DarkLowerHalf},
      {.id = "gtx", .build = &muscleNotchback, .length = .08f, .height = .02f, .cabinShift = .02f, .rearGlassReach = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = green},
      {.id = "iceram", .build = &pickup, .length = .30f, .cabinShift = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Mouth, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = sky, .extras = Lifted},
      {.id = "daytona2017", .build = &modernMuscle, .length = .10f, .height = .08f, .cabinShift = .10f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Blade, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ForkedFive, .paint = yellow, .extras = DarkBonnet | DarkRoof},
      {.id = "eleanor", .build = &muscleFastback, .length = .04f, .rearGlassReach = .08f,
          .lamp = LampStyle::Round, .grille = Grille::Mouth, .tail = Tail::Triple, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = grey, .extras = SideIntake},
      {.id = "s2000", .build = &longNose, .length = -.24f, .height = .02f, .cabinShift = .08f, .rearGlassReach = -.36f,
          .lamp = LampStyle::Slit, .grille = Grille::Mouth, .tail = Tail::Rounds, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = yellow, .extras = ModernFlanks},
      {.id = "amx3", .build = &wedge, .length = .06f, .cabinShift = -.06f, .rearGlassReach = .14f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Ducktail,
          .rim = RimFamily::FiveSpokes, .paint = orange, .extras = RoundFlanks},
      {.id = "impreza22b", .build = &notchback, .length = .06f, .height = .08f, .cabinShift = .04f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Slant, .grille = Grille::Mouth, .tail = Tail::Blocks, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = blue, .extras = Scoop | WideArches | ModernFlanks},
      {.id = "hakosuka", .build = &notchback, .length = .04f, .height = .03f, .cabinShift = -.06f, .rearGlassReach = .02f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::DeepFive, .paint = silver, .extras = WideArches | ThinChrome | Cladding},
      {.id = "chevelle", .build = &muscleNotchback, .length = .06f, .height = .01f, .cabinShift = -.02f, .rearGlassReach = .16f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = wine, .extras = Raked},
      {.id = "rx500", .build = &wedge, .height = -.04f, .cabinShift = .10f, .rearGlassReach = .30f,
          .lamp = LampStyle::Hidden, .grille = Grille::None, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::Lattice, .paint = lime, .extras = DarkRoof},
      {.id = "supra", .build = &fastback, .length = .04f, .cabinShift = -.10f, .rearGlassReach = .04f,
          .lamp = LampStyle::Slant, .grille = Grille::Mouth, .tail = Tail::Rounds, .wing = WingKind::Tall,
          .rim = RimFamily::DeepFive, .paint = orange, .extras = RoundFlanks},
      {.id = "m1", .build = &wedge, .length = .04f, .height = .02f, .cabinShift = -.04f, .rearGlassReach = -.02f,
          .lamp = LampStyle::Hidden, .grille = Grille::Split, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::Lattice, .paint = white, .extras = DarkRoof | DarkLowerHalf},
      {.id = "skylineR34", .build = &notchback, .length = .18f, .height = .04f, .cabinShift = -.02f, .rearGlassReach = .14f,
          .lamp = LampStyle::Slant, .grille = Grille::Mouth, .tail = Tail::Rounds, .wing = WingKind::Racing,
          .rim = RimFamily::FiveSpokes, .paint = blue, .extras = WideArches | ModernFlanks | DarkRoof | DarkBonnet},
      {.id = "exige", .build = &wedge, .length = -.34f, .height = .04f, .cabinShift = -.02f, .rearGlassReach = -.06f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = yellow, .extras = ModernFlanks | DarkRoof | DarkBonnet},
      {.id = "m4", .build = &fastback, .length = .20f, .height = .10f, .rearGlassReach = -.20f,
          .lamp = LampStyle::Hook, .grille = Grille::Split, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = grey, .extras = Scoop | DarkRoof | DarkBonnet},
      {.id = "slr300", .build = &longNose, .height = -.12f, .cabinShift = -.16f, .rearGlassReach = -.30f,
          .lamp = LampStyle::Round, .grille = Grille::Oval, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::Wires, .paint = silver, .extras = SideIntake | RoundFlanks},
      {.id = "rx7", .build = &fastback, .length = -.24f, .height = -.04f, .cabinShift = -.06f, .rearGlassReach = .02f,
          .lamp = LampStyle::Raised, .grille = Grille::Mouth, .tail = Tail::Bar, .wing = WingKind::Pedestal,
          .rim = RimFamily::ForkedFive, .paint = red, .extras = RoundFlanks},
      {.id = "corvette", .build = &longNose, .length = .12f, .cabinShift = .06f, .rearGlassReach = .06f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = blue, .extras = SideIntake | ModernFlanks | FourExhausts},
      {.id = "camaro", .build = &modernMuscle, .length = -.02f, .height = -.02f,
          .lamp = LampStyle::Blade, .grille = Grille::Bar, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = yellow, .extras = ModernFlanks},
      {.id = "brzsti", .build = &fastback, .length = -.22f, .height = .02f, .cabinShift = .04f, .rearGlassReach = -.12f,
          .lamp = LampStyle::Hook, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = blue, .extras = WideArches | DarkRoof},
      {.id = "evora", .build = &wedge, .length = .08f, .height = .10f, .cabinShift = .02f, .rearGlassReach = .04f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Pedestal,
          .rim = RimFamily::ThreeForks, .paint = green, .extras = ModernFlanks | DarkRoof},
      {.id = "chargerdaytona", .build = &muscleFastback, .length = .44f, .height = .02f, .cabinShift = -.10f, .rearGlassReach = -.12f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Tall,
          .rim = RimFamily::FiveSpokes, .paint = orange, .extras = NoScoop | PointedNose | LowestNose},
      {.id = "vipersrt", .build = &longNose, .length = .14f, .cabinShift = -.12f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Drop, .grille = Grille::Oval, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::TenSpokes, .paint = wine, .extras = SideIntake | Scoop | WideArches},
      {.id = "ctr3", .build = &hyper, .length = -.10f, .height = .08f, .cabinShift = -.08f, .rearGlassReach = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Fangs, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::Turbine, .paint = silver, .extras = PaintedRoof | ModernFlanks},
      {.id = "skylineR35", .build = &fastback, .length = .22f, .height = .10f, .cabinShift = .04f, .rearGlassReach = -.12f,
          .lamp = LampStyle::Slit, .grille = Grille::Fangs, .tail = Tail::Rings, .wing = WingKind::Pedestal,
          .rim = RimFamily::SweptForks, .paint = grey, .extras = WideArches | FourExhausts},
      {.id = "amg", .build = &longNose, .length = .18f, .height = .04f, .rearGlassReach = .14f,
          .lamp = LampStyle::Drop, .grille = Grille::Bar, .tail = Tail::Blades, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = lime, .extras = ModernFlanks | DarkRoof},
      {.id = "hnsx", .build = &hyper, .length = -.10f, .height = .09f, .cabinShift = -.06f, .rearGlassReach = .04f,
          .lamp = LampStyle::Slit, .grille = Grille::Smile, .tail = Tail::Blades, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = red},
      {.id = "charger1970", .build = &muscleFastback, .length = .20f, .cabinShift = -.04f, .rearGlassReach = -.24f,
          .lamp = LampStyle::Hidden, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = black},
      {.id = "supersnake", .build = &modernMuscle, .length = .02f, .height = .02f, .cabinShift = -.04f, .rearGlassReach = .14f,
          .lamp = LampStyle::Slit, .grille = Grille::Bar, .tail = Tail::Triple, .wing = WingKind::Pedestal,
          .rim = RimFamily::Lattice, .paint = navy, .extras = WideArches},
      {.id = "z4gt3", .build = &longNose, .length = .06f, .height = -.02f, .cabinShift = -.06f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Hook, .grille = Grille::Split, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::SixBlocks, .paint = white, .extras = WideArches | ModernFlanks | SideIntake | DarkBonnet},
      {.id = "gt40", .build = &racer,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = sky},
      {.id = "challengersrt", .build = &modernMuscle, .length = .22f, .height = .08f, .cabinShift = -.02f, .rearGlassReach = -.12f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::SixBlocks, .paint = red, .extras = WideArches},
      {.id = "z07", .build = &longNose, .length = .12f, .height = -.01f, .cabinShift = .04f, .rearGlassReach = -.02f,
          .lamp = LampStyle::Slit, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::ForkedFive, .paint = yellow, .extras = SideIntake | ModernFlanks | Scoop | FourExhausts | DarkRoof},
      {.id = "daytonacoupe", .build = &longNose, .length = -.10f, .height = -.02f, .cabinShift = -.04f, .rearGlassReach = .22f,
          .lamp = LampStyle::Round, .grille = Grille::Oval, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = blue, .extras = RoundFlanks},
      {.id = "elisegt1", .build = &racer, .length = .26f, .height = -.02f, .cabinShift = .10f, .rearGlassReach = .14f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Racing,
          .rim = RimFamily::Lattice, .paint = yellow, .extras = ModernFlanks | RoofScoop},
      {.id = "clk", .build = &racer, .length = .50f, .height = .06f, .cabinShift = .16f, .rearGlassReach = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::Racing,
          .rim = RimFamily::TenSpokes, .paint = silver, .extras = ModernFlanks | Fin | RoofScoop},
      {.id = "fordGT", .build = &hyper, .length = .06f, .height = -.02f, .cabinShift = .04f, .rearGlassReach = .06f,
          .lamp = LampStyle::Drop, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::ForkedFive, .paint = blue, .extras = PaintedRoof | WideHips | LowTail | Bubble},
      {.id = "ctr", .build = &fastback, .length = -.30f, .height = .04f, .cabinShift = .14f, .rearGlassReach = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Ducktail,
          .rim = RimFamily::FiveSpokes, .paint = yellow, .extras = RoundFlanks | WideArches},
      {.id = "cerbera", .build = &longNose, .length = .02f, .height = -.04f, .cabinShift = -.20f, .rearGlassReach = -.12f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Oval, .tail = Tail::Towers, .wing = WingKind::Tall,
          .rim = RimFamily::DeepFive, .paint = violet, .extras = SideIntake | Scoop | WideArches},
      {.id = "yambo", .build = &hyper, .length = .02f, .cabinShift = .10f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Hook, .grille = Grille::Smile, .tail = Tail::Blades, .wing = WingKind::None,
          .rim = RimFamily::ThreeForks, .paint = lime, .extras = LowNose | HighTail | WideHips | DarkLowerHalf},
      {.id = "agera", .build = &hyper, .length = -.14f, .cabinShift = -.06f, .rearGlassReach = -.16f,
          .lamp = LampStyle::Drop, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::SweptForks, .paint = white, .extras = Bubble | LowTail | RoofScoop | DarkBonnet},
      {.id = "vexlander", .build = &modernMuscle, .length = .10f, .height = -.10f, .cabinShift = -.16f, .rearGlassReach = .10f,
          .lamp = LampStyle::Strip, .grille = Grille::Mouth, .tail = Tail::Bar, .wing = WingKind::Racing,
          .rim = RimFamily::DeepFive, .paint = black, .extras = WideArches | SideIntake | FourExhausts},
      {.id = "fenyr", .build = &hyper, .length = .12f, .height = .05f, .cabinShift = -.04f, .rearGlassReach = .14f,
          .lamp = LampStyle::Stack, .grille = Grille::Mouth, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::Turbine, .paint = orange, .extras = Scoop | HighNose | WideHips | DarkLowerHalf},
      {.id = "nemesis", .build = &hyper, .length = .20f, .height = -.03f, .cabinShift = .16f, .rearGlassReach = -.20f,
          .lamp = LampStyle::Strip, .grille = Grille::None, .tail = Tail::Bar, .wing = WingKind::Racing,
          .rim = RimFamily::ForkedFive, .paint = grey, .extras = PaintedRoof | LowNose | Fin | RoofScoop},
      {.id = "chargerOffroad", .build = &muscleFastback, .length = .08f, .cabinShift = -.04f, .rearGlassReach = -.24f,
          .lamp = LampStyle::Hidden, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = orange, .extras = Lifted | Cladding | WideArches},
      {.id = "crownOffroad", .build = &cruiser, .length = -.10f, .height = .04f, .cabinShift = .06f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand, .extras = Lifted | Cladding | WideArches},
      {.id = "civilianHatch", .build = &hatchback, .length = -.06f, .height = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white, .extras = BlackBumpers},
      {.id = "civilianSaloon", .build = &saloon, .length = .14f, .height = .02f,
          .lamp = LampStyle::Slant, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = silver, .extras = NoScoop | ModernFlanks},
      {.id = "civilianCruiser", .build = &cruiser, .length = -.12f, .height = .04f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = yellow, .extras = BlackBumpers},
      {.id = "civilianPolice", .build = &saloon, .length = .10f, .height = .04f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white},
      {.id = "civilianPickup", .build = &pickup, .length = -.10f, .height = -.06f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand},
      {.id = "civilianVan", .build = &van, .length = -.10f, .height = -.10f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white},
      {.id = "miniOffroad", .build = &hatchback, .length = -.14f, .height = .02f, .cabinShift = -.08f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = red, .extras = Lifted | Cladding | WideArches | RoundFlanks},
  };
  // clang-format on
  return traits;
}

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

void ApplyExtrasOfFlanks(CarShape& s, const CarTraits& traits) {
  using enum Extra;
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
  ApplyExtrasOfFlanks(s, traits);
  ApplyPosture(s, traits);
  ApplyTrim(s, traits);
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
  return {.build = choices[int(carClass)][pick(2)],
      .length = shift(.15f),
      .height = shift(.05f),
      .cabinShift = shift(.08f),
      .rearGlassReach = shift(.12f),
      .lamp = LampStyle(pick(9)),
      .grille = Grille(pick(8)),
      .tail = Tail(pick(6)),
      .wing = WingKind(pick(5)),
      .rim = RimFamily(pick(int(RimFamily::Count))),
      .paint = paints[pick(8)]};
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
  static const Vector3 rimPaints[] = {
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
