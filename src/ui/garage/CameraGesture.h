#pragma once
#include "engine/core/Maths.h"

// Follows the player's fingers, and tells a camera in the garage what to do: one finger turns it around the car, two fingers zoom.
class CameraGesture {
 public:
  static constexpr float degreesPerInch = 55;  // angle by which the view turns when a finger moves by an inch

  // Has to be called when a finger is put down. The mouse counts as a finger while its button is held.
  void Start();
  // Has to be called when a finger is lifted. Returns true if one of two fingers remains. The caller then has to call Start again,
  // so that this finger turns the camera.
  [[nodiscard]] bool Stop();
  void Cancel() { kind = Kind::None; }

  bool IsActive() const { return kind != Kind::None; }
  bool IsTurning() const { return kind == Kind::Turn; }
  bool IsZooming() const { return kind == Kind::Zoom; }
  // Returns how far the finger has moved since Start, as angles in degrees. x: to the right; y: upwards
  engine::Vector2 Angles() const;
  float ConsumeZoom();  // returns the change of the field of view since the last call, in degrees

 private:
  enum class Kind { None, Turn, Zoom } kind = Kind::None;
  engine::Vector2 startPosition{0};  // of the finger that turns the camera, in pixels
  float lastFingerDistance = 0;      // between the two fingers that zoom, in pixels
};
