#include "engine/render/Texture.h"
#include <epoxy/gl.h>
#include <bit>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/Card.h"
#include "engine/render/Display.h"
#include "engine/render/LaterTexture.h"
#include "engine/render/Quality.h"

namespace engine {

Owned<Texture> Texture::Create(int width, int height, TextureKind kind, int depth) {
  if (kind == TextureKind::Cube) depth = 6;
  if (std::min({width, height, depth}) < 1 || std::max({width, height, depth}) > largest)
    throw std::invalid_argument(
        "a texture of " + std::to_string(width) + " x " + std::to_string(height) + " x " + std::to_string(depth));
  Owned<Texture> made(new Texture(width, height, depth, kind));
  made->pixels.resize(size_t(width) * size_t(height) * size_t(depth));
  return made;
}

void Texture::Resize(int newWidth, int newHeight) {
  if (kind != TextureKind::Flat) throw std::logic_error("only flat textures can be resized");
  if (newWidth == width && newHeight == height) return;
  Owned<Texture> to = Create(newWidth, newHeight);
  // The mean of the pixels that each new one covers; interpolated if the picture grows.
  for (int y = 0; y < newHeight; ++y)
    for (int x = 0; x < newWidth; ++x) {
      const float sx = float(width) / float(newWidth), sy = float(height) / float(newHeight);
      const float wide = std::max(sx, 1.f), high = std::max(sy, 1.f), cx = (float(x) + .5f) * sx, cy = (float(y) + .5f) * sy;
      Vector4 sum(0);
      float weights = 0;
      for (int v = int(std::floor(cy - high)); v <= int(cy + high); ++v)
        for (int u = int(std::floor(cx - wide)); u <= int(cx + wide); ++u) {
          const float share =
              std::max(0.f, 1 - std::abs(float(u) + .5f - cx) / wide) * std::max(0.f, 1 - std::abs(float(v) + .5f - cy) / high);
          const uint32_t p = pixels[size_t(Clamp(v, 0, height - 1) * width + Clamp(u, 0, width - 1))];
          const float alpha = float(p >> 24);
          sum += Vector4(float(p & 255) * alpha, float(p >> 8 & 255) * alpha, float(p >> 16 & 255) * alpha, alpha) * share;
          weights += share;
        }
      const float alpha = sum.w / weights;
      auto part = [&](float c) { return sum.w > 0 ? uint32_t(Clamp(c / sum.w + .5f, 0, 255)) : 0u; };
      to->At(x, y) = part(sum.x) | part(sum.y) << 8 | part(sum.z) << 16 | uint32_t(alpha + .5f) << 24;
    }
  width = newWidth;
  height = newHeight;
  pixels = std::move(to->pixels);
  Changed();
}

bool Texture::Unload() {
  constexpr int64_t shown = 2;  // frames; a texture in use would only be uploaded again
  if (onCard && Clock::frame - onCard->usedIn > shown) onCard.reset();
  return true;
}

// Uploading is slow, so textures that can wait are limited per frame. Frames of fixed length show everything at once.
static bool MayUploadNow(size_t bytes) {
  constexpr size_t maxBytesPerFrame = 2'500'000;
  static int64_t frame = 0;
  static size_t sent = 0;
  if (std::exchange(frame, Clock::frame) != Clock::frame) sent = 0;
  const bool fits = !Clock::isMeasured || sent == 0 || sent + bytes <= maxBytesPerFrame;
  if (fits) sent += bytes;
  return fits;
}

// Halves width and height: each pixel is the mean of the four around its centre.
static std::vector<uint32_t> Halved(const std::vector<uint32_t>& from, int& width, int& height) {
  const int w = std::max(width / 2, 1), h = std::max(height / 2, 1);
  auto before = [](int at, int size, int halved) { return std::max(((2 * at + 1) * size + halved) / (2 * halved) - 1, 0); };
  std::vector<int> left(static_cast<size_t>(w));
  for (int x = 0; x < w; ++x) left[size_t(x)] = before(x, width, w);
  const int right = width > 1, stride = width;
  std::vector<uint32_t> to(size_t(w) * size_t(h));
  uint32_t* out = to.data();
  for (int y = 0; y < h; ++y) {
    const uint32_t *upper = &from[size_t(before(y, height, h)) * size_t(stride)], *lower = upper + (height > 1 ? stride : 0);
    for (int x : left) {
      constexpr uint32_t two = 0x00FF00FF;  // two of the four colour channels, which are computed in parallel
      const uint32_t a = upper[x], b = upper[x + right], c = lower[x], d = lower[x + right];
      const uint32_t even = (a & two) + (b & two) + (c & two) + (d & two) + 0x00020002;
      const uint32_t odd = (a >> 8 & two) + (b >> 8 & two) + (c >> 8 & two) + (d >> 8 & two) + 0x00020002;
      *out++ = (even >> 2 & two) | (odd >> 2 & two) << 8;
    }
  }
  width = w;
  height = h;
  return to;
}

// Creates mipmaps: with software rendering, the driver would compile a program for that at each start.
static void UploadMipmaps(GLenum target, const std::vector<uint32_t>& pixels, int width, int height) {
  std::vector<uint32_t> copy;
  for (int level = 1; width > 1 || height > 1; ++level) {
    copy = Halved(level == 1 ? pixels : copy, width, height);
    glTexImage2D(target, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, copy.data());
  }
}

static uint64_t looks = 0;

uint64_t Texture::Look() {
  OnCard();
  return onCard->look;
}

unsigned Texture::OnCard() {
  constexpr int minHalvedSide = 256;  // pixels; textures aren't reduced below that, since faces and cars in menus would be blurred
  if (!onCard) onCard = std::make_shared<TextureOnCard>();
  if (!onCard->texture) {
    onCard->texture = CardName(CardName::Texture);
    onCard->version = 0;
  }
  onCard->usedIn = Clock::frame;
  LaterTexture* const later = onCard->version != version ? dynamic_cast<LaterTexture*>(this) : nullptr;
  if (later && pixels.empty() && !onCard->version) later->Begin();  // it was unloaded
  const int limit =
      std::clamp(int(std::bit_width(unsigned(std::min(width, height) / minHalvedSide))) - 1, 0, Quality().textureLimit);
  const GLenum target = kind == TextureKind::Flat ? GL_TEXTURE_2D : kind == TextureKind::Cube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_3D;
  if (onCard->version == version) {
    if (onCard->hasSmallCopies && std::exchange(onCard->limit, limit) != limit) {  // the player chose another quality
      glActiveTexture(GL_TEXTURE15);
      glBindTexture(target, onCard->texture);
      glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, limit);
      onCard->look = ++looks;
    }
    return onCard->texture;
  }
  const bool isPostponed = later && !pixels.empty() && later->CanWait() && !MayUploadNow(pixels.size() * 4);
  if (isPostponed && onCard->version) return onCard->texture;
  if (!isPostponed) {
    onCard->version = version;
    onCard->limit = limit;
  }
  glActiveTexture(GL_TEXTURE15);  // a unit of its own, so that no texture in use is replaced
  glBindTexture(target, onCard->texture);
  // A texture that isn't ready is transparent, but has the same format, for which drivers already have a program.
  static const std::vector<uint32_t> clear(4);
  const bool isThere = !pixels.empty() && !isPostponed;
  const std::vector<uint32_t>& shown = isThere ? pixels : clear;
  const int w = isThere ? width : 2, h = isThere ? height : 2;
  if (kind == TextureKind::Volume) glTexImage3D(target, 0, GL_RGBA8, w, h, depth, 0, GL_RGBA, GL_UNSIGNED_BYTE, shown.data());
  else
    for (int side = 0; side < depth; ++side)
      glTexImage2D(kind == TextureKind::Cube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + GLenum(side) : target, 0, GL_RGBA8, w, h, 0,
          GL_RGBA, GL_UNSIGNED_BYTE, shown.data() + size_t(side) * size_t(w) * size_t(h));
  const bool isTrilinear = filter == TextureFilter::Trilinear, isPoint = filter == TextureFilter::Point;
  onCard->hasSmallCopies = isTrilinear && isThere;
  if (isTrilinear) {
    if (kind != TextureKind::Flat || Display::HasCard()) glGenerateMipmap(target);
    else UploadMipmaps(target, shown, w, h);
    glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, isThere ? limit : 0);
  }
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, isTrilinear ? GL_LINEAR_MIPMAP_LINEAR : isPoint ? GL_NEAREST : GL_LINEAR);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, isPoint ? GL_NEAREST : GL_LINEAR);
  for (GLenum way : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
    glTexParameteri(target, way, wrap == TextureWrap::Clamp || kind == TextureKind::Cube ? GL_CLAMP_TO_EDGE : GL_REPEAT);
  if (later && isThere) pixels = std::vector<uint32_t>();  // assigning {} would keep the memory
  onCard->look = ++looks;
  return onCard->texture;
}

