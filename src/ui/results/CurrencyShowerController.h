#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Callback.h"
#include "engine/core/Curve.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"

class DAudio;

// Coins that burst from one point of the interface and fly to another; a callback reports each one that lands. The object is active
// while coins fly. When it is deactivated or the device is rotated, the shower ends at once, with a last call of the callback.
class CurrencyShowerController : public engine::Component {
 public:
  struct CoinData {
    eCurrencyType currencyType;
    bool lastCoin;  // the signal to show the exact result, since the coins can add up to less than the amount
    int coinValue;  // the same for all coins
  };
  using CoinCallback = engine::Callback<CoinData>;

  struct Flight {
    engine::Vector2 startPosition;          // world position in the interface
    engine::Vector2 endPosition;            // world position in the interface
    float speedMultiplier = 1;              // at least 1, since the shower's total duration doesn't depend on the speed
    bool withTextAnimation = false;         // the amount rises as a text
    CoinCallback OnCoinReachedDestination;  // may be null
    float delay = 0;                        // s
  };
  void StartShower(eCurrencyType currency, int amount, const Flight& flight);  // does nothing for an amount below 1
  void EndShower();

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Coin {
    engine::Ref<engine::Image> image;
    engine::Vector2 burstOffset{0};  // where the burst ends, relative to the start
    bool isFlying = false;
  };
  struct CoinStyle {
    const char* sprite;
    int unitsPerCoin;  // amount that one coin stands for
    engine::Row<DAudio> loopSound;
    // Colours of the amount, from top to bottom
    uint32_t textColor = 0xFFFFFF;
    uint32_t lowerTextColor = textColor;
  };
  static CoinStyle StyleOf(eCurrencyType currency);
  void OnOrientationChanged(bool) { EndShower(); }                  // the coins' target has moved
  float CoinFlyDuration() const { return curveFlyToTarget.End(); }  // s that a coin flies at normal speed
  // s after which a coin has landed in any case: twice the burst, which lasts more than half of the flight
  float CoinTotalLifeTime() const { return curveExplosionMovement.End() * 2; }
  float TotalDuration() const { return CoinTotalLifeTime() + delayPerCoin * float(coinCount); }  // s
  void PrepareCoins();
  void TurnCoins();
  void Move(size_t index, float time);
  void Land(size_t index);
  void Report(bool isLast);  // calls onCoinReachedDestination
  void StartTextAnimation(int amount);

  engine::Ref<engine::Image> coinToClone;
  engine::Ref<engine::TextLabel> txtValue;
  float delayPerCoin = .02f;              // s
  float initialSpawnRadius = 145;         // units
  float initialVelocityX = .2f;           // fraction of the way to the target by which the burst moves, despite the name
  float timeBetweenSpriteFrames = .033f;  // s
  int minCoins = 1;
  int maxCoins = 30;
  // Curves over a coin's own time in s.
  engine::Curve curveScale = engine::Curve::Lines({{0, 0}, {.12f, 1.15f}, {.25f, 1}, {.65f, 1}, {.8f, .7f}});
  engine::Curve curveExplosionMovement = engine::Curve({{0, 0, 0, 5}, {.45f, 1}});
  engine::Curve curveFlyToTarget = engine::Curve({{0, 0}, {.2f, 0}, {.8f, 1, 3}});
  float textAnimationDuration = 1;     // s
  float textAnimationMovementY = 100;  // units

  std::vector<Coin> coins;  // pool; the first coinCount are used
  size_t coinCount = 0;
  int coinValue = 0;
  engine::Vector2 startPosition{0};
  engine::Vector2 endPosition{0};
  float delay = 0;        // s until the first coin starts
  float elapsedTime = 0;  // s since the first coin started
  float speedMultiplier = 1;
  int spriteIndex = 0;              // picture of the first coin, from a series that shows a turning coin
  float timeSinceSpriteChange = 0;  // s
  eCurrencyType currencyType = eCurrencyType::None;
  CoinStyle style{};
  CoinCallback onCoinReachedDestination;
};
