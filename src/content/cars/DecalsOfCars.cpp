// Decals that fit one car each. Lengths are in metres on the car, see DecalPainting.h.
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// ---- birds on a bonnet

struct Plumage {
  Color outline;
  Color feather;
  Color light;
  Color core;
  float lift;     // degrees from the bird's axis to the wing's first feather
  float fan;      // degrees between two feathers
  float length;   // m, of the longest feather
  int feathers;   // number of feathers on each wing
  float centreY;  // m ahead of the car's middle
  float size;     // size relative to the usual one
};

// Adds the feathers of one wing. side: 1 right, -1 left
static void AddWing(std::vector<Tongue>& plumes, const Plumage& plumage, float side) {
  for (int i = 0; i < plumage.feathers; ++i) {
    const float fraction = float(i) / float(plumage.feathers - 1);
    const float angle = (plumage.lift + plumage.fan * float(i)) * Deg2Rad;
    const float length = plumage.length * (1 - .48f * fraction);
    const Vector2 root(.07f + .05f * fraction, -.08f + .1f * fraction);
    const Vector2 tip = root + Vector2(std::sin(angle), -std::cos(angle)) * length;
    plumes.push_back({root * Vector2(side, 1), tip * Vector2(side, 1), .15f, .09f * side});
  }
}

static void PaintFeathers(const DecalFace& bird, const Plumage& plumage) {
  std::vector<Tongue> plumes;
  for (float side : {-1.f, 1.f}) {
    AddWing(plumes, plumage, side);
    for (float x : {.1f, .22f})
      plumes.push_back({{0, .14f}, {x * 1.3f * side, .56f - x * .5f}, .1f, -.05f * side});  // the tail's sides
  }
  plumes.push_back({{0, .1f}, {0, .62f}, .12f, 0});  // the tail's middle
  for (float x : {-.2f, -.15f, -.08f}) plumes.push_back({{.02f, -.3f}, {x, -.3f + x * .6f - .1f}, .08f, .02f});  // the crest
  PaintTongues(bird, plumes, {{.018f, plumage.outline}, {.002f, plumage.feather}, {-.024f, plumage.light}, {-.044f, plumage.core}});
}

static void PaintBird(DecalPainting& decal, const Plumage& plumage) {
  const DecalFace bird = decal.top.At({0, plumage.centreY}, plumage.size);
  PaintFeathers(bird, plumage);
  const Path body = Path()
                        .Move(-.1f, -.1f)
                        .Curve(-.13f, .12f, 0, .3f)
                        .Curve(.13f, .12f, .1f, -.1f)
                        .Curve(.09f, -.22f, .02f, -.3f)
                        .Curve(-.08f, -.24f, -.1f, -.1f);
  const Path head = Path()
                        .Move(-.08f, -.16f)
                        .Curve(-.12f, -.4f, .02f, -.42f)
                        .Line(.1f, -.4f)
                        .Curve(.2f, -.4f, .19f, -.25f)
                        .Curve(.16f, -.3f, .1f, -.29f)
                        .Curve(.05f, -.26f, .09f, -.14f);
  const Path beak = Path().Move(.1f, -.4f).Curve(.2f, -.4f, .19f, -.25f).Curve(.16f, -.3f, .09f, -.3f);
  const Path eye = Path::Polygon({{.0f, -.375f}, {.095f, -.345f}, {.03f, -.33f}});
  for (const Path& part : {body, head}) bird.Outline(part, .036f, plumage.outline);
  bird.Fill(body, Paint::Down(plumage.light, plumage.feather, -.3f, .3f));
  bird.Fill(head, Paint::Down(plumage.core, plumage.light, -.42f, -.2f));
  bird.Fill(beak, plumage.feather);
  bird.Fill(eye, plumage.outline);
}

