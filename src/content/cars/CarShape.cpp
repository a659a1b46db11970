#include "content/cars/CarShape.h"
#include "core/TextHash.h"

namespace content {
namespace {
enum class Build {
  Hatch,
  Notch,
  Saloon,
  Fastback,
  LongNose,
  Wedge,
  MuscleNotch,
  MuscleFast,
  ModernMuscle,
  Cruiser,
  Racer,
  Hyper,
  Pickup,
  OffRoader,
  Van,
  Truck
};

CarShape BuildShape(Build build) {
  CarShape s;
  switch (build) {
    case Build::Hatch:
      s.length = 3.98f;
      s.width = 1.78f;
      s.height = 1.38f;
      s.wheelBase = 2.52f;
      s.frontOverhang = 0.78f;
      s.wheelRadius = 0.33f;
      s.tyreWidth = 0.24f;
      s.shoulder = {.72f, .84f, .90f, .92f, .95f, .97f};
      s.middle = {.76f, .90f, .97f, .95f, .97f, .98f};
      s.plan = {.94f, .985f, .98f, .97f, 1.0f, .95f};
      s.noseRound = .42f;
      s.tailRound = .26f;
      s.noseLean = .85f;
      s.cowl = .80f;
      s.header = .24f;
      s.roofEnd = -1.34f;
      s.deck = -1.76f;
      s.roofHalf = .57f;
      s.belt = .09f;
      s.pillar = .17f;
      s.roofDrop = .05f;
      break;
    case Build::Notch:
      s.length = 4.30f;
      s.width = 1.77f;
      s.height = 1.32f;
      s.wheelBase = 2.58f;
      s.frontOverhang = .83f;
      s.wheelRadius = .33f;
      s.tyreWidth = .25f;
      s.shoulder = {.68f, .80f, .86f, .88f, .91f, .91f};
      s.middle = {.71f, .85f, .93f, .92f, .95f, .96f};
      s.noseRound = .36f;
      s.noseSquare = 3.4f;
      s.tailRound = .22f;
      s.noseLean = .65f;
      s.tailSquare = 4.5f;
      s.cowl = .76f;
      s.header = .28f;
      s.roofEnd = -.94f;
      s.deck = -1.28f;
      s.pillar = .17f;
      s.belt = .09f;
      s.side = SideLine::Crisp;
      break;
    case Build::Saloon:
      s.length = 4.45f;
      s.width = 1.80f;
      s.height = 1.42f;
      s.wheelBase = 2.60f;
      s.frontOverhang = .87f;
      s.wheelRadius = .34f;
      s.tyreWidth = .25f;
      s.shoulder = {.70f, .84f, .90f, .92f, .95f, .95f};
      s.middle = {.74f, .90f, .98f, .96f, .99f, 1.0f};
      s.noseRound = .40f;
      s.noseLean = .75f;
      s.tailRound = .24f;
      s.cowl = .82f;
      s.header = .26f;
      s.roofEnd = -1.00f;
      s.deck = -1.42f;
      s.pillar = .14f;
      s.belt = .09f;
      s.roofHalf = .57f;
      s.hoodScoop = true;
      break;
    case Build::Fastback:
      s.deck = -1.92f;
      s.roofEnd = -.66f;
      s.pillar = .34f;
      break;
    case Build::LongNose:
      s.length = 4.38f;
      s.width = 1.86f;
      s.height = 1.24f;
      s.wheelBase = 2.56f;
      s.frontOverhang = .82f;
      s.wheelRadius = .35f;
      s.shoulder = {.62f, .82f, .85f, .86f, .93f, .88f};
      s.middle = {.66f, .86f, .95f, .92f, .96f, .92f};
      s.plan = {.90f, .97f, .95f, .94f, 1.0f, .92f};
      s.noseRound = .56f;
      s.noseSquare = 2.4f;
      s.cowl = .24f;
      s.header = -.26f;
      s.roofEnd = -.84f;
      s.deck = -1.60f;
      s.roofHalf = .53f;
      s.pillar = .30f;
      break;
    case Build::Wedge:
      s.length = 4.32f;
      s.width = 1.90f;
      s.height = 1.13f;
      s.wheelBase = 2.50f;
      s.frontOverhang = .98f;
      s.wheelRadius = .34f;
      s.tyreWidth = .29f;
      s.shoulder = {.54f, .78f, .80f, .82f, .90f, .89f};
      s.middle = {.55f, .71f, .84f, .84f, .93f, .92f};
      s.plan = {.92f, .98f, .97f, .96f, 1.0f, .97f};
      s.noseRound = .50f;
      s.noseSquare = 3.4f;
      s.tailRound = .18f;
      s.noseLean = 1.15f;
      s.tailLean = .5f;
      s.cowl = 1.00f;
      s.header = .24f;
      s.roofEnd = -.52f;
      s.deck = -1.38f;
      s.roofHalf = .51f;
      s.pillar = .36f;
      s.splitGlass = false;
      s.midEngine = s.sideIntake = true;
      s.side = SideLine::Crisp;
      break;
    case Build::MuscleNotch:
    case Build::MuscleFast:
      s.length = 4.86f;
      s.width = 1.95f;
      s.height = 1.33f;
      s.wheelBase = 2.84f;
      s.frontOverhang = .86f;
      s.wheelRadius = .345f;
      s.rearWheelScale = 1.06f;
      s.tyreWidth = .28f;
      s.shoulder = {.80f, .86f, .89f, .90f, .97f, .94f};
      s.middle = {.84f, .91f, .97f, .94f, .98f, .96f};
      s.plan = {.95f, .985f, .96f, .945f, 1.0f, .95f};
      s.noseRound = .20f;
      s.noseSquare = 5.0f;
      s.tailRound = .16f;
      s.tailSquare = 6;
      s.noseLean = .30f;
      s.tailLean = .55f;
      s.chin = .24f;
      s.tailChin = .28f;
      s.cowl = .54f;
      s.header = .02f;
      s.roofEnd = -.86f;
      s.deck = -1.40f;
      s.roofHalf = .57f;
      s.pillar = .30f;
      s.splitGlass = false;
      s.belt = .12f;
      s.side = SideLine::Crisp;
      s.hoodScoop = true;
      s.bumper = Bumper::Chrome;
      if (build == Build::MuscleFast) {
        s.roofEnd = -.72f;
        s.deck = -1.92f;
        s.pillar = .42f;
      }
      break;
    case Build::ModernMuscle:
      s.length = 4.80f;
      s.width = 1.97f;
      s.height = 1.36f;
      s.wheelBase = 2.80f;
      s.frontOverhang = .90f;
      s.wheelRadius = .375f;
      s.tyreWidth = .31f;
      s.shoulder = {.82f, .92f, .96f, .97f, 1.03f, 1.00f};
      s.middle = {.86f, .97f, 1.03f, 1.0f, 1.04f, 1.03f};
      s.noseRound = .30f;
      s.noseSquare = 4.0f;
      s.tailRound = .24f;
      s.tailSquare = 4.5f;
      s.noseLean = .40f;
      s.tailLean = .7f;
      s.cowl = .62f;
      s.header = .04f;
      s.roofEnd = -.84f;
      s.deck = -1.56f;
      s.roofHalf = .57f;
      s.pillar = .30f;
      s.belt = .13f;
      s.hoodScoop = true;
      s.side = SideLine::Crisp;
      break;
    case Build::Cruiser:
      s.length = 5.00f;
      s.width = 1.94f;
      s.height = 1.42f;
      s.wheelBase = 2.96f;
      s.frontOverhang = .84f;
      s.wheelRadius = .350f;
      s.tyreWidth = .24f;
      s.shoulder = {.82f, .90f, .92f, .92f, .97f, 1.00f};  // the flanks end in fins
      s.middle = {.88f, .97f, 1.01f, .96f, .97f, .92f};
      s.plan = {.96f, .99f, .98f, .975f, 1.0f, .96f};
      s.noseRound = .26f;
      s.noseSquare = 4.2f;
      s.tailRound = .26f;
      s.tailSquare = 4;
      s.noseLean = .30f;
      s.tailLean = .6f;
      s.chin = .24f;
      s.tailChin = .28f;
      s.sill = .21f;
      s.cowl = .70f;
      s.header = .34f;
      s.roofEnd = -.98f;
      s.deck = -1.46f;
      s.roofHalf = .62f;
      s.pillar = .20f;
      s.belt = .10f;
      s.side = SideLine::Round;
      s.flare = 0;
      s.bumper = Bumper::Chrome;
      s.bumperHeight = 0.14f;
      s.chromeTrim = true;
      break;
    case Build::Racer:
      s.length = 4.30f;
      s.width = 1.90f;
      s.height = 1.06f;
      s.wheelBase = 2.48f;
      s.frontOverhang = .94f;
      s.wheelRadius = .345f;
      s.tyreWidth = .30f;
      s.shoulder = {.50f, .80f, .78f, .76f, .90f, .80f};
      s.middle = {.52f, .68f, .82f, .78f, .88f, .84f};
      s.plan = {.88f, .985f, .95f, .94f, 1.0f, .90f};
      s.noseRound = .72f;
      s.noseSquare = 2.2f;
      s.tailRound = .34f;
      s.tailSquare = 3;
      s.noseLean = 1.1f;
      s.cowl = .84f;
      s.header = .20f;
      s.roofEnd = -.42f;
      s.deck = -1.40f;
      s.roofHalf = .46f;
      s.pillar = .34f;
      s.splitGlass = false;
      s.side = SideLine::Round;
      s.midEngine = s.sideIntake = true;
      break;
    case Build::Hyper:
      s.length = 4.58f;
      s.width = 2.00f;
      s.height = 1.13f;
      s.wheelBase = 2.68f;
      s.frontOverhang = .98f;
      s.wheelRadius = .36f;
      s.rearWheelScale = 1.03f;
      s.tyreWidth = .32f;
      s.shoulder = {.52f, .84f, .84f, .82f, .98f, .94f};
      s.middle = {.53f, .70f, .86f, .84f, .95f, .92f};
      s.plan = {.92f, .985f, .95f, .93f, 1.0f, .95f};
      s.noseRound = .60f;
      s.noseSquare = 2.8f;
      s.tailRound = .20f;
      s.tailSquare = 4;
      s.noseLean = 1.25f;
      s.tailLean = .3f;
      s.sill = .13f;
      s.chin = .11f;
      s.tailChin = .24f;
      s.cowl = 1.10f;
      s.header = .30f;
      s.roofEnd = -.48f;
      s.deck = -1.70f;
      s.roofHalf = .47f;
      s.belt = .16f;
      s.pillar = .44f;
      s.roofDrop = .04f;
      s.splitGlass = false;
      s.midEngine = s.sideIntake = true;
      s.darkRoof = true;
      s.side = SideLine::Wasp;
      s.darkTail = true;
      s.hoodVents = true;
      break;
    case Build::Pickup:
      s.length = 5.30f;
      s.width = 2.02f;
      s.height = 1.88f;
      s.wheelBase = 3.30f;
      s.frontOverhang = .90f;
      s.wheelRadius = .44f;
      s.tyreWidth = .32f;
      s.shoulder = {1.08f, 1.16f, 1.20f, 1.20f, 1.20f, 1.19f};
      s.middle = {1.14f, 1.24f, 1.28f, 1.24f, 1.22f, 1.21f};
      s.noseRound = .22f;
      s.noseSquare = 5;
      s.tailRound = .12f;
      s.tailSquare = 8;
      s.noseLean = .3f;
      s.tailLean = .2f;
      s.sill = .40f;
      s.chin = .38f;
      s.tailChin = .50f;
      s.cowl = .92f;
      s.header = .50f;
      s.roofEnd = -.66f;
      s.deck = -.88f;
      s.roofHalf = .70f;
      s.pillar = .10f;
      s.belt = .10f;
      s.roofDrop = .02f;
      s.cladding = true;
      s.bed = 1.30f;
      s.side = SideLine::Crisp;
      s.bumper = Bumper::Black;
      s.bumperHeight = 0.20f;
      break;
    case Build::OffRoader:
    case Build::Van:
      s.length = 4.95f;
      s.width = 2.00f;
      s.height = 1.84f;
      s.wheelBase = 2.95f;
      s.frontOverhang = .86f;
      s.wheelRadius = .41f;
      s.tyreWidth = .29f;
      s.shoulder = {1.00f, 1.10f, 1.16f, 1.18f, 1.20f, 1.20f};
      s.middle = {1.06f, 1.17f, 1.26f, 1.22f, 1.22f, 1.22f};
      s.noseRound = .26f;
      s.noseSquare = 4.5f;
      s.tailRound = .16f;
      s.tailSquare = 6;
      s.noseLean = .35f;
      s.tailLean = .3f;
      s.sill = .34f;
      s.chin = .32f;
      s.tailChin = .40f;
      s.cowl = .98f;
      s.header = .46f;
      s.roofEnd = -2.10f;
      s.deck = -2.40f;
      s.roofHalf = .68f;
      s.pillar = .08f;
      s.belt = .10f;
      s.roofDrop = .04f;
      s.side = SideLine::Crisp;
      s.bumper = Bumper::Black;
      s.bumperHeight = .18f;
      s.cladding = true;
      if (build == Build::Van) {
        s.height = 2.30f;
        s.width = 2.10f;
        s.roofHalf = .86f;
        s.pillar = .66f;
        s.splitGlass = false;
        s.roofDrop = 0;
      }
      break;
    case Build::Truck:
      s.length = 9.40f;
      s.width = 2.36f;
      s.height = 2.85f;
      s.wheelBase = 6.30f;
      s.frontOverhang = 1.15f;
      s.wheelRadius = .52f;
      s.tyreWidth = .36f;
      s.extraAxles = 1;
      s.shoulder = {1.46f, 1.58f, 1.62f, 1.24f, 1.24f, 1.24f};
      s.middle = {1.56f, 1.74f, 1.84f, 1.26f, 1.26f, 1.26f};
      s.plan = {.90f, .96f, .98f, 1.0f, 1.0f, 1.0f};
      s.noseRound = .34f;
      s.noseSquare = 4;
      s.tailRound = .10f;
      s.tailSquare = 8;
      s.noseLean = .4f;
      s.tailLean = .1f;
      s.sill = .42f;
      s.chin = .40f;
      s.tailChin = .60f;
      s.cowl = 2.50f;
      s.header = 2.18f;
      s.roofEnd = .92f;
      s.deck = .80f;
      s.roofHalf = .88f;
      s.pillar = .10f;
      s.belt = .08f;
      s.roofDrop = 0;
      s.splitGlass = false;
      s.side = SideLine::Crisp;
      s.bumper = Bumper::Chrome;
      s.bumperHeight = .30f;
      s.cladding = true;
      s.cargo = Cargo::Box;
      break;
  }
  return s;
}

const Vector3 red(.56f, .012f, .010f), yellow(.86f, .46f, .010f), white(.78f, .78f, .76f), black(.010f, .010f, .012f),
    orange(.80f, .16f, .008f), blue(.010f, .10f, .50f), navy(.010f, .022f, .095f), silver(.42f, .44f, .47f),
    grey(.085f, .092f, .105f), green(.008f, .13f, .045f), lime(.32f, .58f, .020f), violet(.14f, .022f, .26f),
    sand(.46f, .36f, .23f), teal(.010f, .24f, .27f), wine(.17f, .008f, .018f), sky(.20f, .42f, .62f), cream(.72f, .62f, .42f);

// What sets one car apart from the others of its build. Lengths in metres, added to the build's own.
struct Trait {
  const char* id;
  Build build;
  float length, height, cabin, slope;  // slope: how far the rear glass reaches back
  LampStyle lamp;
  Grille grille;
  Tail tail;
  WingKind wing;
  int rim;
  Vector3 paint;
  // i side intake, s scoop, S no scoop, d dark roof, D painted roof, c cladding, f wide arches, o lifted, 4 four exhausts,
  // r round flanks, m modern flanks, b black bumpers, C thin chrome bumpers, v hood vents, x pointed nose, n N nose lower or
  // higher, t T tail lower or higher, F fin, O roof scoop, B narrow bubble of a cabin, w wide hips
  const char* extras = "";
};

using L = LampStyle;
using G = Grille;
using T = Tail;
using W = WingKind;
using B = Build;

const Trait traits[] = {
    {"civic", B::Notch, -.12f, .02f, .04f, -.10f, L::Square, G::Slots, T::Blocks, W::Lip, 1, yellow, "b"},
    {"integra", B::Fastback, -.12f, .02f, .08f, -.08f, L::TwinRound, G::Slots, T::Blocks, W::Pedestal, 2, red},
    {"focus", B::Hatch, .22f, .06f, .0f, .0f, L::Slit, G::Mouth, T::Towers, W::Pedestal, 10, blue},
    {"challenger1970", B::MuscleNotch, .04f, -.02f, .0f, -.06f, L::TwinRound, G::Bar, T::Bar, W::None, 0, violet},
    {"firebird", B::MuscleFast, -.04f, -.06f, -.06f, -.14f, L::Square, G::Split, T::Bar, W::Lip, 9, black},
    {"buick", B::MuscleNotch, .10f, .07f, .06f, -.20f, L::Square, G::Bar, T::Blocks, W::None, 5, grey, "Sb"},
    {"toyota86", B::Fastback, -.26f, .01f, .02f, -.16f, L::Drop, G::Fangs, T::Corners, W::Duck, 1, white},
    {"impala", B::Cruiser, .22f, -.02f, .0f, .30f, L::TwinRound, G::Bar, T::Rounds, W::None, 11, teal},
    {"crown", B::Cruiser, -.02f, .06f, .06f, -.04f, L::Round, G::Bar, T::Rounds, W::None, 8, cream},
    {"escort", B::Notch, -.26f, .04f, -.02f, -.04f, L::Round, G::Bar, T::Blocks, W::Lip, 5, white, "fb"},
    {"stingray", B::LongNose, .06f, .0f, .0f, .10f, L::Hidden, G::Slots, T::Rounds, W::None, 9, silver, "rC"},
    {"nissan240sx", B::Fastback, .02f, .0f, .06f, .06f, L::Square, G::Slots, T::Bar, W::Lip, 4, lime},
    {"wrx", B::Saloon, .0f, .0f, .0f, .0f, L::Hook, G::Fangs, T::Corners, W::Racing, 10, blue},
    {"fairladyz", B::LongNose, -.20f, .04f, .02f, .06f, L::Round, G::Slots, T::Blocks, W::Duck, 4, orange, "rC"},
    {"flipcar", B::Wedge, .20f, -.02f, -.30f, -.16f, L::Blade, G::None, T::Bar, W::Racing, 5, grey, "cnnd"},
    {"esprit", B::Wedge, -.12f, -.02f, .04f, .10f, L::Hidden, G::None, T::Blocks, W::None, 9, white},
    {"ansx", B::Wedge, .12f, .04f, .06f, -.06f, L::Hidden, G::Slots, T::Bar, W::Lip, 2, red, "d"},
    {"amga45", B::Hatch, .32f, .02f, .02f, .02f, L::Slant, G::Smile, T::Corners, W::Lip, 7, silver},
    {"mini", B::Hatch, -.18f, .02f, -.08f, -.02f, L::Round, G::Bar, T::Towers, W::Lip, 0, green, "rd"},
    {"rx8", B::Fastback, -.06f, .04f, .04f, -.22f, L::Drop, G::Smile, T::Corners, W::Lip, 7, wine},
    {"civicR", B::Hatch, .46f, .02f, .08f, -.06f, L::Blade, G::Fangs, T::Corners, W::Racing, 3, white, "fd"},
    {"vorlan", B::Pickup, .0f, .06f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, sand, "f"},
    {"e30bmw", B::Notch, .02f, .06f, .0f, .04f, L::TwinRound, G::Split, T::Blocks, W::Pedestal, 6, white, "fb"},
    {"gtx", B::MuscleNotch, .16f, .02f, .02f, .10f, L::TwinRound, G::Bar, T::Blocks, W::None, 0, green},
    {"iceram", B::Pickup, .30f, .0f, .10f, .0f, L::TwinRound, G::Mouth, T::Towers, W::None, 5, sky, "o"},
    {"daytona2017", B::ModernMuscle, .20f, .08f, .10f, -.10f, L::Blade, G::Bar, T::Bar, W::Lip, 2, yellow},
    {"eleanor", B::MuscleFast, -.12f, .0f, .0f, .08f, L::Round, G::Mouth, T::Blocks, W::Duck, 9, grey, "i"},
    {"s2000", B::LongNose, -.24f, .02f, .08f, -.36f, L::Slit, G::Mouth, T::Rounds, W::Lip, 1, yellow, "m"},
    {"amx3", B::Wedge, .06f, .0f, -.06f, .14f, L::Hidden, G::Slots, T::Blocks, W::Duck, 0, orange, "r"},
    {"impreza22b", B::Notch, .06f, .08f, .04f, -.04f, L::Slant, G::Mouth, T::Blocks, W::Racing, 5, blue, "sfm"},
    {"hakosuka", B::Notch, .04f, .03f, -.06f, .02f, L::TwinRound, G::Bar, T::Rounds, W::Duck, 4, silver, "fC"},
    {"chevelle", B::MuscleNotch, .06f, .01f, -.02f, .16f, L::TwinRound, G::Bar, T::Blocks, W::None, 9, wine},
    {"rx500", B::Wedge, .0f, -.04f, .10f, .30f, L::Hidden, G::None, T::Towers, W::None, 6, lime, "d"},
    {"supra", B::Fastback, .04f, .0f, -.10f, .04f, L::Slant, G::Mouth, T::Rounds, W::Tall, 4, orange, "r"},
    {"m1", B::Wedge, .04f, .02f, -.04f, -.02f, L::Hidden, G::Split, T::Bar, W::None, 6, white, "d"},
    {"skylineR34", B::Notch, .30f, .04f, -.02f, .04f, L::Slant, G::Mouth, T::Rounds, W::Racing, 0, blue, "fm"},
    {"exige", B::Wedge, -.34f, .04f, -.02f, -.06f, L::TwinRound, G::Smile, T::Rounds, W::Racing, 3, yellow, "md"},
    {"m4", B::Fastback, .20f, .10f, .0f, -.20f, L::Hook, G::Split, T::Corners, W::Racing, 10, grey, "sd"},
    {"slr300", B::LongNose, .0f, -.12f, -.16f, -.30f, L::Round, G::Oval, T::Rounds, W::None, 11, silver, "ir"},
    {"rx7", B::Fastback, -.24f, -.04f, -.06f, .02f, L::Hidden, G::Mouth, T::Bar, W::Pedestal, 2, red, "r"},
    {"corvette", B::LongNose, .12f, .0f, .06f, .06f, L::Drop, G::Smile, T::Blocks, W::Lip, 1, blue, "im4"},
    {"camaro", B::ModernMuscle, -.02f, -.02f, .0f, .0f, L::Blade, G::Bar, T::Corners, W::Racing, 10, yellow, "m"},
    {"brzsti", B::Fastback, -.22f, .02f, .04f, -.12f, L::Hook, G::Fangs, T::Corners, W::Racing, 5, blue, "f"},
    {"evora", B::Wedge, .08f, .10f, .02f, .04f, L::Drop, G::Smile, T::Rounds, W::Pedestal, 7, green, "m"},
    {"chargerdaytona", B::MuscleFast, .44f, .02f, -.10f, -.12f, L::Hidden, G::Slots, T::Bar, W::Tall, 0, orange, "Sxnn"},
    {"vipersrt", B::LongNose, .14f, .0f, -.12f, -.10f, L::Drop, G::Oval, T::Corners, W::Tall, 1, wine, "isf"},
    {"ctr3", B::Hyper, -.10f, .08f, -.08f, .06f, L::Round, G::Fangs, T::Blades, W::Lip, 3, silver, "D"},
    {"skylineR35", B::Fastback, .22f, .10f, .04f, -.12f, L::Slit, G::Fangs, T::Rounds, W::Pedestal, 10, grey, "f4"},
    {"amg", B::LongNose, .18f, .04f, .0f, .14f, L::Drop, G::Bar, T::Blades, W::Racing, 3, lime, "m"},
    {"hnsx", B::Hyper, -.10f, .09f, -.06f, .04f, L::Slit, G::Smile, T::Blades, W::Lip, 7, red},
    {"charger1970", B::MuscleFast, .20f, .0f, -.04f, -.24f, L::Hidden, G::Bar, T::Bar, W::None, 0, black},
    {"supersnake", B::ModernMuscle, .02f, .02f, -.04f, .14f, L::Slit, G::Bar, T::Blocks, W::Pedestal, 6, navy, "f"},
    {"z4gt3", B::LongNose, .06f, -.02f, -.06f, -.04f, L::Hook, G::Split, T::Corners, W::Tall, 5, white, "fmi"},
    {"gt40", B::Racer, .0f, .0f, .0f, .0f, L::Round, G::Slots, T::Rounds, W::Duck, 9, sky},
    {"challengersrt", B::ModernMuscle, .22f, .08f, -.02f, -.12f, L::TwinRound, G::Bar, T::Bar, W::Lip, 5, red, "f"},
    {"z07", B::LongNose, .12f, -.01f, .04f, -.02f, L::Slit, G::Fangs, T::Corners, W::Racing, 2, yellow, "ims4"},
    {"daytonacoupe", B::LongNose, -.10f, -.02f, -.04f, .22f, L::Round, G::Oval, T::Rounds, W::Duck, 9, blue, "r"},
    {"elisegt1", B::Racer, .26f, -.02f, .10f, .14f, L::TwinRound, G::Smile, T::Rounds, W::Racing, 6, yellow, "mO"},
    {"clk", B::Racer, .50f, .06f, .16f, .10f, L::TwinRound, G::Bar, T::Blocks, W::Racing, 1, silver, "mFO"},
    {"fordGT", B::Hyper, .06f, -.02f, .04f, .06f, L::Drop, G::Split, T::Rounds, W::None, 2, blue, "DwtB"},
    {"ctr", B::Fastback, -.30f, .04f, .14f, .06f, L::Round, G::Slots, T::Bar, W::Duck, 0, yellow, "rf"},
    {"cerbera", B::LongNose, .02f, -.04f, -.20f, -.12f, L::TwinRound, G::Oval, T::Towers, W::Tall, 4, violet, "isf"},
    {"yambo", B::Hyper, .02f, .0f, .10f, -.10f, L::Hook, G::Smile, T::Blades, W::None, 7, lime, "nTw"},
    {"agera", B::Hyper, -.14f, .0f, -.06f, -.16f, L::Drop, G::Fangs, T::Corners, W::Tall, 10, white, "BtO"},
    {"vexlander", B::ModernMuscle, .10f, -.10f, -.16f, .10f, L::Blade, G::Mouth, T::Bar, W::Racing, 4, black, "fi4"},
    {"fenyr", B::Hyper, .12f, .05f, -.04f, .14f, L::Blade, G::Mouth, T::Bar, W::Lip, 3, orange, "sNw"},
    {"nemesis", B::Hyper, .20f, -.03f, .16f, -.20f, L::Blade, G::None, T::Bar, W::Racing, 2, grey, "DnFO"},
    {"chargerOffroad", B::MuscleFast, .08f, .0f, -.04f, -.24f, L::Hidden, G::Bar, T::Bar, W::None, 8, orange, "ocf"},
    {"crownOffroad", B::Cruiser, -.10f, .04f, .06f, -.04f, L::Round, G::Bar, T::Rounds, W::None, 8, sand, "ocf"},
    {"civilianHatch", B::Hatch, -.06f, .06f, .0f, .0f, L::Round, G::Bar, T::Towers, W::None, 8, white, "b"},
    {"civilianSaloon", B::Saloon, .14f, .02f, .0f, .0f, L::Slant, G::Bar, T::Blocks, W::None, 8, silver, "Sm"},
    {"civilianCruiser", B::Cruiser, -.12f, .04f, .0f, .0f, L::Square, G::Bar, T::Blocks, W::None, 8, yellow, "b"},
    {"civilianPolice", B::Saloon, .10f, .04f, .0f, .0f, L::Square, G::Bar, T::Blocks, W::None, 8, white},
    {"civilianPickup", B::Pickup, -.10f, -.06f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, sand},
    {"civilianVan", B::Van, -.10f, -.10f, .0f, .0f, L::Square, G::Bar, T::Towers, W::None, 8, white},
    {"miniOffroad", B::Hatch, -.14f, .02f, -.08f, -.02f, L::Round, G::Bar, T::Towers, W::None, 5, red, "ocfr"},
};

CarShape Service(const std::string& id) {
  bool truck = id.find("truck") == 0 || id.find("Truck") != std::string::npos, van = id.find("rmoured") != std::string::npos;
  CarShape s = BuildShape(truck ? Build::Truck : van ? Build::Van : Build::OffRoader);
  s.lamp = L::Square;
  s.grille = G::Bar;
  s.tail = T::Towers;
  s.wing = W::None;
  s.rim = 8;
  s.paint = id.find("td") == 0 ? Vector3(.085f, .10f, .06f) : truck ? red : black;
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
    for (float* z : {&s.cowl, &s.header, &s.roofEnd, &s.deck}) *z += 1.25f;
    s.cargo = Cargo::Casemate;
    s.bumper = Bumper::None;
    s.paint = black;
  }
  return s;
}

void Lift(CarShape& s, float by) {
  for (auto& h : s.shoulder) h += by;
  for (auto& h : s.middle) h += by;
  s.sill += by;
  s.chin += by;
  s.tailChin += by;
  s.height += by;
  s.wheelRadius += by * 0.45f;
  s.tyreWidth += 0.03f;
}

void Wear(CarShape& s, const Trait& t) {
  s.length += t.length;
  s.height += t.height;
  s.cowl += t.cabin;
  s.header += t.cabin;
  s.roofEnd += t.cabin;
  s.deck += t.cabin - t.slope;
  s.lamp = t.lamp;
  s.grille = t.grille;
  s.tail = t.tail;
  s.wing = t.wing;
  s.rim = t.rim;
  s.paint = t.paint;
  for (const char* c = t.extras; *c; c++) switch (*c) {
      case 'i': s.sideIntake = true; break;
      case 's': s.hoodScoop = true; break;
      case 'S': s.hoodScoop = false; break;
      case 'd': s.darkRoof = true; break;
      case 'D': s.darkRoof = false; break;
      case 'c': s.cladding = true; break;
      case 'f':
        s.overfender = 0.030f;
        s.tyreWidth += 0.02f;
        break;
      case 'o': Lift(s, 0.20f); break;
      case '4': s.exhausts = 4; break;
      case 'r': s.side = SideLine::Round; break;
      case 'b': s.bumper = Bumper::Black; break;
      case 'C':
        s.bumper = Bumper::Chrome;
        s.bumperHeight = 0.08f;
        break;
      case 'n':
        s.shoulder[0] -= 0.06f;
        s.middle[0] -= 0.07f;
        break;
      case 'N':
        s.shoulder[0] += 0.05f;
        s.middle[0] += 0.05f;
        break;
      case 't':
        s.shoulder[5] -= 0.09f;
        s.middle[5] -= 0.10f;
        break;
      case 'T':
        s.shoulder[5] += 0.05f;
        s.middle[5] += 0.07f;
        break;
      case 'F': s.fin = true; break;
      case 'O': s.roofScoop = true; break;
      case 'B':
        s.roofHalf -= 0.05f;
        s.height += 0.04f;
        s.roofEnd += 0.12f;
        break;
      case 'w':
        s.plan[0] -= 0.02f;
        s.plan[1] -= 0.03f;
        s.plan[2] -= 0.05f;
        s.plan[3] -= 0.05f;
        break;
      case 'm':
        s.side = SideLine::Modern;
        s.darkTail = true;
        break;
      case 'x':
        s.bumper = Bumper::None;
        s.noseRound = 0.62f;
        s.noseSquare = 2.6f;
        s.noseLean = 1.3f;
        break;
      case 'v': s.hoodVents = true; break;
    }
}
}  // namespace

