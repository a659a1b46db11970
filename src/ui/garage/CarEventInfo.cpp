#include "ui/garage/CarEventInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/widgets/StringHelpers.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;

REGISTER(CarEventInfoView);
REGISTER(CarSpecialEventInfo);

void CarEventInfoView::Declare(Declaration& d) {
  Component::Declare(d);
  d.Field("label", m_LabelTranslation);  // the name that templates use
}

void CarEventInfoView::OnBinding(Shared<SpecialEventInfo> data) { m_LabelTranslation->SetParam(0, data->SpecialEvent()->Name()); }

void CarSpecialEventInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_TimerPlate);
  FIELD(m_TimerText);
}

void CarSpecialEventInfo::Bind(Row<DCar> carData) {
  Unbind();
  const Shared<SpecialEventInfo> event = carData ? Storage::User().ProgressData().GetSpecialEventInfoForCar(carData) : nullptr;
  if (!event) return;
  // If the event is over, tells the server, which then decides whether the player keeps the car. This is done here, since the badge
  // appears wherever the car does.
  if (!event->IsInProgress()) return event->CheckEndEventConditions();
  m_TimerPlate->SetActive(true);
  CountdownTimersManager::SetTimer(mEventTimer, event->TimeExpires(),
      {.onTimerUpdated = To<&CarSpecialEventInfo::OnTimerUpdated>(this),
          .onTimerExpired = To<&CarSpecialEventInfo::OnTimerExpired>(this)});
}

void CarSpecialEventInfo::Unbind() {
  if (mEventTimer) CountdownTimersManager::RemoveTimer(std::exchange(mEventTimer, nullptr));
  if (m_TimerPlate) m_TimerPlate->SetActive(false);
}

void CarSpecialEventInfo::OnTimerUpdated(float secondsRemaining, int64_t) {
  m_TimerText->SetText(StringHelpers::FormatTimeGreatestDHMSNoBold(secondsRemaining));
}
