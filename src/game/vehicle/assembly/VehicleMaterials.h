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

  void ApplyMaterials();  // call it after parts were changed
  void SetWindowCrackedState(bool isCracked);
  void SetPaintBurntState(bool isBurnt);
  // Includes objects with IGNORE_MATERIAL_TAG, but not the car's shadow.
  void SetMaterialToAllRenderers(const std::string& materialPath);

  // Returns the pieces that have the marker in their own or their mesh's name, without those that keep their material. marker: the
  // text in the brackets. Public for the test of this class.
  using Renderers = std::vector<engine::Ref<engine::MeshRenderer>>;
  static Renderers FilterMeshRenderers(const std::string& marker, const Renderers& renderers);

  // ---- not called by the game yet
  const engine::PropertyBlock& PaintMaterialPropertyBlock() const { return mPaintPropertyBlock; }

 private:
  // Gives all pieces with this marker a material and its values.
  void Assign(const std::string& marker, engine::Ref<engine::Material> material, const engine::PropertyBlock& block);
  void ApplyPaintMaterialPropertyBlock();
  // Parts with their own paint name it after "#", such as "hood_stock#paint_pattern_carbon". For others, this returns false.
  static bool TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName);
  void SetPaint(VehicleVisuals& visuals);
  void SetOwnPaint(VehicleVisuals& visuals, DPart::ePartType type);
  void SetGhostLook();  // for recorded opponents
  void SetDecal(VehicleVisuals& visuals);
  // Returns the tint of the car's windows, and cracks if needed.
  engine::PropertyBlock WindowProperties(engine::Ref<engine::Material> glass, bool isCracked = false);

  engine::Owned<engine::Material> mPaintMaterial;
  engine::PropertyBlock mPaintPropertyBlock;
  std::string mPaintMaterialId;
  bool mPaintIsBurnt = false;
};

}  // namespace KovraEngine::Vehicles
