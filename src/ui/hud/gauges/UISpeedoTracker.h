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
  // Length of the arc, as a share of a full circle: fillAmountOffset - overspeedAmount at rest, 1 - overspeedAmount at top speed
  float fillAmountOffset = .455f;
  float overspeedAmount = .1f;  // leaves room for speeds above the top speed
  engine::Ref<engine::TextLabel> txtSpeed;
  engine::Ref<engine::CanvasGroup> canvasGroupFade;
  engine::Ref<engine::Canvas> canvas;
  std::optional<HUDStrings> allocatedHudStrings;  // speeds as texts, with the unit that was set when they were created
  bool wasControlEngaged = false;                 // the player dragged to steer in the last frame
};

}  // namespace UI
