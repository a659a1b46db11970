#include "game/race/effects/SkidLine.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Transform.h"
#include "game/race/cameras/CarCamera.h"
#include "game/race/session/GameEngine.h"

using engine::Vector3;

REGISTER(SkidLine);

static constexpr float maxMarkDistance = 500;  // m from the camera
static constexpr float minStep = .25f;         // m between two points
static constexpr float checkInterval = 1;      // s

void SkidLine::Declare(engine::Declaration& d) {
  Component::Declare(d);
  FIELD(lr);
  FIELD(skidWidth);
}

// Adds a point to the line, which lies flat on the road, with its width perpendicular to the driving direction.
void SkidLine::addPoint(Vector3 point) {
  if (!numPoints()) {
    lr->startWidth = lr->endWidth = skidWidth;
    // The mark begins invisibly, and fades in towards its second point.
    lr->Add({.position = point, .across = engine::Vector3Right, .strength = 0});  // across: direction of its width
    return;
  }
  const Vector3 movement = point - finalPoint();
  if (engine::Magnitude(movement) < minStep) return;
  lr->Add({.position = point, .across = engine::Normalized(engine::Cross(engine::Vector3Up, movement))});
}

void SkidLine::EachFrame() {
  if (!parentCar) return object->Destroy();
  _dCheckTimer += Timers::GameDT();
  if (_dCheckTimer <= checkInterval) return;
  _dCheckTimer = 0;
  engine::Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  if (!race || !race->Camera()) return;
  const Vector3 viewer = engine::PositionOf(*race->Camera());
  const bool isEmpty = numPoints() == 0;  // an empty mark has no position that could be compared
  if (isEmpty || engine::Distance(finalPoint(), viewer) > maxMarkDistance) object->Destroy();
}
