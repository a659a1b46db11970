#include "engine/interface/Painter.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/interface/RectTransform.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/ShaderWarmup.h"
#include "engine/window/Screen.h"

namespace engine {

Painter& Painter::Get() {
  static Painter* painter = nullptr;  // outlives the OpenGL context, without which its texture reads 0
  if (!painter || !painter->atlas) {
    delete painter;
    painter = nullptr;  // in case the constructor throws
    painter = new Painter;
  }
  return *painter;
}

Painter::Painter() {
  static int firstVersion = 0;
  firstVersion += 1'000'000;  // so that meshes of an earlier painter are outdated, whatever its last version was
  atlasVersion = firstVersion;
  GrowAtlas();
}

// Allocates the texture for menus while the splash screen covers them: later, players would notice the pause.
static const EveryFrame reserveAtlasEarly([] {
  constexpr int splashFrame = 20;
  if (Clock::frame == splashFrame && Display::CurrentKind() == Display::Kind::Window) Painter::Get().ReserveAtlas();
});
void Painter::ReserveAtlas() {
  while (atlasHeight < preparedHeight) GrowAtlas();
}

// Doubles the height and keeps the content. Texture coordinates stay valid, since Draw scales them to the current height.
void Painter::GrowAtlas() {
  const GlObject oldAtlas = std::exchange(atlas, GlObject(GlObject::Texture));
  const int oldHeight = atlasHeight;
  atlasHeight = oldHeight ? oldHeight * 2 : 512;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, atlas);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, atlasSize, atlasHeight, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  if (!oldHeight) return;
  int readFramebuffer = 0;  // to be restored, since the caller may be painting
  glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &readFramebuffer);
  const GlObject framebuffer(GlObject::Framebuffer);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, oldAtlas, 0);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, atlasSize, oldHeight);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, unsigned(readFramebuffer));
}

void Painter::ClearAtlas() {  // pictures that are still in use are painted again
  sprites.clear();
  glyphs.clear();
  packer.Clear();
  ownTextures.clear();
  isFull = false;
  ++atlasVersion;
}

void Painter::ClearIfNearlyFull() {
  if (packer.UsedHeight() < atlasHeight * 2 / 3) return;
  ClearAtlas();
  if (atlasHeight > preparedHeight) {
    atlas = GlObject();
    atlasHeight = 0;
    ReserveAtlas();
  }
}

void Painter::Draw(Painting& painting, int width, int height) {
  if (painting.batches.empty()) return;
  painting.Upload();
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  for (const Painting::Batch& batch : painting.batches)
    if (batch.begin != batch.end) DrawBatch(batch, Vector2(width, height));
  glActiveTexture(GL_TEXTURE0);
}

void Painter::DrawBatch(const Painting::Batch& batch, Vector2 screen) {
  static const Ref<Shader> defaultShader = Shader::Find("Interface");
  static const std::vector<std::string> noKeywords, plainKeywords{"PLAIN"};
  const Material* material = batch.drawState.material.Get();
  Ref<Shader> shader = material ? material->GetShader() : nullptr;
  if (!shader) shader = defaultShader;
  const std::vector<std::string>& defaultKeywords = batch.canUsePlainShader ? plainKeywords : noKeywords;
  auto& program = shader->ProgramFor(material ? material->Keywords() : defaultKeywords);
  program.Use();
  program.Set(nullptr, material);

  // Coordinates in the atlas are shares of its maximum height, while the texture may still be lower.
  const Vector2 stretch(1, float(atlasSize) / float(atlasHeight));
  const Ref<Texture>& texture = batch.drawState.texture;
  const bool usesAtlas = !texture;
  const bool isPremultiplied = usesAtlas || texture.As<RenderTexture>();  // its colours are multiplied by alpha
  program.Set("screen", Vector4(screen, isPremultiplied ? 1 : 0, usesAtlas ? stretch.y : 1));
  const SoftMask& mask = batch.drawState.softMask;
  program.Set("maskTurn", Vector4(mask.toTexture.x * stretch, mask.toTexture.y * stretch));
  program.Set("maskStart", Vector4(mask.toTexture.origin * stretch, 0, 0));
  program.Set("maskArea", mask.area * Vector4(stretch, stretch));

  const unsigned picture = usesAtlas ? unsigned(atlas) : texture->Upload();
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D, picture);
  glActiveTexture(GL_TEXTURE3);
  glBindTexture(GL_TEXTURE_2D, atlas);
  const size_t offset = batch.begin * sizeof(uint32_t);
  glDrawElements(GL_TRIANGLES, int(batch.end - batch.begin), GL_UNSIGNED_INT, reinterpret_cast<void*>(offset));
}

