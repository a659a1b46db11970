// How CameraDrawing prepares a picture: its render targets, and the values and keywords for all shaders.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"
#include "engine/render/CameraDrawing.h"
#include "engine/render/Quality.h"

namespace engine {

void CameraDrawing::SelectTargets(const Camera& camera) {
  const int wantedSamples = std::max(Quality().samples, camera.target ? camera.target->Samples() : 0);
  const int samples = camera.allowMultisampling ? wantedSamples : 0;
  const bool needsAlpha = HasTransparentBackground(camera);  // low precision has no alpha channel
  const bool isLowPrecision = !Quality().IsSmooth() && !needsAlpha;
  targets = &RenderTargets::For(camera.PixelWidth(), camera.PixelHeight(), samples, isLowPrecision);
}

// Shifts the view by another part of a pixel for each accumulated picture (see Camera::accumulatedFrames); the first picture isn't
// shifted. The steps are those of the R2 sequence, which distributes any number of points evenly.
static Matrix4 JitteredProjection(const Camera& camera) {
  constexpr Vector2 step(.7549f, .5698f);
  const Vector2 jitter = glm::fract(Vector2(.5f) + float(camera.accumulatedFrames) * step) - .5f;
  const Vector2 size(camera.PixelWidth(), camera.PixelHeight());
  return glm::translate(Matrix4(1), Vector3(jitter * 2.f / size, 0)) * camera.Projection();
}

// Returns true if roads show neither snow nor reflections of shop windows, which appear at night, on wet roads and in puddles.
static bool AreRoadsBare(const FrameValues& values) {
  static const PropertyId snow = "_SnowOnRoad";
  static const PropertyId shops = "_Shops";
  constexpr float puddle = .6f;    // wetness that a puddle adds, as in surface.frag
  constexpr float minShine = .2f;  // reflections are visible from this product on, as in surface.frag
  const bool areShopsReflected = ShaderGlobals().GetFloat(shops) > 0 && values.litWindows * (values.wet + puddle) >= minShine;
  return ShaderGlobals().GetFloat(snow) <= 0 && !areShopsReflected;
}

// With these keywords, shaders leave out effects that the picture doesn't need, since software rendering executes every branch.
static uint32_t GlobalKeywordsFor(const FrameValues& values) {
  const bool isInHall = values.IsInHall();
  uint32_t keywords = Shader::KeywordsOfQuality(isInHall);
  if (isInHall) keywords |= Shader::InHall;
  if (AreRoadsBare(values)) keywords |= Shader::BareRoad;
  return keywords;
}

void CameraDrawing::SetValues(const Camera& camera) {
  projection = JitteredProjection(camera);
  eyeVelocity = camera.Velocity();
  pixelsAtOneMeter = camera.orthographic ? Infinity : projection[1][1] * float(targets->height) / 2;

  const Matrix4 viewMatrix = camera.WorldToCamera();
  const Matrix4 cameraAxes = glm::transpose(viewMatrix);  // in the world
  values.viewProjection = projection * viewMatrix;
  values.eye = camera.object->Transform()->Position();
  values.cameraMovement = eyeVelocity * Clock::delta;
  values.cameraRight = Vector3(cameraAxes[0]);
  values.cameraUp = Vector3(cameraAxes[1]);
  values.nearPlane = camera.nearPlane;
  values.farPlane = camera.farPlane;
  values.samples = float(targets->samples);
  values.resolution = {targets->width, targets->height};
  values.time = ShaderTime();
  SetLighting(values, camera);
  globalKeywords = GlobalKeywordsFor(values);
}

void CameraDrawing::Send(const FrameValues& values) {
  static GlObject buffer;
  if (!buffer) buffer = GlObject(GlObject::Buffer);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_STREAM_DRAW);
}

}  // namespace engine
