#pragma once
#include "engine/animation/Tween.h"
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/KovraButton.h"

class PendingCase;

ENUM(CaseSlotState, Locked, Unlocking, Available);

// Shows one of the player's slots for cases: empty, or with a case that is locked, unlocking, or available.
class CaseSlot : public engine::RectPart {
 public:
  void SetSlot(int index);       // from 0. Has to be called again after each change of the player's slots.
  engine::Callback<> OnPressed;  // set by the owner
  void OnClicked() { OnPressed(); }
  int Slot() const { return slot; }
  const engine::Shared<PendingCase>& CaseData() const { return caseData; }  // null if the slot is empty
  CaseSlotState State() const { return state; }                             // only valid if there is a case

  void SetTimer(bool enabled);  // true: counts the remaining time down; false: shows the total time
  void Flash();
  void EmitParticles(bool emit, float delay = 0);                               // false: stops them. delay: s
  void ShowTooltip();                                                           // explains how to get cases
  const engine::RectTransform& PictureRect() const { return caseImage->rect; }  // where a new case lands when it flies here

  void AtCreation() override;
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetInteractable(bool to) { object->Get<KovraButton>()->SetInteractable(to); }

 private:
  bool WaitsForFirstCase() const;
  void SetCase(engine::Shared<PendingCase> to);  // also replaces the picture
  void ReleaseTexture();
  void SetPulsing(bool enabled);

  // ---- the look of a slot with a case
  void UpdateAppearance();
  void SetSlotState(CaseSlotState to);
  void ShowState();
  void ShowUnlockHint(bool enabled);
  void ShowLeague(bool visible);

  void OnTimerExpired();
  void OnLanguageChanged() { SetSlot(slot); }

  // ---- set by the template
  engine::Ref<engine::SceneObject> emptyContainer;
  engine::Ref<engine::SceneObject> firstContainer;  // replaces emptyContainer while WaitsForFirstCase: explains how to get a case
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
  engine::Color open{1, 1, 1, 1};      // the background's colour if the case is available
  engine::Color active{1, 1, 1, 1};    // the background's colour while the case is unlocking
  engine::Color inactive{1, 1, 1, 1};  // the background's colour while the case is locked

  // ---- state
  int slot = 0;
  engine::Shared<PendingCase> caseData;
  CaseSlotState state = CaseSlotState::Locked;
  CountdownTimersManager::Timer timer;
};
