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

void RaceListVersusLeagueItem::PlayChange() {
  if (!AnimatesChange() || !scoreChange || IsPlayingChange()) return;
  points->Show(score - scoreChange);
  changeRoutine = StartRoutine(PlayChangeWhenVisible());
}

// The card may be covered by a popup, by another screen, or by won cases, which are shown first.
static bool IsCovered() {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  return UIPopupManager::IsAnyPopupOpen() || UIScreenManager::Transitioning() || (home && home->IsShowingCases());
}

Routine RaceListVersusLeagueItem::PlayChangeWhenVisible() {
  while (IsCovered()) co_await NextFrame();
  info->ResetScoreChange();
  if (progress == LeagueProgress::Down) inputLock.emplace(/*lockInput=*/true);  // won points lock it themselves
  points->PlayChange(score - scoreChange, score, To<&RaceListVersusLeagueItem::OnPointsShown>(this));
}
bool RaceListVersusLeagueItem::IsPlayingChange() const {
  return (changeRoutine && !changeRoutine->IsDone()) || points->IsPlaying() || inputLock;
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
  inputLock.emplace(/*lockInput=*/true);
  const bool isMastered = progress == LeagueProgress::Up;
  const float pause = isMastered ? 1 : .75f;  // s
  leagueMastered->object->SetActive(isMastered);
  if (isMastered) leagueMastered->Animate({.force = true});
  leagueTransition = Tween::Delay(pause, To<&RaceListVersusLeagueItem::TransitionToNextLeague>(this));
}

// Updates the card's layout, which ends its animation. If that was showing a change of league, the list scrolls to the new one.
void RaceListVersusLeagueItem::OnOrientationChanged(bool) {
  if (!Data()) return;
  const bool hasAnimationBegun = IsPlayingChange() && !info->ScoreChange();  // PlayChangeWhenVisible resets the change
  if (hasAnimationBegun && progress != LeagueProgress::None) TransitionToNextLeague();
  else InitData();
}

void RaceListVersusLeagueItem::TransitionToNextLeague() {
  InitData();  // the change has been marked as shown, so the card now shows a completed or a reached league
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>())
    home->RaceModule()->RaceListModule()->VersusScrollToCurrent();
}

// ---- claimed prize

void RaceListVersusLeagueItem::AnimateClaimed() {
  info->PrizeClaimedLeague = nullptr;
  InitData();  // shows the league's state without the prize
  claimHighlight->object->SetActive(true);
  claimHighlight->SetAlpha(1);
  Tween::KillAll(claimHighlight);
  Tween::Fade(claimHighlight, 0, .3f)->SetDelay(.15f)->OnComplete(To(this, [this] { claimHighlight->object->SetActive(false); }));
}

}  // namespace UI::Home
