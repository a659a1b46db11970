#pragma once
#include <cstdint>
#include "toolkit/widgets/CountdownTimersManager.h"
#include "toolkit/widgets/DataBinderBehaviour.h"

class DCar;
class SpecialEventInfo;
class TranslationElement;
using engine::Row;

// Shows for which event a car is on loan.
class CarEventInfoView : public DataBinderBehaviour<engine::Shared<SpecialEventInfo>> {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Shared<SpecialEventInfo> data) override;

 private:
  engine::Ref<TranslationElement> m_LabelTranslation;
};

// Shows that a car is on loan, and for how long.
class CarSpecialEventInfo : public engine::Component {
 public:
  void Bind(Row<DCar> carData);
  void Unbind();
  void AtDestruction() override { Unbind(); }
  void Declare(engine::Declaration& d) override;

 private:
  void OnTimerUpdated(float secondsRemaining, int64_t);
  void OnTimerExpired() { Unbind(); }
  engine::Ref<engine::SceneObject> m_TimerPlate;
  engine::Ref<engine::TextLabel> m_TimerText;
  CountdownTimersManager::Timer mEventTimer;
};
