#include "engine/render/RenderTargets.h"
#include <epoxy/gl.h>
#include <algorithm>
#include <cmath>
#include <memory>
#include "engine/core/Frame.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Shader.h"
#include "engine/render/ShaderProgram.h"
#include "engine/render/SharedBuffers.h"

namespace engine {

static std::vector<std::unique_ptr<RenderTargets>>& AllTargets() {
  static std::vector<std::unique_ptr<RenderTargets>> all;
  return all;
}

static GlObject CreateFramebuffer(unsigned texture) {
  GlObject framebuffer(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  AttachTexture(texture, GL_COLOR_ATTACHMENT0);
  return framebuffer;
}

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

// Returns the factor by which the picture is brightened when it is turned into screen colours.
static float Exposure() {
  static const PropertyId exposure = "_GlobalExposure";
  return std::exp2(ShaderGlobals().GetFloat(exposure));
}

RenderTargets::RenderTargets(int width, int height, int samples, bool isLowPrecision)
    : width(width),
      height(height),
      samples(samples),
      isLowPrecision(isLowPrecision),
      linearColors(CreateTargetTexture(LinearFormat(isLowPrecision), width, height)) {}

RenderTargets& RenderTargets::For(int width, int height, int samples, bool isLowPrecision) {
  static const int maximum = MaxSamples();
  samples = samples < 2 ? 1 : std::min(samples, maximum);

  const auto isSuitable = [&](const std::unique_ptr<RenderTargets>& t) {
    return !t->IsLost() && t->width == width && t->height == height && t->samples == samples && t->isLowPrecision == isLowPrecision;
  };
  auto found = std::ranges::find_if(AllTargets(), isSuitable);
  if (found == AllTargets().end())
    found = AllTargets().insert(found, std::make_unique<RenderTargets>(width, height, samples, isLowPrecision));
  RenderTargets& targets = **found;
  targets.lastUsed = Clock::frame;

  // Creates or enlarges the shared buffers now. During drawing, that would replace textures and framebuffers that are bound.
  if (samples > 1) SamplesFor(targets);
  DepthsFor(targets);
  return targets;
}

void RenderTargets::FreeUnused() {
  std::erase_if(AllTargets(), [](auto& targets) {
    // Targets for photos of cars are kept: they are small, and needed again and again.
    const bool isForPhotos = std::max(targets->width, targets->height) <= maxPhotoSize && targets->samples > 1;
    return targets->IsLost() || (!isForPhotos && Clock::frame - targets->lastUsed > maxUnusedFrames);
  });
  FreeUnusedBuffers();
}

// ---- the passes

static void SetDrawBuffers(int count) {
  constexpr GLenum attachments[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
  glDrawBuffers(count, attachments);
}

void RenderTargets::BindLinearColors() {
  static GlObject framebuffer;  // shared by all pictures, so each attaches its own textures
  if (!framebuffer) framebuffer = GlObject(GlObject::Framebuffer);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  AttachTexture(linearColors, GL_COLOR_ATTACHMENT0);
  AttachTexture(0, GL_COLOR_ATTACHMENT1);
  AttachTexture(DepthsFor(*this).tested, GL_DEPTH_ATTACHMENT);
  SetDrawBuffers(1);
}

void RenderTargets::BindSolidTextures() {
  BindLinearColors();
  if (!hasAlbedo) return;
  if (!albedo) albedo = CreateTargetTexture(GL_RGBA8, width, height);
  AttachTexture(albedo, GL_COLOR_ATTACHMENT1);
  SetDrawBuffers(2);
}

void RenderTargets::BindSamples() {
  SampleBuffer& buffer = SamplesFor(*this);
  glBindFramebuffer(GL_FRAMEBUFFER, buffer.framebuffer);
  if (hasAlbedo) buffer.AddAlbedo();
  SetDrawBuffers(hasAlbedo ? 2 : 1);
}

void RenderTargets::BeginSolid(bool keepsAlbedo) {
  hasAlbedo = keepsAlbedo;
  if (samples > 1) BindSamples();
  else BindSolidTextures();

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
  bind(TextureUnit::Albedo, buffer.albedo);

  glDepthFunc(GL_ALWAYS);  // so that the depth is written, too
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawFullScreen();
}

void RenderTargets::BeginBlended(bool readsDepth) {
  if (samples > 1) {
    BindSolidTextures();
    AverageSamples();
  }
  BindLinearColors();
  if (!readsDepth) return;

  // Copies the depth for the shaders.
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, DepthsFor(*this).framebuffer);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
  BindLinearColors();  // bound again, since the copy's framebuffer was bound for drawing
}

unsigned RenderTargets::Depths() const { return DepthsFor(*this).copy; }

unsigned RenderTargets::ScreenColorFramebuffer() {
  if (!screenColors) {
    screenColors = CreateTargetTexture(GL_RGBA8, width, height);
    screenColorFramebuffer = CreateFramebuffer(screenColors);
  }
  return screenColorFramebuffer;
}

void RenderTargets::AttachDepth() const { AttachTexture(DepthsFor(*this).tested, GL_DEPTH_ATTACHMENT); }
void RenderTargets::DetachDepth() { AttachTexture(0, GL_DEPTH_ATTACHMENT); }

// ---- glow

void RenderTargets::Halo::CreateOnce(int newWidth, int newHeight) {
  if (textures[0]) return;
  width = std::max(1, newWidth);
  height = std::max(1, newHeight);
  for (int i = 0; i < 2; ++i) {
    textures[i] = CreateTargetTexture(GL_RGBA8, width, height);
    framebuffers[i] = CreateFramebuffer(textures[i]);
  }
}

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
  // width and height of the picture, divided by those of the halo
  constexpr int reduction = 4;
  constexpr int wideReduction = 8;
  // distance between the pixels that are mixed, in pixels of the picture
  constexpr float spread = 4;
  constexpr float wideSpread = 10;

  const Vector2 pictureSize(width, height);
  halo.CreateOnce(width / reduction, height / reduction);
  const float white = 1 / Exposure();  // light that the screen shows as white; only brighter light glows
  Blur(linearColors, halo, spread / pictureSize, /*threshold=*/white);
  if (!isWide) return halo.textures[1];

  wideHalo.CreateOnce(width / wideReduction, height / wideReduction);
  Blur(halo.textures[1], wideHalo, wideSpread / pictureSize, /*threshold=*/0);
  return wideHalo.textures[1];
}

}  // namespace engine
