#include "engine/interface/PictureAtlas.h"
#include <epoxy/gl.h>
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/text/Fonts.h"
#include "engine/window/Screen.h"

namespace engine {

// ---- the texture

PictureAtlas::PictureAtlas() {
  Clear();
  Grow();
}

void PictureAtlas::Reserve() {
  while (height < preparedHeight) Grow();
}

// Doubles the height and keeps the content. Texture coordinates stay valid; see TextureScale.
void PictureAtlas::Grow() {
  const GlObject oldTexture = std::exchange(texture, GlObject(GlObject::Texture));
  const int oldHeight = height;
  constexpr int initialHeight = 512;  // pixels
  height = oldHeight ? oldHeight * 2 : initialHeight;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, size, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  if (!oldHeight) return;

  // Copies the content of the old texture.
  int readFramebuffer = 0;  // the caller's framebuffer, which is bound again at the end
  glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &readFramebuffer);
  const GlObject framebuffer(GlObject::Framebuffer);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
  glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, oldTexture, 0);
  glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, size, oldHeight);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, unsigned(readFramebuffer));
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
  const bool isNearlyFull = packer.UsedHeight() >= height * 2 / 3;
  if (!isNearlyFull) return;
  Clear();
  if (height > preparedHeight) {  // gives back the memory that an unusually full screen needed
    texture = GlObject();
    height = 0;
    Reserve();
  }
}

Vector2 PictureAtlas::TextureCoordinates(const Entry& entry, Vector2 fraction) {
  if (entry.ownTexture) return {fraction.x, 1 - fraction.y};  // a separate texture begins at the bottom, the atlas at the top
  return (Vector2(entry.x, entry.y) + Vector2(entry.width, entry.height) * fraction) / float(size);
}

// Copies a picture into the atlas, with a border of a pixel that repeats its edge: without it, smoothing would mix in neighbours.
PictureAtlas::Entry PictureAtlas::Add(int w, int h, const std::vector<uint32_t>& pixels) {
  if (!w || !h) return {};
  const auto position = packer.Add(w + 2, h + 2);
  if (!position) {
    isFull = true;
    return {};
  }
  while (packer.UsedHeight() > height) Grow();

  std::vector<uint32_t> pixelsWithBorder;
  pixelsWithBorder.reserve(size_t((w + 2) * (h + 2)));
  for (int y = -1; y <= h; ++y)
    for (int x = -1; x <= w; ++x) {
      const int nearestY = std::clamp(y, 0, h - 1);
      const int nearestX = std::clamp(x, 0, w - 1);
      pixelsWithBorder.push_back(pixels[size_t(nearestY * w + nearestX)]);
    }

  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, position->x, position->y, w + 2, h + 2, GL_RGBA, GL_UNSIGNED_BYTE, pixelsWithBorder.data());
  return {.x = position->x + 1, .y = position->y + 1, .width = w, .height = h};
}

// ---- sprites

static constexpr int maxPixelsInAtlas = 40'000;  // larger pictures get a texture of their own
static bool IsLargePicture(int width, int height) { return width * height > maxPixelsInAtlas; }

// Returns true if only the corners are painted. What lies between them is stretched when the sprite is drawn.
static bool IsStoredAsCorners(const Sprite& sprite, PictureAtlas::SpriteForm form) {
  return sprite.kind == Sprite::Sliced && form == PictureAtlas::SpriteForm::Sliced;
}

static bool BelongsToAtlas(const Sprite& sprite, const PictureAtlas::ShownSize& painted, PictureAtlas::SpriteForm form) {
  const bool isWhole = form == PictureAtlas::SpriteForm::Whole;
  return isWhole || IsStoredAsCorners(sprite, form) || !IsLargePicture(painted.width, painted.height);
}

// The size in which a sprite is painted. It may be smaller than the shown size, to which the picture is stretched.
static PictureAtlas::ShownSize PaintedSize(const Sprite& sprite, PictureAtlas::ShownSize size, PictureAtlas::SpriteForm form) {
  if (IsStoredAsCorners(sprite, form)) {
    size.width = size.height = 2 * int(std::ceil(sprite.border * size.scale)) + 2;  // the corners, with two pixels between them
    return size;
  }
  if (sprite.kind == Sprite::Icon) size.scale = float(size.width) / sprite.size.x;  // icons have units of their own
  if (sprite.kind == Sprite::Free) {  // few pixels suffice along an axis on which the sprite doesn't vary
    if (sprite.size.x > 0) size.width = std::min(size.width, int(sprite.size.x));
    if (sprite.size.y > 0) size.height = std::min(size.height, int(sprite.size.y));
  }

  float detail = sprite.detail;
  // Masks paint sliced sprites as a whole. Large ones have details only at their corners, so half the resolution suffices.
  const bool isLargeMask = sprite.kind == Sprite::Sliced && IsLargePicture(size.width, size.height);
  if (isLargeMask && detail >= 1) detail = .5f;
  if (detail < 1) {
    size.width = std::max(2, int(float(size.width) * detail));
    size.height = std::max(2, int(float(size.height) * detail));
    size.scale *= detail;
  }
  return size;
}

