// The looks of street racers.
#include "content/pictures/Characters.h"

using namespace engine;

namespace content::people {

// ---- Calvex, the driver of a team: a helmet in its colours, with the visor pushed up

static void PaintCalvexFront(Drawing& d, const Person& person) {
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

// ---- Zephra, the drifter: long braids and headphones

// Paints a link of a braid: two strands that meet in its middle. x, y: the middle of its upper end
static void PaintLink(Drawing& d, float x, float y, float halfWidth, Color c) {
  const float left = x - halfWidth, right = x + halfWidth;
  const Corners leftStrand = {{left + 4, y}, {x, y + 16}, {x, y + 46}, {left + 2, y + 32}, {left - 2, y + 14}};
  const Corners rightStrand = {{right - 4, y}, {x, y + 16}, {x, y + 46}, {right - 2, y + 32}, {right + 2, y + 14}};
  FillPolygon(d, leftStrand, c.Lighter(.12f));
  FillPolygon(d, rightStrand, c.Darker(.22f));
}

static void PaintZephraBehind(Drawing& d, const Person& person) {
  for (float side : {-1.f, 1.f}) {
    const bool isInShade = side > 0;
    const Color c = person.face.hair.Darker(isInShade ? .3f : 0.f);
    for (int i = 0; i < 9; ++i) {  // the braids hang down and outwards, and become thinner
      const float x = 200 + side * (86 + float(i) * 3), y = 176 + float(i) * 27;
      PaintLink(d, x, y, /*halfWidth=*/21 - float(i), c);
    }
  }
}

static void PaintZephraFront(Drawing& d, const Person& person) {
  const Corners hair = {
      {130, 220}, {126, 150}, {152, 98}, {200, 82}, {250, 98}, {276, 150}, {272, 220}, {254, 160}, {202, 112}, {148, 164}};
  PaintHair(d, person, hair);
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

// ---- Pindral, a boy with his cap on backwards

static void PaintPindralFront(Drawing& d, const Person& person) {
  const Corners hair = {{134, 206}, {134, 160}, {160, 142}, {182, 160}, {200, 142}, {222, 160}, {244, 144}, {268, 162}, {268, 206},
      {254, 176}, {148, 176}};
  PaintHair(d, person, hair);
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

// ---- Jorvath, a bear of a man in a bandana

static void PaintJorvathBehind(Drawing& d, const Person& person) {
  const Corners hair = {{126, 130}, {274, 130}, {296, 320}, {104, 320}};
  PaintHair(d, person, hair);
}

static void PaintJorvathFront(Drawing& d, const Person& person) {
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

}  // namespace content::people
