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

int Camera::PixelWidth() const {
  return std::max(1, int(std::lround(viewport.z * float(target ? target->Width() : Screen::Width()))));
}
int Camera::PixelHeight() const {
  return std::max(1, int(std::lround(viewport.w * float(target ? target->Height() : Screen::Height()))));
}

// Uses position and rotation only, so that the object's scale doesn't distort the view.
Matrix4 Camera::WorldToCamera() const {
  const Ref<Transform> transform = object->Transform();
  return glm::mat4_cast(Inverse(transform->Rotation())) * glm::translate(Matrix4(1), -transform->Position());
}

Matrix4 Camera::Projection() const {
  const float aspectRatio = Aspect(), far = std::max(farPlane, nearPlane + .01f);
  if (orthographic)
    return glm::orthoLH_NO(
        -orthographicSize * aspectRatio, orthographicSize * aspectRatio, -orthographicSize, orthographicSize, nearPlane, far);
  return glm::perspectiveLH_NO(glm::radians(Clamp(fieldOfView, .1f, 179)), aspectRatio, std::max(nearPlane, .001f), far);
}

FrustumPlanes Camera::Planes() const { return PlanesOf(Projection() * WorldToCamera()); }

Vector3 Camera::WorldToViewport(Vector3 position) const {
  const Vector4 viewPosition = WorldToCamera() * Vector4(position, 1), clipPosition = Projection() * viewPosition;
  const float w = std::abs(clipPosition.w) < 1e-6f ? 1e-6f : clipPosition.w;
  return {clipPosition.x / w * .5f + .5f, clipPosition.y / w * .5f + .5f, viewPosition.z};
}
Vector3 Camera::WorldToScreen(Vector3 position) const {
  const Vector3 inViewport = WorldToViewport(position);
  const float width = float(target ? target->Width() : Screen::Width());
  const float height = float(target ? target->Height() : Screen::Height());
  return {(viewport.x + inViewport.x * viewport.z) * width, (viewport.y + inViewport.y * viewport.w) * height, inViewport.z};
}

// Inverts the projection for a point that is point.z metres in front of the camera.
Vector3 Camera::ViewportToWorld(Vector3 point) const {
  const Matrix4 projection = Projection();
  const float x = point.x * 2 - 1, y = point.y * 2 - 1, scale = orthographic ? 1 : point.z;
  return Vector3(glm::inverse(WorldToCamera()) *
      Vector4((x - projection[3][0]) / projection[0][0] * scale, (y - projection[3][1]) / projection[1][1] * scale, point.z, 1));
}

Camera::Ray Camera::ScreenRay(Vector2 pixel) const {
  const Vector2 size(target ? target->Width() : Screen::Width(), target ? target->Height() : Screen::Height());
  const Vector2 inViewport = (pixel / size - Vector2(viewport.x, viewport.y)) / Vector2(viewport.z, viewport.w);
  const Vector3 near = ViewportToWorld({inViewport, nearPlane});
  return {near, Normalized(ViewportToWorld({inViewport, nearPlane + 1}) - near)};
}

void Camera::MeasureVelocity() {
  if (lastFrame == Clock::frame) return;
  const Vector3 position = object->Transform()->Position();
  if (lastFrame != Clock::frame - 1) velocity = Vector3(0);
  // The velocity stays while time stands still, so that streaks keep their length.
  else if (ShownDelta() > 0) velocity = (position - lastPosition) / ShownDelta();
  if (Magnitude(velocity) > 200) velocity = Vector3(0);  // it was moved elsewhere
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
