#include "game/vehicle/assembly/CosmeticWheel.h"

using engine::Lerp, engine::Vector3, engine::Vector4;

namespace KovraEngine::Vehicles {

float CosmeticWheel::GetRadius(const MainWheels& main, float t) const {
  return fixedRadius ? radius : Lerp(main.frontRadius, main.rearRadius, t) * normalizedRadius;
}

Vector3 CosmeticWheel::GetPosition(const MainWheels& main, Vector3 wheelOffset, float direction, float wheelRadius, float t) const {
  // The first evenly spaced axle is one offset behind the front wheels, the last one is one offset in front of the rear wheels.
  const Vector3 firstPlace = main.front - wheelOffset, lastPlace = main.rear + wheelOffset;
  Vector3 position = fixedPosition ? Lerp(main.front, main.rear, normalizedPosition) : Lerp(firstPlace, lastPlace, t);
  if (grounded) position.y = wheelRadius;
  return position + Vector3(offset.x * direction, offset.y, offset.z);
}

Vector4 CosmeticWheel::GetPositionAndRadius(const MainWheels& main, Vector3 wheelOffset, float direction, float t) const {
  const float wheelRadius = GetRadius(main, t);
  return Vector4(GetPosition(main, wheelOffset, direction, wheelRadius, t), wheelRadius);
}

}  // namespace KovraEngine::Vehicles
