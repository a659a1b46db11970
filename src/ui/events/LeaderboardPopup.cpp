/*
 * Runs everything around the list of drivers: header, tabs, buttons and closing. The mode, event
 * and round are stored before Initialise, because SetInfo and Show read them at once. Show then
 * either displays the tab's board or has it requested from the server. A loaded board stays in the
 * popup, so going back to its tab needs no second request, while a failed one is requested again.
 */
#include "ui/events/LeaderboardPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/cases/CasePrizesPopup.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

namespace UI::Popups {

REGISTER(LeaderboardPopup);

void LeaderboardPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(leaderboardEmptyLabel);
  FIELD(scoreLabel);
  FIELD(gameModeInfoText);
  FIELD(gameModeTierText);
  FIELD(timerText);
  FIELD(leaderboardEntryToClone);
  FIELD(yourLeaderboardEntry);
  FIELD(scrollPanel);
  FIELD(cardContainer);
  FIELD(leftTab);
  FIELD(rightTab);
  FIELD(metaScoreIcon);
  FIELD(timerContainer);
  FIELD(tierIcon);
  FIELD(prizesButton);
  FIELD(closeButton);
  CALL(OnTierClick);
}

Ref<LeaderboardPopup> LeaderboardPopup::ShowLeaderboardPopup(
    ClosedCallback closed, Row<DGameMode> mode, Shared<EventInfo> event, std::optional<int> round) {
  const auto popup = UIPopupManager::CreatePopup<LeaderboardPopup>(UIPopupType::Leaderboard);
  // The callback is still intact here, as it is moved only into Initialise.
  if (!popup) return CouldNotCreatePopup(closed);
  popup->gameMode = mode;
  popup->eventInfo = event;
  popup->roundNumberOverride = round;
  popup->Initialise(std::move(closed));
  return popup;
}

void LeaderboardPopup::AtCreation() {
  UIPopupBase::AtCreation();
  closeButton->onClick.Add<&LeaderboardPopup::ClosePopup>(this);
  prizesButton->onClick.Add<&LeaderboardPopup::OnPrizesClick>(this);
}

void LeaderboardPopup::Initialise(ClosedCallback closed) {
  // The positions of all cards, including the player's own, count from the top of the list.
  yourLeaderboardEntry->rect.SetPlace(leaderboardEntryToClone->rect.Place());
  // Has to be set, and above 0, before the first board is shown: the list divides by it to find
  // the first visible row and the number of cards. A list 650 high with cards of 100 needs 7
  // cards, plus 3 in reserve.
  cardHeight = leaderboardEntryToClone->rect.Size().y;
  // The first is only a template for copies. The player's card stays hidden until ShowBoard finds
  // a player with a rank.
  for (auto& card : {leaderboardEntryToClone, yourLeaderboardEntry}) card->object->SetActive(false);
  SetInfo();
  Show(Side::Left);
  OnInitialise(std::move(closed));
}

