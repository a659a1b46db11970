// Decals that fit one car each; BirdDecals.cpp and OffroadDecals.cpp have more. Lengths are in metres on the car, see
// DecalPainting.h.
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// ---- the beast: a tiger, from its eyes on the bonnet to its flanks

static const Color tigerBlack = Ink(0x14100E);

static void PaintTigerFlank(const DecalFace& flank, Dice& dice) {
  const Path belly = Path().Move(-3, 1.2f).Line(-3, .6f).Curve(0, .45f, 3, .62f).Line(3, 1.2f);
  flank.Fill(belly, inkWhite);
  for (int i = 0; i < 17; ++i) {  // stripes from above, and shorter ones from below
    const float x = -2.4f + .3f * float(i);
    const float upperShift = dice.Between(-.2f, .1f), upperEnd = dice.Between(.35f, .62f);
    const float upperWidth = dice.Between(.1f, .15f), upperBend = dice.Between(-.06f, .06f);
    const float lowerShift = dice.Between(0, .25f), lowerEnd = dice.Between(.42f, .6f), lowerBend = dice.Between(-.04f, .04f);
    const Tongue upper{.root = {x, -.2f}, .tip = {x + upperShift, upperEnd}, .width = upperWidth, .bend = upperBend};
    const Tongue lower{.root = {x + .14f, .95f}, .tip = {x + lowerShift, lowerEnd}, .width = .09f, .bend = lowerBend};
    for (const Tongue& stripe : {upper, lower}) flank.Fill(PathOf(stripe), tigerBlack);
  }
}

// Paints one half of the face. side: -1 left, 1 right
static void PaintTigerFace(const DecalFace& face, float side) {
  const auto point = [&](float x, float y) { return Vector2(x * side, y); };
  const Path socket =
      Path::Polygon({point(.08f, .02f), point(.46f, -.16f), point(.5f, -.06f), point(.34f, .1f), point(.16f, .12f)});
  const Path eye = Path::Polygon({point(.15f, .04f), point(.4f, -.08f), point(.32f, .06f), point(.2f, .09f)});
  const Path pupil = Path::Ellipse(.28f * side, .015f, .022f, .05f);
  const Path muzzle = Path().Move(0, .3f).Curve(.3f * side, .26f, .42f * side, .5f).Curve(.2f * side, .62f, 0, .5f);
  const Path tooth = Path::Polygon({point(.14f, .48f), point(.24f, .49f), point(.18f, .7f)});
  face.Fill(socket, tigerBlack);
  face.Fill(eye, Ink(0xE8FF4A));
  face.Fill(pupil, tigerBlack);
  face.Fill(muzzle, inkWhite);
  face.Fill(tooth, inkWhite);
  for (float y : {.4f, .46f})  // whiskers
    face.Stroke(Path().Move(.18f * side, y).Curve(.5f * side, y - .05f, .8f * side, y + .08f), .012f, tigerBlack);
}

static void PaintBeast(DecalPainting& decal) {
  FillAll(decal, FromNoseToTail(decal, Ink(0xFF9A1E), Ink(0xE05A0A)));
  Dice dice(3);
  for (const DecalFace& flank : decal.flanks) PaintTigerFlank(flank, dice);
  for (float side : {-1.f, 1.f}) {
    for (int i = 0; i < 15; ++i) {
      const float y = -2.3f + .24f * float(i);
      const float tipX = dice.Between(.08f, .3f), shift = dice.Between(0, .16f), width = dice.Between(.1f, .14f);
      const Tongue stripe{.root = {1.05f * side, y}, .tip = {tipX * side, y + shift}, .width = width, .bend = .05f};
      decal.top.Fill(PathOf(stripe), tigerBlack);
    }
    PaintTigerFace(decal.top.At({0, 1.62f}, 1), side);
  }
  const Path nose = Path::Polygon({{-.13f, 1.82f}, {.13f, 1.82f}, {0, 1.98f}});
  decal.top.Fill(nose, Ink(0x2A1210));
}

// ---- stripes, signs and flowers

