// Full wraps with pictures, which fit any car. Lengths are in metres on the car, see DecalPainting.h.
#include <cmath>
#include "content/cars/DecalFigures.h"
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// ---- flames

// Paints flames that begin at the nose, and point back over flanks and bonnet.
static void PaintFlames(DecalPainting& decal) {
  const std::vector<Layer> layers = {
      {.outset = .022f, .ink = Ink(0x2A0805)},
      {.outset = .01f, .ink = Ink(0xC8140A)},
      {.outset = -.022f, .ink = Ink(0xFF6A0C)},
      {.outset = -.062f, .ink = Ink(0xFFC21E)},
      {.outset = -.105f, .ink = Ink(0xFFF0A0)},
  };
  const std::vector<Tongue> side = {
      // root, tip, width, bend
      {{2.6f, .06f}, {.9f, .03f}, .3f, .05f},
      {{2.6f, .24f}, {-.35f, .12f}, .3f, -.1f},
      {{2.4f, .36f}, {.52f, .3f}, .24f, .07f},
      {{2.6f, .5f}, {-1.4f, .36f}, .32f, -.12f},
      {{2.6f, .62f}, {.3f, .54f}, .22f, .05f},
      {{2.6f, .76f}, {-.7f, .64f}, .28f, -.08f},
      {{1.6f, .95f}, {.5f, .84f}, .24f, .05f},
      {{1.6f, 1.12f}, {-.4f, 1.f}, .28f, -.06f},
  };
  for (const DecalFace& flank : decal.flanks) PaintTongues(flank, side, layers);

  const std::vector<Tongue> rightHalf = {
      // root, tip, width, bend
      {{.88f, 2.9f}, {.84f, 1.25f}, .3f, .05f},
      {{.66f, 2.9f}, {.56f, .82f}, .34f, -.09f},
      {{.4f, 2.9f}, {.34f, 1.35f}, .28f, .07f},
      {{.2f, 2.9f}, {.12f, 1.f}, .3f, -.06f},
  };
  std::vector<Tongue> bonnet;
  for (const Tongue& tongue : rightHalf) bonnet.push_back(Mirrored(tongue));
  bonnet.insert(bonnet.end(), rightHalf.begin(), rightHalf.end());
  PaintTongues(decal.top, bonnet, layers);
}

// ---- the ice dragon

struct Shards {
  Vector2 low, high;  // opposite corners of the area in which the shards begin
  int count;
  Color ink;
  Vector2 direction;  // approximate direction in which the shards point
};

// Paints pointed splinters of ice.
static void PaintShards(const DecalFace& face, Dice& dice, const Shards& shards) {
  const auto& [low, high, count, ink, direction] = shards;
  for (int i = 0; i < count; ++i) {
    const float rootY = dice.Between(low.y, high.y), rootX = dice.Between(low.x, high.x);
    const Vector2 root(rootX, rootY);
    const float turnY = dice.Between(-.4f, .4f), turnX = dice.Between(-.4f, .4f);
    const Vector2 axis = Normalized(direction + Vector2(turnX, turnY));
    const Vector2 sideways(-axis.y, axis.x);
    const float length = dice.Between(.2f, .75f), halfWidth = length * dice.Between(.06f, .14f);

    const Vector2 widest = root + axis * length * .3f, tip = root + axis * length;
    const Vector2 left = widest + sideways * halfWidth, right = widest - sideways * halfWidth;
    face.Fill(Path::Polygon({root, left, tip, right}), ink.TimesAlpha(dice.Between(.2f, .75f)));
    face.Fill(Path::Polygon({root, left, tip}), inkWhite.TimesAlpha(.35f));  // one half catches the light
  }
}

static void PaintSnowflake(const DecalFace& face, Vector2 center) {
  for (const auto& [thickness, ink] : {std::pair(.07f, Ink(0x1A5CB0)), {.04f, inkWhite}})  // a dark edge first
    for (int i = 0; i < 6; ++i) {
      const DecalFace arm = face.At(center, 1, 60 * float(i));
      arm.Stroke(Path::Polygon({{0, 0}, {0, -.62f}}), thickness, ink);
      for (float distance : {.2f, .36f, .5f}) {  // from the centre to a pair of branches; the outer branches are shorter
        const float size = .72f - distance;
        const float tipX = .52f * size, tipY = -distance - .28f * size;
        arm.Stroke(Path::Polygon({{-tipX, tipY}, {0, -distance}, {tipX, tipY}}), thickness, ink);
      }
    }
}

