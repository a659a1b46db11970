/*
 * Takes a new player from the age slider through a privacy popup to a guest account and the next
 * screen. The slider sets the age, which decides whether the Next button is visible and which
 * popup opens. Closing the popup stores the consent and starts ProceedToGame, which signs in after
 * a delay. Age and consent stay in the screen's fields until then, and a failed sign-in returns to
 * ProceedToGame with the same values.
 */
#include "ui/account/AgeGateScreen.h"
#include "engine/core/Register.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/boot/Splash.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/services/AnalyticsUtilities.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/PrivacyPopups.h"
#include "ui/home/Header.h"

using namespace engine;

namespace UI {

REGISTER(AgeGateScreen);

Static<Ref<AgeGateScreen>> AgeGateScreen::Instance;

void AgeGateScreen::Declare(Declaration& d) {
  UIScreenBase::Declare(d);
  FIELD(container);
  FIELD(ageSlider);
  FIELD(ageText);
  FIELD(terms);
  FIELD(nextButton);
  FIELD(SkipTutorial);
}

void AgeGateScreen::AtCreation() {
  ageSlider->onChange.Add<&AgeGateScreen::ApplySliderValue>(this);
  nextButton->onClick.Add<&AgeGateScreen::OnPressConfirmAge>(this);
  auto& links = Data_Common::ExternalLinks();
  Popups::SetUpLinks(terms, {links.Legal_Terms(), links.Legal_Privacy()});
  // The first screen keeps the entry if a second one is created, and AtDestruction only clears it
  // for the screen that holds it.
  if (!Instance) Instance = this;
  UIScreenBase::AtCreation();
}

Routine AgeGateScreen::OnScreenOpen() {
  Splash::MarkAsReadyToClose();
  KovraAudio::AudioManager::PlayArrivalMusic();
  // OnPressConfirmAge fades the container out and locks the slider, so both are restored here for
  // another opening.
  container->SetAlpha(1);
  ageSlider->SetValue(0);
  ageSlider->SetInteractable(true);
  nextButton->object->SetActive(false);
  co_await UIScreenBase::OnScreenOpen();
}

void AgeGateScreen::OnAgeScrollerChanged(float value) {
  constexpr float roundingTolerance = 1e-4f;  // .29f * 100 is less than 29
  // The conversion rounds down: .299 gives 29, and values below about .01 give 0, which keeps the
  // button hidden.
  const int previousAge = std::exchange(age, int(value * 100 + roundingTolerance));
  ageText->SetText(std::to_string(age));

  // The button only slides in when it was hidden, so going from 20 to 21 doesn't restart the
  // animation.
  if (age == 0) nextButton->object->SetActive(false);
  else if (!nextButton->object->IsSwitchedOn()) SlideInNextButton();

  // The first change is silent, since the slider only jumps to the finger.
  if (isSliderInitialised && age != previousAge) Data_Audio::sounds().UIAgeEntryTicker()->Play();
  isSliderInitialised = true;
}

void AgeGateScreen::SlideInNextButton() {
  nextButton->object->SetActive(true);
  const float x = nextButton->rect.AnchoredPosition().x;
  Tween::CompleteAndKillAll(&nextButton->rect);
  // From() makes the given position the start, and the button moves back to its place: with a
  // width of 200 and a place at -20, it slides from 180 to -20. An earlier slide is completed
  // first, so that this place isn't taken from the middle of it.
  Tween::AnchorMoveX(&nextButton->rect, x + nextButton->rect.Width(), .33f)->SetEase(Ease::OutSine)->From();
}

void AgeGateScreen::OnPressConfirmAge() {
  // Locked first, so that the age can't change any more while a popup is open. Only the invalid
  // age unlocks it again.
  ageSlider->SetInteractable(false);
  if (age == 0) {  // only if other code calls this, since the button is hidden at age 0
    Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Age_InvalidAge(), To(this, [this](Ref<UIPopupBase>) {
      if (!IsDestroyed()) ageSlider->SetInteractable(true);
    }));
    return;
  }

  // A player of exactly ConsentingAge counts as an adult.
  const bool isMinor = age < UserData::ConsentingAge;
  Analytics::Utilities::AGE = age;
  Data_Common::Tracking().Event_GDPR_AgeGate()->LogEvent({.label = {isMinor ? "minor" : "adult"}});

  const auto onClosed = To<&AgeGateScreen::OnPrivacyPopupClosed>(this);
  if (isMinor) Popups::PrivacyUnderagePopup::ShowPrivacyUnderagePopup(onClosed);
  else Popups::PrivacyTermsPopup::ShowPrivacyTermsPopup(onClosed);
  Tween::Fade(container, 0, 1);
}

// The game begins whether the player has accepted the terms or declined.
void AgeGateScreen::OnPrivacyPopupClosed(Ref<UIPopupBase> popup) {
  // The popup can outlive the screen, whose fields must not be used after that.
  if (IsDestroyed()) return;
  const auto termsPopup = popup.As<Popups::PrivacyTermsPopup>();
  // Consent needs a confirmed PrivacyTermsPopup. If the cast gives null, as for another kind of
  // popup, it counts as declined.
  hasConsented = termsPopup && termsPopup->hasConfirmed();
  ProceedToGame();
}

// Also the way back in after a failed sign-in, so each new try repeats the fade, the spinner and
// the delay.
void AgeGateScreen::ProceedToGame() {
  nextButton->SetInteractable(false);
  Fader::FadeToBlack(.25f);
  Spinner::ShowInstantly();
  Tween::Delay(DelayToSendToServerConsent, To<&AgeGateScreen::SignInAsGuest>(this))->SetUnscaled();
}

void AgeGateScreen::SignInAsGuest() {
  Storage::User().LoginGuest(To<&AgeGateScreen::OnGuestLoginSuccess>(this), {.age = age, .didConsentToGDPR = hasConsented});
}

void AgeGateScreen::OnGuestLoginSuccess(Row<DServerCall> item, int error) {
  if (error == ErrorCode::SUCCESS) GoToNextScreen();
  else ShowUnhandledError(item.Get(), error, {.callback = To<&AgeGateScreen::ProceedToGame>(this)});  // tries again
}

void AgeGateScreen::GoToNextScreen() {
  // Within this screen, these systems start only here, after the player's decision and a
  // successful sign-in.
  Main::InitAnalyticsAndDebuggingSystems();
  Spinner::Hide();
  Header::Reset();
  UIScreenManager::SwitchScreen(
      SkipTutorial ? UIScreenType::Startup : UIScreenType::UserStart, {.forceIfTransitioning = true, .recordScreenHistory = false});
}

}  // namespace UI
