#include "ui/events/LeaderboardPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/gameplay/ChallengeTiers.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/StringHelpers.h"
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
  ResponsiveOrientationTrigger::OnChanged.Add<&LeaderboardPopup::OnOrientationChanged>(this);
}

void LeaderboardPopup::Initialise(ClosedCallback closed) {
  cardHeight = leaderboardEntryToClone->rect.Size().y;
  leaderboardEntryToClone->object->SetActive(false);
  yourLeaderboardEntry->object->SetActive(false);
  SetInfo();
  Show(Side::Left);
  OnInitialise(std::move(closed));
}

// ---- header

void LeaderboardPopup::SetInfo() {
  const bool isVersus = gameMode->GameMode() == eGameMode::Versus;
  ShowEmptyLabel("");
  tierIcon->object->SetActive(isVersus);
  prizesButton->object->SetActive(!isVersus && eventInfo);
  if (isVersus) SetVersusInfo();
  else SetChallengeInfo();
  if (eventInfo) CountdownTimersManager::SetTimer(timer, eventInfo->TimeExpires(), {.label = timerText});
}

void LeaderboardPopup::SetTabs(const std::string& left, const std::string& right) {
  leftTab->Setup(left, /*selected=*/true, To(this, [this] {
    rightTab->Select(false);
    Show(Side::Left);
  }));
  rightTab->Setup(right, /*selected=*/false, To(this, [this] {
    leftTab->Select(false);
    Show(Side::Right);
  }));
}

void LeaderboardPopup::SetVersusInfo() {
  const auto versus = Progress().GetVersusInfo(gameMode);
  const Row<DVersusLeague> league = versus ? versus->CurrentLeague() : nullptr;
  SetTabs(league ? league->Number() : "", UICopy::Popup_Leaderboard_Global()->copy());
  gameModeInfoText->SetText(league ? league->copy() : gameMode->NameSplit());
  tierIcon->SetFromLeague(league);
  gameModeTierText->object->SetActive(false);
  timerContainer->SetActive(false);
  metaScoreIcon->SetSprite("coin/respect");
  metaScoreIcon->SetColor(UIColors::Font_White);
  scoreLabel->SetText(UICopy::Popup_Leaderboard_Respect()->copy());
}

