// Plays the songs on their instruments.
#include "content/sounds/DrumKit.h"
#include "content/sounds/Instruments.h"
#include "content/sounds/Recipes.h"
#include "content/sounds/SongBuses.h"

namespace content::sounds {

namespace {

constexpr int octave = 12;    // semitones
constexpr int lastBeat = 12;  // the step of a bar on which its last beat falls

// Returns the degree of a scale that a character of a pattern stands for: 1 to 9, then A for 10.
int Degree(char c) { return c >= 'A' ? c - 'A' + 10 : c - '0'; }

// Returns the semitones from the keynote to a degree of the natural minor scale: 0 for 1, 12 for 8.
float Semitones(int degree) {
  constexpr std::array<int, 7> minor{0, 2, 3, 5, 7, 8, 10};
  const int index = degree - 1;
  const int octaves = index >= 0 ? index / 7 : (index - 6) / 7;
  return float(minor[size_t(index - octaves * 7)] + octave * octaves);
}

// ---- patterns: a character for each step. They repeat at their end.

std::string WithoutBlanks(std::string_view pattern) {
  std::string notes;
  std::copy_if(pattern.begin(), pattern.end(), std::back_inserter(notes), [](char c) { return c != ' '; });
  return notes;
}

char StepOf(std::string_view pattern, int index) { return pattern[size_t(index) % pattern.size()]; }

// Returns true for a character that starts a note. A dot is silence, and a dash holds the note before.
bool StartsNote(char c) { return c != '.' && c != '-'; }

// Returns the number of steps for which a note is held.
int HeldSteps(std::string_view pattern, int index) {
  int held = 1;
  while (held < stepsPerBar && StepOf(pattern, index + held) == '-') ++held;
  return held;
}

// Returns the note that is held until this step, or a dot for silence.
char PreviousNote(std::string_view notes, size_t index) {
  size_t previous = (index + notes.size() - 1) % notes.size();
  while (notes[previous] == '-') previous = (previous + notes.size() - 1) % notes.size();
  return notes[previous];
}

// ---- songs

size_t CountSamples(const Song& song) {
  int bars = 0;
  for (const Section& section : song.sections) bars += section.bars;
  return size_t(std::lround(bars * stepsPerBar * StepSeconds(song) * sampleRate));
}

struct Bar {
  int index;
  double start;  // s
  bool isFirst;  // true for the first bar of a section
  int barsLeft;  // number of bars until the section ends, including this one
  std::string_view parts;
  float filterOpenness;
  int chord;
};

// ---- voices. openness: see Section::filterOpenness

Voice BassVoice(const Song& song, float openness) {
  return {.wave = Wave::Saw,
      .unison = 2,
      .detune = 0.08f,
      .cutoff = 210 + 560 * openness,
      .filterSweep = 1.6f + openness,
      .filterDecay = 0.09f,
      .resonance = 1.1f,
      .drive = song.bassDistortion,
      .envelope = {0.003f, 0.5f, 0.6f, 0.02f}};
}

Voice PadVoice(float openness) {
  return {.wave = Wave::Saw,
      .unison = 4,
      .detune = 0.22f,
      .cutoff = 500 + 2200 * openness,
      .width = 0.9f,
      .envelope = {0.12f, 1, 0.9f, 0.16f}};
}

Voice StabVoice(const Song& song, float openness) {
  return {.wave = Wave::Saw,
      .unison = 4,
      .detune = 0.15f,
      .cutoff = 900 + 2200 * openness,
      .filterSweep = 1.4f,
      .filterDecay = 0.12f,
      .drive = song.bassDistortion * 0.5f,
      .width = 0.8f,
      .envelope = {0.004f, 0.3f, 0.4f, 0.05f}};
}

Wave ArpeggioWave(Band::Drums drums) {
  switch (drums) {
    case Band::Machine: return Wave::Square;
    case Band::Live: return Wave::Triangle;
    default: return Wave::Saw;
  }
}

Voice ArpeggioVoice(const Song& song, float openness) {
  return {.wave = ArpeggioWave(song.band.drums),
      .cutoff = 1000 + 3200 * openness,
      .filterSweep = 1,
      .filterDecay = 0.06f,
      .envelope = {0.003f, 0.13f, 0.1f, 0.04f}};
}

Voice MelodyVoice(const Song& song, float openness) {
  return {.wave = song.leadWave,
      .unison = 3,
      .detune = 0.13f,
      .vibrato = 0.16f,
      .cutoff = 1700 + 2600 * openness,
      .filterSweep = 0.8f,
      .filterDecay = 0.25f,
      .width = 0.5f,
      .envelope = {0.012f, 0.5f, 0.65f, 0.08f}};
}

float MelodyLevel(Wave wave) {
  switch (wave) {
    case Wave::Triangle: return 0.52f;
    case Wave::Square: return 0.36f;
    default: return 0.45f;
  }
}

// Plays a song bar by bar.
class SongRenderer {
 public:
  explicit SongRenderer(const Song& renderedSong)
      : song(renderedSong),
        kit(song.event, song.band.drums),
        random(song.event),
        lead(WithoutBlanks(song.lead)),
        secondMelody(WithoutBlanks(song.secondMelody)),
        stepSeconds(StepSeconds(song)),
        buses(CountSamples(song), song.band.hasGuitars) {}

