#pragma once
#include <string>
#include <vector>
#include "engine/render/Renderer.h"
#include "game/data/cars/DPart.h"

namespace KovraEngine::Vehicles {

class VehicleVisuals;

// Assigns materials to the pieces of a car by the marker in their name, such as "door[paint]" or "nose[chrome]". Most materials are
// shared between cars; each car has its own paint material.
class VehicleMaterials : public engine::Component {
 public:
  static constexpr const char* IGNORE_MATERIAL_TAG = "VehicleIgnoreMaterial";  // objects with this tag keep their material

  engine::Ref<engine::Material> PaintMaterial() const { return mPaintMaterial.get(); }

  void ApplyMaterials();
  void SetWindowCrackedState(bool isCracked);
  void SetPaintBurntState(bool isBurnt);
  void SetMaterialToAllRenderers(const std::string& materialPath);  // includes objects with IGNORE_MATERIAL_TAG

  using Renderers = std::vector<engine::Ref<engine::MeshRenderer>>;
  enum class Match {
    Whole,      // "[id]"
    Beginning,  // anything that starts with "[id"
  };
  // Returns the pieces whose name contains the marker, without those that keep their material. idMaterial is the text in the
  // marker's brackets. Only this class and its test use this function.
  static Renderers FilterMeshRenderers(const std::string& idMaterial, const Renderers& renderers, Match match = Match::Whole);

  // ---- not called by the game yet
  const engine::PropertyBlock& PaintMaterialPropertyBlock() const { return mPaintPropertyBlock; }

 private:
  void Assign(const std::string& idMaterial, engine::Ref<engine::Material> material, const engine::PropertyBlock& block,
      Match match = Match::Whole);
  void ApplyPaintMaterialPropertyBlock();
  // Parts with their own paint name it after "#", such as "hood_stock#paint_pattern_carbon". For others, this returns false.
  static bool TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName);
  void SetPaint(VehicleVisuals& visuals);
  void SetOwnPaint(VehicleVisuals& visuals, DPart::ePartType type);
  void SetGhostLook();
  void SetDecal(VehicleVisuals& visuals);
  engine::PropertyBlock WindowProperties(engine::Ref<engine::Material> glass, bool isCracked = false);

  engine::Owned<engine::Material> mPaintMaterial;
  engine::PropertyBlock mPaintPropertyBlock;
  std::string mPaintMaterialId;
  bool mPaintIsBurnt = false;
};

}  // namespace KovraEngine::Vehicles
