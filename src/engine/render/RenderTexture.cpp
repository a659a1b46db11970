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
  const int samples = std::max(options.samples, 1);
  const TextureFormat format = CanDrawInto(options.format) ? options.format : TextureFormat::ARGB32;
  return Owned<RenderTexture>(new RenderTexture(width, height, samples, format));
}

unsigned RenderTexture::Framebuffer() {
  EnsureFramebuffer();
  gpuCopy->SetNewPictureId();  // the caller is going to draw a new picture
  return gpuCopy->framebuffer;
}

// Gives the bound texture its size and format. Its pixels are undefined.
static void AllocatePixels(int width, int height, TextureFormat format) {
  if (format == TextureFormat::ARGBHalf) {
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA16F, width, height, 0, GL_RGBA, GL_FLOAT, nullptr);
  } else {
    // The channels have the order of the window's picture (BGRA), which saves software rendering a conversion.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
  }
}

void RenderTexture::EnsureFramebuffer() {
  if (gpuCopy && gpuCopy->framebuffer) return;
  if (!gpuCopy) gpuCopy = std::make_shared<GpuTexture>();
  gpuCopy->texture = GlObject(GlObject::Texture);
  gpuCopy->uploadedVersion = version;  // there are no pixels to upload
  BindTexture(TextureUnit::Preparation, gpuCopy->texture);
  AllocatePixels(width, height, format);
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

// Divides the colour of a pixel by its alpha, by which colours on the card are multiplied. The highest byte is the alpha.
static uint32_t Unmultiplied(uint32_t pixel) {
  const uint32_t alpha = pixel >> 24;
  if (alpha == 0 || alpha == 255) return pixel;
  const auto channel = [&](int shift) {
    const uint32_t multiplied = pixel >> shift & 255;
    const uint32_t rounded = (multiplied * 255 + alpha / 2) / alpha;
    return std::min(255u, rounded) << shift;
  };
  return channel(0) | channel(8) | channel(16) | alpha << 24;
}

Owned<Texture> RenderTexture::Read() {
  Owned<Texture> copy = Texture::Create(width, height);
  copy->name = name;
  copy->wrap = TextureWrap::Clamp;
  if (!Display::IsOpen()) return copy;

  EnsureFramebuffer();
  glBindFramebuffer(GL_FRAMEBUFFER, gpuCopy->framebuffer);  // not Framebuffer(), since the picture stays the same
  glPixelStorei(GL_PACK_ALIGNMENT, 4);
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, copy->pixels.data());
  for (uint32_t& pixel : copy->pixels) pixel = Unmultiplied(pixel);
  return copy;
}

// ---- the pool

namespace {
struct PoolEntry {
  Owned<RenderTexture> texture;
  bool isInUse = false;
  int64_t lastUsedFrame = 0;  // frame in which it was last given back
};
}  // namespace

static std::vector<PoolEntry>& Pool() {
  static auto& pool = *new std::vector<PoolEntry>;  // never destroyed, since its textures need the engine
  return pool;
}

Ref<RenderTexture> RenderTexture::Borrow(int width, int height, int samples) {
  const auto isSuitable = [&](const PoolEntry& entry) {
    const RenderTexture& texture = *entry.texture;
    return !entry.isInUse && texture.width == width && texture.height == height && texture.samples == samples;
  };
  auto entry = std::ranges::find_if(Pool(), isSuitable);
  if (entry == Pool().end()) entry = Pool().insert(entry, {.texture = Create(width, height, {.samples = samples})});
  entry->isInUse = true;
  return entry->texture.get();
}

static void FreeUnusedTextures() {
  constexpr int64_t maxIdleFrames = 600;
  std::erase_if(Pool(), [](const PoolEntry& entry) {
    const int64_t idleFrames = std::abs(Clock::frame - entry.lastUsedFrame);  // absolute, since tests restart the clock
    return !entry.isInUse && idleFrames > maxIdleFrames;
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
