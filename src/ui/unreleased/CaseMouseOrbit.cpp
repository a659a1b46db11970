#include "ui/unreleased/CaseMouseOrbit.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"

using namespace engine;

REGISTER(CaseMouseOrbit);

void CaseMouseOrbit::EachFrame() {
  const Vector2 pointer = Input::MousePosition();
  const Vector2 movement = pointer - _mouseReference;
  _mouseReference = pointer;
  const bool wasRotating = std::exchange(_isRotating, Input::IsMouseHeld());
  if (!wasRotating || !_isRotating) return;           // the first frame only sets the reference
  const Vector3 rotation(movement.y, movement.x, 0);  // up and down turns about x, left and right about y
  target->SetLocalEulerAngles(target->LocalEulerAngles() - rotation * _sensitivity);
}
