// Full wraps with pictures, which fit any car. Lengths are in metres on the car, see DecalPainting.h.
#include "content/cars/DecalShapes.h"
#include "content/tracks/Dice.h"

namespace content::decals {

// ---- flames

static const std::vector<Layer> flameLayers = {  // how far each layer stands out in m, and its colour; the lowest layer first
    {.022f, Ink(0x2A0805)}, {.01f, Ink(0xC8140A)}, {-.022f, Ink(0xFF6A0C)}, {-.062f, Ink(0xFFC21E)}, {-.105f, Ink(0xFFF0A0)}};

static void PaintFlames(DecalPainting& decal) {
  // Each tongue has a root, a tip, a width and a bend.
  const std::vector<Tongue> side = {{{2.6f, .06f}, {.9f, .03f}, .3f, .05f}, {{2.6f, .24f}, {-.35f, .12f}, .3f, -.1f},
      {{2.4f, .36f}, {.52f, .3f}, .24f, .07f}, {{2.6f, .5f}, {-1.4f, .36f}, .32f, -.12f}, {{2.6f, .62f}, {.3f, .54f}, .22f, .05f},
      {{2.6f, .76f}, {-.7f, .64f}, .28f, -.08f}, {{1.6f, .95f}, {.5f, .84f}, .24f, .05f},
      {{1.6f, 1.12f}, {-.4f, 1.f}, .28f, -.06f}};
  for (const DecalFace& flank : decal.flanks) PaintTongues(flank, side, flameLayers);

  const std::vector<Tongue> rightHalf = {{{.88f, 2.9f}, {.84f, 1.25f}, .3f, .05f}, {{.66f, 2.9f}, {.56f, .82f}, .34f, -.09f},
      {{.4f, 2.9f}, {.34f, 1.35f}, .28f, .07f}, {{.2f, 2.9f}, {.12f, 1.f}, .3f, -.06f}};
  std::vector<Tongue> bonnet;
  for (const Tongue& tongue : rightHalf) bonnet.push_back(Mirrored(tongue));
  bonnet.insert(bonnet.end(), rightHalf.begin(), rightHalf.end());
  PaintTongues(decal.top, bonnet, flameLayers);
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
    const Vector2 tip = root + axis * length, left = root + axis * length * .3f + sideways * halfWidth,
                  right = root + axis * length * .3f - sideways * halfWidth;
    face.Fill(Path::Polygon({root, left, tip, right}), ink.Alpha(dice.Between(.2f, .75f)));
    face.Fill(Path::Polygon({root, left, tip}), inkWhite.Alpha(.35f));  // one half catches the light
  }
}

// Paints a dragon's head that looks to the right, about 100 units long and 50 high.
static void PaintDragonHead(const DecalFace& face) {
  const Color dark = Ink(0x06122A), shade = Ink(0x1A5CB0).Alpha(.75f), light = Ink(0xFFFFFF).Alpha(.9f);
  const Path head = Path::Polygon({{2, 17}, {18, 13}, {-4, 1}, {28, 8}, {44, 8}, {42, 1}, {56, 10},  // crest and horns
      {72, 14}, {84, 12}, {95, 18}, {96, 25}, {62, 27}, {48, 30},                                    // snout and upper jaw
      {64, 33}, {84, 32}, {89, 36}, {84, 41}, {60, 43}, {46, 41},                                    // lower jaw
      {36, 50}, {34, 40}, {18, 48}, {20, 38}, {-6, 46}, {4, 36}, {-20, 34}, {0, 28}, {-16, 20}});    // mane
  face.Outline(head, 3.4f, dark);
  face.Fill(head, Paint::Across(Ink(0x3E9AE0), Ink(0xE8FAFF), 0, 96));

  const Path cheek = Path::Polygon({{0, 30}, {34, 24}, {48, 30}, {46, 41}, {34, 40}, {20, 38}, {4, 36}});
  const Path upperLip = Path::Polygon({{62, 27}, {96, 25}, {84, 22}, {66, 22}});
  const Path lowerJaw = Path::Polygon({{64, 33}, {84, 41}, {60, 43}, {46, 41}});
  for (const Path& facet : {cheek, upperLip, lowerJaw}) face.Fill(facet, shade);
  const Path brow = Path::Polygon({{28, 8}, {44, 8}, {56, 10}, {50, 16}});
  const Path snout = Path::Polygon({{72, 14}, {84, 12}, {95, 18}, {78, 18}});
  const Path horn = Path::Polygon({{-4, 1}, {28, 8}, {18, 10}});
  for (const Path& facet : {brow, snout, horn}) face.Fill(facet, light);

  for (Vector2 tooth : {Vector2(90, 25), {81, 25.5f}, {72, 26}})
    face.Fill(Path::Polygon({tooth, tooth + Vector2(5, 0), tooth + Vector2(2, 7)}), inkWhite);
  for (Vector2 tooth : {Vector2(84, 33), {75, 33}})
    face.Fill(Path::Polygon({tooth, tooth + Vector2(4.5f, 0), tooth + Vector2(2.5f, -5)}), inkWhite);
  const Path eyeSocket = Path::Polygon({{52, 15}, {66, 20}, {56, 21}}), eye = Path::Polygon({{55, 16.5f}, {63, 19.5f}, {57, 20}});
  face.Fill(eyeSocket, dark);
  face.Fill(eye, Ink(0xFFE24A));
  face.Fill(Path::Circle(90, 17.5f, 1.6f), dark);  // a nostril
}