static void PaintGoldenBird(DecalPainting& decal) {
  PaintBird(decal,
      {.outline = inkBlack,
          .feather = Ink(0xC8861A),
          .light = Ink(0xFFD25A),
          .core = Ink(0xFFF2BE),
          .lift = 16,
          .fan = 17,
          .length = .62f,
          .feathers = 7,
          .centreY = 1.84f,
          .size = .8f});
}

static void PaintFireBird(DecalPainting& decal) {
  PaintBird(decal,
      {.outline = Ink(0x2A0805),
          .feather = Ink(0xD01A0E),
          .light = Ink(0xFF8A1A),
          .core = Ink(0xFFE46A),
          .lift = 38,
          .fan = 15,
          .length = .68f,
          .feathers = 6,
          .centreY = 1.7f,
          .size = .95f});
}

static void PaintBlueBird(DecalPainting& decal) {
  PaintBird(decal,
      {.outline = Ink(0x0A1226),
          .feather = Ink(0x1E5CC8),
          .light = Ink(0x9ADCF8),
          .core = inkWhite,
          .lift = 4,
          .fan = 12,
          .length = .66f,
          .feathers = 9,
          .centreY = 1.83f,
          .size = .83f});
}

// ---- the beast: a tiger, from its eyes on the bonnet to its flanks

static const Color tigerBlack = Ink(0x14100E);

static void PaintTigerFlank(const DecalFace& flank, Dice& dice) {
  const Path belly = Path().Move(-3, 1.2f).Line(-3, .6f).Curve(0, .45f, 3, .62f).Line(3, 1.2f);
  flank.Fill(belly, inkWhite);
  for (int i = 0; i < 17; ++i) {  // stripes from above, and shorter ones from below
    const float x = -2.4f + .3f * float(i);
    flank.Fill(PathOf({{x, -.2f}, {x + dice.Between(-.2f, .1f), dice.Between(.35f, .62f)}, dice.Between(.1f, .15f),
                   dice.Between(-.06f, .06f)}),
        tigerBlack);
    flank.Fill(PathOf({{x + .14f, .95f}, {x + dice.Between(0, .25f), dice.Between(.42f, .6f)}, .09f, dice.Between(-.04f, .04f)}),
        tigerBlack);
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
      decal.top.Fill(
          PathOf({{1.05f * side, y}, {dice.Between(.08f, .3f) * side, y + dice.Between(0, .16f)}, dice.Between(.1f, .14f), .05f}),
          tigerBlack);
    }
    PaintTigerFace(decal.top.At({0, 1.62f}, 1), side);
  }
  const Path nose = Path::Polygon({{-.13f, 1.82f}, {.13f, 1.82f}, {0, 1.98f}});
  decal.top.Fill(nose, Ink(0x2A1210));
}

// ---- stripes, signs and flowers

// A disc with a start number.
static void PaintRoundel(const DecalFace& face, Vector2 centre, float radius, std::string_view number, Color ring) {
  face.Fill(Path::Circle(centre.x, centre.y, radius * 1.14f), ring);
  face.Fill(Path::Circle(centre.x, centre.y, radius), inkWhite);
  face.Write(number, centre, radius * 1.1f, inkBlack, .12f);
}

static void PaintTopNumbers(DecalPainting& decal, std::string_view number, Color ring) {
  constexpr float aheadOfScoops = 1.83f;
  PaintRoundel(decal.top, {0, aheadOfScoops}, .19f, number, ring);  // on the bonnet
  PaintRoundel(decal.top, {0, -.4f}, .3f, number, ring);            // on the roof
}

