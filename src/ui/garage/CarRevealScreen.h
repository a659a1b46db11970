#pragma once
#include <deque>
#include <string>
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

// Reveals the player's new cars one after another, and then leads on: to what the car belongs to, or back.
class CarRevealModule : public UIModule {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  static void RegisterRevealCar(Row<DCar> car);  // in its default look
  static void RegisterRevealCar(engine::Shared<UserCarData> car);
  static void RegisterRevealCar(const std::string& carData);  // as written by VehicleDescriptor::Serialize
  static size_t CountCarsToReveal() { return revealCars.size(); }
  static bool HasCarsToReveal() { return CountCarsToReveal() > 0; }

  void GetRevealCar();  // shows the next one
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
  static void QueueReveal(const RevealCarData& car);
  static engine::Static<std::deque<RevealCarData>> revealCars;

  void OnCarRevealLights();
  void OnCarRevealEnd();
  engine::Routine RevealInfo();
  void GoToNextScreen();
  Row<DConvoData> GetConversation() const;
  void PlaceConversation(bool isPortrait);
  void ShowTexts(Row<DCar> car);
  void ShowMovie(Row<DCar> car);
  void HideUntilRevealed();

  engine::Ref<CarRevealManager> stage;
  engine::Ref<engine::RectTransform> talkPortrait;
  engine::Ref<engine::RectTransform> talkLandscape;
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<KovraButton> nextButton;
  engine::Ref<KovraButton> skipButton;
  engine::Ref<KovraButton> customizeButton;
  engine::Ref<engine::TextLabel> headline;
  engine::Ref<engine::TextLabel> carTypeText;
  engine::Ref<engine::TextLabel> rarityText;
  engine::Ref<engine::TextLabel> carTypeDescription;
  engine::Ref<engine::TextLabel> drivers;
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<engine::CanvasGroup> badgeGroup;
  engine::Ref<engine::CanvasGroup> infoGroup;
  engine::Ref<engine::CanvasGroup> headlineGroup;
  engine::Ref<CarInfo> carInfo;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;
  engine::Ref<CarSpecialEventInfo> onLoanIndicator;
  engine::Ref<engine::SceneObject> movieSeenItContainer;  // for cars from films
  engine::Ref<engine::RawImage> movieTitleImage;
  engine::Ref<Popups::ConversationPopup> conversationPopup;
  RevealCarData currentRevealCar;
  engine::Ref<engine::RunningRoutine> infoRoutine;  // runs RevealInfo
  bool goToGarage = false;                          // the garage opens next
  bool wasInGarage = false;                         // the player came from there, and returns with the button "Next"
  bool inCarRevealTutorial = false;                 // this is one of a new player's first cars
};

// The screen that contains these modules. Loads the stage, and destroys it.
class CarRevealScreen : public UIScreenBase {
 public:
  static void OpenCarReveal(ScreenSwitchOptions options = {});
  static void OpenCarRevealInstant(bool screenHistory);

  void HandleBackButton() override {}
  engine::Routine OnScreenOpen() override;
  engine::Routine OnScreenClose() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  static void OpenCarChallengeReveal();  // for the car that was passed to CarChallengeRevealModule

 private:
  static bool ShowNextIfOpen();                      // false if another screen is open
  static engine::Static<bool> challengeCarAcquired;  // the next opening shows the car that was won in a challenge
  engine::Ref<CarRevealModule> carRevealModule;
  engine::Ref<CarChallengeRevealModule> carChallengeRevealModule;
  engine::Ref<CarRevealManager> CarReveal;
};

}  // namespace UI::Garage
