#pragma once
#include "core/ValueBuffers.h"
#include "engine/input/Input.h"
#include "game/profile/UserSettingsData.h"

namespace KovraEngine {

constexpr float doubleTapTime = .3f, doubleTapDistance = 30;  // s; pixels: the most between two taps
bool IsOnScreen(const engine::Touch& touch);
bool IsPressedHard(const engine::Touch& touch);  // as hard as the screen can tell

// Where the player points, and the gestures that boost and brake. Positions are pixels from the bottom left.
class ISteeringInput {
 public:
  virtual ~ISteeringInput() = default;
  eBoostControlType BoostControlType() const { return boostControlType; }
  virtual void SetBoostControlType(eBoostControlType to) { boostControlType = to; }
  virtual bool HasInput() const = 0;    // the controls are held
  virtual bool IsBoosting() const = 0;  // its gesture was completed in this frame; so IsBraking
  virtual bool IsBraking() const = 0;
  virtual bool IsBrakeHeld() const { return false; }  // a key, unlike a gesture, brakes for as long as it is held
  virtual bool IsBrakeReleased() const { return false; }
  virtual bool IsStarting() const = 0;  // a touch began in this frame
  virtual bool IsDown() const { return HasInput(); }
  virtual bool IsEnding() const = 0;
  virtual engine::Vector2 Position() const = 0;
  virtual void Process() = 0;  // once a frame, before it is read
  virtual void Reset() = 0;

 private:
  eBoostControlType boostControlType = eBoostControlType::SwipeUp;
};

// Finds swipes and double taps in the way of one pointer. The top quarter of an upright screen belongs to the HUD.
class PointerSteeringInput : public ISteeringInput {
 public:
  bool IsBoosting() const override { return mDidBoost; }
  bool IsBraking() const override { return mDidBrake; }
  engine::Vector2 PreviousPosition() const { return mInputPrevPos; }
  void Process() override;
  void Reset() override;

 protected:
  virtual bool CheckBoost();
  bool IsSwipeUp();  // the finger was just lifted after a quick straight way
  bool IsSwipeDown();
  bool IsDoubleTap() const;
  engine::Vector2 LastPosition() const { return mInputPrevPos; }
  void SetLastPosition(engine::Vector2 at) { mInputPrevPos = at; }

 private:
  bool IsVerticalSwipe();
  KovraEngine::Vector2ExpandingBuffer mInputBuffer{20};  // ways of the last frames
  bool mResetStateFlag = true, mVerticalGesturePrepped = false, mDidBoost = false, mDidBrake = false;
  double mInputStartTime = 0, mInputPreviousStartTime = 0;  // s, real
  engine::Vector2 mInputStartPos{0}, previousStartPos{0}, mInputPrevPos{0}, mInputDeltaAverage{0}, mInputDistanceMax{0},
      mDeltaVertical{0};
};

// The first finger.
class TouchSteeringInput : public PointerSteeringInput {
 public:
  bool HasInput() const override;
  bool IsStarting() const override;
  bool IsEnding() const override;
  engine::Vector2 Position() const override;

 protected:
  bool CheckBoost() override;
};

// The finger that came last of those still down.
class MultiTouchSteeringInput : public PointerSteeringInput {
 public:
  static constexpr int NoTouchId = -1;
  MultiTouchSteeringInput() { engine::Input::SetMultiTouch(true); }
  bool HasInput() const override { return !engine::Input::Touches().empty(); }
  bool IsDown() const override { return HasInput(); }
  bool IsStarting() const override { return mTouchStarting; }
  bool IsEnding() const override { return mTouchEnding; }
  engine::Vector2 Position() const override;
  void Process() override;

 protected:
  bool CheckBoost() override;

 private:
  void EndTouch();
  std::vector<int> mActiveTouches;  // ids, the last one on top
  int mPointerId = NoTouchId;
  bool mTouchDown = false, mTouchStarting = false, mTouchEnding = false;
};

class MouseSteeringInput : public PointerSteeringInput {
 public:
  bool HasInput() const override { return engine::Input::IsMouseHeld(); }
  bool IsStarting() const override { return engine::Input::IsMousePressed(); }
  bool IsEnding() const override { return engine::Input::IsMouseReleased(); }
  engine::Vector2 Position() const override { return engine::Input::MousePosition(); }
};

// Left and right arrows steer, up boosts, down brakes.
class KeyboardSteeringInput : public ISteeringInput {
 public:
  bool HasInput() const override;
  bool IsBoosting() const override { return engine::Input::IsPressed(engine::Key::Up); }
  bool IsBraking() const override { return engine::Input::IsPressed(engine::Key::Down); }
  bool IsBrakeHeld() const override { return engine::Input::IsHeld(engine::Key::Down); }
  bool IsBrakeReleased() const override { return engine::Input::IsReleased(engine::Key::Down); }
  bool IsStarting() const override;
  bool IsEnding() const override;
  engine::Vector2 Position() const override { return mInputPosition; }
  void Process() override;
  void Reset() override;

 private:
  std::vector<engine::Key> mActivePresses;  // the last one steers
  engine::Vector2 mInputPosition{0};
};

// Several inputs as one.
class CompoundSteeringInput : public ISteeringInput {
 public:
  explicit CompoundSteeringInput(std::vector<std::unique_ptr<ISteeringInput>> inputs) : mInputs(std::move(inputs)) {}
  const std::vector<std::unique_ptr<ISteeringInput>>& Inputs() const { return mInputs; }
  void SetBoostControlType(eBoostControlType to) override;
  bool HasInput() const override { return Any<&ISteeringInput::HasInput>(); }
  bool IsBoosting() const override { return Any<&ISteeringInput::IsBoosting>(); }
  bool IsBraking() const override { return Any<&ISteeringInput::IsBraking>(); }
  bool IsBrakeHeld() const override { return Any<&ISteeringInput::IsBrakeHeld>(); }
  bool IsBrakeReleased() const override { return Any<&ISteeringInput::IsBrakeReleased>(); }
  bool IsStarting() const override { return Any<&ISteeringInput::IsStarting>(); }
  bool IsDown() const override { return Any<&ISteeringInput::IsDown>(); }
  bool IsEnding() const override { return Any<&ISteeringInput::IsEnding>(); }
  engine::Vector2 Position() const override;
  void Process() override;
  void Reset() override;

 private:
  template <auto Asks> bool Any() const {
    return std::ranges::any_of(mInputs, [](auto& input) { return (input.get()->*Asks)(); });
  }
  std::vector<std::unique_ptr<ISteeringInput>> mInputs;
  engine::Vector2 mPrevInputPosition{0};
};

// The mouse, or another pointer in its place, and the arrow keys.
class KeyboardMouseSteeringInput : public CompoundSteeringInput {
 public:
  explicit KeyboardMouseSteeringInput(std::unique_ptr<ISteeringInput> pointer = std::make_unique<MouseSteeringInput>());
};

// Nobody's.
class NullSteeringInput : public ISteeringInput {
 public:
  bool HasInput() const override { return false; }
  bool IsBoosting() const override { return false; }
  bool IsBraking() const override { return false; }
  bool IsStarting() const override { return false; }
  bool IsEnding() const override { return false; }
  engine::Vector2 Position() const override { return engine::Vector2(0); }
  void Process() override {}
  void Reset() override {}
};

}  // namespace KovraEngine
