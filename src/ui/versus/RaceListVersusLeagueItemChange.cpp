#include "engine/core/Log.h"
#include "meta/versus/VersusInfo.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "ui/framework/AnimationHelper.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/RaceListModule.h"
#include "ui/versus/RaceListVersusLeagueItem.h"
#include "ui/widgets/DynamicHeadline.h"
#include "ui/widgets/ProgressBar.h"
#include "ui/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Home {

void RaceListVersusLeagueItem::PlayChange() {
  const bool isItsCard = state == (progress == LeagueProgress::None ? State::Current : State::Previous);
  if (!isItsCard || !scoreChange || isPlayingChange) return;
  const bool hasCasesToShow = Storage::User().CaseData().AreAnySlotCasesPending();
  const float delay = hasCasesToShow ? 3.5f : 0;       // s: they come first
  isPlayingChange = true;
  info->ResetScoreChange();
  scoreChange > 0 ? AnimatePointsGained(score - scoreChange, delay) : AnimatePointsLost(score - scoreChange, delay);
}

void RaceListVersusLeagueItem::HoldInput(bool to) { if (std::exchange(holdsInput, to) != to) UIScreenManager::LockUIInput(to); }

void RaceListVersusLeagueItem::StopChange() {
  for (auto& tween : changeTweens) Kill(tween);
  changeTweens.clear();
  isPlayingChange = false;
  HoldInput(false);
}

// ---- more points: coins fly into the bar

void RaceListVersusLeagueItem::AnimatePointsGained(int from, float delay) {
  HoldInput(true);
  changeTweens.push_back(AnimationHelper::AnimateNumber(respectLabel, from, score, false, .75f, {}, "", delay + 1.75f));
  changeTweens.push_back(Tween::Delay(delay + .5f, {this, [this] {
    const Ref<CurrencyShowerController> shower = Header::GetCurrencyShower(true);
    if (shower)
      return shower->StartShower(eCurrencyType::Respect, scoreChange, Vector2(respectLabel->rect.Position()), Vector2(respectIcon->Position()), 1, true,
                                 To<&RaceListVersusLeagueItem::OnPointsReachedBar>(this), 0);
    LogError("RaceListVersusLeagueItem: there are no coins to show the points with");
    OnPointsReachedBar({eCurrencyType::Respect, true, scoreChange});
  }}));
}

void RaceListVersusLeagueItem::OnPointsReachedBar(CurrencyShowerController::CoinData coin) {
  if (!isPlayingChange) return;
  if (!coin.lastCoin) return respectProgress->BounceIncrement(coin.coinValue, false);
  respectProgress->SetProgress(float(score));
  if (progress == LeagueProgress::None) return isPlayingChange = false, HoldInput(false);
  leagueMastered->object->SetActive(true);
  leagueMastered->Animate(0, true);
  LeaveLeagueAfter(1);
}

// ---- fewer points: they rise from the number and fade, and the bar drains

void RaceListVersusLeagueItem::AnimatePointsLost(int from, float delay) {
  HoldInput(progress != LeagueProgress::None);
  const float begins = delay + .75f;                   // s
  engine::RectTransform& label = respectPointsLostLabel->rect;
  const Vector2 at = respectLabel->rect.AnchoredPosition() + Vector2(respectLabel->rect.Width(), label.Height()) * .25f;
  respectPointsLostLabel->SetText(std::to_string(scoreChange));
  respectPointsLostLabel->SetColor(respectPointsLostLabel->Color().Alpha(1));
  label.SetAnchoredPosition(at), label.SetLocalScale(0.f);
  changeTweens.push_back(Tween::AnchorMoveY(&label, at.y + 100, 2)->SetDelay(begins)->OnStart({this, [this] { respectPointsLostLabel->object->SetActive(true); }}));
  changeTweens.push_back(Tween::Fade(respectPointsLostLabel, 0, 2)->SetEase(Ease::InQuad)->SetDelay(begins));
  changeTweens.push_back(Tween::Scale(&label, 1, 2)->SetEase(Ease::OutExpo)->SetDelay(begins));
  changeTweens.push_back(AnimationHelper::AnimateNumber(respectLabel, from, score, false, .75f, {}, "", begins + .5f));
  changeTweens.push_back(Tween::Delay(begins + .25f, {this, [this] {
    respectProgress->AnimateToValue(float(score), {this, [this] {
      if (progress != LeagueProgress::None) return LeaveLeagueAfter(.75f);
      isPlayingChange = false;
    }}, .75f);
  }}));
}

// ---- another league

void RaceListVersusLeagueItem::LeaveLeagueAfter(float seconds) {
  changeTweens.push_back(Tween::Delay(seconds, To<&RaceListVersusLeagueItem::TransitionToNextLeague>(this)));
}

void RaceListVersusLeagueItem::TransitionToNextLeague() {
  InitData();                                          // the change is told: from now on the league is done, or once reached
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->RaceModule()->RaceListModule()->VersusScrollToCurrent();
}

// ---- its prize was fetched

void RaceListVersusLeagueItem::AnimateClaimed() {
  info->PrizeClaimedLeague = nullptr;
  CheckState();
  SetInfo(), SetProgress();
  claimHighlight->object->SetActive(true);
  claimHighlight->SetColor(claimHighlight->Color().Alpha(1));
  changeTweens.push_back(Tween::Fade(claimHighlight, 0, .3f)->SetDelay(.15f)->OnComplete({this, [this] { claimHighlight->object->SetActive(false); }}));
}

}  // namespace UI::Home
