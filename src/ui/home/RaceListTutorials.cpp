// The first steps at home: who the enemy is, the first versus race, the first cases, then the events.
#include "boot/Assets.h"
#include "data/missions/DMissionDialogue.h"
#include "data/sheets/ui/TutorialPopup.h"
#include "profile/UserData.h"
#include "ui/cases/CaseSlot.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/MainNav.h"
#include "ui/home/RaceListModule.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;
using namespace UI::Popups;

static UserTutorialData& Tutorials() { return Storage::User().TutorialData(); }

// Waits, frame by frame, until no popup is open, so that no lesson starts on top of one.
Routine RaceListModule::LeadPlayer() {
  while (UIPopupManager::IsAnyPopupOpen()) co_await NextFrame();
  TutorialSetup_OnRails();
  TutorialSetup_OffRails();
}

// Picks at most one lesson: the first matching branch wins, so an unfinished first versus race
// comes before all later steps. With versus1 = 3 and versus2 = 1, for example, the first two
// conditions fail and the third points at the race button of the current league.
void RaceListModule::TutorialSetup_OnRails() {
  const int versus1 = Tutorials().GetTutorialProgress(Tutorial::VersusRace1), versus2 = Tutorials().GetTutorialProgress(Tutorial::VersusRace2);
  const int takedown = Tutorials().GetTutorialProgress(Tutorial::EndlessTakedown);
  if (versus1 < 2) {
    // Progress 1 still satisfies versus1 < 2, so the introduction starts from the beginning if the
    // player leaves before the progress reaches 2.
    Tutorials().SetTutorialProgress(Tutorial::VersusRace1, 1, false);
    // Hidden until IntroduceVersus reveals it after the dialogue.
    versusPanel->object->SetActive(false);
    mainNav->SetLocked(true);
    StartRoutine(IntroduceVersus());
  } else if (versus1 == 2 || versus2 == 2 || versus2 == 3) {
    mainNav->SetLocked(true);
    ShowFingerOnFirstCaseSlot(.75f);
  } else if (versus2 == 1) {
    ConversationPopupSettings settings;
    settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &versusPanel->GetCurrentVersusLeagueItem()->RaceButton()->rect, .ShowPointer = true, .ButtonEnabled = true};
    Say(Data_UI::TutorialPopup().Tutorial_VersusRace2Intro(), settings, 1);
  } else if (takedown == 1 || takedown == 2) PointAtEvents();
}

void RaceListModule::TutorialSetup_OffRails() {
  if (UIScreenManager::LastScreen() != UIScreenType::GameEnd && Tutorials().GetTutorialProgress(Tutorial::MissionsPanel) == 1 && UserTutorialData::AreMissionsUnlocked())
    DoMissionButtonTutorialSequence();
  if (Tutorials().GetTutorialProgress(Tutorial::DailyDistance) == 0 && UserTutorialData::IsDistanceEventUnlocked()) {
    // Stored before the line is shown: the condition asks for 0, so the announcement isn't
    // repeated.
    Tutorials().SetTutorialProgress(Tutorial::DailyDistance, 1, false);
    Say(Data_UI::TutorialPopup().Tutorial_DailyDistance_Start_01());
  }
}

void RaceListModule::Say(const ConversationLine& line, const ConversationPopupSettings& settings, float delay) {
  // WaitForPopup watches this field, so a popup that a routine has to wait for must be stored
  // here. It can be null, in which case there is nothing to delay.
  currentConvoPopup = ConversationPopup::ShowConversationPopup(line, settings);
  if (currentConvoPopup && delay > 0) UIPopupManager::DelayPopupShow(currentConvoPopup, delay);
}
void RaceListModule::Say(const ConversationLine& line) { Say(line, {}, 0); }

// ---- the first race

Routine RaceListModule::WaitForPopup() {
  while (currentConvoPopup) co_await NextFrame();
  // A short pause between one popup and the next.
  co_await Seconds(.25f);
}