// Paints a wide black panel on the bonnet, and bars that grow thinner along the flanks.
static void PaintGtx(DecalPainting& decal) {
  const Color orange = Ink(0xFF6A14);
  for (const auto& [outset, ink] : {std::pair(.045f, orange), {.02f, inkSilver}, {0.f, inkBlack}})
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

// Stripes along the whole car.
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

// Bands in the colours of the seventies, right round the tail. The picture is only a few pixels wide and covers everything across.
static void PaintRx500(DecalPainting& decal) {
  float y = -.95f;
  for (auto [width, hex] :
      {std::pair(.02f, 0x3A1A0Cu), {.2f, 0xFFD25Au}, {.2f, 0xFF9A1Eu}, {.2f, 0xE8501Au}, {.2f, 0x8C2A14u}, {.02f, 0x3A1A0Cu}}) {
    y -= width;
    decal.top.Fill(Path::Rectangle(-90, y, 180, width + .002f), Ink(hex));
  }
}

static void PaintCrownSign(const DecalFace& face) {  // 100 wide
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

static void PaintEscort(DecalPainting& decal) {
  const Color colors[] = {inkWhite, Ink(0x1450DC), Ink(0xD2141E), Ink(0xFFC40A)};
  for (const DecalFace& flank : decal.flanks) {
    float shift = 0;
    for (const Color& ink : colors) {
      const float x = shift * flank.noseDirection, top = .1f + shift * .5f, tail = -2.7f * flank.noseDirection;
      flank.Fill(
          Path::Polygon({{tail, top}, {-.9f * flank.noseDirection + x, top}, {.3f * flank.noseDirection + x, 1.1f}, {tail, 1.1f}}),
          ink);
      shift += .13f;
    }
    PaintRoundel(flank, {.06f, .32f}, .26f, "21", inkBlack);
  }
  float shift = 0;
  for (const Color& ink : colors) {
    decal.top.Fill(
        Path::Polygon({{-.92f, 1.12f + shift}, {.92f, .58f + shift}, {.92f, .73f + shift}, {-.92f, 1.27f + shift}}), ink);
    shift += .15f;
  }
  PaintTopNumbers(decal, "21", inkBlack);
}

static void PaintBlossom(const DecalFace& face) {  // 2 wide
  for (float outset : {.14f, 0.f})
    for (int i = 0; i < 5; ++i) {
      const DecalFace petal = face.At({0, 0}, 1, 72 * float(i));
      const Path shape = Path().Move(0, 0).Curve(-.62f, -.4f, -.3f, -.96f).Line(0, -.8f).Line(.3f, -.96f).Curve(.62f, -.4f, 0, 0);
      if (outset > 0) petal.Outline(shape, outset, Ink(0x9A1450));
      else petal.Fill(shape, Paint::Down(Ink(0xFFE4EE), Ink(0xFF6AA4), -.95f, 0));
    }
  for (int i = 0; i < 5; ++i)
    face.At({0, 0}, 1, 36 + 72 * float(i)).Stroke(Path::Polygon({{0, 0}, {0, -.36f}}), .05f, Ink(0xC01E5C));
  face.Fill(Path::Circle(0, 0, .12f), Ink(0xFFD25A));
}

static void PaintPetal(const DecalFace& face) {  // less than 1 wide
  const Path petal = Path().Move(0, .4f).Curve(-.5f, 0, -.2f, -.4f).Line(0, -.28f).Line(.2f, -.4f).Curve(.5f, 0, 0, .4f);
  face.Outline(petal, .12f, Ink(0x9A1450));
  face.Fill(petal, Ink(0xFF9AC0));
}

// A cherry branch with two twigs.
static void PaintBranch(const DecalFace& bonnet) {
  const Path branch = Path().Move(-.95f, 2.35f).Curve(-.5f, 1.5f, .85f, 1.2f);
  const Path twigs[] = {
      Path().Move(-.62f, 1.92f).Curve(-.5f, 1.45f, -.66f, 1.1f), Path().Move(-.1f, 1.5f).Curve(.2f, 1.75f, .3f, 2.1f)};
  for (const auto& [thickness, ink] : {std::pair(.075f, inkWhite), {.05f, Ink(0x4A2418)}}) {  // a light edge first
    bonnet.Stroke(branch, thickness, ink);
    for (const Path& twig : twigs) bonnet.Stroke(twig, thickness * .7f, ink);
  }
}

// A branch in blossom across the bonnet, and petals in the wind along the flanks.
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

// Adds candy paint with scales and panels in fine gold lines, in the style of lowriders.
static void PaintImpala(DecalPainting& decal) {
  const Color plum = Ink(0x5A1478), candy = Ink(0xC01E78);
  const auto panel = [&](const DecalFace& face, const Path& shape, float from, float to) {
    for (const auto& [thickness, ink] : {std::pair(.09f, inkGold), {.06f, plum}, {.025f, inkGold}})
      face.Outline(shape, thickness, ink);
    face.Fill(shape, Paint::Down(candy, Ink(0x3A0A50), from, to));
  };
  PaintWaves(decal.top, {-1, -2.9f}, {1.6f, 2.9f}, .13f, plum, candy);
  panel(decal.top,
      Path()
          .Move(0, 2.25f)
          .Curve(.5f, 1.9f, .42f, 1.45f)
          .Curve(.34f, 1.05f, 0, .86f)
          .Curve(-.34f, 1.05f, -.42f, 1.45f)
          .Curve(-.5f, 1.9f, 0, 2.25f),
      .8f, 2.3f);
  panel(decal.top, Path::Rectangle(-.4f, -.6f, .8f, .5f, .12f), -.6f, -.1f);
  panel(decal.top, Path::Polygon({{-.6f, -2.1f}, {.6f, -2.1f}, {.42f, -1.75f}, {-.42f, -1.75f}}), -2.1f, -1.7f);
  for (float side : {-1.f, 1.f})
    decal.top.Stroke(Path().Move(0, 1.95f).Curve(.34f * side, 1.7f, .12f * side, 1.4f).Curve(.02f * side, 1.2f, .2f * side, 1.15f),
        .02f, inkGold);
  for (const DecalFace& flank : decal.flanks) {
    PaintWaves(flank, {-2.8f, .42f}, {2.8f, .8f}, .13f, plum, candy);
    flank.Fill(Path::Rectangle(-2.8f, .26f, 5.6f, .05f), inkGold);
    panel(flank, Path().Move(2.3f, .2f).Curve(.4f, -.02f, -2.25f, .08f).Line(-2.3f, .3f).Curve(-.4f, .5f, 2.3f, .2f), .02f, .42f);
  }
}

// Paints a flame from the doors to the tail. It must not touch the picture's edge, whose colour would continue to the nose.
static void PaintWrennaFlame(DecalPainting& decal) {
  const std::vector<Tongue> fire = {{{-.02f, .62f}, {.18f, .66f}, .17f, 0}, {{.01f, .56f}, {-.52f, .46f}, .1f, .04f},
      {{.05f, .62f}, {-.9f, .53f}, .11f, -.05f}, {{.02f, .69f}, {-.6f, .65f}, .1f, .03f}, {{0, .77f}, {-1, .72f}, .1f, 0},
      {{-1.5f, .6f}, {-2.2f, .48f}, .14f, .04f}, {{-1.5f, .7f}, {-2.4f, .62f}, .14f, -.04f}};
  PaintTongues(decal.flanks[0], fire,  // both flanks show the same
      {{.014f, Ink(0x0C1420)}, {.004f, Ink(0x0AB4AA)}, {-.01f, Ink(0x5CF0DC)}, {-.022f, Ink(0xFFF2F6)}, {-.03f, Ink(0xFF3C78)}});
}

// ---- liveries of off-road cars

struct Livery {
  Color ground;
  Color figure;
  Color accent;
  std::string_view number;
  void (*paint)(const DecalFace& flank, const Livery& livery);
};

static void PaintLivery(DecalPainting& decal, const Livery& livery) {
  FillAll(decal, livery.ground);
  for (const DecalFace& flank : decal.flanks) {
    livery.paint(flank.FacingRight(), livery);
    PaintRoundel(flank, {0, .3f}, .25f, livery.number, livery.accent);
  }
  decal.top.Fill(Path::Polygon({{-.5f, 3}, {.5f, 3}, {.36f, .8f}, {-.36f, .8f}}), livery.figure);
  decal.top.Fill(Path::Rectangle(-.36f, -3, .72f, 3.8f), livery.figure);
  for (float side : {-1.f, 1.f})
    decal.top.Fill(Path::Polygon({{.56f * side, 3}, {.66f * side, 3}, {.5f * side, .8f}, {.5f * side, -3}, {.42f * side, -3},
                       {.42f * side, .8f}}),
        livery.accent);
  PaintTopNumbers(decal, livery.number, livery.accent);
}

static void PaintBolts(const DecalFace& flank, const Livery& livery) {
  for (int i = 0; i < 4; ++i) {
    const float x = -2.2f + 1.15f * float(i);
    flank.Fill(Path::Polygon({{x, -.1f}, {x + .5f, -.1f}, {x + .32f, .26f}, {x + .56f, .26f}, {x - .1f, 1}, {x + .12f, .44f},
                   {x - .14f, .44f}}),
        i % 2 ? livery.accent : livery.figure);
  }
}

static void PaintPeaks(const DecalFace& flank, const Livery& livery) {
  for (const auto& [shift, peakY, ink] : {std::tuple(.3f, .0f, livery.figure), {0.f, .18f, livery.accent}}) {
    Path peaks;
    peaks.Move(-3, 1.2f);
    for (int i = 0; i < 9; ++i) {
      const float start = shift + .68f * float(i);  // where this mountain begins, from the left end of the range
      const float lower = .12f * float(i * 5 % 3);  // how far it lies below the highest ones
      peaks.Line(-3 + start, .62f).Line(-2.66f + start, peakY + .1f + lower);
    }
    flank.Fill(peaks.Line(3.2f, .6f).Line(3.2f, 1.2f), ink);
  }
}

static void PaintContours(const DecalFace& flank, const Livery& livery) {
  for (Vector2 hill : {Vector2(-1.9f, .5f), {1.1f, .1f}, {-.3f, .9f}, {2.3f, .8f}}) {
    flank.Fill(Path::Ellipse(hill.x + .27f, hill.y, 1.44f, .81f), livery.ground);  // covers the lines of the hill behind
    for (int ring = 9; ring > 0; --ring) {
      const bool isThick = ring % 3 == 0;
      const Path line = Path::Ellipse(hill.x + .03f * float(ring), hill.y, .16f * float(ring), .09f * float(ring));
      flank.Outline(line, isThick ? .034f : .016f, isThick ? livery.accent : livery.figure);
    }
  }
}

static void PaintMiniOffroad(DecalPainting& decal) {
  PaintLivery(decal, {.ground = Ink(0xFFC40A), .figure = inkBlack, .accent = Ink(0xD2141E), .number = "64", .paint = PaintBolts});
}

static void PaintChargerOffroad(DecalPainting& decal) {
  PaintLivery(
      decal, {.ground = Ink(0xE8DCC0), .figure = Ink(0xC8501A), .accent = Ink(0x2E3A30), .number = "07", .paint = PaintPeaks});
}

static void PaintCrownOffroad(DecalPainting& decal) {
  PaintLivery(
      decal, {.ground = Ink(0x0E4A52), .figure = Ink(0x3EC8B4), .accent = Ink(0xFF7A1E), .number = "35", .paint = PaintContours});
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
    {"decal_custom_miniOffroad", 768, 768, PaintMiniOffroad},
    {"decal_custom_chargerOffroad", 768, 768, PaintChargerOffroad},
    {"decal_custom_crownOffroad", 768, 768, PaintCrownOffroad},
    {"decal_wrenna_flame", 256, 1024, PaintWrennaFlame},
    {"decal_transam_bird", 384, 384, PaintGoldenBird},
    {"decal_transam_bird_2", 384, 384, PaintFireBird},
    {"decal_transam_bird_3", 384, 384, PaintBlueBird},
};
std::span<const DecalArt> CarDecals() { return carDecals; }

}  // namespace content::decals
