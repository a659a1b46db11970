#pragma once
#include <cstdint>
#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;
class UserCarData;

// Shows how worn a car is, and how long its repair takes. The view that contains it opens the repair when its button is pressed.
class CarRepairInfo : public engine::Component {
 public:
  void Bind(engine::Shared<UserCarData> userCarData);
  void Unbind();
  engine::Ref<KovraButton> Button() const;        // the whole component
  void AnimateToValueFrom(float from, float to);  // the car's condition before and after a repair, from 0 to 1
  engine::Event<> DrivableChanged;                // the car can be driven now, or can't be driven any more

  void AtEnable() override { UpdateView(); }
  void AtDestruction() override { StopTimer(); }
  void Declare(engine::Declaration& d) override;

 private:
  void UpdateView();
  void ShowDrivable(bool isDrivable);
  engine::Shared<UserCarData> mUserCarData;
  engine::Ref<engine::SceneObject> m_Wrench;
  engine::Ref<engine::SceneObject> m_StatusIcon;  // a warning, in place of the wrench while the car can't be driven
  engine::Ref<engine::SceneObject> m_RepairButton;
  engine::Ref<engine::SceneObject> m_BackgroundFill;  // shown together with m_RepairButton

  // ---- the bar
  void ShowCondition(float condition);
  void OnAnimationCompleted();
  static constexpr float SeriousPerc = .25f;  // up to this condition, the bar is red
  static constexpr float WarningPerc = .5f;   // up to this condition, the bar is yellow
  engine::Ref<engine::Image> m_BarFill;
  engine::Color good{0, 1, 0, 1};
  engine::Color warning{1, 1, 0, 1};
  engine::Color serious{1, 0, 0, 1};
  engine::Ref<engine::Tween> fillTween;  // runs after a repair; until it ends, the bar ignores the car's condition

  // ---- a light around the bar, for finished repairs
  void LightUp();
  void FlashRepaired();  // lights up, and fades out
  engine::Ref<engine::SceneObject> m_RepairedFx;

  // ---- the time until the repair is finished
  void UpdateTimer();
  void StopTimer();
  void OnTimerUpdate(float secondsRemaining, int64_t ticksRemaining);
  void OnTimerExpired();
  CountdownTimersManager::Timer mRepairTimer;  // null if the car isn't being repaired
  engine::Ref<engine::TextLabel> m_TimerText;
};
