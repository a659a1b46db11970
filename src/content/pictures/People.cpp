// The people of the story: busts in a few clear planes, lit from the left, each with a silhouette of their own.
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::people {
namespace {

using Corners = std::initializer_list<Vector2>;

// What all of them are built on. Lengths in units of a picture of 400 by 500; the middle of the face is at 200, 200.
struct Person {
  std::string_view name;
  uint32_t skin, hair, cloth, trim, eyes;
  float jaw;                                // half its width: 40 slender, 60 heavy
  float brow;                               // how far the inner ends of the brows go down: temper
  float smile;                              // up at the left corner of the mouth; below 0: down
  void (*behind)(Drawing&, const Person&);  // hair, hood or collar at the back
  void (*dress)(Drawing&, const Person&);
  void (*front)(Drawing&, const Person&);  // hair, beard, glasses
};

static void Plane(Drawing& d, Corners corners, const Paint& paint) { d.Fill(Path::Of(corners), paint); }
static void Line(Drawing& d, Corners corners, float thickness, Colour c) { d.Stroke(Path::Of(corners), thickness, c, 0, false); }
static Colour Of(uint32_t hex) { return Colour::Hex(hex); }
static Paint Lit(uint32_t hex) { return Paint::Across(Of(hex).Lighter(.16f), Of(hex).Darker(.3f), 110, 300); }
static Paint Cloth(uint32_t hex) { return Paint::Across(Of(hex).Lighter(.1f), Of(hex).Darker(.45f), 40, 380); }

// ---- what they wear

static void Shoulders(Drawing& d, uint32_t colour, float width, float slope = 0) {
  const float l = 200 - width, r = 200 + width;
  Plane(d,
      {{l, 500}, {l + 8, 398 + slope}, {l + 50, 352 + slope}, {156, 316}, {244, 316}, {r - 50, 352 + slope}, {r - 8, 398 + slope},
          {r, 500}},
      Cloth(colour));
  Plane(d, {{r - 50, 352 + slope}, {r - 8, 398 + slope}, {r, 500}, {r - 76, 500}},
      Of(colour).Darker(.55f).Alpha(.6f));  // the arm in the shade
}
static void Shirt(Drawing& d, uint32_t colour) {
  Plane(d, {{156, 314}, {244, 314}, {226, 400}, {200, 500}, {174, 400}}, Lit(colour));
}
static void Lapels(Drawing& d, uint32_t colour) {
  Plane(d, {{158, 308}, {128, 340}, {148, 378}, {134, 388}, {192, 500}, {176, 400}}, Of(colour).Lighter(.12f));
  Plane(d, {{242, 308}, {272, 340}, {252, 378}, {266, 388}, {208, 500}, {224, 400}}, Of(colour).Darker(.2f));
}
static void Jacket(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 168);
  Shirt(d, p.trim);
  Lapels(d, p.cloth);
}
static void Hoodie(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 158, 8);
  Plane(d, {{124, 336}, {156, 306}, {200, 372}, {244, 306}, {276, 336}, {200, 420}}, Of(p.cloth).Darker(.25f));
  for (float x : {184.f, 216.f}) Line(d, {{x, 404}, {x - 2, 462}}, 5, Of(p.trim));
}
static void HighCollar(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 152, 6);
  Plane(d, {{142, 284}, {200, 322}, {258, 284}, {268, 344}, {200, 384}, {132, 344}}, Lit(p.cloth));
  Line(d, {{200, 340}, {200, 500}}, 4, Of(p.trim));
}
static void Vest(Drawing& d, const Person& p) {  // straps and pockets over a shirt
  Shoulders(d, p.cloth, 184, -6);
  Plane(d, {{112, 358}, {160, 328}, {240, 328}, {288, 358}, {292, 500}, {108, 500}}, Cloth(p.trim));
  for (float x : {134.f, 238.f}) {
    Plane(d, {{x, 336}, {x + 26, 328}, {x + 28, 500}, {x + 2, 500}}, Of(p.trim).Darker(.3f));
    Plane(d, {{x - 8, 440}, {x + 36, 440}, {x + 36, 488}, {x - 8, 488}}, Of(p.trim).Lighter(.12f));
  }
}
static void RaceSuit(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 166);
  Plane(d, {{148, 304}, {252, 304}, {258, 346}, {142, 346}}, Of(p.trim));
  for (float x : {84.f, 292.f}) Plane(d, {{x, 362}, {x + 24, 348}, {x + 24, 500}, {x, 500}}, Of(p.trim));
  Line(d, {{200, 346}, {200, 500}}, 5, Of(p.trim).Darker(.4f));
}
static void TankTop(Drawing& d, const Person& p) {
  Shoulders(d, p.skin, 176, -4);
  Plane(d, {{120, 500}, {128, 400}, {144, 338}, {166, 328}, {200, 378}, {234, 328}, {256, 338}, {272, 400}, {280, 500}},
      Cloth(p.cloth));
}

