/*
 * Turns the target by the pointer's movement since the last frame: vertical movement around the x
 * axis, horizontal around the y axis.
 */
#include "ui/cases/CaseMouseOrbit.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"

using namespace engine;

REGISTER(CaseMouseOrbit);

void CaseMouseOrbit::EachFrame() {
  const Vector3 pointer(Vector2(Input::MousePosition()), 0);
  const Vector3 movement = pointer - _mouseReference;
  // Updated even when nothing is held, so that a new press doesn't start with a jump.
  _mouseReference = pointer;
  const bool wasRotating = std::exchange(_isRotating, Input::IsMouseHeld());
  // Needs two held frames in a row. A movement of 10 pixels turns the target by 4 degrees.
  if (wasRotating && _isRotating)
    target->SetLocalEulerAngles(target->LocalEulerAngles() - Vector3(movement.y, movement.x, 0) * _sensitivity);
}