void LeaderboardPopup::OnPopupClosed() {
  // Otherwise ClearBoard could still run on the closed popup. Answers from the server need no
  // cancelling, as OnLeaderboardLoaded ignores them once the popup is closing.
  Kill(delayedClear);
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

// ---- header

void LeaderboardPopup::SetInfo() {
  const bool isVersus = gameMode->GameMode() == eGameMode::Versus;
  tierIcon->object->SetActive(isVersus);
  // CasePrizesPopup is given the event, so the button needs one. In versus mode, the tier icon
  // takes its place in the header.
  prizesButton->object->SetActive(!isVersus && eventInfo);
  if (isVersus) SetVersusInfo();
  else SetChallengeInfo();
}

void LeaderboardPopup::SetVersusInfo() {
  // Null if there is no event yet. The league is then null too, so the left tab has no text and
  // the header shows the mode's name.
  const auto versus = std::dynamic_pointer_cast<VersusInfo>(eventInfo);
  const Row<DVersusLeague> league = versus ? versus->CurrentLeague() : nullptr;
  SetTabs(league ? league->Number() : "", UICopy::Popup_Leaderboard_Global()->copy());
  gameModeInfoText->SetText(league ? league->copy() : gameMode->NameSplit());
  gameModeTierText->object->SetActive(false);
  tierIcon->SetFromLeague(league);
  timerContainer->SetActive(false);

  metaScoreIcon->SetSprite("coin/respect");
  metaScoreIcon->SetColor(UIColors::Font_White);
  scoreLabel->SetText(UICopy::Popup_Leaderboard_Respect()->copy());
}

void LeaderboardPopup::SetChallengeInfo() {
  SetTabs(UICopy::Popup_Leaderboard_Current()->copy(), UICopy::Popup_Leaderboard_Previous()->copy());
  gameModeInfoText->SetText(gameMode->NameSplit());
  // Cleared first, so that no text of the template remains if the event or its tier is missing.
  gameModeTierText->SetText("");
  const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(eventInfo);
  // The lines above need only the mode, so they take effect even without an event.
  if (!challenge) return LogError("LeaderboardPopup::SetInfo::challengeInfo is null for:[" + gameMode->id + "]");

  if (const Row<DCopy> tier = Data_Gameplay::ChallengeTiers().Item(challenge->TierID()).Get())
    gameModeTierText->SetText(tier->copy());
  rightTab->object->SetActive(challenge->RoundNumber() > 1);  // the first round has no previous one
  // If round 5 is running, the countdown is shown for an override of 5 or none, but not for 4.
  const bool isCurrentRound = !roundNumberOverride || roundNumberOverride == challenge->RoundNumber();
  timerContainer->SetActive(isCurrentRound && !challenge->HasEnded());
  CountdownTimersManager::SetTimer(timer, challenge->TimeExpires(), {.label = timerText});

  const bool isTakedown = challenge->DChallenge()->IsTakedown();
  metaScoreIcon->SetSprite(isTakedown ? "race/Takedown" : "race/Distance");
  scoreLabel->SetText((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
}

// ---- tabs

void LeaderboardPopup::SetTabs(const std::string& left, const std::string& right) {
  leftTab->Setup(left, To(this, [this] { Show(Side::Left); }));
  rightTab->Setup(right, To(this, [this] { Show(Side::Right); }));
}

void LeaderboardPopup::Show(Side side) {
  // Comes first, because SelectedBoard depends on it. An answer that arrives later for the other
  // tab is stored there without being displayed.
  selectedSide = side;
  leftTab->Select(side == Side::Left);
  rightTab->Select(side == Side::Right);
  if (SelectedBoard().isLoaded) return ShowBoard();
  // Has to precede the request: without an event or a valid round, LoadLeaderboard finishes at
  // once, and ShowBoard then cancels the delayed clearing. In the reverse order, the loading text
  // would replace the finished board's message.
  ShowLoadingText();
  LoadLeaderboard(side);
}

// ---- buttons

static void TrackRewards(Row<DTracking> event, const char* eventType, const std::string& name) {
  event->LogEvent({.category = {eventType, name, "Leaderboard"}, .action = {"Press"}, .label = {"Rewards"}});
}

// Opens the list of leagues, which also shows their prizes.
void LeaderboardPopup::OnTierClick() {
  const auto versus = std::dynamic_pointer_cast<VersusInfo>(eventInfo);
  // Only the tracking needs a league; the list of leagues opens without one.
  if (versus && versus->CurrentLeague()) TrackRewards(Data_Common::Tracking().Event_Race(), "Versus", versus->CurrentLeague()->en);
  VersusLeaguesPopup::Open(dynamic_cast<DVersus*>(gameMode.Get()), versus);
}

void LeaderboardPopup::OnPrizesClick() {
  // Logs the English name, as OnTierClick does, not the text of the header.
  TrackRewards(Data_Common::Tracking().Event_Events(), "Challenge", gameMode->GetEnglishSplit(0));
  CasePrizesPopup::ShowCasePrizesPopup(eventInfo);
}

}  // namespace UI::Popups
