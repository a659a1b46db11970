#include "engine/render/Camera.h"
#include <glm/gtc/matrix_transform.hpp>
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Living.h"
#include "engine/core/Register.h"
#include "engine/core/ShownDelta.h"
#include "engine/core/Transform.h"
#include "engine/window/Screen.h"

namespace engine {

REGISTER(Camera);
REGISTER(Skybox);

const std::vector<Camera*>& Camera::Running() {
  std::stable_sort(Living<Camera>().begin(), Living<Camera>().end(), [](Camera* a, Camera* b) { return a->depth < b->depth; });
  return Living<Camera>();
}
void Camera::AtEnable() { Living<Camera>().push_back(this); }
void Camera::AtDisable() { std::erase(Living<Camera>(), this); }

Ref<Camera> Camera::Main() {
  for (Camera* camera : Living<Camera>())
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
  const Ref<Transform> place = object->Transform();
  return glm::mat4_cast(Inverse(place->Rotation())) * glm::translate(Matrix4(1), -place->Position());
}

Matrix4 Camera::Projection() const {
  const float wide = Aspect(), far = std::max(farPlane, nearPlane + .01f);
  if (orthographic)
    return glm::orthoLH_NO(-orthographicSize * wide, orthographicSize * wide, -orthographicSize, orthographicSize, nearPlane, far);
  return glm::perspectiveLH_NO(glm::radians(Clamp(fieldOfView, .1f, 179)), wide, std::max(nearPlane, .001f), far);
}

FrustumPlanes Camera::Planes() const { return PlanesOf(Projection() * WorldToCamera()); }

Vector3 Camera::WorldToViewport(Vector3 place) const {
  const Vector4 seen = WorldToCamera() * Vector4(place, 1), at = Projection() * seen;
  const float w = std::abs(at.w) < 1e-6f ? 1e-6f : at.w;
  return {at.x / w * .5f + .5f, at.y / w * .5f + .5f, seen.z};
}
Vector3 Camera::WorldToScreen(Vector3 place) const {
  const Vector3 at = WorldToViewport(place);
  const float width = float(target ? target->Width() : Screen::Width());
  const float height = float(target ? target->Height() : Screen::Height());
  return {(viewport.x + at.x * viewport.z) * width, (viewport.y + at.y * viewport.w) * height, at.z};
}

Vector3 Camera::ViewportToWorld(Vector3 place) const {
  const Matrix4 lens = Projection();
  const float x = place.x * 2 - 1, y = place.y * 2 - 1, far = orthographic ? 1 : place.z;
  return Vector3(glm::inverse(WorldToCamera()) *
      Vector4((x - lens[3][0]) / lens[0][0] * far, (y - lens[3][1]) / lens[1][1] * far, place.z, 1));
}

Camera::Ray Camera::ScreenRay(Vector2 pixel) const {
  const Vector2 size(target ? target->Width() : Screen::Width(), target ? target->Height() : Screen::Height());
  const Vector2 at = (pixel / size - Vector2(viewport.x, viewport.y)) / Vector2(viewport.z, viewport.w);
  const Vector3 near = ViewportToWorld({at, nearPlane});
  return {near, Normalized(ViewportToWorld({at, nearPlane + 1}) - near)};
}

void Camera::MeasureVelocity() {
  if (lastFrame == Clock::frame) return;
  const Vector3 place = object->Transform()->Position();
  if (lastFrame != Clock::frame - 1) velocity = Vector3(0);
  // The velocity stays while time stands still, so that streaks keep their length.
  else if (ShownDelta() > 0) velocity = (place - lastPlace) / ShownDelta();
  if (Magnitude(velocity) > 200) velocity = Vector3(0);
  lastPlace = place;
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