static void PaintSnowflake(const DecalFace& face, Vector2 center) {
  for (const auto& [thickness, ink] : {std::pair(.07f, Ink(0x1A5CB0)), {.04f, inkWhite}})  // a dark edge first
    for (int i = 0; i < 6; ++i) {
      const DecalFace arm = face.At(center, 1, 60 * float(i));
      arm.Stroke(Path::Polygon({{0, 0}, {0, -.62f}}), thickness, ink);
      for (float distance : {.2f, .36f, .5f}) {  // how far from the centre the branches begin; the outer ones are shorter
        const float width = .52f * (.72f - distance), tipY = -distance - .28f * (.72f - distance);
        arm.Stroke(Path::Polygon({{-width, tipY}, {0, -distance}, {width, tipY}}), thickness, ink);
      }
    }
}

// Returns the area between two lines of points.
static Path Band(const std::vector<Vector2>& upper, const std::vector<Vector2>& lower) {
  Path path;
  path.Move(upper[0].x, upper[0].y);
  for (size_t i = 1; i < upper.size(); ++i) path.Line(upper[i].x, upper[i].y);
  for (size_t i = lower.size(); i-- > 0;) path.Line(lower[i].x, lower[i].y);
  return path;
}

// Paints the dragon's body, which winds towards the tail: plates below, spikes above.
static void PaintDragonBody(const DecalFace& flank) {
  constexpr int segments = 40;
  const Color dark = Ink(0x06122A);
  std::vector<Vector2> back, belly, plates;  // lines along the body; plates: their upper edge
  for (int i = 0; i <= segments; ++i) {
    const float progress = float(i) / segments;
    const float x = .2f - 2.5f * progress;
    const float y = .32f + .15f * std::sin(progress * 9.5f);
    const float halfWidth = .15f * (1 - progress) + .012f;
    back.emplace_back(x, y - halfWidth);
    belly.emplace_back(x, y + halfWidth);
    plates.emplace_back(x, y + halfWidth * .25f);
  }
  for (size_t i = 1; i + 3 < back.size(); i += 2) {
    const float size = .13f * (1 - float(i) / segments) + .02f;
    const Path spike = Path::Polygon({back[i - 1], back[i] + Vector2(-size * .6f, -size), back[i + 1]});
    flank.Outline(spike, .02f, dark);
    flank.Fill(spike, inkWhite);
  }
  flank.Outline(Band(back, belly), .035f, dark);
  flank.Fill(Band(back, belly), Paint::Across(Ink(0x2A7ACC), Ink(0xBCEBFF), -2.2f, .2f));
  flank.Fill(Band(plates, belly), Paint::Across(Ink(0x8CC8F0), inkWhite, -2.2f, .2f));
  for (size_t i = 0; i < plates.size(); ++i) flank.Stroke(Path::Polygon({plates[i], belly[i]}), .012f, Ink(0x2A6CB8));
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

// Mask and helmet are painted in units of about 1 cm. The origin lies between the eyes and the helmet's brim.

static const Color maskRed = Ink(0xC01420), maskDeep = Ink(0x5E0810), night = Ink(0x101014);

static void FillEdged(const DecalFace& face, const Path& shape, const Paint& paint) {
  face.Outline(shape, 2, night);
  face.Fill(shape, paint);
}

static void PaintHelmet(const DecalFace& face) {
  const Color gold = Ink(0xFFE48A), deepGold = Ink(0xB87A18);
  const auto both = [&](const Path& right, const Paint& paint) {
    face.Outline(right, 1.8f, night);
    face.Outline(Mirrored(right), 1.8f, night);
    face.Fill(right, paint);
    face.Fill(Mirrored(right), paint);
  };
  const Path horn = Path().Move(5, -20).Curve(34, -28, 34, -64).Curve(52, -26, 9, -8);
  both(horn, Paint::Down(gold, deepGold, -64, -8));
  for (int i = 2; i >= 0; --i) {  // the plates of the neck guard, the outermost first
    const float spread = float(i) * 7;
    both(Path::Polygon({{30, 0}, {40 + spread, 4 + spread}, {46 + spread, 22 + spread}, {30 + spread * .5f, 26 + spread}}),
        Paint::Down(i % 2 ? maskDeep : maskRed, maskDeep, 0, 44));
  }
  const Path bowl = Path().Move(-33, 0).Curve(-34, -38, 0, -40).Curve(34, -38, 33, 0);
  FillEdged(face, bowl, Paint::Across(Ink(0x3A3C46), Ink(0x17181E), -20, 33));
  for (float x : {-22.f, -11.f, 0.f, 11.f, 22.f})  // the helmet's ribs
    face.Stroke(Path().Move(x * .25f, -39).Curve(x * 1.2f, -26, x * 1.25f, -2), 1.3f, inkGold);
  const Path earFlap = Path::Polygon({{30, -10}, {50, -20}, {47, 4}, {31, 3}});
  both(earFlap, Paint::Down(maskRed, maskDeep, -20, 4));
  face.Fill(Path::Circle(0, -17, 7.5f), night);  // the crest
  face.Fill(Path::Circle(0, -17, 6), Paint::Down(gold, deepGold, -23, -11));
}

static void PaintMask(const DecalFace& face) {
  PaintHelmet(face);
  face.Fill(Path::Polygon({{-28, 0}, {28, 0}, {26, 20}, {-26, 20}}), night);
  FillEdged(face,
      Path::Polygon({{-28, 12}, {-10, 17}, {-5, 6}, {5, 6}, {10, 17}, {28, 12}, {26, 34}, {13, 50}, {-13, 50}, {-26, 34}}),
      Paint::Down(Ink(0xE0202C), maskDeep, 4, 52));  // the cheeks
  FillEdged(face, Path::Polygon({{-37, -4}, {0, -9}, {37, -4}, {31, 4}, {0, 1}, {-31, 4}}),
      Paint::Down(Ink(0xFFE48A), Ink(0xC08420), -9, 4));  // the helmet's brim
  for (float side : {-1.f, 1.f}) {
    const auto point = [&](float x, float y) { return Vector2(x * side, y); };
    face.Fill(Path::Polygon({point(7, 11), point(23, 5), point(21, 11.5f)}), Ink(0xFFF06A));                        // an eye
    face.Fill(Path::Polygon({point(4, 21), point(12, 21), point(28, 33), point(14, 28), point(5, 25)}), inkWhite);  // moustache
    face.Stroke(Path::Polygon({point(11, 18), point(22, 22), point(24, 30)}), 1.2f, maskDeep);
    face.Stroke(Path::Polygon({point(8, 46), point(18, 38)}), 1.2f, maskDeep);
  }
  face.Fill(Path::Polygon({{-14, 29}, {0, 26}, {14, 29}, {10, 40}, {-10, 40}}), night);  // the mouth
  for (int i = -2; i <= 2; ++i) {
    const bool isFang = std::abs(i) == 2;
    face.Fill(Path::Rectangle(float(i) * 4.4f - 1.8f, isFang ? 29 : 28, 3.6f, isFang ? 8 : 4.5f, .8f), inkWhite);
  }
}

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
  PaintMask(decal.top.At({0, 1.66f}, .0115f));
}

