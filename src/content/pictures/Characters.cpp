// The looks of the characters of the story: hair, hats, and other features by which players recognise them. To add a character, add
// it to `people` at the end, too. Coordinates are those of a picture of 400 by 500; see Person.
#include <algorithm>
#include <cmath>
#include "content/pictures/Clothes.h"

using namespace engine;

namespace content::people {
namespace {

void PaintHair(Drawing& d, const Person& person, Corners corners, Vector2 parting = faces::usualParting) {
  faces::PaintHair(d, Path::Polygon(corners), person.face.hair, parting);
}

void PaintShortHair(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{134, 196}, {130, 146}, {150, 108}, {192, 92}, {238, 98}, {266, 130}, {268, 196}, {258, 168}, {246, 144}, {206, 136},
          {164, 142}, {146, 164}});
}

enum class Lenses { Round, Angular };
void PaintGlasses(Drawing& d, Color lens, Color frame, Lenses lenses) {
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

void PaintHeadset(Drawing& d, Color c) {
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

// The commander: grey, square, always with a headset
void PaintVorlanFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{136, 186}, {134, 146}, {152, 112}, {194, 98}, {240, 104}, {264, 134}, {266, 186}, {256, 150}, {214, 134}, {160, 138},
          {146, 154}});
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

// The racer: a bright asymmetric bob over a red jacket
void PaintWrennaBehind(Drawing& d, const Person& person) {
  PaintHair(d, person, {{122, 150}, {150, 92}, {206, 76}, {262, 100}, {282, 168}, {276, 236}, {256, 262}, {140, 302}, {108, 286}});
}

void PaintWrennaFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{118, 292}, {112, 196}, {130, 124}, {176, 82}, {232, 84}, {268, 120}, {276, 172}, {250, 146}, {222, 124}, {186, 146},
          {152, 190}, {146, 250}});
  const Corners lightStrand = {{176, 82}, {232, 84}, {222, 124}, {186, 146}, {160, 176}, {168, 120}};
  const Corners earring = {{268, 214}, {268, 236}};
  FillPolygon(d, lightStrand, person.face.hair.Lighter(.3f).Alpha(.55f));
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

// The mechanic: a cloud of hair held by goggles
void PaintBastroBehind(Drawing& d, const Person& person) {
  for (Vector2 center : {Vector2(128, 156), {140, 108}, {182, 78}, {232, 80}, {270, 112}, {278, 160}, {200, 110}})
    d.Fill(Path::Circle(center.x, center.y, 46), LitPaint(person.face.hair));

  // Curls, which the golden angle spreads evenly
  constexpr int curls = 60;
  constexpr float goldenAngle = 2.4f;
  constexpr Vector2 middle{203, 122};
  for (int i = 0; i < curls; ++i) {
    const float angle = goldenAngle * float(i), radius = 11.4f * std::sqrt(float(i));
    const Vector2 center = middle + radius * Vector2(std::cos(angle), .82f * std::sin(angle));
    d.Stroke(Path::Arc(center.x, center.y, 8, 250, 430), 3.5f, person.face.hair.Lighter(.34f - center.x * .001f).Alpha(.75f));
  }
}

// Dungarees: a bib, straps and buttons
void PaintBastroClothes(Drawing& d, const Person& person) {
  const Corners bib = {{134, 404}, {266, 404}, {280, 500}, {120, 500}};
  FillPolygon(d, bib, ClothPaint(person.trim));
  for (float x : {126.f, 248.f}) {
    const Corners strap = {{x, 344}, {x + 24, 334}, {x + 24, 414}, {x, 414}};
    const Path button = Path::Circle(x + 12, 412, 7);
    FillPolygon(d, strap, person.trim.Darker(.12f));
    d.Fill(button, Hex(0xD9DEE4));
  }
}

