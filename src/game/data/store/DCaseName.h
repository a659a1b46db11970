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
  std::string imageID;  // "": its own id
  std::string clipsName;
  std::string logoMaterialName;
  std::string embersColor;

  engine::Ref<engine::Texture> GetTexture() const;
  void GetTextureAsync(engine::Ref<engine::RawImage> image) const;  // loads it into the image
  engine::Ref<engine::Material> GetMaterial(CasePart part) const;
  engine::Ref<engine::Material> GetLogoMaterial() const;
  // Material for a part of the first case that has the type.
  static engine::Ref<engine::Material> GetMaterial(eCaseType type, CasePart part);

 private:
  const std::string& Image() const { return imageID.empty() ? id : imageID; }
};
