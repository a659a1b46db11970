#include "engine/render/LightTable.h"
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

constexpr int64_t maxUnusedFrames = 600;  // frames
constexpr int smallSide = 512;            // pixels

static GLenum FormatOfLight(bool isRough) { return isRough ? GL_R11F_G11F_B10F : GL_RGBA16F; }

static std::vector<std::unique_ptr<LightTable>>& Tables() {
  static auto& tables = *new std::vector<std::unique_ptr<LightTable>>;
  return tables;
}

// It may be called while a picture is drawn, so it uses a texture unit of its own.
static CardName CreateTexture(GLenum format, int width, int height) {
  CardName texture(CardName::Texture);
  const bool depth = format == GL_DEPTH_COMPONENT32F;
  int unit = 0;
  glGetIntegerv(GL_ACTIVE_TEXTURE, &unit);
  glActiveTexture(GL_TEXTURE15);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GLint(format), width, height, 0, depth ? GL_DEPTH_COMPONENT : GL_RGBA, GL_FLOAT, nullptr);
  for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
    glTexParameteri(GL_TEXTURE_2D, filter, depth ? GL_NEAREST : GL_LINEAR);
  glActiveTexture(GLenum(unit));
  return texture;
}

static void Attach(unsigned texture, GLenum place = GL_COLOR_ATTACHMENT0) {
  glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, texture, 0);
}

static CardName FrameOf(unsigned colour) {
  CardName frame(CardName::Frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  Attach(colour);
  return frame;
}

// ---- buffers that a picture only needs while it is drawn

// Pictures of all sizes share it, one after the other: it is as large as the screen, or as the largest of them. Software rendering
// keeps it for good, since clearing new memory takes longer there than drawing.
struct SharedBuffer {
  CardName frame;
  int width = 0, height = 0;
  int64_t lastUsed = 0;

  bool MustGrowTo(int w, int h, bool isForScreen = true) {
    lastUsed = Clock::frame;
    if (frame && width >= w && height >= h) return false;
    width = std::max({width, w, isForScreen ? Screen::Width() : smallSide});
    height = std::max({height, h, isForScreen ? Screen::Height() : smallSide});
    frame = CardName(CardName::Frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    return true;
  }
  bool IsForgotten() const { return !frame || (Display::HasCard() && Clock::frame - lastUsed > maxUnusedFrames); }
};

// Solid objects with several samples per pixel. A shader averages the samples of these textures.
struct SampleBuffer : SharedBuffer {
  int samples = 0;        // requested
  int actualSamples = 0;  // drivers may only support a higher number
  bool isRough = false;
  CardName colour, depth, paint;
};

// The depth of solid objects: one for depth tests and a copy for shaders, which can't read the one that they are tested against.
struct DepthBuffer : SharedBuffer {
  CardName tested, copy;
};

// The maximum number of samples. Some drivers support fewer for textures than for the window.
static int MaxSamples() {
  int maximum = 1 << 30;
  for (GLenum of : {GL_MAX_SAMPLES, GL_MAX_COLOR_TEXTURE_SAMPLES, GL_MAX_DEPTH_TEXTURE_SAMPLES}) {
    int some = 0;
    glGetIntegerv(of, &some);
    maximum = std::min(maximum, some);
  }
  return maximum;
}

static CardName Samples(const SampleBuffer& board, GLenum format, GLenum place) {
  CardName texture(CardName::Texture);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, texture);
  glTexImage2DMultisample(GL_TEXTURE_2D_MULTISAMPLE, board.samples, format, board.width, board.height, GL_TRUE);
  glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D_MULTISAMPLE, texture, 0);
  return texture;
}

static std::vector<SampleBuffer>& SampleBuffers() {
  static auto& boards = *new std::vector<SampleBuffer>;
  return boards;
}

static SampleBuffer& SamplesFor(const LightTable& table) {
  auto& boards = SampleBuffers();
  auto board =
      std::ranges::find_if(boards, [&](const SampleBuffer& b) { return b.samples == table.samples && b.isRough == table.isRough; });
  if (board == boards.end()) {
    board = boards.emplace(board);
    board->samples = table.samples;
    board->isRough = table.isRough;
  }
  if (board->MustGrowTo(table.width, table.height, Quality().samples > 1)) {  // otherwise it is for photos
    board->colour = Samples(*board, FormatOfLight(board->isRough), GL_COLOR_ATTACHMENT0);
    board->depth = Samples(*board, GL_DEPTH_COMPONENT32F, GL_DEPTH_ATTACHMENT);
    board->paint = CardName();
    glGetTexLevelParameteriv(GL_TEXTURE_2D_MULTISAMPLE, 0, GL_TEXTURE_SAMPLES, &board->actualSamples);
    board->actualSamples = std::max(board->actualSamples, board->samples);
  }
  return *board;
}

static DepthBuffer& SharedDepths() {
  static auto& board = *new DepthBuffer;
  return board;
}

static DepthBuffer& DepthsFor(const LightTable& table) {
  DepthBuffer& board = SharedDepths();
  if (board.MustGrowTo(table.width, table.height)) {
    board.tested = CreateTexture(GL_DEPTH_COMPONENT32F, board.width, board.height);
    board.copy = CreateTexture(GL_DEPTH_COMPONENT32F, board.width, board.height);
    Attach(board.copy, GL_DEPTH_ATTACHMENT);
    glDrawBuffer(GL_NONE);
    glReadBuffer(GL_NONE);
  }
  return board;
}

// ---- light

static float Exposure() {
  static const PropertyId exposure = "_GlobalExposure";
  return std::exp2(ShaderGlobals().GetFloat(exposure));
}

