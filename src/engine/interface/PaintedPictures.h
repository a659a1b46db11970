#pragma once

namespace engine {

// The pictures and letters that were painted for menus gather in memory. When there are many, only those are made anew that are
// still shown: to be called while that is little, between menus and races.
void ForgetOldPictures();

}  // namespace engine