// Paints a wide black panel on the bonnet, and bars that grow thinner along the flanks.
static void PaintGtx(DecalPainting& decal) {
  const Color orange = Ink(0xFF6A14);
  for (const auto& [outset, ink] : {std::pair(.045f, orange), {.02f, inkSilver}, {0.f, inkBlack}})  // the lowest layer first
    decal.top.Fill(Path::Polygon({{-.5f - outset, 3}, {-.62f - outset, 1.2f}, {-.4f, .9f - outset}, {.4f, .9f - outset},
                       {.62f + outset, 1.2f}, {.5f + outset, 3}}),
        ink);
  for (int i = 0; i < 9; ++i)
    decal.top.Fill(Path::Rectangle(-.34f, 1.2f + .1f * float(i), .68f, .075f - .0075f * float(i)), orange);
  for (const DecalFace& flank : decal.flanks) {
    for (int i = 0; i < 26; ++i) {
      const float x = -2.5f + .13f * float(i), width = .1f * (1 - float(i) / 27);
      for (float outset : {.008f, 0.f})
        flank.Fill(Path::Polygon(
                       {{x - outset, .12f}, {x + width + outset, .12f}, {x + width - .1f + outset, .4f}, {x - .1f - outset, .4f}}),
            outset ? inkSilver : inkBlack);
    }
    flank.Fill(Path::Rectangle(-2.6f, .43f, 5.2f, .03f), orange);
  }
}

// Paints stripes along the whole car. They are the same from nose to tail, so the picture is only 4 pixels high.
static void PaintViper(DecalPainting& decal) {
  struct Band {
    float left, width;
    Color ink;
  };
  const Color edge = Ink(0x2A2E34), red = Ink(0xD2141E);
  for (const Band& band :
      {Band{-.335f, .67f, edge}, {-.325f, .04f, red}, {-.265f, .215f, inkWhite}, {.05f, .215f, inkWhite}, {.285f, .04f, red}})
    decal.top.Fill(Path::Rectangle(band.left, -4, band.width, 8), band.ink);
}

// Paints bands in the colours of the seventies around the tail. The picture only covers a strip of 10 cm in the car's middle, and
// the colours at its edges continue across the car. So each band has to fill the picture's whole width.
static void PaintRx500(DecalPainting& decal) {
  constexpr float beyondPicture = 90;  // m
  float bandEnd = -.95f;               // y
  for (auto [width, hex] :
      {std::pair(.02f, 0x3A1A0Cu), {.2f, 0xFFD25Au}, {.2f, 0xFF9A1Eu}, {.2f, 0xE8501Au}, {.2f, 0x8C2A14u}, {.02f, 0x3A1A0Cu}}) {
    bandEnd -= width;
    decal.top.Fill(Path::Rectangle(-beyondPicture, bandEnd, beyondPicture * 2, width + .002f), Ink(hex));
  }
}

// Paints a crown that is 100 units wide; callers scale it.
static void PaintCrownSign(const DecalFace& face) {
  const Path crown = Path::Polygon({{-40, 26}, {-50, -20}, {-24, 4}, {0, -36}, {24, 4}, {50, -20}, {40, 26}});
  face.Outline(crown, 9, inkBlack);
  face.Fill(crown, Paint::Down(Ink(0xFFE99A), Ink(0xC88A1A), -36, 26));
  face.Fill(Path::Rectangle(-40, 30, 80, 10, 2), Ink(0xE8B23A));
  face.Outline(Path::Rectangle(-40, 30, 80, 10, 2), 2.5f, inkBlack);
  for (Vector2 ball : {Vector2(-50, -24), {0, -41}, {50, -24}}) {
    face.Fill(Path::Circle(ball.x, ball.y, 8), inkBlack);
    face.Fill(Path::Circle(ball.x, ball.y, 5.5f), Ink(0xFFE99A));
  }
  for (auto [x, hex] : {std::pair(-22.f, 0x1450DCu), {0.f, 0xD2141Eu}, {22.f, 0x1450DCu}})
    face.Fill(Path::Polygon({{x, 8}, {x + 6, 16}, {x, 24}, {x - 6, 16}}), Ink(hex));
}

static void PaintCrown(DecalPainting& decal) {
  PaintCrownSign(decal.top.At({0, 1.38f}, .0032f));  // small enough for an air scoop
  for (const DecalFace& flank : decal.flanks) {
    for (const auto& [y, width] : {std::pair(.2f, .05f), {.275f, .015f}}) {
      flank.Fill(Path::Rectangle(-2.6f, y - .006f, 5.2f, width + .012f), inkBlack);
      flank.Fill(Path::Rectangle(-2.6f, y, 5.2f, width), inkGold);
    }
    PaintCrownSign(flank.At({0, .5f}, .0024f));
  }
}

