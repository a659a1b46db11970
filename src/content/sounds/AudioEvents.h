#pragma once
#include <vector>
#include "engine/sound/AudioDesign.h"

namespace content::sounds {

// Returns all events of the game with their settings: how far they are heard, how they follow the car's speed, and so on. The
// sounds themselves are made by recipes and songs.
std::vector<engine::AudioEvent> MakeAudioEvents();

}  // namespace content::sounds
