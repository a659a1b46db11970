// A tiger, from its eyes on the bonnet to its striped flanks. Lengths are in metres on the car, see DecalPainting.h.
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

static const Color tigerBlack = Ink(0x14100E);

// Paints a white belly, stripes from above, and shorter stripes from below.
static void PaintTigerFlank(const DecalFace& flank, Dice& dice) {
  flank.Fill(Path().Move(-3, 1.2f).Line(-3, .6f).Curve(0, .45f, 3, .62f).Line(3, 1.2f), inkWhite);
  for (int i = 0; i < 17; ++i) {
    const float x = -2.4f + .3f * float(i);
    const float upperShift = dice.Between(-.2f, .1f), upperEnd = dice.Between(.35f, .62f);
    const float upperWidth = dice.Between(.1f, .15f), upperBend = dice.Between(-.06f, .06f);
    const float lowerShift = dice.Between(0, .25f), lowerEnd = dice.Between(.42f, .6f), lowerBend = dice.Between(-.04f, .04f);
    const Tongue upper{.root = {x, -.2f}, .tip = {x + upperShift, upperEnd}, .width = upperWidth, .bend = upperBend};
    const Tongue lower{.root = {x + .14f, .95f}, .tip = {x + lowerShift, lowerEnd}, .width = .09f, .bend = lowerBend};
    flank.Fill(PathOf(upper), tigerBlack);
    flank.Fill(PathOf(lower), tigerBlack);
  }
}

// Paints stripes from one edge of the deck towards its middle. side: -1 left, 1 right
static void PaintTigerBack(const DecalFace& top, float side, Dice& dice) {
  for (int i = 0; i < 15; ++i) {
    const float y = -2.3f + .24f * float(i);
    const float tipX = dice.Between(.08f, .3f), shift = dice.Between(0, .16f), width = dice.Between(.1f, .14f);
    const Tongue stripe{.root = {1.05f * side, y}, .tip = {tipX * side, y + shift}, .width = width, .bend = .05f};
    top.Fill(PathOf(stripe), tigerBlack);
  }
}

// Paints one half of the face. Its origin lies between the eyes. side: -1 left, 1 right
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
  for (float y : {.4f, .46f}) {
    const Path whisker = Path().Move(.18f * side, y).Curve(.5f * side, y - .05f, .8f * side, y + .08f);
    face.Stroke(whisker, .012f, tigerBlack);
  }
}

static void PaintTiger(DecalPainting& decal) {
  FillAll(decal, FromNoseToTail(decal, Ink(0xFF9A1E), Ink(0xE05A0A)));
  Dice dice(3);
  for (const DecalFace& flank : decal.flanks) PaintTigerFlank(flank, dice);
  for (float side : {-1.f, 1.f}) {
    PaintTigerBack(decal.top, side, dice);
    PaintTigerFace(decal.top.At({0, 1.62f}, /*scale=*/1), side);
  }
  const Path nose = Path::Polygon({{-.13f, 1.82f}, {.13f, 1.82f}, {0, 1.98f}});
  decal.top.Fill(nose, Ink(0x2A1210));
}

static const DecalArt tigerDecals[] = {{"decal_color_wrapFull_beast", 768, 768, PaintTiger}};
std::span<const DecalArt> TigerDecals() { return tigerDecals; }

}  // namespace content::decals
