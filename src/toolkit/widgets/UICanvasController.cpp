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
  constexpr float maxNarrowAspect = .52f;  // width / height: tall phones, such as 9:20, always show the whole width
  constexpr float matchWidth = 0;
  const OrientationSettings& settings = IsPortrait() ? m_PortraitSettings : m_LandscapeSettings;
  const bool isNarrow = IsPortrait() && Kovra::ScreenDimensions::Current().AspectRatio() < maxNarrowAspect;
  const Vector2 units = settings.ScalerReferenceResolution;
  const Vector2 portraitUnits = IsPortrait() ? units : Vector2(units.y, units.x);  // SetScaling swaps them in landscape
  object->Get<Canvas>()->SetScaling(portraitUnits, isNarrow ? matchWidth : settings.ScalerMatchWidthOrHeight);
}
