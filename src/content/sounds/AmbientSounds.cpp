// Ambient sounds of the areas through which a race leads.
#include "content/sounds/SoundBuilder.h"

namespace content::sounds {

static constexpr float loopSeconds = 12;

// The background of wind, water or traffic: something dark below a band that swells and falls. low, high: their frequencies in Hz;
// q: how narrow the band is; unrest: how much it varies.
static void BackgroundNoise(SoundBuilder& s, float low, float lowGain, float high, float q, float highGain, float unrest) {
  Filter rumble(low, .6f), bandPass(high, q), lowPass(std::min(high * 2.5f, 4500.f), .6f);
  SlowNoise swell(.3f), gust(.8f);
  s.NoiseLoop(loopSeconds, [&](float noise, float) {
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
    s.Whoosh(time, seconds, hertz, gain);
  });
}

static void City(SoundBuilder& s) {
  BackgroundNoise(s, 110, 1, 420, .6f, .4f, .4f);
  PassingCars(s, 4, .12f);
  s.Notes(brass, 4.1f, 0, {A3, C4 + 1}, .012f, .22f);  // a car's horn
  s.Notes(brass, 4.5f, 0, {A3, C4 + 1}, .012f, .4f);
  s.Room(2.4f, .35f, 1800);
}
static void Freeway(SoundBuilder& s) {
  BackgroundNoise(s, 130, .9f, 560, .6f, .5f, .3f);
  PassingCars(s, 8, .22f);
}
static void RaisedFreeway(SoundBuilder& s) {
  BackgroundNoise(s, 120, .5f, 640, 1.1f, .8f, .8f);
  for (int slab = 0; slab < 8; ++slab)  // the joints between its slabs
    for (float wheel : {0.f, .09f}) s.Thump(float(slab) * loopSeconds / 8 + wheel, 120, 70, .07f, .16f);
}
static void River(SoundBuilder& s) {
  BackgroundNoise(s, 120, .5f, 1000, .5f, .55f, .5f);
  AtIrregularTimes(s, 40, [&](float time) {
    const float hertz = s.random.Between(350, 600), seconds = s.random.Between(.06f, .2f);
    s.NoiseSweep(time, seconds, hertz, 900, .3f, .5f, 5);
  });
  s.Room(1.4f, .3f, 2500);
}
static void Docks(SoundBuilder& s) {
  BackgroundNoise(s, 100, .6f, 520, .5f, .6f, 1);  // waves
  for (float gull : {2.1f, 2.55f, 2.95f, 7.8f, 8.2f}) s.NoiseSweep(gull, .32f, 1750, 1050, .3f, .25f, 14, gull > 5 ? -.5f : .4f);
  s.Notes(glow, 4.6f, 0, {F2, F2 + 7}, .03f, 1.6f);  // a ship's horn
  s.Strike(10.3f, 190, .7f, .07f, .6f);
  s.Room(2.6f, .35f, 2200);
}
static void Industry(SoundBuilder& s) {
  BackgroundNoise(s, 100, 1, 240, 2, .5f, .2f);
  for (int beat = 0; beat < 8; ++beat) {  // a press
    s.Thump(float(beat) * loopSeconds / 8, 80, 42, .2f, .22f);
    s.Strike(float(beat) * loopSeconds / 8 + .02f, 230, .2f, .035f, .6f);
  }
  for (float steam : {1.1f, 5.8f, 9.2f}) s.NoiseSweep(steam, 1.1f, 2700, 2100, .11f, .06f, .6f, steam > 5 ? .5f : -.5f);
  s.Room(1.8f, .3f, 2600);
}
static void Quarry(SoundBuilder& s) {
  BackgroundNoise(s, 140, .5f, 380, .8f, .7f, .9f);
  for (float slide : {1.4f, 6.9f}) s.Debris(slide, 1.6f, 30, 400, 1700, .14f, .02f);
  s.Thump(9.6f, 60, 28, 1.3f, .3f);  // a distant blast
  s.NoiseSweep(9.62f, 1.8f, 260, 60, .4f, .05f);
  s.Room(2.8f, .35f, 1600);
}
static void Tunnel(SoundBuilder& s) {
  BackgroundNoise(s, 170, 1.1f, 330, 1.6f, .6f, .3f);
  for (int lamp = 0; lamp < 36; ++lamp)
    s.NoiseSweep(float(lamp) * loopSeconds / 36, .24f, 620, 300, .3f, .25f, 1.5f, lamp & 1 ? .6f : -.6f);
  s.Room(2, .35f, 1800);
}
static void Mountain(SoundBuilder& s) {
  BackgroundNoise(s, 130, .4f, 520, 1.2f, .7f, 1);
  for (float howl : {0.f, 3.6f, 8.1f})
    s.NoiseSweep(howl, 4.2f, 480, s.random.Between(700, 900), .5f, .6f, 9, howl > 4 ? .4f : -.4f);
}
static void Bunker(SoundBuilder& s) {
  BackgroundNoise(s, 110, 1, 190, 3, .8f, .15f);  // air shafts
  s.Strike(3.2f, 95, 1.6f, .12f, .6f);            // a steel door
  s.Thump(3.2f, 70, 40, .3f, .3f);
  for (float lamp : {7.4f, 7.9f}) s.Strike(lamp, 900, .08f, .03f, .5f);
  s.Room(3.4f, .55f, 1500);
}
static void Cave(SoundBuilder& s) {
  BackgroundNoise(s, 120, .5f, 260, 2, .4f, .6f);
  AtIrregularTimes(s, 16, [&](float time) {  // drops
    const float pan = s.random.Signed() * .7f, hertz = s.random.Between(900, 1500);
    s.NoiseSweep(time, .05f, hertz, 2300, .3f, .2f, 8, pan);
  });
  s.Room(3.6f, .6f, 3500);
}
static void Ice(SoundBuilder& s) {
  BackgroundNoise(s, 120, .3f, 760, 2, .6f, 1);
  for (float crack : {1.7f, 5.1f, 5.35f, 9.8f}) {  // ice sings as it tears
    s.NoiseSweep(crack, .5f, 2600, 260, .22f, .01f, 7, crack > 5 ? .5f : -.5f);
    s.Thump(crack, 120, 60, .12f, .12f);
  }
  s.Room(3, .45f, 3000);
}

void MakeAmbience(SoundBuilder& s) {
  constexpr std::pair<std::string_view, void (*)(SoundBuilder&)> ambiences[]{{"LA_downtown", City}, {"LA_freeway", Freeway},
      {"LA_raised_freeway", RaisedFreeway}, {"LA_River", River}, {"LA_docks", Docks}, {"LA_Industrial", Industry},
      {"LA_Quarry", Quarry}, {"LA_tunnel", Tunnel}, {"Siberia_Snow", Mountain}, {"Siberia_Road", Mountain},
      {"Siberia_Bunker", Bunker}, {"Siberia_holder1", Cave}, {"Siberia_holder2", Ice}};
  for (auto [name, make] : ambiences)
    if (name == s.surface) return make(s);
  City(s);
}

}  // namespace content::sounds
