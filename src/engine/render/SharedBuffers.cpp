/*
 * Lends out framebuffers whose textures are shared by pictures of different sizes, so that a new
 * picture seldom needs new storage. SamplesFor and DepthsFor look up a buffer and call
 * MakeRoomFor, which records the frame of use and tells them whether they have to create textures
 * to match a new framebuffer. There is one multisampled buffer for each pair of sample count and
 * precision, but a single depth buffer. FreeUnusedBuffers drops those that nobody has requested
 * for a while.
 */
#include "engine/render/SharedBuffers.h"
#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/RenderTargets.h"
#include "engine/window/Screen.h"

namespace engine {

// ---- textures

unsigned LinearFormat(bool isLowPrecision) { return isLowPrecision ? GL_R11F_G11F_B10F : GL_RGBA16F; }

GlObject CreateTargetTexture(unsigned format, int width, int height) {
  GlObject texture(GlObject::Texture);
  const bool isDepth = format == GL_DEPTH_COMPONENT32F;
  int previousUnit = 0;  // restored below, since the drawing of a picture may depend on it
  glGetIntegerv(GL_ACTIVE_TEXTURE, &previousUnit);
  BindTexture(TextureUnit::Preparation, texture);
  // The format of the data has to suit a depth texture even though no data is passed; otherwise
  // OpenGL rejects the call.
  glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), width, height, 0, isDepth ? GL_DEPTH_COMPONENT : GL_RGBA, GL_FLOAT, nullptr);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  // The default filter for minification expects mipmaps, and with level 0 alone the texture would
  // be incomplete.
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, isDepth ? GL_NEAREST : GL_LINEAR);
  glActiveTexture(GLenum(previousUnit));
  return texture;
}

void AttachTexture(unsigned texture, unsigned attachment) {
  glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, 0);
}

// ---- all shared buffers

bool SharedBuffer::MakeRoomFor(const RenderTargets& picture, glm::ivec2 minSize) {
  lastUsed = Clock::frame;
  if (framebuffer && width >= picture.width && height >= picture.height) return false;
  width = std::max({width, picture.width, minSize.x});
  height = std::max({height, picture.height, minSize.y});
  framebuffer = GlObject(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  return true;
}

bool SharedBuffer::IsUnused() const { return !framebuffer || (Display::HasGpu() && Clock::frame - lastUsed > maxUnusedFrames); }

static glm::ivec2 ScreenSize() { return {Screen::Width(), Screen::Height()}; }

// ---- samples

static GlObject CreateSampleTexture(const SampleBuffer& buffer, GLenum format, GLenum attachment) {
  GlObject texture(GlObject::Texture);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, texture);
  // A framebuffer is only complete if its attachments agree on the number of samples and on fixed
  // sample positions, hence GL_TRUE for each.
  glTexImage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, buffer.samples, format, buffer.width, buffer.height, GL_TRUE);
  glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D_MULTISAMPLE, texture, 0);
  return texture;
}

// Attaches to the framebuffer that is bound, which therefore has to be this buffer's own.
void SampleBuffer::AddAlbedo() {
  if (!albedo) albedo = CreateSampleTexture(*this, GL_RGBA8, GL_COLOR_ATTACHMENT1);
}

static void CreateSampleTextures(SampleBuffer& buffer) {
  buffer.color = CreateSampleTexture(buffer, LinearFormat(buffer.isLowPrecision), GL_COLOR_ATTACHMENT0);
  buffer.depth = CreateSampleTexture(buffer, GL_DEPTH_COMPONENT32F, GL_DEPTH_ATTACHMENT);
  // An albedo texture of the previous size mustn't stay; AddAlbedo creates another on demand.
  buffer.albedo = GlObject();

  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, buffer.color);
  glGetTexLevelParameteriv(GL_TEXTURE_2D_MULTISAMPLE, 0, GL_TEXTURE_SAMPLES, &buffer.actualSamples);
  // Drivers may provide more samples than requested, such as 4 for 2.
  buffer.actualSamples = std::max(buffer.actualSamples, buffer.samples);
}

static std::vector<SampleBuffer>& SampleBuffers() {
  static std::vector<SampleBuffer> buffers;
  return buffers;
}

// The reference points into a vector, so it only holds until a call adds another buffer or
// FreeUnusedBuffers removes one.
SampleBuffer& SamplesFor(const RenderTargets& picture) {
  std::vector<SampleBuffer>& buffers = SampleBuffers();
  auto buffer = std::ranges::find_if(
      buffers, [&](const SampleBuffer& b) { return b.samples == picture.samples && b.isLowPrecision == picture.isLowPrecision; });
  if (buffer == buffers.end()) {
    buffer = buffers.emplace(buffer);
    buffer->samples = picture.samples;
    buffer->isLowPrecision = picture.isLowPrecision;
  }
  const bool hasScreenSamples = Quality().samples > 1;  // otherwise only photos have several samples, so the buffer can be small
  const glm::ivec2 minSize = hasScreenSamples ? ScreenSize() : glm::ivec2(maxPhotoSize);
  if (buffer->MakeRoomFor(picture, minSize)) CreateSampleTextures(*buffer);
  return *buffer;
}

// ---- depths

static DepthBuffer& SharedDepths() {
  static DepthBuffer buffer;
  return buffer;
}

DepthBuffer& DepthsFor(const RenderTargets& picture) {
  DepthBuffer& buffer = SharedDepths();
  if (buffer.MakeRoomFor(picture, ScreenSize())) {
    buffer.tested = CreateTargetTexture(GL_DEPTH_COMPONENT32F, buffer.width, buffer.height);
    buffer.copy = CreateTargetTexture(GL_DEPTH_COMPONENT32F, buffer.width, buffer.height);
    AttachTexture(buffer.copy, GL_DEPTH_ATTACHMENT);
    // Without a color attachment, drawing and reading of colors must be off. The framebuffer
    // remembers this, so once is enough.
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  return buffer;
}

void FreeUnusedBuffers() {
  std::erase_if(SampleBuffers(), [](const SampleBuffer& buffer) { return buffer.IsUnused(); });
  if (SharedDepths().IsUnused()) SharedDepths() = {};
}

}  // namespace engine
