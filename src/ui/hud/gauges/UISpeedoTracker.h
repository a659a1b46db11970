#pragma once
#include <optional>
#include "engine/interface/Canvas.h"
#include "ui/hud/HUDStrings.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// The player's speed with an arc around it, at the thumb that steers, for those who like to see where they touch.
class UISpeedoTracker : public engine::RectPart {
 public:
  void UpdateSpeedo(engine::Ref<KovraEngine::DriftCar> car);
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> speedoBar;
  float fillAmountOffset = .455f, overspeedAmount = .1f;  // shares of a full circle: at rest, and below what the speed fills
  engine::Ref<engine::TextLabel> txtSpeed;
  engine::Ref<engine::CanvasGroup> canvasGroupFade;
  engine::Ref<engine::Canvas> canvas;
  std::optional<HUDStrings> allocatedHudStrings;  // with the unit that was set when it was created
  bool wasControlEngaged = false;
};

}  // namespace UI
