#pragma once
#include "engine/render/Camera.h"

// What a camera has drawn, once more through a material.
class PostEffect : public engine::ImageEffect {
 public:
  engine::Ref<engine::Material> material;  // none: the picture stays as it is
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
};

// Replaces each colour by another one, as a table says: red across, green up, blue deep.
class FastLUTPostprocess : public PostEffect {
 public:
  engine::Ref<engine::Texture> lutTexture;  // a volume
  bool clampColorRangeTo01 = false;
  void Refresh();  // after a change of these
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;

 private:
  engine::Owned<engine::Material> lutMat;
};

namespace ShaderControl {

// Leaves only some of the picture's three colours.
class Effect : public PostEffect {
 public:
  std::vector<std::string> keywords{"ENABLE_RED_CHANNEL", "ENABLE_GREEN_CHANNEL", "ENABLE_BLUE_CHANNEL"};
  void Apply(engine::RenderTexture& source, engine::RenderTexture& destination) override;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 private:
  engine::Owned<engine::Material> mat;
};

}  // namespace ShaderControl
