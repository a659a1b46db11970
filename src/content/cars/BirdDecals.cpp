// Birds with spread wings, for the bonnet of one car. Their heads point to the windscreen. x points to the right, y down, towards
// the car's nose; the origin is the middle of the bird. Lengths are in metres before Plumage::size scales the bird.
#include "content/cars/DecalShapes.h"

namespace content::decals {

struct Plumage {
  Color outline;
  Color feather;
  Color light;
  Color core;
  float lift;     // degrees from the bird's axis to the wing's first feather
  float fan;      // degrees between two feathers
  float length;   // m, of the longest feather
  int feathers;   // number of feathers on each wing
  float centerY;  // position of the bird, in m ahead of the car's middle
  float size;     // size relative to the usual one
};

// ---- feathers

// Returns the feathers of the right wing, from the bird's head outwards, and of the right half of its tail.
static std::vector<Tongue> RightFeathers(const Plumage& plumage) {
  std::vector<Tongue> feathers;
  for (int i = 0; i < plumage.feathers; ++i) {
    const float fraction = float(i) / float(plumage.feathers - 1);  // 0 for the first feather, 1 for the last one
    const float angle = (plumage.lift + plumage.fan * float(i)) * Deg2Rad;
    const float length = plumage.length * (1 - .48f * fraction);
    const Vector2 root(.07f + .05f * fraction, -.08f + .1f * fraction);
    const Vector2 tip = root + Vector2(std::sin(angle), -std::cos(angle)) * length;
    feathers.push_back({.root = root, .tip = tip, .width = .15f, .bend = .09f});
  }
  for (const float spread : {.1f, .22f})
    feathers.push_back({.root = {0, .14f}, .tip = {spread * 1.3f, .56f - spread * .5f}, .width = .1f, .bend = -.05f});
  return feathers;
}

static void PaintFeathers(const DecalFace& bird, const Plumage& plumage) {
  const std::vector<Tongue> rightFeathers = RightFeathers(plumage);
  std::vector<Tongue> feathers;
  for (const Tongue& feather : rightFeathers) feathers.push_back(Mirrored(feather));
  feathers.insert(feathers.end(), rightFeathers.begin(), rightFeathers.end());
  feathers.push_back({.root = {0, .1f}, .tip = {0, .62f}, .width = .12f, .bend = 0});  // the middle of the tail
  for (const float x : {-.2f, -.15f, -.08f})                                           // the crest on the head
    feathers.push_back({.root = {.02f, -.3f}, .tip = {x, -.3f + x * .6f - .1f}, .width = .08f, .bend = .02f});
  PaintTongues(bird, feathers,
      {
          {.outset = .018f, .ink = plumage.outline},
          {.outset = .002f, .ink = plumage.feather},
          {.outset = -.024f, .ink = plumage.light},
          {.outset = -.044f, .ink = plumage.core},
      });
}

// ---- the bird

// Paints a bird whose head is turned to the right.
static void PaintBird(DecalPainting& decal, const Plumage& plumage) {
  const DecalFace bird = decal.top.At({0, plumage.centerY}, plumage.size);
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

// ---- the decals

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
          .centerY = 1.84f,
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
          .centerY = 1.7f,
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
          .centerY = 1.83f,
          .size = .83f});
}

static constexpr int birdPixels = 384;  // width and height of the pictures
static const DecalArt birdDecals[] = {
    {"decal_transam_bird", birdPixels, birdPixels, PaintGoldenBird},
    {"decal_transam_bird_2", birdPixels, birdPixels, PaintFireBird},
    {"decal_transam_bird_3", birdPixels, birdPixels, PaintBlueBird},
};
std::span<const DecalArt> BirdDecals() { return birdDecals; }

}  // namespace content::decals