  Clip Render() {
    constexpr float glide = 0.6f;  // share of the filter's change to the next section that is gradual; the rest is a jump
    int index = 0;
    for (size_t s = 0; s < song.sections.size(); ++s) {
      const Section& section = song.sections[s];
      const float nextOpenness = song.sections[(s + 1) % song.sections.size()].filterOpenness;
      for (int b = 0; b < section.bars; ++b) {
        const float openness = section.filterOpenness + (nextOpenness - section.filterOpenness) * glide * b / section.bars;
        bar = {.index = index,
            .start = index * stepsPerBar * stepSeconds,
            .isFirst = b == 0,
            .barsLeft = section.bars - b,
            .parts = section.parts,
            .filterOpenness = openness,
            .chord = song.chords[size_t(index) % song.chords.size()]};
        PlayBar();
        ++index;
      }
    }
    return Mix(std::move(buses), song);
  }

 private:
  bool Has(Part part) const { return bar.parts.find(char(part)) != std::string_view::npos; }

  // Returns when a step of this bar starts.
  double StepTime(int i) const { return bar.start + (i + (i & 1 ? song.band.swing : 0)) * stepSeconds; }
  // Returns the number of a step of this bar from the song's beginning, as patterns may be longer than a bar.
  int StepIndex(int i) const { return bar.index * stepsPerBar + i; }

  // Returns the volume of pad and arpeggio, which are softer while they accompany a melody.
  float AccompanimentGain() const { return Has(Part::Lead) || Has(Part::SecondMelody) ? 0.75f : 1; }

  void PlayBar() {
    if (bar.isFirst && Has(Part::Crash)) PlayCrash();
    PlayDrums();
    if (Has(Part::Bass)) PlayBass();
    if (Has(Part::Pad)) PlayPad();
    if (Has(Part::Stabs)) PlayStabs();
    if (Has(Part::Arpeggio)) PlayArpeggio();
    if (Has(Part::Lead)) PlayMelody(lead);
    if (Has(Part::SecondMelody)) PlayMelody(secondMelody);
    if (Has(Part::Riser) && bar.barsLeft == 2) PlayRiser();
  }

  // Plays a crash cymbal, and the swell that leads up to it. The swell of the first bar begins before the song's end.
  void PlayCrash() {
    Add(buses.drums, kit.crash, bar.start, 0.36f, 0.2f);
    const double length = double(kit.swell.size()) / sampleRate, songLength = double(buses.drums.left.size()) / sampleRate;
    const double swellStart = bar.start < length ? bar.start + songLength - length : bar.start - length;
    Add(buses.drums, kit.swell, swellStart, 0.16f, -0.3f);
  }

  static float HitStrength(char mark) {
    if (mark == 'x') return 1;
    return mark == 'o' ? 0.4f : 0;
  }

  void PlayDrums() {
    const bool isFill = Has(Part::Fill) && bar.barsLeft == 1;
    const bool hasExtraHits = bar.index % 4 == 3 && !isFill;  // two soft hits of the snare, to avoid monotony
    for (int i = 0; i < stepsPerBar; ++i) {
      const double time = StepTime(i);
      // Returns how hard a drum is hit in this step; 0: not at all
      const auto hit = [&](Part part, std::string_view pattern) {
        return Has(part) ? HitStrength(StepOf(pattern, StepIndex(i))) : 0;
      };
      const float variation = random.Between(0.9f, 1.05f);
      const float kick = hit(Part::Kick, song.kick), snare = hit(Part::Snare, song.snare), hats = hit(Part::Hats, song.hats);
      if (kick > 0 && !(isFill && i >= lastBeat)) {
        Add(buses.drums, kit.kick, time, 0.62f * kick);
        buses.DuckAt(time, song.ducking);
      }
      if (snare > 0) Add(buses.drums, kit.snare, time, 0.92f * snare * variation, 0.04f);
      if (hats > 0) {
        const bool isOpen = i % 8 == 6 && hats == 1;  // a loud hit half a beat before the first and the third beat
        Add(buses.drums, isOpen ? kit.openHat : kit.hat, time, 0.47f * hats * variation, i & 2 ? 0.3f : 0.15f);
      }
      if (hasExtraHits && Has(Part::Snare) && (i == lastBeat + 1 || i == lastBeat + 3))
        Add(buses.drums, kit.snare, time, 0.24f * variation, 0.04f);
      if (isFill) PlayFill(i, variation);
    }
  }

