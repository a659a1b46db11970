#include "ui/cases/CaseSlot.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/Rewards.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/meta/cases/PendingCase.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CaseSlot);

void CaseSlot::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(emptyContainer);
  FIELD(firstContainer);
  FIELD(filledContainer);
  FIELD(timerContainer);
  FIELD(clockNeedle);
  FIELD(particles);
  FIELD(lockedSheen);
  FIELD(unlockingSheen);
  FIELD(tapToUnlock);
  FIELD(coloredBg);
  FIELD(whiteFlash);
  FIELD(caseImage);
  FIELD(stateText);
  FIELD(openText);
  FIELD(leagueText);
  FIELD(timerText);
  FIELD(open);
  FIELD(active);
  FIELD(inactive);
  CALL(OnClicked);
}

void CaseSlot::AtCreation() { UIScreenManager::LanguageChanged.Add<&CaseSlot::OnLanguageChanged>(this); }
void CaseSlot::AtDestruction() {
  UIScreenManager::LanguageChanged.Remove<&CaseSlot::OnLanguageChanged>(this);
  CountdownTimersManager::RemoveTimer(timer);
  ReleaseTexture();
}

// ---- contents

void CaseSlot::SetSlot(int index) {
  slot = index;
  SetCase(Cases().GetSlotCase(index));
  EmitParticles(/*emit=*/false);
  filledContainer->SetActive(bool(caseData));
  firstContainer->SetActive(WaitsForFirstCase());
  emptyContainer->SetActive(!caseData && !WaitsForFirstCase());
  SetPulsing(caseData && Cases().IsSlotClaimable(slot));
  if (caseData) UpdateAppearance();
  else SetTimer(/*enabled=*/false);
}

// Returns true if this is the first slot, and all slots are empty.
bool CaseSlot::WaitsForFirstCase() const { return slot == 0 && Cases().AreAllCaseSlotsEmpty(); }

void CaseSlot::SetCase(Shared<PendingCase> to) {
  if (to != caseData) ReleaseTexture();
  caseData = std::move(to);
  const bool needsPicture = caseData && !caseImage->GetTexture();
  if (needsPicture) caseImage->SetTexture(caseData->Case->GetTexture());
}
void CaseSlot::ReleaseTexture() {
  if (caseImage) Assets::UnloadResourcesTexture(caseImage);
}

// Pulses the contents, not the slot itself: the slot's scale already shows touches.
void CaseSlot::SetPulsing(bool enabled) {
  const Ref<RectTransform> contents = &RectOf(*filledContainer);
  if (enabled) {
    AnimationHelper::AnimateScale(contents, 1.05f);  // a running pulse continues
    return;
  }
  Tween::KillAll(contents);
  contents->SetLocalScale(1);
}

// ---- the look of a slot with a case

static CaseSlotState StateOfSlot(int slot) {
  if (Cases().IsSlotClaimable(slot)) return CaseSlotState::Available;
  return Cases().IsSlotActive(slot) ? CaseSlotState::Unlocking : CaseSlotState::Locked;
}

void CaseSlot::UpdateAppearance() {
  SetSlotState(StateOfSlot(slot));
  ShowState();
  const bool isLocked = state == CaseSlotState::Locked;
  const bool isUnlocking = state == CaseSlotState::Unlocking;
  const bool isAvailable = state == CaseSlotState::Available;
  const bool hasToWait = isLocked && !Cases().AreAllActiveSlotsClaimable();  // only one case unlocks at a time

  openText->object->SetActive(isAvailable);
  unlockingSheen->SetActive(isUnlocking);
  lockedSheen->SetActive(isLocked);
  ShowUnlockHint(isLocked && !hasToWait);
  stateText->object->SetActive(isUnlocking || hasToWait);
  timerContainer->SetActive(!isAvailable);
  ShowLeague(!isAvailable);
  SetTimer(isUnlocking);
}

// Announces progress. A slot becomes locked only when it gets another case, which is no progress.
void CaseSlot::SetSlotState(CaseSlotState to) {
  const bool hasAdvanced = to != state && to != CaseSlotState::Locked;
  state = to;
  if (!hasAdvanced) return;
  if (to == CaseSlotState::Available) Data_Audio::sounds().UICaseAvailable()->Play();
  Flash();
}

void CaseSlot::ShowState() {
  const eCaseType type = caseData->Case->caseType;
  const bool isTutorial = type == eCaseType::Tutorial || type == eCaseType::TutorialInstant;
  switch (state) {
    case CaseSlotState::Locked:
      coloredBg->SetColor(inactive);
      stateText->SetText(UICopy::Garage_Card_UnlockDefault()->copy());
      break;
    case CaseSlotState::Unlocking:
      coloredBg->SetColor(active);
      // The tutorial's case is opened for free, so the slot doesn't offer to speed it up.
      stateText->SetText((isTutorial ? UICopy::Garage_Waiting() : UICopy::Garage_SpeedUp())->copy());
      break;
    case CaseSlotState::Available: coloredBg->SetColor(open); break;
  }
}

// Starts the hint's pulse from its beginning. All slots are updated together, so their hints pulse in sync.
void CaseSlot::ShowUnlockHint(bool enabled) {
  const Ref<RectTransform> hint = &RectOf(*tapToUnlock);
  tapToUnlock->SetActive(enabled);
  Tween::KillAll(hint);
  hint->SetLocalScale(1);
  if (enabled) Tween::Scale(hint, 1.08f, .6f)->SetEase(Ease::InOutSine)->SetLoops(-1, LoopType::Yoyo);
}

void CaseSlot::ShowLeague(bool visible) {
  const Row<DVersusLeague> league = visible ? caseData->CaseLeague : nullptr;
  leagueText->object->SetActive(bool(league));
  if (league) leagueText->SetText(UICopy::Rewards_Case_League()->Vars(league->GetIndexOfLeague() + 1));
}

void CaseSlot::SetTimer(bool enabled) {
  clockNeedle->SetActive(enabled);
  if (enabled) {
    CountdownTimersManager::SetTimer(
        timer, Cases().GetTimeWhenSlotClaimable(slot), {.label = timerText, .onTimerExpired = To<&CaseSlot::OnTimerExpired>(this)});
    return;
  }
  CountdownTimersManager::RemoveTimer(timer);
  if (!caseData) return;
  constexpr float secondsPerHour = 3600;
  timerText->SetText(StringHelpers::FormatTimeGreatestHideZeroUnitBold(caseData->Case->timeToOpen * secondsPerHour));
}

// Updates all slots: since this case has been unlocked, the unlocking of another case can be started.
void CaseSlot::OnTimerExpired() {
  for (auto& caseSlot : object->Parent()->All<CaseSlot>(Scope::Descendants)) caseSlot->SetSlot(caseSlot->slot);
}

// ---- effects and tooltip

void CaseSlot::ShowTooltip() {
  const Ref<KovraButton> button = object->Get<KovraButton>();
  button->SetTooltipId(UICopy::Tooltip_Case_Slot_empty()->id);
  button->ShowTooltip();
}

void CaseSlot::Flash() {
  Tween::KillAll(whiteFlash);
  whiteFlash->SetAlpha(1);
  Tween::Fade(whiteFlash, 0, .4f);
}

void CaseSlot::EmitParticles(bool emit, float delay) {
  if (delay <= 0) return particles->SetActive(emit);
  Tween::Delay(delay, To(this, [this, emit] { particles->SetActive(emit); }));
}
