#pragma once
#include <string>
#include <vector>
#include "engine/render/ImageEffect.h"

// Redraws the picture of a camera with a material.
class PostEffect : public engine::ImageEffect {
 public:
  engine::Ref<engine::Material> material;  // null leaves the picture unchanged
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
};

// Replaces each colour by means of a 3D look-up table: red along x, green along y, blue along z. The shader is lookup.frag.
class FastLUTPostprocess : public PostEffect {
 public:
  engine::Ref<engine::Texture> lutTexture;  // a 3D texture
  bool clampColorRangeTo01 = false;
  void Refresh();  // call after changing these fields
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;

 private:
  engine::Owned<engine::Material> lutMat;  // owns the material to which `material` refers
};

namespace ShaderControl {

// Shows only some of the picture's colour channels, for testers. The shader is channels.frag. Not related to the global class
// Effect.
class Effect : public PostEffect {
 public:
  // Keywords of the shader; each shows one channel.
  std::vector<std::string> keywords{"ENABLE_RED_CHANNEL", "ENABLE_GREEN_CHANNEL", "ENABLE_BLUE_CHANNEL"};
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Owned<engine::Material> mat;  // owns the material to which `material` refers
};

}  // namespace ShaderControl
