#pragma once
#include "engine/core/Scene.h"
#include "engine/render/Material.h"

namespace engine {

// A component of a camera's object that changes the picture after the camera has drawn. Effects run in component order; disabled
// effects cost nothing.
class ImageEffect : public Component {
 public:
  virtual void Apply(RenderTexture& source, RenderTexture& destination) = 0;

 protected:
  // ---- for Apply
  static void Copy(RenderTexture& source, RenderTexture& destination);
  static void Draw(RenderTexture& source, RenderTexture& destination, Material& material);  // reads the source as "_MainTex"
};

}  // namespace engine
