#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DPart;

// Shows a section of a decal's texture in the raw image on the same object. The decal's row defines this section for use in lists.
class DecalSample : public engine::MeshEffect {
 public:
  void Show(engine::Row<DPart> decal);  // null hides it
  // Selects the section.
  void Modify(engine::ElementMesh& mesh, engine::Box box, const engine::DrawContext& context) override;

 private:
  engine::Vector4 uvTransform{1, 1, 0, 0};  // x, y: scale; z, w: offset
  bool isSideways = false;                  // true: turned by 90 degrees, since the texture lies along a side of the car
};
