// Lengths are in metres, and chosen by eye. `cowl`, `header`, `roofEnd` and `deckStart` are positions along the car, ahead of the
// middle between the axles. `shoulder`, `centerline` and `plan` have a value for each CarShape::Place: nose, front axle, cowl,
// door, rear axle and tail. Measures that a shape doesn't list have the defaults of CarShape.
#include "content/cars/BaseShapes.h"

namespace content::baseShapes {

// Each group of measures in CarShape begins a line.
// clang-format off

// ---- everyday cars

const CarShape hatchback{
    .length = 3.98f, .width = 1.78f, .height = 1.38f, .wheelBase = 2.52f, .frontOverhang = .78f,
    .wheelRadius = .33f, .tyreWidth = .24f,
    .shoulder = {.72f, .84f, .9f, .92f, .95f, .97f}, .centerline = {.76f, .9f, .97f, .95f, .97f, .98f},
    .plan = {.94f, .985f, .98f, .97f, 1, .95f},
    .noseCurveLength = .34f, .noseSquareness = 3.4f, .tailCurveLength = .26f, .noseLean = .72f,
    .cowl = .8f, .header = .44f, .roofEnd = -1.34f, .deckStart = -1.76f, .glassInset = .09f, .roofHalfWidth = .62f,
    .pillar = .17f, .roofDrop = .05f};

const CarShape notchback{
    .length = 4.3f, .width = 1.77f, .height = 1.32f, .wheelBase = 2.58f, .frontOverhang = .83f,
    .wheelRadius = .33f, .tyreWidth = .25f,
    .shoulder = {.68f, .8f, .86f, .88f, .91f, .91f}, .centerline = {.71f, .85f, .93f, .92f, .95f, .96f},
    .noseCurveLength = .26f, .noseSquareness = 4.6f, .tailCurveLength = .22f, .tailSquareness = 4.5f, .noseLean = .35f,
    .cowl = .76f, .header = .4f, .roofEnd = -1.02f, .deckStart = -1.44f, .glassInset = .07f, .roofHalfWidth = .61f,
    .pillar = .17f,
    .side = SideLine::Crisp};

const CarShape saloon{
    .length = 4.45f, .width = 1.8f, .height = 1.42f, .wheelBase = 2.6f, .frontOverhang = .93f,
    .wheelRadius = .34f, .tyreWidth = .25f,
    .shoulder = {.7f, .84f, .9f, .92f, .95f, .95f}, .centerline = {.74f, .9f, .98f, .96f, .99f, 1},
    .noseCurveLength = .4f, .tailCurveLength = .24f, .noseLean = .75f,
    .cowl = .82f, .header = .26f, .roofEnd = -1, .deckStart = -1.42f, .glassInset = .09f, .roofHalfWidth = .57f, .pillar = .14f,
    .dome = Dome::Long};

const CarShape cruiser{
    .length = 4.88f, .width = 1.94f, .height = 1.42f, .wheelBase = 2.96f, .frontOverhang = .97f,
    .wheelRadius = .35f, .tyreWidth = .24f,
    .sill = .21f, .chin = .24f, .tailChin = .36f,
    .shoulder = {.82f, .9f, .92f, .92f, .97f, 1}, .centerline = {.88f, .97f, 1.01f, .96f, .97f, .92f},
    .plan = {.96f, .99f, .98f, .975f, 1, .96f},
    .noseCurveLength = .26f, .noseSquareness = 4.2f, .tailCurveLength = .26f, .tailSquareness = 4, .noseLean = .3f,
    .tailLean = .6f,
    .cowl = .7f, .header = .34f, .roofEnd = -.98f, .deckStart = -1.46f, .glassInset = .1f, .roofHalfWidth = .62f, .pillar = .2f,
    .flare = 0, .side = SideLine::Round, .chromeTrim = true,
    .bumper = Bumper::Chrome, .bumperHeight = .14f};

// ---- sports cars

const CarShape fastback{  // the defaults of CarShape describe a fastback, except for these measures
    .roofEnd = -.66f, .deckStart = -1.92f, .pillar = .34f};

const CarShape longNose{
    .length = 4.38f, .width = 1.86f, .height = 1.24f, .wheelBase = 2.56f, .frontOverhang = .88f,
    .wheelRadius = .35f,
    .shoulder = {.62f, .82f, .85f, .86f, .93f, .88f}, .centerline = {.66f, .86f, .95f, .92f, .96f, .92f},
    .plan = {.9f, .97f, .95f, .94f, 1, .92f},
    .noseCurveLength = .56f, .noseSquareness = 2.4f,
    .cowl = .24f, .header = -.26f, .roofEnd = -.84f, .deckStart = -1.6f, .roofHalfWidth = .53f, .pillar = .3f};

const CarShape wedge{
    .length = 4.32f, .width = 1.9f, .height = 1.13f, .wheelBase = 2.5f, .frontOverhang = .98f,
    .wheelRadius = .34f, .tyreWidth = .29f,
    .shoulder = {.54f, .78f, .8f, .82f, .9f, .89f}, .centerline = {.55f, .71f, .84f, .84f, .93f, .92f},
    .plan = {.92f, .98f, .97f, .96f, 1, .97f},
    .noseCurveLength = .5f, .noseSquareness = 3.4f, .tailCurveLength = .18f, .noseLean = 1.15f, .tailLean = .5f,
    .cowl = 1, .header = .24f, .roofEnd = -.52f, .deckStart = -1.38f, .roofHalfWidth = .51f, .pillar = .36f, .splitGlass = false,
    .side = SideLine::Crisp, .sideIntake = true,
    .midEngine = true};

const CarShape racer{
    .length = 4.3f, .width = 1.9f, .height = 1.06f, .wheelBase = 2.48f, .frontOverhang = .94f,
    .wheelRadius = .345f, .tyreWidth = .3f,
    .shoulder = {.5f, .8f, .78f, .76f, .9f, .8f}, .centerline = {.52f, .68f, .82f, .78f, .88f, .84f},
    .plan = {.88f, .985f, .95f, .94f, 1, .9f},
    .noseCurveLength = .72f, .noseSquareness = 2.2f, .tailCurveLength = .34f, .tailSquareness = 3, .noseLean = 1.1f,
    .cowl = .84f, .header = .2f, .roofEnd = -.42f, .deckStart = -1.4f, .roofHalfWidth = .46f, .pillar = .34f,
    .splitGlass = false,
    .side = SideLine::Round, .sideIntake = true,
    .midEngine = true};

const CarShape hyper{
    .length = 4.58f, .width = 2, .height = 1.13f, .wheelBase = 2.68f, .frontOverhang = .98f,
    .wheelRadius = .36f, .rearWheelScale = 1.03f, .tyreWidth = .32f,
    .sill = .13f, .chin = .11f, .tailChin = .31f,
    .shoulder = {.52f, .84f, .84f, .82f, .98f, .94f}, .centerline = {.53f, .7f, .86f, .84f, .95f, .92f},
    .plan = {.92f, .985f, .95f, .93f, 1, .95f},
    .noseCurveLength = .6f, .noseSquareness = 2.8f, .tailCurveLength = .2f, .tailSquareness = 4, .noseLean = 1.25f,
    .tailLean = .3f,
    .cowl = 1.1f, .header = .3f, .roofEnd = -.48f, .deckStart = -1.7f, .glassInset = .16f, .roofHalfWidth = .47f, .pillar = .44f,
    .roofDrop = .04f, .splitGlass = false,
    .roof = Finish::Black,
    .side = SideLine::Wasp, .sideIntake = true,
    .vents = Vents::Slits,
    .darkTail = true, .diffuser = Diffuser::Fins,
    .midEngine = true};

// ---- muscle cars

const CarShape muscleNotchback{
    .length = 4.66f, .width = 1.95f, .height = 1.33f, .wheelBase = 2.84f, .frontOverhang = .94f,
    .wheelRadius = .345f, .rearWheelScale = 1.06f, .tyreWidth = .28f,
    .chin = .24f, .tailChin = .36f,
    .shoulder = {.8f, .87f, .89f, .88f, .98f, .92f}, .centerline = {.84f, .91f, .97f, .92f, .97f, .94f},
    .plan = {.95f, .985f, .955f, .935f, 1, .95f},
    .noseCurveLength = .2f, .noseSquareness = 5, .tailCurveLength = .16f, .tailSquareness = 6, .noseLean = .3f, .tailLean = .55f,
    .cowl = .54f, .header = .0f, .roofEnd = -1.02f, .deckStart = -1.52f, .glassInset = .12f, .roofHalfWidth = .57f,
    .pillar = .26f, .splitGlass = false,
    .side = SideLine::Crisp,
    .bumper = Bumper::Chrome, .dome = Dome::Long};

static CarShape MakeMuscleFastback() {
  CarShape shape = muscleNotchback;
  shape.roofEnd = -.84f; shape.deckStart = -1.94f; shape.pillar = .38f;
  return shape;
}
const CarShape muscleFastback = MakeMuscleFastback();

const CarShape modernMuscle{
    .length = 4.8f, .width = 1.97f, .height = 1.36f, .wheelBase = 2.8f, .frontOverhang = .98f,
    .wheelRadius = .375f, .tyreWidth = .31f,
    .shoulder = {.84f, .93f, .96f, .95f, 1.05f, 1}, .centerline = {.87f, .97f, 1.03f, .99f, 1.04f, 1.02f},
    .plan = {.95f, .985f, .955f, .94f, 1, .95f},
    .noseCurveLength = .3f, .noseSquareness = 4, .tailCurveLength = .24f, .tailSquareness = 4.5f, .noseLean = .4f,
    .tailLean = .7f,
    .cowl = .62f, .header = .06f, .roofEnd = -1, .deckStart = -1.64f, .glassInset = .13f, .roofHalfWidth = .57f, .pillar = .3f,
    .side = SideLine::Crisp,
    .dome = Dome::Long};

// ---- high vehicles

const CarShape pickup{
    .length = 5.3f, .width = 2.02f, .height = 1.88f, .wheelBase = 3.3f, .frontOverhang = .9f,
    .wheelRadius = .44f, .tyreWidth = .32f,
    .sill = .4f, .chin = .38f, .tailChin = .5f,
    .shoulder = {1.08f, 1.16f, 1.2f, 1.2f, 1.2f, 1.19f}, .centerline = {1.14f, 1.24f, 1.28f, 1.24f, 1.22f, 1.21f},
    .noseCurveLength = .22f, .noseSquareness = 5, .tailCurveLength = .12f, .tailSquareness = 8, .noseLean = .3f, .tailLean = .2f,
    .cowl = .92f, .header = .5f, .roofEnd = -.66f, .deckStart = -.88f, .glassInset = .1f, .roofHalfWidth = .7f, .pillar = .1f,
    .roofDrop = .02f,
    .side = SideLine::Crisp, .cladding = true,
    .bumper = Bumper::Black, .bumperHeight = .2f,
    .bed = 1.3f};

const CarShape offRoader{
    .length = 4.95f, .width = 2, .height = 1.84f, .wheelBase = 2.95f, .frontOverhang = .86f,
    .wheelRadius = .41f, .tyreWidth = .29f,
    .sill = .34f, .chin = .32f, .tailChin = .4f,
    .shoulder = {1, 1.1f, 1.16f, 1.18f, 1.2f, 1.2f}, .centerline = {1.06f, 1.17f, 1.26f, 1.22f, 1.22f, 1.22f},
    .noseCurveLength = .26f, .noseSquareness = 4.5f, .tailCurveLength = .16f, .tailSquareness = 6, .noseLean = .35f,
    .tailLean = .3f,
    .cowl = .98f, .header = .46f, .roofEnd = -2.1f, .deckStart = -2.4f, .glassInset = .1f, .roofHalfWidth = .68f, .pillar = .08f,
    .roofDrop = .04f,
    .side = SideLine::Crisp, .cladding = true,
    .bumper = Bumper::Black, .bumperHeight = .18f};

static CarShape MakeVan() {
  CarShape shape = offRoader;
  shape.width = 2.1f; shape.height = 2.3f;
  shape.roofHalfWidth = .86f; shape.pillar = .66f; shape.roofDrop = 0; shape.splitGlass = false;
  return shape;
}
const CarShape van = MakeVan();

const CarShape truck{
    .length = 9.4f, .width = 2.36f, .height = 2.85f, .wheelBase = 6.3f, .frontOverhang = 1.15f,
    .wheelRadius = .52f, .tyreWidth = .36f, .extraAxles = 1,
    .sill = .42f, .chin = .4f, .tailChin = .6f,
    .shoulder = {1.46f, 1.58f, 1.62f, 1.24f, 1.24f, 1.24f}, .centerline = {1.56f, 1.74f, 1.84f, 1.26f, 1.26f, 1.26f},
    .plan = {.9f, .96f, .98f, 1, 1, 1},
    .noseCurveLength = .34f, .noseSquareness = 4, .tailCurveLength = .1f, .tailSquareness = 8, .noseLean = .4f, .tailLean = .1f,
    .cowl = 2.5f, .header = 2.18f, .roofEnd = .92f, .deckStart = .8f, .glassInset = .08f, .roofHalfWidth = .88f, .pillar = .1f,
    .roofDrop = 0, .splitGlass = false,
    .side = SideLine::Crisp, .cladding = true,
    .bumper = Bumper::Chrome, .bumperHeight = .3f,
    .cargo = Cargo::Box};

// clang-format on

}  // namespace content::baseShapes
