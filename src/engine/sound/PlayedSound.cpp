#include "engine/sound/PlayedSound.h"
#include "engine/core/Transform.h"

namespace engine {

// ---- state

void PlayedSound::Resume() {
  state = State::Playing;
  isReplaced = false;
  for (auto& voice : voices)
    if (voice) voice->Start();
}

void PlayedSound::OnDeviceLost() {
  const bool hasBegun = sound != nullptr;
  if (hasBegun && !event.loops) state = State::Over;
  sound = nullptr;
  voices.clear();
  musicPart = nullptr;
  previousVoice = nullptr;
  engineVoice = nullptr;
}

Vector3 PlayedSound::Position() const { return source ? source->Transform()->Position() : lastPosition; }

float PlayedSound::RemainingTime() const {
  if (!event.IsPlaylist() || !sound) return Infinity;
  return float(event.repeatsPerTake) * sound->clips[0]->seconds - age;
}

bool PlayedSound::IsEngineOn() const {
  const bool isEnding = !event.loops && age >= event.seconds - crossfadeTime;
  return IsActive() && !isEnding;
}

bool PlayedSound::MustRunDown() const { return event.loops && state == State::Ending && !isReplaced; }

// ---- each frame

void PlayedSound::Advance(const Context& context, float seconds) {
  if (state == State::Over) return;
  if (IsSourceDestroyed()) End();

  const bool isSilent = !sound || fade == 0;
  if (state != State::Playing && isSilent) {  // ends, or waits for Resume
    if (state == State::Ending) state = State::Over;
    PauseVoices();
    return;
  }

  age += seconds;
  if (context.output.IsSilent()) {  // there are no recordings: it ends after its usual length
    if (!event.loops && age > event.seconds) state = State::Over;
    return;
  }
  presence = Clamp01(presence + (isDrownedOut ? -seconds : seconds) / crossfadeTime);
  if (sound) UpdateFade(seconds);
  else Begin(context);
  if (sound && state != State::Over) UpdateVoices(context, seconds);
}

void PlayedSound::PauseVoices() {
  for (auto& voice : voices)
    if (voice) voice->Pause();
}

void PlayedSound::Begin(const Context& context) {
  constexpr float maxDelay = .4f;  // s; a short sound that isn't ready by then is skipped
  sound = context.sounds.Request(path);
  const bool isMissing = sound && sound->layers.empty();
  const bool isTooLate = !sound && !event.loops && age > maxDelay;
  if (isMissing || isTooLate) state = State::Over;
  if (!sound || isMissing) return;

  fade = event.loops ? 0 : 1;
  if (event.IsPlaylist()) age = 0;  // its repetitions count from here
  if (sound->IsEngine()) {
    engineVoice = std::make_unique<EngineVoice>(sound->layers);
    voices.push_back(std::make_unique<AudioVoice>(context.output));
  } else {
    voices.resize(sound->layers.size());
    layerGains.resize(sound->layers.size());
  }
}

// Fades in or out, since an abrupt start or end would click.
void PlayedSound::UpdateFade(float seconds) {
  if (state == State::Playing) {
    fade = Clamp01(fade + seconds / shortFadeTime);
    return;
  }
  // A stopped engine sound is silent while another sound of the same engine is heard. Afterwards, its revolutions fall audibly,
  // unless the other sound has replaced it.
  const bool isSilencedEngine = state == State::Ending && presence == 0;
  if (!isSilencedEngine) fade = Clamp01(fade - seconds / FadeOutTime());
  else if (!MustRunDown()) fade = 0;
}

// Returns the time in which the sound fades out, in s.
float PlayedSound::FadeOutTime() const {
  constexpr float runDownTime = 2.4f;  // s in which a stopped engine runs down
  if (IsSourceDestroyed()) return shortFadeTime;
  return engineVoice && state == State::Ending ? runDownTime : event.fade;
}

void PlayedSound::UpdateVoices(const Context& context, float seconds) {
  lastPosition = Position();
  if (engineVoice) UpdateEngine(context, seconds);
  else if (sound->introduction) UpdateMusic(context, seconds);
  else UpdateLayers(context);

  // Some sounds of an engine are plain recordings, such as that of a landing, and don't use the gearbox. It is reset after them, so
  // that the next sound selects a gear that fits the speed.
  const bool replacesEngine = gearbox && !engineVoice && !isDrownedOut && age > crossfadeTime;
  if (replacesEngine) *gearbox = {};

  const bool areVoicesDone = std::ranges::all_of(voices, [](auto& voice) { return !voice || voice->IsDone(); });
  if (!event.loops && areVoicesDone) state = State::Over;
}

}  // namespace engine