// ---- textures to draw into

RenderTexture::RenderTexture(int width, int height, int samples, TextureFormat format)
    : Texture(width, height, 1, TextureKind::Flat), samples(samples), format(format) {
  wrap = TextureWrap::Clamp;
  filter = TextureFilter::Bilinear;
}

static bool CanDrawInto(TextureFormat format) {
  return format == TextureFormat::RGBA32 || format == TextureFormat::ARGB32 || format == TextureFormat::ARGBHalf;
}

Owned<RenderTexture> RenderTexture::Create(int width, int height, int samples, TextureFormat format) {
  if (std::min(width, height) < 1 || std::max(width, height) > largest)
    throw std::invalid_argument("a render texture of " + std::to_string(width) + " x " + std::to_string(height));
  return Owned<RenderTexture>(
      new RenderTexture(width, height, std::max(samples, 1), CanDrawInto(format) ? format : TextureFormat::ARGB32));
}

unsigned RenderTexture::Frame() {
  if (!onCard) onCard = std::make_shared<TextureOnCard>();
  onCard->look = ++looks;  // the caller is about to draw into it
  if (onCard->frame) return onCard->frame;
  onCard->texture = CardName(CardName::Texture);
  onCard->version = version;
  glActiveTexture(GL_TEXTURE15);
  glBindTexture(GL_TEXTURE_2D, onCard->texture);
  const bool half = format == TextureFormat::ARGBHalf;
  // Colours have the same order as in windows, which makes software rendering faster.
  glTexImage2D(GL_TEXTURE_2D, 0, half ? GL_RGBA16F : GL_RGBA8, width, height, 0, half ? GL_RGBA : GL_BGRA,
      half ? GL_FLOAT : GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  onCard->frame = CardName(CardName::Frame);
  glBindFramebuffer(GL_FRAMEBUFFER, onCard->frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, onCard->texture, 0);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
  return onCard->frame;
}

void RenderTexture::Clear(Vector4 colour) {
  if (!Display::IsOpen()) return;
  glBindFramebuffer(GL_FRAMEBUFFER, Frame());
  glClearColor(colour.x, colour.y, colour.z, colour.w);
  glClear(GL_COLOR_BUFFER_BIT);
}

Owned<Texture> RenderTexture::Read() {
  Owned<Texture> copy = Texture::Create(width, height);
  copy->name = name;
  copy->wrap = TextureWrap::Clamp;
  if (!Display::IsOpen()) return copy;
  glBindFramebuffer(GL_FRAMEBUFFER, Frame());
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, copy->pixels.data());
  for (uint32_t& p : copy->pixels) {
    const uint32_t alpha = p >> 24;
    auto plain = [&](uint32_t c) { return std::min(255u, (c * 255 + alpha / 2) / alpha); };
    if (alpha && alpha < 255) p = plain(p & 255) | plain(p >> 8 & 255) << 8 | plain(p >> 16 & 255) << 16 | alpha << 24;
  }
  return copy;
}

// ---- the pool

struct PoolEntry {
  Owned<RenderTexture> texture;
  bool isInUse;
  int64_t usedIn = 0;
};
static std::vector<PoolEntry>& Pool() {
  static auto& pool = *new std::vector<PoolEntry>;
  return pool;
}

Ref<RenderTexture> RenderTexture::Borrow(int width, int height, int samples) {
  for (PoolEntry& entry : Pool())
    if (!entry.isInUse && entry.texture->width == width && entry.texture->height == height && entry.texture->samples == samples) {
      entry.isInUse = true;
      return entry.texture.get();
    }
  return Pool().emplace_back(Create(width, height, samples), true).texture.get();
}

void RenderTexture::GiveBack(Ref<RenderTexture> texture) {
  constexpr int64_t maxUnusedFrames = 600;  // frames
  for (PoolEntry& entry : Pool())
    if (entry.texture.get() == texture.Get()) {
      entry.isInUse = false;
      entry.usedIn = Clock::frame;
    }
  std::erase_if(
      Pool(), [](const PoolEntry& entry) { return !entry.isInUse && std::abs(Clock::frame - entry.usedIn) > maxUnusedFrames; });
}

}  // namespace engine
