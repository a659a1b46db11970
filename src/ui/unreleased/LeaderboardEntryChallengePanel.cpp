/*
 * Lets several drivers take turns in one leaderboard row. A repeating timer fades the row out,
 * ShowNextPlayer() swaps the driver while it is invisible, and the row fades in again.
 */
#include "ui/unreleased/LeaderboardEntryChallengePanel.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(LeaderboardEntryChallengePanel);

constexpr float playerFadeDuration = .15f;  // s

void LeaderboardEntryChallengePanel::Setup(const Opponent& driver, bool isTakedown, bool stopRotation) {
  isTakedownChallenge = isTakedown;
  if (stopRotation) {
    // The calls from this class pass false for stopRotation, since their driver is an element of
    // this list and would be destroyed here.
    ClearAdditionalPlayerData();
    StopTopPlayerRotation();
  }
  LeaderboardEntryEventsPanel::Setup(driver, isTakedown);
}

void LeaderboardEntryChallengePanel::StartTopPlayersRotation(bool isTakedown) {
  if (topPlayersRotationTween || playerDatas.empty()) return;
  constexpr float interval = 3;  // s
  Setup(playerDatas.front(), isTakedown, /*stopRotation=*/false);
  topPlayersRotationTween = Tween::Delay(interval, To<&LeaderboardEntryChallengePanel::ChangeTopPlayerInfo>(this));
  // Repeats until killed, and regardless of the game's time scale.
  topPlayersRotationTween->SetLoops(-1)->SetUnscaled();
}
void LeaderboardEntryChallengePanel::StopTopPlayerRotation() {
  Kill(std::exchange(topPlayersRotationTween, nullptr));
  // StartTopPlayersRotation() begins with the first driver, so the index has to match it.
  playerDataCurrentIndex = 0;
  const Ref<CanvasGroup> group = object->Get<CanvasGroup>();
  Tween::KillAll(group);
  // The fade may have been stopped halfway.
  group->SetAlpha(1);
}
void LeaderboardEntryChallengePanel::AtDestruction() {
  Kill(topPlayersRotationTween);
  LeaderboardEntryEventsPanel::AtDestruction();
}

void LeaderboardEntryChallengePanel::ChangeTopPlayerInfo() {
  Tween::Fade(object->Get<CanvasGroup>(), 0, playerFadeDuration)
      ->SetUnscaled()
      ->OnComplete(To<&LeaderboardEntryChallengePanel::ShowNextPlayer>(this));
}
void LeaderboardEntryChallengePanel::ShowNextPlayer() {
  if (playerDatas.empty()) return;
  // With three drivers, the index runs 0, 1, 2, 0. The size is read each time, so drivers added
  // meanwhile join in.
  playerDataCurrentIndex = (playerDataCurrentIndex + 1) % playerDatas.size();
  Setup(playerDatas[playerDataCurrentIndex], isTakedownChallenge, /*stopRotation=*/false);
  Tween::Fade(object->Get<CanvasGroup>(), 1, playerFadeDuration)->SetUnscaled();
}
