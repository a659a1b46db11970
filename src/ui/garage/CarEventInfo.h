#pragma once
#include <cstdint>
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class SpecialEventInfo;
class TranslationElement;

// Names the event that has lent a car, as a line in the car's popup. Shown if the car can't enter the selected race for that
// reason.
class CarEventInfoView : public DataBinderBehaviour<engine::Shared<SpecialEventInfo>> {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<SpecialEventInfo> data) override;

 private:
  engine::Ref<TranslationElement> m_LabelTranslation;  // called "label" in templates
};

// Shows how long a car is still on loan, as a badge in lists and popups.
class CarSpecialEventInfo : public engine::Component {
 public:
  void Bind(engine::Row<DCar> carData);  // also tells the server if the event that has lent the car is over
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
