#pragma once
#include "core/Ranges.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// The remains of something that has exploded: pieces with their own rigid bodies, which fly apart and disappear after some seconds.
class Debris : public engine::Component {
 public:
  FloatRange m_Out{4, 10};  // speed away from the middle in m/s, random for each piece
  FloatRange m_Up{7, 15};   // speed upwards in m/s, random for each piece
  float m_Life = 7;         // time in s until the debris disappears

  // Creates a copy of this template. transform, velocity (m/s): those of the object that has exploded
  engine::Ref<engine::SceneObject> Scatter(
      engine::Ref<engine::SceneObject> parent, const engine::Transform& transform, engine::Vector3 velocity) const;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

}  // namespace KovraEngine
