#pragma once
#include "core/RandomNorv.h"
#include "engine/core/Transform.h"

namespace KovraEngine {

// What is left of something that blew up: its pieces, each with a body of its own, fly apart, and are gone after some seconds.
class Debris : public engine::Component {
 public:
  FloatRange m_Out{4, 10}, m_Up{7, 15};  // m/s, drawn for each piece
  float m_Life = 7;                      // s
  // A copy of this template, where that was, as fast as it was.
  engine::Ref<engine::SceneObject> Scatter(
      engine::Ref<engine::SceneObject> parent, const engine::Transform& place, engine::Vector3 pace) const;
  void Declare(engine::Declaration& d) override;
  void EachFrame() override;
};

}  // namespace KovraEngine
