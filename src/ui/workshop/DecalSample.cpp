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
  uvTransform = row->customiseUV;
  isSideways = row->customiseUVSideways;
  image->SetTexture(
      Assets::LoadTexture(ResourceDirectory::vehicleDecal, row->overrideTexture.empty() ? row->id : row->overrideTexture));
  MarkForRedraw();
}

void DecalSample::Modify(ElementMesh& mesh, Box box, const DrawContext&) {
  // The piece is square, so this keeps its proportions.
  const Vector2 size = box.Size(), proportions = size / std::max({size.x, size.y, 1.f});
  for (ElementVertex& vertex : mesh.vertices) {
    const Vector2 position = (vertex.relativePosition - .5f) * proportions + .5f,
                  rotated = isSideways ? Vector2(1 - position.y, position.x) : position;
    vertex.uv = rotated * Vector2(uvTransform.x, uvTransform.y) + Vector2(uvTransform.z, uvTransform.w);
  }
}
