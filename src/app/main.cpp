// Puts the game together and runs its frames.
#include <cstdlib>
#include <string_view>
#include "engine/core/Core.h"

int main(int count, char** arguments) {
  int frames = -1;
  for (int i = 1; i + 1 < count; ++i)
    if (std::string_view(arguments[i]) == "--frames") frames = std::atoi(arguments[i + 1]);
  for (int i = 0; i != frames; ++i) engine::RunFrame(1 / 60.);
}
