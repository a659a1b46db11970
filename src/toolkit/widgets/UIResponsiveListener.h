#pragma once
#include "engine/interface/Canvas.h"

// Base of components that change a part of the layout when the device is rotated, while they are enabled. Most layouts don't need
// one: templates can give each value once for portrait and once for landscape. These components are for values that code changes,
// too.
class UIResponsiveListener : public engine::RectPart {
 public:
  virtual void TriggerResponse(bool isPortrait) = 0;  // applies the layout of that orientation
  void AtEnable() override;
  void AtDisable() override;

 private:
  void AtCanvasResized(bool isRotated);
};
