#pragma once
#include <algorithm>
#include <memory>
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"
#include "game/profile/UserSettingsData.h"
#include "game/vehicle/physics/DragMotion.h"
#include "game/vehicle/physics/SteeringInput.h"

namespace KovraEngine {

// Converts the position of a finger, the mouse or a pressed key into steering, from -1 (left) to 1 (right). Component of the
// player's car.
class SteeringDriver : public engine::Component {
 public:
  void Initialize() { mInput = CreateSteeringInput(); }
  ISteeringInput* Input() const { return mInput.get(); }
  bool IsControlEngaged() const { return mControlEngaged; }  // true while a finger, the mouse or a key steers
  float Steering() const { return mSteeringEased * mSteeringDir; }
  virtual engine::Vector2 ScreenAnchorPosition() const = 0;  // where the current touch began, in pixels; the HUD shows it
  virtual void UpdateSteering() = 0;                         // call each frame, after processing the input
  virtual void ClearSteering() = 0;  // steers straight ahead; a finger that stays down then begins a new touch
  static float SequenceFactor();     // factor of the steering, below 1 while a scripted sequence slows time down
  static float SensitivityOfRace();  // factor of the player's setting; 1 in most races

  void AtCreation() override;

 protected:
  virtual std::unique_ptr<ISteeringInput> CreateSteeringInput() const = 0;
  virtual bool IsFlipped() const = 0;  // setting of the player
  float InputSensitivity() const { return mSteeringSensitivity * SensitivityOfRace(); }
  bool HasSteeringInput() const { return mInput->HasInput() && IsInSteeringArea(mInput->Position()); }
  void ClampSteering();

  std::unique_ptr<ISteeringInput> mInput;  // exists from Initialize on
  float mSteeringBase = 0;                 // steering that the input asks for
  float mSteeringEased = 0;                // the same, smoothed
  float mSteeringDir = 1;                  // -1 if the player has flipped the controls
  float mSteeringSensitivity = 1;          // setting of the player, 0 to 1
  float m_SteerLimit = 1;                  // greatest steering, 0 to 1
  bool mControlEngaged = false;
  bool mResetStateFlag = true;  // the next frame with input starts a new touch

 private:
  void UpdateFromSettings();
};

// Touching the left or right half of the screen, or holding an arrow key, steers in that direction, the more the longer it lasts.
class TapSteeringDriver : public SteeringDriver {
 public:
  engine::Vector2 ScreenAnchorPosition() const override { return mInputStartPos; }
  void UpdateSteering() override;
  void ClearSteering() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  float InputDelay() const { return m_InputDelay; }
  void SetInputDelay(float seconds) { m_InputDelay = std::max(seconds, 0.f); }

 protected:
  std::unique_ptr<ISteeringInput> CreateSteeringInput() const override {  // treats the mouse as a finger
    return std::make_unique<KeyboardMouseSteeringInput>(std::make_unique<MultiTouchSteeringInput>());
  }
  bool IsFlipped() const override { return UserSettingsData::TapSteeringFlippedControls(); }

 private:
  void StartTouch(engine::Vector2 position);
  void Release(float delta);
  // Returns the factor that reduces steering during vertical swipes, which boost or brake.
  float VerticalSwipeFactor(engine::Vector2 movement, float delta);
  engine::Vector2 mInputStartPos{0};
  engine::Vector2 mInputPrevPos{0};
  float mInputDuration = 0;  // s
  engine::Curve m_SteeringCurve = engine::Curve::Linear(0, 0, 1, 1);
  engine::Curve m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  float m_MinSensitivitySteeringTime = .1f;  // shortest time in s until the wheels are fully turned: at the highest sensitivity
  float m_MaxSensitivitySteeringTime = .5f;  // longest time in s until the wheels are fully turned: at the lowest sensitivity
  float m_Sensitivity = .83f;                // smooths the steering: share of the remaining change in each frame of 1/60 s
  float m_InputDelay = 0;                    // s for which a touch has no effect yet

  // Above both limits, a vertical movement counts as a swipe.
  float DistanceThresholdMm = .4f;  // vertical movement in mm per frame, mean of the last ten frames
  float SpeedThresholdMm = 40;      // mm/s

  Vector2CircularBuffer mInputDeltaBuffer{10};  // movements in pixels
  FloatCircularBuffer mInputSpeedBuffer{10};    // speeds in mm/s
};

// Steers by dragging a finger sideways from any point. Keys also steer, more the longer they are held.
class DragSteeringDriver : public SteeringDriver {
 public:
  engine::Vector2 ScreenAnchorPosition() const override { return mInputAnchor; }
  void UpdateSteering() override;
  void ClearSteering() override;
  void Declare(engine::Declaration& d) override;

 protected:
  std::unique_ptr<ISteeringInput> CreateSteeringInput() const override {
    return std::make_unique<KeyboardMouseSteeringInput>(std::make_unique<TouchSteeringInput>());
  }
  bool IsFlipped() const override { return UserSettingsData::DragSteeringFlippedControls(); }

 private:
  void SteerByKey();
  void SteerByFinger(engine::Vector2 position);
  void StartDrag(engine::Vector2 position);
  void Release();  // called while nothing steers
  void FollowFinger(engine::Vector2 position);
  float ZoneWidth() const;
  void CenterAnchor(float drag, float zone, float delta);
  Vector2ExpandingBuffer mInputBuffer{20};  // movements of the last frames, in pixels
  engine::Vector2 mInputAnchor{0};          // where the drag began; the car drives straight on there
  engine::Vector2 mInputPrevPos{0};
  float mInputBufferX = 0;        // smoothed x position of the finger in pixels
  float mKeyDuration = 0;         // s for which a key has been held
  float mEngagementEase = 0;      // see DragMotion::Engage
  float mCurrentChangeSpeed = 0;  // how strongly the steering is smoothed at present, .1 to .5 (not a speed)
  float mSteeringBasePrev = 0;    // steering in the last frame
  float m_Sensitivity = 1;        // factor of the player's setting
  engine::Curve m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  float m_MinPhysicalSteerRange = DragMotion::shortestDrag;  // inches
  float m_MaxPhysicalSteerRange = DragMotion::longestDrag;   // inches
};

}  // namespace KovraEngine
