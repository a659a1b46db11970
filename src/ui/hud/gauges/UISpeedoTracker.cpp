/*
 * Moves the gauge to the steering anchor in each frame and sets its text and arc from the player's
 * car. Without a car, or with input that isn't a PlayerCarInput, everything stays as it was.
 * Position and values are also updated while the gauge is invisible; dragging affects only the
 * alpha of canvasGroupFade.
 */
#include "ui/hud/gauges/UISpeedoTracker.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "engine/text/NumberFormat.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"
#include "game/vehicle/physics/PlayerCarInput.h"
#include "game/vehicle/physics/SteeringDriver.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace UI {

REGISTER(UISpeedoTracker);

void UISpeedoTracker::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(speedoBar);
  FIELD(fillAmountOffset);
  FIELD(overspeedAmount);
  FIELD(txtSpeed);
  FIELD(canvasGroupFade);
}

void UISpeedoTracker::AtCreation() {
  canvas = UIScreenManager::IsInstantiated() ? UIScreenManager::Instance()->Canvas() : nullptr;
  if (!canvas) canvas = SceneObject::FindInScenes<Canvas>();  // demos have no screens
  allocatedHudStrings.emplace(
      1000, [unit = UserSettingsData::SpeedUnitName()](int speed) { return FormatNumber(speed, "00") + "<sub>" + unit; });
  // Starts invisible, since a fade-out only follows a drag.
  canvasGroupFade->SetAlpha(0);
}

void UISpeedoTracker::EachFrame() {
  if (const GameEngine::Car car = GameEngine::PlayerCar()) UpdateSpeedo(car);
}

void UISpeedoTracker::UpdateSpeedo(Ref<KovraEngine::DriftCar> car) {
  const Ref<KovraEngine::PlayerCarInput> input = car->CInput().As<KovraEngine::PlayerCarInput>();
  if (!input) return;
  const KovraEngine::SteeringDriver& steering = *input->SteeringDriver();
  // Converts screen pixels to canvas units: at a scale factor of 2, 600 pixels become 300 units.
  rect.SetAnchoredPosition(steering.ScreenAnchorPosition() / canvas->ScaleFactor());
  txtSpeed->SetText(allocatedHudStrings->Get(int(car->GetLocalizedVisualSpeed())));
  // The lower limit prevents a division by zero if the top speed is 0.
  const float speedFraction = car->Handling()->VelocityMagnitude() / std::max(car->GetTopSpeed(), .001f);
  const float growth = speedFraction * speedFraction;  // squared, so that the arc moves most at high speeds
  // With the default values the arc is .355 at rest, about .49 at half the top speed and .9 at top
  // speed. Unclamped, it grows beyond that and is full at about 1.09 times the top speed.
  speedoBar->SetFillAmount(LerpUnclamped(fillAmountOffset, 1.f, growth) - overspeedAmount);  // see fillAmountOffset in the header

  // Taps and keys have no touch position to follow.
  const bool isEngaged =
      steering.IsControlEngaged() && input->SteeringControl() == KovraEngine::eSteeringType::Drag && !Input::Touches().empty();
  if (isEngaged) {
    // A fade left over from the last release would lower the alpha again.
    Tween::KillAll(canvasGroupFade);
    canvasGroupFade->SetAlpha(1);
  } else if (wasControlEngaged) {
    // Runs only in the first frame after a drag; otherwise each frame would add another fade. The
    // gauge is gone .8 s after the release.
    Tween::Fade(canvasGroupFade, 0, .6f)->SetDelay(.2f);
  }
  wasControlEngaged = isEngaged;
}

}  // namespace UI
