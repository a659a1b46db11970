/*
 * Projects points of the world onto the screen and adds them to ImGui's background list. Outline
 * and GizmoGrid are built from Line, so that only Line and Label have to deal with a missing
 * camera and with points behind it. ToScreen checks neither and relies on its callers for both.
 */
#include "tools/DebugDraw.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"

using namespace engine;

DebugDraw::DebugDraw() : camera(nullptr) {
  for (const Camera* running : Camera::Running())
    if (!running->target && !running->orthographic) camera = running;  // the last camera is the topmost
}

ImVec2 DebugDraw::ToScreen(Vector3 position) const {
  const Vector3 viewportPosition = camera->WorldToViewport(position);
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  // The viewport's y grows upwards, ImGui's downwards: .25 becomes 750 on a screen 1000 pixels
  // high.
  return {viewportPosition.x * size.x, (1 - viewportPosition.y) * size.y};
}

void DebugDraw::Line(Vector3 from, Vector3 to, ImU32 color, float width) const {
  if (!camera) return;
  const float minDepth = std::max(camera->nearPlane, .1f);
  const float fromDepth = camera->WorldToViewport(from).z;
  const float toDepth = camera->WorldToViewport(to).z;
  const bool startsBehind = fromDepth < minDepth, endsBehind = toDepth < minDepth;  // behind the camera
  if (startsBehind && endsBehind) return;
  // Moves the hidden end along the line to minDepth, as points behind the camera have no usable
  // projection. From depth -1 to 3 with a minDepth of .1, that is 1.1 / 4 = .275 of the way. The
  // divisor can't be 0, since exactly one end lies below minDepth here.
  if (startsBehind) from = Lerp(from, to, (minDepth - fromDepth) / (toDepth - fromDepth));
  if (endsBehind) to = Lerp(to, from, (minDepth - toDepth) / (fromDepth - toDepth));
  ImGui::GetBackgroundDrawList()->AddLine(ToScreen(from), ToScreen(to), color, width);
}

void DebugDraw::Outline(const std::vector<Vector3>& corners, ImU32 color) const {
  // The remainder leads from the last corner back to the first.
  for (size_t i = 0; i < corners.size(); ++i) Line(corners[i], corners[(i + 1) % corners.size()], color);
}

void DebugDraw::Label(Vector3 position, const std::string& text, ImU32 color) const {
  if (!camera) return;
  constexpr float maxDistance = 200;  // m
  const float distance = camera->WorldToViewport(position).z;
  if (distance < camera->nearPlane || distance > maxDistance) return;
  // The text is centered above the position, which marks the middle of its lower edge.
  const ImVec2 size = ImGui::CalcTextSize(text.c_str()), lowerMiddle = ToScreen(position);
  ImGui::GetBackgroundDrawList()->AddText(ImVec2(lowerMiddle.x - size.x / 2, lowerMiddle.y - size.y), color, text.c_str());
}

void GizmoGrid::Draw(const DebugDraw& debugDraw, const Transform& corner) const {
  const Vector3 right = corner.Right() * cellSize.x, forward = corner.Forward() * cellSize.y;
  const Vector3 markHalfWidth = corner.Right() * .05f;
  for (int row = 0; row < rows; ++row)
    for (int column = 0; column < columns; ++column) {
      // With the default cell size, column 2 of row 1 starts at (2, 0, 2) in the corner's own
      // axes.
      const Vector3 start = corner.TransformPoint(Vector3(float(column) * cellSize.x, 0, float(row) * cellSize.y));
      debugDraw.Outline({start, start + right, start + right + forward, start + forward}, color);
      const Vector3 middle = start + (right + forward) / 2.f;
      debugDraw.Line(middle - markHalfWidth, middle + markHalfWidth, color, /*width=*/3);  // a dot in the middle of the cell
    }
}
