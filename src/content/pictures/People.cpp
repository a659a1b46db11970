// The characters of the story: busts of a few clear planes, lit from the left, each with a silhouette of its own.
#include <cmath>
#include "content/pictures/Faces.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::people {
namespace {

using Corners = std::initializer_list<Vector2>;

// The build of a character. Lengths in units of a picture of 400 by 500; the middle of the face is at 200, 200.
struct Person {
  std::string_view name;
  // trim: second colour of the clothes
  uint32_t skin, hair, cloth, trim;
  faces::Features face;                     // skin and hair are taken from above
  float width, drop;                        // half width of the shoulders, and how far they hang
  float temper, humour;                     // how far the brows are lowered and the corners of the mouth raised in a neutral mood
  void (*behind)(Drawing&, const Person&);  // hair, hood or collar at the back
  void (*dress)(Drawing&, const Person&);
  void (*front)(Drawing&, const Person&);  // hair, glasses
};

static void Plane(Drawing& d, Corners corners, const Paint& paint) { d.Fill(Path::Of(corners), paint); }
static void Line(Drawing& d, Corners corners, float thickness, Colour c) { d.Stroke(Path::Of(corners), thickness, c, 0, false); }
static Colour Of(uint32_t hex) { return Colour::Hex(hex); }
static void Hair(Drawing& d, const Person& p, Corners corners, Vector2 parting = {184, 84}) {
  faces::PaintHair(d, Path::Of(corners), Of(p.hair), parting);
}
static Paint Lit(uint32_t hex) { return Paint::Across(Of(hex).Lighter(.16f), Of(hex).Darker(.3f), 110, 300); }
static Paint Cloth(uint32_t hex) { return Paint::Down(Of(hex).Lighter(.06f), Of(hex).Darker(.3f), 320, 500); }

// ---- clothes

static Path Torso(const Person& p) {
  const float l = 200 - p.width, r = 200 + p.width, y = 352 + p.drop;
  return Path::Of({{l - 2, 500}, {l, 428 + p.drop}, {l + 14, y + 28}, {l + 46, y}, {134, 332 + p.drop / 2}, {158, 312}, {242, 312},
      {266, 332 + p.drop / 2}, {r - 46, y}, {r - 14, y + 28}, {r, 428 + p.drop}, {r + 2, 500}});
}
// Shades all clothes: the light comes from the left, the arms hang beside the chest, and the head throws its shadow.
static void ShadeTorso(Drawing& d, const Person& p) {
  const float l = 200 - p.width, r = 200 + p.width, y = 352 + p.drop, pit = y + 66;
  const Colour shade = Of(0x0A0E1A), light = Of(0xFFF3DC);
  d.Inside(Torso(p));
  Plane(d,
      {{158, 306}, {134, 332 + p.drop / 2}, {l + 46, y}, {l + 14, y + 28}, {l, y + 76}, {l + 40, y + 32}, {128, y + 6}, {152, 340}},
      light.Alpha(.2f));
  Plane(d, {{l + 60, pit}, {l + 74, 500}, {l + 54, 500}}, shade.Alpha(.5f));             // between arm and chest
  Plane(d, {{l + 60, pit}, {l + 112, pit - 26}, {l + 74, pit + 18}}, shade.Alpha(.2f));  // a fold
  Plane(d, {{258, 320}, {r - 46, y}, {r - 62, pit}, {r - 74, 500}, {226, 500}, {246, 396}}, shade.Alpha(.2f));
  Plane(d, {{r - 46, y}, {r - 14, y + 28}, {r + 2, 500}, {r - 74, 500}, {r - 60, pit}}, shade.Alpha(.42f));
  Plane(d, {{r - 60, pit}, {r - 108, pit - 22}, {r - 70, pit + 22}}, shade.Alpha(.3f));
  faces::PaintShadow(d, Torso(p));
}
static void Shirt(Drawing& d, uint32_t colour) {
  Plane(d, {{156, 314}, {244, 314}, {226, 400}, {200, 500}, {174, 400}}, Lit(colour));
}
static void Lapels(Drawing& d, uint32_t colour) {
  Plane(d, {{158, 308}, {128, 340}, {148, 378}, {134, 388}, {192, 500}, {176, 400}}, Of(colour).Lighter(.12f));
  Plane(d, {{242, 308}, {272, 340}, {252, 378}, {266, 388}, {208, 500}, {224, 400}}, Of(colour).Darker(.2f));
}
static void Jacket(Drawing& d, const Person& p) {
  Shirt(d, p.trim);
  Lapels(d, p.cloth);
}
static void Hoodie(Drawing& d, const Person& p) {
  Plane(d, {{124, 336}, {156, 306}, {200, 372}, {244, 306}, {276, 336}, {200, 420}}, Of(p.cloth).Darker(.25f));
  for (float x : {184.f, 216.f}) Line(d, {{x, 404}, {x - 2, 462}}, 5, Of(p.trim));
}
static void HighCollar(Drawing& d, const Person& p) {
  Plane(d, {{142, 284}, {200, 322}, {258, 284}, {268, 344}, {200, 384}, {132, 344}}, Lit(p.cloth));
  Line(d, {{200, 340}, {200, 500}}, 4, Of(p.trim));
}
static void Vest(Drawing& d, const Person& p) {  // straps and pockets over a shirt
  Plane(d, {{112, 358}, {160, 328}, {240, 328}, {288, 358}, {292, 500}, {108, 500}}, Cloth(p.trim));
  for (float x : {134.f, 238.f}) {
    Plane(d, {{x, 336}, {x + 26, 328}, {x + 28, 500}, {x + 2, 500}}, Of(p.trim).Darker(.3f));
    Plane(d, {{x - 8, 440}, {x + 36, 440}, {x + 36, 488}, {x - 8, 488}}, Of(p.trim).Lighter(.12f));
  }
}
static void RaceSuit(Drawing& d, const Person& p) {
  Plane(d, {{148, 304}, {252, 304}, {258, 346}, {142, 346}}, Of(p.trim));
  for (float x : {84.f, 292.f}) Plane(d, {{x, 362}, {x + 24, 348}, {x + 24, 500}, {x, 500}}, Of(p.trim));
  Line(d, {{200, 346}, {200, 500}}, 5, Of(p.trim).Darker(.4f));
}
static void TankTop(Drawing& d, const Person& p) {
  d.Fill(Torso(p), Cloth(p.skin));
  Plane(d,
      {{122, 500}, {126, 412}, {134, 338}, {154, 328}, {168, 372}, {200, 392}, {232, 372}, {246, 328}, {266, 338}, {274, 412},
          {278, 500}},
      Cloth(p.cloth));
  for (float y : {424.f, 444.f, 464.f})  // tattoo on the arm
    Plane(d, {{20, y}, {50, y + 10}, {82, y}, {82, y + 9}, {50, y + 20}, {20, y + 9}}, Of(p.cloth).Alpha(.75f));
}

// ---- the characters

static void ShortHair(Drawing& d, const Person& p) {
  Hair(d, p,
      {{134, 196}, {130, 146}, {150, 108}, {192, 92}, {238, 98}, {266, 130}, {268, 196}, {258, 168}, {246, 144}, {206, 136},
          {164, 142}, {146, 164}});
}
static void Glasses(Drawing& d, Colour lens, Colour frame, bool round) {
  for (float x : {162.f, 222.f}) {
    const Path glass = round ? Path::Circle(x, 198, 23) : Path::Of({{x - 25, 184}, {x + 25, 184}, {x + 19, 212}, {x - 15, 214}});
    d.Fill(glass, Paint::Down(lens.Lighter(.25f), lens, 178, 216));
    d.Stroke(glass, 5, frame);
  }
  Line(d, {{185, 194}, {200, 194}}, 5, frame);
  Line(d, {{246, 192}, {266, 196}}, 5, frame);
}
static void Headset(Drawing& d, Colour c) {
  Plane(d, {{252, 178}, {274, 174}, {280, 222}, {256, 226}}, Paint::Down(c.Lighter(.25f), c.Darker(.2f), 174, 226));
  Line(d, {{262, 224}, {244, 258}, {214, 268}}, 4.5f, c);
  d.Fill(Path::Circle(213, 268, 5.5f), Of(0x11161C));
  Plane(d, {{124, 158}, {138, 154}, {140, 184}, {126, 188}}, c);  // rests on the other side of the head
  Line(d, {{266, 178}, {272, 132}, {244, 99}, {194, 90}, {148, 107}, {129, 146}, {130, 160}}, 8, c.Lighter(.08f));
}

// The commander: grey, square, always with a headset
static void VorlanFace(Drawing& d, const Person& p) {
  Hair(d, p,
      {{136, 186}, {134, 146}, {152, 112}, {194, 98}, {240, 104}, {264, 134}, {266, 186}, {256, 150}, {214, 134}, {160, 138},
          {146, 154}});
  Line(d, {{150, 222}, {160, 246}}, 4, Of(0x8A4F3A));  // an old scar
  Headset(d, Of(0x262D35));
}

// The racer: a bright asymmetric bob over a red jacket
static void WrennaBehind(Drawing& d, const Person& p) {
  Hair(d, p, {{122, 150}, {150, 92}, {206, 76}, {262, 100}, {282, 168}, {276, 236}, {256, 262}, {140, 302}, {108, 286}});
}
static void WrennaFace(Drawing& d, const Person& p) {
  Hair(d, p,
      {{118, 292}, {112, 196}, {130, 124}, {176, 82}, {232, 84}, {268, 120}, {276, 172}, {250, 146}, {222, 124}, {186, 146},
          {152, 190}, {146, 250}});
  Plane(d, {{176, 82}, {232, 84}, {222, 124}, {186, 146}, {160, 176}, {168, 120}}, Of(p.hair).Lighter(.3f).Alpha(.55f));
  Line(d, {{268, 214}, {268, 236}}, 4, Of(0xFFDA00));
}

// The mechanic: a cloud of hair held by goggles
static void BastroBehind(Drawing& d, const Person& p) {
  for (Vector2 at : {Vector2(128, 156), {140, 108}, {182, 78}, {232, 80}, {270, 112}, {278, 160}, {200, 110}})
    d.Fill(Path::Circle(at.x, at.y, 46), Lit(p.hair));
  for (int i = 0; i < 60; ++i) {
    const float angle = 2.4f * float(i), out = 11.4f * std::sqrt(float(i));
    const Vector2 at = Vector2(203, 122) + out * Vector2(std::cos(angle), .82f * std::sin(angle));
    d.Stroke(Path::Arc(at.x, at.y, 8, 250, 430), 3.5f, Of(p.hair).Lighter(.34f - at.x * .001f).Alpha(.75f), 0, false);
  }
}
static void BastroClothes(Drawing& d, const Person& p) {
  Plane(d, {{134, 404}, {266, 404}, {280, 500}, {120, 500}}, Cloth(p.trim));
  for (float x : {126.f, 248.f}) {
    Plane(d, {{x, 344}, {x + 24, 334}, {x + 24, 414}, {x, 414}}, Of(p.trim).Darker(.12f));
    d.Fill(Path::Circle(x + 12, 412, 7), Of(0xD9DEE4));
  }
}
static void BastroFace(Drawing& d, const Person& p) {
  Plane(d, {{136, 176}, {142, 146}, {178, 130}, {226, 130}, {260, 146}, {266, 178}, {240, 152}, {160, 152}}, Of(p.hair));
  Line(d, {{126, 138}, {200, 122}, {276, 138}}, 12, Of(0x3B3F46));
  for (float x : {172.f, 226.f}) {
    d.Fill(Path::Circle(x, 124, 23), Of(0x3B3F46));
    d.Fill(Path::Circle(x, 124, 16), Paint::Down(Of(0xFFE27A), Of(0xE58A1F), 108, 140));
  }
}

// The wild card: blond spikes, dark glasses, loud shirt
static void DravinClothes(Drawing& d, const Person& p) {
  for (int i = 0; i < 9; ++i) d.Fill(Path::Star(64 + float(i * 37 % 280), 400 + float(i * 53 % 90), 15, 6), Of(p.trim).Alpha(.9f));
  Plane(d, {{158, 312}, {242, 312}, {200, 412}}, Lit(p.skin));
  Lapels(d, p.cloth);
}
static void DravinFace(Drawing& d, const Person& p) {
  Hair(d, p,
      {{134, 184}, {118, 120}, {146, 128}, {136, 74}, {172, 100}, {186, 48}, {208, 92}, {244, 56}, {246, 106}, {284, 96},
          {266, 142}, {268, 184}, {250, 148}, {200, 138}, {150, 150}});
  Glasses(d, Of(0x171A22), Of(0x0C0E13), false);
}

// The hacker: a hood, and a screen's light in her glasses
static void IvardeBehind(Drawing& d, const Person& p) {
  Plane(d, {{96, 372}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {304, 372}, {200, 420}}, Cloth(p.cloth));
}
static void IvardeFace(Drawing& d, const Person& p) {
  Hair(
      d, p, {{130, 262}, {124, 166}, {150, 98}, {226, 92}, {276, 150}, {270, 250}, {254, 190}, {222, 138}, {168, 168}, {146, 200}});
  Plane(d,
      {{96, 330}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {300, 330}, {272, 300}, {276, 190}, {250, 122},
          {200, 98}, {150, 122}, {126, 190}, {130, 300}},
      Cloth(p.cloth));
  Glasses(d, Of(0x39E0D0).Alpha(.55f), Of(0x1B1F2B), true);
}

// The agent: hair drawn back tightly
static void SelvaneBehind(Drawing& d, const Person& p) {
  Hair(d, p, {{228, 92}, {274, 66}, {306, 120}, {300, 250}, {278, 316}, {272, 180}});
}
static void SelvaneFace(Drawing& d, const Person& p) {
  Hair(d, p,
      {{138, 184}, {136, 140}, {158, 104}, {204, 90}, {246, 104}, {264, 144}, {264, 190}, {250, 152}, {204, 122}, {156, 150}});
  Line(d, {{262, 206}, {264, 222}}, 7, Of(p.trim));
}

// The assassin: only his eyes show
static void DreskFace(Drawing& d, const Person& p) {
  Plane(d, {{134, 186}, {130, 140}, {152, 102}, {200, 88}, {248, 102}, {270, 140}, {268, 186}, {240, 170}, {160, 170}},
      Lit(0x23272D));
  Plane(d, {{138, 214}, {200, 226}, {264, 214}, {258, 272}, {228, 304}, {172, 304}, {142, 272}}, Lit(0x23272D));
  Line(d, {{160, 262}, {186, 270}}, 4, Of(p.trim));
  Line(d, {{160, 274}, {182, 281}}, 4, Of(p.trim));
}

// The tuner: a hat, a thin moustache, gold
static void SarnovalClothes(Drawing& d, const Person& p) {
  Jacket(d, p);
  d.Stroke(Path().Move(160, 326).Curve(200, 430, 240, 326), 7, Of(0xFFC83A), 0, false);
}
static void SarnovalFace(Drawing& d, const Person& p) {
  ShortHair(d, p);
  Plane(d, {{140, 146}, {148, 78}, {178, 64}, {202, 74}, {232, 62}, {254, 80}, {262, 146}}, Lit(0x3A3340));
  Plane(d, {{140, 130}, {262, 130}, {264, 148}, {138, 148}}, Of(0xC9902E));
  Plane(d, {{88, 154}, {140, 142}, {262, 142}, {314, 154}, {262, 166}, {140, 166}}, Lit(0x3A3340));
  Line(d, {{166, 248}, {182, 241}, {193, 246}, {204, 241}, {222, 248}}, 5, Of(p.hair));
}

// The boss: a white crest and a collar of fur
static void VarskClothes(Drawing& d, const Person&) {
  Shirt(d, 0x10151C);
  for (int side : {1, -1})
    for (int i = 8; i >= 0; --i)
      d.Fill(Path::Star(200 + float(side) * (42 + float(i) * 13), 312 + float(i) * 11, 33, 20, 8 + i % 3),
          Of(0xDCE6F0).Darker((side > 0 ? .38f : .02f) + .13f * float(i % 2)));
}
static void VarskFace(Drawing& d, const Person& p) {
  Plane(
      d, {{136, 190}, {138, 146}, {160, 122}, {240, 122}, {264, 146}, {266, 190}, {252, 152}, {150, 152}}, Of(0x8D99A8).Alpha(.5f));
  Hair(d, p, {{170, 146}, {160, 84}, {182, 96}, {184, 40}, {206, 72}, {226, 38}, {228, 92}, {246, 90}, {230, 146}, {200, 136}},
      {204, 170});
  Line(d, {{224, 172}, {238, 226}}, 5, Of(0xA9614E));
}

// The wanted man: bald, huge, a red lens for an eye
static void BrakmorClothes(Drawing& d, const Person& p) {
  Plane(d, {{112, 332}, {200, 388}, {288, 332}, {272, 306}, {128, 306}}, Of(p.trim));
  for (float x : {40.f, 306.f})
    Plane(d, {{x, 378}, {x + 54, 352}, {x + 60, 400}, {x, 428}}, Of(0x6B747E).Darker(x > 200 ? .4f : 0.f));
}
static void BrakmorFace(Drawing& d, const Person& p) {
  Plane(d, {{134, 176}, {138, 130}, {164, 102}, {206, 94}, {246, 106}, {266, 136}, {268, 176}}, Lit(p.skin));
  d.Fill(Path::Ellipse(176, 118, 24, 9), Of(p.skin).Lighter(.45f).Alpha(.5f));
  Plane(d, {{200, 176}, {264, 170}, {266, 216}, {238, 224}, {206, 214}}, Lit(0x565E68));
  d.Fill(Path::Circle(226, 197, 17), Of(0x14171B));
  d.Fill(Path::Circle(226, 197, 22), Paint::Around(Of(0xFF2A2A).Alpha(.75f), Of(0xFF2A2A).Alpha(0), 226, 197, 22));
  d.Fill(Path::Circle(226, 197, 7), Of(0xFF5A4A));
}

// The team's driver: a visor, pushed up, and the colours of the team
static void CalvexFace(Drawing& d, const Person& p) {
  Plane(d, {{128, 214}, {122, 140}, {148, 84}, {200, 66}, {254, 84}, {280, 140}, {274, 214}, {262, 176}, {140, 176}}, Lit(p.cloth));
  Plane(d, {{130, 150}, {142, 104}, {258, 104}, {272, 150}, {262, 164}, {140, 164}},
      Paint::Across(Of(0x5A6B80), Of(0x12161C), 130, 272));
  Plane(d, {{184, 68}, {216, 68}, {214, 104}, {186, 104}}, Of(p.trim));
}

// The drifter: long braids and headphones
static void ZephraBehind(Drawing& d, const Person& p) {
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 9; ++i) {
      const float x = 200 + side * (86 + float(i) * 3), y = 176 + float(i) * 27, half = 21 - float(i);
      const Colour c = Of(p.hair).Darker(side > 0 ? .3f : 0.f);
      Plane(d, {{x - half + 4, y}, {x, y + 16}, {x, y + 46}, {x - half + 2, y + 32}, {x - half - 2, y + 14}}, c.Lighter(.12f));
      Plane(d, {{x + half - 4, y}, {x, y + 16}, {x, y + 46}, {x + half - 2, y + 32}, {x + half + 2, y + 14}}, c.Darker(.22f));
    }
}
static void ZephraFace(Drawing& d, const Person& p) {
  Hair(d, p, {{130, 220}, {126, 150}, {152, 98}, {200, 82}, {250, 98}, {276, 150}, {272, 220}, {254, 160}, {202, 112}, {148, 164}});
  Line(d, {{122, 196}, {122, 146}, {149, 94}, {200, 77}, {253, 94}, {280, 146}, {280, 196}}, 12, Of(0x2B303A));
  for (float x : {110.f, 262.f})
    d.Fill(Path::Rectangle(x, 180, 28, 50, 12), Paint::Down(Of(p.trim).Lighter(.2f), Of(p.trim).Darker(.2f), 180, 230));
}

