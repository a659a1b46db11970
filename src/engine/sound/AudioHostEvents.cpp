// The part of AudioHost that starts, stops and controls events.
#include "engine/core/Log.h"
#include "engine/sound/AudioHost.h"
#include "engine/sound/SimultaneousSounds.h"

namespace engine {

static const AudioEvent& SilentEventFor(const std::string& unknownName) {
  static const AudioEvent silentEvent{.name = "unknown"};
  LogWarning("unknown sound event: " + unknownName);
  return silentEvent;
}

AudioChannel* AudioHost::FindOrAddChannel(const std::string& eventName, const Ref<SceneObject>& source) {
  const bool isSourceDestroyed = !source.Id().IsAlive();  // unlike null, which stands for "without an object"
  if (!output || !object->IsActive() || isSourceDestroyed) return nullptr;
  AudioChannel& channel = channels[eventName];
  if (!channel.event) channel.event = &SilentEventFor(eventName);  // reports an unknown event only once
  return &channel;
}

// Calls `callback` with the event's emitter on this source, if there is one; without a source, with all emitters of the event.
template <class F> void AudioHost::ForEachEmitter(const std::string& eventName, Ref<SceneObject> source, F callback) {
  AudioChannel* channel = FindOrAddChannel(eventName, source);
  if (!channel) return;
  if (source) {
    const auto found = channel->emitters.find(source);
    if (found != channel->emitters.end()) callback(found->second);
  } else {
    for (auto& [key, emitter] : channel->emitters) callback(emitter);
  }
}

// ---- playing

void AudioHost::Play(const std::string& eventName, Ref<SceneObject> source) {
  AudioChannel* channel = FindOrAddChannel(eventName, source);
  if (!channel) return;
  AudioEmitter& emitter = channel->FindOrAddEmitter(source);
  const bool hasLoop = channel->event->loops && !emitter.plays.empty();
  if (!hasLoop) return StartPlay(*channel, emitter, source);
  PlayedSound& loop = *emitter.plays.back();
  loop.playNumber = ++latestPlayNumber;
  loop.Resume();
}

// Several clicks within a moment are heard as one. Otherwise the counting of stars would buzz.
static bool HasJustClicked(const AudioEvent& event, const PlayedSounds& plays) {
  constexpr float minInterval = .055f;  // s
  if (event.bus != AudioBus::Interface || event.loops) return false;
  return std::ranges::any_of(plays, [](auto& play) { return play->IsActive() && play->Age() < minInterval; });
}

void AudioHost::StartPlay(AudioChannel& channel, AudioEmitter& emitter, Ref<SceneObject> source) {
  const AudioEvent& event = *channel.event;
  if (HasJustClicked(event, emitter.plays)) return;
  const std::string path = ChooseRecording(channel, emitter.controls);
  if (path.empty()) return;
  MakeRoomFor(emitter.plays, channels);

  const bool isShortWorldSound = event.bus == AudioBus::World && !event.loops;
  const float pitch = isShortWorldSound ? random.Range(.96f, 1.04f) : 1;  // so that no two crashes sound the same
  auto play = std::make_unique<PlayedSound>(event, path, source, emitter.controls, pitch);
  play->playNumber = ++latestPlayNumber;
  if (event.fromBank) play->gearbox = FindOrMakeGearbox(channels, source);
  if (event.ducking > 0) mixer->Duck(event.ducking * play->DistanceGain(listenerPosition));
  emitter.plays.push_back(std::move(play));
}

void AudioHost::Stop(const std::string& eventName, Ref<SceneObject> source) {
  ForEachEmitter(eventName, source, [&](AudioEmitter& emitter) {
    for (auto& play : emitter.plays) {
      // Lets SelectEngineSounds find out whether another sound of the engine has begun since.
      if (play->IsActive()) play->latestPlayWhenStopped = latestPlayNumber;
      play->End();
    }
  });
}

void AudioHost::Pause(const std::string& eventName, Ref<SceneObject> source) {
  ForEachEmitter(eventName, source, [](AudioEmitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Pause();
  });
}

void AudioHost::Resume(const std::string& eventName, Ref<SceneObject> source) {
  ForEachEmitter(eventName, source, [](AudioEmitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Resume();
  });
}

bool AudioHost::IsActive(const std::string& eventName, Ref<SceneObject> source) {
  bool isActive = false;
  ForEachEmitter(eventName, source, [&](AudioEmitter& emitter) {
    for (auto& play : emitter.plays) isActive |= play->IsActive();
  });
  return isActive;
}

// ---- controls

// Changes the settings of the event on this source. Without a source, changes them everywhere, also for later emitters.
template <class F> void AudioHost::ChangeControls(const std::string& eventName, Ref<SceneObject> source, F change) {
  AudioChannel* channel = FindOrAddChannel(eventName, source);
  if (!channel) return;
  if (source) channel->FindOrAddEmitter(source);  // creates it, so that it keeps the settings until the first play
  else change(channel->defaults);
  ForEachEmitter(eventName, source, [&](AudioEmitter& emitter) {
    change(emitter.controls);
    if (!emitter.plays.empty()) change(emitter.plays.back()->controls);  // earlier plays keep their settings
  });
}

void AudioHost::SetVolume(const std::string& eventName, float volume, Ref<SceneObject> source) {
  ChangeControls(eventName, source, [&](AudioControls& controls) { controls.volume = volume; });
}
void AudioHost::SetSwitch(const std::string& eventName, const std::string& value, Ref<SceneObject> source) {
  ChangeControls(eventName, source, [&](AudioControls& controls) { controls.switchValue = value; });
}
void AudioHost::SetParameter(const std::string& eventName, const std::string& parameter, float value, Ref<SceneObject> source) {
  ChangeControls(eventName, source, [&](AudioControls& controls) { controls.parameters[parameter] = value; });
}
void AudioHost::SetGlobalParameter(const std::string& parameter, float value) {
  for (const AudioEvent& event : design->events) {
    const auto dependsOnIt = [&](const AudioEvent::Control& control) { return control.parameter == parameter; };
    if (event.blendParameter == parameter || std::ranges::any_of(event.controls, dependsOnIt))
      SetParameter(event.name, parameter, value);
  }
}

AudioControls AudioHost::ControlsOf(const std::string& eventName, Ref<SceneObject> source) const {
  const auto channel = channels.find(eventName);
  if (channel == channels.end()) return {};
  if (!source) return channel->second.defaults;
  const auto emitter = channel->second.emitters.find(source);
  return emitter == channel->second.emitters.end() ? AudioControls() : emitter->second.controls;
}

}  // namespace engine
