/*
 * Builds the rows of the results leaderboard by copying template rows, either from the finishing
 * order of a race or from the ranking of a challenge. Both set-ups append to the same list of
 * rows, which Clear empties again. A challenge with at least one row also gets two headings and a
 * looping tween, which switches rows and headings together.
 */
#include "ui/results/RaceEndLeaderboard.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

REGISTER(RaceEndLeaderboard);

// Limit for both kinds of leaderboard. In a challenge it includes the row of a player below the
// leaders.
static constexpr size_t maxEntries = 4;

void RaceEndLeaderboard::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(leaderboardHeader);
  FIELD(statHeaderToClone);
  FIELD(leaderboardPositionBasedRace);
  FIELD(leaderboardEntryDistance);
  FIELD(leaderboardEntryTakedown);
}

void RaceEndLeaderboard::Clear() {
  // The tween has to stop before the headings go: ShowNextStat indexes statHeaders and takes a
  // remainder by its size, which would be a division by zero once the list is empty.
  Kill(std::exchange(alternateTween, nullptr));
  for (const Ref<SceneObject> copied : {leaderboardPositionBasedRace->object, leaderboardEntryDistance->object,
           leaderboardEntryTakedown->object, statHeaderToClone->object})
    copied->SetActive(false);
  for (auto& entry : leaderboardEntries) entry->object->Destroy();
  for (auto& header : statHeaders) header->object->Destroy();
  leaderboardEntries.clear();
  statHeaders.clear();
  // The next challenge starts with heading 0 again, the one that AlternateDisplayedStat makes
  // visible.
  currentStatHeaderIndex = 0;
}

Ref<LeaderboardEntry> RaceEndLeaderboard::AddEntry(Ref<LeaderboardEntry> entryToClone) {
  const Ref<SceneObject> copy = entryToClone->object->Copy(entryToClone->object->Parent());
  // Clear has switched the template row off, so the copy has to be switched on.
  copy->SetActive(true);
  return leaderboardEntries.emplace_back(copy->Get<LeaderboardEntry>());
}

void RaceEndLeaderboard::SetupRegularRace(const Racers& racers) {
  leaderboardHeader->SetText(UICopy::GameEnd_Results()->copy());
  Ref<LeaderboardEntry> player;
  for (size_t i = 0; i < std::min(racers.size(), maxEntries); ++i) {
    if (!racers[i]) continue;  // the car was destroyed meanwhile
    const Ref<LeaderboardEntry> entry = AddEntry(leaderboardPositionBasedRace);
    // The position comes from the index, not from the number of rows. If the second car is gone,
    // the third still gets position 3.
    entry->Setup(racers[i], int(i) + 1);
    // Stays null if the player isn't among the rows shown; then no row is moved.
    if (racers[i]->IsPlayer) player = entry;
  }
  // A player who has crashed or quit comes last.
  if (player && UI::GameEndScreen::DidPlayerCrash) player->object->SetAsLastSibling();
}

// ---- daily challenges

void RaceEndLeaderboard::SetupDailyChallenge(const ChallengeInfo& challenge) {
  // Comes first, because the number of rows decides whether the header is visible and whether
  // scores alternate at all.
  AddChallengeEntries(challenge);
  leaderboardHeader->SetText(UICopy::General_Leaderboard()->copy());
  leaderboardHeader->object->SetActive(!leaderboardEntries.empty());
  if (leaderboardEntries.empty()) return;

  const bool isTakedown = challenge.DChallenge()->IsTakedown();
  AddHeader((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
  AddHeader((isTakedown ? UICopy::GameEnd_Takedowns() : UICopy::General_Checkpoints())->copy());
  // Needs both headings in place, since it accesses the first one directly.
  AlternateDisplayedStat();
}

void RaceEndLeaderboard::AddChallengeEntries(const ChallengeInfo& challenge) {
  const bool isTakedown = challenge.DChallenge()->IsTakedown();
  Ref<LeaderboardEntry> entryToClone = leaderboardEntryDistance;
  if (isTakedown) entryToClone = leaderboardEntryTakedown;

  // Rank 3 gives four leaders, the player among them. Rank 7 gives three leaders, and the player's
  // own row as the fourth. A rank below 1 also leaves three leaders, but adds no row for the
  // player.
  const bool isPlayerLeader = challenge.Rank() >= 1 && challenge.Rank() <= int(maxEntries);
  const size_t leaderCount = isPlayerLeader ? maxEntries : maxEntries - 1;  // the last row is for a player below the leaders
  const bool showsLeaders = isTakedown || challenge.ShowGhosts();           // distance challenges without ghosts have no rivals
  if (showsLeaders) AddLeaders(challenge, leaderCount, entryToClone);

  const bool isBelowLeaders = challenge.Rank() > int(maxEntries);
  if (isBelowLeaders && challenge.YourLeaderboardData()) AddEntry(entryToClone)->Setup(challenge.YourLeaderboardData());
}

// The server may still send the car of an earlier run. Replaces it by the car of this run.
static void UpdateCarOfPlayer(OpponentLeaderboardData& player) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const auto car = mode ? mode->GetPlayerCarData(Progress().currentRace) : nullptr;
  // Without a game mode or a car, the data from the server stays as it is.
  if (car) player.OverrideCarData(*car);
}

void RaceEndLeaderboard::AddLeaders(const ChallengeInfo& challenge, size_t count, Ref<LeaderboardEntry> entryToClone) {
  for (size_t i = 0; i < count; ++i) {
    const auto& leader = challenge.TopPlayers()[i];
    if (!leader) continue;
    // Has to happen before Setup, which fills the row from this data.
    if (leader->UserID() == Storage::User().UserID()) UpdateCarOfPlayer(*leader);
    AddEntry(entryToClone)->Setup(leader);
  }
}

void RaceEndLeaderboard::AddHeader(const std::string& text) {
  const Ref<TextLabel> header = statHeaderToClone->object->Copy(statHeaderToClone->object->Parent())->Get<TextLabel>();
  header->object->SetActive(true);
  header->SetText(text);
  // Headings start transparent, so that only the one chosen later can be seen.
  header->SetAlpha(0);
  statHeaders.push_back(header);
}

void RaceEndLeaderboard::AlternateDisplayedStat() {
  constexpr float displayDuration = 3;  // s
  statHeaders[0]->SetAlpha(1);
  alternateTween = Tween::Delay(displayDuration, To<&RaceEndLeaderboard::ShowNextStat>(this));
  // Repeats without end, so the scores switch every 3 s until Clear or the destruction of the
  // leaderboard kills the tween.
  alternateTween->SetUnscaled()->SetLoops(-1);
}

// Shows the next score in all rows, together with its heading.
void RaceEndLeaderboard::ShowNextStat() {
  constexpr float fadeDuration = .2f;  // s
  constexpr float fadeInDelay = .15f;  // s
  for (auto& entry : leaderboardEntries) entry->ChangeVisibleStat();
  Tween::Fade(statHeaders[currentStatHeaderIndex], 0, fadeDuration)->SetUnscaled();
  // With two headings, the index goes 0, 1, 0 and so on. The line above fades out the old heading,
  // so it must run before this step.
  currentStatHeaderIndex = (currentStatHeaderIndex + 1) % statHeaders.size();
  // The new heading starts at .15 s, while the old one fades until .2 s. They overlap for .05 s,
  // and the change is complete after .35 s, well within the 3 s of display.
  Tween::Fade(statHeaders[currentStatHeaderIndex], 1, fadeDuration)->SetDelay(fadeInDelay)->SetUnscaled();
}
