/*
 * Lets a burst of coins fly from one position to another and tells the caller as they land.
 * StartShower ends any earlier shower, derives the number and value of the coins and places them;
 * after the delay, EachFrame moves each coin until Land reports it. EndShower runs when the time
 * is up, when a new shower starts and when the component is disabled, and it hands over whatever
 * is still in the air as one last coin. The coin objects are kept and used again by later showers.
 */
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
  // A shower that is cut off here still gives its caller the report of a last coin.
  EndShower();
}

auto CurrencyShowerController::StyleOf(eCurrencyType currency) -> CoinStyle {
  auto& sounds = Data_Audio::sounds();
  switch (currency) {  // sprite, unitsPerCoin, loopSound, colours of the amount
    case eCurrencyType::Cash: return {"coin/silver", 10, sounds.UIRewardsLoopSilver(), 0xC8FFB0, 0x62D14E};
    case eCurrencyType::Gold: return {"coin/gold", 1, sounds.UIRewardsLoopGold(), 0xFFF0A0, 0xFFB81A};
    case eCurrencyType::Star: return {"coin/star", 1, /*loopSound=*/nullptr};
    case eCurrencyType::Power: return {"coin/power", 5, sounds.UIRewardsLoopGold(), 0xC4ECFF, 0x3DB2FF};
    case eCurrencyType::Respect: return {"coin/respect", 5, sounds.UIRewardsLoopRespect(), 0xF0D6FF, 0xBE74F5};
    default: return {"coin/power", 1, sounds.UIRewardsLoopSilver()};
  }
}

void CurrencyShowerController::StartShower(eCurrencyType currency, int amount, const Flight& flight) {
  // Nothing happens in this case: no callback is called, and an earlier shower goes on.
  if (amount < 1) return;
  EndShower();  // ends an earlier shower; its callback is called for the coins that were still flying
  object->SetActive(true);
  elapsedTime = 0;
  currencyType = currency;
  speedMultiplier = flight.speedMultiplier;
  // Replaced only after EndShower, which still has to report to the earlier receiver.
  onCoinReachedDestination = flight.OnCoinReachedDestination;
  style = StyleOf(currency);
  // One coin stands for unitsPerCoin, within the limits. With limits of 5 and 20, 120 cash becomes
  // 12 coins of 10, while 400 cash becomes 20 coins of 20 instead of 40 coins of 10. minCoins must
  // be at least 1, since the count is a divisor below, and mustn't exceed maxCoins.
  const int count = std::clamp(amount / style.unitsPerCoin, minCoins, maxCoins);
  coinCount = size_t(count);
  coinValue = amount / count;
  startPosition = flight.startPosition;
  endPosition = flight.endPosition;
  delay = flight.delay;
  timeSinceSpriteChange = 0;
  PrepareCoins();
  if (flight.withTextAnimation) StartTextAnimation(amount);
  if (currency == eCurrencyType::Gold) Data_Audio::sounds().UIRewardsCoinGoldAppear()->Play();
  else Data_Audio::sounds().UIRewardsCoinAppear()->Play();
}

void CurrencyShowerController::PrepareCoins() {
  // The radius is given in local units but is added to world positions, so it needs the object's
  // scale.
  const float scale = object->Transform()->LossyScale().x;
  while (coins.size() < coinCount) coins.push_back({coinToClone->object->Copy(coinToClone->object->Parent())->Get<Image>()});
  for (size_t i = 0; i < coinCount; ++i) {
    Coin& coin = coins[i];
    const float angle = RandomNorv::Range(0.f, 2 * Pi);
    // The square root spreads the coins evenly over the disc. A random value of .25 gives half the
    // radius, and the inner half of the radius covers just a quarter of the area; without the
    // root, coins would crowd in the centre.
    const float distance = std::sqrt(RandomNorv::Value()) * initialSpawnRadius * scale;
    const Vector2 towardsTarget((endPosition.x - startPosition.x) * initialVelocityX, 0);
    coin.burstOffset = Vector2(std::cos(angle), std::sin(angle)) * distance + towardsTarget;
    coin.isFlying = true;
    coin.image->object->SetAsFirstSibling();  // draws later coins behind, so that none pops up in front of the others
  }
}

void CurrencyShowerController::EachFrame() {
  // elapsedTime stands still during the delay, so the first coin begins its flight at time 0.
  if (delay > 0) {
    delay -= Clock::delta;
    return;
  }
  if (elapsedTime > TotalDuration()) return EndShower();  // all coins have landed
  TurnCoins();
  for (size_t i = 0; i < coinCount; ++i) {
    if (!coins[i].isFlying) continue;
    // Negative until the coin's turn comes: with a delayPerCoin of .1 and a multiplier of 1, coin
    // 3 begins at -.3. The multiplier shortens the flight but not the gaps, so at 2 a flight takes
    // half as long while coins still start .1 s apart.
    const float coinTime = speedMultiplier * (elapsedTime - delayPerCoin * float(i));  // time since this coin has started
    if (coinTime >= CoinFlyDuration()) Land(i);
    else Move(i, coinTime);
  }
  elapsedTime += Clock::delta;
}

