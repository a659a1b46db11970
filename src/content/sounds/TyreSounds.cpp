// Tyres that roll, slide and brake on each kind of road surface.
#include "content/sounds/Recipes.h"

namespace content::sounds {

using enum Kind;

// Frequencies are in Hz. Smoothing, chances and decays are per sample. All values are chosen by ear. Some parts of a sound are
// subtracted instead of added, since their filters would cancel each other out; see SoundBuilder::NoiseLoop.

// ---- rubber on a hard road

namespace {
// A tyre that slides over the road, loses and regains its grip, and squeals at a pitch of its own.
class SlidingTyre {
 public:
  explicit SlidingTyre(float hertz) : hertz(hertz) {}

  // Returns the next sample. slideDepth: how far the tyre slides, 0 to 1; pitchFactor: the same for all tyres
  float Next(Random& random, float slideDepth, float pitchFactor) {
    secondsToChange -= 1.0f / sampleRate;
    if (secondsToChange <= 0) {
      secondsToChange = random.Between(0.09f, 0.5f);
      targetPitch = random.Between(0.87f, 1.13f) * (0.86f + 0.14f * slideDepth);
      targetLevel = random.Unit() < 0.25f ? 0.15f : random.Between(0.6f, 1.1f);  // nearly silent while it has grip
    }
    constexpr float pitchSmoothing = 0.0012f, levelSmoothing = 0.0015f;
    pitch += (targetPitch - pitch) * pitchSmoothing;
    level += (targetLevel - level) * levelSmoothing;
    return tone.Next(Wave::Saw, hertz * pitch * pitchFactor) * level;
  }

