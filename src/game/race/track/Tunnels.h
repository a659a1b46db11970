#pragma once

namespace KovraEngine {

// Call it when the player enters or leaves a tunnel: changes the sound, and stops rain, snow and dust in a tunnel.
void SetPlayerInTunnel(bool isInTunnel);

}  // namespace KovraEngine
