#pragma once

#include "content/cars/CarMaker.h"

// The measures that distinguish one car from another. Lengths in metres; z is measured from the middle of the wheelbase.
namespace content {
enum class SideLine { Round, Crisp, Modern, Wasp, Keel };
// Hidden lamps lie behind covers or the grille; raised ones are pop-up lamps.
enum class LampStyle { Round, TwinRound, Square, Slant, Blade, Hook, Slit, Drop, Hidden, Raised, Strip, Stack };
enum class Grille { Bar, Mouth, Split, Smile, Slots, Oval, Fangs, None };
enum class Tail { Rounds, Blocks, Bar, Blades, Towers, Corners, Rings, Triple };
enum class NoseTrim { None, Splitter, Blades, Lamps };
enum class Dome { None, Long, Twin, Shaker, Blower, Tower };  // what rises from the bonnet
enum class Vents { None, Slits, Louvres, Mouth };
enum class ExhaustLayout { Twin, Quad, Middle, Large };  // exhaust pipes
enum class Diffuser { Strip, Fins, Deep };
enum class SillTrim { None, Pipe, Fin, Band, Scoop };
enum class WingKind { None, Lip, Ducktail, Pedestal, Racing, Tall };
enum class WingVariant { Plain, OtherFinish, Double, Deep, Bowed };
enum class Cargo { None, Box, Tank, Casemate };
enum class Bumper { None, Chrome, Black };

struct CarShape {
  float length = 4.5f, width = 1.9f, height = 1.27f, wheelBase = 2.66f, frontOverhang = 0.94f;
  float wheelRadius = 0.35f, rearWheelScale = 1.0f, tyreWidth = 0.28f;
  float sill = 0.17f, chin = 0.15f, tailChin = 0.33f;  // lower edge of the flank, of the nose, of the tail

  // Heights at the nose, front axle, cowl, door, rear axle, tail: of the shoulder and of the car's centre line.
  std::array<float, 6> shoulder{0.66f, 0.80f, 0.86f, 0.88f, 0.93f, 0.90f};
  std::array<float, 6> centreline{0.69f, 0.83f, 0.93f, 0.93f, 0.97f, 0.95f};
  // Half width relative to the widest place, at the same places.
  std::array<float, 6> plan{0.93f, 0.985f, 0.97f, 0.955f, 1.0f, 0.94f};
  // Seen from above: how long the rounded ends are, and how boxy (2 is an ellipse).
  float noseCurveLength = 0.48f, noseSquareness = 2.7f, tailCurveLength = 0.30f, tailSquareness = 3.4f;
  float noseLean = 1.0f, tailLean = 1.0f;  // how far the upper bumpers lean back

  // z of the windscreen's lower and upper edge, of the roof's end, of the rear glass's lower edge.
  float cowl = 0.72f, header = 0.02f, roofEnd = -0.78f, deckStart = -1.62f;
  float glassInset = 0.11f, roofHalfWidth = 0.56f;  // glassInset: at the lower edge of the glass
  float pillar = 0.24f;                             // fraction of the side glass that the rear pillar takes
  float roofDrop = 0.05f;                           // how far the roof's end lies below its top
  float cabinTaper = 0;                             // how much narrower the cabin is at its end, on each side
  float buttressLength = 0;                         // length of the blades that run from the roof's end down to the tail
  bool splitGlass = true;                           // whether a post divides the side windows
  bool splitRearGlass = false, louvres = false;     // a bar down the rear glass, slats over it

  Finish roof = Finish::Paint, bonnet = Finish::Paint;
  float darkBelow = 0;     // height up to which flanks, nose and tail are dark
  bool isNoseDark = true;  // whether darkBelow includes the nose

  float flare = 0.012f, flareReach = 0.17f;  // how far the arches stand out, and over which distance they fade
  float overfender = 0;                      // how far bolted-on arches stand out; 0: none
  SideLine side = SideLine::Modern;
  LampStyle lamp = LampStyle::Slant;
  Grille grille = Grille::Mouth;
  Tail tail = Tail::Blades;
  WingKind wing = WingKind::Lip;
  WingVariant wingVariant = WingVariant::Plain;
  bool wingOnCorners = false;  // high, and as wide as the car
  bool rubbingStrip = false;   // along the flank
  Bumper bumper = Bumper::None;
  float bumperHeight = 0.11f;
  int rim = 0;  // family of its rims, see MakeRim
  ExhaustLayout exhausts = ExhaustLayout::Twin;
  bool midEngine = false, sideIntake = false, cladding = false;  // cladding: plastic edges round the arches
  bool rallyLamps = false;                                       // ahead of the grille
  Dome dome = Dome::None;
  Vents vents = Vents::None;
  bool darkTail = false;  // a dark panel across the tail, round lamps and plate
  NoseTrim noseTrim = NoseTrim::None;
  Diffuser diffuser = Diffuser::Strip;
  SillTrim sillTrim = SillTrim::None;
  bool chromeTrim = false;  // bright window frames, a bright line along the flank, white walls
  bool roofScoop = false, fin = false;
  float lip = 0.035f, skirt = 0.012f;  // how far the front lip and the side skirts stand out
  float bed = 0;                       // length of a pickup's open bed
  Cargo cargo = Cargo::None;           // stands on the deck behind the cab
  int extraAxles = 0;                  // ahead of the rear axle
  uint32_t plate = 0;                  // random seed of the licence number
  Vector3 rimPaint{0.40f, 0.41f, 0.44f};
  Vector3 paint{0.62f, 0.016f, 0.012f};

  bool operator==(const CarShape&) const = default;
};

CarShape ShapeOf(const std::string& id, CarClass carClass, int tier);
}  // namespace content
