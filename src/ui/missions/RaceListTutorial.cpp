#include "ui/missions/RaceListTutorial.h"
#include "engine/core/Register.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/TutorialPopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserTutorialData.h"
#include "game/services/RateApp.h"
#include "toolkit/framework/SkippableWaits.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/account/TutorialNotificationPopup.h"
#include "ui/cases/CaseSlot.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/missions/RaceListMissionsButton.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListTutorial);

using Popups::ConversationPopup, Popups::ConversationPopupSettings;

static auto& Lines() { return Data_UI::TutorialPopup(); }  // what the characters say
static int Progress(Tutorial tutorial) { return Tutorials().GetTutorialProgress(tutorial); }

// Settings for a conversation that points at a target. Only the target can be pressed meanwhile.
static ConversationPopupSettings PointAt(Ref<RectTransform> target, float pointerDelay = 0) {
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.TutorialSettings = {.TutorialTarget = target, .ShowPointer = true, .ButtonEnabled = true, .PointerDelay = pointerDelay};
  return settings;
}

Ref<HomeScreen> RaceListTutorial::Home() const { return object->Get<HomeScreen>(Scope::Ancestors, Inactive::Include); }
Ref<RaceListVersusPanel> RaceListTutorial::Versus() const {
  return object->Get<RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
}
Ref<RectTransform> RaceListTutorial::RaceButton() const { return &Versus()->GetCurrentVersusLeagueItem()->RaceButton()->rect; }

// The tutorial of a versus race ends when its case is opened. If the case never arrived, or was opened just before the game was
// closed, the race has to be driven again.
static void RepeatRaceIfCaseIsMissing() {
  const UserCaseData& cases = Storage::User().CaseData();
  const bool hasCase = cases.IsSlotFilled(0) || cases.AreAnySlotCasesPending();
  if (hasCase) return;
  for (const Tutorial race : {Tutorial::VersusRace1, Tutorial::VersusRace2})
    if (Tutorials().IsTutorialInProgress(race)) Tutorials().SetTutorialProgress(race, VersusStep::DriveRace, {.forceIfLess = true});
}

void RaceListTutorial::Continue() {
  RepeatRaceIfCaseIsMissing();
  // The versus races stay hidden until the story has introduced them.
  if (Progress(Tutorial::VersusRace1) < VersusStep::OpenCase && Tutorials().IsInRestrictedTutorial())
    Versus()->object->SetActive(false);
  StopRoutines();
  StartRoutine(ContinueWhenIdle());
}
Routine RaceListTutorial::ContinueWhenIdle() {
  // The choice of a name, cases flying to their slots, and the league's points come first.
  do {
    co_await NextFrame();
  } while (UIPopupManager::IsAnyPopupOpen() || Home()->IsShowingCases() || UIScreenManager::Instance()->IsInputLocked());
  if (Tutorials().IsInRestrictedTutorial()) LeadToVersus();
  else ShowWhatIsNew();
}

// ---- the guided part

static bool IsCaseNext() {
  const int second = Progress(Tutorial::VersusRace2);
  return Progress(Tutorial::VersusRace1) == VersusStep::OpenCase || second == VersusStep::OpenCase ||
      second == VersusStep::OpenCaseAfterQuestion;
}

// Leads on to the next step: the player drives the first versus race and opens its case, does the same with the second race, and
// then goes to the events.
void RaceListTutorial::LeadToVersus() {
  Tutorials().SetTutorialProgress(Tutorial::VersusRace1, VersusStep::DriveRace);  // starts the tutorial if necessary
  const bool isFirstRaceNext = Progress(Tutorial::VersusRace1) == VersusStep::DriveRace;
  const bool isSecondRaceNext = Progress(Tutorial::VersusRace2) == VersusStep::DriveRace;
  Home()->mainNav->SetLocked(isFirstRaceNext || IsCaseNext());
  if (isFirstRaceNext) StartRoutine(IntroduceVersus());
  else if (IsCaseNext()) ShowFingerOnFirstCaseSlot();
  else if (isSecondRaceNext) IntroduceSecondRace();
  else LeadToEvents();
}

void RaceListTutorial::IntroduceSecondRace() {
  if (!RaceButton()->object->IsActive()) return;  // instead of the button, there is the reward for a new league
  const Conversation conversation =
      ConversationPopup::ShowConversationPopup(Lines().Tutorial_VersusRace2Intro(), PointAt(RaceButton()));
  UIPopupManager::DelayPopupShow(conversation, /*delay=*/1);
}

