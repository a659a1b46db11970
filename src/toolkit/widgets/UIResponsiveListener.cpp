/*
 * Applies the layout once on enabling, because rotations are not received while the component is
 * disabled, then again whenever the canvas reports a rotation.
 */
#include "toolkit/widgets/UIResponsiveListener.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

void UIResponsiveListener::AtEnable() {
  Canvas::resized.Add<&UIResponsiveListener::AtCanvasResized>(this);
  TriggerResponse(IsPortrait());
}

void UIResponsiveListener::AtDisable() { Canvas::resized.Remove<&UIResponsiveListener::AtCanvasResized>(this); }

void UIResponsiveListener::AtCanvasResized(bool isRotated) {
  // Size changes without a rotation are ignored.
  if (isRotated) TriggerResponse(IsPortrait());
}
