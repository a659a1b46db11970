// The products of the store, in pictures of 160 by 128. Each pack is a larger thing than the one before.
#include "engine/interface/Colours.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::products {
namespace {

constexpr Colour shine = Colour::Hex(0xFFF3B0);
constexpr Colour gold = Colour::Hex(0xFFC21A);
constexpr Colour amber = Colour::Hex(0xD97A00);
constexpr Colour steel = Colour::Hex(0xB4C0CC);
constexpr Colour dark = Colour::Hex(0x1B222C);
constexpr float ground = 120;

static void Shadow(Drawing& d, float width) { d.Fill(Path::Ellipse(80, ground, width / 2, 5), Colour{0, 0, 0, .6f}, 4); }

// ---- gold

static void Bar(Drawing& d, float x, float y, float w) {  // the left corner of its foot, and its length
  const float h = w * .36f, in = w * .1f, back = w * .2f;
  d.Fill(Path::Of({{x, y}, {x + in, y - h}, {x + w - in, y - h}, {x + w, y}}), Paint::Down(gold, amber, y - h, y));
  d.Fill(Path::Of({{x + in, y - h}, {x + in * 2.2f, y - h - back}, {x + w - in * 2.2f, y - h - back}, {x + w - in, y - h}}),
      Paint::Down(shine, Colour::Hex(0xFFDE6A), y - h - back, y - h));
  d.Fill(Path::Of({{x + in * 2, y - h * .72f}, {x + w - in * 2, y - h * .72f}, {x + w - in * 1.8f, y - h * .3f},
             {x + in * 1.8f, y - h * .3f}}),
      amber.Alpha(.35f));
  d.Stroke(Path::Of({{x + w, y}, {x + w - in, y - h}}), w * .02f, amber.Darker(.4f), 0, false);
}
static void Heap(Drawing& d, float middle, float y, float w, int lowest, int rows) {
  for (int row = 0; row < rows; ++row)
    for (int i = 0; i < lowest - row; ++i)
      Bar(d, middle + (float(i) - float(lowest - row) / 2) * w * 1.02f, y - float(row) * w * .45f, w);
}
static void Coins(Drawing& d, float x, float y, float r, int count) {
  for (int i = 0; i < count; ++i, y -= r * .34f) {
    d.Fill(Path::Ellipse(x, y, r, r * .44f), amber.Darker(.3f));
    d.Fill(Path::Ellipse(x, y - r * .26f, r, r * .44f), Paint::Across(shine, amber, x - r, x + r));
    d.Fill(Path::Ellipse(x, y - r * .26f, r * .72f, r * .3f), Paint::Across(gold, amber, x - r, x + r));
  }
}

static void Change(Drawing& d) {  // a few coins
  Shadow(d, 96);
  Coins(d, 62, 104, 24, 3);
  Coins(d, 106, 112, 22, 1);
  Coins(d, 72, 118, 22, 1);
}
static void Pile(Drawing& d) {
  Shadow(d, 130);
  Heap(d, 80, 112, 38, 3, 3);
  Coins(d, 28, 118, 15, 2);
  Coins(d, 132, 119, 14, 1);
}
static void Briefcase(Drawing& d) {
  Shadow(d, 144);
  d.Fill(Path::Rectangle(22, 14, 116, 64, 8), Paint::Down(Colour::Hex(0x5B3B26), Colour::Hex(0x2E1C12), 14, 78));  // the lid
  d.Fill(Path::Rectangle(30, 22, 100, 52, 4), Paint::Down(Colour::Hex(0x8C2634), Colour::Hex(0x4E1420), 22, 74));
  Heap(d, 80, 92, 30, 4, 3);
  d.Fill(Path::Rectangle(14, 80, 132, 38, 8), Paint::Down(Colour::Hex(0x8A5B39), Colour::Hex(0x3F2617), 80, 118));
  d.Fill(Path::Rectangle(14, 80, 132, 3, 1), Colour{1, 1, 1, .35f});
  for (float x : {34.f, 112.f}) d.Fill(Path::Rectangle(x, 80, 14, 13, 2), Paint::Down(shine, amber, 80, 93));
  d.Stroke(Path().Move(66, 96).Line(66, 107).Line(94, 107).Line(94, 96), 5, Colour::Hex(0x1F130C), 0, false);
}
static void Trunk(Drawing& d) {  // of a car, from behind
  const Colour paint = Colour::Hex(0x2F6FB8);
  Shadow(d, 156);
  for (float x : {14.f, 122.f}) d.Fill(Path::Rectangle(x, 96, 24, 24, 5), Colour::Hex(0x0B0E12));
  d.Fill(Path::Of({{30, 4}, {130, 4}, {142, 26}, {18, 26}}),
      Paint::Down(paint.Lighter(.3f), paint.Darker(.35f), 4, 26));  // the lid, up
  for (float x : {24.f, 133.f}) d.Fill(Path::Rectangle(x, 24, 3, 44), steel.Darker(.4f));
  d.Fill(Path::Of({{20, 50}, {140, 50}, {146, 84}, {14, 84}}), Colour::Hex(0x0C1016));
  Heap(d, 80, 84, 29, 4, 4);
  d.Fill(Path::Rectangle(4, 74, 152, 36, 9), Paint::Down(paint.Lighter(.25f), paint.Darker(.5f), 74, 110));
  d.Fill(Path::Rectangle(10, 75, 140, 2.5f, 1), Colour{1, 1, 1, .5f});
  for (float x : {11.f, 121.f})
    d.Fill(Path::Rectangle(x, 83, 28, 10, 3), Paint::Down(Colour::Hex(0xFF5A5A), Colour::Hex(0xB00020), 83, 93));
  d.Fill(Path::Rectangle(60, 84, 40, 13, 2), Colour::Hex(0xE8EDF2));
  d.Fill(Path::Rectangle(4, 101, 152, 10, 4), Paint::Down(steel, steel.Darker(.6f), 101, 111));
}
static void Truck(Drawing& d) {
  const Colour paint = Colour::Hex(0xC4402E);
  Shadow(d, 158);
  Heap(d, 54, 86, 25, 4, 4);
  Bar(d, 41, 43, 25);
  d.Fill(Path()
             .Move(108, 98)
             .Line(108, 38)
             .Curve(109, 32, 115, 32)
             .Line(134, 32)
             .Curve(139, 32, 141, 38)
             .Line(148, 60)
             .Line(157, 66)
             .Line(157, 98),
      Paint::Down(paint.Lighter(.3f), paint.Darker(.4f), 32, 98));
  d.Fill(Path::Of({{116, 40}, {133, 40}, {141, 61}, {116, 61}}), Paint::Down(Colour::Hex(0x9CC3DA), Colour::Hex(0x2B4254), 40, 61));
  d.Fill(Path::Rectangle(151, 74, 6, 9, 2), shine);
  d.Fill(Path::Rectangle(2, 70, 104, 26, 3), Paint::Down(Colour::Hex(0x5A6674), Colour::Hex(0x2A323C), 70, 96));
  for (float x = 12; x < 100; x += 16) d.Fill(Path::Rectangle(x, 73, 3, 20), Colour{0, 0, 0, .3f});
  d.Fill(Path::Rectangle(2, 70, 104, 3), Colour{1, 1, 1, .35f});
  d.Fill(Path::Rectangle(2, 95, 155, 8, 2), dark);
  for (float x : {22.f, 50.f, 132.f}) {
    d.Fill(Path::Circle(x, 106, 14), Colour::Hex(0x0B0E12));
    d.Fill(Path::Circle(x, 106, 7.5f), Paint::Down(steel, steel.Darker(.6f), 98, 114));
  }
}
static void Vault(Drawing& d) {
  Shadow(d, 158);
  d.Fill(Path::Rectangle(2, 2, 132, 118, 8), Paint::Down(Colour::Hex(0x6D7C8C), Colour::Hex(0x2B3440), 2, 120));
  for (Vector2 at : {Vector2(12, 12), Vector2(124, 12), Vector2(12, 110), Vector2(124, 110)})
    d.Fill(Path::Circle(at.x, at.y, 3.5f), dark);
  const Path mouth = Path::Circle(66, 61, 52);
  d.Fill(mouth, Paint::Around(Colour::Hex(0xA85A00), Colour::Hex(0x2A1500), 66, 56, 54));
  d.Inside(mouth);
  Heap(d, 66, 112, 27, 6, 6);
  d.Inside({});
  d.Stroke(mouth, 7, Paint::Down(steel.Lighter(.3f), steel.Darker(.55f), 8, 114));
  d.Fill(Path::Ellipse(143, 61, 15, 54), steel.Darker(.65f));  // the door, wide open
  d.Fill(Path::Ellipse(138, 61, 14, 54), Paint::Across(steel.Lighter(.35f), steel.Darker(.45f), 124, 152));
  d.Stroke(Path::Ellipse(138, 61, 6, 22), 3.5f, dark);
  d.Stroke(Path::Of({{138, 36}, {138, 86}}), 3, dark, 0, false);
  d.Stroke(Path::Of({{131, 61}, {145, 61}}), 3, dark, 0, false);
  Heap(d, 62, 122, 28, 4, 1);
  Coins(d, 128, 121, 12, 2);
}

// ---- cash

static void Notes(Drawing& d, float x, float y, float w) {
  const Colour light = Colour::Hex(0x9AF07A), deep = Colour::Hex(0x2E9E3F);
  const float h = w * .3f, back = w * .2f, lean = w * .1f;
  d.Fill(Path::Rectangle(x, y - h, w, h, 1.5f), Paint::Down(deep.Lighter(.25f), deep.Darker(.35f), y - h, y));
  for (float edge = .25f; edge < 1; edge += .25f)
    d.Fill(Path::Rectangle(x, y - h * edge, w, w * .015f), Colour{0, 0, 0, .25f});  // the notes' edges
  d.Fill(Path::Of({{x, y - h}, {x + lean, y - h - back}, {x + w - lean, y - h - back}, {x + w, y - h}}),
      Paint::Down(light, deep.Lighter(.3f), y - h - back, y - h));
  d.Fill(Path::Ellipse(x + w / 2, y - h - back / 2, w * .13f, back * .34f), deep.Darker(.2f));
  d.Fill(Path::Rectangle(x + w * .38f, y - h, w * .24f, h), Paint::Down(Colour::Hex(0xFFFFFF), Colour::Hex(0xC3CCD6), y - h, y));
}
static void Bundles(Drawing& d, float middle, float y, float w, int lowest, int rows) {
  for (int row = 0; row < rows; ++row)
    for (int i = 0; i < lowest - row; ++i)
      Notes(d, middle + (float(i) - float(lowest - row) / 2) * w * 1.03f, y - float(row) * w * .37f, w);
}
static void Stash(Drawing& d) {
  Shadow(d, 92);
  Bundles(d, 80, 116, 62, 1, 1);
  Notes(d, 54, 97, 60);
}
static void Score(Drawing& d) {
  Shadow(d, 150);
  Bundles(d, 80, 117, 44, 3, 3);
}
static void Heist(Drawing& d) {
  Shadow(d, 158);
  d.Stroke(Path().Move(36, 62).Curve(38, 8, 80, 8).Curve(122, 8, 124, 62), 6, Colour::Hex(0x12161C), 0, false);
  Bundles(d, 80, 70, 30, 4, 4);
  d.Fill(Path().Move(10, 66).Curve(80, 54, 150, 66).Curve(162, 94, 150, 114).Curve(80, 126, 10, 114).Curve(-2, 94, 10, 66),
      Paint::Down(Colour::Hex(0x4A5666), Colour::Hex(0x1A2029), 58, 120));
  d.Stroke(Path().Move(10, 67).Curve(80, 55, 150, 67), 3.5f, Colour::Hex(0x8694A6), 0, false);
  for (float x : {38.f, 110.f}) d.Fill(Path::Rectangle(x, 62, 11, 56), Colour::Hex(0x10151C));
  d.Fill(Path::Rectangle(64, 80, 32, 22, 3), Colour{1, 1, 1, .1f});
  Notes(d, 8, 124, 34);
  Notes(d, 120, 124, 34);
}

static void NoAdverts(Drawing& d) {  // a film on a screen, crossed out
  const Colour pale = Colour::Hex(0xD3DBE4);
  d.Fill(Path::Rectangle(22, 20, 116, 78, 9), Paint::Down(pale, pale.Darker(.35f), 20, 98));
  d.Fill(Path::Rectangle(30, 28, 100, 62, 4), Paint::Down(Colour::Hex(0x2B4A6B), Colour::Hex(0x14202E), 28, 90));
  d.Fill(Path::Of({{68, 42}, {100, 59}, {68, 76}}), pale);
  d.Fill(Path::Rectangle(56, 104, 48, 8, 4), pale.Darker(.4f));
  d.Stroke(Path::Of({{30, 116}, {130, 6}}), 20, Colour::Hex(0x1A212B), 0, false);
  d.Stroke(Path::Of({{30, 116}, {130, 6}}), 10, colours::Accent, 0, false);
}

static Sprite Product(std::string_view kind, float number, Colour) {
  static constexpr void (*golds[])(Drawing&) = {Change, Pile, Briefcase, Trunk, Truck, Vault};
  static constexpr void (*cashes[])(Drawing&) = {Stash, Score, Heist};
  void (*paint)(Drawing&) = nullptr;
  if (kind == "gold" && number >= 1 && number <= 6) paint = golds[int(number) - 1];
  if (kind == "cash" && number >= 1 && number <= 3) paint = cashes[int(number) - 1];
  if (kind == "no-adverts") paint = NoAdverts;
  if (!paint) return {};
  return {Sprite::Icon, {160, 128}, 0, 1, paint};
}

static const SpriteFamily productFamily("product", &Product);
static const SpriteAlias goldLarge("icon/gold-large", "product/gold2");
static const SpriteAlias cashLarge("icon/cash-large", "product/cash2");
static const SpriteAlias starLarge("icon/star-large", "icon/star");
static const SpriteAlias powerLarge("icon/power-large", "icon/power");

}  // namespace
}  // namespace content::products
