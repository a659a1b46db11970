#include "engine/render/RenderTargets.h"
#include <epoxy/gl.h>
#include <algorithm>
#include <cmath>
#include <memory>
#include "engine/core/Frame.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Display.h"
#include "engine/render/Quality.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/window/Screen.h"

namespace engine {

constexpr int64_t maxUnusedFrames = 600;  // textures are freed after this number of frames without use
constexpr int maxPhotoSize = 512;         // pixels; greatest size of the photos of cars that menus show

// Returns the format of textures with linear light. The low-precision format has no alpha channel.
static GLenum LinearFormat(bool isLowPrecision) { return isLowPrecision ? GL_R11F_G11F_B10F : GL_RGBA16F; }

static std::vector<std::unique_ptr<RenderTargets>>& AllTargets() {
  static std::vector<std::unique_ptr<RenderTargets>> all;
  return all;
}

// Creates an empty texture. Uses a separate texture unit, since a picture may be drawn with the others at the moment.
static GlObject CreateTexture(GLenum format, int width, int height) {
  GlObject texture(GlObject::Texture);
  const bool isDepth = format == GL_DEPTH_COMPONENT32F;
  int unit = 0;
  glGetIntegerv(GL_ACTIVE_TEXTURE, &unit);
  BindTexture(TextureUnit::Preparation, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), width, height, 0, isDepth ? GL_DEPTH_COMPONENT : GL_RGBA, GL_FLOAT, nullptr);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, isDepth ? GL_NEAREST : GL_LINEAR);
  glActiveTexture(GLenum(unit));
  return texture;
}

static void Attach(unsigned texture, GLenum attachment = GL_COLOR_ATTACHMENT0) {
  glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D, texture, 0);
}

static GlObject CreateFramebuffer(unsigned texture) {
  GlObject framebuffer(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  Attach(texture);
  return framebuffer;
}

// ---- buffers that a picture only needs while it is drawn

static glm::ivec2 ScreenSize() { return {Screen::Width(), Screen::Height()}; }

// A framebuffer that pictures of all sizes share, one after the other. It begins with the size of the screen or of a photo, and
// grows with the largest picture. Software rendering never frees it, since clearing new memory takes longer there than drawing.
struct SharedBuffer {
  GlObject framebuffer;
  int width = 0;   // pixels
  int height = 0;  // pixels
  int64_t lastUsed = 0;

  // Makes room for a picture, and marks the buffer as used. Returns true if the framebuffer had to be replaced: then it is bound,
  // and needs new textures. minSize: of a new framebuffer, in pixels
  bool MakeRoomFor(const RenderTargets& picture, glm::ivec2 minSize) {
    lastUsed = Clock::frame;
    if (framebuffer && width >= picture.width && height >= picture.height) return false;
    width = std::max({width, picture.width, minSize.x});
    height = std::max({height, picture.height, minSize.y});
    framebuffer = GlObject(GlObject::Framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    return true;
  }
  bool IsUnused() const { return !framebuffer || (Display::HasGpu() && Clock::frame - lastUsed > maxUnusedFrames); }
};

// A buffer for solid objects, with several samples per pixel for smooth edges. A shader averages the samples.
struct SampleBuffer : SharedBuffer {
  int samples = 0;        // requested
  int actualSamples = 0;  // drivers may only support a higher number
  bool isLowPrecision = false;
  GlObject color;
  GlObject depth;
  GlObject albedo;  // only created when needed
};

// The depth of solid objects. Shaders can't read the texture that they are tested against, so BeginBlended makes a copy.
struct DepthBuffer : SharedBuffer {
  GlObject tested;  // written by solid objects; also used for the depth test of blended objects
  GlObject copy;    // read by the shaders of blended objects
};

// The maximum number of samples. Some drivers support fewer for textures than for the window.
static int MaxSamples() {
  int maximum = 1 << 30;
  for (GLenum limit : {GL_MAX_SAMPLES, GL_MAX_COLOR_TEXTURE_SAMPLES, GL_MAX_DEPTH_TEXTURE_SAMPLES}) {
    int value = 0;
    glGetIntegerv(limit, &value);
    maximum = std::min(maximum, value);
  }
  return maximum;
}

static GlObject CreateSampleTexture(const SampleBuffer& buffer, GLenum format, GLenum attachment) {
  GlObject texture(GlObject::Texture);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, texture);
  glTexImage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, buffer.samples, format, buffer.width, buffer.height, GL_TRUE);
  glFramebufferTexture2D(GL_FRAMEBUFFER, attachment, GL_TEXTURE_2D_MULTISAMPLE, texture, 0);
  return texture;
}

static std::vector<SampleBuffer>& SampleBuffers() {
  static std::vector<SampleBuffer> buffers;
  return buffers;
}

