#include "engine/interface/PictureAtlas.h"
#include <epoxy/gl.h>
#include "engine/interface/Sprites.h"
#include "engine/text/GlyphBitmap.h"

namespace engine {

// ---- the texture

PictureAtlas::PictureAtlas() {
  Clear();
  Grow();
}

void PictureAtlas::Reserve() {
  while (currentHeight < preparedHeight) Grow();
}

static GlObject CreateAtlasTexture(int width, int height) {
  GlObject texture(GlObject::Texture);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  return texture;
}

static void CopyTexture(unsigned from, unsigned to, int width, int height) {
  int callersFramebuffer = 0;
  glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &callersFramebuffer);
  const GlObject framebuffer(GlObject::Framebuffer);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, from, 0);
  glBindTexture(GL_TEXTURE_2D, to);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, width, height);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, unsigned(callersFramebuffer));
}

// Doubles the height and keeps the content. Texture coordinates stay valid; see TextureScale.
void PictureAtlas::Grow() {
  constexpr int initialHeight = 512;  // pixels
  const int oldHeight = currentHeight;
  currentHeight = oldHeight ? oldHeight * 2 : initialHeight;
  const GlObject oldTexture = std::exchange(texture, CreateAtlasTexture(size, currentHeight));
  if (oldHeight) CopyTexture(oldTexture, texture, size, oldHeight);
}

void PictureAtlas::Clear() {
  static int lastVersion = 0;  // shared by all atlases, so that meshes made for an earlier atlas are outdated, too
  version = ++lastVersion;
  sprites.clear();
  glyphs.clear();
  packer.Clear();
  isFull = false;
}

void PictureAtlas::ClearIfNearlyFull() {
  // Compared with the current height, so that the texture doesn't have to grow.
  const bool isNearlyFull = packer.UsedHeight() >= currentHeight * 2 / 3;
  if (!isNearlyFull) return;
  Clear();
  if (currentHeight <= preparedHeight) return;

  // Frees the memory that an unusually full screen needed.
  texture = GlObject();
  currentHeight = 0;
  Reserve();
}

Vector2 PictureAtlas::TextureCoordinates(const Entry& entry, Vector2 fraction) {
  if (entry.ownTexture) return {fraction.x, 1 - fraction.y};  // a separate texture begins at the bottom, the atlas at the top
  return (Vector2(entry.x, entry.y) + Vector2(entry.width, entry.height) * fraction) / float(size);
}

// Returns a picture with a border of one pixel that repeats its edge.
static std::vector<uint32_t> AddPixelBorder(const std::vector<uint32_t>& pixels, int width, int height) {
  std::vector<uint32_t> result;
  result.reserve(size_t((width + 2) * (height + 2)));
  for (int y = -1; y <= height; ++y)
    for (int x = -1; x <= width; ++x) {
      const int nearestX = std::clamp(x, 0, width - 1);
      const int nearestY = std::clamp(y, 0, height - 1);
      result.push_back(pixels[size_t(nearestY * width + nearestX)]);
    }
  return result;
}

// Copies a picture into the atlas, with a border: without it, smoothing would mix in neighbouring pictures.
PictureAtlas::Entry PictureAtlas::Add(int width, int height, const std::vector<uint32_t>& pixels) {
  if (!width || !height) return {};
  const auto corner = packer.Add(width + 2, height + 2);
  if (!corner) {
    isFull = true;
    return {};
  }
  while (packer.UsedHeight() > currentHeight) Grow();

  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, corner->x, corner->y, width + 2, height + 2, GL_RGBA, GL_UNSIGNED_BYTE,
      AddPixelBorder(pixels, width, height).data());
  return {.x = corner->x + 1, .y = corner->y + 1, .width = width, .height = height};
}

// ---- sprites

static bool IsLargePicture(int width, int height) {
  constexpr int maxPixelsInAtlas = 40'000;  // larger pictures get a texture of their own
  return width * height > maxPixelsInAtlas;
}

// Returns true if only the corners are painted. What lies between them is stretched when the sprite is drawn.
static bool IsStoredAsCorners(const Sprite& sprite, PictureAtlas::SpriteForm form) {
  return sprite.kind == Sprite::Sliced && form == PictureAtlas::SpriteForm::Compact;
}

// Returns the width and height in pixels of a corner that keeps its size.
static int CornerSize(const Sprite& sprite, float scale) { return int(std::ceil(sprite.border * scale)); }

// Soft pictures are painted at a lower resolution, and stretched. So are large masks, which paint sliced sprites as a whole: such
// sprites have details only at their corners.
static PictureAtlas::PictureSize ReduceDetail(const Sprite& sprite, const PictureAtlas::PictureSize& size) {
  const bool isLargeMask = sprite.kind == Sprite::Sliced && IsLargePicture(size.width, size.height);
  const float detail = isLargeMask ? .5f : sprite.detail;
  if (detail >= 1) return size;
  return {.width = std::max(2, int(float(size.width) * detail)),
      .height = std::max(2, int(float(size.height) * detail)),
      .scale = size.scale * detail};
}

