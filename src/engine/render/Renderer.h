#pragma once
#include <cstdint>
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"
#include "engine/render/Frustum.h"
#include "engine/render/Material.h"

namespace engine {

class CameraDrawing;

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

  // ---- with a mesh
  virtual Mesh* GetMesh() const { return nullptr; }
  virtual Matrix4 ToWorld() const;  // converts the mesh's coordinates to world coordinates

  // ---- without a mesh
  virtual bool DrawsItself() const { return false; }  // true if there is something to draw with Paint
  virtual void Paint(CameraDrawing&) {}

  // ---- where it is
  // Box around everything that it draws, in the object's own space. Not needed if a subclass overrides WorldBounds.
  virtual Bounds LocalBounds() const { return {}; }
  virtual Bounds WorldBounds() const;  // the same box in the world, also while the object is inactive
  bool IsVisible() const;              // true if it is within the view of an enabled camera, even behind other objects

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

  // Adds to `found` all enabled renderers that are within the planes, on the layers of this mask.
  static void Find(const FrustumPlanes& planes, int layers, std::vector<Renderer*>& found);

 private:
  struct CachedBounds {
    uint32_t transformVersion = 0;  // Transform::Version for which they were computed
    Bounds local;
    Bounds world;
  };

  PropertyBlock block;
  std::vector<Owned<Material>> ownMaterials;  // see OwnMaterial
  mutable CachedBounds cachedBounds;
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