// Paints four slanted stripes, which widen towards the tail on the flanks and cross the bonnet, and start numbers.
static void PaintEscort(DecalPainting& decal) {
  const Color colors[] = {inkWhite, Ink(0x1450DC), Ink(0xD2141E), Ink(0xFFC40A)};
  for (const DecalFace& flank : decal.flanks) {
    const float forwards = flank.noseDirection, tail = -2.7f * forwards;
    for (size_t i = 0; i < std::size(colors); ++i) {  // each colour covers the lower part of the previous colour
      const float shift = .13f * float(i), x = shift * forwards, top = .1f + shift * .5f;
      flank.Fill(Path::Polygon({{tail, top}, {-.9f * forwards + x, top}, {.3f * forwards + x, 1.1f}, {tail, 1.1f}}), colors[i]);
    }
    PaintRoundel(flank, {.06f, .32f}, .26f, "21", inkBlack);
  }
  for (size_t i = 0; i < std::size(colors); ++i) {
    const float shift = .15f * float(i);
    decal.top.Fill(
        Path::Polygon({{-.92f, 1.12f + shift}, {.92f, .58f + shift}, {.92f, .73f + shift}, {-.92f, 1.27f + shift}}), colors[i]);
  }
  PaintTopNumbers(decal, "21", inkBlack);
}

// Paints a blossom that is 2 units wide; callers scale it.
static void PaintBlossom(const DecalFace& face) {
  for (float outset : {.14f, 0.f})
    for (int i = 0; i < 5; ++i) {
      const DecalFace petal = face.At({0, 0}, 1, 72 * float(i));
      // From its foot over the left side to the notch at its tip, and back over the right side
      const Path shape = Path().Move(0, 0).Curve(-.62f, -.4f, -.3f, -.96f).Line(0, -.8f).Line(.3f, -.96f).Curve(.62f, -.4f, 0, 0);
      if (outset > 0) petal.Outline(shape, outset, Ink(0x9A1450));
      else petal.Fill(shape, Paint::Down(Ink(0xFFE4EE), Ink(0xFF6AA4), -.95f, 0));
    }
  for (int i = 0; i < 5; ++i)
    face.At({0, 0}, 1, 36 + 72 * float(i)).Stroke(Path::Polygon({{0, 0}, {0, -.36f}}), .05f, Ink(0xC01E5C));
  face.Fill(Path::Circle(0, 0, .12f), Ink(0xFFD25A));
}

// Paints a petal that is almost 1 unit high; callers scale it.
static void PaintPetal(const DecalFace& face) {
  const Path petal = Path().Move(0, .4f).Curve(-.5f, 0, -.2f, -.4f).Line(0, -.28f).Line(.2f, -.4f).Curve(.5f, 0, 0, .4f);
  face.Outline(petal, .12f, Ink(0x9A1450));
  face.Fill(petal, Ink(0xFF9AC0));
}

// Paints a cherry branch with two twigs.
static void PaintBranch(const DecalFace& bonnet) {
  const Path branch = Path().Move(-.95f, 2.35f).Curve(-.5f, 1.5f, .85f, 1.2f);
  const Path twigs[] = {
      Path().Move(-.62f, 1.92f).Curve(-.5f, 1.45f, -.66f, 1.1f), Path().Move(-.1f, 1.5f).Curve(.2f, 1.75f, .3f, 2.1f)};
  for (const auto& [thickness, ink] : {std::pair(.075f, inkWhite), {.05f, Ink(0x4A2418)}}) {  // a light edge first
    bonnet.Stroke(branch, thickness, ink);
    for (const Path& twig : twigs) bonnet.Stroke(twig, thickness * .7f, ink);
  }
}

// Paints a branch in blossom across the bonnet, and petals in the wind along the flanks.
static void PaintToyota86(DecalPainting& decal) {
  PaintBranch(decal.top);
  struct Flower {
    Vector2 position;
    float size;
  };
  for (const Flower& flower :
      std::initializer_list<Flower>{{{-.6f, 1.98f}, .25f}, {{-.28f, 1.62f}, .2f}, {{-.7f, 1.42f}, .17f}, {{-.12f, 2.02f}, .15f},
          {{.26f, 1.42f}, .21f}, {{.66f, 1.24f}, .16f}, {{.36f, 2.08f}, .19f}, {{-.6f, 1.08f}, .11f}, {{.7f, 1.75f}, .1f}})
    PaintBlossom(decal.top.At(flower.position, flower.size, flower.position.x * 90));

  Dice dice(86);
  const DecalFace& flank = decal.flanks[0];  // both flanks show the same
  for (int i = 0; i < 26; ++i) {
    const float x = 2.1f - .12f * float(i), size = .17f - .004f * float(i);
    const float angle = dice.Between(0, 360), y = dice.Between(.08f, .6f);
    const DecalFace face = flank.At({x, y}, size, angle);
    if (i % 3 == 0) PaintBlossom(face);
    else PaintPetal(face);
  }
}

