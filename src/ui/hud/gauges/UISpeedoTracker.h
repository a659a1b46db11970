#pragma once
#include <optional>
#include "engine/interface/Canvas.h"
#include "ui/hud/HUDStrings.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// Shows the speed, with an arc around it, at the thumb that steers. For players who like to see where they touch.
class UISpeedoTracker : public engine::RectPart {
 public:
  void UpdateSpeedo(engine::Ref<KovraEngine::DriftCar> car);
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> speedoBar;
  // Shares of a full circle. The arc would grow from fillAmountOffset at rest to the whole circle at top speed, but is always
  // shorter by overspeedAmount, which leaves room for higher speeds.
  float fillAmountOffset = .455f, overspeedAmount = .1f;
  engine::Ref<engine::TextLabel> txtSpeed;
  engine::Ref<engine::CanvasGroup> canvasGroupFade;
  engine::Ref<engine::Canvas> canvas;
  std::optional<HUDStrings> allocatedHudStrings;  // with the unit at the time of creation
  bool wasControlEngaged = false;
};

}  // namespace UI
