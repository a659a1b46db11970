#pragma once
#include "engine/core/Scene.h"

// Something that breaks when a car touches it.
class SmashableObject : public engine::Component {
 public:
  bool didShakeCamera = false;                         // true: hitting it leaves the camera still
};
