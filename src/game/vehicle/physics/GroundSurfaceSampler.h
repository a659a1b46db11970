#pragma once
#include "engine/core/Color.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

ENUM(GroundSurfaceSamplerType, NORMAL, SNOW, WATER, BLACK_ICE, OIL)

// Tells wheels how slippery a track mesh is. Each vertex of the mesh has its own loss of grip, from 0 to 1, which is stored as the
// blue of its colour.
class GroundSurfaceSampler : public engine::Component {
 public:
  // Shares of the grip that each SurfaceType takes
  static constexpr float FRICTION_NORMAL = 0;
  static constexpr float FRICTION_SNOW = .174f;
  static constexpr float FRICTION_BLACK_ICE = .741f;
  static constexpr float FRICTION_WATER = .1f;
  static constexpr float FRICTION_OIL = .741f;

  // True if the colours can't be used: either the track piece has none, or its mesh is missing or differs from that of the
  // collider. SurfaceType then applies to the whole mesh.
  bool IsNotInSyncWithMeshRenderer = false;
  GroundSurfaceSamplerType SurfaceType = GroundSurfaceSamplerType::NORMAL;

  // Returns the grip that remains on a triangle of the mesh, from 0 to 1: despite the name, 1 minus the blue of its first vertex.
  float GetBlueColorAtIndex(int triangleIndex) const;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

  // ---- not used by the game yet
  float frictionReductionStrength = 1;  // factor for the loss of grip
  engine::Color GetColorAtIndex(int triangleIndex) const;

 private:
  std::string FindProblem() const;  // returns an error message if the colours can't be used, or "" if they can
  const engine::Vertex* FirstVertexOf(int triangleIndex) const;  // null if the mesh has no such triangle
  void LogInvalidIndex(const char* function, int triangleIndex) const;
  engine::Ref<engine::Mesh> mesh;  // null if the object is invisible
};

}  // namespace KovraEngine
