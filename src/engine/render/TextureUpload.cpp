// The part of Texture that copies its picture to the graphics card.
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/Quality.h"
#include "engine/render/Texture.h"

namespace engine {

// ---- mipmaps that the processor creates

static int HalfOf(int size) { return std::max(size / 2, 1); }

// Returns the mean of four pixels, rounded.
static uint32_t MeanPixel(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
  // Two of the four channels are computed at once, in 16 bits each.
  constexpr uint32_t channels = 0x00FF00FF;
  constexpr uint32_t rounding = 0x00020002;  // half of the divisor, 4, for both channels
  const uint32_t redAndBlue = (a & channels) + (b & channels) + (c & channels) + (d & channels) + rounding;
  const uint32_t greenAndAlpha = (a >> 8 & channels) + (b >> 8 & channels) + (c >> 8 & channels) + (d >> 8 & channels) + rounding;
  return (redAndBlue >> 2 & channels) | (greenAndAlpha >> 2 & channels) << 8;
}

// A pixel of the next level is made from two pixels along each axis: the two closest to its centre, which is at
// (index + .5) * size / halfSize. Returns the first of them. Example: 7 pixels become 3, made from 0 and 1, 3 and 4, 5 and 6.
static int FirstSource(int index, int size, int halfSize) { return ((2 * index + 1) * size - halfSize) / (2 * halfSize); }

// Returns the picture in half the size: each pixel is the mean of the four around its centre.
static std::vector<uint32_t> Halved(const std::vector<uint32_t>& pixels, int width, int height) {
  const int halfWidth = HalfOf(width), halfHeight = HalfOf(height);
  std::vector<int> columns;  // the first source of each new column
  for (int x = 0; x < halfWidth; ++x) columns.push_back(FirstSource(x, width, halfWidth));
  // Distances to the second source along each axis; 0 if the picture has only one column or row.
  const int nextColumn = width > 1 ? 1 : 0;
  const int nextRow = height > 1 ? width : 0;

  std::vector<uint32_t> halved(size_t(halfWidth) * size_t(halfHeight));
  uint32_t* to = halved.data();
  for (int y = 0; y < halfHeight; ++y) {
    const uint32_t* row = &pixels[size_t(FirstSource(y, height, halfHeight)) * size_t(width)];
    for (const int x : columns) *to++ = MeanPixel(row[x], row[x + nextColumn], row[x + nextRow], row[x + nextRow + nextColumn]);
  }
  return halved;
}

static void UploadMipmaps(GLenum target, const std::vector<uint32_t>& pixels, int width, int height) {
  std::vector<uint32_t> halved;
  for (int level = 1; width > 1 || height > 1; ++level) {
    halved = Halved(level == 1 ? pixels : halved, width, height);
    width = HalfOf(width);
    height = HalfOf(height);
    glTexImage2D(target, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, halved.data());
  }
}

// ---- steps of an upload

static void BindForUpload(GLenum target, GpuTexture& copy) {
  SelectUnit(TextureUnit::Preparation);
  glBindTexture(target, copy.texture);
}

static void SendPixels(TextureKind kind, int width, int height, int depth, const std::vector<uint32_t>& pixels) {
  if (kind == TextureKind::Volume) {
    glTexImage3D(GL_TEXTURE_3D, 0, GL_RGBA8, width, height, depth, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return;
  }
  const GLenum firstSide = kind == TextureKind::Cube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X : GL_TEXTURE_2D;
  const size_t pixelsPerSide = size_t(width) * size_t(height);
  for (int side = 0; side < depth; ++side)
    glTexImage2D(
        firstSide + GLenum(side), 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, &pixels[size_t(side) * pixelsPerSide]);
}

static void SetSampling(GLenum target, TextureFilter filter, bool clamps) {
  const GLint magnifying = filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR;
  const GLint minifying = filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR : magnifying;
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, minifying);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, magnifying);
  for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
    glTexParameteri(target, axis, clamps ? GL_CLAMP_TO_EDGE : GL_REPEAT);
}

