#include "engine/sound/AudioHost.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "engine/core/Static.h"
#include "engine/core/Transform.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"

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

void AudioHost::AtCreation() {
  instance = Ref<AudioHost>(this);
  output = std::make_unique<AudioOutput>(AudioOutput::outputFile);
  mixer = std::make_unique<AudioMixer>(*design);
  for (const AudioEvent& event : design->events) channels[event.name].event = &event;
  for (Ref<AudioGroup> group : object->All<AudioGroup>(Scope::Descendants, Inactive::Include)) group->mixer = mixer.get();
  lastTime = Clock::realTime;
  if (Clock::isRealTime) random.Seed(int32_t(Clock::UtcTicks() / Clock::TicksPerSecond));
  for (auto& [name, channel] : channels)
    if (channel.event->repeatsPerTake == 0)
      channel.take = random.Range(0, channel.event->takes);  // a different song comes first each time
  if (Clock::isRealTime && !output->IsSilent()) QueuePreloads();
}

static std::string TakePath(const AudioEvent& event, int take) {
  return "Sounds/" + event.name + "@" + std::to_string(take % event.takes);
}

// Queues sounds to create in advance, one by one in the background, so that the first click and the first crash are heard without
// delay. Songs take a lot of memory, so only the next one is included.
void AudioHost::QueuePreloads() {
  for (AudioBus bus : {AudioBus::Road, AudioBus::World, AudioBus::Interface})
    for (const AudioEvent& event : design->events) {
      if (event.bus != bus) continue;
      for (int take = 0; take < event.takes; ++take) preloadQueue.push_back(TakePath(event, take));
    }
  for (const AudioEvent& event : design->events)
    if (event.bus == AudioBus::Music && event.takes > 1)
      // The last one in the queue is created first: the menu's song, which repeats its takes. Those of races can wait.
      preloadQueue.insert(event.repeatsPerTake > 0 ? preloadQueue.end() : preloadQueue.begin(), NextTakePath(channels[event.name]));
}

void AudioHost::AtDisable() {
  for (auto& [name, channel] : channels) channel.emitters.clear();
}
void AudioHost::AtDestruction() {
  AtDisable();
  sounds = {};  // before the device, which contains them
  output = nullptr;
}

// ---- events

AudioHost::Channel* AudioHost::FindChannel(const std::string& event) {
  if (!output || !object->IsActive()) return nullptr;
  Channel& channel = channels[event];
  if (channel.event) return &channel;
  static const AudioEvent unknown{.name = "unknown"};
  LogWarning("unknown sound event: " + event);  // only once, since it counts as a silent event from now on
  channel.event = &unknown;
  return &channel;
}

template <class F> void AudioHost::ForEachEmitter(const std::string& event, Ref<SceneObject> source, F callback) {
  Channel* channel = FindChannel(event);
  if (!channel || !source.Id().IsAlive()) return;  // a destroyed object doesn't count as null
  if (!source)
    for (auto& [key, emitter] : channel->emitters) callback(emitter);
  else if (auto found = channel->emitters.find(source); found != channel->emitters.end()) callback(found->second);
}

template <class F> void AudioHost::ChangeControls(const std::string& event, Ref<SceneObject> source, F change) {
  Channel* channel = FindChannel(event);
  if (!channel || !source.Id().IsAlive()) return;
  const AudioControls defaults = channel->emitters[nullptr].controls;
  channel->emitters.try_emplace(source, Emitter{defaults, {}});
  ForEachEmitter(event, source, [&](Emitter& emitter) {
    change(emitter.controls);
    if (!emitter.plays.empty()) change(emitter.plays.back()->controls);  // earlier plays keep their settings
  });
}

template <class F> void AudioHost::ForEachPlay(F callback) {
  for (auto& [name, channel] : channels)
    for (auto& [source, emitter] : channel.emitters)
      for (auto& play : emitter.plays) callback(*play);
}

