#pragma once
#include "engine/core/Transform.h"

namespace KovraEngine {

// Turns its camera towards a target, which can appear beside the centre of the picture.
class CameraLook : public engine::Component {
 public:
  engine::Ref<engine::Transform> lookTarget;
  // The target's place in a wide picture is the x and y of this object's local position: 0 is the centre, 1 the right or upper
  // edge. It is an object, so that animations can move it. Null: the target is in the centre.
  engine::Ref<engine::Transform> aside;
  void SetMirrored(bool to) { side = to ? -1.f : 1.f; }  // shows the target on the left instead of the right
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;

  // ---- not used by the game yet
  float lookEase = 1;  // share of the remaining angle by which the camera turns in a frame of 1/60 s

 private:
  void EaseSide();
  engine::Quaternion OffCenterRotation() const;  // rotation that moves the target from the centre to its place
  void TurnGradually(engine::Quaternion target);

  float side = 1;       // factor on the x of the target's place: 1, or -1 if it is mirrored
  float easedSide = 1;  // follows `side` smoothly
};

}  // namespace KovraEngine
