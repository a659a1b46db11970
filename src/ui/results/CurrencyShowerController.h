#pragma once
#include "engine/core/Callback.h"
#include "engine/core/Curve.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "game/data/Enums.h"

class DAudio;

// Coins that burst from one place of the interface, fly to another, and tell when they land. It is switched on while any fly;
// switched off, or turned with the device, it tells of those still on their way at once.
class CurrencyShowerController : public engine::Component {
 public:
  struct CoinData {
    eCurrencyType currencyType;
    bool lastCoin;
    int coinValue;
  };
  using CoinCallback = engine::Callback<CoinData>;

  // From and to positions in the world of the interface; with its amount rising as a text; delay: s.
  void StartShower(eCurrencyType currency, int amount, engine::Vector2 from, engine::Vector2 to, float speed,
      bool withTextAnimation, const CoinCallback& onCoinReachedDestination, float delay);
  void EndShower();
  float TotalDuration() const { return CoinTotalLifeTime() + delayPerCoin * float(coinCount); }  // s
  float CoinTotalLifeTime() const { return curveExplosionMovement.End() * 2; }
  float CoinFlyDuration() const { return curveFlyToTarget.End(); }

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Coin {
    engine::Ref<engine::Image> image;
    engine::Vector2 velocity{0};
    bool flies = false;
  };
  struct Kind {
    const char* sprite;
    int unitsPerCoin;
    engine::Row<DAudio> loop;
    uint32_t text = 0xFFFFFF, textLower = text;  // colours of the amount
  };
  static Kind KindOf(eCurrencyType currency);
  void OnTurned(bool) { EndShower(); }  // where they fly to lies elsewhere now
  void PrepareCoins();
  void Move(Coin& coin, float time);
  void Land(int index);
  void StartTextAnimation(int amount);
  void Tell(bool lastCoin);

  engine::Ref<engine::Image> coinToClone;
  engine::Ref<engine::TextLabel> txtValue;
  float delayPerCoin = .02f;                               // s
  float initialSpawnRadius = 145, initialVelocityX = .2f;  // units; share of the way
  float timeBetweenSpriteFrames = .033f;                   // s
  int minCoins = 1, maxCoins = 30;
  // by a coin's time, s
  engine::Curve curveScale = engine::Curve::Lines({{0, 0}, {.12f, 1.15f}, {.25f, 1}, {.65f, 1}, {.8f, .7f}});
  engine::Curve curveExplosionMovement = engine::Curve({{0, 0, 0, 5}, {.45f, 1}}),
                curveFlyToTarget = engine::Curve({{0, 0}, {.2f, 0}, {.8f, 1, 3}});
  float textAnimationDuration = 1, textAnimationMovementY = 100;  // s, units

  std::vector<Coin> coins;  // made so far
  engine::Vector2 startPosition{0}, endPosition{0};
  float delay = 0, elapsedTime = 0, speedMultiplier = 1, frameTime = 0;
  int coinValue = 0, coinCount = 0, frame = 0;
  eCurrencyType currencyType = eCurrencyType::None;
  Kind kind{};
  CoinCallback onCoinReachedDestination;
};
