#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "game/data/cars/DPart.h"

// A place on the car where the workshop offers a kind of part. A sign points at it; a press on the sign turns the camera to the
// part. The node's object lies inside the car, and its z axis points to the part.
// Directions are in the workshop's space: x points to the car's right, y up, and z to its front.
class GarageCarNode : public engine::Component {
 public:
  enum class Side { Left, Right };

  DPart::ePartType partType = DPart::ePartType::None;

  // ---- the sign
  engine::Vector3 alphaDirection{0};  // from the part to where the camera sees it best; the sign fades as the camera turns away
  bool IsVisibleFromEverywhere() const { return alphaDirection == engine::Vector3Zero; }
  bool handleIsUp = true;  // true: the sign stands above the part; false: it hangs below

  // ---- the camera, after a press on the sign
  engine::Vector3 touchFocusDirection{0};  // from the part to the camera
  bool targetOnFocus = true;               // true: the camera looks towards the part; false: at the whole car
  bool zoomOnFocus = true;                 // true: the camera returns to its default distance; false: it keeps its distance

  // ---- the point on the car's surface at which the sign points, in world space
  engine::Vector3 FocusPoint() const { return focusPoint; }  // zero until a car is shown
  void SetFocusPoint(engine::Vector3 onLeftSide);
  // Cars are symmetrical, so the place moves to the side that the camera sees. Mirrors the point and the directions.
  void GoToSide(Side to);
  Side CurrentSide() const { return side; }

  void Declare(engine::Declaration& d) override;

 private:
  engine::Vector3 focusPoint{0};
  Side side = Side::Left;
};
