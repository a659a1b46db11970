// Plays the songs on their instruments.
#include <array>
#include "content/sounds/DrumKit.h"
#include "content/sounds/Instruments.h"
#include "content/sounds/Recipes.h"
#include "content/sounds/SongBuses.h"
#include "content/sounds/SongVoices.h"

namespace content::sounds {

namespace {

constexpr int octave = 12;    // semitones
constexpr int lastBeat = 12;  // the step of a bar on which its last beat falls

// Returns the semitones from the keynote to a degree of the natural minor scale: 0 for 1, 12 for 8.
float Semitones(int degree) {
  constexpr std::array<int, 7> minor{0, 2, 3, 5, 7, 8, 10};
  const int index = degree - 1;
  return float(minor[size_t(index % 7)] + octave * (index / 7));
}

// Returns the note an octave higher or lower, as often as it takes to be at least `lowest`, and less than an octave above that.
float MoveToOctave(float note, float lowest) {
  while (note < lowest) note += octave;
  while (note >= lowest + octave) note -= octave;
  return note;
}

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

// Plays a song bar by bar. Each bar has 16 steps. In a step, drums are hit and notes start.
class SongRenderer {
 public:
  explicit SongRenderer(const Song& renderedSong)
      : song(renderedSong),
        kit(song.event, song.drums),
        random(song.event),
        stepSeconds(StepSeconds(song)),
        buses(CountSamples(song), song.hasGuitars) {}

  Clip Render() {
    int index = 0;
    for (size_t s = 0; s < song.sections.size(); ++s) {
      const Section& section = song.sections[s];
      const Section& nextSection = song.sections[(s + 1) % song.sections.size()];
      for (int barInSection = 0; barInSection < section.bars; ++barInSection) {
        bar = {.index = index,
            .start = index * stepsPerBar * stepSeconds,
            .isFirst = barInSection == 0,
            .barsLeft = section.bars - barInSection,
            .parts = section.parts,
            .filterOpenness = FilterOpenness(section, nextSection, barInSection),
            .chord = song.chords[size_t(index) % song.chords.size()]};
        PlayBar();
        ++index;
      }
    }
    return Mix(std::move(buses), song);
  }

 private:
  static float FilterOpenness(const Section& section, const Section& nextSection, int barInSection) {
    constexpr float glide = 0.6f;  // share of the change to the next section that is gradual; the rest is a jump
    const float change = nextSection.filterOpenness - section.filterOpenness;
    return section.filterOpenness + change * glide * barInSection / section.bars;
  }

  void PlayBar() {
    if (bar.isFirst && Has(Part::Crash)) PlayCrash();
    PlayDrums();
    if (Has(Part::Bass)) PlayBass();
    if (Has(Part::Pad)) PlayPad();
    if (Has(Part::Stabs) && song.hasGuitars) PlayGuitars();
    else if (Has(Part::Stabs)) PlayStabs();
    if (Has(Part::Arpeggio)) PlayArpeggio();
    if (Has(Part::Lead)) PlayMelody(song.lead);
    if (Has(Part::SecondMelody)) PlayMelody(song.secondMelody);
    if (Has(Part::Riser) && bar.barsLeft == 2) PlayRiser();
  }

  bool Has(Part part) const { return bar.parts.find(char(part)) != std::string_view::npos; }

  // ---- time. step: 0 to 15, within the bar

  // Returns when a step starts, in s from the song's beginning.
  double TimeOf(int step) const { return bar.start + (step + (step % 2 == 1 ? song.swing : 0)) * stepSeconds; }

  // Returns the number of a step from the song's beginning, since patterns may be longer than a bar.
  int PatternStep(int step) const { return bar.index * stepsPerBar + step; }

  // Returns for how long a note is held that starts at this step. part: less than 1 leaves a gap before the next note
  float HeldSeconds(const SongPattern& pattern, int step, double part) const {
    return float(pattern.HeldSteps(PatternStep(step)) * stepSeconds * part);
  }

  // ---- drums

  // Plays a crash cymbal, and the swell that leads up to it. The swell of the first bar begins before the song's end.
  void PlayCrash() {
    Add(buses.drums, kit.crash, bar.start, 0.36f, /*pan=*/0.2f);
    const double swellSeconds = double(kit.swell.size()) / sampleRate;
    const double songSeconds = double(buses.drums.left.size()) / sampleRate;
    const double swellStart = bar.start < swellSeconds ? bar.start + songSeconds - swellSeconds : bar.start - swellSeconds;
    Add(buses.drums, kit.swell, swellStart, 0.16f, /*pan=*/-0.3f);
  }

