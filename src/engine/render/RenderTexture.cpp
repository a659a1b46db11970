// RenderTexture: textures that cameras draw into, and a pool of them.
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Texture.h"

namespace engine {

RenderTexture::RenderTexture(int width, int height, int samples, TextureFormat format)
    : Texture(width, height, 1, TextureKind::Flat), samples(samples), format(format) {
  wrap = TextureWrap::Clamp;
  filter = TextureFilter::Bilinear;
}

static bool CanDrawInto(TextureFormat format) {
  return format == TextureFormat::RGBA32 || format == TextureFormat::ARGB32 || format == TextureFormat::ARGBHalf;
}

Owned<RenderTexture> RenderTexture::Create(int width, int height, const RenderTextureOptions& options) {
  if (std::min(width, height) < 1 || std::max(width, height) > maxSize)
    throw std::invalid_argument("invalid render texture size: " + std::to_string(width) + " x " + std::to_string(height));
  return Owned<RenderTexture>(new RenderTexture(
      width, height, std::max(options.samples, 1), CanDrawInto(options.format) ? options.format : TextureFormat::ARGB32));
}

unsigned RenderTexture::Framebuffer() {
  if (!gpuCopy || !gpuCopy->framebuffer) CreateFramebuffer();
  gpuCopy->SetNewPictureId();  // the caller is going to draw a new picture
  return gpuCopy->framebuffer;
}

void RenderTexture::CreateFramebuffer() {
  if (!gpuCopy) gpuCopy = std::make_shared<GpuTexture>();
  gpuCopy->texture = GlObject(GlObject::Texture);
  gpuCopy->uploadedVersion = version;  // there are no pixels to upload
  BindTexture(TextureUnit::Preparation, gpuCopy->texture);
  const bool isHalf = format == TextureFormat::ARGBHalf;
  // The channels have the order of the window's picture (BGRA), which saves software rendering a conversion.
  glTexImage2D(GL_TEXTURE_2D, 0, isHalf ? GL_RGBA16F : GL_RGBA8, width, height, 0, isHalf ? GL_RGBA : GL_BGRA,
      isHalf ? GL_FLOAT : GL_UNSIGNED_BYTE, nullptr);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  gpuCopy->framebuffer = GlObject(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, gpuCopy->framebuffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, gpuCopy->texture, 0);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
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
  if (!gpuCopy || !gpuCopy->framebuffer) CreateFramebuffer();
  glBindFramebuffer(GL_FRAMEBUFFER, gpuCopy->framebuffer);  // not Framebuffer(), since the picture stays the same
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, copy->pixels.data());
  // The colours on the card are multiplied by alpha.
  for (uint32_t& p : copy->pixels) {
    const uint32_t alpha = p >> 24;
    // Divides a channel by alpha, rounded.
    const auto unmultiplied = [&](uint32_t channel) { return std::min(255u, (channel * 255 + alpha / 2) / alpha); };
    if (alpha && alpha < 255)
      p = unmultiplied(p & 255) | unmultiplied(p >> 8 & 255) << 8 | unmultiplied(p >> 16 & 255) << 16 | alpha << 24;
  }
  return copy;
}

// ---- the pool

namespace {
struct PoolEntry {
  Owned<RenderTexture> texture;
  bool isInUse;
  int64_t lastUsedFrame = 0;
};
}  // namespace

static std::vector<PoolEntry>& Pool() {
  static auto& pool = *new std::vector<PoolEntry>;  // never destroyed, since its textures need the engine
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

static void FreeUnusedTextures() {
  constexpr int64_t maxUnusedFrames = 600;
  std::erase_if(Pool(), [](const PoolEntry& entry) {
    const int64_t unusedFrames = std::abs(Clock::frame - entry.lastUsedFrame);  // absolute, since tests restart the clock
    return !entry.isInUse && unusedFrames > maxUnusedFrames;
  });
}

void RenderTexture::GiveBack(Ref<RenderTexture> texture) {
  for (PoolEntry& entry : Pool())
    if (entry.texture.get() == texture.Get()) {
      entry.isInUse = false;
      entry.lastUsedFrame = Clock::frame;
    }
  FreeUnusedTextures();
}

}  // namespace engine
