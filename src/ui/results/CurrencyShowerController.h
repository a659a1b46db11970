#pragma once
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
    bool lastCoin;
    int coinValue;
  };
  using CoinCallback = engine::Callback<CoinData>;

  // from, to: world positions in the interface. speed: factor for the coins' flight. withTextAnimation: the amount rises as a text.
  // delay: s.
  void StartShower(eCurrencyType currency, int amount, engine::Vector2 from, engine::Vector2 to, float speed,
      bool withTextAnimation, const CoinCallback& onCoinReachedDestination, float delay);
  void EndShower();
  float TotalDuration() const { return CoinTotalLifeTime() + delayPerCoin * float(coinCount); }  // s
  float CoinTotalLifeTime() const { return curveExplosionMovement.End() * 2; }  // s; at normal speed, longer than the flight
  float CoinFlyDuration() const { return curveFlyToTarget.End(); }              // s at normal speed

  void AtCreation() override;
  void EachFrame() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  struct Coin {
    engine::Ref<engine::Image> image;
    engine::Vector2 velocity{0};  // offset from the start to which the burst takes the coin
    bool isFlying = false;
  };
  struct CoinStyle {
    const char* sprite;
    int unitsPerCoin;
    engine::Row<DAudio> loopSound;
    uint32_t textColor = 0xFFFFFF, lowerTextColor = textColor;  // colours of the amount
  };
  static CoinStyle StyleOf(eCurrencyType currency);
  void OnOrientationChanged(bool) { EndShower(); }  // the coins' target has moved
  void PrepareCoins();
  void Move(Coin& coin, float time);
  void Land(int index);
  void StartTextAnimation(int amount);
  void ReportCoin(bool lastCoin);

  engine::Ref<engine::Image> coinToClone;
  engine::Ref<engine::TextLabel> txtValue;
  float delayPerCoin = .02f;  // s
  // initialSpawnRadius: units; initialVelocityX: fraction of the distance to the target
  float initialSpawnRadius = 145, initialVelocityX = .2f;
  float timeBetweenSpriteFrames = .033f;  // s
  int minCoins = 1, maxCoins = 30;
  // Curves over a coin's own time in s.
  engine::Curve curveScale = engine::Curve::Lines({{0, 0}, {.12f, 1.15f}, {.25f, 1}, {.65f, 1}, {.8f, .7f}});
  engine::Curve curveExplosionMovement = engine::Curve({{0, 0, 0, 5}, {.45f, 1}}),
                curveFlyToTarget = engine::Curve({{0, 0}, {.2f, 0}, {.8f, 1, 3}});
  // textAnimationDuration: s; textAnimationMovementY: units
  float textAnimationDuration = 1, textAnimationMovementY = 100;

  std::vector<Coin> coins;  // pool
  engine::Vector2 startPosition{0}, endPosition{0};
  // delay: s until the coins start; frameTime: s since they last turned
  float delay = 0, elapsedTime = 0, speedMultiplier = 1, frameTime = 0;
  int coinValue = 0, coinCount = 0, frame = 0;
  eCurrencyType currencyType = eCurrencyType::None;
  CoinStyle style{};
  CoinCallback onCoinReachedDestination;
};
