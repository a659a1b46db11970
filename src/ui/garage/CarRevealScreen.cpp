/*
 * Opens the screen for new cars and prepares its stage. A static flag, set before the switch,
 * tells OnScreenOpen which of two modules to use. The matching stage is loaded first, and only
 * then does the module become visible and start on it. The stage lasts until the screen closes.
 */
#include "ui/garage/CarRevealScreen.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "toolkit/assets/ResourceDirectory.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

namespace UI::Garage {

REGISTER(CarRevealScreen);

Static<bool> CarRevealScreen::challengeCarAcquired;

void CarRevealScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(carRevealModule);
  FIELD(carChallengeRevealModule);
}

bool CarRevealScreen::ShowNextIfOpen() {
  const auto screen = UIScreenManager::GetCurrentScreenInstance<CarRevealScreen>();
  if (!screen) return false;  // another screen is open
  screen->carRevealModule->GetRevealCar();
  return true;
}

void CarRevealScreen::OpenCarReveal(ScreenSwitchOptions options) {
  // The options only count for a real switch; if the screen is already open, they are dropped.
  if (!ShowNextIfOpen()) UIScreenManager::SwitchScreen(UIScreenType::CarReveal, std::move(options));
}

void CarRevealScreen::OpenCarRevealInstant(ScreenSwitchOptions options) {
  if (!ShowNextIfOpen()) UIScreenManager::SwitchScreenInstant(UIScreenType::CarReveal, std::move(options));
}

Routine CarRevealScreen::OnScreenOpen() {
  carRevealModule->SetVisible(false, Transition::Instant);
  carChallengeRevealModule->SetVisible(false, Transition::Instant);
  co_await UIScreenBase::OnScreenOpen();

  const bool isChallenge = challengeCarAcquired;
  // Cleared before the loading starts, so even if LoadStage throws, the next opening shows
  // ordinary cars again.
  challengeCarAcquired = false;
  if (isChallenge) {
    co_await LoadStage("CarChallengeAcquiredEnvironment");
    carChallengeRevealModule->SetVisible(true, Transition::Instant);
    carChallengeRevealModule->ShowOn(stage.As<CarChallengeAcquiredManager>());
  } else {
    co_await LoadStage("CarRevealEnvironment");
    carRevealModule->SetVisible(true, Transition::Instant);
    carRevealModule->ShowOn(stage);
  }
}

Routine CarRevealScreen::LoadStage(const char* name) {
  const auto request = Resources::LoadAsync<CarRevealManager>(ResourceDirectory::uiGarageEnviros + name);
  co_await request;
  if (!request->Result()) throw std::runtime_error(std::string("The stage for new cars can't be loaded: ") + name);
  // The loaded object serves as a template: the screen owns this copy and destroys it in
  // OnScreenClose.
  stage = request->Result()->object->Copy()->Get<CarRevealManager>();
}

Routine CarRevealScreen::OnScreenClose() {
  if (stage) stage->object->Destroy();
  co_await UIScreenBase::OnScreenClose();
}

// ---- not called by the game yet

void CarRevealScreen::OpenCarChallengeReveal() {
  // Has to precede the switch, since OnScreenOpen reads the flag.
  challengeCarAcquired = true;
  UIScreenManager::SwitchScreen(UIScreenType::CarReveal);
}

}  // namespace UI::Garage
