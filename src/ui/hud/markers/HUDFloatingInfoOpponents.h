#pragma once
#include "ui/hud/markers/HUDFloatingInfo.h"

namespace UI {

// Over a rival to race against: its place and its health.
class HUDFloatingInfoRaceOpponent : public HUDFloatingInfo {
 public:
  void UpdateRacePosition(int position, bool force);  // from 1
  void Declare(engine::Declaration& d) override;

 protected:
  void OnInitialize() override { UpdateRacePosition(Place(), true); }
  void OnUpdate() override { UpdateRacePosition(Place(), false); }
  void OnCameraUpdated() override { FollowCar(); }

 private:
  int Place() const;
  int mRacePosition = -1;
  engine::Ref<engine::TextLabel> m_RacePositionText;
};

// Over one to be taken down: who it is, and the hits that it takes. It goes with the car, and comes back with whoever left the road.
class HUDFloatingInfoTakedownOpponent : public HUDFloatingInfo {
 public:
  engine::Ref<engine::Texture> LoadIcon() const;  // to be given back
  void Declare(engine::Declaration& d) override;

 protected:
  void OnUnbinding(Car car) override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  engine::Ref<engine::RawImage> m_IconImage;
  float m_HealthBarSegmentWidth = 60;  // units for a hit
};

// The same in the lesson, with a mark that says where to drive.
class HUDFloatingInfoTakedownOpponentTutorial : public HUDFloatingInfoTakedownOpponent {
 public:
  void HideTutorialTargetImage() { tutorialTargetImage->object->SetActive(false); }
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::Image> tutorialTargetImage;
};

}  // namespace UI
