#include "game/race/cameras/NarrowScreenView.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/render/Camera.h"
#include "toolkit/framework/DeviceScreen.h"

namespace KovraEngine {

REGISTER(MinViewWidth);

// Half the width or height in m that a camera with this field of view (degrees) shows at a distance of 1 m, and the reverse.
static float HalfExtent(float fieldOfView) { return std::tan(fieldOfView / 2 * engine::Deg2Rad); }
static float FieldOfViewFor(float halfExtent) { return 2 * std::atan(halfExtent) * engine::Rad2Deg; }

float NarrowScreenFieldOfView(float fieldOfView, float aspect, float referenceAspect) {
  return FieldOfViewFor(HalfExtent(fieldOfView) * std::max(1.f, referenceAspect / aspect));
}
float UprightScreenFieldOfView(float fieldOfView, float referenceAspect) {
  const Kovra::ScreenDimensions screen = Kovra::ScreenDimensions::Current();
  return screen.IsPortrait() ? NarrowScreenFieldOfView(fieldOfView, screen.AspectRatio(), referenceAspect) : fieldOfView;
}
float RollingStartFieldOfView(float fieldOfView) {
  constexpr float referenceAspect = .8f;  // chosen so that an upright picture shows the whole car
  return UprightScreenFieldOfView(fieldOfView, referenceAspect);
}

void MinViewWidth::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(angle);
}
void MinViewWidth::AtCreation() { wideFieldOfView = object->Get<engine::Camera>()->fieldOfView; }
void MinViewWidth::EachFrame() {
  engine::Camera& camera = *object->Get<engine::Camera>();
  const float minHalfHeight = HalfExtent(angle) / camera.Aspect();
  camera.fieldOfView = std::max(wideFieldOfView, FieldOfViewFor(minHalfHeight));
}

}  // namespace KovraEngine
