#include "engine/interface/Painter.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/interface/PaintedPictures.h"
#include "engine/interface/RectTransform.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Display.h"
#include "engine/render/EarlyShaders.h"
#include "engine/render/LaterTexture.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/window/Screen.h"

namespace engine {

static uint32_t Packed(Colour c) {
  auto byte = [](float v) { return uint32_t(std::lround(std::clamp(v, 0.f, 1.f) * 255)); };
  return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

Painter& Painter::Get() {
  static Painter* painter = nullptr;  // outlives the context: its names know when that has gone
  if (!painter || !painter->texture) delete std::exchange(painter, nullptr), painter = new Painter;
  return *painter;
}

Painter::Painter() {
  static int editions = 0;
  edition = editions += 1000000;  // what an earlier one made is of no use
  Grow();
}

// What menus need, made while the splash covers them: everybody would see the halt later.
static const EveryFrame makeRoomEarly([] {
  constexpr int soon = 20;  // frames
  if (Clock::frame == soon && Display::Is() == Display::Kind::Window) Painter::Get().Prepare();
});
void Painter::Prepare() {
  while (rows < preparedRows) Grow();
}

// To twice its height, with what is in it. Corners keep their places, since Show stretches them to the texture as it is.
void Painter::Grow() {
  const CardName old = std::exchange(texture, CardName(CardName::Texture));
  const int before = std::exchange(rows, rows ? rows * 2 : 512);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, side, rows, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  if (!before) return;
  int reading = 0;  // someone is about to paint
  glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &reading);
  const CardName frame(CardName::Frame);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, old, 0);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, side, before);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, unsigned(reading));
}

void Painter::MakeRoom() {  // what is still needed comes back
  sprites.clear();
  glyphs.clear();
  packing.Clear();
  owners.clear();
  full = false;
  ++edition;
}

void ForgetOldPictures() {
  if (!Display::IsOpen()) return;
  Painter::Get().Tidy();
  ++RectTransform::changes;  // what is shown is painted again
}
void Painter::Tidy() {
  if (packing.Used() < rows * 2 / 3) return;
  MakeRoom();
  if (rows > preparedRows) {
    texture = CardName();
    rows = 0;
    Prepare();
  }
}

// ---- paintings

void Pieces::Judge() {
  isPlain = std::ranges::all_of(corners, [](const Corner& c) {
    return c.turned == 0 && c.at.x >= c.clip.x && c.at.y >= c.clip.y && c.at.x <= c.clip.z && c.at.y <= c.clip.w;
  });
}

void Pieces::Clear() {
  static uint64_t editions = 0;
  corners.clear();
  order.clear();
  edition = ++editions;
}

void Painting::Add(const Pieces& element, const Ink& ink) {
  if (element.order.empty()) return;
  if (rows.empty() || !(rows.back().ink == ink)) rows.push_back({ink, index, 0});
  const size_t nextCorner = corner + element.corners.size(), nextIndex = index + element.order.size();
  if (part == parts.size()) parts.push_back({});
  if (const Part now{element.edition, corner, index}; parts[part] != now) {
    parts[part] = now;
    if (corners.size() < nextCorner) corners.resize(nextCorner);
    if (order.size() < nextIndex) order.resize(nextIndex);
    std::ranges::copy(element.corners, corners.begin() + ptrdiff_t(corner));
    newCorners.Add(corner, nextCorner);
    for (size_t i = 0; i < element.order.size(); ++i)
      if (std::exchange(order[index + i], uint32_t(corner) + element.order[i]) != uint32_t(corner) + element.order[i])
        newOrder.Add(index + i, index + i + 1);
  }
  ++part;
  corner = nextCorner;
  index = nextIndex;
  rows.back().end = index;
  rows.back().isPlain &= element.isPlain && ink.stencil.area.z <= 0;
}

bool Painting::MayMove() const {
  return std::ranges::any_of(rows, [](const Row& row) { return row.ink.texture || row.ink.material; });
}

// Only what is new, unless it needs more room.
template <class T, class Span>
static void Send(unsigned target, unsigned buffer, const std::vector<T>& all, Span& fresh, size_t& room) {
  glBindBuffer(target, buffer);
  if (room < all.size()) {
    glBufferData(target, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_DYNAMIC_DRAW);
    room = all.size();
  } else if (fresh.begin < fresh.end)
    glBufferSubData(
        target, GLintptr(fresh.begin * sizeof(T)), GLsizeiptr((fresh.end - fresh.begin) * sizeof(T)), all.data() + fresh.begin);
  fresh = {};
}