  void PlayDrums() {
    const bool isFill = Has(Part::Fill) && bar.barsLeft == 1;
    const bool hasExtraHits = Has(Part::Snare) && bar.index % 4 == 3 && !isFill;
    for (int step = 0; step < stepsPerBar; ++step) {
      const float variation = random.Between(0.9f, 1.05f);
      const bool isKickSilent = isFill && step >= lastBeat;
      if (Has(Part::Kick) && !isKickSilent) PlayKick(step);
      if (Has(Part::Snare)) PlaySnare(step, 0.92f * song.snare.HitStrength(PatternStep(step)) * variation);
      if (Has(Part::Hats)) PlayHats(step, variation);
      // Two soft hits in every fourth bar, to avoid monotony
      if (hasExtraHits && (step == lastBeat + 1 || step == lastBeat + 3)) PlaySnare(step, 0.24f * variation);
      if (isFill) PlayFill(step, variation);
    }
  }

  void PlayKick(int step) {
    const float strength = song.kick.HitStrength(PatternStep(step));
    if (strength == 0) return;
    Add(buses.drums, kit.kick, TimeOf(step), 0.62f * strength);
    buses.DuckAt(TimeOf(step), song.ducking);
  }

  void PlaySnare(int step, float gain) {
    if (gain > 0) Add(buses.drums, kit.snare, TimeOf(step), gain, /*pan=*/0.04f);
  }

  void PlayHats(int step, float variation) {
    const float strength = song.hats.HitStrength(PatternStep(step));
    if (strength == 0) return;
    const bool isOpen = step % 8 == 6 && strength == 1;  // a loud hit half a beat before the first and the third beat
    const float pan = step % 4 < 2 ? 0.15f : 0.3f;       // differs between the halves of a beat
    Add(buses.drums, isOpen ? kit.openHat : kit.hat, TimeOf(step), 0.47f * strength * variation, pan);
  }

  // Plays a step of a fill: falling toms, which move across the room, and a snare roll that gets louder.
  void PlayFill(int step, float variation) {
    constexpr int firstTom = 10, middle = 13;  // steps; the toms on 10, 12 and 14 move from the left to the right
    if (step >= firstTom && step % 2 == 0)
      Add(buses.drums, kit.tom, TimeOf(step), 0.55f * variation, /*pan=*/(step - middle) * 0.12f);
    if (step > lastBeat) Add(buses.drums, kit.snare, TimeOf(step), 0.3f + 0.08f * (step - lastBeat));
  }

  // Plays two bars of rising noise, and a snare roll that gets faster.
  void PlayRiser() {
    constexpr int riserSteps = 2 * stepsPerBar;
    Buffer noise(size_t(riserSteps * stepSeconds * sampleRate));
    Filter bandPass(400, 1.4f);
    for (size_t i = 0; i < noise.size(); ++i) {
      const float progress = float(i) / noise.size();
      if (i % 32 == 0) bandPass.Set(350 * std::pow(11.0f, progress), 1.4f);  // rises slowly, so a change now and then is enough
      noise[i] = bandPass.Band(random.Signed()) * progress * progress * std::min(1.0f, (1 - progress) * 60);
    }
    Add(buses.tones, noise, bar.start, 0.42f);
    for (int step = 0; step < riserSteps; ++step) {
      int stepsBetweenHits = 4;
      if (step >= stepsPerBar) stepsBetweenHits = 2;
      if (step >= stepsPerBar * 3 / 2) stepsBetweenHits = 1;
      if (step % stepsBetweenHits == 0) Add(buses.drums, kit.snare, bar.start + step * stepSeconds, 0.12f + 0.011f * step);
    }
  }

  // ---- bass and chords

  void PlayBass() {
    const Voice voice = BassVoice(song, bar.filterOpenness);
    const float weight = 0.65f + 0.35f * std::min(1.0f, song.distortion);  // calm pieces carry less bass
    // The bass plays chords on the degrees 5 to 7 an octave lower, unless their root would be too low to be heard.
    constexpr float lowestAudible = G1;
    const float lowRoot = song.key + Semitones(bar.chord) - octave;
    const float key = bar.chord >= 5 && lowRoot >= lowestAudible ? song.key - octave : song.key;
    for (int step = 0; step < stepsPerBar; ++step) {
      if (!song.bass.StartsNote(PatternStep(step))) continue;
      const float note = key + Semitones(bar.chord + song.bass.NoteNumber(PatternStep(step)) - 1);
      const float held = HeldSeconds(song.bass, step, 0.82);
      const bool isOnBeat = step % 4 == 0;
      Play(buses.bass, voice, TimeOf(step), held, note, weight * (isOnBeat ? 0.34f : 0.29f));
      Play(buses.bass, subBassVoice, TimeOf(step), held, note, weight * 0.15f);
    }
  }

  // Returns the chord's tones from low to high, each in the octave nearest to `middle`, so that the voices move little from chord
  // to chord.
  std::array<float, 3> Chord(float middle) const {
    std::array<float, 3> notes{};
    for (size_t i = 0; i < notes.size(); ++i)
      notes[i] = MoveToOctave(song.key + Semitones(bar.chord + 2 * int(i)), middle - octave / 2);
    std::sort(notes.begin(), notes.end());
    return notes;
  }

  // Returns the volume of pad and arpeggio, which are softer while they accompany a melody.
  float AccompanimentGain() const { return Has(Part::Lead) || Has(Part::SecondMelody) ? 0.75f : 1; }