// Draws an invisible triangle to compile a shader in advance. All except the default shader need a material.
static void DrawInvisibleElement(Ref<Shader> shader, const std::set<std::string>& keywords) {
  static const Owned<RenderTexture> target = RenderTexture::Create(100, 60);
  static const Ref<Shader> defaultShader = Shader::Find("Interface");
  ElementMesh mesh;
  mesh.Clear();
  mesh.vertices.resize(3);
  mesh.indices = {0, 1, 2};
  mesh.canUsePlainShader = keywords.contains("PLAIN");
  mesh.bounds.max = Vector2(1);  // otherwise it would be skipped
  const Owned<Material> material = Material::Create(shader);
  material->SetKeywords({keywords.begin(), keywords.end()});
  Painting painting;
  painting.Add(mesh, {nullptr, shader == defaultShader ? nullptr : Ref<Material>(material.get()), {}});
  Shader::SetGlobalKeywords(0);
  // Windows have another colour format, for which software rendering compiles the shader again.
  for (const unsigned framebuffer : {target->Framebuffer(), 0u}) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glViewport(0, 0, target->Width(), target->Height());
    Painter::Get().Draw(painting, target->Width(), target->Height());
  }
}
static const AtStartup registerWarmup([] { ShaderWarmup::warmUpCanvas = &DrawInvisibleElement; });

void Painter::End(Box element, const DrawContext& context) {
  const Vector2 size = glm::max(element.Size(), Vector2(1e-3f));
  for (ElementVertex& vertex : mesh->vertices)
    vertex.relativePosition = (context.toPixels.InverseOf(vertex.position) - element.min) / size;
}

// ---- the atlas

// Copies a picture into the atlas, with a border of a pixel that repeats its edge: without it, smoothing would mix in neighbours.
Painter::AtlasEntry Painter::AddToAtlas(int w, int h, const std::vector<uint32_t>& pixels) {
  AtlasEntry entry;
  if (!w || !h) return entry;
  const auto position = packer.Add(w + 2, h + 2);
  if (!position) {
    isFull = true;
    return entry;
  }
  while (packer.UsedHeight() > atlasHeight) GrowAtlas();
  entry.x = position->x + 1;
  entry.y = position->y + 1;
  entry.width = w;
  entry.height = h;
  std::vector<uint32_t> pixelsWithBorder;
  pixelsWithBorder.reserve(size_t((w + 2) * (h + 2)));
  for (int y = -1; y <= h; ++y)
    for (int x = -1; x <= w; ++x) {
      const int nearestY = std::clamp(y, 0, h - 1);
      const int nearestX = std::clamp(x, 0, w - 1);
      pixelsWithBorder.push_back(pixels[size_t(nearestY * w + nearestX)]);
    }
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, atlas);
  glTexSubImage2D(GL_TEXTURE_2D, 0, entry.x - 1, entry.y - 1, w + 2, h + 2, GL_RGBA, GL_UNSIGNED_BYTE, pixelsWithBorder.data());
  return entry;
}

// Unloads the large pictures that were shown longest ago. They are painted again when they are next needed.
void Painter::UnloadOldPictures() {
  const Vector2 screen = Screen::InterfaceSize();
  constexpr float maxScreens = 6;
  const int64_t maxPixels = int64_t(maxScreens * screen.x * screen.y);
  std::vector<DeferredTexture*> loaded;
  int64_t pixels = 0;
  for (auto& [name, sizes] : largeSprites)
    for (auto& picture : sizes)
      if (picture->LastShownFrame() >= 0) {
        loaded.push_back(picture.get());
        pixels += picture->Width() * picture->Height();
      }
  std::ranges::sort(loaded, {}, &DeferredTexture::LastShownFrame);
  for (size_t i = 0; i < loaded.size() && pixels > maxPixels; ++i) {
    pixels -= loaded[i]->Width() * loaded[i]->Height();
    loaded[i]->Unload();
  }
}

// Large pictures have textures of their own, and are painted on a worker thread. If the picture is already shown in another size,
// the new one is painted at once; sizes that differ little share a texture.
const Painter::AtlasEntry& Painter::LargeSpriteEntry(
    const std::string& key, const std::string& name, const Sprite& sprite, int w, int h, float scale) {
  static constexpr float sizeTolerance = 1.1f;
  AtlasEntry& entry = sprites[key];
  auto& sizes = largeSprites[name];
  auto isNear = [](int a, int b) { return float(std::max(a, b)) < float(std::min(a, b)) * sizeTolerance; };
  auto match =
      std::ranges::find_if(sizes, [&](auto& picture) { return isNear(picture->Width(), w) && isNear(picture->Height(), h); });
  if (match == sizes.end()) {
    const auto paint = [&sprite, w, h, scale] { return sprite.Rasterise(w, h, scale); };
    const bool isShown = std::ranges::any_of(sizes, [](auto& picture) { return !picture->IsPending(); });
    UnloadOldPictures();
    sizes.emplace_back(new DeferredTexture(w, h, paint, isShown ? paint() : nullptr));
    match = std::prev(sizes.end());
    (*match)->filter = TextureFilter::Bilinear;
  }
  entry.width = (*match)->Width();
  entry.height = (*match)->Height();
  entry.ownTexture = match->get();
  return entry;
}