Routine RaceListModule::IntroduceVersus() {
  // Static because the row below is made from its address: a local object would end with this
  // routine, while the popup might still use it.
  static DMissionDialogue dossier("Unused", true);
  Say(Data_UI::TutorialPopup().Tutorial_Dossier_Intro());
  co_await WaitForPopup();
  // Without the template, the dossier is skipped. The field is still null then, so the next wait
  // costs only its pause of .25 s.
  if (Assets::HasTemplate("dialogue/DossierBasic")) Say(Row<DMissionDialogue>(&dossier));
  co_await WaitForPopup();
  Say(Data_UI::TutorialPopup().Tutorial_Dossier_End());
  co_await WaitForPopup();
  // Input is locked while the panel is revealed. It has to be unlocked before the finger appears,
  // since the player is then meant to press the race button.
  UIScreenManager::LockUIInput(true);
  versusPanel->object->SetActive(true);
  versusPanel->PlayUnlockReveal();
  co_await Seconds(.75f);
  UIScreenManager::LockUIInput(false);
  ConversationPopup::CloseFingerPopup();
  currentConvoPopup = ConversationPopup::ShowFingerPopup(true, &versusPanel->GetCurrentVersusLeagueItem()->RaceButton()->rect);
  UIPopupManager::DelayPopupShow(currentConvoPopup, ConversationPopup::PopupScreenTransitionDelay);
}

// ---- where to press

void RaceListModule::ShowFingerOnFirstCaseSlot(float delay) {
  const Ref<CaseSlot> slot = caseSlots.at(0);
  // An empty first slot gives nothing to point at, so no popup is shown.
  if (!slot->CaseData()) return;
  // At progress 2 of the first versus race, a conversation explains the case. Otherwise, as at
  // progress 2 or 3 of the second race, a finger alone is enough.
  if (Tutorials().GetTutorialProgress(Tutorial::VersusRace1) == 2) {
    ConversationPopupSettings settings;
    settings.BlockClickThrough = true, settings.AllowModalClickToClose = false;
    settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = &slot->rect, .PointerOffset = {0, 50}, .ShowPointer = true, .ButtonEnabled = true, .PointerDelay = 1};
    return Say(Data_UI::TutorialPopup().Tutorial_VersusCaseInfo(), settings, delay);
  }
  currentConvoPopup = ConversationPopup::ShowFingerPopup(true, &slot->rect);
  if (currentConvoPopup && delay > 0) UIPopupManager::DelayPopupShow(currentConvoPopup, delay);
}

void RaceListModule::PointAtEvents() {
  const Ref<engine::RectTransform> tab = mainNav->GetButtonRT(MainNavModules::Events);
  // At progress 2 only the finger is shown; at 1, the conversation comes with it.
  if (Tutorials().GetTutorialProgress(Tutorial::EndlessTakedown) == 2) {
    currentConvoPopup = ConversationPopup::ShowFingerPopup(true, tab);
    return;
  }
  ConversationPopupSettings settings;
  settings.BlockClickThrough = true;
  settings.TutorialSettings = TutorialPopupSettings{.TutorialTarget = tab, .PointerTarget = tab, .ShowPointer = true, .ButtonEnabled = true};
  Say(Data_UI::TutorialPopup().Tutorial_EndlessTakedown_Start_01(), settings, 0);
}

void RaceListModule::DoMissionButtonTutorialSequence() {
  UIScreenManager::LockUIInput(true);
  missionsButton->PlayRevealAnimation();
  // The delay is unscaled, so it lasts 1.25 s of real time even if game time is slowed or stopped.
  Tween::Delay(1.25f, {this, [this] {
    // Comes before the IsGone check, so that the early return doesn't leave the input locked.
    UIScreenManager::LockUIInput(false);
    if (IsGone()) return;
    Say(Data_UI::TutorialPopup().Tutorial_Finished());
    // Completed only here, so if the module is gone before the delay ends, the progress stays at 1
    // and the sequence can run again.
    Tutorials().SetTutorialComplete(Tutorial::MissionsPanel);
  }})->SetUnscaled();
}
