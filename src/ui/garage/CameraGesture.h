#pragma once
#include "engine/core/Maths.h"

// What the player's fingers do to a camera in the garage: one finger turns it around the car, two zoom.
class CameraGesture {
 public:
  static constexpr float degreesPerInch = 55;  // angle by which the view turns when a finger moves by an inch

  // Has to be called after each finger that is put down. The mouse counts as a finger while its button is held.
  void Start();
  // Has to be called after each finger that is lifted. Returns true if one of two fingers remains. The caller then has to call
  // Start again, so that this finger turns the camera.
  bool Stop();
  void Cancel() { kind = Kind::None; }

  bool IsActive() const { return kind != Kind::None; }
  bool IsTurning() const { return kind == Kind::Turn; }
  bool IsZooming() const { return kind == Kind::Zoom; }
  engine::Vector2 Angles() const;  // how far the finger has turned the view since Start, in degrees: yaw, pitch
  float ConsumeZoom();             // change of the field of view since the last call, in degrees

 private:
  enum class Kind { None, Turn, Zoom } kind = Kind::None;
  engine::Vector2 startPosition{0};  // pixels
  float lastFingerDistance = 0;      // pixels
};
