#pragma once
#include <string>

namespace content::sounds {

constexpr int stepsPerBar = 16;

// A pattern that an instrument plays, with a character for each step. It repeats at its end. "." is silence, "-" holds the note
// before, and blanks are ignored: they separate bars.
//
// Drums and chords have "x" for a loud hit and "o" for a soft one. Notes are numbered from 1; the letters A to D stand for 10 to
// 13. Song explains which notes the numbers mean.
class SongPattern {
 public:
  SongPattern() = default;
  SongPattern(const char* notation);  // implicit, so that songs can write patterns as texts

  float HitStrength(int step) const;       // 0: no hit, 1: loud
  bool StartsNote(int step) const;         // also true for hits of drums and chords
  int NoteNumber(int step) const;          // only if a note starts at this step
  int HeldSteps(int step) const;           // number of steps for which the note of this step is held, at most a bar
  int PreviousNoteNumber(int step) const;  // number of the note that is held until this step; 0 for silence
  bool HasRests() const { return steps.find('.') != std::string::npos; }

 private:
  char At(int step) const { return steps[size_t(step) % steps.size()]; }

  std::string steps;
};

}  // namespace content::sounds
