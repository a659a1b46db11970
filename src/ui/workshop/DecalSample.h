#pragma once
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"

class DPart;

// A sample of a decal for lists, in the RawImage of the same object. Shows only a section of the decal's texture, which the column
// customiseUV of the decal defines.
class DecalSample : public engine::MeshEffect {
 public:
  void Show(engine::Row<DPart> decal);  // null hides the sample and unloads its texture
  // Called when the image is drawn. Sets its texture coordinates to the section.
  void Modify(engine::ElementMesh& mesh, engine::Box box, const engine::DrawContext& context) override;

 private:
  // The section, in texture coordinates. A negative size mirrors the decal.
  engine::Vector2 sectionStart{0, 0};
  engine::Vector2 sectionSize{1, 1};
  bool isSideways = false;  // true: turned by 90 degrees, since the texture lies along a side of the car
};
