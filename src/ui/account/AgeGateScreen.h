#pragma once
#include "engine/interface/Controls.h"
#include "game/data/DData.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"

class DServerCall;
class UIPopupBase;

namespace UI {

// Asks a new player for their age and their consent to the terms, then signs them in as a guest.
class AgeGateScreen : public UIScreenBase {
 public:
  // s of real time between the player's decision and the sign-in; the screen fades to black meanwhile
  static constexpr float DelayToSendToServerConsent = 1.25f;
  static engine::Static<engine::Ref<AgeGateScreen>> Instance;  // the open screen, for tests; null if there is none

  AgeGateScreen() { screenType = UIScreenType::AgeGate; }
  void SetAge(int newAge) { age = newAge; }  // for tests; doesn't move the slider
  void OnAgeScrollerChanged(float value);    // 0 to 1: an age of 0 to 100
  void OnPressConfirmAge();

  engine::Routine OnScreenOpen() override;
  void AtCreation() override;
  void AtDestruction() override {
    if (Instance.Get() == this) Instance = nullptr;
  }
  void Declare(engine::Declaration& d) override;

 private:
  void ApplySliderValue() { OnAgeScrollerChanged(ageSlider->Value()); }
  void SlideInNextButton();
  void OnPrivacyPopupClosed(engine::Ref<UIPopupBase> popup);
  void ProceedToGame();  // fades to black, then signs in
  void SignInAsGuest();
  void OnGuestLoginSuccess(Row<DServerCall> item, int error);
  void GoToNextScreen();

  // ---- set by the template
  engine::Ref<engine::CanvasGroup> container;
  engine::Ref<engine::Slider> ageSlider;
  engine::Ref<engine::TextLabel> ageText;
  engine::Ref<engine::TextLabel> terms;
  engine::Ref<KovraButton> nextButton;
  bool SkipTutorial = false;  // true: the next screen is Startup instead of UserStart; no template sets this yet

  int age = 0;
  bool hasConsented = false;         // the player has accepted the terms; the game begins in either case
  bool isSliderInitialised = false;  // false until the slider's first change, which makes no sound
};

}  // namespace UI