void Painting::Upload() {
  const bool isNew = !vertices;
  if (isNew) {
    vertices = CardName(CardName::Vertices);
    for (CardName& buffer : buffers) buffer = CardName(CardName::Buffer);
    room[0] = room[1] = 0;
  }
  glBindVertexArray(vertices);
  Send(GL_ARRAY_BUFFER, buffers[0], corners, newCorners, room[0]);
  Send(GL_ELEMENT_ARRAY_BUFFER, buffers[1], order, newOrder, room[1]);
  if (!isNew) return;
  auto attribute = [](unsigned index, int count, unsigned type, size_t offset) {
    glEnableVertexAttribArray(index);
    glVertexAttribPointer(index, count, type, type == GL_UNSIGNED_BYTE, sizeof(Corner), reinterpret_cast<void*>(offset));
  };
  attribute(0, 2, GL_FLOAT, offsetof(Corner, at));
  attribute(1, 2, GL_FLOAT, offsetof(Corner, texture));
  attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Corner, colour));
  attribute(3, 4, GL_FLOAT, offsetof(Corner, clip));
  attribute(4, 2, GL_FLOAT, offsetof(Corner, share));
  attribute(5, 1, GL_FLOAT, offsetof(Corner, turned));
}

void Painter::Show(Painting& painting, int width, int height) {
  if (painting.rows.empty()) return;
  painting.Upload();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glDisable(GL_SCISSOR_TEST);
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  static const Ref<Shader> plain = Shader::Find("Interface");
  const Vector2 stretch(1, float(side) / float(rows));
  for (const Painting::Row& row : painting.rows) {
    const Ref<Shader> shader = row.ink.material ? row.ink.material->GetShader() : plain;
    static const std::vector<std::string> none, plainly{"PLAIN"};
    auto& program = (shader ? shader : plain)
                        ->Compiled(row.ink.material ? row.ink.material->Keywords()
                                : row.isPlain       ? plainly
                                                    : none);
    program.Use();
    program.Set(nullptr, row.ink.material.Get());
    const bool isOwn = !row.ink.texture;  // its colours are multiplied by alpha, as those of render textures are
    program.Set("screen", Vector4(width, height, isOwn || row.ink.texture.As<RenderTexture>() ? 1 : 0, isOwn ? stretch.y : 1));
    const Stencil& s = row.ink.stencil;
    program.Set("maskTurn", Vector4(s.toTexture.x * stretch, s.toTexture.y * stretch));
    program.Set("maskStart", Vector4(s.toTexture.origin * stretch, 0, 0));
    program.Set("maskArea", s.area * Vector4(stretch, stretch));
    const unsigned picture = isOwn ? unsigned(texture) : row.ink.texture->OnCard();
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, picture);
    glActiveTexture(GL_TEXTURE3);
    glBindTexture(GL_TEXTURE_2D, texture);
    glDrawElements(GL_TRIANGLES, int(row.end - row.begin), GL_UNSIGNED_INT, reinterpret_cast<void*>(row.begin * 4));
  }
  glActiveTexture(GL_TEXTURE0);
}

// One corner three times, with a material for whatever isn't the plain shader.
static void ShowNothing(Ref<Shader> shader, const std::set<std::string>& words) {
  static const Owned<RenderTexture> picture = RenderTexture::Create(100, 60);
  static const Ref<Shader> plain = Shader::Find("Interface");
  Pieces pieces;
  pieces.Clear();
  pieces.corners.resize(3);
  pieces.order = {0, 1, 2};
  pieces.isPlain = words.contains("PLAIN");
  const Owned<Material> material = Material::Create(shader);
  material->SetKeywords({words.begin(), words.end()});
  Painting nothing;
  nothing.Add(pieces, {nullptr, shader == plain ? nullptr : Ref<Material>(material.get()), {}});
  Shader::LeaveOut(0);
  glBindFramebuffer(GL_FRAMEBUFFER, picture->Frame());
  glViewport(0, 0, picture->Width(), picture->Height());
  Painter::Get().Show(nothing, picture->Width(), picture->Height());
}
static const bool isRehearsed = (EarlyShaders::rehearseCanvas = &ShowNothing, true);

