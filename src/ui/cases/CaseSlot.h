#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

class PendingCase;

ENUM(CaseSlotState, Locked, Unlocking, Available);

// One of the player's slots for cases: empty, or with a case that is locked, unlocking, or ready. SetSlot updates it from the
// profile.
class CaseSlot : public engine::RectPart {
 public:
  engine::Callback<> OnPressed;  // set by the owner
  int Slot() const { return slot; }
  const engine::Shared<PendingCase>& CaseData() const { return caseData; }  // null if the slot is empty
  CaseSlotState State() const { return state; }                             // only valid if there is a case

  void SetSlot(int index);      // from 0
  void SetTimer(bool enabled);  // true: counts the remaining time down; false: shows the total time
  void Flash();
  void EmitParticles(bool emit, float delay = 0);  // false: stops them. delay: s
  void SetInteractable(bool to) { object->Get<KovraButton>()->SetInteractable(to); }
  void ShowTooltip();                                                           // explains how to get cases
  const engine::RectTransform& PictureRect() const { return caseImage->rect; }  // where a new case lands when it flies here
  void OnClicked() { OnPressed(); }

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetSlotState(CaseSlotState to);
  void UpdateAppearance();
  void SetPulsing(bool enabled);
  bool WaitsForFirstCase() const;
  void ShowUnlockHint(bool enabled);
  void ShowLeague(bool visible);
  void OnTimerExpired();
  void OnLanguageChanged() { SetSlot(slot); }
  void ReleaseTexture();

  engine::Ref<engine::SceneObject> emptyContainer;
  // Explains how to get a case. It replaces emptyContainer in the first slot while all slots are empty.
  engine::Ref<engine::SceneObject> firstContainer;
  engine::Ref<engine::SceneObject> filledContainer;
  engine::Ref<engine::SceneObject> timerContainer;
  engine::Ref<engine::SceneObject> clockNeedle;
  engine::Ref<engine::SceneObject> particles;
  engine::Ref<engine::SceneObject> unlockingSheen;
  engine::Ref<engine::SceneObject> lockedSheen;
  engine::Ref<engine::SceneObject> tapToUnlock;
  engine::Ref<engine::Image> coloredBg;
  engine::Ref<engine::Image> whiteFlash;
  engine::Ref<engine::RawImage> caseImage;
  engine::Ref<engine::TextLabel> stateText;
  engine::Ref<engine::TextLabel> openText;
  engine::Ref<engine::TextLabel> leagueText;
  engine::Ref<engine::TextLabel> timerText;

  // The background's colours, set by the template
  engine::Color open{1, 1, 1, 1};      // the case is ready
  engine::Color active{1, 1, 1, 1};    // the case is being unlocked
  engine::Color inactive{1, 1, 1, 1};  // the case is locked

  int slot = 0;
  engine::Shared<PendingCase> caseData;
  CaseSlotState state = CaseSlotState::Locked;
  CountdownTimersManager::Timer timer;
};
