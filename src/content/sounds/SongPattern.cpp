/*
 * Reads a pattern's characters as hits, notes and holds. Every lookup wraps around at the
 * pattern's end, so step numbers can keep counting up through a song.
 */
#include "content/sounds/SongPattern.h"

namespace content::sounds {

SongPattern::SongPattern(const char* notation) : steps(notation) { std::erase(steps, ' '); }

float SongPattern::HitStrength(int step) const {
  switch (At(step)) {
    case 'x': return 1;
    case 'o': return 0.4f;
    default: return 0;
  }
}

bool SongPattern::StartsNote(int step) const { return At(step) != '.' && At(step) != '-'; }

int SongPattern::NoteNumber(int step) const {
  const char number = At(step);
  return number >= 'A' ? number - 'A' + 10 : number - '0';
}

int SongPattern::HeldSteps(int step) const {
  int held = 1;
  while (held < stepsPerBar && At(step + held) == '-') ++held;
  return held;
}

// Walks back over holds to the character that began them: in "1--.", step 3 starts at index 6 and
// stops at 4, which wraps to the 1.
int SongPattern::PreviousNoteNumber(int step) const {
  int previousStep = step + int(steps.size()) - 1;  // the step before the first one is the last one
  while (At(previousStep) == '-') --previousStep;
  return StartsNote(previousStep) ? NoteNumber(previousStep) : 0;
}

}  // namespace content::sounds
