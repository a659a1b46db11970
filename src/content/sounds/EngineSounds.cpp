// Engine sounds, simulated from their causes: firings, exhaust pipes, intake, valves, supercharger or turbo.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

namespace {

// The properties that distinguish the sound of an engine group.
struct EngineType {
  std::string_view group;
  std::string_view firing;  // exhaust bank of each firing, evenly spaced over two revolutions
  float idleRpm, topRpm;
  float pipeLength;         // of the exhaust, m
  float secondExhaustCut;   // how much quieter the second exhaust is, 0..1; the first one alone sounds an octave lower
  float cylinderVariation;  // lasting differences between the cylinders, 0..1
  float firingVariation;    // differences from one firing to the next, 0..1
  float distortion;         // of the exhaust
  float muffler;            // Hz above which the muffler damps the sound
  float rasp;               // fraction of the damped sound that passes at full throttle, 0..1
  float gasNoise;
  float intake;  // induction roar
  float intakeHertz;
  float whine;          // supercharger, turbo or gears
  float whineOrder;     // its pitch in multiples of the crankshaft
  float clatter;        // valves and injectors
  float blowOffVolume;  // volume of the turbo's blow-off valve when the throttle closes
};

// clang-format off
constexpr std::array engineTypes{
    //         group             firing          idle  top   pipe   2nd   cyl.  fire  dist. muff. rasp  gas    intake Hz   whine order  clatter blow-off
    EngineType{"MuscleOld",      "LRRLRLLR",     640,  5600, 2.30f, .75f, .30f, .24f, 2.6f, 2600, .35f, .30f,  .50f,  230, .00f, 0,     .10f, .00f},
    EngineType{"MuscleNew",      "LRRLRLLR",     720,  6600, 1.90f, .70f, .20f, .17f, 2.2f, 3000, .40f, .28f,  .45f,  290, .05f, 13.3f, .05f, .00f},
    EngineType{"V6",             "LRLRLR",       760,  6800, 1.60f, .00f, .16f, .13f, 1.6f, 3000, .50f, .24f,  .45f,  330, .00f, 0,     .05f, .00f},
    EngineType{"V8",             "LRRLRLLR",     760,  7400, 1.50f, .65f, .13f, .12f, 1.9f, 3600, .55f, .26f,  .40f,  350, .00f, 0,     .04f, .00f},
    EngineType{"V10",            "LRLRLRLRLR",   900,  8600, 1.24f, .65f, .13f, .09f, 1.8f, 4200, .70f, .24f,  .45f,  420, .00f, 0,     .03f, .00f},
    EngineType{"V12",            "LRLRLRLRLRLR", 900,  8900, 1.00f, .65f, .10f, .08f, 1.7f, 4300, .70f, .28f,  .40f,  470, .00f, 0,     .02f, .00f},
    EngineType{"Import",         "LLLL",         820,  7600, 1.50f, .00f, .10f, .12f, 1.5f, 3000, .60f, .26f,  .70f,  390, .00f, 0,     .07f, .00f},
    EngineType{"ImportTuned",    "LLLL",         950,  8300, 1.20f, .00f, .12f, .16f, 2.5f, 3800, .75f, .42f,  .60f,  450, .035f, 21.7f, .06f, .80f},
    EngineType{"ImportTunedAlt", "LLRR",         850,  7700, 1.70f, .00f, .30f, .18f, 2.2f, 3000, .80f, .36f,  .50f,  310, .035f, 19.1f, .06f, .60f},
    EngineType{"HyperCar",       "LRLRLRLR",     1050, 9200, 0.84f, .65f, .09f, .07f, 2.2f, 4600, .75f, .34f,  .40f,  520, .07f, 15.1f, .02f, .35f},
    EngineType{"Truck",          "LLLLLL",       560,  2600, 3.20f, .00f, .14f, .16f, 2.4f, 1900, .35f, .42f,  .35f,  150, .035f, 38.0f, .26f, .50f},
};
// clang-format on

// A moment of a driven run; values are interpolated between moments.
struct Moment {
  float time;  // seconds
  float revs;  // 0 idle, 1 top; below 0 the starter turns it, -1 stands still
  float load;  // 0 throttle closed, 1 open
};

float RpmOf(const EngineType& type, float revs) {
  return revs < 0 ? type.idleRpm * (1 + revs) : type.idleRpm + (type.topRpm - type.idleRpm) * revs;
}

// One exhaust: flow pulses run down a pipe and come back inverted from its open end.
class Exhaust {
 public:
  // The delay is the time in which sound runs through the pipe and back. In hot gas, its speed is 480 m/s.
  explicit Exhaust(float length) : pipe(size_t(2 * length / 480 * sampleRate) + 2) {}

