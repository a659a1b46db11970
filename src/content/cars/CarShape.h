#pragma once
#include <array>
#include <cstdint>
#include <string>
#include "content/cars/CarMaker.h"

// The measures and features that distinguish one car from another.
namespace content {

// ---- looks of single features

// Cross-sections of the flank; SkinColumns.cpp describes them.
enum class SideLine { Round, Crisp, Modern, Wasp, Keel };

// Add new styles of lamps, tails and wings at the end, since random cars choose among the first styles (see CarTraits.cpp).
enum class LampStyle {
  Round,
  TwinRound,
  Square,
  Slant,   // two slanted lights on each side
  Blade,   // a long, narrow light
  Hook,    // an L-shaped light round a lens
  Slit,    // three small lights in a narrow slit
  Drop,    // two lenses in a housing like a drop
  Hidden,  // behind covers or the grille
  Raised,  // pop-up lamps
  Strip,   // one light across the whole nose
  Stack    // three lights above each other
};
enum class Tail {
  Rounds,   // two round lamps on each side
  Blocks,   // a block with two lights
  Bar,      // one light across the whole tail
  Blades,   // narrow, slanted lights
  Towers,   // upright lights at the corners
  Corners,  // L-shaped lights
  Rings,    // two rings of different size on each side
  Triple    // three upright bars on each side
};
enum class WingKind { None, Lip, Ducktail, Pedestal, Racing, Tall };

// Differences between wings of the same kind
enum class WingVariant {
  Plain,
  OtherFinish,  // carbon instead of paint, or the reverse
  Double,
  Deep,  // longer from front to back
  Bowed
};

enum class Grille { Bar, Mouth, Split, Smile, Slots, Oval, Fangs, None };
enum class NoseTrim { None, Splitter, Blades, Lamps };
enum class Bumper { None, Chrome, Black };

// What rises from the bonnet
enum class Dome {
  None,
  Long,    // one wide bulge
  Twin,    // two narrow bulges
  Shaker,  // an air scoop
  Blower,  // an engine that sticks out of the bonnet
  Tower    // an even higher engine
};

// Openings in the bonnet
enum class Vents { None, Slits, Louvres, Mouth };

// Trim above the side skirts
enum class SillTrim {
  None,
  Pipe,  // an exhaust
  Fin,
  Band,  // a strip of carbon
  Scoop
};

enum class Diffuser { Strip, Fins, Deep };
enum class ExhaustLayout { Twin, Quad, Middle, Large };

// Load of a truck
enum class Cargo {
  None,
  Box,
  Tank,
  Casemate  // an armoured body
};

// ---- the whole shape

// Lengths in metres; z is measured from the middle of the wheelbase, and grows towards the nose.
struct CarShape {
  // Size
  float length = 4.5f;
  float width = 1.9f;
  float height = 1.27f;
  float wheelBase = 2.66f;
  float frontOverhang = .94f;

  // Wheels
  float wheelRadius = .35f;
  float rearWheelScale = 1.0f;  // radius of the rear wheels, relative to the front wheels
  float tyreWidth = .28f;
  int extraAxles = 0;  // number of additional axles ahead of the rear axle
  RimFamily rim = RimFamily::FiveSpokes;
  Vector3 rimPaint{.40f, .41f, .44f};  // linear

  // Lower edge
  float sill = .17f;      // height of the flank's lower edge
  float chin = .15f;      // height of the nose's lower edge
  float tailChin = .33f;  // height of the tail's lower edge

  // The body's height and width are given at six places along the car. AtCowl: at the windscreen's foot
  enum Place : uint8_t { AtNose, AtFrontAxle, AtCowl, AtDoor, AtRearAxle, AtTail, Places };
  std::array<float, Places> shoulder{.66f, .80f, .86f, .88f, .93f, .90f};    // height of the flank's upper edge
  std::array<float, Places> centerline{.69f, .83f, .93f, .93f, .97f, .95f};  // height of the car's middle
  std::array<float, Places> plan{.93f, .985f, .97f, .955f, 1.0f, .94f};      // half width, relative to the widest place

