#include "ui/events/ChainRaceEntry.h"
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/core/Text.h"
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

// Returns the best score of all runs in distance races, and the score of the current run in takedown races.
static std::string CompletedScoreText(const ChainEventProgressData& progress) {
  const DRace& race = *progress.Race();
  return ScoreText(race, race.IsModeDistance() ? progress.BestScore() : progress.CurrentScore());
}

// Returns the score to beat in the next race; "" before the first run.
static std::string BestScoreText(const ChainEventProgressData& progress) {
  return progress.BestScore() > 0 ? ScoreText(*progress.Race(), progress.BestScore()) : "";
}

// Returns the improvement on the previous score, such as "+2.1 km"; "" if there is none.
static std::string ImprovementText(const ChainEventProgressData& progress) {
  if (!progress.IsNewBest() || !progress.HasPreviousScore()) return "";
  return "+" + ScoreText(*progress.Race(), progress.CurrentScore() - progress.PreviousScore());
}

// Turns "L.A. RIVER" into "L.A. River".
static std::string Capitalised(std::string_view name) {
  std::string text;
  bool beginsWord = true;
  while (!name.empty()) {
    std::string letter;
    AppendCharacter(letter, TakeCharacter(name));
    text += beginsWord ? ToUpper(letter) : ToLower(letter);
    beginsWord = letter == " " || letter == ".";
  }
  return text;
}

void ChainRaceEntry::Setup(int raceNumber, const ChainEventProgressData& progress) {
  const bool isNext = progress.State() == RaceState::Current;
  const bool isCompleted = progress.State() == RaceState::Completed;
  const std::string name = progress.Race()->NameSplit();

  object->SetActive(true);
  background->SetAlpha(isNext ? 1 : .5f);
  raceIndexLabel->SetText(StringHelpers::TwoDigits(raceNumber));
  raceNameLabel->SetText(isNext ? name : Capitalised(name));
  raceNameLabel->SetLetters(isNext ? eLetters::Upper : eLetters::AsWritten);  // unlike ToUpper, turns ß into SS
  raceScoreLabel->SetText(isCompleted ? CompletedScoreText(progress) : "- - -");
  for (auto& label : {raceIndexLabel, raceNameLabel, raceScoreLabel})
    label->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_White);

  const std::string improvement = ImprovementText(progress);
  racePBLabel->SetText(isNext ? BestScoreText(progress) : improvement);
  racePBLabel->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_Green);
  racePBIcon->SetActive(!improvement.empty());
}