void PaintBastroFront(Drawing& d, const Person& person) {
  const Corners hairline = {{136, 176}, {142, 146}, {178, 130}, {226, 130}, {260, 146}, {266, 178}, {240, 152}, {160, 152}};
  FillPolygon(d, hairline, person.face.hair);

  // The goggles, pushed up
  constexpr float gogglesY = 124, rimRadius = 23, glassRadius = 16;
  const Color rubber = Hex(0x3B3F46);
  const Corners strap = {{126, gogglesY + 14}, {200, gogglesY - 2}, {276, gogglesY + 14}};
  DrawLine(d, strap, 12, rubber);
  for (float x : {172.f, 226.f}) {
    d.Fill(Path::Circle(x, gogglesY, rimRadius), rubber);
    d.Fill(Path::Circle(x, gogglesY, glassRadius),
        Paint::Down(Hex(0xFFE27A), Hex(0xE58A1F), gogglesY - glassRadius, gogglesY + glassRadius));
  }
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

// The wild card: blond spikes, dark glasses, loud shirt
void PaintDravinClothes(Drawing& d, const Person& person) {
  // Flowers, scattered over the shirt by the remainders
  for (int i = 0; i < 9; ++i) {
    const float x = 64 + float(i * 37 % 280), y = 400 + float(i * 53 % 90);
    d.Fill(Path::Star(x, y, /*radius=*/15, /*innerRadius=*/6), person.trim.Alpha(.9f));
  }
  const Corners openCollar = {{158, 312}, {242, 312}, {200, 412}};
  FillPolygon(d, openCollar, LitPaint(person.face.skin));
  PaintLapels(d, person.cloth);
}

void PaintDravinFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{134, 184}, {118, 120}, {146, 128}, {136, 74}, {172, 100}, {186, 48}, {208, 92}, {244, 56}, {246, 106}, {284, 96},
          {266, 142}, {268, 184}, {250, 148}, {200, 138}, {150, 150}});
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

// The hacker: a hood, and a screen's light in her glasses
void PaintIvardeBehind(Drawing& d, const Person& person) {
  const Corners hood = {{96, 372}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {304, 372}, {200, 420}};
  FillPolygon(d, hood, ClothPaint(person.cloth));
}

void PaintIvardeFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{130, 262}, {124, 166}, {150, 98}, {226, 92}, {276, 150}, {270, 250}, {254, 190}, {222, 138}, {168, 168}, {146, 200}});
  const Corners edgeOfHood = {{96, 330}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {300, 330}, {272, 300},
      {276, 190}, {250, 122}, {200, 98}, {150, 122}, {126, 190}, {130, 300}};
  FillPolygon(d, edgeOfHood, ClothPaint(person.cloth));
  PaintGlasses(d, Hex(0x39E0D0).Alpha(.55f), Hex(0x1B1F2B), Lenses::Round);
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

// The agent: hair drawn back tightly
void PaintSelvaneBehind(Drawing& d, const Person& person) {
  PaintHair(d, person, {{228, 92}, {274, 66}, {306, 120}, {300, 250}, {278, 316}, {272, 180}});
}

void PaintSelvaneFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{138, 184}, {136, 140}, {158, 104}, {204, 90}, {246, 104}, {264, 144}, {264, 190}, {250, 152}, {204, 122}, {156, 150}});
  const Corners earpiece = {{262, 206}, {264, 222}};
  DrawLine(d, earpiece, 7, person.trim);
}

const Person selvane{.name = "Selvane",
    .face = {.skin = Hex(0xD8A888),
        .hair = Hex(0x14161C),
        .eyes = Hex(0x6E8296),
        .jaw = 39,
        .chin = 14,
        .chinY = 303,
        .nose = 11,
        .isFine = true},
    .cloth = Hex(0x232A36),
    .trim = Hex(0x8FA3BC),
    .halfShoulderWidth = 143,
    .paintClothes = PaintHighCollar,
    .paintFront = PaintSelvaneFront,
    .paintBehind = PaintSelvaneBehind,
    .shoulderDrop = 6,
    .browDrop = 4,
    .mouthLift = -1};

// The assassin: only his eyes show
void PaintDreskFront(Drawing& d, const Person& person) {
  const Corners hood = {{134, 186}, {130, 140}, {152, 102}, {200, 88}, {248, 102}, {270, 140}, {268, 186}, {240, 170}, {160, 170}};
  const Corners mask = {{138, 214}, {200, 226}, {264, 214}, {258, 272}, {228, 304}, {172, 304}, {142, 272}};
  const Corners upperStripe = {{160, 262}, {186, 270}}, lowerStripe = {{160, 274}, {182, 281}};  // on the mask
  FillPolygon(d, hood, LitPaint(Hex(0x23272D)));
  FillPolygon(d, mask, LitPaint(Hex(0x23272D)));
  for (const Corners& stripe : {upperStripe, lowerStripe}) DrawLine(d, stripe, 4, person.trim);
}

const Person dresk{.name = "Dresk",
    .face = {.skin = Hex(0xB98262), .hair = Hex(0x15171B), .eyes = Hex(0xA9B6C2), .jaw = 54},
    .cloth = Hex(0x1D2024),
    .trim = Hex(0xF40446),
    .halfShoulderWidth = 152,
    .paintClothes = PaintHighCollar,
    .paintFront = PaintDreskFront,
    .shoulderDrop = 6,
    .browDrop = 6};

