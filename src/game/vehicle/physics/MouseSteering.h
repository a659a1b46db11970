#pragma once
#include "core/ValueBuffers.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/CarInput.h"

namespace KovraEngine {

// Steers with one finger or the mouse: drag sideways to steer, flick up to boost, flick down to brake. Dragging to the right steers
// to the left, as if turning the road instead of the car. Only the race tester (src/tools/tester) offers this; players steer with a
// SteeringDriver.
class MouseSteering : public CarInput {
 public:
  bool HasInput() const override;

  void Declare(engine::Declaration& d) override;
  void AtCreation() override { boostControls = UserSettingsData::BoostControls(); }
  void EachFrame() override;

  // ---- not called by the game yet
  void SetBoostControls(eBoostControlType to) { boostControls = to; }

 private:
  bool IsTakenOver();  // true while the AI or a scripted sequence steers

  // steering
  void Steer(engine::Vector2 position);
  float FullDragLength() const;  // length in pixels of a drag to full lock
  void BeginDrag(engine::Vector2 position);
  void FollowFinger(engine::Vector2 position);
  void CenterAnchor(float fullDrag);
  void StopSteering();

  // gestures
  void CheckFlick();                         // boosts or brakes
  void CheckTaps(engine::Vector2 position);  // boosts
  bool RecordTap(engine::Vector2 position);  // returns true if the tap completes a double tap

  eBoostControlType boostControls = eBoostControlType::SwipeUp;

  // Can be set on the car's template
  bool _useEdgeLimitAmplitude = false;  // shortens the drag to full lock, so that the finger doesn't have to leave the screen
  float hardLimit = 1;                  // greatest steering, 0 to 1

  // The current drag. Positions are in pixels.
  bool _flagResetBufferAnchor = true;    // the next position starts a new drag
  bool _verticalGesturePrepped = false;  // the finger has moved, so lifting it can complete a flick
  engine::Vector2 _mouseAnchor{0};       // where the drag began
  engine::Vector2 _lastPos{0};           // position in the last frame
  float _bufferedFingerX = 0;            // smoothed x position
  float _engagementEase = 0;             // see DragMotion::Engage
  Vector2ExpandingBuffer _movement{20};  // movements of the last third of a second, for flicks

  // The last tap
  engine::Vector2 lastInputPos{10000, 10000};  // initially far away, so that the first tap never counts as a second one
  double lastTimeTouch = -1000;                // real time in s
};

}  // namespace KovraEngine