 private:
  const float hertz;
  float pitch = 1, targetPitch = 1;  // relative to `hertz`
  float level = 1, targetLevel = 1;
  float secondsToChange = 0;
  Oscillator tone;
};
}  // namespace

// Makes the sound of rubber on a hard road. In a slight slide it only scrubs, which is a broad noise; the deeper the slide, the
// louder it squeals. Short hisses stand for rubber that tears off.
static void Squeal(SoundBuilder& s) {
  constexpr float seconds = 6;
  const float slideDepth = std::min(1.0f, s.strength * 1.6f);  // 1 for braking, and nearly 1 for `deepestSlide`
  const float squealGain = 0.25f + 0.75f * slideDepth;
  const float scrubGain = 1.1f - 0.3f * slideDepth;
  const float tearGain = 0.3f + 1.3f * slideDepth;

  std::array tyres{SlidingTyre(930), SlidingTyre(1190)};
  SlowNoise slowPitch(6), fastPitch(38);
  SlowNoise swell(2.5f);
  SlowNoise tear(24);
  Filter lowResonance(1350, 1.2f), highResonance(2900, 1.6f);
  Filter scrub(1000, 0.5f);
  Filter lowPass(7500, 0.6f);
  Filter grit(4300, 0.8f);
  s.NoiseLoop(seconds, [&](float noise) {
    const float pitchFactor = 1 + 0.025f * slowPitch.Next(noise) + 0.03f * fastPitch.Next(noise);
    float squeal = 0;
    for (SlidingTyre& tyre : tyres) squeal += tyre.Next(s.random, slideDepth, pitchFactor);
    squeal *= squealGain * (0.9f + 0.3f * swell.Next(noise));

    const float resonance = lowResonance.Band(squeal) * 0.7f + highResonance.Band(squeal) * 1.3f;
    const float rubber = resonance + scrub.Band(noise) * scrubGain;
    const float tearLevel = std::max(0.0f, tear.Next(noise) - 0.1f) * tearGain;
    return lowPass.Low(rubber) - grit.Band(noise) * tearLevel;
  });
}

// ---- loose ground, and snow

static constexpr float groundSeconds = 5;  // length of these loops

namespace {
struct Ground {
  float hertz;       // pitch of its hiss
  float graininess;  // number and volume of the grains: above 1 for dirt, near 0 for smooth ground
  float q;           // narrowness of the band
  float dust;        // volume of the drops or the dust that the grains throw up
};
}  // namespace

// Makes the sound of ground below the tyres: a hiss with grains.
static void LooseGround(SoundBuilder& s, const Ground& ground) {
  const float hertz = ground.hertz;
  Filter bed(hertz, ground.q);
  Filter low(180, 0.8f);
  Filter stones(hertz * 1.9f, 2);
  Filter lowPass(900 + hertz * 1.5f, 0.6f);
  Filter dustHiss(5500, 0.5f);
  SlowNoise unevenness(9);

  const float grainChance = ground.graininess * 0.004f;
  constexpr float grainDecay = 0.992f;
  float grainLevel = 0;
  s.NoiseLoop(groundSeconds, [&](float noise) {
    if (s.random.Unit() < grainChance) grainLevel = s.random.Between(0.3f, 1.0f);
    grainLevel *= grainDecay;

    const float swell = 1 + 0.3f * unevenness.Next(noise);
    const float hiss = (bed.Band(noise) * 0.7f - low.Low(noise) * 0.8f) * swell;
    const float grains = stones.Band(noise) * grainLevel * ground.graininess;
    return lowPass.Low(hiss + grains) - dustHiss.Low(noise) * ground.dust * (grainLevel + 0.1f * swell);
  });
}

// Makes the sound of packed snow, which gives way in small steps. hertz: its pitch
static void SnowCrunch(SoundBuilder& s, float hertz) {
  Filter grit(hertz, 1.6f);
  Filter bed(210, 0.7f);
  Filter lowPass(2300, 0.6f);
  Filter snowHiss(6000, 0.6f);
  SlowNoise unevenness(6);

  constexpr float stepDecay = 0.9975f;
  float stepLevel = 0;
  float samplesToStep = 0;
  s.NoiseLoop(groundSeconds, [&](float noise) {
    samplesToStep -= 1;
    if (samplesToStep <= 0) {
      samplesToStep = sampleRate * s.random.Between(0.012f, 0.045f);
      stepLevel = s.random.Between(0.5f, 1.2f);
    }
    stepLevel *= stepDecay;

    const float crunch = lowPass.Low(grit.Band(noise) * (0.25f + stepLevel) - bed.Low(noise) * 0.7f);
    const float hiss = snowHiss.Low(noise) * stepLevel * stepLevel * 0.25f;
    return (crunch - hiss) * (1 + 0.25f * unevenness.Next(noise));
  });
}

// ---- each movement, on all surfaces

static void Skid(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, {.hertz = 520, .graininess = 2.2f, .q = 0.6f, .dust = 0.5f});
  else if (s.surface == "Water") LooseGround(s, {.hertz = 1250, .graininess = 0.3f, .q = 0.5f, .dust = 0.8f});
  else if (s.surface == "Snow") SnowCrunch(s, 760);
  else Squeal(s);  // tarmac
}

static void Roll(SoundBuilder& s) {
  if (s.surface == "Dirt") LooseGround(s, {.hertz = 330, .graininess = 1.4f, .q = 0.5f, .dust = 0.25f});
  else if (s.surface == "Water") LooseGround(s, {.hertz = 1000, .graininess = 0.15f, .q = 0.5f, .dust = 0.4f});
  else if (s.surface == "Snow") SnowCrunch(s, 430);
  else LooseGround(s, {.hertz = 240, .graininess = 0.08f, .q = 0.5f, .dust = 0.2f});  // tarmac
}

// Makes the sound of braking: the first moment of a skid.
static void Brake(SoundBuilder& s) {
  constexpr float seconds = 0.9f;
  Skid(s);
  s.clip.loops = false;
  s.clip.left.resize(size_t(seconds * sampleRate));
  FadeEnds(s.clip, {.in = 0.03f, .out = 0.6f});
}

// The recipes. Each has an event, a kind, a loudness in dB, and a function that makes the sound; see Recipe.
static const Recipe tyreRecipes[] = {
    {"surfaces/skid", Slide, -18.5f, Skid},
    {"surfaces/roll", Surface, -29, Roll},
    {"surfaces/brake", Surface, -21, Brake},
};

std::span<const Recipe> TyreRecipes() { return tyreRecipes; }

}  // namespace content::sounds