// Explains the story and the opponents, then points at the race button.
Routine RaceListTutorial::IntroduceVersus() {
  // A basic dialogue ignores the id, and introduces Brakmor.
  static DMissionDialogue dossier(/*dossierId=*/"Unused", /*isBasic=*/true);
  for (const ConversationLine& line : {ConversationLine(Lines().Tutorial_Dossier_Intro()),
           ConversationLine(Row<DMissionDialogue>(&dossier)), ConversationLine(Lines().Tutorial_Dossier_End())}) {
    const Conversation conversation = ConversationPopup::ShowConversationPopup(line);
    while (conversation) co_await NextFrame();
    co_await Seconds(.25f);
  }
  Versus()->object->SetActive(true);
  Versus()->Initialize();
  Versus()->PlayUnlockReveal();
  co_await Seconds(.5f);
  UIPopupManager::DelayPopupShow(ConversationPopup::ShowFingerPopup(RaceButton()), ConversationPopup::PopupScreenTransitionDelay);
}

void RaceListTutorial::ShowFingerOnFirstCaseSlot(float delay) {
  if (!Storage::User().CaseData().IsSlotFilled(0)) return;
  const Ref<RectTransform> slotRect = &object->Get<RaceListModule>()->CaseSlots().at(0)->rect;
  const Conversation conversation = Progress(Tutorial::VersusRace1) == VersusStep::OpenCase
      ? ConversationPopup::ShowConversationPopup(Lines().Tutorial_VersusCaseInfo(), PointAt(slotRect, /*pointerDelay=*/1))
      : ConversationPopup::ShowFingerPopup(slotRect);
  UIPopupManager::DelayPopupShow(conversation, delay);
}

// While the second case unlocks, asks once whether notifications may be sent.
void RaceListTutorial::OnCaseClosed() {
  if (!Tutorials().IsInRestrictedTutorial() || UIScreenManager::Transitioning()) return;
  const bool hasCaseToWaitFor =
      Progress(Tutorial::VersusRace2) == VersusStep::OpenCase && Storage::User().CaseData().IsSlotFilled(0);
  if (!hasCaseToWaitFor) return LeadToVersus();
  const auto question =
      Popups::TutorialNotificationPopup::ShowTutorialNotificationPopup(To<&RaceListTutorial::OnNotificationsClosed>(this));
  if (!question) LeadToVersus();
}

void RaceListTutorial::OnNotificationsClosed(Ref<UIPopupBase>) {
  Tutorials().SetTutorialProgress(Tutorial::VersusRace2, VersusStep::OpenCaseAfterQuestion);
  if (!IsDestroyed()) ShowFingerOnFirstCaseSlot();
}

void RaceListTutorial::LeadToEvents() {
  const int progress = Progress(Tutorial::EndlessTakedown);
  const Ref<RectTransform> tab = Home()->mainNav->GetButtonRT(MainNavModules::Events);
  if (progress == EndlessTakedownStep::DriveRace)
    eventsConversation = ConversationPopup::ShowConversationPopup(Lines().Tutorial_EndlessTakedown_Start_01(), PointAt(tab));
  else if (progress == EndlessTakedownStep::ReturnToEvents) eventsConversation = ConversationPopup::ShowFingerPopup(tab);
}

void RaceListTutorial::OnOrientationChanged() {
  if (!eventsConversation) return;
  UIPopupManager::Instance()->OnPopupClosed(eventsConversation);  // removes the popup at once, without the closing animation
  LeadToEvents();
}

// ---- later hints

// Returns true if the player still has to claim the prize of a new league, which comes first.
static bool IsPrizeWaiting() {
  const auto versus = Data_Gameplay::Versus().Versus_4p()->GetInfo();
  return versus && versus->PendingPrizeLeague();
}

void RaceListTutorial::ShowWhatIsNew() {
  if (Tutorials().IsTutorialInProgress(Tutorial::MissionsPanel) && UserTutorialData::AreMissionsUnlocked())
    StartRoutine(IntroduceMissions());
  else if (!Tutorials().HasTutorialStarted(Tutorial::DailyDistance) && UserTutorialData::IsDistanceEventUnlocked()) {
    Tutorials().SetTutorialProgress(Tutorial::DailyDistance, DailyDistanceStep::OpenEvent);
    ConversationPopup::ShowConversationPopup(Lines().Tutorial_DailyDistance_Start_01());
  } else if (RateApp::IsDue && !IsPrizeWaiting()) StartRoutine(AskForRating());
}

Routine RaceListTutorial::AskForRating() {
  do {
    co_await Seconds(1);
  } while (Versus()->GetCurrentVersusLeagueItem()->IsPlayingChange() || UIPopupManager::IsAnyPopupOpen());
  RateApp::ShowRateUsPopup();
}

Routine RaceListTutorial::IntroduceMissions() {
  const Ref<RaceListMissionsButton> button = object->Get<RaceListMissionsButton>(Scope::Descendants, Inactive::Include);
  {  // the input is locked until the button is revealed
    const UIInputLockScope lock(/*lockInput=*/true);
    SkippableWaits waits;
    button->PlayUnlockReveal(/*delay=*/1);
    co_await waits.Wait(3.25f);
    button->EndReveal();
  }
  ConversationPopup::ShowConversationPopup(Lines().Tutorial_Finished());
  Tutorials().SetTutorialComplete(Tutorial::MissionsPanel);
}

}  // namespace UI::Home
