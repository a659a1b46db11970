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
  const OrientationSettings& settings = IsPortrait() ? m_PortraitSettings : m_LandscapeSettings;

  // On tall phones, such as 9:20, a scale that follows the height would cut off the sides.
  constexpr float maxTallPhoneAspect = .52f;  // width / height
  constexpr float matchWidth = 0;
  const bool isTallPhone = IsPortrait() && Kovra::ScreenDimensions::Current().AspectRatio() < maxTallPhoneAspect;
  const float match = isTallPhone ? matchWidth : settings.ScalerMatchWidthOrHeight;

  // SetScaling expects the size of a portrait screen, and swaps the sides in landscape by itself.
  Vector2 portraitSize = settings.ScalerReferenceResolution;
  if (!IsPortrait()) std::swap(portraitSize.x, portraitSize.y);
  object->Get<Canvas>()->SetScaling(portraitSize, match);
}
