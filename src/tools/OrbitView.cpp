/*
 * Turns mouse drags into angles and a zoom distance, which ApplyTo then writes to a pivot and its
 * camera. Update yields to ImGui while that wants the mouse, and rotation wins if both buttons are
 * held.
 */
#include "tools/OrbitView.h"
#include <imgui/imgui.h>
#include "engine/input/Input.h"

using engine::Input, engine::Vector2, engine::Vector3;

bool OrbitView::Update() {
  if (ImGui::GetCurrentContext() && ImGui::GetIO().WantCaptureMouse) return false;
  const bool isRotating = Input::IsMouseHeld(0), isZooming = !isRotating && Input::IsMouseHeld(1);
  if (!isRotating && !isZooming) return false;
  // Starting at the pointer makes the first movement zero, so the view doesn't jump by the way
  // since the last drag.
  if (Input::IsMousePressed(isRotating ? 0 : 1)) lastMousePosition = Input::MousePosition();
  const Vector2 movement = Input::MousePosition() - lastMousePosition;
  lastMousePosition = Input::MousePosition();
  constexpr float zoomStep = .1f, minZoom = 1, maxZoom = 10;  // m
  if (isRotating) angles += Vector3(-movement.y, movement.x, 0) * dragSpeed;
  else zoom = std::clamp(zoom - movement.y * dragSpeed * zoomStep, minZoom, maxZoom);
  return true;
}

void OrbitView::ApplyTo(engine::Transform& pivot, engine::Transform& camera, Vector3 offset) const {
  pivot.SetEulerAngles(angles);
  camera.SetLocalPosition(offset - engine::Vector3Forward * zoom);
}
