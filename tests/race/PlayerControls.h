#pragma once
#include <cmath>
#include "engine/core/EnumNames.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"

ENUM(SteeringMethod, Tap, Drag, Keys)

// The finger or the keys with which a simulated player steers. The finger taps on the left or right half of the screen, or drags
// sideways.
class PlayerControls {
 public:
  // frameTime: s. deadZone: largest angle in radians at which the player steers straight on, unless the player drags
  PlayerControls(SteeringMethod method, float frameTime, float deadZone)
      : method(method), frameTime(frameTime), deadZone(deadZone) {}
  ~PlayerControls() { engine::Input::ReleaseAll(); }

  // Steers to turn the car by this angle, in radians to the right. Call it in each frame.
  void Steer(float angle) {
    if (method == SteeringMethod::Drag) return DragFinger(angle);
    timeUntilChange -= frameTime;
    if (timeUntilChange <= 0) Hold(DirectionOf(angle));
  }
  // Lifts the finger, or releases the keys.
  void Release() {
    direction = Direction::None;
    isDragging = false;
    fingerX = middle;
    if (method != SteeringMethod::Keys) return engine::Input::TouchUp(finger);
    engine::Input::KeyUp(engine::Key::Left);
    engine::Input::KeyUp(engine::Key::Right);
  }
  static void Press(engine::Key key) {
    engine::Input::KeyDown(key);
    engine::Input::KeyUp(key);
  }

 private:
  enum class Direction { None, Left, Right };
  static constexpr int finger = 1;      // id of its touch
  static constexpr float middle = .5f;  // of the screen. All positions and movements are shares of its width.

  static engine::Vector2 TouchPoint(float x) {
    constexpr float y = .3f;  // share of the screen's height, from the bottom
    return {x * float(engine::Screen::Width()), y * float(engine::Screen::Height())};
  }

  // ---- steering by taps or keys
  Direction DirectionOf(float angle) const {
    if (std::abs(angle) <= deadZone) return Direction::None;
    return angle > 0 ? Direction::Right : Direction::Left;
  }
  void Hold(Direction newDirection) {
    constexpr float minHoldTime = .07f;  // s
    constexpr float left = .2f, right = .8f;
    if (newDirection == direction) return;
    if (direction != Direction::None) Release();
    direction = newDirection;
    timeUntilChange = minHoldTime;
    if (direction == Direction::None) return;
    const bool isRight = direction == Direction::Right;
    if (method == SteeringMethod::Keys) engine::Input::KeyDown(isRight ? engine::Key::Right : engine::Key::Left);
    else engine::Input::TouchDown(finger, TouchPoint(isRight ? right : left));
  }

  // ---- steering by dragging
  void DragFinger(float angle) {
    constexpr float movementPerRadian = .06f, maxMovement = .12f;
    if (!isDragging) engine::Input::TouchDown(finger, TouchPoint(fingerX));
    isDragging = true;
    const float aim = middle + engine::Clamp(angle * movementPerRadian, -maxMovement, maxMovement);
    fingerX += engine::Clamp(aim - fingerX, -frameTime, frameTime);  // the finger moves by at most one screen width per second
    engine::Input::TouchMove(finger, TouchPoint(fingerX));
  }

  const SteeringMethod method;
  const float frameTime;  // s
  const float deadZone;   // radians

  Direction direction = Direction::None;  // held by a finger or a key
  float timeUntilChange = 0;              // s until the player can change the direction
  bool isDragging = false;                // the finger touches the screen, until Release lifts it
  float fingerX = middle;
};
