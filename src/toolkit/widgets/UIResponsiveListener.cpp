#include "toolkit/widgets/UIResponsiveListener.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

void UIResponsiveListener::AtEnable() {
  Canvas::Resized.Add<&UIResponsiveListener::AtCanvasResized>(this);
  TriggerResponse(IsPortrait());
}
void UIResponsiveListener::AtDisable() { Canvas::Resized.Remove<&UIResponsiveListener::AtCanvasResized>(this); }
void UIResponsiveListener::AtCanvasResized(bool isRotated) {
  if (isRotated) TriggerResponse(IsPortrait());
}