// The tuner: a hat, a thin moustache, gold
void PaintSarnovalClothes(Drawing& d, const Person& person) {
  PaintJacket(d, person);
  const Path chain = Path().Move(160, 326).Curve(200, 430, 240, 326);
  d.Stroke(chain, 7, Hex(0xFFC83A));
}

void PaintSarnovalFront(Drawing& d, const Person& person) {
  PaintShortHair(d, person);
  const Corners hat = {{140, 146}, {148, 78}, {178, 64}, {202, 74}, {232, 62}, {254, 80}, {262, 146}};
  const Corners band = {{140, 130}, {262, 130}, {264, 148}, {138, 148}};
  const Corners brim = {{88, 154}, {140, 142}, {262, 142}, {314, 154}, {262, 166}, {140, 166}};
  const Corners moustache = {{166, 248}, {182, 241}, {193, 246}, {204, 241}, {222, 248}};
  FillPolygon(d, hat, LitPaint(Hex(0x3A3340)));
  FillPolygon(d, band, Hex(0xC9902E));
  FillPolygon(d, brim, LitPaint(Hex(0x3A3340)));
  DrawLine(d, moustache, 5, person.face.hair);
}

const Person sarnoval{.name = "Sarnoval",
    .face = {.skin = Hex(0xC08A5E),
        .hair = Hex(0x201812),
        .eyes = Hex(0x3A2417),
        .jaw = 44,
        .chin = 20,
        .chinY = 306,
        .nose = 17,
        .age = .5f},
    .cloth = Hex(0x5B2C6F),
    .trim = Hex(0xF2EDE2),
    .halfShoulderWidth = 168,
    .paintClothes = PaintSarnovalClothes,
    .paintFront = PaintSarnovalFront,
    .browDrop = 1,
    .mouthLift = 4};

// The boss: a white crest and a collar of fur
void PaintVarskClothes(Drawing& d, const Person&) {
  PaintShirt(d, Hex(0x10151C));
  // Tufts of fur, from the shoulders up to the neck
  for (int side : {1, -1})
    for (int i = 8; i >= 0; --i) {
      const float x = 200 + float(side) * (42 + float(i) * 13), y = 312 + float(i) * 11;
      const float shade = (side > 0 ? .38f : .02f) + .13f * float(i % 2);
      d.Fill(Path::Star(x, y, /*radius=*/33, /*innerRadius=*/20, /*points=*/8 + i % 3), Hex(0xDCE6F0).Darker(shade));
    }
}

void PaintVarskFront(Drawing& d, const Person& person) {
  const Corners shavedSides = {{136, 190}, {138, 146}, {160, 122}, {240, 122}, {264, 146}, {266, 190}, {252, 152}, {150, 152}};
  const Corners scar = {{224, 172}, {238, 226}};  // across the eye
  FillPolygon(d, shavedSides, Hex(0x8D99A8).Alpha(.5f));
  PaintHair(d, person,
      {{170, 146}, {160, 84}, {182, 96}, {184, 40}, {206, 72}, {226, 38}, {228, 92}, {246, 90}, {230, 146}, {200, 136}},
      {204, 170});
  DrawLine(d, scar, 5, Hex(0xA9614E));
}

const Person varsk{.name = "Varsk",
    .face = {.skin = Hex(0xE3B999),
        .hair = Hex(0xEDF3FA),
        .eyes = Hex(0x2BACFF),
        .jaw = 54,
        .chin = 30,
        .chinY = 303,
        .nose = 15,
        .age = .7f},
    .cloth = Hex(0x16324F),
    .trim = Hex(0x2BACFF),
    .halfShoulderWidth = 186,
    .paintClothes = PaintVarskClothes,
    .paintFront = PaintVarskFront,
    .shoulderDrop = -10,
    .browDrop = 6,
    .mouthLift = -2};

// The wanted man: bald, huge, a red lens for an eye
void PaintBrakmorClothes(Drawing& d, const Person& person) {
  const Corners collar = {{112, 332}, {200, 388}, {288, 332}, {272, 306}, {128, 306}};
  FillPolygon(d, collar, person.trim);
  for (float x : {40.f, 306.f}) {
    const Corners shoulderPlate = {{x, 378}, {x + 54, 352}, {x + 60, 400}, {x, 428}};
    const bool isInShade = x > 200;
    FillPolygon(d, shoulderPlate, Hex(0x6B747E).Darker(isInShade ? .4f : 0.f));
  }
}

