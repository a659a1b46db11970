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

Painter& Painter::Get() {
  static Painter* painter = nullptr;  // outlives the OpenGL context, without which its texture reads 0
  if (!painter || !painter->texture) {
    delete std::exchange(painter, nullptr);
    painter = new Painter;
  }
  return *painter;
}

Painter::Painter() {
  static int editions = 0;
  edition = editions += 1000000;  // pieces that an earlier painter made are outdated
  Grow();
}

// Allocates the texture for menus while the splash screen covers them: later, players would notice the pause.
static const EveryFrame makeRoomEarly([] {
  constexpr int splashFrame = 20;  // frames
  if (Clock::frame == splashFrame && Display::Is() == Display::Kind::Window) Painter::Get().Prepare();
});
void Painter::Prepare() {
  while (rows < preparedRows) Grow();
}

// Doubles the height and keeps the content. Texture coordinates stay valid, since Show scales them to the current height.
void Painter::Grow() {
  const CardName old = std::exchange(texture, CardName(CardName::Texture));
  const int before = std::exchange(rows, rows ? rows * 2 : 512);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, side, rows, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  if (!before) return;
  int reading = 0;  // to be restored, since the caller may be painting
  glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &reading);
  const CardName frame(CardName::Frame);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, old, 0);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, side, before);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, unsigned(reading));
}

void Painter::MakeRoom() {  // pictures still in use are painted again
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
  ++RectTransform::changes;  // repaints what is visible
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
  covers = {Vector2(INFINITY), Vector2(-INFINITY)};
  for (const Corner& c : corners) {
    const Vector2 seen = glm::clamp(c.at, Vector2(c.clip), Vector2(c.clip.z, c.clip.w));
    covers = covers.Around({seen, seen});
  }
}

void Pieces::Clear() {
  static uint64_t editions = 0;
  corners.clear();
  order.clear();
  edition = ++editions;
}

// The area that the mask lets through
static Box MaskBounds(const Stencil& mask) {
  Box opening{Vector2(INFINITY), Vector2(-INFINITY)};
  for (const float x : {mask.area.x, mask.area.z})
    for (const float y : {mask.area.y, mask.area.w}) {
      const Vector2 corner = mask.toTexture.Back({x, y});
      opening = opening.Around({corner, corner});
    }
  return opening;
}

void Painting::Add(const Pieces& element, const Ink& ink) {
  if (element.order.empty()) return;
  const bool isMasked = ink.stencil.area.z > 0, isPlain = element.isPlain && !isMasked;
  const Box shown = isMasked ? element.covers.Common(MaskBounds(ink.stencil)) : element.covers;
  if (shown.min.x >= shown.max.x || shown.min.y >= shown.max.y) {
    if (ink.texture) rows.push_back({ink, index, index});  // keeps the texture loaded for when the element becomes visible
    return;
  }
  // In a row of its own: an element that isn't plain would make its neighbours use the expensive shader, too.
  if (rows.empty() || !(rows.back().ink == ink) || rows.back().isPlain != isPlain) rows.push_back({ink, index, index, isPlain});
  const size_t nextCorner = corner + element.corners.size(), nextIndex = index + element.order.size();
  if (part == parts.size()) parts.push_back({});
  covers.resize(parts.size());
  covers[part] = shown;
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
}

static uint64_t Mixed(uint64_t a, uint64_t b) {
  a = (a ^ b) * 0x9E3779B97F4A7C15;
  return a ^ a >> 32;
}

// Hash of everything in an Ink that affects the picture.
static uint64_t InkHash(const Ink& ink) {
  uint64_t look = std::hash<std::string_view>()({reinterpret_cast<const char*>(&ink.stencil), sizeof(Stencil)});
  look = Mixed(look, ink.texture ? ink.texture->Look() : 0);
  const Material* material = ink.material.Get();
  if (!material) return look;
  look = Mixed(look, std::hash<Ref<Material>>()(ink.material));
  look = Mixed(look, std::hash<Ref<Shader>>()(material->GetShader()));
  for (const std::string& keyword : material->Keywords()) look = Mixed(look, std::hash<std::string>()(keyword));
  look = Mixed(Mixed(look, material->Version()), ShaderGlobals().Version());
  for (const ShaderValues::Value& value : material->All()) look = Mixed(look, value.texture ? value.texture->Look() : 0);
  return look;
}

std::vector<Painting::Look> Painting::Looks() const {
  std::vector<Look> looks;
  looks.reserve(part);
  for (const Row& row : rows)
    for (const uint64_t ink = InkHash(row.ink); looks.size() < part && parts[looks.size()].index < row.end;)
      looks.push_back({Mixed(ink, parts[looks.size()].edition), covers[looks.size()]});
  return looks;
}

// Elements that are shown in the same order as before haven't changed, whatever was added or removed between them.
std::vector<Vector4> Painting::Changed() const {
  std::unordered_map<uint64_t, size_t> places;
  for (size_t i = 0; i < seen.size(); ++i) places[seen[i].number] = i;
  std::vector<Vector4> changed;
  const auto add = [&](const Look& look) { changed.emplace_back(look.covers.min, look.covers.max); };
  size_t next = 0;  // index into `seen`
  for (const Look& look : Looks()) {
    const auto same = places.find(look.number);
    if (same == places.end() || same->second < next) {
      add(look);
      continue;
    }
    while (next < same->second) add(seen[next++]);
    ++next;
  }
  while (next < seen.size()) add(seen[next++]);
  return changed;
}

