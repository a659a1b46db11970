// Ambient sounds of the areas through which a race leads.
#include "content/sounds/Recipes.h"

namespace content::sounds {

static constexpr float loopSeconds = 12;

// ---- parts of several areas

namespace {
struct Background {
  float low;       // Hz; pitch of the dark part
  float lowGain;   // gain of the dark part
  float high;      // Hz; pitch of the brighter part
  float highGain;  // gain of the brighter part
  float q;         // narrowness of the brighter part
  float unrest;    // how much the brighter part swells and falls
};

struct PannedSound {
  float start;  // s
  float pan;    // -1 left, 1 right
};
}  // namespace

// Plays the background noise of wind, water or traffic.
static void BackgroundNoise(SoundBuilder& s, const Background& background) {
  const auto& [low, lowGain, high, highGain, q, unrest] = background;
  Filter rumble(low, .6f);
  Filter rustle(high, q);
  Filter softener(std::min(high * 2.5f, 4500.f), .6f);
  SlowNoise swell(.3f), gust(.8f);
  s.NoiseLoop(loopSeconds, [&](float noise) {
    const float dark = rumble.Low(noise) * lowGain * (1 + .3f * swell.Next(noise));
    const float bright = rustle.Band(noise) * highGain * std::max(.1f, 1 + unrest * gust.Next(noise));
    return .3f * softener.Low(dark - bright);  // `dark` and `bright` would partly cancel out in a sum
  });
}

// Calls a function several times in a loop, at regular intervals.
template <class F> static void AtRegularTimes(int times, F play) {
  for (int i = 0; i < times; ++i) play(float(i) * loopSeconds / float(times));
}

// Calls a function several times in a loop, at irregular intervals.
template <class F> static void AtIrregularTimes(SoundBuilder& s, int times, F play) {
  for (int i = 0; i < times; ++i) play((float(i) + s.random.Between(.15f, .85f)) * loopSeconds / float(times));
}

static void PassingCars(SoundBuilder& s, int times, float gain) {
  AtIrregularTimes(s, times, [&](float time) {
    const float hertz = s.random.Between(400, 800), seconds = s.random.Between(1.5f, 3);
    s.Whoosh(time, {.seconds = seconds, .hertz = hertz, .gain = gain});
  });
}

// ---- the areas

static void City(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 110, .lowGain = 1, .high = 420, .highGain = .4f, .q = .6f, .unrest = .4f});
  PassingCars(s, 4, .12f);
  // A car's horn, twice. Its C sharp tells it from the sounds of the interface, which don't use this note.
  constexpr float cSharp4 = C4 + 1;
  s.Notes(brass, 4.1f, {A3, cSharp4}, {.gain = .012f, .held = .22f});
  s.Notes(brass, 4.5f, {A3, cSharp4}, {.gain = .012f, .held = .4f});
  s.Room({.seconds = 2.4f, .wet = .35f, .damping = 1800});
}

static void Freeway(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 130, .lowGain = .9f, .high = 560, .highGain = .5f, .q = .6f, .unrest = .3f});
  PassingCars(s, 8, .22f);
}

static void RaisedFreeway(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 120, .lowGain = .5f, .high = 640, .highGain = .8f, .q = 1.1f, .unrest = .8f});
  AtRegularTimes(8, [&](float time) {  // the front and rear wheels pass a joint of the road
    for (float delay : {0.f, .09f}) s.Thump(time + delay, {.from = 120, .to = 70, .seconds = .07f, .gain = .16f});
  });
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
  constexpr PannedSound gulls[]{{2.1f, .4f}, {2.55f, .4f}, {2.95f, .4f}, {7.8f, -.5f}, {8.2f, -.5f}};
  for (const auto& [start, pan] : gulls)
    s.NoiseSweep(start, {.seconds = .32f, .from = 1750, .to = 1050, .gain = .3f, .attack = .25f, .q = 14, .pan = pan});
  s.Notes(glow, 4.6f, {F2, F2 + 7}, {.gain = .03f, .held = 1.6f});                 // a ship's horn
  s.Strike(10.3f, {.hertz = 190, .seconds = .7f, .gain = .07f, .hardness = .6f});  // a chain
  s.Room({.seconds = 2.6f, .wet = .35f, .damping = 2200});
}

