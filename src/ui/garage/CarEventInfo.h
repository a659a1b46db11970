#pragma once
#include <cstdint>
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class SpecialEventInfo;
class TranslationElement;

// Names the event that has lent a car. The line appears in the car's popup if the selected race isn't part of that event, since the
// car can't enter it then.
class CarEventInfoView : public DataBinderBehaviour<engine::Shared<SpecialEventInfo>> {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<SpecialEventInfo> data) override;

 private:
  engine::Ref<TranslationElement> m_LabelTranslation;
};

// A badge with the time for which a car is still on loan from an event. If that event is already over, the badge informs the
// server, which then decides whether the player keeps the car.
class CarSpecialEventInfo : public engine::Component {
 public:
  void Bind(engine::Row<DCar> carData);  // shows no time for null, and for cars that no event lends
  void Unbind();
  void AtDestruction() override { CountdownTimersManager::RemoveTimer(mEventTimer); }
  void Declare(engine::Declaration& d) override;

 private:
  void OnTimerUpdated(float secondsRemaining, int64_t ticksRemaining);
  void OnTimerExpired() { Unbind(); }

  engine::Ref<engine::SceneObject> m_TimerPlate;
  engine::Ref<engine::TextLabel> m_TimerText;
  CountdownTimersManager::Timer mEventTimer;
};
