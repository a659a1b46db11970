#pragma once
#include "engine/interface/Canvas.h"

// Base of components that adapt the layout to the orientation of the screen: when they are enabled, and after each rotation. They
// are only needed for values that code changes; for all others, templates can give one value for each orientation.
class UIResponsiveListener : public engine::RectPart {
 public:
  virtual void TriggerResponse(bool isPortrait) = 0;  // applies the layout of that orientation
  void AtEnable() override;
  void AtDisable() override;

 private:
  void AtCanvasResized(bool isRotated);
};