  // Plays a step of a fill: falling toms, which move across the room, and a snare roll that gets louder.
  void PlayFill(int i, float variation) {
    constexpr int firstTom = 10, middle = 13;  // steps; the toms on 10, 12 and 14 move from the left to the right
    if (i >= firstTom && i % 2 == 0) Add(buses.drums, kit.tom, StepTime(i), 0.55f * variation, (i - middle) * 0.12f);
    if (i > lastBeat) Add(buses.drums, kit.snare, StepTime(i), 0.3f + 0.08f * (i - lastBeat));
  }

  void PlayBass() {
    const Voice voice = BassVoice(song, bar.filterOpenness);
    const float weight = 0.65f + 0.35f * std::min(1.0f, song.bassDistortion);  // calm pieces carry less bass
    const Voice sub{.wave = Wave::Sine, .envelope = {0.004f, 0.6f, 0.7f, 0.02f}};
    // The bass plays chords on the degrees 5 to 7 an octave lower, unless their root would be too low to be heard.
    constexpr float lowestAudible = G1;
    const float lowRoot = song.key + Semitones(bar.chord) - octave;
    const float key = bar.chord >= 5 && lowRoot >= lowestAudible ? song.key - octave : song.key;
    for (int i = 0; i < stepsPerBar; ++i) {
      const int index = StepIndex(i);
      const char c = StepOf(song.bass, index);
      if (!StartsNote(c)) continue;
      const float note = key + Semitones(bar.chord + Degree(c) - 1);
      const float held = float(HeldSteps(song.bass, index) * stepSeconds * 0.82);
      Play(buses.bass, voice, StepTime(i), held, note, weight * (i % 4 == 0 ? 0.34f : 0.29f));
      Play(buses.bass, sub, StepTime(i), held, note, weight * 0.15f);
    }
  }

  // Returns the chord's tones, each in the octave nearest to `middle`, so that the voices move little from chord to chord.
  std::array<float, 3> Chord(float middle) const {
    std::array<float, 3> notes{};
    for (size_t i = 0; i < notes.size(); ++i) {
      float note = song.key + Semitones(bar.chord + 2 * int(i));
      while (note < middle - 6) note += octave;
      while (note >= middle + 6) note -= octave;
      notes[i] = note;
    }
    std::sort(notes.begin(), notes.end());
    return notes;
  }

  void PlayPad() {
    const Voice voice = PadVoice(bar.filterOpenness);
    for (float note : Chord(D4))
      Play(buses.tones, voice, bar.start, float(stepsPerBar * stepSeconds), note, 0.17f * AccompanimentGain());
  }

  // Plays root, fifth and octave twice: one guitar on the left, one on the right. Mix adds the distortion.
  void PlayGuitars() {
    constexpr float detune = 0.035f;  // semitones; slightly out of tune with each other, two guitars sound wider
    const Voice pluck{.wave = Wave::Saw, .cutoff = 3200, .envelope = {0.002f, 1.1f, 0.3f, 0.025f}};
    float root = song.key + Semitones(bar.chord);
    while (root >= D3) root -= octave;
    while (root < D2) root += octave;
    for (int i = 0; i < stepsPerBar; ++i) {
      if (StepOf(song.stabs, StepIndex(i)) != 'x') continue;
      const float held = float(HeldSteps(song.stabs, StepIndex(i)) * stepSeconds * 0.85);
      for (float side : {-1.0f, 1.0f})
        for (float interval : {0.0f, 7.0f, 12.0f}) {  // semitones
          const double delay = random.Between(0, 0.009f);
          Play(buses.guitars, pluck, StepTime(i) + delay, held, root + interval + side * detune, random.Between(0.25f, 0.3f), side);
        }
    }
  }

