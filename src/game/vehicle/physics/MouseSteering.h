#pragma once
#include "core/ValueBuffers.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

// Steers with one finger or the mouse: drag sideways to steer, flick up to boost, flick down to brake. Dragging to the right steers
// to the left, as if turning the road instead of the car. Only the race tester offers this; players steer with a SteeringDriver.
class MouseSteering : public CarInput {
 public:
  void SetBoostControls(eBoostControlType to) { boostControls = to; }
  eBoostControlType BoostControls() const { return boostControls; }
  bool HasInput() const override;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { boostControls = UserSettingsData::BoostControls(); }
  void EachFrame() override;

 private:
  bool IsTakenOver();  // true while the AI or a scripted sequence steers
  void Steer(engine::Vector2 position);
  float ZoneWidth() const;  // distance in pixels for full lock
  void EndTrack();
  void CheckTaps(engine::Vector2 position);

  eBoostControlType boostControls = eBoostControlType::SwipeUp;
  bool _useEdgeLimitAmplitude = false;  // reach full lock before the edge of the screen
  float hardLimit = 1;                  // greatest steering, 0 to 1
  engine::Vector2 _mouseAnchor{0};
  engine::Vector2 _lastPos{0};
  engine::Vector2 lastInputPos{10000, 10000};
  float _bufferedFingerX = 0;    // smoothed position in pixels
  float _engagementEase = 0;     // 0 when the finger touches; rises to 1 as it moves sideways
  float currentChangeSpeed = 0;  // smoothing of fast changes, .1 to .5
  float lastBaseVal = 0;         // steering in the last frame
  float currentSteerEased = 0;   // smoothed steering
  double lastTimeTouch = -1000;  // real time in s at which the last touch began
  bool _controlEngaged = false;
  bool _flagResetBufferAnchor = true;
  bool _verticalGesturePrepped = false;
  Vector2ExpandingBuffer _movement{20};  // reversed movements of the last frames
};

}  // namespace KovraEngine
