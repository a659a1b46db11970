/*
 * Shows the best players of a challenge as rows copied from a prototype. InitChallengeLeaderboard
 * can be called again with newer data, since it removes the old rows before it adds others.
 * ArrangeLeaderboardData settles who is shown before a row is made, so AddRows gets four entries,
 * none of them null.
 */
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
  const bool isEmpty = !challenge->TopPlayers()[0];  // players are sorted by rank
  object->SetActive(true);
  ShowHeader(*challenge, isEmpty);
  leaderboardInterimContainer->SetActive(isEmpty);
  // The prototype serves only for copying and stays hidden, which is why AddRows activates each
  // copy.
  leaderboardEntryToClone->object->SetActive(false);
  for (auto& row : rows) row->object->Destroy();
  rows.clear();
  if (!isEmpty) AddRows(*challenge);

  const Ref<CanvasGroup> canvasGroup = object->Get<CanvasGroup>();
  // A fade from an earlier call may still be running and would override the alpha set next.
  Tween::KillAll(canvasGroup);
  // The empty state appears at once, while a list with rows starts invisible and fades in.
  canvasGroup->SetAlpha(isEmpty ? 1 : 0);
  if (!isEmpty) Tween::Fade(canvasGroup, 1, /*duration=*/1);
}

void LiveEventLeaderboard::ShowHeader(const ChallengeInfo& challenge, bool isEmpty) {
  const bool isTakedown = challenge.DChallenge()->IsTakedown();
  const bool isRoundOver = challenge.HasPrize();  // until the prize is claimed, the server describes the past round
  carRestrictionsCalendarButton->SetActive(!isRoundOver && !challenge.CarRestrictions().empty());
  // A past round without any result keeps the plain title, as there are no results to announce.
  leaderboardHeader->SetText((isRoundOver && !isEmpty ? UICopy::GameEnd_Results() : UICopy::General_Leaderboard())->copy());
  takedownTargetIcon->SetActive(!isEmpty && isTakedown);
  pointsUnit->object->SetActive(!isEmpty);
  pointsUnit->SetText((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
}

void LiveEventLeaderboard::AddRows(const ChallengeInfo& challenge) {
  const Ref<SceneObject> prototype = leaderboardEntryToClone->object;
  for (auto& player : ArrangeLeaderboardData(challenge)) {
    const auto row = prototype->Copy(prototype->Parent())->Get<LeaderboardEntryEventsPanel>();
    row->object->SetActive(true);
    row->Setup(player, challenge.DChallenge()->IsTakedown());
    rows.push_back(row);
  }
}

// ---- which players are shown

// Returns the data of a row without a driver.
static ChallengeInfo::Player VacantRank(int rank) {
  const auto row = MakeShared<OpponentLeaderboardData>(
      /*userID=*/0, UICopy::General_Awaiting_Player()->copy(), /*countryCode=*/"", /*avatarURL=*/"", /*avatarID=*/0);
  row->UpdateRank(rank);
  return row;
}

LiveEventLeaderboard::Players LiveEventLeaderboard::ArrangeLeaderboardData(const ChallengeInfo& challenge) {
  Players players = challenge.TopPlayers();
  const ChallengeInfo::Player user = challenge.YourLeaderboardData();
  // Vacant ranks are null in this list, so each entry is tested before its ID is read.
  const auto userPlace =
      std::ranges::find_if(players, [](auto& player) { return player && player->UserID() == Storage::User().UserID(); });
  const bool isUserListed = userPlace != players.end();
  const bool isListFull = bool(players.back());  // false: there are fewer participants than rows, so all are listed

  // If the list is full and lacks the user, a user at rank 27 takes index 3, and the first three
  // rows stay. A user whose rank is below 1 is not added.
  if (user && isUserListed) *userPlace = user;  // the player's own data is more recent than the list
  else if (user && user->Rank() >= 1 && isListFull) players.back() = user;

  // This has to come last, because the steps above recognise vacant ranks by null and a
  // placeholder would make the list look full. A gap at index 2 becomes rank 3.
  for (size_t i = 0; i < players.size(); ++i)
    if (!players[i]) players[i] = VacantRank(int(i) + 1);
  return players;
}
