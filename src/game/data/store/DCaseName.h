#pragma once
#include <string>
#include "game/data/DCopy.h"
#include "game/data/Enums.h"

namespace engine {
class Material;
class RawImage;
class Texture;
}  // namespace engine

// Name and look of a case.
class DCaseName : public DCopy {
 public:
  std::string imageID;           // in the names of the case's picture and materials; "": the row's id
  std::string clipsName;         // shape of the clips that hold the lid
  std::string logoMaterialName;  // material of the emblem on the lid
  std::string embersColor;       // colour of the sparks when the case opens

  engine::Ref<engine::Texture> GetTexture() const;
  engine::Ref<engine::Material> GetMaterial(CasePart part) const;
  engine::Ref<engine::Material> GetLogoMaterial() const;

  // ---- not called by the game yet
  void GetTextureAsync(engine::Ref<engine::RawImage> image) const;  // loads the texture into the image
  // Returns the material of the first case of this type; null if there is no such case.
  static engine::Ref<engine::Material> GetMaterial(eCaseType type, CasePart part);

 private:
  const std::string& ImageId() const { return imageID.empty() ? id : imageID; }
  std::string TextureName() const { return "case_" + ImageId(); }
};
