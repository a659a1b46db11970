#pragma once
#include <cstdint>
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class SpecialEventInfo;
class TranslationElement;

// A line in the popup of a car that can't enter the selected race. It names the event that has lent the car.
class CarEventInfoView : public DataBinderBehaviour<engine::Shared<SpecialEventInfo>> {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<SpecialEventInfo> data) override;

 private:
  engine::Ref<TranslationElement> m_LabelTranslation;  // "label" in templates
};

// A badge in lists and popups: the car is on loan, and for how long.
class CarSpecialEventInfo : public engine::Component {
 public:
  void Bind(engine::Row<DCar> carData);
  void Unbind();
  void AtDestruction() override { Unbind(); }
  void Declare(engine::Declaration& d) override;

 private:
  void OnTimerUpdated(float secondsRemaining, int64_t /*ticksRemaining*/);
  void OnTimerExpired() { Unbind(); }
  engine::Ref<engine::SceneObject> m_TimerPlate;
  engine::Ref<engine::TextLabel> m_TimerText;
  CountdownTimersManager::Timer mEventTimer;
};