// Returns the size in which a sprite is painted. It may be smaller than the shown size, to which the picture is stretched.
static PictureAtlas::PictureSize PaintedSize(
    const Sprite& sprite, const PictureAtlas::PictureSize& shown, PictureAtlas::SpriteForm form) {
  if (IsStoredAsCorners(sprite, form)) {
    const int side = 2 * CornerSize(sprite, shown.scale) + 2;  // the corners, with two pixels between them
    return {.width = side, .height = side, .scale = shown.scale};
  }

  PictureAtlas::PictureSize size = shown;
  if (sprite.kind == Sprite::Icon) size.scale = float(size.width) / sprite.size.x;  // icons have units of their own
  if (sprite.maxWidth > 0) size.width = std::min(size.width, sprite.maxWidth);
  if (sprite.maxHeight > 0) size.height = std::min(size.height, sprite.maxHeight);
  return ReduceDetail(sprite, size);
}

// Returns the colours of a picture in the format of the texture. Noise of just below a step of the colour channels hides the bands
// of slow gradients.
static std::vector<uint32_t> Dithered(const Drawing& drawing) {
  std::vector<uint32_t> pixels;
  pixels.reserve(drawing.pixels.size());
  uint32_t noise = 1;
  for (auto& p : drawing.pixels) {
    noise = noise * 1664525 + 1013904223;  // a linear congruential generator
    const float grain = (float(noise >> 16) / 65536 - .5f) * .98f / 255;
    const auto dithered = [&](float channel) { return std::min(channel + grain, p.a); };  // premultiplied, so alpha is the limit
    pixels.push_back(Color{dithered(p.r), dithered(p.g), dithered(p.b), p.a}.Packed());
  }
  return pixels;
}

static std::string SpriteKey(const std::string& name, const PictureAtlas::PictureSize& painted, PictureAtlas::SpriteForm form) {
  const char formMark = form == PictureAtlas::SpriteForm::Whole ? '!' : ' ';  // both forms of a sprite can have the same size
  return name + formMark + std::to_string(painted.width) + ' ' + std::to_string(painted.height) + ' ' +
      std::to_string(int(painted.scale * 1000));
}

const PictureAtlas::Entry& PictureAtlas::EntryOf(
    const std::string& name, const Sprite& sprite, const PictureSize& shown, SpriteForm form) {
  const PictureSize painted = PaintedSize(sprite, shown, form);
  const std::string key = SpriteKey(name, painted, form);
  if (const auto cached = sprites.find(key); cached != sprites.end()) return cached->second;

  Entry entry;
  const bool isLarge = IsLargePicture(painted.width, painted.height);
  const bool hasOwnTexture = isLarge && form == SpriteForm::Compact && !IsStoredAsCorners(sprite, form);
  if (hasOwnTexture) {
    DeferredTexture& picture = largePictures.Get(name, sprite, painted);
    entry = {.width = picture.Width(), .height = picture.Height(), .ownTexture = &picture};
  } else {
    Drawing drawing(painted.width, painted.height, painted.scale);
    sprite.paint(drawing);
    entry = Add(painted.width, painted.height, Dithered(drawing));
    const bool fitted = entry.width > 0;
    if (fitted && IsStoredAsCorners(sprite, form)) entry.border = CornerSize(sprite, painted.scale);
  }
  return sprites.emplace(key, entry).first->second;
}

// ---- characters

// Packs what identifies a painted character into 64 bits: 8 for the font, 24 for the glyph, 14 for the outline, 16 for the size,
// and 2 for the shift.
static uint64_t GlyphKey(const Font& font, uint32_t glyph, const PictureAtlas::GlyphForm& form) {
  uint64_t key = uint64_t(font.number);
  key = key << 24 | uint64_t(glyph);
  key = key << 14 | uint64_t(form.outline);
  key = key << 16 | uint64_t(form.size);
  return key << 2 | uint64_t(form.shift);
}

const PictureAtlas::Entry& PictureAtlas::EntryOf(const Font& font, uint32_t glyph, const GlyphForm& form) {
  const auto [cached, isNew] = glyphs.try_emplace(GlyphKey(font, glyph, form));
  Entry& entry = cached->second;
  if (!isNew) return entry;
  const auto inPixels = [](int quarters) { return float(quarters) / 4; };
  const GlyphBitmap bitmap =
      RasterizeGlyph(font, glyph, {.size = inPixels(form.size), .shift = inPixels(form.shift), .outline = inPixels(form.outline)});
  std::vector<uint32_t> pixels;
  for (const uint8_t opacity : bitmap.coverage) pixels.push_back(opacity * 0x01010101u);  // white, premultiplied
  entry = Add(bitmap.width, bitmap.height, pixels);
  entry.left = bitmap.left;
  entry.top = bitmap.top;
  return entry;
}

}  // namespace engine
