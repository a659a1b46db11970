#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/core/Pointers.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"

class GarageCarView;
class GarageCarViewCarInfo;
class LevelUpCardFoldout;
class StatBar;
class UserCarData;

// Celebrates an upgrade in the garage: the car's cards fly into it, it flashes, its stat bars grow one after another, its
// performance index counts up, and the power gained flies into the header.
class GarageLevelUpAnimation : public engine::RectPart {
 public:
  void Play(engine::Shared<UserCarData> userCarData);  // the car that has just gained a level
  bool TrySkip();                                      // shows the final state at once; false if nothing was playing
  engine::Event<> OnAnimationCompleted;                // sent at the end, or when the animation is skipped
  static constexpr float approximateDuration = 7;      // s, including the flight of the power; tutorials wait for it

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Sequence();  // the whole animation
  void Stop();
  void ShowFinalState();

  // ---- the car
  void BounceCar();
  void FlashCar();
  void BurstParticles();
  engine::Vector2 CarPosition() const;  // on the screen, in pixels

  // ---- the gains
  engine::Routine GrowBar(engine::Ref<StatBar> bar);
  void RaisePerformanceIndex();
  void SendPowerToHeader();
  void HideButtonAtLastLevel();  // hides the upgrade button if there is no further level

  // ---- set by the template, which calls the performance index "tier"
  engine::Ref<LevelUpCardFoldout> m_CardFoldout;
  engine::Ref<engine::RectTransform> m_CarParticles;
  engine::Ref<engine::RectTransform> m_CoinShowerProxy;  // placed on the car, where the power starts to fly
  engine::Ref<engine::CanvasGroup> m_TierGainContainer;  // by how much the performance index has risen
  engine::Ref<engine::TextLabel> m_TierGainText;

  // ---- the garage
  engine::Ref<GarageCarViewCarInfo> InfoView() const;
  engine::Ref<GarageCarView> mGarageView;

  // ---- the upgrade
  engine::Shared<UserCarData> mUserCarData;
  int mOldLevel = 0;
  int mNewLevel = 0;
  engine::Ref<engine::RunningRoutine> sequenceRoutine;  // null if nothing is playing
  std::vector<engine::Ref<engine::RunningRoutine>> barRoutines;
};
