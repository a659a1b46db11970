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
  onDone = std::move(callback);
  isPlaying = true;
  coinShower = nullptr;  // the coins of the last change may serve another animation by now
  if (endPoints > startPoints) PlayGain();
  else PlayLoss();
}

void VersusPoints::CountPoints(float delay) {
  constexpr float duration = .75f;  // s
  tweens.push_back(AnimationHelper::AnimateNumber(pointsLabel, startPoints, endPoints, {.duration = duration, .delay = delay}));
}

// ---- won points

void VersusPoints::PlayGain() {
  constexpr float showerDelay = .5f;   // s
  constexpr float countDelay = 1.75f;  // s; by then, most coins have arrived
  inputLock.emplace(/*lockInput=*/true);
  CountPoints(countDelay);
  tweens.push_back(Tween::Delay(showerDelay, To<&VersusPoints::ShowerCoins>(this)));
}

void VersusPoints::ShowerCoins() {
  const int gain = endPoints - startPoints;
  coinShower = UI::Header::GetCurrencyShower(/*showOverPopup=*/true);
  // Without a header, no coins fly, so all points arrive at once.
  if (!coinShower) return OnPointsReachedBar({.currencyType = eCurrencyType::Respect, .lastCoin = true, .coinValue = gain});
  coinShower->StartShower(eCurrencyType::Respect, gain,
      {.startPosition = Vector2(pointsLabel->rect.Position()),
          .endPosition = Vector2(respectIcon->Position()),
          .withTextAnimation = true,
          .OnCoinReachedDestination = To<&VersusPoints::OnPointsReachedBar>(this)});
}

void VersusPoints::OnPointsReachedBar(CurrencyShowerController::CoinData coin) {
  if (!isPlaying) return;  // the coins fly on after Stop
  if (!coin.lastCoin) return respectProgress->BounceIncrement(coin.coinValue, /*withFlash=*/false);
  respectProgress->SetProgress(float(endPoints));
  Finish();
}

// ---- lost points

// The lost points rise from the number. Soon after, the bar drains, and the number counts down.
void VersusPoints::PlayLoss() {
  constexpr float riseDelay = .75f;               // s
  constexpr float drainDelay = riseDelay + .25f;  // s
  constexpr float countDelay = riseDelay + .5f;   // s
  RaiseLostPoints(riseDelay);
  CountPoints(countDelay);
  tweens.push_back(Tween::Delay(drainDelay, To<&VersusPoints::DrainBar>(this)));
}

// The lost points, such as "-25", appear to the upper right of the number's first digits. They grow and rise while they fade.
void VersusPoints::RaiseLostPoints(float delay) {
  constexpr float duration = 2;  // s
  constexpr float height = 100;  // units
  RectTransform& loss = pointsLostLabel->rect;
  const Vector2 toUpperRight(pointsLabel->rect.Width() / 4, loss.Height() / 4);
  const Vector2 startPosition = pointsLabel->rect.AnchoredPosition() + toUpperRight;
  pointsLostLabel->SetText(std::to_string(endPoints - startPoints));
  pointsLostLabel->SetAlpha(1);
  loss.SetAnchoredPosition(startPosition);
  loss.SetLocalScale(0.f);

  const auto show = To(this, [this] { pointsLostLabel->object->SetActive(true); });
  tweens.push_back(Tween::AnchorMoveY(&loss, startPosition.y + height, duration)->SetDelay(delay)->OnStart(show));
  tweens.push_back(Tween::Scale(&loss, 1, duration)->SetEase(Ease::OutExpo)->SetDelay(delay));
  tweens.push_back(Tween::Fade(pointsLostLabel, 0, duration)->SetEase(Ease::InQuad)->SetDelay(delay));
}

void VersusPoints::DrainBar() {
  constexpr float duration = .75f;  // s
  respectProgress->AnimateToValue(float(endPoints), To<&VersusPoints::Finish>(this), duration);
}

// ---- the end

void VersusPoints::EachFrame() {
  if (isPlaying && Input::IsAnyPressed()) Skip();
}

void VersusPoints::Skip() {
  Show(endPoints);
  respectProgress->SetProgress(float(endPoints));
  if (coinShower) coinShower->object->SetActive(false);
  Finish();
}

void VersusPoints::Finish() {
  isPlaying = false;
  inputLock.reset();
  onDone();
}

void VersusPoints::Stop() {
  for (auto& tween : tweens) Kill(tween);
  tweens.clear();
  respectProgress->KillAnimateValue();
  inputLock.reset();
  isPlaying = false;
}
