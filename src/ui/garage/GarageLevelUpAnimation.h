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
  engine::Event<> OnAnimationCompleted;                // sent at its end, or when it was skipped

  static constexpr float approximateDuration = 7;  // s; for tutorials that wait for the end

  void AtCreation() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Sequence();  // the whole animation; the following functions are its steps
  void BounceCar();
  void FlashCar();
  void BurstParticles();
  engine::Routine GrowBar(engine::Ref<StatBar> bar);
  void ShowGain();
  void SendPowerToHeader();
  void HideButtonAtLastLevel();  // hides the upgrade button if there is no further level

  void Stop();
  void ShowFinalState();
  engine::Vector2 CarPosition() const;
  engine::Ref<GarageCarViewCarInfo> InfoView() const;

  engine::Ref<LevelUpCardFoldout> m_CardFoldout;
  engine::Ref<engine::RectTransform> m_CarParticles;
  engine::Ref<engine::RectTransform> m_CoinShowerProxy;  // placed on the car, where the power starts to fly
  engine::Ref<engine::CanvasGroup> m_TierGainContainer;  // by how much the performance index rises
  engine::Ref<engine::TextLabel> m_TierGainText;

  engine::Ref<GarageCarView> mGarageView;
  engine::Shared<UserCarData> mUserCarData;
  int mNewLevel = 0;
  engine::Ref<engine::RunningRoutine> sequenceRoutine;
  std::vector<engine::Ref<engine::RunningRoutine>> barRoutines;
};
