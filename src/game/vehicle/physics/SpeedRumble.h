#pragma once

class CarCamera;

namespace KovraEngine {

class DriftHandling;

// Shakes the camera that follows a car, up to 60 times a second: strongly during a boost, slightly at high speed.
class SpeedRumble {
 public:
  void Update(CarCamera& camera, const DriftHandling& handling);  // called in each frame

 private:
  void AdvanceTimer();
  void ShakeInBoost(CarCamera& camera, float speedRatio) const;

  float _cameraRumbleTimer = 0;   // frames of 1/60 s since the camera last rumbled
  float _boostInitialRumble = 1;  // s for which a new boost will still shake the camera more strongly
};

}  // namespace KovraEngine
