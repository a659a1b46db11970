#pragma once
#include <algorithm>
#include <memory>
#include <utility>
#include <vector>
#include "core/ValueBuffers.h"
#include "engine/input/Input.h"
#include "game/profile/UserSettingsData.h"

namespace KovraEngine {

// Maximum time and distance between the two taps of a double tap
constexpr float doubleTapTime = .3f;     // s
constexpr float doubleTapDistance = 30;  // pixels

// Returns the number of frames in a third of a second, 5 to 20. frameDuration: in 1/60 s.
int SampleCount(float frameDuration);
bool IsOnScreen(const engine::Touch& touch);      // false in the frame in which the finger is lifted
bool IsPressedHard(const engine::Touch& touch);   // true if the finger presses as hard as the screen can measure
bool IsInSteeringArea(engine::Vector2 position);  // below the top quarter of the screen, which belongs to the HUD

// Position of the player's pointer, and the gestures for boosting and braking. Positions are in pixels from the bottom left.
class ISteeringInput {
 public:
  virtual ~ISteeringInput() = default;
  eBoostControlType BoostControlType() const { return boostControlType; }
  virtual void SetBoostControlType(eBoostControlType to) { boostControlType = to; }
  virtual bool HasInput() const = 0;    // true while the controls are held
  virtual bool IsBoosting() const = 0;  // true in the frame in which the player triggers a boost, by a gesture or a key
  virtual bool IsBraking() const = 0;   // the same for braking
  virtual bool IsBrakeHeld() const { return false; }  // true while a brake key is held; gestures brake for a fixed time
  virtual bool IsBrakeReleased() const { return false; }
  virtual bool IsStarting() const = 0;           // a touch began in this frame
  virtual engine::Vector2 Position() const = 0;  // position of the pointer, or where it was lifted
  virtual void Process() = 0;                    // call once per frame before reading anything
  virtual void Reset() = 0;                      // cancels the current gesture; a finger that stays down begins a new gesture

  // ---- not called by the game yet
  bool IsDown() const { return HasInput(); }
  virtual bool IsEnding() const = 0;  // a touch ended in this frame

 private:
  eBoostControlType boostControlType = eBoostControlType::SwipeUp;
};

// Detects swipes and double taps of one pointer. In portrait, gestures in the area of the HUD are ignored.
class PointerSteeringInput : public ISteeringInput {
 public:
  bool IsBoosting() const override { return mDidBoost; }
  bool IsBraking() const override { return mDidBrake; }
  void Process() override;
  void Reset() override;

  // ---- not called by the game yet
  engine::Vector2 PreviousPosition() const { return mInputPrevPos; }

 protected:
  virtual bool CheckBoost() const;
  void RestartMovement();  // the next movement begins at the present position
  bool IsSwipeUp() const;  // lifted in this frame after a vertical movement
  bool IsSwipeDown() const;
  bool IsDoubleTap() const;
  engine::Vector2 LastPosition() const { return mInputPrevPos; }
  void SetLastPosition(engine::Vector2 position) { mInputPrevPos = position; }

 private:
  void BeginGesture();
  void RecordMovement();
  void EndMovement();
  float SwipeLength() const;

  // The current touch
  double mInputStartTime = 0;  // real time in s
  engine::Vector2 mInputStartPos{0};
  engine::Vector2 mInputPrevPos{0};
  bool mResetStateFlag = true;              // the next position has no predecessor
  bool mVerticalGesturePrepped = false;     // a movement was recorded, so lifting the finger can complete a swipe
  Vector2ExpandingBuffer mInputBuffer{20};  // movements of the last frames
  engine::Vector2 mInputDeltaAverage{0};    // mean movement per frame when the finger was lifted
  engine::Vector2 mInputDistanceMax{0};     // largest movement in a frame of 1/60 s, on each axis

  // The touch before it
  double mInputPreviousStartTime = 0;  // real time in s
  engine::Vector2 previousStartPos{0};

  // Gestures that were completed in this frame
  bool mDidBoost = false;
  bool mDidBrake = false;
};

// Follows the first finger.
class TouchSteeringInput : public PointerSteeringInput {
 public:
  bool HasInput() const override;
  bool IsStarting() const override;
  engine::Vector2 Position() const override;

  // ---- not called by the game yet
  bool IsEnding() const override;

