/*
 * Loads the picture and materials of a case by names put together from the row's columns.
 */
#include "game/data/store/DCaseName.h"
#include "game/data/store/DCase.h"
#include "toolkit/assets/Assets.h"

engine::Ref<engine::Texture> DCaseName::GetTexture() const {
  return Assets::LoadTexture(ResourceDirectory::uiCases, TextureName());
}

engine::Ref<engine::Material> DCaseName::GetMaterial(CasePart part) const {
  // The enumerator's name is part of the material's name, so renaming one in CasePart means
  // renaming materials too.
  const std::string partName(engine::EnumNames<CasePart>::Of(part));
  return Assets::LoadMaterial(ResourceDirectory::caseMaterials + ("case" + partName + ImageId()));
}
// The emblem has its own column and doesn't depend on ImageId, so cases that look different can
// share one.
engine::Ref<engine::Material> DCaseName::GetLogoMaterial() const {
  return Assets::LoadMaterial(ResourceDirectory::caseMaterials + logoMaterialName);
}

// ---- not called by the game yet

void DCaseName::GetTextureAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiCases, TextureName(), image);
}
engine::Ref<engine::Material> DCaseName::GetMaterial(eCaseType type, CasePart part) {
  const Row<DCase> firstCase = DCase::GetCase(type);
  return firstCase ? firstCase->caseName->GetMaterial(part) : nullptr;
}