// ---- who they are

static void Stubble(Drawing& d, const Person& p, float alpha) {
  Plane(d,
      {{200 - p.jaw - 8, 222}, {172, 244}, {228, 244}, {200 + p.jaw + 8, 222}, {200 + p.jaw, 266}, {224, 298}, {176, 298},
          {200 - p.jaw, 266}},
      Of(p.hair).Alpha(alpha));
}
static void Beard(Drawing& d, const Person& p, float length) {
  const Colour c = Of(p.hair);
  Plane(d,
      {{200 - p.jaw - 10, 214}, {166, 240}, {182, 236}, {196, 240}, {212, 236}, {230, 240}, {200 + p.jaw + 10, 214},
          {200 + p.jaw + 2, 270}, {226, 300 + length}, {174, 300 + length}, {200 - p.jaw - 2, 270}},
      Paint::Across(c.Lighter(.12f), c.Darker(.35f), 140, 262));
  Plane(d, {{178, 252}, {210, 252}, {206, 262}, {184, 262}}, Of(0x5A2A22));
}
static void ShortHair(Drawing& d, const Person& p) {
  Plane(d,
      {{134, 196}, {130, 146}, {150, 108}, {192, 92}, {238, 98}, {266, 130}, {268, 196}, {258, 168}, {246, 144}, {206, 136},
          {164, 142}, {146, 164}},
      Lit(p.hair));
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
  d.Stroke(Path().Move(264, 178).Curve(262, 86, 196, 84), 7, c, 0, false);
}

// The commander: grey, square, never without his headset
static void VorlanFace(Drawing& d, const Person& p) {
  Stubble(d, p, .55f);
  Plane(d,
      {{136, 186}, {134, 146}, {152, 112}, {194, 98}, {240, 104}, {264, 134}, {266, 186}, {256, 150}, {214, 134}, {160, 138},
          {146, 154}},
      Lit(p.hair));
  Line(d, {{150, 222}, {160, 246}}, 4, Of(0x8A4F3A));  // an old scar
  Headset(d, Of(0x262D35));
}

// The racer: a bright asymmetric bob over a red jacket
static void WrennaBehind(Drawing& d, const Person& p) {
  Plane(d, {{122, 150}, {150, 92}, {206, 76}, {262, 100}, {282, 168}, {276, 236}, {256, 262}, {140, 302}, {108, 286}}, Lit(p.hair));
}
static void WrennaFace(Drawing& d, const Person& p) {
  Plane(d,
      {{118, 292}, {112, 196}, {130, 124}, {176, 82}, {232, 84}, {268, 120}, {276, 172}, {250, 146}, {222, 124}, {186, 146},
          {152, 190}, {146, 250}},
      Lit(p.hair));
  Plane(d, {{176, 82}, {232, 84}, {222, 124}, {186, 146}, {160, 176}, {168, 120}}, Of(p.hair).Lighter(.3f).Alpha(.55f));
  Line(d, {{268, 214}, {268, 236}}, 4, Of(0xFFDA00));
}

