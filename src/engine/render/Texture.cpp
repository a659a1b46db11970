#include "engine/render/Texture.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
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

// Returns the mean colour around a point, up to `radius` pixels to each side. Close pixels count most, transparent ones don't
// affect the colour.
static uint32_t MeanColor(const Texture& texture, Vector2 center, Vector2 radius) {
  Vector4 sum(0);
  float weights = 0;
  // u and v may lie outside of the texture; x and y are clamped to it.
  for (int v = int(std::floor(center.y - radius.y)); v <= int(center.y + radius.y); ++v)
    for (int u = int(std::floor(center.x - radius.x)); u <= int(center.x + radius.x); ++u) {
      const float weight = std::max(0.f, 1 - std::abs(float(u) + .5f - center.x) / radius.x) *
          std::max(0.f, 1 - std::abs(float(v) + .5f - center.y) / radius.y);
      const int x = Clamp(u, 0, texture.Width() - 1), y = Clamp(v, 0, texture.Height() - 1);
      const uint32_t p = texture.pixels[size_t(y * texture.Width() + x)];
      const float alpha = float(p >> 24);
      sum += Vector4(float(p & 255) * alpha, float(p >> 8 & 255) * alpha, float(p >> 16 & 255) * alpha, alpha) * weight;
      weights += weight;
    }
  const float meanAlpha = sum.w / weights;
  const auto channel = [&](float c) { return sum.w > 0 ? uint32_t(Clamp(c / sum.w + .5f, 0, 255)) : 0u; };
  return channel(sum.x) | channel(sum.y) << 8 | channel(sum.z) << 16 | uint32_t(meanAlpha + .5f) << 24;
}

void Texture::Resize(int newWidth, int newHeight) {
  if (kind != TextureKind::Flat) throw std::logic_error("only 2D textures can be resized");
  if (newWidth == width && newHeight == height) return;
  if (pixels.empty())
    throw std::logic_error("the texture " + name + " can't be resized, since only the graphics card has its pixels");
  Owned<Texture> resized = Create(newWidth, newHeight);
  // Each new pixel is the mean of the old pixels that it covers. If the picture grows, new pixels are interpolated between the
  // nearest old pixels.
  const Vector2 scale(float(width) / float(newWidth), float(height) / float(newHeight));
  const Vector2 radius = glm::max(scale, Vector2(1));
  for (int y = 0; y < newHeight; ++y)
    for (int x = 0; x < newWidth; ++x)
      resized->At(x, y) = MeanColor(*this, Vector2(float(x) + .5f, float(y) + .5f) * scale, radius);
  width = newWidth;
  height = newHeight;
  pixels = std::move(resized->pixels);
  Changed();
}

bool Texture::Unload() {
  constexpr int64_t minUnusedFrames = 2;  // a texture in use would only be uploaded again
  if (gpuCopy && Clock::frame - gpuCopy->lastUsedFrame > minUnusedFrames) gpuCopy.reset();
  return true;  // its pixels can always be uploaded again
}

// Halves width and height: each pixel is the mean of the four around its centre.
static std::vector<uint32_t> Halved(const std::vector<uint32_t>& from, int& width, int& height) {
  const int w = std::max(width / 2, 1), h = std::max(height / 2, 1);
  // Index of the first of the two source pixels along an axis. The centre of a new pixel is at (index + .5) * size / halved; the
  // sources begin half a pixel before it. Example: 7 pixels are halved to 3, whose sources begin at 0, 3 and 5.
  auto firstSource = [](int index, int size, int halved) {
    return std::max(((2 * index + 1) * size + halved) / (2 * halved) - 1, 0);
  };
  std::vector<int> sourceColumns(static_cast<size_t>(w));
  for (int x = 0; x < w; ++x) sourceColumns[size_t(x)] = firstSource(x, width, w);
  // Distances to the second source pixel along each axis. 0: there is only one.
  const int nextColumn = width > 1 ? 1 : 0;
  const int nextRow = height > 1 ? width : 0;

  std::vector<uint32_t> to(size_t(w) * size_t(h));
  uint32_t* out = to.data();
  for (int y = 0; y < h; ++y) {
    const uint32_t* upper = &from[size_t(firstSource(y, height, h)) * size_t(width)];
    const uint32_t* lower = upper + nextRow;
    for (int x : sourceColumns) {
      const uint32_t a = upper[x], b = upper[x + nextColumn], c = lower[x], d = lower[x + nextColumn];
      // Two of the four colour channels are computed at once. The 2 that is added to each sum rounds the mean.
      constexpr uint32_t channels = 0x00FF00FF, rounding = 0x00020002;
      const uint32_t even = (a & channels) + (b & channels) + (c & channels) + (d & channels) + rounding;
      const uint32_t odd = (a >> 8 & channels) + (b >> 8 & channels) + (c >> 8 & channels) + (d >> 8 & channels) + rounding;
      *out++ = (even >> 2 & channels) | (odd >> 2 & channels) << 8;
    }
  }

  width = w;
  height = h;
  return to;
}

// Creates the mipmaps on the processor. With software rendering, the driver would compile a program for that at each start.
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

uint64_t Texture::PictureId() {
  Upload();
  return gpuCopy->pictureId;
}

// Returns how often the graphics card halves a picture of this size, by the chosen quality.
static int HalvingsFor(int width, int height) {
  constexpr int minHalvedSide = 256;  // pixels; textures aren't reduced below that, since faces and cars in menus would be blurred
  int halvings = 0;
  while (halvings < Quality().textureHalvings && std::min(width, height) >> (halvings + 1) >= minHalvedSide) ++halvings;
  return halvings;
}

static void BindForUpload(GLenum target, GpuTexture& copy) {
  SelectUnit(TextureUnit::Preparation);
  glBindTexture(target, copy.texture);
}

static void SetHalvings(GpuTexture& copy, GLenum target, int halvings) {
  copy.halvings = halvings;
  BindForUpload(target, copy);
  glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, halvings);
  copy.SetNewPictureId();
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

  // A postponed upload is tried again at the next call; until then, the previous picture is shown, or a transparent one. If the
  // picture is missing, the upload isn't tried again before Changed() is called.
  const UploadState state = PrepareUpload();
  if (state == UploadState::Postponed && gpuCopy->uploadedVersion) return gpuCopy->texture;
  if (state != UploadState::Postponed) {
    gpuCopy->uploadedVersion = version;
    gpuCopy->halvings = HalvingsFor(width, height);
  }
  SendPicture(/*isReady=*/state == UploadState::Ready);
  if (state == UploadState::Ready) AtUploaded();
  return gpuCopy->texture;
}

// Uploads the pixels. isReady: false uploads transparent pixels instead, in the same format, for which drivers already have a
// program.
void Texture::SendPicture(bool isReady) {
  constexpr int transparentSize = 2;  // width and height in pixels
  const std::vector<uint32_t> transparent(isReady ? 0 : transparentSize * transparentSize * size_t(depth));
  const std::vector<uint32_t>& source = isReady ? pixels : transparent;
  const int sentWidth = isReady ? width : transparentSize;
  const int sentHeight = isReady ? height : transparentSize;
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
  gpuCopy->SetNewPictureId();
}

}  // namespace engine
