#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DPart;

// A sample of a decal for lists. Shows the section of the decal's texture that its row defines (customiseUV), in the RawImage of
// the same object.
class DecalSample : public engine::MeshEffect {
 public:
  void Show(engine::Row<DPart> decal);  // null hides it
  // Called when the image is drawn. Sets its texture coordinates to the section.
  void Modify(engine::ElementMesh& mesh, engine::Box box, const engine::DrawContext& context) override;

 private:
  engine::Vector4 uvTransform{1, 1, 0, 0};  // x, y: size of the section; z, w: its lower left corner
  bool isSideways = false;                  // true: turned by 90 degrees, since the texture lies along a side of the car
};