void CurrencyShowerController::TurnCoins() {
  timeSinceSpriteChange += Clock::delta;
  if (timeSinceSpriteChange < timeBetweenSpriteFrames) return;
  timeSinceSpriteChange = 0;
  ++spriteIndex;
}

void CurrencyShowerController::Move(size_t index, float time) {
  Coin& coin = coins[index];
  coin.image->object->SetActive(true);
  constexpr int spriteCount = 12;  // number of pictures that show a full turn of the coin
  // Each coin is turned a little further than the one before it.
  coin.image->SetSprite(style.sprite + std::to_string((spriteIndex + 2 * int(index)) % spriteCount));
  coin.image->rect.SetLocalScale(curveScale.Evaluate(time));
  const Vector2 burstPosition = startPosition + coin.burstOffset * curveExplosionMovement.Evaluate(time);
  const Vector2 flightPosition = startPosition + (endPosition - startPosition) * Clamp01(curveFlyToTarget.Evaluate(time));
  // Blends two paths, so that the burst turns smoothly into the flight. After a quarter of the
  // duration, the position is three quarters burst and one quarter flight; at the end only the
  // flight path counts. The clamp keeps a coin whose time is still negative on the burst path.
  coin.image->rect.SetPosition(Vector3(burstPosition + (flightPosition - burstPosition) * Clamp01(time / CoinFlyDuration()), 0));
}

void CurrencyShowerController::Land(size_t index) {
  // Coins start in the order of their index, and EachFrame checks them in that order, so the
  // highest index lands last even if several land in one frame.
  const bool isLast = index == coinCount - 1;
  coins[index].isFlying = false;
  coins[index].image->object->SetActive(false);
  // A single coin plays no loop, since the first landing, which starts the sound, would also be
  // the one that stops it.
  if (coinCount > 1 && style.loopSound) {
    if (index == 0) {
      style.loopSound->Stop();
      style.loopSound->Play();
    }
    if (isLast) style.loopSound->Stop();
  }
  // Comes last, since the callback may start another shower, which replaces the style and the
  // coins used above.
  Report(isLast);
}

void CurrencyShowerController::Report(bool isLast) {
  const CoinCallback callback = onCoinReachedDestination;  // a copy, since the callback may start another shower
  // Cleared before the call, so that EndShower doesn't report a last coin twice. Clearing it
  // afterwards would delete the callback of a shower that was started by this one.
  if (isLast) onCoinReachedDestination = nullptr;
  callback({.currencyType = currencyType, .lastCoin = isLast, .coinValue = coinValue});
}

void CurrencyShowerController::StartTextAnimation(int amount) {
  const Ref<Transform> textTransform = &txtValue->rect;
  // The position and scale are animated on the transform, the fade on the label, so the tweens of
  // an earlier amount have to be stopped on both.
  Tween::KillAll(textTransform);
  Tween::KillAll(txtValue);
  txtValue->object->SetActive(true);
  txtValue->SetText("+" + StringHelpers::FormatValueCommas(amount));
  // Gold is written one line lower, since cash may appear at the same time.
  const float offsetY = currencyType == eCurrencyType::Gold ? -txtValue->rect.Height() : 0;
  // The height is in local units and the position in world units, hence the parent's scale.
  textTransform->SetPosition(Vector3(startPosition + Vector2(0, offsetY * textTransform->Parent()->LossyScale().y), 0));
  textTransform->SetLocalScale(Vector3(0));
  txtValue->SetColor(Color::Hex(style.textColor));
  txtValue->SetLower(Color::Hex(style.lowerTextColor));
  Tween::LocalMoveY(textTransform, textAnimationMovementY, textAnimationDuration)->SetRelative()->SetDelay(delay);
  // InQuart keeps the amount readable for long: halfway through, only a sixteenth of the fade is
  // done. The text uses the coins' delay, so both start together.
  Tween::Fade(txtValue, 0, textAnimationDuration)->SetEase(Ease::InQuart)->SetDelay(delay);
  Tween::Scale(textTransform, 1, textAnimationDuration * .4f)->SetEase(Ease::OutBack)->SetDelay(delay);
}

// Also reports coins that are still flying, as one last coin.
void CurrencyShowerController::EndShower() {
  // Lies beyond the duration of a shower, so that EachFrame doesn't resume this one if the object
  // is activated again.
  elapsedTime = Infinity;
  for (Coin& coin : coins) {
    coin.isFlying = false;
    coin.image->object->SetActive(false);
  }
  // Still set only if the last coin hasn't been reported yet, since Report clears it then.
  if (onCoinReachedDestination) Report(/*isLast=*/true);
  if (style.loopSound) style.loopSound->Stop();
  txtValue->object->SetActive(false);
  object->SetActive(false);  // AtDisable calls this function again, which then changes nothing
}
