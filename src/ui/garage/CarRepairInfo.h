#pragma once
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
  void AnimateToValueFrom(float fromValue, float toValue);  // its condition, from 0 to 1
  engine::Event<> DriveableChanged;                         // a repair may end while the view is open

  void AtEnable() override { UpdateView(); }
  void AtDestruction() override { Unbind(); }
  void Declare(engine::Declaration& d) override;

 private:
  static constexpr float SeriousPerc = .25f, WarningPerc = .5f;  // conditions up to which the bar is red, and yellow
  void UpdateView();
  void UpdateTimer();
  void ShowCondition(float condition);
  void OnTimerUpdate(float, int64_t);
  void OnTimerExpired();
  void OnAnimationCompleted();
  void FlashRepaired();

  // m_StatusIcon replaces the wrench while the car can't be driven.
  engine::Ref<engine::SceneObject> m_Wrench, m_StatusIcon, m_BackgroundFill, m_RepairButton, m_RepairedFx;
  engine::Ref<engine::Image> m_BarFill;
  engine::Ref<engine::TextLabel> m_TimerText;
  engine::Color good{0, 1, 0, 1}, warning{1, 1, 0, 1}, serious{1, 0, 0, 1};

  engine::Shared<UserCarData> mUserCarData;
  CountdownTimersManager::Timer mRepairTimer;
  engine::Ref<engine::Tween> fillTween;
};