// The mechanic: a cloud of hair held by goggles
static void BastroBehind(Drawing& d, const Person& p) {
  for (Vector2 at : {Vector2(128, 156), {140, 108}, {182, 78}, {232, 80}, {270, 112}, {278, 160}, {200, 110}})
    d.Fill(Path::Circle(at.x, at.y, 46), Lit(p.hair));
}
static void BastroClothes(Drawing& d, const Person& p) {
  Shoulders(d, p.trim, 160);
  Plane(d, {{134, 404}, {266, 404}, {280, 500}, {120, 500}}, Cloth(p.cloth));
  for (float x : {126.f, 248.f}) {
    Plane(d, {{x, 344}, {x + 24, 334}, {x + 24, 414}, {x, 414}}, Of(p.cloth).Darker(.12f));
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
  Stubble(d, p, .35f);
}

// The wild card: blond spikes, dark glasses, loud shirt
static void DravinClothes(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 164);
  for (int i = 0; i < 9; ++i) d.Fill(Path::Star(64 + float(i * 37 % 280), 400 + float(i * 53 % 90), 15, 6), Of(p.trim).Alpha(.9f));
  Plane(d, {{158, 312}, {242, 312}, {200, 412}}, Lit(p.skin));
  Lapels(d, p.cloth);
}
static void DravinFace(Drawing& d, const Person& p) {
  Plane(d,
      {{134, 184}, {118, 120}, {146, 128}, {136, 74}, {172, 100}, {186, 48}, {208, 92}, {244, 56}, {246, 106}, {284, 96},
          {266, 142}, {268, 184}, {250, 148}, {200, 138}, {150, 150}},
      Lit(p.hair));
  Glasses(d, Of(0x171A22), Of(0x0C0E13), false);
  Stubble(d, p, .25f);
}

// The hacker: a hood, and a screen's light in her glasses
static void IvardeBehind(Drawing& d, const Person& p) {
  Plane(d, {{96, 372}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {304, 372}, {200, 420}}, Cloth(p.cloth));
}
static void IvardeFace(Drawing& d, const Person& p) {
  Plane(d, {{130, 262}, {128, 170}, {156, 120}, {222, 112}, {266, 156}, {270, 250}, {254, 190}, {222, 138}, {168, 168}, {146, 200}},
      Lit(p.hair));
  Plane(d,
      {{96, 330}, {100, 200}, {134, 96}, {200, 56}, {268, 96}, {302, 200}, {300, 330}, {272, 300}, {276, 190}, {250, 122},
          {200, 98}, {150, 122}, {126, 190}, {130, 300}},
      Cloth(p.cloth));
  Glasses(d, Of(0x39E0D0).Alpha(.55f), Of(0x1B1F2B), true);
}

// The agent: everything about her is drawn back
static void SelvaneBehind(Drawing& d, const Person& p) {
  Plane(d, {{228, 92}, {274, 66}, {306, 120}, {300, 250}, {278, 316}, {272, 180}}, Lit(p.hair));
}
static void SelvaneFace(Drawing& d, const Person& p) {
  Plane(d, {{138, 184}, {136, 140}, {158, 104}, {204, 90}, {246, 104}, {264, 144}, {264, 190}, {250, 152}, {204, 122}, {156, 150}},
      Lit(p.hair));
  Line(d, {{262, 206}, {264, 222}}, 7, Of(p.trim));
}

// The assassin: only his eyes are seen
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
static void VarskClothes(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 186, -10);
  Shirt(d, 0x10151C);
  for (int side : {-1, 1})
    for (int i = 0; i < 7; ++i)
      d.Fill(Path::Circle(200 + float(side) * (44 + float(i) * 15), 316 + float(i) * 12, 27),
          Of(0xDCE6F0).Darker(side > 0 ? .3f : .04f * float(i % 2)));
}
static void VarskFace(Drawing& d, const Person& p) {
  Plane(
      d, {{136, 190}, {138, 146}, {160, 122}, {240, 122}, {264, 146}, {266, 190}, {252, 152}, {150, 152}}, Of(0x8D99A8).Alpha(.5f));
  Plane(d, {{170, 146}, {160, 84}, {182, 96}, {184, 40}, {206, 72}, {226, 38}, {228, 92}, {246, 90}, {230, 146}, {200, 136}},
      Lit(p.hair));
  Line(d, {{224, 172}, {238, 226}}, 5, Of(0xA9614E));
}

