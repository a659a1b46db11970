#include "core/ExtensionsGizmos.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

using engine::Cross, engine::Distance, engine::Dot, engine::Normalized, engine::Vector3;

namespace Norv::Extensions {

using Gizmos = ExtensionsGizmos;

static void Draw(Vector3 from, Vector3 to, engine::Color color, float duration = 0) {
  if (Gizmos::Show) Gizmos::Show({from, to, color, duration});
}

void Gizmos::DrawDebugArrow(Vector3 A, Vector3 B, engine::Vector2 tipWidthLengh, Vector3 up, engine::Color color, float duration) {
  const float halfWidth = tipWidthLengh.x / 2;
  const float headLength = tipWidthLengh.y / 2;  // y is twice the head's length: see the header
  // The tip ends before B by the length of the head, so that the arrow doesn't cover its target.
  const Vector3 tip = B + Normalized(A - B) * headLength;
  const Vector3 direction = Normalized(tip - A);
  const Vector3 base = tip - direction * headLength;
  const Vector3 side = Normalized(Cross(direction, up)) * halfWidth;
  const Vector3 bar = Normalized(Cross(A - tip, engine::Vector3Up)) * halfWidth;  // line across the arrow's tail, always horizontal
  Draw(A, tip, color, duration);
  Draw(tip, base + side, color, duration);
  Draw(base + side, base - side, color, duration);
  Draw(base - side, tip, color, duration);
  Draw(A + bar, A - bar, color, duration);
}

// ---- not called by the game yet

void Gizmos::DrawCross(Vector3 pos, float radius) {
  for (Vector3 axis : {engine::Vector3Right, engine::Vector3Up, engine::Vector3Forward})
    Draw(pos - axis * radius, pos + axis * radius, Gizmos::Color);
}

// Draws an arc of `angle` radians. It begins `gap` radians before dirX, and turns towards dirY.
static void DrawPartialCircle(
    Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color, float angle, float gap) {
  auto point = [&](int step) {
    const float a = angle * float(step) / float(steps) - gap;
    return pos + dirX * (radius * std::cos(a)) + dirY * (radius * std::sin(a));
  };
  Gizmos::Color = color;  // arrows and crosses that follow are drawn in this colour, too
  for (int i = 0; i < steps; ++i) Draw(point(i), point(i + 1), color);
}
void Gizmos::DrawCircle(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color) {
  DrawPartialCircle(pos, radius, dirY, dirX, steps, color, 2 * engine::Pi, 0);
}
void Gizmos::DrawArc(Vector3 pos, float radius, Vector3 dirY, Vector3 dirX, int steps, engine::Color color, float initialGap) {
  DrawPartialCircle(pos, radius, dirY, dirX, steps, color, engine::Pi, initialGap);
}

float Gizmos::GetGizmoScale(Vector3 position) {
  constexpr float pixels = 80;  // length on the screen
  constexpr float scaleWithoutCamera = 20;
  engine::Ref<engine::Camera> camera = engine::Camera::Current();
  if (!camera) return scaleWithoutCamera;
  const engine::Transform& cameraTransform = *camera->object->Transform();
  const float depth = Dot(position - cameraTransform.Position(), cameraTransform.Forward());
  const auto onScreen = [&](float metersToTheRight) {
    return camera->WorldToScreen(cameraTransform.TransformDirection({metersToTheRight, 0, depth}) + cameraTransform.Position());
  };
  const float pixelsPerMeter = Distance(onScreen(0), onScreen(1));
  return pixels / std::max(pixelsPerMeter, .0001f);
}

}  // namespace Norv::Extensions
