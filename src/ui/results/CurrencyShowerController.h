#pragma once
#include "data/Enums.h"
#include "engine/core/Callback.h"
#include "engine/core/NotBuilt.h"
#include "engine/core/Scene.h"

// Coins that fly from one place of the interface to another, and tell when they land.
class CurrencyShowerController : public engine::Component {
 public:
  struct CoinData { eCurrencyType currencyType; bool lastCoin; int coinValue; };
  using CoinCallback = engine::Callback<CoinData>;

  // Positions in the world of the interface; delay: s.
  void StartShower(eCurrencyType, int, engine::Vector2, engine::Vector2, float, bool, const CoinCallback&, float) {
    engine::NotBuilt("CurrencyShowerController::StartShower");         // amount, start, end, speed, with its amount as text
  }
};