// The packed colours of a picture. Noise of just below a step of the colour channels hides the bands of slow gradients.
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

const PictureAtlas::Entry& PictureAtlas::EntryOf(
    const std::string& name, const Sprite& sprite, const ShownSize& shown, SpriteForm form) {
  const ShownSize painted = PaintedSize(sprite, shown, form);
  const char formMark = form == SpriteForm::Whole ? '!' : ' ';  // both forms of a sprite can have the same size
  const std::string key = name + formMark + std::to_string(painted.width) + ' ' + std::to_string(painted.height) + ' ' +
      std::to_string(int(painted.scale * 1000));
  if (const auto cached = sprites.find(key); cached != sprites.end()) return cached->second;
  if (!BelongsToAtlas(sprite, painted, form)) return LargeEntryOf(key, name, sprite, painted);
  Drawing drawing(painted.width, painted.height, painted.scale);
  sprite.paint(drawing);
  Entry entry = Add(painted.width, painted.height, Dithered(drawing));
  if (IsStoredAsCorners(sprite, form)) entry.border = (painted.width - 2) / 2;
  return sprites.insert_or_assign(key, entry).first->second;
}

// ---- large sprites

// Unloads the large pictures that were shown longest ago. They are painted again when they are next needed.
void PictureAtlas::UnloadOldPictures() {
  const Vector2 screen = Screen::InterfaceSize();
  constexpr float maxScreens = 6;
  const int64_t maxPixels = int64_t(maxScreens * screen.x * screen.y);
  std::vector<DeferredTexture*> loaded;
  int64_t pixels = 0;
  for (auto& [name, sizes] : largeSprites)
    for (auto& picture : sizes)
      if (picture->LastShownFrame()) {  // only such pictures take memory
        loaded.push_back(picture.get());
        pixels += picture->Width() * picture->Height();
      }
  std::ranges::sort(loaded, {}, &DeferredTexture::LastShownFrame);
  for (size_t i = 0; i < loaded.size() && pixels > maxPixels; ++i) {
    pixels -= loaded[i]->Width() * loaded[i]->Height();
    loaded[i]->Unload();
  }
}

DeferredTexture& PictureAtlas::LargePictureOf(const std::string& name, const Sprite& sprite, const ShownSize& painted) {
  static constexpr float sizeTolerance = 1.1f;
  const auto isNear = [](int a, int b) { return float(std::max(a, b)) < float(std::min(a, b)) * sizeTolerance; };
  auto& pictures = largeSprites[name];
  const auto match = std::ranges::find_if(pictures,
      [&](auto& picture) { return isNear(picture->Width(), painted.width) && isNear(picture->Height(), painted.height); });
  if (match != pictures.end()) return **match;

  // A worker thread paints the picture. But if the sprite is visible in another size, the new size is painted at once: otherwise
  // the sprite would disappear until the thread has finished.
  const auto paint = [&sprite, painted] { return sprite.Rasterize(painted.width, painted.height, painted.scale); };
  const bool isVisible =
      std::ranges::any_of(pictures, [](auto& picture) { return !picture->IsUnfinished() && picture->LastShownFrame(); });
  UnloadOldPictures();
  Owned<Texture> finished = isVisible ? paint() : nullptr;
  pictures.emplace_back(new DeferredTexture(painted.width, painted.height, paint, std::move(finished)));
  pictures.back()->filter = TextureFilter::Bilinear;
  return *pictures.back();
}

const PictureAtlas::Entry& PictureAtlas::LargeEntryOf(
    const std::string& key, const std::string& name, const Sprite& sprite, const ShownSize& painted) {
  DeferredTexture& picture = LargePictureOf(name, sprite, painted);
  Entry& entry = sprites[key];
  entry.width = picture.Width();
  entry.height = picture.Height();
  entry.ownTexture = &picture;
  return entry;
}

// ---- characters

const PictureAtlas::Entry& PictureAtlas::EntryOf(const Font& font, uint32_t glyph, const GlyphForm& form) {
  uint64_t key = uint64_t(font.index);  // the upper 8 bits
  key = key << 24 | uint64_t(glyph);
  key = key << 14 | uint64_t(form.outline);
  key = key << 16 | uint64_t(form.size);
  key = key << 2 | uint64_t(form.shift);
  auto [cached, isNew] = glyphs.try_emplace(key);
  Entry& entry = cached->second;
  if (!isNew) return entry;
  const auto inPixels = [](int quarters) { return float(quarters) / 4; };
  const GlyphBitmap bitmap = Fonts::Rasterize(font, glyph, inPixels(form.size), inPixels(form.shift), inPixels(form.outline));
  std::vector<uint32_t> pixels;
  for (const uint8_t opacity : bitmap.coverage) pixels.push_back(opacity * 0x01010101u);  // white, premultiplied
  entry = Add(bitmap.width, bitmap.height, pixels);
  entry.left = bitmap.left;
  entry.top = bitmap.top;
  return entry;
}

}  // namespace engine