static void PaintIceDragon(DecalPainting& decal) {
  FillAll(decal, FromNoseToTail(decal, Ink(0x7AD0F4), Ink(0x0A1E52)));
  Dice dice(7);
  PaintShards(
      decal.top, dice, {.low = {-.9f, -2.4f}, .high = {.9f, 2.6f}, .count = 60, .ink = Ink(0xC8F0FF), .direction = {0, -1}});
  PaintSnowflake(decal.top, {0, 1.55f});  // on the bonnet
  for (const DecalFace& flank : decal.flanks) {
    const Vector2 towardsTail(-1, -.2f);
    PaintShards(
        flank, dice, {.low = {-2.3f, -.1f}, .high = {2.3f, .9f}, .count = 50, .ink = Ink(0x9ADCF8), .direction = towardsTail});
    PaintDragonBody(flank);
    PaintDragonHead(flank.At({.02f, .06f}, .0098f));  // about 1 m long

    // In lists of decals, the picture also shows the area above the shoulder, which lies on no car. A second head fills it.
    flank.Fill(Path::Rectangle(-.2f, -.62f, 1.6f, .6f), Paint::Across(Ink(0x0A1E52), Ink(0x2E86D0), 0, 1.2f));
    PaintShards(flank, dice, {.low = {0, -.6f}, .high = {1.2f, -.1f}, .count = 10, .ink = Ink(0x7AD0F4), .direction = towardsTail});
    PaintDragonHead(flank.At({.05f, -.56f}, .0102f));
  }
}

// ---- the samurai

static void PaintSamurai(DecalPainting& decal) {
  const Color ground = Ink(0x15161B), red = Ink(0xC01420);
  FillAll(decal, ground);
  for (const DecalFace& flank : decal.flanks) {
    PaintWaves(flank, {-2.6f, .42f}, {2.6f, 1}, .17f, red, inkGold);
    flank.Fill(Path::Rectangle(-3, .1f, 6, .025f), inkGold);
  }

  for (float x : {-.86f, .83f}) decal.top.Fill(Path::Rectangle(x, -3, .03f, 6), inkGold);
  decal.top.Fill(Path::Rectangle(-.3f, -3, .6f, 3), red);  // a banner down roof and boot
  for (float x : {-.36f, .33f}) decal.top.Fill(Path::Rectangle(x, -3, .03f, 3), inkGold);

  decal.top.Fill(Path::Circle(0, 1.55f, .7f), Paint::Down(Ink(0xF03428), Ink(0x9A0C16), .9f, 2.2f));  // a red sun behind the mask
  PaintSamuraiMask(decal.top.At({0, 1.66f}, .0115f));
}

// ---- bursts and splashes

static constexpr Color vividPink = Ink(0xFF2E7E), vividBlue = Ink(0x14C8E8), vividYellow = Ink(0xFFD21E);

// Covers a whole face with rays in alternating colours, which begin at a star. rotation: 1 turns the burst by one ray
static void PaintBurst(const DecalFace& face, Vector2 center, float rotation) {
  constexpr int rays = 36;
  constexpr float length = 9;  // m: beyond the face
  constexpr Color colors[] = {vividPink, vividBlue, vividYellow};
  const auto tip = [&](float ray) {
    const float angle = ray * 2 * Pi / float(rays);
    return center + Vector2(std::cos(angle), std::sin(angle)) * length;
  };
  for (int i = 0; i < rays; ++i) {
    const float ray = float(i) + rotation;
    const Color ink = i % 2 ? Ink(0x16181E) : colors[i / 2 % 3];
    face.Fill(Path::Polygon({center, tip(ray), tip(ray + 1.02f)}), ink);  // neighbouring rays overlap slightly
  }
  for (auto [radius, ink] : {std::pair(.3f, inkBlack), {.27f, vividYellow}, {.17f, inkWhite}})
    face.Fill(Path::Star(center.x, center.y, radius * 1.5f, radius, 13), ink);
}

