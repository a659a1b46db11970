#include "game/data/store/DCaseName.h"
#include "game/data/store/DCase.h"
#include "toolkit/assets/Assets.h"

engine::Ref<engine::Texture> DCaseName::GetTexture() const {
  return Assets::LoadTexture(ResourceDirectory::uiCases, "case_" + Image());
}
void DCaseName::GetTextureAsync(engine::Ref<engine::RawImage> image) const {
  Assets::LoadTextureAsync(ResourceDirectory::uiCases, "case_" + Image(), image);
}

engine::Ref<engine::Material> DCaseName::GetMaterial(CasePart part) const {
  return Assets::LoadMaterial(
      ResourceDirectory::caseMaterials + ("case" + std::string(engine::EnumNames<CasePart>::Of(part)) + Image()));
}
engine::Ref<engine::Material> DCaseName::GetLogoMaterial() const {
  return Assets::LoadMaterial(ResourceDirectory::caseMaterials + logoMaterialName);
}
engine::Ref<engine::Material> DCaseName::GetMaterial(eCaseType type, CasePart part) {
  const Row<DCase> firstCase = DCase::GetCase(type);
  return firstCase ? firstCase->caseName->GetMaterial(part) : nullptr;
}
