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
  const float headLength = tipWidthLengh.y / 2;
  const Vector3 tip = B + Normalized(A - B) * headLength;  // before B, so that the arrow doesn't cover its target
  Draw(A, tip, color, duration);

  // The head: a triangle
  const Vector3 direction = Normalized(tip - A);
  const Vector3 base = tip - direction * headLength;
  const Vector3 side = Normalized(Cross(direction, up)) * halfWidth;
  Draw(tip, base + side, color, duration);
  Draw(base + side, base - side, color, duration);
  Draw(base - side, tip, color, duration);

  // The tail: a horizontal line across the arrow
  const Vector3 tailSide = Normalized(Cross(A - tip, engine::Vector3Up)) * halfWidth;
  Draw(A + tailSide, A - tailSide, color, duration);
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
  const engine::Ref<engine::Camera> camera = engine::Camera::Current();
  if (!camera) return scaleWithoutCamera;

  // Measures a metre on the screen, at the distance of the position, but in the middle of the picture.
  const engine::Transform& view = *camera->object->Transform();
  const float distance = Dot(position - view.Position(), view.Forward());
  const auto onScreen = [&](float metersToTheRight) {
    return camera->WorldToScreen(view.TransformDirection({metersToTheRight, 0, distance}) + view.Position());
  };
  const float pixelsPerMeter = Distance(onScreen(0), onScreen(1));
  return pixels / std::max(pixelsPerMeter, .0001f);
}

}  // namespace Norv::Extensions
