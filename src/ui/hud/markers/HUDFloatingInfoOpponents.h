#pragma once
#include "ui/hud/Redraw.h"
#include "ui/hud/markers/HUDFloatingInfo.h"

namespace UI {

// The panel of an opponent in a race: position and health.
class HUDFloatingInfoRaceOpponent : public HUDFloatingInfo {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnInitialize() override { UpdateRacePosition(RacePosition(), Redraw::Always); }
  void OnUpdate() override { UpdateRacePosition(RacePosition()); }
  void OnCameraUpdated() override { FollowCar(); }

 private:
  int RacePosition() const;                                                  // from 1
  void UpdateRacePosition(int position, Redraw redraw = Redraw::IfChanged);  // from 1
  int mRacePosition = -1;                                                    // on display; -1: none yet
  engine::Ref<engine::TextLabel> m_RacePositionText;
};

// The panel of a takedown target: icon and remaining hits. It hides when the car is wrecked, and returns when a car that left the
// road respawns.
class HUDFloatingInfoTakedownOpponent : public HUDFloatingInfo {
 public:
  void Declare(engine::Declaration& d) override;

 protected:
  void OnUnbinding(Car car) override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  engine::Ref<engine::Texture> LoadIcon() const;  // the caller has to unload the texture
  engine::Ref<engine::RawImage> m_IconImage;
  float m_HealthBarSegmentWidth = 60;  // width of the health bar for each hit that the car withstands, in units
};

// The panel of the target in the lesson about takedowns, with a marker that shows where to drive.
class HUDFloatingInfoTakedownOpponentTutorial : public HUDFloatingInfoTakedownOpponent {
 public:
  void HideTutorialTargetImage() { tutorialTargetImage->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> tutorialTargetImage;
};

}  // namespace UI
