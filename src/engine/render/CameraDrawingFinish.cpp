// How CameraDrawing turns the linear light of its picture into the colours of the screen.
#include <epoxy/gl.h>
#include "engine/render/CameraDrawing.h"
#include "engine/render/Quality.h"

namespace engine {

static const Ref<Shader>& SmoothingShader() {
  static const Ref<Shader> shader = Shader::Find("Smooth");
  return shader;
}

// Smooths the finished picture into the bound framebuffer in two passes. The first one copies it, and marks jagged edges in the
// depth buffer. The second one only runs where the depth test finds a mark. That is much faster than a condition in the shader,
// above all with software rendering.
void CameraDrawing::SmoothEdges() {
  targets->AttachDepth();
  glEnable(GL_DEPTH_TEST);
  for (const bool isMarking : {true, false}) {
    glDepthFunc(isMarking ? GL_ALWAYS : GL_LEQUAL);
    program = &SmoothingShader()->ProgramFor(isMarking ? std::vector<std::string>{"MARKS"} : std::vector<std::string>());
    program->Use();
    DrawFullScreen();
  }
  glDisable(GL_DEPTH_TEST);
  RenderTargets::DetachDepth();
}

// Selects the shader that turns linear light into the colours of the screen, and its textures. halo: OpenGL texture with the glow
// around bright areas; 0: none
void CameraDrawing::UseFinish(const Camera& camera, unsigned halo) {
  static const PropertyId blur = "_OLZblur", boost = "_BoostRush";  // global values, which the game sets while a car is fast
  static const Ref<Shader> finish = Shader::Find("Finish");
  // The shader blurs the edges of the picture only above half of the maximum blur, or during a boost.
  constexpr float maxBlur = 25;  // maximum of _OLZblur, by which finish.vert divides it
  const bool hasRush = ShaderGlobals().GetFloat(blur) > maxBlur / 2 || ShaderGlobals().GetFloat(boost) > 0;
  std::vector<std::string> keywords;
  if (hasRush) keywords.push_back("RUSH");
  if (HasTransparentBackground(camera)) keywords.push_back("CUTOUT");
  // ShaderWarmup compiles programs in advance by drawing with them. If the current one belongs to this pass, it is used here.
  program = warmupDraw.shader && warmupDraw.shader->IsForScreen() ? warmupDraw.program : &finish->ProgramFor(keywords);
  program->Use();
  program->SetValues(nullptr, nullptr);  // only global values
  BindTexture(TextureUnit::Halo, halo);
  BindTexture(TextureUnit::Picture, targets->linearColors);
}

bool CameraDrawing::IsBlended(const Camera& camera) { return HasTransparentBackground(camera) || camera.accumulatedFrames > 0; }

// Clears the camera's part of the bound framebuffer if the camera wants that, and sets how the picture is blended with it.
void CameraDrawing::BeginOutput(const Camera& camera, int x, int y) const {
  if (camera.clear == Camera::Clear::Color) {
    const Color& c = camera.background;
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, targets->width, targets->height);
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);  // colours are premultiplied by their alpha
    glClear(GL_COLOR_BUFFER_BIT);
    glDisable(GL_SCISSOR_TEST);
  }
  if (!IsBlended(camera)) return;
  glEnable(GL_BLEND);
  if (HasTransparentBackground(camera)) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);  // premultiplied colours
  else {  // the result is the mean of all pictures so far
    glBlendColor(0, 0, 0, 1 / float(camera.accumulatedFrames + 1));
    glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
  }
}

// Turns the linear light of the picture into the colours of the screen, in the camera's part of the framebuffer.
void CameraDrawing::PostProcess(const Camera& camera, unsigned framebuffer, int x, int y) {
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);

  // Smooth edges and a wide halo depend on the quality setting. Halls, such as the garage, always have them: little moves there, so
  // jagged edges would be noticed, and there is time to smooth them.
  const bool isHighQuality = Quality().IsSmooth() || values.IsInHall();
  const bool isMultisampled = targets->samples > 1;  // has smooth edges already
  const bool isSmoothed = !isMultisampled && camera.allowMultisampling && isHighQuality;

  UseFinish(camera, Quality().HasCloudsAndGlow() ? targets->MakeHalo(/*isWide=*/isHighQuality) : 0);
  if (isSmoothed) {  // the finished picture goes into a texture first, and from there, smoothed, into the framebuffer
    glBindFramebuffer(GL_FRAMEBUFFER, targets->ScreenColorFramebuffer());
    glViewport(0, 0, targets->width, targets->height);
    DrawFullScreen();
    BindTexture(TextureUnit::Picture, targets->screenColors);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
  glViewport(x, y, targets->width, targets->height);

  // Smoothing takes two passes, but each pixel of a blended picture may be drawn only once. So those are smoothed while blending.
  if (isSmoothed && !IsBlended(camera)) return SmoothEdges();
  if (isSmoothed) {
    program = &SmoothingShader()->ProgramFor({});
    program->Use();
  }
  BeginOutput(camera, x, y);
  DrawFullScreen();
  glDisable(GL_BLEND);
}

}  // namespace engine
