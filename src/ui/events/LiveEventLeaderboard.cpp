#include "ui/events/LiveEventLeaderboard.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/UserData.h"

using namespace engine;

REGISTER(LiveEventLeaderboard);

void LiveEventLeaderboard::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(leaderboardEntryToClone);
  FIELD(carRestrictionsCalendarButton);
  FIELD(leaderboardInterimContainer);
  FIELD(takedownTargetIcon);
  FIELD(leaderboardHeader);
  FIELD(pointsUnit);
}

void LiveEventLeaderboard::InitChallengeLeaderboard(const Shared<ChallengeInfo>& challenge) {
  const bool isTakedown = challenge->DChallenge()->IsTakedown();
  const bool isEmpty = !challenge->TopPlayers()[0];  // players are sorted by rank
  const bool isRoundOver = challenge->HasPrize();    // the prize of the last round waits to be claimed
  object->SetActive(true);
  const Ref<CanvasGroup> canvasGroup = object->Get<CanvasGroup>();
  Tween::KillAll(canvasGroup);
  canvasGroup->SetAlpha(isEmpty ? 1 : 0);  // an empty leaderboard appears at once, without a fade
  Tween::Fade(canvasGroup, 1, /*duration=*/1);

  carRestrictionsCalendarButton->SetActive(!isRoundOver && !challenge->CarRestrictions().empty());
  leaderboardInterimContainer->SetActive(isEmpty);
  pointsUnit->object->SetActive(!isEmpty);
  takedownTargetIcon->SetActive(!isEmpty && isTakedown);
  pointsUnit->SetText((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
  leaderboardHeader->SetText((isRoundOver && !isEmpty ? UICopy::GameEnd_Results() : UICopy::General_Leaderboard())->copy());

  for (auto& item : items) item->object->Destroy();
  items.clear();
  leaderboardEntryToClone->object->SetActive(false);
  if (isEmpty) return;
  for (auto& player : ArrangeLeaderboardData(*challenge)) {
    items.push_back(
        leaderboardEntryToClone->object->Copy(leaderboardEntryToClone->object->Parent())->Get<LeaderboardEntryEventsPanel>());
    items.back()->object->SetActive(true);
    items.back()->Setup(player, isTakedown);
  }
}

// A row without a driver, for a vacant rank.
static ChallengeInfo::Player VacantRank(int rank) {
  const auto row = MakeShared<OpponentLeaderboardData>(
      /*userID=*/0, UICopy::General_Awaiting_Player()->copy(), /*countryCode=*/"", /*avatarURL=*/"", /*avatarID=*/0);
  row->UpdateRank(rank);
  row->UpdateScore(-1);  // hides the score
  return row;
}

std::array<ChallengeInfo::Player, 4> LiveEventLeaderboard::ArrangeLeaderboardData(const ChallengeInfo& challenge) {
  std::array<ChallengeInfo::Player, 4> rows = challenge.TopPlayers();
  const ChallengeInfo::Player user = challenge.YourLeaderboardData();
  const auto userRow =
      std::ranges::find_if(rows, [](auto& player) { return player && player->UserID() == Storage::User().UserID(); });
  // The player's own data is more recent than the list. If the player isn't among the top four, the last row shows the player; but
  // if that row is vacant, the list already contains all players.
  if (user && userRow != rows.end()) *userRow = user;
  else if (user && user->Rank() >= 1 && rows.back()) rows.back() = user;

  for (size_t i = 0; i < rows.size(); ++i)
    if (!rows[i]) rows[i] = VacantRank(int(i) + 1);
  return rows;
}
