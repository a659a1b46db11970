/*
 * Forwards each call to AudioManager, with the row's eventName to identify the sound. The row
 * keeps no playback state of its own, so these functions are const, and a sound started on one
 * emitter is stopped or queried by passing the same emitter again.
 */
#include "game/audio/DAudio.h"
#include "game/audio/AudioManager.h"

using KovraAudio::AudioManager;

void DAudio::Play(ObjectRef emitter) const { AudioManager::Play(eventName, emitter); }
void DAudio::Stop(ObjectRef emitter) const { AudioManager::Stop(eventName, emitter); }
void DAudio::Pause(ObjectRef emitter) const { AudioManager::Pause(eventName, emitter); }
void DAudio::Resume(ObjectRef emitter) const { AudioManager::Resume(eventName, emitter); }
void DAudio::SetParameter(const std::string& parameter, float value, ObjectRef emitter) const {
  AudioManager::SetParameter(eventName, parameter, value, emitter);
}
void DAudio::Switch(const std::string& id, ObjectRef emitter) const { AudioManager::Switch(eventName, id, emitter); }
bool DAudio::IsPlaying(ObjectRef emitter) const { return AudioManager::IsPlaying(eventName, emitter); }
void DAudio::SetVolume(float value, ObjectRef emitter) const { AudioManager::SetVolume(eventName, value, emitter); }
