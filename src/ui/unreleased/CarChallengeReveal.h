#pragma once
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIModule.h"
#include "ui/garage/CarRevealManager.h"

class CarInfo;
class SpecialEventInfo;

// Not used by the game yet. In these names, "challenge" means a series of races in which the player can win a car, and "influencer"
// the character who lends that car.
namespace UI::Garage {

// The stage on which a car that was won in a series is revealed, beside the character who lent it. CarChallengeRevealModule adds
// the texts.
class CarChallengeAcquiredManager : public CarRevealManager {
 public:
  engine::Callback<> OnCarChallengeAnimationEvent1;          // called when the headline may appear
  engine::Callback<> OnCarChallengeAnimationEvent2;          // called when all other texts and the buttons may appear
  void SetInfluencer(engine::Ref<engine::Texture> picture);  // the character beside the car
  void AtCreation() override;

 protected:
  engine::Routine Play(bool heroReveal) override;

 private:
  engine::Owned<engine::Material> influencerMaterial;
};

// The texts about a car that was won in a series, and the buttons that lead on, over CarChallengeAcquiredManager.
class CarChallengeRevealModule : public UIModule {
 public:
  // Chooses the car for the next call of ShowOn(). Static, since the car is known before the module exists.
  static void SetCar(engine::Shared<UserCarData> car, engine::Shared<::SpecialEventInfo> event);
  void ShowOn(engine::Ref<CarChallengeAcquiredManager> stage);  // starts the reveal on this stage

  void OnNextButtonPressed();       // opens the race tab
  void OnCustomizeButtonPressed();  // opens the garage with the car
  void Declare(engine::Declaration& d) override;

 private:
  void ShowHeadline();
  void ShowInfo();

  static engine::Static<engine::Shared<UserCarData>> revealCar;
  static engine::Static<engine::Shared<::SpecialEventInfo>> specialEvent;  // the series in which the car was won

  // ---- set by the template
  engine::Ref<engine::CanvasGroup> headline;
  engine::Ref<engine::CanvasGroup> info;  // everything else, with the buttons
  engine::Ref<CarInfo> carInfo;
  engine::Ref<engine::TextLabel> challengeText;  // how many races it took to win the car
};

}  // namespace UI::Garage
