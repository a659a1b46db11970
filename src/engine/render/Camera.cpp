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

// Sorted here, since `depth` may change at any time.
const std::vector<Camera*>& Camera::Running() {
  std::stable_sort(
      LiveInstances<Camera>().begin(), LiveInstances<Camera>().end(), [](Camera* a, Camera* b) { return a->depth < b->depth; });
  return LiveInstances<Camera>();
}
void Camera::AtEnable() { LiveInstances<Camera>().push_back(this); }
void Camera::AtDisable() { std::erase(LiveInstances<Camera>(), this); }

Ref<Camera> Camera::Main() {
  for (Camera* camera : LiveInstances<Camera>())
    if (camera->object->tag == "MainCamera") return camera;
  return nullptr;
}

Vector2 Camera::TargetSize() const {
  return target ? Vector2(target->Width(), target->Height()) : Vector2(Screen::Width(), Screen::Height());
}
int Camera::PixelWidth() const { return std::max(1, int(std::lround(viewport.z * TargetSize().x))); }
int Camera::PixelHeight() const { return std::max(1, int(std::lround(viewport.w * TargetSize().y))); }

// Uses position and rotation only, so that the object's scale doesn't distort the view.
Matrix4 Camera::WorldToCamera() const {
  const Ref<Transform> transform = object->Transform();
  return glm::mat4_cast(Inverse(transform->Rotation())) * glm::translate(Matrix4(1), -transform->Position());
}

Matrix4 Camera::Projection() const {
  const float aspectRatio = Aspect();
  const float far = std::max(farPlane, nearPlane + .01f);
  if (orthographic)
    return glm::orthoLH_NO(
        -orthographicSize * aspectRatio, orthographicSize * aspectRatio, -orthographicSize, orthographicSize, nearPlane, far);
  return glm::perspectiveLH_NO(glm::radians(Clamp(fieldOfView, .1f, 179)), aspectRatio, std::max(nearPlane, .001f), far);
}

FrustumPlanes Camera::Planes() const { return PlanesOf(Projection() * WorldToCamera()); }

Vector3 Camera::WorldToViewport(Vector3 position) const {
  const Vector4 viewPosition = WorldToCamera() * Vector4(position, 1), clipPosition = Projection() * viewPosition;
  const float w = std::abs(clipPosition.w) < 1e-6f ? 1e-6f : clipPosition.w;  // points beside the camera would divide by 0
  return {clipPosition.x / w * .5f + .5f, clipPosition.y / w * .5f + .5f, viewPosition.z};
}
Vector3 Camera::WorldToScreen(Vector3 position) const {
  const Vector3 inViewport = WorldToViewport(position);
  const Vector2 size = TargetSize();
  return {(viewport.x + inViewport.x * viewport.z) * size.x, (viewport.y + inViewport.y * viewport.w) * size.y, inViewport.z};
}

// Inverts the projection for a point that is point.z metres in front of the camera. For x and y, only the diagonal and the offset
// of the matrix matter.
Vector3 Camera::ViewportToWorld(Vector3 point) const {
  const Matrix4 projection = Projection();
  const Vector2 clipPosition = Vector2(point) * 2.f - 1.f;
  const Vector2 offset(projection[3]), zoom(projection[0][0], projection[1][1]);
  const float scale = orthographic ? 1 : point.z;
  return Vector3(glm::inverse(WorldToCamera()) * Vector4((clipPosition - offset) / zoom * scale, point.z, 1));
}

Camera::Ray Camera::ScreenRay(Vector2 pixel) const {
  const Vector2 inViewport = (pixel / TargetSize() - Vector2(viewport.x, viewport.y)) / Vector2(viewport.z, viewport.w);
  const Vector3 near = ViewportToWorld({inViewport, nearPlane});
  return {near, Normalized(ViewportToWorld({inViewport, nearPlane + 1}) - near)};
}

void Camera::MeasureVelocity() {
  if (lastFrame == Clock::frame) return;
  const Vector3 position = object->Transform()->Position();
  const bool hasGap = lastFrame != Clock::frame - 1;  // the camera didn't draw in the last frame
  // Measures over the time by which bodies have moved on the screen. While that is 0, the velocity stays, so that streaks keep
  // their length.
  if (hasGap) velocity = Vector3(0);
  else if (ShownDelta() > 0) velocity = (position - lastPosition) / ShownDelta();
  constexpr float maxSpeed = 200;  // m/s; above it, the camera was moved elsewhere
  if (Magnitude(velocity) > maxSpeed) velocity = Vector3(0);
  lastPosition = position;
  lastFrame = Clock::frame;
}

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
