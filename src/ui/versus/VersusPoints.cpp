#include "ui/versus/VersusPoints.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "toolkit/framework/AnimationHelper.h"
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

void VersusPoints::Stop() {
  for (auto& tween : tweens) Kill(tween);
  tweens.clear();
  isPlaying = false;
  inputLock.reset();
}
void VersusPoints::End() {
  isPlaying = false;
  inputLock.reset();
  onDone();
}

// Skips the animation if the player touches the screen or presses a key.
void VersusPoints::EachFrame() {
  if (isPlaying && Input::IsAnyPressed()) Skip();
}
void VersusPoints::Skip() {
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

// ---- won points

void VersusPoints::PlayGain() {
  constexpr float showerDelay = .5f, countDelay = 1.75f;  // s; the number counts up when the first coins arrive
  inputLock.emplace(/*lockInput=*/true);
  tweens.push_back(CountPoints(countDelay));
  tweens.push_back(Tween::Delay(showerDelay, To<&VersusPoints::ShowerCoins>(this)));
}

void VersusPoints::ShowerCoins() {
  const int gain = endPoints - startPoints;
  coinShower = UI::Header::GetCurrencyShower(/*showOverPopup=*/true);  // borrows the header's flying coins
  // Without a header, no coins fly, so all points arrive at once.
  if (!coinShower) return OnPointsReachedBar({.currencyType = eCurrencyType::Respect, .lastCoin = true, .coinValue = gain});
  coinShower->StartShower(eCurrencyType::Respect, gain,
      {.startPosition = Vector2(pointsLabel->rect.Position()),
          .endPosition = Vector2(respectIcon->Position()),
          .withTextAnimation = true,
          .OnCoinReachedDestination = To<&VersusPoints::OnPointsReachedBar>(this)});
}

void VersusPoints::OnPointsReachedBar(CurrencyShowerController::CoinData coin) {
  if (!isPlaying) return;
  if (!coin.lastCoin) return respectProgress->BounceIncrement(coin.coinValue, /*withFlash=*/false);
  respectProgress->SetProgress(float(endPoints));
  End();
}

// ---- lost points

// The loss appears above the number, rises and fades. Soon after, the bar drains, and the number counts down.
void VersusPoints::PlayLoss() {
  constexpr float startDelay = .75f;                                            // s
  constexpr float barDelay = startDelay + .25f, countDelay = startDelay + .5f;  // s
  constexpr float riseDuration = 2, riseHeight = 100;                           // s; units
  constexpr float drainDuration = .75f;                                         // s
  RectTransform& loss = pointsLostLabel->rect;
  // The loss appears above the right half of the number.
  const Vector2 upperRightOffset = Vector2(pointsLabel->rect.Width(), loss.Height()) * .25f;
  const Vector2 startPosition = pointsLabel->rect.AnchoredPosition() + upperRightOffset;
  pointsLostLabel->SetText(std::to_string(endPoints - startPoints));
  pointsLostLabel->SetAlpha(1);
  loss.SetAnchoredPosition(startPosition);
  loss.SetLocalScale(0.f);

  const auto showLoss = To(this, [this] { pointsLostLabel->object->SetActive(true); });
  const auto drainBar =
      To(this, [this] { respectProgress->AnimateToValue(float(endPoints), To<&VersusPoints::End>(this), drainDuration); });
  tweens = {
      Tween::AnchorMoveY(&loss, startPosition.y + riseHeight, riseDuration)->SetDelay(startDelay)->OnStart(showLoss),
      Tween::Fade(pointsLostLabel, 0, riseDuration)->SetEase(Ease::InQuad)->SetDelay(startDelay),
      Tween::Scale(&loss, 1, riseDuration)->SetEase(Ease::OutExpo)->SetDelay(startDelay),
      CountPoints(countDelay),
      Tween::Delay(barDelay, drainBar),
  };
}