// A boy with his cap on backwards
static void PindralFace(Drawing& d, const Person& p) {
  Hair(d, p,
      {{134, 206}, {134, 160}, {160, 142}, {182, 160}, {200, 142}, {222, 160}, {244, 144}, {268, 162}, {268, 206}, {254, 176},
          {148, 176}});
  Plane(d, {{130, 154}, {138, 106}, {170, 80}, {220, 76}, {262, 104}, {274, 154}, {236, 140}, {168, 140}}, Lit(0xE8503A));
  Plane(d, {{262, 130}, {304, 142}, {306, 154}, {270, 156}}, Of(0xE8503A).Darker(.4f));
  for (float x : {158.f, 168.f, 226.f, 236.f}) d.Fill(Path::Circle(x, 226 + 4 * float(int(x) % 2), 2.2f), Of(0xB5673F));
}

// A bear of a man in a bandana
static void JorvathBehind(Drawing& d, const Person& p) { Hair(d, p, {{126, 130}, {274, 130}, {296, 320}, {104, 320}}); }
static void JorvathFace(Drawing& d, const Person& p) {
  Plane(d, {{130, 168}, {136, 120}, {164, 92}, {206, 84}, {246, 96}, {268, 124}, {272, 168}, {200, 148}}, Lit(p.trim));
  for (int i = 0; i < 6; ++i) d.Fill(Path::Circle(150 + float(i) * 21, 126 + 9 * float(i % 2), 4.5f), Of(0xF4F0E8));
  Plane(d, {{266, 146}, {300, 160}, {292, 178}, {268, 166}}, Of(p.trim).Darker(.35f));
}

