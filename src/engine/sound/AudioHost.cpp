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
  output = std::make_unique<AudioOutput>(AudioOutput::wantedFile);
  mixer = std::make_unique<AudioMixer>(*design);
  for (const AudioEvent& event : design->events) channels[event.name].event = &event;
  for (Ref<AudioGroup> group : object->All<AudioGroup>(Reach::Below, true)) group->mixer = mixer.get();
  lastTime = Clock::realTime;
  if (Clock::isMeasured) random.Seed(int32_t(Clock::UtcTicks() / Clock::TicksPerSecond));
  for (auto& [name, channel] : channels)
    if (channel.event->rounds == 0) channel.take = random.Range(0, channel.event->takes);  // a different song comes first each time
  if (Clock::isMeasured && !output->IsSilent()) ListWhatToPrepare();
}

static std::string PathOfTake(const AudioEvent& event, int take) {
  return "Sounds/" + event.name + "@" + std::to_string(take % event.takes);
}

// Lists sounds to create in advance, one by one in the background, so that the first click and the first crash are heard without
// delay. Songs take a lot of memory, so only the next one is included.
void AudioHost::ListWhatToPrepare() {
  for (AudioBus bus : {AudioBus::Road, AudioBus::World, AudioBus::Interface})
    for (const AudioEvent& event : design->events)
      for (int take = 0; event.bus == bus && take < event.takes; ++take) toPrepare.push_back(PathOfTake(event, take));
  for (const AudioEvent& event : design->events)
    if (event.bus == AudioBus::Music && event.takes > 1)
      toPrepare.insert(event.rounds > 0 ? toPrepare.end() : toPrepare.begin(), TakeOf(channels[event.name]));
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

AudioHost::Channel* AudioHost::ChannelOf(const std::string& event) {
  if (!output || !object->IsActive()) return nullptr;
  Channel& channel = channels[event];
  if (channel.event) return &channel;
  static const AudioEvent unknown{.name = "unknown"};
  LogWarning("there is no sound event " + event);  // only once, since it counts as a silent event from now on
  channel.event = &unknown;
  return &channel;
}

template <class F> void AudioHost::Each(const std::string& event, Ref<SceneObject> on, F call) {
  Channel* channel = ChannelOf(event);
  if (!channel || !on.Id().IsAlive()) return;  // a destroyed object doesn't count as null
  if (!on)
    for (auto& [key, emitter] : channel->emitters) call(emitter);
  else if (auto found = channel->emitters.find(on); found != channel->emitters.end()) call(found->second);
}

template <class F> void AudioHost::Set(const std::string& event, Ref<SceneObject> on, F change) {
  Channel* channel = ChannelOf(event);
  if (!channel || !on.Id().IsAlive()) return;
  const AudioControls common = channel->emitters[nullptr].controls;
  channel->emitters.try_emplace(on, Emitter{common, {}});
  Each(event, on, [&](Emitter& emitter) {
    change(emitter.controls);
    if (!emitter.plays.empty()) change(emitter.plays.back()->controls);  // earlier plays keep their settings
  });
}

template <class F> void AudioHost::EachPlay(F call) {
  for (auto& [name, channel] : channels)
    for (auto& [on, emitter] : channel.emitters)
      for (auto& play : emitter.plays) call(*play);
}

std::string AudioHost::PathOf(Channel& channel, const AudioControls& controls) {
  const AudioEvent& event = *channel.event;
  if (event.isLocal) return "Sounds/" + event.name + "@" + controls.surface;
  if (event.fromBank) return bank.empty() ? "" : "Sounds/" + event.name + "@" + bank;
  const std::string path = TakeOf(channel);
  if (event.takes == 1) return path;
  const bool isMusic = event.bus == AudioBus::Music;           // in turn, so that songs repeat as late as possible
  channel.take += isMusic ? 1 : random.Range(1, event.takes);  // never the same twice in a row
  if (!isMusic) return path;
  toPrepare.insert(toPrepare.begin(), TakeOf(channel));
  // A song takes some 15 MB: the previous one is freed, unless it is also the next.
  const bool isOver = std::ranges::all_of(channel.emitters, [](auto& entry) { return entry.second.plays.empty(); });
  if (isOver && event.takes > 2) sounds.Drop(PathOfTake(event, channel.take + event.takes - 2));
  return path;
}

std::string AudioHost::TakeOf(const Channel& channel) const { return PathOfTake(*channel.event, channel.take); }

void AudioHost::Play(const std::string& event, Ref<SceneObject> on) {
  Channel* channel = ChannelOf(event);
  if (!channel || !on.Id().IsAlive()) return;
  const AudioControls common = channel->emitters[nullptr].controls;
  Emitter& emitter = channel->emitters.try_emplace(on, Emitter{common, {}}).first->second;
  if (channel->event->loops && !emitter.plays.empty()) {
    emitter.plays.back()->order = ++order;
    return emitter.plays.back()->Resume();
  }
  Begin(*channel, emitter, on);
}

void AudioHost::Begin(Channel& channel, Emitter& emitter, Ref<SceneObject> on) {
  const AudioEvent& event = *channel.event;
  const auto hasJustBegun = [](auto& other) { return other->IsActive() && other->Age() < TickTime; };
  if (event.bus == AudioBus::Interface && !event.loops && std::ranges::any_of(emitter.plays, hasJustBegun)) return;
  const std::string path = PathOf(channel, emitter.controls);
  if (path.empty()) return;
  const auto isActive = [](auto& other) { return other->IsActive(); };
  if (std::ranges::count_if(emitter.plays, isActive) >= MaxPerObject) (*std::ranges::find_if(emitter.plays, isActive))->End();
  MakeRoom();
  const bool isShort = event.bus == AudioBus::World && !event.loops;
  auto play = std::make_unique<PlayedSound>(event, path, on, emitter.controls, isShort ? random.Range(.96f, 1.04f) : 1);
  play->order = ++order;
  if (event.fromBank) play->gears = GearsOf(on);
  if (event.weight > 0) mixer->Duck(event.weight * play->Nearness(ears));
  emitter.plays.push_back(std::move(play));
}

int AudioHost::Channel::Count() const {
  int count = 0;
  for (auto& [on, emitter] : emitters)
    count += int(std::ranges::count_if(emitter.plays, [](auto& play) { return play->IsActive(); }));
  return count;
}

void AudioHost::Stop(const std::string& event, Ref<SceneObject> on) {
  Each(event, on, [&](Emitter& emitter) {
    for (auto& play : emitter.plays) {
      if (play->IsActive()) play->endedAt = order;
      play->End();
    }
  });
}
void AudioHost::Pause(const std::string& event, Ref<SceneObject> on) {
  Each(event, on, [](Emitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Pause();
  });
}
void AudioHost::Resume(const std::string& event, Ref<SceneObject> on) {
  Each(event, on, [](Emitter& emitter) {
    for (auto& play : emitter.plays)
      if (play->IsActive()) play->Resume();
  });
}
void AudioHost::SetVolume(const std::string& event, float volume, Ref<SceneObject> on) {
  Set(event, on, [&](AudioControls& controls) { controls.volume = volume; });
}
void AudioHost::SetSwitch(const std::string& event, const std::string& value, Ref<SceneObject> on) {
  Set(event, on, [&](AudioControls& controls) { controls.surface = value; });
}
void AudioHost::SetParameter(const std::string& event, const std::string& parameter, float value, Ref<SceneObject> on) {
  Set(event, on, [&](AudioControls& controls) { controls.parameters[parameter] = value; });
}
void AudioHost::SetGlobalParameter(const std::string& parameter, float value) {
  for (const AudioEvent& event : design->events) {
    const bool listens = event.blend == parameter ||
        std::ranges::any_of(event.controls, [&](auto& control) { return control.parameter == parameter; });
    if (listens) SetParameter(event.name, parameter, value);
  }
}

bool AudioHost::IsActive(const std::string& event, Ref<SceneObject> on) {
  bool isActive = false;
  Each(event, on, [&](Emitter& emitter) {
    for (auto& play : emitter.plays) isActive |= play->IsActive();
  });
  return isActive;
}

AudioControls AudioHost::ControlsOf(const std::string& event, Ref<SceneObject> on) const {
  const auto channel = channels.find(event);
  if (channel == channels.end()) return {};
  const auto emitter = channel->second.emitters.find(on);
  return emitter == channel->second.emitters.end() ? AudioControls() : emitter->second.controls;
}

int AudioHost::SoundCount() const {
  int count = 0;
  for (auto& [name, channel] : channels)
    for (auto& [on, emitter] : channel.emitters) count += int(emitter.plays.size());
  return count;
}

// New sounds are softer next to others of their event that are as loud. Distant crashes don't make the player's own ones softer.
void AudioHost::ShareOut(Channel& channel) {
  if (!channel.event || channel.event->bus != AudioBus::World || channel.event->loops) return;
  std::vector<PlayedSound*> plays;
  for (auto& [on, emitter] : channel.emitters)
    for (auto& play : emitter.plays)
      if (play->IsActive() && play->Age() < SalvoTime) plays.push_back(play.get());
  std::ranges::sort(plays, {}, [](auto* play) { return play->order; });
  for (size_t i = 0; i < plays.size(); ++i) {
    if (plays[i]->Age() > 0) continue;
    float others = 0;
    for (size_t j = 0; j < i; ++j) others += std::min(plays[j]->Loudness(ears) / plays[i]->Loudness(ears), 1.f);
    plays[i]->share = 1 / (1 + others);
  }
}

// Ends the least important sound, the oldest of its kind, but never a loop.
void AudioHost::MakeRoom() {
  if (SoundCount() < MaxPlays) return;
  PlayedSound* least = nullptr;
  EachPlay([&](PlayedSound& play) {
    if (play.Event().loops || !play.IsActive()) return;
    if (!least || std::pair(play.Event().bus, -play.Age()) < std::pair(least->Event().bus, -least->Age())) least = &play;
  });
  if (least) least->End();
}

Shared<Gearbox> AudioHost::GearsOf(Ref<SceneObject> car) {
  for (auto& [name, channel] : channels)
    if (auto found = channel.emitters.find(car); found != channel.emitters.end())
      for (auto& play : found->second.plays)
        if (play->gears) return play->gears;
  return MakeShared<Gearbox>();
}

// A car has a single engine: of its sounds, only the latest is heard, and the others are silent until it ends. A loop that was
// stopped meanwhile runs down afterwards.
void AudioHost::SelectEngineSounds() {
  std::unordered_map<const Gearbox*, const PlayedSound*> heard;
  const auto rank = [](const PlayedSound& play) { return std::tuple(play.IsRunning(), play.WillFollow(), play.order); };
  EachPlay([&](PlayedSound& play) {
    if (!play.gears) return;
    const PlayedSound*& last = heard[play.gears.get()];
    if (!last || rank(play) > rank(*last)) last = &play;
  });
  EachPlay([&](PlayedSound& play) {
    const PlayedSound* now = play.gears ? heard[play.gears.get()] : &play;
    play.isDrownedOut = now != &play;
    play.isReplaced |= play.isDrownedOut && !play.IsActive() && (now->Event().loops || now->order > play.endedAt);
  });
}

// Scraping along a wall reports a hit in every step. Within a short time, only harder ones are played.
void AudioHost::DropRepeats(Plays& plays) {
  if (plays.size() < 2 || plays[0]->Event().loops || plays[0]->Event().blend.empty()) return;
  for (size_t i = plays.size(); i-- > 0;) {
    if (plays[i]->Age() > 0) continue;  // it is already playing
    const float strength = plays[i]->Strength();
    auto outdoes = [&](auto& other) {
      return other != plays[i] && other->Age() < RepeatTime && other->Strength() + .05f >= strength;
    };
    if (std::ranges::any_of(plays, outdoes)) plays.erase(plays.begin() + long(i));
  }
}

// ---- banks

void AudioHost::LoadBank(const std::string& asset, const std::string& group) {
  Ref<AudioGroup> parent = FindPart<AudioGroup>(group);
  if (!parent || asset.empty()) return;
  bank = asset;
  Ref<AudioGroup> made = SceneObject::Create(group + "_" + asset, parent->object)->Add<AudioGroup>();
  made->mixer = mixer.get();
  for (const AudioEvent& event : design->events) {
    if (!event.fromBank) continue;
    SceneObject::Create(made->object->name + event.name.substr(event.name.find('/')).replace(0, 1, "_"), made->object)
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
  sounds.Drop("@" + std::exchange(bank, ""));
  group->object->Destroy();
}

// ---- frame

void AudioHost::MoveListener() {
  Ref<Camera> camera = Camera::Main();
  if (!camera) return;
  const Ref<engine::Transform> head = camera->object->Transform();
  ears = head->Position();
  output->SetListener(ears, head->Forward(), head->Up());
}

// Looks for another device if the current one is lost. Loops continue there; short sounds end.
void AudioHost::FindDevice() {
  if (output->IsLost()) {
    LogWarning("the sound device is gone: the game looks for another");
    EachPlay([](PlayedSound& play) { play.LeaveDevice(); });
    sounds = {};  // before the device that holds them
    output = nullptr;
    output = std::make_unique<AudioOutput>(AudioOutput::wantedFile);
    toPrepare.clear();
  }
  if (output->TakeCard()) ListWhatToPrepare();
}

void AudioHost::AfterFrame() {
  FindDevice();
  const double time = timer ? timer->Get() : Clock::realTime;
  const float seconds = float(std::max(time - std::exchange(lastTime, time), 0.));
  mixer->Advance(seconds);
  if (!output->IsSilent()) {
    MoveListener();
    output->SetReverb(mixer->Reverb());
    output->SetMuted(Display::IsMinimized());  // a minimised game is silent
  }
  if (!toPrepare.empty() && !output->IsSilent() && sounds.Find(toPrepare.back())) toPrepare.pop_back();
  SelectEngineSounds();
  const PlayedSound::Stage stage{*output, *mixer, sounds, ears};
  for (auto& [name, channel] : channels) {
    std::erase_if(channel.emitters, [](auto& entry) { return !entry.first.Id().IsAlive() && entry.second.plays.empty(); });
    const int tones =
        channel.event && channel.event->loops && channel.event->bus == AudioBus::Interface ? std::max(channel.Count(), 1) : 0;
    for (auto& [on, emitter] : channel.emitters) DropRepeats(emitter.plays);
    ShareOut(channel);
    for (auto& [on, emitter] : channel.emitters) {
      for (auto& play : emitter.plays) {
        if (!on.Id().IsAlive()) play->Vanish();
        if (tones > 0) play->share = 1 / float(tones);
        play->Advance(stage, seconds);
      }
      std::erase_if(emitter.plays, [](auto& play) { return play->IsOver(); });
      if (!emitter.plays.empty() && emitter.plays.back()->HasMoved()) {
        emitter.plays.back()->End();
        Begin(channel, emitter, on);
      }
      if (emitter.plays.empty() || !emitter.plays.back()->IsPlayedOut()) continue;
      emitter.plays.clear();  // it has faded out
      Play(name, on);
    }
  }
  output->Advance(seconds);
}

}  // namespace engine
