#pragma once
#include "engine/core/Colour.h"
#include "engine/core/EnumNames.h"
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"

namespace KovraEngine {

ENUM(GroundSurfaceSamplerType, NORMAL, SNOW, WATER, BLACK_ICE, OIL)

// Stands on a track mesh and tells wheels how much grip it leaves: painted as blue on its vertices, 1 for none at all.
class GroundSurfaceSampler : public engine::Component {
 public:
  // lost
  static constexpr float FRICTION_NORMAL = 0, FRICTION_SNOW = .174f, FRICTION_BLACK_ICE = .741f, FRICTION_WATER = .1f,
                         FRICTION_OIL = .741f;

  GroundSurfaceSamplerType SurfaceType = GroundSurfaceSamplerType::NORMAL;  // of the whole mesh, where its colours can't be used
  float frictionReductionStrength = 1;
  bool IsNotInSyncWithMeshRenderer = false;  // they can't

  float GetBlueColorAtIndex(int triangleIndex) const;  // share of the grip that is left
  engine::Colour GetColorAtIndex(int triangleIndex) const;

  void Declare(engine::Declaration& d) override;
  void AtFirstFrame() override;

 private:
  const engine::Vertex* VertexOf(int triangleIndex, const char* caller) const;  // none: logged
  engine::Ref<engine::Mesh> mesh;
};

}  // namespace KovraEngine
