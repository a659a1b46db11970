#include <epoxy/gl.h>
#include "engine/core/Frame.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Shader.h"

namespace engine {

static std::vector<std::unique_ptr<LightTable>>& Tables() {
  static auto& tables = *new std::vector<std::unique_ptr<LightTable>>;
  return tables;
}

static CardName Plane(GLenum format, int width, int height) {
  CardName texture(CardName::Texture);
  const bool depth = format == GL_DEPTH_COMPONENT32F;
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), width, height, 0, depth ? GL_DEPTH_COMPONENT : GL_RGBA, GL_FLOAT, nullptr);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, depth ? GL_NEAREST : GL_LINEAR);
  return texture;
}

static CardName FrameOf(unsigned colour, unsigned depth) {
  CardName frame(CardName::Frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  if (colour) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colour, 0);
  else {
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  if (depth) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
  return frame;
}

LightTable::LightTable(int width, int height, int samples, bool isRough)
    : width(width), height(height), samples(samples), isRough(isRough) {
  const GLenum format = isRough ? GL_R11F_G11F_B10F : GL_RGBA16F;
  light = Plane(format, width, height);
  ownDepth = Plane(GL_DEPTH_COMPONENT32F, width, height);
  lightFrame = FrameOf(light, ownDepth);
  if (samples < 2) return;
  sampleFrame = CardName(CardName::Frame);
  glBindFramebuffer(GL_FRAMEBUFFER, sampleFrame);
  const GLenum formats[] = {format, GL_DEPTH_COMPONENT32F}, places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
  for (int i = 0; i < 2; ++i) {
    stores[i] = CardName(CardName::Store);
    glBindRenderbuffer(GL_RENDERBUFFER, stores[i]);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, formats[i], width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, stores[i]);
  }
}

LightTable& LightTable::For(int width, int height, int samples, bool isRough) {
  static int most = -1;
  if (most < 0) glGetIntegerv(GL_MAX_SAMPLES, &most);
  samples = samples < 2 ? 1 : std::min(samples, most);
  for (auto& table : Tables())
    if (table->light && table->width == width && table->height == height && table->samples == samples &&
        table->isRough == isRough) {
      table->lastUsed = Clock::frame;
      return *table;
    }
  LightTable& made = *Tables().emplace_back(std::make_unique<LightTable>(width, height, samples, isRough));
  made.lastUsed = Clock::frame;
  return made;
}

// Making one takes longer than a picture: those of cars that are looked at one after the other stay for a while, and small ones for
// good, since cars are photographed now and then.
void LightTable::Forget() {
  std::erase_if(Tables(), [](auto& table) {
    constexpr int smallSide = 512;   // pixels
    constexpr int64_t awhile = 600;  // frames
    const bool isSmall = std::max(table->width, table->height) <= smallSide && table->samples > 1;
    return !table->light || (!isSmall && std::abs(Clock::frame - table->lastUsed) > awhile);
  });
}

void LightTable::BeginSolid() {
  glBindFramebuffer(GL_FRAMEBUFFER, samples > 1 ? sampleFrame : lightFrame);
  glViewport(0, 0, width, height);
}

void LightTable::BeginBlended(bool readsDepth) {
  auto copy = [&](unsigned from, unsigned to, GLbitfield what) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, what, GL_NEAREST);
  };
  if (samples > 1) {
    copy(sampleFrame, lightFrame, GL_COLOR_BUFFER_BIT);
    copy(sampleFrame, lightFrame, GL_DEPTH_BUFFER_BIT);
  }
  if (readsDepth && !depths) {
    depths = Plane(GL_DEPTH_COMPONENT32F, width, height);
    depthFrame = FrameOf(0, depths);
  }
  if (readsDepth) copy(lightFrame, depthFrame, GL_DEPTH_BUFFER_BIT);  // a shader may not read what it is tested against
  glBindFramebuffer(GL_FRAMEBUFFER, lightFrame);
}

unsigned LightTable::ShownFrame() {
  if (!shown) {
    shown = Plane(GL_RGBA8, width, height);
    shownFrame = FrameOf(shown, 0);
  }
  return shownFrame;
}

// What is very bright shines into what is round about: blurred across and up in a quarter of the size, then in an eighth.
unsigned LightTable::MakeHalo(bool isWide) {
  static const Ref<Shader> blur = Shader::Find("Blur");
  static const PropertyId exposure = "_GlobalExposure";
  for (int i = 0; i < 2; ++i) {
    if (!halo[i]) {
      halo[i] = Plane(GL_RGBA8, std::max(1, width / 4), std::max(1, height / 4));
      haloFrames[i] = FrameOf(halo[i], 0);
    }
    if (isWide && !wideHalo[i]) {
      wideHalo[i] = Plane(GL_RGBA8, std::max(1, width / 8), std::max(1, height / 8));
      wideFrames[i] = FrameOf(wideHalo[i], 0);
    }
  }
  ShaderProgram& program = blur->Compiled({});
  program.Use();
  glActiveTexture(GL_TEXTURE2);
  const unsigned from[] = {light, halo[0], halo[1], wideHalo[0]},
                 to[] = {haloFrames[0], haloFrames[1], wideFrames[0], wideFrames[1]};
  for (int i = 0; i < (isWide ? 4 : 2); ++i) {
    const int part = i < 2 ? 4 : 8;
    const float spread = i < 2 ? 4 : 10;  // pixels of the picture
    program.Set("way", i % 2 ? Vector4(0, spread / float(height), 0, 0) : Vector4(spread / float(width), 0, 0, 0));
    program.Set("least", i == 0 ? 1 / std::exp2(ShaderGlobals().GetFloat(exposure)) : 0.f);
    glViewport(0, 0, std::max(1, width / part), std::max(1, height / part));
    glBindTexture(GL_TEXTURE_2D, from[i]);
    glBindFramebuffer(GL_FRAMEBUFFER, to[i]);
    glDrawArrays(GL_TRIANGLES, 0, 3);
  }
  return isWide ? wideHalo[1] : halo[1];
}

}  // namespace engine
