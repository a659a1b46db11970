#pragma once
#include "engine/render/Renderer.h"
#include "game/data/cars/DPart.h"

namespace KovraEngine::Vehicles {

class VehicleVisuals;

// Marks the glass of a body's model.
class VehicleWindow : public engine::Component {};

// Gives every piece of a car its material, by the marker in the piece's name: "door[paint]", "nose[chrome]". Most materials are
// shared by all cars; the paint is the car's own.
class VehicleMaterials : public engine::Component {
 public:
  static constexpr const char* IGNORE_MATERIAL_TAG = "VehicleIgnoreMaterial";  // objects that keep theirs

  engine::Ref<engine::Material> PaintMaterial() const { return mPaintMaterial.get(); }
  const engine::PropertyBlock& PaintMaterialPropertyBlock() const { return mPaintPropertyBlock; }

  VehicleMaterials& ApplyMaterials();
  VehicleMaterials& ApplyPaintMaterialPropertyBlock();  // again, after something has changed it
  VehicleMaterials& SetWindowCrackedState(bool isCracked);
  void SetPaintBurntState(bool isBurnt);
  VehicleMaterials& SetMaterialToAllRenderers(const std::string& materialPath);

  using Renderers = std::vector<engine::Ref<engine::MeshRenderer>>;
  // With exactMatchOnly the marker is "[id]", else anything that begins with "[id".
  static void FilterMeshRenderers(const std::string& idMaterial, const Renderers& inList, Renderers& outList,
      engine::Ref<engine::Material> excludeMaterial, bool exactNameMatchOnly);
  static bool TryGetMaterialNameFromPart(
      Row<DPart> part, std::string& materialName);  // a paint of its own: "hood_stock#paint_pattern_carbon"

 private:
  void Assign(const std::string& idMaterial, engine::Ref<engine::Material> material, const engine::PropertyBlock& block,
      bool exactMatchOnly = true);
  void SetPaint(VehicleVisuals& visuals);
  void SetOwnPaint(VehicleVisuals& visuals, DPart::ePartType type);
  void SetGhostLook();
  void SetDecal(VehicleVisuals& visuals);
  engine::PropertyBlock WindowLook(engine::Ref<engine::Material> glass, bool isCracked);

  engine::Owned<engine::Material> mPaintMaterial;
  engine::PropertyBlock mPaintPropertyBlock;
  std::string mPaintMaterialId;
  bool mPaintIsBurnt = false;
};

}  // namespace KovraEngine::Vehicles
