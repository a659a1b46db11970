/*
 * Displays drivers in the leaderboards outside of races. Setup of both rows calls the base class
 * first, then adds the flag, the performance index and the scores from the stored fields. Colours
 * come from TextColor instead of the base class, so scores have to go through WriteScore.
 */
#include "ui/events/LeaderboardRows.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/interface/Colors.h"
#include "game/race/modes/DChallenge.h"
#include "toolkit/widgets/CountryFlag.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(LeaderboardEntryEventsPanel);
REGISTER(LeaderboardPopupEntry);

void LeaderboardFlagRow::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(rankBg);
  FIELD(flagImage);
}

void LeaderboardFlagRow::SetUI() {
  SetRankLabel();
  SetOpponentLabel();
  SetCarLabel();
  SetCarPI();
  // Has to come before ShowMedal, which gives the rank another colour on a medal. In the reverse
  // order, that colour would be lost.
  SetColors();
  ShowMedal();
}

// Marks the player's own row by the colour of its texts. The base class marks it by a bright background with dark texts instead.
void LeaderboardFlagRow::SetColors() {
  bg->SetAlpha(opponentIsYou ? 1 : .5f);
  rankLabel->SetColor(TextColor());
  opponentNameLabel->SetColor(TextColor());
  piValueLabel->SetColor(colors::Quiet);
  if (carNameLabel) carNameLabel->SetColor(colors::Quiet);  // only the rows of the leaderboard popup show the car's name
}

Color LeaderboardFlagRow::TextColor() const { return opponentIsYou ? colors::Accent : colors::White; }

// Shows a medal behind the ranks 1 to 3.
void LeaderboardFlagRow::ShowMedal() {
  static constexpr const char* medals[] = {"medal/gold", "medal/silver", "medal/bronze"};
  // This also keeps the index below in range: rank 3 reads medals[2], bronze, while 0 (no rank)
  // and 4 return early.
  const bool hasMedal = rank >= 1 && rank <= 3;
  // Set in both cases, because the popup reuses a card for other drivers while scrolling, and an
  // old medal would remain.
  rankBg->object->SetActive(hasMedal);
  if (!hasMedal) return;
  rankBg->SetSprite(medals[rank - 1]);
  rankLabel->SetColor(colors::Ink);
}

void LeaderboardFlagRow::SetFlag(const OpponentData& driver) {
  flagImage->SetSprite(CountryFlag(driver.CountryCode()));
  // Both conditions are needed: a driver with ID 0 but a country keeps the flag.
  const bool isVacantRank = driver.UserID() == 0 && driver.CountryCode().empty();
  flagImage->object->SetActive(!isVacantRank);
}

void LeaderboardFlagRow::WriteScore(Ref<TextLabel> label, const std::string& text) const {
  // Unlike Write, this needs a label that exists.
  label->SetText(text);
  label->SetColor(TextColor());
}

// ---- on the challenge's panel

void LeaderboardEntryEventsPanel::Declare(Declaration& d) {
  LeaderboardFlagRow::Declare(d);
  FIELD(piBox);
  FIELD(scoreLabel);
}

void LeaderboardEntryEventsPanel::Setup(const Opponent& driver, bool isTakedown) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piBox->SetActive(HasCarPI());
  // A score of 0 or less leaves the column empty.
  scoreLabel->object->SetActive(score > 0);
  WriteScore(scoreLabel, isTakedown ? PointsText() : DistanceText());
}

// ---- in the leaderboard popup

void LeaderboardPopupEntry::Declare(Declaration& d) {
  LeaderboardFlagRow::Declare(d);
  FIELD(piContainer);
  FIELD(scorePointsLabel);
  FIELD(scoreMetaLabel);
}

void LeaderboardPopupEntry::Setup(const Opponent& driver, Row<DGameMode> mode) {
  LeaderboardEntry::Setup(driver);
  SetFlag(*driver);
  piContainer->SetActive(HasCarPI());

  // Null in versus mode, which hides the second score.
  const auto* challenge = dynamic_cast<DChallenge*>(mode.Get());
  scoreMetaLabel->object->SetActive(challenge);
  const int64_t secondScore = std::max<int64_t>(metaData, 0);
  if (challenge && !challenge->IsTakedown()) {
    WriteScore(scorePointsLabel, DistanceText());
    WriteScore(scoreMetaLabel, std::to_string(secondScore));  // checkpoints
  } else {
    // Versus mode gets here too: its score is also a number of points, and the second label is
    // written but hidden.
    WriteScore(scorePointsLabel, PointsText());
    WriteScore(scoreMetaLabel, StringHelpers::TwoDigits(secondScore));  // takedowns
  }
}
