#pragma once
#include <vector>
#include "engine/core/Mesh.h"
#include "engine/core/Scene.h"
#include "engine/render/Frustum.h"
#include "engine/render/Material.h"

namespace engine {

// Something on an object that cameras draw: a mesh, a line, particles. Its materials are shared with others until it is
// given one of its own.
class Renderer : public Component {
 public:
  std::vector<Ref<Material>> materials;  // one for each part of a mesh; none: the default one
  bool castsShadow = true, receivesShadow = true;
  bool isLeftOut = false;  // cameras draw its shadow only
  float opacity = 1;       // below 1 one sees through what is solid, but not into it: all that fade are drawn as one

  Ref<Material> SharedMaterial() const { return materials.empty() ? nullptr : materials.front(); }
  void SetSharedMaterial(Ref<Material> to);
  Ref<Material> OwnMaterial(size_t index = 0);  // a copy of the shared one, made at the first call; it goes with the renderer

  void SetPropertyBlock(const PropertyBlock& values) { block = values; }  // copies them
  const PropertyBlock& GetPropertyBlock() const { return block; }

  virtual Bounds LocalBounds() const = 0;
  virtual Matrix4 ToWorld() const;  // where its mesh stands
  virtual Mesh* GetMesh() const { return nullptr; }
  virtual bool IsPainted() const { return false; }  // it has no mesh, and something to Paint
  virtual void Paint(class CameraDrawing&) {}
  virtual Bounds WorldBounds() const;  // also while inactive
  bool IsVisible() const;              // a camera that runs sees it, as things stand now

  void Declare(Declaration& d) override;
  void AtEnable() override;
  void AtDisable() override;

  static void Find(const FrustumPlanes& planes, int layers, std::vector<Renderer*>& found);  // who is in view

 private:
  PropertyBlock block;
  std::vector<Owned<Material>> own;
  mutable struct {
    uint32_t place = 0;
    Bounds local, world;
  } known;  // the box as last worked out
};

class MeshRenderer : public Renderer {
 public:
  Ref<Mesh> mesh;
  Bounds LocalBounds() const override { return mesh ? mesh->bounds : Bounds(); }
  Mesh* GetMesh() const override { return mesh.Get(); }
  void Declare(Declaration& d) override;
};

}  // namespace engine