// Returns how often the graphics card halves a picture of this size, by the chosen quality.
static int HalvingsFor(int width, int height) {
  constexpr int minHalvedSide = 256;  // pixels; textures aren't reduced below that, since faces and cars in menus would be blurred
  int halvings = 0;
  while (halvings < Quality().textureHalvings && std::min(width, height) >> (halvings + 1) >= minHalvedSide) ++halvings;
  return halvings;
}

void Texture::Send(const std::vector<uint32_t>& source, int sourceWidth, int sourceHeight) {
  const GLenum target = TargetOf(kind);
  BindForUpload(target, *gpuCopy);
  SendPixels(kind, sourceWidth, sourceHeight, depth, source);
  glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, 0);  // mipmaps are made from the base level, so it has to be the new picture
  if (filter == TextureFilter::Trilinear) {
    // With software rendering, the driver would compile a program for mipmaps at each start. So the processor creates them.
    if (kind != TextureKind::Flat || Display::HasGpu()) glGenerateMipmap(target);
    else UploadMipmaps(target, source, sourceWidth, sourceHeight);
  }
  glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, gpuCopy->halvings);
  SetSampling(target, filter, wrap == TextureWrap::Clamp || kind == TextureKind::Cube);
  gpuCopy->SetNewPictureId();
}

// ---- uploading

void Texture::SendPicture() {
  gpuCopy->uploadedVersion = version;
  gpuCopy->hasMipmaps = filter == TextureFilter::Trilinear;
  gpuCopy->halvings = gpuCopy->hasMipmaps ? HalvingsFor(width, height) : 0;
  Send(pixels, width, height);
  AtUploaded();
}

// Makes the texture transparent. The pixels have the same format as a picture, for which drivers already have a program.
void Texture::SendTransparent() {
  constexpr int size = 2;  // width and height in pixels
  gpuCopy->hasMipmaps = false;
  gpuCopy->halvings = 0;
  Send(std::vector<uint32_t>(size * size * size_t(depth)), size, size);
}

// Adapts an uploaded picture if the player has chosen another quality.
void Texture::UpdateHalvings() {
  const int halvings = HalvingsFor(width, height);
  if (!gpuCopy->hasMipmaps || gpuCopy->halvings == halvings) return;
  gpuCopy->halvings = halvings;
  const GLenum target = TargetOf(kind);
  BindForUpload(target, *gpuCopy);
  glTexParameteri(target, GL_TEXTURE_BASE_LEVEL, halvings);
  gpuCopy->SetNewPictureId();
}

unsigned Texture::Upload() {
  if (!gpuCopy) gpuCopy = std::make_shared<GpuTexture>();
  if (!gpuCopy->texture) {
    gpuCopy->texture = GlObject(GlObject::Texture);
    gpuCopy->uploadedVersion = 0;
  }
  gpuCopy->lastUsedFrame = Clock::frame;
  if (gpuCopy->uploadedVersion == version) {
    UpdateHalvings();
    return gpuCopy->texture;
  }

  switch (PrepareUpload()) {
    case UploadState::Ready: SendPicture(); break;
    case UploadState::Postponed:  // the next call tries again; until then, the previous picture is shown if there is one
      if (!gpuCopy->uploadedVersion) SendTransparent();
      break;
    case UploadState::Missing:
      SendTransparent();
      gpuCopy->uploadedVersion = version;  // the next calls do nothing until Changed() is called
      break;
  }
  return gpuCopy->texture;
}

uint64_t Texture::PictureId() {
  Upload();
  return gpuCopy->pictureId;
}

bool Texture::Unload() {
  constexpr int64_t minUnusedFrames = 2;  // a texture in use would only be uploaded again
  if (gpuCopy && Clock::frame - gpuCopy->lastUsedFrame > minUnusedFrames) gpuCopy.reset();
  return true;  // its pixels can always be uploaded again
}

}  // namespace engine
