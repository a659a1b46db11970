#include "engine/animation/Tween.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Settings.h"
#include "game/data/sheets/ui/Copy/Setup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/UnhandledError.h"
#include "ui/events/LeaderboardPopup.h"

using namespace engine;

namespace UI::Popups {

void LeaderboardPopup::LoadLeaderboard(Side side) {
  if (!eventInfo) return FinishLoading(side);  // the server hasn't sent the event yet: the board stays empty
  if (const auto versus = std::dynamic_pointer_cast<VersusInfo>(eventInfo)) LoadLeague(side, *versus);
  else LoadRound(side);
}

// The left tab lists the player's league, the right one all leagues.
void LeaderboardPopup::LoadLeague(Side side, const VersusInfo& versus) {
  const Row<DVersusLeague> league = side == Side::Left ? versus.CurrentLeague() : nullptr;
  const std::string allLeagues = "";
  const Row<DServerCall> call = Data_Common::ServerCalls().statsVersusLeaderboard();
  RequestLeaderboard(side, call, league ? league->id : allLeagues, versus.RoundNumber());
}

// The left tab lists a round of the challenge, the right one the round before.
void LeaderboardPopup::LoadRound(Side side) {
  const int leftRound = roundNumberOverride.value_or(eventInfo->RoundNumber());
  const int round = side == Side::Left ? leftRound : leftRound - 1;
  if (round < 1) return FinishLoading(side);  // there is no such round: the board stays empty
  RequestLeaderboard(side, Data_Common::ServerCalls().statsChallengeLeaderboard(), eventInfo->TierID(), round);
}

void LeaderboardPopup::RequestLeaderboard(Side side, Row<DServerCall> call, const std::string& group, int round) {
  if (!call->CanStartCall()) return LoadLater(side);
  const Value::List arguments{
      eventInfo->ID(), group, round,
      /*page=*/1,  // a single page contains all rows that are shown
      /*perPage=*/Data_Gameplay::Settings().Globals()->leaderboardMaxShow,
      /*includeUser=*/1,
      /*asc=*/0,  // the best first
  };
  const delegateLoaded onLoaded =
      To(this, [this, side](Row<DServerCall> item, int error) { OnLeaderboardLoaded(side, item, error); });
  call->Call(arguments, onLoaded);
}

// Tries again in a moment, because the same server call is still running for the other tab or for a popup that was closed.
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
      HideMessage();
    }
    return ShowUnhandledError(item, error);
  }

  Board& board = BoardOf(side);
  const Row<DChallenge> challenge = dynamic_cast<DChallenge*>(gameMode.Get());
  for (const Value& driver : item->GetList("items"))
    board.drivers.push_back(ChallengeInfo::ParsePlayerLeaderboardData(driver, challenge));
  const Value& player = item->GetData()["userStats"];
  if (player.IsMap()) board.player = ChallengeInfo::ParsePlayerLeaderboardData(player, challenge);
  FinishLoading(side);
}

void LeaderboardPopup::FinishLoading(Side side) {
  BoardOf(side).isLoaded = true;
  if (side == selectedSide) ShowBoard();
}

// ---- the message in place of the list

// Replaces the previous board by a text. This takes a moment: if the new board is loaded sooner, it replaces the previous one
// directly.
void LeaderboardPopup::ShowLoadingText() {
  constexpr float delay = .3f, fadeDuration = .2f;  // s
  Kill(delayedClear);
  delayedClear = Tween::Delay(delay, To<&LeaderboardPopup::ClearBoard>(this));
  delayedClear->SetUnscaled();
  ShowMessage(UICopy::Setup_DailyChallenge_Loading_Leaderboard()->copy());
  leaderboardEmptyLabel->SetAlpha(0);
  Tween::Fade(leaderboardEmptyLabel, 1, fadeDuration)->SetDelay(delay)->SetUnscaled();
}

void LeaderboardPopup::ShowMessage(const std::string& text) {
  Tween::KillAll(leaderboardEmptyLabel);  // a loading text may be fading in
  leaderboardEmptyLabel->SetAlpha(1);
  leaderboardEmptyLabel->SetText(text);
  leaderboardEmptyLabel->object->SetActive(true);
}

void LeaderboardPopup::HideMessage() { leaderboardEmptyLabel->object->SetActive(false); }

}  // namespace UI::Popups
