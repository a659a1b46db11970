// The part of AudioHost that chooses recordings and loads them. A take is one of several recordings of an event; those of music are
// songs. A bank has the recordings of a car's engine.
#include "engine/core/Frame.h"
#include "engine/sound/AudioHost.h"

namespace engine {

static std::string RecordingPath(const AudioEvent& event, const std::string& variant) {
  return "Sounds/" + event.name + "@" + variant;
}
// Returns the path of a take. Numbers beyond the last take start again at the first.
static std::string TakePath(const AudioEvent& event, int take) { return RecordingPath(event, std::to_string(take % event.takes)); }

static bool HasSeveralSongs(const AudioEvent& event) { return event.bus == AudioBus::Music && event.takes > 1; }

// ---- takes

// Each time that the game starts, events begin with another take. Only playlists, such as the menu's music, always begin with the
// same song.
void AudioHost::ShuffleTakes() {
  // Tests and scripted runs always get the same takes.
  if (Clock::isRealTime) random.Seed(int32_t(Clock::UtcTicks() / Clock::TicksPerSecond));
  for (auto& [name, channel] : channels)
    if (!channel.event->IsPlaylist()) channel.nextTake = random.Range(0, channel.event->takes);
}

std::string AudioHost::ChooseRecording(AudioChannel& channel, const AudioControls& controls) {
  const AudioEvent& event = *channel.event;
  if (event.dependsOnPlace) return RecordingPath(event, controls.switchValue);  // the switch is the name of the place
  if (event.fromBank) return bank.empty() ? "" : RecordingPath(event, bank);

  const int take = channel.nextTake;
  if (HasSeveralSongs(event)) {
    channel.nextTake = take + 1;  // plays all songs in turn, so that they repeat as late as possible
    KeepOnlyNeededSongs(channel, take);
  } else if (event.takes > 1) {
    channel.nextTake = take + random.Range(1, event.takes);  // a random take, but never the same one twice in a row
  }
  return TakePath(event, take);
}

// A song takes some 15 MB. So the previous one is freed once it is over, and only the next one is created in advance.
void AudioHost::KeepOnlyNeededSongs(const AudioChannel& channel, int currentTake) {
  const AudioEvent& event = *channel.event;
  const std::string next = TakePath(event, currentTake + 1);
  const std::string previous = TakePath(event, currentTake + event.takes - 1);  // the take before currentTake, never negative
  preloadQueue.push_back(next);
  const bool isPreviousOver = std::ranges::all_of(channel.emitters, [](auto& entry) { return entry.second.plays.empty(); });
  const bool isPreviousNeeded = previous == next;  // true if there are only two songs
  if (isPreviousOver && !isPreviousNeeded) sounds.Unload(previous);
}

// ---- creation in advance

// Queues sounds to create in the background, so that the first click and the first crash are heard without delay. The order is that
// in which players need them: the menu's music, clicks, crashes, the road, the music of races.
void AudioHost::QueuePreloads() {
  const auto nextSongOf = [&](const AudioEvent& event) { return TakePath(event, channels[event.name].nextTake); };
  std::vector<std::string> first;  // created before the recordings that are queued already
  for (const AudioEvent& event : design->events)
    if (event.IsPlaylist()) first.push_back(nextSongOf(event));
  for (const AudioBus bus : {AudioBus::Interface, AudioBus::World, AudioBus::Road})
    for (const AudioEvent& event : design->events) {
      if (event.bus != bus) continue;
      for (int take = 0; take < event.takes; ++take) first.push_back(TakePath(event, take));
    }
  preloadQueue.insert(preloadQueue.begin(), first.begin(), first.end());

  for (const AudioEvent& event : design->events)
    if (HasSeveralSongs(event) && !event.IsPlaylist()) preloadQueue.push_back(nextSongOf(event));
}

// Creates one recording after another, so that the game stays fluent.
void AudioHost::Preload() {
  // Request returns null until the recording is ready.
  if (!preloadQueue.empty() && sounds.Request(preloadQueue.front())) preloadQueue.pop_front();
}

// ---- banks

void AudioHost::LoadBank(const std::string& newBank, const std::string& group) {
  const Ref<AudioGroup> parent = FindPart<AudioGroup>(group);
  if (!parent || newBank.empty()) return;
  UnloadCurrentBank();
  bank = newBank;
  bankGroup = SceneObject::Create(group + "_" + bank, parent->object)->Add<AudioGroup>();
  bankGroup->mixer = mixer.get();
  for (const AudioEvent& event : design->events) {
    if (!event.fromBank) continue;
    const std::string shortName = event.name.substr(event.name.find('/') + 1);  // "Eng/Idle": "Idle"
    const Ref<SceneObject> container = SceneObject::Create(bankGroup->object->name + "_" + shortName, bankGroup->object);
    container->Add<AudioContainer>()->length = event.seconds;
    if (!output->IsSilent()) sounds.Request(RecordingPath(event, bank));  // starts creating the recording in the background
  }
}

void AudioHost::UnloadBank(const std::string& name) {
  if (bankGroup && bankGroup->object->name == name) UnloadCurrentBank();
}

void AudioHost::UnloadCurrentBank() {
  if (!bankGroup) return;
  for (auto& [event, channel] : channels)
    if (channel.event->fromBank) channel.Clear();
  sounds.Unload("@" + bank);  // all paths that end with it
  bank.clear();
  bankGroup->object->Destroy();
}

}  // namespace engine
