#include "ui/events/ChainRaceEntry.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
#include "engine/text/NumberFormat.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;
using RaceState = ChainEventProgressData::ProgressState;

REGISTER(ChainRaceEntry);

void ChainRaceEntry::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(background);
  FIELD(raceIndexLabel);
  FIELD(raceNameLabel);
  FIELD(racePBLabel);
  FIELD(raceScoreLabel);
  FIELD(racePBIcon);
}

// Returns "4.2 km", or the number of takedowns with their icon.
static std::string ScoreText(const DRace& race, float score) {
  if (race.IsModeDistance())
    return StringHelpers::FormatShort(double(DzMath::MetersToDistance(score))) + " <size=72%>" +
        UserSettingsData::DistanceUnitName() + "</size>";
  return StringHelpers::FormatShort(double(score)) + "  <size=68%><sprite name=Takedown_Icon></size>";
}

// Turns "L.A. RIVER" into "L.A. River".
static std::string Capitalised(const std::string& name) {
  std::string text;
  size_t begin = 0;
  while (begin < name.size()) {
    const bool beginsWord = !begin || name[begin - 1] == ' ' || name[begin - 1] == '.';
    size_t end = begin + 1;
    while (end < name.size() && (name[end] & 0xC0) == 0x80) ++end;  // a letter may have several bytes
    const std::string letter = name.substr(begin, end - begin);
    text += beginsWord ? ToUpper(letter) : ToLower(letter);
    begin = end;
  }
  return text;
}

// Returns the score of a completed race: for a distance race the best of all attempts, for a takedown race that of the current one.
static std::string CompletedScoreText(const ChainEventProgressData& progress) {
  const DRace& race = *progress.Race();
  return ScoreText(race, race.IsModeDistance() ? progress.BestScore() : progress.CurrentScore());
}

// Returns the text beside the score:
//   the next race        the best score of all attempts
//   a completed race     by how much its score has improved on the previous attempt, such as "+2.1 km"
//   otherwise            ""
static std::string PersonalBestText(const ChainEventProgressData& progress) {
  const DRace& race = *progress.Race();
  if (progress.State() == RaceState::Current) return progress.BestScore() > 0 ? ScoreText(race, progress.BestScore()) : "";
  const float improvement = progress.CurrentScore() - progress.PreviousScore();
  const bool hasImproved = progress.State() == RaceState::Completed && progress.HasPreviousScore() && improvement > 0;
  return hasImproved ? "+" + ScoreText(race, improvement) : "";
}

void ChainRaceEntry::Setup(int raceNumber, const ChainEventProgressData& progress) {
  const bool isNext = progress.State() == RaceState::Current;
  const Color color = isNext ? UIColors::HUD_Yellow : UIColors::Font_White;
  const std::string name = progress.Race()->NameSplit();
  const std::string personalBest = PersonalBestText(progress);

  object->SetActive(true);
  background->SetAlpha(isNext ? 1 : .5f);
  raceIndexLabel->SetText(StringHelpers::TwoDigits(raceNumber));
  raceNameLabel->SetText(isNext ? ToUpper(name) : Capitalised(name));
  const bool isDriven = progress.State() == RaceState::Completed;
  raceScoreLabel->SetText(isDriven ? CompletedScoreText(progress) : "- - -");
  for (auto& label : {raceIndexLabel, raceNameLabel, raceScoreLabel}) label->SetColor(color);

  racePBLabel->SetText(personalBest);
  racePBLabel->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_Green);
  racePBLabel->object->SetActive(!personalBest.empty());
  racePBIcon->SetActive(!personalBest.empty() && !isNext);
}
