/*
 * Draws lines, closed outlines and words at places in the world by projecting them with one camera
 * onto ImGui's background draw list. GizmoGrid::Draw and Ring break their shapes into calls of
 * Line, which cuts a line at the near plane before ToScreen projects its ends. Without a camera,
 * Line and Word return before they reach ToScreen, which needs one.
 */
#include "tools/Guides.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

using namespace engine;

Guides::Guides() : camera(nullptr) {
  for (const Camera* running : Camera::Running())
    if (!running->target && !running->orthographic) camera = running;
}

ImVec2 Guides::ToScreen(Vector3 place) const {
  const Vector3 at = camera->WorldToViewport(place);
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  // Viewport y grows upwards but ImGui's downwards, so it is flipped: .25 on a display 1000 pixels
  // high becomes 750.
  return {at.x * size.x, (1 - at.y) * size.y};
}

void Guides::Line(Vector3 from, Vector3 to, ImU32 colour, float width) const {
  if (!camera) return;
  const float nearest = std::max(camera->nearPlane, .1f);
  const float first = camera->WorldToViewport(from).z;
  const float last = camera->WorldToViewport(to).z;
  if (first < nearest && last < nearest) return;
  // At most one of the two cuts runs, since two ends that are too near have returned above, so the
  // divisor isn't 0. With nearest .1, first -1.9 and last 2.1, from moves by 2 / 4, half of the
  // way.
  if (first < nearest) from = Lerp(from, to, (nearest - first) / (last - first));  // clips the part behind the camera
  if (last < nearest) to = Lerp(to, from, (nearest - last) / (first - last));
  ImGui::GetBackgroundDrawList()->AddLine(ToScreen(from), ToScreen(to), colour, width);
}

void Guides::Ring(const std::vector<Vector3>& corners, ImU32 colour) const {
  for (size_t i = 0; i < corners.size(); ++i) Line(corners[i], corners[(i + 1) % corners.size()], colour);
}

void Guides::Word(Vector3 at, const std::string& text, ImU32 colour) const {
  constexpr float farthest = 200;  // m
  const float distance = camera ? camera->WorldToViewport(at).z : 0;
  if (distance < (camera ? camera->nearPlane : 1) || distance > farthest) return;
  const ImVec2 size = ImGui::CalcTextSize(text.c_str()), middle = ToScreen(at);
  ImGui::GetBackgroundDrawList()->AddText(ImVec2(middle.x - size.x / 2, middle.y - size.y), colour, text.c_str());
}

void GizmoGrid::Draw(const Guides& guides, const Transform& corner) const {
  const Vector3 right = corner.Right() * cellSize.x, forward = corner.Forward() * cellSize.y;
  for (int r = 0; r < rows; ++r)
    for (int c = 0; c < columns; ++c) {
      const Vector3 a = corner.TransformPoint(Vector3(float(c) * cellSize.x, 0, float(r) * cellSize.y));
      guides.Ring({a, a + right, a + right + forward, a + forward}, color);
      const Vector3 middle = a + (right + forward) / 2.f;
      guides.Line(middle - corner.Right() * .05f, middle + corner.Right() * .05f, color, 3);
    }
}