void LeaderboardPopup::SetChallengeInfo() {
  SetTabs(UICopy::Popup_Leaderboard_Current()->copy(), UICopy::Popup_Leaderboard_Previous()->copy());
  gameModeInfoText->SetText(gameMode->NameSplit());
  gameModeTierText->SetText("");
  const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(eventInfo);
  if (!challenge) return LogError("The leaderboard got no challenge for " + gameMode->id);
  if (const Row<DCopy> tier = Data_Gameplay::ChallengeTiers().Item(challenge->TierID()).Get())
    gameModeTierText->SetText(tier->copy());
  const bool isTakedown = challenge->DChallenge()->IsTakedown();
  const bool isCurrentRound = !roundNumberOverride || roundNumberOverride == challenge->RoundNumber();
  timerContainer->SetActive(isCurrentRound && !challenge->HasEnded());
  metaScoreIcon->SetSprite(isTakedown ? "race/Takedown" : "race/Distance");
  scoreLabel->SetText((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
  rightTab->object->SetActive(challenge->RoundNumber() > 1);  // the first round has no previous one
}

// ---- loading. Each board is requested once. Only one request can run at a time; a board that has to wait tries again as long as
// it is selected.

// The old leaderboard stays visible for this time, in s. If the new leaderboard is loaded sooner, no loading text appears.
static constexpr float loadingTextDelay = .3f;

void LeaderboardPopup::Show(Side side) {
  selectedSide = side;
  if (SelectedBoard().isLoaded) return ShowBoard();
  Kill(delayedClear);
  delayedClear = Tween::Delay(loadingTextDelay, To<&LeaderboardPopup::ClearBoard>(this));
  delayedClear->SetUnscaled();
  ShowEmptyLabel(UICopy::Setup_DailyChallenge_Loading_Leaderboard()->copy());
  leaderboardEmptyLabel->SetAlpha(0);
  Tween::Fade(leaderboardEmptyLabel, 1, .2f)->SetDelay(loadingTextDelay)->SetUnscaled();
  LoadLeaderboard(side);
}

void LeaderboardPopup::ClearBoard() {
  Kill(std::exchange(delayedClear, nullptr));
  scrollPanel->StopMovement();
  cardContainer->SetAnchoredPosition({0, 0});
  yourLeaderboardEntry->object->SetActive(false);
  for (auto& card : cards) card->object->SetActive(false);
}

void LeaderboardPopup::LoadLeaderboard(Side side) {
  auto& calls = Data_Common::ServerCalls();
  if (const auto versus = std::dynamic_pointer_cast<VersusInfo>(eventInfo)) {
    const Row<DVersusLeague> league = side == Side::Left ? versus->CurrentLeague() : nullptr;
    const std::string allLeagues = "";
    return RequestLeaderboard(side, calls.statsVersusLeaderboard(), league ? league->id : allLeagues, versus->RoundNumber());
  }
  const int currentRound = eventInfo ? roundNumberOverride.value_or(eventInfo->RoundNumber()) : 0;
  const int round = side == Side::Left ? currentRound : currentRound - 1;
  const bool hasLeaderboard = eventInfo && round > 0;
  if (!hasLeaderboard) return OnLeaderboardLoaded(side, /*item=*/nullptr, ErrorCode::SUCCESS);  // shows an empty board
  RequestLeaderboard(side, calls.statsChallengeLeaderboard(), eventInfo->TierID(), round);
}

void LeaderboardPopup::RequestLeaderboard(Side side, Row<DServerCall> call, const Value& group, int round) {
  if (!call->CanStartCall()) return LoadLater(side);
  constexpr int page = 1;  // a single page contains all rows that are shown
  constexpr int includeUser = 1, ascending = 0;
  const int perPage = Data_Gameplay::Settings().Globals()->leaderboardMaxShow;
  const delegateLoaded onLoaded =
      To(this, [this, side](Row<DServerCall> item, int error) { OnLeaderboardLoaded(side, item, error); });
  call->Call(Value::List{eventInfo->ID(), group, round, page, perPage, includeUser, ascending}, onLoaded);
}

// Tries again in a moment. The call is still running, for the other tab or for a popup that was closed.
void LeaderboardPopup::LoadLater(Side side) {
  const auto load = [this, side] {
    if (!IsDestroyed() && !IsClosing() && side == selectedSide && !SelectedBoard().isLoaded) LoadLeaderboard(side);
  };
  Tween::Delay(.2f, To(this, load))->SetUnscaled();
}

void LeaderboardPopup::OnLeaderboardLoaded(Side side, Row<DServerCall> item, int error) {
  if (IsDestroyed() || IsClosing()) return;
  if (error != ErrorCode::SUCCESS) {
    if (side == selectedSide) {
      ClearBoard();
      ShowEmptyLabel("");
    }
    return ShowUnhandledError(item, error);
  }
  Board& board = BoardOf(side);
  const Row<DChallenge> challenge = dynamic_cast<DChallenge*>(gameMode.Get());
  board.isLoaded = true;
  if (item) {
    for (const Value& driver : item->GetData()["items"].AsList())
      board.drivers.push_back(ChallengeInfo::ParsePlayerLeaderboardData(driver, challenge));
    if (item->GetData()["userStats"].IsMap())
      board.player = ChallengeInfo::ParsePlayerLeaderboardData(item->GetData()["userStats"], challenge);
  }
  if (side == selectedSide) ShowBoard();
}

void LeaderboardPopup::ShowEmptyLabel(const std::string& text) {
  Tween::KillAll(leaderboardEmptyLabel);
  leaderboardEmptyLabel->SetAlpha(1);
  leaderboardEmptyLabel->object->SetActive(!text.empty());
  leaderboardEmptyLabel->SetText(text);
}

void LeaderboardPopup::ShowBoard() {
  ClearBoard();
  const Driver player = SelectedBoard().player;
  ShowEmptyLabel(SelectedBoard().drivers.empty() ? UICopy::General_LeaderboardEmpty()->copy() : "");
  yourLeaderboardEntry->object->SetActive(player && player->Rank() > 0);
  if (player) yourLeaderboardEntry->Setup(player, gameMode);
  cardContainer->SetHeight(cardHeight * float(SelectedBoard().drivers.size()));
  firstRow.reset();
  UpdateCards();
}

// ---- rows. The list may scroll, so they are updated in each frame.

// Creates enough cards to fill the list on this screen, and some in reserve for scrolling. After a rotation, there may be too few.
void LeaderboardPopup::CreateCards() {
  constexpr size_t reserve = 3;
  const size_t requiredCount = size_t(std::ceil(scrollPanel->rect.Size().y / cardHeight)) + reserve;
  while (cards.size() < requiredCount) {
    cards.push_back(leaderboardEntryToClone->object->Copy(cardContainer->object)->Get<LeaderboardPopupEntry>());
    firstRow.reset();
  }
}

void LeaderboardPopup::EachFrame() {
  UIPopupBase::EachFrame();
  if (SelectedBoard().isLoaded) UpdateCards();
}
void LeaderboardPopup::UpdateCards() {
  const int firstVisible = int(std::floor(cardContainer->AnchoredPosition().y / cardHeight));
  const int topRow = std::max(0, firstVisible - 1);  // one more row, for scrolling
  CreateCards();
  if (topRow != firstRow) {
    firstRow = topRow;
    RearrangeCards();
  }
  PlacePlayerCard();
}

// Assigns the cards to the visible rows. Row i always has card i % cards.size(), so rows that stay visible keep their cards.
void LeaderboardPopup::RearrangeCards() {
  const auto& drivers = SelectedBoard().drivers;
  const size_t first = size_t(firstRow.value());
  for (size_t i = first; i < first + cards.size(); ++i) {
    const Ref<LeaderboardPopupEntry> card = cards[i % cards.size()];
    const bool hasDriver = i < drivers.size() && drivers[i];
    card->object->SetActive(hasDriver);
    if (!hasDriver) continue;
    card->rect.SetAnchoredPosition({0, -cardHeight * float(i)});
    card->Setup(drivers[i], gameMode);
  }
}

// Places the player's card on the player's row, or, if that row has scrolled out of view, at the nearest edge of the list.
void LeaderboardPopup::PlacePlayerCard() {
  const Driver player = SelectedBoard().player;
  if (!player) return;
  const auto& drivers = SelectedBoard().drivers;
  const auto playerOnBoard =
      std::ranges::find_if(drivers, [&](auto& driver) { return driver && driver->UserID() == player->UserID(); });
  const float row = playerOnBoard == drivers.end() ? float(player->Rank() - 1) : float(playerOnBoard - drivers.begin());

  engine::RectTransform& card = yourLeaderboardEntry->rect;
  card.SetAnchorMin({0, 1});
  card.SetAnchorMax({1, 1});
  card.SetPivot({.5f, 1});
  const float rowY = cardContainer->AnchoredPosition().y - cardHeight * row;
  const float lowestY = std::min(card.Size().y - scrollPanel->rect.Size().y, 0.f);
  card.SetAnchoredPosition({0, Clamp(rowY, lowestY, 0.f)});
}

// ---- buttons

static void TrackRewards(Row<DTracking> event, const char* eventType, const std::string& name) {
  event->LogEvent({.category = {eventType, name, "Leaderboard"}, .action = {"Press"}, .label = {"Rewards"}});
}

// A press on the league's icon shows the prizes of a versus league; challenges have a button for theirs.
void LeaderboardPopup::OnTierClick() {
  const auto versus = std::dynamic_pointer_cast<VersusInfo>(eventInfo);
  if (versus && versus->CurrentLeague()) TrackRewards(Data_Common::Tracking().Event_Race(), "Versus", versus->CurrentLeague()->en);
  VersusLeaguesPopup::Open(dynamic_cast<DVersus*>(gameMode.Get()), versus);
}
void LeaderboardPopup::OnPrizesClick() {
  TrackRewards(Data_Common::Tracking().Event_Events(), "Challenge", gameMode->GetEnglishSplit(0));
  CasePrizesPopup::ShowCasePrizesPopup(eventInfo);
}

void LeaderboardPopup::OnPopupClosed() {
  Kill(delayedClear);
  CountdownTimersManager::RemoveTimer(timer);
  UIPopupBase::OnPopupClosed();
}

}  // namespace UI::Popups