static const Person people[] = {
    {"Vorlan", 0xC98F68, 0x8E949C, 0x4C5A3C, 0x2C3327,
        {.eyes = Of(0x3E6A8A), .jaw = 58, .chin = 30, .nose = 16, .stubble = .5f, .age = 1}, 184, -6, 5, -1, nullptr, Vest,
        VorlanFace},
    {"Wrenna", 0xE9B48E, 0x16B5A8, 0xC22C38, 0x1B1F27, {.eyes = Of(0x1D7A6A), .jaw = 42, .chin = 17, .nose = 10, .isFine = true},
        150, 0, 1, 5, WrennaBehind, Jacket, WrennaFace},
    {"Bastro", 0x7A4A30, 0x1E1714, 0xE9E3D6, 0xE07B27, {.eyes = Of(0x2B1A12), .jaw = 48, .chin = 24, .nose = 18, .stubble = .35f},
        160, 0, -2, 4, BastroBehind, BastroClothes, BastroFace},
    {"Dravin", 0xD9A072, 0xF2C84B, 0x2BACFF, 0xFFDA00, {.eyes = Of(0x3B2A1A), .jaw = 50, .chin = 28, .low = 304, .stubble = .25f},
        164, 0, 3, 7, nullptr, DravinClothes, DravinFace},
    {"Ivarde", 0xF0C7A6, 0x6B3FA0, 0x3A2B5E, 0x39E0D0,
        {.eyes = Of(0x1F8C84), .jaw = 40, .chin = 15, .low = 296, .nose = 9, .isFine = true}, 146, 8, 0, 0, IvardeBehind, Hoodie,
        IvardeFace},
    {"Selvane", 0xD8A888, 0x14161C, 0x232A36, 0x8FA3BC,
        {.eyes = Of(0x6E8296), .jaw = 39, .chin = 14, .low = 303, .nose = 11, .isFine = true}, 143, 6, 4, -1, SelvaneBehind,
        HighCollar, SelvaneFace},
    {"Dresk", 0xB98262, 0x15171B, 0x1D2024, 0xF40446, {.eyes = Of(0xA9B6C2), .jaw = 54}, 152, 6, 6, 0, nullptr, HighCollar,
        DreskFace},
    {"Sarnoval", 0xC08A5E, 0x201812, 0x5B2C6F, 0xF2EDE2,
        {.eyes = Of(0x3A2417), .jaw = 44, .chin = 20, .low = 306, .nose = 17, .age = .5f}, 168, 0, 1, 4, nullptr, SarnovalClothes,
        SarnovalFace},
    {"Varsk", 0xE3B999, 0xEDF3FA, 0x16324F, 0x2BACFF,
        {.eyes = Of(0x2BACFF), .jaw = 54, .chin = 30, .low = 303, .nose = 15, .age = .7f}, 186, -10, 6, -2, nullptr, VarskClothes,
        VarskFace},
    {"Brakmor", 0xB7795A, 0x7E2318, 0x2A2320, 0x4A3D36,
        {.eyes = Of(0x2A1510), .jaw = 62, .chin = 36, .nose = 19, .beard = 34, .age = .8f}, 198, -22, 7, -4, nullptr,
        BrakmorClothes, BrakmorFace},
    {"Calvex", 0x9C6644, 0x17120F, 0xE8B71A, 0x171B22, {.eyes = Of(0x3A2417), .jaw = 50, .chin = 26, .nose = 15, .stubble = .4f},
        166, 0, 2, 5, nullptr, RaceSuit, CalvexFace},
    {"Zephra", 0xD39A73, 0xF26AA8, 0xF4F0E8, 0x9A5BE0,
        {.eyes = Of(0x6B3FA0), .jaw = 41, .chin = 18, .low = 295, .nose = 12, .isFine = true}, 145, 8, -2, 6, ZephraBehind, Hoodie,
        ZephraFace},
    {"Pindral", 0xF0C09A, 0xA8542A, 0x38C172, 0xF4F0E8, {.eyes = Of(0x4A7A3A), .jaw = 44, .chin = 20, .low = 294, .nose = 12}, 158,
        8, -3, 7, nullptr, Hoodie, PindralFace},
    {"Jorvath", 0xA86B48, 0x2A211C, 0x2B3440, 0xE8503A,
        {.eyes = Of(0x2B1A12), .jaw = 60, .chin = 34, .nose = 19, .beard = 76, .age = .6f}, 176, -4, 2, 3, JorvathBehind, TankTop,
        JorvathFace},
};

