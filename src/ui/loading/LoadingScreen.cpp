/*
 * Fades a covering screen in and out, one step per frame. SetRaceData chooses the contents before
 * the screen opens, and closing resets them. Opening and closing are coroutines that can overlap:
 * each writes its own phase at the start, and its fade loop ends once the other has changed that
 * phase. So the latest call wins, and the fade turns round at the alpha it has reached.
 */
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
}

void LoadingScreen::AtCreation() {
  UIScreenBase::AtCreation();
  raceModule->SetVisible(false, Transition::Instant);
  canvasGroup->SetAlpha(0);
  loadingContainer->SetActive(true);
}

void LoadingScreen::SetRaceData(Row<DRace> race) {
  if (!race) contents = Contents::Spinner;
  else contents = race->IsTutorialRace() ? Contents::Black : Contents::Race;
  // A null race is passed on too, so that the module doesn't hold on to the previous one.
  raceModule->SetupData(race);
}

void LoadingScreen::ParseHistoryTag(const std::any& tag) {
  // Given a pointer, any_cast returns null for a tag of another type instead of throwing, so such
  // tags are ignored.
  if (const auto* race = std::any_cast<Row<DRace>>(&tag)) SetRaceData(*race);
}

Routine LoadingScreen::OnScreenOpen() {
  phase = Phase::Opening;
  object->SetAsLastSibling();
  const bool isRace = contents == Contents::Race;
  spinnerStandard->object->SetActive(!isRace);
  raceModule->SetVisible(isRace, Transition::Instant);
  backdrop->SetColor(contents == Contents::Black ? UI::Fader::Black : UI::Fader::White);
  // The fade-in continues from the current alpha, since the screen may still be closing. ForceOpenScreen makes it opaque.
  const float alpha = canvasGroup->Alpha();
  ForceOpenScreen();
  canvasGroup->SetAlpha(alpha);
  // Reads and resets the flag in one step, so it hides a single opening.
  if (std::exchange(hideNextLoad.value, false)) {
    OpenInvisibly();
    co_return;
  }
  loadingContainer->SetActive(true);
  // At a FadeSpeed of 2 the fade takes half a second from alpha 0, and a quarter of a second from
  // .5.
  while (phase == Phase::Opening && canvasGroup->Alpha() < 1) {
    canvasGroup->SetAlpha(canvasGroup->Alpha() + Timers::UIDT() * FadeSpeed);
    co_await NextFrame();
  }
  for (float elapsed = 0; elapsed < screenLoadDelayTime; elapsed += Timers::UIDT()) co_await NextFrame();
  // The screen may have begun to close during the delay. Setting Open regardless would end the
  // fade-out halfway and leave the screen standing.
  if (phase == Phase::Opening) phase = Phase::Open;
}

void LoadingScreen::OpenInvisibly() {
  phase = Phase::Open;
  canvasGroup->SetAlpha(0);
  canvasGroup->SetBlocksTouches(false);
  loadingContainer->SetActive(false);
}

Routine LoadingScreen::WaitUntilRead() {
  if (!object->IsActive() || !raceModule->IsVisibleAndNotTransitioning()) co_return;
  for (float elapsed = 0; elapsed < ReadingTime && !Input::IsAnyPressed(); elapsed += Timers::UIDT()) co_await NextFrame();
}

Routine LoadingScreen::OnScreenClose() {
  contents = Contents::Spinner;  // the next opening shows only the spinner, unless SetRaceData is called before
  // Set before the wait for the reader, so that an opening during that wait is noticed below.
  phase = Phase::Closing;
  co_await WaitUntilRead();
  while (phase == Phase::Closing && canvasGroup->Alpha() > 0) {
    canvasGroup->SetAlpha(canvasGroup->Alpha() - Timers::UIDT() * FadeSpeed);
    co_await NextFrame();
  }
  if (phase != Phase::Closing) co_return;  // the screen has been opened again
  phase = Phase::Closed;
  // The rows are removed only now, since they are visible until the fade-out ends.
  raceModule->Clear();
  raceModule->SetVisible(false, Transition::Instant);
  co_await UIScreenBase::OnScreenClose();
}