void Painter::End(Box element, const Place& place) {
  const Vector2 size = glm::max(element.Size(), Vector2(1e-3f));
  for (Corner& corner : pieces->corners) corner.share = (place.toPixels.Back(corner.at) - element.min) / size;
}

// ---- the texture

Painter::Patch Painter::Store(int w, int h, const std::vector<uint32_t>& pixels) {
  Patch patch;
  if (!w || !h) return patch;
  const auto place = packing.Add(w + 2, h + 2);
  if (!place) {
    full = true;
    return patch;
  }
  while (packing.Used() > rows) Grow();
  patch.x = place->x + 1;
  patch.y = place->y + 1;
  patch.width = w;
  patch.height = h;
  std::vector<uint32_t> framed(size_t((w + 2) * (h + 2)));  // the edge is repeated around it
  for (int y = -1; y <= h; ++y)
    for (int x = -1; x <= w; ++x)
      framed[size_t((y + 1) * (w + 2) + x + 1)] = pixels[size_t(std::clamp(y, 0, h - 1) * w + std::clamp(x, 0, w - 1))];
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, patch.x - 1, patch.y - 1, w + 2, h + 2, GL_RGBA, GL_UNSIGNED_BYTE, framed.data());
  return patch;
}

// Who was shown longest ago is painted again when it is next needed.
void Painter::LetGoOfOldPictures() {
  const int64_t most = int64_t(6) * Screen::Width() * Screen::Height();  // pixels: as many as fill the screen so many times
  std::vector<LaterTexture*> held;
  int64_t pixels = 0;
  for (auto& [name, sizes] : large)
    for (auto& one : sizes)
      if (one->ShownIn() >= 0) {
        held.push_back(one.get());
        pixels += one->Width() * one->Height();
      }
  std::ranges::sort(held, {}, &LaterTexture::ShownIn);
  for (size_t i = 0; i < held.size() && pixels > most; ++i) {
    pixels -= held[i]->Width() * held[i]->Height();
    held[i]->Unload();
  }
}

// Painted beside the game. One that changes its size is painted at once, and not for every pixel more.
const Painter::Patch& Painter::PatchApart(
    const std::string& key, const std::string& name, const Sprite& sprite, int w, int h, float scale) {
  static constexpr float nearly = 1.1f;
  Patch& patch = sprites[key];
  auto& sizes = large[name];
  auto isNear = [](int a, int b) { return float(std::max(a, b)) < float(std::min(a, b)) * nearly; };
  auto fits = std::ranges::find_if(sizes, [&](auto& one) { return isNear(one->Width(), w) && isNear(one->Height(), h); });
  if (fits == sizes.end()) {
    const auto paint = [&sprite, w, h, scale] { return sprite.Painted(w, h, scale); };
    const bool isSeen = std::ranges::any_of(sizes, [](auto& one) { return !one->IsUnderWay(); });
    LetGoOfOldPictures();
    sizes.emplace_back(new LaterTexture(w, h, paint, isSeen ? paint() : nullptr));
    fits = std::prev(sizes.end());
    (*fits)->filter = TextureFilter::Bilinear;
  }
  patch.width = (*fits)->Width();
  patch.height = (*fits)->Height();
  patch.apart = fits->get();
  return patch;
}

Ref<Texture> Painter::TextureOf(const Pieces& element) const {
  const auto found = owners.find(element.edition);
  return found == owners.end() ? nullptr : found->second;
}

