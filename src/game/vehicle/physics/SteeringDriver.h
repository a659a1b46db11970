#pragma once
#include <algorithm>
#include <memory>
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"
#include "game/vehicle/physics/SteeringInput.h"

namespace KovraEngine {

// Converts the pointer's position into steering, from -1 (left) to 1 (right). Component of the player's car.
class SteeringDriver : public engine::Component {
 public:
  void Initialize() { mInput = CreateSteeringInput(); }
  ISteeringInput* Input() const { return mInput.get(); }
  bool IsControlEngaged() const { return mControlEngaged; }  // true while a finger steers
  float Steering() const { return mSteeringEased * mSteeringDir; }
  virtual engine::Vector2 ScreenAnchorPosition() const = 0;  // pixels; displayed by the HUD
  virtual void UpdateSteering() = 0;                         // call each frame, after processing the input
  virtual void ClearSteering() = 0;
  static float SequenceFactor();  // reduces control while a scripted sequence slows time down

  void AtCreation() override;
  void AtDestruction() override;

 protected:
  virtual std::unique_ptr<ISteeringInput> CreateSteeringInput() const = 0;
  virtual bool IsFlipped() const = 0;  // setting of the player
  float InputSensitivity() const;      // setting of the player times the race's factor
  bool IsEngaged() const;              // touched below the top quarter of the screen, which belongs to the HUD
  void ClampSteering();

  std::unique_ptr<ISteeringInput> mInput;
  float mSteeringBase = 0;
  float mSteeringEased = 0;
  float mSteeringDir = 1;
  float mSteeringSensitivity = 1;
  float m_SteerLimit = 1;  // greatest steering, 0 to 1
  bool mControlEngaged = false;
  bool mResetStateFlag = true;  // the next frame with input starts a new touch

 private:
  void UpdateFromSettings();
};

// Touching the left or right half of the screen steers in that direction. Steering increases while the touch lasts.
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
  // Returns the factor that reduces steering during vertical swipes, which boost or brake.
  float VerticalSwipeFactor(engine::Vector2 movement, float delta);
  engine::Vector2 mInputStartPos{0};
  engine::Vector2 mInputPrevPos{0};
  float mInputDuration = 0;  // s
  engine::Curve m_SteeringCurve = engine::Curve::Linear(0, 0, 1, 1);
  engine::Curve m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  // Seconds to full lock at the highest and the lowest sensitivity.
  float m_MinSensitivitySteeringTime = .1f;
  float m_MaxSensitivitySteeringTime = .5f;

  float m_Sensitivity = .83f;  // share of the remaining steering in each frame of 1/60 s
  float m_InputDelay = 0;      // s

  // Above both limits, a vertical movement counts as a swipe.
  float DistanceThresholdMm = .4f;  // mean movement per frame over the last ten, in mm
  float SpeedThresholdMm = 40;      // mm/s

  Vector2CircularBuffer mInputDeltaBuffer{10};
  FloatCircularBuffer mInputSpeedBuffer{10};
};

// Steers by dragging a finger sideways from any point. Keys also steer, more the longer they are held.
class DragSteeringDriver : public SteeringDriver {
 public:
  // 1 if the movement is horizontal; 0 if it is at least twice as much vertical.
  static float Horizontality(engine::Vector2 movement);
  static float Soften(float steer);  // reduces the effect of short movements
  // Smoothing of the steering after a change since the last frame: the greater the change, the more.
  static float ChangeSmoothing(float change);
  // Weight of the steering: low for vertical movements, such as the swipe for a boost. average: movement of the last frames.
  static float SteerWeight(engine::Vector2 average);
  // Share by which the engagement rises towards 1 in a frame.
  static float EngagementGain(float horizontality, float frames);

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
  float ZoneWidth() const;
  void CentreAnchor(float zone, float delta);
  Vector2ExpandingBuffer mInputBuffer{20};
  engine::Vector2 mInputAnchor{0};
  engine::Vector2 mInputPrevPos{0};
  float mInputBufferX = 0;        // smoothed x position of the finger in pixels
  float mKeyDuration = 0;         // s
  float mEngagementEase = 0;      // 0 when the finger touches; rises to 1 as it moves sideways
  float mCurrentChangeSpeed = 0;  // smoothing of fast changes, .1 to .5
  float mSteeringBasePrev = 0;    // steering in the last frame
  float m_Sensitivity = 1;
  engine::Curve m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  float m_MinPhysicalSteerRange = .1615f;  // inches to full lock, at the highest sensitivity
  float m_MaxPhysicalSteerRange = .425f;   // inches to full lock, at the lowest sensitivity
};

}  // namespace KovraEngine
