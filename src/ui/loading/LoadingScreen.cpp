#include "ui/loading/LoadingScreen.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "toolkit/framework/Fader.h"

using namespace engine;

REGISTER(LoadingScreen);

Static<bool> LoadingScreen::hideNextLoad;

void LoadingScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(loadingContainer);
  FIELD(backdrop);
  FIELD(raceModule);
  FIELD(spinnerStandard);
  FIELD(screenLoadDelayTime);
}

void LoadingScreen::AtCreation() {
  UIScreenBase::AtCreation();
  raceModule->SetVisible(false, Transition::Instant);
  canvasGroup->SetAlpha(0);
  loadingContainer->SetActive(true);
}

void LoadingScreen::SetRaceData(Row<DRace> race) {
  isTutorial = race && race->IsTutorialRace();
  isRace = race && !isTutorial;
  raceModule->SetupData(race);
}
void LoadingScreen::ParseHistoryTag(const std::any& tag) {
  if (const auto* race = std::any_cast<Row<DRace>>(&tag)) SetRaceData(*race);
}

Routine LoadingScreen::OnScreenOpen() {
  isActive = true;
  object->SetAsLastSibling();
  spinnerStandard->object->SetActive(!isRace);
  backdrop->SetColor(isTutorial ? UI::Fader::Black : UI::Fader::White);
  if (isRace) raceModule->SetVisible(true, Transition::Instant);
  const float alpha = canvasGroup->Alpha();
  ForceOpenScreen();
  canvasGroup->SetAlpha(alpha);  // the fade-in continues from the current alpha
  opening = true;
  if (hideNextLoad.value) {
    hideNextLoad.value = false;
    isTransitioning = false;
    canvasGroup->SetAlpha(0);
    canvasGroup->SetBlocksTouches(false);
    loadingContainer->SetActive(false);
    co_return;
  }
  isTransitioning = true;
  loadingContainer->SetActive(true);
  while (opening && canvasGroup->Alpha() < 1) {
    canvasGroup->SetAlpha(canvasGroup->Alpha() + Timers::UIDT() * FadeSpeed);
    co_await NextFrame();
  }
  for (float elapsed = 0; elapsed < screenLoadDelayTime; elapsed += Timers::UIDT()) co_await NextFrame();
  isTransitioning = false;
}

Routine LoadingScreen::WaitUntilRead() {
  if (!object->IsActive() || !raceModule->IsVisibleAndNotTransitioning()) co_return;
  for (float elapsed = 0; elapsed < ReadingTime && !Input::IsAnyPressed(); elapsed += Timers::UIDT()) co_await NextFrame();
}

Routine LoadingScreen::OnScreenClose() {
  isRace = isTutorial = opening = false;
  isTransitioning = true;
  co_await WaitUntilRead();
  while (!opening && canvasGroup->Alpha() > 0) {  // the screen may be opened again meanwhile
    canvasGroup->SetAlpha(canvasGroup->Alpha() - Timers::UIDT() * FadeSpeed);
    co_await NextFrame();
  }
  raceModule->Clear();
  isTransitioning = false;
  co_await UIScreenBase::OnScreenClose();
  isActive = false;
  if (raceModule->IsOpen()) raceModule->SetVisible(false, Transition::Instant);
}
