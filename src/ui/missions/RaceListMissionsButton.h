#pragma once
#include "engine/animation/Sequence.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/dialogue/StoryCharacterImage.h"

class DynamicHeadline;
class UIPopupBase;

namespace UI::Home {

class MissionTextManager;

// The button to the missions on the race tab: shows a character with a mission, and how many rewards can be claimed. Until missions
// are unlocked, it shows what is required.
class RaceListMissionsButton : public engine::RectPart {
 public:
  void Initialize();  // reads the profile, and shows the next character
  void RevealName();  // animates the name, but only at the first call
  void OnButtonClicked();
  void OpenBoard();                    // if missions are locked, shows what is required instead
  void PlayUnlockReveal(float delay);  // delay in s; the caller has to lock the input
  void EndReveal();                    // ends the running animation at once

  void AtCreation() override;
  void AtEnable() override { Initialize(); }
  void Declare(engine::Declaration& d) override;

 private:
  void SetLocked(bool isLocked);
  Row<DStoryCharacter> NextCharacter() const;
  void ShowFloatingLockedMessage();
  void OnProfileUpdated();  // the new profile may contain results of a race that reached the server late
  void OnMissionsUpdated(Row<DServerCall> item, int error);
  void OnFreeGiftsUpdated(Row<DServerCall> item, int error);
  void OnMissionPopupClosed(engine::Ref<UIPopupBase> popup);

  engine::Ref<DynamicHeadline> name;
  engine::Ref<StoryCharacterImage> character;
  engine::Ref<engine::Image> padlock;
  engine::Ref<engine::Image> lockedOverlay;
  engine::Ref<engine::TextLabel> padlockLabel;
  engine::Ref<engine::CanvasGroup> promises;  // contains the rotating texts
  engine::Ref<MissionTextManager> rotatingTextManager;
  Row<DStoryCharacter> shownCharacter;
  engine::Ref<engine::Sequence> revealSequence;
  bool isNameRevealed = false;
};

}  // namespace UI::Home
