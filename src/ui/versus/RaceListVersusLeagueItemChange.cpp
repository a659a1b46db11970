#include "game/meta/versus/VersusInfo.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/DynamicHeadline.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/versus/VersusPoints.h"

using namespace engine;

namespace UI::Home {

// The card animates the result in three steps:
//   1. waits until nothing covers it
//   2. counts the points (VersusPoints)
//   3. after a change of league, shows its new state and lets the list scroll to the player's league
// VersusInfo::ScoreChange is 0 from the second step on, so the change isn't animated again.

void RaceListVersusLeagueItem::PlayChange() {
  if (!AnimatesChange() || !scoreChange || IsPlayingChange()) return;
  points->Show(PointsBeforeRace());
  changeRoutine = StartRoutine(PlayChangeWhenVisible());
}
bool RaceListVersusLeagueItem::IsPlayingChange() const {
  return (changeRoutine && !changeRoutine->IsDone()) || points->IsPlaying() || inputLock;
}

// Returns whether a popup, another screen or newly won cases cover the card.
static bool IsCovered() {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  return UIPopupManager::IsAnyPopupOpen() || UIScreenManager::Transitioning() || (home && home->IsShowingCases());
}

Routine RaceListVersusLeagueItem::PlayChangeWhenVisible() {
  while (IsCovered()) co_await NextFrame();
  info->ResetScoreChange();  // the animation uses this card's own copy, scoreChange
  // During a change of league, the input is locked until the animation ends. VersusPoints only locks it while points are won, so a
  // relegation needs its own lock from the beginning.
  if (progress == LeagueProgress::Down) inputLock.emplace(/*lockInput=*/true);
  points->PlayChange(PointsBeforeRace(), score, To<&RaceListVersusLeagueItem::OnPointsShown>(this));
}

void RaceListVersusLeagueItem::StopChange() {
  if (changeRoutine) changeRoutine->Stop();
  if (points) points->Stop();
  Kill(std::exchange(leagueTransition, nullptr));
  inputLock.reset();
}

// ---- change of league

void RaceListVersusLeagueItem::OnPointsShown() {
  if (progress == LeagueProgress::None) return;
  inputLock.emplace(/*lockInput=*/true);                   // after points were lost, the input is locked already
  const bool isMastered = progress == LeagueProgress::Up;  // the player has left this league for a higher one
  const float pause = isMastered ? 1 : .75f;               // s
  leagueMastered->object->SetActive(isMastered);
  if (isMastered) leagueMastered->Animate({.force = true});
  leagueTransition = Tween::Delay(pause, To<&RaceListVersusLeagueItem::TransitionToNextLeague>(this));
}

void RaceListVersusLeagueItem::TransitionToNextLeague() {
  InitData();  // ends the animation and unlocks the input; the card now shows a completed or a reached league
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->RaceModule()->RaceListModule()->VersusScrollToCurrent();
}

// A rotation of the device updates the card's layout, which ends its animation.
void RaceListVersusLeagueItem::OnOrientationChanged(bool) {
  if (!Data()) return;
  const bool hasBegunToCount = IsPlayingChange() && info->ScoreChange() == 0;  // the second step or the third one is running
  if (hasBegunToCount && progress != LeagueProgress::None) TransitionToNextLeague();
  else InitData();
}

// ---- claimed prize

void RaceListVersusLeagueItem::AnimateClaimed() {
  claimHighlight->object->SetActive(true);
  claimHighlight->SetAlpha(1);
  Tween::KillAll(claimHighlight);
  Tween::Fade(claimHighlight, 0, .3f)->SetDelay(.15f)->OnComplete(To(this, [this] { claimHighlight->object->SetActive(false); }));
}

}  // namespace UI::Home
