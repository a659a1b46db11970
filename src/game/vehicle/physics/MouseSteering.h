#pragma once
#include "core/ValueBuffers.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

// One finger or the mouse at the wheel, without a driver: dragged sideways it steers, flicked up it boosts, down it brakes.
// Dragging to the right steers to the left, as one turns the road and not the car.
class MouseSteering : public CarInput {
 public:
  void SetBoostControls(eBoostControlType to) { boostControls = to; }
  eBoostControlType BoostControls() const { return boostControls; }
  bool HasInput() const override;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { boostControls = UserSettingsData::BoostControls(); }
  void EachFrame() override;

 private:
  bool IsTakenOver();  // the computer has the wheel
  void Steer(engine::Vector2 at);
  float ZoneWidth() const;  // pixels to full lock
  void EndTrack();
  void CheckTaps(engine::Vector2 at);

  eBoostControlType boostControls = eBoostControlType::SwipeUp;
  bool _useEdgeLimitAmplitude = false;  // full lock comes before the edge of the screen
  float hardLimit = 1;
  engine::Vector2 _mouseAnchor{0}, _lastPos{0}, lastInputPos{10000, 10000};
  float _bufferedFingerX = 0, _engagementEase = 0, currentChangeSpeed = 0, lastBaseVal = 0, currentSteerEased = 0;
  double lastTimeTouch = -1000;  // s, real, at which the last touch began
  bool _controlEngaged = false, _flagResetBufferAnchor = true, _verticalGesturePrepped = false;
  Vector2ExpandingBuffer _movement{20};  // back along the way of the last frames
};

}  // namespace KovraEngine
