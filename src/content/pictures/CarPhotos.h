#pragma once
#include <functional>
#include <string>
#include "engine/render/Texture.h"

namespace content {

// Returns a texture that `paint` makes from a large photo of a car in its usual look. `paint` runs on another thread; until it has
// finished, the texture is transparent. If there is no photo yet, the car is built and photographed in the background. car: its id;
// width, height: size of the texture that `paint` returns
engine::Owned<engine::Texture> CarPhotoTexture(const std::string& car, int width, int height,
    std::function<engine::Owned<engine::Texture>(const engine::Texture& photo)> paint);

}  // namespace content