// Returns the buffer for the samples of this picture, after creating or enlarging it if necessary.
static SampleBuffer& SamplesFor(const RenderTargets& targets) {
  auto& buffers = SampleBuffers();
  auto buffer = std::ranges::find_if(
      buffers, [&](const SampleBuffer& b) { return b.samples == targets.samples && b.isLowPrecision == targets.isLowPrecision; });
  if (buffer == buffers.end()) {
    buffer = buffers.emplace(buffer);
    buffer->samples = targets.samples;
    buffer->isLowPrecision = targets.isLowPrecision;
  }
  const bool hasScreenSamples = Quality().samples > 1;  // otherwise only photos have several samples, so the buffer can be small
  if (buffer->MakeRoomFor(targets, hasScreenSamples ? ScreenSize() : glm::ivec2(maxPhotoSize))) {
    buffer->color = CreateSampleTexture(*buffer, LinearFormat(buffer->isLowPrecision), GL_COLOR_ATTACHMENT0);
    buffer->depth = CreateSampleTexture(*buffer, GL_DEPTH_COMPONENT32F, GL_DEPTH_ATTACHMENT);
    buffer->albedo = GlObject();

    glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, buffer->color);
    glGetTexLevelParameteriv(GL_TEXTURE_2D_MULTISAMPLE, 0, GL_TEXTURE_SAMPLES, &buffer->actualSamples);
    buffer->actualSamples = std::max(buffer->actualSamples, buffer->samples);
  }
  return *buffer;
}

static DepthBuffer& SharedDepths() {
  static DepthBuffer buffer;
  return buffer;
}

// Returns the depth buffer, after enlarging it if necessary. Only `copy` is attached to its framebuffer; BindLinearColors attaches
// `tested` to that of the picture.
static DepthBuffer& DepthsFor(const RenderTargets& targets) {
  DepthBuffer& buffer = SharedDepths();
  if (buffer.MakeRoomFor(targets, ScreenSize())) {
    buffer.tested = CreateTexture(GL_DEPTH_COMPONENT32F, buffer.width, buffer.height);
    buffer.copy = CreateTexture(GL_DEPTH_COMPONENT32F, buffer.width, buffer.height);
    Attach(buffer.copy, GL_DEPTH_ATTACHMENT);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  return buffer;
}

// ---- the targets of a picture

static float Exposure() {
  static const PropertyId exposure = "_GlobalExposure";
  return std::exp2(ShaderGlobals().GetFloat(exposure));
}

RenderTargets::RenderTargets(int width, int height, int samples, bool isLowPrecision)
    : width(width),
      height(height),
      samples(samples),
      isLowPrecision(isLowPrecision),
      linearColors(CreateTexture(LinearFormat(isLowPrecision), width, height)) {}

RenderTargets& RenderTargets::For(int width, int height, int samples, bool isLowPrecision) {
  static const int maximum = MaxSamples();
  samples = samples < 2 ? 1 : std::min(samples, maximum);

  auto found = std::ranges::find_if(AllTargets(), [&](auto& t) {
    return !t->IsLost() && t->width == width && t->height == height && t->samples == samples && t->isLowPrecision == isLowPrecision;
  });
  RenderTargets& targets = found != AllTargets().end()
      ? **found
      : *AllTargets().emplace_back(std::make_unique<RenderTargets>(width, height, samples, isLowPrecision));
  targets.lastUsed = Clock::frame;

  // Creates or enlarges the shared buffers now. During drawing, that would replace textures and framebuffers that are bound.
  if (samples > 1) SamplesFor(targets);
  DepthsFor(targets);
  return targets;
}

// Frees render targets that haven't been used for a while. Those for photos of cars are kept: they are small, and needed again and
// again. Photos have several samples per pixel.
void RenderTargets::FreeUnused() {
  std::erase_if(AllTargets(), [](auto& targets) {
    const bool isForPhotos = std::max(targets->width, targets->height) <= maxPhotoSize && targets->samples > 1;
    return targets->IsLost() || (!isForPhotos && Clock::frame - targets->lastUsed > maxUnusedFrames);
  });
  std::erase_if(SampleBuffers(), [](auto& buffer) { return buffer.IsUnused(); });
  if (SharedDepths().IsUnused()) SharedDepths() = {};
}

// ---- the passes

static void SetDrawBuffers(int count) {
  constexpr GLenum attachments[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
  glDrawBuffers(count, attachments);
}

void RenderTargets::BindLinearColors(bool withAlbedo) {
  static GlObject framebuffer;  // shared by all pictures, so each attaches its own textures
  if (!framebuffer) framebuffer = GlObject(GlObject::Framebuffer);
  if (withAlbedo && !albedo) albedo = CreateTexture(GL_RGBA8, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  Attach(linearColors);
  Attach(withAlbedo ? albedo : 0, GL_COLOR_ATTACHMENT1);
  SetDrawBuffers(withAlbedo ? 2 : 1);
  Attach(DepthsFor(*this).tested, GL_DEPTH_ATTACHMENT);
}

void RenderTargets::BeginSolid(bool withAlbedo) {
  keepsAlbedo = withAlbedo;
  if (samples > 1) {
    SampleBuffer& buffer = SamplesFor(*this);
    glBindFramebuffer(GL_FRAMEBUFFER, buffer.framebuffer);
    if (withAlbedo && !buffer.albedo) buffer.albedo = CreateSampleTexture(buffer, GL_RGBA8, GL_COLOR_ATTACHMENT1);
    SetDrawBuffers(withAlbedo ? 2 : 1);
  } else BindLinearColors(withAlbedo);

  glViewport(0, 0, width, height);
  // The shared buffer may be larger than the picture.
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, width, height);
  glClearColor(0, 0, 0, 0);
  glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
  glDisable(GL_SCISSOR_TEST);
}

void RenderTargets::AverageSamples() {
  static const Ref<Shader> average = Shader::Find("Samples");
  ShaderProgram& program = average->ProgramFor({});
  program.Use();
  const SampleBuffer& buffer = SamplesFor(*this);
  program.Set("count", float(buffer.actualSamples));
  program.Set("exposure", Exposure());

  const auto bind = [](TextureUnit unit, unsigned texture) {
    SelectUnit(unit);
    glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, texture);
  };
  bind(TextureUnit::Picture, buffer.color);
  bind(TextureUnit::Depths, buffer.depth);
  bind(TextureUnit::Paints, buffer.albedo);

  glDepthFunc(GL_ALWAYS);  // so that the depth is written, too
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawFullScreen();
}

void RenderTargets::BeginBlended(bool readsDepth) {
  if (samples > 1) {
    BindLinearColors(keepsAlbedo);
    AverageSamples();
  }
  BindLinearColors();  // without albedo
  if (!readsDepth) return;

  // Copies the depth for the shaders.
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, DepthsFor(*this).framebuffer);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
  BindLinearColors();  // bound again, since the copy's framebuffer was bound for drawing
}

