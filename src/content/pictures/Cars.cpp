// Cars from the side, with the nose on the right: "car/muscle:D02030" is a red one.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::cars {
namespace {

// Decides what the bumpers, headlamps, door handles and tyres look like.
enum class Era { Fifties, Sixties, Modern };

// The shape of a car. Lengths are in units of 2 cm; y points down.
struct Body {
  Path outline;
  Path windows;
  float shoulderAtTail;  // y at which the shoulder line begins
  float shoulderAtNose;  // y at which the shoulder line ends
  float pillar;          // x of the pillar behind the door
  float door;            // x of the door's front edge
  float wheelRadius;
  float rearAxle;   // x
  float frontAxle;  // x
  Era era = Era::Modern;
  void (*paintAttachments)(Drawing&, Color paint) = nullptr;  // paints what stands out behind the outline, such as a wing
  void (*paintTrim)(Drawing&) = nullptr;                      // paints stripes and openings on the panels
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
  const Path stripe = Path::Polygon({{60, 57}, {160, 56}, {222, 55}, {222, 58}, {160, 60}, {60, 61}});
  d.Fill(stripe, colors::White.TimesAlpha(.88f));
}

void PaintChromeStrip(Drawing& d) {
  const Path strip = Path::Polygon({{6, 51}, {150, 50}, {226, 52}, {150, 53.5f}, {6, 55}});
  d.Fill(strip, chrome);
}

void PaintIntake(Drawing& d) {
  const Path intake = Path().Move(80, 52).Curve(95, 45, 109, 45).Curve(101, 53, 99, 62).Line(88, 62);
  d.Fill(intake, Color::Hex(0x0A0D11));
}

// ---- the bodies

// clang-format off
Body Muscle() {  // long bonnet, cabin set back
  return {
      .outline = Path()
          .Move(10, 69).Line(7, 57).Curve(5, 43, 12, 41)  // tail
          .Line(46, 38)                                   // boot
          .Curve(66, 22, 86, 18.5f)                       // rear window
          .Curve(100, 16.5f, 116, 18)                     // roof
          .Curve(128, 21, 147, 36.5f)                     // windscreen
          .Curve(196, 36.5f, 223, 41)                     // bonnet
          .Line(231, 45).Line(231, 60).Line(227, 69),     // nose
      .windows = Path().Move(62, 37).Curve(76, 25, 89, 22.5f).Line(114, 21.5f).Curve(123, 24, 137, 37),
      .shoulderAtTail = 46,
      .shoulderAtNose = 48,
      .pillar = 90,
      .door = 136,
      .wheelRadius = 16.5f,
      .rearAxle = 46,
      .frontAxle = 187,
      .era = Era::Sixties,
      .paintAttachments = PaintScoop,
      .paintTrim = PaintStripe,
  };
}

Body Import() {  // short ends, long roof
  return {
      .outline = Path()
          .Move(10, 69).Curve(4, 54, 9, 41).Line(15, 37)  // tail
          .Line(40, 35)                                   // boot
          .Curve(62, 17, 86, 15)                          // rear window
          .Curve(108, 13, 126, 17)                        // roof
          .Curve(142, 23, 162, 38)                        // windscreen
          .Curve(200, 41, 221, 48)                        // bonnet
          .Curve(231, 52, 231, 61).Line(228, 69),         // nose
      .windows = Path().Move(56, 35.5f).Curve(72, 21, 88, 19.5f).Line(122, 20).Curve(135, 25, 150, 38),
      .shoulderAtTail = 44,
      .shoulderAtNose = 52,
      .pillar = 94,
      .door = 148,
      .wheelRadius = 17.5f,
      .rearAxle = 45,
      .frontAxle = 187,
      .paintAttachments = PaintWing,
  };
}

Body Classic() {  // upright, with fins
  return {
      .outline = Path()
          .Move(9, 69).Line(5, 58).Line(4, 33)                   // tail
          .Curve(24, 34, 50, 37)                                 // fin
          .Curve(56, 15, 76, 12)                                 // rear window
          .Curve(98, 9, 118, 12)                                 // roof
          .Curve(131, 17, 144, 37)                               // windscreen
          .Line(212, 39)                                         // bonnet
          .Curve(229, 41, 231, 50).Line(232, 61).Line(228, 69),  // nose
      .windows = Path().Move(58, 37).Curve(63, 20, 78, 17).Line(115, 16.5f).Curve(126, 21, 135, 37),
      .shoulderAtTail = 47,
      .shoulderAtNose = 48,
      .pillar = 97,
      .door = 140,
      .wheelRadius = 16.5f,
      .rearAxle = 47,
      .frontAxle = 185,
      .era = Era::Fifties,
      .paintTrim = PaintChromeStrip,
  };
}

Body Hyper() {  // low, the cabin forward
  return {
      .outline = Path()
          .Move(9, 67).Line(8, 50).Curve(10, 42, 24, 40)  // tail
          .Line(64, 33)                                   // engine cover
          .Curve(92, 22, 118, 22)                         // rear window
          .Curve(146, 22, 168, 39)                        // windscreen
          .Curve(192, 35, 211, 46)                        // front wheel arch
          .Curve(227, 55, 232, 64).Line(227, 70),         // nose
      .windows = Path().Move(96, 38).Curve(104, 27, 121, 26).Curve(142, 26.5f, 163, 40.5f),
      .shoulderAtTail = 47,
      .shoulderAtNose = 56,
      .pillar = 103,
      .door = 158,
      .wheelRadius = 17,
      .rearAxle = 45,
      .frontAxle = 188,
      .paintAttachments = PaintLowWing,
      .paintTrim = PaintIntake,
  };
}
// clang-format on

// ---- the panels

// Returns y of the shoulder line in the car's middle. The line is bent upwards.
float MiddleOfShoulder(const Body& body) { return (body.shoulderAtTail + body.shoulderAtNose) / 2 - 3; }

void PaintShoulder(Drawing& d, const Body& body, Color paint) {
  constexpr float left = 0, middle = 118, right = 240;  // x; both ends are beyond the outline, which clips the line
  const float middleY = MiddleOfShoulder(body);
  const Path line = Path().Move(left, body.shoulderAtTail).Curve(middle, middleY - 2, right, body.shoulderAtNose);
  const Path panelsBelow = Path(line).Line(right, 90).Line(left, 90);
  const Path highlight =
      Path(line).Line(right, body.shoulderAtNose + 5).Curve(middle, middleY + 1.5f, left, body.shoulderAtTail + 5);
  d.Fill(panelsBelow, Paint::Down(paint.Shade(.08f), paint.Shade(.66f), middleY, 69));
  d.Fill(highlight, Paint::Down(paint.Lighter(.42f), paint.Lighter(.1f), middleY - 2, middleY + 5));
  d.Stroke(line, 1.2f, colors::White.TimesAlpha(.75f));  // the edge that catches the light
}

void PaintPanels(Drawing& d, const Body& body, Color paint) {
  const Color sky = Color::Hex(0xE4F4FF);
  const Path sill = Path::Rectangle(0, 65.5f, 236, 10);
  d.Fill(body.outline, Paint::Down(paint.Lighter(.34f), paint.Shade(.3f), 12, 70));
  d.Clip(body.outline);
  PaintShoulder(d, body, paint);
  d.Outline(body.outline, 2.4f, Paint::Down(sky.TimesAlpha(.95f), sky.TimesAlpha(0), 12, 46));  // the roof reflects the sky
  if (body.paintTrim) body.paintTrim(d);
  d.Fill(sill, Color::Hex(0x0B0E12));
  for (float x : {body.rearAxle, body.frontAxle}) {
    const Path wheelHouse = Path::Circle(x, ground - body.wheelRadius, body.wheelRadius + 2.6f);
    d.Fill(wheelHouse, Color::Hex(0x06080B));
  }
  d.Clip({});
}

// ---- details

// Paints the side windows, with the pillar and a reflection.
void PaintWindows(Drawing& d, const Body& body) {
  constexpr float top = 0, bottom = 60;  // y; beyond the windows, which clip both shapes
  const float x = body.pillar;
  const Path pillar = Path::Polygon({{x, top}, {x + 4.5f, top}, {x + 1, bottom}, {x - 5, bottom}});
  const Path reflection = Path::Polygon({{x + 26, top}, {x + 37, top}, {x + 15, bottom}, {x + 4, bottom}});
  d.Fill(body.windows, Paint::Down(Color::Hex(0x5F8199), Color::Hex(0x0C131A), 14, 38));
  d.Clip(body.windows);
  d.Fill(pillar, Color::Hex(0x0B0F14));
  d.Fill(reflection, colors::White.TimesAlpha(.16f));
  d.Clip({});
}

void PaintDoor(Drawing& d, const Body& body) {
  for (float x : {body.pillar - 2, body.door}) {
    const Path seam = Path::Polygon({{x, 39}, {x - 2.5f, 64}});
    d.Stroke(seam, 1, Color{0, 0, 0, .55f});
  }
  const Path handle = Path::Rectangle(body.pillar + 4, MiddleOfShoulder(body) + 6, 8, 2, /*radius=*/1);
  d.Fill(handle, body.era == Era::Fifties ? chrome : Color{0, 0, 0, .6f});
}

void PaintChromeBumpers(Drawing& d) {
  constexpr float frontX = 219, rearX = 4, y = 58;
  for (float x : {frontX, rearX}) {
    const Path bumper = Path::Rectangle(x, y, 14, 4.5f, /*radius=*/2);
    d.Fill(bumper, Paint::Down(chrome, chrome.Darker(.55f), y, y + 4));
  }
}

void PaintLamps(Drawing& d, const Body& body) {
  const float y = body.shoulderAtNose;
  const Path roundHeadlamp = Path::Ellipse(225, 50.5f, 3, 4);
  const Path slantedHeadlamp = Path::Polygon({{209, y - 4.5f}, {224, y}, {228, y + 4}, {214, y + 1}});
  const Path tailLamp = Path::Rectangle(7, body.shoulderAtTail + 1, 8, 4, /*radius=*/1);
  if (body.era == Era::Modern) d.Fill(slantedHeadlamp, Color::Hex(0xFFF6D0));
  else d.Fill(roundHeadlamp, Color::Hex(0xFFF3C4));
  d.Fill(tailLamp, Color::Hex(0xFF2438));
}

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
  d.Fill(Path::Circle(x, y, radius * .14f), Color::Hex(0x3C444D));  // the hub
}