const Painter::Patch& Painter::SpritePatch(const std::string& name, const Sprite& sprite, int w, int h, float scale, bool sliced) {
  static constexpr int largest = 40'000;  // pixels, in the common texture
  int border = 0;
  if (sliced && sprite.kind == Sprite::Sliced) {
    border = int(std::ceil(sprite.border * scale));
    w = h = 2 * border + 2;
  } else if (sprite.kind == Sprite::Icon) scale = float(w) / sprite.size.x;
  if (sprite.kind == Sprite::Free)
    for (int axis : {0, 1})
      if (sprite.size[axis] > 0) (axis ? h : w) = std::min(axis ? h : w, int(sprite.size[axis]));
  // a large mask: only its corners count
  const float detail = sprite.detail < 1 ? sprite.detail : sprite.kind == Sprite::Sliced && w * h > largest ? .5f : 1;
  if (detail < 1) {
    w = std::max(2, int(float(w) * detail));
    h = std::max(2, int(float(h) * detail));
    scale *= detail;
  }
  std::string key =
      name + (sliced ? ' ' : '!') + std::to_string(w) + ' ' + std::to_string(h) + ' ' + std::to_string(int(scale * 1000));
  if (const auto known = sprites.find(key); known != sprites.end()) return known->second;
  if (w * h > largest && sliced && !border) return PatchApart(key, name, sprite, w, h, scale);
  Drawing drawing(w, h, scale);
  sprite.paint(drawing);
  std::vector<uint32_t> pixels;
  pixels.reserve(drawing.pixels.size());
  uint32_t noise = 1;
  for (auto& p : drawing.pixels) {  // rounded up or down by chance, or slow gradients show bands
    noise = noise * 1664525 + 1013904223;
    float grain = (float(noise >> 16) / 65536 - .5f) * .98f / 255;
    pixels.push_back(Packed({std::min(p.r + grain, p.a), std::min(p.g + grain, p.a), std::min(p.b + grain, p.a), p.a}));
  }
  Patch& patch = sprites[key] = Store(w, h, pixels);
  patch.border = border;
  return patch;
}

const Painter::Patch& Painter::GlyphPatch(const Font& font, uint32_t glyph, int quarters, int shift, int outline) {
  uint64_t key =
      uint64_t(font.number) << 56 | uint64_t(glyph) << 32 | uint64_t(outline) << 18 | uint64_t(quarters) << 2 | uint64_t(shift);
  auto [at, fresh] = glyphs.try_emplace(key);
  if (!fresh) return at->second;
  GlyphPicture picture = Fonts::Draw(font, glyph, float(quarters) / 4, float(shift) / 4, float(outline) / 4);
  std::vector<uint32_t> pixels;
  for (uint8_t c : picture.cover) pixels.push_back(c * 0x01010101u);
  at->second = Store(picture.width, picture.height, pixels);
  at->second.left = picture.left;
  at->second.top = picture.top;
  return at->second;
}

// ---- pieces

// A rectangle from a to b (low left, high right), showing the patch from one share of it to another.
void Painter::Piece(Vector2 a, Vector2 b, const Patch& patch, Vector2 from, Vector2 to, Colour low, Colour high, const Place& place,
    const Affine* turn, bool glyph) {
  if (!patch.width || a.x >= b.x || a.y >= b.y) return;
  const Vector4 clip(place.clip.min, place.clip.max);
  if (!turn && (b.x < clip.x || b.y < clip.y || a.x > clip.z || a.y > clip.w)) return;
  uint32_t first = uint32_t(pieces->corners.size()), lowInk = Packed(low.Alpha(place.alpha)),
           highInk = Packed(high.Alpha(place.alpha));
  Vector2 points[] = {a, {b.x, a.y}, b, {a.x, b.y}};
  Vector2 shares[] = {{from.x, to.y}, {to.x, to.y}, {to.x, from.y}, {from.x, from.y}};  // the texture's top row is its first
  for (int i = 0; i < 4; ++i)
    pieces->corners.push_back({turn ? (*turn)(points[i]) : points[i], InTexture(patch, shares[i]), i < 2 ? lowInk : highInk, clip,
        {}, turn && !glyph && place.smooths ? 1.f : 0.f});
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) pieces->order.push_back(first + i);
}

