#include "engine/sound/PlayedSound.h"
#include "engine/core/Frame.h"
#include "engine/core/Transform.h"

namespace engine {

static constexpr float MaxDelay = .4f;     // s; a short sound that isn't ready by then is skipped
static constexpr float DuckedAfter = .6f;  // s after which a crash becomes softer for the next one

float AudioControls::Value(std::string_view parameter) const {
  auto found = parameters.find(parameter);
  return found == parameters.end() ? .5f : Clamp01(found->second);
}

void PlayedSound::Resume() {
  isPaused = isEnding = isReplaced = false;
  for (auto& voice : voices)
    if (voice) voice->Start();
}

void PlayedSound::LeaveDevice() {
  isOver |= sound && !event.loops;
  sound = nullptr;
  voices.clear();
  before = nullptr;
  motor = nullptr;
  fade = event.loops ? 0 : 1;
}

// Fades in and out over some frames: a wave that is cut off clicks.
void PlayedSound::Advance(const Stage& stage, float seconds) {
  if (isOver) return;  // its device was lost
  const bool isLeaving = isPaused || isEnding;
  if (isLeaving && (!sound || fade == 0)) {  // inaudible
    isOver = isEnding;
    for (auto& voice : voices)
      if (voice) voice->Pause();
    return;
  }
  age += seconds;
  if (stage.output.IsSilent()) {  // there are no recordings: it ends after its usual length
    isOver = !event.loops && age > event.seconds;
    return;
  }
  const float leaving = hasVanished ? FadeIn : motor && isEnding ? RunDown : event.fade;  // s
  presence = Clamp01(presence + (isDrownedOut ? -seconds : seconds) / GiveWay);
  if (!sound) Begin(stage);
  else if (!isLeaving) fade = Clamp01(fade + seconds / FadeIn);
  else if (!isEnding || presence > 0) fade = Clamp01(fade - seconds / leaving);
  else if (!WillFollow()) fade = 0;
  if (!sound || isOver) return;
  if (motor) TurnEngine(stage, seconds);
  else {
    const AudioVoice::Hearing heard = Hear(stage);
    FollowCue(stage, heard, seconds);
    HearLayers(stage, heard);
  }
  if (gears && !motor && !isDrownedOut && age > GiveWay) *gears = {};  // the next sound starts in the gear for its speed
  isOver = !event.loops && std::ranges::all_of(voices, [](auto& voice) { return !voice || voice->IsDone(); });
}

void PlayedSound::Begin(const Stage& stage) {
  sound = stage.bank.Find(path);
  isOver = sound ? sound->layers.empty() : !event.loops && age > MaxDelay;
  if (!sound || isOver) return;
  if (event.rounds > 0) age = 0;  // its repetitions count from here
  voices.resize(sound->layers.size());
  if (!sound->IsEngine()) return;
  motor = std::make_unique<EngineVoice>(sound->layers);
  voices.resize(1);
  voices[0] = std::make_unique<AudioVoice>(stage.output, nullptr);
}

float PlayedSound::Left() const {
  return event.rounds > 0 && sound ? float(event.rounds) * sound->clips[0]->seconds - age : Infinity;
}

AudioVoice::Hearing PlayedSound::Hear(const Stage& stage) {
  const AudioMixer& mixer = stage.mixer;
  AudioVoice::Hearing heard{mixer.Gain(event.bus) * controls.volume * share * fade, pitch, mixer.Brightness(event.bus)};
  heard.gain *= presence * Clamp01(Left() / FadeAway);
  for (const AudioEvent::Control& control : event.controls) {
    const float value = InverseLerp(control.over[0], control.over[1], controls.Value(control.parameter));
    heard.gain *= Lerp(control.gain[0], control.gain[1], value);
    heard.pitch *= Lerp(control.pitch[0], control.pitch[1], value);
  }
  // Slight variations hide the repetition.
  if (event.bus == AudioBus::Road && event.loops) heard.pitch *= 1 + .03f * std::sin(age * .9f) * std::sin(age * .37f);
  if (event.bus == AudioBus::Road || event.bus == AudioBus::Engine) heard.pitch *= mixer.Pace();
  // The device doesn't make stereo sounds, such as wind, softer with distance.
  if (event.bus == AudioBus::Road && sound->layers[0].channels == 2) heard.gain *= Nearness(stage.ears);
  if (event.weight > 0 && age > DuckedAfter) heard.gain *= mixer.DuckedGain();
  heard.gain = Clamp01(heard.gain);
  heard.hasRoom = event.bus <= AudioBus::Engine;
  if (on) place = on->Transform()->Position();
  heard.isPlaced = isPlaced;
  heard.position = place;
  heard.near = event.near;
  return heard;
}

// Volume of a layer for the current road surface, or for the parameter that blends the layers.
float PlayedSound::ShareOf(size_t layer) const {
  const std::vector<Recording>& layers = sound->layers;
  const Recording& own = layers[layer];
  if (!own.surface.empty() && own.surface != (controls.surface.empty() ? layers[0].surface : controls.surface)) return 0;
  if (event.blend.empty()) return 1;
  const auto first = std::ranges::find(layers, own.surface, &Recording::surface);  // layers of the same surface are adjacent
  const auto count = std::ranges::count(layers, own.surface, &Recording::surface);
  const auto [low, high, part] = FindLayers({first, size_t(count)}, controls.Value(event.blend));
  return &own == low ? std::sqrt(1 - part) : &own == high ? std::sqrt(part) : 0;
}

float PlayedSound::Nearness(Vector3 ears) const {
  const float distance = isPlaced ? Magnitude((on ? on->Transform()->Position() : place) - ears) : 0;
  return event.near / std::max(distance, event.near);
}
float PlayedSound::Loudness(Vector3 ears) const { return std::max(Strength() * controls.volume, .01f) * Nearness(ears); }

// Loops follow their controls; the layers of other sounds are selected when they begin.
void PlayedSound::HearLayers(const Stage& stage, AudioVoice::Hearing heard) {
  const bool begins = std::ranges::none_of(voices, [](auto& voice) { return bool(voice); });
  const float gain = heard.gain;
  shares.resize(voices.size());
  for (size_t i = 0; i < voices.size(); ++i) {
    if (begins || event.loops) shares[i] = ShareOf(i);
    const bool isNew = !voices[i] && shares[i] > 0;
    if (isNew) voices[i] = std::make_unique<AudioVoice>(stage.output, sound->clips[i].get());
    if (!voices[i]) continue;
    heard.gain = gain * shares[i];
    voices[i]->Set(heard);
    if (isNew) voices[i]->Start();
  }
}

// Music with a cue repeats its introduction until then. The next part begins on a beat, which hides the change.
void PlayedSound::FollowCue(const Stage& stage, AudioVoice::Hearing heard, float seconds) {
  if (!sound->introduction) return;
  const float cue = controls.Value("cue");
  if (!voices[0] || isWaiting != (cue == 0)) {
    isWaiting = cue == 0;
    sinceChange = 0;
    const AudioClip* clip = isWaiting ? sound->introduction.get() : sound->clips[0].get();
    before = std::exchange(voices[0], std::make_unique<AudioVoice>(stage.output, clip, cue == 1 ? sound->layers[0].cue : 0));
    voices[0]->Set(heard);
    voices[0]->Start();
  }
  if (!before) return;
  heard.gain *= Clamp01(1 - (sinceChange += seconds) / FadeIn);
  before->Set(heard);
  if (heard.gain <= 0) before = nullptr;
}

// Computed in each frame, slightly ahead of what is heard: enough for a frame as long as recent ones, and for what the device takes
// at once, but no more, or the engine would react late.
void PlayedSound::TurnEngine(const Stage& stage, float seconds) {
  constexpr float maxFrame = .16f, decay = .1f;  // s; s per second
  const auto valueOr = [&](const char* name, float otherwise) {
    return controls.parameters.contains(name) ? controls.Value(name) : otherwise;
  };
  const float passed = seconds * std::max(Clock::scale, .2f);  // revolutions rise slowly in slow motion
  if (isEnding && !isDrownedOut) gears->Coast(passed);
  else if (!isDrownedOut && event.effort == 0) gears->Rev(valueOr("Speed", event.speed), seconds);
  else if (!isDrownedOut) gears->Turn(valueOr("Pace", event.speed), valueOr("SlipAngle", 0), passed, event.effort);
  const auto [revolutions, load, changes] = gears->Now();
  if (changes && !isDrownedOut) motor->Change();
  voices[0]->Set(Hear(stage));
  slowest = std::min(std::max(seconds, slowest - seconds * decay), maxFrame);
  const int ahead = voices[0]->SamplesAhead();
  const int missing = int(std::max(.05f, slowest * 1.5f + stage.output.Burst()) * Recording::Rate) - ahead;
  if (missing <= 0) return;
  if (ahead <= 0) motor->BeginSoftly();
  std::vector<int16_t> samples(size_t(missing), 0);
  motor->Fill(samples, revolutions, load);
  voices[0]->Feed(samples);
}

}  // namespace engine
