#pragma once
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIModule.h"
#include "ui/garage/CarRevealManager.h"

class CarInfo;
class SpecialEventInfo;

namespace UI::Garage {

// Not used by the game yet. "Challenge" in these names means a series of events; an "influencer" is the character who lends its
// car.

// The stage for a car that was won in a series. The character who lent it stands beside it. CarChallengeRevealModule adds the
// texts.
class CarChallengeAcquiredManager : public CarRevealManager {
 public:
  engine::Callback<> OnCarChallengeAnimationEvent1;          // the headline may appear
  engine::Callback<> OnCarChallengeAnimationEvent2;          // everything else may appear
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
  // Has to be called before the screen opens. Static, since the screen creates the module.
  static void SetCar(engine::Shared<UserCarData> car, engine::Shared<::SpecialEventInfo> event);
  void ShowOn(engine::Ref<CarChallengeAcquiredManager> stage);

  void OnNextButtonPressed();
  void OnCustomizeButtonPressed();
  void Declare(engine::Declaration& d) override;

 private:
  void ShowHeadline();
  void ShowInfo();
  static engine::Static<engine::Shared<UserCarData>> revealCar;
  static engine::Static<engine::Shared<::SpecialEventInfo>> specialEvent;
  engine::Ref<engine::CanvasGroup> headline;
  engine::Ref<engine::CanvasGroup> info;
  engine::Ref<CarInfo> carInfo;
  engine::Ref<engine::TextLabel> challengeText;
};

}  // namespace UI::Garage
