#pragma once
#include <string>
#include <vector>
#include "engine/render/Renderer.h"
#include "game/data/cars/DPart.h"

namespace KovraEngine::Vehicles {

class VehicleVisuals;

// Marks the windows of a body model.
class VehicleWindow : public engine::Component {};

// Assigns materials to the pieces of a car by the marker in their name, such as "door[paint]" or "nose[chrome]". Most materials are
// shared between cars; each car has its own paint material.
class VehicleMaterials : public engine::Component {
 public:
  static constexpr const char* IGNORE_MATERIAL_TAG = "VehicleIgnoreMaterial";  // objects with this tag keep their material

  engine::Ref<engine::Material> PaintMaterial() const { return mPaintMaterial.get(); }

  VehicleMaterials& ApplyMaterials();
  VehicleMaterials& ApplyPaintMaterialPropertyBlock();  // needed after each change of the property block
  VehicleMaterials& SetWindowCrackedState(bool isCracked);
  void SetPaintBurntState(bool isBurnt);
  VehicleMaterials& SetMaterialToAllRenderers(const std::string& materialPath);

  using Renderers = std::vector<engine::Ref<engine::MeshRenderer>>;
  enum class Marker {
    Whole,      // "[id]"
    Beginning,  // anything that starts with "[id"
  };
  static Renderers FilterMeshRenderers(const std::string& idMaterial, const Renderers& renderers, Marker marker = Marker::Whole);
  // Succeeds for parts with their own paint, such as "hood_stock#paint_pattern_carbon".
  static bool TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName);

  // ---- not called by the game yet
  const engine::PropertyBlock& PaintMaterialPropertyBlock() const { return mPaintPropertyBlock; }

 private:
  void Assign(const std::string& idMaterial, engine::Ref<engine::Material> material, const engine::PropertyBlock& block,
      Marker marker = Marker::Whole);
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
