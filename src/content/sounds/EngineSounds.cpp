// The sounds of engines: the types of engines, and how each event of the game drives them. Motor.cpp simulates the engines.
#include "content/sounds/Motor.h"
#include "content/sounds/Recipes.h"

namespace content::sounds {

namespace {

// The columns are the fields of EngineType, which Motor.h explains.
// clang-format off
constexpr std::array engineTypes{
    //         name              firing          idle  top   pipe   2nd   cyl.  fire  dist. muff. rasp  gas    intake Hz   whine order  clatter blow-off
    EngineType{"MuscleOld",      "LRRLRLLR",     640,  5600, 2.30f, .75f, .30f, .24f, 2.6f, 2600, .35f, .30f,  .50f,  230, .00f,  0,     .10f, .00f},
    EngineType{"MuscleNew",      "LRRLRLLR",     720,  6600, 1.90f, .70f, .20f, .17f, 2.2f, 3000, .40f, .28f,  .45f,  290, .05f,  13.3f, .05f, .00f},
    EngineType{"V6",             "LRLRLR",       760,  6800, 1.60f, .00f, .16f, .13f, 1.6f, 3000, .50f, .24f,  .45f,  330, .00f,  0,     .05f, .00f},
    EngineType{"V8",             "LRRLRLLR",     760,  7400, 1.50f, .65f, .13f, .12f, 1.9f, 3600, .55f, .26f,  .40f,  350, .00f,  0,     .04f, .00f},
    EngineType{"V10",            "LRLRLRLRLR",   900,  8600, 1.24f, .65f, .13f, .09f, 1.8f, 4200, .70f, .24f,  .45f,  420, .00f,  0,     .03f, .00f},
    EngineType{"V12",            "LRLRLRLRLRLR", 900,  8900, 1.00f, .65f, .10f, .08f, 1.7f, 4300, .70f, .28f,  .40f,  470, .00f,  0,     .02f, .00f},
    EngineType{"Import",         "LLLL",         820,  7600, 1.50f, .00f, .10f, .12f, 1.5f, 3000, .60f, .26f,  .70f,  390, .00f,  0,     .07f, .00f},
    EngineType{"ImportTuned",    "LLLL",         950,  8300, 1.20f, .00f, .12f, .16f, 2.5f, 3800, .75f, .42f,  .60f,  450, .035f, 21.7f, .06f, .80f},
    EngineType{"ImportTunedAlt", "LLRR",         850,  7700, 1.70f, .00f, .30f, .18f, 2.2f, 3000, .80f, .36f,  .50f,  310, .035f, 19.1f, .06f, .60f},
    EngineType{"HyperCar",       "LRLRLRLR",     1050, 9200, 0.84f, .65f, .09f, .07f, 2.2f, 4600, .75f, .34f,  .40f,  520, .07f,  15.1f, .02f, .35f},
    EngineType{"Truck",          "LLLLLL",       560,  2600, 3.20f, .00f, .14f, .16f, 2.4f, 1900, .35f, .42f,  .35f,  150, .035f, 38.0f, .26f, .50f},
};
// clang-format on

// ---- what the engines do in each event

// A moment of a driven run; values are interpolated between moments.
struct Moment {
  float time;      // seconds
  float revs;      // 0: idling, 1: top speed; below 0: slower than idling, down to -1, where it stands still
  float throttle;  // 0 closed, 1 open
};

// A loop at constant speed.
struct SteadyLoop {
  float blendValue;      // see Layer
  float revs, throttle;  // see Moment
  float seconds;
  float sway = 0;  // fraction by which the revolutions vary
  float loudness;  // dB
};

// A sound of loops, one for each speed. Several events can use it.
struct SteadySound {
  std::initializer_list<std::string_view> events;
  std::vector<SteadyLoop> loops;
};

// A sound whose speed changes.
struct Run {
  std::string_view event;
  float loudness;  // dB
  std::vector<Moment> moments;
};

// clang-format off
const SteadySound steadySounds[] = {
    {{"Idle", "RevDown"},  // idling, and revolutions that fall with the throttle nearly closed
     {{.blendValue = 0.00f, .revs = 0.00f, .throttle = 0.25f, .seconds = 2.4f, .sway = 0.012f, .loudness = -30},
      {.blendValue = 0.30f, .revs = 0.30f, .throttle = 0.08f, .seconds = 1.6f, .loudness = -28},
      {.blendValue = 0.65f, .revs = 0.65f, .throttle = 0.06f, .seconds = 1.4f, .loudness = -25.5f},
      {.blendValue = 1.00f, .revs = 0.97f, .throttle = 0.06f, .seconds = 1.2f, .loudness = -24}}},
    {{"RevUp", "RevLimit"},  // the car stands, and the driver plays with the throttle
     {{.blendValue = 0.00f, .revs = 0.03f, .throttle = 0.60f, .seconds = 1.8f, .loudness = -24},
      {.blendValue = 0.30f, .revs = 0.32f, .throttle = 0.70f, .seconds = 1.6f, .loudness = -20.5f},
      {.blendValue = 0.65f, .revs = 0.66f, .throttle = 0.80f, .seconds = 1.4f, .loudness = -18.5f},
      {.blendValue = 1.00f, .revs = 0.98f, .throttle = 0.90f, .seconds = 1.2f, .loudness = -17.5f}}},
    {{"Accel", "Start"},
     {{.blendValue = 0.00f, .revs = 0.20f, .throttle = 0.75f, .seconds = 1.6f, .loudness = -22},
      {.blendValue = 0.33f, .revs = 0.46f, .throttle = 0.85f, .seconds = 1.4f, .loudness = -21},
      {.blendValue = 0.66f, .revs = 0.72f, .throttle = 0.92f, .seconds = 1.2f, .loudness = -20.5f},
      {.blendValue = 1.00f, .revs = 0.97f, .throttle = 1.00f, .seconds = 1.2f, .loudness = -20}}},
    {{"Boost"},  // revolutions are a little higher than in "Accel" at the same speed
     {{.blendValue = 0.50f, .revs = 0.58f, .throttle = 1.00f, .seconds = 3.6f, .loudness = -17.5f},
      {.blendValue = 0.75f, .revs = 0.81f, .throttle = 1.00f, .seconds = 3.3f, .loudness = -17},
      {.blendValue = 1.00f, .revs = 1.05f, .throttle = 1.00f, .seconds = 3.0f, .loudness = -16.5f}}},
};

const Run runs[] = {  // event, loudness, and moments: time, revs, throttle
    {"Rev", -22, {{0, 0.04f, 0.2f}, {0.08f, 0.05f, 1}, {0.42f, 0.55f, 0.9f}, {0.52f, 0.56f, 0}, {1.4f, 0.03f, 0}}},
    {"RevHigh", -21, {{0, 0.10f, 0.3f}, {0.08f, 0.12f, 1}, {0.55f, 0.90f, 1}, {0.66f, 0.90f, 0}, {1.8f, 0.06f, 0}}},
    {"Ramp", -21, {{0, 0.70f, 1}, {0.25f, 0.93f, 0.9f}, {0.5f, 0.97f, 0.3f}, {1.6f, 0.72f, 0.1f}}},
    {"Land", -21, {{0, 0.92f, 0.2f}, {0.07f, 0.60f, 1}, {0.25f, 0.66f, 1}, {1.2f, 0.86f, 0.9f}}},
    {"Skid", -21, {{0, 0.55f, 0.9f}, {0.2f, 0.80f, 1}, {0.45f, 0.70f, 0.6f}, {0.7f, 0.86f, 1}, {1.0f, 0.76f, 0.7f}, {1.6f, 0.70f, 0.4f}}},
    {"Crash", -23, {{0, 0.80f, 1}, {0.08f, 0.86f, 0.1f}, {0.7f, 0.20f, 0}, {1.2f, -0.2f, 0.2f}, {1.7f, -0.75f, 0}}},
};
// clang-format on

// ---- recordings

float RpmOf(const EngineType& type, float revs) {
  return revs < 0 ? type.idleRpm * (1 + revs) : type.idleRpm + (type.topRpm - type.idleRpm) * revs;
}

// Records whole cycles of the engine, of two turns each. Revolutions and throttle vary a little, so that the loop never drones.
Layer RecordSteady(const EngineType& type, const SteadyLoop& loop, Random& random) {
  const float targetRpm = RpmOf(type, loop.revs);
  constexpr int cycleSeconds = 120;  // duration of a cycle at one revolution per minute
  const size_t cycles = std::max<size_t>(4, size_t(std::lround(loop.seconds * targetRpm / cycleSeconds)));
  const size_t length = size_t(std::lround(cycles * double(cycleSeconds) / targetRpm * sampleRate));
  // Engine speed after the loop's length was rounded to whole samples
  const float rpm = float(cycles * double(cycleSeconds) * sampleRate / length);
  Motor motor(type, /*firingsPerRound=*/cycles * type.firing.size(), /*noiseCount=*/length, random);
  Layer layer{.blendValue = loop.blendValue, .revolutions = rpm};
  layer.clip.loops = true;
  layer.clip.left.resize(length);
  // Calculates the loop twice and keeps the second result. The first round brings the motor into its state at the end of the loop,
  // so that the end and the beginning fit together.
  for (int round = 0; round < 2; ++round) {
    for (size_t i = 0; i < length; ++i) {
      const float progress = float(i) / length;
      const float throttleVariation = Sine(progress) + 0.7f * Sine(progress * 3 + 0.2f);
      layer.clip.left[i] = motor.Step(rpm * (1 + loop.sway * Sine(progress)), loop.throttle * (1 + 0.1f * throttleVariation));
    }
    motor.Rewind();
  }
  return layer;
}

Moment Interpolate(const Moment& from, const Moment& to, float time) {
  const float progress = std::clamp((time - from.time) / (to.time - from.time), 0.0f, 1.0f);
  return {.time = time,
      .revs = from.revs + (to.revs - from.revs) * progress * progress * (3 - 2 * progress),  // without jerks
      .throttle = from.throttle + (to.throttle - from.throttle) * progress};
}

Layer RecordRun(const EngineType& type, const std::vector<Moment>& moments, Random& random) {
  constexpr size_t cyclesToRepeat = 41;  // number of cycles after which the irregular firings repeat; too many to be noticed
  constexpr size_t samplesBetweenUpdates = 16;
  Motor motor(type, /*firingsPerRound=*/type.firing.size() * cyclesToRepeat, /*noiseCount=*/sampleRate, random);
  Layer layer;
  layer.clip.left.resize(size_t(moments.back().time * sampleRate));
  size_t next = 1;
  float rpm = 0, throttle = 0;
  for (size_t i = 0; i < layer.clip.left.size(); ++i) {
    if (i % samplesBetweenUpdates == 0) {
      const float time = float(i) / sampleRate;
      while (next + 1 < moments.size() && time > moments[next].time) ++next;
      const Moment now = Interpolate(moments[next - 1], moments[next], time);
      rpm = RpmOf(type, now.revs);
      throttle = now.throttle;
    }
    layer.clip.left[i] = motor.Step(rpm, throttle);
  }
  FadeEnds(layer.clip, 0.004f, 0.05f);
  return layer;
}

// Adds the roar of a boost's flames.
void AddRoar(Clip& loop, Random& random) {
  Buffer noise(loop.left.size());
  for (float& sample : noise) sample = random.Signed();
  Filter throat(330, 0.6f), jet(1300, 0.5f), lowPass(8000, 0.6f);
  for (int round = 0; round < 2; ++round)  // only the second round counts, as in RecordSteady
    for (size_t i = 0; i < noise.size(); ++i) {
      const float flutter = 1 + 0.25f * Sine(float(i) / noise.size() * 31) + 0.2f * Sine(float(i) / noise.size() * 47);
      const float roar = lowPass.Low(throat.Band(noise[i]) * 1.2f + jet.Band(noise[i])) * flutter;
      if (round == 1) loop.left[i] += roar * 0.14f;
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
  Level(s.clip, -25 + 4 * type.blowOffVolume);
  return {.clip = std::move(s.clip)};
}

}  // namespace

std::vector<Layer> MakeEngineSound(std::string_view engineType, std::string_view event) {
  const auto type = std::ranges::find(engineTypes, engineType, &EngineType::name);
  if (type == std::end(engineTypes)) return {};
  Random random(std::string(engineType) + "/" + std::string(event));
  std::vector<Layer> layers;
  const auto add = [&](Layer layer, float loudness) {  // dB
    RemoveRumble(layer.clip);
    Level(layer.clip, loudness);
    layers.push_back(std::move(layer));
  };
  for (const SteadySound& sound : steadySounds)
    if (std::ranges::count(sound.events, event))
      for (const SteadyLoop& loop : sound.loops) add(RecordSteady(*type, loop, random), loop.loudness);
  for (const Run& run : runs)
    if (run.event == event) add(RecordRun(*type, run.moments, random), run.loudness);
  if (event == "Boost")
    for (Layer& layer : layers) AddRoar(layer.clip, random);
  if (event == "Boost" || event == "Accel" || event == "Start") layers.push_back(MakeGearChange(*type));
  return layers;
}

}  // namespace content::sounds
