#pragma once
#include "toolkit/framework/UIScreenBase.h"
#include "ui/garage/CarRevealModule.h"
#include "ui/unreleased/CarChallengeReveal.h"

namespace UI::Garage {

// The screen for new cars. CarRevealModule shows them one after another. CarChallengeRevealModule is for a car that was won in a
// series, and isn't used by the game yet.
class CarRevealScreen : public UIScreenBase {
 public:
  // Both functions reveal the cars registered with CarRevealModule. If the screen is already open, it shows the next car at once.
  static void OpenCarReveal(ScreenSwitchOptions options = {});
  static void OpenCarRevealInstant(ScreenSwitchOptions options);  // without a transition, for callers that have faded to black

  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static void OpenCarChallengeReveal();  // shows the car that was passed to CarChallengeRevealModule

 private:
  static bool ShowNextIfOpen();                      // shows the next car; false if another screen is open
  static engine::Static<bool> challengeCarAcquired;  // the next opening shows a car that was won in a series
  engine::Ref<CarRevealModule> carRevealModule;
  engine::Ref<CarChallengeRevealModule> carChallengeRevealModule;
  engine::Ref<CarRevealManager> stage;
};

}  // namespace UI::Garage