std::string AudioHost::ChooseRecording(Channel& channel, const AudioControls& controls) {
  const AudioEvent& event = *channel.event;
  if (event.isLocal) return "Sounds/" + event.name + "@" + controls.switchValue;
  if (event.fromBank) return bank.empty() ? "" : "Sounds/" + event.name + "@" + bank;
  const std::string path = NextTakePath(channel);
  if (event.takes == 1) return path;
  const bool isMusic = event.bus == AudioBus::Music;           // in turn, so that songs repeat as late as possible
  channel.take += isMusic ? 1 : random.Range(1, event.takes);  // never the same twice in a row
  if (!isMusic) return path;
  preloadQueue.insert(preloadQueue.begin(), NextTakePath(channel));
  // A song takes some 15 MB: the previous one is freed, unless it is also the next.
  const bool isOver = std::ranges::all_of(channel.emitters, [](auto& entry) { return entry.second.plays.empty(); });
  // channel.take is already the number of the next recording, so the previous one is two before it.
  if (isOver && event.takes > 2) sounds.Unload(TakePath(event, channel.take + event.takes - 2));
  return path;
}

std::string AudioHost::NextTakePath(const Channel& channel) const { return TakePath(*channel.event, channel.take); }

void AudioHost::Play(const std::string& event, Ref<SceneObject> source) {
  Channel* channel = FindChannel(event);
  if (!channel || !source.Id().IsAlive()) return;
  const AudioControls defaults = channel->emitters[nullptr].controls;
  Emitter& emitter = channel->emitters.try_emplace(source, Emitter{defaults, {}}).first->second;
  if (channel->event->loops && !emitter.plays.empty()) {
    emitter.plays.back()->order = ++lastOrder;
    return emitter.plays.back()->Resume();
  }
  StartPlay(*channel, emitter, source);
}

void AudioHost::StartPlay(Channel& channel, Emitter& emitter, Ref<SceneObject> source) {
  const AudioEvent& event = *channel.event;
  const auto hasJustBegun = [](auto& other) { return other->IsActive() && other->Age() < MinClickInterval; };
  if (event.bus == AudioBus::Interface && !event.loops && std::ranges::any_of(emitter.plays, hasJustBegun)) return;
  const std::string path = ChooseRecording(channel, emitter.controls);
  if (path.empty()) return;
  const auto isActive = [](auto& other) { return other->IsActive(); };
  if (std::ranges::count_if(emitter.plays, isActive) >= MaxPerObject) {
    const auto oldest = std::ranges::find_if(emitter.plays, isActive);
    (*oldest)->End();
  }
  EndLeastImportant();
  const bool isShort = event.bus == AudioBus::World && !event.loops;
  auto play = std::make_unique<PlayedSound>(event, path, source, emitter.controls, isShort ? random.Range(.96f, 1.04f) : 1);
  play->order = ++lastOrder;
  if (event.fromBank) play->gearbox = FindGearbox(source);
  if (event.ducking > 0) mixer->Duck(event.ducking * play->DistanceGain(listenerPosition));
  emitter.plays.push_back(std::move(play));
}

int AudioHost::Channel::Count() const {
  int count = 0;
  for (auto& [source, emitter] : emitters)
    count += int(std::ranges::count_if(emitter.plays, [](auto& play) { return play->IsActive(); }));
  return count;
}

void AudioHost::Stop(const std::string& event, Ref<SceneObject> source) {
  ForEachEmitter(event, source, [&](Emitter& emitter) {
    for (auto& play : emitter.plays) {
      if (play->IsActive()) play->endedAt = lastOrder;
      play->End();
    }
  });
}
void AudioHost::Pause(const std::string& event, Ref<SceneObject> source) {
  ForEachEmitter(event, source, [](Emitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Pause();
  });
}
void AudioHost::Resume(const std::string& event, Ref<SceneObject> source) {
  ForEachEmitter(event, source, [](Emitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Resume();
  });
}
void AudioHost::SetVolume(const std::string& event, float volume, Ref<SceneObject> source) {
  ChangeControls(event, source, [&](AudioControls& controls) { controls.volume = volume; });
}
void AudioHost::SetSwitch(const std::string& event, const std::string& value, Ref<SceneObject> source) {
  ChangeControls(event, source, [&](AudioControls& controls) { controls.switchValue = value; });
}
void AudioHost::SetParameter(const std::string& event, const std::string& parameter, float value, Ref<SceneObject> source) {
  ChangeControls(event, source, [&](AudioControls& controls) { controls.parameters[parameter] = value; });
}
void AudioHost::SetGlobalParameter(const std::string& parameter, float value) {
  for (const AudioEvent& event : design->events) {
    const bool usesParameter = event.blend == parameter ||
        std::ranges::any_of(event.controls, [&](auto& control) { return control.parameter == parameter; });
    if (usesParameter) SetParameter(event.name, parameter, value);
  }
}

