// Decals that fit one car each. TigerDecals.cpp, BlossomDecals.cpp, BirdDecals.cpp and OffroadDecals.cpp have more.
//
// Lengths are in metres on the car, see DecalPainting.h. From above, the car is seen with its nose pointing down: y runs to the
// nose at 2.3, and the bonnet begins at 0.8. On the flanks, y runs down from the shoulder.
#include "content/cars/DecalShapes.h"

namespace content::decals {

// ---- stripes

// Paints a wide black panel with bars on the bonnet, and bars that grow thinner along the flanks.
static void PaintGtx(DecalPainting& decal) {
  const Color orange = Ink(0xFF6A14);
  const auto paintPanel = [&](float outset, Color ink) {
    const Path panel = Path::Polygon({{-.5f - outset, 3}, {-.62f - outset, 1.2f}, {-.4f, .9f - outset}, {.4f, .9f - outset},
        {.62f + outset, 1.2f}, {.5f + outset, 3}});
    decal.top.Fill(panel, ink);
  };
  paintPanel(.045f, orange);
  paintPanel(.02f, inkSilver);
  paintPanel(0, inkBlack);
  for (int i = 0; i < 9; ++i)
    decal.top.Fill(Path::Rectangle(-.34f, 1.2f + .1f * float(i), .68f, .075f - .0075f * float(i)), orange);

  for (const DecalFace& flank : decal.flanks) {
    for (int i = 0; i < 26; ++i) {
      const float x = -2.5f + .13f * float(i), width = .1f * (1 - float(i) / 27);
      const auto paintBar = [&](float outset, Color ink) {
        const float left = x - outset, right = x + width + outset;
        flank.Fill(Path::Polygon({{left, .12f}, {right, .12f}, {x + width - .1f + outset, .4f}, {x - .1f - outset, .4f}}), ink);
      };
      paintBar(.008f, inkSilver);
      paintBar(0, inkBlack);
    }
    flank.Fill(Path::Rectangle(-2.6f, .43f, 5.2f, .03f), orange);
  }
}

// Paints stripes along the whole car. They are the same from nose to tail, so the picture is only 4 pixels high.
static void PaintViper(DecalPainting& decal) {
  const Color edge = Ink(0x2A2E34), red = Ink(0xD2141E);
  const auto paintStripe = [&](float left, float width, Color ink) { decal.top.Fill(Path::Rectangle(left, -4, width, 8), ink); };
  paintStripe(-.335f, .67f, edge);  // a dark background, which is visible between the other stripes
  paintStripe(-.325f, .04f, red);
  paintStripe(-.265f, .215f, inkWhite);
  paintStripe(.05f, .215f, inkWhite);
  paintStripe(.285f, .04f, red);
}

// Paints bands in the colours of the seventies around the tail. The picture only covers a strip of 10 cm in the car's middle, and
// the colours at its edges continue across the car. So each band has to fill the picture's whole width.
static void PaintRx500(DecalPainting& decal) {
  constexpr float beyondPicture = 90;  // m
  constexpr float overlap = .002f;     // m
  float y = -.95f;
  const auto addBand = [&](float width, Color ink) {  // further back than the previous band
    y -= width;
    decal.top.Fill(Path::Rectangle(-beyondPicture, y, beyondPicture * 2, width + overlap), ink);
  };
  const Color edge = Ink(0x3A1A0C);
  addBand(.02f, edge);
  addBand(.2f, Ink(0xFFD25A));
  addBand(.2f, Ink(0xFF9A1E));
  addBand(.2f, Ink(0xE8501A));
  addBand(.2f, Ink(0x8C2A14));
  addBand(.02f, edge);
}

// Paints four slanted stripes, which widen towards the tail on the flanks and cross the bonnet, and start numbers.
static void PaintEscort(DecalPainting& decal) {
  const Color colors[] = {inkWhite, Ink(0x1450DC), Ink(0xD2141E), Ink(0xFFC40A)};
  for (const DecalFace& flank : decal.flanks) {
    constexpr float tail = -2.7f, bottom = 1.1f;
    for (size_t i = 0; i < std::size(colors); ++i) {  // each colour covers the lower part of the previous colour
      const float shift = .13f * float(i), top = .1f + shift * .5f;
      const Path stripe = Path::Polygon({{tail, top}, {-.9f + shift, top}, {.3f + shift, bottom}, {tail, bottom}});
      flank.FacingRight().Fill(stripe, colors[i]);
    }
    PaintRoundel(flank, {.06f, .32f}, .26f, "21", inkBlack);
  }
  for (size_t i = 0; i < std::size(colors); ++i) {
    const float shift = .15f * float(i);
    const Path stripe = Path::Polygon({{-.92f, 1.12f + shift}, {.92f, .58f + shift}, {.92f, .73f + shift}, {-.92f, 1.27f + shift}});
    decal.top.Fill(stripe, colors[i]);
  }
  PaintTopNumbers(decal, "21", inkBlack);
}

// ---- a crown

// Paints a crown that is 100 units wide; callers scale it.
static void PaintCrownSign(const DecalFace& face) {
  const Color lightGold = Ink(0xFFE99A);
  const Path crown = Path::Polygon({{-40, 26}, {-50, -20}, {-24, 4}, {0, -36}, {24, 4}, {50, -20}, {40, 26}});
  const Path base = Path::Rectangle(-40, 30, 80, 10, 2);
  face.Outline(crown, 9, inkBlack);
  face.Fill(crown, Paint::Down(lightGold, Ink(0xC88A1A), -36, 26));
  face.Fill(base, inkGold);
  face.Outline(base, 2.5f, inkBlack);
  for (Vector2 ball : {Vector2(-50, -24), {0, -41}, {50, -24}}) {
    face.Fill(Path::Circle(ball.x, ball.y, 8), inkBlack);
    face.Fill(Path::Circle(ball.x, ball.y, 5.5f), lightGold);
  }
  const auto addJewel = [&](float x, Color ink) { face.Fill(Path::Polygon({{x, 8}, {x + 6, 16}, {x, 24}, {x - 6, 16}}), ink); };
  addJewel(-22, Ink(0x1450DC));
  addJewel(0, Ink(0xD2141E));
  addJewel(22, Ink(0x1450DC));
}

// Paints crowns, and two golden lines along each flank.
static void PaintCrown(DecalPainting& decal) {
  PaintCrownSign(decal.top.At({0, 1.38f}, .0032f));  // small enough for an air scoop
  for (const DecalFace& flank : decal.flanks) {
    const auto addLine = [&](float y, float width) {
      flank.Fill(Path::Rectangle(-2.6f, y - .006f, 5.2f, width + .012f), inkBlack);
      flank.Fill(Path::Rectangle(-2.6f, y, 5.2f, width), inkGold);
    };
    addLine(.2f, .05f);
    addLine(.275f, .015f);
    PaintCrownSign(flank.At({0, .5f}, .0024f));
  }
}

// ---- a lowrider

static constexpr Color plum = Ink(0x5A1478), candy = Ink(0xC01E78);

// Paints a panel within fine gold lines. top, bottom: y between which its colour changes
static void PaintCandyPanel(const DecalFace& face, const Path& shape, float top, float bottom) {
  face.Outline(shape, .09f, inkGold);
  face.Outline(shape, .06f, plum);
  face.Outline(shape, .025f, inkGold);
  face.Fill(shape, Paint::Down(candy, Ink(0x3A0A50), top, bottom));
}

static void PaintCandyTop(const DecalFace& top) {
  const Path bonnetPanel = Path()
                               .Move(0, 2.25f)
                               .Curve(.5f, 1.9f, .42f, 1.45f)
                               .Curve(.34f, 1.05f, 0, .86f)
                               .Curve(-.34f, 1.05f, -.42f, 1.45f)
                               .Curve(-.5f, 1.9f, 0, 2.25f);
  const Path roofPanel = Path::Rectangle(-.4f, -.6f, .8f, .5f, .12f);
  const Path bootPanel = Path::Polygon({{-.6f, -2.1f}, {.6f, -2.1f}, {.42f, -1.75f}, {-.42f, -1.75f}});
  PaintWaves(top, {-1, -2.9f}, {1.6f, 2.9f}, .13f, plum, candy);
  PaintCandyPanel(top, bonnetPanel, .8f, 2.3f);
  PaintCandyPanel(top, roofPanel, -.6f, -.1f);
  PaintCandyPanel(top, bootPanel, -2.1f, -1.7f);
  for (float side : {-1.f, 1.f}) {
    const Path scroll =
        Path().Move(0, 1.95f).Curve(.34f * side, 1.7f, .12f * side, 1.4f).Curve(.02f * side, 1.2f, .2f * side, 1.15f);
    top.Stroke(scroll, .02f, inkGold);
  }
}

// Paints scales and panels in glossy candy colours.
static void PaintImpala(DecalPainting& decal) {
  PaintCandyTop(decal.top);
  for (const DecalFace& flank : decal.flanks) {
    const Path pointedPanel = Path().Move(2.3f, .2f).Curve(.4f, -.02f, -2.25f, .08f).Line(-2.3f, .3f).Curve(-.4f, .5f, 2.3f, .2f);
    PaintWaves(flank, {-2.8f, .42f}, {2.8f, .8f}, .13f, plum, candy);
    flank.Fill(Path::Rectangle(-2.8f, .26f, 5.6f, .05f), inkGold);
    PaintCandyPanel(flank, pointedPanel, .02f, .42f);
  }
}

// ---- a flame

// Paints a flame from the doors to the tail. It must not touch the picture's edge, because the edge's colour continues to the nose.
static void PaintWrennaFlame(DecalPainting& decal) {
  const std::vector<Tongue> flame = {
      {.root = {-.02f, .62f}, .tip = {.18f, .66f}, .width = .17f, .bend = 0},
      {.root = {.01f, .56f}, .tip = {-.52f, .46f}, .width = .1f, .bend = .04f},
      {.root = {.05f, .62f}, .tip = {-.9f, .53f}, .width = .11f, .bend = -.05f},
      {.root = {.02f, .69f}, .tip = {-.6f, .65f}, .width = .1f, .bend = .03f},
      {.root = {0, .77f}, .tip = {-1, .72f}, .width = .1f, .bend = 0},
      {.root = {-1.5f, .6f}, .tip = {-2.2f, .48f}, .width = .14f, .bend = .04f},
      {.root = {-1.5f, .7f}, .tip = {-2.4f, .62f}, .width = .14f, .bend = -.04f},
  };
  const std::vector<Layer> layers = {
      {.outset = .014f, .ink = Ink(0x0C1420)},
      {.outset = .004f, .ink = Ink(0x0AB4AA)},
      {.outset = -.01f, .ink = Ink(0x5CF0DC)},
      {.outset = -.022f, .ink = Ink(0xFFF2F6)},
      {.outset = -.03f, .ink = Ink(0xFF3C78)},
  };
  PaintTongues(decal.flanks[0], flame, layers);  // both flanks show the same
}

static const DecalArt carDecals[] = {
    {"decal_custom_gtx", 768, 768, PaintGtx},
    {"decal_custom_viper", 512, 4, PaintViper},
    {"decal_custom_rx500", 4, 512, PaintRx500},
    {"decal_custom_escort", 768, 768, PaintEscort},
    {"decal_custom_crown", 1024, 1024, PaintCrown},
    {"decal_custom_impala", 768, 768, PaintImpala},
    {"decal_wrenna_flame", 256, 1024, PaintWrennaFlame},
};
std::span<const DecalArt> CarDecals() { return carDecals; }

}  // namespace content::decals
