#pragma once

namespace engine {

// Clears the cache of pictures and glyphs painted for menus if it is nearly full. Visible pictures are painted again, so call this
// while few are visible: between menus and races.
void ClearPictureCacheIfNearlyFull();

}  // namespace engine
