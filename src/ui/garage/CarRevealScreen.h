#pragma once
#include "toolkit/framework/UIScreenBase.h"
#include "ui/garage/CarRevealModule.h"
#include "ui/unreleased/CarChallengeReveal.h"

namespace UI::Garage {

// The screen for new cars, which CarRevealModule shows one after another on a stage.
class CarRevealScreen : public UIScreenBase {
 public:
  // These reveal the cars registered with CarRevealModule. If the screen is already open, it continues with the next car.
  static void OpenCarReveal(ScreenSwitchOptions options = {});
  static void OpenCarRevealInstant(ScreenSwitchOptions options);  // without a transition, for callers that have faded to black

  void HandleBackButton() override {}  // the player can't leave before the last car
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet

  // Shows a car that was won in a series. The car has to be passed to CarChallengeRevealModule first.
  static void OpenCarChallengeReveal();

 private:
  static bool ShowNextIfOpen();  // shows the next car; false if another screen is open
  engine::Routine LoadStage(const char* name);

  engine::Ref<CarRevealManager> stage;
  engine::Ref<CarRevealModule> carRevealModule;
  engine::Ref<CarChallengeRevealModule> carChallengeRevealModule;
  static engine::Static<bool> challengeCarAcquired;  // set by OpenCarChallengeReveal for the next opening of the screen
};

}  // namespace UI::Garage