CarShape Dressed(CarShape s, const PartStyles& styles) {
  auto other = [](const std::string& word) { return !word.empty() && word != "stock"; };
  auto has = [](const std::string& word, const char* piece) { return word.find(piece) != std::string::npos; };
  if (other(styles.front)) {
    uint32_t h = TextHash(styles.front);
    static const Grille grilles[] = {G::Mouth, G::Smile, G::Slots, G::Bar, G::Fangs};
    s.bumper = Bumper::None;
    s.grille = grilles[h % 5];
    s.lip = 0.025f + 0.02f * float(h / 5 % 4);
  }
  if (other(styles.side)) {
    s.skirt = 0.025f + 0.015f * float(TextHash(styles.side) % 3);
    if (has(styles.side, "intake")) s.sideIntake = true;
  }
  if (other(styles.rear)) {
    uint32_t h = TextHash(styles.rear);
    s.bumper = Bumper::None;
    s.darkTail = h % 2;
    s.exhausts = h / 2 % 2 ? 4 : 2;
  }
  if (other(styles.hood)) {
    uint32_t h = TextHash(styles.hood);
    s.hoodScoop = h % 3 == 0;
    s.hoodVents = h % 3 != 1;
  }
  if (styles.wing == "none") s.wing = W::None;
  else if (!styles.wing.empty()) s.wing = W(1 + TextHash(styles.wing) % 5);
  return s;
}

