// The looks of criminals and secret agents.
#include "content/pictures/Characters.h"

using namespace engine;

namespace content::people {

// ---- Selvane, the agent: her hair is drawn back tightly

static void PaintSelvaneBehind(Drawing& d, const Person& person) {
  const Corners hair = {{228, 92}, {274, 66}, {306, 120}, {300, 250}, {278, 316}, {272, 180}};
  PaintHair(d, person, hair);
}

static void PaintSelvaneFront(Drawing& d, const Person& person) {
  const Corners hair = {
      {138, 184}, {136, 140}, {158, 104}, {204, 90}, {246, 104}, {264, 144}, {264, 190}, {250, 152}, {204, 122}, {156, 150}};
  PaintHair(d, person, hair);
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

// ---- Dresk, the assassin: only his eyes are visible

static void PaintDreskFront(Drawing& d, const Person& person) {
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

// ---- Sarnoval, the tuner: a hat, a thin moustache and gold

static void PaintSarnovalClothes(Drawing& d, const Person& person) {
  PaintJacket(d, person);
  const Path chain = Path().Move(160, 326).Curve(200, 430, 240, 326);
  d.Stroke(chain, 7, Hex(0xFFC83A));
}

static void PaintSarnovalFront(Drawing& d, const Person& person) {
  const Corners hair = {{134, 196}, {130, 146}, {150, 108}, {192, 92}, {238, 98}, {266, 130}, {268, 196}, {258, 168}, {246, 144},
      {206, 136}, {164, 142}, {146, 164}};
  const Corners hat = {{140, 146}, {148, 78}, {178, 64}, {202, 74}, {232, 62}, {254, 80}, {262, 146}};
  const Corners band = {{140, 130}, {262, 130}, {264, 148}, {138, 148}};
  const Corners brim = {{88, 154}, {140, 142}, {262, 142}, {314, 154}, {262, 166}, {140, 166}};
  const Corners moustache = {{166, 248}, {182, 241}, {193, 246}, {204, 241}, {222, 248}};
  PaintHair(d, person, hair);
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

// ---- Varsk, the boss: a white crest and a collar of fur

static void PaintVarskClothes(Drawing& d, const Person&) {
  PaintShirt(d, Hex(0x10151C));
  // The collar consists of tufts, from the shoulders up to the neck. Its right half is in the shade.
  for (int side : {1, -1})
    for (int i = 8; i >= 0; --i) {
      const float x = 200 + float(side) * (42 + float(i) * 13), y = 312 + float(i) * 11;
      const Path tuft = Path::Star(x, y, /*radius=*/33, /*innerRadius=*/20, /*tips=*/8 + i % 3);
      const float shade = (side > 0 ? .38f : .02f) + .13f * float(i % 2);
      d.Fill(tuft, Hex(0xDCE6F0).Darker(shade));
    }
}

static void PaintVarskFront(Drawing& d, const Person& person) {
  const Corners shavedSides = {{136, 190}, {138, 146}, {160, 122}, {240, 122}, {264, 146}, {266, 190}, {252, 152}, {150, 152}};
  const Corners crest = {
      {170, 146}, {160, 84}, {182, 96}, {184, 40}, {206, 72}, {226, 38}, {228, 92}, {246, 90}, {230, 146}, {200, 136}};
  const Corners scar = {{224, 172}, {238, 226}};  // across the eye
  FillPolygon(d, shavedSides, Hex(0x8D99A8).TimesAlpha(.5f));
  PaintHair(d, person, crest, /*parting=*/{204, 170});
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

// ---- Brakmor, the wanted man: bald and huge, with a red lens for an eye

static void PaintBrakmorClothes(Drawing& d, const Person& person) {
  const Corners collar = {{112, 332}, {200, 388}, {288, 332}, {272, 306}, {128, 306}};
  FillPolygon(d, collar, person.trim);
  for (float x : {40.f, 306.f}) {
    const Corners shoulderPlate = {{x, 378}, {x + 54, 352}, {x + 60, 400}, {x, 428}};
    const bool isInShade = x > 200;
    FillPolygon(d, shoulderPlate, Hex(0x6B747E).Darker(isInShade ? .4f : 0.f));
  }
}

// Paints a steel plate over the eye, with a lens that glows.
static void PaintLens(Drawing& d) {
  constexpr float x = 226, y = 197, glowRadius = 22;
  const Color glow = Hex(0xFF2A2A);
  const Corners plate = {{200, 176}, {264, 170}, {266, 216}, {238, 224}, {206, 214}};
  FillPolygon(d, plate, LitPaint(Hex(0x565E68)));
  d.Fill(Path::Circle(x, y, 17), Hex(0x14171B));
  d.Fill(Path::Circle(x, y, glowRadius), Paint::Around(glow.TimesAlpha(.75f), glow.TimesAlpha(0), x, y, glowRadius));
  d.Fill(Path::Circle(x, y, 7), Hex(0xFF5A4A));
}

static void PaintBrakmorFront(Drawing& d, const Person& person) {
  const Corners baldHead = {{134, 176}, {138, 130}, {164, 102}, {206, 94}, {246, 106}, {266, 136}, {268, 176}};
  const Path gleam = Path::Ellipse(176, 118, 24, 9);
  FillPolygon(d, baldHead, LitPaint(person.face.skin));
  d.Fill(gleam, person.face.skin.Lighter(.45f).TimesAlpha(.5f));
  PaintLens(d);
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

}  // namespace content::people
