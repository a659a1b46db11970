#pragma once
#include <string>
#include <vector>
#include "engine/render/Renderer.h"
#include "game/data/cars/DPart.h"

namespace KovraEngine::Vehicles {

class Vehicle;

// Assigns materials to the pieces of a car. Each piece has a marker in its name, in brackets, which tells its material:
// "door[paint]" or "nose[chrome]". Most materials are shared between cars; each car has its own paint material.
class VehicleMaterials : public engine::Component {
 public:
  static constexpr const char* IGNORE_MATERIAL_TAG = "VehicleIgnoreMaterial";  // objects with this tag keep their material

  engine::Ref<engine::Material> PaintMaterial() const { return mPaintMaterial.get(); }

  void ApplyMaterials();  // call it after parts were changed
  void SetWindowCrackedState(bool isCracked);
  void SetPaintBurntState(bool isBurnt);
  // Includes objects with IGNORE_MATERIAL_TAG, but not the car's shadow.
  void SetMaterialToAllRenderers(const std::string& materialPath);

  // ---- markers, without their brackets
  // Returns the marker for painted pieces of a wing or hood that has its own paint, such as "paintHood".
  static std::string OwnPaintMarker(DPart::ePartType type);
  enum class MarkerMatch {
    Whole,     // "paint" only stands for "[paint]"
    Beginning  // "paint" also stands for longer markers, such as "[paintHood]"
  };
  // Returns the pieces that have the marker in their own or their mesh's name, without those that keep their material.
  using Renderers = std::vector<engine::Ref<engine::MeshRenderer>>;
  static Renderers FilterMeshRenderers(
      const std::string& marker, const Renderers& renderers, MarkerMatch match = MarkerMatch::Whole);

  // ---- not called by the game yet
  const engine::PropertyBlock& PaintMaterialPropertyBlock() const { return mPaintPropertyBlock; }

 private:
  Vehicle& Car() const;
  // Gives all pieces with this marker a material, and values for its shader.
  void Assign(const std::string& marker, engine::Ref<engine::Material> material, const engine::PropertyBlock& properties = {},
      MarkerMatch match = MarkerMatch::Whole);

  // ---- paint
  void SetPaint();
  void SetGhostLook();  // for recorded opponents
  void SetDecal();
  void ApplyPaintMaterialPropertyBlock();
  void SetOwnPaint(DPart::ePartType type);
  // Parts with their own paint name it after "#", such as "hood_stock#paint_pattern_carbon". For others, this returns false.
  static bool TryGetMaterialNameFromPart(Row<DPart> part, std::string& materialName);

  // ---- other materials
  void SetCommonMaterials();
  void SetWindows();
  void SetCalipers();
  engine::PropertyBlock WindowTint(engine::Ref<engine::Material> glass) const;

  engine::Owned<engine::Material> mPaintMaterial;
  engine::PropertyBlock mPaintPropertyBlock;  // decal and ghost look
  std::string mPaintMaterialId;               // id of the paint from which mPaintMaterial was copied
  bool mPaintIsBurnt = false;
};

}  // namespace KovraEngine::Vehicles