 protected:
  bool CheckBoost() const override;
};

// Follows the most recent finger that is still down.
class MultiTouchSteeringInput : public PointerSteeringInput {
 public:
  static constexpr int NoTouchId = -1;
  MultiTouchSteeringInput() { engine::Input::SetMultiTouch(true); }  // without multi-touch, the system reports one finger only
  bool HasInput() const override { return !engine::Input::Touches().empty(); }
  bool IsStarting() const override { return mTouchStarting; }
  engine::Vector2 Position() const override;
  void Process() override;

  // ---- not called by the game yet
  bool IsEnding() const override { return mTouchEnding; }

 protected:
  bool CheckBoost() const override;

 private:
  void Follow(const engine::Touch& touch);
  void FollowPreviousTouch();
  std::vector<int> mActiveTouches;  // ids; the most recent one is last
  int mPointerId = NoTouchId;       // id of the finger that steers
  bool mTouchStarting = false;      // a finger touched in this frame
  bool mTouchEnding = false;        // the last finger was lifted in this frame
};

class MouseSteeringInput : public PointerSteeringInput {
 public:
  bool HasInput() const override { return engine::Input::IsMouseHeld(); }
  bool IsStarting() const override { return engine::Input::IsMousePressed(); }
  engine::Vector2 Position() const override { return engine::Input::MousePosition(); }

  // ---- not called by the game yet
  bool IsEnding() const override { return engine::Input::IsMouseReleased(); }
};

// Arrow keys: left and right steer, up boosts, down brakes.
class KeyboardSteeringInput : public ISteeringInput {
 public:
  bool HasInput() const override;
  bool IsBoosting() const override { return engine::Input::IsPressed(engine::Key::Up); }
  bool IsBraking() const override { return engine::Input::IsPressed(engine::Key::Down); }
  bool IsBrakeHeld() const override { return engine::Input::IsHeld(engine::Key::Down); }
  bool IsBrakeReleased() const override { return engine::Input::IsReleased(engine::Key::Down); }
  bool IsStarting() const override;
  engine::Vector2 Position() const override { return mInputPosition; }
  void Process() override;
  void Reset() override;

  // ---- not called by the game yet
  bool IsEnding() const override;

 private:
  std::vector<engine::Key> mActivePresses;  // pressed keys, of which the last one is in effect
  // Position of a touch that would steer like the pressed key: at the left or right edge of the screen.
  engine::Vector2 mInputPosition{0};
};

// Combines several inputs. The first input that is held gives the position. The pointer has to be the first in the list.
class CompoundSteeringInput : public ISteeringInput {
 public:
  explicit CompoundSteeringInput(std::vector<std::unique_ptr<ISteeringInput>> inputs) : mInputs(std::move(inputs)) {}
  void SetBoostControlType(eBoostControlType to) override;
  bool HasInput() const override { return Any<&ISteeringInput::HasInput>(); }
  bool IsBoosting() const override { return Any<&ISteeringInput::IsBoosting>(); }
  bool IsBraking() const override { return Any<&ISteeringInput::IsBraking>(); }
  bool IsBrakeHeld() const override { return Any<&ISteeringInput::IsBrakeHeld>(); }
  bool IsBrakeReleased() const override { return Any<&ISteeringInput::IsBrakeReleased>(); }
  bool IsStarting() const override { return Any<&ISteeringInput::IsStarting>(); }
  engine::Vector2 Position() const override;
  void Process() override;
  void Reset() override;

  // ---- not called by the game yet
  bool IsEnding() const override { return Any<&ISteeringInput::IsEnding>(); }
  const std::vector<std::unique_ptr<ISteeringInput>>& Inputs() const { return mInputs; }

 private:
  template <auto Query> bool Any() const {
    return std::ranges::any_of(mInputs, [](auto& input) { return (input.get()->*Query)(); });
  }
  std::vector<std::unique_ptr<ISteeringInput>> mInputs;
  engine::Vector2 mPrevInputPosition{0};
};

// The arrow keys together with the mouse or another pointer. In races, the pointer is one of the touch inputs above, which treat
// the mouse as a finger.
class KeyboardMouseSteeringInput : public CompoundSteeringInput {
 public:
  explicit KeyboardMouseSteeringInput(std::unique_ptr<ISteeringInput> pointer = std::make_unique<MouseSteeringInput>());
};

// Ignores all input.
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