bool AudioHost::IsActive(const std::string& event, Ref<SceneObject> source) {
  bool isActive = false;
  ForEachEmitter(event, source, [&](Emitter& emitter) {
    for (auto& play : emitter.plays) isActive |= play->IsActive();
  });
  return isActive;
}

AudioControls AudioHost::ControlsOf(const std::string& event, Ref<SceneObject> source) const {
  const auto channel = channels.find(event);
  if (channel == channels.end()) return {};
  const auto emitter = channel->second.emitters.find(source);
  return emitter == channel->second.emitters.end() ? AudioControls() : emitter->second.controls;
}

int AudioHost::SoundCount() const {
  int count = 0;
  for (auto& [name, channel] : channels)
    for (auto& [source, emitter] : channel.emitters) count += int(emitter.plays.size());
  return count;
}

// New sounds are softer next to others of their event that are as loud. Distant crashes don't make the player's own ones softer.
void AudioHost::AttenuateOverlapping(Channel& channel) {
  if (!channel.event || channel.event->bus != AudioBus::World || channel.event->loops) return;
  std::vector<PlayedSound*> plays;
  for (auto& [source, emitter] : channel.emitters)
    for (auto& play : emitter.plays)
      if (play->IsActive() && play->Age() < OverlapTime) plays.push_back(play.get());
  std::ranges::sort(plays, {}, [](auto* play) { return play->order; });
  for (size_t i = 0; i < plays.size(); ++i) {
    if (plays[i]->Age() > 0) continue;
    float otherLoudness = 0;
    for (size_t j = 0; j < i; ++j)
      otherLoudness += std::min(plays[j]->Loudness(listenerPosition) / plays[i]->Loudness(listenerPosition), 1.f);
    plays[i]->overlapGain = 1 / (1 + otherLoudness);
  }
}

// Ends the least important sound, the oldest of its kind, but never a loop.
void AudioHost::EndLeastImportant() {
  if (SoundCount() < MaxPlays) return;
  PlayedSound* leastImportant = nullptr;
  ForEachPlay([&](PlayedSound& play) {
    if (play.Event().loops || !play.IsActive()) return;
    if (!leastImportant ||
        std::pair(play.Event().bus, -play.Age()) < std::pair(leastImportant->Event().bus, -leastImportant->Age()))
      leastImportant = &play;
  });
  if (leastImportant) leastImportant->End();
}

Shared<Gearbox> AudioHost::FindGearbox(Ref<SceneObject> car) {
  for (auto& [name, channel] : channels)
    if (auto found = channel.emitters.find(car); found != channel.emitters.end())
      for (auto& play : found->second.plays)
        if (play->gearbox) return play->gearbox;
  return MakeShared<Gearbox>();
}

// A car has a single engine: of its sounds, only the latest is heard, and the others are silent until it ends. A loop that was
// stopped meanwhile runs down afterwards.
void AudioHost::SelectEngineSounds() {
  std::unordered_map<const Gearbox*, const PlayedSound*> heard;
  const auto rank = [](const PlayedSound& play) { return std::tuple(play.IsRunning(), play.MustRunDown(), play.order); };
  ForEachPlay([&](PlayedSound& play) {
    if (!play.gearbox) return;
    const PlayedSound*& latest = heard[play.gearbox.get()];
    if (!latest || rank(play) > rank(*latest)) latest = &play;
  });
  ForEachPlay([&](PlayedSound& play) {
    const PlayedSound* current = play.gearbox ? heard[play.gearbox.get()] : &play;
    play.isDrownedOut = current != &play;
    play.isReplaced |= play.isDrownedOut && !play.IsActive() && (current->Event().loops || current->order > play.endedAt);
  });
}

// Scraping along a wall reports a hit in every step. Within a short time, only harder ones are played.
void AudioHost::DropRepeats(Plays& plays) {
  if (plays.size() < 2 || plays[0]->Event().loops || plays[0]->Event().blend.empty()) return;
  for (size_t i = plays.size(); i-- > 0;) {
    if (plays[i]->Age() > 0) continue;  // it is already playing
    const float strength = plays[i]->Strength();
    auto isLouder = [&](auto& other) {
      return other != plays[i] && other->Age() < RepeatTime && other->Strength() + .05f >= strength;
    };
    if (std::ranges::any_of(plays, isLouder)) plays.erase(plays.begin() + long(i));
  }
}

