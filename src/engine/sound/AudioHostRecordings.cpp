// The part of AudioHost that chooses recordings and loads them. A take is one of several recordings of an event; those of music are
// songs. A bank has the recordings of a car's engine.
#include "engine/core/Frame.h"
#include "engine/sound/AudioHost.h"

namespace engine {

static std::string RecordingPath(const AudioEvent& event, const std::string& variant) {
  return "Sounds/" + event.name + "@" + variant;
}
// take: may exceed the number of takes, which then repeat
static std::string TakePath(const AudioEvent& event, int take) { return RecordingPath(event, std::to_string(take % event.takes)); }

// ---- takes

// Each time that the game starts, events begin with another take. Only the music of the menu (the playlist) always begins with the
// same song, which is created first: see QueuePreloads.
void AudioHost::ShuffleTakes() {
  // Tests and scripted runs always get the same takes.
  if (Clock::isRealTime) random.Seed(int32_t(Clock::UtcTicks() / Clock::TicksPerSecond));
  for (auto& [name, channel] : channels) {
    const bool isMenuSong = channel.event->IsPlaylist();
    if (!isMenuSong) channel.nextTake = random.Range(0, channel.event->takes);
  }
}

std::string AudioHost::ChooseRecording(Channel& channel, const AudioControls& controls) {
  const AudioEvent& event = *channel.event;
  if (event.dependsOnPlace) return RecordingPath(event, controls.switchValue);  // the switch is the name of the place
  if (event.fromBank) return bank.empty() ? "" : RecordingPath(event, bank);

  const int take = channel.nextTake;
  if (event.takes == 1) return TakePath(event, take);
  if (event.bus == AudioBus::Music) {
    channel.nextTake = take + 1;  // plays all songs in turn, so that they repeat as late as possible
    KeepOnlyNeededSongs(channel, take);
  } else channel.nextTake = take + random.Range(1, event.takes);  // a random take, but never the same one twice in a row
  return TakePath(event, take);
}

// A song takes some 15 MB. So the previous one is freed once it is over, and only the next one is created in advance.
void AudioHost::KeepOnlyNeededSongs(const Channel& channel, int currentTake) {
  const AudioEvent& event = *channel.event;
  preloadQueue.push_back(TakePath(event, currentTake + 1));
  const bool isPreviousOver = std::ranges::all_of(channel.emitters, [](auto& entry) { return entry.second.plays.empty(); });
  const bool isPreviousAlsoNext = event.takes == 2;        // true if there are only two songs
  const int previousTake = currentTake + event.takes - 1;  // TakePath repeats the takes
  if (isPreviousOver && !isPreviousAlsoNext) sounds.Unload(TakePath(event, previousTake));
}

// ---- creation in advance

// Queues sounds to create in the background, so that the first click and the first crash are heard without delay.
void AudioHost::QueuePreloads() {
  // Each sound is added at the front of the queue, so the sounds of the last bus in this list are created first.
  for (AudioBus bus : {AudioBus::Road, AudioBus::World, AudioBus::Interface})
    for (const AudioEvent& event : design->events) {
      if (event.bus != bus) continue;
      for (int take = 0; take < event.takes; ++take) preloadQueue.push_front(TakePath(event, take));
    }

  for (const AudioEvent& event : design->events) {
    if (event.bus != AudioBus::Music || event.takes == 1) continue;
    const std::string nextSong = TakePath(event, channels[event.name].nextTake);
    const bool isMenuSong = event.IsPlaylist();
    if (isMenuSong) preloadQueue.push_front(nextSong);
    else preloadQueue.push_back(nextSong);  // songs of races are needed later
  }
}

// Creates one recording after another, so that the game stays fluent.
void AudioHost::Preload() {
  // Request returns null until the recording is ready.
  if (!preloadQueue.empty() && sounds.Request(preloadQueue.front())) preloadQueue.pop_front();
}

// ---- banks

void AudioHost::LoadBank(const std::string& newBank, const std::string& group) {
  Ref<AudioGroup> parent = FindPart<AudioGroup>(group);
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
    if (!output->IsSilent()) sounds.Request(RecordingPath(event, bank));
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