LightTable::LightTable(int width, int height, int samples, bool isRough)
    : width(width),
      height(height),
      samples(samples),
      isRough(isRough),
      light(CreateTexture(FormatOfLight(isRough), width, height)) {}

LightTable& LightTable::For(int width, int height, int samples, bool isRough) {
  static const int maximum = MaxSamples();
  samples = samples < 2 ? 1 : std::min(samples, maximum);
  auto found = std::ranges::find_if(Tables(), [&](auto& t) {
    return t->light && t->width == width && t->height == height && t->samples == samples && t->isRough == isRough;
  });
  LightTable& table =
      found != Tables().end() ? **found : *Tables().emplace_back(std::make_unique<LightTable>(width, height, samples, isRough));
  table.lastUsed = Clock::frame;
  if (samples > 1) SamplesFor(table);  // created now, since drawing binds textures of its own
  DepthsFor(table);
  return table;
}

// Tables for cars that are viewed one after the other stay for a while, and small ones for good, since cars
// are photographed occasionally.
void LightTable::Forget() {
  std::erase_if(Tables(), [](auto& table) {
    const bool isSmall = std::max(table->width, table->height) <= smallSide && table->samples > 1;
    return !table->light || (!isSmall && Clock::frame - table->lastUsed > maxUnusedFrames);
  });
  std::erase_if(SampleBuffers(), [](auto& board) { return board.IsForgotten(); });
  if (SharedDepths().IsForgotten()) SharedDepths() = {};
}

static void DrawInto(int planes) {
  constexpr GLenum all[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
  glDrawBuffers(planes, all);
}

void LightTable::BindLight(bool withPaint) {
  static CardName frame;
  if (!frame) frame = CardName(CardName::Frame);
  if (withPaint && !paints) paints = CreateTexture(GL_RGBA8, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  Attach(light);
  Attach(withPaint ? paints : 0, GL_COLOR_ATTACHMENT1);
  DrawInto(withPaint ? 2 : 1);
  Attach(DepthsFor(*this).tested, GL_DEPTH_ATTACHMENT);
}

void LightTable::BeginSolid(bool withPaint) {
  keepsPaint = withPaint;
  if (samples > 1) {
    SampleBuffer& board = SamplesFor(*this);
    glBindFramebuffer(GL_FRAMEBUFFER, board.frame);
    if (withPaint && !board.paint) board.paint = Samples(board, GL_RGBA8, GL_COLOR_ATTACHMENT1);
    DrawInto(withPaint ? 2 : 1);
  } else BindLight(withPaint);
  glViewport(0, 0, width, height);
  glEnable(GL_SCISSOR_TEST);
  glScissor(0, 0, width, height);
  glClearColor(0, 0, 0, 0);
  glClear(GL_DEPTH_BUFFER_BIT | GL_COLOR_BUFFER_BIT);
  glDisable(GL_SCISSOR_TEST);
}

void LightTable::AverageSamples() {
  static const Ref<Shader> average = Shader::Find("Samples");
  ShaderProgram& program = average->Compiled({});
  program.Use();
  program.Set("count", float(SamplesFor(*this).actualSamples));
  program.Set("exposure", Exposure());
  glActiveTexture(GL_TEXTURE2);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, SamplesFor(*this).colour);
  glActiveTexture(GL_TEXTURE1);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, SamplesFor(*this).depth);
  glActiveTexture(GL_TEXTURE4);
  glBindTexture(GL_TEXTURE_2D_MULTISAMPLE, SamplesFor(*this).paint);
  glDepthFunc(GL_ALWAYS);  // so that the depth is written, too
  glDisable(GL_CULL_FACE);
  CameraDrawing::DrawScreen();
}

void LightTable::BeginBlended(bool readsDepth) {
  if (samples > 1) {
    BindLight(keepsPaint);
    AverageSamples();
  }
  BindLight();
  if (!readsDepth) return;
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, DepthsFor(*this).frame);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
  BindLight();
}

unsigned LightTable::Depths() const { return DepthsFor(*this).copy; }

unsigned LightTable::ShownFrame() {
  if (!shown) {
    shown = CreateTexture(GL_RGBA8, width, height);
    shownFrame = FrameOf(shown);
  }
  return shownFrame;
}

void LightTable::LendDepth(bool to) const { Attach(to ? DepthsFor(*this).tested : 0, GL_DEPTH_ATTACHMENT); }

// The glow around very bright areas: blurred horizontally and vertically at a quarter of the size, then at an eighth.
unsigned LightTable::MakeHalo(bool isWide) {
  static const Ref<Shader> blur = Shader::Find("Blur");
  for (int i = 0; i < 2; ++i) {
    if (!halo[i]) {
      halo[i] = CreateTexture(GL_RGBA8, std::max(1, width / 4), std::max(1, height / 4));
      haloFrames[i] = FrameOf(halo[i]);
    }
    if (isWide && !wideHalo[i]) {
      wideHalo[i] = CreateTexture(GL_RGBA8, std::max(1, width / 8), std::max(1, height / 8));
      wideFrames[i] = FrameOf(wideHalo[i]);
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
    program.Set("least", i == 0 ? 1 / Exposure() : 0.f);
    glViewport(0, 0, std::max(1, width / part), std::max(1, height / part));
    glBindTexture(GL_TEXTURE_2D, from[i]);
    glBindFramebuffer(GL_FRAMEBUFFER, to[i]);
    CameraDrawing::DrawScreen();
  }
  return isWide ? wideHalo[1] : halo[1];
}

}  // namespace engine
