#include "ui/versus/VersusPoints.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(VersusPoints);

void VersusPoints::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(pointsLabel);
  FIELD(pointsLostLabel);
  FIELD(respectIcon);
  FIELD(respectProgress);
}

void VersusPoints::Show(int points) {
  Stop();
  pointsLabel->SetText(StringHelpers::FormatValueCommas(points));
  pointsLostLabel->object->SetActive(false);
}

void VersusPoints::PlayChange(int newStartPoints, int newEndPoints, Callback<> callback) {
  Show(newStartPoints);
  startPoints = newStartPoints;
  endPoints = newEndPoints;
  isPlaying = true;
  coinShower = nullptr;
  onDone = std::move(callback);
  if (endPoints > startPoints) PlayGain();
  else PlayLoss();
}

void VersusPoints::LockInput(bool lock) {
  if (hasLockedInput == lock) return;
  hasLockedInput = lock;
  UIScreenManager::LockUIInput(lock);
}
void VersusPoints::Stop() {
  for (auto& tween : tweens) Kill(tween);
  tweens.clear();
  isPlaying = false;
  LockInput(false);
}
void VersusPoints::End() {
  isPlaying = false;
  LockInput(false);
  onDone();
}

void VersusPoints::EachFrame() {
  if (!isPlaying || !Input::IsAnyPressed()) return;
  Show(endPoints);
  respectProgress->KillAnimateValue();
  respectProgress->SetProgress(float(endPoints));
  if (coinShower) coinShower->object->SetActive(false);
  End();
}

Ref<Tween> VersusPoints::CountPoints(float delay) {
  constexpr float duration = .75f;  // s
  return AnimationHelper::AnimateNumber(pointsLabel, startPoints, endPoints, {.duration = duration, .delay = delay});
}
void VersusPoints::PlayGain() {
  LockInput(true);
  tweens.push_back(CountPoints(/*delay=*/1.75f));
  tweens.push_back(Tween::Delay(.5f, To(this, [this] {
    coinShower = UI::Header::GetCurrencyShower(/*showOverPopup=*/true);
    if (coinShower)
      coinShower->StartShower(eCurrencyType::Respect, endPoints - startPoints,
          {.startPosition = Vector2(pointsLabel->rect.Position()),
              .endPosition = Vector2(respectIcon->Position()),
              .withTextAnimation = true,
              .OnCoinReachedDestination = To<&VersusPoints::OnPointsReachedBar>(this)});
    else OnPointsReachedBar({.currencyType = eCurrencyType::Respect, .lastCoin = true, .coinValue = endPoints - startPoints});
  })));
}
void VersusPoints::OnPointsReachedBar(CurrencyShowerController::CoinData coin) {
  if (!isPlaying) return;
  if (!coin.lastCoin) return respectProgress->BounceIncrement(coin.coinValue, /*withFlash=*/false);
  respectProgress->SetProgress(float(endPoints));
  End();
}

void VersusPoints::PlayLoss() {
  constexpr float startDelay = .75f;  // s
  RectTransform& labelRect = pointsLostLabel->rect;
  const Vector2 startPosition =
      pointsLabel->rect.AnchoredPosition() + Vector2(pointsLabel->rect.Width(), labelRect.Height()) * .25f;
  pointsLostLabel->SetText(std::to_string(endPoints - startPoints));
  pointsLostLabel->SetAlpha(1);
  labelRect.SetAnchoredPosition(startPosition);
  labelRect.SetLocalScale(0.f);
  tweens.push_back(Tween::AnchorMoveY(&labelRect, startPosition.y + 100, 2)->SetDelay(startDelay)->OnStart(To(this, [this] {
    pointsLostLabel->object->SetActive(true);
  })));
  tweens.push_back(Tween::Fade(pointsLostLabel, 0, 2)->SetEase(Ease::InQuad)->SetDelay(startDelay));
  tweens.push_back(Tween::Scale(&labelRect, 1, 2)->SetEase(Ease::OutExpo)->SetDelay(startDelay));
  tweens.push_back(CountPoints(startDelay + .5f));
  tweens.push_back(Tween::Delay(startDelay + .25f,
      To(this, [this] { respectProgress->AnimateToValue(float(endPoints), To<&VersusPoints::End>(this), .75f); })));
}
