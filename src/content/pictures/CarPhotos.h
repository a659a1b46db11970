#pragma once
#include <functional>
#include <string>
#include "engine/render/Texture.h"

namespace content {

// Returns a texture that is painted from a large photo of a car in its usual look. The texture is transparent at first, since it is
// painted on another thread. If there is no photo yet, the car is built and photographed in the background.
//   car            the car's id
//   width, height  size in pixels of the texture that `paint` returns
//   paint          makes the texture from the photo
engine::Owned<engine::Texture> CarPhotoTexture(const std::string& car, int width, int height,
    std::function<engine::Owned<engine::Texture>(const engine::Texture& photo)> paint);

}  // namespace content
