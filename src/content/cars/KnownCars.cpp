// Measures of cars with a well-known shape, chosen so that players recognise the car. They replace those that the car has from its
// base shape (BaseShapes.cpp) and its traits (CarTraits.cpp, which has the cars in the same order).
//
// CarShape.h explains each measure. Those that belong together share a line: size, ends of the body, cabin, details. The columns of
// shoulder (height), centerline (height) and plan (relative width) are six places along the car:
//   nose, front axle, cowl, door, rear axle, tail
#include <algorithm>
#include <iterator>
#include "content/cars/CarTraits.h"

namespace content {
namespace {

struct KnownCar {
  const char* id;
  void (*reshape)(CarShape& s);
};

// clang-format off

// Sets the measures that both Chargers share.
void ReshapeCharger(CarShape& s) {
  s.height = 1.32f; s.wheelBase = 2.94f;
  s.shoulder   = {.80f,  .87f,  .89f,  .87f,  1,     .93f};
  s.centerline = {.83f,  .91f,  .97f,  .92f,  .97f,  .94f};
  s.plan       = {.95f,  .99f,  .95f,  .925f, 1,     .95f};
  s.cowl = .50f; s.header = -.06f;
}

// Sets the measures that both Corvettes share: a low nose and a short, square tail.
void ReshapeCorvette(CarShape& s) {
  s.shoulder   = {.60f,  .86f,  .85f,  .84f,  1,     .94f};
  s.centerline = {.63f,  .84f,  .95f,  .90f,  .97f,  .95f};
  s.tailCurveLength = .14f; s.tailSquareness = 5; s.tailLean = .3f;
  s.cabinTaper = .14f;
}

const KnownCar knownCars[] = {
    // Small and upright, with a short boot
    {"civic", [](CarShape& s) {
       s.height = 1.38f;
       s.shoulder   = {.64f,  .80f,  .86f,  .89f,  .95f,  .99f};
       s.centerline = {.66f,  .83f,  .93f,  .93f,  .98f,  1.02f};
       s.cowl = .92f; s.header = .42f; s.roofEnd = -1.16f; s.deckStart = -1.62f; s.pillar = .26f;
     }},
    // A flat nose, and a glass hatch down to the tail
    {"integra", [](CarShape& s) {
       s.height = 1.22f;
       s.shoulder   = {.56f,  .80f,  .81f,  .83f,  .92f,  .97f};
       s.centerline = {.57f,  .76f,  .88f,  .88f,  .93f,  .98f};
       s.noseCurveLength = .36f; s.noseSquareness = 4; s.tailCurveLength = .16f; s.tailSquareness = 5;
       s.cowl = .70f; s.header = .04f; s.roofEnd = -.58f; s.deckStart = -2.02f;
     }},
    // Long bonnet, cabin over the rear wheels
    {"challenger1970", [](CarShape& s) {
       s.height = 1.27f;
       s.shoulder   = {.78f,  .86f,  .87f,  .84f,  1,     .94f};
       s.centerline = {.81f,  .90f,  .95f,  .89f,  .98f,  .96f};
       s.cowl = .32f; s.header = -.18f; s.roofEnd = -1.04f; s.deckStart = -1.46f;
     }},
    // Pointed nose
    {"firebird", [](CarShape& s) {
       s.height = 1.30f;
       s.shoulder   = {.66f,  .86f,  .88f,  .85f,  1.03f, 1.02f};
       s.centerline = {.72f,  .92f,  .98f,  .91f,  1.01f, 1.04f};
       s.noseCurveLength = .5f; s.noseSquareness = 2.8f; s.noseLean = .8f;
     }},
    // Low nose, and rear glass that reaches far down
    {"toyota86", [](CarShape& s) {
       s.height = 1.25f;
       s.shoulder   = {.60f,  .84f,  .85f,  .86f,  .95f,  .88f};
       s.centerline = {.62f,  .83f,  .92f,  .90f,  .94f,  .89f};
       s.roofEnd = -.52f; s.deckStart = -1.86f;
     }},
    // A box with a box on it
    {"escort", [](CarShape& s) {
       s.height = 1.42f;
       s.shoulder   = {.78f,  .84f,  .86f,  .87f,  .88f,  .86f};
       s.centerline = {.80f,  .87f,  .91f,  .90f,  .91f,  .88f};
       s.cowl = .66f; s.header = .38f; s.roofEnd = -1.02f; s.deckStart = -1.24f; s.pillar = .14f;
     }},
    // Long bonnet between high front wings, a sharp edge all round, pointed roof end
    {"stingray", [](CarShape& s) {
       s.length = 4.46f; s.width = 1.82f; s.height = 1.24f; s.wheelBase = 2.52f; s.frontOverhang = .88f;
       s.shoulder   = {.60f,  .835f, .80f,  .78f,  .90f,  .79f};
       s.centerline = {.62f,  .775f, .87f,  .82f,  .85f,  .78f};
       s.plan       = {.90f,  .985f, .93f,  .915f, 1,     .86f};
       s.noseCurveLength = .42f; s.noseSquareness = 3.2f; s.tailCurveLength = .42f; s.tailSquareness = 3; s.noseLean = .8f;
       s.tailLean = .5f;
       s.cowl = .44f; s.header = -.08f; s.roofEnd = -.50f; s.deckStart = -1.86f; s.glassInset = .12f; s.roofHalfWidth = .54f;
       s.pillar = .56f; s.cabinTaper = .26f;
       s.splitGlass = false; s.splitRearGlass = true; s.side = SideLine::Keel; s.sillTrim = SillTrim::Pipe;
       s.bumperHeight = .06f;
     }},
    // Saloon with an air scoop on the bonnet
    {"wrx", [](CarShape& s) {
       s.height = 1.46f;
       s.shoulder   = {.74f,  .86f,  .91f,  .93f,  .97f,  1.01f};
       s.centerline = {.78f,  .92f,  1,     .97f,  1,     1.06f};
       s.cowl = .80f; s.header = .34f; s.roofEnd = -1.10f; s.deckStart = -1.46f; s.pillar = .12f;
       s.dome = Dome::Shaker;
     }},
    // Flat wedge with a ramp for a nose
    {"flipcar", [](CarShape& s) {
       s.shoulder   = {.36f,  .72f,  .80f,  .82f,  .92f,  .88f};
       s.centerline = {.33f,  .50f,  .79f,  .84f,  .93f,  .90f};
       s.noseCurveLength = .2f; s.noseSquareness = 7; s.noseLean = .4f;
       s.louvres = true; s.overfender = .05f;
     }},
    // Wedge with square ends
    {"esprit", [](CarShape& s) {
       s.shoulder   = {.52f,  .74f,  .80f,  .83f,  .88f,  .90f};
       s.centerline = {.52f,  .69f,  .83f,  .84f,  .91f,  .92f};
       s.noseCurveLength = .34f; s.noseSquareness = 5; s.tailSquareness = 6;
       s.louvres = true;
     }},
    // Cabin like a cockpit, far ahead of a long tail
    {"ansx", [](CarShape& s) {
       s.height = 1.17f;
       s.shoulder   = {.52f,  .78f,  .79f,  .80f,  .89f,  .95f};
       s.centerline = {.52f,  .68f,  .82f,  .82f,  .92f,  .97f};
       s.tailSquareness = 6;
       s.cowl = 1.22f; s.header = .46f; s.roofEnd = -.34f; s.deckStart = -1.12f; s.roofHalfWidth = .48f; s.pillar = .2f;
     }},
    // Arches that bulge over each wheel, round back
    {"rx8", [](CarShape& s) {
       s.height = 1.39f;
       s.shoulder   = {.64f,  .93f,  .86f,  .84f,  1.02f, .86f};
       s.centerline = {.67f,  .86f,  .97f,  .92f,  .96f,  .87f};
       s.plan       = {.90f,  .99f,  .93f,  .915f, 1,     .88f};
       s.tailCurveLength = .5f; s.tailSquareness = 2.7f;
       s.cowl = .88f; s.header = .22f; s.roofEnd = -.90f; s.deckStart = -1.50f; s.roofHalfWidth = .53f; s.pillar = .18f;
     }},
    // Boxy, with large windows
    {"e30bmw", [](CarShape& s) {
       s.height = 1.37f;
       s.shoulder   = {.76f,  .82f,  .86f,  .87f,  .90f,  .90f};
       s.centerline = {.78f,  .85f,  .91f,  .89f,  .92f,  .92f};
       s.noseCurveLength = .16f; s.noseSquareness = 6; s.tailCurveLength = .14f; s.tailSquareness = 7; s.noseLean = .1f;
       s.tailLean = .3f;
       s.cowl = .66f; s.header = .32f; s.roofEnd = -.94f; s.deckStart = -1.26f; s.pillar = .10f;
       s.overfender = .055f;
     }},
    // High roof with long, sloping rear glass
    {"daytona2017", [](CarShape& s) {
       s.height = 1.47f;
       s.cowl = .82f; s.header = .3f; s.roofEnd = -1.12f; s.deckStart = -1.74f; s.pillar = .14f;
     }},
    // Soft top
    {"s2000", [](CarShape& s) {
       s.roofEnd = -.86f; s.deckStart = -1.3f; s.pillar = .3f;
       s.splitGlass = false; s.roof = Finish::Carbon;
     }},
    // Wide hips behind a short cabin
    {"amx3", [](CarShape& s) {
       s.shoulder   = {.58f,  .88f,  .80f,  .77f,  1.04f, .90f};
       s.centerline = {.58f,  .76f,  .86f,  .83f,  .97f,  .90f};
       s.plan       = {.88f,  .985f, .92f,  .90f,  1,     .92f};
       s.cowl = .82f; s.header = .18f; s.roofEnd = -.44f; s.deckStart = -1.02f; s.cabinTaper = .12f;
       s.louvres = true;
     }},
    // High cabin, bolted-on arches, lamps in the bumper
    {"impreza22b", [](CarShape& s) {
       s.width = 1.82f; s.height = 1.43f;
       s.shoulder   = {.64f,  .86f,  .88f,  .86f,  .97f,  .86f};
       s.centerline = {.68f,  .90f,  .98f,  .92f,  .96f,  .87f};
       s.noseCurveLength = .46f; s.noseSquareness = 2.8f; s.tailCurveLength = .34f; s.tailSquareness = 3.2f; s.noseLean = .8f;
       s.cowl = .84f; s.header = .30f; s.roofEnd = -.74f; s.deckStart = -1.20f; s.roofHalfWidth = .55f; s.pillar = .16f;
       s.overfender = .075f; s.noseTrim = NoseTrim::Lamps; s.dome = Dome::Shaker;
     }},
    // Upright and square, with bolted arches
    {"hakosuka", [](CarShape& s) {
       s.length = 4.34f; s.width = 1.74f; s.height = 1.36f; s.wheelBase = 2.58f; s.frontOverhang = .74f;
       s.shoulder   = {.76f,  .84f,  .86f,  .87f,  .90f,  .88f};
       s.centerline = {.79f,  .88f,  .93f,  .91f,  .93f,  .90f};
       s.noseCurveLength = .16f; s.noseSquareness = 6; s.tailCurveLength = .14f; s.tailSquareness = 7; s.noseLean = .1f;
       s.tailLean = .4f;
       s.cowl = .38f; s.header = 0; s.roofEnd = -.96f; s.deckStart = -1.56f; s.glassInset = .08f; s.roofHalfWidth = .56f;
       s.pillar = .3f;
       s.overfender = .05f;
     }},
    // High hips below a roof that slopes far back
    {"chevelle", [](CarShape& s) {
       s.height = 1.41f;
       s.shoulder   = {.76f,  .88f,  .86f,  .83f,  1.03f, .94f};
       s.plan       = {.95f,  .985f, .94f,  .90f,  1,     .94f};
       s.cowl = .66f; s.header = .14f; s.roofEnd = -.72f; s.deckStart = -1.78f;
     }},
    // Long flat roof, upright rear window
    {"rx500", [](CarShape& s) {
       s.shoulder   = {.50f,  .76f,  .79f,  .81f,  .88f,  .90f};
       s.header = .34f; s.roofEnd = -1.76f; s.deckStart = -2; s.roofHalfWidth = .53f; s.pillar = .34f; s.roofDrop = .02f;
     }},
    // Long bonnet, round tail
    {"supra", [](CarShape& s) {
       s.height = 1.32f;
       s.shoulder   = {.58f,  .84f,  .85f,  .85f,  1,     .92f};
       s.centerline = {.60f,  .83f,  .92f,  .90f,  .97f,  .93f};
       s.tailCurveLength = .44f; s.tailSquareness = 2.9f;
       s.cowl = .46f; s.header = -.06f; s.roofEnd = -.78f; s.cabinTaper = .08f;
     }},
    // Slats over the rear glass
    {"m1", [](CarShape& s) {
       s.louvres = true;
     }},
    // Square shoulders, upright nose
    {"skylineR34", [](CarShape& s) {
       s.height = 1.33f;
       s.shoulder   = {.80f,  .87f,  .90f,  .91f,  .96f,  1.02f};
       s.centerline = {.83f,  .91f,  .96f,  .95f,  1,     1.07f};
       s.noseCurveLength = .16f; s.noseSquareness = 7; s.tailCurveLength = .12f; s.tailSquareness = 7; s.noseLean = .1f;
       s.cowl = .58f; s.header = .10f; s.roofEnd = -.94f; s.deckStart = -1.42f; s.pillar = .24f;
     }},
    // Narrow roof, round tail
    {"exige", [](CarShape& s) {
       s.tailCurveLength = .3f; s.tailSquareness = 3;
       s.roofHalfWidth = .46f; s.cabinTaper = .16f;
       s.louvres = true;
     }},
    // Classic saloon shape
    {"m4", [](CarShape& s) {
       s.height = 1.39f;
       s.shoulder   = {.72f,  .87f,  .92f,  .93f,  .98f,  .97f};
       s.centerline = {.75f,  .91f,  1,     .97f,  1,     1};
       s.noseCurveLength = .36f; s.noseSquareness = 3.6f; s.noseLean = .6f;
       s.cowl = .76f; s.header = .18f; s.roofEnd = -.96f; s.deckStart = -1.62f; s.pillar = .22f;
     }},
    // Long bonnet, a tail that falls to the bumper, and chrome
    {"slr300", [](CarShape& s) {
       s.length = 4.5f; s.width = 1.80f; s.height = 1.28f;
       s.shoulder   = {.66f,  .84f,  .85f,  .85f,  .90f,  .72f};
       s.centerline = {.70f,  .87f,  .97f,  .93f,  .93f,  .73f};
       s.plan       = {.86f,  .985f, .96f,  .95f,  1,     .84f};
       s.noseCurveLength = .5f; s.noseSquareness = 2.6f; s.tailCurveLength = .6f; s.tailSquareness = 2.4f;
       s.cowl = .36f; s.header = -.04f; s.roofEnd = -.62f; s.deckStart = -1.36f; s.roofHalfWidth = .52f; s.pillar = .16f;
       s.cabinTaper = .1f;
       s.chromeTrim = true;
     }},
    // Low nose, narrow cabin, round tail
    {"rx7", [](CarShape& s) {
       s.shoulder   = {.58f,  .80f,  .83f,  .83f,  .92f,  .84f};
       s.centerline = {.60f,  .79f,  .91f,  .88f,  .91f,  .85f};
       s.tailCurveLength = .46f; s.tailSquareness = 2.8f;
       s.roofEnd = -.5f; s.roofHalfWidth = .52f; s.cabinTaper = .14f;
     }},
    {"corvette", ReshapeCorvette},
    // Low roof, high hips
    {"camaro", [](CarShape& s) {
       s.height = 1.27f;
       s.shoulder   = {.78f,  .94f,  .93f,  .90f,  1.10f, 1.02f};
       s.centerline = {.80f,  .95f,  1,     .95f,  1.06f, 1.03f};
       s.cowl = .50f; s.header = -.12f; s.roofEnd = -.94f; s.deckStart = -1.62f;
     }},
    // Like the toyota86, but built for races: wide arches
    {"brzsti", [](CarShape& s) {
       s.height = 1.31f;
       s.shoulder   = {.68f,  .88f,  .88f,  .87f,  1,     1.01f};
       s.centerline = {.71f,  .88f,  .97f,  .92f,  .98f,  1.03f};
       s.cowl = .66f; s.header = -.02f; s.roofEnd = -.78f; s.deckStart = -1.50f;
       s.overfender = .065f;
     }},
    // Nose like an arrow, wing on the corners of the tail
    {"chargerdaytona", [](CarShape& s) {
       ReshapeCharger(s);
       s.length = 5.3f; s.frontOverhang = 1.28f;
       s.shoulder[CarShape::AtNose] = .52f; s.centerline[CarShape::AtNose] = .53f; s.plan[CarShape::AtNose] = .80f;
       s.noseCurveLength = .8f; s.noseSquareness = 2.2f;
       s.roofEnd = -.92f; s.deckStart = -1.9f;
       s.wingOnCorners = true;
     }},
    // Very long bonnet
    {"vipersrt", [](CarShape& s) {
       s.shoulder   = {.64f,  .90f,  .87f,  .83f,  .98f,  .90f};
       s.centerline = {.66f,  .91f,  .97f,  .90f,  .95f,  .91f};
       s.cowl = .08f; s.header = -.38f; s.roofEnd = -.9f; s.deckStart = -1.5f; s.cabinTaper = .1f;
     }},
    // Round lamps that stand out, round back
    {"ctr3", [](CarShape& s) {
       s.height = 1.25f;
       s.shoulder   = {.67f,  .84f,  .80f,  .79f,  .98f,  .72f};
       s.centerline = {.55f,  .67f,  .85f,  .84f,  .94f,  .72f};
       s.plan       = {.88f,  .98f,  .92f,  .90f,  1,     .88f};
       s.noseCurveLength = .48f; s.noseSquareness = 2.5f; s.tailCurveLength = .5f; s.tailSquareness = 2.6f; s.noseLean = .8f;
       s.cowl = .98f; s.header = .34f; s.roofEnd = -.36f; s.deckStart = -1.5f; s.cabinTaper = .16f;
     }},
    // High shoulders below a roof that slopes far back
    {"skylineR35", [](CarShape& s) {
       s.shoulder   = {.72f,  .89f,  .92f,  .92f,  1,     .97f};
       s.centerline = {.75f,  .92f,  1,     .96f,  1,     .99f};
       s.noseCurveLength = .36f; s.noseSquareness = 3.8f; s.tailCurveLength = .2f; s.tailSquareness = 4.6f; s.noseLean = .7f;
       s.header = .12f; s.roofEnd = -.84f; s.deckStart = -1.74f;
     }},
    // Very long bonnet, round tail
    {"amg", [](CarShape& s) {
       s.tailCurveLength = .46f; s.tailSquareness = 2.7f;
       s.cowl = .14f; s.header = -.34f; s.roofEnd = -.94f; s.deckStart = -1.84f; s.cabinTaper = .1f;
     }},
    // Low nose, high square tail
    {"hnsx", [](CarShape& s) {
       s.shoulder   = {.58f,  .86f,  .83f,  .81f,  .99f,  .99f};
       s.centerline = {.60f,  .74f,  .88f,  .84f,  .95f,  .99f};
       s.noseCurveLength = .42f; s.noseSquareness = 4.4f; s.tailSquareness = 6; s.noseLean = .8f;
       s.cabinTaper = .14f;
     }},
    // Narrow waist, blades beside the rear glass
    {"charger1970", [](CarShape& s) {
       ReshapeCharger(s);
       s.length = 4.96f; s.frontOverhang = 1.1f;
       s.roofEnd = -1.02f; s.deckStart = -1.42f; s.pillar = .3f; s.buttressLength = .74f;
     }},
    // High bonnet with a nose that leans forward
    {"supersnake", [](CarShape& s) {
       s.height = 1.37f;
       s.shoulder   = {.92f,  .95f,  .93f,  .90f,  1.05f, 1.08f};
       s.centerline = {.97f,  1,     1.02f, .97f,  1.02f, 1.11f};
       s.noseLean = -.24f;
       s.cowl = .46f; s.header = -.14f; s.roofEnd = -.74f; s.deckStart = -2.06f; s.pillar = .42f;
     }},
    // Roadster cabin, boxy arches
    {"z4gt3", [](CarShape& s) {
       s.height = 1.27f;
       s.shoulder   = {.66f,  .92f,  .86f,  .82f,  1.02f, .98f};
       s.centerline = {.69f,  .87f,  .96f,  .90f,  .97f,  1};
       s.noseCurveLength = .4f; s.noseSquareness = 3.4f; s.tailCurveLength = .16f; s.tailSquareness = 5;
       s.cowl = .10f; s.header = -.30f; s.roofEnd = -.96f; s.deckStart = -1.26f; s.roofHalfWidth = .52f; s.pillar = .2f;
       s.overfender = .065f;
     }},
    // Upright tail with a dark panel
    {"gt40", [](CarShape& s) {
       s.shoulder   = {.50f,  .82f,  .77f,  .75f,  .92f,  .86f};
       s.tailCurveLength = .12f; s.tailSquareness = 5; s.tailLean = .2f;
       s.cabinTaper = .1f;
       s.darkTail = true;
     }},
    // High shoulders from the nose to the tail
    {"challengersrt", [](CarShape& s) {
       s.height = 1.42f;
       s.shoulder   = {.86f,  .95f,  .98f,  .97f,  1.08f, 1.02f};
       s.centerline = {.89f,  .99f,  1.05f, 1,     1.06f, 1.04f};
       s.plan       = {.95f,  .985f, .955f, .94f,  1,     .95f};
       s.cowl = .64f; s.header = .08f; s.roofEnd = -1.04f; s.deckStart = -1.66f;
     }},
    // Like the corvette, with slats over the rear glass
    {"z07", [](CarShape& s) {
       ReshapeCorvette(s);
       s.louvres = true;
     }},
    // A roof that falls to an upright tail
    {"daytonacoupe", [](CarShape& s) {
       s.length = 4.28f; s.width = 1.80f; s.height = 1.17f; s.wheelBase = 2.42f; s.frontOverhang = .90f;
       s.shoulder   = {.56f,  .81f,  .80f,  .79f,  .90f,  .90f};
       s.centerline = {.57f,  .76f,  .90f,  .86f,  .92f,  .93f};
       s.plan       = {.84f,  .985f, .94f,  .93f,  1,     .95f};
       s.noseCurveLength = .66f; s.noseSquareness = 2.3f; s.tailCurveLength = .10f; s.tailSquareness = 5; s.tailLean = .15f;
       s.cowl = .30f; s.header = -.14f; s.roofEnd = -.56f; s.deckStart = -1.74f; s.roofHalfWidth = .50f; s.pillar = .34f;
       s.cabinTaper = .08f;
       s.sillTrim = SillTrim::Pipe; s.darkTail = true;
     }},
    // A cabin far ahead, which narrows towards the tail
    {"fordGT", [](CarShape& s) {
       s.height = 1.19f;
       s.shoulder   = {.56f,  .86f,  .80f,  .76f,  .94f,  .84f};
       s.centerline = {.52f,  .68f,  .84f,  .82f,  .92f,  .84f};
       s.plan       = {.88f,  .985f, .92f,  .88f,  1,     .95f};
       s.tailCurveLength = .14f; s.tailSquareness = 5;
       s.cowl = 1.02f; s.header = .26f; s.roofEnd = -.30f; s.deckStart = -1.5f; s.roofHalfWidth = .42f; s.cabinTaper = .26f;
     }},
    // Lamps stand upright on the front wings, the back falls to the bumper
    {"ctr", [](CarShape& s) {
       s.length = 4.24f; s.width = 1.80f; s.height = 1.29f; s.wheelBase = 2.34f; s.frontOverhang = .92f;
       s.shoulder   = {.68f,  .82f,  .83f,  .85f,  .92f,  .80f};
       s.centerline = {.61f,  .69f,  .89f,  .87f,  .94f,  .82f};
       s.plan       = {.88f,  .97f,  .93f,  .93f,  1,     .88f};
       s.noseCurveLength = .46f; s.noseSquareness = 2.6f; s.tailCurveLength = .42f; s.tailSquareness = 2.8f; s.noseLean = .8f;
       s.cowl = .74f; s.header = .24f; s.roofEnd = -.42f; s.deckStart = -1.56f; s.roofHalfWidth = .53f; s.pillar = .26f;
       s.cabinTaper = .13f;
     }},
    // Humped bonnet, the driver sits over the rear wheels
    {"cerbera", [](CarShape& s) {
       s.shoulder   = {.56f,  .90f,  .92f,  .86f,  1,     .80f};
       s.centerline = {.60f,  .92f,  1.02f, .92f,  .95f,  .80f};
       s.noseCurveLength = .74f; s.noseSquareness = 2.2f; s.tailCurveLength = .5f; s.tailSquareness = 2.6f;
       s.cowl = .02f; s.header = -.42f; s.roofEnd = -.86f; s.deckStart = -1.34f; s.roofHalfWidth = .50f; s.cabinTaper = .12f;
     }},
    // One slope from the nose to the roof
    {"yambo", [](CarShape& s) {
       s.height = 1.09f;
       s.shoulder   = {.40f,  .76f,  .82f,  .86f,  1.02f, 1.05f};
       s.centerline = {.38f,  .62f,  .85f,  .87f,  .99f,  1.04f};
       s.noseCurveLength = .3f; s.noseSquareness = 5.5f; s.tailSquareness = 7; s.noseLean = .9f;
       s.cowl = 1.34f; s.header = .16f; s.roofEnd = -.62f; s.deckStart = -1.9f;
       s.louvres = true;
     }},
    // Round nose, and a cabin like a drop
    {"agera", [](CarShape& s) {
       s.noseCurveLength = .66f; s.noseSquareness = 2.4f;
       s.cowl = 1.16f; s.header = .18f; s.roofEnd = -.42f; s.pillar = .52f; s.cabinTaper = .18f;
     }},
    // Low roof, large rear wheels, broad shoulders at the rear
    {"vexlander", [](CarShape& s) {
       s.height = 1.24f;
       s.rearWheelScale = 1.07f;
       s.shoulder   = {.80f,  .93f,  .93f,  .90f,  1.06f, 1};
       s.centerline = {.82f,  .94f,  1,     .93f,  1,     1.01f};
       s.plan       = {.94f,  .985f, .935f, .915f, 1,     .95f};
       s.cowl = .46f; s.header = -.14f; s.roofEnd = -.98f; s.deckStart = -1.34f; s.pillar = .34f; s.buttressLength = .8f;
       s.overfender = .06f;
     }},
    // High arches beside a narrow cabin
    {"fenyr", [](CarShape& s) {
       s.shoulder   = {.54f,  .99f,  .84f,  .78f,  1.16f, .98f};
       s.centerline = {.50f,  .66f,  .86f,  .84f,  .98f,  .98f};
       s.plan       = {.86f,  .985f, .92f,  .90f,  1,     .92f};
       s.noseCurveLength = .74f; s.noseSquareness = 2.3f;
       s.roofHalfWidth = .44f; s.cabinTaper = .12f;
       s.louvres = true;
     }},
    // A cabin far ahead, with long blades beside the rear glass
    {"nemesis", [](CarShape& s) {
       s.shoulder   = {.50f,  .86f,  .82f,  .79f,  .93f,  .96f};
       s.plan       = {.90f,  .985f, .92f,  .89f,  1,     .96f};
       s.cowl = 1.30f; s.header = .46f; s.roofEnd = -.24f; s.deckStart = -1.2f; s.cabinTaper = .14f; s.buttressLength = 1.1f;
     }},
};

// clang-format on

}  // namespace

void ApplyKnownShape(const std::string& id, CarShape& shape) {
  const auto known = std::ranges::find_if(knownCars, [&](const KnownCar& car) { return id == car.id; });
  if (known != std::end(knownCars)) known->reshape(shape);
}

}  // namespace content
