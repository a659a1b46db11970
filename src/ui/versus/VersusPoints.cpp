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

void VersusPoints::PlayChange(int before, int after, Callback<> call) {
  Show(before);
  from = before;
  to = after;
  isPlaying = true;
  coins = nullptr;
  done = std::move(call);
  if (to > from) PlayGain();
  else PlayLoss();
}

void VersusPoints::HoldInput(bool hold) {
  if (std::exchange(holdsInput, hold) != hold) UIScreenManager::LockUIInput(hold);
}
void VersusPoints::Stop() {
  for (auto& tween : tweens) Kill(tween);
  tweens.clear();
  isPlaying = false;
  HoldInput(false);
}
void VersusPoints::End() {
  isPlaying = false;
  HoldInput(false);
  done();
}

void VersusPoints::EachFrame() {
  if (!isPlaying || !Input::IsAnyPressed()) return;
  Show(to);
  respectProgress->KillAnimateValue();
  respectProgress->SetProgress(float(to));
  if (coins) coins->object->SetActive(false);
  End();
}

void VersusPoints::PlayGain() {
  HoldInput(true);
  tweens.push_back(AnimationHelper::AnimateNumber(pointsLabel, from, to, false, .75f, {}, "", 1.75f));
  tweens.push_back(Tween::Delay(.5f, To(this, [this] {
    coins = UI::Header::GetCurrencyShower(true);
    if (coins)
      return coins->StartShower(eCurrencyType::Respect, to - from, Vector2(pointsLabel->rect.Position()),
          Vector2(respectIcon->Position()), 1, true, To<&VersusPoints::OnPointsReachedBar>(this), 0);
    OnPointsReachedBar({eCurrencyType::Respect, true, to - from});
  })));
}
void VersusPoints::OnPointsReachedBar(CurrencyShowerController::CoinData coin) {
  if (!isPlaying) return;
  if (!coin.lastCoin) return respectProgress->BounceIncrement(coin.coinValue, false);
  respectProgress->SetProgress(float(to));
  End();
}

void VersusPoints::PlayLoss() {
  constexpr float startDelay = .75f;  // s
  RectTransform& label = pointsLostLabel->rect;
  const Vector2 at = pointsLabel->rect.AnchoredPosition() + Vector2(pointsLabel->rect.Width(), label.Height()) * .25f;
  pointsLostLabel->SetText(std::to_string(to - from));
  pointsLostLabel->SetAlpha(1);
  label.SetAnchoredPosition(at);
  label.SetLocalScale(0.f);
  tweens.push_back(Tween::AnchorMoveY(&label, at.y + 100, 2)->SetDelay(startDelay)->OnStart(To(this, [this] {
    pointsLostLabel->object->SetActive(true);
  })));
  tweens.push_back(Tween::Fade(pointsLostLabel, 0, 2)->SetEase(Ease::InQuad)->SetDelay(startDelay));
  tweens.push_back(Tween::Scale(&label, 1, 2)->SetEase(Ease::OutExpo)->SetDelay(startDelay));
  tweens.push_back(AnimationHelper::AnimateNumber(pointsLabel, from, to, false, .75f, {}, "", startDelay + .5f));
  tweens.push_back(Tween::Delay(
      startDelay + .25f, To(this, [this] { respectProgress->AnimateToValue(float(to), To<&VersusPoints::End>(this), .75f); })));
}
