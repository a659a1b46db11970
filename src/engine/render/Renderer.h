#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"
#include "engine/render/Frustum.h"
#include "engine/render/Material.h"

namespace engine {

// Base of everything on an object that cameras draw: a mesh, a line, particles. A subclass overrides either GetMesh, or DrawsItself
// and Paint. Materials are shared with other renderers until OwnMaterial is called.
class Renderer : public Component {
 public:
  std::vector<Ref<Material>> materials;  // one for each part of a mesh; null: the default one
  bool castsShadow = true;
  bool receivesShadow = true;
  bool isShadowOnly = false;  // cameras only draw its shadow
  float opacity = 1;  // below 1, a solid object becomes transparent without showing its inside; all such objects are drawn together

  Ref<Material> SharedMaterial() const { return materials.empty() ? nullptr : materials.front(); }
  void SetSharedMaterial(Ref<Material> to);
  Ref<Material> OwnMaterial(size_t index = 0);  // a copy of the shared one, which the first call creates and the renderer owns

  // Sets shader values for this renderer only, which take precedence over those of its materials. Copies them.
  void SetPropertyBlock(const PropertyBlock& values) { block = values; }
  const PropertyBlock& GetPropertyBlock() const { return block; }

  virtual Bounds LocalBounds() const = 0;  // in the coordinates of ToWorld
  virtual Matrix4 ToWorld() const;         // converts the mesh's coordinates to world coordinates
  virtual Mesh* GetMesh() const { return nullptr; }
  virtual bool DrawsItself() const { return false; }  // true if it has no mesh, but draws itself in Paint
  virtual void Paint(class CameraDrawing&) {}
  virtual Bounds WorldBounds() const;  // box around the object in world coordinates, also while it is inactive
  bool IsVisible() const;              // true if it is within the view of an enabled camera, even behind other objects

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

  // Adds to `found` all enabled renderers that are within the planes, on the layers of this mask.
  static void Find(const FrustumPlanes& planes, int layers, std::vector<Renderer*>& found);

 private:
  PropertyBlock block;
  std::vector<Owned<Material>> ownMaterials;
  mutable struct {
    uint32_t transformVersion = 0;
    Bounds local;
    Bounds world;
  } cached;  // bounds as last computed, and the version of the Transform at that time
};

// Draws a mesh.
class MeshRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;
  Bounds LocalBounds() const override { return mesh ? mesh->bounds : Bounds(); }
  Mesh* GetMesh() const override { return mesh.Get(); }
  void Declare(Declaration& d) override;
};

}  // namespace engine