  void PlayPad() {
    const Voice voice = PadVoice(bar.filterOpenness);
    const float held = float(stepsPerBar * stepSeconds);
    for (float note : Chord(D4)) Play(buses.tones, voice, bar.start, held, note, 0.17f * AccompanimentGain());
  }

  void PlayStabs() {
    const Voice voice = StabVoice(song, bar.filterOpenness);
    const float gain = 0.38f / (1 + 0.3f * song.distortion);  // stabs are distorted like the bass, which makes them louder
    for (int step = 0; step < stepsPerBar; ++step) {
      if (!song.stabs.StartsNote(PatternStep(step))) continue;
      const float held = HeldSeconds(song.stabs, step, 0.8);
      for (float note : Chord(A3)) Play(buses.tones, voice, TimeOf(step), held, note, gain);
    }
  }

  // Plays the stabs on two guitars, one on the left and one on the right: root, fifth and octave.
  void PlayGuitars() {
    constexpr float detune = 0.035f;  // semitones; slightly out of tune with each other, two guitars sound wider
    const float root = MoveToOctave(song.key + Semitones(bar.chord), D2);
    for (int step = 0; step < stepsPerBar; ++step) {
      if (!song.stabs.StartsNote(PatternStep(step))) continue;
      const float held = HeldSeconds(song.stabs, step, 0.85);
      for (float side : {-1.0f, 1.0f})
        for (float interval : {0.0f, 7.0f, 12.0f}) {  // semitones
          const double start = TimeOf(step) + random.Between(0, 0.009f);
          Play(buses.guitars, guitarVoice, start, held, root + interval + side * detune, random.Between(0.25f, 0.3f), side);
        }
    }
  }

  // ---- melodies

  void PlayArpeggio() {
    const Voice voice = ArpeggioVoice(song, bar.filterOpenness);
    const std::array<float, 3> chordNotes = Chord(G4);
    const float patternGain = song.arpeggio.HasRests() ? 0.21f : 0.13f;  // without rests, it would drown out the other parts
    const float waveGain = voice.wave == Wave::Square ? 1 : 1.6f;        // square waves sound louder than others
    const float gain = patternGain * waveGain * AccompanimentGain();
    float side = 0.6f;
    for (int step = 0; step < stepsPerBar; ++step) {
      if (!song.arpeggio.StartsNote(PatternStep(step))) continue;
      const int tone = song.arpeggio.NoteNumber(PatternStep(step)) - 1;
      const float note = chordNotes[size_t(tone % 3)] + float(octave * (tone / 3));
      side = -side;
      Play(buses.leads, voice, TimeOf(step), float(stepSeconds * 0.7), note, gain * random.Between(0.8f, 1.1f), side);
    }
  }

  static float MelodyGain(Wave wave) {  // some waves sound louder than others
    switch (wave) {
      case Wave::Triangle: return 0.52f;
      case Wave::Square: return 0.36f;
      default: return 0.45f;
    }
  }

  static float Accent(int step) {  // notes between the beats are softer
    if (step % 4 == 0) return 1;
    return step % 2 == 0 ? 0.9f : 0.82f;
  }

  void PlayMelody(const SongPattern& melody) {
    Voice voice = MelodyVoice(song, bar.filterOpenness);
    float key = song.key;
    while (key < G3) key += octave;
    for (int step = 0; step < stepsPerBar; ++step) {
      if (!melody.StartsNote(PatternStep(step))) continue;
      const float note = key + Semitones(melody.NoteNumber(PatternStep(step)));

      // A note that directly follows another one starts closer to the pitch of that note, and slides to its own.
      constexpr float maxSlide = 3;  // semitones
      const int previous = melody.PreviousNoteNumber(PatternStep(step));
      voice.slide = previous == 0 ? 0 : std::clamp(key + Semitones(previous) - note, -maxSlide, maxSlide);

      const float gain = MelodyGain(song.leadWave) * Accent(step) * random.Between(0.95f, 1.05f);
      Play(buses.leads, voice, TimeOf(step), HeldSeconds(melody, step, 0.92), note, gain);
    }
  }

  const Song& song;
  DrumKit kit;
  Random random;
  const double stepSeconds;
  SongBuses buses;
  Bar bar{};  // the bar that is being played
};

}  // namespace

std::vector<Layer> MakeMusic(std::string_view event, int take) {
  const auto song = std::ranges::find_if(Songs(), [&](const Song& song) { return song.event == event && song.take == take; });
  if (song == Songs().end()) return {};
  std::vector<Layer> layers(1);
  layers[0].clip = SongRenderer(*song).Render();
  // In races, the first section of the song repeats until the start. Then the music continues with the next section.
  const bool isRace = event == "Music/Racing" || event == "Music/TutorialGame";
  if (isRace) layers[0].introductionSeconds = float(song->sections[0].bars * stepsPerBar * StepSeconds(*song));
  return layers;
}

}  // namespace content::sounds
