#include "game/audio/DAudio.h"
#include "game/audio/AudioManager.h"

using KovraAudio::AudioManager;

void DAudio::Play(On on) const { AudioManager::Play(eventName, on); }
void DAudio::Stop(On on) const { AudioManager::Stop(eventName, on); }
void DAudio::Pause(On on) const { AudioManager::Pause(eventName, on); }
void DAudio::Resume(On on) const { AudioManager::Resume(eventName, on); }
void DAudio::SetParameter(const std::string& parameter, float value, On on) const {
  AudioManager::SetParameter(eventName, parameter, value, on);
}
void DAudio::SetVolume(float value, On on) const { AudioManager::SetVolume(eventName, value, on); }
void DAudio::Switch(const std::string& id, On on) const { AudioManager::Switch(eventName, id, on); }
bool DAudio::IsPlaying(On on) const { return AudioManager::IsPlaying(eventName, on); }