// What stands upright is moved to whole pixels, so that its edges are sharp.
void Painter::Picture(
    const std::string& name, Box box, Colour top, Colour bottom, const Place& place, Filling filling, bool hollow) {
  const Sprite* sprite = Sprites::Find(name);
  if (!sprite || (top.a <= 0 && bottom.a <= 0)) return;
  Vector2 size = box.Size();
  if (sprite->kind == Sprite::Icon) {  // as large as fits, in the middle
    size = sprite->size * std::min(size.x / sprite->size.x, size.y / sprite->size.y);
    Vector2 middle = box.At({.5f, .5f});
    box = {middle - size / 2.f, middle + size / 2.f};
  }
  const Affine& m = place.toPixels;
  bool upright = m.IsUpright() && m.x.x >= 0 && m.y.y >= 0;  // neither mirrored nor on its head
  Vector2 a = box.min, b = box.max;
  if (upright) {
    a = glm::vec2(std::round(m(a).x), std::round(m(a).y));
    b = glm::vec2(std::round(m(b).x), std::round(m(b).y));
    if (b.x == a.x) b.x += 1;
    if (b.y == a.y) b.y += 1;
  }
  bool still = upright && std::abs(m.x.x - place.scale) < 1e-4f;
  Vector2 pixels = still ? b - a : size * place.scale;
  const float corner = 2 * sprite->border * place.scale + 2;
  const bool sliced = !still || pixels.x * pixels.y > 4 * corner * corner || hollow;  // a small one is cheaper whole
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
    else if (!patch.border) {  // a clip is upright, so the piece itself is cut
      Vector2 from(0), to(1);
      const Vector2 low = (part.min - a) / (b - a), high = (part.max - a) / (b - a);
      from = {low.x, 1 - high.y};
      to = {high.x, 1 - low.y};
      return Piece(part.min, part.max, patch, from, to, bottom.Mix(top, low.y), bottom.Mix(top, high.y), shown, turn);
    }
  }
  if (!patch.border) return Piece(a, b, patch, {0, 0}, {1, 1}, bottom, top, shown, turn);

  // Nine pieces: corners keep their size unless the box is too small for them.
  float unit = upright ? m.x.x / place.scale : 1 / place.scale;  // of a texture pixel, in the space of a and b
  float border = std::min({float(patch.border) * unit, (b.x - a.x) / 2, (b.y - a.y) / 2}),
        share = float(patch.border) / float(patch.width);
  const float xs[] = {a.x, a.x + border, b.x - border, b.x}, ys[] = {a.y, a.y + border, b.y - border, b.y},
              shares[] = {0, share, 1 - share, 1};
  if (upright && (b.x < shown.clip.min.x || b.y < shown.clip.min.y || a.x > shown.clip.max.x || a.y > shown.clip.max.y)) return;
  const uint32_t first = uint32_t(pieces->corners.size());  // four rows of four corners, shared by their neighbours
  for (int y = 0; y < 4; ++y)
    for (int x = 0; x < 4; ++x) {
      const Vector2 at(xs[x], ys[y]), part(shares[x], 1 - shares[y]);
      pieces->corners.push_back(
          {turn ? (*turn)(at) : at, InTexture(patch, part), Packed(bottom.Mix(top, (ys[y] - a.y) / (b.y - a.y)).Alpha(place.alpha)),
              {shown.clip.min, shown.clip.max}, {}, turn && place.smooths ? 1.f : 0.f});
    }
  for (uint32_t y = 0; y < 3; ++y)
    for (uint32_t x = 0; x < 3; ++x) {
      const uint32_t low = first + y * 4 + x;
      if (!(hollow && x == 1 && y == 1))
        for (uint32_t corner : {low, low + 1, low + 5, low, low + 5, low + 4}) pieces->order.push_back(corner);
    }
}

// A slice of the picture, clockwise from the top, or from another quarter.
void Painter::Round(
    Box box, const Patch& patch, Colour top, Colour bottom, const Place& place, Filling filling, const Affine* turn) {
  if (!patch.width || filling.amount <= 0) return;
  const Vector4 clip(place.clip.min, place.clip.max);
  auto& corners = pieces->corners;
  auto corner = [&](Vector2 share) {  // share of the box, from its low left
    const Vector2 at = box.At(share);
    corners.push_back({turn ? (*turn)(at) : at, InTexture(patch, {share.x, 1 - share.y}),
        Packed(bottom.Mix(top, share.y).Alpha(place.alpha)), clip, {}, 0});
  };
  uint32_t middle = uint32_t(corners.size());
  corner({.5f, .5f});
  const float end = std::min(filling.amount, 1.f) * 8;  // in eighths of a turn: corners stand at the odd ones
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
  if (high.x < clip.min.x || high.y < clip.min.y || low.x > clip.max.x || low.y > clip.max.y) return;  // its texture can wait
  const uint32_t first = uint32_t(pieces->corners.size()), ink = Packed(colour.Alpha(place.alpha));
  for (int i = 0; i < 4; ++i)
    pieces->corners.push_back({points[i], shares[i], ink, {clip.min, clip.max}, {}, m.IsUpright() ? 0.f : 1.f});
  for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) pieces->order.push_back(first + i);
}

