// Turns pictures, lines and texts into pieces: vertices with texture coordinates.
#include "engine/interface/Painter.h"
#include "engine/interface/Sprites.h"

namespace engine {

// Adds a rectangle from a (bottom left) to b (top right) that shows the patch from one share to another.
void Painter::Piece(Vector2 a, Vector2 b, const Patch& patch, Vector2 from, Vector2 to, Colour low, Colour high, const Place& place,
    const Affine* turn, bool glyph) {
  if (!patch.width || a.x >= b.x || a.y >= b.y) return;
  const Vector4 clip(place.clip.min, place.clip.max);
  if (!turn && (b.x < clip.x || b.y < clip.y || a.x > clip.z || a.y > clip.w)) return;
  uint32_t first = uint32_t(pieces->corners.size());
  uint32_t lowInk = low.Alpha(place.alpha).Packed();
  uint32_t highInk = high.Alpha(place.alpha).Packed();
  Vector2 points[] = {a, {b.x, a.y}, b, {a.x, b.y}};
  Vector2 shares[] = {{from.x, to.y}, {to.x, to.y}, {to.x, from.y}, {from.x, from.y}};  // the texture's top row is its first
  for (int i = 0; i < 4; ++i)
    pieces->corners.push_back({turn ? (*turn)(points[i]) : points[i], InTexture(patch, shares[i]), i < 2 ? lowInk : highInk, clip,
        {}, turn && !glyph && place.smooths ? 1.f : 0.f});
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) pieces->order.push_back(first + i);
}

// Upright pictures are aligned to whole pixels, so that their edges are sharp.
void Painter::Picture(
    const std::string& name, Box box, Colour top, Colour bottom, const Place& place, Filling filling, bool hollow) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (top.a <= 0 && bottom.a <= 0)) return;
  Vector2 size = box.Size();
  if (sprite->kind == Sprite::Icon) {  // as large as fits, centred
    size = sprite->size * std::min(size.x / sprite->size.x, size.y / sprite->size.y);
    Vector2 middle = box.At({.5f, .5f});
    box = {middle - size / 2.f, middle + size / 2.f};
  }
  const Affine& m = place.toPixels;
  bool upright = m.IsUpright() && m.x.x >= 0 && m.y.y >= 0;  // neither mirrored nor upside down
  Vector2 a = box.min, b = box.max;
  if (upright) {
    a = glm::vec2(std::round(m(a).x), std::round(m(a).y));
    b = glm::vec2(std::round(m(b).x), std::round(m(b).y));
    if (b.x == a.x) b.x += 1;
    if (b.y == a.y) b.y += 1;
  }
  bool isAtRest = upright && std::abs(m.x.x - place.scale) < 1e-4f;
  Vector2 pixels = isAtRest ? b - a : size * place.scale;
  const float corner = 2 * sprite->border * place.scale + 2;
  const bool sliced = !isAtRest || pixels.x * pixels.y > 4 * corner * corner || hollow;  // a small picture is cheaper in one piece
  const Patch& patch = SpritePatch(
      name, *sprite, std::max(1, int(std::lround(pixels.x))), std::max(1, int(std::lround(pixels.y))), place.scale, sliced);
  if (patch.apart) owners[pieces->edition] = patch.apart;
  const Affine* turn = upright ? nullptr : &m;
  if (filling.way == Filling::Round) return Round({a, b}, patch, top, bottom, place, filling, turn);
  Place shown = place;
  if (filling.way != Filling::Whole) {
    const int axis = filling.way == Filling::Up;
    const float amount = Clamp01(filling.amount);
    Box part{a, b};
    if (filling.backwards) part.min[axis] = b[axis] - (b[axis] - a[axis]) * amount;
    else part.max[axis] = a[axis] + (b[axis] - a[axis]) * amount;
    if (upright) shown.clip = place.clip.Common(part);
    else if (!patch.border) {  // clipping rectangles are axis-aligned, so the piece itself is cut
      Vector2 from(0), to(1);
      const Vector2 low = (part.min - a) / (b - a), high = (part.max - a) / (b - a);
      from = {low.x, 1 - high.y};
      to = {high.x, 1 - low.y};
      return Piece(part.min, part.max, patch, from, to, bottom.Mix(top, low.y), bottom.Mix(top, high.y), shown, turn);
    }
  }
  if (!patch.border) return Piece(a, b, patch, {0, 0}, {1, 1}, bottom, top, shown, turn);

  // Nine pieces: corners keep their size unless the box is too small for them.
  float unit = upright ? m.x.x / place.scale : 1 / place.scale;  // size of a texture pixel in the space of a and b
  float border = std::min({float(patch.border) * unit, (b.x - a.x) / 2, (b.y - a.y) / 2});
  float share = float(patch.border) / float(patch.width);
  const float xs[] = {a.x, a.x + border, b.x - border, b.x}, ys[] = {a.y, a.y + border, b.y - border, b.y},
              shares[] = {0, share, 1 - share, 1};
  if (upright && (b.x < shown.clip.min.x || b.y < shown.clip.min.y || a.x > shown.clip.max.x || a.y > shown.clip.max.y)) return;
  const uint32_t first = uint32_t(pieces->corners.size());  // a grid of 4 x 4 vertices, shared by neighbouring pieces
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) {
      const Vector2 at(xs[x], ys[y]), part(shares[x], 1 - shares[y]);
      pieces->corners.push_back({turn ? (*turn)(at) : at, InTexture(patch, part),
          bottom.Mix(top, (ys[y] - a.y) / (b.y - a.y)).Alpha(place.alpha).Packed(), {shown.clip.min, shown.clip.max}, {},
          turn && place.smooths ? 1.f : 0.f});
    }
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const uint32_t low = first + y * 4 + x;
      if (!(hollow && x == 1 && y == 1))
        for (uint32_t corner : {low, low + 1, low + 5, low, low + 5, low + 4}) pieces->order.push_back(corner);
    }
}