  // The rounded ends, seen from above
  float noseCurveLength = .48f;
  float noseSquareness = 2.7f;  // 2: an ellipse; higher: boxier
  float tailCurveLength = .30f;
  float tailSquareness = 3.4f;
  float noseLean = 1.0f;  // how far the upper bumper leans back, relative to the usual
  float tailLean = 1.0f;  // the same for the tail

  // Cabin
  float cowl = .72f;         // z of the windscreen's lower edge
  float header = .02f;       // z of the windscreen's upper edge
  float roofEnd = -.78f;     // z of the rear glass's upper edge
  float deckStart = -1.62f;  // z of the rear glass's lower edge
  float glassInset = .11f;   // how far the glass's lower edge lies inside the car's side
  float roofHalfWidth = .56f;
  float pillar = .24f;          // fraction of the side glass that the rear pillar takes
  float roofDrop = .05f;        // how far the roof's end lies below its top
  float cabinTaper = 0;         // how much narrower the cabin is at its end, on each side
  float buttressLength = 0;     // length of the blades that run from the roof's end down to the tail
  bool splitGlass = true;       // a post divides the side windows
  bool splitRearGlass = false;  // a bar runs down the rear glass
  bool louvres = false;         // slats over the rear glass

  // Paint
  Vector3 paint{.62f, .016f, .012f};  // linear
  Finish roof = Finish::Paint;
  Finish bonnet = Finish::Paint;
  float darkBelow = 0;     // height up to which flanks, nose and tail are dark
  bool isNoseDark = true;  // whether darkBelow includes the nose

  // Flanks
  float flare = .012f;   // how far the arches stand out
  float overfender = 0;  // how far bolted-on arches stand out; 0: none
  SideLine side = SideLine::Modern;
  bool rubbingStrip = false;
  bool sideIntake = false;
  bool cladding = false;    // plastic edges round the arches
  bool chromeTrim = false;  // bright window frames, a bright line along the flank, white walls
  float skirt = .012f;      // how far side skirts stand out
  SillTrim sillTrim = SillTrim::None;

  // Front
  LampStyle lamp = LampStyle::Slant;
  Grille grille = Grille::Mouth;
  Bumper bumper = Bumper::None;  // kind of the bumpers at the nose and the tail
  float bumperHeight = .11f;
  bool rallyLamps = false;  // ahead of the grille
  NoseTrim noseTrim = NoseTrim::None;
  Dome dome = Dome::None;
  Vents vents = Vents::None;

  // Rear
  Tail tail = Tail::Blades;
  bool darkTail = false;  // a dark panel across the tail, round lamps and plate
  Diffuser diffuser = Diffuser::Strip;
  ExhaustLayout exhausts = ExhaustLayout::Twin;
  uint32_t plate = 0;  // random seed of the licence number

  // On top
  WingKind wing = WingKind::Lip;
  WingVariant wingVariant = WingVariant::Plain;
  bool wingOnCorners = false;  // the wing stands high on the car's corners, and is as wide as the car
  bool roofScoop = false;
  bool fin = false;           // an upright fin from the roof's end to the tail
  bool midEngine = false;     // no engine below the bonnet; the air intakes are ahead of the rear wheels
  float bed = 0;              // length of a pickup's open bed
  Cargo cargo = Cargo::None;  // stands on the deck behind the cab

  float MirrorZ() const { return cowl - .34f; }  // beside the driver, at the front of the door
  bool operator==(const CarShape&) const = default;
};

// Ids of vehicles that players have to take down begin with "td".
inline bool IsTarget(const std::string& id) { return id.starts_with("td"); }

// Returns the shape of a car with its original parts. tier: 1 to 5; the higher, the closer the car sits to the road
CarShape ShapeOf(const std::string& id, CarClass carClass, int tier);

}  // namespace content
