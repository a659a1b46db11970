#pragma once
#include "engine/animation/Tween.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/StoryCharacterImage.h"

class DynamicHeadline;
class UIPopupBase;

namespace UI::Home {

class MissionTextManager;

// The way to the missions on the race tab: who waits there, and how much there is to claim. Until missions are unlocked it says
// what is missing.
class RaceListMissionsButton : public engine::RectPart {
 public:
  void Initialize();   // as the profile says
  void UncoverName();  // the first time that it is seen
  void OnButtonClicked();
  void OpenBoard();                    // or tells what is missing
  void PlayUnlockReveal(float delay);  // s; who starts it locks the input
  void EndReveal();                    // at once, if it plays

  void AtCreation() override;
  void AtEnable() override { Initialize(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetLocked(bool isLocked);
  Row<DStoryCharacter> NextCharacter() const;
  void ShowFloatingLockedMessage();
  void OnProfileTold();  // with what a race has done that the server hears of late
  void OnMissionsUpdated(Row<DServerCall> item, int error);
  void OnFreeGiftsUpdated(Row<DServerCall> item, int error);
  void OnMissionPopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<DynamicHeadline> name;
  bool isNameUncovered = false;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::Image> padlock, lockedOverlay;
  engine::Ref<engine::TextLabel> padlockLabel;
  engine::Ref<engine::CanvasGroup> promises;  // its rotating texts
  engine::Ref<MissionTextManager> rotatingTextManager;
  Row<DStoryCharacter> shownCharacter;
  engine::Ref<engine::Sequence> reveal;
};

}  // namespace UI::Home
