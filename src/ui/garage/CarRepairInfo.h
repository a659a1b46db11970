#pragma once
#include <cstdint>
#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/CountdownTimersManager.h"

class KovraButton;
class UserCarData;

// How worn a car is, and how long its repair takes. A press leads to the repair; the view that contains it handles that.
class CarRepairInfo : public engine::Component {
 public:
  void Bind(engine::Shared<UserCarData> userCarData);
  void Unbind();
  engine::Ref<KovraButton> Button() const;
  void AnimateToValueFrom(float from, float to);  // conditions from 0 to 1, before and after a repair
  engine::Event<> DrivableChanged;                // a repair may end while the view is open

  void AtEnable() override { UpdateView(); }
  void AtDestruction() override { Unbind(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float SeriousPerc = .25f;  // up to this condition (from 0 to 1), the bar is red
  static constexpr float WarningPerc = .5f;   // up to this condition, the bar is yellow
  void UpdateView();
  void UpdateTimer();
  void StopTimer();
  void ShowCondition(float condition);
  void OnTimerUpdate(float, int64_t);
  void OnTimerExpired();
  void OnAnimationCompleted();
  void FlashRepaired();

  engine::Ref<engine::SceneObject> m_Wrench;
  engine::Ref<engine::SceneObject> m_StatusIcon;  // replaces the wrench while the car can't be driven
  engine::Ref<engine::SceneObject> m_BackgroundFill;
  engine::Ref<engine::SceneObject> m_RepairButton;
  engine::Ref<engine::SceneObject> m_RepairedFx;
  engine::Ref<engine::Image> m_BarFill;
  engine::Ref<engine::TextLabel> m_TimerText;
  engine::Color good{0, 1, 0, 1};
  engine::Color warning{1, 1, 0, 1};
  engine::Color serious{1, 0, 0, 1};

  engine::Shared<UserCarData> mUserCarData;
  CountdownTimersManager::Timer mRepairTimer;
  engine::Ref<engine::Tween> fillTween;  // runs after a repair; until it ends, the bar ignores the car's condition
};