// A band of four rows of corners: the outer two are clear, which makes its edges smooth.
void Painter::Line(const std::vector<Vector2>& points, float thickness, Colour colour, const Place& place, bool closed) {
  const size_t count = points.size();
  if (count < 2) return;
  const Patch& white = SpritePatch("shape/plain", *Sprites::Find("shape/plain"), 4, 4, place.scale);
  const Vector2 texturePoint = InTexture(white, Vector2(.5f));
  const float half = std::max(.5f, thickness * place.scale / 2);
  const uint32_t first = uint32_t(pieces->corners.size());
  auto pixel = [&](size_t i) { return place.toPixels(points[(i + count) % count]); };
  for (size_t i = 0; i < count; ++i) {
    const Vector2 here = pixel(i), before = i || closed ? pixel(i + count - 1) : here,
                  after = i + 1 < count || closed ? pixel(i + 1) : here;
    const Vector2 in = Normalized(here - before), out = Normalized(after - here);
    const Vector2 way = Normalized(in + out), across(-way.y, way.x), side = in == Vector2(0) ? out : in;
    const float stretch = 1 / std::max(.5f, std::abs(Dot(way, side)));  // corners keep the thickness, sharp ones are cut
    for (float at : {-half - .5f, -half + .5f, half - .5f, half + .5f})
      pieces->corners.push_back({here + across * (at * stretch), texturePoint,
          Packed(colour.Alpha(std::abs(at) > half ? 0 : place.alpha)), {place.clip.min, place.clip.max}, {}, 0});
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
  bool still = m.IsUpright() && std::abs(scale - place.scale) < 1e-4f;
  // a growing text doesn't need every size
  float size = still ? wanted : std::exp2(std::round(std::log2(std::max(wanted, 1.f)) * 6) / 6);
  // quarters of a pixel: what is large is kept in fewer sizes, and in fewer places between pixels
  const int fine = size < 20 ? 1 : size < 40 ? 2 : 4;
  int quarters = std::clamp(int(std::lround(size * 4 / float(fine))) * fine, 4, 16000);
  Vector2 pen = still ? m(at) : at;
  float whole = std::floor(pen.x * 4 / float(fine) + .5f) * float(fine) / 4, left = std::floor(whole);
  int shift = still ? int((whole - left) * 4) : 0;
  const Patch& patch = GlyphPatch(*glyph.font, glyph.index, quarters, shift, int(std::lround(outline * scale * 4)));
  float unit = still ? 1 : glyph.size / (float(quarters) / 4);  // of a texture pixel
  Vector2 start = still ? Vector2(left, std::round(pen.y)) : pen;
  Vector2 a = start + Vector2(float(patch.left), float(patch.top - patch.height)) * unit;
  Vector2 b = a + Vector2(float(patch.width), float(patch.height)) * unit;
  float high = glyph.font->capHeight * (still ? wanted : glyph.size);
  auto ink = [&](float y) { return bottom.Mix(top, std::clamp((y - start.y) / high, 0.f, 1.f)); };
  Piece(a, b, patch, {0, 0}, {1, 1}, ink(a.y), ink(b.y), place, still ? nullptr : &m, true);
}

void Painter::Text(const RichText& text, Vector2 origin, const TextInk& ink, const Place& place) {
  if (ink.outlineWidth > 0)  // all of them first, or they would lie on their neighbours
    for (auto& g : text.glyphs)
      if (g.font && g.character < ink.visible) Glyph(g, origin, ink.outline, ink.outline, ink.outlineWidth, place);
  for (auto& g : text.glyphs) {
    if (g.character >= ink.visible) continue;
    Colour top = g.colour ? g.colour->Alpha(ink.top.a) : ink.top, bottom = g.colour ? top : ink.bottom;
    if (g.font) {
      Glyph(g, origin, top, bottom, 0, place);
      continue;
    }
    Vector2 low = origin + g.at + Vector2(0, -0.13f * g.size);  // its middle is that of the capitals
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
