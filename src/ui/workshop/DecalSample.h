#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DPart;

// Shows a section of a decal's texture in the raw image on the same object. The decal's row defines this section for use in lists.
class DecalSample : public engine::MeshEffect {
 public:
  void Show(engine::Row<DPart> decal);  // null hides it
  void Modify(engine::ElementMesh& mesh, engine::Box box, const engine::DrawContext& context) override;

 private:
  engine::Vector4 uvTransform{1, 1, 0, 0};  // scale and offset
  bool isSideways = false;                  // true: the decal lies along a side of the car
};