// The man they are after: bald, huge, a red lens for an eye
static void BrakmorClothes(Drawing& d, const Person& p) {
  Shoulders(d, p.cloth, 198, -22);
  Plane(d, {{112, 332}, {200, 388}, {288, 332}, {272, 306}, {128, 306}}, Of(p.trim));
  for (float x : {40.f, 306.f})
    Plane(d, {{x, 378}, {x + 54, 352}, {x + 60, 400}, {x, 428}}, Of(0x6B747E).Darker(x > 200 ? .4f : 0.f));
}
static void BrakmorFace(Drawing& d, const Person& p) {
  Plane(d, {{134, 176}, {138, 130}, {164, 102}, {206, 94}, {246, 106}, {266, 136}, {268, 176}}, Lit(p.skin));
  d.Fill(Path::Ellipse(176, 118, 24, 9), Of(p.skin).Lighter(.45f).Alpha(.5f));
  Beard(d, p, 34);
  Plane(d, {{200, 176}, {264, 170}, {266, 216}, {238, 224}, {206, 214}}, Lit(0x565E68));
  d.Fill(Path::Circle(226, 197, 17), Of(0x14171B));
  d.Fill(Path::Circle(226, 197, 22), Paint::Around(Of(0xFF2A2A).Alpha(.75f), Of(0xFF2A2A).Alpha(0), 226, 197, 22));
  d.Fill(Path::Circle(226, 197, 7), Of(0xFF5A4A));
}

// The crew's man: a visor, pushed up, and the colours of the team
static void CalvexFace(Drawing& d, const Person& p) {
  Plane(d, {{128, 214}, {122, 140}, {148, 84}, {200, 66}, {254, 84}, {280, 140}, {274, 214}, {262, 176}, {140, 176}}, Lit(p.cloth));
  Plane(d, {{130, 150}, {142, 104}, {258, 104}, {272, 150}, {262, 164}, {140, 164}},
      Paint::Across(Of(0x5A6B80), Of(0x12161C), 130, 272));
  Plane(d, {{184, 68}, {216, 68}, {214, 104}, {186, 104}}, Of(p.trim));
  Stubble(d, p, .4f);
}

// The drifter: long braids and headphones
static void ZephraBehind(Drawing& d, const Person& p) {
  for (float side : {-1.f, 1.f})
    for (int i = 0; i < 8; ++i)
      d.Fill(Path::Ellipse(200 + side * (84 + float(i) * 3), 190 + float(i) * 30, 21 - float(i), 20),
          Of(p.hair).Darker(side > 0 ? .3f : .08f * float(i % 2)));
}
static void ZephraFace(Drawing& d, const Person& p) {
  Plane(d, {{130, 220}, {126, 150}, {152, 98}, {200, 82}, {250, 98}, {276, 150}, {272, 220}, {254, 160}, {202, 112}, {148, 164}},
      Lit(p.hair));
  d.Stroke(Path().Move(122, 196).Curve(118, 68, 200, 66).Curve(284, 68, 280, 196), 12, Of(0x20242C), 0, false);
  for (float x : {110.f, 262.f})
    d.Fill(Path::Rectangle(x, 180, 28, 50, 12), Paint::Down(Of(p.trim).Lighter(.2f), Of(p.trim).Darker(.2f), 180, 230));
}

// A boy with his cap on backwards
static void PindralFace(Drawing& d, const Person& p) {
  Plane(d,
      {{134, 206}, {134, 160}, {160, 142}, {182, 160}, {200, 142}, {222, 160}, {244, 144}, {268, 162}, {268, 206}, {254, 176},
          {148, 176}},
      Lit(p.hair));
  Plane(d, {{130, 154}, {138, 106}, {170, 80}, {220, 76}, {262, 104}, {274, 154}, {236, 140}, {168, 140}}, Lit(0xE8503A));
  Plane(d, {{262, 130}, {304, 142}, {306, 154}, {270, 156}}, Of(0xE8503A).Darker(.4f));
  for (float x : {158.f, 168.f, 226.f, 236.f}) d.Fill(Path::Circle(x, 226 + 4 * float(int(x) % 2), 2.2f), Of(0xB5673F));
}