  // late: time since the firing, in samples. The pulse is spread over this sample and the next one, which keeps the pitch exact.
  void Fire(float strength, float late) {
    current += strength * late;
    next += strength * (1 - late);
  }

  float Flow() const { return pulse; }

  // Returns the sound that leaves the pipe's open end.
  float Step(float sharpness, float noise) {
    rise += (current / sharpness - rise) * sharpness;
    pulse += (rise - pulse) * sharpness;
    current = next;
    next = 0;
    // The open end returns half of the wave, inverted and without its highest frequencies.
    returned += (pipe[writeIndex] - returned) * 0.42f;
    const float wave = pulse * (1 + noise) - 0.56f * returned;
    pipe[writeIndex] = wave;
    AdvanceInRing(writeIndex, pipe.size());
    // Low frequencies hardly leave the pipe.
    const float radiated = wave - lowPassed;
    lowPassed += radiated * 0.075f;
    return radiated;
  }

 private:
  Buffer pipe;
  size_t writeIndex = 0;
  float current = 0, next = 0, rise = 0, pulse = 0, returned = 0, lowPassed = 0;
};

// A running engine. Its irregularities are fixed lists, so that a loop can be played twice and the second round continues exactly
// where the first one began.
class Motor {
 public:
  Motor(const EngineType& engineType, size_t firingCount, size_t noiseCount, Random& random)
      : type(engineType),
        strengths(firingCount),
        offsets(firingCount),
        noises(noiseCount),
        exhausts{Exhaust(type.pipeLength), Exhaust(type.pipeLength * 1.11f)},
        muffler(type.muffler, 0.7f),
        breath(1900, 0.6f),
        intake(type.intakeHertz, 2.2f),
        intakeLow(type.intakeHertz * 2.7f, 1.5f),
        clatter(2300, 1.8f),
        body(70, 1.0f),
        valveLowPass(4000, 0.7f),
        ventBand(3300, 0.6f) {
    const size_t cylinders = type.firing.size();
    std::array<float, 16> cylinderStrengths{}, cylinderOffsets{};
    for (size_t c = 0; c < cylinders; ++c) {
      cylinderStrengths[c] = random.Signed() * type.cylinderVariation;
      cylinderOffsets[c] = random.Signed() * type.cylinderVariation * 0.08f;
    }
    for (size_t i = 0; i < firingCount; ++i) {
      strengths[i] = 1 + cylinderStrengths[i % cylinders] + random.Signed() * type.firingVariation;
      offsets[i] = cylinderOffsets[i % cylinders] + random.Signed() * type.firingVariation * 0.04f;
    }
    for (float& noise : noises) noise = random.Signed();
    // Rounded to whole waves in a round of the loop, also for the overtone at 1.5.
    const float crankTurns = 2 * float(firingCount) / cylinders;
    whineOrder = 2 * std::round(type.whineOrder * crankTurns / 2) / crankTurns;
  }

  // Goes back by one round of the loop.
  void Rewind() {
    position -= double(strengths.size());
    fired -= long(strengths.size());
    noiseIndex = 0;
  }

  // One sample at these revolutions per minute.
  float Step(float revolutions, float load) {
    if (samplesToUpdate == 0) UpdateControls(revolutions, load);
    --samplesToUpdate;
    // Number of firings during one sample. All cylinders fire once in two turns of the engine.
    const double step = revolutions / 120 * type.firing.size() / sampleRate;
    position += step;
    const float noise = noises[noiseIndex];
    AdvanceInRing(noiseIndex, noises.size());

    const size_t index = size_t(fired + long(strengths.size())) % strengths.size();
    if (position >= fired + offsets[index]) {
      const float late = std::min(1.0f, float((position - fired - offsets[index]) / step));
      Fire(index, late, load);
      ++fired;
    }

    const float exhaustNoise = noise * type.gasNoise * (0.4f + load);
    const float firstExhaust = exhausts[0].Step(sharpness, exhaustNoise);
    const float secondExhaust = exhausts[1].Step(sharpness, exhaustNoise);
    const float secondGain = 1 - type.secondExhaustCut;
    const float flow = exhausts[0].Flow() + exhausts[1].Flow() * secondGain;
    backfireLevel *= 0.9945f;
    const float hiss = breath.Band(noise * ((flow * 0.5f + 0.02f) * type.gasNoise * load + backfireLevel * 0.6f)) * 0.9f;
    const float intakeSound = intake.Band(flow) + 0.4f * intakeLow.Band(flow);
    const float roar = firstExhaust + secondExhaust * 0.86f * secondGain + intakeSound * type.intake * (0.2f + 0.8f * load);
    const float driven = Saturate(roar * drive) * driveGain + body.Band(flow) * 0.16f;
    valveLevel *= 0.982f;
    const float valves = valveLowPass.Low(clatter.Band(noise * valveLevel)) * type.clatter * 1.6f;
    return muffler.Leaky(driven + hiss, rasp) + valves + Whine(revolutions, load) + Vent(noise);
  }

