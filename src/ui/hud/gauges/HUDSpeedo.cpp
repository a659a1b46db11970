/*
 * Shows the speed of the bound car, read at intervals of m_UpdateRate and written only if the
 * displayed number changes. Binding a car and enabling the HUD redraw it at once. The unit is
 * cached from the settings and refreshed when they change.
 */
#include "ui/hud/gauges/HUDSpeedo.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "game/vehicle/physics/DriftHandling.h"

using namespace engine;

namespace UI {

REGISTER(HUDSpeedo);

void HUDSpeedo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_UnitText);
  FIELD(m_ValueText);
  FIELD(m_UpdateRate);
}

void HUDSpeedo::AtCreation() {
  mAwake = true;
  UserSettingsData::OnSettingsChanged.Add<&HUDSpeedo::OnUserSettingsChanged>(this);
  UpdateMeasurementUnits();
}

void HUDSpeedo::AtEnable() {
  if (HasBoundData()) UpdateValue(Redraw::Always);
}

void HUDSpeedo::OnBinding(Ref<KovraEngine::DriftCar>) {
  if (mAwake) UpdateValue(Redraw::Always);  // while the HUD is inactive, AtEnable will update the value
}

void HUDSpeedo::EachFrame() {
  if (Clock::realTime - mLastUpdate >= m_UpdateRate) UpdateValue();
}

void HUDSpeedo::UpdateMeasurementUnits() {
  mUseMetric = UserSettingsData::MetricUnits();
  // The unit's name changes at once, the number with the next UpdateValue, which already uses the
  // new unit.
  m_UnitText->SetText(UserSettingsData::SpeedUnitName());
}

int HUDSpeedo::GetVisualSpeedMetric() const { return Data() && !Data()->DidCrash ? Data()->Handling()->VisualSpeed() : 0; }
// The conversion cuts off the fraction: 100 km/h are about 62.1 mph and show as 62.
int HUDSpeedo::GetVisualSpeedImperial() const { return int(float(GetVisualSpeedMetric()) * DzMath::KMToMiles); }

void HUDSpeedo::UpdateValue(Redraw redraw) {
  mLastUpdate = Clock::realTime;
  const int speed = mUseMetric ? GetVisualSpeedMetric() : GetVisualSpeedImperial();
  if (redraw == Redraw::IfChanged && speed == mCurrentSpeed) return;
  m_ValueText->SetText(mStrings.Get(speed));
  mCurrentSpeed = speed;
}

}  // namespace UI
