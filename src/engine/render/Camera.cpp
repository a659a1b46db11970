#include "engine/render/Camera.h"
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/core/Register.h"
#include "engine/core/ShownDelta.h"
#include "engine/core/Transform.h"
#include "engine/window/Screen.h"

namespace engine {

REGISTER(Camera);
REGISTER(Skybox);

void Camera::AtEnable() { LiveInstances<Camera>().push_back(this); }
void Camera::AtDisable() { std::erase(LiveInstances<Camera>(), this); }

Ref<Camera> Camera::Main() {
  for (Camera* camera : LiveInstances<Camera>())
    if (camera->object->tag == "MainCamera") return camera;
  return nullptr;
}

const std::vector<Camera*>& Camera::Running() {
  std::vector<Camera*>& cameras = LiveInstances<Camera>();
  std::ranges::stable_sort(cameras, {}, &Camera::depth);  // at each call, since `depth` may change at any time
  return cameras;
}

// ---- the area that it draws

Vector2 Camera::TargetSize() const {
  return target ? Vector2(target->Width(), target->Height()) : Vector2(Screen::Width(), Screen::Height());
}
int Camera::PixelWidth() const { return std::max(1, int(std::lround(viewport.z * TargetSize().x))); }
int Camera::PixelHeight() const { return std::max(1, int(std::lround(viewport.w * TargetSize().y))); }

// ---- positions in the world and in the picture

// Uses position and rotation only, so that the object's scale doesn't distort the view.
Matrix4 Camera::WorldToCamera() const {
  const Ref<Transform> transform = object->Transform();
  return glm::mat4_cast(Inverse(transform->Rotation())) * glm::translate(Matrix4(1), -transform->Position());
}

Matrix4 Camera::Projection() const {
  const float far = std::max(farPlane, nearPlane + .01f);  // the view needs some depth
  if (orthographic) {
    const float halfWidth = orthographicSize * Aspect();
    return glm::orthoLH_NO(-halfWidth, halfWidth, -orthographicSize, orthographicSize, nearPlane, far);
  }
  const float angle = glm::radians(Clamp(fieldOfView, .1f, 179));
  return glm::perspectiveLH_NO(angle, Aspect(), std::max(nearPlane, .001f), far);
}

FrustumPlanes Camera::Planes() const { return PlanesOf(Projection() * WorldToCamera()); }

Vector3 Camera::WorldToViewport(Vector3 position) const {
  const Vector4 viewPosition = WorldToCamera() * Vector4(position, 1);
  const Vector4 clipPosition = Projection() * viewPosition;
  const float w = std::abs(clipPosition.w) < 1e-6f ? 1e-6f : clipPosition.w;  // points beside the camera would divide by 0
  return {clipPosition.x / w * .5f + .5f, clipPosition.y / w * .5f + .5f, viewPosition.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
  const Matrix4 projection = Projection();
  const Vector2 zoom(projection[0][0], projection[1][1]);  // the projection only scales and moves x and y
  const Vector2 offset(projection[3]);
  const float w = orthographic ? 1 : point.z;
  const Vector2 clipPosition = Vector2(point) * 2.f - 1.f;
  const Vector2 viewPosition = (clipPosition - offset) / zoom * w;
  return Vector3(glm::inverse(WorldToCamera()) * Vector4(viewPosition, point.z, 1));
}

Vector3 Camera::WorldToScreen(Vector3 position) const {
  const Vector3 inViewport = WorldToViewport(position);
  const Vector2 size = TargetSize();
  return {(viewport.x + inViewport.x * viewport.z) * size.x, (viewport.y + inViewport.y * viewport.w) * size.y, inViewport.z};
}

Camera::Ray Camera::ScreenRay(Vector2 pixel) const {
  const Vector2 viewportCorner(viewport.x, viewport.y);
  const Vector2 viewportSize(viewport.z, viewport.w);
  const Vector2 inViewport = (pixel / TargetSize() - viewportCorner) / viewportSize;
  const Vector3 origin = ViewportToWorld({inViewport, nearPlane});
  const Vector3 ahead = ViewportToWorld({inViewport, nearPlane + 1});
  return {.origin = origin, .direction = Normalized(ahead - origin)};
}

// ---- velocity

void Camera::MeasureVelocity() {
  if (lastFrame == Clock::frame) return;
  const Vector3 position = object->Transform()->Position();
  const bool hasDrawnLastFrame = lastFrame == Clock::frame - 1;
  // Measures over the time by which bodies have moved on the screen. While that is 0, the velocity stays, so that streaks keep
  // their length.
  if (!hasDrawnLastFrame) velocity = Vector3(0);
  else if (ShownDelta() > 0) velocity = (position - lastPosition) / ShownDelta();
  constexpr float maxSpeed = 200;  // m/s; above it, the camera was moved elsewhere
  if (Magnitude(velocity) > maxSpeed) velocity = Vector3(0);
  lastPosition = position;
  lastFrame = Clock::frame;
}

// ---- templates

void Camera::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(fieldOfView);
  FIELD(orthographic);
  FIELD(orthographicSize);
  FIELD(nearPlane);
  FIELD(farPlane);
  FIELD(cullingMask);
  FIELD(depth);
  FIELD(viewport);
  FIELD(clear);
  FIELD(background);
  FIELD(target);
  FIELD(allowMultisampling);
}

void Skybox::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(material);
}

}  // namespace engine
