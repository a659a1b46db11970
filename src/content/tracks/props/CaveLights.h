#pragma once
#include "content/tracks/props/Props.h"

// The light of a cave's lamps. CaveProps.cpp adds the lamps themselves.
namespace content {

enum class CaveLamp { Lantern, CrystalsOnLeft, CrystalsOnRight };

// Returns the kind of the lamp at this z. Lanterns and crystals alternate, also from one cave to the next. end: z of the nearer end
// of the piece, where it meets another cave
CaveLamp CaveLampAt(float z, float end);

void AddCaveLight(const Site& site, float z, CaveLamp lamp);

}  // namespace content
