#pragma once
#include <functional>
#include "engine/render/Texture.h"

namespace engine {

// A texture that another thread makes: until it is ready it is clear, and has no pixels to read. Driven frames wait for it, so
// that the same is seen in the same frame every time. What `make` calls uses no scene objects.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);

}  // namespace engine