// ---- the sprites

void PaintCar(Drawing& d, const Body& body, Color paint) {
  const Path shadow = Path::Ellipse(118, ground + 1, 110, 3);
  d.Fill(shadow, Color{0, 0, 0, .75f}, /*blur=*/3.5f);
  if (body.paintAttachments) body.paintAttachments(d, paint);
  PaintPanels(d, body, paint);
  PaintWindows(d, body);
  PaintDoor(d, body);
  if (body.era != Era::Modern) PaintChromeBumpers(d);
  PaintLamps(d, body);
  const Tyre tyre = body.era == Era::Fifties ? Tyre::Whitewall : Tyre::Black;
  for (float x : {body.rearAxle, body.frontAxle}) PaintWheel(d, x, body.wheelRadius, tyre);
}

Sprite Car(std::string_view kind, float /*number*/, Color color) {
  static constexpr std::pair<std::string_view, Body (*)()> bodies[] = {
      {"muscle", Muscle},
      {"import", Import},
      {"classic", Classic},
      {"hyper", Hyper},
  };
  const Color red = Color::Hex(0xD8262C);
  const Color paint = color.a > 0 ? color : red;  // red if the name has no colour
  for (const auto& [name, makeBody] : bodies)
    if (name == kind) return {.size = {236, 88}, .paint = [body = makeBody(), paint](Drawing& d) { PaintCar(d, body, paint); }};
  return {};
}

const SpriteFamily carFamily("car", &Car);

}  // namespace
}  // namespace content::cars
