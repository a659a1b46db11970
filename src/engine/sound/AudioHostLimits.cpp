// The part of AudioHost that limits sounds that play at the same time: their number, their volume, and the engine sounds of a car.
#include "engine/sound/AudioHost.h"

namespace engine {

static bool IsActivePlay(const std::unique_ptr<PlayedSound>& play) { return play->IsActive(); }

// ---- number

void AudioHost::MakeRoomFor(PlayedSounds& plays) {
  constexpr int maxPerEmitter = 4;  // an emitter is one event on one object
  constexpr int maxSounds = 40;
  if (std::ranges::count_if(plays, IsActivePlay) >= maxPerEmitter) {
    const auto oldest = std::ranges::find_if(plays, IsActivePlay);
    (*oldest)->End();
  }
  if (SoundCount() < maxSounds) return;

  // Ends the least important sound: the oldest sound of the first bus in AudioBus that has any. Loops never end, since they would
  // be missed.
  const auto importance = [](const PlayedSound& play) { return std::pair(play.Event().bus, -play.Age()); };
  PlayedSound* leastImportant = nullptr;
  ForEachPlay([&](PlayedSound& play) {
    if (play.Event().loops || !play.IsActive()) return;
    if (!leastImportant || importance(play) < importance(*leastImportant)) leastImportant = &play;
  });
  if (leastImportant) leastImportant->End();
}

// ---- volume

// A car that scrapes along a wall reports a hit in every physics step. For a moment after a hit, only harder ones are played.
static void DropWeakerHits(PlayedSounds& plays) {
  constexpr float hitTime = .2f;         // s
  constexpr float minDifference = .05f;  // smallest difference in strength between two hits
  if (plays.empty()) return;
  const AudioEvent& event = plays[0]->Event();  // all plays have the same event
  const bool hasStrength = !event.blendParameter.empty();
  if (!hasStrength || event.loops) return;
  for (size_t i = plays.size(); i-- > 0;) {  // backwards, since it erases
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
  constexpr float overlapTime = 1;  // time in s during which a sound makes the next ones softer
  std::erase_if(plays, [](PlayedSound* play) { return !play->IsActive() || play->Age() >= overlapTime; });
  std::ranges::sort(plays, {}, [](auto* play) { return play->playNumber; });
  for (size_t i = 0; i < plays.size(); ++i) {
    if (!plays[i]->IsNew()) continue;
    float otherLoudness = 0;  // loudness of the other sounds, as a multiple of this sound's own
    for (size_t j = 0; j < i; ++j) otherLoudness += std::min(plays[j]->Loudness(listener) / plays[i]->Loudness(listener), 1.f);
    plays[i]->overlapGain = 1 / (1 + otherLoudness);
  }
}

// Makes loops softer that play at the same time, so that together they are as loud as one.
static void ShareVolume(const std::vector<PlayedSound*>& plays) {
  const auto activeCount = std::ranges::count_if(plays, &PlayedSound::IsActive);
  for (PlayedSound* play : plays) play->overlapGain = 1 / std::max(float(activeCount), 1.f);
}

// Drops weaker hits. Then makes sounds of the same event softer that play at the same time: explosions and other short sounds of
// the world, and loops of the interface, such as warnings.
void AudioHost::AttenuateOverlapping(Channel& channel) {
  std::vector<PlayedSound*> plays;
  for (auto& [source, emitter] : channel.emitters) {
    DropWeakerHits(emitter.plays);
    for (auto& play : emitter.plays) plays.push_back(play.get());
  }
  const AudioEvent& event = *channel.event;
  if (event.bus == AudioBus::World && !event.loops) AttenuateNewSounds(std::move(plays), listenerPosition);
  else if (event.bus == AudioBus::Interface && event.loops) ShareVolume(plays);
}

// ---- engines

// All engine sounds of a car share a gearbox, so that each sound continues with the gear and engine speed of the previous sound.
Shared<Gearbox> AudioHost::FindOrMakeGearbox(Ref<SceneObject> car) {
  for (auto& [name, channel] : channels)
    if (auto found = channel.emitters.find(car); found != channel.emitters.end())
      for (auto& play : found->second.plays)
        if (play->gearbox) return play->gearbox;
  return MakeShared<Gearbox>();
}

// A car has a single engine: of its sounds, only the latest is heard, and the others are silent until it ends. A loop that was
// stopped meanwhile runs down afterwards.
void AudioHost::SelectEngineSounds() {
  // The sound with the highest rank is heard. Sounds of a running engine rank above sounds of an engine that runs down, and newer
  // sounds above older sounds.
  const auto rank = [](const PlayedSound& play) { return std::tuple(play.IsEngineOn(), play.MustRunDown(), play.playNumber); };
  std::unordered_map<const Gearbox*, const PlayedSound*> heardSounds;
  ForEachPlay([&](PlayedSound& play) {
    if (!play.gearbox) return;
    const PlayedSound*& heard = heardSounds[play.gearbox.get()];
    if (!heard || rank(play) > rank(*heard)) heard = &play;
  });
  ForEachPlay([&](PlayedSound& play) {
    if (!play.gearbox) return;
    const PlayedSound& heard = *heardSounds[play.gearbox.get()];
    play.isDrownedOut = &play != &heard;
    if (!play.isDrownedOut || play.IsActive()) return;
    // This sound was stopped, and another sound of the engine is heard. If the heard sound is a loop, the engine is still running,
    // so the stopped sound needn't run down. A short sound only replaces the stopped sound if it began after the stop. Otherwise,
    // the stopped sound runs down after the short sound.
    const bool beganLater = heard.playNumber > play.latestPlayWhenStopped;
    if (heard.Event().loops || beganLater) play.isReplaced = true;
  });
}

}  // namespace engine
