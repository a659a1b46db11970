// The table of all cars, with their base shapes and their differences from these. KnownCars.cpp has more measures of some cars.
#include "content/cars/CarTraits.h"
#include <algorithm>
#include <array>
#include <iterator>
#include <span>
#include <string_view>
#include "content/cars/BaseShapes.h"
#include "content/cars/HashPicks.h"
#include "core/TextHash.h"

namespace content {

namespace {
struct ListedCar {
  std::string_view id;
  CarTraits traits;
};
}  // namespace

// Returns the cars of players in the order of car.tsv, then those of the traffic.
static std::span<const ListedCar> ListedCars() {
  using namespace baseShapes;
  using namespace paints;
  using enum Extra;
  // clang-format off
  static const ListedCar cars[] = {
      {"civic", {.base = &notchback, .length = -.12f,
          .lamp = LampStyle::Square, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = yellow, .extras = {BlackBumpers}}},
      {"integra", {.base = &fastback, .length = -.12f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Pedestal,
          .rim = RimFamily::ForkedFive, .paint = red}},
      {"focus", {.base = &hatchback, .length = .22f, .height = .06f,
          .lamp = LampStyle::Slit, .grille = Grille::Mouth, .tail = Tail::Towers, .wing = WingKind::Pedestal,
          .rim = RimFamily::SweptForks, .paint = blue}},
      {"challenger1970", {.base = &muscleNotchback, .length = .04f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = violet, .extras = {WhiteRoof}}},
      {"firebird", {.base = &muscleFastback, .length = .06f, .cabinShift = -.06f, .rearGlassReach = -.14f,
          .lamp = LampStyle::Square, .grille = Grille::Split, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ManyFine, .paint = black}},
      {"buick", {.base = &muscleNotchback, .length = .06f, .height = .07f, .cabinShift = .06f, .rearGlassReach = -.20f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = gray, .extras = {NoScoop, BlackBumpers}}},
      {"toyota86", {.base = &fastback, .length = -.26f, .cabinShift = .02f,
          .lamp = LampStyle::Drop, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Ducktail,
          .rim = RimFamily::TenSpokes, .paint = white, .extras = {DarkBonnet, DarkRoof}}},
      {"impala", {.base = &cruiser, .length = .02f, .height = -.02f, .rearGlassReach = .30f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::Wires, .paint = teal, .extras = {WhiteRoof}}},
      {"crown", {.base = &cruiser, .length = -.02f, .height = .06f, .cabinShift = .06f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = cream}},
      {"escort", {.base = &notchback, .length = -.26f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::SixBlocks, .paint = white, .extras = {WideArches, BlackBumpers, RallyLamps}}},
      {"stingray", {.base = &longNose,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = silver, .extras = {SideIntake, ThinChrome}}},
      {"nissan240sx", {.base = &fastback, .length = .02f, .cabinShift = .06f, .rearGlassReach = .06f,
          .lamp = LampStyle::Raised, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::DeepFive, .paint = lime}},
      {"wrx", {.base = &saloon,
          .lamp = LampStyle::Hook, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = blue, .extras = {DarkRoof}}},
      {"fairladyz", {.base = &longNose, .length = -.20f, .height = .04f, .cabinShift = .02f, .rearGlassReach = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Ducktail,
          .rim = RimFamily::DeepFive, .paint = orange, .extras = {RoundFlanks, ThinChrome, DarkBonnet, RallyLamps}}},
      {"flipcar", {.base = &wedge, .length = .20f, .height = -.02f, .cabinShift = -.30f, .rearGlassReach = -.16f,
          .lamp = LampStyle::Blade, .grille = Grille::None, .tail = Tail::Bar, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = gray, .extras = {Cladding, DarkRoof}}},
      {"esprit", {.base = &wedge, .length = -.12f, .height = -.02f, .cabinShift = .04f, .rearGlassReach = .10f,
          .lamp = LampStyle::Raised, .grille = Grille::None, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = white, .extras = {DarkLowerHalf}}},
      {"ansx", {.base = &wedge, .length = .12f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ForkedFive, .paint = red, .extras = {DarkRoof}}},
      {"amga45", {.base = &hatchback, .length = .32f, .height = .02f, .cabinShift = .02f, .rearGlassReach = .02f,
          .lamp = LampStyle::Slant, .grille = Grille::Smile, .tail = Tail::Corners, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = silver, .extras = {DarkRoof}}},
      {"mini", {.base = &hatchback, .length = -.18f, .height = .02f, .cabinShift = -.08f, .rearGlassReach = -.14f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::Lip,
          .rim = RimFamily::FiveSpokes, .paint = green, .extras = {RoundFlanks, WhiteRoof, RallyLamps}}},
      {"rx8", {.base = &fastback, .length = -.06f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Corners, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = wine}},
      {"civicR", {.base = &hatchback, .length = .46f, .height = .02f, .cabinShift = .08f,
          .lamp = LampStyle::Blade, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = white, .extras = {WideArches, DarkRoof}}},
      {"vorlan", {.base = &pickup, .height = .06f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand, .extras = {WideArches}}},
      {"e30bmw", {.base = &notchback, .length = .02f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Split, .tail = Tail::Blocks, .wing = WingKind::Pedestal,
          .rim = RimFamily::Lattice, .paint = white, .extras = {WideArches, BlackBumpers, DarkLowerHalf}}},
      {"gtx", {.base = &muscleNotchback, .length = .08f, .height = .02f, .cabinShift = .02f, .rearGlassReach = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = green}},
      {"iceram", {.base = &pickup, .length = .30f, .cabinShift = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Mouth, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = sky, .extras = {Lifted}}},
      {"daytona2017", {.base = &modernMuscle, .length = .10f,
          .lamp = LampStyle::Blade, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::ForkedFive, .paint = yellow, .extras = {DarkBonnet, DarkRoof}}},
      {"eleanor", {.base = &muscleFastback, .length = .04f, .rearGlassReach = .08f,
          .lamp = LampStyle::Round, .grille = Grille::Mouth, .tail = Tail::Triple, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = gray, .extras = {SideIntake}}},
      {"s2000", {.base = &longNose, .length = -.24f, .height = .02f, .cabinShift = .08f,
          .lamp = LampStyle::Slit, .grille = Grille::Mouth, .tail = Tail::Rounds, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = yellow, .extras = {ModernFlanks}}},
      {"amx3", {.base = &wedge, .length = .06f,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Blocks, .wing = WingKind::Ducktail,
          .rim = RimFamily::FiveSpokes, .paint = orange, .extras = {RoundFlanks}}},
      {"impreza22b", {.base = &notchback, .length = .06f,
          .lamp = LampStyle::Drop, .grille = Grille::Mouth, .tail = Tail::Blocks, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = blue, .extras = {WideArches, ModernFlanks}}},
      {"hakosuka", {.base = &notchback,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::DeepFive, .paint = silver, .extras = {WideArches, ThinChrome, Cladding}}},
      {"chevelle", {.base = &muscleNotchback, .length = .06f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::ManyFine, .paint = wine, .extras = {Raked}}},
      {"rx500", {.base = &wedge, .height = -.04f, .cabinShift = .10f,
          .lamp = LampStyle::Hidden, .grille = Grille::None, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::Lattice, .paint = lime, .extras = {DarkRoof}}},
      {"supra", {.base = &fastback, .length = .04f, .cabinShift = -.10f, .rearGlassReach = .04f,
          .lamp = LampStyle::Slant, .grille = Grille::Mouth, .tail = Tail::Rounds, .wing = WingKind::Tall,
          .rim = RimFamily::DeepFive, .paint = orange, .extras = {RoundFlanks}}},
      {"m1", {.base = &wedge, .length = .04f, .height = .02f, .cabinShift = -.04f, .rearGlassReach = -.02f,
          .lamp = LampStyle::Hidden, .grille = Grille::Split, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::Lattice, .paint = white, .extras = {DarkRoof, DarkLowerHalf}}},
      {"skylineR34", {.base = &notchback, .length = .18f,
          .lamp = LampStyle::Slant, .grille = Grille::Mouth, .tail = Tail::Rings, .wing = WingKind::Racing,
          .rim = RimFamily::FiveSpokes, .paint = blue, .extras = {WideArches, ModernFlanks, DarkRoof, DarkBonnet}}},
      {"exige", {.base = &wedge, .length = -.34f, .height = .04f, .cabinShift = -.02f, .rearGlassReach = -.06f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = yellow, .extras = {ModernFlanks, DarkRoof, DarkBonnet}}},
      {"m4", {.base = &fastback, .length = .20f,
          .lamp = LampStyle::Hook, .grille = Grille::Split, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = gray, .extras = {Scoop, DarkRoof, DarkBonnet}}},
      {"slr300", {.base = &longNose,
          .lamp = LampStyle::Round, .grille = Grille::Oval, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::Wires, .paint = silver, .extras = {SideIntake, RoundFlanks}}},
      {"rx7", {.base = &fastback, .length = -.24f, .height = -.04f, .cabinShift = -.06f, .rearGlassReach = .02f,
          .lamp = LampStyle::Raised, .grille = Grille::Mouth, .tail = Tail::Bar, .wing = WingKind::Pedestal,
          .rim = RimFamily::ForkedFive, .paint = red, .extras = {RoundFlanks}}},
      {"corvette", {.base = &longNose, .length = .12f, .cabinShift = .06f, .rearGlassReach = .06f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Blocks, .wing = WingKind::Lip,
          .rim = RimFamily::TenSpokes, .paint = blue, .extras = {SideIntake, ModernFlanks, FourExhausts}}},
      {"camaro", {.base = &modernMuscle, .length = -.02f,
          .lamp = LampStyle::Blade, .grille = Grille::Bar, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SweptForks, .paint = yellow, .extras = {ModernFlanks}}},
      {"brzsti", {.base = &fastback, .length = -.22f,
          .lamp = LampStyle::Hook, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::SixBlocks, .paint = blue, .extras = {WideArches, DarkRoof}}},
      {"evora", {.base = &wedge, .length = .08f, .height = .10f, .cabinShift = .02f, .rearGlassReach = .04f,
          .lamp = LampStyle::Drop, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Pedestal,
          .rim = RimFamily::ThreeForks, .paint = green, .extras = {ModernFlanks, DarkRoof}}},
      {"chargerdaytona", {.base = &muscleFastback,
          .lamp = LampStyle::Hidden, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Tall,
          .rim = RimFamily::FiveSpokes, .paint = orange, .extras = {NoScoop, PointedNose}}},
      {"vipersrt", {.base = &longNose, .length = .14f,
          .lamp = LampStyle::Drop, .grille = Grille::Oval, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::TenSpokes, .paint = wine, .extras = {SideIntake, Scoop, WideArches}}},
      {"ctr3", {.base = &hyper, .length = -.10f,
          .lamp = LampStyle::Round, .grille = Grille::Fangs, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::Turbine, .paint = silver, .extras = {PaintedRoof, ModernFlanks}}},
      {"skylineR35", {.base = &fastback, .length = .22f, .height = .10f, .cabinShift = .04f,
          .lamp = LampStyle::Slit, .grille = Grille::Fangs, .tail = Tail::Rings, .wing = WingKind::Pedestal,
          .rim = RimFamily::SweptForks, .paint = gray, .extras = {WideArches, FourExhausts}}},
      {"amg", {.base = &longNose, .length = .18f, .height = .04f,
          .lamp = LampStyle::Drop, .grille = Grille::Bar, .tail = Tail::Blades, .wing = WingKind::Racing,
          .rim = RimFamily::Turbine, .paint = lime, .extras = {ModernFlanks, DarkRoof}}},
      {"hnsx", {.base = &hyper, .length = -.10f, .height = .09f, .cabinShift = -.06f, .rearGlassReach = .04f,
          .lamp = LampStyle::Slit, .grille = Grille::Smile, .tail = Tail::Blades, .wing = WingKind::Lip,
          .rim = RimFamily::ThreeForks, .paint = red}},
      {"charger1970", {.base = &muscleFastback,
          .lamp = LampStyle::Hidden, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::FiveSpokes, .paint = black}},
      {"supersnake", {.base = &modernMuscle, .length = .02f,
          .lamp = LampStyle::Slit, .grille = Grille::Bar, .tail = Tail::Triple, .wing = WingKind::Pedestal,
          .rim = RimFamily::Lattice, .paint = navy, .extras = {WideArches}}},
      {"z4gt3", {.base = &longNose, .length = .06f,
          .lamp = LampStyle::Hook, .grille = Grille::Split, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::SixBlocks, .paint = white, .extras = {WideArches, ModernFlanks, SideIntake, DarkBonnet}}},
      {"gt40", {.base = &racer,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = sky}},
      {"challengersrt", {.base = &modernMuscle, .length = .22f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Lip,
          .rim = RimFamily::SixBlocks, .paint = red, .extras = {WideArches}}},
      {"z07", {.base = &longNose, .length = .12f, .height = -.01f, .cabinShift = .04f, .rearGlassReach = -.02f,
          .lamp = LampStyle::Slit, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Racing,
          .rim = RimFamily::ForkedFive, .paint = yellow, .extras = {SideIntake, ModernFlanks, Scoop, FourExhausts, DarkRoof}}},
      {"daytonacoupe", {.base = &longNose,
          .lamp = LampStyle::Round, .grille = Grille::Oval, .tail = Tail::Rounds, .wing = WingKind::Ducktail,
          .rim = RimFamily::ManyFine, .paint = blue, .extras = {SideIntake, RoundFlanks}}},
      {"elisegt1", {.base = &racer, .length = .26f, .height = -.02f, .cabinShift = .10f, .rearGlassReach = .14f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Smile, .tail = Tail::Rounds, .wing = WingKind::Racing,
          .rim = RimFamily::Lattice, .paint = yellow, .extras = {ModernFlanks, RoofScoop}}},
      {"clk", {.base = &racer, .length = .50f, .height = .06f, .cabinShift = .16f, .rearGlassReach = .10f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::Racing,
          .rim = RimFamily::TenSpokes, .paint = silver, .extras = {ModernFlanks, Fin, RoofScoop}}},
      {"fordGT", {.base = &hyper, .length = .06f,
          .lamp = LampStyle::Drop, .grille = Grille::Slots, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::ForkedFive, .paint = blue, .extras = {PaintedRoof}}},
      {"ctr", {.base = &fastback,
          .lamp = LampStyle::Round, .grille = Grille::Slots, .tail = Tail::Bar, .wing = WingKind::Ducktail,
          .rim = RimFamily::FiveSpokes, .paint = yellow, .extras = {RoundFlanks, WideArches}}},
      {"cerbera", {.base = &longNose, .length = .02f, .height = -.04f,
          .lamp = LampStyle::TwinRound, .grille = Grille::Oval, .tail = Tail::Towers, .wing = WingKind::Tall,
          .rim = RimFamily::DeepFive, .paint = violet, .extras = {SideIntake, Scoop, WideArches}}},
      {"yambo", {.base = &hyper, .length = .02f,
          .lamp = LampStyle::Hook, .grille = Grille::Smile, .tail = Tail::Blades, .wing = WingKind::None,
          .rim = RimFamily::ThreeForks, .paint = lime, .extras = {WideHips, DarkLowerHalf}}},
      {"agera", {.base = &hyper, .length = -.14f, .cabinShift = -.06f, .rearGlassReach = -.16f,
          .lamp = LampStyle::Drop, .grille = Grille::Fangs, .tail = Tail::Corners, .wing = WingKind::Tall,
          .rim = RimFamily::SweptForks, .paint = white, .extras = {Bubble, LowTail, RoofScoop, DarkBonnet}}},
      {"vexlander", {.base = &modernMuscle, .length = .10f,
          .lamp = LampStyle::Strip, .grille = Grille::Mouth, .tail = Tail::Triple, .wing = WingKind::Racing,
          .rim = RimFamily::DeepFive, .paint = black, .extras = {WideArches, SideIntake, FourExhausts}}},
      {"fenyr", {.base = &hyper, .length = .12f, .height = .05f, .cabinShift = -.04f, .rearGlassReach = .14f,
          .lamp = LampStyle::Stack, .grille = Grille::Mouth, .tail = Tail::Blades, .wing = WingKind::Lip,
          .rim = RimFamily::Turbine, .paint = orange, .extras = {Scoop, DarkLowerHalf}}},
      {"nemesis", {.base = &hyper, .length = .20f, .height = -.03f,
          .lamp = LampStyle::Strip, .grille = Grille::None, .tail = Tail::Bar, .wing = WingKind::Racing,
          .rim = RimFamily::ForkedFive, .paint = gray, .extras = {PaintedRoof, LowNose, Fin, RoofScoop}}},
      {"chargerOffroad", {.base = &muscleFastback, .length = .08f, .cabinShift = -.04f, .rearGlassReach = -.24f,
          .lamp = LampStyle::Hidden, .grille = Grille::Bar, .tail = Tail::Bar, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = orange, .extras = {Lifted, Cladding, WideArches}}},
      {"crownOffroad", {.base = &cruiser, .length = -.10f, .height = .04f, .cabinShift = .06f, .rearGlassReach = -.04f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Rounds, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand, .extras = {Lifted, Cladding, WideArches}}},
      {"miniOffroad", {.base = &hatchback, .length = -.14f, .height = .02f, .cabinShift = -.08f, .rearGlassReach = -.10f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SixBlocks, .paint = red, .extras = {Lifted, Cladding, WideArches, RoundFlanks}}},
      {"civilianHatch", {.base = &hatchback, .length = -.06f, .height = .06f,
          .lamp = LampStyle::Round, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white, .extras = {BlackBumpers}}},
      {"civilianSaloon", {.base = &saloon, .length = .14f, .height = .02f,
          .lamp = LampStyle::Slant, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = silver, .extras = {NoScoop, ModernFlanks}}},
      {"civilianCruiser", {.base = &cruiser, .length = -.12f, .height = .04f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = yellow, .extras = {BlackBumpers}}},
      {"civilianPolice", {.base = &saloon, .length = .10f, .height = .04f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Blocks, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white}},
      {"civilianPickup", {.base = &pickup, .length = -.10f, .height = -.06f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = sand}},
      {"civilianVan", {.base = &van, .length = -.10f, .height = -.10f,
          .lamp = LampStyle::Square, .grille = Grille::Bar, .tail = Tail::Towers, .wing = WingKind::None,
          .rim = RimFamily::SteelDisc, .paint = white}},
  };
  // clang-format on
  return cars;
}

// Generates traits for a car that isn't listed: its class determines two base shapes, and a hash of its id selects the rest.
static CarTraits MakeTraits(const std::string& id, CarClass carClass) {
  using namespace baseShapes;
  using namespace paints;
  using Pair = std::array<const CarShape*, 2>;
  static const std::array shapesOfClasses{
      Pair{&cruiser, &muscleNotchback},         // Classic
      Pair{&muscleNotchback, &muscleFastback},  // Muscle
      Pair{&hatchback, &notchback},             // Street
      Pair{&fastback, &longNose},               // Sport
      Pair{&racer, &wedge},                     // Super
      Pair{&hyper, &hyper},                     // Hyper
  };
  static const Vector3 colors[] = {red, yellow, white, orange, blue, silver, green, teal};
  // Only cars in the table have the last styles of lamps, tails and wings in CarShape.h. Other cars get one of the styles before.
  constexpr int lampStyles = int(LampStyle::Hidden) + 1, tails = int(Tail::Corners) + 1, wings = int(WingKind::Racing) + 1;
  constexpr int grilles = int(Grille::None) + 1;
  HashPicks picks(TextHash(id));
  const auto shift = [&](float maxShift) { return (picks.Next(201) - 100) * .01f * maxShift; };  // from -maxShift to maxShift
  // Within these braces, the numbers are drawn from top to bottom. Another order would change the cars.
  return {.base = shapesOfClasses.at(size_t(carClass))[picks.Next(2)],
      .length = shift(.15f),
      .height = shift(.05f),
      .cabinShift = shift(.08f),
      .rearGlassReach = shift(.12f),
      .lamp = LampStyle(picks.Next(lampStyles)),
      .grille = Grille(picks.Next(grilles)),
      .tail = Tail(picks.Next(tails)),
      .wing = WingKind(picks.Next(wings)),
      .rim = RimFamily(picks.Next(int(RimFamily::Count))),
      .paint = colors[picks.Next(int(std::size(colors)))],
      .extras = {}};
}

CarTraits TraitsOf(const std::string& id, CarClass carClass) {
  const auto listed = std::ranges::find(ListedCars(), id, &ListedCar::id);
  return listed != ListedCars().end() ? listed->traits : MakeTraits(id, carClass);
}

}  // namespace content
