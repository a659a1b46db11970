#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "ui/garage/GarageCarNode.h"

class KovraButton;

// A sign that points at a part of the car, which GarageCarNode describes. A press lists the parts that can replace it.
class CarPartNode : public DataBinderBehaviour<engine::Ref<GarageCarNode>> {
 public:
  engine::Event<engine::Ref<CarPartNode>> Clicked;
  bool IsActivated() const { return HasBoundData(); }
  void SetAlpha(float to);  // 0 hides it
  engine::Vector2 SignSize() const;
  // Sets the positions of the part, and of the centre of its sign above or below, from the lower left corner of the parent.
  void SetPosition(engine::Vector2 partPosition, engine::Vector2 signPosition);

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Ref<GarageCarNode> node) override;

 private:
  void OnClicked();
  void PointDownwards();
  engine::Ref<engine::TextLabel> partTypeText;
  engine::Ref<engine::Image> sign;
  engine::Ref<KovraButton> content;  // the button, which contains text and sign
  // ---- the lines of the handle, from the part to the sign
  engine::Ref<engine::RectTransform> lineVert1;  // from the part to the bend
  engine::Ref<engine::RectTransform> lineHor;    // sideways
  engine::Ref<engine::RectTransform> lineVert2;  // from the bend to the sign

  bool hangsDown = false;  // below its part; a sign always belongs to the same one
};
