#pragma once

namespace KovraEngine {

// Marks over the cars of a race: how fast each is, and by how much a rival's performance index lies over the player's or below.
struct DriftCarDebug {
  static void Draw();                                  // within a frame of ImGui, behind its windows
};

}  // namespace KovraEngine