void PaintBrakmorFront(Drawing& d, const Person& person) {
  const Corners baldHead = {{134, 176}, {138, 130}, {164, 102}, {206, 94}, {246, 106}, {266, 136}, {268, 176}};
  const Path gleam = Path::Ellipse(176, 118, 24, 9);
  FillPolygon(d, baldHead, LitPaint(person.face.skin));
  d.Fill(gleam, person.face.skin.Lighter(.45f).Alpha(.5f));

  // A steel plate over the eye, with a lens that glows
  const Corners plate = {{200, 176}, {264, 170}, {266, 216}, {238, 224}, {206, 214}};
  constexpr float x = 226, y = 197, glowRadius = 22;
  const Color glow = Hex(0xFF2A2A);
  FillPolygon(d, plate, LitPaint(Hex(0x565E68)));
  d.Fill(Path::Circle(x, y, 17), Hex(0x14171B));
  d.Fill(Path::Circle(x, y, glowRadius), Paint::Around(glow.Alpha(.75f), glow.Alpha(0), x, y, glowRadius));
  d.Fill(Path::Circle(x, y, 7), Hex(0xFF5A4A));
}

const Person brakmor{.name = "Brakmor",
    .face = {.skin = Hex(0xB7795A),
        .hair = Hex(0x7E2318),
        .eyes = Hex(0x2A1510),
        .jaw = 62,
        .chin = 36,
        .nose = 19,
        .beard = 34,
        .age = .8f},
    .cloth = Hex(0x2A2320),
    .trim = Hex(0x4A3D36),
    .halfShoulderWidth = 198,
    .paintClothes = PaintBrakmorClothes,
    .paintFront = PaintBrakmorFront,
    .shoulderDrop = -22,
    .browDrop = 7,
    .mouthLift = -4};

// The team's driver: a visor, pushed up, and the colours of the team
void PaintCalvexFront(Drawing& d, const Person& person) {
  const Corners helmet = {{128, 214}, {122, 140}, {148, 84}, {200, 66}, {254, 84}, {280, 140}, {274, 214}, {262, 176}, {140, 176}};
  const Corners visor = {{130, 150}, {142, 104}, {258, 104}, {272, 150}, {262, 164}, {140, 164}};
  const Corners stripe = {{184, 68}, {216, 68}, {214, 104}, {186, 104}};  // over the top of the helmet
  FillPolygon(d, helmet, LitPaint(person.cloth));
  FillPolygon(d, visor, Paint::Across(Hex(0x5A6B80), Hex(0x12161C), 130, 272));
  FillPolygon(d, stripe, person.trim);
}

const Person calvex{.name = "Calvex",
    .face =
        {.skin = Hex(0x9C6644), .hair = Hex(0x17120F), .eyes = Hex(0x3A2417), .jaw = 50, .chin = 26, .nose = 15, .stubble = .4f},
    .cloth = Hex(0xE8B71A),
    .trim = Hex(0x171B22),
    .halfShoulderWidth = 166,
    .paintClothes = PaintRaceSuit,
    .paintFront = PaintCalvexFront,
    .browDrop = 2,
    .mouthLift = 5};

// The drifter: long braids and headphones
void PaintZephraBehind(Drawing& d, const Person& person) {
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 9; ++i) {
      // Each link of a braid consists of two strands that meet in its middle.
      const float x = 200 + side * (86 + float(i) * 3), y = 176 + float(i) * 27, halfWidth = 21 - float(i);
      const Color c = person.face.hair.Darker(side > 0 ? .3f : 0.f);
      FillPolygon(d, {{x - halfWidth + 4, y}, {x, y + 16}, {x, y + 46}, {x - halfWidth + 2, y + 32}, {x - halfWidth - 2, y + 14}},
          c.Lighter(.12f));
      FillPolygon(d, {{x + halfWidth - 4, y}, {x, y + 16}, {x, y + 46}, {x + halfWidth - 2, y + 32}, {x + halfWidth + 2, y + 14}},
          c.Darker(.22f));
    }
}

void PaintZephraFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{130, 220}, {126, 150}, {152, 98}, {200, 82}, {250, 98}, {276, 150}, {272, 220}, {254, 160}, {202, 112}, {148, 164}});
  const Corners headband = {{122, 196}, {122, 146}, {149, 94}, {200, 77}, {253, 94}, {280, 146}, {280, 196}};
  DrawLine(d, headband, 12, Hex(0x2B303A));
  const Color trim = person.trim;
  for (float x : {110.f, 262.f}) {
    const Path headphone = Path::Rectangle(x, 180, 28, 50, /*radius=*/12);
    d.Fill(headphone, Paint::Down(trim.Lighter(.2f), trim.Darker(.2f), 180, 230));
  }
}

