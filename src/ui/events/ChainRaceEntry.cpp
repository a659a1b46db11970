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

// A distance race shows the best score of all attempts at the event, a takedown race that of the current one.
static std::string CompletedScoreText(const ChainEventProgressData& race) {
  const DRace& definition = *race.Race();
  return ScoreText(definition, definition.IsModeDistance() ? race.BestScore() : race.CurrentScore());
}

// Returns the best score of the next race, or by how much a completed race has been improved; "" if there is neither.
static std::string PersonalBestText(const ChainEventProgressData& race) {
  if (race.State() == RaceState::Current) return race.BestScore() > 0 ? ScoreText(*race.Race(), race.BestScore()) : "";
  const bool isImproved =
      race.State() == RaceState::Completed && race.PreviousScore() > 0 && race.PreviousScore() < race.CurrentScore();
  return isImproved ? "+" + ScoreText(*race.Race(), race.CurrentScore() - race.PreviousScore()) : "";
}

void ChainRaceEntry::Setup(int raceRank, const ChainEventProgressData& race) {
  const bool isNext = race.State() == RaceState::Current;
  const Color color = isNext ? UIColors::HUD_Yellow : UIColors::Font_White;
  const std::string name = race.Race()->Split()[0];
  const std::string personalBest = PersonalBestText(race);

  object->SetActive(true);
  background->SetAlpha(isNext ? 1 : .5f);
  raceIndexLabel->SetText(StringHelpers::TwoDigits(raceRank));
  raceNameLabel->SetText(isNext ? ToUpper(name) : Capitalised(name));
  raceScoreLabel->SetText(race.State() == RaceState::Completed ? CompletedScoreText(race) : "- - -");
  for (auto& label : {raceIndexLabel, raceNameLabel, raceScoreLabel}) label->SetColor(color);

  racePBLabel->SetText(personalBest);
  racePBLabel->SetColor(isNext ? UIColors::HUD_Yellow : UIColors::Font_Green);
  racePBLabel->object->SetActive(!personalBest.empty());
  racePBIcon->SetActive(!personalBest.empty() && !isNext);
}