  void PlayStabs() {
    if (song.band.hasGuitars) return PlayGuitars();
    const Voice voice = StabVoice(song, bar.filterOpenness);
    const float level = 0.38f / (1 + 0.3f * song.bassDistortion);
    for (int i = 0; i < stepsPerBar; ++i) {
      if (StepOf(song.stabs, StepIndex(i)) != 'x') continue;
      const float held = float(HeldSteps(song.stabs, StepIndex(i)) * stepSeconds * 0.8);
      for (float note : Chord(A3)) Play(buses.tones, voice, StepTime(i), held, note, level);
    }
  }

  void PlayArpeggio() {
    const Voice voice = ArpeggioVoice(song, bar.filterOpenness);
    const std::array<float, 3> chordNotes = Chord(G4);
    // An arpeggio without rests would drown out the other parts.
    const bool hasRests = song.arpeggio.find('.') != std::string_view::npos;
    const float level = (hasRests ? 0.21f : 0.13f) * (voice.wave == Wave::Square ? 1 : 1.6f) * AccompanimentGain();
    float side = 0.6f;
    for (int i = 0; i < stepsPerBar; ++i) {
      const char c = StepOf(song.arpeggio, StepIndex(i));
      if (!StartsNote(c)) continue;
      const int tone = Degree(c) - 1;
      const float note = chordNotes[size_t(tone % 3)] + float(octave * (tone / 3));
      side = -side;
      Play(buses.leads, voice, StepTime(i), float(stepSeconds * 0.7), note, level * random.Between(0.8f, 1.1f), side);
    }
  }

  static float Accent(int index) {  // notes between the beats are softer
    if (index % 4 == 0) return 1;
    return index % 2 == 0 ? 0.9f : 0.82f;
  }

  void PlayMelody(std::string_view notes) {
    Voice voice = MelodyVoice(song, bar.filterOpenness);
    const float level = MelodyLevel(song.leadWave);
    float base = song.key;
    while (base < G3) base += octave;
    for (int i = 0; i < stepsPerBar; ++i) {
      const int index = StepIndex(i);
      const char c = StepOf(notes, index);
      if (!StartsNote(c)) continue;
      const float held = float(HeldSteps(notes, index) * stepSeconds * 0.92), note = base + Semitones(Degree(c));
      // A note that directly follows another note starts closer to that note's pitch, and slides to its own pitch.
      const char previous = PreviousNote(notes, size_t(index));
      voice.slide = previous == '.' ? 0 : std::clamp(base + Semitones(Degree(previous)) - note, -3.0f, 3.0f);
      Play(buses.leads, voice, StepTime(i), held, note, level * Accent(i) * random.Between(0.95f, 1.05f));
    }
  }

  // Plays two bars of rising noise, and a snare roll that gets faster.
  void PlayRiser() {
    Buffer noise(size_t(2 * stepsPerBar * stepSeconds * sampleRate));
    Filter bandPass(400, 1.4f);
    for (size_t i = 0; i < noise.size(); ++i) {
      const float progress = float(i) / noise.size();
      if (i % 32 == 0) bandPass.Set(350 * std::pow(11.0f, progress), 1.4f);  // rises slowly, so a change now and then is enough
      noise[i] = bandPass.Band(random.Signed()) * progress * progress * std::min(1.0f, (1 - progress) * 60);
    }
    Add(buses.tones, noise, bar.start, 0.42f);
    for (int i = 0; i < 2 * stepsPerBar; ++i) {
      int stepsBetweenHits = 4;
      if (i >= stepsPerBar) stepsBetweenHits = 2;
      if (i >= stepsPerBar * 3 / 2) stepsBetweenHits = 1;
      if (i % stepsBetweenHits == 0) Add(buses.drums, kit.snare, bar.start + i * stepSeconds, 0.12f + 0.011f * i);
    }
  }

  const Song& song;
  DrumKit kit;
  Random random;
  const std::string lead;
  const std::string secondMelody;
  const double stepSeconds;
  SongBuses buses;
  Bar bar{};  // the bar that is being played
};

}  // namespace

std::vector<Layer> MakeMusic(std::string_view event, int take) {
  std::vector<Layer> layers;
  for (const Song& song : Songs()) {
    if (song.event != event || song.take != take) continue;
    // In races, the first section of the song repeats until the start. Then the music continues with the next section.
    const bool isRace = event == "Music/Racing" || event == "Music/TutorialGame";
    const float firstSectionSeconds = float(song.sections[0].bars * stepsPerBar * StepSeconds(song));
    layers.push_back({.clip = SongRenderer(song).Render(), .cue = isRace ? firstSectionSeconds : 0});
  }
  return layers;
}

}  // namespace content::sounds
