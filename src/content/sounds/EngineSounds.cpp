// The sounds of engines: how each event of the game drives them. EngineTypes.cpp describes the engines, and Motor simulates them.
#include "content/sounds/Motor.h"
#include "content/sounds/Recipes.h"

namespace content::sounds {

namespace {

// ---- what the engines do in each event. revs: 0 idling, 1 top speed; throttle: 0 closed, 1 open; loudness: dB

// A loop at constant speed.
struct SteadyLoop {
  float blendValue;  // see Layer
  float revs, throttle;
  float seconds;
  float sway = 0;  // fraction by which the revolutions vary
  float loudness;
};

// A sound of loops, one for each speed. Several events can use it.
struct SteadySound {
  std::vector<std::string_view> events;
  std::vector<SteadyLoop> loops;
  bool hasGearChange = false;
  bool hasFlames = false;  // adds the roar of a boost
};

// clang-format off
const SteadySound steadySounds[] = {
    {.events = {"Idle", "RevDown"},  // idling, and revolutions that fall with the throttle nearly closed
     .loops = {{.blendValue = 0.00f, .revs = 0.00f, .throttle = 0.25f, .seconds = 2.4f, .sway = 0.012f, .loudness = -30},
               {.blendValue = 0.30f, .revs = 0.30f, .throttle = 0.08f, .seconds = 1.6f, .loudness = -28},
               {.blendValue = 0.65f, .revs = 0.65f, .throttle = 0.06f, .seconds = 1.4f, .loudness = -25.5f},
               {.blendValue = 1.00f, .revs = 0.97f, .throttle = 0.06f, .seconds = 1.2f, .loudness = -24}}},
    {.events = {"RevUp", "RevLimit"},  // the car stands, and the driver plays with the throttle
     .loops = {{.blendValue = 0.00f, .revs = 0.03f, .throttle = 0.60f, .seconds = 1.8f, .loudness = -24},
               {.blendValue = 0.30f, .revs = 0.32f, .throttle = 0.70f, .seconds = 1.6f, .loudness = -20.5f},
               {.blendValue = 0.65f, .revs = 0.66f, .throttle = 0.80f, .seconds = 1.4f, .loudness = -18.5f},
               {.blendValue = 1.00f, .revs = 0.98f, .throttle = 0.90f, .seconds = 1.2f, .loudness = -17.5f}}},
    {.events = {"Accel", "Start"},
     .loops = {{.blendValue = 0.00f, .revs = 0.20f, .throttle = 0.75f, .seconds = 1.6f, .loudness = -22},
               {.blendValue = 0.33f, .revs = 0.46f, .throttle = 0.85f, .seconds = 1.4f, .loudness = -21},
               {.blendValue = 0.66f, .revs = 0.72f, .throttle = 0.92f, .seconds = 1.2f, .loudness = -20.5f},
               {.blendValue = 1.00f, .revs = 0.97f, .throttle = 1.00f, .seconds = 1.2f, .loudness = -20}},
     .hasGearChange = true},
    {.events = {"Boost"},  // revolutions are a little higher than in "Accel" at the same speed
     .loops = {{.blendValue = 0.50f, .revs = 0.58f, .throttle = 1.00f, .seconds = 3.6f, .loudness = -17.5f},
               {.blendValue = 0.75f, .revs = 0.81f, .throttle = 1.00f, .seconds = 3.3f, .loudness = -17},
               {.blendValue = 1.00f, .revs = 1.05f, .throttle = 1.00f, .seconds = 3.0f, .loudness = -16.5f}},
     .hasGearChange = true, .hasFlames = true},
};
// clang-format on

// A moment of a run. Between two moments, the values are interpolated.
struct Moment {
  float time;  // s
  float revs;  // below 0: slower than idling, down to -1, where the engine stands still
  float throttle;
};

// A sound whose speed changes, and which plays once.
struct Run {
  std::string_view event;
  float loudness;
  std::vector<Moment> moments;
};

// clang-format off
const Run runs[] = {
    // event, loudness, and moments: time, revs, throttle
    {"Rev",     -22, {{0, 0.04f, 0.2f}, {0.08f, 0.05f, 1}, {0.42f, 0.55f, 0.9f}, {0.52f, 0.56f, 0}, {1.4f, 0.03f, 0}}},
    {"RevHigh", -21, {{0, 0.10f, 0.3f}, {0.08f, 0.12f, 1}, {0.55f, 0.90f, 1}, {0.66f, 0.90f, 0}, {1.8f, 0.06f, 0}}},
    {"Ramp",    -21, {{0, 0.70f, 1}, {0.25f, 0.93f, 0.9f}, {0.5f, 0.97f, 0.3f}, {1.6f, 0.72f, 0.1f}}},
    {"Land",    -21, {{0, 0.92f, 0.2f}, {0.07f, 0.60f, 1}, {0.25f, 0.66f, 1}, {1.2f, 0.86f, 0.9f}}},
    {"Skid",    -21, {{0, 0.55f, 0.9f}, {0.2f, 0.80f, 1}, {0.45f, 0.70f, 0.6f}, {0.7f, 0.86f, 1}, {1.0f, 0.76f, 0.7f},
                      {1.6f, 0.70f, 0.4f}}},
    {"Crash",   -23, {{0, 0.80f, 1}, {0.08f, 0.86f, 0.1f}, {0.7f, 0.20f, 0}, {1.2f, -0.2f, 0.2f}, {1.7f, -0.75f, 0}}},
};
// clang-format on

float RpmOf(const EngineType& type, float revs) {
  return revs < 0 ? type.idleRpm * (1 + revs) : type.idleRpm + (type.topRpm - type.idleRpm) * revs;
}

// ---- loops at constant speed

// Records whole cycles of the engine. Revolutions and throttle vary a little, so that the loop never drones.
Layer RecordSteadyLoop(const EngineType& type, const SteadyLoop& loop, Random& random) {
  constexpr size_t minCycles = 4;
  const float targetRpm = RpmOf(type, loop.revs);
  const size_t cycles = std::max(minCycles, size_t(std::lround(loop.seconds * targetRpm / secondsPerCycleAt1Rpm)));
  const double secondsAt1Rpm = cycles * double(secondsPerCycleAt1Rpm);
  const size_t length = size_t(std::lround(secondsAt1Rpm / targetRpm * sampleRate));
  const float rpm = float(secondsAt1Rpm * sampleRate / length);  // differs a little, since the length was rounded to whole samples

  Layer layer{.clip = {.left = Buffer(length), .loops = true}, .blendValue = loop.blendValue, .revolutions = rpm};
  Motor motor(type, /*cyclesPerRound=*/cycles, /*samplesPerRound=*/length, random);
  const auto record = [&] {
    for (size_t i = 0; i < length; ++i) {
      const float progress = float(i) / length;
      const float throttleVariation = Sine(progress) + 0.7f * Sine(progress * 3 + 0.2f);
      layer.clip.left[i] = motor.Next(rpm * (1 + loop.sway * Sine(progress)), loop.throttle * (1 + 0.1f * throttleVariation));
    }
  };
  record();  // will be overwritten; only brings the motor into its state at the loop's end, to avoid an audible seam
  motor.Rewind();
  record();
  return layer;
}

// Adds the roar of a boost's flames.
void AddFlames(Clip& loop, Random& random) {
  const size_t length = loop.left.size();
  Clip roar{.left = Buffer(length), .loops = true};
  for (float& sample : roar.left) sample = random.Signed();

  Filter throat(330, 0.6f);
  Filter jet(1300, 0.5f);
  Filter lowPass(8000, 0.6f);
  ProcessSamples(roar, /*runIn=*/length, [&](StereoSample noise) {
    const float filtered = lowPass.Low(throat.Band(noise.left) * 1.2f + jet.Band(noise.left));
    return StereoSample{filtered, filtered};
  });

  for (size_t i = 0; i < length; ++i) {
    const float progress = float(i) / length;
    // Whole waves, so that the loop has no seam
    const float flutter = 1 + 0.25f * Sine(progress * 31) + 0.2f * Sine(progress * 47);
    loop.left[i] += roar.left[i] * flutter * 0.14f;
  }
}

// Makes the sound of a gear change: the exhaust's bang, and the turbo's blow-off valve. This layer has no revolutions, which
// distinguishes it from the engine's loops.
Layer MakeGearChange(const EngineType& type) {
  SoundBuilder s(type.name, /*take=*/0, {.isStereo = false});
  s.Thump(0, {.from = 190, .to = 90, .seconds = 0.08f, .gain = 0.1f * type.distortion});
  s.NoiseSweep(0, {.seconds = 0.1f, .from = 1200, .to = 340, .gain = 0.4f * type.distortion, .attack = 0.02f, .q = 0.6f});
  s.Crack(0, {.hertz = 1800, .decay = 0.004f, .gain = 0.5f * type.rasp});
  if (type.blowOffVolume > 0) {
    s.NoiseSweep(
        0.02f, {.seconds = 0.42f, .from = 4400, .to = 2100, .gain = type.blowOffVolume * 0.8f, .attack = 0.06f, .q = 0.8f});
    for (int i = 0; i < 8; ++i)  // the valve flutters, ever lower and softer
      s.NoiseSweep(0.05f + 0.036f * i,
          {.seconds = 0.05f,
              .from = 3000 - 130.f * i,
              .to = 2400 - 130.f * i,
              .gain = type.blowOffVolume * (1 - i * 0.11f),
              .attack = 0.2f,
              .q = 1.2f});
  }
  SetLoudness(s.clip, -25 + 4 * type.blowOffVolume);
  return {.clip = std::move(s.clip)};
}

void FinishClip(Clip& clip, float loudness) {
  RemoveRumble(clip);
  SetLoudness(clip, loudness);
}

std::vector<Layer> RecordSteadySound(const EngineType& type, const SteadySound& sound, Random& random) {
  std::vector<Layer> layers;
  for (const SteadyLoop& loop : sound.loops) {
    layers.push_back(RecordSteadyLoop(type, loop, random));
    FinishClip(layers.back().clip, loop.loudness);
  }
  if (sound.hasFlames)
    for (Layer& layer : layers) AddFlames(layer.clip, random);
  if (sound.hasGearChange) layers.push_back(MakeGearChange(type));
  return layers;
}

// ---- runs

Moment Interpolate(const Moment& from, const Moment& to, float time) {
  const float progress = std::clamp((time - from.time) / (to.time - from.time), 0.0f, 1.0f);
  return {.time = time,
      .revs = from.revs + (to.revs - from.revs) * progress * progress * (3 - 2 * progress),  // without jerks
      .throttle = from.throttle + (to.throttle - from.throttle) * progress};
}

Layer RecordRun(const EngineType& type, const Run& run, Random& random) {
  constexpr size_t cyclesPerRound = 41;  // the irregular firings repeat after so many cycles that nobody notices
  Motor motor(type, cyclesPerRound, /*samplesPerRound=*/sampleRate, random);
  const std::vector<Moment>& moments = run.moments;
  Layer layer{.clip = {.left = Buffer(size_t(moments.back().time * sampleRate))}};
  size_t next = 1;
  Moment now{};
  for (size_t i = 0; i < layer.clip.left.size(); ++i) {
    if (i % samplesPerMotorUpdate == 0) {
      const float time = float(i) / sampleRate;
      while (next + 1 < moments.size() && time > moments[next].time) ++next;
      now = Interpolate(moments[next - 1], moments[next], time);
    }
    layer.clip.left[i] = motor.Next(RpmOf(type, now.revs), now.throttle);
  }
  FadeEnds(layer.clip, {.in = 0.004f, .out = 0.05f});
  FinishClip(layer.clip, run.loudness);
  return layer;
}

}  // namespace

std::vector<Layer> MakeEngineSound(std::string_view engineType, std::string_view event) {
  const EngineType* const type = FindEngineType(engineType);
  if (!type) return {};
  Random random(std::string(engineType) + "/" + std::string(event));
  for (const SteadySound& sound : steadySounds)
    if (std::ranges::count(sound.events, event)) return RecordSteadySound(*type, sound, random);
  for (const Run& run : runs)
    if (run.event == event) return {RecordRun(*type, run, random)};
  return {};
}

}  // namespace content::sounds