 private:
  void UpdateControls(float revolutions, float load) {
    samplesToUpdate = 16;
    const float secondsPerDegree = 1 / (6 * std::max(revolutions, 100.0f));
    const float width = 0.00013f + (6 - 2.5f * load) * secondsPerDegree;  // s that a pulse lasts
    sharpness = 1 - std::exp(-1 / (width * sampleRate));
    drive = 0.5f + type.distortion * load;
    driveGain = 1 / std::sqrt(drive);
    rasp = type.rasp * load * load;
    // The frequency of the firings is audible at any speed.
    body.Set(std::max(55.0f, revolutions / 120 * type.firing.size()), 1.0f);
    const float revRatio = revolutions / type.topRpm;
    // The turbo's pressure builds up under load, and escapes when the throttle closes.
    pressure += (revRatio * load - pressure) * (load > 0.2f ? 0.004f : 0);
    if (load < 0.13f && pressure > 0.15f) {
      escaping = pressure;
      pressure = 0;
    }
    muffler.Set(type.muffler * (0.38f + 0.36f * load + 0.26f * revRatio), 0.75f);
  }

  void Fire(size_t index, float late, float load) {
    const bool left = type.firing[index % type.firing.size()] == 'L';
    float strength = strengths[index] * (0.42f + 0.58f * load);
    // Unburnt fuel ignites in the hot pipe after the throttle has closed, at the strongest firings.
    if (load < 0.04f && strengths[index] > 1 + 0.7f * (type.cylinderVariation + type.firingVariation)) {
      strength *= 3;
      backfireLevel = 1;
    }
    exhausts[left ? 0 : 1].Fire(strength, late);
    valveLevel = 0.6f + 0.4f * strengths[index];
  }

  // The blow-off valve flutters while the pressure escapes.
  float Vent(float noise) {
    if (type.blowOffVolume == 0 || escaping < 0.001f) return 0;
    escaping *= 0.99988f;
    const float flutter = 0.65f + 0.35f * valve.Next(Wave::Triangle, 18 + 14 * escaping);
    return ventBand.Band(noise) * escaping * escaping * flutter * type.blowOffVolume;
  }

  float Whine(float revolutions, float load) {
    if (type.whine == 0) return 0;
    const float revRatio = revolutions / type.topRpm;
    spool += (revRatio * (0.3f + 0.7f * load) - spool) * 0.0002f;
    return (whine.Next(Wave::Sine, revolutions / 60 * whineOrder) +
               0.3f * overtone.Next(Wave::Sine, revolutions / 60 * whineOrder * 1.5f)) *
        type.whine * spool * spool;
  }

