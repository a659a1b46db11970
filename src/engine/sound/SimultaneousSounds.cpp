#include "engine/sound/SimultaneousSounds.h"
#include <algorithm>
#include <tuple>

namespace engine {

// ---- number

int CountPlays(const AudioChannels& channels) {
  int count = 0;
  ForEachPlay(channels, [&](PlayedSound&) { ++count; });
  return count;
}

// Ends the oldest sound of the least important bus. AudioBus lists the buses by increasing importance. Loops never end, since
// players would miss them.
static void EndLeastImportant(const AudioChannels& channels) {
  const auto importance = [](const PlayedSound& play) { return std::pair(play.Event().bus, -play.Age()); };
  PlayedSound* leastImportant = nullptr;
  ForEachPlay(channels, [&](PlayedSound& play) {
    if (play.Event().loops || !play.IsActive()) return;
    if (!leastImportant || importance(play) < importance(*leastImportant)) leastImportant = &play;
  });
  if (leastImportant) leastImportant->End();
}

void MakeRoomFor(PlayedSounds& plays, const AudioChannels& channels) {
  constexpr int maxPerEmitter = 4;
  constexpr int maxInTotal = 40;
  const auto isActive = [](auto& play) { return play->IsActive(); };
  if (std::ranges::count_if(plays, isActive) >= maxPerEmitter) {
    const auto oldest = std::ranges::find_if(plays, isActive);
    (*oldest)->End();
  }
  if (CountPlays(channels) >= maxInTotal) EndLeastImportant(channels);
}

// ---- volume

// A car that scrapes along a wall reports a hit in every physics step. For a moment after a hit, only harder hits are played.
static void DropWeakerHits(PlayedSounds& plays) {
  constexpr float hitTime = .2f;         // s
  constexpr float minDifference = .05f;  // smallest difference in strength between two hits
  if (plays.empty()) return;
  const AudioEvent& event = plays[0]->Event();  // all plays have the same event
  const bool hasStrength = !event.blendParameter.empty();
  if (!hasStrength || event.loops) return;

  for (size_t i = plays.size(); i-- > 0;) {  // from the latest to the earliest, so that the first of several equal hits remains
    if (!plays[i]->IsNew()) continue;
    const float strength = plays[i]->Strength();
    const auto isSimilarOrHarder = [&](auto& other) {
      return other != plays[i] && other->Age() < hitTime && other->Strength() + minDifference >= strength;
    };
    if (std::ranges::any_of(plays, isSimilarOrHarder)) plays.erase(plays.begin() + long(i));
  }
}

// Makes new sounds softer if other sounds that are as loud have just begun. Distant crashes don't make the player's own crashes
// softer.
static void AttenuateNewSounds(std::vector<PlayedSound*> plays, Vector3 listener) {
  constexpr float overlapTime = 1;  // time in s during which a sound makes later sounds softer
  std::erase_if(plays, [](PlayedSound* play) { return !play->IsActive() || play->Age() >= overlapTime; });
  std::ranges::sort(plays, {}, [](auto* play) { return play->playNumber; });
  for (size_t i = 0; i < plays.size(); ++i) {
    if (!plays[i]->IsNew()) continue;
    float earlierLoudness = 0;  // loudness of the earlier sounds, as a multiple of this sound's own
    for (size_t earlier = 0; earlier < i; ++earlier)
      earlierLoudness += std::min(plays[earlier]->Loudness(listener) / plays[i]->Loudness(listener), 1.f);
    plays[i]->overlapGain = 1 / (1 + earlierLoudness);
  }
}

// Makes loops softer that play at the same time, so that together they are as loud as one.
static void ShareVolume(const std::vector<PlayedSound*>& plays) {
  const auto activeCount = std::ranges::count_if(plays, &PlayedSound::IsActive);
  for (PlayedSound* play : plays) play->overlapGain = 1 / std::max(float(activeCount), 1.f);
}

void AttenuateOverlapping(AudioChannel& channel, Vector3 listener) {
  std::vector<PlayedSound*> plays;
  for (auto& [source, emitter] : channel.emitters) {
    DropWeakerHits(emitter.plays);
    for (auto& play : emitter.plays) plays.push_back(play.get());
  }
  const AudioEvent& event = *channel.event;
  const bool isShortWorldSound = event.bus == AudioBus::World && !event.loops;   // such as an explosion
  const bool isInterfaceLoop = event.bus == AudioBus::Interface && event.loops;  // such as a warning
  if (isShortWorldSound) AttenuateNewSounds(std::move(plays), listener);
  if (isInterfaceLoop) ShareVolume(plays);
}

// ---- engines

Shared<Gearbox> FindOrMakeGearbox(const AudioChannels& channels, Ref<SceneObject> car) {
  for (auto& [name, channel] : channels) {
    const auto found = channel.emitters.find(car);
    if (found == channel.emitters.end()) continue;
    for (auto& play : found->second.plays)
      if (play->gearbox) return play->gearbox;
  }
  return MakeShared<Gearbox>();
}

// After an engine loop was stopped, its revolutions fall until it is silent. Returns true if this isn't necessary, since the sound
// that is heard now replaces the stopped loop.
static bool Replaces(const PlayedSound& heard, const PlayedSound& stopped) {
  // While a loop is heard, the engine is still running. A short sound only takes the place if it began after the stop. Otherwise,
  // the stopped loop runs down after the short sound.
  const bool beganAfterStop = heard.playNumber > stopped.latestPlayWhenStopped;
  return heard.Event().loops || beganAfterStop;
}

void SelectEngineSounds(const AudioChannels& channels) {
  // The sound with the highest rank is heard. Sounds of a running engine rank above sounds of an engine that runs down, and newer
  // sounds above older sounds.
  const auto rank = [](const PlayedSound& play) { return std::tuple(play.IsEngineOn(), play.MustRunDown(), play.playNumber); };
  std::unordered_map<const Gearbox*, const PlayedSound*> heardSounds;
  ForEachPlay(channels, [&](PlayedSound& play) {
    if (!play.gearbox) return;
    const PlayedSound*& heard = heardSounds[play.gearbox.get()];
    if (!heard || rank(play) > rank(*heard)) heard = &play;
  });

  ForEachPlay(channels, [&](PlayedSound& play) {
    if (!play.gearbox) return;
    const PlayedSound& heard = *heardSounds[play.gearbox.get()];
    play.isDrownedOut = &play != &heard;
    const bool isStopped = !play.IsActive();
    if (play.isDrownedOut && isStopped && Replaces(heard, play)) play.isReplaced = true;
  });
}

}  // namespace engine
