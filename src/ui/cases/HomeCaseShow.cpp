#include "ui/cases/HomeCaseShow.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/cases/SlotCaseModule.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"

using namespace engine;

REGISTER(HomeCaseShow);

void HomeCaseShow::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(slotCaseModule);
  FIELD(caseImage);
}

void HomeCaseShow::Begin() {
  if (!showRoutine) showRoutine = StartRoutine(Play());
}

void HomeCaseShow::Hurry() {
  if (slotCaseModule->IsVisible()) slotCaseModule->Hurry();
}

// Shows the header again, which slides in from above.
static void RevealHeader() {
  UI::Header::SetInfoPanelVisible(true);
  const auto header = UI::Header::InstanceOrDefault();
  if (!header) return;
  const Ref<RectTransform> headerRect = &RectOf(*header->object);
  Tween::AnchorMoveY(headerRect, headerRect->Height(), .25f)->SetRelative()->From()->SetUnscaled();
}

Routine HomeCaseShow::Play() {
  while (UIPopupManager::IsAnyPopupOpen() || UIScreenManager::Transitioning()) co_await NextFrame();
  co_await OpenRaceTab();
  UI::Header::SetInfoPanelVisible(false);  // the header would cover the case
  do {
    co_await ShowNextCase();
  } while (HasMoreToShow());
  RevealHeader();
  HideCase();
  // If there are more cases than slots, this leads to the rewards screen, where the player decides what happens to the next case.
  if (!slotCaseModule->HasFailed()) object->Get<HomeScreen>()->CheckSlotCases();
}

// Opens the tab that contains the slots.
Routine HomeCaseShow::OpenRaceTab() {
  const Ref<MainNav> nav = object->Get<HomeScreen>()->mainNav;
  // Repeated, since the player may choose another tab while the tabs slide.
  while (nav->IsSliding() || nav->GetSelectedModule() != MainNavModules::Race) {
    if (!nav->IsSliding()) nav->SetIndex(MainNavModules::Race, Transition::Animated);
    co_await NextFrame();
  }
}

Routine HomeCaseShow::ShowNextCase() {
  if (!caseAnimation) {
    caseAnimation = CaseAnimation::Create();
    caseAnimation->SetHallVisible(false);  // the home screen is the background
  }
  caseAnimation->object->SetActive(true);

  const Ref<RaceListModule> list = object->Get<HomeScreen>()->RaceModule()->RaceListModule();
  list->SetupCaseSlots();
  slotCaseModule->SetCaseAnimation(caseAnimation);
  slotCaseModule->SetCaseSlotsObject(list->CaseSlots());
  slotCaseModule->SetCaseData(Cases().GetNextPendingSlotCase());
  slotCaseModule->SetVisible(true, Transition::Animated);
  caseAnimation->ShowIn(caseImage);  // already in this frame, since an image without a texture is white
  while (slotCaseModule->IsVisible()) co_await NextFrame();
}

bool HomeCaseShow::HasMoreToShow() const {
  return !slotCaseModule->HasFailed() && Cases().AreAnySlotCasesPending() && !Cases().AreAllCaseSlotsFull();
}

void HomeCaseShow::HideCase() {
  if (slotCaseModule && slotCaseModule->IsVisible()) slotCaseModule->SetVisible(false, Transition::Instant);
  if (caseAnimation) caseAnimation->object->SetActive(false);
}

void HomeCaseShow::EachFrame() {
  if (slotCaseModule->IsVisible() && caseAnimation) caseAnimation->ShowIn(caseImage);
}

// Ends the show if the player leaves the home screen. The next screen decides whether the header is visible.
void HomeCaseShow::AtDisable() { HideCase(); }

void HomeCaseShow::AtDestruction() {
  if (caseAnimation) caseAnimation->object->Destroy();
}
