#include "core/ExtensionsGizmos.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

using engine::Cross, engine::Distance, engine::Dot, engine::Normalized, engine::Vector3;

namespace Norv::Extensions {

void ExtensionsGizmos::DrawCross(Vector3 pos, float radius) {
  for (Vector3 axis : {engine::Vector3Right, engine::Vector3Up, engine::Vector3Forward})
    Draw(pos - axis * radius, pos + axis * radius, Color);
}

void ExtensionsGizmos::DrawPartialCircle(
    Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color, float angle, float gap) {
  auto point = [&](int step) {
    const float a = angle * float(step) / float(steps) - gap;
    return pos + dirX * (radius * std::cos(a)) + dirY * (radius * std::sin(a));
  };
  Color = color;
  for (int i = 0; i < steps; ++i) Draw(point(i), point(i + 1), color);
}
void ExtensionsGizmos::DrawCircle(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color) {
  DrawPartialCircle(pos, radius, dirY, dirX, steps, color, 2 * engine::Pi, 0);
}
void ExtensionsGizmos::DrawArc(
    Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color, float initialGap) {
  DrawPartialCircle(pos, radius, dirY, dirX, steps, color, engine::Pi, initialGap);
}

// Draws a line to half the head's length before B, the head there, and a bar at the tail.
void ExtensionsGizmos::Arrow(Vector3 A, Vector3 B, engine::Vector2 tip, Vector3 up, engine::Color color, float duration) {
  const Vector3 head = B + Normalized(A - B) * (tip.y / 2);
  const Vector3 direction = Normalized(head - A);
  const Vector3 side = Normalized(Cross(direction, up)) * (tip.x / 2);
  const Vector3 base = head - direction * (tip.y / 2), bar = Normalized(Cross(A - head, engine::Vector3Up)) * (tip.x / 2);
  Draw(A, head, color, duration);
  Draw(head, base + side, color, duration);
  Draw(base + side, base - side, color, duration);
  Draw(base - side, head, color, duration);
  Draw(A + bar, A - bar, color, duration);
}

float ExtensionsGizmos::GetGizmoScale(Vector3 position) {
  engine::Ref<engine::Camera> camera = engine::Camera::Current();
  if (!camera) return 20;
  const engine::Transform& cameraTransform = *camera->object->Transform();
  const float depth = Dot(position - cameraTransform.Position(), cameraTransform.Forward());
  const Vector3 a = camera->WorldToScreen(cameraTransform.Position() + cameraTransform.Rotation() * Vector3(0, 0, depth));
  const Vector3 b = camera->WorldToScreen(cameraTransform.Position() + cameraTransform.Rotation() * Vector3(1, 0, depth));
  return 80 / std::max(Distance(a, b), .0001f);
}

}  // namespace Norv::Extensions