// Paints scales in glossy candy colours, and panels within fine gold lines, in the style of lowriders.
static void PaintImpala(DecalPainting& decal) {
  const Color plum = Ink(0x5A1478), candy = Ink(0xC01E78);
  const auto panel = [&](const DecalFace& face, const Path& shape, float from, float to) {
    for (const auto& [thickness, ink] : {std::pair(.09f, inkGold), {.06f, plum}, {.025f, inkGold}})
      face.Outline(shape, thickness, ink);
    face.Fill(shape, Paint::Down(candy, Ink(0x3A0A50), from, to));
  };
  PaintWaves(decal.top, {-1, -2.9f}, {1.6f, 2.9f}, .13f, plum, candy);
  const Path bonnetPanel = Path()
                               .Move(0, 2.25f)
                               .Curve(.5f, 1.9f, .42f, 1.45f)
                               .Curve(.34f, 1.05f, 0, .86f)
                               .Curve(-.34f, 1.05f, -.42f, 1.45f)
                               .Curve(-.5f, 1.9f, 0, 2.25f);
  const Path roofPanel = Path::Rectangle(-.4f, -.6f, .8f, .5f, .12f);
  const Path bootPanel = Path::Polygon({{-.6f, -2.1f}, {.6f, -2.1f}, {.42f, -1.75f}, {-.42f, -1.75f}});
  panel(decal.top, bonnetPanel, .8f, 2.3f);
  panel(decal.top, roofPanel, -.6f, -.1f);
  panel(decal.top, bootPanel, -2.1f, -1.7f);

  for (float side : {-1.f, 1.f})  // scrolls on the bonnet
    decal.top.Stroke(Path().Move(0, 1.95f).Curve(.34f * side, 1.7f, .12f * side, 1.4f).Curve(.02f * side, 1.2f, .2f * side, 1.15f),
        .02f, inkGold);
  for (const DecalFace& flank : decal.flanks) {
    PaintWaves(flank, {-2.8f, .42f}, {2.8f, .8f}, .13f, plum, candy);
    flank.Fill(Path::Rectangle(-2.8f, .26f, 5.6f, .05f), inkGold);
    const Path pointedPanel = Path().Move(2.3f, .2f).Curve(.4f, -.02f, -2.25f, .08f).Line(-2.3f, .3f).Curve(-.4f, .5f, 2.3f, .2f);
    panel(flank, pointedPanel, .02f, .42f);
  }
}

// Paints a flame from the doors to the tail. It must not touch the picture's edge, whose colour would continue to the nose.
static void PaintWrennaFlame(DecalPainting& decal) {
  // Each tongue has a root, a tip, a width and a bend.
  const std::vector<Tongue> fire = {{{-.02f, .62f}, {.18f, .66f}, .17f, 0}, {{.01f, .56f}, {-.52f, .46f}, .1f, .04f},
      {{.05f, .62f}, {-.9f, .53f}, .11f, -.05f}, {{.02f, .69f}, {-.6f, .65f}, .1f, .03f}, {{0, .77f}, {-1, .72f}, .1f, 0},
      {{-1.5f, .6f}, {-2.2f, .48f}, .14f, .04f}, {{-1.5f, .7f}, {-2.4f, .62f}, .14f, -.04f}};
  PaintTongues(decal.flanks[0], fire,  // both flanks show the same
      {{.014f, Ink(0x0C1420)}, {.004f, Ink(0x0AB4AA)}, {-.01f, Ink(0x5CF0DC)}, {-.022f, Ink(0xFFF2F6)}, {-.03f, Ink(0xFF3C78)}});
}

static const DecalArt carDecals[] = {
    {"decal_color_wrapFull_beast", 768, 768, PaintBeast},
    {"decal_custom_gtx", 768, 768, PaintGtx},
    {"decal_custom_viper", 512, 4, PaintViper},
    {"decal_custom_rx500", 4, 512, PaintRx500},
    {"decal_custom_crown", 1024, 1024, PaintCrown},
    {"decal_custom_escort", 768, 768, PaintEscort},
    {"decal_custom_toyota86", 768, 768, PaintToyota86},
    {"decal_custom_impala", 768, 768, PaintImpala},
    {"decal_wrenna_flame", 256, 1024, PaintWrennaFlame},
};
std::span<const DecalArt> CarDecals() { return carDecals; }

}  // namespace content::decals
