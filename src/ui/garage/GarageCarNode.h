#pragma once
#include "engine/core/Maths.h"
#include "engine/core/Scene.h"
#include "game/data/cars/DPart.h"

// A place on the car where a kind of part can be changed, and how the workshop's camera looks at it. Its object stands within the
// car and looks along z to where the part is.
class GarageCarNode : public engine::Component {
 public:
  DPart::ePartType partType = DPart::ePartType::None;
  engine::Vector3 alphaDirection{0};              // from where its sign is seen best; zero: from everywhere
  engine::Vector3 touchFocusDirection{0};         // from the part to the camera that looks at it
  bool targetOnFocus = true, zoomOnFocus = true;  // the camera turns about the part; comes back to its usual distance
  bool handleIsUp = true;                         // of its sign

  engine::Vector3 focusPoint{0};  // on the car's surface, in the world; found for each car, on its left

  // Cars are alike on both sides: place and directions go over to the one that is looked at.
  void GoToSide(bool right);

  void Declare(engine::Declaration& d) override;

 private:
  bool isOnRight = false;
};
