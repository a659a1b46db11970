#pragma once
#include "engine/sound/AudioChannel.h"

namespace engine {

// Rules for sounds that play at the same time. AudioHost applies them.

int CountPlays(const AudioChannels& channels);
// Ends a sound if there are too many: among `plays`, which are those of one emitter, or in total.
void MakeRoomFor(PlayedSounds& plays, const AudioChannels& channels);

// Makes sounds softer that play at the same time as others of their event: four missiles aren't four times as loud as one. Drops
// hits that are weaker than the previous one.
void AttenuateOverlapping(AudioChannel& channel, Vector3 listener);

// All engine sounds of a car share a gearbox, so that each sound continues with the gear and engine speed of the previous sound.
Shared<Gearbox> FindOrMakeGearbox(const AudioChannels& channels, Ref<SceneObject> car);
// Silences all sounds of a car's engine but the latest.
void SelectEngineSounds(const AudioChannels& channels);

}  // namespace engine
