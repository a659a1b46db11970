#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Scene.h"
#include "game/vehicle/physics/SteeringInput.h"

namespace KovraEngine {

// Turns where the player points into how the car is steered, -1 left to 1 right. Stands on the player's car.
class SteeringDriver : public engine::Component {
 public:
  void Initialize() { mInput = CreateSteeringInput(); }
  ISteeringInput* Input() const { return mInput.get(); }
  bool IsControlEngaged() const { return mControlEngaged; }  // a finger steers now
  float Steering() const { return mSteeringEased * mSteeringDir; }
  virtual engine::Vector2 ScreenAnchorPosition() const = 0;  // pixels; shown by the HUD
  virtual void UpdateSteering() = 0;                         // each frame, after its input
  virtual void ClearSteering() = 0;
  static float SequenceFactor();  // less control while a sequence slows time

  void AtCreation() override;
  void AtDestruction() override;

 protected:
  virtual std::unique_ptr<ISteeringInput> CreateSteeringInput() const = 0;
  virtual bool IsFlipped() const = 0;  // the player's setting
  float InputSensitivity() const;      // the player's setting by the race's factor
  bool IsEngaged() const;              // held, and below the HUD's quarter of the screen
  void ClampSteering();

  std::unique_ptr<ISteeringInput> mInput;
  float mSteeringBase = 0, mSteeringEased = 0, mSteeringDir = 1, mSteeringSensitivity = 1;
  float m_SteerLimit = 1;
  bool mControlEngaged = false, mResetStateFlag = true;  // the next held frame begins a new touch

 private:
  void UpdateFromSettings();
};

// A finger on the left or right half of the screen steers there, the more the longer it is held.
class TapSteeringDriver : public SteeringDriver {
 public:
  engine::Vector2 ScreenAnchorPosition() const override { return mInputStartPos; }
  float InputDelay() const { return m_InputDelay; }
  void SetInputDelay(float seconds) { m_InputDelay = std::max(seconds, 0.f); }
  void UpdateSteering() override;
  void ClearSteering() override;
  void Declare(engine::Declaration& d) override;

 protected:
  std::unique_ptr<ISteeringInput> CreateSteeringInput() const override {  // the mouse is a finger too
    return std::make_unique<KeyboardMouseSteeringInput>(std::make_unique<MultiTouchSteeringInput>());
  }
  bool IsFlipped() const override { return UserSettingsData::TapSteeringFlippedControls(); }

 private:
  float VerticalWeakening(engine::Vector2 way, float delta);  // a boost swipe must not steer
  engine::Vector2 mInputStartPos{0}, mInputPrevPos{0};
  float mInputDuration = 0;  // s
  engine::Curve m_SteeringCurve = engine::Curve::Linear(0, 0, 1, 1), m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  float m_MinSensitivitySteeringTime = .1f, m_MaxSensitivitySteeringTime = .5f;  // s to full lock, at the highest and the lowest
  float m_Sensitivity = .83f;                                                    // share of the way in a frame of 1/60 s
  float m_InputDelay = 0;                                                        // s
  float DistanceThresholdMm = .4f, SpeedThresholdMm = 40;                        // a frame, mean of the last ten; mm/s
  Vector2CircularBuffer mInputDeltaBuffer{10};
  FloatCircularBuffer mInputSpeedBuffer{10};
};

// A finger is put down anywhere and dragged sideways. Keys steer too, the more the longer they are held.
class DragSteeringDriver : public SteeringDriver {
 public:
  static int Samples(float frames);            // that a third of a second has, at frames of so many sixtieths
  static float Sideways(engine::Vector2 way);  // how level it is, to 1; 0 when it goes twice as much up or down
  static float Soften(float steer);            // short ways steer less than their share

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
  void DriftAnchor(float zone, float delta);
  Vector2ExpandingBuffer mInputBuffer{20};
  engine::Vector2 mInputAnchor{0}, mInputPrevPos{0};
  float mInputBufferX = 0;  // pixels: the finger as it is followed
  float mKeyDuration = 0;   // s
  float mEngagementEase = 0, mCurrentChangeSpeed = 0, mSteeringBasePrev = 0;
  float m_Sensitivity = 1;
  engine::Curve m_SensitivityCurve = engine::Curve::Linear(0, 0, 1, 1);
  float m_MinPhysicalSteerRange = .1615f, m_MaxPhysicalSteerRange = .425f;  // inches to full lock
};

}  // namespace KovraEngine
