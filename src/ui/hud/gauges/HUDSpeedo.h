#pragma once
#include "engine/interface/Graphics.h"
#include "toolkit/widgets/DataBinderBehaviour.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/Redraw.h"

namespace KovraEngine {
class DriftCar;
}

namespace UI {

// The speed of the player's car in the player's unit.
class HUDSpeedo : public DataBinderBehaviour<engine::Ref<KovraEngine::DriftCar>> {
 public:
  void UpdateValue(Redraw redraw = Redraw::IfChanged);

  void AtCreation() override;
  void AtEnable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(engine::Ref<KovraEngine::DriftCar> car) override;

 private:
  void UpdateMeasurementUnits();
  void OnUserSettingsChanged() { UpdateMeasurementUnits(); }
  int GetVisualSpeedMetric() const;    // km/h; 0 for a wreck
  int GetVisualSpeedImperial() const;  // mph

  engine::Ref<engine::TextLabel> m_UnitText;
  engine::Ref<engine::TextLabel> m_ValueText;
  float m_UpdateRate = .1f;       // s between two updates
  HUDStrings mStrings{600, "0"};  // speeds in either unit; fast cars exceed 400 km/h while boosting
  bool mAwake = false;            // AtCreation has run; a car may be bound earlier, while the HUD is inactive
  bool mUseMetric = false;
  int mCurrentSpeed = 0;
  double mLastUpdate = 0;  // s of real time
};

}  // namespace UI
