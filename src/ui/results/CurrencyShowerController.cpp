#include "ui/results/CurrencyShowerController.h"
#include "core/RandomNorv.h"
#include "engine/animation/Tween.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(CurrencyShowerController);

void CurrencyShowerController::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(coinToClone);
  FIELD(txtValue);
  FIELD(delayPerCoin);
  FIELD(initialSpawnRadius);
  FIELD(initialVelocityX);
  FIELD(timeBetweenSpriteFrames);
  FIELD(minCoins);
  FIELD(maxCoins);
  FIELD(curveScale);
  FIELD(curveExplosionMovement);
  FIELD(curveFlyToTarget);
  FIELD(textAnimationDuration);
  FIELD(textAnimationMovementY);
}

void CurrencyShowerController::AtCreation() {
  coinToClone->object->SetActive(false);
  txtValue->object->SetActive(false);
}

void CurrencyShowerController::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&CurrencyShowerController::OnOrientationChanged>(this);
}
void CurrencyShowerController::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&CurrencyShowerController::OnOrientationChanged>(this);
  EndShower();
}

auto CurrencyShowerController::KindOf(eCurrencyType currency) -> Kind {
  auto& sounds = Data_Audio::sounds();
  switch (currency) {
    case eCurrencyType::Cash: return {"coin/silver", 10, sounds.UIRewardsLoopSilver(), 0xC8FFB0, 0x62D14E};
    case eCurrencyType::Gold: return {"coin/gold", 1, sounds.UIRewardsLoopGold(), 0xFFF0A0, 0xFFB81A};
    case eCurrencyType::Star: return {"coin/star", 1, nullptr};
    case eCurrencyType::Power: return {"coin/power", 5, sounds.UIRewardsLoopGold(), 0xC4ECFF, 0x3DB2FF};
    case eCurrencyType::Respect: return {"coin/respect", 5, sounds.UIRewardsLoopRespect(), 0xF0D6FF, 0xBE74F5};
    default: return {"coin/power", 1, sounds.UIRewardsLoopSilver()};
  }
}

void CurrencyShowerController::StartShower(eCurrencyType currency, int amount, Vector2 from, Vector2 to, float speed,
    bool withTextAnimation, const CoinCallback& callback, float wait) {
  object->SetActive(true);
  elapsedTime = 0;
  currencyType = currency;
  speedMultiplier = speed;
  if (amount < 1) return;
  if (callback) onCoinReachedDestination = callback;
  kind = KindOf(currency);
  coinCount = std::clamp(amount / kind.unitsPerCoin, minCoins, maxCoins);
  coinValue = amount / coinCount;
  startPosition = from;
  endPosition = to;
  delay = wait;
  frameTime = 0;
  PrepareCoins();
  if (withTextAnimation) StartTextAnimation(amount);
  (currency == eCurrencyType::Gold ? Data_Audio::sounds().UIRewardsCoinGoldAppear() : Data_Audio::sounds().UIRewardsCoinAppear())
      ->Play();
}

void CurrencyShowerController::PrepareCoins() {
  const float unit = object->Transform()->LossyScale().x;
  for (int i = 0; i < coinCount; ++i) {
    if (int(coins.size()) <= i) coins.push_back({coinToClone->object->Copy(coinToClone->object->Parent())->Get<Image>()});
    Coin& coin = coins[size_t(i)];
    const float angle = RandomNorv::Range(0.f, 2 * Pi, false),
                distance = std::sqrt(RandomNorv::Value()) * initialSpawnRadius * unit;
    coin.velocity =
        Vector2(std::cos(angle), std::sin(angle)) * distance + Vector2((endPosition.x - startPosition.x) * initialVelocityX, 0);
    coin.flies = true;
    coin.image->object->SetAsFirstSibling();  // later coins are drawn behind
  }
}

void CurrencyShowerController::EachFrame() {
  if (delay > 0) return void(delay -= Clock::delta);
  if (elapsedTime > TotalDuration()) return EndShower();
  if ((frameTime += Clock::delta) >= timeBetweenSpriteFrames) {
    frameTime = 0;
    ++frame;
  }
  for (int i = 0; i < coinCount; ++i) {
    if (!coins[size_t(i)].flies) continue;
    const float time = speedMultiplier * (elapsedTime - delayPerCoin * float(i));
    if (time >= CoinFlyDuration()) Land(i);
    else Move(coins[size_t(i)], time);
  }
  elapsedTime += Clock::delta;
}

void CurrencyShowerController::Move(Coin& coin, float time) {
  const int index = int(&coin - coins.data());
  coin.image->object->SetActive(true);
  coin.image->SetSprite(kind.sprite + std::to_string((frame + 2 * index) % 12));
  coin.image->rect.SetLocalScale(curveScale.Evaluate(time));
  const Vector2 burst = startPosition + coin.velocity * curveExplosionMovement.Evaluate(time);
  const Vector2 flight = startPosition + (endPosition - startPosition) * Clamp01(curveFlyToTarget.Evaluate(time));
  coin.image->rect.SetPosition(Vector3(burst + (flight - burst) * Clamp01(time / CoinFlyDuration()), 0));
}

void CurrencyShowerController::Land(int index) {
  const bool isLast = index == coinCount - 1;
  coins[size_t(index)].flies = false;
  coins[size_t(index)].image->object->SetActive(false);
  if (coinCount > 1 && kind.loop) {
    if (index == 0) {
      kind.loop->Stop();
      kind.loop->Play();
    }
    if (isLast) kind.loop->Stop();
  }
  ReportCoin(isLast);
}

void CurrencyShowerController::ReportCoin(bool lastCoin) {
  const CoinCallback callback = onCoinReachedDestination;
  if (lastCoin) onCoinReachedDestination = nullptr;
  callback({currencyType, lastCoin, coinValue});
}

void CurrencyShowerController::StartTextAnimation(int amount) {
  const Ref<Transform> text = &txtValue->rect;
  Tween::KillAll(text);
  Tween::KillAll(txtValue);
  txtValue->object->SetActive(true);
  txtValue->SetText("+" + StringHelpers::FormatValueCommas(amount));
  // Gold is written one line lower, since cash may appear at the same time.
  const float line = currencyType == eCurrencyType::Gold ? -txtValue->rect.Height() : 0;
  text->SetPosition(Vector3(startPosition + Vector2(0, line * text->Parent()->LossyScale().y), 0));
  text->SetLocalScale(Vector3(0));
  txtValue->SetColor(Colour::Hex(kind.text));
  txtValue->SetLower(Colour::Hex(kind.textLower));
  Tween::LocalMoveY(text, textAnimationMovementY, textAnimationDuration)->SetRelative()->SetDelay(delay);
  Tween::Fade(txtValue, 0, textAnimationDuration)->SetEase(Ease::InQuart)->SetDelay(delay);
  Tween::Scale(text, 1, textAnimationDuration * .4f)->SetEase(Ease::OutBack)->SetDelay(delay);
}

void CurrencyShowerController::EndShower() {
  elapsedTime = Infinity;
  for (Coin& coin : coins) {
    coin.flies = false;
    coin.image->object->SetActive(false);
  }
  if (onCoinReachedDestination) ReportCoin(true);
  if (kind.loop) kind.loop->Stop();
  txtValue->object->SetActive(false);
  object->SetActive(false);
}
