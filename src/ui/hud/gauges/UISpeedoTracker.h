#pragma once
#include <optional>
#include "engine/interface/Canvas.h"
#include "ui/hud/HUDStrings.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// Shows the speed, with an arc around it, at the thumb that steers. Visible only while the player drags to steer.
class UISpeedoTracker : public engine::RectPart {
 public:
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateSpeedo(engine::Ref<KovraEngine::DriftCar> car);
  engine::Ref<engine::Image> speedoBar;
  // Shares of a full circle: the arc grows from fillAmountOffset at rest to 1 at top speed, both minus overspeedAmount.
  float fillAmountOffset = .455f;
  float overspeedAmount = .1f;  // leaves room for speeds above the top speed
  engine::Ref<engine::TextLabel> txtSpeed;
  engine::Ref<engine::CanvasGroup> canvasGroupFade;
  engine::Ref<engine::Canvas> canvas;
  std::optional<HUDStrings> allocatedHudStrings;  // speeds as texts, with the unit that was set when they were created
  bool wasControlEngaged = false;
};

}  // namespace UI
