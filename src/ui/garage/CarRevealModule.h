#pragma once
#include <deque>
#include <string>
#include "engine/interface/Graphics.h"
#include "game/profile/UserCarData.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/garage/CarRevealManager.h"

class CarHeroUpgradeInfo;
class CarInfo;
class CarSpecialEventInfo;
class DConvoData;
namespace UI::Popups {
class ConversationPopup;
}

namespace UI::Garage {

// Reveals the player's new cars one after another. After the last car, the next screen opens, such as the event that the car is
// from.
class CarRevealModule : public UIModule {
 public:
  using Descriptor = KovraEngine::Vehicles::VehicleDescriptor;
  // Add a car to the queue of cars to reveal, unless it already contains a car that looks the same.
  static void RegisterRevealCar(Row<DCar> car);  // in the default look of this model
  static void RegisterRevealCar(engine::Shared<UserCarData> car);
  static void RegisterRevealCar(const std::string& carData);  // as written by VehicleDescriptor::Serialize
  static size_t CountCarsToReveal() { return revealCars.size(); }
  static bool HasCarsToReveal() { return CountCarsToReveal() > 0; }

  void ShowOn(engine::Ref<CarRevealManager> stage);  // shows the first car
  void GetRevealCar();                               // shows the next car of the queue, which mustn't be empty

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
  void HandleNextButton() override;  // skips the reveal while it runs; afterwards shows the next car, or opens the next screen
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct RevealCarData {
    Descriptor VehicleDescriptor;
    bool IsSpecialCar = false;  // the car is on loan from an event
    Row<DCar> CarData() const { return VehicleDescriptor.CarData(); }
  };
  static void QueueReveal(const RevealCarData& car);
  static engine::Static<std::deque<RevealCarData>> revealCars;

  // ---- in the order in which they are called for each car
  void TakeNextCar();
  void ShowTexts(Row<DCar> car);
  void ShowMovie(Row<DCar> car);
  void HideUntilRevealed();
  void ShowHeadline();
  void OnCarRevealLights();
  void OnCarRevealEnd();
  bool ReturnsToGarage() const;
  engine::Routine RevealInfo();
  void SlideInPanels();
  void ShowButtons();
  Row<DConvoData> GetConversation() const;
  void PlaceConversation(bool isPortrait);
  void GoToNextScreen();
  void GoBack();

  engine::Ref<CarRevealManager> stage;
  engine::Ref<engine::RectTransform> talkPortrait;   // area for a conversation
  engine::Ref<engine::RectTransform> talkLandscape;  // area for a conversation
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<KovraButton> nextButton;
  engine::Ref<KovraButton> skipButton;
  engine::Ref<KovraButton> customizeButton;
  engine::Ref<engine::TextLabel> headline;
  engine::Ref<engine::TextLabel> carTypeText;
  engine::Ref<engine::TextLabel> rarityText;
  engine::Ref<engine::TextLabel> carTypeDescription;
  engine::Ref<engine::TextLabel> drivers;  // who drove the car in its film
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<engine::CanvasGroup> badgeGroup;
  engine::Ref<engine::CanvasGroup> infoGroup;
  engine::Ref<engine::CanvasGroup> headlineGroup;
  engine::Ref<CarInfo> carInfo;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;
  engine::Ref<CarSpecialEventInfo> onLoanIndicator;
  engine::Ref<engine::SceneObject> movieSeenItContainer;  // shows the film in which the car appears
  engine::Ref<engine::RawImage> movieTitleImage;
  engine::Ref<Popups::ConversationPopup> conversationPopup;
  RevealCarData currentRevealCar;
  engine::Ref<engine::RunningRoutine> infoRoutine;  // runs RevealInfo
  bool goToGarage = false;                          // set by the buttons: the garage opens next, with this car
  bool wasInGarage = false;                         // "Continue" leads back to the garage, from which the player came
  bool inCarRevealTutorial = false;                 // the car is one of a new player's first cars
};

}  // namespace UI::Garage