// Paints one burst on the bonnet and one on each flank.
static void PaintBlaster(DecalPainting& decal) {
  // The picture has the flank on its left and the top on its right. The bursts meet on the top, 25 cm from the shoulder.
  Drawing& drawing = decal.drawing;
  const float border = decal.flanks[0].toPixels.origin.x + .25f * decal.PixelsAcross();
  drawing.Clip(Path::Rectangle(border, -1, drawing.width, drawing.height + 2));
  PaintBurst(decal.top, {0, 2.05f}, 0);
  drawing.Clip(Path::Rectangle(-1, -1, border + 1, drawing.height + 2));
  for (const DecalFace& flank : decal.flanks) PaintBurst(flank, {.55f, .34f}, .3f);
  drawing.Clip({});
}

struct Splash {
  Vector2 from;
  Vector2 direction;
  float maxLength;  // m
  Color ink;
};

// Paints the drops of one splash, which fly apart.
static void PaintSplash(const DecalFace& face, const Splash& splash) {
  const auto& [from, direction, maxLength, ink] = splash;
  const uint32_t seed = uint32_t(maxLength * 1000) + ink.Packed();  // the same for a splash and its copy below the sill
  for (float outset : {.012f, 0.f}) {                               // a dark edge first, then the same drops in colour
    Dice drops(seed);
    const Color color = outset > 0 ? inkBlack : ink;
    for (int i = 0; i < 15; ++i) {
      const float angle = drops.Between(-.42f, .42f), length = maxLength * drops.Between(.45f, 1);
      const float cosine = std::cos(angle), sine = std::sin(angle);
      const Vector2 dropDirection(direction.x * cosine - direction.y * sine, direction.x * sine + direction.y * cosine);
      const Vector2 tip = from + dropDirection * length;
      const float radius = drops.Between(.025f, .06f), bend = drops.Between(-.05f, .05f);
      face.Fill(PathOf({.root = from, .tip = tip, .width = .2f, .bend = bend}, outset), color);
      face.Fill(Path::Circle(tip.x, tip.y, radius + outset), color);
      const Vector2 secondDrop = tip + dropDirection * drops.Between(.08f, .4f);
      face.Fill(Path::Circle(secondDrop.x, secondDrop.y, radius * .6f + outset), color);
    }
  }
}

// Splashes paint from the nose over the car. Positions, lengths and colours repeat after different numbers of splashes (the %
// below), so that no pattern shows.
static void PaintBacksplash(DecalPainting& decal) {
  const Color colors[] = {vividPink, vividBlue, vividYellow, Ink(0x7A22D2)};
  for (const DecalFace& flank : decal.flanks)
    for (int i = 0; i < 16; ++i) {
      const float belowSill = i < 8 ? 0 : .85f;  // moves the second half to where only lists of decals show it
      const float x = 1.75f - .5f * float(i % 4), y = .1f + .13f * float(i % 5) + belowSill;
      const float length = 1.5f - .1f * float(i % 8);
      PaintSplash(flank, {.from = {x, y}, .direction = {-1, -.05f}, .maxLength = length, .ink = colors[i % 4]});
    }
  for (int i = 0; i < 8; ++i) {
    const float x = -.75f + .21f * float(i), length = 1.6f - .12f * float(i * 3 % 5);
    PaintSplash(decal.top, {.from = {x, 2.5f}, .direction = {0, -1}, .maxLength = length, .ink = colors[i % 4]});
  }
}

static const DecalArt pictureWraps[] = {
    {"decal_color_wrapFull_flames", 768, 768, PaintFlames},
    {"decal_color_wrapFull_iceDragon", 1024, 1024, PaintIceDragon},
    {"decal_color_wrapFull_samuraiMask", 768, 768, PaintSamurai},
    {"decal_color_wrapFull_blaster", 768, 768, PaintBlaster},
    {"decal_color_wrapFull_backsplash", 768, 768, PaintBacksplash},
};
std::span<const DecalArt> PictureWraps() { return pictureWraps; }

}  // namespace content::decals