// A sector of the picture, clockwise from the top or from another quarter.
void Painter::Round(
    Box box, const Patch& patch, Colour top, Colour bottom, const Place& place, Filling filling, const Affine* turn) {
  if (!patch.width || filling.amount <= 0) return;
  const Vector4 clip(place.clip.min, place.clip.max);
  auto& corners = pieces->corners;
  auto corner = [&](Vector2 share) {  // share of the box, from its bottom left
    const Vector2 at = box.At(share);
    corners.push_back({turn ? (*turn)(at) : at, InTexture(patch, {share.x, 1 - share.y}),
        bottom.Mix(top, share.y).Alpha(place.alpha).Packed(), clip, {}, 0});
  };
  uint32_t middle = uint32_t(corners.size());
  corner({.5f, .5f});
  const float end = std::min(filling.amount, 1.f) * 8;  // in eighths of a turn: the box's corners are at the odd ones
  for (float eighth = 0;; eighth = std::min(end, std::floor(eighth) + 1)) {
    float angle = (eighth * (filling.backwards ? -1.f : 1.f) + float(filling.quarters) * 2) * 0.78539816f;
    Vector2 way(std::sin(angle), std::cos(angle));
    corner(Vector2(.5f, .5f) + way * (.5f / std::max(std::abs(way.x), std::abs(way.y))));
    if (eighth > 0)
      for (uint32_t i : {middle, uint32_t(corners.size()) - 2, uint32_t(corners.size()) - 1}) pieces->order.push_back(i);
    if (eighth >= end) break;
  }
}

void Painter::Whole(Box box, Vector2 from, Vector2 to, Colour colour, const Place& place) {
  const Affine& m = place.toPixels;
  const Vector2 points[] = {m(box.min), m({box.max.x, box.min.y}), m(box.max), m({box.min.x, box.max.y})},
                shares[] = {from, {to.x, from.y}, to, {from.x, to.y}};
  const Vector2 low = glm::min(glm::min(points[0], points[1]), glm::min(points[2], points[3]));
  const Vector2 high = glm::max(glm::max(points[0], points[1]), glm::max(points[2], points[3]));
  const Box& clip = place.clip;
  // It lies outside the clip, so its texture needn't be loaded yet.
  if (high.x < clip.min.x || high.y < clip.min.y || low.x > clip.max.x || low.y > clip.max.y) return;
  const uint32_t first = uint32_t(pieces->corners.size()), ink = colour.Alpha(place.alpha).Packed();
  for (int i = 0; i < 4; ++i)
    pieces->corners.push_back({points[i], shares[i], ink, {clip.min, clip.max}, {}, m.IsUpright() ? 0.f : 1.f});
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) pieces->order.push_back(first + i);
}

// A band with four rows of vertices: the outer two are transparent, for smooth edges.
void Painter::Line(const std::vector<Vector2>& points, float thickness, Colour colour, const Place& place, bool closed) {
  const size_t count = points.size();
  if (count < 2) return;
  const Patch& white = SpritePatch("shape/plain", *Sprites::Find("shape/plain"), 4, 4, place.scale);
  const Vector2 texturePoint = InTexture(white, Vector2(.5f));
  const float half = std::max(.5f, thickness * place.scale / 2);
  const uint32_t first = uint32_t(pieces->corners.size());
  auto pixel = [&](size_t i) { return place.toPixels(points[(i + count) % count]); };
  for (size_t i = 0; i < count; ++i) {
    const Vector2 here = pixel(i);
    const Vector2 before = i || closed ? pixel(i + count - 1) : here;
    const Vector2 after = i + 1 < count || closed ? pixel(i + 1) : here;
    const Vector2 in = Normalized(here - before), out = Normalized(after - here);
    const Vector2 way = Normalized(in + out), across(-way.y, way.x), side = in == Vector2(0) ? out : in;
    const float stretch = 1 / std::max(.5f, std::abs(Dot(way, side)));  // keeps the thickness at corners; sharp corners are cut
    for (float at : {-half - .5f, -half + .5f, half - .5f, half + .5f})
      pieces->corners.push_back({here + across * (at * stretch), texturePoint,
          colour.Alpha(std::abs(at) > half ? 0 : place.alpha).Packed(), {place.clip.min, place.clip.max}, {}, 0});
  }
  for (uint32_t i = 0; i + (closed ? 0 : 1) < count; ++i)
    for (uint32_t row = 0; row < 3; ++row) {
      const uint32_t a = first + i * 4 + row, b = first + (i + 1) % uint32_t(count) * 4 + row;
      for (uint32_t corner : {a, b, b + 1, a, b + 1, a + 1}) pieces->order.push_back(corner);
    }
}

