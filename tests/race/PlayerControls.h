#pragma once
#include <cmath>
#include "engine/core/EnumNames.h"
#include "engine/input/Input.h"
#include "engine/window/Screen.h"

ENUM(SteeringMethod, Tap, Drag, Keys)

// The finger or the keys of a simulated player.
class PlayerControls {
 public:
  // frameTime: s. deadZone: largest angle in radians at which the player steers straight on, unless the player drags
  PlayerControls(SteeringMethod method, float frameTime, float deadZone)
      : method(method), frameTime(frameTime), deadZone(deadZone) {}
  ~PlayerControls() { engine::Input::ReleaseAll(); }

  // Steers to turn the car by this angle, in radians to the right. Call it in each frame.
  void Steer(float angle) {
    if (method == SteeringMethod::Drag) return DragFinger(angle);
    holdTime -= frameTime;
    if (holdTime <= 0) HoldDirection(DirectionOf(angle));
  }
  void Release() {
    direction = 0;
    isDragging = false;
    fingerX = .5f;
    if (method == SteeringMethod::Keys) {
      engine::Input::KeyUp(engine::Key::Left);
      engine::Input::KeyUp(engine::Key::Right);
    } else engine::Input::TouchUp(1);
  }
  static void Press(engine::Key key) {
    engine::Input::KeyDown(key);
    engine::Input::KeyUp(key);
  }

 private:
  // x: fraction of the screen's width
  static engine::Vector2 TouchPoint(float x) { return {x * float(engine::Screen::Width()), .3f * float(engine::Screen::Height())}; }

  int DirectionOf(float angle) const {  // 1: right, -1: left, 0: straight on
    if (std::abs(angle) <= deadZone) return 0;
    return angle > 0 ? 1 : -1;
  }
  void HoldDirection(int newDirection) {
    constexpr float minHoldTime = .07f;  // s
    if (newDirection == direction) return;
    if (direction != 0) Release();
    direction = newDirection;
    holdTime = minHoldTime;
    if (newDirection == 0) return;
    if (method == SteeringMethod::Keys) engine::Input::KeyDown(newDirection > 0 ? engine::Key::Right : engine::Key::Left);
    else engine::Input::TouchDown(1, TouchPoint(newDirection > 0 ? .8f : .2f));
  }
  void DragFinger(float angle) {
    constexpr float movementPerRadian = .06f, maxMovement = .12f;  // fractions of the screen's width
    if (!isDragging) engine::Input::TouchDown(1, TouchPoint(fingerX));
    isDragging = true;
    const float aim = .5f + engine::Clamp(angle * movementPerRadian, -maxMovement, maxMovement);
    fingerX += engine::Clamp(aim - fingerX, -frameTime, frameTime);  // the finger moves by at most one screen width per second
    engine::Input::TouchMove(1, TouchPoint(fingerX));
  }

  const SteeringMethod method;
  const float frameTime;    // s
  const float deadZone;     // radians
  int direction = 0;        // held: -1 left, 1 right
  float holdTime = 0;       // s until the player can change the direction
  bool isDragging = false;  // a finger touches the screen, until Release lifts it
  float fingerX = .5f;      // fraction of the screen's width
};
