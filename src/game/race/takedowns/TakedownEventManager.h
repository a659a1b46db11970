#pragma once
#include <vector>
#include "engine/core/Event.h"
#include "engine/core/Scene.h"
#include "game/race/takedowns/TakedownEvaluators.h"
#include "game/race/takedowns/TakedownScores.h"
#include "game/race/takedowns/TakedownStreakLogic.h"

// The value of takedowns in a game mode that pays for them. It also determines the points for styles.
class ITakedownEventCashProvider {
 public:
  virtual bool CanEarnCash() const = 0;
  // Returns the cash and points of the next takedown, before its style's factor.
  virtual int GetBaseValue(TakedownTargetType targetType) const = 0;
  virtual float GetCashMultiplier(const DTakedown& styleType) const = 0;

 protected:
  ~ITakedownEventCashProvider() = default;
};

// Turns each takedown of a race into an event with its styles, streak, points and cash, keeps the scores, and notifies listeners.
// Also reports damage to takedown targets. Cars report to it (DriftCarDamage.cpp); the race controller, the game mode and the HUD
// listen.
class TakedownEventManager : public engine::Component {
 public:
  engine::Event<const TakedownEvent&> OnTakedown;
  engine::Event<const DamageInflictedEvent&> OnDamageInflicted;
  // Set by a game mode that pays for takedowns, until the race ends. Null: the styles of takedowns earn neither cash nor points.
  ITakedownEventCashProvider* CashProvider = nullptr;
  // Each returns a style of the takedown, or null. RearTakedown must come last, since it applies if no other style does.
  std::vector<TakedownEvaluator> Evaluators{&PositionTakedown, &RearTakedown};

  const engine::Shared<TakedownScores>& Scores() const { return mScores; }
  void ResetScores() { mScores = engine::MakeShared<TakedownScores>(); }  // for a new race; earlier references keep the old scores
  TakedownStreakLogic& Streaks() { return mStreaks; }
  void Reset(engine::Ref<KovraEngine::DriftCar> car) { mStreaks.Reset(car); }  // ends the car's streak
  // playSequence: shows the takedown in slow motion.
  void RegisterTakedown(
      engine::Ref<KovraEngine::DriftCar> sourceCar, engine::Ref<KovraEngine::DriftCar> targetCar, bool playSequence);
  // damage: % of the target's health.
  void RegisterDamageInflicted(float damage, engine::Ref<KovraEngine::DriftCar> targetCar) {
    OnDamageInflicted({damage, targetCar});
  }

  // The values from the cash provider; 0 without one.
  float GetTakedownStyleCashMultiplier(const DTakedown& takedown) const {
    return CashProvider ? CashProvider->GetCashMultiplier(takedown) : 0;
  }
  int GetTakedownTargetBaseValue(TakedownTargetType type) const { return CashProvider ? CashProvider->GetBaseValue(type) : 0; }

 private:
  void AddStyles(TakedownEvent& event, TakedownTargetType targetType) const;

  engine::Shared<TakedownScores> mScores = engine::MakeShared<TakedownScores>();
  TakedownStreakLogic mStreaks;
};
