#include "toolkit/widgets/UICanvasController.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/DeviceScreen.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"

using namespace engine;

REGISTER(UICanvasController);

void UICanvasController::OrientationSettings::Declare(Declaration& d) {
  FIELD(ScalerMatchWidthOrHeight);
  FIELD(ScalerReferenceResolution);
}
void UICanvasController::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_PortraitSettings);
  FIELD(m_LandscapeSettings);
}
void UICanvasController::AtCreation() { Canvas::resized.Add<&UICanvasController::AtCanvasResized>(this); }
void UICanvasController::UpdateCanvas() {
  // Width / height. Tall phones, such as 9:20, would cut off the sides, so their width determines the scale.
  constexpr float maxTallPhoneAspect = .52f;
  constexpr float matchWidth = 0;
  const OrientationSettings& settings = IsPortrait() ? m_PortraitSettings : m_LandscapeSettings;
  const bool isTallPhone = IsPortrait() && Kovra::ScreenDimensions::Current().AspectRatio() < maxTallPhoneAspect;
  const Vector2 units = settings.ScalerReferenceResolution;
  // SetScaling expects the portrait size, and swaps the sides in landscape by itself.
  const Vector2 portraitUnits = IsPortrait() ? units : Vector2(units.y, units.x);
  object->Get<Canvas>()->SetScaling(portraitUnits, isTallPhone ? matchWidth : settings.ScalerMatchWidthOrHeight);
}
