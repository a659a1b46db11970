// How CameraDrawing turns the linear light of its picture into the colours of the screen.
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/Quality.h"

namespace engine {

void CameraDrawing::PostProcess(const Camera& camera, const Output& output) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);

  // Smooth edges and a wide halo depend on the quality setting. Halls, such as the garage, always have them: little moves there, so
  // jagged edges would be noticed, and there is time to smooth them.
  const bool isHighQuality = Quality().IsSmooth() || values.IsInHall();
  const bool isMultisampled = targets->samples > 1;  // has smooth edges already
  const bool mustSmoothEdges = camera.allowMultisampling && !isMultisampled && isHighQuality;

  UseFinish(camera, Quality().HasCloudsAndGlow() ? targets->MakeHalo(/*isWide=*/isHighQuality) : 0);
  if (!mustSmoothEdges) return DrawIntoOutput(camera, output);

  // The finished picture goes into a texture first, and from there, smoothed, into the output.
  BindOutput({.framebuffer = targets->ScreenColorFramebuffer()});
  DrawFullScreen();
  BindTexture(TextureUnit::Picture, targets->screenColors);
  SmoothEdges(camera, output);
}

// Selects the shader that turns linear light into the colours of the screen, and its textures. halo: OpenGL texture with the glow
// around bright areas; 0: none
void CameraDrawing::UseFinish(const Camera& camera, unsigned halo) {
  static const Ref<Shader> finish = Shader::Find("Finish");
  static const PropertyId blur = "_OLZblur";     // set by the game while a car is fast
  static const PropertyId boost = "_BoostRush";  // set by the game during a boost
  // The shader blurs the edges of the picture only above half of the maximum blur, or during a boost.
  constexpr float maxBlur = 25;  // maximum of _OLZblur, by which finish.vert divides it
  const bool hasRush = ShaderGlobals().GetFloat(blur) > maxBlur / 2 || ShaderGlobals().GetFloat(boost) > 0;
  std::vector<std::string> keywords;
  if (hasRush) keywords.push_back("RUSH");
  if (HasTransparentBackground(camera)) keywords.push_back("CUTOUT");
  MakeCurrent(IsWarmupDue(Pass::Screen) ? *warmupDraw.program : finish->ProgramFor(keywords));
  program->SetValues(nullptr, nullptr);  // only global values
  BindTexture(TextureUnit::Halo, halo);
  BindTexture(TextureUnit::Picture, targets->linearColors);
}

void CameraDrawing::BindOutput(const Output& output) const {
  glBindFramebuffer(GL_FRAMEBUFFER, output.framebuffer);
  glViewport(output.x, output.y, targets->width, targets->height);
}

// ---- blending with the picture that the output already has

bool CameraDrawing::BlendsWithOutput(const Camera& camera) {
  return HasTransparentBackground(camera) || camera.accumulatedFrames > 0;
}

// Draws the picture with the current program into the output, in a single pass.
void CameraDrawing::DrawIntoOutput(const Camera& camera, const Output& output) const {
  BindOutput(output);
  if (camera.clear == Camera::Clear::Color) {
    const Color& c = camera.background;
    glEnable(GL_SCISSOR_TEST);
    glScissor(output.x, output.y, targets->width, targets->height);
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);  // colours are premultiplied by their alpha
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
  }

  if (HasTransparentBackground(camera)) {
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);  // premultiplied colours
  } else if (camera.accumulatedFrames > 0) {
    glEnable(GL_BLEND);
    glBlendColor(0, 0, 0, 1 / float(camera.accumulatedFrames + 1));  // the result is the mean of all pictures so far
    glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  }
  DrawFullScreen();
  glDisable(GL_BLEND);
}

// ---- smooth edges

// Smooths the finished picture while drawing it into the output, if possible in two passes: the first pass copies the picture, and
// marks jagged edges in the depth buffer. The second pass only runs where the depth test finds a mark. That is much faster than a
// condition in the shader, above all with software rendering.
void CameraDrawing::SmoothEdges(const Camera& camera, const Output& output) {
  static const Ref<Shader> smooth = Shader::Find("Smooth");
  if (BlendsWithOutput(camera)) {  // when blending, each pixel may be drawn only once
    MakeCurrent(smooth->ProgramFor({}));
    return DrawIntoOutput(camera, output);
  }

  BindOutput(output);
  targets->AttachDepth();
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_ALWAYS);
  MakeCurrent(smooth->ProgramFor({"MARKS"}));
  DrawFullScreen();
  glDepthFunc(GL_LEQUAL);
  MakeCurrent(smooth->ProgramFor({}));
  DrawFullScreen();
  glDisable(GL_DEPTH_TEST);
  RenderTargets::DetachDepth();
}

}  // namespace engine