// ---- banks

void AudioHost::LoadBank(const std::string& asset, const std::string& group) {
  Ref<AudioGroup> parent = FindPart<AudioGroup>(group);
  if (!parent || asset.empty()) return;
  bank = asset;
  Ref<AudioGroup> newGroup = SceneObject::Create(group + "_" + asset, parent->object)->Add<AudioGroup>();
  newGroup->mixer = mixer.get();
  for (const AudioEvent& event : design->events) {
    if (!event.fromBank) continue;
    // named "GROUP_BANK_EVENT"
    SceneObject::Create(newGroup->object->name + event.name.substr(event.name.find('/')).replace(0, 1, "_"), newGroup->object)
        ->Add<AudioContainer>()
        ->length = event.seconds;
    if (!output->IsSilent()) sounds.Find("Sounds/" + event.name + "@" + asset);  // created in advance
  }
}

void AudioHost::UnloadBank(const std::string& name) {
  Ref<AudioGroup> group = FindPart<AudioGroup>(name);
  if (!group || bank.empty() || !name.ends_with("_" + bank)) return;
  for (auto& [event, channel] : channels)
    if (channel.event && channel.event->fromBank) channel.emitters.clear();
  sounds.Unload("@" + bank);
  bank.clear();
  group->object->Destroy();
}

// ---- frame

void AudioHost::UpdateListener() {
  Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  const Ref<engine::Transform> transform = camera->object->Transform();
  listenerPosition = transform->Position();
  output->SetListener(listenerPosition, transform->Forward(), transform->Up());
}

// Looks for another device if the current one is lost. Loops continue there; short sounds end.
void AudioHost::UpdateDevice() {
  if (output->IsLost()) {
    LogWarning("the sound device was lost; looking for another one");
    ForEachPlay([](PlayedSound& play) { play.OnDeviceLost(); });
    sounds = {};  // before the device that holds them
    output = nullptr;
    output = std::make_unique<AudioOutput>(AudioOutput::outputFile);
    preloadQueue.clear();
  }
  if (output->PollDevice()) QueuePreloads();
}

void AudioHost::AfterFrame() {
  UpdateDevice();
  const double time = timer ? timer->Get() : Clock::realTime;
  const float seconds = float(std::max(time - lastTime, 0.));
  lastTime = time;
  mixer->Advance(seconds);
  if (!output->IsSilent()) {
    UpdateListener();
    output->SetReverb(mixer->Reverb());
    output->SetMuted(Display::IsMinimized());  // a minimised game is silent
  }
  if (!preloadQueue.empty() && !output->IsSilent() && sounds.Find(preloadQueue.back())) preloadQueue.pop_back();
  SelectEngineSounds();
  for (auto& [event, channel] : channels) AdvanceChannel(event, channel, seconds);
  output->Advance(seconds);
}

void AudioHost::AdvanceChannel(const std::string& event, Channel& channel, float seconds) {
  const PlayedSound::Context context{*output, *mixer, sounds, listenerPosition};
  std::erase_if(channel.emitters, [](auto& entry) { return !entry.first.Id().IsAlive() && entry.second.plays.empty(); });
  // Loops of the interface that play at the same time share the volume of one.
  const bool sharesVolume = channel.event && channel.event->loops && channel.event->bus == AudioBus::Interface;
  const int loopCount = std::max(channel.Count(), 1);
  for (auto& [source, emitter] : channel.emitters) DropRepeats(emitter.plays);
  AttenuateOverlapping(channel);
  for (auto& [source, emitter] : channel.emitters) {
    for (auto& play : emitter.plays) {
      if (!source.Id().IsAlive()) play->OnSourceDestroyed();
      if (sharesVolume) play->overlapGain = 1 / float(loopCount);
      play->Advance(context, seconds);
    }
    std::erase_if(emitter.plays, [](auto& play) { return play->IsOver(); });
    if (!emitter.plays.empty() && emitter.plays.back()->HasPlaceChanged()) {
      emitter.plays.back()->End();
      StartPlay(channel, emitter, source);
    }
    if (emitter.plays.empty() || !emitter.plays.back()->HasTakeEnded()) continue;
    emitter.plays.clear();  // it has faded out
    Play(event, source);
  }
}

}  // namespace engine
