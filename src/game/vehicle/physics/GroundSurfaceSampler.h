#pragma once
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

ENUM(GroundSurfaceSamplerType, NORMAL, SNOW, WATER, BLACK_ICE, OIL)

// Tells wheels how slippery a track mesh is. The loss of grip is stored as blue in the vertex colours, where 1 means no grip at
// all. RoadSurfaceType is another property of the ground, which selects effects and sounds.
class GroundSurfaceSampler : public engine::Component {
 public:
  // Shares of grip that are lost
  static constexpr float FRICTION_NORMAL = 0;
  static constexpr float FRICTION_SNOW = .174f;
  static constexpr float FRICTION_BLACK_ICE = .741f;
  static constexpr float FRICTION_WATER = .1f;
  static constexpr float FRICTION_OIL = .741f;

  bool IsNotInSyncWithMeshRenderer = false;  // SurfaceType applies to the whole mesh, instead of vertex colours
  GroundSurfaceSamplerType SurfaceType = GroundSurfaceSamplerType::NORMAL;

  float GetBlueColorAtIndex(int triangleIndex) const;  // remaining share of the grip: 1 minus blue

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by the game yet
  float frictionReductionStrength = 1;
  engine::Color GetColorAtIndex(int triangleIndex) const;

 private:
  std::string FindProblem() const;  // why the vertex colours can't be used; empty if they can
  // Logs an error and returns null if the index is invalid.
  const engine::Vertex* VertexOf(int triangleIndex, const char* caller) const;
  engine::Ref<engine::Mesh> mesh;  // null if the object is invisible
};

}  // namespace KovraEngine
