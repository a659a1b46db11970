#pragma once
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "ui/garage/GarageCarNode.h"

class KovraButton;

// A sign that points at a part of the car, which GarageCarNode describes. A press lists the parts that can replace it. The sign is
// connected with its part by a handle of three lines; CarPartNode.cpp has a drawing.
class CarPartNode : public DataBinderBehaviour<engine::Ref<GarageCarNode>> {
 public:
  engine::Event<engine::Ref<CarPartNode>> Clicked;
  bool IsActivated() const { return HasBoundData(); }  // true while the sign belongs to a part
  void SetAlpha(float to);                             // 0 hides it
  engine::Vector2 SignSize() const;
  // signPosition: the centre of the sign. Both positions are in units from the lower left corner of the parent.
  void SetPosition(engine::Vector2 partPosition, engine::Vector2 signPosition);

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Ref<GarageCarNode> node) override;

 private:
  void OnClicked();
  void PointDownwards();
  // lateralDistance: units from the part to the sign, negative to the left. height: from the part to the edge of the sign.
  void DrawHandle(float lateralDistance, float height);

  engine::Ref<engine::TextLabel> partTypeText;
  engine::Ref<engine::Image> sign;   // icon of the part's kind
  engine::Ref<KovraButton> content;  // the button, which contains text and icon

  // ---- the lines of the handle
  engine::Ref<engine::RectTransform> lineVert1;  // starts at the part
  engine::Ref<engine::RectTransform> lineHor;    // connects the vertical lines
  engine::Ref<engine::RectTransform> lineVert2;  // ends at the sign

  bool hangsDown = false;  // the sign is below its part; never reset, since each sign always belongs to the same part
};