// Uploads only what has changed, unless the buffer is too small.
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
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  static const Ref<Shader> plain = Shader::Find("Interface");
  const Vector2 stretch(1, float(side) / float(rows));
  for (const Painting::Row& row : painting.rows) {
    if (row.begin == row.end) continue;
    const Ref<Shader> shader = row.ink.material ? row.ink.material->GetShader() : plain;
    static const std::vector<std::string> none, plainly{"PLAIN"};
    auto& program = (shader ? shader : plain)
                        ->Compiled(row.ink.material ? row.ink.material->Keywords()
                                : row.isPlain       ? plainly
                                                    : none);
    program.Use();
    program.Set(nullptr, row.ink.material.Get());
    const bool isOwn = !row.ink.texture;  // the painter's own texture: premultiplied by alpha, like render textures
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

// Draws an invisible triangle to compile a shader in advance. All except the default shader need a material.
static void ShowNothing(Ref<Shader> shader, const std::set<std::string>& words) {
  static const Owned<RenderTexture> picture = RenderTexture::Create(100, 60);
  static const Ref<Shader> plain = Shader::Find("Interface");
  Pieces pieces;
  pieces.Clear();
  pieces.corners.resize(3);
  pieces.order = {0, 1, 2};
  pieces.isPlain = words.contains("PLAIN");
  pieces.covers.max = Vector2(1);  // otherwise it would be skipped
  const Owned<Material> material = Material::Create(shader);
  material->SetKeywords({words.begin(), words.end()});
  Painting nothing;
  nothing.Add(pieces, {nullptr, shader == plain ? nullptr : Ref<Material>(material.get()), {}});
  Shader::LeaveOut(0);
  // Windows have another colour format, for which software rendering compiles the shader again.
  for (const unsigned frame : {picture->Frame(), 0u}) {
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glViewport(0, 0, picture->Width(), picture->Height());
    Painter::Get().Show(nothing, picture->Width(), picture->Height());
  }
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
  std::vector<uint32_t> framed(size_t((w + 2) * (h + 2)));  // with a border that repeats the edge
  for (int y = -1; y <= h; ++y)
    for (int x = -1; x <= w; ++x)
      framed[size_t((y + 1) * (w + 2) + x + 1)] = pixels[size_t(std::clamp(y, 0, h - 1) * w + std::clamp(x, 0, w - 1))];
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, patch.x - 1, patch.y - 1, w + 2, h + 2, GL_RGBA, GL_UNSIGNED_BYTE, framed.data());
  return patch;
}

// Unloads the large pictures that were shown longest ago. They are painted again when they are next needed.
void Painter::UnloadOldPictures() {
  const Vector2 screen = Screen::PaintedSize();
  const int64_t most = int64_t(6 * screen.x * screen.y);  // pixels: six times the screen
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

// Large pictures have textures of their own, and are painted on a worker thread. If the picture is already shown in another size,
// the new one is painted at once; sizes that differ little share a texture.
const Painter::Patch& Painter::PatchApart(
    const std::string& key, const std::string& name, const Sprite& sprite, int w, int h, float scale) {
  static constexpr float sizeTolerance = 1.1f;
  Patch& patch = sprites[key];
  auto& sizes = large[name];
  auto isNear = [](int a, int b) { return float(std::max(a, b)) < float(std::min(a, b)) * sizeTolerance; };
  auto fits = std::ranges::find_if(sizes, [&](auto& one) { return isNear(one->Width(), w) && isNear(one->Height(), h); });
  if (fits == sizes.end()) {
    const auto paint = [&sprite, w, h, scale] { return sprite.Painted(w, h, scale); };
    const bool isSeen = std::ranges::any_of(sizes, [](auto& one) { return !one->IsUnderWay(); });
    UnloadOldPictures();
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
  static constexpr int maxPixels = 40'000;  // pixels; larger pictures get a texture of their own
  int border = 0;
  if (sliced && sprite.kind == Sprite::Sliced) {
    border = int(std::ceil(sprite.border * scale));
    w = h = 2 * border + 2;
  } else if (sprite.kind == Sprite::Icon) scale = float(w) / sprite.size.x;
  if (sprite.kind == Sprite::Free)
    for (int axis : {0, 1})
      if (sprite.size[axis] > 0) (axis ? h : w) = std::min(axis ? h : w, int(sprite.size[axis]));
  // Only the corners of a large mask have detail.
  const float detail = sprite.detail < 1 ? sprite.detail : sprite.kind == Sprite::Sliced && w * h > maxPixels ? .5f : 1;
  if (detail < 1) {
    w = std::max(2, int(float(w) * detail));
    h = std::max(2, int(float(h) * detail));
    scale *= detail;
  }
  std::string key =
      name + (sliced ? ' ' : '!') + std::to_string(w) + ' ' + std::to_string(h) + ' ' + std::to_string(int(scale * 1000));
  if (const auto known = sprites.find(key); known != sprites.end()) return known->second;
  if (w * h > maxPixels && sliced && !border) return PatchApart(key, name, sprite, w, h, scale);
  Drawing drawing(w, h, scale);
  sprite.paint(drawing);
  std::vector<uint32_t> pixels;
  pixels.reserve(drawing.pixels.size());
  uint32_t noise = 1;
  for (auto& p : drawing.pixels) {  // dithered: otherwise slow gradients would show bands
    noise = noise * 1664525 + 1013904223;
    float grain = (float(noise >> 16) / 65536 - .5f) * .98f / 255;
    pixels.push_back(Colour{std::min(p.r + grain, p.a), std::min(p.g + grain, p.a), std::min(p.b + grain, p.a), p.a}.Packed());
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

}  // namespace engine
