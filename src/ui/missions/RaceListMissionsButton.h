#pragma once
#include "profile/server/DServerCall.h"
#include "ui/dialogue/StoryCharacterImage.h"
#include "ui/widgets/KovraButton.h"

class UIPopupBase;

namespace UI::Home {

// The way to the missions on the race tab: who waits there, and how much there is to claim. Until missions are unlocked it says
// what is missing.
class RaceListMissionsButton : public engine::RectPart {
 public:
  void Initialize();                                   // as the profile says
  void OnButtonClicked();

  void AtEnable() override { Initialize(); }
  void Declare(engine::Declaration& d) override;

 private:
  void ShowFloatingLockedMessage();
  void OnMissionsUpdated(Row<DServerCall> item, int error);
  void OnFreeGiftsUpdated(Row<DServerCall> item, int error);
  void OnMissionPopupClosed(engine::Ref<UIPopupBase> popup);
  static int CountClaimable();

  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::SceneObject> padlock, claimCountContainer;
  engine::Ref<engine::TextLabel> claimCountLabel, state;
};

}  // namespace UI::Home