static const Person* Find(std::string_view name) {
  const Person* found = std::ranges::find(people, name, &Person::name);
  return found == std::end(people) ? nullptr : found;
}

static void PaintPerson(Drawing& d, const Person& p, std::string_view mood) {
  faces::Features face = p.face;
  face.skin = Of(p.skin);
  face.hair = Of(p.hair);
  faces::Look look = faces::LookOf(mood);
  look.inner += p.temper;
  look.smile += p.humour;
  const Affine all = d.place, body = all * Affine({1, 0}, {0, 1}, {0, 22}), head = body * faces::PlaceOfHead(look, 1.16f);
  d.place = head;
  if (p.behind) p.behind(d, p);
  d.place = body;
  Plane(d, {{158, 262}, {242, 262}, {252, 326}, {200, 372}, {148, 326}},
      Paint::Down(face.skin.Darker(.42f), face.skin.Darker(.15f), 296, 346));
  d.Fill(Torso(p), Cloth(p.cloth));
  p.dress(d, p);
  ShadeTorso(d, p);
  d.place = head;
  faces::PaintFace(d, face, look);
  p.front(d, p);
  d.place = all;
  faces::LightEdges(d);
}

// "person/Vorlan", or "person/Vorlan_grave" with a mood of LookOf.
static Sprite Portrait(std::string_view kind, float, Colour) {
  const size_t end = std::min(kind.find('_'), kind.size());
  const Person* person = Find(kind.substr(0, end));
  if (!person) return {};
  return {Sprite::Icon, {400, 500}, 0, 1,
      [person, mood = std::string(kind.substr(std::min(end + 1, kind.size())))](Drawing& d) { PaintPerson(d, *person, mood); }};
}

// The characters' heads in a frame, like those of all other drivers: "head/Varsk".
static void PaintHead(Drawing& d, const Person& p) {
  d.place = Affine({.92f, 0}, {0, .92f}, {-24, -28});
  PaintPerson(d, p, "");
  d.place = {};
  faces::PaintFrame(d, Of(0x35576E));
}
static Sprite Head(std::string_view name, float, Colour) {
  const Person* person = Find(name);
  return person ? Sprite{Sprite::Icon, {320, 320}, 0, 1, [person](Drawing& d) { PaintHead(d, *person); }} : Sprite{};
}

static const SpriteFamily personFamily("person", &Portrait), headFamily("head", &Head);

}  // namespace
}  // namespace content::people
