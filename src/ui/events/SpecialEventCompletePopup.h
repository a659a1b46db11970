#pragma once
#include <any>
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/UIPopupBase.h"

class CarPIBar;
class DynamicHeadline;
class DynamicHeadlineGroup;
class KovraButton;
namespace engine {
class RawImage;
class TextLabel;
}  // namespace engine

namespace UI::Popups {

// Shown at the end of a series: the player keeps the loan car, or returns it and may get a consolation case.
class SpecialEventCompletePopup : public UIPopupBase {
 public:
  // Called by UIPopupManager::Open. argument: a SeriesResult
  void OpenWith(const std::any& argument, ClosedCallback closed) override;
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetUp();  // calls one of the next two
  void SetUpWin();
  void SetUpLoss();
  void ShowCharacter();
  void ShowHeadline(bool isPortrait);
  void OnOrientationChanged(bool isPortrait);
  void OnCustomizeClicked();
  static void ShowPointsSince(int previousPoints);  // level points

  SeriesResult result;
  Row<DCar> car;               // the loan car
  bool opensWorkshop = false;  // the player has chosen to customise the car

  engine::Ref<engine::RawImage> background;
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> carImage;
  engine::Ref<engine::TextLabel> messageLabelTop;
  engine::Ref<engine::TextLabel> messageLabelBot;

  // ---- the headline of two lines
  engine::Ref<DynamicHeadlineGroup> headline;   // animates both lines
  engine::Ref<DynamicHeadline> bottomHeadline;  // animates the second line
  engine::Ref<engine::TextLabel> headlineLabelTop;
  engine::Ref<engine::TextLabel> headlineLabelBot;

  // ---- after a win
  engine::Ref<engine::SceneObject> carDetails;  // contains the next three
  engine::Ref<engine::TextLabel> model;
  engine::Ref<engine::TextLabel> manufacturer;
  engine::Ref<CarPIBar> performanceIndexInfo;
  engine::Ref<engine::SceneObject> winButtons;  // contains the next two
  engine::Ref<KovraButton> customizeButton;
  engine::Ref<KovraButton> nextButton;

  // ---- after a loss
  engine::Ref<engine::SceneObject> case_;  // panel of the consolation case
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<KovraButton> claimButton;  // shown if there is a consolation case
  engine::Ref<KovraButton> okButton;     // shown if there is no consolation case
};

}  // namespace UI::Popups
