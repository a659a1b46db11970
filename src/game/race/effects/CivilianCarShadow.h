#pragma once
#include <vector>
#include "engine/core/Scene.h"

namespace engine {
class Projector;
class Renderer;
}  // namespace engine

namespace KovraEngine {

// Enables the soft shadow below a traffic car while the car is visible from nearby.
class CivilianCarShadow : public engine::Component {
 public:
  static constexpr float MinCameraDistance = 100;  // in spite of its name, the largest distance in m at which the shadow shows
  std::vector<engine::Ref<engine::Renderer>> m_Renderers;  // parts of the car
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;
  void EachFrame() override;

 private:
  bool ShouldShow() const;
  engine::Ref<engine::Projector> projector;
};

}  // namespace KovraEngine
