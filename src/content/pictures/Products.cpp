// The products of the store, in pictures of 160 by 128 units; x points right, y down. Larger packs show more: from a few coins to a
// vault full of gold.
#include "engine/interface/Colors.h"
#include "engine/interface/Sprites.h"

using namespace engine;

namespace content::products {
namespace {

constexpr Color shine = Color::Hex(0xFFF3B0);
constexpr Color gold = Color::Hex(0xFFC21A);
constexpr Color amber = Color::Hex(0xD97A00);
constexpr Color steel = Color::Hex(0xB4C0CC);
constexpr Color dark = Color::Hex(0x1B222C);
constexpr float ground = 120;  // y of the foot of most things

void PaintShadow(Drawing& d, float width) { d.Fill(Path::Ellipse(80, ground, width / 2, 5), Color{0, 0, 0, .6f}, 4); }

// An item of a pile: a bar or a bundle.
struct Item {
  // x, y: lower left corner of the item's front
  void (*paint)(Drawing& d, float x, float y, float width);

  // Distances between items and between rows, relative to an item's width
  float step;
  float rowHeight;
};

// A pyramid of bars or bundles. Each row lies on the gaps of the row below.
struct Pile {
  float middle;  // x
  float y;       // of the lowest row's foot
  float itemWidth;
  int bottomCount;  // number of items in the lowest row
  int rows;
};

void PaintPile(Drawing& d, const Item& item, const Pile& pile) {
  const float width = pile.itemWidth;
  for (int row = 0; row < pile.rows; ++row) {
    const int count = pile.bottomCount - row;
    const float y = pile.y - float(row) * width * item.rowHeight;
    for (int i = 0; i < count; ++i) {
      const float fromMiddle = float(i) - float(count) / 2;
      item.paint(d, pile.middle + fromMiddle * width * item.step, y, width);
    }
  }
}

// ---- gold

// Paints a bar of gold. x, y: left corner of its foot; w: its length
void PaintBar(Drawing& d, float x, float y, float w) {
  const float h = w * .36f, inset = w * .1f, depth = w * .2f;
  const Path front = Path::Polygon({{x, y}, {x + inset, y - h}, {x + w - inset, y - h}, {x + w, y}});
  const Path top = Path::Polygon(
      {{x + inset, y - h}, {x + inset * 2.2f, y - h - depth}, {x + w - inset * 2.2f, y - h - depth}, {x + w - inset, y - h}});
  const Path stamp = Path::Polygon({{x + inset * 2, y - h * .72f}, {x + w - inset * 2, y - h * .72f},
      {x + w - inset * 1.8f, y - h * .3f}, {x + inset * 1.8f, y - h * .3f}});
  const Path rightEdge = Path::Polygon({{x + w, y}, {x + w - inset, y - h}});
  d.Fill(front, Paint::Down(gold, amber, y - h, y));
  d.Fill(top, Paint::Down(shine, Color::Hex(0xFFDE6A), y - h - depth, y - h));
  d.Fill(stamp, amber.TimesAlpha(.35f));
  d.Stroke(rightEdge, w * .02f, amber.Darker(.4f));
}

void PaintBars(Drawing& d, const Pile& pile) { PaintPile(d, {.paint = PaintBar, .step = 1.02f, .rowHeight = .45f}, pile); }

// Paints a stack of coins, from the lowest one up. x, y: centre of the lowest coin's underside
void PaintCoins(Drawing& d, float x, float y, float radius, int count) {
  for (int i = 0; i < count; ++i) {
    d.Fill(Path::Ellipse(x, y, radius, radius * .44f), amber.Darker(.3f));
    d.Fill(Path::Ellipse(x, y - radius * .26f, radius, radius * .44f), Paint::Across(shine, amber, x - radius, x + radius));
    d.Fill(Path::Ellipse(x, y - radius * .26f, radius * .72f, radius * .3f), Paint::Across(gold, amber, x - radius, x + radius));
    y -= radius * .34f;
  }
}

void PaintFewCoins(Drawing& d) {
  PaintShadow(d, 96);
  PaintCoins(d, 62, 104, 24, 3);
  PaintCoins(d, 106, 112, 22, 1);
  PaintCoins(d, 72, 118, 22, 1);
}

void PaintBarsAndCoins(Drawing& d) {
  PaintShadow(d, 130);
  PaintBars(d, {.middle = 80, .y = 112, .itemWidth = 38, .bottomCount = 3, .rows = 3});
  PaintCoins(d, 28, 118, 15, 2);
  PaintCoins(d, 132, 119, 14, 1);
}

void PaintBriefcase(Drawing& d) {
  PaintShadow(d, 144);
  const Path lid = Path::Rectangle(22, 14, 116, 64, 8), lining = Path::Rectangle(30, 22, 100, 52, 4);
  d.Fill(lid, Paint::Down(Color::Hex(0x5B3B26), Color::Hex(0x2E1C12), 14, 78));
  d.Fill(lining, Paint::Down(Color::Hex(0x8C2634), Color::Hex(0x4E1420), 22, 74));
  PaintBars(d, {.middle = 80, .y = 92, .itemWidth = 30, .bottomCount = 4, .rows = 3});

  constexpr float top = 80, bottom = 118;  // of the case
  const Path front = Path::Rectangle(14, top, 132, bottom - top, 8), upperEdge = Path::Rectangle(14, top, 132, 3, 1);
  const Path handle = Path().Move(66, 96).Line(66, 107).Line(94, 107).Line(94, 96);
  d.Fill(front, Paint::Down(Color::Hex(0x8A5B39), Color::Hex(0x3F2617), top, bottom));
  d.Fill(upperEdge, Color{1, 1, 1, .35f});
  for (float x : {34.f, 112.f}) {
    const Path latch = Path::Rectangle(x, top, 14, 13, 2);
    d.Fill(latch, Paint::Down(shine, amber, top, top + 13));
  }
  d.Stroke(handle, 5, Color::Hex(0x1F130C));
}

// Paints the trunk of a car, seen from behind.
void PaintTrunk(Drawing& d) {
  const Color paint = Color::Hex(0x2F6FB8);
  PaintShadow(d, 156);
  for (float x : {14.f, 122.f}) {
    const Path tyre = Path::Rectangle(x, 96, 24, 24, 5);
    d.Fill(tyre, Color::Hex(0x0B0E12));
  }
  const Path openLid = Path::Polygon({{30, 4}, {130, 4}, {142, 26}, {18, 26}});
  d.Fill(openLid, Paint::Down(paint.Lighter(.3f), paint.Darker(.35f), 4, 26));
  for (float x : {24.f, 133.f}) {
    const Path strut = Path::Rectangle(x, 24, 3, 44);
    d.Fill(strut, steel.Darker(.4f));
  }
  const Path inside = Path::Polygon({{20, 50}, {140, 50}, {146, 84}, {14, 84}});
  d.Fill(inside, Color::Hex(0x0C1016));
  PaintBars(d, {.middle = 80, .y = 84, .itemWidth = 29, .bottomCount = 4, .rows = 4});

  const Path back = Path::Rectangle(4, 74, 152, 36, 9), upperEdge = Path::Rectangle(10, 75, 140, 2.5f, 1);
  const Path licencePlate = Path::Rectangle(60, 84, 40, 13, 2), bumper = Path::Rectangle(4, 101, 152, 10, 4);
  d.Fill(back, Paint::Down(paint.Lighter(.25f), paint.Darker(.5f), 74, 110));
  d.Fill(upperEdge, Color{1, 1, 1, .5f});
  for (float x : {11.f, 121.f}) {
    const Path tailLamp = Path::Rectangle(x, 83, 28, 10, 3);
    d.Fill(tailLamp, Paint::Down(Color::Hex(0xFF5A5A), Color::Hex(0xB00020), 83, 93));
  }
  d.Fill(licencePlate, Color::Hex(0xE8EDF2));
  d.Fill(bumper, Paint::Down(steel, steel.Darker(.6f), 101, 111));
}

// Paints the side of a truck's open load bed.
void PaintLoadBed(Drawing& d) {
  constexpr float top = 70, bottom = 96;
  const Path side = Path::Rectangle(2, top, 104, bottom - top, 3), upperEdge = Path::Rectangle(2, top, 104, 3);
  d.Fill(side, Paint::Down(Color::Hex(0x5A6674), Color::Hex(0x2A323C), top, bottom));
  for (float x = 12; x < 100; x += 16) {
    const Path groove = Path::Rectangle(x, top + 3, 3, 20);
    d.Fill(groove, Color{0, 0, 0, .3f});
  }
  d.Fill(upperEdge, Color{1, 1, 1, .35f});
}

// Paints the cab of a truck that drives to the right.
void PaintCab(Drawing& d) {
  const Color paint = Color::Hex(0xC4402E);
  Path cab;
  cab.Move(108, 98).Line(108, 38).Curve(109, 32, 115, 32).Line(134, 32).Curve(139, 32, 141, 38);  // rear wall and roof
  cab.Line(148, 60).Line(157, 66).Line(157, 98);                                                  // windscreen and bonnet
  const Path window = Path::Polygon({{116, 40}, {133, 40}, {141, 61}, {116, 61}}), headlamp = Path::Rectangle(151, 74, 6, 9, 2);
  d.Fill(cab, Paint::Down(paint.Lighter(.3f), paint.Darker(.4f), 32, 98));
  d.Fill(window, Paint::Down(Color::Hex(0x9CC3DA), Color::Hex(0x2B4254), 40, 61));
  d.Fill(headlamp, shine);
}

void PaintTruckWheel(Drawing& d, float x) {
  constexpr float y = 106;
  const Path tyre = Path::Circle(x, y, 14), rim = Path::Circle(x, y, 7.5f);
  d.Fill(tyre, Color::Hex(0x0B0E12));
  d.Fill(rim, Paint::Down(steel, steel.Darker(.6f), y - 8, y + 8));
}

void PaintTruck(Drawing& d) {
  PaintShadow(d, 158);
  PaintBars(d, {.middle = 54, .y = 86, .itemWidth = 25, .bottomCount = 4, .rows = 4});
  PaintBar(d, 41, 43, 25);  // on top of the pile
  PaintCab(d);
  PaintLoadBed(d);

  const Path chassis = Path::Rectangle(2, 95, 155, 8, 2);
  d.Fill(chassis, dark);
  for (float x : {22.f, 50.f, 132.f}) PaintTruckWheel(d, x);
}

// Paints a vault's door, wide open and seen nearly edge on, with its wheel. middleY: of the door
void PaintVaultDoor(Drawing& d, float middleY) {
  constexpr float doorX = 138;
  const Path edge = Path::Ellipse(doorX + 5, middleY, 15, 54), door = Path::Ellipse(doorX, middleY, 14, 54);
  const Path wheel = Path::Ellipse(doorX, middleY, 6, 22);
  const Path uprightSpoke = Path::Polygon({{doorX, middleY - 25}, {doorX, middleY + 25}});
  const Path levelSpoke = Path::Polygon({{doorX - 7, middleY}, {doorX + 7, middleY}});
  d.Fill(edge, steel.Darker(.65f));
  d.Fill(door, Paint::Across(steel.Lighter(.35f), steel.Darker(.45f), doorX - 14, doorX + 14));
  d.Outline(wheel, 3.5f, dark);
  for (const Path& spoke : {uprightSpoke, levelSpoke}) d.Stroke(spoke, 3, dark);
}

void PaintVault(Drawing& d) {
  PaintShadow(d, 158);
  const Path wall = Path::Rectangle(2, 2, 132, 118, 8);
  d.Fill(wall, Paint::Down(Color::Hex(0x6D7C8C), Color::Hex(0x2B3440), 2, 120));
  for (float x : {12.f, 124.f})
    for (float y : {12.f, 110.f}) {
      const Path bolt = Path::Circle(x, y, 3.5f);
      d.Fill(bolt, dark);
    }

  constexpr float middleY = 61;  // of the opening and of its door
  const Path opening = Path::Circle(66, middleY, 52);
  d.Fill(opening, Paint::Around(Color::Hex(0xA85A00), Color::Hex(0x2A1500), 66, middleY - 5, 54));
  d.Clip(opening);
  PaintBars(d, {.middle = 66, .y = 112, .itemWidth = 27, .bottomCount = 6, .rows = 6});
  d.Clip({});
  d.Outline(opening, 7, Paint::Down(steel.Lighter(.3f), steel.Darker(.55f), 8, 114));
  PaintVaultDoor(d, middleY);

  PaintBars(d, {.middle = 62, .y = 122, .itemWidth = 28, .bottomCount = 4, .rows = 1});
  PaintCoins(d, 128, 121, 12, 2);
}

// ---- cash

// Paints a bundle of notes with a white band. x, y: lower left corner of its front; w: its length
void PaintNotes(Drawing& d, float x, float y, float w) {
  const Color light = Color::Hex(0x9AF07A), deep = Color::Hex(0x2E9E3F);
  const float h = w * .3f, depth = w * .2f, lean = w * .1f;
  const Path front = Path::Rectangle(x, y - h, w, h, 1.5f);
  const Path top = Path::Polygon({{x, y - h}, {x + lean, y - h - depth}, {x + w - lean, y - h - depth}, {x + w, y - h}});
  const Path portrait = Path::Ellipse(x + w / 2, y - h - depth / 2, w * .13f, depth * .34f);
  const Path band = Path::Rectangle(x + w * .38f, y - h, w * .24f, h);
  d.Fill(front, Paint::Down(deep.Lighter(.25f), deep.Darker(.35f), y - h, y));
  for (float edge = .25f; edge < 1; edge += .25f)
    d.Fill(Path::Rectangle(x, y - h * edge, w, w * .015f), Color{0, 0, 0, .25f});  // the notes' edges
  d.Fill(top, Paint::Down(light, deep.Lighter(.3f), y - h - depth, y - h));
  d.Fill(portrait, deep.Darker(.2f));
  d.Fill(band, Paint::Down(Color::Hex(0xFFFFFF), Color::Hex(0xC3CCD6), y - h, y));
}

void PaintBundles(Drawing& d, const Pile& pile) { PaintPile(d, {.paint = PaintNotes, .step = 1.03f, .rowHeight = .37f}, pile); }

void PaintTwoBundles(Drawing& d) {
  PaintShadow(d, 92);
  PaintBundles(d, {.middle = 80, .y = 116, .itemWidth = 62, .bottomCount = 1, .rows = 1});
  PaintNotes(d, 54, 97, 60);
}

void PaintCashHeap(Drawing& d) {
  PaintShadow(d, 150);
  PaintBundles(d, {.middle = 80, .y = 117, .itemWidth = 44, .bottomCount = 3, .rows = 3});
}

void PaintCashBag(Drawing& d) {
  PaintShadow(d, 158);
  const Path handle = Path().Move(36, 62).Curve(38, 8, 80, 8).Curve(122, 8, 124, 62);
  d.Stroke(handle, 6, Color::Hex(0x12161C));
  PaintBundles(d, {.middle = 80, .y = 70, .itemWidth = 30, .bottomCount = 4, .rows = 4});

  const Path bag =
      Path().Move(10, 66).Curve(80, 54, 150, 66).Curve(162, 94, 150, 114).Curve(80, 126, 10, 114).Curve(-2, 94, 10, 66);
  const Path zip = Path().Move(10, 67).Curve(80, 55, 150, 67);
  const Path label = Path::Rectangle(64, 80, 32, 22, 3);
  d.Fill(bag, Paint::Down(Color::Hex(0x4A5666), Color::Hex(0x1A2029), 58, 120));
  d.Stroke(zip, 3.5f, Color::Hex(0x8694A6));
  for (float x : {38.f, 110.f}) {
    const Path strap = Path::Rectangle(x, 62, 11, 56);
    d.Fill(strap, Color::Hex(0x10151C));
  }
  d.Fill(label, Color{1, 1, 1, .1f});
  PaintNotes(d, 8, 124, 34);
  PaintNotes(d, 120, 124, 34);
}

// Paints a film on a screen, crossed out.
void PaintNoAdverts(Drawing& d) {
  const Color pale = Color::Hex(0xD3DBE4);
  const Path frame = Path::Rectangle(22, 20, 116, 78, 9), screen = Path::Rectangle(30, 28, 100, 62, 4);
  const Path playSymbol = Path::Polygon({{68, 42}, {100, 59}, {68, 76}});
  const Path foot = Path::Rectangle(56, 104, 48, 8, 4);
  const Path diagonal = Path::Polygon({{30, 116}, {130, 6}});
  d.Fill(frame, Paint::Down(pale, pale.Darker(.35f), 20, 98));
  d.Fill(screen, Paint::Down(Color::Hex(0x2B4A6B), Color::Hex(0x14202E), 28, 90));
  d.Fill(playSymbol, pale);
  d.Fill(foot, pale.Darker(.4f));
  d.Stroke(diagonal, 20, Color::Hex(0x1A212B));
  d.Stroke(diagonal, 10, colors::Accent);
}

using PaintProduct = void (*)(Drawing&);
constexpr PaintProduct goldPacks[] = {PaintFewCoins, PaintBarsAndCoins, PaintBriefcase, PaintTrunk, PaintTruck, PaintVault};
constexpr PaintProduct cashPacks[] = {PaintTwoBundles, PaintCashHeap, PaintCashBag};

// Returns the pack with this number, counted from 1. Packs with a higher number look like the last one.
PaintProduct PackAt(std::span<const PaintProduct> packs, float number) {
  return packs[size_t(std::clamp(int(number), 1, int(packs.size()))) - 1];
}

// Makes "product/gold1", "product/cash1" and so on, and "product/no-adverts".
Sprite Product(std::string_view kind, float number, Color /*color*/) {
  constexpr Vector2 size{160, 128};
  if (kind == "gold") return {.size = size, .paint = PackAt(goldPacks, number)};
  if (kind == "cash") return {.size = size, .paint = PackAt(cashPacks, number)};
  if (kind == "no-adverts") return {.size = size, .paint = PaintNoAdverts};
  return {};
}

const SpriteFamily productFamily("product", &Product);

// Large symbols of the currencies; DCurrency::GetIcon asks for them by these names.
const SpriteAlias goldLarge("icon/gold-large", "product/gold2");
const SpriteAlias cashLarge("icon/cash-large", "product/cash2");
const SpriteAlias starLarge("icon/star-large", "icon/star");
const SpriteAlias powerLarge("icon/power-large", "icon/power");

}  // namespace
}  // namespace content::products