unsigned RenderTargets::Depths() const { return DepthsFor(*this).copy; }

unsigned RenderTargets::ScreenColorFramebuffer() {
  if (!screenColors) {
    screenColors = CreateTexture(GL_RGBA8, width, height);
    screenColorFramebuffer = CreateFramebuffer(screenColors);
  }
  return screenColorFramebuffer;
}

void RenderTargets::AttachDepth() const { Attach(DepthsFor(*this).tested, GL_DEPTH_ATTACHMENT); }
void RenderTargets::DetachDepth() { Attach(0, GL_DEPTH_ATTACHMENT); }

void RenderTargets::Halo::Create(int newWidth, int newHeight) {
  if (textures[0]) return;
  width = std::max(1, newWidth);
  height = std::max(1, newHeight);
  for (int i = 0; i < 2; ++i) {
    textures[i] = CreateTexture(GL_RGBA8, width, height);
    framebuffers[i] = CreateFramebuffer(textures[i]);
  }
}

// ---- glow

// Blurs what is brighter than the threshold: horizontally into the halo's first texture, then vertically into the second one.
// spread: distance between the pixels that are mixed, as a fraction of the picture
void RenderTargets::Blur(unsigned source, Halo& target, Vector2 spread, float threshold) {
  static const Ref<Shader> blur = Shader::Find("Blur");
  ShaderProgram& program = blur->ProgramFor({});
  program.Use();
  glViewport(0, 0, target.width, target.height);

  program.Set("direction", Vector4(spread.x, 0, 0, 0));
  program.Set("threshold", threshold);
  BindTexture(TextureUnit::Picture, source);
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffers[0]);
  CameraDrawing::DrawFullScreen();

  program.Set("direction", Vector4(0, spread.y, 0, 0));
  program.Set("threshold", 0);
  BindTexture(TextureUnit::Picture, target.textures[0]);
  glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffers[1]);
  CameraDrawing::DrawFullScreen();
}

unsigned RenderTargets::MakeHalo(bool isWide) {
  constexpr int reduction = 4, wideReduction = 8;
  constexpr float spread = 4, wideSpread = 10;  // pixels of the picture
  const Vector2 pictureSize(width, height);
  halo.Create(width / reduction, height / reduction);
  Blur(linearColors, halo, spread / pictureSize, /*threshold=*/1 / Exposure());  // brighter than white
  if (!isWide) return halo.textures[1];
  wideHalo.Create(width / wideReduction, height / wideReduction);
  Blur(halo.textures[1], wideHalo, wideSpread / pictureSize, /*threshold=*/0);
  return wideHalo.textures[1];
}

}  // namespace engine
