// Cars from the side. "car/muscle:D02030" is a red one.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::cars {
namespace {

// A kind of car from the side, with its nose on the right. Lengths are in units of 2 cm; y points down.
struct Body {
  Path outline;
  Path glass;
  float shoulderAtTail, shoulderAtNose;  // y of the shoulder line's ends
  float pillar;                          // x of the pillar behind the door
  float door;                            // x of the door's front edge
  float wheelRadius;
  float rearAxle;   // x
  float frontAxle;  // x

  void (*paintAttachments)(Drawing&, Color paint) = nullptr;  // paints what stands out behind the outline, such as a wing
  void (*paintTrim)(Drawing&) = nullptr;                      // paints stripes and openings on the panels
  bool hasOldFront = false;                                   // chrome bumpers and round lamps
  bool hasOldTrim = false;                                    // white walls and a chrome handle
};

constexpr float ground = 80;  // y
const Color chrome = Color::Hex(0xDDE5EC);

// ---- attachments and trim

void PaintScoop(Drawing& d, Color paint) {
  const Path scoop = Path::Polygon({{154, 38}, {161, 33}, {181, 33}, {184, 38}});
  d.Fill(scoop, Paint::Across(paint.Lighter(.15f), paint.Shade(.5f), 170, 182));
}

void PaintWing(Drawing& d, Color paint) {
  const Path strut = Path::Polygon({{19, 24}, {23, 24}, {29, 38}, {24, 38}});
  const Path wing = Path::Polygon({{3, 20}, {40, 23}, {40, 27}, {4, 25.5f}});
  d.Fill(strut, paint.Shade(.55f));
  d.Fill(wing, Paint::Down(paint.Lighter(.2f), paint.Shade(.3f), 20, 27));
}

void PaintLowWing(Drawing& d, Color paint) {
  const Path strut = Path::Polygon({{22, 32}, {27, 32}, {31, 41}, {25, 41}});
  const Path wing = Path::Polygon({{4, 28}, {38, 30}, {38, 33}, {5, 33.5f}});
  d.Fill(strut, Color::Hex(0x14181D));
  d.Fill(wing, Paint::Down(paint, paint.Shade(.4f), 28, 33));
}

void PaintStripe(Drawing& d) {
  d.Fill(Path::Polygon({{60, 57}, {160, 56}, {222, 55}, {222, 58}, {160, 60}, {60, 61}}), colors::White.Alpha(.88f));
}

void PaintChromeStrip(Drawing& d) { d.Fill(Path().Move(6, 51).Line(150, 50).Line(226, 52).Line(150, 53.5f).Line(6, 55), chrome); }
void PaintIntake(Drawing& d) {
  d.Fill(Path().Move(80, 52).Curve(95, 45, 109, 45).Curve(101, 53, 99, 62).Line(88, 62), Color::Hex(0x0A0D11));
}

// ---- the bodies; each outline runs from the tail over the roof to the nose

Body Muscle() {  // long bonnet, cabin set back
  Path outline, glass;
  outline.Move(10, 69)
      .Line(7, 57)
      .Curve(5, 43, 12, 41)
      .Line(46, 38)
      .Curve(66, 22, 86, 18.5f)
      .Curve(100, 16.5f, 116, 18)
      .Curve(128, 21, 147, 36.5f)
      .Curve(196, 36.5f, 223, 41)
      .Line(231, 45)
      .Line(231, 60)
      .Line(227, 69);
  glass.Move(62, 37).Curve(76, 25, 89, 22.5f).Line(114, 21.5f).Curve(123, 24, 137, 37);
  return {.outline = outline,
      .glass = glass,
      .shoulderAtTail = 46,
      .shoulderAtNose = 48,
      .pillar = 90,
      .door = 136,
      .wheelRadius = 16.5f,
      .rearAxle = 46,
      .frontAxle = 187,
      .paintAttachments = PaintScoop,
      .paintTrim = PaintStripe,
      .hasOldFront = true};
}

Body Import() {  // short ends, long roof
  Path outline, glass;
  outline.Move(10, 69).Curve(4, 54, 9, 41).Line(15, 37).Line(40, 35).Curve(62, 17, 86, 15);
  outline.Curve(108, 13, 126, 17).Curve(142, 23, 162, 38).Curve(200, 41, 221, 48).Curve(231, 52, 231, 61).Line(228, 69);
  glass.Move(56, 35.5f).Curve(72, 21, 88, 19.5f).Line(122, 20).Curve(135, 25, 150, 38);
  return {.outline = outline,
      .glass = glass,
      .shoulderAtTail = 44,
      .shoulderAtNose = 52,
      .pillar = 94,
      .door = 148,
      .wheelRadius = 17.5f,
      .rearAxle = 45,
      .frontAxle = 187,
      .paintAttachments = PaintWing};
}

Body Classic() {  // upright, with fins
  Path outline, glass;
  outline.Move(9, 69).Line(5, 58).Line(4, 33).Curve(24, 34, 50, 37).Curve(56, 15, 76, 12);
  outline.Curve(98, 9, 118, 12).Curve(131, 17, 144, 37).Line(212, 39).Curve(229, 41, 231, 50).Line(232, 61).Line(228, 69);
  glass.Move(58, 37).Curve(63, 20, 78, 17).Line(115, 16.5f).Curve(126, 21, 135, 37);
  return {.outline = outline,
      .glass = glass,
      .shoulderAtTail = 47,
      .shoulderAtNose = 48,
      .pillar = 97,
      .door = 140,
      .wheelRadius = 16.5f,
      .rearAxle = 47,
      .frontAxle = 185,
      .paintTrim = PaintChromeStrip,
      .hasOldFront = true,
      .hasOldTrim = true};
}

Body Hyper() {  // low, the cabin forward
  Path outline, glass;
  outline.Move(9, 67).Line(8, 50).Curve(10, 42, 24, 40).Line(64, 33).Curve(92, 22, 118, 22);
  outline.Curve(146, 22, 168, 39).Curve(192, 35, 211, 46).Curve(227, 55, 232, 64).Line(227, 70);
  glass.Move(96, 38).Curve(104, 27, 121, 26).Curve(142, 26.5f, 163, 40.5f);
  return {.outline = outline,
      .glass = glass,
      .shoulderAtTail = 47,
      .shoulderAtNose = 56,
      .pillar = 103,
      .door = 158,
      .wheelRadius = 17,
      .rearAxle = 45,
      .frontAxle = 188,
      .paintAttachments = PaintLowWing,
      .paintTrim = PaintIntake};
}

// ---- painting

enum class Tyre { Black, Whitewall };
void PaintWheel(Drawing& d, float x, float radius, Tyre tyre) {
  constexpr int spokes = 5;
  constexpr float spokeAngle = 1.2566f;  // radians; a fifth of a turn
  const float y = ground - radius;
  d.Fill(Path::Circle(x, y, radius), Color::Hex(0x15181D));
  if (tyre == Tyre::Whitewall) d.Outline(Path::Circle(x, y, radius * .8f), radius * .12f, Color::Hex(0xF2EFE6));
  d.Fill(Path::Circle(x, y, radius * .69f), Paint::Down(Color::Hex(0xF1F5F8), Color::Hex(0x68727D), y - radius, y + radius));
  d.Fill(Path::Circle(x, y, radius * .57f), Color::Hex(0x1D2228));
  for (int i = 0; i < spokes; ++i) {
    const float angle = float(i) * spokeAngle;
    const Path spoke = Path::Polygon({{x, y}, {x + std::sin(angle) * radius * .6f, y - std::cos(angle) * radius * .6f}});
    d.Stroke(spoke, radius * .19f, Color::Hex(0xC9D2DA));
  }
  d.Fill(Path::Circle(x, y, radius * .14f), Color::Hex(0x3C444D));
}

// Returns y of the shoulder line in the car's middle. The line is bent upwards.
float MiddleOfShoulder(const Body& body) { return (body.shoulderAtTail + body.shoulderAtNose) / 2 - 3; }

// Paints the car's panels, with a bright shoulder line, and dark holes for the wheels.
void PaintPanels(Drawing& d, const Body& body, Color paint) {
  const float middle = MiddleOfShoulder(body);
  const Path shoulderLine = Path().Move(0, body.shoulderAtTail).Curve(118, middle - 2, 240, body.shoulderAtNose);
  const Path belowShoulder = Path(shoulderLine).Line(240, 90).Line(0, 90);
  const Path highlight =
      Path(shoulderLine).Line(240, body.shoulderAtNose + 5).Curve(118, middle + 1.5f, 0, body.shoulderAtTail + 5);
  d.Fill(body.outline, Paint::Down(paint.Lighter(.34f), paint.Shade(.3f), 12, 70));
  d.Clip(body.outline);
  d.Fill(belowShoulder, Paint::Down(paint.Shade(.08f), paint.Shade(.66f), middle, 69));
  d.Fill(highlight, Paint::Down(paint.Lighter(.42f), paint.Lighter(.1f), middle - 2, middle + 5));
  d.Stroke(shoulderLine, 1.2f, colors::White.Alpha(.75f));  // the edge that catches the light
  d.Outline(body.outline, 2.4f, Paint::Down(Color::Hex(0xE4F4FF, .95f), Color::Hex(0xE4F4FF, 0), 12, 46));  // reflects the sky
  if (body.paintTrim) body.paintTrim(d);
  d.Fill(Path::Rectangle(0, 65.5f, 236, 10), Color::Hex(0x0B0E12));  // the sill
  for (float x : {body.rearAxle, body.frontAxle})
    d.Fill(Path::Circle(x, ground - body.wheelRadius, body.wheelRadius + 2.6f), Color::Hex(0x06080B));
  d.Clip({});
}

// Paints the side windows, with the pillar and a reflection.
void PaintWindows(Drawing& d, const Body& body) {
  const float pillar = body.pillar;
  d.Fill(body.glass, Paint::Down(Color::Hex(0x5F8199), Color::Hex(0x0C131A), 14, 38));
  d.Clip(body.glass);
  const Path pillarShape = Path::Polygon({{pillar, 0}, {pillar + 4.5f, 0}, {pillar + 1, 60}, {pillar - 5, 60}});
  const Path reflection = Path::Polygon({{pillar + 26, 0}, {pillar + 37, 0}, {pillar + 15, 60}, {pillar + 4, 60}});
  d.Fill(pillarShape, Color::Hex(0x0B0F14));
  d.Fill(reflection, colors::White.Alpha(.16f));
  d.Clip({});
}

void PaintDoor(Drawing& d, const Body& body) {
  for (float x : {body.pillar - 2, body.door}) {
    const Path seam = Path::Polygon({{x, 39}, {x - 2.5f, 64}});
    d.Stroke(seam, 1, Color{0, 0, 0, .55f});
  }
  const Path handle = Path::Rectangle(body.pillar + 4, MiddleOfShoulder(body) + 6, 8, 2, 1);
  d.Fill(handle, body.hasOldTrim ? chrome : Color{0, 0, 0, .6f});
}

void PaintChromeBumpers(Drawing& d) {
  constexpr float frontX = 219, rearX = 4, y = 58;
  for (float x : {frontX, rearX}) {
    const Path bumper = Path::Rectangle(x, y, 14, 4.5f, 2);
    d.Fill(bumper, Paint::Down(chrome, chrome.Darker(.55f), y, y + 4));
  }
}

void PaintLamps(Drawing& d, const Body& body) {
  const float y = body.shoulderAtNose;
  const Path roundHeadlamp = Path::Ellipse(225, 50.5f, 3, 4);
  const Path slantedHeadlamp = Path::Polygon({{209, y - 4.5f}, {224, y}, {228, y + 4}, {214, y + 1}});
  const Path tailLamp = Path::Rectangle(7, body.shoulderAtTail + 1, 8, 4, 1);
  if (body.hasOldFront) d.Fill(roundHeadlamp, Color::Hex(0xFFF3C4));
  else d.Fill(slantedHeadlamp, Color::Hex(0xFFF6D0));
  d.Fill(tailLamp, Color::Hex(0xFF2438));
}

void PaintCar(Drawing& d, const Body& body, Color paint) {
  const Path shadow = Path::Ellipse(118, ground + 1, 110, 3);
  d.Fill(shadow, Color{0, 0, 0, .75f}, /*blur=*/3.5f);
  if (body.paintAttachments) body.paintAttachments(d, paint);
  PaintPanels(d, body, paint);
  PaintWindows(d, body);
  PaintDoor(d, body);
  if (body.hasOldFront) PaintChromeBumpers(d);
  PaintLamps(d, body);
  for (float x : {body.rearAxle, body.frontAxle})
    PaintWheel(d, x, body.wheelRadius, body.hasOldTrim ? Tyre::Whitewall : Tyre::Black);
}

Sprite Car(std::string_view kind, float, Color paint) {
  static const std::pair<std::string_view, Body (*)()> bodies[] = {
      {"muscle", Muscle}, {"import", Import}, {"classic", Classic}, {"hyper", Hyper}};
  const Color red = Color::Hex(0xD8262C), color = paint.a > 0 ? paint : red;  // red if the name has no colour
  for (const auto& [name, body] : bodies)
    if (name == kind) return {.size = {236, 88}, .paint = [=, shape = body()](Drawing& d) { PaintCar(d, shape, color); }};
  return {};
}

const SpriteFamily carFamily("car", &Car);

}  // namespace
}  // namespace content::cars
