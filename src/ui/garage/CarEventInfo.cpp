/*
 * Fills two displays about cars on loan: a label with the event's name, and a badge that counts
 * down to the event's end. Bind starts a timer whose updates write the badge's text; its expiry
 * leads to Unbind, which hides the badge again.
 */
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
  FIELD(m_LabelTranslation);
}

void CarEventInfoView::OnBinding(Shared<SpecialEventInfo> data) { m_LabelTranslation->SetParam(0, data->SpecialEvent()->Name()); }

void CarSpecialEventInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_TimerPlate);
  FIELD(m_TimerText);
}

void CarSpecialEventInfo::Bind(Row<DCar> carData) {
  // Drops the timer of the previous car and hides the plate, so that each early return below
  // leaves no old time on show.
  Unbind();
  if (!carData) return;
  const Shared<SpecialEventInfo> event = Storage::User().ProgressData().GetSpecialEventInfoForCar(carData);
  if (!event) return;
  if (!event->IsInProgress()) return event->CheckEndEventConditions();  // informs the server

  m_TimerPlate->SetActive(true);
  CountdownTimersManager::SetTimer(mEventTimer, event->TimeExpires(),
      {.onTimerUpdated = To<&CarSpecialEventInfo::OnTimerUpdated>(this),
          .onTimerExpired = To<&CarSpecialEventInfo::OnTimerExpired>(this)});
}

void CarSpecialEventInfo::Unbind() {
  // The member is emptied as the timer is handed over, so a repeated Unbind passes null instead of
  // removing the same timer twice.
  CountdownTimersManager::RemoveTimer(std::exchange(mEventTimer, nullptr));
  m_TimerPlate->SetActive(false);
}

void CarSpecialEventInfo::OnTimerUpdated(float secondsRemaining, int64_t) {
  m_TimerText->SetText(StringHelpers::FormatTimeGreatestDHMSNoBold(secondsRemaining));
}