Stencil Painter::Mask(const std::string& name, Box box, const Place& place) {
  const Sprite* sprite = Sprites::Find(name);
  const Vector2 size = box.Size(), pixels = glm::max(size * place.scale, Vector2(1));
  if (!sprite || size.x <= 0 || size.y <= 0) return {};
  const Patch& patch = SpritePatch(name, *sprite, int(std::lround(pixels.x)), int(std::lround(pixels.y)), place.scale, false);
  const Vector2 start = Vector2(patch.x, patch.y) / float(side), length = Vector2(patch.width, patch.height) / float(side);
  const Affine toBox{Vector2(length.x / size.x, 0), Vector2(0, -length.y / size.y),
      start + Vector2(-box.min.x / size.x * length.x, box.max.y / size.y * length.y)};
  const Affine& m = place.toPixels;  // its inverse, column by column
  const Vector2 zero = m.Back({0, 0});
  const Affine back{m.Back({1, 0}) - zero, m.Back({0, 1}) - zero, zero};
  return {toBox * back, Vector4(start, start + length)};
}

// ---- text

void Painter::Glyph(const RichText::Glyph& glyph, Vector2 origin, Colour top, Colour bottom, float outline, const Place& place) {
  const Affine& m = place.toPixels;
  Vector2 at = origin + glyph.at;
  float scale = std::sqrt(m.x.x * m.x.x + m.x.y * m.x.y), wanted = glyph.size * scale;
  bool isAtRest = m.IsUpright() && std::abs(scale - place.scale) < 1e-4f && std::abs(std::abs(m.y.y) - place.scale) < 1e-4f;
  // An animated text uses few different sizes.
  float size = isAtRest ? wanted : std::exp2(std::round(std::log2(std::max(wanted, 1.f)) * 6) / 6);
  // In quarters of a pixel: large glyphs are cached in fewer sizes and fewer subpixel positions.
  const int fine = size < 20 ? 1 : size < 40 ? 2 : 4;
  int quarters = std::clamp(int(std::lround(size * 4 / float(fine))) * fine, 4, 16000);
  Vector2 pen = isAtRest ? m(at) : at;
  float whole = std::floor(pen.x * 4 / float(fine) + .5f) * float(fine) / 4, left = std::floor(whole);
  int shift = isAtRest ? int((whole - left) * 4) : 0;
  const Patch& patch = GlyphPatch(*glyph.font, glyph.index, quarters, shift, int(std::lround(outline * scale * 4)));
  float unit = isAtRest ? 1 : glyph.size / (float(quarters) / 4);  // size of a texture pixel
  Vector2 start = isAtRest ? Vector2(left, std::round(pen.y)) : pen;
  Vector2 a = start + Vector2(float(patch.left), float(patch.top - patch.height)) * unit;
  Vector2 b = a + Vector2(float(patch.width), float(patch.height)) * unit;
  float high = glyph.font->capHeight * (isAtRest ? wanted : glyph.size);
  auto ink = [&](float y) { return bottom.Mix(top, std::clamp((y - start.y) / high, 0.f, 1.f)); };
  Piece(a, b, patch, {0, 0}, {1, 1}, ink(a.y), ink(b.y), place, isAtRest ? nullptr : &m, true);
}

void Painter::Text(const RichText& text, Vector2 origin, const TextInk& ink, const Place& place) {
  if (ink.outlineWidth > 0)  // all outlines first: otherwise they would cover neighbouring characters
    for (auto& g : text.glyphs)
      if (g.font && g.character < ink.visible) Glyph(g, origin, ink.outline, ink.outline, ink.outlineWidth, place);
  for (auto& g : text.glyphs) {
    if (g.character >= ink.visible) continue;
    Colour top = g.colour ? g.colour->Alpha(ink.top.a) : ink.top, bottom = g.colour ? top : ink.bottom;
    if (g.font) {
      Glyph(g, origin, top, bottom, 0, place);
      continue;
    }
    Vector2 low = origin + g.at + Vector2(0, -0.13f * g.size);  // centred on the capitals
    const Sprite* sprite = Sprites::Find(g.sprite);
    if (!sprite || !sprite->plain) top = bottom = {1, 1, 1, ink.top.a};
    Picture(g.sprite, {low, low + Vector2(g.size * .96f)}, top, bottom, place);
  }
  for (auto& [box, colour] : text.underlines) {
    Colour c = colour.value_or(ink.bottom);
    Picture("shape/plain", {box.min + origin, box.max + origin}, c, c, place);
  }
}

}  // namespace engine
