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

static bool IsCovered() {  // also by won cases, which are shown first
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  return UIPopupManager::IsAnyPopupOpen() || UIScreenManager::Transitioning() || (home && home->IsShowingCases());
}

Routine RaceListVersusLeagueItem::PlayChangeWhenVisible() {
  while (IsCovered()) co_await NextFrame();
  info->ResetScoreChange();
  LockInput(progress == LeagueProgress::Down);  // VersusPoints locks the input itself when points are won
  points->PlayChange(score - scoreChange, score, To<&RaceListVersusLeagueItem::OnPointsShown>(this));
}
bool RaceListVersusLeagueItem::IsPlayingChange() const {
  return (changeRoutine && !changeRoutine->IsDone()) || points->IsPlaying() || hasLockedInput;
}

void RaceListVersusLeagueItem::LockInput(bool to) {
  if (hasLockedInput == to) return;
  hasLockedInput = to;
  UIScreenManager::LockUIInput(to);
}

void RaceListVersusLeagueItem::StopChange() {
  if (changeRoutine) changeRoutine->Stop();
  if (points) points->Stop();
  Kill(std::exchange(leagueTransition, nullptr));
  LockInput(false);
}

// ---- change of league

void RaceListVersusLeagueItem::OnPointsShown() {
  if (progress == LeagueProgress::None) return;
  LockInput(true);
  const bool isMastered = progress == LeagueProgress::Up;
  leagueMastered->object->SetActive(isMastered);
  if (isMastered) leagueMastered->Animate({.force = true});
  leagueTransition = Tween::Delay(isMastered ? 1 : .75f, To<&RaceListVersusLeagueItem::TransitionToNextLeague>(this));
}

// InitData would drop the change that is being animated. So a change of league is completed at once instead.
void RaceListVersusLeagueItem::OnOrientationChanged(bool) {
  if (!Data()) return;
  const bool isLeaving = progress != LeagueProgress::None && IsPlayingChange() && !info->ScoreChange();
  if (isLeaving) TransitionToNextLeague();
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
