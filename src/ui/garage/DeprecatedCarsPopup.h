#pragma once
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"

class DeprecatedCarsData;
class DynamicHeadlineGroup;
class KovraButton;

// Lists the player's cars that were withdrawn from the game ("deprecated" in names), the refund for them, and the case granted as
// compensation.
class DeprecatedCarsPopup : public UIPopupBase {
 public:
  static engine::Ref<DeprecatedCarsPopup> ShowDeprecatedCarsPopup(ClosedCallback popupClosedCallback);
  void Claim();  // fetches the case; called by the popup's button

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialize(ClosedCallback popupClosedCallback);
  void ListCars();
  void TriggerResponse(bool isPortrait);  // called after the device was rotated
  void OnDeprecatedCarsClaimed(Row<DServerCall> item, int error);

  // ---- set by the template
  engine::Ref<KovraButton> _claimButton;
  engine::Ref<engine::TextLabel> _messageLabelTop;
  engine::Ref<engine::TextLabel> _messageLabelMid;
  engine::Ref<engine::TextLabel> _carLabelToClone;  // a line of the list of cars
  engine::Ref<engine::TextLabel> _headlineLabelTop;
  engine::Ref<engine::TextLabel> _headlineLabelBot;
  engine::Ref<DynamicHeadlineGroup> _headline;
  engine::Ref<engine::RawImage> _caseImage;
  engine::Ref<engine::RawImage> _background;

  engine::Shared<DeprecatedCarsData> _deprecatedCarsData;
};
