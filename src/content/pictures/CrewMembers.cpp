// The looks of the crew that the player joins, and of its ally Vorlan.
#include <cmath>
#include "content/pictures/Characters.h"

using namespace engine;

namespace content::people {

// ---- Vorlan, the commander: grey and square, always with a headset

static void PaintHeadset(Drawing& d, Color c) {
  const Corners earphone = {{252, 178}, {274, 174}, {280, 222}, {256, 226}};
  const Corners arm = {{262, 224}, {244, 258}, {214, 268}};  // from the earphone to the mouth
  const Path microphone = Path::Circle(213, 268, 5.5f);
  const Corners padOnOtherSide = {{124, 158}, {138, 154}, {140, 184}, {126, 188}};
  const Corners headband = {{266, 178}, {272, 132}, {244, 99}, {194, 90}, {148, 107}, {129, 146}, {130, 160}};
  FillPolygon(d, earphone, Paint::Down(c.Lighter(.25f), c.Darker(.2f), 174, 226));
  DrawLine(d, arm, 4.5f, c);
  d.Fill(microphone, Hex(0x11161C));
  FillPolygon(d, padOnOtherSide, c);
  DrawLine(d, headband, 8, c.Lighter(.08f));
}

static void PaintVorlanFront(Drawing& d, const Person& person) {
  const Corners hair = {{136, 186}, {134, 146}, {152, 112}, {194, 98}, {240, 104}, {264, 134}, {266, 186}, {256, 150}, {214, 134},
      {160, 138}, {146, 154}};
  PaintHair(d, person, hair);
  const Corners scar = {{150, 222}, {160, 246}};
  DrawLine(d, scar, 4, Hex(0x8A4F3A));
  PaintHeadset(d, Hex(0x262D35));
}

const Person vorlan{.name = "Vorlan",
    .face = {.skin = Hex(0xC98F68),
        .hair = Hex(0x8E949C),
        .eyes = Hex(0x3E6A8A),
        .jaw = 58,
        .chin = 30,
        .nose = 16,
        .stubble = .5f,
        .age = 1},
    .cloth = Hex(0x4C5A3C),
    .trim = Hex(0x2C3327),
    .halfShoulderWidth = 184,
    .paintClothes = PaintVest,
    .paintFront = PaintVorlanFront,
    .shoulderDrop = -6,
    .browDrop = 5,
    .mouthLift = -1};

// ---- Wrenna, the racer: a bright asymmetric bob over a red jacket

static void PaintWrennaBehind(Drawing& d, const Person& person) {
  const Corners hair = {{122, 150}, {150, 92}, {206, 76}, {262, 100}, {282, 168}, {276, 236}, {256, 262}, {140, 302}, {108, 286}};
  PaintHair(d, person, hair);
}

static void PaintWrennaFront(Drawing& d, const Person& person) {
  const Corners hair = {{118, 292}, {112, 196}, {130, 124}, {176, 82}, {232, 84}, {268, 120}, {276, 172}, {250, 146}, {222, 124},
      {186, 146}, {152, 190}, {146, 250}};
  PaintHair(d, person, hair);
  const Corners lightStrand = {{176, 82}, {232, 84}, {222, 124}, {186, 146}, {160, 176}, {168, 120}};
  const Corners earring = {{268, 214}, {268, 236}};
  FillPolygon(d, lightStrand, person.face.hair.Lighter(.3f).TimesAlpha(.55f));
  DrawLine(d, earring, 4, Hex(0xFFDA00));
}

const Person wrenna{.name = "Wrenna",
    .face =
        {.skin = Hex(0xE9B48E), .hair = Hex(0x16B5A8), .eyes = Hex(0x1D7A6A), .jaw = 42, .chin = 17, .nose = 10, .isFine = true},
    .cloth = Hex(0xC22C38),
    .trim = Hex(0x1B1F27),
    .halfShoulderWidth = 150,
    .paintClothes = PaintJacket,
    .paintFront = PaintWrennaFront,
    .paintBehind = PaintWrennaBehind,
    .browDrop = 1,
    .mouthLift = 5};

// ---- Bastro, the mechanic: a cloud of hair held by goggles

static void PaintBastroBehind(Drawing& d, const Person& person) {
  for (Vector2 center : {Vector2(128, 156), {140, 108}, {182, 78}, {232, 80}, {270, 112}, {278, 160}, {200, 110}}) {
    const Path tuft = Path::Circle(center.x, center.y, 46);
    d.Fill(tuft, LitPaint(person.face.hair));
  }

  constexpr int curls = 60;
  constexpr float goldenAngle = 2.4f;  // radians from one curl to the next; this angle spreads the curls evenly
  constexpr Vector2 middle{203, 122};
  for (int i = 0; i < curls; ++i) {
    const float angle = goldenAngle * float(i), distance = 11.4f * std::sqrt(float(i));
    const Vector2 center = middle + distance * Vector2(std::cos(angle), .82f * std::sin(angle));
    const Path curl = Path::Arc(center.x, center.y, 8, 250, 430);
    const float light = .34f - center.x * .001f;  // brighter on the left, where the light comes from
    d.Stroke(curl, /*thickness=*/3.5f, person.face.hair.Lighter(light).TimesAlpha(.75f));
  }
}

// Paints dungarees.
static void PaintBastroClothes(Drawing& d, const Person& person) {
  const Corners bib = {{134, 404}, {266, 404}, {280, 500}, {120, 500}};
  FillPolygon(d, bib, ClothPaint(person.trim));
  for (float x : {126.f, 248.f}) {
    const Corners strap = {{x, 344}, {x + 24, 334}, {x + 24, 414}, {x, 414}};
    const Path button = Path::Circle(x + 12, 412, 7);
    FillPolygon(d, strap, person.trim.Darker(.12f));
    d.Fill(button, Hex(0xD9DEE4));
  }
}

// Paints goggles that are pushed up.
static void PaintGoggles(Drawing& d) {
  constexpr float gogglesY = 124, rimRadius = 23, glassRadius = 16;
  const Color rubber = Hex(0x3B3F46);
  const Corners strap = {{126, gogglesY + 14}, {200, gogglesY - 2}, {276, gogglesY + 14}};
  DrawLine(d, strap, 12, rubber);
  for (float x : {172.f, 226.f}) {
    const Path rim = Path::Circle(x, gogglesY, rimRadius), glass = Path::Circle(x, gogglesY, glassRadius);
    d.Fill(rim, rubber);
    d.Fill(glass, Paint::Down(Hex(0xFFE27A), Hex(0xE58A1F), gogglesY - glassRadius, gogglesY + glassRadius));
  }
}

static void PaintBastroFront(Drawing& d, const Person& person) {
  const Corners hairline = {{136, 176}, {142, 146}, {178, 130}, {226, 130}, {260, 146}, {266, 178}, {240, 152}, {160, 152}};
  FillPolygon(d, hairline, person.face.hair);
  PaintGoggles(d);
}

const Person bastro{.name = "Bastro",
    .face =
        {.skin = Hex(0x7A4A30), .hair = Hex(0x1E1714), .eyes = Hex(0x2B1A12), .jaw = 48, .chin = 24, .nose = 18, .stubble = .35f},
    .cloth = Hex(0xE9E3D6),
    .trim = Hex(0xE07B27),
    .halfShoulderWidth = 160,
    .paintClothes = PaintBastroClothes,
    .paintFront = PaintBastroFront,
    .paintBehind = PaintBastroBehind,
    .browDrop = -2,
    .mouthLift = 4};

// ---- glasses, which Dravin and Ivarde wear

enum class Lenses { Round, Angular };
static void PaintGlasses(Drawing& d, Color lens, Color frame, Lenses lenses) {
  using faces::leftEyeX, faces::rightEyeX, faces::eyeY;
  constexpr float thickness = 5;  // of the frame
  for (float x : {leftEyeX, rightEyeX}) {
    const Path round = Path::Circle(x, eyeY - 2, 23);
    const Path angular = Path::Polygon({{x - 25, eyeY - 16}, {x + 25, eyeY - 16}, {x + 19, eyeY + 12}, {x - 15, eyeY + 14}});
    const Path& glass = lenses == Lenses::Round ? round : angular;
    d.Fill(glass, Paint::Down(lens.Lighter(.25f), lens, eyeY - 22, eyeY + 16));
    d.Outline(glass, thickness, frame);
  }
  const Corners bridge = {{leftEyeX + 23, eyeY - 6}, {rightEyeX - 22, eyeY - 6}};
  const Corners sidePiece = {{rightEyeX + 24, eyeY - 8}, {rightEyeX + 44, eyeY - 4}};
  DrawLine(d, bridge, thickness, frame);
  DrawLine(d, sidePiece, thickness, frame);
}

// ---- Dravin, the wild card: blond spikes, dark glasses and a loud shirt

static void PaintDravinClothes(Drawing& d, const Person& person) {
  for (int i = 0; i < 9; ++i) {
    const float x = 64 + float(i * 37 % 280), y = 400 + float(i * 53 % 90);  // scatters the flowers, always in the same places
    const Path flower = Path::Star(x, y, /*radius=*/15, /*innerRadius=*/6);
    d.Fill(flower, person.trim.TimesAlpha(.9f));
  }
  const Corners openCollar = {{158, 312}, {242, 312}, {200, 412}};
  FillPolygon(d, openCollar, LitPaint(person.face.skin));
  PaintLapels(d, person.cloth);
}

static void PaintDravinFront(Drawing& d, const Person& person) {
  const Corners hair = {{134, 184}, {118, 120}, {146, 128}, {136, 74}, {172, 100}, {186, 48}, {208, 92}, {244, 56}, {246, 106},
      {284, 96}, {266, 142}, {268, 184}, {250, 148}, {200, 138}, {150, 150}};
  PaintHair(d, person, hair);
  PaintGlasses(d, Hex(0x171A22), Hex(0x0C0E13), Lenses::Angular);
}

const Person dravin{.name = "Dravin",
    .face =
        {.skin = Hex(0xD9A072), .hair = Hex(0xF2C84B), .eyes = Hex(0x3B2A1A), .jaw = 50, .chin = 28, .chinY = 304, .stubble = .25f},
    .cloth = Hex(0x2BACFF),
    .trim = Hex(0xFFDA00),
    .halfShoulderWidth = 164,
    .paintClothes = PaintDravinClothes,
    .paintFront = PaintDravinFront,
    .browDrop = 3,
    .mouthLift = 7};

// ---- Ivarde, the hacker: a hood, and the light of a screen in her glasses

static void PaintIvardeBehind(Drawing& d, const Person& person) {
  const Corners hood = {{96, 372}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {304, 372}, {200, 420}};
  FillPolygon(d, hood, ClothPaint(person.cloth));
}

static void PaintIvardeFront(Drawing& d, const Person& person) {
  const Corners hair = {
      {130, 262}, {124, 166}, {150, 98}, {226, 92}, {276, 150}, {270, 250}, {254, 190}, {222, 138}, {168, 168}, {146, 200}};
  PaintHair(d, person, hair);
  const Corners edgeOfHood = {{96, 330}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {300, 330}, {272, 300},
      {276, 190}, {250, 122}, {200, 98}, {150, 122}, {126, 190}, {130, 300}};
  FillPolygon(d, edgeOfHood, ClothPaint(person.cloth));
  PaintGlasses(d, Hex(0x39E0D0).TimesAlpha(.55f), Hex(0x1B1F2B), Lenses::Round);
}

const Person ivarde{.name = "Ivarde",
    .face = {.skin = Hex(0xF0C7A6),
        .hair = Hex(0x6B3FA0),
        .eyes = Hex(0x1F8C84),
        .jaw = 40,
        .chin = 15,
        .chinY = 296,
        .nose = 9,
        .isFine = true},
    .cloth = Hex(0x3A2B5E),
    .trim = Hex(0x39E0D0),
    .halfShoulderWidth = 146,
    .paintClothes = PaintHoodie,
    .paintFront = PaintIvardeFront,
    .paintBehind = PaintIvardeBehind,
    .shoulderDrop = 8};

}  // namespace content::people