const Person zephra{.name = "Zephra",
    .face = {.skin = Hex(0xD39A73),
        .hair = Hex(0xF26AA8),
        .eyes = Hex(0x6B3FA0),
        .jaw = 41,
        .chin = 18,
        .chinY = 295,
        .nose = 12,
        .isFine = true},
    .cloth = Hex(0xF4F0E8),
    .trim = Hex(0x9A5BE0),
    .halfShoulderWidth = 145,
    .paintClothes = PaintHoodie,
    .paintFront = PaintZephraFront,
    .paintBehind = PaintZephraBehind,
    .shoulderDrop = 8,
    .browDrop = -2,
    .mouthLift = 6};

// A boy with his cap on backwards
void PaintPindralFront(Drawing& d, const Person& person) {
  PaintHair(d, person,
      {{134, 206}, {134, 160}, {160, 142}, {182, 160}, {200, 142}, {222, 160}, {244, 144}, {268, 162}, {268, 206}, {254, 176},
          {148, 176}});
  const Corners cap = {{130, 154}, {138, 106}, {170, 80}, {220, 76}, {262, 104}, {274, 154}, {236, 140}, {168, 140}};
  const Corners peak = {{262, 130}, {304, 142}, {306, 154}, {270, 156}};  // behind the head
  FillPolygon(d, cap, LitPaint(Hex(0xE8503A)));
  FillPolygon(d, peak, Hex(0xE8503A).Darker(.4f));
  for (float x : {158.f, 168.f, 226.f, 236.f}) {
    const Path freckle = Path::Circle(x, 226, 2.2f);
    d.Fill(freckle, Hex(0xB5673F));
  }
}

const Person pindral{.name = "Pindral",
    .face = {.skin = Hex(0xF0C09A), .hair = Hex(0xA8542A), .eyes = Hex(0x4A7A3A), .jaw = 44, .chin = 20, .chinY = 294, .nose = 12},
    .cloth = Hex(0x38C172),
    .trim = Hex(0xF4F0E8),
    .halfShoulderWidth = 158,
    .paintClothes = PaintHoodie,
    .paintFront = PaintPindralFront,
    .shoulderDrop = 8,
    .browDrop = -3,
    .mouthLift = 7};

// A bear of a man in a bandana
void PaintJorvathBehind(Drawing& d, const Person& person) {
  PaintHair(d, person, {{126, 130}, {274, 130}, {296, 320}, {104, 320}});
}

void PaintJorvathFront(Drawing& d, const Person& person) {
  const Corners bandana = {{130, 168}, {136, 120}, {164, 92}, {206, 84}, {246, 96}, {268, 124}, {272, 168}, {200, 148}};
  const Corners knot = {{266, 146}, {300, 160}, {292, 178}, {268, 166}};
  FillPolygon(d, bandana, LitPaint(person.trim));
  for (int i = 0; i < 6; ++i) {
    const Path dot = Path::Circle(150 + float(i) * 21, 126 + 9 * float(i % 2), 4.5f);
    d.Fill(dot, Hex(0xF4F0E8));
  }
  FillPolygon(d, knot, person.trim.Darker(.35f));
}

const Person jorvath{.name = "Jorvath",
    .face = {.skin = Hex(0xA86B48),
        .hair = Hex(0x2A211C),
        .eyes = Hex(0x2B1A12),
        .jaw = 60,
        .chin = 34,
        .nose = 19,
        .beard = 76,
        .age = .6f},
    .cloth = Hex(0x2B3440),
    .trim = Hex(0xE8503A),
    .halfShoulderWidth = 176,
    .paintClothes = PaintTankTop,
    .paintFront = PaintJorvathFront,
    .paintBehind = PaintJorvathBehind,
    .shoulderDrop = -4,
    .browDrop = 2,
    .mouthLift = 3};

// All characters that FindPerson finds
const Person* const people[] = {&vorlan, &wrenna, &bastro, &dravin, &ivarde, &selvane, &dresk, &sarnoval, &varsk, &brakmor, &calvex,
    &zephra, &pindral, &jorvath};

}  // namespace

const Person* FindPerson(std::string_view name) {
  const auto* found = std::ranges::find(people, name, &Person::name);
  return found == std::end(people) ? nullptr : *found;
}

}  // namespace content::people
