#include "engine/render/Texture.h"
#include <epoxy/gl.h>
#include <bit>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/render/DeferredTexture.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Quality.h"

namespace engine {

Owned<Texture> Texture::Create(int width, int height, TextureKind kind, int depth) {
  if (kind == TextureKind::Cube) depth = 6;
  if (std::min({width, height, depth}) < 1 || std::max({width, height, depth}) > maxSize)
    throw std::invalid_argument(
        "invalid texture size: " + std::to_string(width) + " x " + std::to_string(height) + " x " + std::to_string(depth));
  Owned<Texture> made(new Texture(width, height, depth, kind));
  made->pixels.resize(size_t(width) * size_t(height) * size_t(depth));
  return made;
}

void Texture::Resize(int newWidth, int newHeight) {
  if (kind != TextureKind::Flat) throw std::logic_error("only 2D textures can be resized");
  if (newWidth == width && newHeight == height) return;
  Owned<Texture> resized = Create(newWidth, newHeight);
  // The mean of the pixels that each new one covers; interpolated if the picture grows.
  for (int y = 0; y < newHeight; ++y)
    for (int x = 0; x < newWidth; ++x) {
      const float scaleX = float(width) / float(newWidth), scaleY = float(height) / float(newHeight);
      const float radiusX = std::max(scaleX, 1.f), radiusY = std::max(scaleY, 1.f), centreX = (float(x) + .5f) * scaleX,
                  centreY = (float(y) + .5f) * scaleY;
      Vector4 sum(0);
      float weights = 0;
      for (int v = int(std::floor(centreY - radiusY)); v <= int(centreY + radiusY); ++v)
        for (int u = int(std::floor(centreX - radiusX)); u <= int(centreX + radiusX); ++u) {
          const float weight = std::max(0.f, 1 - std::abs(float(u) + .5f - centreX) / radiusX) *
              std::max(0.f, 1 - std::abs(float(v) + .5f - centreY) / radiusY);
          const uint32_t p = pixels[size_t(Clamp(v, 0, height - 1) * width + Clamp(u, 0, width - 1))];
          const float alpha = float(p >> 24);
          sum += Vector4(float(p & 255) * alpha, float(p >> 8 & 255) * alpha, float(p >> 16 & 255) * alpha, alpha) * weight;
          weights += weight;
        }
      const float alpha = sum.w / weights;
      auto channel = [&](float c) { return sum.w > 0 ? uint32_t(Clamp(c / sum.w + .5f, 0, 255)) : 0u; };
      resized->At(x, y) = channel(sum.x) | channel(sum.y) << 8 | channel(sum.z) << 16 | uint32_t(alpha + .5f) << 24;
    }
  width = newWidth;
  height = newHeight;
  pixels = std::move(resized->pixels);
  Changed();
}

bool Texture::Unload() {
  constexpr int64_t minUnusedFrames = 2;  // frames; a texture in use would only be uploaded again
  if (gpuCopy && Clock::frame - gpuCopy->lastUsedFrame > minUnusedFrames) gpuCopy.reset();
  return true;
}

// Uploading is slow, so textures that can wait are limited per frame. Frames of fixed length show everything at once.
static bool MayUploadNow(size_t bytes) {
  constexpr size_t maxBytesPerFrame = 2'500'000;
  static int64_t frame = 0;
  static size_t sent = 0;
  if (frame != Clock::frame) sent = 0;
  frame = Clock::frame;
  const bool fits = !Clock::isRealTime || sent == 0 || sent + bytes <= maxBytesPerFrame;
  if (fits) sent += bytes;
  return fits;
}

// Halves width and height: each pixel is the mean of the four around its centre.
static std::vector<uint32_t> Halved(const std::vector<uint32_t>& from, int& width, int& height) {
  const int w = std::max(width / 2, 1), h = std::max(height / 2, 1);
  // index of the first of the two source pixels along an axis
  auto firstSource = [](int index, int size, int halved) {
    return std::max(((2 * index + 1) * size + halved) / (2 * halved) - 1, 0);
  };
  std::vector<int> left(static_cast<size_t>(w));
  for (int x = 0; x < w; ++x) left[size_t(x)] = firstSource(x, width, w);
  const int right = width > 1, stride = width;
  std::vector<uint32_t> to(size_t(w) * size_t(h));
  uint32_t* out = to.data();
  for (int y = 0; y < h; ++y) {
    const uint32_t *upper = &from[size_t(firstSource(y, height, h)) * size_t(stride)], *lower = upper + (height > 1 ? stride : 0);
    for (int x : left) {
      constexpr uint32_t channels = 0x00FF00FF;  // two of the four colour channels, which are computed in parallel
      const uint32_t a = upper[x], b = upper[x + right], c = lower[x], d = lower[x + right];
      // the added 2 in each channel rounds the mean
      const uint32_t even = (a & channels) + (b & channels) + (c & channels) + (d & channels) + 0x00020002;
      const uint32_t odd = (a >> 8 & channels) + (b >> 8 & channels) + (c >> 8 & channels) + (d >> 8 & channels) + 0x00020002;
      *out++ = (even >> 2 & channels) | (odd >> 2 & channels) << 8;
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

static void SendPixels(TextureKind kind, int width, int height, int depth, const std::vector<uint32_t>& pixels) {
  if (kind == TextureKind::Volume) {
    glTexImage3D(GL_TEXTURE_3D, 0, GL_RGBA8, width, height, depth, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return;
  }
  const GLenum firstSide = kind == TextureKind::Cube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X : GL_TEXTURE_2D;
  for (int side = 0; side < depth; ++side)
    glTexImage2D(firstSide + GLenum(side), 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
        pixels.data() + size_t(side) * size_t(width) * size_t(height));
}

static void SetSampling(GLenum target, TextureFilter filter, bool clamps) {
  const GLint magnifying = filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
  const GLint minifying = filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR : magnifying;
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, minifying);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, magnifying);
  for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
    glTexParameteri(target, axis, clamps ? GL_CLAMP_TO_EDGE : GL_REPEAT);
}

static uint64_t lastPictureId = 0;

uint64_t Texture::PictureId() {
  Upload();
  return gpuCopy->pictureId;
}

// Returns how often the graphics card halves a picture of this size, by the chosen quality.
static int HalvingsFor(int width, int height) {
  constexpr int minHalvedSide = 256;  // pixels; textures aren't reduced below that, since faces and cars in menus would be blurred
  const int possible = int(std::bit_width(unsigned(std::min(width, height) / minHalvedSide))) - 1;
  return std::clamp(possible, 0, Quality().textureHalvings);
}

static void BindForUpload(GLenum target, GpuTexture& copy) {
  glActiveTexture(GL_TEXTURE15);  // a unit of its own, so that no texture in use is replaced
  glBindTexture(target, copy.texture);
}

static void SetHalvings(GpuTexture& copy, GLenum target, int halvings) {
  copy.halvings = halvings;
  BindForUpload(target, copy);
  glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, halvings);
  copy.pictureId = ++lastPictureId;
}

unsigned Texture::Upload() {
  if (!gpuCopy) gpuCopy = std::make_shared<GpuTexture>();
  if (!gpuCopy->texture) {
    gpuCopy->texture = GlObject(GlObject::Texture);
    gpuCopy->uploadedVersion = 0;
  }
  gpuCopy->lastUsedFrame = Clock::frame;
  if (gpuCopy->uploadedVersion == version) {
    const int halvings = HalvingsFor(width, height);  // differs if the player has chosen another quality
    if (gpuCopy->hasMipmaps && gpuCopy->halvings != halvings) SetHalvings(*gpuCopy, TargetOf(kind), halvings);
    return gpuCopy->texture;
  }
  auto* const deferred = dynamic_cast<DeferredTexture*>(this);                           // null for other textures
  if (deferred && pixels.empty() && !gpuCopy->uploadedVersion) deferred->StartMaking();  // it was unloaded
  const bool isPostponed = deferred && !pixels.empty() && deferred->CanWait() && !MayUploadNow(pixels.size() * 4);
  if (isPostponed && gpuCopy->uploadedVersion) return gpuCopy->texture;
  if (!isPostponed) {
    gpuCopy->uploadedVersion = version;
    gpuCopy->halvings = HalvingsFor(width, height);
  }
  const bool isReady = !pixels.empty() && !isPostponed;
  SendPicture(isReady);
  if (deferred && isReady) pixels = std::vector<uint32_t>();  // assigning {} would keep the memory
  return gpuCopy->texture;
}

// A texture that isn't ready is transparent, but has the same format, for which drivers already have a program.
void Texture::SendPicture(bool isReady) {
  static const std::vector<uint32_t> transparent(4);
  const std::vector<uint32_t>& source = isReady ? pixels : transparent;
  const int sentWidth = isReady ? width : 2, sentHeight = isReady ? height : 2;
  const GLenum target = TargetOf(kind);
  BindForUpload(target, *gpuCopy);
  SendPixels(kind, sentWidth, sentHeight, depth, source);
  const bool isTrilinear = filter == TextureFilter::Trilinear;
  gpuCopy->hasMipmaps = isTrilinear && isReady;
  if (isTrilinear) {
    if (kind != TextureKind::Flat || Display::HasGpu()) glGenerateMipmap(target);
    else UploadMipmaps(target, source, sentWidth, sentHeight);
    glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, isReady ? gpuCopy->halvings : 0);
  }
  SetSampling(target, filter, wrap == TextureWrap::Clamp || kind == TextureKind::Cube);
  gpuCopy->pictureId = ++lastPictureId;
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

Owned<RenderTexture> RenderTexture::Create(int width, int height, const Options& options) {
  if (std::min(width, height) < 1 || std::max(width, height) > maxSize)
    throw std::invalid_argument("invalid render texture size: " + std::to_string(width) + " x " + std::to_string(height));
  return Owned<RenderTexture>(new RenderTexture(
      width, height, std::max(options.samples, 1), CanDrawInto(options.format) ? options.format : TextureFormat::ARGB32));
}

unsigned RenderTexture::Framebuffer() {
  if (!gpuCopy) gpuCopy = std::make_shared<GpuTexture>();
  gpuCopy->pictureId = ++lastPictureId;  // the caller is about to draw into it
  if (gpuCopy->framebuffer) return gpuCopy->framebuffer;
  gpuCopy->texture = GlObject(GlObject::Texture);
  gpuCopy->uploadedVersion = version;
  glActiveTexture(GL_TEXTURE15);
  glBindTexture(GL_TEXTURE_2D, gpuCopy->texture);
  const bool half = format == TextureFormat::ARGBHalf;
  // Colours have the same order as in windows, which makes software rendering faster.
  glTexImage2D(GL_TEXTURE_2D, 0, half ? GL_RGBA16F : GL_RGBA8, width, height, 0, half ? GL_RGBA : GL_BGRA,
      half ? GL_FLOAT : GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  gpuCopy->framebuffer = GlObject(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, gpuCopy->framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpuCopy->texture, 0);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
  return gpuCopy->framebuffer;
}

void RenderTexture::Clear(Vector4 color) {
  if (!Display::IsOpen()) return;
  glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer());
  glClearColor(color.x, color.y, color.z, color.w);
  glClear(GL_COLOR_BUFFER_BIT);
}

Owned<Texture> RenderTexture::Read() {
  Owned<Texture> copy = Texture::Create(width, height);
  copy->name = name;
  copy->wrap = TextureWrap::Clamp;
  if (!Display::IsOpen()) return copy;
  glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer());
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, copy->pixels.data());
  for (uint32_t& p : copy->pixels) {
    const uint32_t alpha = p >> 24;
    auto unmultiplied = [&](uint32_t c) { return std::min(255u, (c * 255 + alpha / 2) / alpha); };
    if (alpha && alpha < 255)
      p = unmultiplied(p & 255) | unmultiplied(p >> 8 & 255) << 8 | unmultiplied(p >> 16 & 255) << 16 | alpha << 24;
  }
  return copy;
}

// ---- the pool

struct PoolEntry {
  Owned<RenderTexture> texture;
  bool isInUse;
  int64_t lastUsedFrame = 0;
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
  return Pool().emplace_back(Create(width, height, {.samples = samples}), /*isInUse=*/true).texture.get();
}

void RenderTexture::GiveBack(Ref<RenderTexture> texture) {
  constexpr int64_t maxUnusedFrames = 600;
  for (PoolEntry& entry : Pool())
    if (entry.texture.get() == texture.Get()) {
      entry.isInUse = false;
      entry.lastUsedFrame = Clock::frame;
    }
  std::erase_if(Pool(),
      [](const PoolEntry& entry) { return !entry.isInUse && std::abs(Clock::frame - entry.lastUsedFrame) > maxUnusedFrames; });
}

}  // namespace engine