static void Industry(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 100, .lowGain = 1, .high = 240, .highGain = .5f, .q = 2, .unrest = .2f});
  AtRegularTimes(8, [&](float time) {  // a press
    s.Thump(time, {.from = 80, .to = 42, .seconds = .2f, .gain = .22f});
    s.Strike(time + .02f, {.hertz = 230, .seconds = .2f, .gain = .035f, .hardness = .6f});
  });
  constexpr PannedSound steam[]{{1.1f, -.5f}, {5.8f, .5f}, {9.2f, .5f}};
  for (const auto& [start, pan] : steam)
    s.NoiseSweep(start, {.seconds = 1.1f, .from = 2700, .to = 2100, .gain = .11f, .attack = .06f, .q = .6f, .pan = pan});
  s.Room({.seconds = 1.8f, .wet = .3f, .damping = 2600});
}

static void Quarry(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 140, .lowGain = .5f, .high = 380, .highGain = .7f, .q = .8f, .unrest = .9f});
  for (float start : {1.4f, 6.9f})  // falling rocks
    s.Debris(start, {.seconds = 1.6f, .count = 30, .low = 400, .high = 1700, .gain = .14f, .ringSeconds = .02f});
  s.Thump(9.6f, {.from = 60, .to = 28, .seconds = 1.3f, .gain = .3f});  // a distant blast
  s.NoiseSweep(9.62f, {.seconds = 1.8f, .from = 260, .to = 60, .gain = .4f, .attack = .05f});
  s.Room({.seconds = 2.8f, .wet = .35f, .damping = 1600});
}

static void Tunnel(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 170, .lowGain = 1.1f, .high = 330, .highGain = .6f, .q = 1.6f, .unrest = .3f});
  float pan = .6f;
  AtRegularTimes(36, [&](float time) {  // lamps on both sides in turn throw back the sound of the passing car
    pan = -pan;
    s.NoiseSweep(time, {.seconds = .24f, .from = 620, .to = 300, .gain = .3f, .attack = .25f, .q = 1.5f, .pan = pan});
  });
  s.Room({.seconds = 2, .wet = .35f, .damping = 1800});
}

static void Mountain(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 130, .lowGain = .4f, .high = 520, .highGain = .7f, .q = 1.2f, .unrest = 1});
  constexpr PannedSound howls[]{{0, -.4f}, {3.6f, -.4f}, {8.1f, .4f}};
  for (const auto& [start, pan] : howls) {
    const float to = s.random.Between(700, 900);
    s.NoiseSweep(start, {.seconds = 4.2f, .from = 480, .to = to, .gain = .5f, .attack = .6f, .q = 9, .pan = pan});
  }
}

static void Bunker(SoundBuilder& s) {
  BackgroundNoise(s, {.low = 110, .lowGain = 1, .high = 190, .highGain = .8f, .q = 3, .unrest = .15f});  // air shafts
  s.Strike(3.2f, {.hertz = 95, .seconds = 1.6f, .gain = .12f, .hardness = .6f});                         // a steel door
  s.Thump(3.2f, {.from = 70, .to = 40, .seconds = .3f, .gain = .3f});
  for (float start : {7.4f, 7.9f})  // a lamp flickers
    s.Strike(start, {.hertz = 900, .seconds = .08f, .gain = .03f, .hardness = .5f});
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
  constexpr PannedSound cracks[]{{1.7f, -.5f}, {5.1f, .5f}, {5.35f, .5f}, {9.8f, .5f}};
  for (const auto& [start, pan] : cracks) {  // ice sings as it tears
    s.NoiseSweep(start, {.seconds = .5f, .from = 2600, .to = 260, .gain = .22f, .attack = .01f, .q = 7, .pan = pan});
    s.Thump(start, {.from = 120, .to = 60, .seconds = .12f, .gain = .12f});
  }
  s.Room({.seconds = 3, .wet = .45f, .damping = 3000});
}

namespace {
struct Ambience {
  std::string_view area;
  void (*make)(SoundBuilder&);
};
}  // namespace

static constexpr Ambience ambiences[] = {
    {"LA_downtown", &City},
    {"LA_freeway", &Freeway},
    {"LA_raised_freeway", &RaisedFreeway},
    {"LA_River", &River},
    {"LA_docks", &Docks},
    {"LA_Industrial", &Industry},
    {"LA_Quarry", &Quarry},
    {"LA_tunnel", &Tunnel},
    {"Siberia_Snow", &Mountain},
    {"Siberia_Road", &Mountain},
    {"Siberia_Bunker", &Bunker},
    {"Siberia_holder1", &Cave},
    {"Siberia_holder2", &Ice},
};

void MakeAmbience(SoundBuilder& s) {
  for (const Ambience& ambience : ambiences)
    if (ambience.area == s.surface) return ambience.make(s);
  City(s);  // for areas without a sound of their own
}

}  // namespace content::sounds