Ref<Texture> Painter::TextureOf(const ElementMesh& element) const {
  const auto found = ownTextures.find(element.version);
  return found == ownTextures.end() ? nullptr : found->second;
}

// The packed colours of a picture. Without dithering, slow gradients would show bands.
static std::vector<uint32_t> Dithered(const Drawing& drawing) {
  std::vector<uint32_t> pixels;
  pixels.reserve(drawing.pixels.size());
  uint32_t noise = 1;
  for (auto& p : drawing.pixels) {
    noise = noise * 1664525 + 1013904223;
    const float grain = (float(noise >> 16) / 65536 - .5f) * .98f / 255;
    pixels.push_back(Color{std::min(p.r + grain, p.a), std::min(p.g + grain, p.a), std::min(p.b + grain, p.a), p.a}.Packed());
  }
  return pixels;
}

namespace {
constexpr int maxPixelsInAtlas = 40'000;  // larger pictures get a texture of their own

// The size in which a sprite is painted. It may be smaller than the size in which it is shown.
struct PaintedSize {
  int width;
  int height;
  float scale;     // pixels per unit
  int border = 0;  // of a sliced sprite: size of its corners, between which it is stretched

  PaintedSize(const Sprite& sprite, int w, int h, float shownScale, bool sliced) : width(w), height(h), scale(shownScale) {
    if (sprite.kind == Sprite::Sliced && sliced) {
      border = int(std::ceil(sprite.border * scale));
      width = 2 * border + 2;
      height = width;
    } else if (sprite.kind == Sprite::Icon) scale = float(width) / sprite.size.x;
    else if (sprite.kind == Sprite::Free) {
      if (sprite.size.x > 0) width = std::min(width, int(sprite.size.x));
      if (sprite.size.y > 0) height = std::min(height, int(sprite.size.y));
    }
    float detail = sprite.detail;
    const bool isLargeMask = sprite.kind == Sprite::Sliced && width * height > maxPixelsInAtlas;  // only has details at its corners
    if (isLargeMask && detail >= 1) detail = .5f;
    if (detail >= 1) return;
    width = std::max(2, int(float(width) * detail));
    height = std::max(2, int(float(height) * detail));
    scale *= detail;
  }
};
}  // namespace

const Painter::AtlasEntry& Painter::SpriteEntry(
    const std::string& name, const Sprite& sprite, int shownWidth, int shownHeight, float shownScale, bool sliced) {
  const PaintedSize size(sprite, shownWidth, shownHeight, shownScale, sliced);
  const std::string key = name + (sliced ? ' ' : '!') + std::to_string(size.width) + ' ' + std::to_string(size.height) + ' ' +
      std::to_string(int(size.scale * 1000));
  if (const auto cached = sprites.find(key); cached != sprites.end()) return cached->second;
  const bool isLarge = size.width * size.height > maxPixelsInAtlas;
  if (isLarge && sliced && !size.border) return LargeSpriteEntry(key, name, sprite, size.width, size.height, size.scale);
  Drawing drawing(size.width, size.height, size.scale);
  sprite.paint(drawing);
  AtlasEntry entry = AddToAtlas(size.width, size.height, Dithered(drawing));
  entry.border = size.border;
  return sprites.insert_or_assign(key, entry).first->second;
}

const Painter::AtlasEntry& Painter::GlyphEntry(const Font& font, uint32_t glyph, int quarters, int shift, int outline) {
  uint64_t key =
      uint64_t(font.index) << 56 | uint64_t(glyph) << 32 | uint64_t(outline) << 18 | uint64_t(quarters) << 2 | uint64_t(shift);
  auto [cached, isNew] = glyphs.try_emplace(key);
  if (!isNew) return cached->second;
  GlyphBitmap bitmap = Fonts::Rasterise(font, glyph, float(quarters) / 4, float(shift) / 4, float(outline) / 4);
  std::vector<uint32_t> pixels;
  for (uint8_t c : bitmap.coverage) pixels.push_back(c * 0x01010101u);
  cached->second = AddToAtlas(bitmap.width, bitmap.height, pixels);
  cached->second.left = bitmap.left;
  cached->second.top = bitmap.top;
  return cached->second;
}

}  // namespace engine
