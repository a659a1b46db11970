#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "game/data/cars/DPart.h"

// A place on the car where a kind of part can be changed, and how the workshop's camera looks at it. Its object lies inside the
// car, and its z axis points to the part.
class GarageCarNode : public engine::Component {
 public:
  DPart::ePartType partType = DPart::ePartType::None;
  // Directions in the workshop's space. The sign fades when the camera looks in another direction than alphaDirection.
  engine::Vector3 alphaDirection{0};       // zero: the sign is visible from everywhere
  engine::Vector3 touchFocusDirection{0};  // from the part to the camera that looks at it
  bool targetOnFocus = true;               // a press on the sign turns the camera about the part
  bool zoomOnFocus = true;                 // a press on the sign returns the camera to its default distance; false: it stays
  bool handleIsUp = true;                  // its sign stands above the part; false: it hangs below

  bool IsVisibleFromEverywhere() const { return alphaDirection == engine::Vector3Zero; }

  // Point on the car's surface at which the sign points, in world space; zero without a car. SetFocusPoint changes it.
  engine::Vector3 focusPoint{0};
  void SetFocusPoint(engine::Vector3 onLeftSide);

  enum class Side { Left, Right };
  // Mirrors point and directions to the side that the camera looks at, since cars are symmetrical.
  void GoToSide(Side to);
  Side CurrentSide() const { return side; }

  void Declare(engine::Declaration& d) override;

 private:
  Side side = Side::Left;
};