  const EngineType& type;
  Buffer strengths, offsets, noises;
  std::array<Exhaust, 2> exhausts;
  Filter muffler, breath, intake, intakeLow, clatter, body, valveLowPass, ventBand;
  Oscillator whine, overtone, valve;
  // Progress in firings, and the number of firings so far.
  double position = 0;
  long fired = 0;
  size_t noiseIndex = 0;
  int samplesToUpdate = 0;
  float whineOrder = 0;
  float sharpness = 0.1f, drive = 1, driveGain = 1, rasp = 0, valveLevel = 0, backfireLevel = 0, spool = 0;
  float pressure = 0, escaping = 0;
};

// A loop of whole engine cycles at steady revolutions. Revolutions and load vary a little, so that it never drones. sway: fraction
// by which the revolutions vary.
Layer RecordSteady(const EngineType& type, float revs, float load, float seconds, float sway, Random& random) {
  const float targetRpm = RpmOf(type, revs);
  const size_t cycles = std::max<size_t>(4, size_t(std::lround(seconds * targetRpm / 120)));
  const size_t length = size_t(std::lround(cycles * 120.0 / targetRpm * sampleRate));
  const float revolutions = float(cycles * 120.0 * sampleRate / length);
  Motor motor(type, cycles * type.firing.size(), length, random);
  Layer layer;
  layer.revolutions = revolutions;
  layer.clip.loops = true;
  layer.clip.left.resize(length);
  for (int round = 0; round < 2; ++round) {  // the second round replaces the first
    for (size_t i = 0; i < length; ++i) {
      const float progress = float(i) / length;
      const float loadVariation = Sine(progress) + 0.7f * Sine(progress * 3 + 0.2f);
      layer.clip.left[i] = motor.Step(revolutions * (1 + sway * Sine(progress)), load * (1 + 0.1f * loadVariation));
    }
    motor.Rewind();
  }
  return layer;
}

// A run through changing revolutions.
Layer RecordRun(const EngineType& type, const std::vector<Moment>& moments, Random& random) {
  const size_t length = size_t(moments.back().time * sampleRate);
  // Its irregularities repeat after 41 cycles, its noise after a second.
  Motor motor(type, type.firing.size() * 41, sampleRate, random);
  Layer layer;
  layer.clip.left.resize(length);
  size_t next = 1;
  float revolutions = 0, load = 0;
  for (size_t i = 0; i < length; ++i) {
    if (i % 16 == 0) {
      const float time = float(i) / sampleRate;
      while (next + 1 < moments.size() && time > moments[next].time) ++next;
      const Moment& from = moments[next - 1];
      const Moment& to = moments[next];
      const float progress = std::clamp((time - from.time) / (to.time - from.time), 0.0f, 1.0f);
      revolutions = RpmOf(type, from.revs + (to.revs - from.revs) * progress * progress * (3 - 2 * progress));
      load = from.load + (to.load - from.load) * progress;
    }
    layer.clip.left[i] = motor.Step(revolutions, load);
  }
  FadeEnds(layer.clip, 0.004f, 0.05f);
  return layer;
}

// Adds the roar of a boost's flames.
void AddRoar(Clip& loop, Random& random) {
  Buffer noise(loop.left.size());
  for (float& sample : noise) sample = random.Signed();
  Filter throat(330, 0.6f), jet(1300, 0.5f), lowPass(8000, 0.6f);
  for (int round = 0; round < 2; ++round)  // the end leads into the beginning
    for (size_t i = 0; i < noise.size(); ++i) {
      const float flutter = 1 + 0.25f * Sine(float(i) / noise.size() * 31) + 0.2f * Sine(float(i) / noise.size() * 47);
      const float roar = lowPass.Low(throat.Band(noise[i]) * 1.2f + jet.Band(noise[i])) * flutter;
      if (round == 1) loop.left[i] += roar * 0.14f;
    }
}

// The exhaust's bang between two gears, and the turbo's blow-off valve.
Layer MakeGearChange(const EngineType& type) {
  SoundBuilder s(type.group, /*take=*/0, {.isStereo = false});
  s.Thump(0, {.from = 190, .to = 90, .seconds = 0.08f, .gain = 0.1f * type.distortion});
  s.NoiseSweep(0, {.seconds = 0.1f, .from = 1200, .to = 340, .gain = 0.4f * type.distortion, .attack = 0.02f, .q = 0.6f});
  s.Crack(0, {.hertz = 1800, .seconds = 0.004f, .gain = 0.5f * type.rasp});
  if (type.blowOffVolume > 0) {
    s.NoiseSweep(
        0.02f, {.seconds = 0.42f, .from = 4400, .to = 2100, .gain = type.blowOffVolume * 0.8f, .attack = 0.06f, .q = 0.8f});
    for (int i = 0; i < 8; ++i)  // the valve flutters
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

namespace {
// A loop at constant speed.
struct SteadyLoop {
  float blendValue;
  float revs, load;  // as in Moment
  float seconds;
  float sway = 0;
  float loudness;  // dB
};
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
}  // namespace

// clang-format off
static const SteadySound steadySounds[] = {
    {{"Idle", "RevDown"},  // closed throttle
     {{.blendValue = 0.00f, .revs = 0.00f, .load = 0.25f, .seconds = 2.4f, .sway = 0.012f, .loudness = -30},
      {.blendValue = 0.30f, .revs = 0.30f, .load = 0.08f, .seconds = 1.6f, .loudness = -28},
      {.blendValue = 0.65f, .revs = 0.65f, .load = 0.06f, .seconds = 1.4f, .loudness = -25.5f},
      {.blendValue = 1.00f, .revs = 0.97f, .load = 0.06f, .seconds = 1.2f, .loudness = -24}}},
    {{"RevUp", "RevLimit"},  // no load
     {{.blendValue = 0.00f, .revs = 0.03f, .load = 0.60f, .seconds = 1.8f, .loudness = -24},
      {.blendValue = 0.30f, .revs = 0.32f, .load = 0.70f, .seconds = 1.6f, .loudness = -20.5f},
      {.blendValue = 0.65f, .revs = 0.66f, .load = 0.80f, .seconds = 1.4f, .loudness = -18.5f},
      {.blendValue = 1.00f, .revs = 0.98f, .load = 0.90f, .seconds = 1.2f, .loudness = -17.5f}}},
    {{"Accel", "Start"},
     {{.blendValue = 0.00f, .revs = 0.20f, .load = 0.75f, .seconds = 1.6f, .loudness = -22},
      {.blendValue = 0.33f, .revs = 0.46f, .load = 0.85f, .seconds = 1.4f, .loudness = -21},
      {.blendValue = 0.66f, .revs = 0.72f, .load = 0.92f, .seconds = 1.2f, .loudness = -20.5f},
      {.blendValue = 1.00f, .revs = 0.97f, .load = 1.00f, .seconds = 1.2f, .loudness = -20}}},
    {{"Boost"},  // always turns a little higher than without a boost
     {{.blendValue = 0.50f, .revs = 0.58f, .load = 1.00f, .seconds = 3.6f, .loudness = -17.5f},
      {.blendValue = 0.75f, .revs = 0.81f, .load = 1.00f, .seconds = 3.3f, .loudness = -17},
      {.blendValue = 1.00f, .revs = 1.05f, .load = 1.00f, .seconds = 3.0f, .loudness = -16.5f}}},
};
static const Run runs[] = {
    {"Rev", -22, {{0, 0.04f, 0.2f}, {0.08f, 0.05f, 1}, {0.42f, 0.55f, 0.9f}, {0.52f, 0.56f, 0}, {1.4f, 0.03f, 0}}},
    {"RevHigh", -21, {{0, 0.10f, 0.3f}, {0.08f, 0.12f, 1}, {0.55f, 0.90f, 1}, {0.66f, 0.90f, 0}, {1.8f, 0.06f, 0}}},
    {"Ramp", -21, {{0, 0.70f, 1}, {0.25f, 0.93f, 0.9f}, {0.5f, 0.97f, 0.3f}, {1.6f, 0.72f, 0.1f}}},
    {"Land", -21, {{0, 0.92f, 0.2f}, {0.07f, 0.60f, 1}, {0.25f, 0.66f, 1}, {1.2f, 0.86f, 0.9f}}},
    {"Skid", -21, {{0, 0.55f, 0.9f}, {0.2f, 0.80f, 1}, {0.45f, 0.70f, 0.6f}, {0.7f, 0.86f, 1}, {1.0f, 0.76f, 0.7f}, {1.6f, 0.70f, 0.4f}}},
    {"Crash", -23, {{0, 0.80f, 1}, {0.08f, 0.86f, 0.1f}, {0.7f, 0.20f, 0}, {1.2f, -0.2f, 0.2f}, {1.7f, -0.75f, 0}}},
};
// clang-format on

std::vector<Layer> MakeEngineSound(std::string_view group, std::string_view event) {
  const auto type = std::ranges::find(engineTypes, group, &EngineType::group);
  if (type == std::end(engineTypes)) return {};
  Random random(std::string(group) + "/" + std::string(event));
  std::vector<Layer> layers;
  const auto add = [&](Layer layer, float loudness) {
    RemoveRumble(layer.clip);
    Level(layer.clip, loudness);
    layers.push_back(std::move(layer));
  };
  for (const SteadySound& sound : steadySounds)
    if (std::ranges::count(sound.events, event))
      for (const SteadyLoop& loop : sound.loops) {
        Layer layer = RecordSteady(*type, loop.revs, loop.load, loop.seconds, loop.sway, random);
        layer.blendValue = loop.blendValue;
        add(std::move(layer), loop.loudness);
      }
  for (const Run& run : runs)
    if (run.event == event) add(RecordRun(*type, run.moments, random), run.loudness);
  if (event == "Boost")
    for (Layer& layer : layers) AddRoar(layer.clip, random);
  if (event == "Boost" || event == "Accel" || event == "Start") layers.push_back(MakeGearChange(*type));
  return layers;
}

}  // namespace content::sounds