// ---- bursts and splashes

static void PaintBlaster(DecalPainting& decal) {
  const Color black = Ink(0x16181E), colors[] = {Ink(0xFF2E7E), Ink(0x14C8E8), Ink(0xFFD21E)};
  const auto burst = [&](const DecalFace& face, Vector2 center, float rotation) {
    constexpr int rays = 36;
    constexpr float length = 9;  // m: beyond the face
    const auto tip = [&](float ray) {
      const float angle = ray * 2 * Pi / float(rays);
      return center + Vector2(std::cos(angle), std::sin(angle)) * length;
    };
    for (int i = 0; i < rays; ++i) {
      const float ray = float(i) + rotation;
      const Color ink = i % 2 ? black : colors[i / 2 % 3];
      face.Fill(Path::Polygon({center, tip(ray), tip(ray + 1.02f)}), ink);  // neighbouring rays overlap slightly
    }
    for (auto [radius, ink] : {std::pair(.3f, inkBlack), {.27f, Ink(0xFFD21E)}, {.17f, inkWhite}})
      face.Fill(Path::Star(center.x, center.y, radius * 1.5f, radius, 13), ink);
  };

  // One burst on the bonnet and one on each flank. The picture has the flank on its left and the top on its right; the bursts meet
  // on the top, 25 cm from the shoulder.
  Drawing& drawing = decal.drawing;
  const float border = decal.flanks[0].toPixels.origin.x + .25f * decal.PixelsAcross();
  drawing.Clip(Path::Rectangle(border, -1, drawing.width, drawing.height + 2));
  burst(decal.top, {0, 2.05f}, 0);
  drawing.Clip(Path::Rectangle(-1, -1, border + 1, drawing.height + 2));
  for (const DecalFace& flank : decal.flanks) burst(flank, {.55f, .34f}, .3f);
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
      const float radius = drops.Between(.025f, .06f);
      face.Fill(PathOf({from, tip, .2f, drops.Between(-.05f, .05f)}, outset), color);
      face.Fill(Path::Circle(tip.x, tip.y, radius + outset), color);
      const Vector2 secondDrop = tip + dropDirection * drops.Between(.08f, .4f);
      face.Fill(Path::Circle(secondDrop.x, secondDrop.y, radius * .6f + outset), color);
    }
  }
}

// Splashes paint from the nose over the car. Positions, lengths and colours repeat after different numbers of splashes (the %
// below), so that no pattern shows.
static void PaintBacksplash(DecalPainting& decal) {
  const Color colors[] = {Ink(0xFF2E7E), Ink(0x14C8E8), Ink(0xFFD21E), Ink(0x7A22D2)};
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
