#pragma once
#include <deque>
#include "engine/interface/Graphics.h"
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/framework/UIScreenBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarChallengeReveal.h"
#include "ui/garage/CarRevealManager.h"

class CarHeroUpgradeInfo;
class CarInfo;
class CarSpecialEventInfo;
class DConvoData;
namespace UI::Popups {
class ConversationPopup;
}

namespace UI::Garage {

// Shows the cars that the player has got, one after the other, and then leads on: to what the car belongs to, or back.
class CarRevealModule : public UIModule {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  static void RegisterRevealCar(Row<DCar> car);  // in its own look
  static void RegisterRevealCar(engine::Shared<UserCarData> car);
  static void RegisterRevealCar(const std::string& carData);
  static size_t HowManyToReveal() { return revealCars.size(); }
  static bool HasCarsToReveal() { return HowManyToReveal() > 0; }

  void GetRevealCar();  // the next one
  void ShowOn(engine::Ref<CarRevealManager> stage);

  void OnSkipButtonPressed() {
    if (!stage->CarRevealEnded()) HandleNextButton();
  }
  void OnNextButtonPressed() {
    goToGarage = wasInGarage;
    HandleNextButton();
  }
  void OnCustomizeButtonPressed() {
    goToGarage = true;
    HandleNextButton();
  }
  void HandleNextButton() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct RevealCarData {
    Descriptor VehicleDescriptor;
    bool IsSpecialCar = false;  // on loan from an event
    Row<DCar> CarData() const { return VehicleDescriptor.CarData(); }
  };
  static void Queue(const Descriptor& visuals, bool isSpecial);
  static engine::Static<std::deque<RevealCarData>> revealCars;

  void OnCarRevealLights();
  void OnCarRevealEnd();
  engine::Routine RevealInfo();
  void GoToNextScreen();
  Row<DConvoData> Talk() const;
  void PlaceTalk(bool isPortrait);
  void ShowFilm(Row<DCar> car);

  engine::Ref<CarRevealManager> stage;
  engine::Ref<engine::RectTransform> talkPortrait, talkLandscape, lensFlare;
  engine::Ref<KovraButton> nextButton, skipButton, customizeButton;
  engine::Ref<engine::TextLabel> headline, carTypeText, rarityText, carTypeDescription, drivers;
  engine::Ref<engine::Image> carTypeIcon, rarityBadge;
  engine::Ref<engine::CanvasGroup> badgeGroup, infoGroup, headlineGroup;
  engine::Ref<CarInfo> carInfo;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;
  engine::Ref<CarSpecialEventInfo> onLoanIndicator;
  engine::Ref<engine::SceneObject> movieSeenItContainer;  // of a car from a film
  engine::Ref<engine::RawImage> movieTitleImage;
  engine::Ref<Popups::ConversationPopup> conversationPopup;
  RevealCarData currentRevealCar;
  engine::Ref<engine::RunningRoutine> telling;  // about the car
  bool goToGarage = false, wasInGarage = false, inCarRevealTutorial = false;
};

// The screen around it: loads the stage, and lets it go.
class CarRevealScreen : public UIScreenBase {
 public:
  static void OpenCarReveal(bool forceTransition, bool screenHistory);
  static void OpenCarRevealInstant(bool screenHistory);
  static void OpenCarChallengeReveal();  // of the car that CarChallengeRevealModule was given

  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

 private:
  static bool ShowNextHere();                        // false: another screen is open
  static engine::Static<bool> challengeCarAcquired;  // the next opening shows that one
  engine::Ref<CarRevealModule> carRevealModule;
  engine::Ref<CarChallengeRevealModule> carChallengeRevealModule;
  engine::Ref<CarRevealManager> CarReveal;
};

}  // namespace UI::Garage
