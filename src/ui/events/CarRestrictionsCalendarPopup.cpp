/*
 * Shows a popup with a row for each round of a challenge: the first row is the current round, and
 * row i the round i places later. Initialise clones the rows from a template once, and their
 * number then stays fixed. UpdateRoundCarRestrictions rewrites their contents at regular intervals
 * from the latest challenge in the player's progress, so the rows move on when a round ends while
 * the popup is open.
 */
#include "ui/events/CarRestrictionsCalendarPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/CarRestrictionInfoPanel.h"
#include "ui/events/EventItemTimer.h"

using namespace engine;

// ---- a round

REGISTER(RoundCarRestriction);

void RoundCarRestriction::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(roundNumberLabel);
  FIELD(carRestrictionInfoPanel);
  FIELD(timerHeader);
  FIELD(eventTimeLeft);
  FIELD(bg);
}

void RoundCarRestriction::Show(const std::string& roundText, Color color, const CarRestriction& restriction) {
  roundNumberLabel->SetText(roundText);
  roundNumberLabel->SetColor(color);
  carRestrictionInfoPanel->SetCarRestriction(restriction, /*garageLevelRequired=*/0);
  // Has to follow SetCarRestriction, which writes the label that is colored here.
  carRestrictionInfoPanel->ColorRequiredModel(restriction);
}

void RoundCarRestriction::ShowCurrent(const Shared<ChallengeInfo>& challenge) {
  Show(UICopy::Setup_DailyChallenge_CarRestrictions_Popup_Current_Round()->Vars(challenge->RoundNumber()), UIColors::HUD_Orange,
      challenge->CarRestrictionCurrent());
  timerHeader->SetText(UICopy::Setup_SpecialEvents_Ends_In()->copy());
  // The challenge is handed over first because the update below passes no time, unlike the one in
  // ShowUpcoming.
  eventTimeLeft->SetEventInfoData(challenge);
  eventTimeLeft->UpdateTimeLeft();
  bg->SetActive(true);
}

void RoundCarRestriction::ShowUpcoming(int roundNumber, const CarRestriction& restriction, float secondsUntilStart) {
  Show(UICopy::Setup_DailyChallenge_CarRestrictions_Popup_Round()->Vars(roundNumber), UIColors::Font_White, restriction);
  timerHeader->SetText(UICopy::Setup_SpecialEvents_Unlocks_In()->copy());
  eventTimeLeft->UpdateTimeLeft(secondsUntilStart);
  bg->SetActive(false);
}

// ---- the popup

namespace UI::Popups {

REGISTER(CarRestrictionsCalendarPopup);

void CarRestrictionsCalendarPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(headerLabel);
  FIELD(roundCarRestrictionToClone);
  FIELD(closeButton);
}
void CarRestrictionsCalendarPopup::AtCreation() {
  UIPopupBase::AtCreation();
  closeButton->onClick.Add<&CarRestrictionsCalendarPopup::ClosePopup>(this);
}

Ref<CarRestrictionsCalendarPopup> CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(Shared<ChallengeInfo> challenge) {
  const auto popup = UIPopupManager::CreatePopup<CarRestrictionsCalendarPopup>(UIPopupType::CarRestrictionsCalendar);
  // Without a popup there is nothing to fill, and the caller gets null.
  if (popup) popup->Initialise(challenge);
  return popup;
}

void CarRestrictionsCalendarPopup::Initialise(Shared<ChallengeInfo> challenge) {
  // Has to be set before UpdateRoundCarRestrictions, which reads the game mode from it.
  challengeInfo = challenge;
  headerLabel->SetText(UICopy::Setup_DailyChallenge_CarRestrictions_Popup_Header()->Vars(challenge->DChallenge()->NameSplit()));
  roundCarRestrictionToClone->object->SetActive(false);
  for (size_t i = 0; i < challenge->CarRestrictions().size(); ++i) {
    rounds.push_back(
        roundCarRestrictionToClone->object->Copy(roundCarRestrictionToClone->object->Parent())->Get<RoundCarRestriction>());
    rounds.back()->object->SetActive(true);
  }
  // Fills the rows at once. EachFrame might not do so until 29 frames later.
  UpdateRoundCarRestrictions();
  OnInitialise(/*closed=*/{});
}

void CarRestrictionsCalendarPopup::EachFrame() {
  UIPopupBase::EachFrame();
  constexpr int framesPerUpdate = 30;  // half a second, since the countdowns show whole seconds
  // The interval depends on the frame rate: 30 frames are half a second at 60 frames per second,
  // but a whole second at 30.
  if (Clock::frame % framesPerUpdate == 0) UpdateRoundCarRestrictions();
}

// Looks up the challenge by game mode, so a successor in the same mode is found too. If there is
// none, the previous one is kept, and challengeInfo never becomes null here.
void CarRestrictionsCalendarPopup::UpdateRoundCarRestrictions() {
  // When a round ends, the Events tab requests the next one. The response replaces the challenge.
  if (const auto latest = Progress().GetChallengeInfo(challengeInfo->GameMode())) challengeInfo = latest;

  // Read after the possible replacement above, so that restrictions, round numbers and times
  // belong to the same challenge.
  const auto& calendar = challengeInfo->CarRestrictions();
  const size_t roundCount = std::min(rounds.size(), calendar.size());  // the latest calendar may be shorter
  if (roundCount > 0) rounds[0]->ShowCurrent(challengeInfo);
  // With 600 seconds left and rounds of 86400 seconds, row 1 starts in 600 seconds and row 2 in
  // 87000. If the current round is number 4, they are rounds 5 and 6.
  for (size_t i = 1; i < roundCount; ++i) {
    // The next round begins when the current one ends, and each further one a whole round later.
    const float secondsUntilStart = challengeInfo->TimeRemainingInSeconds() + challengeInfo->DurationInSeconds() * float(i - 1);
    rounds[i]->ShowUpcoming(challengeInfo->RoundNumber() + int(i), calendar[i], secondsUntilStart);
  }
}

}  // namespace UI::Popups
