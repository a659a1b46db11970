#pragma once

namespace engine {

// Clears the cache of pictures and letters painted for menus if it has grown large. Visible ones are painted again, so call this
// while few are visible: between menus and races.
void ForgetOldPictures();

}  // namespace engine
