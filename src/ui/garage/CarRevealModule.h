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

  // ---- the queue of cars to reveal

  // These add a car, unless the queue already contains a car that looks the same.
  static void RegisterRevealCar(Row<DCar> car);  // in the default look of this model
  static void RegisterRevealCar(engine::Shared<UserCarData> car);
  static void RegisterRevealCar(const std::string& carData);  // as written by VehicleDescriptor::Serialize
  static size_t CountCarsToReveal() { return revealCars.size(); }
  static bool HasCarsToReveal() { return CountCarsToReveal() > 0; }

  // ---- called by the screen

  void ShowOn(engine::Ref<CarRevealManager> to);  // reveals the first car on this stage
  void GetRevealCar();                            // reveals the next car of the queue; without one, opens the home screen

  // ---- buttons

  void OnSkipButtonPressed();
  void OnNextButtonPressed();
  void OnCustomizeButtonPressed();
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

  RevealCarData currentRevealCar;
  bool inCarRevealTutorial = false;  // the car is one of a new player's first cars
  bool goToGarage = false;           // set by the customise button: the garage opens next, with this car
  engine::Ref<CarRevealManager> stage;

  // ---- before and during the reveal, in this order
  void TakeNextCar();
  void ShowTexts(Row<DCar> car);
  void LoadMovie(Row<DCar> car);
  void HideUntilRevealed();
  void ShowHeadline();
  void OnCarRevealLights();

  // ---- after the reveal
  void OnCarRevealEnd();
  engine::Routine RevealInfo();  // calls the next three
  void SlideInPanels();
  void ShowButtons();
  void StartConversation();
  Row<DConvoData> GetConversation() const;
  void PlaceConversation(bool isPortrait);
  engine::Ref<engine::RunningRoutine> infoRoutine;  // runs RevealInfo
  engine::Ref<Popups::ConversationPopup> conversationPopup;

  // ---- after the last car
  void GoToNextScreen();
  void GoBack();

  // ---- set by the template: during the reveal
  engine::Ref<engine::CanvasGroup> headlineGroup;
  engine::Ref<engine::TextLabel> headline;
  engine::Ref<KovraButton> skipButton;

  // ---- set by the template: the badge, which appears with the last shot
  engine::Ref<engine::CanvasGroup> badgeGroup;
  engine::Ref<engine::Image> rarityBadge;
  engine::Ref<engine::TextLabel> rarityText;
  engine::Ref<engine::Image> carTypeIcon;
  engine::Ref<engine::TextLabel> carTypeText;

  // ---- set by the template: what appears after the reveal
  engine::Ref<engine::CanvasGroup> infoGroup;  // contains all of it except for the film and the conversation
  engine::Ref<engine::RectTransform> lensFlare;
  engine::Ref<CarInfo> carInfo;
  engine::Ref<CarSpecialEventInfo> onLoanIndicator;
  engine::Ref<engine::TextLabel> carTypeDescription;
  engine::Ref<CarHeroUpgradeInfo> carHeroInfo;            // in place of carTypeDescription
  engine::Ref<engine::SceneObject> movieSeenItContainer;  // the film in which a hero car appears
  engine::Ref<engine::RawImage> movieTitleImage;
  engine::Ref<engine::TextLabel> drivers;            // who drove the car in that film
  engine::Ref<engine::RectTransform> talkPortrait;   // area for a conversation
  engine::Ref<engine::RectTransform> talkLandscape;  // area for a conversation
  engine::Ref<KovraButton> nextButton;
  engine::Ref<KovraButton> customizeButton;
};

}  // namespace UI::Garage
