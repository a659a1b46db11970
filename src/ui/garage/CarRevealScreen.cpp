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
  if (UIScreenManager::CurrentScreen() != UIScreenType::CarReveal) return false;
  if (const Ref<CarRevealScreen> screen = UIScreenManager::GetScreen(UIScreenType::CarReveal).As<CarRevealScreen>())
    screen->carRevealModule->GetRevealCar();
  return true;
}

void CarRevealScreen::OpenCarReveal(ScreenSwitchOptions options) {
  if (!ShowNextIfOpen()) UIScreenManager::SwitchScreen(UIScreenType::CarReveal, std::move(options));
}

void CarRevealScreen::OpenCarRevealInstant(ScreenSwitchOptions options) {
  if (!ShowNextIfOpen()) UIScreenManager::SwitchScreenInstant(UIScreenType::CarReveal, std::move(options));
}

void CarRevealScreen::OpenCarChallengeReveal() {
  challengeCarAcquired = true;
  UIScreenManager::SwitchScreen(UIScreenType::CarReveal);
}

Routine CarRevealScreen::OnScreenOpen() {
  carRevealModule->SetVisible(false, Transition::Instant);
  carChallengeRevealModule->SetVisible(false, Transition::Instant);
  co_await UIScreenBase::OnScreenOpen();
  const bool isChallenge = challengeCarAcquired;
  challengeCarAcquired = false;
  const auto request = Resources::LoadAsync<CarRevealManager>(
      ResourceDirectory::uiGarageEnviros + (isChallenge ? "CarChallengeAcquiredEnvironment" : "CarRevealEnvironment"));
  co_await request;
  if (!request->Result()) throw std::runtime_error("the scene for new cars can't be loaded");
  stage = request->Result()->object->Copy()->Get<CarRevealManager>();
  UIScreenManager::ActivateBGCamera(false);  // no-op without a camera of its own for the interface, which no template has yet
  if (isChallenge) {
    carChallengeRevealModule->SetVisible(true, Transition::Instant);
    carChallengeRevealModule->ShowOn(stage.As<CarChallengeAcquiredManager>());
  } else {
    carRevealModule->SetVisible(true, Transition::Instant);
    carRevealModule->ShowOn(stage);
  }
}

Routine CarRevealScreen::OnScreenClose() {
  if (stage) stage->object->Destroy();
  UIScreenManager::ActivateBGCamera(true);
  co_await UIScreenBase::OnScreenClose();
}

}  // namespace UI::Garage
