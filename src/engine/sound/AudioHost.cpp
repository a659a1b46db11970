#include "engine/sound/AudioHost.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/sound/SimultaneousSounds.h"

namespace engine {

REGISTER(AudioHost);
REGISTER(AudioGroup);
REGISTER(AudioContainer);

static Static<Ref<AudioHost>> instance;
Ref<AudioHost> AudioHost::Find() { return instance; }

void AudioHost::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(design);
}

// ---- start and end

void AudioHost::AtCreation() {
  instance = Ref<AudioHost>(this);
  output = std::make_unique<AudioOutput>();
  mixer = std::make_unique<AudioMixer>(*design);
  for (const AudioEvent& event : design->events) channels[event.name].event = &event;
  for (Ref<AudioGroup> group : object->All<AudioGroup>(Scope::Descendants, Inactive::Include)) group->mixer = mixer.get();
  lastTime = Clock::realTime;
  ShuffleTakes();
  // Tests have frames of a fixed length. They don't preload sounds, but create each sound when it is played.
  if (Clock::isRealTime && !output->IsSilent()) QueuePreloads();
}

void AudioHost::AtDisable() { ForgetSounds(); }

void AudioHost::AtDestruction() {
  ForgetSounds();  // calls may have started sounds while only the component was disabled
  CloseDevice();
}

void AudioHost::ForgetSounds() {
  for (auto& [name, channel] : channels) channel.Clear();
}

void AudioHost::CloseDevice() {
  sounds = {};  // the sounds are freed before the device, which contains them
  output = nullptr;
}

int AudioHost::SoundCount() const { return CountPlays(channels); }

// ---- each frame

void AudioHost::AfterFrame() {
  UpdateDevice();
  const float seconds = TakeElapsedTime();
  mixer->Advance(seconds);
  if (!output->IsSilent()) {
    UpdateOutput();
    Preload();
  }
  SelectEngineSounds(channels);
  for (auto& [name, channel] : channels) AdvanceChannel(channel, seconds);
  output->Record(seconds);
}

// Looks for another device if the current one is lost. Loops continue there; short sounds end.
void AudioHost::UpdateDevice() {
  if (output->IsLost()) {
    LogWarning("the sound device was lost; looking for another one");
    ForEachPlay(channels, [](PlayedSound& play) { play.OnDeviceLost(); });
    CloseDevice();  // closes the lost device before another one opens
    output = std::make_unique<AudioOutput>();
    preloadQueue.clear();
  }
  const bool wasOpened = output->PollDevice();
  if (wasOpened) QueuePreloads();
}

// Returns the time since the last call, in s.
float AudioHost::TakeElapsedTime() {
  const double time = timer ? timer->Get() : Clock::realTime;
  const double elapsed = time - lastTime;
  lastTime = time;
  return float(std::max(elapsed, 0.));  // a new timer may show an earlier time than the previous one
}

void AudioHost::UpdateOutput() {
  output->SetReverb(mixer->Reverb());
  output->SetMuted(Display::IsMinimized());
  const Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  const engine::Transform& transform = *camera->object->Transform();
  listenerPosition = transform.Position();
  output->SetListener(listenerPosition, transform.Forward(), transform.Up());
}

void AudioHost::AdvanceChannel(AudioChannel& channel, float seconds) {
  // Removes the emitters of destroyed objects whose sounds have ended.
  std::erase_if(channel.emitters, [](auto& entry) {
    auto& [source, emitter] = entry;
    return !source.Id().IsAlive() && emitter.plays.empty();
  });

  AttenuateOverlapping(channel, listenerPosition);
  const PlayedSound::Context context{*output, *mixer, sounds, listenerPosition};
  for (auto& [source, emitter] : channel.emitters) {
    for (auto& play : emitter.plays) play->Advance(context, seconds);
    std::erase_if(emitter.plays, [](auto& play) { return play->IsOver(); });
    if (!emitter.plays.empty()) ContinueLoop(channel, emitter, source);
  }
}

// Plays the next recording of a loop that has several: for another place, or after the end of a take.
void AudioHost::ContinueLoop(AudioChannel& channel, AudioEmitter& emitter, Ref<SceneObject> source) {
  PlayedSound& latest = *emitter.plays.back();
  if (latest.HasPlaceChanged()) {
    latest.End();  // the old recording fades out while the next one begins
    StartPlay(channel, emitter, source);
  } else if (latest.HasTakeEnded()) {
    emitter.plays.clear();  // the old recording has faded out
    StartPlay(channel, emitter, source);
  }
}

}  // namespace engine
