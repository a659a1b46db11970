// Ambient sounds of the areas through which a race leads.
#include "content/sounds/Recipes.h"

namespace content::sounds {

static constexpr float loopSeconds = 12;

namespace {
struct Background {
  float low, lowGain;    // Hz and gain of the dark part
  float high, highGain;  // Hz and gain of the brighter part
  float q;               // narrowness of the band
  float unrest;          // how much it swells and falls
};
}  // namespace

// Plays the background noise of wind, water or traffic.
static void BackgroundNoise(SoundBuilder& s, const Background& background) {
  const auto& [low, lowGain, high, highGain, q, unrest] = background;
  Filter rumble(low, .6f), bandPass(high, q), lowPass(std::min(high * 2.5f, 4500.f), .6f);
  SlowNoise swell(.3f), gust(.8f);
  // The second part is subtracted, or the filters would cancel each other out between the two bands.
  s.NoiseLoop(loopSeconds, [&](float noise) {
    return .3f *
        lowPass.Low(rumble.Low(noise) * lowGain * (1 + .3f * swell.Next(noise)) -
            bandPass.Band(noise) * highGain * std::max(.1f, 1 + unrest * gust.Next(noise)));
  });
}

// Calls a function several times in a round, at irregular intervals.
template <class F> static void AtIrregularTimes(SoundBuilder& s, int times, F play) {
  for (int i = 0; i < times; ++i) play((float(i) + s.random.Between(.15f, .85f)) * loopSeconds / float(times));
}

static void PassingCars(SoundBuilder& s, int times, float gain) {
  AtIrregularTimes(s, times, [&](float time) {
    const float hertz = s.random.Between(400, 800), seconds = s.random.Between(1.5f, 3);
    s.Whoosh(time, {.seconds = seconds, .hertz = hertz, .gain = gain});
  });
}

static void City(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 110, .lowGain = 1, .high = 420, .highGain = .4f, .q = .6f, .unrest = .4f});
  PassingCars(s, 4, .12f);
  // A car's horn, with a C sharp, which the interface doesn't use.
  s.Notes(brass, 4.1f, {A3, C4 + 1}, {.gain = .012f, .held = .22f});
  s.Notes(brass, 4.5f, {A3, C4 + 1}, {.gain = .012f, .held = .4f});
  s.Room({.seconds = 2.4f, .wet = .35f, .damping = 1800});
}
static void Freeway(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 130, .lowGain = .9f, .high = 560, .highGain = .5f, .q = .6f, .unrest = .3f});
  PassingCars(s, 8, .22f);
}
static void RaisedFreeway(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 120, .lowGain = .5f, .high = 640, .highGain = .8f, .q = 1.1f, .unrest = .8f});
  for (int slab = 0; slab < 8; ++slab)  // the joints between its slabs
    for (float wheel : {0.f, .09f})
      s.Thump(float(slab) * loopSeconds / 8 + wheel, {.from = 120, .to = 70, .seconds = .07f, .gain = .16f});
}
static void River(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 120, .lowGain = .5f, .high = 1000, .highGain = .55f, .q = .5f, .unrest = .5f});
  AtIrregularTimes(s, 40, [&](float time) {
    const float hertz = s.random.Between(350, 600), seconds = s.random.Between(.06f, .2f);
    s.NoiseSweep(time, {.seconds = seconds, .from = hertz, .to = 900, .gain = .3f, .attack = .5f, .q = 5});
  });
  s.Room({.seconds = 1.4f, .wet = .3f, .damping = 2500});
}
static void Docks(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 100, .lowGain = .6f, .high = 520, .highGain = .6f, .q = .5f, .unrest = 1});  // waves
  for (float gull : {2.1f, 2.55f, 2.95f, 7.8f, 8.2f})
    s.NoiseSweep(
        gull, {.seconds = .32f, .from = 1750, .to = 1050, .gain = .3f, .attack = .25f, .q = 14, .pan = gull > 5 ? -.5f : .4f});
  s.Notes(glow, 4.6f, {F2, F2 + 7}, {.gain = .03f, .held = 1.6f});                 // a ship's horn
  s.Strike(10.3f, {.hertz = 190, .seconds = .7f, .gain = .07f, .hardness = .6f});  // a chain
  s.Room({.seconds = 2.6f, .wet = .35f, .damping = 2200});
}
static void Industry(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 100, .lowGain = 1, .high = 240, .highGain = .5f, .q = 2, .unrest = .2f});
  for (int beat = 0; beat < 8; ++beat) {  // a press
    s.Thump(float(beat) * loopSeconds / 8, {.from = 80, .to = 42, .seconds = .2f, .gain = .22f});
    s.Strike(float(beat) * loopSeconds / 8 + .02f, {.hertz = 230, .seconds = .2f, .gain = .035f, .hardness = .6f});
  }
  for (float steam : {1.1f, 5.8f, 9.2f})
    s.NoiseSweep(
        steam, {.seconds = 1.1f, .from = 2700, .to = 2100, .gain = .11f, .attack = .06f, .q = .6f, .pan = steam > 5 ? .5f : -.5f});
  s.Room({.seconds = 1.8f, .wet = .3f, .damping = 2600});
}
static void Quarry(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 140, .lowGain = .5f, .high = 380, .highGain = .7f, .q = .8f, .unrest = .9f});
  for (float slide : {1.4f, 6.9f})
    s.Debris(slide, {.seconds = 1.6f, .count = 30, .low = 400, .high = 1700, .gain = .14f, .ringSeconds = .02f});
  s.Thump(9.6f, {.from = 60, .to = 28, .seconds = 1.3f, .gain = .3f});  // a distant blast
  s.NoiseSweep(9.62f, {.seconds = 1.8f, .from = 260, .to = 60, .gain = .4f, .attack = .05f});
  s.Room({.seconds = 2.8f, .wet = .35f, .damping = 1600});
}
static void Tunnel(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 170, .lowGain = 1.1f, .high = 330, .highGain = .6f, .q = 1.6f, .unrest = .3f});
  for (int lamp = 0; lamp < 36; ++lamp)  // each lamp that the car passes throws back its sound
    s.NoiseSweep(float(lamp) * loopSeconds / 36,
        {.seconds = .24f, .from = 620, .to = 300, .gain = .3f, .attack = .25f, .q = 1.5f, .pan = lamp & 1 ? .6f : -.6f});
  s.Room({.seconds = 2, .wet = .35f, .damping = 1800});
}
static void Mountain(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 130, .lowGain = .4f, .high = 520, .highGain = .7f, .q = 1.2f, .unrest = 1});
  for (float howl : {0.f, 3.6f, 8.1f})
    s.NoiseSweep(howl,
        {.seconds = 4.2f,
            .from = 480,
            .to = s.random.Between(700, 900),
            .gain = .5f,
            .attack = .6f,
            .q = 9,
            .pan = howl > 4 ? .4f : -.4f});
}
static void Bunker(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 110, .lowGain = 1, .high = 190, .highGain = .8f, .q = 3, .unrest = .15f});  // air shafts
  s.Strike(3.2f, {.hertz = 95, .seconds = 1.6f, .gain = .12f, .hardness = .6f});                         // a steel door
  s.Thump(3.2f, {.from = 70, .to = 40, .seconds = .3f, .gain = .3f});
  for (float lamp : {7.4f, 7.9f})  // a lamp flickers
    s.Strike(lamp, {.hertz = 900, .seconds = .08f, .gain = .03f, .hardness = .5f});
  s.Room({.seconds = 3.4f, .wet = .55f, .damping = 1500});
}
static void Cave(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 120, .lowGain = .5f, .high = 260, .highGain = .4f, .q = 2, .unrest = .6f});
  AtIrregularTimes(s, 16, [&](float time) {  // drops
    const float pan = s.random.Signed() * .7f, hertz = s.random.Between(900, 1500);
    s.NoiseSweep(time, {.seconds = .05f, .from = hertz, .to = 2300, .gain = .3f, .attack = .2f, .q = 8, .pan = pan});
  });
  s.Room({.seconds = 3.6f, .wet = .6f, .damping = 3500});
}
static void Ice(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 120, .lowGain = .3f, .high = 760, .highGain = .6f, .q = 2, .unrest = 1});
  for (float crack : {1.7f, 5.1f, 5.35f, 9.8f}) {  // ice sings as it tears
    s.NoiseSweep(
        crack, {.seconds = .5f, .from = 2600, .to = 260, .gain = .22f, .attack = .01f, .q = 7, .pan = crack > 5 ? .5f : -.5f});
    s.Thump(crack, {.from = 120, .to = 60, .seconds = .12f, .gain = .12f});
  }
  s.Room({.seconds = 3, .wet = .45f, .damping = 3000});
}

void MakeAmbience(SoundBuilder& s) {
  constexpr std::pair<std::string_view, void (*)(SoundBuilder&)> ambiences[]{{"LA_downtown", City}, {"LA_freeway", Freeway},
      {"LA_raised_freeway", RaisedFreeway}, {"LA_River", River}, {"LA_docks", Docks}, {"LA_Industrial", Industry},
      {"LA_Quarry", Quarry}, {"LA_tunnel", Tunnel}, {"Siberia_Snow", Mountain}, {"Siberia_Road", Mountain},
      {"Siberia_Bunker", Bunker}, {"Siberia_holder1", Cave}, {"Siberia_holder2", Ice}};
  for (auto [name, make] : ambiences)
    if (name == s.surface) return make(s);
  City(s);  // places without a sound of their own
}

}  // namespace content::sounds