// A bear of a man in a bandana
static void JorvathBehind(Drawing& d, const Person& p) { Plane(d, {{126, 130}, {274, 130}, {296, 320}, {104, 320}}, Lit(p.hair)); }
static void JorvathFace(Drawing& d, const Person& p) {
  Beard(d, p, 76);
  Plane(d, {{130, 168}, {136, 120}, {164, 92}, {206, 84}, {246, 96}, {268, 124}, {272, 168}, {200, 148}}, Lit(p.trim));
  for (int i = 0; i < 6; ++i) d.Fill(Path::Circle(150 + float(i) * 21, 126 + 9 * float(i % 2), 4.5f), Of(0xF4F0E8));
  Plane(d, {{266, 146}, {300, 160}, {292, 178}, {268, 166}}, Of(p.trim).Darker(.35f));
}

static const Person people[] = {
    {"Vorlan", 0xC98F68, 0x8E949C, 0x4C5A3C, 0x2C3327, 0x3E6A8A, 58, 9, -3, nullptr, Vest, VorlanFace},
    {"Wrenna", 0xE9B48E, 0x16B5A8, 0xC22C38, 0x1B1F27, 0x1D7A6A, 42, 3, 9, WrennaBehind, Jacket, WrennaFace},
    {"Bastro", 0x7A4A30, 0x1E1714, 0xE07B27, 0xE9E3D6, 0x2B1A12, 48, -3, 7, BastroBehind, BastroClothes, BastroFace},
    {"Dravin", 0xD9A072, 0xF2C84B, 0x2BACFF, 0xFFDA00, 0x3B2A1A, 50, 8, 12, nullptr, DravinClothes, DravinFace},
    {"Ivarde", 0xF0C7A6, 0x6B3FA0, 0x3A2B5E, 0x39E0D0, 0x39E0D0, 40, 1, 0, IvardeBehind, Hoodie, IvardeFace},
    {"Selvane", 0xD8A888, 0x14161C, 0x232A36, 0x8FA3BC, 0x6E8296, 40, 7, -2, SelvaneBehind, HighCollar, SelvaneFace},
    {"Dresk", 0xB98262, 0x15171B, 0x1D2024, 0xF40446, 0xE8EDF2, 54, 12, 0, nullptr, HighCollar, DreskFace},
    {"Sarnoval", 0xC08A5E, 0x201812, 0x5B2C6F, 0xF2EDE2, 0x3A2417, 44, 2, 8, nullptr, SarnovalClothes, SarnovalFace},
    {"Varsk", 0xE3B999, 0xEDF3FA, 0x16324F, 0x2BACFF, 0x2BACFF, 54, 10, -4, nullptr, VarskClothes, VarskFace},
    {"Brakmor", 0xB7795A, 0x7E2318, 0x2A2320, 0x4A3D36, 0x2A1510, 64, 14, -7, nullptr, BrakmorClothes, BrakmorFace},
    {"Calvex", 0x9C6644, 0x17120F, 0xE8B71A, 0x171B22, 0x3A2417, 50, 6, 7, nullptr, RaceSuit, CalvexFace},
    {"Zephra", 0xD39A73, 0xF26AA8, 0xF4F0E8, 0x9A5BE0, 0x6B3FA0, 41, -4, 10, ZephraBehind, Hoodie, ZephraFace},
    {"Pindral", 0xF0C09A, 0xA8542A, 0x38C172, 0xF4F0E8, 0x4A7A3A, 44, -5, 11, nullptr, Hoodie, PindralFace},
    {"Jorvath", 0xA86B48, 0x2A211C, 0x2B3440, 0xE8503A, 0x2B1A12, 60, 4, 5, JorvathBehind, TankTop, JorvathFace},
};

// ---- the face that they share

