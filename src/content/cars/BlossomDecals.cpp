// A cherry branch in blossom across the bonnet, and petals in the wind along the flanks. Lengths are in metres on the car, see
// DecalPainting.h.
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// ---- blossoms and petals. Their shapes are about 1 unit long; callers scale them

static const Color blossomEdge = Ink(0x9A1450);

// Paints a blossom of five petals round the origin.
static void PaintBlossom(const DecalFace& face) {
  constexpr int petals = 5;
  constexpr float angle = 360.f / petals;
  // From its foot over the left side to the notch at its tip, and back over the right side
  const Path petal = Path().Move(0, 0).Curve(-.62f, -.4f, -.3f, -.96f).Line(0, -.8f).Line(.3f, -.96f).Curve(.62f, -.4f, 0, 0);
  const Path stamen = Path::Polygon({{0, 0}, {0, -.36f}});
  const auto turned = [&](float degrees) { return face.At({0, 0}, 1, degrees); };
  for (int i = 0; i < petals; ++i) turned(angle * float(i)).Outline(petal, .14f, blossomEdge);
  for (int i = 0; i < petals; ++i) turned(angle * float(i)).Fill(petal, Paint::Down(Ink(0xFFE4EE), Ink(0xFF6AA4), -.95f, 0));
  for (int i = 0; i < petals; ++i) turned(angle / 2 + angle * float(i)).Stroke(stamen, .05f, Ink(0xC01E5C));
  face.Fill(Path::Circle(0, 0, .12f), Ink(0xFFD25A));
}

static void PaintPetal(const DecalFace& face) {
  const Path petal = Path().Move(0, .4f).Curve(-.5f, 0, -.2f, -.4f).Line(0, -.28f).Line(.2f, -.4f).Curve(.5f, 0, 0, .4f);
  face.Outline(petal, .12f, blossomEdge);
  face.Fill(petal, Ink(0xFF9AC0));
}

// ---- the whole picture

// Paints a branch with two twigs.
static void PaintBranch(const DecalFace& bonnet) {
  const Path branch = Path().Move(-.95f, 2.35f).Curve(-.5f, 1.5f, .85f, 1.2f);
  const Path leftTwig = Path().Move(-.62f, 1.92f).Curve(-.5f, 1.45f, -.66f, 1.1f);
  const Path rightTwig = Path().Move(-.1f, 1.5f).Curve(.2f, 1.75f, .3f, 2.1f);
  const auto paint = [&](float thickness, Color ink) {
    bonnet.Stroke(branch, thickness, ink);
    bonnet.Stroke(leftTwig, thickness * .7f, ink);
    bonnet.Stroke(rightTwig, thickness * .7f, ink);
  };
  paint(.075f, inkWhite);  // a light edge
  paint(.05f, Ink(0x4A2418));
}

static void PaintBlossomsOnBranch(const DecalFace& bonnet) {
  struct Blossom {
    Vector2 position;
    float size;
  };
  static constexpr Blossom blossoms[] = {
      {{-.6f, 1.98f}, .25f},
      {{-.28f, 1.62f}, .2f},
      {{-.7f, 1.42f}, .17f},
      {{-.12f, 2.02f}, .15f},
      {{.26f, 1.42f}, .21f},
      {{.66f, 1.24f}, .16f},
      {{.36f, 2.08f}, .19f},
      {{-.6f, 1.08f}, .11f},
      {{.7f, 1.75f}, .1f},
  };
  for (const Blossom& blossom : blossoms) {
    const float angle = blossom.position.x * 90;  // each is turned differently
    PaintBlossom(bonnet.At(blossom.position, blossom.size, angle));
  }
}

// Paints petals and some blossoms, which get smaller towards the tail.
static void PaintPetalsInWind(const DecalFace& flank) {
  Dice dice(86);
  for (int i = 0; i < 26; ++i) {
    const float x = 2.1f - .12f * float(i), size = .17f - .004f * float(i);
    const float angle = dice.Between(0, 360), y = dice.Between(.08f, .6f);
    const DecalFace face = flank.At({x, y}, size, angle);
    if (i % 3 == 0) PaintBlossom(face);
    else PaintPetal(face);
  }
}

static void PaintCherryBranch(DecalPainting& decal) {
  PaintBranch(decal.top);
  PaintBlossomsOnBranch(decal.top);
  PaintPetalsInWind(decal.flanks[0]);  // both flanks show the same
}

static const DecalArt blossomDecals[] = {{"decal_custom_toyota86", 768, 768, PaintCherryBranch}};
std::span<const DecalArt> BlossomDecals() { return blossomDecals; }

}  // namespace content::decals
