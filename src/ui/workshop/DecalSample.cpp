/*
 * Draws one section of a decal's texture. Show reads the section and the texture's name from the
 * decal's row and asks for a redraw; when the image is drawn, Modify maps the section onto its
 * vertices. The section's fields are all that passes between the two.
 */
#include "ui/workshop/DecalSample.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/decal.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/ResourceDirectory.h"

using namespace engine;

REGISTER(DecalSample);

void DecalSample::Show(Row<DPart> decal) {
  const Ref<RawImage> image = object->Get<RawImage>();
  Assets::UnloadResourcesTexture(image);
  object->SetActive(bool(decal));
  if (!decal) return;

  const Row<Data_CarsTypes::Decal> row = Data_Cars::decal().Item(decal->id).Get();
  sectionSize = {row->customiseUV.x, row->customiseUV.y};
  sectionStart = {row->customiseUV.z, row->customiseUV.w};
  isSideways = row->customiseUVSideways;
  const std::string texture = row->overrideTexture.empty() ? row->id : row->overrideTexture;
  image->SetTexture(Assets::LoadTexture(ResourceDirectory::vehicleDecal, texture));
  MarkForRedraw();
}

void DecalSample::Modify(ElementMesh& mesh, Box box, const DrawContext&) {
  // The section fits a square image. An oblong image shows only the middle strip of it, so that the decal isn't distorted.
  const Vector2 size = box.Size();
  // An image of 200 x 100 gives (1, .5), so y runs only from .25 to .75. The 1 avoids a division
  // by zero for an empty box.
  const Vector2 visibleFraction = size / std::max({size.x, size.y, 1.f});
  for (ElementVertex& vertex : mesh.vertices) {
    const Vector2 position = (vertex.relativePosition - .5f) * visibleFraction + .5f;
    const Vector2 rotated = isSideways ? Vector2(1 - position.y, position.x) : position;
    vertex.uv = sectionStart + rotated * sectionSize;
  }
}