static void Eye(Drawing& d, const Person& p, float x, float inner) {  // inner: towards the nose
  Plane(d, {{x - 15, 200}, {x - 7, 191}, {x + 8, 191}, {x + 15, 199}, {x + 6, 206}, {x - 8, 206}}, Of(0xF2F0EC));
  d.Fill(Path::Circle(x - 3, 198, 6.6f), Of(p.eyes));
  d.Fill(Path::Circle(x - 3, 198, 3), Of(0x0E0C0B));
  d.Fill(Path::Circle(x - 5, 195.5f, 1.7f), Colour{});
  Line(d, {{x - 17, 200}, {x - 8, 190}, {x + 9, 190}, {x + 17, 199}}, 4.2f, Of(0x1C1411));
  const float in = x + inner * 19, out = x - inner * 20;
  Plane(d, {{in, 176 + p.brow * .7f}, {out, 174 - p.brow * .25f}, {out - inner * 4, 180}, {in, 185 + p.brow * .7f}},
      Of(p.hair).Darker(.35f));
}

static void PaintPerson(Drawing& d, const Person& p) {
  const Colour skin = Of(p.skin), shade = skin.Darker(.28f);
  if (p.behind) p.behind(d, p);
  Plane(
      d, {{162, 262}, {238, 262}, {250, 326}, {200, 370}, {150, 326}}, Paint::Down(skin.Darker(.45f), skin.Darker(.15f), 290, 345));
  p.dress(d, p);
  for (float x : {134.f, 266.f}) d.Fill(Path::Ellipse(x, 206, 10, 19), x < 200 ? skin : shade);
  const float j = p.jaw;
  const Path face = Path::Of({{136, 150}, {164, 112}, {236, 112}, {264, 150}, {264, 212}, {200 + j, 266}, {200 + j * .5f, 300},
      {200 - j * .5f, 300}, {200 - j, 266}, {136, 212}});
  d.Fill(face, Paint::Across(skin.Lighter(.14f), skin, 136, 250));
  d.Inside(face);
  Plane(d, {{238, 100}, {270, 100}, {270, 320}, {212, 320}, {222, 282}, {242, 240}, {234, 190}},
      shade.Alpha(.75f));  // the side in the shade
  Plane(d, {{140, 214}, {168, 226}, {176, 262}, {150, 262}}, skin.Darker(.12f).Alpha(.5f));
  d.Inside({});
  Eye(d, p, 162, 1);
  Eye(d, p, 222, -1);
  Plane(d, {{192, 188}, {200, 190}, {206, 232}, {192, 238}}, shade.Alpha(.8f));
  Plane(d, {{192, 190}, {192, 238}, {180, 231}}, skin.Lighter(.22f));
  Line(d, {{168, 258 - p.smile}, {184, 260}, {206, 260}, {220, 258 - p.smile * .35f}}, 5, Of(0x6B2E26));
  Line(d, {{182, 270}, {204, 270}}, 3.5f, shade);
  p.front(d, p);
}

static Sprite Portrait(std::string_view name, float, Colour) {
  for (auto& person : people)
    if (person.name == name) return {Sprite::Icon, {400, 500}, 0, 1, [&person](Drawing& d) { PaintPerson(d, person); }};
  return {};
}

// Their heads in a frame, as those of all other drivers: "head/Varsk".
static void PaintHead(Drawing& d, const Person& p) {
  const Path frame = Path::Rectangle(0, 0, 320, 320, 50);
  const Colour ground = Of(0x35576E);
  d.Fill(frame, {ground.Lighter(.3f), ground.Darker(.45f), {20, 0}, {300, 320}});
  Drawing whole(int(400 * d.scale), int(500 * d.scale), d.scale);
  PaintPerson(whole, p);
  const int left = int(40 * d.scale), top = int(38 * d.scale);
  for (int y = 0; y < d.pixelHeight; ++y)
    for (int x = 0; x < d.pixelWidth; ++x) {
      const Vector4 over = whole.pixels[size_t((y + top) * whole.pixelWidth + x + left)];
      Vector4& pixel = d.pixels[size_t(y * d.pixelWidth + x)];
      pixel = over + pixel * (1 - over.w);
    }
  d.Trim(frame);
}
static Sprite Head(std::string_view name, float, Colour) {
  for (auto& person : people)
    if (person.name == name) return {Sprite::Icon, {320, 320}, 0, 1, [&person](Drawing& d) { PaintHead(d, person); }};
  return {};
}

static const SpriteFamily personFamily("person", &Portrait), headFamily("head", &Head);

}  // namespace
}  // namespace content::people