CarShape ShapeOf(const std::string& id, CarClass carClass, int tier) {
  if (carClass == CarClass::None) return Service(id);
  const Trait* trait = std::find_if(std::begin(traits), std::end(traits), [&](const Trait& t) { return id == t.id; });
  Trait made{};
  if (trait == std::end(traits)) {
    // A car that nobody drew by hand: its class gives the build, its name the rest.
    static const Build builds[6][2] = {{B::Cruiser, B::MuscleNotch}, {B::MuscleNotch, B::MuscleFast}, {B::Hatch, B::Notch},
        {B::Fastback, B::LongNose}, {B::Racer, B::Wedge}, {B::Hyper, B::Hyper}};
    static const Vector3 paints[] = {red, yellow, white, orange, blue, silver, green, teal};
    uint32_t h = TextHash(id);
    auto pick = [&](int count) {
      h = h * 1664525u + 1013904223u;
      return int(h >> 16) % count;
    };
    auto shift = [&](float most) { return (pick(201) - 100) * 0.01f * most; };
    made = {"", builds[int(carClass)][pick(2)], shift(.15f), shift(.05f), shift(.08f), shift(.12f), L(pick(9)), G(pick(8)),
        T(pick(6)), W(pick(5)), pick(rimFamilyCount), paints[pick(8)]};
    trait = &made;
  }
  CarShape s = BuildShape(trait->build);
  Wear(s, *trait);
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
