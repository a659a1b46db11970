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
  void OnCustomizeClicked();
  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetUp();
  void SetUpWin();
  void SetUpLoss();
  void ShowHeadline(bool isPortrait);
  void OnOrientationChanged(bool isPortrait);

  SeriesResult result;
  Row<DCar> car;
  bool opensWorkshop = false;                       // the player has chosen to customise the car
  engine::Ref<engine::TextLabel> headlineLabelTop;  // texts of the headline's two lines
  engine::Ref<engine::TextLabel> headlineLabelBot;
  engine::Ref<engine::TextLabel> messageLabelTop;
  engine::Ref<engine::TextLabel> messageLabelBot;
  engine::Ref<engine::TextLabel> model;
  engine::Ref<engine::TextLabel> manufacturer;
  engine::Ref<DynamicHeadlineGroup> headline;   // animates both lines
  engine::Ref<DynamicHeadline> bottomHeadline;  // animates the second line
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::RawImage> character;
  engine::Ref<engine::RawImage> carImage;
  engine::Ref<engine::RawImage> background;
  engine::Ref<KovraButton> claimButton;         // after a loss with a consolation case
  engine::Ref<KovraButton> okButton;            // after a loss without one
  engine::Ref<engine::SceneObject> winButtons;  // after a win; contains the next two
  engine::Ref<KovraButton> customizeButton;
  engine::Ref<KovraButton> nextButton;
  engine::Ref<engine::SceneObject> carDetails;
  engine::Ref<engine::SceneObject> case_;  // panel of the consolation case
  engine::Ref<CarPIBar> performanceIndexInfo;
};

}  // namespace UI::Popups
