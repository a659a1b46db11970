#pragma once
#include "engine/interface/RectTransform.h"

// Enlarges its content on screens that are higher than the content's design, so that a row of cards leaves no empty bands above and
// below it on a tablet.
class ZoomToHeight : public engine::RectPart {
 public:
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  float height = 0;            // height in units for which the content was designed; 0 disables the zoom
  float maxZoom = 1.4f;        // "most" in templates
  engine::Placement original;  // as set by the template
  engine::Placement zoomed;    // as set by this component
};
